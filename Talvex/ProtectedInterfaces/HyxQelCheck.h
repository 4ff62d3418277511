#pragma once

// What a check of an object reports, by severity. From 0 to 99, a defect of an object that a damaged file may contain
// is tolerated (HyxQelContainer::IsCorruptedUnstreamedAllowed), except Streamability.
struct HyxQelCheck {
  enum Category {
    Consistency = 20,     // counts, tags and references, and checks that an error has interrupted
    Geometry = 30,        // the object isn't what its definition promises
    Streamability = 50,   // a stream of the wanted version can't hold the object
    Strict = 100,
    VeryStrict = 110,
    Information = 120   // warnings, and checks that were passed
  };
};

// Who asks the cleaner to check an object.
struct HyxQelCheckClean {
  enum CallMethod { ByCheckup = 1, BySpecificCheck = 3 };
};

// How objects are checked for the time of a piece of work (HyxQelCheckBehavior).
enum HyxQelCheckDefinition {
  HyxQelCheckAsConfigured = 0,   // as the environment says
  HyxQelCheckAndThrow = 1,       // always, and a severe error raises
  HyxQelCheckAndView = 2,        // the same, and the object is shown in the developers' viewer first
  HyxQelNoCheck = 3
};

#pragma once

class HyxGeometryQel;

// What becomes of the equations that geometry has handed out, once it is no longer locked. It is a choice for the whole
// process, which geometry of other libraries asks for. The kinds of this library keep theirs in any case.
enum HyxQelEquationsDeleteMode {
  HyxQelDeleteEquations = 0,
  HyxQelKeepEquations = 1,
  HyxQelKeepEquationsInRing = 2,   // only for geometry in the ring of objects that retain an equation
  HyxQelEquationsUndecided = 3     // the setting HyxQelEquationsDeleteMode decides at the first question
};

// Answers the mode. The setting "2" means HyxQelKeepEquationsInRing, "0" means HyxQelKeepEquations, and anything else
// HyxQelDeleteEquations.
HyxQelEquationsDeleteMode HyxQelEquationsDelete();
// Answers HyxQelKeepEquations or HyxQelDeleteEquations for one geometry, which may be null. A geometry in the ring
// becomes its latest member (HyxGeometryQel::AddRetainingEquationObject).
HyxQelEquationsDeleteMode HyxQelEquationsDelete(HyxGeometryQel*);
// Answers the former mode, and HyxQelDeleteEquations when there was none yet.
HyxQelEquationsDeleteMode HyxQelEquationsDeleteSetMode(HyxQelEquationsDeleteMode);

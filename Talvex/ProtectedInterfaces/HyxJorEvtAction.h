#pragma once

// Which debug actions are wanted at each event of a container. Each field is a sum of Action values.
struct HyxJorEvtActions {
  enum Action : unsigned { DeltaMem = 1, Clean = 2, Dummy = 4, DumpMemory = 8, CheckClean = 16, Tessellate = 32 };

  bool operator==(const HyxJorEvtActions&) const = default;

  unsigned Create = 0;
  unsigned CloseBefore = 0, CloseAfter = 0;
  unsigned OpenBefore = 0, OpenAfter = 0;
  unsigned SaveBefore = 0, SaveAfter = 0;
  unsigned Completed = 0;   // the topology of a body is
  unsigned Extrapol = 0;
  unsigned GenericNamed = 0;   // an event that is known by its name alone
};

// The debug setting HyxJorEvt, for the library that does these actions (HyxQelDynamic::DebugEvt). It lists the actions,
// each with its events:
//
//   HyxJorEvt="Clean=Create+CloseAfter,Tessellate=All"
//
// The events are Create, Completed, Extrapol, GenericNamed and All, and then Close, Open and Save, each with Before or
// After behind it. That is looked for up to the next comma, so "Close+OpenAfter" also means CloseAfter. An unknown
// action is reported, and an unknown event is ignored. So is a text of more than 1024 characters.
class HyxJorEvtAction {
public:
  // Answers 1 when any action is wanted, and gives all of them unless `actions` is null. The first call reads the
  // setting, and loads the library if there is something to do; without that library, no action is wanted. No other
  // thread may ask during the first call.
  static short IsActive(HyxJorEvtActions* actions = nullptr);

private:
  static short HyxJorEvt(const char* text, HyxJorEvtActions&);
};

#pragma once

class HyxIQelContainer;
class HyxIQelObject;

// Lets a test run check the incremental saves of a factory from outside, again and again while the factory changes.
//
// The chain of saves then belongs to the check: it begins with a save that nobody else gets. So nobody else may save
// that factory incrementally.
class QelIncrementalStreamChecker {
public:
  // Checks the factory of the object, if more than 1000 objects have come into factories since the last check; the
  // setting NbIntervalObjects gives another number above 1. Nothing is checked while a load runs. The trace tells of
  // each check and of its time. What the check raises goes on. Null does nothing.
  static void CheckIncrementalStreamFactory(HyxIQelObject*);
  // Begins the chain of saves, before the factory is changed. Null does nothing.
  static void FirstSaveBeforeUpdate(HyxIQelContainer*);
};

#pragma once
#include "HyxBridge.h"

class HyxQelOperator;

// A debugging service that records which operator creates which objects. The library HyxQelKbSpecsQuery makes it when
// the variable HyxQelObjectToOperator is set, and is handed the variable's value.
class HyxQelObjectToOperator {
public:
  // Both answer the service, or null when there is none.
  static HyxQelObjectToOperator* IsActive() { return _Tracker.Get(); }
  static HyxQelObjectToOperator* Init() { return IsActive(); }

  virtual void BeginOperatorRun(HyxQelOperator*) = 0;
  virtual void EndOperatorRun(HyxQelOperator*) = 0;
  virtual void ObjectCreated(short type) = 0;
  // This library signals one event: "NoMoreGeoFactory", when the last factory has been closed.
  virtual void SignalEvent(const char* name) = 0;

protected:
  HyxQelObjectToOperator() = default;
  ~HyxQelObjectToOperator();

private:
  static void Create();
  static HyxBridge<HyxQelObjectToOperator> _Tracker;
};

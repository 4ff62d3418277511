#pragma once
#include "HyxBridge.h"
#include "HyxQelVirtual.h"

class HyxDocument;

// What a library that measures features does for this one. HyxBridge.h tells how to read a row. No such library comes
// with this one. Unless the program has one, nothing happens.
// clang-format off
#define HYX_FEATURE_MONITOR_SERVICES(operation) \
  /* Writes out what has been measured of a document. */ \
  operation(void, HyxWobMeasureFlush, (HyxDocument*))
// clang-format on

// The bridge to a library that measures what the features of a document cost (HyxQelDynamic::FeatureMonitor).
class HyxQelFeatureMonitor : public HyxQelVirtual {
public:
  HYX_FEATURE_MONITOR_SERVICES(HYX_BRIDGE_FORWARDER)

protected:
  // A monitor installs itself when it is made, in place of any earlier one.
  HyxQelFeatureMonitor();
  ~HyxQelFeatureMonitor() override;
  HYX_FEATURE_MONITOR_SERVICES(HYX_BRIDGE_VIRTUAL)

private:
  static HyxQelFeatureMonitor* GetQelImplement() { return _Monitor.Get(); }
  static HyxBridge<HyxQelFeatureMonitor> _Monitor;
};

/*
 * The bridge gets its monitor from FeatureMonitor, and an instance installs itself and withdraws
 * when destroyed.
 */
#include "HyxQelFeatureMonitor.h"

constinit HyxBridge<HyxQelFeatureMonitor> HyxQelFeatureMonitor::_Monitor([] {
  return HyxQelDynamic::Load(HyxQelDynamic::FeatureMonitor);
});

HyxQelFeatureMonitor::HyxQelFeatureMonitor() { _Monitor.Install(this); }
HyxQelFeatureMonitor::~HyxQelFeatureMonitor() { _Monitor.Withdraw(this); }

/*
 * Loads qeldev if HyxQelDebugAvailable agrees; an instance installs itself and withdraws when
 * destroyed.
 */
#include "Hyxqeldev.h"
#include "HyxMathDebug.h"

constinit HyxBridge<Hyxqeldev> Hyxqeldev::_Debug([] {
  return HyxQelDebugAvailable() ? HyxQelDynamic::Load(HyxQelDynamic::qeldev) : nullptr;
});

Hyxqeldev::Hyxqeldev() { _Debug.Install(this); }
Hyxqeldev::~Hyxqeldev() { _Debug.Withdraw(this); }

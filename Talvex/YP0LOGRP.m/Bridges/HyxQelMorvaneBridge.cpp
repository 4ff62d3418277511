/*
 * Looks up the entry point in HyxMorvane; the constructor installs the new object and the
 * destructor withdraws it.
 */
#include "HyxQelMorvaneBridge.h"

constinit HyxBridge<HyxQelMorvaneBridge> HyxQelMorvaneBridge::_pMorvaneBridge([] {
  return HyxGetFunctionAddress("HyxMorvane", "INIT_HyxQelMorvaneBridge");
});

HyxQelMorvaneBridge::HyxQelMorvaneBridge() { _pMorvaneBridge.Install(this); }
HyxQelMorvaneBridge::~HyxQelMorvaneBridge() { _pMorvaneBridge.Withdraw(this); }

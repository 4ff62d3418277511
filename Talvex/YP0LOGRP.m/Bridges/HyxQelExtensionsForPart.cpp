/*
 * Bridges to ExtHyxPart: an instance installs itself when constructed and withdraws when
 * destroyed.
 */
#include "HyxQelExtensionsForPart.h"

constinit HyxBridge<HyxQelExtensionsForPart> HyxQelExtensionsForPart::_Gateway([] {
  return HyxQelDynamic::Load(HyxQelDynamic::ExtHyxPart);
});

HyxQelExtensionsForPart::HyxQelExtensionsForPart() { _Gateway.Install(this); }
HyxQelExtensionsForPart::~HyxQelExtensionsForPart() { _Gateway.Withdraw(this); }

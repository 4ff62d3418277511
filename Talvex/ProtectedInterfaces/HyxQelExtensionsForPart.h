#pragma once
#include "HyxBridge.h"

class HyxBaseUnknown;
class HyxNotification;

// What the library of part documents does for this one. HyxBridge.h tells how to read a row. ParseDocumentNotification
// answers the document that a notification is about. No such library comes with this one, so it answers null unless the
// program has one.
// clang-format off
#define HYX_PART_SERVICES(operation) \
  operation(HyxBaseUnknown*, ParseDocumentNotification, (HyxNotification*))
// clang-format on

// The bridge to the library of part documents (HyxQelDynamic::ExtHyxPart).
class HyxQelExtensionsForPart {
public:
  HYX_PART_SERVICES(HYX_BRIDGE_FORWARDER)

protected:
  // The service installs itself when it is made, in place of any earlier one.
  HyxQelExtensionsForPart();
  virtual ~HyxQelExtensionsForPart();
  HYX_PART_SERVICES(HYX_BRIDGE_VIRTUAL)

private:
  static HyxQelExtensionsForPart* GetQelImplement() { return _Gateway.Get(); }
  static HyxBridge<HyxQelExtensionsForPart> _Gateway;
};

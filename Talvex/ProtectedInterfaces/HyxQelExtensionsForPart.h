#pragma once
#include "HyxBridge.h"

class HyxBaseUnknown;
class HyxNotification;

// What the library of part documents does for this one. HyxBridge.h tells how to read the list.
// clang-format off
#define HYX_PART_SERVICES(operation) \
  operation(HyxBaseUnknown*, ParseDocumentNotification, (HyxNotification*))   /* the document that it is about */
// clang-format on

// The bridge to that library (HyxQelDynamic::ExtHyxPart).
class HyxQelExtensionsForPart {
public:
  HYX_PART_SERVICES(HYX_BRIDGE_FORWARDER)

protected:
  HyxQelExtensionsForPart();   // the last one made serves
  virtual ~HyxQelExtensionsForPart();
  HYX_PART_SERVICES(HYX_BRIDGE_VIRTUAL)

private:
  static HyxQelExtensionsForPart* GetQelImplement() { return _Gateway.Get(); }
  static HyxBridge<HyxQelExtensionsForPart> _Gateway;
};

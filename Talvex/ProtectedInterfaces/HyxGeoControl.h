#pragma once
#include "HyxBridge.h"

class HyxGeoFactory;
class HyxListPtrHyxIQelObject;
class HyxQelDocument;
class HyxQelFactoryTransaction;
class HyxQelTransactionControl;

// What a control of transactions does. HyxBridge.h tells how to read a row. No control comes with this library. Unless
// the program has one, every operation does nothing and answers null.
// clang-format off
#define HYX_CONTROL_SERVICES(operation)                                                                               \
  /* Begins a transaction that measures its results and compares them with what is expected. The lists may be null. */ \
  operation(HyxQelFactoryTransaction*, CreateExtendedTransaction,                                                     \
                                       (HyxQelDocument*, HyxGeoFactory*, const HyxQelTransactionControl&,             \
                                        const HyxListPtrHyxIQelObject* first, const HyxListPtrHyxIQelObject* second)) \
  /* Says what is expected where nothing else does. */                                                                \
  operation(void,                      InitDefaultControl, ())
// clang-format on

// The bridge to a library that controls what transactions on a factory do (HyxQelDynamic::HyxGeoControl). It is looked
// for only while debugging is available, or under a test harness that treats "HyxGeoControl" hard (HyxQelIsAuthorized).
class HyxGeoControl {
public:
  HYX_CONTROL_SERVICES(HYX_BRIDGE_FORWARDER)

  // Answers null if there is no control.
  static HyxGeoControl* GetBridge() { return _Bridge.Get(); }

protected:
  // A control installs itself when it is made, in place of any earlier one.
  HyxGeoControl();
  HYX_CONTROL_SERVICES(HYX_BRIDGE_VIRTUAL)
  virtual ~HyxGeoControl();

private:
  static HyxGeoControl* GetQelImplement() { return GetBridge(); }

  static HyxBridge<HyxGeoControl> _Bridge;
};

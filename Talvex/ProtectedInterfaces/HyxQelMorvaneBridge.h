#pragma once
#include "HyxBridge.h"

class HyxGeoFactory;
class HyxIQelObject;
class HyxQelOperatorRunTransaction;

// What the library of topological objects does for this one. HyxBridge.h tells how to read a row. No such library comes
// with this one. Unless the program has one, every operation answers null or 0.
// clang-format off
#define HYX_TOPOLOGICAL_OBJECTS_SERVICES(operation)                                                                 \
  /* Begins a transaction around the run of an operator, and asks `interrupt` whether the run is to end early. */     \
  operation(HyxQelOperatorRunTransaction*, HyxQelCreateRunOperatorTransaction,                                      \
                                           (HyxGeoFactory*, unsigned char (*interrupt)(int, int)))                  \
  /* Begins a transaction around the run of an operator. */                                                         \
  operation(HyxQelOperatorRunTransaction*, HyxQelCreateRunOperatorTransaction, (HyxGeoFactory*))                    \
  operation(unsigned char,                 BodyHasInfiniteGeometry, (HyxIQelObject* body))                          \
  operation(unsigned char,                 HasImprintCellAttribute, (HyxGeoFactory*))
// clang-format on

// The bridge to the library of topological objects, HyxMorvane.
class HyxQelMorvaneBridge {
public:
  HYX_TOPOLOGICAL_OBJECTS_SERVICES(HYX_BRIDGE_FORWARDER)

protected:
  // The service installs itself when it is made, in place of any earlier one.
  HyxQelMorvaneBridge();
  virtual ~HyxQelMorvaneBridge();
  HYX_TOPOLOGICAL_OBJECTS_SERVICES(HYX_BRIDGE_VIRTUAL)

private:
  static HyxQelMorvaneBridge* GetQelImplement() { return _pMorvaneBridge.Get(); }
  static HyxBridge<HyxQelMorvaneBridge> _pMorvaneBridge;
};

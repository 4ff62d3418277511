#pragma once
#include "HyxQelMorvaneBridge.h"
#include "HyxQelTransaction.h"

// A transaction around the run of an operator. The library of topological objects implements it.
class HyxQelOperatorRunTransaction : public HyxQelTransaction {
public:
  // Both answer null without that library. The caller deletes the transaction. `interrupt` is asked whether the run is
  // to end early.
  static HyxQelOperatorRunTransaction* Create(HyxGeoFactory* factory) {
    return HyxQelMorvaneBridge::HyxQelCreateRunOperatorTransaction(factory);
  }
  static HyxQelOperatorRunTransaction* Create(HyxGeoFactory* factory, unsigned char (*interrupt)(int, int)) {
    return HyxQelMorvaneBridge::HyxQelCreateRunOperatorTransaction(factory, interrupt);
  }

protected:
  HyxQelOperatorRunTransaction() : HyxQelTransaction(OperatorRun, 1) {}
};

#pragma once
#include "HyxListOfHyxGeometries.h"
#include "HyxQelClassPool.h"
#include "HyxQelTransaction.h"

// A scope in which the evaluation of an edge curve notes the geometries that it rests on. It can be found as the
// transaction HyxQelTransaction::EdgeCurveSupports.
class HyxQelBrixEdgeCurveEvaluator : public HyxQelTransaction {
  HyxDeclareClassPool(HyxQelBrixEdgeCurveEvaluator, 10, hyxqelPoolTEMP)

  // Opens a scope, which the caller deletes.
  static HyxQelBrixEdgeCurveEvaluator* Create() { return new HyxQelBrixEdgeCurveEvaluator; }

  // Once the scope is over, both do nothing. The scope holds no references, and a geometry may be noted several times.
  void AddSupport(HyxGeometry* support) {
    if (!_State) _supports.Append(support);
  }
  void GetSupport(HyxListPtrHyxGeometry& supports) const {
    if (!_State) supports = _supports;
  }

  // Ends the scope and forgets its supports.
  void Clean() override {
    _supports.RemoveAll();
    if (!_State) HyxQelTransaction::Clean();
  }

protected:
  HyxQelBrixEdgeCurveEvaluator() : HyxQelTransaction(EdgeCurveSupports) {}

private:
  HyxListPtrHyxGeometry _supports;
};

#pragma once
#include "HyxQelDebug.h"

// The base of the operators that compare geometries in other ways than HyxGeometryQel::CompareGeometry. Each declares
// its own operations.
class HyxCompareGeometry {
public:
  virtual ~HyxCompareGeometry() = default;

  // Makes the operator of the implementation library, bound to the context, which must outlive it. It answers null when
  // that library has none, or is missing.
  static HyxCompareGeometry* CreateCompareGeometry(HyxCompareContext* context) {
    return HyxQelDebug::CreateCompareGeometry(context);
  }

protected:
  HyxCompareGeometry() = default;
};

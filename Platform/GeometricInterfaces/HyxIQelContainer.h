#pragma once
#include "HyxIQelObject.h"

inline constexpr GUID IID_HyxIQelContainer = HyxNameToGuid("HyxIQelContainer");

// A factory is a pair of containers with one interface each: the explicit one, which clients hold and close, and its
// implicit companion, which holds all objects. What is created through the first is explicit, through the second
// implicit; all other answers are the same.
class HyxIQelContainer : public HyxIQelObject {
  HyxDeclareInterface(HyxIQelContainer, HyxIQelObject)

  enum HyxRemovingDependancies { HyxKeepDependancies = 0, HyxRemoveDependancies = 1 };

  // The explicit and the implicit one. Each answers itself where it is the one asked for, a factory without companion
  // for both; never null. Factories are compared in one mode only. Clone and transformation managers, object validation
  // and the replacement of fat geometry take the implicit one, as GetContainer of the objects does.
  virtual HyxGeoFactory* GetGeoFactory() const = 0;
  virtual HyxGeoFactory* GetImplicitGeoFactory() const = 0;
};

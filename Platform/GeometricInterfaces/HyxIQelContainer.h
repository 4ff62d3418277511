#pragma once
#include "HyxIQelObject.h"

inline constexpr GUID IID_HyxIQelContainer = HyxNameToGuid("HyxIQelContainer");

// What holds the objects of a model, and the base of HyxGeoFactory.
//
// A factory is a pair of containers with one interface each. Clients hold and close the explicit one; its implicit
// companion holds all objects. What is created through the explicit interface is explicit: it stays until its user
// removes it. What is created through the implicit interface is implicit: it may go with the last object that refers to
// it. Both interfaces have the same sizes, and find and remove the same objects.
class HyxIQelContainer : public HyxIQelObject {
  HyxDeclareInterface(HyxIQelContainer, HyxIQelObject)

  // What becomes of the implicit objects that only a removed object has referred to.
  enum HyxRemovingDependancies {
    HyxKeepDependancies = 0,    // they stay, unless their own removal was asked for earlier
    HyxRemoveDependancies = 1   // they go with it
  };

  // The explicit and the implicit interface of the pair, whichever of the two is asked. The answer is never null, and
  // no reference is added. A factory without a companion answers itself for both.
  //
  // To tell whether two factories are the same, compare their explicit interfaces or their implicit ones, never one
  // with the other. Clone and transformation managers and the validation of objects work with the implicit one.
  virtual HyxGeoFactory* GetGeoFactory() const = 0;
  virtual HyxGeoFactory* GetImplicitGeoFactory() const = 0;
};

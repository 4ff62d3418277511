#pragma once
#include "HyxCrvLimits.h"
#include "HyxGeoFactoryProtected.h"

// Runs a step and gives its answer. If the step raises, the object that was made for it is removed from the factory.
template <class Step> auto HyxRemoveOnError(HyxGeoFactoryProtected& factory, HyxIQelObject* made, Step step) {
  try {
    return step();
  } catch (...) {
    factory.Remove(made, HyxIQelContainer::HyxKeepDependancies);
    throw;
  }
}

// Gives limits to a curve that the factory has just made, and answers it. If that fails, the curve is removed.
template <class Curve> Curve* HyxWithLimits(HyxGeoFactoryProtected& factory, Curve* made, double low, double high) {
  HyxRemoveOnError(factory, made, [&] { made->SetLimits(HyxCrvLimits(low, high, made->GetParamReference())); });
  return made;
}

#pragma once
#include "HyxQelDebug.h"

// A new factory that a model is read into. Unless it is kept, it is closed again.
class HyxNewFactory {
public:
  explicit HyxNewFactory(double unit) : _factory(HyxQelDebug::HyxCreateQelContainer(unit)) {}
  HyxNewFactory(const HyxNewFactory&) = delete;
  ~HyxNewFactory() {
    HyxIgnoringErrors([this] { HyxQelDebug::HyxCloseQelContainer(_factory); });
  }

  HyxGeoFactory* Get() const { return _factory; }
  HyxGeoFactory* Keep() { return std::exchange(_factory, nullptr); }

private:
  HyxGeoFactory* _factory;
};

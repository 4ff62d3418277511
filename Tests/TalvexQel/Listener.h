#pragma once
#include "HyxTalvex.h"
#include <functional>

// Hears of the explicit objects of a factory as they come, change and go.
class Listener : public HyxQelEventCallback {
public:
  using Handler = std::function<void(HyxIQelUnknown*, Notification)>;

  Listener(HyxGeoFactory* factory, Handler handler) : HyxQelEventCallback(factory), _handler(std::move(handler)) {}
  void Callback(HyxIQelUnknown* object, Notification notification) override { _handler(object, notification); }

private:
  Handler _handler;
};

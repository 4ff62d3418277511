#pragma once
#include "HyxForward.h"
#include "HyxGuards.h"
#include "HyxQelDynamic.h"
#include <atomic>

// The way to a service of another library that may be missing. That library is looked for once, at the first need; its
// entry point constructs the service, which installs itself here. Other threads that need it meanwhile wait.
template <class Service> class HyxBridge {
public:
  // which answers null without the library
  constexpr explicit HyxBridge(LibraryFunction (*findEntry)()) : _findEntry(findEntry) {}

  Service* Get() {   // null when there is none
    if (!_isSettled.load(std::memory_order_acquire)) LookUp();
    return _service;
  }
  Service* GetInstalled() const { return _service; }   // looks nothing up
  bool WasLookedUp() const { return _lookedUp; }

  void Install(Service* service) { _service = service; }   // at any time; it takes the place of the one before
  void Withdraw(const Service* service) {
    if (_service == service) Install(nullptr);
  }

private:
  [[gnu::cold, gnu::noinline]] void LookUp() {
    static auto* const mutex = new HyxQelMutex;
    const std::lock_guard lock(*mutex);
    if (std::exchange(_lookedUp, true)) return;   // by another thread, or the entry point itself is asking
    const HyxAtScopeEnd settle([&] { _isSettled.store(true, std::memory_order_release); });
    if (const LibraryFunction entry = _findEntry()) entry();
  }

  LibraryFunction (*_findEntry)();
  Service* _service = nullptr;
  bool _lookedUp = false;
  std::atomic<bool> _isSettled = false;   // the entry point has returned
};

// The operations of a service stand in one list, each as
//   operation(Result, Name, (parameters), answer without the service)
// The answer is left out where it is nothing, 0 or null; it may name the arguments `first`, `second` and `third`. A
// list is expanded with:
//   HYX_BRIDGE_VIRTUAL     the pure virtual DoName
//   HYX_BRIDGE_FORWARDER   the static Name, which calls DoName of what the class's GetQelImplement() answers
//   HYX_BRIDGE_NEUTRAL     a DoName that answers as if there were no service
//   HYX_BRIDGE_NOTHING     for an operation whose forwarder is written by hand
// clang-format off
#define HYX_BRIDGE_VIRTUAL(Result, Name, parameters, ...) virtual Result Do##Name parameters = 0;
#define HYX_BRIDGE_FORWARDER(Result, Name, parameters, ...)                                                     \
  static Result Name(HYX_BRIDGE_EACH(HYX_BRIDGE_PARAMETER, parameters)) {                                       \
    if (auto* const service = GetQelImplement()) return service->Do##Name(HYX_BRIDGE_EACH(HYX_BRIDGE_ARGUMENT, parameters)); \
    return HyxBridgeType<Result>(__VA_ARGS__);                                                                  \
  }
#define HYX_BRIDGE_NEUTRAL(Result, Name, parameters, ...) \
  Result Do##Name(HYX_BRIDGE_EACH(HYX_BRIDGE_PARAMETER, parameters)) override { return HyxBridgeType<Result>(__VA_ARGS__); }
#define HYX_BRIDGE_NOTHING(...)

// What they are made of. HYX_BRIDGE_EACH(f, (int red, char*)) is f(int red, first), f(char*, second).
template <class T> using HyxBridgeType = T;
template <class> struct HyxBridgeParameter;
template <class T> struct HyxBridgeParameter<void(T)> { typedef T Type; };   // drops the name that the list gives
#define HYX_BRIDGE_PARAMETER(declaration, name) [[maybe_unused]] HyxBridgeParameter<void(declaration)>::Type name
#define HYX_BRIDGE_ARGUMENT(declaration, name) name
#define HYX_BRIDGE_EACH(f, parameters) HYX_SCAN3(HYX_BRIDGE_START(f, HYX_LIST parameters))
#define HYX_BRIDGE_START(f, ...) \
  __VA_OPT__(HYX_BRIDGE_NEXT(f, (first, second, third, a4, a5, a6, a7, a8, a9, a10, a11, a12, a13, a14, a15, a16), __VA_ARGS__))
#define HYX_BRIDGE_NEXT(f, names, declaration, ...) \
  f(declaration, HYX_BRIDGE_HEAD names) __VA_OPT__(, HYX_BRIDGE_AGAIN HYX_NONE (f, HYX_BRIDGE_TAIL names, __VA_ARGS__))
#define HYX_BRIDGE_AGAIN() HYX_BRIDGE_NEXT
#define HYX_BRIDGE_HEAD(name, ...) name
#define HYX_BRIDGE_TAIL(name, ...) (__VA_ARGS__)
// clang-format on

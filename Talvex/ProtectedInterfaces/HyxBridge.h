#pragma once
#include "HyxForward.h"
#include "HyxGuards.h"
#include "HyxQelDynamic.h"
#include <atomic>

// The way to a service of another library that may be missing. That library is looked for once, at the first need; its
// entry point constructs the service, which installs itself here. Other threads that need it meanwhile wait. A search
// that ends by an error, such as for want of memory, has found out nothing: the next need searches again.
template <class Service> class HyxBridge {
public:
  // `findEntry` answers the entry point of the library, or null if the library is missing.
  constexpr explicit HyxBridge(LibraryFunction (*findEntry)()) : _findEntry(findEntry) {}

  // Answers the service, and null if there is none. The first call looks for the library.
  Service* Get() {
    if (!_isSettled.load(std::memory_order_acquire)) LookUp();
    return _service;
  }

  // Answers the service if one is installed, and never looks for the library.
  Service* GetInstalled() const { return _service; }
  bool WasLookedUp() const { return _lookedUp; }

  // A service may be installed at any time, and takes the place of the one before.
  void Install(Service* service) { _service = service; }
  void Withdraw(const Service* service) {
    if (_service == service) Install(nullptr);
  }

private:
  [[gnu::cold, gnu::noinline]] void LookUp() {
    static auto* const mutex = new HyxQelMutex;
    const std::lock_guard lock(*mutex);
    if (_lookedUp) return;   // another thread has done it, or the entry point itself is asking
    _lookedUp = true;
    try {
      if (const LibraryFunction entry = _findEntry()) entry();
    } catch (...) {
      _lookedUp = false;
      throw;
    }
    _isSettled.store(true, std::memory_order_release);
  }

  LibraryFunction (*_findEntry)();
  Service* _service = nullptr;
  bool _lookedUp = false;
  std::atomic<bool> _isSettled = false;   // the entry point has returned
};

// The operations of a service stand in one table. Each row reads
//
//   operation(Result, Name, (parameters), answer without the service)
//
// The answer is left out where it is nothing, 0 or null. It may use the arguments under the names `first`, `second` and
// `third`. A row that begins with `byHand` is one whose static function is written by hand.
//
// A table is expanded with one of these macros for each kind of row:
//
//   HYX_BRIDGE_VIRTUAL     declares the pure virtual DoName.
//   HYX_BRIDGE_FORWARDER   defines the static Name, which calls DoName on what the class's GetQelImplement() answers.
//   HYX_BRIDGE_STATIC      defines the same for an operation of another name, which stands behind the first one.
//   HYX_BRIDGE_NEUTRAL     defines a DoName that answers as if there were no service.
//   HYX_BRIDGE_NOTHING     leaves the row out.
// clang-format off
#define HYX_BRIDGE_VIRTUAL(Result, Name, parameters, ...) virtual Result Do##Name parameters = 0;
#define HYX_BRIDGE_FORWARDER(Result, Name, parameters, ...) \
  HYX_BRIDGE_STATIC(Result, Name, Do##Name, parameters, __VA_ARGS__)
#define HYX_BRIDGE_STATIC(Result, Name, Operation, parameters, ...)                \
  static Result Name(HYX_BRIDGE_EACH(HYX_BRIDGE_PARAMETER, parameters)) {          \
    if (auto* const service = GetQelImplement())                                   \
      return service->Operation(HYX_BRIDGE_EACH(HYX_BRIDGE_ARGUMENT, parameters)); \
    return HyxBridgeType<Result>(__VA_ARGS__);                                     \
  }
#define HYX_BRIDGE_NEUTRAL(Result, Name, parameters, ...)                       \
  Result Do##Name(HYX_BRIDGE_EACH(HYX_BRIDGE_PARAMETER, parameters)) override { \
    return HyxBridgeType<Result>(__VA_ARGS__);                                  \
  }
#define HYX_BRIDGE_NOTHING(...)

// The helpers of those four macros. HYX_BRIDGE_EACH(f, (int red, char*)) expands to f(int red, first), f(char*,
// second). HyxBridgeParameter gives the type of a declaration such as `int red`, without its name.
template <class T> using HyxBridgeType = T;
template <class> struct HyxBridgeParameter;
template <class T> struct HyxBridgeParameter<void(T)> { typedef T Type; };
#define HYX_BRIDGE_PARAMETER(declaration, name) [[maybe_unused]] HyxBridgeParameter<void(declaration)>::Type name
#define HYX_BRIDGE_ARGUMENT(declaration, name) name
#define HYX_BRIDGE_NAMES (first, second, third, a4, a5, a6, a7, a8, a9, a10, a11, a12, a13, a14, a15, a16)
#define HYX_BRIDGE_EACH(f, parameters) HYX_SCAN3(HYX_BRIDGE_START(f, HYX_LIST parameters))
#define HYX_BRIDGE_START(f, ...) __VA_OPT__(HYX_BRIDGE_NEXT(f, HYX_BRIDGE_NAMES, __VA_ARGS__))
#define HYX_BRIDGE_NEXT(f, names, declaration, ...) \
  f(declaration, HYX_BRIDGE_HEAD names) __VA_OPT__(, HYX_BRIDGE_AGAIN HYX_NONE (f, HYX_BRIDGE_TAIL names, __VA_ARGS__))
#define HYX_BRIDGE_AGAIN() HYX_BRIDGE_NEXT
#define HYX_BRIDGE_HEAD(name, ...) name
#define HYX_BRIDGE_TAIL(name, ...) (__VA_ARGS__)
// clang-format on

#pragma once
#include "HyxError.h"
#include "HyxQelMutex.h"
#include <utility>

// Guards that put state back on every way out of a scope.

// Calls a function at the end of the scope. The function must not raise.
template <class F> class HyxAtScopeEnd {
public:
  explicit HyxAtScopeEnd(F function) : _function(std::move(function)) {}
  HyxAtScopeEnd(const HyxAtScopeEnd&) = delete;
  ~HyxAtScopeEnd() { _function(); }

private:
  F _function;
};

// Runs `work`, and then `end` even when `work` has raised. Unlike the function of a HyxAtScopeEnd, `end` may raise too.
// When both raise, the caller gets the error of `work`.
template <class Work, class End> void HyxDoThenAlways(Work work, End end) {
  try {
    work();
  } catch (...) {
    HyxIgnoringErrors(end);
    throw;
  }
  end();
}

// Runs the work while a curve or a surface is locked.
template <class Geometry, class Work> void HyxWhileLocked(const Geometry& geometry, Work work) {
  geometry.Lock();
  HyxDoThenAlways(work, [&] { geometry.Unlock(); });
}

// Calls `action` for as long as hasMore() answers true, and goes on when it raises, as a step that calls listeners may.
// Even then, each call must bring the end nearer. The caller gets the first error.
template <class HasMore, class Action> void HyxRepeatDespiteErrors(HasMore hasMore, Action action) {
  try {
    while (hasMore()) action();
  } catch (...) {
    while (hasMore()) HyxIgnoringErrors(action);
    throw;
  }
}

// Calls `action` for every element, even when it raises for some. The caller gets the first error.
template <class Range, class Action> void HyxForEachDespiteErrors(Range&& range, Action action) {
  auto next = range.begin();
  const auto takeNext = [&] {
    const auto current = next;
    ++next;   // first, so that an error doesn't bring the same element up again
    action(*current);
  };
  HyxRepeatDespiteErrors([&] { return next != range.end(); }, takeNext);
}

// Gives a variable another value for the scope.
template <class T> class HyxScopedValue {
public:
  HyxScopedValue(T& variable, T value) : _variable(variable), _former(std::exchange(variable, value)) {}
  HyxScopedValue(const HyxScopedValue&) = delete;
  ~HyxScopedValue() { _variable = _former; }

private:
  T& _variable;
  T _former;
};

// Holds the mutex for the scope when the host runs several threads (HyxQelThreadManager), and does nothing otherwise.
class HyxThreadLock {
public:
  explicit HyxThreadLock(HyxQelMutex& mutex) : _mutex(HyxQelThreadManager::GetMode() ? &mutex : nullptr) {
    if (_mutex) _mutex->Lock();
  }
  HyxThreadLock(const HyxThreadLock&) = delete;
  ~HyxThreadLock() {
    if (_mutex) _mutex->Unlock();
  }

private:
  HyxQelMutex* _mutex;
};

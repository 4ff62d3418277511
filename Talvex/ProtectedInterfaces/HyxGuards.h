#pragma once
#include "HyxError.h"
#include "HyxQelMutex.h"
#include <utility>

// Guards that put state back on every way out of a scope.

// Calls the function at the end of the scope. It must not raise.
template <class F> class HyxAtScopeEnd {
public:
  explicit HyxAtScopeEnd(F function) : _function(std::move(function)) {}
  HyxAtScopeEnd(const HyxAtScopeEnd&) = delete;
  ~HyxAtScopeEnd() { _function(); }

private:
  F _function;
};

// The same for an end that may raise, which no destructor may: `end` runs after `work`, and the first error of the two
// goes on.
template <class Work, class End> void HyxDoThenAlways(Work work, End end) {
  try {
    work();
  } catch (...) {
    HyxIgnoringErrors(end);
    throw;
  }
  end();
}

// Likewise for steps that call listeners, any of which may raise: every step is done, and the first error goes on.
template <class Range, class Action> void HyxForEachDespiteErrors(Range&& range, Action action) {
  auto next = range.begin();
  try {
    while (next != range.end()) action(*next++);
  } catch (...) {
    while (next != range.end()) HyxIgnoringErrors([&] { action(*next++); });
    throw;
  }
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

// Holds the mutex when the host runs several threads (HyxQelThreadManager), else nothing.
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

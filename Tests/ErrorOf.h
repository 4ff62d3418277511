#pragma once
#include "HyxError.h"
#include "HyxKept.h"
#include <string>

// The error that the action raises; null without one.
template <class Action> HyxKept<HyxError> Caught(Action action) {
  try {
    action();
  } catch (HyxError* error) {
    return HyxKept<HyxError>(error);
  }
  return nullptr;
}

// Its class; "none" without one.
template <class Action> std::string ErrorOf(Action action) {
  const HyxKept<HyxError> error = Caught(action);
  return error ? error->IsA() : "none";
}

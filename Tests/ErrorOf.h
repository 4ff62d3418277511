#pragma once
#include "HyxError.h"
#include <string>

// The class of the error that the action raises; "none" without one.
template <class Action> std::string ErrorOf(Action action) {
  try {
    action();
  } catch (HyxError* error) {
    const std::string name = error->IsA();
    HyxError::Flush(error);
    return name;
  }
  return "none";
}

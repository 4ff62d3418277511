#pragma once
#include "HyxError.h"
#include "HyxKept.h"
#include <string>

// The error that the action raises; null without one.
template <class Action> HyxKept<HyxError> Caught(Action action) { return HyxKept<HyxError>(HyxErrorRaisedBy(action)); }

// The class of the error that the action raises; "none" without one.
template <class Action> std::string ErrorOf(Action action) {
  const HyxKept<HyxError> error = Caught(action);
  return error ? error->IsA() : "none";
}

// The message id of the error that the action raises, or its class when it has none; "none" without an error.
template <class Action> std::string MessageIdOf(Action action) {
  const HyxKept<HyxError> error = Caught(action);
  if (!error) return "none";
  return error->GetMsgId() ? error->GetMsgId() : error->IsA();
}

// What a user reads of the error that the action raises; empty without one.
template <class Action> std::string MessageOf(Action action) {
  const HyxKept<HyxError> error = Caught(action);
  return error ? error->GetNLSMessage().CastToCharPtr() : "";
}

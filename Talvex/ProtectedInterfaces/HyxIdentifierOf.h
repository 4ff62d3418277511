#pragma once
#include "HyxQelOperator.h"
#include "HyxString.h"

// The identifier of an operator, as a text. An operator that has none, and a null one, answer `none`.
inline const char* HyxIdentifierOf(HyxQelOperator* op, const char* none = nullptr) {
  const HyxString* const identifier = op ? op->GetOperatorId() : nullptr;
  return identifier ? identifier->CastToCharPtr() : none;
}

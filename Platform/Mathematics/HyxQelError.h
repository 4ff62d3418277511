#pragma once
#include "HyxError.h"
#include <cstddef>

// The caller gave something invalid.
class HyxQelInputError : public HyxError {
  HyxDeclareClass(HyxQelInputError, HyxError)
  using HyxError::HyxError;
};

// An invariant broke, or an operation is missing.
class HyxQelInternalError : public HyxError {
  HyxDeclareClass(HyxQelInternalError, HyxError)
  using HyxError::HyxError;
};

// Invalid input of the mathematics libraries.
class HyxMathInputError : public HyxQelInputError {
  HyxDeclareClass(HyxMathInputError, HyxQelInputError)
  using HyxQelInputError::HyxQelInputError;
};

class HyxQelIndexOutOfRangeError : public HyxQelInputError {
  HyxDeclareClass(HyxQelIndexOutOfRangeError, HyxQelInputError)
  HyxQelIndexOutOfRangeError(int index, int first, int count);
};

// Memory of a size that was asked for can't be had. A failed new is std::bad_alloc instead.
class HyxQelNoMoreMemoryError : public HyxError {
  HyxDeclareClass(HyxQelNoMoreMemoryError, HyxError)
  explicit HyxQelNoMoreMemoryError(size_t bytes);
};

#pragma once
#include "HyxError.h"
#include <cstddef>

// The classes of errors that the kernel's libraries share. Each is thrown as a HyxError* (see HyxError.h), and told
// from the others by name, as in error->IsAKindOf("HyxQelInputError").

// The caller gave something invalid.
class HyxQelInputError : public HyxError {
  HyxDeclareClass(HyxQelInputError, HyxError)
  using HyxError::HyxError;
};

// An invariant of the library broke, or an operation is not implemented.
class HyxQelInternalError : public HyxError {
  HyxDeclareClass(HyxQelInternalError, HyxError)
  using HyxError::HyxError;
};

// The caller gave something invalid to the mathematics, such as parallel directions for a plane. The library raises it
// with the key 0; its text gives the reason.
class HyxMathInputError : public HyxQelInputError {
  HyxDeclareClass(HyxMathInputError, HyxQelInputError)
  using HyxQelInputError::HyxQelInputError;
};

// An index lies outside the `count` indices that begin with `first`.
class HyxQelIndexOutOfRangeError : public HyxQelInputError {
  HyxDeclareClass(HyxQelIndexOutOfRangeError, HyxQelInputError)
  HyxQelIndexOutOfRangeError(int index, int first, int count);
};

// A block of that many bytes can't be had. A failed `new` throws std::bad_alloc instead.
class HyxQelNoMoreMemoryError : public HyxError {
  HyxDeclareClass(HyxQelNoMoreMemoryError, HyxError)
  explicit HyxQelNoMoreMemoryError(size_t bytes);
};

// A new error for an operator that was told to stop. It is a HyxQelInputError with the message id
// "MathInterruptedOperator_ERR_110".
HyxError* HyxQelInterruptCreation();

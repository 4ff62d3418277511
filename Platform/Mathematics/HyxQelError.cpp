/*
 * Makes errors from a message id and one shared catalog name; the two constructors also pass on
 * the offending numbers as message parameters.
 */
#include "HyxQelError.h"

static const char* const catalog = "HyxMathematics";

HyxQelIndexOutOfRangeError::HyxQelIndexOutOfRangeError(int index, int first, int count)
    : HyxQelInputError("HyxQelIndexOutOfRangeError", catalog) {
  SetNLSParameters(index, first, count);
}

HyxQelNoMoreMemoryError::HyxQelNoMoreMemoryError(size_t bytes) : HyxError("HyxQelNoMoreMemoryError", catalog) {
  SetNLSParameters(bytes);
}

HyxError* HyxQelInterruptCreation() { return new HyxQelInputError("MathInterruptedOperator_ERR_110", catalog); }

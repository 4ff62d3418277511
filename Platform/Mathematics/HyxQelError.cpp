#include "HyxQelError.h"

static const char* const catalog = "HyxMathematics";

HyxQelIndexOutOfRangeError::HyxQelIndexOutOfRangeError(int index, int first, int count)
    : HyxQelInputError("HyxQelIndexOutOfRangeError", catalog) {
  const auto text = [](int number) { return HyxUnicodeString::Format("%d", number); };
  SetNLSParameters(text(index), text(first), text(count));
}

HyxQelNoMoreMemoryError::HyxQelNoMoreMemoryError(size_t bytes) : HyxError("HyxQelNoMoreMemoryError", catalog) {
  SetNLSParameters(HyxUnicodeString::Format("%zu", bytes));
}

HyxError* HyxQelInterruptCreation() { return new HyxQelInputError("MathInterruptedOperator_ERR_110", catalog); }

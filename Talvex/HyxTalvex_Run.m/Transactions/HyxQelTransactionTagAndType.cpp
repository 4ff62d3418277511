#include "HyxQelTransactionTagAndType.h"

HyxQelTransactionTagAndType* HyxQelTransactionTagAndType::Create(unsigned tag, unsigned geometricType) {
  return new HyxQelTransactionTagAndType(tag, geometricType);
}

unsigned char HyxQelTransactionTagAndType::IsTransactionFilteredByTagAndType() {
  for (int i = 0; i < _FilterUsed; ++i) {
    const bool hasType = (_FilterGeometricType[i] & ~_GeometricType) == 0;
    if (_FilterTag[i] == _Tag && hasType) return 0;
  }
  return 1;
}

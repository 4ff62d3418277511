#include "HyxQelInstance.h"

HyxQelInstance* HyxQelInstance::Create(const HyxMathTransformation& transformation) {
  auto* const instance = new HyxQelInstance;
  instance->_transformation = transformation;
  return instance;
}

HRESULT HyxQelInstance::GetTransformation(HyxMathTransformation& transformation) const {
  if (!_transformation) return E_FAIL;
  transformation = *_transformation;
  return S_OK;
}

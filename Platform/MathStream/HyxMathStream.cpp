/*
 * Makes a stream the owner of an implementation that has none, and undoes this on destruction.
 */
#include "HyxMathStream.h"

HyxMathStream::HyxMathStream(HyxMathStreamImpl* implementation) : _Impl(implementation) {
  if (_Impl && !_Impl->_owner) _Impl->_owner = this;
}

HyxMathStream::~HyxMathStream() {
  if (!_Impl) return;
  if (_Impl->_owner == this) _Impl->_owner = nullptr;
  _Impl->Release(this);
}

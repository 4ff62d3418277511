/*
 * Makes attributes sortable by the bytes they stream. The bytes are produced on first need and
 * then reused, so a later change to the attribute does not alter its order.
 */
#include "HyxQelSortableAttribute.h"
#include "HyxQelStream.h"
#include "HyxQelStreamAttribute.h"
#include "HyxQelnull.h"

void HyxQelSortableAttribute::SetBuffer() {
  if (!_attribute) HyxQelnull();
  if (!_bytes.empty()) return;
  HyxQelStream stream(10, HyxQelStreamMemory);
  _attribute->Stream(stream);
  _bytes.resize(stream.GetLength());
  HyxMathStream::u64 copied;
  stream.GetMemoryCopy(_bytes.size(), _bytes.data(), copied);
}

void HyxQelSortableAttribute::GetBuffer(const unsigned char*& bytes, int& length) {
  SetBuffer();
  // The pointer refers to this object's own buffer and is null when the attribute streams nothing.
  bytes = _bytes.empty() ? nullptr : _bytes.data();
  length = int(_bytes.size());
}

int HyxQelSortableAttribute::Compare(HyxQelSortableAttribute* other) {
  if (!other) HyxQelnull();
  SetBuffer();
  other->SetBuffer();
  // Bytes are compared from the front and a prefix sorts first: {1, 2} against {1, 2, 0} gives -1.
  const auto order = _bytes <=> other->_bytes;
  return (order > 0) - (order < 0);
}

int HyxQelSortableAttributeCompareFunction(HyxQelSortableAttribute* a, HyxQelSortableAttribute* b) {
  if (!a) HyxQelnull();
  return a->Compare(b);
}

#pragma once
#include "HyxQelAttribute.h"
#include "HyxQelClassPool.h"
#include <vector>

// An attribute that holds a copy of some bytes under an integer key. HyxIQelObject::PutAttribute(key, data, size,
// keepExisting) makes one of these.
class HyxQelAttributeOld : public HyxQelAttribute {
  HyxDeclareAttribute(HyxQelAttributeOld)
  HyxDeclareClassPool(HyxQelAttributeOld, 30, hyxqelPoolGEOM)

  // Sets `result` to the attribute if it is of this class, and to null if not. A null attribute raises HyxFatalError.
  static void Cast(HyxQelAttribute*, HyxQelAttributeOld*& result);

  int GetKey() const { return _key; }
  void SetKey(int key) { _key = key; }

  // Answers the attribute's own copy of the bytes, which is valid until the next SetValue, and sets `length` to their
  // number. The answer is null until a value is set.
  const void* GetValue(int& length) const;

  // Copies `length` bytes, which may lie inside the present value. Null with a length above 0 raises HyxFatalError.
  void SetValue(const void* data, int length);

  // Answers 1 if both the keys and the bytes are equal. An attribute of another class raises HyxFatalError.
  int Compare(const HyxQelAttribute&) const override;
  void Dump(HyxQelOutput&) const override;

private:
  const unsigned char* Bytes() const { return _longValue.empty() ? _shortValue : _longValue.data(); }

  int _key = 0, _length = 0;
  alignas(double) unsigned char _shortValue[8] = {};
  std::vector<unsigned char> _longValue;   // empty while the value fits into _shortValue
  bool _hasValue = false;
};

#pragma once
#include "HyxQelAttribute.h"
#include "HyxQelClassPool.h"
#include <vector>

// Bytes under an integer key: what stands behind HyxIQelObject::PutAttribute(key, data, size, keepExisting).
class HyxQelAttributeOld : public HyxQelAttribute {
  HyxDeclareAttribute(HyxQelAttributeOld)
  HyxDeclareClassPool(HyxQelAttributeOld, 30, hyxqelPoolGEOM)

  // null for another class; a null attribute is fatal
  static void Cast(HyxQelAttribute*, HyxQelAttributeOld*& result);

  int GetKey() const { return _key; }
  void SetKey(int key) { _key = key; }
  const void* GetValue(int& length) const;   // its own copy; null until a value is set
  // data may lie in the present value; null with a length above 0 is fatal
  void SetValue(const void* data, int length);

  int Compare(const HyxQelAttribute&) const override;   // key and bytes; another class is fatal
  void Dump(HyxQelOutput&) const override;

private:
  const unsigned char* Bytes() const { return _longValue.empty() ? _shortValue : _longValue.data(); }

  int _key = 0, _length = 0;
  alignas(double) unsigned char _shortValue[8] = {};
  std::vector<unsigned char> _longValue;   // empty while the value fits above
  bool _hasValue = false;
};

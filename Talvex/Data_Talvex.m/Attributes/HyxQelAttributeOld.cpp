/*
 * Holds a key and a run of bytes that the caller sets, a short run inside the attribute and a
 * longer one in a vector. The value is copied in, and two attributes are equal if key, length and
 * bytes agree.
 */
#include "HyxQelAttributeOld.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include <cstring>

HyxDefineAttribute(HyxQelAttributeOld, HyxQelAttribute, "InternalQelAttr", 1)

void HyxQelAttributeOld::Cast(HyxQelAttribute* attribute, HyxQelAttributeOld*& result) {
  if (!attribute) HyxQelnull();
  result = attribute->IsATypeOf(&_UAID) ? static_cast<HyxQelAttributeOld*>(attribute) : nullptr;
}

const void* HyxQelAttributeOld::GetValue(int& length) const {
  length = _length;
  return _hasValue ? Bytes() : nullptr;
}

void HyxQelAttributeOld::SetValue(const void* data, int length) {
  if (length > 0 && !data) HyxQelnull();
  const auto* const bytes = static_cast<const unsigned char*>(data);
  // The old long value stays until the new one is copied, so `data` may point into the present
  // value. memmove allows the same for a short one.
  std::vector<unsigned char> longValue;
  if (length > int(sizeof _shortValue)) longValue.assign(bytes, bytes + length);
  else if (length > 0) std::memmove(_shortValue, bytes, length);
  _longValue = std::move(longValue);
  _length = length;
  _hasValue = true;
}

int HyxQelAttributeOld::Compare(const HyxQelAttribute& attribute) const {
  if (!attribute.IsATypeOf(&_UAID)) HyxQelnull();
  const auto& other = static_cast<const HyxQelAttributeOld&>(attribute);
  return _key == other._key && _length == other._length &&
         (_length <= 0 || std::memcmp(Bytes(), other.Bytes(), _length) == 0);
}

void HyxQelAttributeOld::Dump(HyxQelOutput& out) const {
  HyxQelAttribute::Dump(out);
  out << " Key=" << _key << " Length=" << _length;
  if (_length != 0) out << " Value=0x";
  constexpr char digits[] = "0123456789abcdef";
  // The high half comes first: a byte of 47 gives 2 and f.
  for (int i = 0; i < _length; ++i) out << digits[Bytes()[i] / 16] << digits[Bytes()[i] % 16];
}

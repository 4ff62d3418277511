/*
 * Encodes the stream values that need more than a plain copy: texts with a length in front, packed
 * integers and transformations. Everything goes through Area(), where writes append and reads
 * advance one shared position, so values must be read in the order and form in which they were
 * written. Fixed-size parts use the typed calls or HyxCopyLittleEndian, which settle the byte
 * order. Unusable input raises HyxMathStreamError instead of giving a partial value.
 */
#include "HyxStreamValues.h"
#include "HyxMathStream.h"
#include "HyxMathStreamError.h"
#include "HyxMathTransformation.h"
#include "HyxTime.h"
#include "HyxUnicodeString.h"

namespace {

void WriteText(HyxStream& area, const char* text, size_t length) {
  // The stored count is the length plus 1 and has to fit into 32 bits.
  if (length > 0xFFFFFFFE)
    HyxMathStreamError::Raise(HyxMathStreamError::InvalidValue, "length of a text", area.Length());
  // "ab" is stored with the count 3 and an empty text with 1, so an empty text stays distinct from
  // null.
  const unsigned count = text ? static_cast<unsigned>(length) + 1 : 0;   // 0 stands for a null text
  unsigned char* const bytes = area.Extend(4 + length);
  HyxCopyLittleEndian<4>(bytes, &count, 1);
  std::copy_n(text, length, bytes + 4);
}

// Each byte holds 7 bits, the lowest first; its high bit says that more follow.
void WriteScalable(HyxStream& area, unsigned long long value) {
  // `value | 1` makes 0 take one byte. 127 also needs one and 128 needs two; 300 becomes the bytes
  // 0xAC 0x02.
  const int count = (static_cast<int>(std::bit_width(value | 1)) + 6) / 7;
  unsigned char* const bytes = area.Extend(count);
  for (int i = 0; i < count; ++i) {
    bytes[i] = static_cast<unsigned char>((value & 0x7F) | (i < count - 1 ? 0x80 : 0));
    value >>= 7;
  }
}

unsigned long long ReadScalable(HyxStream& area, int bits) {
  unsigned long long value = 0;
  // Reads at most 5 bytes for 32 bits and 10 for 64. A number that still continues after them is
  // damaged.
  for (int shift = 0; shift < bits; shift += 7) {
    const unsigned char byte = *area.Take(1);
    const unsigned long long part = byte & 0x7F;
    // In the fifth byte of a 32-bit number only 4 bits are left, so a part above 15 is refused
    // rather than cut off.
    if (shift + 7 > bits && part >> (bits - shift)) break;   // bits beyond the type
    value |= part << shift;
    if (byte < 0x80) return value;
  }
  HyxMathStreamError::Raise(HyxMathStreamError::Damaged, "packed number", area.GetReadPosition());
}

}

template <class Self, class Base>
void HyxStreamValues<Self, Base>::WriteTransformation(const HyxMathTransformation& transformation, const char*) {
  double coefficients[12];
  transformation.GetCoef(coefficients);
  WriteDouble(coefficients, 12);
}

template <class Self, class Base>
void HyxStreamValues<Self, Base>::ReadTransformation(HyxMathTransformation& transformation, const char*) {
  double coefficients[12];
  ReadDouble(coefficients, 12);
  transformation.SetCoef(coefficients);
}

template <class Self, class Base> void HyxStreamValues<Self, Base>::WriteString(const char* text, const char*) {
  WriteText(Area(), text, text ? std::strlen(text) : 0);
}

template <class Self, class Base> bool HyxStreamValues<Self, Base>::ReadString(std::string& text, const char*) {
  unsigned count;
  ReadULong(count);
  // Take checks this length against the bytes left before text grows, so a damaged count raises an
  // error instead of reserving a huge text.
  const unsigned length = count > 0 ? count - 1 : 0;
  text.assign(reinterpret_cast<const char*>(Area().Take(length)), length);
  return count > 0;
}

template <class Self, class Base>
void HyxStreamValues<Self, Base>::WriteUnicode(const HyxUnicodeString& text, const char*) {
  WriteText(Area(), text._text.data(), text._text.size());
}

template <class Self, class Base> void HyxStreamValues<Self, Base>::ReadUnicode(HyxUnicodeString& text, const char*) {
  std::string bytes;
  // The answer of ReadString is dropped, so a null text becomes an empty one here.
  ReadString(bytes);
  text = HyxUnicodeString(std::move(bytes));
}

template <class Self, class Base> void HyxStreamValues<Self, Base>::WriteHyxUuid(const HyxUuid& id, const char*) {
  WriteUChar(id.Bytes, 16);
}
template <class Self, class Base> void HyxStreamValues<Self, Base>::ReadHyxUuid(HyxUuid& id, const char*) {
  ReadUChar(id.Bytes, 16);
}

template <class Self, class Base>
void HyxStreamValues<Self, Base>::WriteULong_Scalable(const unsigned* values, long long n, const char*) {
  for (long long i = 0; i < n; ++i) WriteScalable(Area(), values[i]);
}

template <class Self, class Base>
void HyxStreamValues<Self, Base>::ReadULong_Scalable(unsigned* values, long long n, const char*) {
  for (long long i = 0; i < n; ++i) values[i] = static_cast<unsigned>(ReadScalable(Area(), 32));
}

// The sign goes to bit 0, so that small differences of either sign stay short.
template <class Self, class Base>
void HyxStreamValues<Self, Base>::WriteTagDifferenceAsHyxULONG64_Scalable(unsigned reference, unsigned tag) {
  // Widened first, because an unsigned subtraction would wrap when tag is the larger one.
  const long long difference = static_cast<long long>(reference) - tag;
  // The reference 7 and the tag 10 give -3, stored as 5; +3 would be stored as 6.
  WriteScalable(Area(), static_cast<u64>(difference) << 1 ^ static_cast<u64>(difference >> 63));
}

template <class Self, class Base>
void HyxStreamValues<Self, Base>::ReadLONG64_Scalable(long long* values, long long n) {
  for (long long i = 0; i < n; ++i) {
    const u64 value = ReadScalable(Area(), 64);
    // Undoes the sign folding: 5 gives 2 with all bits flipped, which is -3, and 6 gives 3.
    values[i] = static_cast<long long>(value >> 1 ^ (0 - (value & 1)));
  }
}

template <class Self, class Base> void HyxStreamValues<Self, Base>::CheckCount(u64 count, unsigned bytesEach) const {
  // Dividing avoids the overflow that count * bytesEach could have. With 20 bytes left and 8 for
  // each entry, 2 passes and 3 raises.
  if (bytesEach > 0 && count > Area().BytesLeft() / bytesEach)
    HyxMathStreamError::Raise(HyxMathStreamError::Damaged, "count", Area().GetReadPosition());
}

// The member templates defined above are instantiated just for these two classes; another Self
// needs its own line here to link.
template class HyxStreamValues<HyxMathStream, HyxQelVirtual>;
template class HyxStreamValues<HyxMathStreamImpl, HyxQelUnknown>;

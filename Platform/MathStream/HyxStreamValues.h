#pragma once
#include "HyxMathPoint.h"
#include "HyxStream.h"
#include <algorithm>
#include <bit>
#include <cstring>
#include <string>

class HyxUnicodeString;
struct HyxMathTransformation;
struct HyxUuid;

// Copies `count` values of Size bytes between memory and a stream, where they stand little-endian and packed.
template <unsigned Size> void HyxCopyLittleEndian(void* to, const void* from, unsigned long long count) {
  if constexpr (Size == 1 || std::endian::native == std::endian::little) {
    std::memcpy(to, from, Size * count);
  } else {
    const char* const source = static_cast<const char*>(from);
    for (unsigned long long i = 0; i < Size * count; i += Size)
      std::reverse_copy(source + i, source + i + Size, static_cast<char*>(to) + i);
  }
}

// Typed writes and reads on the block Self::Area(). A write appends; a read copies from the read position, and raises
// HyxMathStreamError::ReadTooFar when the bytes aren't there.
//
// An array has no prefix: n single writes give the same bytes as one write of an array, and either can be read as the
// other. An n below 1 does nothing. The text that comes last in each call is a label, which tells the reader of the
// code what the value is; it isn't stored.
template <class Self, class Base> class HyxStreamValues : public Base {
public:
  typedef unsigned long long u64;

#define HYX_STREAM_VALUE(Name, Type)                                                                                   \
  void Write##Name(Type value, const char* = "") { Put<sizeof(Type)>(&value, 1); }                                     \
  void Write##Name(const Type* values, long long n, const char* = "") {                                                \
    if (n > 0) Put<sizeof(Type)>(values, n);                                                                           \
  }                                                                                                                    \
  void Read##Name(Type& value, const char* = "") { Get<sizeof(Type)>(&value, 1); }                                     \
  void Read##Name(Type* values, long long n, const char* = "") {                                                       \
    if (n > 0) Get<sizeof(Type)>(values, n);                                                                           \
  }
  HYX_STREAM_VALUE(UChar, unsigned char)
  HYX_STREAM_VALUE(Short, short)
  HYX_STREAM_VALUE(UShort, unsigned short)
  HYX_STREAM_VALUE(Long, int)
  HYX_STREAM_VALUE(ULong, unsigned)
  HYX_STREAM_VALUE(ULONG64, u64)
  HYX_STREAM_VALUE(Float, float)
  HYX_STREAM_VALUE(Double, double)
#undef HYX_STREAM_VALUE

  // Written as 0 or 1; any other byte reads as 1.
  void WriteBoolean(unsigned char value, const char* = "") { WriteUChar(value != 0); }
  void WriteBoolean(const unsigned char* values, long long n, const char* = "") {
    for (long long i = 0; i < n; ++i) WriteBoolean(values[i]);
  }
  void ReadBoolean(unsigned char& value, const char* = "") { ReadBoolean(&value, 1); }
  void ReadBoolean(unsigned char* values, long long n, const char* = "") {
    ReadUChar(values, n);
    for (long long i = 0; i < n; ++i) values[i] = values[i] != 0;
  }

  void WritePoint(const HyxMathPoint& point, const char* = "") { Put<8>(&point, 3); }
  void ReadPoint(HyxMathPoint& point, const char* = "") { Get<8>(&point, 3); }
  void WriteVector(const HyxMathVector& vector, const char* = "") { Put<8>(&vector, 3); }
  void ReadVector(HyxMathVector& vector, const char* = "") { Get<8>(&vector, 3); }
  void WriteTransformation(const HyxMathTransformation&, const char* = "");
  void ReadTransformation(HyxMathTransformation&, const char* = "");

  void WriteString(const char* text, const char* = "");
  bool ReadString(std::string& text, const char* = "");   // false and empty for a null text
  void WriteUnicode(const HyxUnicodeString&, const char* = "");
  void ReadUnicode(HyxUnicodeString&, const char* = "");
  void WriteHyxUuid(const HyxUuid&, const char* = "");
  void ReadHyxUuid(HyxUuid&, const char* = "");

  // These write small numbers in few bytes. Each byte holds 7 bits, the lowest first; its high bit says that more
  // follow.
  void WriteULong_Scalable(const unsigned* values, long long n, const char* = "");
  void ReadULong_Scalable(unsigned* values, long long n, const char* = "");
  void WriteTagDifferenceAsHyxULONG64_Scalable(unsigned reference, unsigned tag);   // reference - tag, with its sign
  void ReadLONG64_Scalable(long long* values, long long n);

  // OpenWriteULong writes a 0 and answers its position. CloseWriteULong fills in the number later, as often as wanted.
  // Several such numbers may be open at once.
  u64 OpenWriteULong(const char* = "") {
    const u64 position = Area().Length();
    WriteULong(0u);
    return position;
  }
  void CloseWriteULong(u64 position, unsigned value) {
    unsigned char bytes[4];
    HyxCopyLittleEndian<4>(bytes, &value, 1);
    static_cast<Self*>(this)->ModifyDataAt(position, bytes, 4);
  }
  void OpenCloseReadULong(unsigned& value, const char* = "") { ReadULong(value); }

  // To be called before a table is sized by a count that was read. Raises HyxMathStreamError::Damaged when fewer bytes
  // are left than that many entries need.
  void CheckCount(u64 count, unsigned bytesEach) const;

private:
  HyxStream& Area() const { return static_cast<const Self*>(this)->Area(); }
  template <unsigned Size> void Put(const void* values, u64 count) {
    HyxCopyLittleEndian<Size>(Area().Extend(Size * count), values, count);
  }
  template <unsigned Size> void Get(void* values, u64 count) {
    HyxCopyLittleEndian<Size>(values, Area().Take(Size * count), count);
  }
};

/*
 * Carries a block of pseudo-random bytes whose size comes from a setting, where a negative size
 * means none. It streams the count and then the bytes, and reading replaces both.
 */
#include "HyxQelTare.h"
#include "HyxQelErrorLog.h"
#include "HyxQelStreamImpl.h"
#include <algorithm>
#include <cstdlib>

HyxDefineAttribute(HyxQelTare, HyxQelStreamAttribute, "HyxQelDefTareAttribute", 1)

HyxQelTare::HyxQelTare() : _bytes(std::max(HyxVd_MEMORY::_HyxQelTare, 0)) {
  std::ranges::generate(_bytes, [] { return static_cast<unsigned char>(std::rand()); });
}

void HyxQelTare::Stream(HyxQelStream& stream) const {
  const int count = static_cast<int>(_bytes.size());
  stream.WriteLong(count);
  stream.WriteUChar(_bytes.data(), count);
}

void HyxQelTare::UnStream(HyxQelStream& stream) {
  _bytes.clear();
  int count;
  stream.ReadLong(count);
  // The check comes before the resize, so a damaged count can't ask for a huge block.
  CheckCount(stream, count, 1);   // a negative one counts as too large
  _bytes.resize(count);
  stream.ReadUChar(_bytes.data(), count);
}

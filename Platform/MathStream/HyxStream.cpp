#include "HyxStream.h"
#include "HyxMathStreamError.h"
#include "HyxQelError.h"
#include <algorithm>
#include <cstdlib>

static constexpr HyxStream::u64 smallestCapacity = 4096;
static constexpr HyxStream::u64 largestHint = 1 << 20;

HyxStream::HyxStream(u64 capacity) {
  if (capacity > 0) Grow(std::min(capacity, largestHint));
}

HyxStream::HyxStream(void* bytes, u64 length)
    : _bytes(static_cast<unsigned char*>(bytes)), _length(length), _capacity(length), _isOwned(false) {}

HyxStream::~HyxStream() {
  if (_isOwned) std::free(_bytes);
}

unsigned char* HyxStream::Data() {
  if (!_isOwned) Grow(0);
  return _bytes;
}

// The capacity doubles, so that a byte is moved a few times at most: std::realloc moves the pages of a large block
// instead of its bytes, and pages that are never written cost nothing.
void HyxStream::Grow(u64 n) {
  const u64 needed = n > ~_length ? ~u64(0) : _length + n;
  u64 capacity = std::max({needed, 2 * _capacity, smallestCapacity});
  unsigned char* const own = _isOwned ? _bytes : nullptr;
  void* grown = std::realloc(own, capacity);
  if (!grown) {
    capacity = needed;
    grown = std::realloc(own, capacity);
  }
  if (!grown) (new HyxQelNoMoreMemoryError(needed))->Throw();
  if (!_isOwned) std::copy_n(_bytes, _length, static_cast<unsigned char*>(grown));
  _bytes = static_cast<unsigned char*>(grown);
  _capacity = capacity;
  _isOwned = true;
}

void HyxStream::RaiseReadTooFar(u64 n) const {
  const HyxUnicodeString what = HyxUnicodeString::Format("%llu bytes of %llu left", n, BytesLeft());
  HyxMathStreamError::Raise(HyxMathStreamError::ReadTooFar, what.CastToCharPtr(), _readPosition);
}

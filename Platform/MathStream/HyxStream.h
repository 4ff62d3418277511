#pragma once

enum HyxQelStreamType {
  HyxQelStreamWrite = 11,   // write only
  HyxQelStreamRead = 28,    // read only
  HyxQelStreamMemory = 66   // written and read back
};

// One contiguous block of bytes that grows at its end and is read from any place.
class HyxStream {
public:
  typedef unsigned long long u64;

  explicit HyxStream(u64 capacity = 0);   // the capacity is a hint: at most 1 MiB is reserved ahead
  // Reads the caller's bytes in place, and never frees them. The first change copies them.
  HyxStream(void* bytes, u64 length);
  HyxStream(const HyxStream&) = delete;
  HyxStream& operator=(const HyxStream&) = delete;
  ~HyxStream();

  // Adds n bytes at the end, which are not cleared, and answers their address. Addresses hold until the next Extend.
  unsigned char* Extend(u64 n) {
    if (n > _capacity - _length) [[unlikely]]
      Grow(n);
    unsigned char* const added = _bytes + _length;
    _length += n;
    return added;
  }

  // Answers the next n bytes to read and moves behind them. Raises HyxMathStreamError::ReadTooFar when fewer are left.
  const unsigned char* Take(u64 n) {
    if (n > _length - _readPosition) [[unlikely]]
      RaiseReadTooFar(n);
    const unsigned char* const taken = _bytes + _readPosition;
    _readPosition += n;
    return taken;
  }

  u64 Length() const { return _length; }
  u64 BytesLeft() const { return _length - _readPosition; }
  u64 GetReadPosition() const { return _readPosition; }
  // A position beyond Length() raises HyxMathStreamError::ReadTooFar.
  void SetReadPosition(u64 position) {
    if (position > _length) [[unlikely]]
      RaiseReadTooFar(position - _readPosition);
    _readPosition = position;
  }

  const unsigned char* Data() const { return _bytes; }
  unsigned char* Data();   // to change them

private:
  void Grow(u64 n);
  [[noreturn]] void RaiseReadTooFar(u64 n) const;

  unsigned char* _bytes = nullptr;
  u64 _length = 0, _capacity = 0, _readPosition = 0;
  bool _isOwned = true;
};

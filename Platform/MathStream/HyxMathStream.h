#pragma once
#include "HyxMathStreamImpl.h"
#include "HyxQelVirtual.h"
#include "HyxQelnull.h"

// The stream that callers hold. It is a handle on a HyxMathStreamImpl, which does all the work; without one, every
// operation raises HyxFatalError. A plain stream is HyxMathStream(new HyxMathStreamImpl). Derived classes install an
// implementation of their own.
class HyxMathStream : public HyxStreamValues<HyxMathStream, HyxQelVirtual> {
public:
  // Takes over the reference that the implementation was made with, and becomes its owner unless it has one.
  explicit HyxMathStream(HyxMathStreamImpl* = nullptr);
  HyxMathStream(const HyxMathStream&) = delete;
  HyxMathStream& operator=(const HyxMathStream&) = delete;
  ~HyxMathStream() override;

  HyxMathStreamImpl* GetImpl() const { return _Impl; }
  HyxStream& Area() const { return Impl().Area(); }

  // The operations from here on call those of the same name in HyxMathStreamImpl.h, where they are explained.
  u64 GetLength() const { return Impl().GetLength(); }
  u64 GetCurrentPosition() const { return Impl().GetCurrentPosition(); }
  void Reset() { Impl().Reset(); }
  void Advance(u64 n) { Impl().Advance(n); }
  void GetMemoryCopy(u64 n, void* buffer, u64& copied) const { Impl().GetMemoryCopy(n, buffer, copied); }
  void ModifyDataAt(u64 position, const void* data, unsigned length) { Impl().ModifyDataAt(position, data, length); }
  const char* IsFilenamed() const { return Impl().IsFilenamed(); }
  int GetVersionNumber() const { return Impl().GetVersionNumber(); }

  void OpenWriteStreamHeader(u64& position, unsigned short& level, int = 0) {
    Impl().OpenWriteStreamHeader(position, level);
  }
  void CloseWriteStreamHeader(u64 position, unsigned short level) { Impl().CloseWriteStreamHeader(position, level); }
  void OpenReadStreamHeader(u64& end, unsigned short& level, int = 0) { Impl().OpenReadStreamHeader(end, level); }
  void CloseReadStreamHeader(u64 end, unsigned short level) { Impl().CloseReadStreamHeader(end, level); }
  void WriteWithStreamHeader(HyxMathStreamImpl& target, int = 1) { Impl().WriteWithStreamHeader(target); }
  void WriteStream(const HyxMathStreamImpl& source, const char* = "") { Impl().WriteStream(source); }
  void ReadStream(HyxMathStreamImpl& target, unsigned length, const char* = "") { Impl().ReadStream(target, length); }
  void WriteGeometryKb(HyxIQelObject* const* objects, int n, const char* = "",
                       int version = HyxQelStreamVersion::NotSet) {
    Impl().WriteGeometryKb(objects, n, "", version);
  }
  void ReadGeometryKb(HyxIQelObject** objects, int n, const char* = "") { Impl().ReadGeometryKb(objects, n); }

  bool IsDumping() const { return Impl().IsDumping(); }
  void DumpCommentBegin(const char* name, int = 0) { Impl().DumpCommentBegin(name); }
  void DumpCommentEnd(const char* = nullptr) { Impl().DumpCommentEnd(); }

protected:
  HyxMathStreamImpl* _Impl;

private:
  HyxMathStreamImpl& Impl() const {
    if (!_Impl) [[unlikely]]
      HyxQelnull();
    return *_Impl;
  }
};

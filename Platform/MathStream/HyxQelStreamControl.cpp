#include "HyxQelStreamControl.h"
#include "HyxMathStreamError.h"
#include "HyxMathStreamImpl.h"

static constexpr unsigned long long compactFlags = 0x1000 | 0x800000 | 0x1000000;
static constexpr unsigned long long knownFlags =
    compactFlags | 0x1 | 0x2 | 0x4 | 0x8 | 0x10 | 0x20 | 0x200 | 0x10000 | 0x20000 | 0x400000;

void HyxQelStreamControl::InitControlFlag(int newVersion, int compression) {
  version = newVersion;
  flags = compression == LoselessCompression_Maximal && version >= 1680 ? compactFlags : 0;
}

void HyxQelStreamControl::StreamOnly(HyxMathStreamImpl& stream, int) const {
  stream.WriteULONG64(flags, "ControlFlags");
}

void HyxQelStreamControl::StreamAndSet(HyxMathStreamImpl& stream, int newVersion) {
  version = newVersion;
  StreamOnly(stream, version);
  stream.SetStrControl(*this);
}

void HyxQelStreamControl::UnstreamAndSet(HyxMathStreamImpl& stream, int newVersion) {
  unsigned long long read;
  stream.ReadULONG64(read, "ControlFlags");
  if (read & ~knownFlags)
    HyxMathStreamError::Raise(HyxMathStreamError::Damaged, "control flags", stream.GetReadPosition());
  version = newVersion;
  flags = read;
  stream.SetStrControl(*this);
}

HyxQelStreamControl HyxQelStreamControl::ResetStreamControl() const { return {version, 0}; }

#include "HyxQelStreamControl.h"
#include "HyxMathStreamError.h"
#include "HyxMathStreamImpl.h"

namespace {

using enum HyxQelStreamControl::Flag;

constexpr unsigned long long compactFlags = CompactKnotVectors | CompactAttributeRecords | ImplicitMultiplicities;
constexpr unsigned long long knownFlags =
    compactFlags | SmallObjectHeaders | RetriesAndUtilities | LinksAsTagDifferences | Retries | ImpliedLinkCounts |
    WithoutEffect | FourLinksOfType511 | GeometryUtilities | KeptBesideCopy | ClearedForSomeObjects;

}

void HyxQelStreamControl::InitControlFlag(int newVersion, int compression) {
  version = newVersion;
  const bool isCompact = compression == LoselessCompression_Maximal && version >= HyxQelStreamVersion::WithCompactFlags;
  flags = isCompact ? compactFlags : 0;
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

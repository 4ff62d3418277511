#pragma once
#include "HyxQelStream.h"
#include "HyxQelStreamImpl.h"
#include "HyxechSet.h"
#include <memory>

// Reads the bytes of a data item in place, for a playback of the set. Answers null when there are none.
inline std::unique_ptr<HyxQelStream> HyxOpenRecordedBytes(const HyxechData& data, HyxechSet* set) {
  unsigned long long length;
  const void* const bytes = data.GetBuffer(length);
  if (!bytes || length == 0) return nullptr;
  auto stream = std::make_unique<HyxQelStream>(const_cast<void*>(bytes), length);
  stream->GetQelImpl().SetDedicatedToPlayBack(set);
  return stream;
}

/*
 * Writes a single object into a stream in memory and returns a copy of the bytes, taken before the
 * stream that holds them goes; the version must be set before the stream is prepared and written.
 */
#include "StoredData.h"
#include "HyxQelObject.h"
#include "HyxQelStreamImpl.h"

std::vector<unsigned char> StoredDataOf(const HyxIQelObject& object, int version) {
  HyxQelStream stream;
  SetVersion(stream, version);
  stream.PrepareToObjectStreaming();
  stream.PrepareToProcessAnObject(0);
  object.IsQelKb()->Stream(stream);
  HyxMathStream::u64 length;
  const auto* const bytes = static_cast<const unsigned char*>(stream.GetImpl()->GetBuffer(length));
  return {bytes, bytes + length};
}

void SetVersion(HyxQelStream& stream, int version) {
  HyxQelStreamControl control;
  control.InitControlFlag(version, HyxQelStreamControl::LoselessCompression_Maximal);
  stream.GetImpl()->SetStrControl(control);
}

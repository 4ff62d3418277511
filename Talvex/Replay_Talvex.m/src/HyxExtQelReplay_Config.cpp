#include "HyxExtQelReplay.h"
#include "HyxMathStreamError.h"
#include "HyxQelStreamImpl.h"
#include "HyxSoftwareConfiguration.h"

namespace {

// What follows the mark that there is a configuration.
enum ConfigurationMode : unsigned char {
  Closed = 0,   // its level, at which it is closed when it is read
  Open = 1,     // nothing: the new configuration stays open
  Equal = 2     // its level, from a stream that belongs to a replay: the new configuration stays open all the same
};

}

void HyxExtQelReplay::StreamConfig(const HyxSoftwareConfiguration* configuration, HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxExtQelReplay::StreamConfig");
  HyxQelStream::u64 position;
  unsigned short level;
  stream.OpenWriteStreamHeader(position, level, 1);
  stream.WriteBoolean(configuration != nullptr);
  if (configuration) {
    stream.WriteUChar(Closed);
    stream.GetQelImpl().WriteConfig(configuration);
  }
  stream.CloseWriteStreamHeader(position, level);
}

void HyxExtQelReplay::UnStreamConfig(HyxQelStream& stream, HyxSoftwareConfiguration*& configuration) {
  configuration = nullptr;
  const HyxDumpComment comment(stream, "HyxExtQelReplay::UnStreamConfig");
  HyxQelStream::u64 end;
  unsigned short level;
  stream.OpenReadStreamHeader(end, level, 1);
  unsigned char isThere;
  stream.ReadBoolean(isThere);
  if (isThere) {
    configuration = HyxCreateSoftwareConfiguration(4);
    unsigned char mode;
    stream.ReadUChar(mode);
    if (mode > Equal)
      HyxMathStreamError::Raise(HyxMathStreamError::Damaged, "mode of a configuration", stream.GetCurrentPosition());
    if (mode == Closed) stream.GetQelImpl().ReadConfig(configuration, /*open=*/0);
  }
  stream.CloseReadStreamHeader(end, level);   // goes to the end, whatever was read
}

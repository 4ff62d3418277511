/*
 * Frames the reading of one record: Open reads the header and what precedes the contents, then
 * Close or the destructor ends it. Each header step passes through ReadHeader with the same
 * members, so what the opening step stores there reaches the closing one. The stream's former
 * version number comes back at the end, however the load went.
 */
#include "HyxQelOpenRecord.h"
#include "../Records/HyxFactoryRecord.h"
#include "HyxQelContainer.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelVersionDefinition.h"

using namespace HyxFactoryRecord;
using namespace HyxQelStreamVersion;

HyxQelOpenRecord::HyxQelOpenRecord(HyxQelStream& stream, HyxQelContainer& container, HyxQelUnserialize how)
    : _stream(stream), _engine(stream.GetEngine()), _container(container), _how(how),
      _formerVersion(_engine.GetVersionNumber()), _start(_engine.GetReadPosition()) {}

HyxQelOpenRecord::~HyxQelOpenRecord() {
  // _end stays 0 until the header has been read, so a header that failed early isn't given up.
  if (_end > 0 && !_isClosed) HyxIgnoringErrors([&] { ReadHeader(HeaderIsGivenUp); });
  if (!_hasEnded) HyxIgnoringErrors([&] { Measure(StepHasFailed); });
  _engine.SetVersionNumber(_formerVersion);
}

void HyxQelOpenRecord::Open() {
  _engine.CheckTakesModel();
  ReadHeader(HeaderOpens);
  // The header step may already have supplied the definition.
  if (!_definition) _definition = HyxQelVersionDefinition::QueryVersionDefinition(_engine.GetVersionNumber());
  Measure(StepBegins);
  const int version = HyxRequired(_definition).GetVersionNumber();
  // These bytes lie before the checksum, so they must be read first.
  if (_engine.IsCheckSumActive() && version >= WithStamp) ReadStampAndMode();
  if (_engine.IsCheckSumActive() && version >= WithChecksum) {
    Trace("Read : read CheckSum position : ", _engine.GetReadPosition(), " ");
    _engine.BufferCheckForRead(_end, _checksum);
    Trace("read check sum = ", std::hex, std::uppercase, _checksum, std::dec, std::nouppercase, " ");
  } else {
    _engine.ForgetFormerChecksum();   // as its save did
  }
}

// The stamp belongs to a library that doesn't exist.
void HyxQelOpenRecord::ReadStampAndMode() {
  Trace("Read : ReadDebugInfo position : ", _engine.GetReadPosition(), " ");
  unsigned char stamp[stampLength], mode;
  _engine.ReadUChar(stamp, stampLength, "DebugInfo");
  for (const unsigned byte : stamp) Trace("ReadDebugInfo = ", std::hex, byte, std::dec, " ");
  _engine.ReadUChar(mode, "AuthenticatedMode");
  _engine.SetAuthenticatedMode(mode);
}

void HyxQelOpenRecord::Close(HyxQelHeaderStep how) {
  // Set first, so that if this step raises, the destructor doesn't give the header up again.
  _isClosed = true;
  ReadHeader(how);
}

void HyxQelOpenRecord::Measure(HyxQelStep step) {
  // Set before the hook runs: an error it raises at StepHasEnded isn't followed by StepHasFailed.
  _hasEnded = step == StepHasEnded;
  if (HyxQel_STREAM* const hook = HyxQel_STREAM::IsActive())
    hook->BeginEndReadFile(step, _how, _container, _stream, _definition, _start);
}

void HyxQelOpenRecord::ReadHeader(HyxQelHeaderStep step) {
  _engine.ReadHeaderVersion(_stream, step, _container.GetExplicitFactory(), _end, _level, _definition, _start);
}

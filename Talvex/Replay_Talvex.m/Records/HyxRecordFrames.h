#pragma once
#include "HyxGuards.h"
#include "HyxMathStreamError.h"
#include "HyxQelErrorLog.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamImpl.h"

// The levels of the head of a record, each named after what came with it. Older records are read by these names, so
// only `Newest` moves when there is a new one.
namespace HyxRecordHeader {
enum Level {
  WithLevel = 3,
  WithLiveMode = 4,
  WithMixedInputs = 5,
  WithTexts = 6,               // the level limits and the free text, which stood before the run until then
  WithErrorInfo = WithTexts,   // the operator's extension says how the run ended
  Newest = WithErrorInfo
};
}

// Tells that a step of a recording has failed, for which operator, and why. The reason may be empty.
inline void HyxTellFailedStep(const char* step, const char* operatorName, const char* reason) {
  HyxQelOutput::GetOut() << step << operatorName << "\n" << reason << (*reason ? "\n" : "") << std::flush;
}

// Writes what `write` does inside a stream header of its own. After an error the header stays open, so a file is left
// as it was.
template <class Write> void HyxWriteInHeader(HyxQelStream& stream, Write write) {
  HyxQelStream::u64 position;
  unsigned short level;
  stream.OpenWriteStreamHeader(position, level);
  write();
  stream.CloseWriteStreamHeader(position, level);
}

// Reads inside the next stream header, and goes to its end, whatever was read.
template <class Read> void HyxReadInHeader(HyxQelStream& stream, Read read) {
  HyxQelStream::u64 end;
  unsigned short level;
  stream.OpenReadStreamHeader(end, level);
  read();
  stream.CloseReadStreamHeader(end, level);
}

// Copies the next record of `source`, with its header, to the end of `target`. That can then be read like the source,
// as a stream of the replay.
inline void HyxCopyRecord(HyxQelStreamImpl& source, HyxQelStreamImpl& target, HyxExtQelReplay* replay) {
  source.WriteWithStreamHeader(target);
  HyxQelStreamControl control;
  if (source.IsSingleStreamControl(&control)) target.SetSingleStreamControl(control);
  target.SetUnderCompositeManagement(source.GetCompositeSet(), source.GetCompositeAttribute());
  target.SetMetaDescriptor(source.GetMetaDescriptor());
  target.SetAssociatedQelReplay(replay);
  target.SetDedicatedToReplay(replay);
  target.Reset();
}

// Tells the stream for the scope that it is the record of the replay.
class HyxStreamOfReplay {
public:
  HyxStreamOfReplay(HyxQelStreamImpl& stream, HyxExtQelReplay* replay)
      : _stream(stream), _associated(stream.GetAssociatedQelReplay()), _dedicated(stream.GetDedicatedToReplay()) {
    _stream.SetAssociatedQelReplay(replay);
    _stream.SetDedicatedToReplay(replay);
  }
  HyxStreamOfReplay(const HyxStreamOfReplay&) = delete;
  ~HyxStreamOfReplay() {
    _stream.SetAssociatedQelReplay(_associated);
    _stream.SetDedicatedToReplay(_dedicated);
  }

private:
  HyxQelStreamImpl& _stream;
  HyxExtQelReplay *const _associated, *const _dedicated;   // before
};

// Does that work on the stream, as the record of the replay. Its error is described, and goes no further. Answers
// whether there was none.
template <class Work>
bool HyxReportingErrors(HyxExtQelReplay& replay, HyxQelStreamImpl& stream, const char* operation, Work work) {
  HyxQelErrorLog::Open();
  const HyxAtScopeEnd closeLog(HyxQelErrorLog::Close);
  const HyxStreamOfReplay ours(stream, &replay);
  HyxError* error = HyxErrorRaisedBy(work);
  if (!error) return true;
  if (!HyxQelErrorLog::Get()->IsEmpty()) HyxQelErrorLog::Get()->Print(HyxQelOutput::GetYbo());
  HyxQelOutput::GetErr() << "<** HyxExtQelReplay::" << operation << "() failed due to : " << error->GetNLSMessage()
                         << std::endl;
  HyxError::Flush(error);
  return false;
}

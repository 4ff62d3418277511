/*
 * Records the inputs of an operator's repeated runs as separate streams, called variations, and
 * replays them one after another. CacheInputMultipleRun writes one variation and keeps it in
 * `written`; NextRemaingMultipleRun takes the next stream of `read` and has CreateOrUpdate read
 * its inputs. Around the inputs stand a stream header, a stream control and an extended replay,
 * which have to be read in the order in which they were written. DumpVariations goes through the
 * same streams without moving the replay on.
 */
#include "HyxExtGeoOperator.h"
#include "HyxMathStreamError.h"
#include "HyxMultipleRun.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"

namespace {

typedef HyxQelStream::u64 u64;

// Puts the control of the stream back at the end of the scope, and ends the extended replay that was noted in it.
class VariationScope {
public:
  VariationScope(HyxQelStreamImpl& stream, HyxExtGeoOperator& extension) : _stream(stream), _extension(extension) {
    _stream.StreamControlGet(_version, _control);
  }
  VariationScope(const VariationScope&) = delete;
  // Runs on an exception too, so a failed read or write doesn't leave the stream with the control
  // of the variation. The control was saved first and is put back last.
  ~VariationScope() {
    _stream.ResetExtendedReplay(&_extension);
    _stream.StreamControlReset(_version, _control);
  }

private:
  HyxQelStreamImpl& _stream;
  HyxExtGeoOperator& _extension;
  int _version;
  HyxQelStreamControl _control;
};

// Opens a variation, and does with its inputs what `read` does.
template <class Read> void ReadVariation(HyxQelStream& stream, HyxExtGeoOperator& extension, Read read) {
  HyxQelStreamImpl& impl = stream.GetQelImpl();
  const VariationScope scope(impl, extension);
  u64 end;
  unsigned short level;
  stream.OpenReadStreamHeader(end, level);
  impl.StreamControlReadAndSet();
  HyxQelStreamExtendedReplay variation;
  impl.ReadExtendedReplay(variation);
  // WriteInputMultipleRun writes a default-made replay, so its version is the newest that this
  // code knows. A higher one is reported before `read` gets to the inputs; an equal or lower one
  // is accepted.
  if (variation.version > HyxQelStreamExtendedReplay().version) {
    HyxQelOutput::GetYbo() << " <** HyxExtCloneManager:: UNEXPECTED DATA BACKWARD COMPATIBILITY " << std::endl;
    HyxRaiseDamaged("version of a variation", stream);
  }
  read();
  stream.CloseReadStreamHeader(end, level);
}

}

// There is no general way to read the inputs of an operator, so this body has nothing but
// HyxQelnull to offer.
HyxQelOperator* HyxExtGeoOperator::CreateOrUpdate(HyxQelStream&, short, short) { HyxQelnull(); }

void HyxExtGeoOperator::DumpMultipleRun(HyxQelStream&, HyxQelOutput& output) {
  output << " NOT YET IMPLEMENTED OVERLOADED virtual HyxExtGeoOperator->DumpMultipleRun() " << std::endl;
}

void HyxExtGeoOperator::WriteInputMultipleRun(HyxQelStream& stream, HyxQelPad*) {
  HyxQelOperator& op = RequireOperator();
  HyxQelStreamImpl& impl = stream.GetQelImpl();
  const VariationScope scope(impl, *this);
  u64 position;
  unsigned short level;
  stream.OpenWriteStreamHeader(position, level);
  impl.StreamControlWriteAndSet();
  impl.WriteExtendedReplay(this, HyxQelStreamExtendedReplay());
  // Measured after the header, the control and the replay, so that only bytes from WriteInput
  // count: if the length is 40 here and still 40 afterwards, the run had no inputs.
  const u64 start = stream.GetLength();
  op.WriteInput(stream);
  RequireMultipleRun().isLastEmpty = stream.GetLength() == start;
  stream.CloseWriteStreamHeader(position, level);
}

void HyxExtGeoOperator::ReadInputMultipleRun(HyxQelStream& stream, short version, HyxQelPad*) {
  RequireOperator();
  ReadVariation(stream, *this, [&] { CreateOrUpdate(stream, 0, version); });
}

void HyxExtGeoOperator::DumpInputMultipleRun(HyxQelStream& stream, HyxQelPad*, HyxQelOutput& output) {
  RequireOperator();
  output << "   Binary Stream , Size is " << stream.GetLength() << "  bytes. " << std::endl;
  ReadVariation(stream, *this, [&] { DumpMultipleRun(stream, output); });
}

// Keeps a variation only if the operator wrote inputs, so `written` may hold fewer streams than
// there were runs.
void HyxExtGeoOperator::CacheInputMultipleRun(HyxQelStream& record, HyxExtQelReplay* replay) {
  HyxMultipleRun& runs = RequireMultipleRun();
  auto variation = std::make_unique<HyxQelStream>(0, HyxQelStreamWrite);
  HyxQelStreamImpl& impl = variation->GetQelImpl();
  HyxQelStreamControl single;
  if (record.GetQelImpl().IsSingleStreamControl(&single)) impl.SetSingleStreamControl(single);
  // Version and control are chosen with the first variation and used again for the later ones, so
  // that one pair describes them all.
  if (runs.writeVersion == HyxQelStreamVersion::NotSet) {
    runs.writeVersion = HyxQelStreamVersionOfNQelSaved();
    runs.writeControl.InitControlFlag(runs.writeVersion);
  }
  impl.StreamControlReset(runs.writeVersion, runs.writeControl);

  impl.SetAssociatedQelReplay(&HyxRequired(replay));
  impl.SetDedicatedToReplay(replay);
  // Cleared first, so that the test below can't see the answer of an earlier run.
  runs.isLastEmpty = false;
  WriteInputMultipleRun(*variation, nullptr);
  impl.SetAssociatedQelReplay(nullptr);   // the variation outlives the replay
  impl.SetDedicatedToReplay(nullptr);
  if (runs.isLastEmpty || impl.IsEmpty()) return;
  runs.written.push_back(std::move(variation));
  // A single variation may stand without the extended replay; from the second on it has to have
  // been written.
  if (runs.written.size() >= 2 && !runs.isExtendedReplayWritten) HyxQelnull();
}

// Made on first demand. Until then _multipleRun is null, which the counting methods below take as
// no variations.
HyxMultipleRun& HyxExtGeoOperator::RequireMultipleRun() {
  if (!_multipleRun) _multipleRun = std::make_unique<HyxMultipleRun>();
  return *_multipleRun;
}

// Without variations there is still the plain run: 3 streams give 3, none gives 1.
unsigned HyxExtGeoOperator::GetGlobalNumberOfStepsToReplay() const {
  return _multipleRun && !_multipleRun->read.empty() ? unsigned(_multipleRun->read.size()) : 1;
}

// With 5 streams and `next` at 2, 3 remain. `next` mustn't exceed the size, or the unsigned
// difference would wrap around.
unsigned HyxExtGeoOperator::GetNumberOfRemaingMultipleRun() const {
  return _multipleRun ? unsigned(_multipleRun->read.size()) - _multipleRun->next : 0;
}

bool HyxExtGeoOperator::NextRemaingMultipleRun(short version) {
  if (GetNumberOfRemaingMultipleRun() == 0) return false;
  HyxQelStream* const stream = _multipleRun->read[_multipleRun->next].get();
  if (!stream) return false;
  PrepareToRead(*stream);
  ReadInputMultipleRun(*stream, version, nullptr);
  stream->Reset();
  // Moved on only after the read, so a variation whose reading raised is still the next one. A
  // null stream isn't skipped either: it returns false above.
  ++_multipleRun->next;
  return true;
}

// Needs a _multipleRun whose readVersion is set, since the streams are read under that version and
// its control.
void HyxExtGeoOperator::PrepareToRead(HyxQelStream& variation) const {
  if (_multipleRun->readVersion == HyxQelStreamVersion::NotSet) HyxQelnull();
  variation.Reset();
  variation.GetQelImpl().StreamControlReset(_multipleRun->readVersion, _multipleRun->readControl);
}

// Needs a _multipleRun, which Dump checks. Steps are shown from 1 but `next` counts from 0, so "#
// 0" means that step 1 comes next. A null stream gets its heading and nothing else.
void HyxExtGeoOperator::DumpVariations(HyxQelOutput& output) {
  const HyxMultipleRun::Variations& variations = _multipleRun->read;
  output << " Recorded with extended(multiple) Run technology : " << std::endl;
  output << " Next step to replay is # " << _multipleRun->next << " about " << variations.size() << " Steps. "
         << std::endl;
  for (size_t i = 0; i < variations.size(); ++i) {
    output << "  Step [  " << i + 1 << "  ] is defined by : " << std::endl;
    if (!variations[i]) continue;
    PrepareToRead(*variations[i]);
    DumpInputMultipleRun(*variations[i], nullptr, output);
    variations[i]->Reset();
  }
}

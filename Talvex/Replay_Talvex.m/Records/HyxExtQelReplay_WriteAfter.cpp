// The part of a record behind the run of its operator.
#include "../Steps/HyxTextBesideRecord.h"
#include "HyxQelOutput.h"
#include "HyxRecordFrames.h"
#include "HyxRunSections.h"
#include "HyxechSet.h"
#include "HyxechSetup.h"

namespace {

const char* NameOf(HyxExtQelReplay& replay, HyxQelOperator& op) {
  const char* const name = replay.GetOperatorString(&op);
  return name ? name : "???";
}

void WriteSections(HyxExtQelReplay& replay, HyxQelOperator& op, HyxQelStream& stream, HyxError* raised) {
  // A stream from MakePart knows no replay yet, so it is told for the time of the writing. The
  // former pointers come back at the end of the scope.
  const HyxStreamOfReplay ours(stream.GetQelImpl(), &replay);
  HyxRunSections(replay, op, stream).WriteAfter(raised);
}

// These two answer whether they have succeeded.

bool WriteHere(HyxExtQelReplay& replay, HyxQelOperator& op, HyxQelStream& stream, HyxError* raised) {
  // This is an error of the writing, while `raised` is the one handed in for the sections to
  // record. It is told and flushed here, and the caller only sees false.
  HyxError* error = HyxErrorRaisedBy([&] {
    const auto write = [&] { WriteSections(replay, op, stream, raised); };
    // Behind variations the results have a header of their own.
    if (stream.GetQelImpl().HasMark(HyxMathStreamImpl::ManyVariations)) HyxWriteInHeader(stream, write);
    else write();
  });
  if (!error) return true;
  HyxTellFailedStep(" <* FactoryOperator->WriteAfter ", NameOf(replay, op), error->GetNLSMessage().CastToCharPtr());
  HyxError::Flush(error);
  return false;
}

// A stream that takes more of a record, laid out like the record itself.
std::unique_ptr<HyxQelStream> MakePart(const HyxQelStreamImpl& record) {
  // The part takes over the version control before anything is written to it. It also gets the set
  // and the attribute of the record, so both spread their models over the same place.
  auto part = std::make_unique<HyxQelStream>(0, HyxQelStreamWrite);
  HyxQelStreamImpl& impl = part->GetQelImpl();
  HyxQelStreamControl control;
  if (record.IsSingleStreamControl(&control)) impl.SetSingleStreamControl(control);
  else impl.BootSingleVersion();
  impl.SetUnderCompositeManagement(record.GetCompositeSet(), record.GetCompositeAttribute());
  impl.SetMetaDescriptor(record.GetMetaDescriptor());
  return part;
}

// Puts the results into the set that the record is spread over, and their names into the record.
bool WriteBeside(HyxExtQelReplay& replay, HyxQelOperator& op, HyxQelStream& stream, HyxError* raised) {
  const HyxQelStreamImpl& record = stream.GetQelImpl();
  HyxechSet* const set = record.GetCompositeSet();
  HyxechAttribute& recording = *record.GetCompositeAttribute();
  // The number keeps the names apart when results are written more than once. For a recording
  // named R, number 1 gives the link R__WriteOutput and number 2 gives R__2_WriteOutput.
  const int number = HyxTextBesideRecord::NextNumber(recording, "WriteOutputsCounter");
  const HyxUnicodeString ending = number == 1 ? "__WriteOutput" : HyxUnicodeString::Format("__%d_WriteOutput", number);
  const HyxUnicodeString link = recording.GetName() + ending;
  const HyxUnicodeString name = link + ".HyxQelStream";
  const HyxKept<HyxechAttribute> results(new HyxechAttribute(link));
  // Added before the sections are written, so that a failure can be noted on an attribute that the
  // recording already has.
  recording.AddValue(link, results.get());

  std::unique_ptr<HyxQelStream> part = MakePart(record);
  HyxError* error =
      HyxErrorRaisedBy([&] { HyxWriteInHeader(*part, [&] { WriteSections(replay, op, *part, raised); }); });
  const bool isWritten = !error;
  if (error) {
    const HyxUnicodeString headline = HyxUnicodeString(" <* FAILED FactoryOperator->WriteAfter( ") + NameOf(replay, op);
    HyxGMayday::NoteFailure(*results, *error, headline);
    HyxError::Flush(error);
  } else {
    // The data takes the part over, hence the release. After a failure the part is destroyed with
    // what it holds, and the set gets no link to it.
    auto* const data = new HyxechDataHyxMathStream(part.release(), name, 0, set, results.get());
    set->SetDataLink(link, name, data, results.get());
  }
  // Done after a failure too: the record then names the attribute that carries the note of it.
  HyxWriteInHeader(stream, [&] {
    stream.WriteUnicode(link, "DataLink");
    stream.WriteUnicode(name, "DataName");
  });
  return isWritten;
}

}

HRESULT HyxExtQelReplay::CompositeWriteAfter(HyxQelStream& stream, HyxQelStreamImpl& record, HyxQelOperator* op,
                                             HyxError* error, unsigned char& keep) {
  // WriteBeside uses the set and the attribute without a check, so a record that lacks one of the
  // three gets its results in its own stream. `keep` says the same as the result, and AfterAction
  // looks only at `keep`.
  const bool isSpread = record.GetMetaDescriptor() && record.GetCompositeSet() && record.GetCompositeAttribute();
  HyxQelOperator& ran = HyxRequired(op);
  keep = isSpread ? WriteBeside(*this, ran, stream, error) : WriteHere(*this, ran, stream, error);
  return keep ? S_OK : E_FAIL;
}

// What a factory writes of itself: its datums, its highest tag, its sizes and its history.
#include "HyxDebuggerHooks.h"
#include "HyxGeometry.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxMathDebug.h"
#include "HyxQelContainer.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelTransaction.h"
#include "HyxQelVersionLevel.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxTalvexError.h"
#include <algorithm>
#include <span>

using namespace HyxQelStreamVersion;

namespace {

constexpr unsigned invalidTimeError = 1999;   // a key of HyxTalvexInternalError
// Upper bound of the loops that write and read the status. Both sides must use the same bound, and
// the bits up to it must fit in the unsigned short of the record.
constexpr unsigned lastStoredStatus = HyxQelFactoryPropagateHiddenSeam;

// One flag for all factories of the process. While it is set, Stream writes the oldest build, last
// build and highest level as they are held, without bringing them up to date.
constinit bool isKeepingEvolution = false;

// The upper version is excluded. Writer and reader both ask here, so they agree on whether the
// four extra words are there.
bool HasSubVersion(int version) { return version >= WithSubVersionInFactory && version < WithoutSubVersionInFactory; }

[[noreturn]] void RaiseCorrupted() { HyxTalvexInternalError::Raise(HyxTalvexInternalError::CorruptedContainer); }

double ReadSize(HyxQelStream& stream, const char* label) {
  double size;
  stream.ReadDouble(size, label);
  // Written as a negation so that NaN, which fails each comparison, is refused along with zero,
  // negative and infinite values.
  if (!(size > 0 && std::isfinite(size))) RaiseCorrupted();
  return size;
}

// The scale whose resolution is that, to the last bit.
double ScaleOfResolution(double resolution) {
  // Multiplying by 1000 may miss the wanted double by a rounding step, so both neighbours are
  // tried as well. For 0.001 the product 1 already fits, since 1 * 1e-3 gives back 0.001. If none
  // fits, the plain product is returned.
  const double scale = resolution * 1000;
  for (const double near : {scale, std::nextafter(scale, 0.0), std::nextafter(scale, HUGE_VAL)})
    if (near * 1e-3 == resolution) return near;
  return scale;
}

// Relies on the order of the datum ids: O is a point, the ids up to OK are lines and the later
// ones planes. A null datum passes for any id.
bool IsDatumOfKind(HyxIQelObject* object, size_t id) {
  const unsigned kind = id == HyxGeoFactory::O ? HyxPointType : id <= HyxGeoFactory::OK ? HyxLineType : HyxPlaneType;
  return !object || object->IsATypeOf(kind);
}

}

int HyxVdStreamIsKeepingEvolution() { return isKeepingEvolution; }
void HyxVdStreamSetKeepingEvolution() { isKeepingEvolution = true; }
void HyxVdStreamUnsetKeepingEvolution() { isKeepingEvolution = false; }

// The values of a record, in their order. What an older version doesn't hold stays as it is here.
struct HyxRootSharedDataQel::Record {
  // Can't be confused with a value that was read, as ReadSize lets only positive ones through.
  static constexpr double absent = -1;

  // The caller's unit stays in force when an old record ends before its own. The values are read
  // in the constructor's body, after the defaults below have been set.
  Record(HyxQelStream& stream, double unit) : version(stream.GetVersionNumber()), unit(unit) {
    if (version >= WithIdentifier) Read(stream);
    else ReadOld(stream);
  }

  int version;
  // Needs no default: both readers fetch it first.
  unsigned maxTag;
  HyxTime modificationTime;
  double unit, modelSize = absent, resolution = absent, infinite = absent;
  double resolutionC1 = absent, resolutionC2 = absent;
  unsigned oldestBuild = 0, lastBuild = 0;
  HyxUuid identifier;
  unsigned highestLevel = 0;
  unsigned short status = 0;

private:
  void ReadTime(HyxQelStream& stream) {
    int seconds;
    stream.ReadLong(seconds, "LatestModificationTime");
    if (modificationTime.Settime_t(seconds) != S_OK)
      qelier(invalidTimeError, this, "<**UnStream and  reading LastModificationTime");
  }

  void Read(HyxQelStream& stream) {
    // The sequence must mirror what Stream writes after the datums, value for value. A change on
    // one side without the other shifts all that follows.
    stream.ReadULong(maxTag, "MaxTag");
    // Read only to move past the four words that Stream writes for these versions.
    unsigned unused[4];
    if (HasSubVersion(version)) stream.ReadULong(unused, 4, "Fyq1");
    ReadTime(stream);
    unit = ReadSize(stream, "Unit");
    modelSize = ReadSize(stream, "ModelSize");
    resolution = ReadSize(stream, "ResolutionC0");
    infinite = ReadSize(stream, "Infinite");
    resolutionC1 = ReadSize(stream, "ResolutionC1");
    resolutionC2 = ReadSize(stream, "ResolutionC2");
    stream.ReadULong(oldestBuild, "OldestData_QelBuildVersion");
    stream.ReadULong(lastBuild, "LastStream_QelBuildVersion");
    stream.ReadHyxUuid(identifier, "HyxUuid");
    // An older record stops before these fields, so the level and the status keep their zero.
    if (version >= WithHighestLevel) stream.ReadULong(highestLevel, "HighestStream_GetNuvQelLevel");
    if (version >= WithStatus) stream.ReadUShort(status, "FactoryStatus");
  }

  // An old record may end behind any of these values. A model size that is the last one doesn't count.
  void ReadOld(HyxQelStream& stream) {
    const auto isAtEnd = [&] { return stream.GetNumberOfBytesToRead() == 0; };
    stream.ReadULong(maxTag, "MaxTag");
    ReadTime(stream);
    if (isAtEnd()) return;
    unit = ReadSize(stream, "Unit");
    if (isAtEnd()) return;
    // Held back until more bytes are seen to follow. Thus a positive modelSize guarantees that
    // resolution and infinite were read too, which SizesIn relies on.
    const double size = ReadSize(stream, "ModelSize");
    if (isAtEnd()) return;
    modelSize = size;
    resolution = ReadSize(stream, "ResolutionC0");
    infinite = ReadSize(stream, "Infinite");
    if (isAtEnd()) return;
    resolutionC1 = ReadSize(stream, "ResolutionC1");
    if (isAtEnd()) return;
    resolutionC2 = ReadSize(stream, "ResolutionC2");
    if (isAtEnd()) return;
    stream.ReadULong(oldestBuild, "OldestData_QelBuildVersion");
    stream.ReadULong(lastBuild, "LastStream_QelBuildVersion");
  }
};

// Writing

void HyxRootSharedDataQel::Stream(HyxQelStream& stream) {
  const HyxDumpComment scope(stream, "HyxRootSharedDataQel");
  const int version = stream.GetVersionNumber();
  // If all datums are null, a count of zero is written in place of a table of nulls.
  WriteDatums(stream, std::ranges::any_of(_Datums, [](const HyxGeometry* datum) { return datum != nullptr; }));
  stream.WriteULong(GetTagToWrite(), "MaxTag");
  if (HasSubVersion(version)) {
    // Only the first word carries a value; the other three are zero.
    const unsigned subVersion[4] = {stream.GetQelImpl().GetCSV()};
    stream.WriteULong(subVersion, 4, "CSV");
  }
  stream.WriteLong(static_cast<int>(_ModificationTime.Gettime_t()), "LatestModificationTime");
  stream.WriteDouble(_Unit, "Unit");
  stream.WriteDouble(_ModelSize, "ModelSize");
  stream.WriteDouble(_Tolerance.Resolution(), "ResolutionC0");
  stream.WriteDouble(_Infinite, "Infinite");
  stream.WriteDouble(_Tolerance.ResolutionC1(), "ResolutionC1");
  stream.WriteDouble(_Tolerance.ResolutionC2(), "ResolutionC2");

  const unsigned build = HyxQelBreakPoint::CurrentBuild();
  // The members are updated before they are written, so the factory itself changes too. The oldest
  // build can only go down and the highest level only up. An oldest build of 0, as UnStreamEra01
  // sets it, stays 0.
  if (!isKeepingEvolution) {
    _OldestBuild = std::min(_OldestBuild, build);
    _HighestLevel = std::max(_HighestLevel, unsigned(GetNuvQelLevel()));
  }
  stream.WriteULong(_OldestBuild, "OldestData_QelBuildVersion");
  // Both branches fill the same place in the record, which the reader takes as the last build;
  // only the label differs.
  if (isKeepingEvolution) stream.WriteULong(_LastBuild, "LastStream_QelBuildVersion");
  else stream.WriteULong(build, "CurrentBuild");
  // A container is required from this version on, because the identifier is asked of it.
  if (version >= WithIdentifier) {
    HyxUuid identifier;
    _Container->GetCopyOfHyxUuid(identifier);
    stream.WriteHyxUuid(identifier, "HyxUuid");
  }
  if (version >= WithHighestLevel) stream.WriteULong(_HighestLevel, "HighestStream_GetNuvQelLevel");
  if (version >= WithStatus) stream.WriteUShort(GetStatusToWrite(), "FactoryStatus");
}

void HyxRootSharedDataQel::StreamEra01(HyxQelStream& stream) {
  const HyxDumpComment scope(stream, "HyxRootSharedDataQel::StreamEra01");
  // Here the table is written whenever _hasDatumTable says so, even if it holds nulls only, unlike
  // in Stream.
  WriteDatums(stream, _hasDatumTable);
  stream.WriteULong(_MaxTag);
}

void HyxRootSharedDataQel::WriteDatums(HyxQelStream& stream, bool areThere) const {
  stream.PrepareToObjectStreaming();
  stream.PrepareToProcessAnObject(0);
  // All or nothing: the count is either zero or the full size of the table, and TakeDatums ignores
  // a shorter list.
  stream.WriteLinkedObjectsCount(areThere ? static_cast<unsigned>(_Datums.size()) : 0);
  if (areThere)
    for (const HyxGeometry* datum : _Datums) stream.WriteObject(datum);
  // The callers go on with plain numbers, so the stream must leave its object mode first.
  stream.ResetToRawBehaviour();
}

// A factory that keeps the bytes it came from writes the same tag again, unless it has newer objects.
unsigned HyxRootSharedDataQel::GetTagToWrite() const {
  // With a loaded tag of 40 and a highest tag of 45, 40 is written if no object present has a tag
  // above 40. One object with tag 43 is enough for 45 to be written.
  if (!_HistoricalBinary || _LoadedMaxTag == 0 || _LoadedMaxTag >= _MaxTag || !_Container) return _MaxTag;
  hyxvdlistmembers(_Container, _ObjectCount);
  // When only streamed objects count, a newer object that wasn't loaded doesn't prevent the loaded
  // tag from being written.
  const bool onlyLoaded = HyxQelTransaction::TrueSearch(HyxQelTransaction::StreamedObjectsOnly);
  for (const HyxQelObject* object : _Container->Objects())
    if (object->GetPersistentTag() > _LoadedMaxTag && (!onlyLoaded || object->HasBeenLoaded())) return _MaxTag;
  return _LoadedMaxTag;
}

unsigned short HyxRootSharedDataQel::GetStatusToWrite() const {
  unsigned short status = 0;
  // Walks the single bits 1, 2, 4 and so on, up to and including the last stored one.
  for (unsigned bit = 1; bit <= lastStoredStatus; bit *= 2)
    if (HasBeenDone(HyxQelFactoryStatus(bit))) status |= bit;
  return status;
}

void HyxRootSharedDataQel::WriteHeader(HyxQelStream& stream) const { stream.WriteDouble(_Tolerance.Scale(), "Scale"); }

// Reading

void HyxRootSharedDataQel::ReadHeader(HyxQelStream& stream) {
  // Kept for SizesIn, which needs it to choose between scales of one resolution; the header is
  // therefore to be read before the record.
  stream.ReadDouble(_scaleInHeader, "Scale");
  CheckSessionCompatibility(_scaleInHeader, /*afterRead*/ 0);
}

void HyxRootSharedDataQel::UnStream(HyxQelStream& stream, HyxListPtrHyxIQelObject& links) {
  const HyxDumpComment scope(stream, "HyxRootSharedDataQel::UnStream");
  // The whole record is read and its sizes are accepted before anything is assigned, so a size
  // found corrupted leaves the factory's values as they were.
  const Record record(stream, _Unit);
  // Replaces only the part inherited from HyxQelModelSizes.
  static_cast<HyxQelModelSizes&>(*this) = SizesIn(record);
  TakeDatums(links);
  Take(record);
  if (record.version >= WithStatus) UnStreamFactoryStatus(record.status);
  // Comes last, so that a mark left by the steps above doesn't make a freshly read factory count
  // as modified.
  _Status &= ~Modified;
}

// Decodes a record just as UnStream does but leaves the factory unchanged. The stream still moves
// past the record.
HyxQelModelSizes HyxRootSharedDataQel::ReadSizes(HyxQelStream& stream) const { return SizesIn(Record(stream, _Unit)); }

void HyxRootSharedDataQel::UnStreamEra01(HyxQelStream& stream, HyxListPtrHyxIQelObject& links) {
  const HyxDumpComment scope(stream, "HyxRootSharedDataQel::UnStreamEra01");
  // This format holds no build numbers. Zero is below any other build, so the minimum taken in
  // Stream keeps it.
  _OldestBuild = 0;
  TakeDatums(links);
  unsigned maxTag;
  stream.ReadULong(maxTag);
  _MaxTag = std::max(_MaxTag, maxTag);
  _LoadedMaxTag = _MaxTag;
}

void HyxRootSharedDataQel::GenerateHistoricalBinary(HyxQelStream& stream, unsigned long long start) {
  const HyxMathStreamImpl& engine = stream.GetQelImpl();
  unsigned long long length;
  const auto* const bytes = static_cast<const unsigned char*>(engine.GetBuffer(length));
  // What is kept runs from start up to the current read position, end excluded: 100 and 250 give
  // 150 bytes. The reading must therefore be finished before this call.
  const unsigned long long end = engine.GetReadPosition();
  if (start > end) HyxQelnull();
  const bool keptBesideCopy = engine.GetStrControl().flags & HyxQelStreamControl::KeptBesideCopy;
  _Historical.reset(new HistoricalBinary{{bytes + start, bytes + end}, keptBesideCopy, _MaxTag});
}

void HyxRootSharedDataQel::TakeDatums(const HyxListPtrHyxIQelObject& links) {
  const std::span datums(links.begin(), std::min<size_t>(links.Size(), _Datums.size()));
  // A list that is too short or holds nulls only leaves the present datums alone. Links beyond the
  // size of the table are ignored.
  if (datums.size() < _Datums.size() || std::ranges::count(datums, nullptr) == std::ssize(datums)) return;
  std::vector<HyxKept<HyxIQelObject>> kept;   // whoever hears that a former datum goes may remove another one
  for (size_t id = 0; id < datums.size(); ++id) {
    // All kinds are checked before the first datum is set, so a wrong one can't leave a
    // half-replaced table. The check also justifies the cast to HyxGeometry below.
    if (!IsDatumOfKind(datums[id], id)) RaiseCorrupted();
    kept.push_back(HyxKeep(datums[id]));
  }
  for (size_t id = 0; id < datums.size(); ++id)
    SetDatum(HyxGeoFactory::HyxDatumId(id), static_cast<HyxGeometry*>(datums[id]));
}

// An object may have a higher tag than a damaged record tells.
void HyxRootSharedDataQel::Take(const Record& record) {
  _MaxTag = std::max(_MaxTag, record.maxTag);
  // Takes the result of the maximum and not the record's own value: with a present tag of 60 and a
  // recorded 50, both members become 60.
  _LoadedMaxTag = _MaxTag;
  _ModificationTime = record.modificationTime;
  _OldestBuild = record.oldestBuild;
  _LastBuild = record.lastBuild;
  // The version decides, because an older record holds only a default identifier that must not
  // replace the present one.
  if (record.version >= WithIdentifier) _Uuid = record.identifier;
  if (record.version >= WithHighestLevel) _HighestLevel = record.highestLevel;
}

HyxQelModelSizes HyxRootSharedDataQel::SizesIn(const Record& record) const {
  const bool hasSizes = record.modelSize > 0;
  // Without sizes the resolution is just the absent mark, so the standard category is assumed and
  // not derived.
  const HyxQelScaleCategory usual =
      hasSizes ? HyxTolerance::GetScaleCategoryFromResolution(record.resolution) : HyxQelScaleStandard;
  double scale = HyxTolerance::ConvertScaleCategoryToScale(usual);
  if (usual == HyxQelScaleNone) scale = ScaleOfResolution(record.resolution);
  // The header's scale wins only if it yields the recorded resolution to the last bit, as 1 does
  // for 0.001. Otherwise the scale found above stands.
  if (_scaleInHeader * 1e-3 == record.resolution) scale = _scaleInHeader;   // several scales have one resolution
  CheckSessionCompatibility(scale, /*afterRead*/ 1);
  HyxQelModelSizes sizes;
  sizes.TakeScale(scale);
  sizes._Unit = record.unit;
  // The unit is taken even so; the other sizes stay as TakeScale set them.
  if (!hasSizes) return sizes;
  sizes._ModelSize = record.modelSize;
  sizes._Infinite = record.infinite;
  if (!sizes.AreUsable()) RaiseCorrupted();
  // For the standard category the tolerance stays as the scale made it; for the others it also
  // follows the recorded model size and infinite.
  if (usual == HyxQelScaleStandard) return sizes;
  sizes._Tolerance.SetModelSize(record.modelSize);
  sizes._Tolerance.SetModelInfinite(record.infinite);
  return sizes;
}

void HyxRootSharedDataQel::UnStreamFactoryStatus(unsigned short status) {
  // Only adds: a bit that is zero in the record doesn't undo a status the factory already has.
  for (unsigned bit = 1; bit <= lastStoredStatus; bit *= 2)
    if (status & bit) DefineIsDoing(HyxQelFactoryStatus(bit));
  // A status read from a stream tells of earlier work, so it must not count as light design mode
  // used in this session.
  _Status &= ~LightDesignModeInSession;
}

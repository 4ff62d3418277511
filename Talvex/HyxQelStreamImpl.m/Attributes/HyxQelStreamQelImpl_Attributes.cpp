// The attributes of a factory in its record, and the two sections of topology beside them.
#include "HyxQelAttributeReader.h"
#include "HyxQelEvents.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxRootContainerQel.h"
#include "HyxRootSharedDataQel.h"
#include "HyxStreamedType.h"
#include "HyxechSetup.h"

using namespace HyxQelStreamVersion;

namespace {

// The local typedef serves the stream positions and header ends below. Differences between
// positions stay in 64 bits, so a section longer than 4 GB still has a right length.
typedef unsigned long long u64;

}

// First half of the load: the reader goes through the records and reads the values of foreign
// geometry. The other values wait for Unserialize_Attributes_Applied.
void HyxQelStreamQelImpl::Unserialize_Attributes_Foundation(HyxQelStream& stream, int, HyxQelContainer* container,
                                                            HyxIQelUnknown* sizeSubscriber,
                                                            HyxRootSharedDataQel* shared) {
  if (!container || !shared) HyxQelnull();
  HyxQelAttributeReader* const reader = HyxQelAttributeReader::Open(stream, *container, sizeSubscriber);
  if (!reader) return;
  reader->ReadRecords();
  reader->ReadValues(HyxQelAttributeReader::ForeignGeometry);
}

void HyxQelStreamQelImpl::Unserialize_Attributes_Applied(HyxQelStream&, int, HyxQelContainer*) {
  if (!_attributeReader) return;
  _attributeReader->ReadValues(HyxQelAttributeReader::AllOthers);
  // The hook runs after the last value is read and before the clearing, so _attributes and the
  // reader still exist while it works.
  if (const HyxWakeUpEnv::Hook afterLoad = HyxWakeUpEnv::IsEnable("GM")) afterLoad(this);
  Clear_AttributesManagement();
}

void HyxQelStreamQelImpl::Clear_AttributesManagement() {
  _attributes.clear();
  _attributeReader.reset();
}

// The data of topology: which objects lie on others, and which edges are sharp. Each of the two has a count, and from
// the version 1670 on a header too, by which a reader without topology skips it.

void HyxQelStreamQelImpl::Serialize_SpecificAttributes(HyxQelStream& stream, HyxRootSharedDataQel* shared,
                                                       HyxQelContainer* container, int version,
                                                       HyxIQelUnknown* sizeSubscriber) {
  if (!shared || !container) HyxQelnull();
  const auto write = [&](unsigned count, const char* label, short type,
                         void (HyxRootContainerQel::*writeData)(HyxQelStream&)) {
    // Unserialize_SpecificAttributes makes the same test on the version, so both sides agree that
    // an older stream has neither count nor data here.
    if (version < WithTopologyCounts) return;   // nobody could read it
    u64 header;
    unsigned short level;
    // The header opens before the count, so skipping the section passes over the count as well as
    // the data.
    if (version >= WithTopologyHeaders) OpenWriteStreamHeader(header, level, 1);
    WriteULong(count, label);
    const u64 start = GetLength();
    if (count > 0) (static_cast<HyxRootContainerQel*>(container)->*writeData)(stream);
    // The start is taken after the count, so the size told covers the data alone: from 1000 to
    // 1240 it is 240 bytes.
    if (sizeSubscriber && GetLength() > start)
      HyxQelEventStreamSizeObject::StreamSize(sizeSubscriber, type, nullptr, GetLength() - start, 0);
    if (version >= WithTopologyHeaders) CloseWriteStreamHeader(header, level);
  };
  // A partial stream that has been reached gets a count of 0 for the first section. The count
  // itself is still written, which keeps the reader in step.
  const bool isPartial = GetPartialStream() && GetPartialStream()->reached;
  write(shared->_LyingOn && !isPartial ? shared->_LyingOn->Size() : 0, "NbObjsWithLyingOnData",
        HyxStreamedType::LyingOn, &HyxRootContainerQel::StreamLyingOnData);
  write(_sharpness ? _sharpness->Size() : 0, "NbObjsWithSharpnessData", HyxStreamedType::Sharpness,
        &HyxRootContainerQel::StreamSharpnessData);
}

void HyxQelStreamQelImpl::Unserialize_SpecificAttributes(HyxQelStream& stream, HyxRootSharedDataQel* shared,
                                                         HyxQelContainer* container, int version,
                                                         HyxIQelUnknown* sizeSubscriber) {
  if (!shared || !container) HyxQelnull();
  // The member is null before the old table is deleted, so no stale pointer is left when this
  // stream brings no sharpness.
  delete std::exchange(_sharpnessLoadTable, nullptr);   // that of an earlier load
  auto* const root = static_cast<HyxRootContainerQel*>(container);
  // Mirror of the lambda that writes: header, count, data. The two must change together.
  const auto read = [&](short type, void (HyxRootContainerQel::*readData)(HyxQelStream&, unsigned, unsigned char)) {
    u64 end;
    unsigned short level;
    if (version >= WithTopologyHeaders) OpenReadStreamHeader(end, level, 1);
    unsigned count;
    ReadULong(count);
    const u64 start = GetReadPosition();
    if (count > 0) (root->*readData)(stream, count, IsPartialLoad());
    const u64 length = GetReadPosition() - start;
    if (sizeSubscriber && length > 0) HyxQelEventStreamSizeObject::UnStreamSize(sizeSubscriber, type, nullptr, length);
    // With a header the end of the section is known, even if the data was not read. Without one, a
    // positive count whose data took no bytes leaves the position before that data, and what
    // follows would be misread.
    if (version >= WithTopologyHeaders) CloseReadStreamHeader(end, level);
    else if (count > 0 && length == 0) CorruptedContainerThrow();   // it can't be skipped
  };
  // The sections carry no type in the code here, so they must be read in the order in which they
  // were written.
  if (version >= WithTopologyCounts) {
    read(HyxStreamedType::LyingOn, &HyxRootContainerQel::UnStreamLyingOnData);
    read(HyxStreamedType::Sharpness, &HyxRootContainerQel::UnStreamSharpnessData);
  }
  // The check waits until both sections are read, and runs for old versions too if the shared data
  // has a table.
  if (shared->_LyingOn) root->CheckLyingOnAfterUnStream(stream);
}

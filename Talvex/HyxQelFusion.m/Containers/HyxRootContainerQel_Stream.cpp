// The record of a root container, and what topology saves with it.
#include "HyxQelStreamQelImpl.h"
#include "HyxQelTopo.h"
#include "HyxRootContainerQel.h"
#include "HyxRootSharedDataQel.h"
#include "HyxTalvexError.h"

namespace {

// The record is that of the shared data, which has no stored form. A closed container has an empty one.
void ProcessRecord(const HyxQelObject& container, HyxQelStream& stream, const char* comment, const char* method) {
  const HyxDumpComment scope(stream, comment);
  if (container.GetSharedData())
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, method, "HyxRootSharedDataQel");
}

}

// Every version of the stream has a layout for a container.
unsigned char HyxRootContainerQel::_IsStreamable(int, unsigned char& mustStream) const {
  mustStream = _shared != nullptr;
  return mustStream;
}

void HyxRootContainerQel::Stream(HyxQelStream& stream) {
  ProcessRecord(*this, stream, "HyxRootContainerQel", __func__);
}
void HyxRootContainerQel::UnStream(HyxQelStream& stream, HyxListPtrHyxIQelObject&) {
  ProcessRecord(*this, stream, "HyxRootContainerQel", __func__);
}

void HyxRootContainerQel::StreamEra01(HyxQelObject& container, HyxQelStream& stream) {
  ProcessRecord(container, stream, "HyxRootContainerQel::StreamEra01", __func__);
}

void HyxRootContainerQel::UnStreamEra01(HyxQelObject& container, HyxListPtrHyxIQelObject&, HyxQelStream& stream) {
  ProcessRecord(container, stream, "HyxRootContainerQel::UnStreamEra01", __func__);
}

void HyxRootContainerQel::StreamLyingOnData(HyxQelStream& stream) {
  if (!_shared) HyxQelnull();
  const HyxDumpComment scope(stream, "HyxRootContainerQel::StreamLyingOnData", HyxDumpComment::NotInXml);
  HyxQelTopo::StreamLyingOnData(this, _shared->_LyingOn.get(), stream);
}

void HyxRootContainerQel::UnStreamLyingOnData(HyxQelStream& stream, unsigned count, unsigned char isLight) {
  const HyxDumpComment scope(stream, "HyxRootContainerQel::UnStreamLyingOnData");
  HyxQelTopo::UnStreamLyingOnData(this, stream.GetEngine().GetLyingOnObjects(), stream, count, isLight);
}

void HyxRootContainerQel::CheckLyingOnAfterUnStream(HyxQelStream& stream) {
  if (!_shared) HyxQelnull();
  HyxQelTopo::CheckLyingOnAfterUnStream(this, _shared->_LyingOn.get(), stream);
}

void HyxRootContainerQel::StreamSharpnessData(HyxQelStream& stream) {
  if (!_shared) HyxQelnull();
  const HyxDumpComment scope(stream, "HyxRootContainerQel::StreamSharpnessData", HyxDumpComment::NotInXml);
  HyxQelTopo::StreamSharpnessData(this, stream.GetEngine().GetSharpnessObjects(), stream);
}

void HyxRootContainerQel::UnStreamSharpnessData(HyxQelStream& stream, unsigned count, unsigned char isLight) {
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  const HyxDumpComment scope(stream, "HyxRootContainerQel::UnStreamSharpnessData");
  HyxQelTopo::UnStreamSharpnessData(this, engine.GetSharpnessObjects(), engine.GetSharpnessLoadTable(), stream, count,
                                    isLight);
}

void HyxRootContainerQel::CheckStream(const HyxQelVersionDefinition*) {
  if (!_shared) HyxQelnull();
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "CheckStream", "HyxRootContainerQel");
}

// The record of a root container, and what topology saves with it.
#include "HyxQelStreamQelImpl.h"
#include "HyxQelTopo.h"
#include "HyxRootContainerQel.h"
#include "HyxRootSharedDataQel.h"
#include "HyxTalvexError.h"

// Every version of the stream has a layout for a container.
unsigned char HyxRootContainerQel::_IsStreamable(int, unsigned char& mustStream) const {
  mustStream = _shared != nullptr;
  return mustStream;
}

// The record is that of the shared data. A closed container has an empty one.
void HyxRootContainerQel::Stream(HyxQelStream& stream) {
  const HyxDumpComment scope(stream, "HyxRootContainerQel");
  if (_shared) _shared->Stream(stream);
}
void HyxRootContainerQel::UnStream(HyxQelStream& stream, HyxListPtrHyxIQelObject& links) {
  const HyxDumpComment scope(stream, "HyxRootContainerQel");
  if (_shared) _shared->UnStream(stream, links);
}

void HyxRootContainerQel::StreamEra01(HyxQelObject& container, HyxQelStream& stream) {
  const HyxDumpComment scope(stream, "HyxRootContainerQel::StreamEra01");
  if (HyxRootSharedDataQel* const shared = container.GetSharedData()) shared->StreamEra01(stream);
}

void HyxRootContainerQel::UnStreamEra01(HyxQelObject& container, HyxListPtrHyxIQelObject& links, HyxQelStream& stream) {
  const HyxDumpComment scope(stream, "HyxRootContainerQel::UnStreamEra01");
  if (HyxRootSharedDataQel* const shared = container.GetSharedData()) shared->UnStreamEra01(stream, links);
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

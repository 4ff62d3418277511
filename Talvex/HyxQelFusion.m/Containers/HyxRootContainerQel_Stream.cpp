// The record of a root container, and what topology saves with it.
#include "HyxGuards.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelTopo.h"
#include "HyxQelVersionDefinition.h"
#include "HyxRootContainerQel.h"
#include "HyxRootSharedDataQel.h"

namespace {

// Closes the factory at the end of the scope, also when an error passes through. Errors of the
// closing itself are swallowed, because a destructor that raises during unwinding would end the
// process.
struct FactoryCloser {
  ~FactoryCloser() {
    HyxIgnoringErrors([&] { HyxCloseQelContainer(factory); });
  }
  HyxGeoFactory* const factory;
};

// A save checks itself while one of these bits is set, so they are off in here.
void SaveAndLoad(HyxRootSharedDataQel& from, HyxRootSharedDataQel& to, int version) {
  constexpr unsigned long long bytesForEachObject = 64;
  // With these bits on, the save would start a check, and that check another save, without end.
  const HyxScopedValue<unsigned> status(from._Status, from._Status & ~HyxRootSharedDataQel::StreamCheckMode);
  // The size asked for grows with the contents: 1000 objects give 64000 bytes.
  HyxQelStream stream(bytesForEachObject * from._ObjectCount, HyxQelStreamMemory);
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  engine.SetCleanAuthorization(0);   // a check leaves the factory as it is
  engine.Serialize_AllContents(stream, &from, version);
  engine.Unserialize_QelGeom(stream, Full, &to);
}

}

// Every version of the stream has a layout for a container.
unsigned char HyxRootContainerQel::_IsStreamable(int, unsigned char& mustStream) const {
  // Without shared data there is no record to write, so both answers are 0 then.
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
  // A container without shared data is passed over in silence here, whereas StreamLyingOnData and
  // StreamSharpnessData raise.
  if (HyxRootSharedDataQel* const shared = container.GetSharedData()) shared->StreamEra01(stream);
}

void HyxRootContainerQel::UnStreamEra01(HyxQelObject& container, HyxListPtrHyxIQelObject& links, HyxQelStream& stream) {
  const HyxDumpComment scope(stream, "HyxRootContainerQel::UnStreamEra01");
  if (HyxRootSharedDataQel* const shared = container.GetSharedData()) shared->UnStreamEra01(stream, links);
}

void HyxRootContainerQel::StreamLyingOnData(HyxQelStream& stream) {
  if (!_shared) HyxQelnull();
  const HyxDumpComment scope(stream, "HyxRootContainerQel::StreamLyingOnData", HyxDumpComment::NotInXml);
  // Saving takes the lying-on objects from the shared data, while loading works with those that
  // the stream's engine holds.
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
  // Unlike the lying-on objects, these come from the stream's engine in both directions.
  HyxQelTopo::StreamSharpnessData(this, stream.GetEngine().GetSharpnessObjects(), stream);
}

void HyxRootContainerQel::UnStreamSharpnessData(HyxQelStream& stream, unsigned count, unsigned char isLight) {
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  const HyxDumpComment scope(stream, "HyxRootContainerQel::UnStreamSharpnessData");
  HyxQelTopo::UnStreamSharpnessData(this, engine.GetSharpnessObjects(), engine.GetSharpnessLoadTable(), stream, count,
                                    isLight);
}

// Checks that the contents survive a round trip: they are saved to memory, loaded into a fresh
// factory and compared with the original by Diff. A null version stands for the current one.
void HyxRootContainerQel::CheckStream(const HyxQelVersionDefinition* version) {
  if (!_shared) HyxQelnull();
  // The comparison has to start from the container that does the work, so its counterpart passes
  // the call on.
  if (&Worker() != this) return Worker().CheckStream(version);
  const int number = HyxRequired(version ? version : HyxQelVersionDefinition::GetCurrent()).GetVersionNumber();
  HyxQelOutput::GetOut() << "--> HyxRootContainerQel::CheckStream \n";
  const auto check = [&] {
    // The copy gets the unit of the original. It is closed when this function object returns or
    // raises, thus before the outcome is reported below.
    const FactoryCloser copy{HyxCreateQelContainer(_shared->_Unit)};
    HyxRootSharedDataQel& copied = HyxRequired(HyxRootSharedDataQel::GetSharedData(copy.factory));
    SaveAndLoad(*_shared, copied, number);
    Diff(copied._Container, number, /*verbose*/ 1);
  };
  // The error is held back just long enough to end the log entry and then goes on to the caller.
  if (HyxError* const error = HyxErrorRaisedBy(check)) {
    HyxQelOutput::GetOut() << "<** HyxQelContainer::CheckStream() (exception thrown) \n";
    error->Throw();
  }
  HyxQelOutput::GetOut() << "<-- HyxRootContainerQel::CheckStream() completed \n";
}

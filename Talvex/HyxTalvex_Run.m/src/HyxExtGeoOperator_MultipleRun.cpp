#include "HyxExtGeoOperator.h"
#include "HyxMultipleRun.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include "HyxTalvexError.h"

namespace {

[[noreturn]] void RaiseUnavailable(const char* operation) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, operation, "HyxExtGeoOperator");
}

}

HyxQelOperator* HyxExtGeoOperator::CreateOrUpdate(HyxQelStream&, short, short) { HyxQelnull(); }

void HyxExtGeoOperator::DumpMultipleRun(HyxQelStream&, HyxQelOutput& output) {
  output << " NOT YET IMPLEMENTED OVERLOADED virtual HyxExtGeoOperator->DumpMultipleRun() " << std::endl;
}

void HyxExtGeoOperator::WriteInputMultipleRun(HyxQelStream&, HyxQelPad*) { RaiseUnavailable("WriteInputMultipleRun"); }
void HyxExtGeoOperator::ReadInputMultipleRun(HyxQelStream&, short, HyxQelPad*) {
  RaiseUnavailable("ReadInputMultipleRun");
}
void HyxExtGeoOperator::DumpInputMultipleRun(HyxQelStream&, HyxQelPad*, HyxQelOutput&) {
  RaiseUnavailable("DumpInputMultipleRun");
}
void HyxExtGeoOperator::CacheInputMultipleRun(HyxQelStream&, HyxExtQelReplay*) {
  RaiseUnavailable("CacheInputMultipleRun");
}

HyxMultipleRun& HyxExtGeoOperator::RequireMultipleRun() {
  if (!_multipleRun) _multipleRun = std::make_unique<HyxMultipleRun>();
  return *_multipleRun;
}

unsigned HyxExtGeoOperator::GetGlobalNumberOfStepsToReplay() const {
  return _multipleRun && !_multipleRun->read.empty() ? unsigned(_multipleRun->read.size()) : 1;
}

unsigned HyxExtGeoOperator::GetNumberOfRemaingMultipleRun() const {
  return _multipleRun ? unsigned(_multipleRun->read.size()) - _multipleRun->next : 0;
}

bool HyxExtGeoOperator::NextRemaingMultipleRun(short version) {
  if (GetNumberOfRemaingMultipleRun() == 0) return false;
  HyxQelStream* const stream = _multipleRun->read[_multipleRun->next].get();
  if (!stream) return false;
  if (_multipleRun->readVersion == HyxQelStreamVersion::NotSet) HyxQelnull();
  stream->Reset();
  stream->GetQelImpl().StreamControlReset(_multipleRun->readVersion, _multipleRun->readControl);
  ReadInputMultipleRun(*stream, version, nullptr);
  stream->Reset();
  ++_multipleRun->next;
  return true;
}

// How a stream is told to treat packed objects, and the names that a history has for objects and operators.
#include "HyxQel_STREAM.h"
#include "HyxExtGeoOperator.h"
#include "HyxPackedRecord.h"
#include "HyxQelContainer.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxRootSharedDataQel.h"

// Refuses geometry when a container is associated and the packed objects would bring a model of
// their own, which they don't when they are differed or kept.
void HyxQelStreamQelImpl::CheckTakesGeometry() const {
  const bool hasModel = !IsWriteDiffered() && !IsReadDiffered() && !ArePackedObjectsKept();
  if (hasModel && GetAssociatedContainer()) InvalidValue("geometry inside the record of a factory");
}

void HyxQelStreamQelImpl::AddDifferedWrite(const HyxListPtrHyxIQelObject& objects) {
  _packed.differedWrites.Append(objects);
}

// Appends to the caller's list and leaves the differed writes in place, so a second call hands
// them out again.
void HyxQelStreamQelImpl::GetDifferedWrite(HyxListPtrHyxIQelObject& objects) const {
  objects.Append(_packed.differedWrites);
}

void HyxQelStreamQelImpl::SetDifferedRead(unsigned char on, HyxGeoFactory* factory) {
  _packed.isReadDiffered = on;
  _packed.differedReadFactory = factory;
}

// Switching on or off drops the objects kept so far, so they must be read back before the next
// call.
void HyxQelStreamQelImpl::SetPackedObjectsKept(unsigned char on) {
  _packed.isKept = on;
  _packed.kept.reset();
}

// Takes one list per switch: a second one without SetPackedObjectsKept in between ends in
// HyxQelnull.
void HyxQelStreamQelImpl::KeepPackedObjects(const std::vector<void*>& objects) {
  if (_packed.kept) HyxQelnull();
  _packed.kept = objects;
}

// Kept objects, a differed read and a model beside the stream all use a factory that others look
// after, and a dedicated replay gets the new one through AddFactoryToClose.
bool HyxQelStreamQelImpl::IsReaderToClosePackedObjects() const {
  const bool isFactoryNew = !GetKeptPackedObjects() && !IsReadDiffered() && !HyxPackedRecord::HasDataBeside(*this);
  return isFactoryNew && !GetDedicatedToReplay();
}

void HyxQel_STREAM::ExtendByAttribute(int kind, const HyxUnicodeString& name, HyxechAttribute*& attribute) {
  constexpr int toRelease = -1, toMake = 1;
  // The exchange empties the caller's pointer before Release runs, so releasing twice finds null.
  if (kind == toMake) attribute = new HyxQelPackedObjectsAttribute(name);
  if (kind == toRelease && attribute) std::exchange(attribute, nullptr)->Release();
}

namespace {

constexpr int operatorKey = 32, objectKey = 64;

void FindObjectKey(void* owner, const HyxRootSharedDataQel* shared, unsigned tag, HyxOGMHistory::Key& key) {
  key = {};
  const unsigned long long factory = HyxRequired(shared)._FactoryNumber;
  if (tag == 0) HyxQelnull();
  // The factory number is widened to 64 bits and fills the upper half, the tag the lower: factory
  // 2 and tag 5 give 2 * 4294967296 + 5 = 8589934597.
  HyxOGMHistory::Key::FindOrCreate(owner, objectKey, factory << 32 | tag, key);
}

}

void HyxQel_STREAM::HyxOGMHistory_GetKey(HyxExtGeoOperator* extension, HyxOGMHistory::Key& key) {
  key = {};
  const unsigned number = HyxRequired(extension).GetSessionIdentifier();
  HyxOGMHistory::Key::FindOrCreate(extension, operatorKey, number, key);
}

// No object is at hand here, so the key has a null owner, but its number is the one that the
// object itself would give.
void HyxQel_STREAM::HyxOGMHistory_GetKey(HyxGeoFactory* factory, unsigned tag, HyxOGMHistory::Key& key) {
  FindObjectKey(nullptr, HyxRootSharedDataQel::GetSharedData(factory), tag, key);
}

void HyxQel_STREAM::HyxOGMHistory_GetKey(HyxIQelUnknown* object, HyxOGMHistory::Key& key) {
  key = {};
  const HyxQelObject& implementation = HyxRequired(HyxQelObject::GetImpl(object));
  FindObjectKey(object, implementation.GetSharedData(), implementation.GetPersistentTag(), key);
}

// How links to other objects are written and read.
#include "HyxGeoFactory.h"
#include "HyxInlineArray.h"
#include "HyxQelObject.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelVersionDefinition.h"
#include "HyxSettings.h"
#include "HyxStreamedType.h"
#include "HyxTalvexError.h"
#include <span>

namespace {

using Error = HyxTalvexInternalError;

// The size of one tag written as a plain unsigned; it bounds the counts that are read and gives
// the distance to skip.
constexpr unsigned plainTagBytes = 4;

const char* ActivityOf(HyxQelStreamImpl::ProcessingMode mode) {
  return mode == HyxQelStreamImpl::ObjectWriting ? "streaming" : "unstreaming";
}

HyxGeoFactory& FactoryOf(HyxIQelContainer* container) {
  if (!container) HyxQelnull();
  return *container->GetImplicitGeoFactory();
}

}

// The order of calls

void HyxQelStreamImpl::CheckLinksWrittenError() {
  Error::Raise(Error::InvalidStreamUnstreamOrder, "streaming", "WriteListOfLinkedObjects", _objectTag, _objectType);
}

void HyxQelStreamImpl::CheckLinksReadError() {
  Error::Raise(Error::InvalidStreamUnstreamOrder, "unstreaming", "ReadListOfLinkedObjects", _objectTag, _objectType);
}

// Keeps the tag and type that the link errors report. With neither an owner nor a current object,
// the earlier values stay, which are 0 after PrepareToProcessAnObject.
void HyxQelStreamImpl::NoteOwner(const HyxQelObject* owner) {
  if (!owner) owner = HyxQelObject::GetImpl(_CurrentObject);
  if (!owner) return;
  _objectTag = owner->GetPersistentTag();
  _objectType = owner->GetType();
}

// Lets a link method go on only in the right mode and at the right step: first the count, then the
// links. The message names the expected state even when it is the mode that differs.
void HyxQelStreamImpl::RequireState(ProcessingMode mode, LinksState state, const char* method) const {
  if (_ProcessingMode == mode && _LinksState == state) return;
  const char* const condition =
      state == ExpectingLinksCount ? "state is not 'ExpectingLinksCount'" : "state is not 'ProcessingLinks'";
  RefuseLinks(mode, method, condition);
}

void HyxQelStreamImpl::RefuseLinks(ProcessingMode mode, const char* method, const char* condition) const {
  Error::Raise(Error::InvalidStreamUnstreamOfLinks, ActivityOf(mode), method, condition, _objectTag, _objectType);
}

// A result of -1 means that the count has to stand in the stream, whereas 0 is a real count.
// Writer and reader both ask here, so they agree on whether a count is present as long as control
// and type are the same.
int HyxQelStreamImpl::GetImpliedLinkCount(const HyxQelObject* owner) const {
  const u64 flags = GetStrControl().flags;
  if (!owner || !(flags & HyxQelStreamControl::ImpliedLinkCounts)) return -1;
  const short type = owner->GetType();
  if (type == HyxStreamedType::Edge && (flags & HyxQelStreamControl::FourLinksOfType511)) return 4;
  // The range test keeps the type within the table, which is indexed by it directly.
  return type >= 0 && type <= HyxQelVersionDefinition::LastType ? HyxQelStreamLinkCounts()[type] : -1;
}

void HyxQelStreamImpl::ExpectLinks(unsigned count) {
  _linksExpected = count;
  _linksProcessed = 0;
  // An object without links is complete at once, for no CountLinks call would follow to end the
  // state.
  _LinksState = count > 0 ? ProcessingLinks : LinksComplete;
}

// The state changes only when the sum meets the expected count exactly. With 3 expected, counting
// 1 and then 2 gives LinksComplete.
void HyxQelStreamImpl::CountLinks(unsigned count) {
  _linksProcessed += count;
  if (_linksProcessed == _linksExpected) _LinksState = LinksComplete;
}

// Writing

void HyxQelStreamImpl::WriteLinkedObjectsCount(const HyxQelObject* owner, unsigned count, int isStatic) {
  NoteOwner(owner);
  if (isStatic && count != 1) RefuseLinks(ObjectWriting, __func__, "iStaticValue should not be set.");
  RequireState(ObjectWriting, ExpectingLinksCount, __func__);
  // An implied count is compared and not written. An Edge under FourLinksOfType511 with implied
  // counts writes nothing for a count of 4 and is refused for 3, as the reader would assume 4.
  const int implied = isStatic ? 1 : GetImpliedLinkCount(owner);
  if (implied < 0) WriteULong(count, "#NBLinkObjs");
  else if (count != static_cast<unsigned>(implied))
    RefuseLinks(ObjectWriting, __func__, "its type implies another count");
  ExpectLinks(count);
}

// In the mode ObjectWriting each link must have been announced by WriteLinkedObjectsCount and is
// counted off here. In other modes the link is written without any bookkeeping.
void HyxQelStreamImpl::WriteObject(const HyxQelObject* owner, const HyxIQelObject* object, const char*,
                                   unsigned char ownerMayBeAbsent) {
  if (_ProcessingMode != ObjectWriting) return WriteLink(owner, object, ownerMayBeAbsent);
  RequireState(ObjectWriting, ProcessingLinks, __func__);
  WriteLink(owner, object, ownerMayBeAbsent);
  CountLinks(1);
}

void HyxQelStreamImpl::WriteObject(const HyxQelObject* owner, HyxIQelObject* const* objects, unsigned count,
                                   const char* label, unsigned char ownerMayBeAbsent) {
  for (const HyxIQelObject* object : std::span(objects, count)) WriteObject(owner, object, label, ownerMayBeAbsent);
}

// In the mode Factory the list carries its own count. Otherwise WriteLinkedObjectsCount has
// already announced the links, and the list may be just a part of them.
void HyxQelStreamImpl::WriteListOfLinkedObjects(const HyxQelObject* owner, const HyxListPtrHyxIQelObject& objects,
                                                const char* label, unsigned char ownerMayBeAbsent) {
  const unsigned count = objects.Size();
  if (_ProcessingMode == Factory) {
    WriteULong(count, "#NBLinkObjs");
  } else {
    RequireState(ObjectWriting, ProcessingLinks, __func__);
    // Tested before the first link goes out. With 5 expected and 3 processed, a list of 3 exceeds
    // the remaining 2 and nothing of it is written. The difference cannot wrap, since the state
    // ProcessingLinks means that some links are left.
    if (count > _linksExpected - _linksProcessed)
      Error::Raise(Error::InvalidStreamLinksCountExceeded, _objectTag, _objectType);
  }
  WriteObject(owner, objects.begin(), count, label, ownerMayBeAbsent);
}

// Tag 0 is written for a null object and for one that IsAllowedToStream turns down, so the number
// of links still matches the announced count. A removed object is not accepted.
void HyxQelStreamImpl::WriteLink(const HyxQelObject* owner, const HyxIQelObject* object, bool ownerMayBeAbsent) {
  const HyxQelObject* const linked = HyxQelObject::GetImpl(object);
  if (object && (!linked || linked->IsRemoved())) HyxQelnull();
  const unsigned tag = linked && IsAllowedToStream(object) ? linked->GetPersistentTag() : 0;

  const bool isRelative = GetStrControl().flags & HyxQelStreamControl::LinksAsTagDifferences;
  // A difference needs the owner's tag as its reference. Without an owner the plain tag is
  // written, and only if the caller has said that the owner may be absent.
  if (isRelative && owner) return WriteRelativeTag(owner->GetPersistentTag(), 1, &tag);
  if (isRelative && !ownerMayBeAbsent) HyxQelnull();
  WriteULong(tag, "^LinkObj");
}

void HyxQelStreamImpl::WriteRelativeTag(unsigned reference, unsigned count, const unsigned* tags) {
  for (const unsigned tag : std::span(tags, count)) WriteTagDifferenceAsHyxULONG64_Scalable(reference, tag);
}

// The restriction applies only while the setting is 1; then containers, bodies, cells and domains
// keep their links.
unsigned char HyxQelStreamImpl::IsAllowedToStream(const HyxIQelUnknown* object) const {
  if (HyxSettings::Get().HyxVdStreamOnlyTopology != 1) return 1;
  const HyxQelObject* const behind = HyxQelObject::GetImpl(object);
  return behind && (behind->IsContainer() || behind->IsATypeOf(HyxBodyType) || behind->IsATypeOf(HyxCellType) ||
                    behind->IsATypeOf(HyxDomainType));
}

// Reading

void HyxQelStreamImpl::ReadLinkedObjectsCount(const HyxQelObject* owner, unsigned& count, int staticCount) {
  NoteOwner(owner);
  RequireState(ObjectReading, ExpectingLinksCount, __func__);
  // A positive static count from the caller goes before the count implied by the type. It must
  // match the isStatic choice made in writing, for nothing in the stream tells that the count was
  // left out.
  const int implied = staticCount > 0 ? staticCount : GetImpliedLinkCount(owner);
  if (implied >= 0) {
    count = implied;
  } else {
    ReadULong(count, "#NBLinkObjs");
    CheckCount(count, 1);   // callers size their tables by it
  }
  ExpectLinks(count);
}

void HyxQelStreamImpl::ReadObject(HyxIQelObject*& object, const char*, unsigned char zeroIsContainer,
                                  HyxIQelContainer* factory) {
  // Cleared first, so the caller gets null for tag 0 without zeroIsContainer.
  object = nullptr;
  if (_ProcessingMode == ObjectReading) RequireState(ObjectReading, ProcessingLinks, __func__);
  if (!factory && !_container) HyxQelnull();
  unsigned tag;
  ReadULong(tag, "^LinkObj");
  // Counted as soon as the tag is read, whether or not an object is found for it.
  if (_ProcessingMode == ObjectReading) CountLinks(1);

  if (tag == 0) {
    if (zeroIsContainer) object = _container;
    return;
  }
  // The known objects of a partial stream go before the container, unless the caller names a
  // factory to search.
  if (!factory && _partial && _partial->known) object = _partial->known->KeyLocate(tag);
  if (!object) object = FindInContainer(factory ? factory : _container, tag);
}

void HyxQelStreamImpl::ReadListOfLinkedObjects(HyxListPtrHyxIQelObject& objects, const char* label, unsigned count) {
  ReadListOfLinkedObjects(_container, objects, label, count);
}

// A count of 0 asks for the count to be read from the stream; another value is taken as given. In
// the mode ObjectReading this one call handles all links of the object, so it replaces
// ReadLinkedObjectsCount and leaves the links complete.
void HyxQelStreamImpl::ReadListOfLinkedObjects(HyxIQelContainer* container, HyxListPtrHyxIQelObject& objects,
                                               const char*, unsigned count) {
  NoteOwner(nullptr);
  if (_ProcessingMode != Factory) RequireState(ObjectReading, ExpectingLinksCount, __func__);
  if (count == 0) ReadULong(count, "#NBLinkObjs");
  // Must come before the resize, for the count may have been read from the stream and decides how
  // much memory is taken.
  CheckCount(count, plainTagBytes);
  HyxInlineArray<unsigned, 24> tags;
  tags.Resize(count);
  ReadULong(tags.begin(), count, "^LinkObj");
  if (_ProcessingMode == ObjectReading) {
    ExpectLinks(count);
    CountLinks(count);
  }
  ResolveTags(container, count, tags.begin(), objects);
}

void HyxQelStreamImpl::ResolveTags(HyxIQelContainer* container, unsigned count, const unsigned* tags,
                                   HyxListPtrHyxIQelObject& objects) {
  objects.RemoveAll();
  if (count == 0) return;
  // The factory can resolve all tags at once unless this is the stream's own container in a
  // partial stream; then each tag may also have to be found in the tables of the partial stream.
  if (!_partial || container != _container) return FactoryOf(container).FindObjectsFromTag(count, tags, objects);
  for (const unsigned tag : std::span(tags, count)) objects.Append(ExtFindObjectFromTag(tag));
}

void HyxQelStreamImpl::ReadListOfLinkedObjectTags(unsigned* tags, unsigned count, unsigned reference, const char*) {
  // The caller's count must be the one that ReadLinkedObjectsCount has set as expected.
  if (count != _linksExpected) HyxQelnull();
  if (GetStrControl().flags & HyxQelStreamControl::LinksAsTagDifferences) ReadRelativeTag(reference, count, tags);
  else ReadULong(tags, count, "^LinkObj");
}

void HyxQelStreamImpl::ReadRelativeTag(unsigned reference, unsigned count, unsigned* tags) {
  for (unsigned& tag : std::span(tags, count)) {
    long long difference;
    ReadLONG64_Scalable(&difference, 1);
    // Unsigned arithmetic wraps, so negative differences work too: from reference 100, a
    // difference of 3 gives tag 97 and one of -5 gives 105.
    tag = reference - static_cast<unsigned>(difference);
  }
}

void HyxQelStreamImpl::SkipRemainingLinkedObjectsToRead() {
  if (_ProcessingMode != ObjectReading)
    Error::Raise(Error::InvalidOrderMethodCall, __func__, "PrepareToObjectUnstreaming");
  // Makes a call harmless when no links are left, where RequireState would raise an error.
  if (_LinksState == LinksComplete) return;
  RequireState(ObjectReading, ProcessingLinks, __func__);
  const unsigned remaining = _linksExpected - _linksProcessed;
  // With 5 links expected and 2 processed, this advances 3 * 4 = 12 bytes. The product is formed
  // in 64 bits because it may not fit into an unsigned.
  Advance(u64(remaining) * plainTagBytes);
  CountLinks(remaining);
}

// The container has the first say here, and the partial stream is asked only when nothing of the
// wanted type was found.
HyxIQelObject* HyxQelStreamImpl::ExtFindObjectFromTag(unsigned tag, unsigned type) {
  HyxIQelObject* const object = FindInContainer(_container, tag, type);
  return object || !_partial ? object : _partial->Find(tag, type);
}

// The tags of a record that is injected say nothing of the factory's own objects, unless the stream is strict.
HyxIQelObject* HyxQelStreamImpl::FindInContainer(HyxIQelContainer* container, unsigned tag, unsigned type) const {
  const bool isStrict = _partial && !_partial->reached;
  // The injection map counts only for the stream's own container. A tag that is missing there
  // gives null in the end and is not looked up in the factory.
  if (!_injectionMap || container != _container || isStrict) return FactoryOf(container).FindObjectFromTag(tag, type);
  HyxIQelObject* const object = _injectionMap->Find(tag);
  return object && (type == HyxQelFusion::AnyType || object->IsATypeOf(type)) ? object : nullptr;
}

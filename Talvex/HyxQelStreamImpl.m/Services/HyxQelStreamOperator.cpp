// The record of an operator: the number of the chosen objects, their tags, and the record of a factory that holds them.
#include "HyxQelStreamOperator.h"
#include "../Loading/HyxQelLoadAttempt.h"
#include "../Saving/HyxQelSaveAttempt.h"
#include "HyxGuards.h"
#include "HyxMemoryReserve.h"
#include "HyxQelContainer.h"
#include "HyxQelDebug.h"
#include "HyxQelSafeHashTable.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelUnstreamByInjection.h"
#include "HyxRootSharedDataQel.h"
#include <optional>

namespace {

typedef unsigned long long u64;

class HyxQelStreamOperatorImpl : public HyxQelStreamOperator {
public:
  using HyxQelStreamOperator::HyxQelStreamOperator;
  HRESULT Save(HyxQelStream&, HyxQelSafeHashTable* known, const HyxListPtrHyxIQelObject&,
               unsigned char strict) override;
  HRESULT Load(HyxQelStream&, HyxQelSafeHashTable* known, HyxListPtrHyxIQelObject&, unsigned char strict) override;

private:
  std::vector<HyxKept<HyxIQelObject>> FindSent(const std::vector<unsigned>& tags, const HyxRootSharedDataQel&,
                                               HyxQelSafeHashTable* known, unsigned char strict) const;
};

HyxQelStreamControl ControlOfRecord() {
  HyxQelStreamControl control;
  control.InitControlFlag(HyxQelStreamVersionOfNQelSaved(), HyxQelStreamControl::LoselessCompression_Maximal);
  return control;
}

// Restricts the stream while it lives.
class Restriction {
public:
  Restriction(HyxQelStreamQelImpl& engine, HyxQelSafeHashTable* known, const HyxListPtrHyxIQelObject& objects,
              unsigned char strict)
      : _engine(engine) {
    engine.SetPartialStream(&objects, known, strict);
  }
  Restriction(const Restriction&) = delete;
  ~Restriction() { _engine.ResetPartialStream(); }

private:
  HyxQelStreamQelImpl& _engine;
};

HRESULT HyxQelStreamOperatorImpl::Save(HyxQelStream& stream, HyxQelSafeHashTable* known,
                                       const HyxListPtrHyxIQelObject& objects, unsigned char strict) {
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  std::optional<HyxQelSaveAttempt> attempt;
  if (objects.Size() > 0) attempt.emplace(engine);   // an empty list may stand inside a model
  std::vector<unsigned> tags;
  for (const HyxIQelObject* object : objects)
    tags.push_back(HyxRequired(HyxQelObject::GetImpl(object)).GetPersistentTag());

  std::optional<Restriction> restriction;
  if (!tags.empty()) restriction.emplace(engine, known, objects, strict);
  u64 position;
  unsigned short level;
  engine.OpenWriteStreamHeader(position, level);
  const auto close = [&] { engine.CloseWriteStreamHeader(position, level); };
  try {
    engine.WriteLong(objects.Size(), "NumberOfGeometries");
    if (!tags.empty()) {
      engine.WriteULong(tags.data(), objects.Size(), "Tags");
      const HyxQelStreamControl control = ControlOfRecord();
      engine.GetPartialStream()->closeRecord = close;
      engine.Serialize_Federators(stream, objects, control.version, /*light*/ nullptr, /*isPartialAlready*/ 1,
                                  &control);
    } else {
      close();
    }
  } catch (...) {
    engine.Discard();
    HyxIgnoringErrors(close);
    throw;
  }
  return S_OK;
}

// Tells the listeners of a factory. They can't make the load fail any more, but may remove objects.
void TellOf(const std::vector<HyxKept<HyxQelObject>>& newObjects, const HyxRootSharedDataQel& shared) {
  for (const HyxKept<HyxQelObject>& object : newObjects) {
    const bool isHeardOf = object->IsExplicit() || HyxQelDebug::EventsOnImplicit;
    if (!isHeardOf || object->IsRemoved() || !object->HasBeenLoaded()) continue;
    HyxIgnoringErrors([&] { shared._Container->Callback(object->GetInterface(), HyxQelEventCallback::Created); });
  }
}

HRESULT HyxQelStreamOperatorImpl::Load(HyxQelStream& stream, HyxQelSafeHashTable* known,
                                       HyxListPtrHyxIQelObject& objects, unsigned char strict) {
  HyxRootSharedDataQel& shared = HyxRequired(HyxRootSharedDataQel::GetSharedData(_factory.get()));
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  // Inside another load, the tags of this record stand for other objects.
  const HyxScopedValue map(shared._LoadTagMap, shared._IsBeingLoaded ? nullptr : shared._LoadTagMap);
  const HyxRootSharedDataQel::Loading loading(shared);
  u64 end;
  unsigned short level;
  engine.OpenReadStreamHeader(end, level);
  std::vector<HyxKept<HyxQelObject>> added;
  std::vector<HyxKept<HyxIQelObject>> found;   // those of the tags
  const auto read = [&] {
    unsigned count;
    engine.ReadULong(count, "NumberOfGeometries");
    engine.CheckCount(count, sizeof(unsigned));
    if (count == 0 && engine.GetReadPosition() != end)
      HyxQelStreamQelImpl::CorruptedContainerThrow();   // the number is damaged, since something follows it
    if (count == 0) return;
    const Restriction restriction(engine, known, objects, strict);
    std::vector<unsigned>& tags = engine.GetPartialStream()->announced;
    tags.resize(count);
    engine.ReadULong(tags.data(), static_cast<int>(count), "Tags");

    const HyxQelTransaction lookUps(HyxQelTransaction::ManyLookUpsByTag);
    HyxQelLoadAttempt attempt(HyxRequired(shared._Container));
    HyxQelUnstreamByInjection injection(_factory.get());
    engine.Unserialize_Injection(stream, &injection, &shared);
    end = engine.GetReadPosition();   // unlike the length that was read first, that of the record has a checksum
    found = FindSent(tags, shared, known, strict);
    for (const HyxKept<HyxIQelObject>& object : found)
      if (!object->IsNull()) object->IsQelKb()->Show();   // whoever hears of it may remove others
    added = attempt.GetObjects();
    const int former = objects.Size();
    objects.Size(former + static_cast<int>(found.size()));   // or the list might lack room for the results later
    objects.Size(former);
    if (strict) {
      HyxMemoryReserve::Finish([&] {   // the table belongs to the caller, and must not keep half of them
        for (const HyxKept<HyxQelObject>& object : added) known->Insert(object->GetInterface());
      });
    }
    attempt.Succeed();
  };
  HyxDoThenAlways(read, [&] { engine.CloseReadStreamHeader(end, level); });
  TellOf(added, shared);
  for (const HyxKept<HyxIQelObject>& object : found)
    if (!object->IsNull()) objects.Append(object.get());
  return S_OK;
}

// A tag names no object if the receiver lacks one of the known objects. All others have been read by then, so the load
// takes them back.
std::vector<HyxKept<HyxIQelObject>> HyxQelStreamOperatorImpl::FindSent(const std::vector<unsigned>& tags,
                                                                       const HyxRootSharedDataQel& shared,
                                                                       HyxQelSafeHashTable* known,
                                                                       unsigned char strict) const {
  const auto find = [&](unsigned tag) -> HyxIQelObject* {
    const bool isRenumbered = shared._LoadTagMap && !strict;
    HyxIQelObject* const object = isRenumbered ? shared._LoadTagMap->Find(tag) : _factory->FindObjectFromTag(tag);
    return object || !known ? object : known->KeyLocate(tag);
  };
  std::vector<HyxKept<HyxIQelObject>> found;
  for (const unsigned tag : tags) {
    if (shared._LoadTagMap && shared._LoadTagMap->HasLeft(tag)) continue;
    HyxIQelObject* const object = find(tag);
    if (!object) HyxQelStreamQelImpl::CorruptedContainerThrow();
    found.push_back(HyxKeep(object));
  }
  return found;
}

}

HyxQelStreamOperator* HyxCreateQelStreamOperator(HyxGeoFactory* factory) {
  return new HyxQelStreamOperatorImpl(factory);
}

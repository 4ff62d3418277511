/*
 * Reads a recorded model into a factory, finds its objects again by index or identifier, and in
 * the other direction writes the factories behind a list of values into a set. Reload fills
 * _factory and _tags together, and Close empties them together; the look-ups rest on both and find
 * nothing before a Reload. CleanMemory and the destructor go through Close, after which Reload can
 * read the record again. ExtractFactories needs no loaded model: it groups the objects by factory
 * and serializes each group by itself.
 */
#include "HyxGeoFactory.h"
#include "HyxIQelObjectsLoad.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelDebug.h"
#include "HyxQelObject.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelTransaction.h"
#include "HyxRecordedBytes.h"
#include "HyxSameFactory.h"
#include "HyxechDataLoaders.h"
#include "HyxechGeoFactories.h"
#include "HyxechSetup.h"
#include <algorithm>
#include <atomic>

namespace {

// An identifier holds the number of the factory in its high half, and the tag of the object in its low half.
constexpr int tagBits = 32;

class HyxechDataLoaderNQel : public HyxechDataLoader {
public:
  HyxDeclareClassPool(HyxechDataLoaderNQel, 5, hyxqelPoolTEMP)
  using HyxechDataLoader::HyxechDataLoader;
  ~HyxechDataLoaderNQel() override {
    // An error that left a destructor would end the process, so whatever closing raises is stopped
    // here.
    HyxIgnoringErrors([this] { Close(); });
  }

  HRESULT Reload(int& count) override;
  void* GetLoadedInterface(const GUID&) override { return nullptr; }
  void* GetLoadedObject(const GUID&, int index) override;
  HRESULT QueryLoaded(const GUID&, void** out) override;
  HRESULT Redo() override;
  HRESULT DumpObjects(unsigned, HyxechAttribute* attribute, HyxechSet*) override { return attribute ? Redo() : E_FAIL; }
  HRESULT CleanMemory() override;
  HRESULT AddFactoryToNotClose(HyxGeoFactory*) override;
  HRESULT ExtractFactories(HyxechSet*, HyxechAttribute* values, const std::vector<HyxechMeta>& keys) override;
  HRESULT ObjectsToIdentifiers(int n, HyxIQelObject* const* objects, unsigned long long* identifiers) override;
  HRESULT IdentifiersToObjects(int n, const unsigned long long* identifiers, HyxIQelObject** objects) override;

private:
  void Close();

  HyxKept<HyxGeoFactory> _factory;   // null while nothing is loaded
  std::vector<unsigned> _tags;       // of the loaded objects, which a replayed run may remove
  bool _isKeptOpen = false;          // also when this loader ends
};

HRESULT HyxechDataLoaderNQel::Reload(int& count) {
  // A replay closes the models of its record. Its next load finds them here again.
  if (_factory && _factory->IsNull()) Close();
  // Set before the checks, so that the S_FALSE for a model that is already loaded still comes with
  // its number of objects. In the failing cases the tags are empty and the count is 0.
  count = static_cast<int>(_tags.size());
  if (!_data) return E_FAIL;
  if (_factory) return S_FALSE;
  const HyxQelTransaction lookUps(HyxQelTransaction::ManyLookUpsByTag);
  const std::unique_ptr<HyxQelStream> stream = HyxOpenRecordedBytes(*_data, _set);
  if (!stream) return E_FAIL;
  HyxGeoFactory* factory = nullptr;
  HyxListPtrHyxIQelObject objects;
  // A failed load may have made a factory already. It is closed here because _factory does not
  // hold it yet; the members stay empty, so a later Reload tries again.
  if (HyxIQelObjectsLoad(*stream).Load(factory, objects, HyxQelUnserializeAll) == E_FAIL) {
    HyxCloseQelContainer(factory);
    return E_FAIL;
  }
  _factory = HyxKeep(factory);
  // A null object keeps its place with the tag 0, so that positions in _tags match those in the
  // loaded list. A list with the tags 7, none and 9 gives {7, 0, 9}, and the index 3 still leads
  // to 9.
  for (const HyxIQelObject* object : objects) _tags.push_back(object ? object->GetPersistentTag() : 0);
  count = objects.Size();
  return S_OK;
}

void* HyxechDataLoaderNQel::GetLoadedObject(const GUID& id, int index) {
  if (!_data || !_factory) return nullptr;
  HyxIQelUnknown* object = nullptr;
  // With three tags the indices 1 to 3 read _tags[0] to _tags[2]; 4 and negative ones leave the
  // object null. The comparison is made by std::cmp_less_equal because the index is signed and the
  // size is not.
  if (index == 0) object = _factory.get();
  else if (index > 0 && std::cmp_less_equal(index, _tags.size()))
    object = _factory->FindObjectFromTag(_tags[index - 1], HyxQelObject::AnyType);
  // Here the result is a HyxIQelUnknown* turned into void*, also for the factory, so the caller
  // must cast it back to exactly that type.
  if (!object || id == GUID()) return object;
  void* found = nullptr;
  if (object->QueryInterface(id, &found) != S_OK) return nullptr;
  // Gives back the reference that QueryInterface added. The caller gets a borrowed pointer, must
  // not release it, and can use it only while the object lives in the loaded model.
  object->Release();
  return found;
}

HRESULT HyxechDataLoaderNQel::QueryLoaded(const GUID&, void** out) {
  if (!_data) return E_FAIL;
  // The output is written only while a model is loaded. The answer is S_FALSE in both cases, since
  // a model offers no interface here.
  if (_factory && out) *out = nullptr;
  return S_FALSE;
}

// A model has nothing to run. S_OK only says that it is loaded and S_FALSE that it is not;
// DumpObjects passes on the same answer.
HRESULT HyxechDataLoaderNQel::Redo() {
  if (!_data) return E_FAIL;
  return _factory ? S_OK : S_FALSE;
}

HRESULT HyxechDataLoaderNQel::CleanMemory() {
  if (!_data) return E_FAIL;
  if (!_factory) return S_FALSE;
  Close();
  return S_OK;
}

// The members are emptied before the factory is closed, so the loader already counts as unloaded
// if closing raises an error or leads back here. The local variable keeps the factory alive until
// the end. A factory that is null by now was closed elsewhere and is only let go.
void HyxechDataLoaderNQel::Close() {
  _tags.clear();
  const HyxKept<HyxGeoFactory> factory = std::move(_factory);
  // The wish to keep the factory open holds for one loaded model. The next Reload starts without
  // it.
  const bool isKeptOpen = std::exchange(_isKeptOpen, false);
  if (factory && !factory->IsNull() && !isKeptOpen) HyxCloseQelContainer(factory.get());
}

// S_OK tells the caller that the factory is the one loaded here. Close will then drop its
// reference and leave the factory open.
HRESULT HyxechDataLoaderNQel::AddFactoryToNotClose(HyxGeoFactory* factory) {
  if (!HyxIsSameFactory(factory, _factory.get())) return S_FALSE;
  _isKeptOpen = true;
  return S_OK;
}

// Keys of other kinds, and keys whose values cannot be fetched, add nothing and are not reported.
// An object that is not geometric becomes null in the query, and Add leaves it out.
void Group(const HyxechAttribute& values, const HyxechMeta& key, HyxechGeoFactories& factories) {
  if (key.GetKind() != HyxechMeta::ObjectKind && key.GetKind() != HyxechMeta::OtherObjectKind) return;
  std::vector<HyxBaseUnknown*> objects(key.GetCount());
  if (values.GetValue(key, objects.data()) != S_OK) return;
  for (HyxBaseUnknown* object : objects) {
    const HyxKept<HyxBaseUnknown> reference(object);
    const HyxKept<HyxIQelObject> geometric(HyxQuery<HyxIQelObject>(object));
    factories.Add(geometric.get());
  }
}

// Puts the objects into the set, with all that they depend on, as a model of their own.
void AddModel(HyxechSet& set, HyxechAttribute& values, HyxechGeoFactory& objects) {
  HyxUnicodeString name;
  const bool isFrozen = objects.FrozenName(name);
  // Frozen objects cannot change, so one record serves for all later uses: when the name is known,
  // its data is linked to these values and nothing is serialized. The first use finds no data and
  // goes on below, as do objects that may still change.
  if (HyxechData* const known = isFrozen ? set.GetDataLink(values.GetName(), name) : nullptr) {
    set.SetDataLink(values.GetName(), name, known, &values);
    return;
  }
  // Keeps the low 32 bits of the number, which is also what ObjectsToIdentifiers leaves of it
  // after the shift.
  const auto identifier = static_cast<unsigned>(objects.GetIdentifier());
  if (!isFrozen) {
    // Objects that may change need a new name each time, or a later state would take the place of
    // an earlier one. The counter is shared, and the atomic increment keeps two threads from
    // getting the same number. From a counter of 10 and the identifier 3 comes
    // "0000000B_GeoFactory_3.NQel".
    const unsigned number = ++std::atomic_ref(HyxechSetup::_AvoidSameNameCounter);
    name = HyxUnicodeString::Format("%08X_GeoFactory_%u.NQel", number, identifier);
  }
  // The stream is held here until it has been written. If serializing raises an error, it is freed
  // and the set gets no link to a half-written model.
  auto model = std::make_unique<HyxQelStream>(0, HyxQelStreamMemory);
  model->GetEngine().Serialize_Aside(*model, objects, HyxQelStreamVersionOfNQelSaved());
  auto* const data = new HyxechDataHyxMathStream(model.release(), "NQel", identifier, &set, &values);
  set.SetDataLink(values.GetName(), name, data, &values);
}

HRESULT HyxechDataLoaderNQel::ExtractFactories(HyxechSet* set, HyxechAttribute* values,
                                               const std::vector<HyxechMeta>& keys) {
  if (!set || !values) return E_FAIL;
  HyxechGeoFactories factories(static_cast<int>(keys.size()) + 32);
  for (const HyxechMeta& key : keys) Group(*values, key, factories);
  HRESULT status = S_OK;
  for (HyxechGeoFactory* entry = nullptr; (entry = factories.Next(entry));) {
    HyxError* error = HyxErrorRaisedBy([&] { AddModel(*set, *values, *entry); });
    if (error) status = E_FAIL;   // the other factories are recorded all the same
    HyxError::Flush(error);
  }
  return status;
}

HRESULT HyxechDataLoaderNQel::ObjectsToIdentifiers(int n, HyxIQelObject* const* objects,
                                                   unsigned long long* identifiers) {
  std::transform(objects, objects + n, identifiers, [](const HyxIQelObject* object) {
    if (!object) return 0ull;
    const HyxechGeoFactory owner(object->GetContainer(/*throwIfNone=*/0, HyxQelExplicit));
    // The factory 3 and the tag 7 give 0x300000007. An object without a container has the factory
    // number 0, which leaves the tag alone.
    return owner.GetIdentifier() << tagBits | object->GetPersistentTag();
  });
  return S_OK;
}

HRESULT HyxechDataLoaderNQel::IdentifiersToObjects(int n, const unsigned long long* identifiers,
                                                   HyxIQelObject** objects) {
  const unsigned recordedFactory = _data ? _data->GetFactoryIdentifier() : 0;
  // The number 0 means that the record names no factory. It has to be refused, because the
  // identifier 0 of a null object would otherwise match it.
  if (!_factory || recordedFactory == 0) return E_FAIL;
  std::transform(identifiers, identifiers + n, objects, [&](unsigned long long identifier) {
    // Compares with the number stored in the record, not with that of the factory loaded now. If
    // the record says 3, 0x300000007 looks for the tag 7, while 0x400000007 gives null. Such a
    // null entry does not change the S_OK.
    const bool isOurs = identifier >> tagBits == recordedFactory;
    return isOurs ? _factory->FindObjectFromTag(static_cast<unsigned>(identifier)) : nullptr;
  });
  return S_OK;
}

}

HyxechDataLoader* HyxechDataLoading_NQel(HyxechData* data, HyxechSet* set, HyxechAttribute* attribute) {
  return new HyxechDataLoaderNQel(data, set, attribute);
}

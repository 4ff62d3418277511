/*
 * Sorts objects by the factory that contains them, in a hash table whose entries are lists of
 * objects. Add finds or makes the entry of a factory, and Next walks through the entries. The
 * bridge uses the same grouping to close each factory behind a list of objects once, except those
 * to be kept. It can be reached only after the INIT function has stored it in the static pointer
 * of HyxQelTalvexBridge.
 */
#include "HyxechGeoFactories.h"
#include "HyxGeoFactory.h"
#include "HyxIQelObject.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelDebug.h"
#include "HyxQelDynamic.h"
#include "HyxQelName.h"
#include "HyxQelnull.h"
#include "HyxSameFactory.h"
#include <algorithm>
#include <memory>
#include <vector>

// The number is read once, so the hash of an entry stays the same even when its factory is closed
// while the table is in use.
HyxechGeoFactory::HyxechGeoFactory(HyxGeoFactory* factory)
    : _factory(factory), _identifier(factory ? HyxQelDebug::GetSessionIdNumber(factory) : 0) {}

bool HyxechGeoFactory::FrozenName(HyxUnicodeString& name) {
  constexpr int mostNames = 3;
  constexpr short format = HyxQelNameTag | HyxQelNameAbbreviate | HyxQelNameFactory;
  RemoveDuplicates();
  // Duplicates have to go before the count: A, A, B, C passes as three objects. With four
  // different ones the name is left untouched.
  if (Size() > mostNames) return false;
  name = "";
  // This also holds for an empty list, whose name would be just "NQel". Entries filled by Add have
  // at least one object.
  const bool isFrozen = std::ranges::all_of(
      *this, [](const HyxIQelObject* object) { return object && !object->IsNull() && !object->IsModifiable(); });
  if (!isFrozen) return false;
  for (const HyxIQelObject* object : *this) {
    HyxUnicodeString part;
    HyxQelName(object, part, format);
    name += part + ".";
  }
  name += "NQel";
  return true;
}

unsigned HyxechGeoFactories_HashKey(const HyxechGeoFactory* entry) { return HyxRequired(entry).HashValue(); }

// Compares the pointers as well as the numbers. Factories that all have the number 0 share a hash
// value and are told apart only by this.
int HyxechGeoFactories_Compare(const HyxechGeoFactory* a, const HyxechGeoFactory* b) {
  return HyxRequired(a) == HyxRequired(b);
}

HyxechGeoFactories::HyxechGeoFactories(int size)
    : HyxSysSimpleHashTable(
          [](void* entry) { return HyxechGeoFactories_HashKey(static_cast<HyxechGeoFactory*>(entry)); },
          [](void* a, void* b) {
            return HyxechGeoFactories_Compare(static_cast<HyxechGeoFactory*>(a), static_cast<HyxechGeoFactory*>(b));
          },
          size) {}

void HyxechGeoFactories::Insert(HyxechGeoFactory* entry) {
  if (!HyxSysSimpleHashTable::Insert(entry)) HyxQelnull();
}

HyxechGeoFactory* HyxechGeoFactories::Locate(const HyxechGeoFactory& entry) const {
  // The table takes pointers that are not const, but hashing and comparing only read the entry.
  return static_cast<HyxechGeoFactory*>(HyxSysSimpleHashTable::Locate(const_cast<HyxechGeoFactory*>(&entry)));
}

void HyxechGeoFactories::ApplyDelete() {
  // The entries are deleted when this vector ends, after RemoveAll. Next needs the current entry
  // alive, and the table must not hold entries that are gone.
  std::vector<std::unique_ptr<HyxechGeoFactory>> entries;
  for (HyxechGeoFactory* entry = nullptr; (entry = Next(entry));) entries.emplace_back(entry);
  RemoveAll();
}

void HyxechGeoFactories::Add(HyxIQelObject* object) {
  HyxGeoFactory* const factory = object ? object->GetContainer(/*throwIfNone=*/0, HyxQelExplicit) : nullptr;
  if (!factory) return;
  // Locate needs an entry to compare with, so one is made on trial. If the factory is known
  // already, the trial entry is deleted on return; otherwise the table takes it over.
  auto added = std::make_unique<HyxechGeoFactory>(factory);
  HyxechGeoFactory* entry = Locate(*added);
  if (!entry) {
    entry = added.get();
    Insert(added.release());
  }
  entry->Append(object);
}

namespace {

class TalvexBridge : public HyxQelTalvexBridge {
  int CloseFactories(HyxListPtrHyxIQelObject& objects, const HyxListPtrHyxIQelUnknown& keep) override {
    HyxechGeoFactories factories(objects.Size());
    for (HyxIQelObject* object : objects) factories.Add(object);
    // Closing a factory ends the objects in it, so the caller's list is emptied first and keeps no
    // dangling pointers.
    objects.RemoveAll();
    for (HyxechGeoFactory* entry = nullptr; (entry = factories.Next(entry));) {
      const auto isIt = [entry](const HyxIQelUnknown* kept) {
        // The cast is not checked: whatever is in the list to keep must be a factory.
        return HyxIsSameFactory(static_cast<const HyxGeoFactory*>(kept), entry->GetFactory());
      };
      if (std::ranges::none_of(keep, isIt)) HyxCloseQelContainer(entry->GetFactory());
    }
    return 0;
  }
};

}

extern "C" void INIT_HyxQelTalvexBridge();   // called by name
void INIT_HyxQelTalvexBridge() {
  // Made once, however often this is called, and never deleted, so the stored pointer stays valid
  // until the process ends.
  static TalvexBridge& bridge = *new TalvexBridge;
  HyxQelTalvexBridge::_pTalvexBridge = &bridge;
}

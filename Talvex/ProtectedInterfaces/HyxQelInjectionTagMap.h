#pragma once
#include "HyxKept.h"
#include "HyxQelHashTable.h"

class HyxIQelObject;
class HyxQelContainer;
class HyxQelObject;

// An injection adds the objects of a record to a factory that may use their tags for objects of its own. This map leads
// from the tags in the record to the interfaces of the objects that stand for them. While it lives,
// HyxGeoFactory::FindObjectFromTag answers these, and the factory's own objects only for all other tags.
class HyxQelInjectionTagMap : public HyxQelMapHyxULONGPTR {
public:
  // A factory has one map at a time: a second one is fatal, and so is null.
  explicit HyxQelInjectionTagMap(HyxQelContainer*, int size = 0);
  ~HyxQelInjectionTagMap() override;
  HyxQelInjectionTagMap(const HyxQelInjectionTagMap&) = delete;

  // The map is made without a reference, and ends with its last one. Release answers how many are left. It is fatal
  // when there is none to give back.
  void AddRef() { ++_RefCount; }
  int Release();

  // Replaces what the tag stood for. The map keeps the object's memory.
  void Set(unsigned tag, HyxQelObject*);
  // Answers null for a tag that isn't there, and for an object that has been removed.
  HyxIQelObject* Find(unsigned tag) const;
  // Tells whether the tag stood for an object that has been removed since.
  bool HasLeft(unsigned tag) const;

private:
  HyxIQelObject* FindEver(unsigned tag) const;   // also one that has been removed

  using HyxQelMapHyxULONGPTR::Insert;
  using HyxQelMapHyxULONGPTR::Remove;

  const HyxKept<HyxQelContainer> _Container;
  int _RefCount = 0;
};

struct HyxInjectionTagMapReleaser {
  void operator()(HyxQelInjectionTagMap* map) const { map->Release(); }
};
typedef std::unique_ptr<HyxQelInjectionTagMap, HyxInjectionTagMapReleaser> HyxKeptInjectionTagMap;
// Adds a reference to the map, which may be null, and holds it.
inline HyxKeptInjectionTagMap HyxKeep(HyxQelInjectionTagMap* map) {
  if (map) map->AddRef();
  return HyxKeptInjectionTagMap(map);
}

#pragma once
#include "HyxQelObjectHashTable.h"
#include "HyxQelStreamImpl.h"

class HyxQelAttributeDef;
class HyxQelStreamAttribute;

// The implementation that every HyxQelStream gets unless it is given one: the engine of saves and loads.
class HyxQelStreamQelImpl : public HyxQelStreamImpl {
  HyxDeclareClassPool(HyxQelStreamQelImpl, 15, hyxqelPoolTEMP)

  using HyxQelStreamImpl::HyxQelStreamImpl;
  HyxQelStreamQelImpl* CastToHyxQelStreamQelImpl() override { return this; }

  // The attributes to be written: one entry for each object that carries one. Nothing is counted.
  void StreamAttributesInit() { _attributes = {}; }
  // one that is not persistent is ignored; null is fatal
  void StreamAttributesToDo(HyxIQelUnknown* object, HyxQelAttribute*);
  int NumberOfAttributesToStream() override { return static_cast<int>(_attributes.size()); }

  // Objects for which topology has data to write. One that is null or removed is fatal. Each table is null until it has
  // an object.
  void ObjectWithLyingOnStream(HyxQelObject*);
  void ObjectWithSharpnessData(HyxQelObject*);
  HyxQelObjectHashTable* GetLyingOnObjects() const { return _lyingOn.get(); }
  HyxQelObjectHashTable* GetSharpnessObjects() const { return _sharpness.get(); }
  // the place for a table of topology's, which the engine deletes
  HyxQelHashTable** GetSharpnessLoadTable() { return &_sharpnessLoadTable; }

  // Whether what passes through may be tidied up, such as limits that end on a knot. At first it may.
  unsigned char IsCleanAuthorized() const { return _isCleanAuthorized; }
  void SetCleanAuthorization(unsigned char on) { _isCleanAuthorized = on; }

  static void Slow_FindObjectFromTag();   // warns the test harness that a lookup has walked all objects

protected:
  ~HyxQelStreamQelImpl() override;

private:
  struct QueuedAttribute {
    HyxQelStreamAttribute* attribute;
    const HyxQelAttributeDef* definition;
    HyxQelObject* object;
  };

  std::vector<QueuedAttribute> _attributes;
  std::unique_ptr<HyxQelObjectHashTable> _lyingOn, _sharpness;
  HyxQelHashTable* _sharpnessLoadTable = nullptr;
  unsigned char _isCleanAuthorized = 1;
};

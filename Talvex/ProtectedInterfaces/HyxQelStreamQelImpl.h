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

  // Empties the queue of attributes that are to be written. The queue has one entry for each object that carries an
  // attribute, and holds no references.
  void StreamAttributesInit() { _attributes = {}; }

  // Adds an attribute to the queue, unless it is not persistent. A null argument is fatal.
  void StreamAttributesToDo(HyxIQelUnknown* object, HyxQelAttribute*);
  int NumberOfAttributesToStream() override { return static_cast<int>(_attributes.size()); }

  // Two tables note the objects for which topology has data to write. An object that is null or removed is fatal. Each
  // table is null until it gets its first object.
  void ObjectWithLyingOnStream(HyxQelObject*);
  void ObjectWithSharpnessData(HyxQelObject*);
  HyxQelObjectHashTable* GetLyingOnObjects() const { return _lyingOn.get(); }
  HyxQelObjectHashTable* GetSharpnessObjects() const { return _sharpness.get(); }

  // Answers the place where topology may put a table while it loads. The stream deletes that table.
  HyxQelHashTable** GetSharpnessLoadTable() { return &_sharpnessLoadTable; }

  // Whether the data that is written or read may be tidied up, such as limits that end on a knot. In a new stream it
  // may.
  unsigned char IsCleanAuthorized() const { return _isCleanAuthorized; }
  void SetCleanAuthorization(unsigned char on) { _isCleanAuthorized = on; }

  // Warns the test harness that a lookup by tag has had to walk through all objects.
  static void Slow_FindObjectFromTag();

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

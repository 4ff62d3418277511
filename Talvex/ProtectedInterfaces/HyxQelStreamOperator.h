#pragma once
#include "HyxGeoFactory.h"
#include "HyxKept.h"

class HyxListPtrHyxIQelObject;
class HyxQelSafeHashTable;
class HyxQelStream;

// Writes chosen objects of a factory to a stream, with all that they depend on, and adds such objects to a factory that
// may hold others.
//
// Both operations may be given `known` objects, which both factories have under the same tags. These are not written,
// and what depends on them there will depend on them here. With `strict`, which needs them, the objects that are read
// keep their tags; a tag that the factory uses already raises HyxTalvexInternalError::CorruptedContainer. Both
// operations add the objects that they write or read to the known ones then. Without `strict`, each object that is read
// gets a tag of its own.
//
// They answer S_OK, and raise the errors of the stream. After an error the stream stores nothing, and the factory is as
// it was before. Inside a model, such as in the data of an attribute, both raise HyxMathStreamError::InvalidValue.
// Who hears of the end of a load may read a message that stands behind a model, but none behind another message.
class HyxQelStreamOperator {
public:
  explicit HyxQelStreamOperator(HyxGeoFactory* factory) : _factory(HyxKeep(factory)) {}
  HyxQelStreamOperator(const HyxQelStreamOperator&) = delete;
  virtual ~HyxQelStreamOperator() = default;

  // A null object, and one of another factory than the others, is fatal. While the factory is only partly loaded, a
  // save that would replace the file with the rest raises HyxTalvexInternalError::PartlyLoaded.
  virtual HRESULT Save(HyxQelStream&, HyxQelSafeHashTable* known, const HyxListPtrHyxIQelObject& objects,
                       unsigned char strict) = 0;
  // Appends the objects that were given to Save, in their order, but for those that a listener has removed. They are
  // shown.
  virtual HRESULT Load(HyxQelStream&, HyxQelSafeHashTable* known, HyxListPtrHyxIQelObject& objects,
                       unsigned char strict) = 0;

  // Holds a reference on the factory, which only Load needs.
  void SetFactory(HyxGeoFactory* factory) { _factory = HyxKeep(factory); }

protected:
  HyxKept<HyxGeoFactory> _factory;
};

// The caller deletes the answer. The factory may be null.
HyxQelStreamOperator* HyxCreateQelStreamOperator(HyxGeoFactory*);

#pragma once
#include "HyxListOfHyxIQelObjects.h"

class HyxGeoFactory;
class HyxQelStream;

// Reads what HyxIQelDeltaSave has written, and adds it to a factory. The objects keep their tags, and depend on what
// the factory has under the tags of the context. They arrive shown, even those that were hidden.
//
// The record can't bring back an object of the context that has been removed there, nor one that is still to come with
// the rest of a light load. An attribute that links to it gets a null link.
class HyxIQelDeltaLoad {
public:
  explicit HyxIQelDeltaLoad(HyxQelStream& stream) : _stream(&stream) {}
  HyxIQelDeltaLoad(const HyxIQelDeltaLoad&) = delete;
  HyxIQelDeltaLoad& operator=(const HyxIQelDeltaLoad&) = delete;

  // Sets the factory, which is needed.
  void SetContext(HyxGeoFactory* factory) { _factory = factory; }
  // Raises HyxTalvexInternalError::CorruptedContainer when the factory uses one of the tags for another object, or
  // lacks one that the objects are defined on; and HyxGeoObInError when its unit or its size is another, also if it is
  // empty. After any error the factory is as it was before.
  void Run();
  // Appends the objects that the last Run has read, in the order in which they were given to the save. To be called
  // before any of them is removed.
  void GetObjects(HyxListPtrHyxIQelObject& objects) const;

private:
  HyxQelStream* _stream;
  HyxGeoFactory* _factory = nullptr;
  HyxListPtrHyxIQelObject _objects;
};

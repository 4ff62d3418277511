#pragma once
#include "HyxGuid.h"
#include "HyxListOfHyxIQelObjects.h"

class HyxGeoFactory;
class HyxQelStream;

enum HyxQelObjectsUnserialize {
  HyxQelUnserializeAll = 0,     // everything, into a new factory
  HyxQelUnserializeLight = 1,   // only what the light objects need, into a new factory
  HyxQelUnserializeRest = 2     // the rest, into that factory; or everything into an empty one
};

// Reads what HyxIQelObjectsSave has written, at once or in two steps:
//
//   HyxGeoFactory* factory = nullptr;
//   HyxListPtrHyxIQelObject objects;
//   HyxIQelObjectsLoad load(stream);
//   load.Load(factory, objects, HyxQelUnserializeLight);
//   ...                                                   // work with the light objects
//   stream.Reset();                                       // back to the start of the record
//   load.Load(factory, objects, HyxQelUnserializeRest);
class HyxIQelObjectsLoad {
public:
  explicit HyxIQelObjectsLoad(HyxQelStream& stream) : _stream(&stream) {}

  // Gives the objects that were saved, in their order; one that is missing or has been removed gives null. A light load
  // gives none: walk the factory instead (HyxGeoFactory::Next). A load of the rest gives them even when the factory
  // lacks nothing, as after a light load of a record without light objects, which reads everything. It then doesn't
  // read the stream, and lists what the factory was loaded with.
  //
  // The factory must be null for a light load, and must be there for the rest; otherwise HyxFatalError is raised.
  //
  // Answers S_OK, and S_FALSE when the record doesn't tell its objects, or when these have got other tags since. After
  // an error it answers E_FAIL, and HyxQelExplicitErrorLoad::GetLoadError (HyxQelErrorLog.h) tells the reason. A
  // factory that was given is then as it was before. A new one is empty, and still the caller's to close.
  HRESULT Load(HyxGeoFactory*& factory, HyxListPtrHyxIQelObject& objects, HyxQelObjectsUnserialize);

private:
  HyxQelStream* _stream;
};

#pragma once
#include "HyxListOfHyxIQelObjects.h"

class HyxQelStream;

// Two factories have objects in common, as when one is a copy of the other. This request writes what the first one has
// more, and HyxIQelDeltaLoad adds it to the second.
//
//   HyxIQelDeltaSave save(stream);
//   save.SetObjectsToSave(newCurves);
//   save.SetContext(commonSurfaces);
//   save.Run();
//
// Both lists are needed, and must live until the end of Run. All objects to save belong to one factory, and none is
// null.
class HyxIQelDeltaSave {
public:
  explicit HyxIQelDeltaSave(HyxQelStream& stream) : _stream(&stream) {}

  void SetObjectsToSave(const HyxListPtrHyxIQelObject& objects) { _objects = &objects; }
  // Sets the objects that the second factory has, under the same tags. They are not written. Name the implicit ones as
  // well, which HyxGeoFactoryProtected::GetImplicitGeoFactory steps through: where the new objects stand on one that is
  // missing here, the record can't be loaded.
  void SetContext(const HyxListPtrHyxIQelObject& objects) { _context = &objects; }
  // Says whether the second factory also has what the bodies in the context depend on. It does unless this is 0.
  void SetFindLinkedObjects(unsigned char on) { _findsLinkedObjects = on; }

  // Writes the objects with all that they depend on, but for the context. An empty list writes nothing. It raises the
  // errors of HyxQelStreamOperator::Save.
  void Run();

private:
  HyxQelStream* _stream;
  const HyxListPtrHyxIQelObject *_objects = nullptr, *_context = nullptr;
  unsigned char _findsLinkedObjects = 1;
};

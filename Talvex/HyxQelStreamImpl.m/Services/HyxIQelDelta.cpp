/*
 * Saves objects for a receiver that already has their context, and loads them into a factory. Both
 * ways go through a HyxQelStreamOperator with the same strict setting. Saving first fills a table
 * with the context, and on request with what its bodies link to; loading starts from an empty
 * table and keeps its result for GetObjects().
 */
#include "../Saving/HyxQelSaveAttempt.h"
#include "HyxIQelDeltaLoad.h"
#include "HyxIQelDeltaSave.h"
#include "HyxQelObject.h"
#include "HyxQelSafeHashTable.h"
#include "HyxQelStreamOperator.h"
#include "HyxQelnull.h"

namespace {

constexpr unsigned char strict = 1;   // the objects keep their tags

}

void HyxIQelDeltaSave::Run() {
  const HyxListPtrHyxIQelObject& objects = HyxRequired(_objects);
  const HyxListPtrHyxIQelObject& context = HyxRequired(_context);
  if (objects.Size() == 0) return;

  const HyxQelSaveAttempt attempt(HyxRequired(_stream).GetEngine());
  HyxQelSafeHashTable known;
  HyxListPtrHyxIQelObject links;
  for (HyxIQelObject* object : context) {
    known.Insert(object);
    if (!object || !_findsLinkedObjects || !object->IsATypeOf(HyxBodyType)) continue;
    HyxRequired(HyxQelObject::GetImpl(object)).GetLinks(links, HyxQelAllLinks);
    for (HyxIQelObject* link : links) known.Insert(link);
  }
  const std::unique_ptr<HyxQelStreamOperator> saver(HyxCreateQelStreamOperator(nullptr));
  saver->Save(*_stream, &known, objects, strict);
}

// The factory finds what it has by tag, so nothing has to be known beforehand.
void HyxIQelDeltaLoad::Run() {
  // Emptied first, so a load that fails doesn't leave the objects of an earlier one.
  _objects.RemoveAll();
  HyxQelSafeHashTable known;
  const std::unique_ptr<HyxQelStreamOperator> loader(HyxCreateQelStreamOperator(&HyxRequired(_factory)));
  loader->Load(*_stream, &known, _objects, strict);
}

void HyxIQelDeltaLoad::GetObjects(HyxListPtrHyxIQelObject& objects) const {
  // Appends; what the caller's list already holds stays.
  for (HyxIQelObject* object : _objects) objects.Append(object);
}

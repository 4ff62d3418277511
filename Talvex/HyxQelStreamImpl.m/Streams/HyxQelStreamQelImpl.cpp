/*
 * Notes which objects have extra data for the stream: attributes in a list, and lying-on and
 * sharpness data in tables that hold each object once. Enter makes a table when it is first needed
 * and answers dynamic data only for a new entry, so the flag of an object is set once for each
 * kind.
 */
#include "HyxQelStreamQelImpl.h"
#include "HyxQelDynObject.h"
#include "HyxQelObject.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamAttribute.h"

namespace {

// Adds the object to the table, and answers its dynamic data. Answers null if it was in the table already.
HyxQelDynObject* Enter(std::unique_ptr<HyxQelObjectHashTable>& table, HyxQelObject* object) {
  // Refused before the table is made or changed.
  if (!object || object->IsRemoved()) HyxQelnull();
  if (!table) table = std::make_unique<HyxQelObjectHashTable>(16);
  if (table->Insert(object) <= 0) return nullptr;
  return object->RetrieveDynObject() ? object->RetrieveDynObject() : object->CreateDynObject();
}

}

// This table is held by a plain pointer, so it has to be deleted by hand.
HyxQelStreamQelImpl::~HyxQelStreamQelImpl() { delete _sharpnessLoadTable; }

void HyxQelStreamQelImpl::StreamAttributesToDo(HyxIQelUnknown* object, HyxQelAttribute* attribute) {
  if (!object || !attribute) HyxQelnull();
  if (!attribute->IsPersistent()) return;
  HyxQelStreamAttribute* saved;
  CastTo(attribute, saved);
  const HyxQelAttributeDef* const definition = saved ? saved->GetAttributeDef() : nullptr;
  // An attribute that isn't a HyxQelStreamAttribute, or whose definition has no identifier, is
  // passed over without an error. The stream is marked as containing attributes only when one was
  // recorded.
  if (!definition || !definition->GetAttrId()) return;
  _attributes.push_back({saved, definition, object->IsQelKb()});
  DefineIfContainingAttributes(1);
}

void HyxQelStreamQelImpl::ObjectWithLyingOnStream(HyxQelObject* object) {
  if (HyxQelDynObject* const data = Enter(_lyingOn, object)) data->_HasLyingOnInStream = true;
}

void HyxQelStreamQelImpl::ObjectWithSharpnessData(HyxQelObject* object) {
  if (HyxQelDynObject* const data = Enter(_sharpness, object)) data->_HasSharpnessInStream = true;
}

void HyxQelStreamQelImpl::Slow_FindObjectFromTag() {
  // Only writes a warning; no search takes place here.
  HyxQelOutput::GetYbo()
      << "<?? PCS Warning from IR Qab and HyxQelStreamQelImpl::Slow_FindObjectFromTag()."
      << " \n<?? PCS Warning : Solution, have a look on Mathematics/PublicInterfaces/HyxGeometricModelTransaction ."
      << std::endl;
}

/*
 * Implements a geometry that stands for another one and forwards its box and transformations to
 * it. The other geometry is kept while it is set, and a chain that leads back to this object is
 * refused. The embedded adapter serves as the interface and reports a change of geometry.
 */
#include "HyxUserGeometryQel.h"
#include "HyxAdapter.h"
#include "HyxFillDictionary.h"
#include "HyxGeometrySubdType.h"
#include "HyxQelStream.h"
#include "HyxQelStreamImpl.h"
#include "HyxTalvexError.h"

namespace {

class Adapter final : public HyxUserGeometryAdapter<HyxUserGeometry, HyxUserGeometryQel> {
public:
  using HyxUserGeometryAdapter::HyxUserGeometryAdapter;

  void DeleteAllAttribute() override { HyxQelnull(); }
  void SetGeometry(HyxGeometry* geometry) override {
    GetObject()->SetGeometry(geometry);
    // Told after the change, so that a listener finds the new geometry.
    GetObject()->IsModified();
  }
};

// Answers null for a geometry that stands for no other. It asks by class, since a client's geometry may refuse
// IsATypeOf.
const HyxGeometry* GeometryBehind(const HyxGeometry& geometry) {
  if (geometry.IsAKindOf(HyxUserGeometry::ClassId()))
    return static_cast<const HyxUserGeometry&>(geometry).GetGeometry();
  if (geometry.IsAKindOf(HyxOrientable::ClassId()) && !geometry.IsNull())
    return static_cast<const HyxOrientable&>(geometry).GetGeometry();
  return nullptr;
}

}

void HyxUserGeometryQel::RegisterInterface() {
  HyxFillDictionary(MetaObject(), HyxUserGeometry::MetaObject(), CreateTIEHyxUserGeometryHyxUserGeometryQel);
}

HyxUserGeometryQel::HyxUserGeometryQel(HyxQelContainer* container) {
  _Container = container;
  EmbedInterface<Adapter>(this);
}

void HyxUserGeometryQel::SetGeometry(HyxGeometry* geometry) {
  // The chain is walked before anything is stored: if B stands for this object, setting B is
  // refused and the former geometry stays. Null skips the loop and clears the link.
  for (const HyxGeometry* behind = geometry; behind; behind = GeometryBehind(*behind))
    if (behind->GetImpl() == this)
      HyxTalvexInputError::Raise({HyxTalvexInputError::ObjectCannotBeReferredTo, "GeoObInDefinedOnItself"});
  _geometry = HyxKeep(geometry);
}

void HyxUserGeometryQel::GetBoundingBox(HyxMathBox& box) const {
  if (_geometry) _geometry->GetBoundingBox(box);
  else box.SetEmpty();
}

void HyxUserGeometryQel::ApplyTransformation(const HyxMathTransformation& transformation) {
  // The geometry behind is itself transformed, so others that use it see the move.
  if (_geometry) _geometry->ApplyTransformation(transformation);
  IsModified();
}

int HyxUserGeometryQel::IsATypeOf(unsigned type) const { return HyxGeometrySubdType(HyxUserGeometryType, type); }

void HyxUserGeometryQel::Clear() {
  _geometry.reset();
  HyxGeometryQel::Clear();
}

void HyxUserGeometryQel::Stream(HyxQelStream& stream) { stream.GetQelImpl().WriteLinkedObjectsCount(this, 0); }

// The cast is unchecked: the object must be a HyxUserGeometryQel. No adapter is made here, as the
// constructor has embedded one.
HyxBaseUnknown* CreateTIEHyxUserGeometryHyxUserGeometryQel(HyxBaseUnknown* object) {
  return static_cast<HyxUserGeometryQel*>(object)->GetInterface();
}

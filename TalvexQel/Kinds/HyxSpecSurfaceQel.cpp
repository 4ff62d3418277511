#include "HyxSpecSurfaceQel.h"
#include "HyxAdapter.h"
#include "HyxError.h"
#include "HyxInputChecks.h"
#include "HyxMovement.h"
#include "HyxQelContainer.h"
#include "HyxQelValidObject.h"
#include "HyxSpecSurface.h"
#include "HyxSurLimits.h"

namespace {

using Adapter = HyxSurfaceAdapter<HyxSpecSurface, HyxSpecSurfaceQel>;

std::vector<const HyxGeometry*> LinkedObjectsOf(HyxSpecSurfaceDef& definition) {
  std::vector<const HyxGeometry*> objects;
  for (definition.BeginningLinkObjects(); definition.NextLinkObjects();) objects.push_back(definition.GetLinkObjects());
  return objects;
}

}

bool HyxSpecSurfaceQel::Prepare(HyxQelContainer& container, HyxSpecSurfaceDef* given) {
  HyxSpecSurfaceDef& definition = HyxCheckPointer("Definition", given);
  if (definition.GetSurface()) return true;
  for (const HyxGeometry* object : LinkedObjectsOf(definition)) {
    HyxQelValidObject(const_cast<HyxGeometry*>(object));
    container.GetImplQel(object);   // raises for one of another factory
  }
  definition.CreateSurface();
  return definition.GetSurface() != nullptr;
}

HyxSpecSurfaceQel::HyxSpecSurfaceQel(HyxQelContainer* container) : HyxDefinedQel(container) {
  EmbedInterface<Adapter>(this);
}

HyxSpecSurfaceQel::HyxSpecSurfaceQel(HyxQelContainer* container, HyxSpecSurfaceDef* definition)
    : HyxDefinedQel(container, definition) {
  std::vector<const HyxGeometry*> supports = LinkedObjectsOf(*definition);
  supports.push_back(definition->GetSurface());
  for (const HyxGeometry* support : supports) CheckSupport("Support", support);
  EmbedInterface<Adapter>(this);
  PrepareLinks(supports.size());
  SetLinks(supports);
}

unsigned char HyxSpecSurfaceQel::IsConfused(const HyxMathTransformation& move, const HyxSurface* other,
                                            HyxMathTransformation2D* map) const {
  const bool isSpecToo = other && other->IsATypeOf(HyxSpecSurfaceType);
  return Surface().IsConfused(move, isSpecToo ? other->GetGeometricRep() : other, map);
}

void HyxSpecSurfaceQel::SetLimits(const HyxSurLimits& limits) {
  CheckModifiable("SetLimits");
  Surface().SetLimits(limits);
}

void HyxSpecSurfaceQel::SetOrientation(short orientation) {
  CheckModifiable("SetOrientation");
  Surface().SetOrientation(orientation);
}

void HyxSpecSurfaceQel::LockEquation(void* holder) {
  Surface().Lock();
  HyxDefinedQel::LockEquation(holder);
}

void HyxSpecSurfaceQel::UnLockEquation(void* holder) {
  HyxDefinedQel::UnLockEquation(holder);
  if (GetDefinition()) Surface().Unlock();
}

void HyxSpecSurfaceQel::Clear() {
  int locks = 0;
  if (GetDefinition()) IsLocked(&locks);
  HyxIgnoringErrors([&] {
    for (int i = 0; i < locks; ++i) Surface().Unlock();
  });
  HyxDefinedQel::Clear();
}

// The linked objects are only held: the surface doesn't follow their changes.
bool HyxSpecSurfaceQel::PrepareLinks(size_t count) {
  if (count == 0) return false;
  _links.assign(count, {HyxGeometryType, HyxReferenceOnly});
  _links.back() = {HyxSurfaceType, HyxSubscribe};
  return true;
}

// While a move in place is prepared, the copy has no supports of its own. The definition then keeps those of its
// source.
void HyxSpecSurfaceQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxDefinedQel::TakeValuesOf(source);
  if (!HasSupports()) return;
  std::vector<HyxGeometry*> linkedObjects;
  for (const Link& link : std::span(_links).first(_links.size() - 1)) linkedObjects.push_back(link.support);
  Defined().SetLinkObjects(linkedObjects.data(), static_cast<int>(linkedObjects.size()));
  Defined().SetSurface(&Surface());
}

// The computed surface has moved already, or will: the definition only notes how.
void HyxSpecSurfaceQel::MoveValues(HyxMovement& movement) {
  if (movement.IsAffine()) Defined().ApplyTransformation(movement.GetAffine());
  movement.SetOwnMap(movement.GetSupport(movement.GetSupportCount() - 1).onSurface);
}

void HyxSpecSurfaceQel::StoreValues(HyxStoredValues&) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "Stream", IsA());
}

void HyxSpecSurfaceQel::DumpValues(HyxQelOutput& output) const {
  Defined().Dump(output);
  double limits[4];
  Surface().GetLimits().GetExtremities(limits[0], limits[2], limits[1], limits[3]);
  HyxDumpValues(output, "Limits", limits);
  HyxDumpValue(output, "Orientation", GetOrientation());
}

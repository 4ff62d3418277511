/*
 * Holds a surface that a definition has computed, together with the objects it came from. Prepare
 * checks the definition and has it compute its surface, then the constructor turns the linked
 * objects and that surface into links, the surface last. Later calls reach the surface through
 * this last link, so limits, orientation and locks are set on the shared surface itself. The
 * definition refers to the same objects by its own pointers, so copying and reading have to set
 * these to what the links hold.
 */
#include "HyxSpecSurfaceQel.h"
#include "HyxAdapter.h"
#include "HyxError.h"
#include "HyxInputChecks.h"
#include "HyxMemoryReserve.h"
#include "HyxMovement.h"
#include "HyxQelContainer.h"
#include "HyxQelValidObject.h"
#include "HyxSpecBissectorSurfaceDef.h"
#include "HyxSpecSurface.h"
#include "HyxStoredValues.h"
#include "HyxSurLimits.h"
#include "HyxSurfaceQel.h"

namespace {

using Adapter = HyxSpecSurfaceAdapter<HyxSpecSurface, HyxSpecSurfaceQel>;

// The definition itself keeps the place in this walk, which is why it isn't const here. Two walks
// over one definition must not be nested.
std::vector<const HyxGeometry*> LinkedObjectsOf(HyxSpecSurfaceDef& definition) {
  std::vector<const HyxGeometry*> objects;
  for (definition.BeginningLinkObjects(); definition.NextLinkObjects();) objects.push_back(definition.GetLinkObjects());
  return objects;
}

// Makes an empty definition of the type that a record names, on these linked objects. Answers null if no definition has
// that type, or if it can't be derived from such objects.
std::unique_ptr<HyxSpecSurfaceDef> CreateDefinition(short type, const std::vector<HyxGeometry*>& linkedObjects) {
  if (type != HyxSpecSurfaceDef::Bissector || !HyxSpecBissectorSurfaceDef::CanLink(linkedObjects)) return nullptr;
  auto definition = std::make_unique<HyxSpecBissectorSurfaceDef>();
  definition->SetLinkObjects(linkedObjects.data(), static_cast<int>(linkedObjects.size()));
  return definition;
}

}

// A definition that already has a surface passes without further checks. Otherwise its values and
// linked objects are checked first, so that a bad one raises before anything is computed.
bool HyxSpecSurfaceQel::Prepare(HyxQelContainer& container, HyxSpecSurfaceDef* given) {
  HyxSpecSurfaceDef& definition = HyxCheckPointer("Definition", given);
  if (definition.GetSurface()) return true;
  CheckValues(definition);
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
  // The order is that of the links: two linked objects and the surface make three supports, with
  // the surface at index 2. PrepareLinks has to make room for them before SetLinks fills it.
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
  // The other surface is replaced by its computed one if it is of this kind too, so that like is
  // compared with like.
  return Surface().IsConfused(move, isSpecToo ? other->GetGeometricRep() : other, map);
}

// A dump also asks these two of a surface that is removed.
unsigned char HyxSpecSurfaceQel::IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxTypeEnum type) const {
  return HasSupports() && Surface().IsAdvancedBoundingBoxTypeAvailable(type);
}

unsigned char HyxSpecSurfaceQel::IsAdvancedBoundingBoxCache(HyxMathAdvancedBoxTypeEnum type,
                                                            HyxMathAdvancedBox_IsCacheRequest request) const {
  const HyxQelObject* const surface = HasSupports() ? Surface().IsQelKb() : nullptr;
  return surface && surface->IsAdvancedBoundingBoxCache(type, request);
}

void HyxSpecSurfaceQel::SetLimits(const HyxSurLimits& limits) {
  // This check precedes the change, so a refusal leaves the shared surface as it was.
  CheckModifiable("SetLimits");
  Surface().SetLimits(limits);
}

void HyxSpecSurfaceQel::SetOrientation(short orientation) {
  CheckModifiable("SetOrientation");
  Surface().SetOrientation(orientation);
}

void HyxSpecSurfaceQel::LockEquation(void* holder) {
  // The surface comes first: if its lock raises, none is counted here that the surface doesn't
  // have.
  Surface().Lock();
  HyxDefinedQel::LockEquation(holder);
}

void HyxSpecSurfaceQel::UnLockEquation(void* holder) {
  HyxDefinedQel::UnLockEquation(holder);
  if (GetDefinition()) Surface().Unlock();
}

void HyxSpecSurfaceQel::Clear() {
  // The locks are counted before the base clears, while the surface can still be reached. With
  // three locks counted here, the surface gets three calls of Unlock. An error in giving them back
  // doesn't stop the removal.
  int locks = 0;
  if (GetDefinition()) IsLocked(&locks);
  HyxIgnoringErrors([&] {
    for (int i = 0; i < locks; ++i) Surface().Unlock();
  });
  HyxDefinedQel::Clear();
}

// The linked objects are only held: the surface doesn't follow their changes.
bool HyxSpecSurfaceQel::PrepareLinks(size_t count) {
  // The count includes the surface, so 0 can't be right. This also keeps the list from being
  // empty, on which Surface and GetLinkedObjects rely.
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
  Redefine([this](HyxSpecSurfaceDef& definition) {
    // The copied definition still points to the objects of the source, so it is set to the
    // supports of this object.
    HyxMemoryReserve::Finish([&] {
      const std::vector<HyxGeometry*> linkedObjects = GetLinkedObjects();
      definition.SetLinkObjects(linkedObjects.data(), static_cast<int>(linkedObjects.size()));
    });
    definition.SetSurface(&Surface());
  });
}

std::vector<HyxGeometry*> HyxSpecSurfaceQel::GetLinkedObjects() const {
  std::vector<HyxGeometry*> objects;
  for (const Link& link : std::span(_links).first(_links.size() - 1)) objects.push_back(link.support);
  return objects;
}

bool HyxSpecSurfaceQel::HasKnownDefinition() const {
  return GetDefinition() && IsDefinedBy<HyxSpecBissectorSurfaceDef>();
}

// A computed surface can follow any affine map. But what its definition then computes anew must still fit it.
bool HyxSpecSurfaceQel::CanFollow(const HyxMovement& movement) const {
  // A stretch along one axis alone is thus refused for a known definition, but accepted for
  // another one.
  return movement.IsSimilitude() || !HasKnownDefinition();
}

HyxGeometry* HyxSpecSurfaceQel::CreateImageOver(HyxTransfoManager& manager) {
  return HyxSurfaceQel::CreateSurfaceOver(*static_cast<HyxSurface*>(GetEmbeddedInterface()), manager);
}

// The computed surface has moved already, or will: the definition only notes how.
void HyxSpecSurfaceQel::MoveValues(HyxMovement& movement) {
  const size_t surface = movement.GetSupportCount() - 1;
  if (movement.IsAffine()) {
    std::vector<std::pair<int, HyxMathTransformation1D>> otherParameters;
    for (size_t i = 0; i < surface; ++i)
      if (const auto map = movement.GetOtherParameters(i)) otherParameters.emplace_back(static_cast<int>(i), *map);
    // The move and the parameter maps are captured by value, so the function doesn't depend on the
    // movement or on this local list.
    MoveBy([move = movement.GetAffine(), otherParameters](HyxSpecSurfaceDef& definition) {
      definition.ApplyTransformation(move);
      for (const auto& [link, map] : otherParameters) definition.MapParameters(link, map);
    });
  }
  // The parameters of this object are those of the computed surface, so its map is passed on, also
  // when the movement isn't affine.
  movement.SetOwnMap(movement.GetSupport(surface).onSurface);
}

// The definition writes its type itself.
void HyxSpecSurfaceQel::StoreValues(HyxStoredValues& values) {
  if (!values.AreRead()) return Defined().Stream(values.GetStream());
  short type = 0;
  values.Integer(type);
  // Reading needs the links in place, since the new definition gets its objects and surface from
  // them before it reads its own values. It is adopted after the check, so a bad record doesn't
  // replace the definition.
  std::unique_ptr<HyxSpecSurfaceDef> definition = CreateDefinition(type, GetLinkedObjects());
  values.Require(definition != nullptr);
  definition->SetSurface(&Surface());
  definition->UnStream(values.GetStream());
  CheckValues(*definition);
  Adopt(std::move(definition));
}

void HyxSpecSurfaceQel::DumpValues(HyxQelOutput& output) const {
  Defined().Dump(output);
  double limits[4];
  // The second and third results go into each other's slots, so the dump lists the results in the
  // order 1, 3, 2, 4.
  Surface().GetLimits().GetExtremities(limits[0], limits[2], limits[1], limits[3]);
  HyxDumpValues(output, "Limits", limits);
  HyxDumpValue(output, "Orientation", GetOrientation());
}

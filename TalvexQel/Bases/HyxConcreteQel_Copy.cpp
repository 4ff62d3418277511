// Copies and moves. An image is made in the steps of an object that is read: it gets its supports, then its values.
#include "HyxCloneManager.h"
#include "HyxConcreteQel.h"
#include "HyxGuards.h"
#include "HyxMovement.h"
#include "HyxQelContainer.h"
#include "HyxQelnull.h"
#include "HyxTalvexError.h"
#include "HyxTransfoManager.h"

// An image that is not in its factory yet. Unless it is filed there, it goes again.
class HyxConcreteQel::Draft {
public:
  Draft(const HyxConcreteQel& source, HyxQelContainer* container)
      : _object(static_cast<HyxConcreteQel*>(source.NewSameType(container))) {}
  Draft(Draft&&) = default;
  ~Draft() {
    if (_object) HyxIgnoringErrors([&] { _object->Clear(); });
  }

  HyxConcreteQel& operator*() const { return *_object; }
  HyxConcreteQel* operator->() const { return _object.get(); }

  HyxGeometry* File() {
    HyxConcreteQel* const object = _object.release();
    object->HyxQelObject::File(HyxQelImplicit);
    return static_cast<HyxGeometry*>(object->GetEmbeddedInterface());
  }

private:
  HyxKept<HyxConcreteQel> _object;
};

// What Move3D leaves with the manager. The listeners are told by that.
class HyxConcreteQel::MoveInPlace final : public HyxTransfoManager::ReadyMove {
public:
  MoveInPlace(HyxConcreteQel& object, Draft moved, std::vector<HyxGeometry*> supports)
      : _object(HyxKeep(&object)), _moved(std::move(moved)), _supports(std::move(supports)) {}

  HyxQelObject& GetObject() const override { return *_object; }
  void Apply() override {
    for (size_t i = 0; i < _supports.size(); ++i) _object->SetLink(_object->Links()[i], _supports[i]);
    _object->TakeSupports();
    _object->TakeValuesOf(*_moved);
    _object->EndDefinition();
    _object->CountChange();
    _object->Follow(Change::Redefined);
  }

private:
  HyxKept<HyxConcreteQel> _object;
  Draft _moved;
  std::vector<HyxGeometry*> _supports;
};

// imageOf(support) answers the image of a geometry that this one is defined on.
template <class ImageOf>
HyxConcreteQel::Draft HyxConcreteQel::DraftImage(const HyxQelOperator& manager, ImageOf imageOf) const {
  HyxQelContainer* const container = HyxQelContainer::GetContainer(manager.GetFactory(), HyxQelImplicit);
  if (!container) HyxQelnull();
  const std::span<const Link> links = ReadLinks();
  Draft image(*this, container);
  if (!image->PrepareLinks(links.size())) HyxQelnull();
  for (size_t i = 0; i < links.size(); ++i)
    image->SetLink(image->Links()[i], static_cast<HyxGeometry*>(imageOf(links[i].support)));
  image->TakeSupports();
  image->TakeValuesOf(*this);
  return image;
}

HyxIQelObject* HyxConcreteQel::Clone(HyxCloneManager& manager) const {
  Draft copy = DraftImage(manager, [&](HyxGeometry* support) { return manager.ComputeImage(support); });
  if (copy->GetInfinite() != GetInfinite()) copy->FitImage(GetMaximalEnds());
  copy->EndDefinition();
  return copy.File();
}

HyxGeometry* HyxConcreteQel::CloneAndMove3D(HyxTransfoManager& manager) {
  HyxMovement movement(manager);
  if (!CanFollow(movement)) return CreateImageOver(manager);
  Draft image = DraftImage(manager, [&](HyxGeometry* support) { return movement.Follow(support); });
  MoveDraft(*image, movement);
  image->EndDefinition();
  return image.File();
}

bool HyxConcreteQel::StaysUnderImage(HyxTransfoManager& manager) const { return !CanFollow(HyxMovement(manager)); }

void HyxConcreteQel::Move3D(HyxTransfoManager& manager) {
  CheckModifiable("Move3D");
  HyxMovement movement(manager);
  if (!CanFollow(movement)) HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "Move3D", IsA());
  std::vector<HyxGeometry*> supports;
  for (const Link& link : Links()) supports.push_back(movement.Follow(link.support));
  Draft moved(*this, _Container);
  moved->TakeValuesOf(*this);
  MoveDraft(*moved, movement);
  manager.MoveWhenDone(std::make_unique<MoveInPlace>(*this, std::move(moved), std::move(supports)));
}

// An image has other maximal limits where the model ends it and either has another size.
void HyxConcreteQel::MoveDraft(HyxConcreteQel& image, HyxMovement& movement) {
  const bool isOtherSize = movement.GetRatio() != 1 || !movement.IsSimilitude() || image.GetInfinite() != GetInfinite();
  const unsigned maximalEnds = isOtherSize ? GetMaximalEnds() : 0;
  image.MoveValues(movement);
  if (isOtherSize) image.FitImage(maximalEnds);
  movement.TellManager(static_cast<HyxGeometry*>(GetEmbeddedInterface()));
}

void HyxConcreteQel::FitImage(unsigned maximalEnds) {
  if (ReachesThroughModel()) FitToModel();
  MoveToMaximalEnds(maximalEnds);
}

void HyxConcreteQel::TakeValuesOf(const HyxConcreteQel&) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "Clone", IsA());
}
void HyxConcreteQel::MoveValues(HyxMovement&) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "CloneAndMove3D", IsA());
}
HyxGeometry* HyxConcreteQel::CreateImageOver(HyxTransfoManager&) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "CloneAndMove3D", IsA());
}

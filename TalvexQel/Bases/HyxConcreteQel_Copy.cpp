// Copies and moves, and definitions that may be refused. An image is made in the steps of an object that is read: it
// gets its supports, then its values.
#include "HyxCloneManager.h"
#include "HyxCompareContext.h"
#include "HyxConcreteQel.h"
#include "HyxExtCloneManager.h"
#include "HyxGuards.h"
#include "HyxMemoryReserve.h"
#include "HyxMovement.h"
#include "HyxPoint.h"
#include "HyxQelContainer.h"
#include "HyxQelnull.h"
#include "HyxSurface.h"
#include "HyxTalvexError.h"
#include "HyxTransfoManager.h"
#include <ranges>
#include <set>

// An image that is not in its factory yet. Unless it is filed there, it goes again.
class HyxConcreteQel::Draft {
public:
  // The cast relies on NewSameType making an object of the source's own class.
  Draft(const HyxConcreteQel& source, HyxQelContainer* container)
      : _object(static_cast<HyxConcreteQel*>(source.NewSameType(container))) {}
  // A draft that has the values of the source, but no supports.
  explicit Draft(const HyxConcreteQel& source) : Draft(source, source._Container) { _object->TakeValuesOf(source); }
  // Moving hands the object over, so that a vector or a MoveInPlace can hold drafts.
  Draft(Draft&&) = default;
  // After File there is no object left to clear. A draft may also end while another error is on
  // its way, so errors of Clear stay in here.
  ~Draft() {
    if (_object) HyxIgnoringErrors([&] { _object->Clear(); });
  }

  HyxConcreteQel& operator*() const { return *_object; }
  HyxConcreteQel* operator->() const { return _object.get(); }

  HyxGeometry* File() {
    // Ownership is given up before filing, since the destructor would otherwise clear an object
    // that is in its factory.
    HyxConcreteQel* const object = _object.release();
    object->HyxQelObject::File(HyxQelImplicit);
    return static_cast<HyxGeometry*>(object->GetEmbeddedInterface());
  }

private:
  HyxKept<HyxConcreteQel> _object;
};

// What Move3D leaves with the manager: a draft of the moved object. The listeners are told by that. The supports will
// have moved when it is applied.
class HyxConcreteQel::MoveInPlace final : public HyxTransfoManager::ReadyMove {
public:
  // The object is kept until the manager applies the move. The supports stand in the order of the
  // object's links, because Apply sets link i to support i.
  MoveInPlace(HyxConcreteQel& object, unsigned endsOfModel, Draft moved, std::vector<HyxGeometry*> supports,
              bool mayStandOnOthers)
      : _object(HyxKeep(&object)), _endsOfModel(endsOfModel), _moved(std::move(moved)), _supports(std::move(supports)),
        _mayStandOnOthers(mayStandOnOthers) {}

  HyxQelObject& GetObject() const override { return *_object; }
  // Who hears that a former support goes may raise, and so may a client's data. The object is moved all the same.
  void Apply() override {
    HyxConcreteQel& object = *_object;
    const Draft moved = std::move(_moved);   // ends here, while its memory is at hand
    const auto takeSupport = [&](size_t i) {
      HyxMemoryReserve::Finish([&] { object.SetLink(object.Links()[i], _supports[i]); });
    };
    const auto takeValues = [&] {
      // The supports are taken before the values, as in DraftImage.
      object.TakeSupports();
      object.TakeValuesOf(*moved);
      object.TakeDataOf(*moved);
    };
    const auto follow = [&] {
      // The supports have moved by now, so the limits are fitted to their new state. The
      // definition is ended and the change counted before Follow passes the redefinition on.
      HyxMemoryReserve::Finish([&] { object.FitToSupports(_endsOfModel); });
      object.EndDefinition();
      object.CountChange();
      HyxMemoryReserve::Finish([&] { object.Follow(Change::Redefined); });
      if (_mayStandOnOthers) object.LeaveStraySupports();
    };
    // An error at one support doesn't keep the next from being set, and an error in one stage
    // doesn't keep the later stages from running.
    HyxDoThenAlways([&] { HyxForEachDespiteErrors(std::views::iota(size_t(0), _supports.size()), takeSupport); },
                    [&] { HyxDoThenAlways(takeValues, follow); });
  }

private:
  const HyxKept<HyxConcreteQel> _object;
  const unsigned _endsOfModel;
  Draft _moved;
  const std::vector<HyxGeometry*> _supports;
  const bool _mayStandOnOthers;
};

// imageOf(link) answers the image of the geometry behind that link, from 0.
template <class ImageOf>
HyxConcreteQel::Draft HyxConcreteQel::DraftImage(HyxCloneManager& manager, ImageOf imageOf) const {
  HyxQelContainer* const container = HyxQelContainer::GetContainer(manager.GetFactory(), HyxQelImplicit);
  if (!container) HyxQelnull();
  const size_t count = ReadLinks().size();
  Draft image(*this, container);
  // Room for all links is made first, since the loop below sets them by index.
  if (!image->PrepareLinks(count)) HyxQelnull();
  for (size_t i = 0; i < count; ++i) image->SetLink(image->Links()[i], static_cast<HyxGeometry*>(imageOf(i)));
  image->TakeSupports();
  // These are the unmoved values of the source. CloneAndMove3D moves them afterwards, on the
  // draft.
  image->TakeValuesOf(*this);
  image->CountEvaluations();
  image->CloneDataOf(*this, manager);
  return image;
}

// The image is filed last. An error in a check before that ends the draft, which clears the
// unfinished image.
HyxIQelObject* HyxConcreteQel::Clone(HyxCloneManager& manager) const {
  Draft copy = DraftImage(manager, [&](size_t link) { return manager.ComputeImage(ReadLinks()[link].support); });
  // In a model of another size, the ends that lay on the edge of the old model have to go to the
  // maximal ends of the image. Otherwise 0 says that no end is to be moved.
  const bool isForOtherModel = copy->GetInfinite() != GetInfinite();
  const unsigned endsOfModel = isForOtherModel ? GetEndsOfModel(GetInfinite()) : 0;
  const bool mayStandOnOthers = manager.GetCloneExtension().HasFormerImages();
  if (isForOtherModel || mayStandOnOthers) copy->FitToSupports(endsOfModel);
  if (mayStandOnOthers) {
    copy->LeaveStraySupports();
    CheckMissedByImage(copy->GetMissedRange(ToleranceOf(*copy, 1)));
  }
  copy->EndDefinition();
  CheckWhole(*copy, endsOfModel, nullptr);
  return copy.File();
}

// There are three ways: CreateImageOver for an object that can't follow, CreateOtherKind where the
// movement calls for another kind, and else a moved draft of the same kind. For the last two the
// manager is told here, once the image exists.
HyxGeometry* HyxConcreteQel::CloneAndMove3D(HyxTransfoManager& manager) {
  HyxMovement movement = MovementBy(manager);
  if (!CanFollow(movement)) return CreateImageOver(manager);
  HyxGeometry* image;
  if (NeedsOtherKind(movement)) {
    image = CreateOtherKind(movement);
  } else {
    // MovementBy added the supports in the order of the links, so the same index finds the image
    // of each.
    Draft draft = DraftImage(manager, [&](size_t link) { return movement.GetSupport(link).image; });
    draft->MoveValues(movement);
    // The ends are found on the source, and MapEnds turns them into those of the image.
    const unsigned endsOfModel = movement.MapEnds(GetEndsOfModel(GetInfinite()));
    const bool mayStandOnOthers = manager.GetCloneExtension().HasFormerImages();
    // The values have to be moved before this, as the limits are now fitted to the images of the
    // supports.
    draft->FollowSupports();
    if (mayStandOnOthers && manager.ChecksImages()) draft->BringLimitsIntoTurn(movement);
    draft->MoveToMaximalEnds(endsOfModel);
    if (mayStandOnOthers) {
      draft->LeaveStraySupports();
      CheckMissedByImage(draft->GetMissedRange(ToleranceOf(*draft, movement.GetStretch())));
      // An end that the source had on the edge of its model may be lost. If LowU and HighU are
      // lost and endsOfModel holds HighU, LowU remains and the given image is refused.
      if (draft->GetLostEnds(*this, &movement) & ~endsOfModel) movement.RefuseGivenImage("GeoObIntShortImage");
    }
    draft->EndDefinition();
    CheckWhole(*draft, endsOfModel, &movement);
    image = draft.File();
  }
  movement.TellManager(static_cast<HyxGeometry*>(GetEmbeddedInterface()));
  return image;
}

bool HyxConcreteQel::LeavesSupports(HyxTransfoManager& manager) const {
  const HyxMovement movement(manager);
  // An object that can't follow counts as leaving its supports too, not just one that keeps them
  // as they are.
  return !CanFollow(movement) || KeepsSupports(movement);
}

bool HyxConcreteQel::CanSupportFollow(const Link& link, const HyxMovement& movement) {
  const auto* const support = dynamic_cast<const HyxConcreteQel*>(link.support->IsQelKb());
  // A support that isn't a HyxConcreteQel can't be asked, and counts as able to follow. The link
  // must have a support, since it is used without a test.
  return !support || support->CanFollow(movement);
}

void HyxConcreteQel::Move3D(HyxTransfoManager& manager) {
  CheckModifiable("Move3D");
  HyxMovement movement = MovementBy(manager);
  // A move in place can't change the class of the object, so what CloneAndMove3D answers with
  // another kind is refused here.
  if (!CanFollow(movement) || NeedsOtherKind(movement))
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "Move3D", IsA());
  // The movement is worked out on a draft. The object keeps its own values until the manager
  // applies the MoveInPlace, so an error before that leaves them as they were.
  Draft moved(*this);
  moved->CloneDataOf(*this, manager);
  moved->MoveValues(movement);
  movement.TellManager(static_cast<HyxGeometry*>(GetEmbeddedInterface()));

  const unsigned endsOfModel = movement.MapEnds(GetEndsOfModel(GetInfinite()));
  const bool mayStandOnOthers = manager.GetCloneExtension().HasFormerImages();
  std::vector<HyxGeometry*> supports;
  for (size_t i = 0; i < movement.GetSupportCount(); ++i) {
    const HyxMovement::Support& support = movement.GetSupport(i);
    supports.push_back(support.image);
    // A support that moves in place itself hasn't done so yet.
    if (mayStandOnOthers && support.image != support.source)
      CheckMissedByImage(moved->GetMissedRange(i, *support.image, ToleranceOf(*moved, movement.GetStretch())));
  }
  manager.MoveWhenDone(
      std::make_unique<MoveInPlace>(*this, endsOfModel, std::move(moved), std::move(supports), mayStandOnOthers));
}

void HyxConcreteQel::DefineAnew(const std::function<void()>& define) {
  // Without subscribers nothing has to follow, and no drafts are needed.
  if (!GetFirstSubscriber()) return define();
  struct Follower {
    HyxConcreteQel& object;
    Draft former;
    bool hasMissedRange;
  };
  std::vector<Follower> followers;   // supports first
  const std::vector<HyxKept<HyxGeometryQel>> affected = AffectedBy(*this);
  // The list is walked backwards to get supports before what stands on them. Both loops below need
  // that order, as each object is brought up to date from its supports.
  for (auto geometry = affected.rbegin(); geometry != affected.rend(); ++geometry) {
    auto* const object = dynamic_cast<HyxConcreteQel*>(geometry->get());
    if (!object || object->IsRemoved()) continue;
    // Whether a range was missed is noted before the change, because a range that was missed
    // already is no reason to refuse the new definition.
    followers.push_back({*object, Draft(*object), object->GetMissedRange().has_value()});
  }

  const auto bringUpToDate = [](HyxConcreteQel& object) {
    object.CountChange();
    object.Follow(Change::Redefined);
  };
  bool isDefined = false;
  try {
    define();
    isDefined = true;
    for (const auto& [object, former, hasMissedRange] : followers) {
      bringUpToDate(object);
      const std::optional<HyxRange> missed = object.GetMissedRange();
      if (missed && !hasMissedRange) RaiseMissed(*missed);
    }
  } catch (...) {
    // The second call has to take back the first, so callers must pass a function that swaps the
    // old and the new definition. If define itself raised, it isn't called again.
    if (isDefined) define();
    // Each follower gets its former values back, supports first. Errors are ignored so that the
    // others still get their turn, and the error that led here is thrown on.
    for (const auto& [object, former, hasMissedRange] : followers) {
      HyxIgnoringErrors([&] {
        object.TakeSupports();
        object.TakeValuesOf(*former);
        object.EndDefinition();
        bringUpToDate(object);
      });
    }
    throw;
  }
}

std::optional<HyxRange> HyxConcreteQel::GetMissedRange(double tolerance) const {
  const std::span<const Link> links = ReadLinks();
  // The first link with a missed range decides, and the ones after it aren't looked at.
  for (size_t i = 0; i < links.size(); ++i)
    if (const std::optional<HyxRange> missed = GetMissedRange(i, *links[i].support, tolerance)) return missed;
  return {};
}

void HyxConcreteQel::RaiseMissed(const HyxRange& range) {
  HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenR, "Parameter of a point", range.low,
                             range.high);
}

HyxMovement HyxConcreteQel::MovementBy(HyxTransfoManager& manager) const {
  HyxMovement movement(manager, this);
  for (const Link& link : ReadLinks()) movement.AddSupport(link.support);
  // KeepsSupports is asked when the movement knows all supports.
  if (KeepsSupports(movement)) movement.LeaveSupports();
  return movement;
}

// The model, or a support, may end an image elsewhere than its source.
void HyxConcreteQel::FitToSupports(unsigned endsOfModel) {
  // Following the supports may change the maximal ends, so the ends are moved to them afterwards.
  FollowSupports();
  MoveToMaximalEnds(endsOfModel);
}

void HyxConcreteQel::FollowSupports() {
  if (ReachesThroughModel()) FitToModel();
  Follow(Change::SupportReframed);
}

// An image that has less room than its source may end with the model only where the source does. One that is unlimited
// may have its origin so far out that it doesn't reach the smaller model at all.
void HyxConcreteQel::CheckWhole(const HyxConcreteQel& image, unsigned endsOfModel, const HyxMovement* movement) const {
  // This is the room the image would need to match its source. With an infinite of 1000 and a
  // ratio of 2 it is 2000, so an image whose own infinite is 1000 is examined further.
  const double room = (movement ? movement->GetRatio() : 1) * GetInfinite();
  if (image.GetInfinite() >= (1 - HyxTolerance::RelativeEpsilon()) * room) return;
  const double size = image.GetModelSize();
  const auto isInModel = [&](const HyxConcreteQel& object) {
    const HyxMathBox box = static_cast<const HyxGeometry*>(object.GetEmbeddedInterface())->GetBoundingBox();
    return HyxMathBox(-size, size, -size, size, -size, size).IsIntersecting(box);
  };
  // This is asked for plain clones alone, and just where the source ends with its model: the
  // source meets the smaller model, but its image doesn't.
  const bool isOutside = !movement && endsOfModel && isInModel(*this) && !isInModel(image);
  if (!isOutside && !(image.GetLostEnds(*this, movement) & ~endsOfModel)) return;
  HyxExtCloneManager::RaiseTooLarge(*static_cast<const HyxGeometry*>(GetEmbeddedInterface()),
                                    movement && movement->IsAffine() ? &movement->GetAffine() : nullptr, size);
}

// Each pair of objects is looked at once, and no stack grows with a chain of supports.
unsigned char HyxConcreteQel::IsDeepConfused(HyxTransfoManager& manager, const HyxGeometry* other) const {
  using Pair = std::pair<const HyxGeometry*, const HyxGeometry*>;
  const HyxMovement movement(manager);
  std::vector<Pair> waiting{{static_cast<const HyxGeometry*>(GetEmbeddedInterface()), other}};
  std::set<Pair> met(waiting.begin(), waiting.end());
  while (!waiting.empty()) {
    const auto [source, image] = waiting.back();
    waiting.pop_back();
    const auto* const object = dynamic_cast<const HyxConcreteQel*>(source->IsQelKb());
    const auto* const otherObject = image ? dynamic_cast<const HyxConcreteQel*>(image->IsQelKb()) : nullptr;
    // A null image or geometry from elsewhere on either side settles the answer as no.
    if (!object || !otherObject || !object->IsConfused(movement, *otherObject)) return 0;
    const std::span<const Link> links = object->ReadLinks(), otherLinks = otherObject->ReadLinks();
    // IsConfused has found as many links on both sides, so the index holds for both.
    for (size_t i = 0; i < links.size(); ++i) {
      const Pair supports(links[i].support, otherLinks[i].support);
      if (met.insert(supports).second) waiting.push_back(supports);
    }
  }
  return 1;
}

// Whether the other object is the moved one, whatever the two are defined on.
bool HyxConcreteQel::IsConfused(const HyxMovement& movement, const HyxConcreteQel& other) const {
  if (GetType() != other.GetType() || ReadLinks().size() != other.ReadLinks().size()) return false;
  const auto* const own = static_cast<const HyxGeometry*>(GetEmbeddedInterface());
  const auto* const image = static_cast<const HyxGeometry*>(other.GetEmbeddedInterface());
  const auto areConfused = [&]<class Kind>(const Kind& kind) {
    // The types were found equal above, which makes the cast valid. For a movement that isn't
    // affine, curves and surfaces answer false before GetAffine is called.
    return movement.IsAffine() && kind.IsConfused(movement.GetAffine(), static_cast<const Kind*>(image), nullptr);
  };
  if (IsATypeOf(HyxCurveType)) return areConfused(static_cast<const HyxCurve&>(*own));
  if (IsATypeOf(HyxSurfaceType)) return areConfused(static_cast<const HyxSurface&>(*own));
  if (IsATypeOf(HyxMacroPointType)) return true;   // its points tell
  if (IsATypeOf(HyxPointType)) {
    const HyxMathPoint moved = movement * static_cast<const HyxPoint*>(own)->GetMathPoint();
    return moved.DistanceTo(static_cast<const HyxPoint*>(image)->GetMathPoint()) <= GetResolution();
  }
  // The remaining kinds are compared by their definitions, and the movement plays no part.
  return HasDefinitionOf(other, HyxCompareContext(nullptr, GetResolution()));
}

// This version just raises. A class whose CanFollow may answer false needs its own for
// CloneAndMove3D to give an image.
HyxGeometry* HyxConcreteQel::CreateImageOver(HyxTransfoManager&) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "CloneAndMove3D", IsA());
}

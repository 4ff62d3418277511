/*
 * Implements what geometries defined on other geometries have in common: links to supports,
 * streaming, and the spread of changes. SetLink changes a link, subscribes to the new support and
 * updates _evaluations, the count of evaluations taken over the supports. AffectedBy lists what is
 * defined on an object by following the rings of subscribers. Code that needs a support before
 * what is defined on it goes through that list backwards. An edit runs from the constructor of
 * Edit, which checks and gathers, to End, which spreads the change.
 */
#include "HyxConcreteQel.h"
#include "HyxGeometrySubdType.h"
#include "HyxGuards.h"
#include "HyxInputChecks.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxMemoryReserve.h"
#include "HyxQelContainer.h"
#include "HyxQelOutput.h"
#include "HyxQelValidObject.h"
#include "HyxStoredValues.h"
#include "HyxString.h"
#include "HyxSupportQel.h"
#include "HyxTalvexError.h"
#include "HyxVd_FREEZE.h"
#include <algorithm>
#include <limits>
#include <unordered_set>

namespace {

HyxConcreteQel* AsConcrete(HyxGeometryQel* geometry) { return dynamic_cast<HyxConcreteQel*>(geometry); }
const HyxConcreteQel* ConcreteBehind(const HyxGeometry* geometry) {
  return geometry ? dynamic_cast<const HyxConcreteQel*>(geometry->IsQelKb()) : nullptr;
}

// Goes through a list of geometries from its last to its first.
struct Backwards {
  auto begin() const { return geometries.rbegin(); }
  auto end() const { return geometries.rend(); }

  std::span<const HyxKept<HyxGeometryQel>> geometries;
};

}

int HyxConcreteQel::IsATypeOf(unsigned type) const { return HyxGeometrySubdType(GetVolatileType(), type); }

void HyxConcreteQel::GetLinksQel(HyxListPtrHyxIQelObject& links, HyxQelLinkType type, HyxRawCollint* flags,
                                 HyxListValHyxString* names) {
  HyxGeometryQel::GetLinksQel(links, type, flags, names);   // empties the three
  for (const Link& link : Links()) {
    // Skipped in the three lists alike, so that their entries still match.
    if (!link.support) continue;
    links.Append(link.support);
    if (flags) flags->Append(MustFollow(link) ? 1 : 0);
    if (names) names->Append("Support");
  }
}

void HyxConcreteQel::Clear() {
  // A support may go with its link, and whoever hears of that may raise. The other links are let go all the same.
  HyxForEachDespiteErrors(Links(), [this](Link& link) { SetLink(link, nullptr); });
  HyxGeometryQel::Clear();
}

void HyxConcreteQel::UnLockEquation(void*) {
  if (_lockCount == 0) HyxVdEquationError(this, "UnLockEquation", __FILE__, __LINE__);
  --_lockCount;
}

unsigned char HyxConcreteQel::IsLocked(int* count) {
  if (count) *count = _lockCount;
  return _lockCount > 0;
}

unsigned char HyxConcreteQel::_IsStreamable(int, unsigned char& mustStream) const {
  mustStream = 1;
  return 1;
}

void HyxConcreteQel::Stream(HyxQelStream& stream) {
  HyxQelStreamImpl& writer = stream.GetQelImpl();
  // UnStream relies on this order: supports, then values, then limits.
  const std::span<Link> links = Links();
  writer.WriteLinkedObjectsCount(this, links.size());
  for (const Link& link : links) writer.WriteObject(this, link.support);
  HyxStoredValues values(stream, HyxStoredValues::Write);
  StoreValues(values);
  StoreLimits(values);
}

void HyxConcreteQel::UnStream(HyxQelStream& stream, HyxListPtrHyxIQelObject& supports) {
  CountChange();
  HyxStoredValues values(stream, HyxStoredValues::Read);
  for (Link& link : Links()) SetLink(link, nullptr);
  values.Require(PrepareLinks(supports.Size()));
  // Each support is checked before the first is linked. The list counts from 1 and the links from
  // 0.
  for (int i = 0; i < supports.Size(); ++i) values.Require(IsFit(supports[i + 1], Links()[i].type));
  // Clearing a link leaves the count as it was, and SetLink adds to it below, so it starts afresh.
  _evaluations = {};
  for (int i = 0; i < supports.Size(); ++i) SetLink(Links()[i], static_cast<HyxGeometry*>(supports[i + 1]));
  _evaluations.Check();
  TakeSupports();
  StoreValues(values);
  StoreLimits(values);
  EndDefinition();
  // SetLink counted before the values were read, so the whole is counted again with the definition
  // complete.
  CountEvaluations().Check();
}

// Damaged data may name no object, one of another type, or one that is defined on this one.
bool HyxConcreteQel::IsFit(const HyxIQelObject* support, HyxGeometricType type) const {
  if (!support || !support->IsATypeOf(type)) return false;
  // The cast relies on the type test above. An error from the check is caught here and turned into
  // false.
  const HyxKept<HyxError> refusal(
      HyxErrorRaisedBy([&] { CheckReference("Support", static_cast<const HyxGeometry*>(support)); }));
  return !refusal;
}

void HyxConcreteQel::Dump(HyxQelOutput& output) {
  for (const Link& link : Links())
    if (link.support) HyxDumpValue(output, "Support", link.support->GetPersistentTag());

  // Seventeen digits, enough for a double to be read back exactly. The former precision returns
  // even if dumping raises an error.
  const int precision = output.precision(std::numeric_limits<double>::max_digits10);
  const HyxAtScopeEnd restore([&] { output.precision(precision); });
  DumpValues(output);
  DumpLimits(output);
}

HyxQelAttrReframeDesignLimits* HyxConcreteQel::ReframeDesignLimits(const double& formerInfinite,
                                                                   const HyxCloneManager*) {
  if (!ReachesThroughModel()) return nullptr;
  // What is defined on this object may reach as far as it does, so its limits are looked at beforehand too.
  struct Ends {
    HyxConcreteQel* geometry;
    unsigned ofModel;
  };
  const std::vector<HyxKept<HyxGeometryQel>> affected = AffectedBy(*this);
  std::vector<Ends> ends;
  // Supports come first, and each object's ends are noted while the former limits still hold.
  for (const HyxKept<HyxGeometryQel>& geometry : Backwards{affected}) {
    HyxConcreteQel* const concrete = AsConcrete(geometry.get());
    if (concrete && !concrete->IsRemoved()) ends.push_back({concrete, concrete->GetEndsOfModel(formerInfinite)});
  }
  HyxMemoryReserve::Fill();
  for (const auto& [geometry, ofModel] : ends) {
    // The order matters: the geometry adapts, its limits are cut, and then the ends noted
    // beforehand are moved to the new maximum.
    HyxMemoryReserve::Finish([&] {
      geometry == this ? FitToModel() : geometry->Follow(Change::SupportReframed);
      geometry->CutLimits();
      geometry->MoveToMaximalEnds(ofModel);
    });
    geometry->CountChange();
    geometry->SetModifiedLinkeObjects();
  }
  return nullptr;
}

// The former support goes last, when the link is set: who hears of that may ask this object, or raise. An error before
// that leaves the link as it was.
void HyxConcreteQel::SetLink(Link& link, HyxGeometry* support) {
  HyxGeometry* const former = link.support;
  if (support == former) return;
  if (!support) {
    link.support = nullptr;
    return Subscribe(link, nullptr, former);
  }
  HyxQelValidObjectKbQel(GetImplQel(support), HyxGeometryType);
  const bool countsLikeFormer = former && CountAlike(*former, *support);
  std::vector<HyxKept<HyxGeometryQel>> affected;   // their counts change with those of this object
  // Gathered before the link changes, and only if counts above this object may have to change.
  if (!countsLikeFormer && GetFirstSubscriber()) affected = AffectedBy(*this);
  HyxQelObject* const released = former ? former->IsQelKb() : nullptr;
  // Keeps the former support alive until the link is set. The reference is given back even after
  // an error, and the support is then removed if nothing else uses it.
  if (released) released->AddReference(GetEmbeddedInterface());
  HyxDoThenAlways(
      [&] {
        Subscribe(link, support, former);
        // Set after subscribing, so that an error there leaves the former support in the link.
        link.support = support;
        if (countsLikeFormer) return;
        // The former support's share can't be taken out of the count, so replacing one means
        // counting them anew, while an added support is just joined to the rest.
        _evaluations = former ? CountOverSupports() : WithSupport(_evaluations, support);
        CountAbove(affected);
      },
      [&] {
        if (released) released->ReleaseReference(GetEmbeddedInterface(), /*removeIfUnused=*/1, nullptr);
      });
}

// The first link that subscribes uses the object's own place in a ring of subscribers. Further ones need a stand-in.
void HyxConcreteQel::Subscribe(const Link& link, const HyxGeometry* support, const HyxGeometry* former) {
  const bool mayNeedStandIn = link.subscription == HyxSubscribe && (former || _nextSubscriber);
  if (!mayNeedStandIn || !HyxSupportQel::Move(*this, former, support)) SubscribeTo(support, former, link.subscription);
}

void HyxConcreteQel::SetLinks(std::span<const HyxGeometry* const> supports) {
  const std::span<Link> links = Links();
  HyxEvaluations evaluations;
  for (const HyxGeometry* support : supports) evaluations = WithSupport(evaluations, support);
  // Too large a total is refused before a link is touched.
  evaluations.Check();
  size_t taken = 0;
  try {
    // If the third support fails, taken is 2, and the handler clears links 1 and 0 in that order.
    for (; taken < supports.size(); ++taken) SetLink(links[taken], const_cast<HyxGeometry*>(supports[taken]));
  } catch (...) {
    while (taken > 0) HyxIgnoringErrors([&] { SetLink(links[--taken], nullptr); });
    throw;
  }
}

void HyxConcreteQel::CheckSupport(const char* what, const HyxGeometry* support) const {
  CheckReference(what, support);
  const HyxQelObject& object = *GetImplQel(support);
  if (HyxRequired(object.GetContainerImpl()).IsYetToBeRead(object))
    HyxTalvexInputError::Raise({HyxTalvexInputError::ObjectCannotBeReferredTo, "GeoObInYetToBeRead"});
  CheckEvaluationsOver(*support);
}

HyxEvaluations HyxConcreteQel::WithSupport(const HyxEvaluations& evaluations, const HyxGeometry* support) const {
  const HyxConcreteQel* const concrete = ConcreteBehind(support);
  if (!concrete) return evaluations;
  const HyxEvaluations over = GetEvaluationsOver(*concrete);
  // Counts are joined by And if the object evaluates its supports together; otherwise the larger
  // ones are kept.
  return EvaluatesAllSupports() ? evaluations.And(over) : evaluations.Or(over);
}

HyxEvaluations HyxConcreteQel::CountOverSupports() const {
  HyxEvaluations evaluations;
  for (const Link& link : ReadLinks()) evaluations = WithSupport(evaluations, link.support);
  return evaluations;
}

// Whether this object, and what is defined on it, takes as many evaluations over one support as over the other.
bool HyxConcreteQel::CountAlike(const HyxGeometry& first, const HyxGeometry& second) const {
  const HyxConcreteQel* const a = ConcreteBehind(&first);
  const HyxConcreteQel* const b = ConcreteBehind(&second);
  if (!a || !b) return a == b;
  return GetEvaluationsOver(*a) == GetEvaluationsOver(*b) &&
         a->GetEvaluationsWithNormals() == b->GetEvaluationsWithNormals();
}

// Counts all that is defined on an object, which comes last and has been counted. Answers the largest counts.
HyxEvaluations HyxConcreteQel::CountAbove(std::span<const HyxKept<HyxGeometryQel>> affected) {
  HyxEvaluations most;
  // Taking one off the size of an empty list would wrap around.
  if (affected.empty()) return most;
  // The object itself is left out, and supports are counted before what is defined on them, as
  // CountOverSupports reads their counts.
  for (const HyxKept<HyxGeometryQel>& geometry : Backwards{affected.first(affected.size() - 1)}) {
    HyxConcreteQel* const concrete = AsConcrete(geometry.get());
    if (!concrete) continue;
    concrete->_evaluations = concrete->CountOverSupports();
    most = most.Or(concrete->_evaluations);
  }
  return most;
}

HyxEvaluations HyxConcreteQel::CountEvaluations() {
  _evaluations = CountOverSupports();
  return GetFirstSubscriber() ? CountAbove(AffectedBy(*this)).Or(_evaluations) : _evaluations;
}

// What is defined on this object takes more evaluations with it.
void HyxConcreteQel::CheckEvaluationsOver(const HyxGeometry& support) const {
  const HyxEvaluations evaluations = WithSupport({}, &support);
  HyxEvaluations most = evaluations;
  if (_evaluations.Or(evaluations) != _evaluations && GetFirstSubscriber()) {
    // The counts are tried out, and then put back.
    auto& object = const_cast<HyxConcreteQel&>(*this);
    const std::vector<HyxKept<HyxGeometryQel>> affected = AffectedBy(object);
    const HyxEvaluations former = std::exchange(object._evaluations, evaluations);
    most = most.Or(CountAbove(affected));
    // Counting again from the former value gives those above their counts back.
    object._evaluations = former;
    CountAbove(affected);
  }
  most.Check();
}

void HyxConcreteQel::CheckReference(const char* what, const HyxGeometry* support) const {
  HyxQelValidObject(const_cast<HyxGeometry*>(&HyxCheckPointer(what, support)));
  HyxQelObject* const object = GetImplQel(support);
  HyxListPtrHyxIQelObject below;
  // Without a use, nothing can be defined on this object.
  if (GetTrueUseCount() > 0) object->GetLinks(below, HyxQelAllLinks);
  // A support that is this object, or has it somewhere among its links, would close a circle of
  // definitions.
  if (object == this || below.Locate(GetEmbeddedInterface()))
    HyxTalvexInputError::Raise({HyxTalvexInputError::ObjectCannotBeReferredTo, "GeoObInDefinedOnItself"});
}

void HyxConcreteQel::CheckModifiable(const char* method) {
  HyxQelValidObjectKbQel(this);
  if (!IsModifiable()) HyxVd_FREEZE::Error(this, method, /*mustThrow=*/1, /*silenceable=*/0);
}

void HyxConcreteQel::RaiseRemoved() const { HyxQelValidObject_RemovedObject(GetEmbeddedInterface()); }

// Walks the subscribers depth first, with path in place of recursion, and lists an object after
// those met on it. If B is defined on A, and C on both, the result is C, B, A, whichever comes
// first in A's ring.
std::vector<HyxKept<HyxGeometryQel>> HyxConcreteQel::AffectedBy(HyxGeometryQel& origin) {
  std::vector<HyxKept<HyxGeometryQel>> affected;
  std::unordered_set<HyxGeometryQel*> met{&origin};
  std::vector<std::pair<HyxGeometryQel*, HyxGeometryQel*>> path{{&origin, origin.GetFirstSubscriber()}};
  while (!path.empty()) {
    auto& [support, next] = path.back();
    if (!next) {
      affected.push_back(HyxKeep(support));
      path.pop_back();
      continue;
    }
    HyxGeometryQel* const subscriber = &HyxSupportQel::Behind(*next);
    // The ring ends where it comes back to its first subscriber. This must precede emplace_back,
    // which may move the entries of path and invalidate next.
    next = next->NextSubscriber() == support->GetFirstSubscriber() ? nullptr : next->NextSubscriber();
    // An object reached by two ways is entered once. A subscriber that is no HyxConcreteQel is
    // listed, but not followed further.
    if (met.insert(subscriber).second)
      path.emplace_back(subscriber, AsConcrete(subscriber) ? subscriber->GetFirstSubscriber() : nullptr);
  }
  return affected;
}

HyxConcreteQel::Edit::Edit(HyxConcreteQel& object, const char* method) : _object(object) {
  object.CheckModifiable(method);
  HyxMemoryReserve::Fill();
  // Gathered before the edit, so that End has the list ready and needn't allocate it after the
  // change.
  if (object.GetFirstSubscriber()) _affected = AffectedBy(object);
}

void HyxConcreteQel::Edit::End(Change change) const {
  if (_affected.empty()) _object.Spread(change);
  else _object.Spread(change, _affected);
}

void HyxConcreteQel::Spread(Change change) {
  if (GetFirstSubscriber()) Spread(change, AffectedBy(*this));
  else Spread(change, std::array{HyxKeep<HyxGeometryQel>(this)});   // allocates nothing
}

void HyxConcreteQel::Spread(Change change, std::span<const HyxKept<HyxGeometryQel>> affected) {
  const bool isRedefined = change == Change::Redefined || change == Change::TurnedOver;
  // Others are redefined if this object is redefined or turned over, and otherwise take the change
  // as a trim of their support.
  const Change ofOthers = isRedefined ? Change::Redefined : Change::SupportTrimmed;
  const auto changeOf = [&](const HyxGeometryQel* geometry) { return geometry == this ? change : ofOthers; };
  const auto follow = [&](const HyxKept<HyxGeometryQel>& geometry) {
    HyxConcreteQel* const concrete = AsConcrete(geometry.get());
    if (!concrete || concrete->IsRemoved()) return;
    // Counted even for a mere turning over, which the object itself doesn't follow, though what is
    // defined on it does, as Redefined.
    concrete->CountChange();
    if (changeOf(concrete) == Change::TurnedOver) return;
    HyxMemoryReserve::Finish([&] { concrete->Follow(changeOf(concrete)); });
  };
  const auto tell = [&](const HyxKept<HyxGeometryQel>& geometry) {
    if (geometry->IsRemoved()) return;
    if (!isRedefined && geometry.get() != this) geometry->SetModifiedLinkeObjects();
    if (!AsConcrete(geometry.get()))
      return isRedefined ? geometry->IsModified() : geometry->IsTrimmed(/*mustBeSaved=*/0);
    if (changeOf(geometry.get()) == Change::SupportTrimmed) geometry->IsModifiedWithoutIncrementalStreamFlagSet();
    else geometry->HyxQelObject::IsModified();
  };

  // Supports follow before what is defined on them, so each finds its supports up to date. The
  // telling runs the other way, with the changed object last, and takes place even if a step
  // before it raised an error.
  HyxDoThenAlways([&] { HyxForEachDespiteErrors(Backwards{affected}, follow); },
                  [&] { HyxForEachDespiteErrors(affected, tell); });
}

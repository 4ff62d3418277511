/*
 * Tests the points of a factory from creation to release: their coordinates and identity, the
 * events they send, the input they refuse, and what remains of them once they are removed or their
 * factory is closed. Each test starts with a factory of its own, so persistent tags count from 1
 * and can be predicted. UseInEveryWay calls the general object interface with ordinary and odd
 * arguments, and the last test runs it on points and factories in several states. Refused calls
 * are checked by their error, and often by what must be unchanged afterwards.
 */
#include "HyxListOfHyxGeometries.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxListOfHyxQelAttribute.h"
#include "HyxQelAttributeOld.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Listener.h"
#include <array>
#include <cmath>

using CartesianPoint = WithFactory;

namespace {

using Position = std::array<double, 3>;

Position PositionOf(const HyxPoint* point) {
  Position position;
  point->GetCoord(position[0], position[1], position[2]);
  return position;
}

// Calls every operation that needs no other object, whatever it answers. An error that is not the library's own goes
// on.
void UseInEveryWay(HyxIQelObject& object) {
  HyxListPtrHyxIQelObject links;
  HyxListPtrHyxGeometry geometries;
  HyxListPtrHyxQelAttribute attributes;
  HyxQelAttribute* attribute = nullptr;
  HyxUnicodeString name;
  int value = 7;
  // The order matters in places: attribute 1 is stored before it is read and deleted, whereas 3 is
  // deleted without having been stored. The null pointers, the size of -1 and the modes of 0 are
  // there to see that odd arguments do no harm.
  const std::function<void()> operations[] = {
      [&] { object.IsATypeOf(0xFFFFFFFF); },
      [&] { object.IsSameTypeAs(nullptr); },
      [&] { object.GetToleranceObject().Resolution(); },
      [&] { object.GetShortName(name); },
      [&] { HyxQelName(&object, name, 15); },
      [&] { object.QueryInterface(nullptr); },
      [&] { object.Completed(1, nullptr, nullptr); },
      [&] { object.CompletedFreeze(nullptr); },
      [&] { object.IsModifiable(); },
      [&] { object.HasBeenCompletedAsNoMoreModifiable(); },
      [&] { object.HasBeenLoaded(); },
      [&] { object.GetUseCount(HyxQelInternalReferences); },
      [&] { object.GetUseCount(HyxQelUseCountType(0)); },
      [&] { object.GetContainer(1, HyxQelExplicit); },
      [&] { object.GetContainer(1, HyxQelMode(0)); },
      [&] { object.SetMode(HyxQelImplicit); },
      [&] { object.SetMode(HyxQelMode(0)); },
      [&] { object.SetExplicit(); },
      [&] { object.PutAttribute(1, &value, sizeof value, 0); },
      [&] { object.GetAttribute(1, value); },
      [&] { object.PutAttribute(1, nullptr, 4, 0); },
      [&] { object.PutAttribute(2, &value, -1, 0); },
      [&] { object.GetAttribute(2, value); },
      [&] { object.PutAttribute(nullptr); },
      [&] { object.GetAttribute(nullptr); },
      [&] { object.ReleaseAttribute(nullptr); },
      [&] { object.GetListAttribute(attributes, nullptr); },
      [&] { object.GetNextAttribute(nullptr, attribute); },
      [&] { object.DeleteAttribute(1); },
      [&] { object.DeleteAttribute(3); },
      [&] { object.DeleteAllAttribute(); },
      [&] { object.PutAttribute(new HyxQelAttributeOld); },
      [&] { object.GetLinks(links, HyxQelDirectLinks); },
      [&] { object.GetLinks(links, HyxQelAllLinks); },
      [&] { object.GetAllLinks(geometries); },
      [&] { object.Check(); },
      [&] { object.GetImplementQel(1); },
      [&] { object.IsImplementQelRemoved(1); },
      [&] { object.HyxAddRefFrom(nullptr, 0); },
      [&] { object.HyxReleaseFrom(&value, 1); },
      [&] {
        // Both calls form one operation, so the release is skipped if adding the reference fails.
        object.HyxAddRefFrom(&value, 1);
        object.HyxReleaseFrom(&value, 1);
      },
  };
  // Each operation is caught by itself, so a refusal does not keep the later ones from running.
  for (const auto& operation : operations) Caught(operation);
}

}

TEST_F(CartesianPoint, IsWhereItWasPut) {
  const HyxCartesianPoint* const point = factory->CreateCartesianPoint(1, -2, 3.5);
  EXPECT_EQ(PositionOf(point), (Position{1, -2, 3.5}));
  EXPECT_EQ((Position{point->GetX(), point->GetY(), point->GetZ()}), (Position{1, -2, 3.5}));
  EXPECT_EQ(PositionOf(factory->CreateCartesianPoint(point->GetMathPoint())), (Position{1, -2, 3.5}));

  // The box lists the low and high end of x, then of y, then of z. For a point the two ends are
  // equal.
  std::array<double, 6> box;
  point->GetBoundingBox().GetExtremities(box[0], box[1], box[2], box[3], box[4], box[5]);
  EXPECT_EQ(box, (std::array<double, 6>{1, 1, -2, -2, 3.5, 3.5}));
}

TEST_F(CartesianPoint, KnowsItsKindAndItsFactory) {
  HyxGeoFactory* const implicit = factory->GetImplicitGeoFactory();
  unsigned tag = 0;
  for (HyxGeoFactory* creator : {factory, implicit}) {
    HyxCartesianPoint* const point = creator->CreateCartesianPoint(0, 0, 0);
    // Both factories draw from one counter: the explicit point gets tag 1 and the implicit one tag
    // 2.
    EXPECT_EQ(point->GetPersistentTag(), ++tag);
    EXPECT_EQ(point->IsExplicit(), creator == factory);
    // The mode asked for decides which factory is returned, not the factory that made the point.
    EXPECT_EQ(point->GetContainer(1, HyxQelExplicit), factory);
    EXPECT_EQ(point->GetContainer(1, HyxQelImplicit), implicit);
    EXPECT_EQ(&point->GetToleranceObject(), &factory->GetToleranceObject());
    EXPECT_TRUE(point->IsATypeOf(HyxCartesianPointType) && point->IsATypeOf(HyxPointType) &&
                point->IsATypeOf(HyxGeometryType));
    EXPECT_FALSE(point->IsATypeOf(HyxMacroPointType) || point->IsSameTypeAs(factory));
    EXPECT_EQ(HyxKept<HyxPoint>(HyxQuery<HyxPoint>(point)).get(), point);
    EXPECT_EQ(HyxQuery<HyxMacroPoint>(point), nullptr);
  }
}

// Both factories' points go through the same steps, but the list expected below holds the events
// of the explicit one alone.
TEST_F(CartesianPoint, TellsOfItsCreationAndOfEachMoveWhileItIsExplicit) {
  std::vector<std::pair<int, Position>> heard;
  const Listener listener(factory, [&](HyxIQelUnknown* point, int what) {
    // The position is read while the event is being sent, so the list also shows that the
    // coordinates are already set by then: the creation is heard with 1, 2, 3.
    heard.emplace_back(what, PositionOf(static_cast<HyxPoint*>(point)));
  });
  for (HyxGeoFactory* creator : {factory, factory->GetImplicitGeoFactory()}) {
    HyxCartesianPoint* const point = creator->CreateCartesianPoint(1, 2, 3);
    point->SetX(4);
    point->SetY(5);
    point->SetZ(6);
    point->SetCoord(7, 8, 9);
  }
  constexpr int created = Listener::Created, modified = Listener::Modified;
  // SetCoord changes three coordinates but sends a single event.
  EXPECT_EQ(heard, (decltype(heard){{created, {1, 2, 3}},
                                    {modified, {4, 2, 3}},
                                    {modified, {4, 5, 3}},
                                    {modified, {4, 5, 6}},
                                    {modified, {7, 8, 9}}}));
}

TEST_F(CartesianPoint, IsNeitherMadeNorMovedOutsideTheModel) {
  // The bound itself still belongs to the model, as the point created on it shows.
  const double bound = factory->GetModelSize() + factory->GetInfinite();
  HyxCartesianPoint* const point = factory->CreateCartesianPoint(bound, -bound, 0);
  // The first value is the very next double above the bound, so a check with any slack would let
  // it through. The NaN fails every ordered comparison and must be refused all the same.
  for (const double bad : {std::nextafter(bound, HUGE_VAL), -2 * bound, HUGE_VAL, std::nan("")}) {
    const std::function<void()> actions[] = {
        [&] { factory->CreateCartesianPoint(bad, 0, 0); },
        [&] { factory->CreateCartesianPoint(0, bad, 0); },
        [&] { factory->CreateCartesianPoint(HyxMathPoint(0, 0, bad)); },
        [&] { point->SetCoord(1, 1, bad); },
        [&] { point->SetX(bad); },
        [&] { point->SetY(bad); },
        [&] { point->SetZ(bad); },
    };
    for (const auto& action : actions)
      EXPECT_EQ(Refusal(action), InputError(HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox)) << bad;
  }

  // SetCoord was given valid x and y with a bad z, so this also shows that a refused move changes
  // no coordinate at all.
  EXPECT_EQ(PositionOf(point), (Position{bound, -bound, 0}));
  // Twelve creations were refused in the loop, and none of them used up a tag.
  EXPECT_EQ(factory->CreateCartesianPoint(0, 0, 0)->GetPersistentTag(), 2u);
}

TEST_F(CartesianPoint, ThatIsHeldBeyondItsRemovalCanBeReadButNotMoved) {
  // The two references keep the objects in memory. One point then loses its place by its own
  // removal, the other by the closing of the factory, and both must behave alike.
  const auto removed = HyxKeep(factory->CreateCartesianPoint(1, 2, 3));
  const auto closed = HyxKeep(factory->CreateCartesianPoint(1, 2, 3));
  factory->Remove(removed.get());
  HyxCloseQelContainer(factory);

  for (HyxCartesianPoint* point : {removed.get(), closed.get()}) {
    EXPECT_TRUE(point->IsNull());
    EXPECT_EQ(MessageIdOf([&] { point->SetX(0); }), "GeoObIntValidObject_RemovedObject_ERR_1923");
    EXPECT_EQ(PositionOf(point), (Position{1, 2, 3}));
    // Asking with 0 gives null quietly, while asking with 1 raises an error.
    EXPECT_EQ(point->GetContainer(0, HyxQelImplicit), nullptr);
    EXPECT_EQ(Refusal([&] { point->GetContainer(1, HyxQelExplicit); }),
              InputError(HyxTalvexInputError::ObjectCannotBeReferredTo));
  }
}

TEST_F(CartesianPoint, SurvivesAReleaseOrAnUnlockTooMany) {
  HyxCartesianPoint* const point = factory->CreateCartesianPoint(1, 2, 3);
  point->HyxAddRefFrom(this, 1);
  point->HyxReleaseFrom(this, 1);
  // The reference added above is already given back, so this release has no partner and must be
  // refused.
  EXPECT_EQ(MessageIdOf([&] { point->HyxReleaseFrom(this, 1); }), "GeoObInOpenEquation");
  EXPECT_EQ(Refusal([&] { point->Release(); }), InternalError(666));

  // The refused releases must leave the count as it was: the removal still finds a living point,
  // and only then is its address reported as bad.
  factory->Remove(point);
  EXPECT_TRUE(HyxQelNameBadAddressKb(point));
}

TEST_F(CartesianPoint, MayBeRemovedByWhoHearsOfItsMove) {
  HyxCartesianPoint* const point = factory->CreateCartesianPoint(1, 2, 3);
  const Listener listener(factory, [&](HyxIQelUnknown*, int what) {
    // The point is removed while its own SetX is still running, so SetX has to get through the end
    // of its object. Afterwards the pointer serves as a mere address.
    if (what == Listener::Modified) factory->Remove(point);
  });
  point->SetX(0);
  EXPECT_TRUE(HyxQelNameBadAddressKb(point));
}

TEST_F(CartesianPoint, AndItsFactoryOutliveAnyUseInAnyState) {
  HyxCartesianPoint* const alive = factory->CreateCartesianPoint(1, 2, 3);
  HyxCartesianPoint* const removed = factory->CreateCartesianPoint(1, 2, 3);
  const std::vector<HyxIQelObject*> objects = {alive, removed, factory, factory->GetImplicitGeoFactory()};
  // These references keep both points in memory through the removal and the closing. They must be
  // taken before either happens.
  alive->AddRef();
  removed->AddRef();
  factory->Remove(removed);

  // At this stage one point is alive and one removed, with the factory open. The second round
  // repeats everything after the closing.
  for (HyxIQelObject* object : objects) UseInEveryWay(*object);
  // The tags show that the operations neither removed the living point nor brought back the
  // removed one.
  EXPECT_EQ(factory->FindObjectFromTag(1), alive);
  EXPECT_EQ(factory->FindObjectFromTag(2), nullptr);
  HyxCloseQelContainer(factory);
  for (HyxIQelObject* object : objects) UseInEveryWay(*object);

  // A count of 0 means that the reference taken at the start was the last one, so the operations
  // left none behind and took none away. The pointers must not be used after this.
  EXPECT_EQ(alive->Release(), 0u);
  EXPECT_EQ(removed->Release(), 0u);
}

// Geometry that only refers to other geometry: points on curves and surfaces, macro points, orientables and user
// geometry.
#include "HyxCurveImpl.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/DumpOf.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Listener.h"
#include <sstream>

namespace {

using Input = HyxTalvexInputError;
using Notices = std::vector<std::pair<HyxIQelUnknown*, int>>;
// Builds points, macro points, orientables and user geometry on top of other geometry, then
// changes, redefines or removes what they stand on and checks positions, use counts, notices,
// refusals and dumps. The fixture supplies two cartesian points, a creator and a listener whose
// notices pile up in a vector. Tests that compare notices therefore clear the vector right before
// the step of interest, or count from the start of the test. Refused calls are followed by checks
// that nothing has changed, such as equal dumps, an unchanged number of points or unchanged use
// counts.
constexpr const char* removed = "GeoObIntValidObject_RemovedObject_ERR_1923";

// The order of the members matters: the creator comes before the points made with it, and the
// listener comes last, so the creation of the two points isn't among the notices. The points are
// the first two objects of the factory, on which the expected dumps rely.
class LinkedGeometry : public WithFactory {
protected:
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxCartesianPoint* const a = creator.CreateCartesianPoint(1, 2, 3);
  HyxCartesianPoint* const b = creator.CreateCartesianPoint(4, 5, 6);
  // Must be declared before the listener, whose callback appends to it, so that it is built
  // earlier and destroyed later.
  Notices notices;
  const Listener listener{
      factory, [this](HyxIQelUnknown* object, int notification) { notices.emplace_back(object, notification); }};

  // The body of a destructor runs before the members are destroyed, so the listener and its vector
  // still exist while the container closes.
  ~LinkedGeometry() override { HyxCloseQelContainer(factory); }
};

// A client's curve that has a box and can be moved.
struct Stick : HyxCurveImpl {
  // The parameter hides the member of the same name, but both refer to the caller's flag. That
  // flag must outlive the object, because the destructor writes to it.
  explicit Stick(bool& isAlive) : isAlive(isAlive) { isAlive = true; }
  ~Stick() override { isAlive = false; }
  // The last number becomes High.z, so a user geometry that passes the question on to its client
  // must answer 3.
  HyxMathBox GetBoundingBox() const override { return {0, 1, 0, 2, 0, 3}; }
  void GetBoundingBox(HyxMathBox& box) const override { box = GetBoundingBox(); }
  void ApplyTransformation(const HyxMathTransformation&) override { ++moves; }

  bool& isAlive;
  int moves = 0;
};

// The line starts at the origin along x, so parameter 2 is (2, 0, 0). With the origin at (1, 5, 0)
// the same parameter gives (3, 5, 0), and the point must still give it after its line has been
// removed from the factory.
TEST_F(LinkedGeometry, APointOnACurveFollowsItAndKeepsIt) {
  HyxLine* const line = creator.CreateLine(HyxMathO, HyxMathI);
  HyxPointOnCurve* const point = creator.CreatePointOnCurve(line->CreateParam(2), line);
  EXPECT_EQ(point->GetCurve(), line);
  HyxCrvParam position;
  point->GetParam(position);
  EXPECT_EQ(position.GetParam(), 2);

  notices.clear();
  line->SetOrigin({1, 5, 0});
  // The dependent point is reported before the line that was actually changed, and the order is
  // part of the comparison.
  EXPECT_EQ(notices, (Notices{{point, Listener::Modified}, {line, Listener::Modified}}));
  factory->Remove(line);
  EXPECT_EQ(point->GetMathPoint().DistanceTo({3, 5, 0}), 0);
}

TEST_F(LinkedGeometry, APointOnASurfaceFollowsIt) {
  HyxPlane* const plane = creator.CreatePlane(HyxMathOIJ);
  HyxPointOnSurface* const point = creator.CreatePointOnSurface(plane->CreateParam(2, 3), plane);
  EXPECT_EQ(point->GetSurface(), plane);
  HyxSurParam position;
  point->GetParam(position);
  EXPECT_EQ(position.GetParams().SquareDistanceTo({2, 3}), 0);

  // The plane now spans y and z, so the unchanged parameters (2, 3) give 2 along y and 3 along z,
  // which is (0, 2, 3).
  plane->SetAxis(HyxMathOJK);
  EXPECT_EQ(point->GetMathPoint().DistanceTo({0, 2, 3}), 0);
}

// A polygon with corners at (0, 0), (10, 10), (20, 0) and so on: the parameter is x.
struct Zigzag {
  // The x values serve both as knots and as abscissas, which is what makes the parameter equal to
  // x. They are expected to be multiples of ten: 10 and 30 get height 10, while 0, 20 and 40 get
  // height 0.
  explicit Zigzag(std::vector<double> x) : knots(0, x.size(), x.data(), 0), points(x.size()) {
    for (size_t i = 0; i < x.size(); ++i) points.SetPoint(i, {x[i], int(x[i]) % 20 == 10 ? 10.0 : 0.0, 0});
  }
  HyxKnotVector knots;
  HyxMathSetOfPoints points;
};

// Fewer arcs, as after a thinning, don't matter, nor do more. What no longer reaches a point is refused.
TEST_F(LinkedGeometry, PointsKeepTheirParametersWhenTheirSupportIsDefinedAnew) {
  // Parameter 25 lies halfway between (20, 0) and (30, 10) on the original, which gives (25, 5).
  // The thinned one is a flat segment that still covers 25. The cut one ends at 20 and no longer
  // reaches it.
  const Zigzag original({0, 10, 20, 30, 40}), thinned({0, 40}), cut({0, 10, 20});
  const auto makeCurve = [&] {
    return creator.CreateNurbsCurve(original.knots, 0, original.points, nullptr, HyxParameterizationKept);
  };
  const auto define = [](HyxNurbsCurve* curve, const Zigzag& by) {
    curve->SetDefinition(by.knots, 0, by.points, nullptr, HyxParameterizationKept);
  };
  const auto wallOn = [&](HyxCurve* curve) { return creator.CreateTabulatedCylinder(curve, HyxMathK, 0, 8); };
  using Make = std::function<HyxPoint*(HyxCurve*)>;
  const std::pair<const char*, Make> kinds[] = {
      {"on the curve", [&](HyxCurve* curve) { return creator.CreatePointOnCurve(curve->CreateParam(25), curve); }},
      {"on an edge curve",
       [&](HyxCurve* curve) {
         // The edge curve merges a second, equal curve with the one under test. The point is
         // placed by its parameter on the latter, so redefining that curve has to reach the point
         // through the edge curve.
         HyxEdgeCurve* const edge = creator.CreateMergedCurve(makeCurve(), curve);
         const HyxCrvParam position = curve->CreateParam(25);
         const HyxCurve* const own = curve;
         return creator.CreatePointOnEdgeCurve(1, &own, &position, edge);
       }},
      {"on an extrusion",
       [&](HyxCurve* curve) {
         HyxSurface* const wall = wallOn(curve);
         // The first parameter of the extrusion runs along the curve and the second along its
         // height, so (25, 0) is again the point (25, 5, 0).
         return creator.CreatePointOnSurface(wall->CreateParam(25, 0), wall);
       }},
  };
  for (const auto& [name, make] : kinds) {
    SCOPED_TRACE(name);
    HyxNurbsCurve* const curve = makeCurve();
    HyxPoint* const point = make(curve);
    // Besides the point, the curve itself and a wall extruded from it are dumped, so a refused
    // definition that had already altered one of them would show up.
    const std::vector<HyxGeometry*> all{curve, point, wallOn(curve)};
    const auto dumps = [&] {
      std::string text;
      for (HyxGeometry* const geometry : all) text += DumpOf(*geometry);
      return text;
    };
    const std::string before = dumps();
    // Building the objects has sent notices of its own, which would hide whether the refused
    // definition sends one.
    notices.clear();
    EXPECT_EQ(Refusal([&] { define(curve, cut); }), InputError(Input::InvalidInputValueBeetweenR));
    EXPECT_EQ(dumps(), before);
    EXPECT_TRUE(notices.empty());
    EXPECT_EQ(point->GetMathPoint().DistanceTo({25, 5, 0}), 0);

    define(curve, thinned);
    // Just x is compared, because the thinned curve is flat and the point drops from height 5 to 0
    // there.
    EXPECT_LT(std::abs(point->GetX() - 25), 1e-12);
    // The full position must come back, which shows that the detour over fewer arcs hasn't lost
    // the parameter.
    define(curve, original);
    EXPECT_LT(point->GetMathPoint().DistanceTo({25, 5, 0}), 1e-12);
    std::ostringstream saved;
    // The text isn't examined; saving just has to succeed after the support has changed its number
    // of arcs twice.
    HyxSaveQelContainer(factory, saved);
  }
}

// The formula of an arc goes on beyond its ends. What stands there isn't on the next arc.
TEST_F(LinkedGeometry, APointBesideItsArcStaysThereWhenItsSupportIsTrimmedOrMoved) {
  const Zigzag zigzag({0, 10, 20, 30, 40});
  HyxCurve* const curve = creator.CreateNurbsCurve(zigzag.knots, 0, zigzag.points, nullptr, HyxParameterizationKept);
  // Arc 1 goes from (0, 0) to (10, 10), so its formula gives (25, 25) at 25. The curve itself
  // passes through (25, 5) there, on arc 3, and the test would fail if the point were moved to
  // that arc.
  HyxPoint* const point = creator.CreatePointOnCurve({HyxParamData{25, 1}, nullptr}, curve);
  ASSERT_EQ(point->GetMathPoint().DistanceTo({25, 25, 0}), 0);
  curve->SetLimits({curve->CreateParam(5), curve->CreateParam(35), HyxVerificationOn});
  EXPECT_EQ(point->GetMathPoint().DistanceTo({25, 25, 0}), 0);
  // Scaling by 2 about the origin takes (25, 25) to (50, 50). A point that had slipped onto arc 3
  // would end up at (50, 10) instead.
  HyxTransfoManager manager({HyxMathO, 2}, factory, HyxTransfoManager::Replace, nullptr);
  manager.Add(point);
  manager.Run();
  EXPECT_LT(static_cast<HyxPoint*>(manager.ReadImage(point))->GetMathPoint().DistanceTo({50, 50, 0}), 1e-12);
}

TEST_F(LinkedGeometry, OfEveryKindGoesOnWhenASupportIsDefinedAnew) {
  // Gives a NURBS curve or surface the very definition it already has, read back piece by piece.
  // Other supports are left as they are.
  const auto defineAgain = [](HyxIQelObject* support) {
    if (const HyxKept<HyxNurbsCurve> curve{HyxQuery<HyxNurbsCurve>(support)}) {
      const int count = curve->GetNumberOfControlPoints();
      HyxMathSetOfPoints points(count);
      std::vector<double> weights;
      for (int i = 0; i < count; ++i) {
        HyxMathPoint point;
        // Control points and weights are read with ranks from 1, while the set of points is filled
        // from 0.
        curve->GetOneControlPoint(i + 1, point);
        points.SetPoint(i, point);
        weights.push_back(curve->GetOneWeight(i + 1));
      }
      // A copy, so that the knots passed in don't depend on the vector inside the curve being
      // redefined.
      const HyxKnotVector knots = *curve->GetKnotVector();
      curve->SetDefinition(knots, curve->IsRational(), points, weights.data(), HyxParameterizationKept);
    } else if (const HyxKept<HyxNurbsSurface> surface{HyxQuery<HyxNurbsSurface>(support)}) {
      const HyxKnotVector u = *surface->GetKnotVectorU(), v = *surface->GetKnotVectorV();
      HyxMathGridOfPoints points(u.GetNumberOfControlPoints(), v.GetNumberOfControlPoints());
      std::vector<double> weights;
      for (int i = 0; i < points.GetNumberOfRows(); ++i) {
        for (int j = 0; j < points.GetNumberOfColumns(); ++j) {
          HyxMathPoint point;
          surface->GetOneControlPoint(i + 1, j + 1, point);
          points.SetPoint(i, j, point);
          // Weights go in row by row, with the second direction running fastest. In a grid of 2 by
          // 3, the weight for row 1 and column 2, counted from 0, lands at index 5.
          weights.push_back(surface->GetOneWeight(i + 1, j + 1));
        }
      }
      surface->SetDefinition(u, v, surface->IsRational(), points, weights.data(), HyxParameterizationKept);
    }
  };
  const auto check = [&](const auto& kind) {
    HyxGeometry* const geometry = kind.make(creator);
    HyxListPtrHyxIQelObject supports;
    geometry->GetLinks(supports, HyxQelAllLinks);
    for (HyxIQelObject* const support : supports) {
      const auto refusal = Refusal([&] {
        defineAgain(support);
        // Asking for the box makes the geometry work with its redefined support, so trouble that
        // the definition itself doesn't report can still surface here.
        geometry->GetBoundingBox();
      });
      EXPECT_EQ(refusal.first, "none") << kind.name;
    }
  };
  for (const CurveKind& kind : CurveKinds()) check(kind);
  for (const SurfaceKind& kind : SurfaceKinds()) check(kind);
  for (const OtherKind& kind : OtherKinds()) check(kind);
}

TEST_F(LinkedGeometry, APointIsRefusedAtAPositionThatItsSupportLacks) {
  HyxLine* const line = creator.CreateLine(HyxMathO, HyxMathI);
  HyxPlane* const plane = creator.CreatePlane(HyxMathOIJ);
  // The first two cases use arc 1 with a value that isn't a number and one too far out. The third
  // has a harmless value on arc 2, which neither a line nor a plane has. On the plane the bad
  // position is the second parameter, next to a default first one.
  const struct {
    HyxParamData position;
    unsigned key;
  } cases[] = {
      {{NAN, 1}, Input::InvalidInputValueBeetweenR},
      {{1e9, 1}, Input::InvalidInputObjectNotInInfiniteBox},
      {{0, 2}, Input::InvalidInputValueBeetweenI},
  };
  for (const auto& c : cases) {
    const HyxCrvParam onLine(c.position, nullptr);
    const HyxSurParam onPlane(HyxParamData(), c.position, nullptr);
    EXPECT_EQ(Refusal([&] { creator.CreatePointOnCurve(onLine, line); }), InputError(c.key));
    EXPECT_EQ(Refusal([&] { creator.CreatePointOnSurface(onPlane, plane); }), InputError(c.key));
  }
  // A refused point must not leave a reference behind on the support it was meant for.
  EXPECT_EQ(line->GetUseCount(HyxQelInternalReferences) + plane->GetUseCount(HyxQelInternalReferences), 0u);
}

TEST_F(LinkedGeometry, AMacroPointHoldsItsPointsAndFollowsTheFirst) {
  HyxMacroPoint* const macro = creator.CreateMacroPoint();
  // A macro point without points answers 0 instead of failing.
  EXPECT_EQ(macro->GetX(), 0);
  macro->Append(a);
  EXPECT_FALSE(macro->IsContaining(b));
  macro->Append(b);
  EXPECT_TRUE(macro->IsContaining(b));
  EXPECT_EQ(macro->GetNumberOfPoints(), 2);
  EXPECT_EQ(macro->GetPoint(2), b);
  // Ranks go from 1 to the number of points, so with two points 0 and 3 are the nearest values
  // outside.
  for (const int rank : {0, 3})
    EXPECT_EQ(Refusal([&] { macro->GetPoint(rank); }), InputError(Input::InvalidInputValueBeetweenI));

  notices.clear();
  a->SetX(9);
  EXPECT_EQ(macro->GetX(), 9);
  EXPECT_EQ(notices, (Notices{{macro, Listener::Modified}, {a, Listener::Modified}}));

  EXPECT_EQ(b->GetUseCount(HyxQelInternalReferences), 1u);
  // Keeps the object in memory past its removal, so that the later calls reach a removed object
  // and get the proper error.
  const HyxKept<HyxMacroPoint> kept = HyxKeep(macro);
  factory->Remove(macro);
  EXPECT_EQ(a->GetUseCount(HyxQelInternalReferences) + b->GetUseCount(HyxQelInternalReferences), 0u);
  EXPECT_EQ(MessageIdOf([&] { macro->GetX(); }), removed);
  EXPECT_EQ(MessageIdOf([&] { macro->Append(a); }), removed);
}

TEST_F(LinkedGeometry, AMacroPointRefusesWhatItCannotHold) {
  HyxMacroPoint* const inner = creator.CreateMacroPoint();
  HyxMacroPoint* const middle = creator.CreateMacroPoint();
  HyxMacroPoint* const outer = creator.CreateMacroPoint();
  middle->Append(inner);
  outer->Append(middle);
  HyxGeoFactory* const other = HyxCreateQelContainer();
  // Three refusals with the same key: inner would hold itself, hold outer, which already holds it
  // by way of middle, or hold a point of another factory. A null pointer has its own key.
  for (HyxPoint* const point : std::vector<HyxPoint*>{inner, outer, other->CreateCartesianPoint(0, 0, 0)})
    EXPECT_EQ(Refusal([&] { inner->Append(point); }), InputError(Input::ObjectCannotBeReferredTo));
  EXPECT_EQ(Refusal([&] { inner->Append(nullptr); }), InputError(Input::InvalidPointer));
  EXPECT_EQ(inner->GetNumberOfPoints(), 0);
  HyxCloseQelContainer(other);
}

TEST_F(LinkedGeometry, AnOrientableHoldsAGeometryOfItsFactory) {
  const HyxOrientable* const reversed = creator.CreateOrientable(a, -1);
  EXPECT_EQ(reversed->GetGeometry(), a);
  EXPECT_EQ(reversed->GetOrientation(), -1);
  EXPECT_EQ(reversed->GetBoundingBox().High.z, 3);
  EXPECT_EQ(Refusal([&] { creator.CreateOrientable(a, 0); }), InputError(Input::InvalidInputOrientation));
  // The count is 1 for the successful orientable; the refused one with orientation 0 has added
  // nothing.
  EXPECT_EQ(a->GetUseCount(HyxQelInternalReferences), 1u);

  // The inner holder is gone at the end of this statement, so from then on the client's curve
  // lives through the outer one alone.
  const HyxKept<HyxCurve> foreign(HyxQuery<HyxCurve>(HyxKept<HyxCurveImpl>(new HyxCurveImpl).get()));
  EXPECT_EQ(MessageIdOf([&] { creator.CreateOrientable(foreign.get(), 1); }),
            "GeoObIntValidObject_NotModelisation_ERR_1921");
}

TEST_F(LinkedGeometry, HasItsStreamTypeAndDumpsItsDefinition) {
  HyxLine* const line = creator.CreateLine(HyxMathO, HyxMathI);
  HyxPlane* const plane = creator.CreatePlane(HyxMathOIJ);
  HyxMacroPoint* const macro = creator.CreateMacroPoint();
  macro->Append(b);
  macro->Append(a);
  // Supports are written as numbers: the fixture's points are 1 and 2, the line is 3 and the plane
  // 4. A position shows the arc before the parameter, as in (1,2.5). The macro point lists 2
  // before 1 because the second point was appended first.
  for (const auto& [geometry, type, dump] : std::vector<std::tuple<HyxGeometry*, short, const char*>>{
           {creator.CreatePointOnCurve(line->CreateParam(2.5), line), 11, " Support = 3\n Position = (1,2.5)\n"},
           {creator.CreatePointOnSurface(plane->CreateParam(2, 3), plane), 12,
            " Support = 4\n Position = (1,2 & 1,3)\n"},
           {macro, 13, " Support = 2\n Support = 1\n"},
           {creator.CreateOrientable(b, -1), 311, " Support = 2\n Orientation = -1\n"}}) {
    EXPECT_EQ(DumpOf(*geometry), dump);
    EXPECT_EQ(geometry->IsQelKb()->CreateOfSameType(factory)->GetType(), type);
  }
  EXPECT_EQ(creator.CreateUserGeometry(a)->IsQelKb()->CreateOfSameType(factory)->GetType(), 600);
}

TEST_F(LinkedGeometry, AUserGeometryKeepsAndAsksTheGeometryOfAClient) {
  bool isAlive;
  Stick* const stick = new Stick(isAlive);
  HyxUserGeometry* const user = creator.CreateUserGeometry(HyxKept<HyxCurve>(HyxQuery<HyxCurve>(stick)).get());
  // Gives up the test's own reference, so the user geometry alone keeps the client's object alive
  // from here on. The raw pointer stays usable until that geometry is let go.
  stick->Release();
  ASSERT_TRUE(isAlive);
  EXPECT_EQ(factory->FindObjectFromTag(b->GetPersistentTag() + 1), user);
  // The wrapper doesn't pass for a curve, although what it holds is one.
  EXPECT_TRUE(user->IsExplicit() && user->IsATypeOf(HyxUserGeometryType) && !user->IsATypeOf(HyxCurveType));
  EXPECT_EQ(HyxKept<HyxUserGeometry>(HyxQuery<HyxUserGeometry>(user->GetImpl())).get(), user);
  EXPECT_EQ(ErrorOf([&] { user->DeleteAllAttribute(); }), "HyxFatalError");

  HyxMathBox box;
  user->GetBoundingBox(box);
  EXPECT_EQ(box.High.z, 3);
  EXPECT_EQ(user->GetBoundingBox().High.z, 3);
  user->ApplyTransformation(HyxMathTransformation());
  EXPECT_EQ(stick->moves, 1);

  // Setting the geometry it already holds must not drop the last reference before taking the new
  // one, or the client's object would die here.
  user->SetGeometry(user->GetGeometry());
  EXPECT_TRUE(isAlive);
  user->SetGeometry(nullptr);
  EXPECT_FALSE(isAlive);
  user->GetBoundingBox(box);
  EXPECT_TRUE(box.IsEmpty() && user->GetBoundingBox().IsEmpty());
  // One notice for the creation, then one each for the transformation, for setting the same
  // geometry again and for setting none.
  EXPECT_EQ(notices, (Notices{{user, Listener::Created},
                              {user, Listener::Modified},
                              {user, Listener::Modified},
                              {user, Listener::Modified}}));
}

TEST_F(LinkedGeometry, AUserGeometryLetsGoWhenItIsRemovedAndNeverStandsForItself) {
  bool isAlive;
  Creator& implicit = *Creator::GetFactoryProtectedInterface(factory->GetImplicitGeoFactory());
  // The temporary holders end with this statement, which leaves the user geometry as the sole
  // owner of the client's object. It is made in the implicit factory, and the listener hears
  // nothing of it.
  const HyxKept<HyxUserGeometry> user = HyxKeep(implicit.CreateUserGeometry(
      HyxKept<HyxCurve>(HyxQuery<HyxCurve>(HyxKept<Stick>(new Stick(isAlive)).get())).get()));
  EXPECT_FALSE(user->IsExplicit());
  EXPECT_TRUE(notices.empty());

  HyxOrientable* const oriented = creator.CreateOrientable(user.get(), 1);
  // Each candidate would close a circle: the user geometry itself, an orientable of it, and
  // another user geometry around that orientable.
  for (HyxGeometry* const geometry :
       std::vector<HyxGeometry*>{user.get(), oriented, creator.CreateUserGeometry(oriented)})
    EXPECT_EQ(Refusal([&] { user->SetGeometry(geometry); }), InputError(Input::ObjectCannotBeReferredTo));

  EXPECT_TRUE(isAlive);
  factory->Remove(oriented);
  // The test still holds the user geometry, so the client's object must be released by the removal
  // itself and not by the destruction of its wrapper.
  factory->Remove(user.get());
  EXPECT_FALSE(isAlive);
}

}

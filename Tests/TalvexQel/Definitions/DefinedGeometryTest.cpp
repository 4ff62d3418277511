// Geometry that follows a base or a definition, beyond what all kinds share.
#include "HyxCurveImpl.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxSurfaceImpl.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Definitions.h"
#include "TalvexQel/DumpOf.h"
#include <numeric>

namespace {

// Fixture that lends its tests the protected creating interface of the factory. The base part is
// constructed before this member, so factory can already be asked in the initializer.
struct DefinedGeometry : WithFactory {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

// An offset by d takes a sphere of radius r to the same sphere scaled by 1 + d / r, so the scaled
// sphere gives the exact answers. The offsets 3, -4 and -25 make 1.3, 0.6 and -1.5; the last has
// passed the centre and come out on the other side. The latitudes add both poles and a place just
// beside one, where the derivative along the parallel vanishes or nearly does.
TEST_F(DefinedGeometry, OffsetOfASphereIsOneUpToItsPolesAndBeyondItsCentre) {
  constexpr double radius = 10;
  HyxSurface* const sphere = creator.CreateSphere({}, radius);
  for (const double offset : {3.0, -4.0, -25.0}) {
    for (const double latitude : {0.3, HyxPIBY2 - 1e-4, HyxPIBY2, -HyxPIBY2}) {
      SCOPED_TRACE(testing::Message() << offset << " at " << latitude);
      HyxSurface* const surface = creator.CreateOffsetSurface(offset, sphere);
      // The second parameter is a length on the sphere, so that latitude 0.3 stands at 10 * 0.3 =
      // 3.
      const HyxSurParam at = surface->CreateParam(7, radius * latitude);
      // The sphere is centred on the origin, which is why a bare multiplication by this ratio
      // scales about its centre.
      const double ratio = 1 + offset / radius;
      EXPECT_LT(surface->EvalPoint(at).DistanceTo(ratio * sphere->EvalPoint(at)), 1e-12);
      EXPECT_LT((surface->EvalNormal(at) - sphere->EvalNormal(at)).Norm(), 1e-12);   // both derivatives turn round

      const auto derivativesOf = [&](const HyxSurface& of) {
        std::array<HyxMathVector, 9> d;
        // Slots 0 and 1 take the first derivatives, 2 to 4 the second and 5 to 8 the third, so
        // that one loop can compare them and choose its tolerance by the index.
        of.EvalFirstDeriv(at, d[0], d[1]);
        of.EvalSecondDeriv(at, d[2], d[3], d[4]);
        of.EvalThirdDeriv(at, d[5], d[6], d[7], d[8]);
        return d;
      };
      const auto found = derivativesOf(*surface);
      const auto ofSphere = derivativesOf(*sphere);
      // The derivatives scale by the same ratio as the points, also when it is negative. At the
      // poles and beside them the bound is looser: 1e-5 up to the second order, 1e-4 for the
      // third.
      for (int i = 0; i < 9; ++i)
        EXPECT_LT((found[i] - ratio * ofSphere[i]).Norm(), latitude == 0.3 ? 1e-9 : (i < 5 ? 1e-5 : 1e-4)) << i;
    }
  }
}

// Past the axis of a cylinder just one of the two first derivatives turns round: the one across
// gets the radius 2 - 5 = -3, while the one along the axis stays. Their cross product changes its
// sign with it, unlike on the sphere, where two turns cancel out.
TEST_F(DefinedGeometry, OffsetTurnsItsNormalBeyondOneCentreOfCurvature) {
  HyxSurface* const surface = creator.CreateOffsetSurface(-5, creator.CreateCylinder({}, 2, 0, HyxPI, 0, 1));
  // At angle 0 and height 1 the cylinder has the point (2, 0, 1), and 2 - 5 = -3 gives the
  // expected x.
  EXPECT_LT(surface->EvalPoint(surface->CreateParam(0, 1)).DistanceTo({-3, 0, 1}), 1e-14);
  EXPECT_LT((surface->EvalNormal(surface->CreateParam(0, 1)) + HyxMathI).Norm(), 1e-14);
}

// The offset goes half round the sharp tip of the ellipse in a small part of its parameters.
TEST_F(DefinedGeometry, ATransformedOffsetLiesWithinItsBox) {
  // At the end of its long axis the ellipse has a radius of curvature of 1 * 1 / 10 = 0.1, which
  // is little beside the offset of 1.
  HyxSurface* const wall =
      creator.CreateTabulatedCylinder(creator.CreateEllipse(10, 1, HyxMathOIJ, 3, 9), HyxMathK, 0, 5);
  HyxMathTransformation lift({}, {0, 0, 1});
  const HyxSurface* const surface = creator.CreateLinearTransfoSurface(lift, creator.CreateOffsetSurface(1, wall));
  const HyxMathBox box = surface->GetBoundingBox();
  // The first two arguments of the parameter are fractions of the limits, so 1001 samples run
  // along the whole wall, both ends included, at half its height.
  for (int i = 0; i <= 1000; ++i) {
    const HyxMathPoint point = surface->EvalPoint(HyxSurParam(i / 1000.0, 0.5, surface->GetLimits()));
    // The box can be asked about another box, so the point is passed as one without extent.
    ASSERT_TRUE(box.IsContaining({point.x, point.x, point.y, point.y, point.z, point.z})) << i;
  }
}

// Three surfaces are made on one base, each of which adds 1 to its height in another way. The base
// then gets a new definition, a flat square at height 6, and the surfaces have to show 6 + 1 = 7
// although nobody has told them of the change.
TEST_F(DefinedGeometry, SurfacesFollowANewDefinitionOfTheirBase) {
  HyxNurbsSurface* const base = Sheet::Create(creator);
  HyxMathTransformation lift({}, {0, 0, 1});
  // The procedural surface starts on the middle half of the base in both directions, so its limits
  // have to be brought into those of the new definition as well.
  const HyxSurLimits middle = LimitsOn(*base, 0.25, 0.75, 0.25, 0.75);
  HyxSurface* const surfaces[] = {
      creator.CreateOffsetSurface(1, base),
      creator.CreateLinearTransfoSurface(lift, base),
      creator.CreateProcSurface(new HyxProcSurfaceLinear2D(creator.CreateOffsetSurface(1, base), {}, middle)),
  };
  const HyxMathFunctionXY *x, *y;
  const HyxMathFunctionXY* heights[3];
  // The equations are fetched before the base changes and evaluated after it, so the pointers must
  // stay valid and lead to the new values. Only the third, the height, is kept.
  for (int i = 0; i < 3; ++i) surfaces[i]->GetEquation(1, 1, x, y, heights[i]);

  HyxMathGridOfPoints corners(2, 2);
  // i / 2 and i % 2 run through (0, 0), (0, 1), (1, 0) and (1, 1). The first direction follows x
  // and the second y, so the normal points up and an offset of 1 leads to 7, not to 5.
  for (int i = 0; i < 4; ++i) corners.SetPoint(i / 2, i % 2, HyxMathPoint(i / 2, i % 2, 6));
  base->SetDefinition(HyxKnotVector(1), HyxKnotVector(1), 0, corners, nullptr, HyxParameterizationKept);
  for (int i = 0; i < 3; ++i) {
    SCOPED_TRACE(i);
    EXPECT_EQ(surfaces[i]->GetMaxLimits(), base->GetMaxLimits());
    // The limits need only lie within those of the base, since the procedural surface may cover a
    // part of it; the maximal limits above must be equal.
    EXPECT_TRUE(base->GetMaxLimits().IsContaining(surfaces[i]->GetLimits()));
    EXPECT_NEAR(surfaces[i]->GetBoundingBox().High.z, 7, 1e-9);
    EXPECT_NEAR(heights[i]->Eval(0.5, 0.5), 7, 1e-12);
  }
}

// The surface keeps the very definition that it was given, so limits set on the surface can be
// read from the definition through the old pointer.
TEST_F(DefinedGeometry, ProceduralSurfaceSharesItsLimitsWithItsDefinitionAndFindsPointsWithinThem) {
  HyxSurface* const cylinder = creator.CreateCylinder({}, 1, 0, Hyx2PI, 0, 1);
  auto* const definition = new HyxProcSurfaceLinear2D(cylinder, {}, LimitsOn(*cylinder, 0, 2, 0, 1));
  HyxSurface* const surface = creator.CreateProcSurface(definition);
  surface->SetLimits(LimitsOn(*surface, 0.5, 6, -1, 1));
  HyxSurLimits limits;
  definition->GetLimits(limits);
  EXPECT_EQ(limits, surface->GetLimits());

  // Points repeat after a turn of 6.283: 5.9 and -0.383 are the same place on the cylinder. The
  // limits from 0.5 to 6 are shorter than a turn, so just one answer lies within them, and that
  // one is expected.
  for (const double u : {1.0, 3.0, 4.0, 5.9}) {   // its maximal limits hold most of them twice
    HyxSurParam found;
    ASSERT_TRUE(surface->GetParam(surface->EvalPoint(surface->CreateParam(u, 0.5)), found));
    EXPECT_NEAR(found.GetParamU(), u, 1e-9);
  }
}

TEST_F(DefinedGeometry, ProceduralSurfaceHasKnotsBetweenItsPatchesThatOutliveAChange) {
  HyxSurface* const surface = creator.CreateProcSurface(new TwoPatchDefinition(creator.CreatePlane()));
  // A reference, not a copy: the knots are read through it after the orientation has changed, and
  // the address is compared too. A vector that was built anew on each change would leave clients
  // with a dangling pointer.
  const HyxKnotVector& knots = *surface->GetKnotVectorU();
  surface->SetOrientation(-1);
  EXPECT_TRUE(std::ranges::equal(knots.Knots(), std::array{1.0, 3.0, 6.0}));
  EXPECT_EQ(surface->GetKnotVectorU(), &knots);
  // The definition has several patches in the first direction only, and without inner borders
  // there is no knot vector to give.
  EXPECT_EQ(surface->GetKnotVectorV(), nullptr);
}

// One raised point among 10000 makes a bump that a coarse sampling would step over. Boxes and
// point searches of what is defined on the base still have to find it.
TEST_F(DefinedGeometry, MissesNoSmallBumpOfItsBase) {
  constexpr int count = 100;
  HyxMathGridOfPoints points(count, count);
  // The index splits into row i / 100 and column i % 100, so 31 * 100 + 68 raises the point in row
  // 31 and column 68.
  for (int i = 0; i < count * count; ++i)
    points.SetPoint(i / count, i % count, HyxMathPoint(i / count, i % count, i == 31 * count + 68 ? 20 : 0));
  // 98 borders from 0 to 97 make 97 arcs, and a cubic with single inner knots has 97 + 3 = 100
  // points, as many as the grid has each way.
  std::vector<double> borders(count - 2);
  std::iota(borders.begin(), borders.end(), 0);
  const HyxKnotVector knots(0, count - 2, borders.data(), 2);
  HyxSurface* const base = creator.CreateNurbsSurface(knots, knots, 0, points, nullptr, HyxParameterizationKept);
  // Point 31 weighs most at knot 30, and point 68 at knot 67. A cubic gives it 2/3 there in each
  // direction, so the top is 20 * 4/9, about 8.9 high.
  const HyxMathPoint top = base->EvalPoint(base->CreateParam(30, 67));
  ASSERT_GT(top.z, 8);

  // position is passed by value merely to choose the parameter type, for a surface or a curve, and
  // to receive the answer.
  const auto expectBump = [&](const auto* geometry, auto position) {
    EXPECT_GE(geometry->GetBoundingBox().High.z, top.z);
    EXPECT_EQ(geometry->GetParam(top, position), geometry->HyxOneSolution);
  };
  expectBump(creator.CreateProcSurface(new HyxProcSurfaceLinear2D(base, {}, base->GetLimits())), HyxSurParam());
  // The map is u = 0.6 x - 0.8 y + 48 and v = 0.8 x + 0.6 y + 48. It has the bump at x = 4.4, y =
  // 25.8, which the square of 30 each way contains. The corners reach 48 - 42 = 6 and 48 + 42 =
  // 90, within the base.
  const HyxMathTransformation2D turned{{0.6, 0.8, -0.8, 0.6, 48, 48}};
  const HyxSurLimits square = LimitsOn(*base, -30, 30, -30, 30);
  expectBump(creator.CreateProcSurface(new HyxProcSurfaceLinear2D(base, turned, square)), HyxSurParam());
  // This line keeps the second parameter at 67 and so passes over the top at 30.
  HyxCurve* const overTheTop = creator.CreatePLine(base->CreateParam(0, 67), base->CreateParam(97, 67), base);
  expectBump(creator.CreateProcCurve(new HyxProcLinearTransfoDef(overTheTop)), HyxCrvParam());
}

// Angle 200 lies on the 32nd turn, and -7e5 lies more than 111000 turns before the start, far
// outside the limits. The search must still land on the right turn.
TEST_F(DefinedGeometry, ProceduralCurveFindsItsPointsOnEveryTurnOfAHelixAndKnowsTheirAngles) {
  HyxCurve* const helix = creator.CreateHelix({HyxMathO, HyxMathK}, {3, 0, 0}, 0, 64 * Hyx2PI, 0.1, 1, 0);
  HyxCurve* const curve = creator.CreateProcCurve(new HyxProcLinearTransfoDef(helix, shear));
  for (const double angle : {1.0, 200.0, -7e5}) {
    HyxCrvParam position, found;
    helix->GetParamFromNaturalParam(angle, position);
    ASSERT_TRUE(curve->GetParam(curve->EvalPoint(position), found));
    // A hit on the neighbouring turn would be 6.28 away from the angle, so this tells the turns
    // apart.
    EXPECT_NEAR(curve->GetNaturalParamFromParam(found), angle, 1e-6);
  }
}

TEST_F(DefinedGeometry, KeptSurfaceRefusesWhatIsNoObjectOfAFactory) {
  // The temporary gives up its reference at the end of the statement, so that curve alone holds
  // the object. It was made with new and not by a factory, which is what must be refused.
  const HyxKept<HyxCurve> curve(HyxQuery<HyxCurve>(HyxKept<HyxCurveImpl>(new HyxCurveImpl).get()));
  const HyxKept<HyxSurface> surface(HyxQuery<HyxSurface>(HyxKept<HyxSurfaceImpl>(new HyxSurfaceImpl).get()));
  // Three ways in which such an object can come in: as a linked object of a surface yet to be
  // computed, as a linked object beside a surface already set, and as the result of the
  // computation. The definitions lie on the stack, so a refused creation mustn't delete them.
  MadeDefinition toBeComputed(nullptr, {curve.get()});
  MadeDefinition computed = toBeComputed;
  MadeDefinition computing([&] { return surface.get(); });
  computed.SetSurface(creator.CreatePlane());
  for (MadeDefinition* const definition : {&toBeComputed, &computed, &computing}) {
    EXPECT_EQ(MessageIdOf([&] { creator.CreateSpecSurface(definition); }),
              "GeoObIntValidObject_NotModelisation_ERR_1921");
  }
}

// The plane gets one lock of its own and two by way of the surface. After the surface is removed
// and its last reference is given back, exactly one Unlock may succeed: a second success would
// mean a lock left behind, a failure of the first one too many given back.
TEST_F(DefinedGeometry, KeptSurfaceGivesBackItsOwnLocksOnly) {
  HyxSurface* const plane = creator.CreatePlane();
  HyxSurface* const surface = creator.CreateSpecSurface(new MadeDefinition([&] { return plane; }));
  constexpr unsigned char withLock = 1;
  plane->Lock();
  surface->Lock();
  surface->HyxAddRefFrom(this, withLock);
  // Removed while a reference with a lock is still out, so the release that follows comes to a
  // surface that has already left the model.
  factory->Remove(surface);
  surface->HyxReleaseFrom(this, withLock);
  EXPECT_EQ(ErrorOf([&] { plane->Unlock(); }), "none");
  EXPECT_NE(ErrorOf([&] { plane->Unlock(); }), "none");
}

// A computation that gives no surface leaves the definition with the caller, who may try again
// with it. After a success the result is kept, also by copies, so the count stays at 2.
TEST_F(DefinedGeometry, KeptSurfaceIsComputedOnceAndHeldWithWhatItComesFrom) {
  HyxGeometry* const point = creator.CreateCartesianPoint(1, 2, 3);
  int computations = 0;
  const auto failAtFirst = [&] {
    ++computations;
    return computations == 1 ? nullptr : Sheet::Create(creator);
  };
  // The same point is given twice, and both entries have to come back among the links, before the
  // computed surface.
  auto* const definition = new MadeDefinition(failAtFirst, {point, point});
  EXPECT_EQ(creator.CreateSpecSurface(definition), nullptr);
  HyxSurface* const surface = creator.CreateSpecSurface(definition);
  HyxSurface* const kept = definition->GetSurface();
  EXPECT_EQ(surface->GetGeometricRep(), kept);
  creator.CreateSpecSurface(definition->Duplicate());
  EXPECT_EQ(computations, 2);

  HyxListPtrHyxIQelObject links;
  surface->GetLinks(links, HyxQelDirectLinks);
  EXPECT_EQ(std::vector<HyxIQelObject*>(links.begin(), links.end()), (std::vector<HyxIQelObject*>{point, point, kept}));
  // Limits set on the outer surface have to reach the kept one.
  surface->SetLimits(LimitsOn(*surface, 1, 2, 1, 3));
  EXPECT_EQ(kept->GetLimits(), LimitsOn(*kept, 1, 2, 1, 3));
}

// A client may hold a pointer to the definition, which may know more than its copies do.
TEST_F(DefinedGeometry, KeepsItsDefinitionWhenItIsMovedInPlace) {
  // Duplicate gives a plain MadeDefinition on purpose: if the move put a copy in place of this
  // definition, place would be lost and the address would differ.
  struct Watched : MadeDefinition {
    using MadeDefinition::MadeDefinition;
    HyxSpecSurfaceDef* Duplicate() const override { return new MadeDefinition(*this); }
    void ApplyTransformation(const HyxMathTransformation& move) override { place = move * place; }
    HyxMathPoint place;
  };
  // A quarter turn with a scale of 2 and a shift. On the sheet, parameters double with the scale,
  // so what was at (1, 2) is found at (2, 4) afterwards.
  const HyxMathTransformation move({{{0, -2, 0}, {2, 0, 0}, {0, 0, 2}}}, {1, 2, 3});
  const auto moveInPlace = [&](HyxGeometry* geometry) {
    HyxTransfoManager manager(move, factory, HyxTransfoManager::Replace, nullptr);
    manager.Add(geometry);
    manager.Run();
    EXPECT_EQ(manager.ReadImage(geometry), geometry);
  };

  auto* const kept = new Watched([&] { return Sheet::Create(creator); }, {creator.CreateCartesianPoint(1, 2, 3)});
  HyxSpecSurface* const surface = creator.CreateSpecSurface(kept);
  moveInPlace(surface);
  EXPECT_EQ(surface->GetDefinition(), kept);
  // place starts in the origin, so it must end at the shift (1, 2, 3).
  EXPECT_LT(kept->place.DistanceTo(move * HyxMathPoint()), 1e-15);
  EXPECT_LT(kept->GetSurface()->EvalPoint(surface->CreateParam(2, 4)).DistanceTo(move * Sheet::At(1, 2)), 1e-12);

  auto* const ofCurve = new HyxProcLinearTransfoDef(creator.CreateCircle(2), shear);
  HyxProcCurve* const curve = creator.CreateProcCurve(ofCurve);
  moveInPlace(curve);
  EXPECT_EQ(curve->GetDefinition(), ofCurve);
  // The circle and the shear have both been adapted, yet the result must be the old point, sheared
  // first and moved after.
  EXPECT_LT(curve->EvalPoint(curve->CreateParam(0)).DistanceTo(move * (shear * HyxMathPoint(2, 0, 0))), 1e-12);

  HyxSurface* const base = Sheet::Create(creator);
  auto* const ofSurface = new HyxProcSurfaceLinear2D(base, {}, LimitsOn(*base, 1, 2, 1, 2));
  moveInPlace(creator.CreateProcSurface(ofSurface));
  HyxSurLimits limits;
  ofSurface->GetLimits(limits);
  EXPECT_EQ(limits, LimitsOn(*base, 2, 4, 2, 4));
}

// It keeps and saves only the geometry that it was made on.
TEST_F(DefinedGeometry, HasADefinitionThatRefusesOtherSupports) {
  HyxCurve *const circle = creator.CreateCircle(2), *const otherCircle = creator.CreateCircle(3);
  HyxSurface *const sheet = Sheet::Create(creator), *const otherSheet = Sheet::Create(creator);
  const auto lineOn = [&](HyxSurface* surface) {
    return creator.CreatePLine(surface->CreateParam(1, 1), surface->CreateParam(3, 1), surface);
  };
  HyxPCurve *const edge = lineOn(sheet), *const otherEdge = lineOn(otherSheet);
  const HyxSurLimits part = LimitsOn(*sheet, 1, 2, 1, 2);

  // The creations below take these definitions over; the references stay usable for as long as the
  // three objects exist.
  auto& ofCurve = *new HyxProcLinearTransfoDef(circle, shear);
  auto& ofSurface = *new HyxProcSurfaceLinear2D(sheet, {}, part);
  auto& ofRib = *new HyxSpecBissectorSurfaceDef(nullptr, nullptr, edge, nullptr, edge->GetLimits(), 1, 5);
  const HyxGeometry* const objects[] = {creator.CreateProcCurve(&ofCurve), creator.CreateProcSurface(&ofSurface),
                                        creator.CreateSpecSurface(&ofRib)};
  const auto describe = [&] {
    std::string text;
    for (const HyxGeometry* object : objects) text += DumpOf(*object);
    return text;
  };
  const std::string before = describe();
  // Each support is exchanged once by a setter and once by an assignment. The assignments bring
  // other values too, such as 9 instead of 5, so one that stopped halfway would show in the dump.
  const std::function<void()> changes[] = {
      [&] { ofCurve.SetCurve(otherCircle); },
      [&] { ofCurve = HyxProcLinearTransfoDef(otherCircle); },
      [&] { ofSurface.SetSurface(otherSheet); },
      [&] { ofSurface = HyxProcSurfaceLinear2D(otherSheet, skew, part); },
      [&] { ofRib.SetBissectorData(nullptr, otherEdge, nullptr); },
      [&] { ofRib = HyxSpecBissectorSurfaceDef(nullptr, nullptr, otherEdge, nullptr, edge->GetLimits(), 1, 9); },
  };
  for (size_t i = 0; i < std::size(changes); ++i) {
    EXPECT_EQ(MessageIdOf(changes[i]), "GeoObInOwnedPart") << i;
    EXPECT_EQ(describe(), before) << i;
  }

  // The same circle with the default transformation is accepted, so it is the support and not the
  // assignment that is refused.
  EXPECT_EQ(ErrorOf([&] { ofCurve = HyxProcLinearTransfoDef(circle); }), "none");   // with other values only
}

TEST_F(DefinedGeometry, OwnsItsDefinitionFromTheAnswerOfTheCreationToItsRemoval) {
  struct Watched : HyxProcLinearTransfoDef {
    using HyxProcLinearTransfoDef::HyxProcLinearTransfoDef;
    // A weak pointer to this expires when the definition is destroyed, which makes the deletion
    // visible without touching freed memory.
    std::shared_ptr<int> life = std::make_shared<int>();
  };
  struct Objector : HyxQelEventCallback {
    using HyxQelEventCallback::HyxQelEventCallback;
    void Callback(HyxIQelUnknown*, Notification kind) override {
      // Raises out of the notification, when the curve exists but its creation hasn't returned
      // yet.
      if (kind == Created) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidSurface);
    }
  };
  HyxCurve* const circle = creator.CreateCircle(1);
  auto* const definition = new Watched(circle);
  const std::weak_ptr<int> life = definition->life;
  {
    const Objector objector(factory);
    EXPECT_EQ(Refusal([&] { creator.CreateProcCurve(definition); }), InputError(HyxTalvexInputError::InvalidSurface));
  }
  // An assertion, since the rest of the test uses the definition again.
  ASSERT_FALSE(life.expired());
  EXPECT_EQ(circle->GetUseCount(HyxQelInternalReferences), 0u);

  const HyxKept<HyxProcCurve> curve = HyxKeep(creator.CreateProcCurve(definition));
  EXPECT_EQ(curve->GetDefinition(), definition);
  EXPECT_EQ(curve->GetCurve(), circle);
  EXPECT_EQ(Refusal([&] { creator.CreateProcCurve(definition); }),
            InputError(HyxTalvexInputError::InvalidInputObjectCannotBelongToSeveralObjects));
  // Duplicate isn't overridden here, so the copy is no Watched and can't prolong life, which has
  // to expire below.
  EXPECT_NE(creator.CreateProcCurve(definition->Duplicate()), nullptr);
  const HyxCrvParam at = curve->CreateParam(1);
  factory->Remove(curve.get());
  // curve still holds a reference to the removed object, yet its definition must be gone.
  EXPECT_TRUE(life.expired());
  EXPECT_NE(ErrorOf([&] { curve->EvalPoint(at); }), "none");
}

}

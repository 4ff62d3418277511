// Views, which show geometry as if it had been moved.
#include "NearestPoint/NearestPosition.h"
#include "Talvex/Capture.h"
#include "TalvexQel/Client.h"
#include <random>

namespace {

// Fixture for the tests below. The geometry comes from one factory, reached through its ordinary
// and its protected interface, and is mostly placed on a tilted axis away from the origin, so that
// a lost rotation or translation shows up in the numbers.
struct Views : WithFactory {
  // The cast isn't checked, so T must be the kind that the view shows. HyxKept takes over the
  // reference that GetInstance returns and gives it back when it goes, which ends the view unless
  // something else holds it.
  template <class T> static HyxKept<T> ViewOf(const T* geometry, const HyxMathTransformation& transformation) {
    return HyxKept<T>(static_cast<T*>(GetInstance(geometry, transformation)));
  }

  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  // The three directions are perpendicular unit vectors, and First ^ Second gives Third: (0.8 *
  // 0.8, -0.6 * 0.8, 0.6 * 0.36 + 0.8 * 0.48) = (0.64, -0.48, 0.6). Tests rely on this when they
  // rebuild the third direction from a plane.
  const HyxMathAxis tilted{{1, 2, 3}, {0.6, 0.8, 0}, {-0.48, 0.36, 0.8}, {0.64, -0.48, 0.6}};
  const HyxMathPlane tiltedPlane{tilted.Origin, tilted.First, tilted.Second};
};

// Moves by up to 10 in each direction.
HyxMathTransformation RandomRigidMotion() {
  // The generator has its default seed and lives on between calls, so a whole run repeats exactly,
  // while a test run alone may get other motions than in the whole run.
  static std::mt19937 random;
  std::uniform_real_distribution<double> number(-1, 1);
  const auto vector = [&] { return HyxMathVector(number(random), number(random), number(random)); };
  // The random vectors are neither unit nor perpendicular, so the axes of the result are read back
  // from the plane instead of being taken from these vectors.
  const HyxMathPlane plane(HyxMathO + 10 * vector(), vector(), vector());
  // Taking U ^ V as the third axis keeps the frame right-handed, so this never mirrors. Tests that
  // need a mirror multiply by one.
  return {HyxMathOIJK, {plane.Origin, plane.U, plane.V, plane.U ^ plane.V}};
}

// The tolerance is absolute near zero and relative for long vectors: with a due length of 9 it is
// 1e-11. A NaN fails too, as it compares false.
void ExpectSame(const HyxMathVector& found, const HyxMathVector& due) {
  EXPECT_LE((found - due).Norm(), 1e-12 * (1 + due.Norm()));
}
// Points are compared as vectors from the origin, so the tolerance grows with the distance from
// there.
void ExpectSame(const HyxMathPoint& found, const HyxMathPoint& due) { ExpectSame(found - HyxMathO, due - HyxMathO); }

}

TEST_F(Views, OfCurvesEvaluateAndFindPositions) {
  for (const HyxCurve* curve : std::initializer_list<HyxCurve*>{factory->CreateLine({1, 2, 3}, HyxMathPoint(7, 4, 6)),
                                                                creator.CreateCircle(5, tiltedPlane, 1, 4)}) {
    SCOPED_TRACE(curve->IsA());
    const HyxMathTransformation motion = RandomRigidMotion();
    const HyxKept<HyxCurve> view = ViewOf(curve, motion);
    // A view moves space but not parameters. Only because the limits agree can the same position
    // be given to the view and to the original below.
    EXPECT_EQ(view->GetLimits(), curve->GetLimits());
    EXPECT_EQ(view->GetParamReference(), curve->GetParamReference());
    // Both ends and a point between them, since ends are where a wrong limit shows.
    for (const double ratio : {0.0, 0.3, 1.0}) {
      const HyxCrvParam position(ratio, view->GetLimits());
      EXPECT_EQ(view->CreateParam(position.GetParam()), position);
      const HyxMathPoint moved = motion * curve->EvalPoint(position);
      ExpectSame(view->EvalPoint(position), moved);

      // Derivatives are directions, so they turn with the motion but don't take its translation,
      // unlike the point above.
      const HyxMathVector first = motion * curve->EvalFirstDeriv(position);
      const HyxMathVector second = motion * curve->EvalSecondDeriv(position);
      const HyxMathVector third = motion * curve->EvalThirdDeriv(position);
      ExpectSame(view->EvalFirstDeriv(position), first);
      ExpectSame(view->EvalSecondDeriv(position), second);
      ExpectSame(view->EvalThirdDeriv(position), third);
      HyxMathPoint point;
      HyxMathVector derivatives[3];
      // The same values are asked for again through output pointers and then through a local
      // result, as each is an entry of its own that could forget the motion.
      view->Eval(position, HyxCrvEvalCommand::EvalUpToThirdDerivative, &point, &derivatives[0], &derivatives[1],
                 &derivatives[2]);
      ExpectSame(point, moved);
      ExpectSame(derivatives[0], first);
      ExpectSame(derivatives[1], second);
      ExpectSame(derivatives[2], third);
      HyxCrvEvalLocal local;
      view->Eval(position, HyxCrvEvalCommand::EvalUpToThirdDerivative, local);
      ExpectSame(local.GetPoint(), moved);
      ExpectSame(local.GetThirdDeriv(), third);
      // The search sees the view as any other curve. The point lies on it, so the nearest position
      // must lead back to that point.
      ExpectSame(view->EvalPoint(FindNearestPosition(*view, moved)), moved);

      HyxCrvParam found;
      // This is the inverse of EvalPoint: the point is given where the view shows it, so it has to
      // be moved back before the original can answer.
      EXPECT_EQ(view->GetParam(moved, found), HyxCurve::HyxOneSolution);
      EXPECT_NEAR(found.GetParam(), position.GetParam(), 1e-9);
    }
  }
}

// With sets that hold what was found before, and without those that aren't requested.
TEST_F(Views, OfCurvesEvaluateManyPositions) {
  // The arc spans 3 radians, less than a full turn, so its two ends are different points.
  const HyxCurve* const circle = creator.CreateCircle(5, tiltedPlane, 1, 4);
  const HyxMathTransformation motion = RandomRigidMotion();
  const HyxKept<HyxCurve> view = ViewOf(circle, motion);
  HyxCrvEvalResult found;
  // Leaves 9 points with all derivatives of the unmoved circle in the result. The next call must
  // cut it down to 4 and overwrite them, or the checks find old values.
  circle->Eval(circle->GetLimits(), 9, HyxCrvEvalCommand::EvalUpToThirdDerivative, found);
  view->Eval(view->GetLimits(), 4, HyxCrvEvalCommand::EvalUpToFirstDerivative, found);
  HyxMathSetOfVectors given(4);
  // The null sets belong to what the mask leaves out, so the view must get by without touching
  // them.
  HyxMathSetOfPoints* noPoints = nullptr;
  HyxMathSetOfVectors *noFirst = nullptr, *second = &given;
  view->Eval(view->GetLimits(), HyxMathMaskSecond, noPoints, noFirst, second);
  ASSERT_EQ(found.GetPoints().GetNumberOfPoints(), 4);
  // The sets are passed as pointers that the call could replace. The values must land in the
  // caller's own set, which the loop reads.
  ASSERT_EQ(second, &given);
  for (int i = 0; i < 4; ++i) {
    // Four positions spread evenly with both ends included have the ratios 0, 1/3, 2/3 and 1.
    const HyxCrvParam position(i / 3.0, circle->GetLimits());
    ExpectSame(found.GetPoints().GetPoint(i), motion * circle->EvalPoint(position));
    ExpectSame(found.GetFirstDeriv().GetPoint(i), motion * circle->EvalFirstDeriv(position));
    ExpectSame(given.GetPoint(i), motion * circle->EvalSecondDeriv(position));
  }
}

TEST_F(Views, OfSurfacesEvaluateAndFindPositions) {
  HyxPlane* const plane = creator.CreatePlane(tiltedPlane);
  plane->SetLimits({plane->CreateParam(-2, 1), plane->CreateParam(5, 4), HyxVerificationOn});
  // Maps x to 4 - x, so (1, 2, 3) goes to (3, 2, 3). It reverses orientation, which no random
  // motion does.
  const HyxMathTransformation mirror({{{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}, {4, 0, 0});
  HyxSurEvalCommand command = HyxCrvEvalCommand::EvalUpToThirdDerivative.GetMask();
  // The mask covers points and derivatives only, so normals are ordered separately.
  command.OrderEvalNormal();
  for (const HyxSurface* surface : std::initializer_list<HyxSurface*>{
           plane, creator.CreateSphere(tilted, 3, 1, 5, -1, 1), creator.CreateCylinder(tilted, 3, 1, 4, -1, 4),
           creator.CreateCone(tilted, 0.5, 2, 0, 4, 1, 5)}) {
    SCOPED_TRACE(surface->IsA());
    // Under a mirror the moved normal of the original points opposite to the cross product of the
    // moved derivatives. Both cases are needed to tell a view that recalculates its normal from
    // one that merely moves it.
    for (const HyxMathTransformation& motion : {RandomRigidMotion(), mirror * RandomRigidMotion()}) {
      const HyxKept<HyxSurface> view = ViewOf(surface, motion);
      EXPECT_EQ(view->GetLimits(), surface->GetLimits());
      HyxSurEvalResult grid;
      view->EvalMultiple(view->GetLimits(), 3, 4, command, grid);
      // The grid has 3 by 4 points with both ends included, so index (2, 3) is the end limit. The
      // unequal counts would expose swapped directions.
      const HyxSurParam corner = view->GetEndLimit();
      ExpectSame(grid.GetPoints().GetPoint(2, 3), view->EvalPoint(corner));
      ExpectSame(grid.GetNormals().GetPoint(2, 3), view->EvalNormal(corner));
      for (const double ratio : {0.1, 0.6}) {
        HyxSurParam position;
        // The two ratios differ, 0.1 with 0.9 and 0.6 with 0.4, so that U and V can't be exchanged
        // unnoticed.
        position.SetParam(ratio, 1 - ratio, view->GetLimits());
        const HyxMathPoint moved = motion * surface->EvalPoint(position);
        ExpectSame(view->EvalPoint(position), moved);
        HyxSurEvalLocal due, local;
        surface->EvalLocal(position, command, due);
        view->EvalLocal(position, command, local);
        // The due normal is built from these moved derivatives, which holds for the mirrored
        // motion as well.
        const HyxMathVector du = motion * due.GetFirstDerivU(), dv = motion * due.GetFirstDerivV();
        ExpectSame(view->EvalNormal(position), HyxMathDirection(du ^ dv));
        ExpectSame(local.GetPoint(), moved);
        ExpectSame(local.GetFirstDerivU(), du);
        ExpectSame(local.GetNormal(), HyxMathDirection(du ^ dv));
        ExpectSame(local.GetThirdDerivV3(), motion * due.GetThirdDerivV3());
        HyxMathVector duu, duv, dvv;
        view->EvalSecondDeriv(position, duu, duv, dvv);
        ExpectSame(duv, motion * due.GetSecondDerivUV());

        HyxSurParam found;
        EXPECT_EQ(view->GetParam(moved, found, view->GetLimits()), HyxSurface::HyxOneSolution);
        // Looser than ExpectSame, as a position found from a point carries the rounding of both
        // the motion and its inverse.
        EXPECT_LE(found.DistanceTo(position), 1e-9);
      }
    }
  }
}

TEST_F(Views, MoveWhatTheGeometryIsDefinedBy) {
  const HyxMathTransformation motion = RandomRigidMotion();
  // Every geometry in this test is built on the tilted axis, so one check serves all the kinds
  // that can tell their axis.
  const auto expectMoved = [&](const HyxMathAxis& found) {
    ExpectSame(found.Origin, motion * tilted.Origin);
    ExpectSame(found.First, motion * tilted.First);
    ExpectSame(found.Second, motion * tilted.Second);
    ExpectSame(found.Third, motion * tilted.Third);
  };
  // A plane stores no third direction. U ^ V replaces it, which is right here only because the
  // motion doesn't mirror.
  const auto axisOf = [](const HyxMathPlane& plane) {
    return HyxMathAxis(plane.Origin, plane.U, plane.V, plane.U ^ plane.V);
  };

  const auto line = ViewOf(creator.CreateLine(tilted.Origin, HyxMathDirection(tilted.Third)), motion);
  ExpectSame(line->GetOrigin(), motion * tilted.Origin);
  ExpectSame(line->GetDirection(), motion * tilted.Third);

  const auto circle = ViewOf(creator.CreateCircle(5, tiltedPlane, 1, 4), motion);
  ExpectSame(circle->GetOrigin(), motion * tilted.Origin);
  expectMoved(axisOf(circle->GetAxis()));
  // Sizes and angles are compared exactly, as the view must pass them on without calculating.
  EXPECT_EQ(std::tuple(circle->GetRadius(), circle->GetStartAngle(), circle->GetEndAngle()), std::tuple(5, 1, 4));

  const auto plane = ViewOf(creator.CreatePlane(tiltedPlane), motion);
  expectMoved(axisOf(plane->GetAxis()));
  HyxMathPoint origin;
  HyxMathVector first, second, third;
  plane->GetNormal(origin, third);
  ExpectSame(origin, motion * tilted.Origin);
  ExpectSame(third, motion * tilted.Third);

  const auto sphere = ViewOf(creator.CreateSphere(tilted, 3, 1, 5, -1, 1), motion);
  sphere->GetAxis(origin, first, second, third);
  expectMoved({origin, first, second, third});
  EXPECT_EQ(std::pair(sphere->GetRadius(), sphere->GetMeridianEndAngle()), std::pair(3.0, 1.0));

  HyxCone* const original = creator.CreateCone(tilted, 0.5, 2, 0, 4, 1, 5);
  const auto cone = ViewOf(original, motion);
  expectMoved(cone->GetAxis());
  // The apex isn't among the values the cone is created from, so the due point is taken from the
  // original.
  ExpectSame(cone->GetApex(), motion * original->GetApex());
  EXPECT_EQ(std::pair(cone->GetSemiAngle(), cone->GetEndRuleLength()), std::pair(0.5, 5.0));
}

TEST_F(Views, ShowEveryKindOfPointAndFollowItsChanges) {
  const HyxMathTransformation right({}, {10, 0, 0});
  HyxCartesianPoint* const point = creator.CreateCartesianPoint(1, 2, 3);
  const auto view = ViewOf(point, right);
  // Setting a coordinate on a view does nothing: x stays 1 + 10 = 11.
  view->SetX(50);
  EXPECT_EQ(std::tuple(view->GetX(), view->GetY(), view->GetZ()), std::tuple(11, 2, 3));
  // The view keeps no copy of the coordinates, so a change to the original shows at once: 5 + 10 =
  // 15.
  point->SetX(5);
  EXPECT_EQ(view->GetMathPoint().x, 15);

  HyxLine* const line = factory->CreateLine({1, 2, 3}, HyxMathPoint(7, 2, 3));
  // A point on a curve is shown as a Cartesian point. Parameter 2 on the line along x from 1 gives
  // 3, and the move makes it 13.
  const HyxKept<HyxGeometry> onLine(GetInstance(creator.CreatePointOnCurve(line->CreateParam(2), line), right));
  ASSERT_TRUE(onLine->IsATypeOf(HyxCartesianPointType));
  EXPECT_EQ(static_cast<HyxCartesianPoint*>(onLine.get())->GetX(), 13);

  // A kind that has no view gives null, while a missing geometry is an error. Callers must check
  // for the first.
  EXPECT_FALSE(GetInstance(creator.CreateTorus(tilted, 5, 0, 1, 2, 0, 1), right));
  EXPECT_EQ(ErrorOf([&] { GetInstance(nullptr, right); }), "HyxFatalError");
}

TEST_F(Views, ChangeNothingAndKeepSizesUnderAScaling) {
  HyxCylinder* const cylinder = creator.CreateCylinder(tilted, 3, 0, 4, -1, 4);
  // The scaling doubles positions, yet sizes are those of the original: the radius reads 3,
  // neither 6 nor the 7 set next.
  const auto view = ViewOf(cylinder, {HyxMathO, 2});
  view->SetRadius(7);
  view->SetLimits({view->CreateParam(0, 0), view->CreateParam(1, 1), HyxVerificationOn});
  view->ApplyTransformation({{}, {1, 1, 1}});
  // Neither the original nor the view may have taken on any of the three changes.
  EXPECT_EQ(std::pair(cylinder->GetRadius(), cylinder->GetEndLength()), std::pair(3.0, 4.0));
  EXPECT_EQ(std::pair(view->GetRadius(), view->GetEndLength()), std::pair(3.0, 4.0));

  EXPECT_TRUE(view->GetBoundingBox().IsEmpty());
  EXPECT_EQ(&view->GetToleranceObject(), &cylinder->GetToleranceObject());
  // The capture must start before the call, which answers with a fixed value and reports itself on
  // the error output.
  Capture errors(HyxQelOutput::GetErr());
  EXPECT_EQ(view->IsLinear(), HyxIsoU);
  EXPECT_EQ(errors.Take(), "HyxGeometryTmp : Method IsLinear not yet implemented \n");
}

TEST_F(Views, EmptyWhatTheyDontAnswer) {
  HyxLine* const line = factory->CreateLine({1, 2, 3}, HyxMathPoint(7, 2, 3));
  const auto view = ViewOf(line, {});
  // The box starts out filled, so it can only be empty afterwards if the view has emptied it.
  HyxMathBox box(1, 2, 1, 2, 1, 2);
  view->GetBox(view->GetLimits(), box);
  EXPECT_TRUE(box.IsEmpty());

  const HyxMathFunctionX *x, *y, *z;
  line->Lock();
  // The line's own equation fills the pointers first, so that nulls afterwards are the view's
  // doing. The line is locked while its equation is in use.
  line->GetGlobalEquation(x, y, z);
  view->GetGlobalEquation(x, y, z);
  line->Unlock();
  EXPECT_FALSE(x || y || z);

  HyxListPtrHyxIQelObject links;
  // The list must come back empty, so the view clears what the caller had in it and doesn't name
  // the line it shows.
  links.Append(line);
  view->GetLinks(links, HyxQelDirectLinks);
  EXPECT_EQ(links.Size(), 0);
}

// Also through Clone, for a view of a view, and from one factory into another.
TEST_F(Views, AreCopiedAsWhatTheyShow) {
  // Triples distances from (-1, 2, 0), so (1, 2, 3) goes to (5, 2, 9). Unlike the views' answers,
  // a copy has to take on the new sizes.
  const HyxMathTransformation tripled(HyxMathPoint(-1, 2, 0), 3);
  const HyxMathTransformation mirror({{{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}, {4, 0, 0});
  const HyxMathTransformation shear({{{1, 0.5, 0}, {0, 1, 0}, {0, 0, 1}}}, {});
  HyxGeoFactory* const other = HyxCreateQelContainer();
  HyxPlane* const plane = creator.CreatePlane(tiltedPlane);
  plane->SetLimits({plane->CreateParam(-2, 1), plane->CreateParam(5, 4), HyxVerificationOn});
  for (const HyxGeometry* geometry : std::initializer_list<HyxGeometry*>{
           factory->CreateLine({1, 2, 3}, HyxMathPoint(31, 42, 3)), creator.CreateCircle(5, tiltedPlane, 1, 4), plane,
           creator.CreateSphere(tilted, 3, 1, 5, -1, 1), creator.CreateCylinder(tilted, 3, 1, 4, -1, 4),
           creator.CreateCone(tilted, 0.5, 2, 0, 4, 1, 5)}) {
    SCOPED_TRACE(geometry->IsA());
    for (const HyxMathTransformation& motion : {tripled, mirror * RandomRigidMotion()}) {
      const HyxKept<HyxGeometry> view = ViewOf(geometry, motion), further = ViewOf(view.get(), tripled);
      // The inner motion applies first, so a view of the first view shows the original under
      // tripled * motion.
      for (const auto& [source, shown] : {std::pair(view.get(), motion), {further.get(), tripled * motion}}) {
        for (HyxGeoFactory* const target : {factory, other}) {
          HyxGeometry* const copy = HyxGeoFactoryProtected::GetFactoryProtectedInterface(target)->Clone(source);
          EXPECT_TRUE(copy->IsExplicit());
          // A copy may have other parameters than its source, for instance when lengths triple. So
          // each side is evaluated at its own limits, and only the points are compared.
          const auto expectMoved = [&](const auto* original, const auto* moved) {
            for (const auto& [from, to] : {std::pair(original->GetStartLimit(), moved->GetStartLimit()),
                                           {original->GetEndLimit(), moved->GetEndLimit()}})
              EXPECT_LE(moved->EvalPoint(to).DistanceTo(shown * original->EvalPoint(from)), 1e-9);
          };
          if (geometry->IsATypeOf(HyxCurveType))
            expectMoved(static_cast<const HyxCurve*>(geometry), static_cast<const HyxCurve*>(copy));
          else expectMoved(static_cast<const HyxSurface*>(geometry), static_cast<const HyxSurface*>(copy));
        }
      }
    }
    // A sheared line or plane is still a line or plane. The other kinds lose their form, a circle
    // becoming an ellipse, so copying them must fail.
    if (geometry->IsATypeOf(HyxLineType) || geometry->IsATypeOf(HyxPlaneType)) continue;
    HyxGeometry* last = nullptr;
    while (HyxGeometry* const next = factory->Next(last)) last = next;
    EXPECT_NE(ErrorOf([&] { creator.Clone(ViewOf(geometry, shear).get()); }), "none");
    // Nothing may follow the geometry that was last before the attempt, so a refused copy leaves
    // no half-made object behind.
    EXPECT_EQ(factory->Next(last), nullptr);
  }
  HyxCloseQelContainer(other);
}

TEST_F(Views, AreConfusedWithTheGeometryThatIsMovedThere) {
  const auto expectConfused = [&](const auto* geometry) {
    SCOPED_TRACE(geometry->IsA());
    for (const HyxMathTransformation& motion : {RandomRigidMotion(), HyxMathTransformation(HyxMathPoint(1, 2, 3), 7)}) {
      const auto view = ViewOf(geometry, motion);
      EXPECT_EQ(geometry->IsConfused(motion, view.get(), nullptr), 1);
      // A view of the view without further motion lies in the same place and must give the same
      // answer.
      EXPECT_EQ(geometry->IsConfused(motion, ViewOf(view.get(), {}).get(), nullptr), 1);
      // This asks about a motion other than the one shown, which proves that the answer isn't
      // simply 1 for every view.
      EXPECT_EQ(geometry->IsConfused({{}, {0.01, 0.01, 0.01}}, view.get(), nullptr), 0);
      EXPECT_EQ(view->IsConfused(motion, geometry, nullptr), 0);   // a view doesn't compare
    }
  };
  expectConfused(factory->CreateLine({1, 2, 3}, HyxMathPoint(7, 4, 6)));
  expectConfused(creator.CreateCircle(5, tiltedPlane, 1, 4));
  expectConfused(creator.CreateCylinder(tilted, 3, 1, 4, -1, 4));
  HyxPlane* const plane = creator.CreatePlane(tiltedPlane);
  plane->SetLimits({plane->CreateParam(-2, 1), plane->CreateParam(5, 4), HyxVerificationOn});
  expectConfused(plane);
}

TEST_F(Views, UnderATransformationWithoutInverseFindNoPosition) {
  HyxLine* const line = creator.CreateLine(HyxMathO, HyxMathDirection(HyxMathK));
  // Flattens z, so the whole line along z falls onto the origin. Even that point then belongs to
  // no single parameter, and the answer is no solution instead of an error.
  const auto flat = ViewOf(line, {{{{1, 0, 0}, {0, 1, 0}, {0, 0, 0}}}, {}});
  HyxCrvParam position;
  EXPECT_EQ(flat->GetParam(HyxMathO, position), HyxCurve::HyxNoSolution);
  // The direction shrinks to a zero vector, which has no direction of its own. The view answers
  // with the x direction.
  ExpectSame(flat->GetDirection(), HyxMathI);
}

TEST_F(Views, HoldTheGeometryUntilTheyAreReleased) {
  HyxLine* const line = factory->CreateLine({1, 2, 3}, HyxMathPoint(7, 2, 3));
  // Adding and releasing a reference leaves the count as it was, and Release tells what it is.
  const auto uses = [&] {
    line->AddRef();
    return line->Release();
  };
  const auto before = uses();
  auto view = ViewOf(line, {{}, {10, 0, 0}});
  auto* const object = static_cast<HyxGeometryTmp*>(view->GetImpl());
  EXPECT_EQ(object->GetMatrix().Vector.x, 10);
  // GetReference returns a counted reference. HyxKept gives it back at once, or the count below
  // would be one too high.
  EXPECT_EQ(HyxKept<HyxGeometry>(object->GetReference()).get(), line);
  EXPECT_EQ(uses(), before + 1);
  view.reset();
  EXPECT_EQ(uses(), before);

  view = ViewOf(line, {});
  const auto expectSameRefusal = [&] {
    HyxCrvParam position;
    const auto errorOf = [&](const HyxLine* asked) { return ErrorOf([&] { asked->GetParam(HyxMathO, position); }); };
    // Without this, the next check would also pass if neither of them failed.
    EXPECT_NE(errorOf(line), "none");
    EXPECT_EQ(errorOf(view.get()), errorOf(line));
  };
  // The view still holds its reference while the line is removed and then its factory closed.
  // After each step it must refuse in the same way as the line itself.
  factory->Remove(line);
  expectSameRefusal();
  HyxCloseQelContainer(factory);
  expectSameRefusal();
}

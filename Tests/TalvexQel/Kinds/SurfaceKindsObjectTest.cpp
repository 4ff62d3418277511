// What every kind of surface must do as an object among others.
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelObject.h"
#include "TalvexQel/DumpOf.h"
#include "TalvexQel/SurfaceKinds.h"

namespace {

// Calls operations of every sort. They may answer or raise, but must not crash.
void AskEverything(HyxSurface& surface, const HyxSurLimits& limits, const HyxSurParam& position,
                   HyxGeoFactory* factory) {
  HyxSurParam found;
  HyxMathBox box;
  HyxSurEvalResult result;
  HyxMathTransformation1D mapping;
  HyxMathTransformation2D* map;
  const HyxMathFunctionXY* equation;
  double running;
  // Read outside Caught, so these two calls must not raise, even when the surface has been
  // removed.
  const int i = position.GetPatchNumberU(), j = position.GetPatchNumberV();
  const std::function<void()> questions[] = {
      [&] { surface.EvalPoint(position); },
      [&] { surface.EvalNormal(position); },
      [&] { surface.EvalMultiple(limits, 2, 2, upToThirdDerivatives, result); },
      [&] { surface.CreateParam(0, 0); },
      [&] { position.GetParams(); },
      [&] { surface.GetLimits(); },
      [&] { surface.GetStartLimit(); },
      [&] { surface.GetInternalMaxLimits(i, j); },
      [&] { surface.SetLimits(limits); },
      [&] { surface.GetParam(HyxMathO, found); },
      [&] { surface.GetParamOnIsopar(HyxMathO, HyxIsoU, position, position, running); },
      [&] { surface.Compare(position, position); },
      [&] { surface.GetBox(limits, box); },
      [&] { surface.GetBoundingBox(); },
      [&] { surface.GetKnotVectorU(); },
      [&] { surface.GetKnotVectorV(); },
      [&] { delete surface.GetNumberOfComponent(); },
      [&] { surface.IsClosedU(); },
      [&] { surface.IsClosedV(); },
      [&] { surface.IsLinear(); },
      [&] { surface.IsCircular(); },
      [&] { surface.GetGeometricRep(); },
      [&] { surface.GetMappingU(mapping); },
      [&] { surface.GetMappingV(mapping); },
      [&] {
        // If Lock raises, Unlock is skipped; otherwise the pair leaves the lock count as it was.
        surface.Lock();
        surface.Unlock();
      },
      [&] {
        // Both calls belong to one question: when GetEquation raises, Eval is skipped and doesn't
        // touch the unset pointer. One pointer serves for all three components, as their values
        // don't matter here.
        surface.GetEquation(i, j, equation, equation, equation);
        equation->Eval(0, 0);
      },
      [&] { surface.IsInvariant({}, nullptr); },
      [&] { surface.ExtractIsoParametricCurve(HyxIsoV, position, factory); },
      [&] { surface.CreateOffset(factory, 0.01, limits, map); },
      [&] { DumpOf(surface); },
  };
  // Each question has its own Caught, so one that raises doesn't keep the later ones from being
  // asked.
  for (const auto& question : questions) Caught(question);
}

}

TEST_P(SurfaceKindTest, IsConfusedWithItsTwinUnlessThatIsMovedAway) {
  const HyxSurface* const twin = kind.make(creator);
  const HyxMathPoint2D at = At(window, 0.37, 0.71);
  // Starts as a map that doubles and shifts, taking (1, 1) to (3, 3), so the check below can tell
  // whether IsConfused has filled it in. Twins share their parameters, so the result must leave
  // the position where it is.
  HyxMathTransformation2D map{{2, 0, 0, 2, 1, 1}};
  EXPECT_TRUE(surface->IsConfused({}, twin, &map));
  EXPECT_LT((map * at).DistanceTo(at), 1e-9);
  EXPECT_TRUE(surface->IsInvariant({}, nullptr));

  // The shift goes along the normal, because a plane shifted within itself would still coincide
  // with its twin. Three times the resolution is clearly more than is taken as equal.
  const HyxMathTransformation lift({}, surface->EvalNormal(Param(at)) * (3 * resolution));
  EXPECT_FALSE(surface->IsConfused(lift, twin, &map));
  EXPECT_FALSE(surface->IsInvariant(lift, nullptr));
  EXPECT_EQ(Refusal([&] { surface->IsConfused({}, nullptr, nullptr); }),
            InputError(HyxTalvexInputError::InvalidPointer));
}

TEST_P(SurfaceKindTest, HasIsoParametricCurvesFromLimitToLimit) {
  const Box part = Part(window, 0.13, 0.9, 0.21, 0.83);
  surface->SetLimits(LimitsOf(part));
  for (const HyxIsoParameter iso : {HyxIsoU, HyxIsoV}) {
    SCOPED_TRACE(iso);
    // HyxIsoU holds U at 0.37 of the part and lets the ratio run along V; HyxIsoV holds V at 0.71
    // and runs along U. The curve is extracted at ratio 0.4 but must span the whole part, so only
    // the held parameter of that position counts.
    const auto along = [&](double ratio) { return iso == HyxIsoU ? At(part, 0.37, ratio) : At(part, ratio, 0.71); };
    const HyxCurve* const curve = surface->ExtractIsoParametricCurve(iso, Param(along(0.4)), factory);
    ASSERT_TRUE(curve);
    const double low = curve->GetStartLimit().GetParam();
    const double high = curve->GetEndLimit().GetParam();
    // The step is 1/16, which binary holds exactly, so the loop reaches ratio 1 itself after 17
    // samples.
    for (double ratio = 0; ratio <= 1; ratio += 0.0625) {
      const HyxMathPoint onCurve = curve->EvalPoint(curve->CreateParam(std::lerp(low, high, ratio)));
      EXPECT_LT(onCurve.DistanceTo(PointAt(along(ratio))), resolution) << ratio;
    }
    // Reads as an implication: if the surface calls itself linear in this direction, the curve
    // must be a line. The next check does the same for circles.
    EXPECT_TRUE(surface->IsLinear() != iso || curve->IsATypeOf(HyxLineType));
    EXPECT_TRUE(surface->IsCircular() != iso || curve->IsATypeOf(HyxCircleType));
  }
  EXPECT_EQ(Refusal([&] { surface->ExtractIsoParametricCurve(HyxIsoNone, surface->GetStartLimit(), factory); }),
            InputError(HyxTalvexInputError::InvalidInputValueBeetweenI));
  EXPECT_EQ(Refusal([&] { surface->ExtractIsoParametricCurve(HyxIsoU, surface->GetStartLimit(), nullptr); }),
            InputError(HyxTalvexInputError::InvalidPointer));
}

TEST_P(SurfaceKindTest, HasAnOffsetWithTheSameParameters) {
  const Box part = Part(window, 0.13, 0.9, 0.21, 0.83);
  HyxMathTransformation2D unused;
  // Starts non-null, so that a null afterwards shows the call has set it: the offset keeps the
  // parameters and needs no map.
  HyxMathTransformation2D* map = &unused;
  const HyxSurface* const offset = surface->CreateOffset(factory, -0.05, LimitsOf(part), map);
  EXPECT_FALSE(map);
  EXPECT_EQ(offset->GetLimits(), LimitsOf(part));
  EXPECT_EQ(offset->IsATypeOf(HyxPlaneType), surface->IsATypeOf(HyxPlaneType));
  for (const HyxMathPoint2D& at : Grid(part, 2)) {
    // A negative offset goes against the normal: where the normal is (0, 0, 1) and z is 1, the
    // offset surface has z 0.95 at the same u and v.
    const HyxMathPoint due = PointAt(at) - 0.05 * surface->EvalNormal(Param(at));
    EXPECT_LT(offset->EvalPoint(offset->CreateParam(at.x, at.y)).DistanceTo(due), 1e-9);
    HyxSurParam found;
    ASSERT_EQ(offset->GetParam(due, found), HyxSurface::HyxOneSolution);
    EXPECT_LT(offset->EvalPoint(found).DistanceTo(due), 1e-7);
  }
}

TEST_P(SurfaceKindTest, CountsLocksAndKeepsItsEquationsBeyondThem) {
  HyxQelObject& object = *surface->IsQelKb();
  const HyxMathFunctionXY *x, *y, *z;
  surface->Lock();
  surface->OpenEquation();
  surface->GetGlobalEquation(x, y, z);
  surface->CloseEquation();
  EXPECT_TRUE(object.IsLocked(nullptr));
  surface->Unlock();
  EXPECT_FALSE(object.IsLocked(nullptr));
  // One Lock allows one Unlock; a second must raise.
  EXPECT_TRUE(Caught([&] { surface->Unlock(); }));

  const HyxMathPoint2D at = At(window, 0.37, 0.71);
  EXPECT_NEAR(z->Eval(at.x, at.y), PointAt(at).z, 1e-9);
  // The copy is made before the optional data are destroyed, and z isn't used after that. The copy
  // is freed at the end of the test, when the container is already closed, so its destructor has
  // to work then too.
  const std::unique_ptr<HyxMathFunctionXY> duplicate(z->Duplicate());
  object.DestroyOptData();
  EXPECT_FALSE(object.IsOptData());
  EXPECT_NEAR(duplicate->Eval(at.x, at.y), PointAt(at).z, 1e-9);

  HyxCloseQelContainer(factory);
  Caught([&] { duplicate->Eval(at.x, at.y); });   // it doesn't dangle
}

TEST_P(SurfaceKindTest, DumpsTheSameInEveryFactoryAndShowsAChange) {
  HyxGeoFactory* const other = HyxCreateQelContainer();
  const std::string dump = DumpOf(*kind.make(*Creator::GetFactoryProtectedInterface(other)));
  HyxCloseQelContainer(other);
  EXPECT_EQ(DumpOf(*surface), dump);

  surface->SetOrientation(-1);
  EXPECT_NE(DumpOf(*surface), dump);
  EXPECT_EQ(Refusal([&] { surface->SetOrientation(0); }), InputError(HyxTalvexInputError::InvalidInputOrientation));
  // The refused orientation 0 has left the -1 in place.
  EXPECT_EQ(surface->GetOrientation(), -1);
  // Orientation goes back to 1 first, so that the -1 can't account for the difference in the dump
  // below.
  surface->SetOrientation(1);
  surface->SetLimits(LimitsOf(Part(window, 0, 1 - 1e-9, 0, 1)));
  EXPECT_NE(DumpOf(*surface), dump);
}

TEST_P(SurfaceKindTest, HoldsItsLinksUntilItIsRemovedAndCanBeAskedThen) {
  HyxListPtrHyxIQelObject links;
  surface->GetLinks(links, HyxQelDirectLinks);
  // Keeps each support alive together with its use count from before the removal, as the counts
  // are read again after it. A surface without direct links leaves this empty, and the loop below
  // then checks nothing.
  std::vector<std::pair<HyxKept<HyxIQelObject>, unsigned>> supports;
  for (HyxIQelObject* link : links) supports.emplace_back(HyxKeep(link), link->GetUseCount(HyxQelInternalReferences));

  const HyxSurLimits limits = LimitsOf(window);
  const HyxSurParam position = Param(At(window, 0.37, 0.71));
  // This reference keeps the object in memory after Remove, so the raw pointer surface can still
  // be used. The limits and the position are made earlier, from the surface while it is alive.
  const HyxKept<HyxSurface> kept = HyxKeep(surface);
  factory->Remove(surface);
  for (const auto& [support, references] : supports)
    EXPECT_LT(support->GetUseCount(HyxQelInternalReferences), references);
  EXPECT_TRUE(Caught([&] { surface->SetLimits(limits); }));
  // Asked twice: once when the surface has been removed from a living container, and again when
  // the container is closed as well.
  AskEverything(*surface, limits, position, factory);
  HyxCloseQelContainer(factory);
  AskEverything(*surface, limits, position, factory);
}

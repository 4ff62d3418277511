// Geometry that reaches as far as the model does, when the model gets another size.
#include "HyxQelContainer.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"
#include <array>

namespace {

using Bounds = std::array<double, 4>;

// A curve has two bounds and the last two elements stay 0, so the comparison can run over four
// values for curves and surfaces alike.
Bounds BoundsOf(const HyxCrvLimits& limits) { return {limits.GetLowParam(), limits.GetHighParam()}; }
Bounds BoundsOf(const HyxSurLimits& limits) {
  Bounds bounds;
  // The order is low u, low v, high u, high v, which the last test relies on when it names single
  // elements.
  limits.GetExtremities(bounds[0], bounds[1], bounds[2], bounds[3]);
  return bounds;
}

class ModelSize : public WithFactory {
protected:
  // Everything that was made before has the limits of what is made now.
  template <class Kind> void ExpectLimitsAsNew(const Kind& kind, const auto& geometry) {
    SCOPED_TRACE(kind.name);
    // The reference is made after the resize and stays in the factory, so the next resize meets it
    // as well.
    const auto* const fresh = kind.make(creator);
    const auto expectSame = [](const Bounds& bounds, const Bounds& expected) {
      // The tolerance grows with the value: 1e-9 at a bound of 0, about 1e-3 at a bound of 1e6.
      for (int i = 0; i < 4; ++i) EXPECT_NEAR(bounds[i], expected[i], 1e-9 * (1 + std::abs(expected[i])));
    };
    expectSame(BoundsOf(geometry.GetLimits()), BoundsOf(fresh->GetLimits()));
    expectSame(BoundsOf(geometry.GetMaxLimits()), BoundsOf(fresh->GetMaxLimits()));
  }

  HyxQelContainer* const container = HyxQelContainer::GetContainer(factory, HyxQelImplicit);
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

}

TEST_F(ModelSize, IsFollowedByAllThatOnlyTheModelEnds) {
  std::vector<HyxCurve*> curves;
  std::vector<HyxSurface*> surfaces;
  for (const CurveKind& kind : CurveKinds()) curves.push_back(kind.make(creator));
  for (const SurfaceKind& kind : SurfaceKinds()) surfaces.push_back(kind.make(creator));
  // The same objects go to 1e6 first and then down to 1e5, so limits that could only grow would
  // fail in the second pass.
  for (const double size : {1e6, 1e5}) {
    SCOPED_TRACE(size);
    container->AdaptScale(size);
    // The index pairs each object with the kind that made it, so the list of kinds must keep its
    // order from call to call.
    for (size_t i = 0; i < curves.size(); ++i) ExpectLimitsAsNew(CurveKinds()[i], *curves[i]);
    for (size_t i = 0; i < surfaces.size(); ++i) ExpectLimitsAsNew(SurfaceKinds()[i], *surfaces[i]);
  }
}

TEST_F(ModelSize, LetsTheDatumPlaneTakePointsFartherOut) {
  const auto* const datum = static_cast<const HyxPlane*>(creator.GetDatum(HyxGeoFactory::OIJ));
  HyxCurve* const line = creator.CreateLine(HyxMathO, HyxMathI);
  HyxSurface* const wall = creator.CreateTabulatedCylinder(line, HyxMathK, 0, 3);
  bool isReversed;
  HyxSurface* const part =
      creator.CreateTabulatedCylinder(line, {-1, 5, line->GetParamReference()}, HyxMathK, 0, 3, isReversed);
  HyxSurParam position;
  // Plane, line and wall exist before the resize. The same point must be out of reach here and be
  // found on the same plane once the scale is 1e6.
  EXPECT_EQ(datum->GetParam({5e6, 0, 0}, position), HyxSurface::HyxNoSolution);
  container->AdaptScale(1e6);
  EXPECT_EQ(datum->GetParam({5e6, 0, 0}, position), HyxSurface::HyxOneSolution);
  EXPECT_EQ(wall->GetParam({5e6, 0, 2}, position), HyxSurface::HyxOneSolution);
  // This surface was cut at -1 and 5, which are limits of its own and not the model's, so the
  // larger model must leave the end at 5.
  EXPECT_EQ(part->GetLimits().GetEndParam().GetParamU(), 5);
}

TEST_F(ModelSize, IsThatOfTheCurvesThatSurfacesGive) {
  container->AdaptScale(1e6);
  HyxCurve* const arc = creator.CreateCircle(50, HyxMathPlane({3e6, 0, 0}, HyxMathI, HyxMathJ), 0, 2);
  const HyxSurface* const wall = creator.CreateTabulatedCylinder(arc, HyxMathK, 0, 8);
  const HyxCurve* const across = wall->ExtractIsoParametricCurve(HyxIsoV, wall->CreateParam(1, 1), factory);
  EXPECT_TRUE(across->IsATypeOf(HyxCircleType));
}

// Nothing is left of the limits in v, which lie beyond the smaller model.
TEST_F(ModelSize, EndsWhatReachedFartherSoThatItCanBeMoved) {
  container->AdaptScale(1e6);
  HyxSurface* const surfaces[] = {creator.CreatePlane(), creator.CreateCone(HyxMathOIJK, 0.4, 50, 0, Hyx2PI, 0, 60)};
  for (HyxSurface* const surface : surfaces)
    surface->SetLimits({surface->CreateParam(1, 1e7), surface->CreateParam(2, 2e7), HyxVerificationOn});
  container->AdaptScale(1e5);
  for (HyxSurface* const surface : surfaces) {
    HyxTransfoManager manager({{}, {1, 2, 3}}, factory, HyxTransfoManager::Replace, nullptr);
    manager.Add(surface);
    EXPECT_EQ(Refusal([&] { manager.Run(); }).first, "none") << surface->IsA();
    const Bounds maximal = BoundsOf(surface->GetMaxLimits());
    // In u the limits 1 and 2 survive, while v falls back to the whole maximal range. The
    // comparison is exact, without a tolerance.
    EXPECT_EQ(BoundsOf(surface->GetLimits()), (Bounds{1, maximal[1], 2, maximal[3]})) << surface->IsA();
  }
}

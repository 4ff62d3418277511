// What the rows of CurveKinds() that lie on a surface must do besides.
#include "Allocations.h"
#include "HyxGeometrySubdType.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Listener.h"

namespace {

// A row added to CurveKinds() is tested here without further registration as soon as its type
// counts as a HyxPCurveType.
std::vector<CurveKind> PCurveKinds() {
  std::vector<CurveKind> kinds = CurveKinds();
  std::erase_if(kinds, [](const CurveKind& kind) { return !HyxGeometrySubdType(kind.type, HyxPCurveType); });
  return kinds;
}

class PCurveKindTest : public WithFactory, public testing::WithParamInterface<CurveKind> {
protected:
  // Ratio 0 is the row's low parameter and 1 its high one, so a row from 2 to 6 gives 3 at ratio
  // 0.25.
  HyxCrvParam At(double ratio) const { return curve->CreateParam(std::lerp(kind.low, kind.high, ratio)); }

  // Asks for one order from 0 to 3 alone. The command is the single bit 1 << order, and the result
  // lands in the slot of that number: order 2 sends command 4 and reads values[2]. Order 0 comes
  // from the surface position instead, as a vector from the UV origin, and values[0] is not used.
  HyxMathVector2D DerivUV(const HyxCrvParam& at, int order) const {
    HyxSurParam point;
    HyxMathVector2D values[4];
    curve->Eval(at, HyxCrvEvalCommand(1 << order), &point, values + 1, values + 2, values + 3);
    return order == 0 ? point.GetParams() - HyxMathPoint2D() : values[order];
  }

  // The order of these members matters, as each initializer uses the ones above it: the creator
  // and the row make the curve, and the curve gives the surface. That surface is the one at the
  // start; it stays the old one after a SetSurface.
  const CurveKind& kind = GetParam();
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxPCurve* const curve = static_cast<HyxPCurve*>(kind.make(creator));
  HyxSurface* const surface = curve->GetSurface();
};

TEST_P(PCurveKindTest, IsWhereItsSurfaceIsAtItsPositions) {
  for (const double ratio : {0.0, 0.21, 0.58, 0.93, 1.0}) {
    const HyxCrvParam at = At(ratio);
    HyxSurParam position;
    HyxMathPoint point;
    HyxMathVector third;
    // The 7s are markers. The first Eval orders the point only, so it must leave this derivative
    // as it is although it gets a place for it.
    HyxMathVector2D unordered(7, 7);
    const auto evaluate = [&] {
      curve->Eval(at, HyxCrvEvalCommand::EvalPoint, &position, &unordered);
      curve->Eval(at, HyxCrvEvalCommand::EvalUpToThirdDerivative, &point, nullptr, nullptr, &third);
    };
    // The first call runs uncounted, so that anything built on first use is there already. The
    // repeat must allocate nothing; where no count is available, value_or(0) lets the check pass.
    evaluate();
    EXPECT_EQ(AllocationsOf(evaluate).value_or(0), 0);
    EXPECT_EQ(position.GetReference(), surface->GetParamReference());
    EXPECT_LT(surface->EvalPoint(position).DistanceTo(point), 1e-10) << ratio;
    EXPECT_EQ(unordered.x, 7);
  }
}

TEST_P(PCurveKindTest, HasDerivativesAndEquationsInUV) {
  constexpr double h = 1e-5;
  const HyxMathFunctionX *ofArc[2], *global[2];
  curve->Lock();
  curve->GetGlobalEquation(global[0], global[1]);
  for (const HyxCrvParam& at : {At(0.21), At(0.58), At(0.93)}) {
    for (int order = 1; order <= 3; ++order) {
      const auto below = [&](double step) { return DerivUV(curve->CreateParam(at.GetParam() + step), order - 1); };
      const HyxMathVector2D derivative = DerivUV(at, order);
      // Each order is checked against the central difference of the order below it, so the first
      // derivative rests on the position, the second on the first and the third on the second.
      const HyxMathVector2D difference = (below(h) - below(-h)) / (2 * h);
      EXPECT_LT((derivative - difference).Norm(), 1e-6 * (1 + derivative.Norm())) << "order " << order << " at " << at;
    }
    curve->GetEquation(at.GetArcNumber(), ofArc[0], ofArc[1]);
    for (int i = 0; i < 2; ++i) {
      // The equation of an arc takes the local parameter and the global one the global parameter;
      // both must give the same U (i = 0) or V (i = 1).
      for (const auto& [f, t] : {std::pair(ofArc[i], at.GetLocalParam()), std::pair(global[i], at.GetParam())}) {
        EXPECT_NEAR(f->Eval(t), DerivUV(at, 0)[i], 1e-10);
        EXPECT_NEAR(f->EvalSecondDeriv(t), DerivUV(at, 2)[i], 1e-8);
      }
    }
  }
  const int missing = curve->GetMaxLimits().GetHighArcNumber() + 1;
  EXPECT_EQ(Refusal([&] { curve->GetEquation(missing, ofArc[0], ofArc[1]); }),
            InputError(HyxTalvexInputError::InvalidInputValueBeetweenI));
  curve->Unlock();
}

TEST_P(PCurveKindTest, CoversABoxOfItsSurface) {
  HyxSurLimits box, samples;
  curve->GetBoundingBoxUV({At(0.1), At(0.8), HyxVerificationOn}, box);
  for (int i = 10; i <= 80; ++i) samples.AddInside(HyxMathPoint2D(DerivUV(At(i / 100.0), 0)));
  EXPECT_EQ(box.GetReference(), surface->GetParamReference());
  EXPECT_TRUE(box.IsContaining(samples, 1e-10));
  // The reverse check keeps the box from being too loose. Curves with a knot vector get more
  // slack, 1 in place of 0.1.
  EXPECT_TRUE(samples.IsContaining(box, curve->GetKnotVector() ? 1 : 0.1));

  // The box still holds the earlier result here, so empty limits must clear it.
  curve->GetBoundingBoxUV({}, box);
  EXPECT_TRUE(box.IsEmpty());
}

TEST_P(PCurveKindTest, HasAnImageInSpaceThatKeepsStepWithIt) {
  constexpr int count = 41;
  curve->SetLimits({At(0.3), At(0.9), HyxVerificationOn});
  // These parameters begin at ratio 0.1, before the curve's own start at 0.3. The image must
  // therefore reach beyond the curve's limits at the low end, while its end limit still has to
  // match ratio 0.9.
  const HyxSetOfCrvParams in(count, {At(0.1), At(0.7), HyxVerificationOn});
  HyxSetOfCrvParams out;
  HyxGeoFactory* const other = HyxCreateQelContainer();
  const HyxCurve* const image = curve->Create3DCurve(other, &in, &out);
  ASSERT_TRUE(image && out.GetNumberOfPoints() == count);
  EXPECT_EQ(other->Next(nullptr), image);
  EXPECT_FALSE(image->IsATypeOf(HyxPCurveType));

  HyxCrvParam here, there;
  for (int i = 0; i < count; ++i) {
    in.GetPoint(i, here);
    out.GetPoint(i, there);
    EXPECT_LT(image->EvalPoint(there).DistanceTo(curve->EvalPoint(here)), 1e-3) << here;
    EXPECT_TRUE(image->GetLimits().IsContaining(there, 1e-9));
  }
  EXPECT_LT(image->EvalPoint(image->GetEndLimit()).DistanceTo(curve->EvalPoint(At(0.9))), 1e-9);
  HyxCloseQelContainer(other);
}

TEST_P(PCurveKindTest, MovesToAnotherSurfaceAndFollowsItsChanges) {
  HyxPlane* const plane = creator.CreatePlane(HyxMathOJK);
  const HyxMathVector2D uv = DerivUV(At(0.58), 0);
  const unsigned references = surface->GetUseCount(HyxQelInternalReferences);
  int notices = 0;
  // Counts the events of the curve alone, so those of the surface and the plane don't disturb the
  // totals. The refused null surface must add none, which is why the first total is 1.
  const Listener listener(factory, [&](HyxIQelUnknown* object, auto) { notices += object == curve; });

  EXPECT_EQ(Refusal([&] { curve->SetSurface(nullptr); }), InputError(HyxTalvexInputError::InvalidPointer));
  curve->SetSurface(plane);
  EXPECT_EQ(curve->GetSurface(), plane);
  EXPECT_EQ(surface->GetUseCount(HyxQelInternalReferences), references - 1);
  // On the OJK plane U runs along y and V along z: a UV of (3, 4) is the point (0, 3, 4).
  EXPECT_LT(curve->EvalPoint(At(0.58)).DistanceTo({0, uv.x, uv.y}), 1e-12);
  EXPECT_EQ(curve->GetStartLimit(), At(0));
  EXPECT_EQ(notices, 1);

  // Only the plane changes, yet the curve must move and report it. With U along z and V along x,
  // the UV (3, 4) is now (4, 0, 3).
  plane->SetAxis(HyxMathOKI);
  EXPECT_LT(curve->EvalPoint(At(0.58)).DistanceTo({uv.y, 0, uv.x}), 1e-12);
  EXPECT_EQ(notices, 2);
}

TEST_P(PCurveKindTest, IsNotInvariantUnderAStepAsideInUV) {
  const HyxMathVector2D tangent = DerivUV(At(0.58), 1);
  // The step is turned by a right angle, as a straight curve shifted along its tangent would fall
  // on itself. A tangent (3, 4) gives the step (0.0018, 0.0024) and the shift (-0.0024, 0.0018).
  const HyxMathVector2D step = tangent * (0.003 / tangent.Norm());
  EXPECT_TRUE(curve->IsInvariant(HyxMathTransformation2D(), nullptr));
  EXPECT_FALSE(curve->IsInvariant(HyxMathTransformation2D{{1, 0, 0, 1, -step.y, step.x}}, nullptr));
}

INSTANTIATE_TEST_SUITE_P(All, PCurveKindTest, testing::ValuesIn(PCurveKinds()),
                         [](const auto& row) { return row.param.name; });

}

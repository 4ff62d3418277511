// The attribute that notes a tangency on the factory.
#include "HyxQelAttrTangentCrvCrvWarning.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Nurbs.h"

namespace {

struct TangencyWarning : WithFactory {
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  HyxEdgeCurve* const edge = creator.CreateSimCurve(creator.CreateCircle(1, {}, 1, 3));
};

TEST_F(TangencyWarning, KeepsAnEdgeCurveThatMayBeRemovedWithTheLimitsItHad) {
  const HyxCrvLimits whole = edge->GetLimits();
  // Both ends lie inside the arc from 1 to 3, so the edge can be narrowed to this range.
  const HyxCrvLimits part(edge->CreateParam(1.5), edge->CreateParam(2), HyxVerificationOn);
  auto* const warning = new HyxQelAttrTangentCrvCrvWarning(factory, edge);
  factory->PutAttribute(warning);
  // The edge is narrowed after the warning was made. The old limits must still come back, as the
  // warning keeps its own copy.
  edge->SetLimits(part);
  HyxCrvLimits limits;
  EXPECT_EQ(warning->GetSupport(limits), edge);
  EXPECT_TRUE(limits == whole);

  warning->Set(part);
  factory->Remove(edge);
  // A removed curve comes back as an object that IsNull, not as nullptr, so a caller has to check
  // for both.
  EXPECT_TRUE(warning->GetSupport(limits)->IsNull());
  EXPECT_TRUE(limits == part);
  warning->Initialize(factory, nullptr);
  EXPECT_EQ(warning->GetSupport(limits), nullptr);
}

TEST_F(TangencyWarning, StaysAtItsPlaceOnACurveWithOtherArcs) {
  HyxNurbsCurve* const wave = Wave.MakeCurve(creator);   // on 2 to 9
  const HyxQelAttrTangentCrvCrvWarning warning(factory, creator.CreateSimCurve(wave));
  const HyxMathPoint points[] = {{0, 0, 0}, {5, 0, 0}};
  // The new definition must not move the range 2 to 9 that was noted before it.
  wave->SetDefinition(HyxKnotVector(1, 0, 1, 0, 10), 0, {2, points}, nullptr);
  HyxCrvLimits limits;
  warning.GetSupport(limits);
  EXPECT_DOUBLE_EQ(limits.GetLowParam(), 2);
  EXPECT_DOUBLE_EQ(limits.GetHighParam(), 9);
}

}

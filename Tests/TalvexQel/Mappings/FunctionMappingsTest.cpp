// What functions and mappings have to do with each other, and mappings that stretch another one.
#include "HyxAdjustedMapX.h"
#include "HyxLinearMapX.h"
#include "HyxMapMathFunctionX.h"
#include "HyxMathFunctionMapX.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Mappings.h"

namespace {

class FunctionMappings : public WithFactory {
protected:
  HyxCurve* Line() { return creator.CreateLine(HyxMathO, HyxMathI); }

  // Between a circle and a rational quarter of it: 0 to pi on the circle are 0 to 1 on the quarter.
  std::unique_ptr<HyxMapX> ToQuarter() {
    // The first row of type MathFunction is made anew for each call, and the caller owns the
    // result. The tests here count on the table having such a row.
    for (const MappingKind& kind : MappingKinds())
      if (kind.type == HyxMapX::MathFunction) return std::unique_ptr<HyxMapX>(kind.make(creator));
    return nullptr;
  }

  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
};

TEST_F(FunctionMappings, DontLeaveTheDomainOfAFunctionThatTheyAreComposedWith) {
  const auto toQuarter = ToQuarter();
  const HyxCurve* const line = Line();
  // The function t -> t serves both directions, so the line and the circle share their parameters
  // from 0 to 10. The function between circle and quarter ends at pi, well inside that range.
  HyxMathLinearX same(0, 1);
  const HyxMathFunctionMapX toCircle(line, 0, 10, toQuarter->GetRefCurve(), 0, 10, 0, &same, 0, 10, &same, 0, 10,
                                     /*duplicate*/ 1);
  const std::unique_ptr<HyxMapX> composed(toCircle.CreateComposition(toQuarter.get()));
  EXPECT_NEAR(Equivalent(*composed, line, HyxPI / 2), std::tan(HyxPI / 8), 1e-12);
  // The formula is tan(t / 4), which is 1 at pi but about -2.19 at 8. The position therefore has
  // to be moved back to pi before the function is evaluated.
  EXPECT_NEAR(Equivalent(*composed, line, 8), 1, 1e-12);   // where the tangent is negative again
  double low, high;
  // The composition keeps the smaller of the two upper ends, 10 and pi.
  composed->GetMappingLimits(line, low, high);
  EXPECT_NEAR(high, HyxPI, 1e-12);
}

TEST_F(FunctionMappings, DumpTheirFunctionsWithTheDomains) {
  std::ostringstream text;
  HyxQelOutput output(&text);
  ToQuarter()->Dump(output);
  EXPECT_TRUE(text.str().ends_with(" MpXfunction :  - RefCurve->Curve : Formula defined in (0, 3.14159)\n"
                                   " MpXfunction :  - Curve->RefCurve : Formula defined in (0, 1)\n"))
      << text.str();
}

TEST_F(FunctionMappings, GiveAFunctionThatEvaluatesTheMapping) {
  const HyxLinearMapX linear(Line(), 0, 10, Line(), 0, 10, 0, /*scale*/ 2, /*shift*/ 1);
  // The last argument is the direction: 1 leads to the curve, 0 to the reference curve. With
  // reference = 2 * curve + 1, 7 goes to (7 - 1) / 2 = 3, and 3 goes back to 7.
  const HyxMapMathFunctionX toCurve(&linear, HyxGetDefaultTolerance(), 1),
      toRefCurve(&linear, HyxGetDefaultTolerance(), 0);
  EXPECT_EQ(toCurve.Eval(7), 3);
  EXPECT_EQ(toRefCurve.Eval(3), 7);
  EXPECT_TRUE(toCurve.IsAKindOf("HyxMapMathFunctionX") && toCurve.IsAKindOf("HyxMathFunctionX"));
  EXPECT_EQ(Refusal([&] { toCurve.Duplicate(); }),
            std::pair(std::string("HyxMathInputError"), HyxMapMathFunctionX::CannotBeDuplicated));
}

TEST_F(FunctionMappings, AreStretchedBetweenGivenEnds) {
  const HyxCurve* const refCurve = Line();
  const HyxCurve* const curve = Line();
  const auto onRefCurve = [&](double param) { return refCurve->CreateParam(param); };
  const auto onCurve = [&](double param) { return curve->CreateParam(param); };
  // The piece and the reference ends describe the same stretch through the linear mapping, and the
  // curve ends say what it is stretched to. In "falling", 0.25 is 1 - 0.25 = 0.75 on the curve,
  // which gives 10 + 0.75 * 10 = 17.5. Where a length is 0, or as small as 1e-11, there is nothing
  // to divide by and the middle, 15, is the answer.
  const struct {
    const char* name;
    double scale, shift;                         // from the curve to the reference curve
    double pieceStart, pieceEnd;                 // on the curve
    double refStart, refEnd, crvStart, crvEnd;   // where they land
    double param, equivalent;                    // on the reference curve and on the curve
  } cases[] = {
      {"inside", 1, 0, 0, 1, 0, 1, 10, 20, 0.5, 15},
      {"at the end", 1, 0, 0, 1, 0, 1, 10, 20, 1, 20},
      {"beyond the end", 1, 0, 0, 1, 0, 1, 10, 20, 3, 20},
      {"falling", -1, 1, 0, 1, 1, 0, 10, 20, 0.25, 17.5},
      {"from ends without length", 1, 0, 0, 4, 5, 5, 10, 20, 3, 15},
      {"through a piece without length", 1, 0, 2, 2, 0, 1, 10, 20, 0.25, 15},
      {"onto a piece without length", 1e12, 0, 0, 1e-11, 0, 10, 10, 20, 2, 15},
  };
  for (const auto& [name, scale, shift, pieceStart, pieceEnd, refStart, refEnd, crvStart, crvEnd, param, equivalent] :
       cases) {
    SCOPED_TRACE(name);
    HyxLinearMapX linear(refCurve, -100, 100, curve, -100, 100, 1e-3, scale, shift);
    const HyxAdjustedMapX adjusted(&linear, onCurve(pieceStart), onCurve(pieceEnd), onRefCurve(refStart),
                                   onRefCurve(refEnd), onCurve(crvStart), onCurve(crvEnd));
    EXPECT_NEAR(Equivalent(adjusted, refCurve, param), equivalent, 1e-12);
    HyxCrvParam approximate;
    // The tolerance allows 1e-3, yet the approximate answer has to be as good as the exact one,
    // also for the pieces without length.
    adjusted.GetApproximateEquivalentParam(refCurve, onRefCurve(param), 1e-3, approximate);
    EXPECT_NEAR(approximate.GetParam(), equivalent, 1e-12);
  }

  // Without a piece of its own, it takes the one that lies between its ends on the curve.
  HyxIdentityMapX identity(refCurve, 0, 10, curve, 0, 10, 1e-3);
  // These ends give the piece from 1 to 3. On the curve, 2 is halfway along it, so it goes to the
  // middle of 2.5 and 6.5, which is 4.5. The functions in both directions have to agree with that
  // at the ends.
  const HyxAdjustedMapX adjusted(&identity, onRefCurve(2.5), onRefCurve(6.5), onCurve(1), onCurve(3));
  EXPECT_EQ(adjusted.GetRefMappingStart(), 1);
  EXPECT_EQ(adjusted.GetRefMappingEnd(), 3);
  EXPECT_EQ(Equivalent(adjusted, curve, 2), 4.5);
  EXPECT_EQ(std::unique_ptr<HyxMathFunctionX>(adjusted.CreateFunctionX(1, 0, nullptr))->Eval(6.5), 3);
  EXPECT_EQ(std::unique_ptr<HyxMathFunctionX>(adjusted.CreateFunctionX(0, 0, nullptr))->Eval(3), 6.5);
  // A copy keeps the reference curve but has no other curve, so GetCurve() has to be checked for
  // null before it is used.
  const std::unique_ptr<HyxMapX> copy(adjusted.Duplicate());
  EXPECT_TRUE(copy->GetRefCurve() == refCurve && !copy->GetCurve());
}

}

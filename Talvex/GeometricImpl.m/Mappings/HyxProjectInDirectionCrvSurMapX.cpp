/*
 * Maps a parameter of one curve to the other by projecting along a fixed direction. The base class
 * interpolates in its table of couples and passes the result to Reconverge as a first guess, which
 * Newton's method refines on the curves themselves. The direction may be left out at construction,
 * but Reconverge requires it. The configuration gives the level, and the level decides how small a
 * residual must be and whether a growing one ends the search.
 */
#include "HyxProjectInDirectionCrvSurMapX.h"
#include "HyxConfigurationDump.h"
#include "HyxQelVersionLevel.h"
#include "HyxRootSearch.h"
#include "HyxTolerance.h"
#include <algorithm>

namespace {

// Bounds the work where the residual neither falls below its bound nor becomes flat. The last
// parameter reached is then kept.
constexpr int maxRounds = 10;

}

HyxProjectInDirectionCrvSurMapX::HyxProjectInDirectionCrvSurMapX(const HyxCurve* refCurve,
                                                                 const HyxCrvLimits& refLimits, const HyxCurve* curve,
                                                                 const HyxCrvLimits& curveLimits,
                                                                 const HyxMathVector* direction, double maxGap, int n,
                                                                 const double* refParams, const double* curveParams,
                                                                 short copy, HyxSoftwareConfiguration* configuration)
    : HyxSetOfPointsMapX(refCurve, refLimits, curve, curveLimits, maxGap, n, refParams, curveParams, copy),
      _configuration(configuration) {
  // Without a direction the member stays as it was initialised, which SetDir and Dump test for.
  if (direction) _direction = *direction;
}

HyxProjectInDirectionCrvSurMapX::HyxProjectInDirectionCrvSurMapX(const HyxCurve* refCurve, double refLow,
                                                                 double refHigh, const HyxCurve* curve, double curveLow,
                                                                 double curveHigh, const HyxMathVector* direction,
                                                                 double maxGap, int n, const double* refParams,
                                                                 const double* curveParams, short copy,
                                                                 HyxSoftwareConfiguration* configuration)
    : HyxSetOfPointsMapX(refCurve, refLow, refHigh, curve, curveLow, curveHigh, maxGap, n, refParams, curveParams,
                         copy),
      _configuration(configuration) {
  if (direction) _direction = *direction;
}

HyxProjectInDirectionCrvSurMapX::HyxProjectInDirectionCrvSurMapX(const HyxProjectInDirectionCrvSurMapX* other)
    : HyxProjectInDirectionCrvSurMapX(HyxRequired(other)) {}

// Reads three coordinates. Null is accepted only as long as no direction is set, and then stores a
// default vector; with one set, it leads to HyxQelnull.
void HyxProjectInDirectionCrvSurMapX::SetDir(const double* direction) {
  if (direction) _direction = HyxMathVector(direction[0], direction[1], direction[2]);
  else if (_direction) HyxQelnull();
  else _direction = HyxMathVector();
  NoteChange();
}

void HyxProjectInDirectionCrvSurMapX::SetConfig(HyxSoftwareConfiguration* configuration) {
  _configuration = HyxShared(configuration);
  NoteChange();
}

void HyxProjectInDirectionCrvSurMapX::Dump(HyxQelOutput& output) const {
  output << " === HyxProjectInDirectionCrvSurMapX  ===\n";
  HyxSetOfPointsMapX::Dump(output);
  if (_direction) output << " MpXProjDir :  Direction " << *_direction << "\n";
  output << " MpXProjDir :  Config    ";
  HyxDumpConfiguration(output, *this, _configuration.Get());
}

// Newton's method for the place where the target curve comes nearest to the line through A along D. A is the point of
// the source curve, D the direction, and B(t) the point of the target curve. Its distance from the line, times |D|, is
// |D x (B - A)|. Half the derivative of the square of that is the residual (D x (B - A)) * (D x B').
void HyxProjectInDirectionCrvSurMapX::Reconverge(const HyxCurve* from, double param, const HyxCurve* to, double& guess,
                                                 double low, double high, double) const {
  const HyxCurve& source = HyxRequired(from);
  const HyxCurve& target = HyxRequired(to);
  // The length of the direction doesn't change a Newton step: twice the length gives 4 times the
  // value and 4 times the slope, so their quotient stays. The comparisons with `bound` and `flat`
  // do depend on it.
  const HyxMathVector& direction = HyxRequired(GetDir());
  const HyxTolerance& tolerances = source.GetToleranceObject();
  const int level = GetQelLevel(_configuration.Get(), "HyxProjectCrvSurMapX::Reconverge");
  const double scale = level >= HyxQelVersionLevel_Sweep_XScaleEra60 ? tolerances.Scale() : 1;
  const double bound = scale * HyxTolerance::UnitEpsilon();
  // With 0 here, only a slope of exactly 0, or one that is no number, prevents the division.
  const double flat = level >= HyxQelVersionLevel_HyxProjectCrvSurMapX_ToleranceRHA ? HyxTolerance::UnitEpsilon() : 0;
  const bool endsWhereItGrows = level < HyxQelVersionLevel_HyxProjectCrvSurMapX_TestArret;

  const HyxMathPoint a = HyxCurveValues(source, param, HyxCrvEvalCommand::EvalPoint).point;
  // The slope is the derivative of the value by the product rule, which is why second derivatives
  // are evaluated. The term with B'' fades as the curve nears the line.
  const auto residualAt = [&](double t) -> HyxResidual {
    const HyxCurveValues b(target, t, HyxCrvEvalCommand::EvalUpToSecondDerivative);
    const HyxMathVector gap = direction ^ (b.point - a);
    const HyxMathVector tangent = direction ^ b.first;
    return {gap * tangent, (direction ^ b.second) * gap + tangent.SquareNorm()};
  };

  const auto search = [&] {
    HyxResidual f = residualAt(guess);
    // Equal to the first residual, so that the test for growth can't end the first round.
    double previous = std::abs(f.value);
    for (int i = 0; i < maxRounds; ++i) {
      // The comparison is negated so that a slope that is no number ends the search too, with the
      // guess as it stands.
      if (std::abs(f.value) < bound || !(std::abs(f.slope) > flat)) return;
      if (endsWhereItGrows && std::abs(f.value) > previous) return;
      // A step beyond an end stops there: between 0 and 10, a guess of 9 with value -4 and slope 2
      // would go to 11 and becomes 10.
      guess = std::min(std::max(guess - f.value / f.slope, low), high);
      previous = std::abs(f.value);
      f = residualAt(guess);
    }
  };
  // A root is only a place where the distance is stationary, perhaps not the nearest one. So
  // FindNearer gets the result, along with the direction by which nearness is measured.
  search();
  guess = FindNearer(source, param, target, guess, /*times*/ 1, &direction);
}

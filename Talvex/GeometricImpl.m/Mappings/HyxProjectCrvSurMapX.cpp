#include "HyxProjectCrvSurMapX.h"
#include "HyxConfigurationDump.h"
#include "HyxEdgeCurve.h"
#include "HyxMathFunctionX.h"
#include "HyxPCurve.h"
#include "HyxQelVersionLevel.h"
#include "HyxRootSearch.h"
#include "HyxSurParam.h"
#include "HyxSurface.h"
#include "HyxTolerance.h"
#include <algorithm>
#include <optional>

namespace {

// From this level on the general solver alone is used.
constexpr int generalSolverOnly = 32000;

constexpr int newtonRounds = 10;
constexpr int newtonRoundsAcrossRoot = 30;   // after a step that went too far, to the other side of the root
constexpr int bestReconvergeSteps = 39;

// A table of the ends alone says little. So a position at one end of it must not go to the other end.
constexpr double atStart = 0.01;
constexpr double atEnd = 0.99;

// The condition of the projection, as a function of the parameter t on the target curve. A is the point of the source
// curve, and B(t) that of the target curve.
//
// From the reference curve, B(t) is the foot of a perpendicular from A: (B(t) - A) * B'(t) = 0. Back from the projected
// curve, B(t) lies in the plane through A that is perpendicular to that curve: (A - B(t)) * A' = 0.
class ProjectFunction final : public HyxMathFunctionX {
public:
  HyxMathDeclareFunction(ProjectFunction, HyxMathFunctionX, HyxMathNotStreamed);

  struct Trial {
    double param;
    HyxMathPoint point;
    HyxMathVector tangent;   // of the projected curve
    HyxResidual f;
  };

  ProjectFunction(const HyxCurve& from, double param, const HyxCurve& to, bool startsOnRefCurve)
      : _source(from, param,
                startsOnRefCurve ? HyxCrvEvalCommand::EvalPoint : HyxCrvEvalCommand::EvalUpToFirstDerivative),
        _target(to), _startsOnRefCurve(startsOnRefCurve) {}

  Trial At(double t) const {
    if (_startsOnRefCurve) {
      const HyxCurveValues b(_target, t, HyxCrvEvalCommand::EvalUpToSecondDerivative);
      const HyxMathVector gap = b.point - _source.point;
      return {t, b.point, b.first, {gap * b.first, b.first.SquareNorm() + gap * b.second}};
    }
    const HyxCurveValues b(_target, t, HyxCrvEvalCommand::EvalUpToFirstDerivative);
    return {t, b.point, _source.first, {(_source.point - b.point) * _source.first, -(b.first * _source.first)}};
  }
  double DistanceTo(const Trial& trial) const { return _source.point.DistanceTo(trial.point); }

  using HyxMathFunctionX::Eval;
  double Eval(const double& t) const override { return At(t).f.value; }
  void Eval(double t, int mask, double* f, double* df, double* d2f) const override {
    const HyxResidual at = At(t).f;
    if (mask & HyxMathMaskValue && f) *f = at.value;
    if (mask & HyxMathMaskFirst && df) *df = at.slope;
    if (mask & HyxMathMaskSecond && d2f) *d2f = EvalSecondDeriv(t);
  }

private:
  HyxCurveValues _source;
  const HyxCurve& _target;
  bool _startsOnRefCurve;
};

using Trial = ProjectFunction::Trial;

struct NewtonAnswer {
  double param;
  bool needsBetter;   // it is no root, and the two points lie apart
};

// One search for the parameter on the target curve.
struct Projection {
  const ProjectFunction f;
  const double low, high;
  const HyxTolerance& tolerances;
  const int level;

  double Clamp(double param) const { return std::min(std::max(param, low), high); }

  // A residual below this is a root, as far as rounding lets it be told.
  double RootBound(const Trial& start, bool countsCoordinates) const {
    const double tangent = start.tangent.Norm();
    const double bound = (tangent * f.DistanceTo(start) + tolerances.Scale()) * tolerances.RelativeEpsilon();
    if (!countsCoordinates) return bound;
    const double largest = std::max({std::abs(start.point.x), std::abs(start.point.y), std::abs(start.point.z)});
    return bound + largest * tolerances.UnitEpsilon() * tangent;
  }
  double Zero() const { return tolerances.ParametricEpsilon() * tolerances.RelativeEpsilon(); }
  bool AreApart(const Trial& start) const { return f.DistanceTo(start) >= tolerances.Resolution(); }

  // Newton's method. A step that doesn't lower the residual is halved.
  NewtonAnswer SimpleNewton(double guess) const {
    const Trial start = f.At(guess);
    const double smallestStep = std::max(tolerances.Scale(), std::abs(guess)) * tolerances.UnitEpsilon();
    HyxParamRange<double> range{low, high};
    const auto stepFrom = [&](const Trial& at) {
      const bool isFlat = !(std::abs(at.f.slope) >= tolerances.RelativeEpsilon());
      const double next = isFlat ? at.param : at.param - at.f.value / at.f.slope;
      return std::min(std::max(next, range.low), range.high) - at.param;
    };

    Trial at = start;
    double step = stepFrom(at);
    int rounds = newtonRounds;
    for (int i = 0; i < rounds && std::abs(step) > smallestStep && std::abs(at.f.value) >= Zero(); ++i) {
      const Trial next = f.At(at.param + step);
      if (std::abs(next.f.value) < std::abs(at.f.value)) {
        (step > 0 ? range.low : range.high) = at.param;
        at = next;
        step = stepFrom(at);
      } else {
        if (next.f.value * at.f.value < 0) rounds = newtonRoundsAcrossRoot;
        (step > 0 ? range.high : range.low) = next.param;
        step /= 2;
      }
    }
    const bool isRoot = std::abs(at.f.value) <= RootBound(start, /*countsCoordinates*/ true);
    return {at.param, !isRoot && AreApart(start)};
  }

  // Newton's method as older releases ran it: it ends where the residual grows.
  NewtonAnswer OldSimpleNewton(double guess) const {
    const Trial start = f.At(guess);
    const double flat =
        level < HyxQelVersionLevel_HyxProjectCrvSurMapX_ToleranceRHA ? 0 : HyxTolerance::RelativeEpsilon();
    Trial at = start;
    double previous = std::abs(at.f.value);
    for (int i = 0; i < newtonRounds; ++i) {
      if (std::abs(at.f.value) < Zero()) return {at.param, false};
      if (!(std::abs(at.f.slope) > flat)) break;
      const double step = at.f.value / at.f.slope;
      const double next = Clamp(at.param - step);
      if (std::abs(at.f.value) > previous) {
        if (level < HyxQelVersionLevel_MapXReconv_TPrev) at.param = next + step;   // differs where `next` was clamped
        break;
      }
      previous = std::abs(at.f.value);
      at = f.At(next);
    }
    const double bound = RootBound(start, level >= HyxQelVersionLevel_HyxProjectCrvSurMapX_XScaleTol);
    const bool isRoot = std::abs(at.f.value) < bound;
    return {at.param, level >= HyxQelVersionLevel_ProjectCrvSurMapX_BestReconverge && !isRoot && AreApart(start)};
  }

  // Newton's method between two ends, with a secant where a step fails. When one of the ends is a root itself, there
  // are no secants: a step that fails is halved, or that end is the answer.
  std::optional<double> BestReconverge(double guess) const {
    const Trial start = f.At(guess);
    const double bound = RootBound(start, /*countsCoordinates*/ false);
    HyxRootBracket ends(f.At(low), f.At(high), bound);
    if (!ends.HasRoot()) return {};

    Trial at = start;
    Trial previous = start;
    bool hasGoneBack = false;
    for (int i = 0; i < bestReconvergeSteps; ++i) {
      const double residual = std::abs(at.f.value);
      const double before = std::abs(previous.f.value);
      if (i > 0 && residual < bound && before <= residual) break;

      if (i == 0 || residual <= before) {
        previous = at;
        const double next = at.param - at.f.value / at.f.slope;
        if (HyxSquare(at.f.slope) >= tolerances.UnitEpsilon() && ends.Contains(next)) {
          at = f.At(next);
          continue;
        }
        if (ends.HasRootAtEnd()) return ends.RootAtEnd(at.param).param;
      } else if (ends.HasRootAtEnd()) {
        if (std::abs(previous.param - at.param) < tolerances.ParametricEpsilon()) return previous.param;
        at = f.At((at.param + previous.param) / 2);
        continue;
      } else if (!hasGoneBack) {
        at = previous;
        hasGoneBack = true;
      }
      previous = at;
      ends.Narrow(at.param, at.f.value);
      at = f.At(ends.Secant());
    }
    if (!(std::abs(at.f.value) <= std::abs(start.f.value))) return {};
    return at.param;
  }

  std::optional<double> ReconvergeWithSolveNewton(double guess) const {
    const HyxMathDiagnostic diagnostic =
        f.SolveNewton(low, high, f.Eval(low), f.Eval(high), 0, guess, tolerances, nullptr, nullptr);
    if (diagnostic != HyxMathSuccess) return {};
    return guess;
  }
};

// Whether the projected curve is known to lie on a surface whose normal at this position misses the point.
bool MissesNormal(const HyxMathPoint& point, const HyxCurve& projected, double param, double tolerance) {
  const HyxCurve* curve = &projected;
  HyxCrvParam position = curve->CreateParam(param);
  while (const HyxEdgeCurve* const edge = HyxAsEdgeCurve(curve)) {
    curve = edge->GetRefCurve();
    if (!curve) return false;
    HyxCrvParam onRefCurve;
    edge->GetEquivalentParam(position, edge, curve, onRefCurve);
    position = onRefCurve;
  }
  if (!curve->IsATypeOf(HyxPCurveType)) return false;
  const auto* const onSurface = static_cast<const HyxPCurve*>(curve);
  const HyxSurface* const surface = onSurface->GetSurface();
  if (!surface) return false;
  HyxSurParam foot;
  onSurface->Eval(position, HyxCrvEvalCommand::EvalPoint, &foot);
  const HyxMathVector gap = point - surface->EvalPoint(foot);
  return !((gap ^ surface->EvalNormal(foot)).SquareNorm() <= HyxSquare(tolerance));
}

bool ChecksProgress(int level) {
  return level >= HyxQelVersionLevel_ProjectionCrvSur_ReconvergeEquivalentPoint_KeepMappingProgress ||
         (level >= HyxQelVersionLevel_QelEra63 && level <= HyxQelVersionLevel_QelEra64);
}

}

HyxProjectCrvSurMapX::HyxProjectCrvSurMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits,
                                           const HyxCurve* curve, const HyxCrvLimits& curveLimits, double maxGap, int n,
                                           const double* refParams, const double* curveParams, short copy,
                                           HyxSoftwareConfiguration* configuration)
    : HyxSetOfPointsMapX(refCurve, refLimits, curve, curveLimits, maxGap, n, refParams, curveParams, copy),
      _configuration(configuration) {}

HyxProjectCrvSurMapX::HyxProjectCrvSurMapX(const HyxCurve* refCurve, double refLow, double refHigh,
                                           const HyxCurve* curve, double curveLow, double curveHigh, double maxGap,
                                           int n, const double* refParams, const double* curveParams, short copy,
                                           HyxSoftwareConfiguration* configuration)
    : HyxSetOfPointsMapX(refCurve, refLow, refHigh, curve, curveLow, curveHigh, maxGap, n, refParams, curveParams,
                         copy),
      _configuration(configuration) {}

HyxProjectCrvSurMapX::HyxProjectCrvSurMapX(const HyxProjectCrvSurMapX* other)
    : HyxProjectCrvSurMapX(HyxRequired(other)) {}

void HyxProjectCrvSurMapX::SetConfig(HyxSoftwareConfiguration* configuration) {
  _configuration = HyxShared(configuration);
  NoteChange();
}

void HyxProjectCrvSurMapX::Dump(HyxQelOutput& output) const {
  output << " === HyxProjectCrvSurMapXType  ===\n";
  HyxSetOfPointsMapX::Dump(output);
  output << " MpXprjCrvSur :  Config  ";
  HyxDumpConfiguration(output, *this, _configuration.Get());
}

void HyxProjectCrvSurMapX::Reconverge(const HyxCurve* from, double param, const HyxCurve* to, double& guess, double low,
                                      double high, double) const {
  const HyxCurve& source = HyxRequired(from);
  const HyxCurve& target = HyxRequired(to);
  const int level = GetQelLevel(_configuration.Get(), "HyxProjectCrvSurMapX::Reconverge");
  const bool startsOnRefCurve = from == GetRefCurve();
  const HyxTolerance& tolerances = source.GetToleranceObject();
  // The root of an end may lie just beyond that end. On a closed curve, another one would be taken for it.
  const auto [lowest, highest] = HyxParamRange<double>{low, high}.Widened(tolerances.Resolution());
  const Projection projection{{source, param, target, startsOnRefCurve}, lowest, highest, tolerances, level};
  if (level >= generalSolverOnly) {
    guess = projection.ReconvergeWithSolveNewton(guess).value_or(guess);
    return;
  }

  const NewtonAnswer newton = level >= HyxQelVersionLevel_HyxProjectCrvSurMapX_SimpleNewton_V1
                                  ? projection.SimpleNewton(guess)
                                  : projection.OldSimpleNewton(guess);
  std::optional<double> better;
  if (newton.needsBetter) {
    better = level >= HyxQelVersionLevel_HyxProjectCrvSurMapX_BestReconvergeWithMathFunction
                 ? projection.ReconvergeWithSolveNewton(guess)
                 : projection.BestReconverge(newton.param);
  }
  guess = better && IsAcceptable(from, param, to, *better, level) ? *better : newton.param;
  const double nearer = FindNearer(source, param, target, guess, /*times*/ 1);
  if (nearer == guess) return;
  const double found = projection.SimpleNewton(nearer).param;
  if (IsAcceptable(from, param, to, found, level)) guess = found;
}

bool HyxProjectCrvSurMapX::IsAcceptable(const HyxCurve* from, double param, const HyxCurve* to, double found,
                                        int level) const {
  if (level >= HyxQelVersionLevel_ProjectCrvSurMapX_Filter) {
    const double resolution = from->GetToleranceObject().Resolution();
    const bool misses = from == GetRefCurve()
                            ? MissesNormal(from->EvalPoint(from->CreateParam(param)), *to, found, resolution)
                            : MissesNormal(to->EvalPoint(to->CreateParam(found)), *from, param, resolution);
    if (misses) return false;
  }
  return !ChecksProgress(level) || KeepsProgress(GetColumns(from), param, found);
}

bool HyxProjectCrvSurMapX::KeepsProgress(const Columns& columns, double param, double found) const {
  const int count = GetNbPoints();
  if (count < 2) return true;
  const auto [from, to] = columns;
  const double sense = (from[0] - from[1]) * (to[0] - to[1]) > 0 ? 1 : -1;
  for (int i = 0; i < count; ++i)
    if ((found - to[i]) * (param - from[i]) * sense < 0) return false;
  if (count > 2) return true;
  const double u = (param - from[0]) / (from[1] - from[0]);
  const double v = (found - to[0]) / (to[1] - to[0]);
  return !(u < atStart && v > atEnd) && !(v < atStart && u > atEnd);
}

/*
 * Judges how smoothly a NURBS curve or surface passes over one of its knots, with one verdict for
 * the first order and one for the second. Run completes the tolerances, then the multiplicity of
 * the knot settles what it can. For the rest, derivatives are taken at the end of the arc before
 * the knot and at the start of the arc after it, and Test compares these two sides. A curve needs
 * one comparison; a surface is sampled along the knot line and ends with the lowest verdicts
 * found.
 */
#include "HyxNurbsInternalContinuity.h"
#include "HyxCrvEvalCommand.h"
#include "HyxFormSamples.h"
#include "HyxSettings.h"
#include "HyxUnicodeString.h"
#include <ranges>
#include <span>

// All tests are written so that a NaN fails them.

namespace {

int ArcCount(const HyxKnotVector& knots) { return knots.GetNumberOfArcs(); }
double LengthOf(const HyxKnotVector& knots, int arc) { return knots.Knots()[arc + 1] - knots.Knots()[arc]; }

// The ends of the two arcs that meet at a knot. The first and the last knot of a period are one.
HyxKnotPlace BeforeKnot(const HyxKnotVector& knots, int knot) {
  // Knot 0 wraps round to the last arc: with 4 arcs it gives the end of arc 3, and AfterKnot takes
  // knot 4 to the start of arc 0.
  const int arc = knot > 0 ? knot - 1 : ArcCount(knots) - 1;
  return {arc, LengthOf(knots, arc)};
}

HyxKnotPlace AfterKnot(const HyxKnotVector& knots, int knot) { return {knot % ArcCount(knots), 0}; }

// The place of a parameter. At a knot it is on the side to which the motion leads.
HyxKnotPlace PlaceOf(const HyxKnotVector& knots, double t, double motion) {
  const HyxKnotPlace place = HyxKnotPlace::Of(knots, t);
  const double epsilon = knots.GetTolerance().KnotEpsilon(t);
  const bool staysInside = !knots.IsPeriodic();
  // With knots 0, 1, 2 and t = 1, a motion below zero gives arc 0 at local 1, one above zero arc 1
  // at local 0. The outer ends of a vector that is not periodic have no neighbour, so there the
  // place stays as found.
  if (motion < 0 && std::abs(place.local) <= epsilon && !(staysInside && place.arc == 0))
    return BeforeKnot(knots, place.arc);
  const bool isAtEnd = std::abs(LengthOf(knots, place.arc) - place.local) <= epsilon;
  if (motion > 0 && isAtEnd && !(staysInside && place.arc == ArcCount(knots) - 1))
    return AfterKnot(knots, place.arc + 1);
  return place;
}

struct KnotLine {
  const HyxKnotVector &across, &along;
};

KnotLine KnotsFor(const HyxMathNurbsBipar& bipar, int direction) {
  const HyxKnotVector &u = *bipar.GetKnotVectorU(), &v = *bipar.GetKnotVectorV();
  return direction == HyxNurbsInternalContinuity::AcrossU ? KnotLine{u, v} : KnotLine{v, u};
}

double CoordinateDistance(const HyxMathVector& a, const HyxMathVector& b) {
  return std::abs(a.x - b.x) + std::abs(a.y - b.y) + std::abs(a.z - b.z);
}

// The first, the middle and the last knot, as places; of two knots, only these.
std::vector<HyxKnotPlace> Stations(const HyxKnotVector& knots) {
  const int last = ArcCount(knots);
  std::vector<HyxKnotPlace> stations = {AfterKnot(knots, 0)};
  if (last > 1) stations.push_back(AfterKnot(knots, last / 2));
  stations.push_back(BeforeKnot(knots, last));
  return stations;
}

// The length of a line of points, as the sum of all differences of coordinates.
double LengthOf(std::span<const HyxMathVector> line) {
  double length = 0;
  for (size_t i = 1; i < line.size(); ++i) length += CoordinateDistance(line[i], line[i - 1]);
  return length;
}

double SizeOf(const HyxMathNurbsMultiForm& form) {
  std::vector<HyxMathVector> line;
  for (const HyxKnotPlace& station : Stations(*form.GetKnotVector())) {
    HyxMathPoint point;
    form.Eval(station.local, station.arc + 1, HyxCrvEvalCommand::EvalPoint, &point, nullptr, nullptr);
    line.push_back(point - HyxMathO);
  }
  return LengthOf(line);
}

// Half the way round the border of the surface.
double SizeOf(const HyxMathNurbsBipar& bipar) {
  const std::vector<HyxKnotPlace> u = Stations(*bipar.GetKnotVectorU()), v = Stations(*bipar.GetKnotVectorV());
  std::vector<HyxMathVector> border;
  const auto visit = [&](HyxKnotPlace atU, HyxKnotPlace atV) {
    border.push_back(HyxEvalBipar(bipar, atU, atV, HyxFixed<0>())(0, 0));
  };
  // The corners are visited twice, which adds no length. A flat 3 by 4 rectangle along the axes
  // gives 14 / 2 = 7.
  for (const HyxKnotPlace& place : u) visit(place, v.front());
  for (const HyxKnotPlace& place : v) visit(u.back(), place);
  for (const HyxKnotPlace& place : u | std::views::reverse) visit(place, v.back());
  for (const HyxKnotPlace& place : v | std::views::reverse) visit(u.front(), place);
  return LengthOf(border) / 2;
}

void ReadSetting(const char* text, double& tolerance) {
  if (text) HyxUnicodeString(text).ConvertToNum(&tolerance);
}

void SetDefault(double& tolerance, double value) {
  if (tolerance < 0) tolerance = value;
}

}

HyxNurbsInternalContinuity::HyxNurbsInternalContinuity(const HyxMathNurbsBipar* bipar) : _Bipar(bipar) {
  HyxRequired(bipar).GetTolerance(_Tolerance);
  if (!_Tolerance) HyxQelnull();
}

HyxNurbsInternalContinuity::HyxNurbsInternalContinuity(const HyxMathNurbsMultiForm* form) : _MultiForm(form) {
  HyxRequired(form).GetTolerance(_Tolerance);
}

HyxNurbsInternalContinuity::HyxNurbsInternalContinuity(const HyxMathNurbsMultiForm* form,
                                                       const HyxMathNurbsBipar* support)
    : HyxNurbsInternalContinuity(form) {
  // The x and y of the form are the u and v of the support. _MultiForm stays set, so Run still
  // treats this as a curve.
  _Bipar = &HyxRequired(support);
}

// A null array leaves its two limits as they are. A negative limit counts as unset, and
// ComputeContinuityParameters replaces it by the default.
void HyxNurbsInternalContinuity::SetContinuityParameters(int testMode, int targetOrder, int samplesPerArc,
                                                         const double* c1, const double* c2) {
  _TestMode = testMode;
  _TargetOrder = targetOrder;
  _SamplesPerArc = samplesPerArc;
  if (c1) {
    _C1Relative = c1[0];
    _G1Angle = c1[1];
  }
  if (c2) {
    _C2Relative = c2[0];
    _G2Relative = c2[1];
  }
}

int HyxNurbsInternalContinuity::Run() {
  if (_MultiForm && _MultiForm->GetNumberOfForms() != 1) return 1;
  if (_Bipar && !_Bipar->GetControlPoints()) return 1;
  _C1 = NoVerdict;
  _C2 = NoVerdict;
  ReadSetting(HyxSettings::Get().firstC2Epsilon, _C2Small);
  ReadSetting(HyxSettings::Get().secondC2Epsilon, _C2Relative);
  ComputeContinuityParameters();

  _C1 = NotContinuous;
  _C2 = NotContinuous;
  if (!_MultiForm && (_TargetOrder < 0 || _TargetOrder > 2)) return 1;
  if (_TestMode < MultiplicityOnly || _TestMode > ParametricOrGeometricTests) return 1;
  return _MultiForm ? MFIsNearlyContinuous() : BipareIsNearlyContinuous();
}

void HyxNurbsInternalContinuity::ComputeContinuityParameters() {
  if (!_HasParameters) {
    const HyxSoftwareConfiguration* const configuration =
        _MultiForm ? _MultiForm->GetSoftwareConfiguration() : _Bipar->GetSoftwareConfiguration();
    const bool isRecent = GetQelLevel(configuration, "") >= HyxQelVersionLevel_Sweep_XScaleEra54;
    const double length = isRecent ? _Tolerance->DimensionlessEpsilon() : _Tolerance->NullVectorLength();
    _SmallDerivative = HyxHardTol(1) * length;
    if (_IsMixed) {
      const double size = ApproximateSize();
      const double reference = isRecent ? _Tolerance->Scale() : 1;
      const double least = HyxHardTol(1e-6);
      // The larger the form, the smaller the relative limit: a reference of 1 and a size of 250
      // give 0.004. A size below the absolute epsilon is not divided by and takes the least limit.
      _C1Relative = _Tolerance->AbsoluteEpsilon() > size ? least : std::max(least, reference / size);
      _C2Small = _C1Relative;
      // Zero is not negative, so SetDefault leaves it. C2Test then asks for a cosine above zero,
      // which is an angle below 90 degrees.
      _C2Relative = 0;
    }
    _HasParameters = true;
  }
  SetDefault(_C1Relative, HyxHardTol(0.001));
  SetDefault(_G1Angle, _Tolerance->ResolutionC1());
  SetDefault(_C2Small, _SmallDerivative);
  SetDefault(_C2Relative, _SmallDerivative);
  SetDefault(_MixedRatio, HyxHardTol(0.02));
  SetDefault(_G2Relative, HyxHardTol(0.001));
}

double HyxNurbsInternalContinuity::ApproximateSize() const {
  return _MultiForm ? SizeOf(*_MultiForm) : SizeOf(*_Bipar);
}

// Answers whether no test is left to be made.
bool HyxNurbsInternalContinuity::TakeMultiplicity(int degree, int multiplicity) {
  // At a knot of multiplicity m a form of degree p is p - m times continuously differentiable.
  // Degree 5 and multiplicity 3 promise 2, so both verdicts are ByMultiplicity; degree 3 and
  // multiplicity 2 promise the first alone. A target of 0 is never settled here.
  const int promised = degree - multiplicity;
  if (promised >= 1) _C1 = ByMultiplicity;
  if (promised >= 2) _C2 = ByMultiplicity;
  return (_TargetOrder == 1 || _TargetOrder == 2) && promised >= _TargetOrder;
}

int HyxNurbsInternalContinuity::MFIsNearlyContinuous() {
  const HyxKnotVector& knots = *_MultiForm->GetKnotVector();
  if (_KnotIndex < 0 || _KnotIndex >= knots.GetNumberOfKnots()) return 1;
  const int multiplicity = knots.Multiplicities()[_KnotIndex];
  // Beyond the degree even the position may jump. An end knot of multiplicity degree + 1 is turned
  // away here too, before BeforeKnot or AfterKnot could wrap round.
  if (multiplicity > knots.GetDegree()) return 1;
  // The multiplicity speaks for the form itself. On a support the curve may also cross knots of
  // the surface, so there the derivatives decide, and with MultiplicityOnly the verdicts stay
  // NotContinuous.
  const bool isInSpace = !_Bipar && _MultiForm->GetDimension() == 3;
  if (isInSpace && TakeMultiplicity(knots.GetDegree(), multiplicity)) return 0;
  if (_TestMode == MultiplicityOnly) return 0;

  const Verdicts verdicts = Test(SidesOfCurve());
  if (_C1 != ByMultiplicity) _C1 = verdicts.c1;
  _C2 = verdicts.c2;
  return 0;
}

int HyxNurbsInternalContinuity::BipareIsNearlyContinuous() {
  if (_Direction != AcrossU && _Direction != AcrossV) return 1;
  const auto& [across, along] = KnotsFor(*_Bipar, _Direction);
  if (_KnotIndex < 0 || _KnotIndex >= across.GetNumberOfKnots()) return 1;
  const int multiplicity = across.Multiplicities()[_KnotIndex];
  if (multiplicity > across.GetDegree()) return 1;
  const bool isSettled = TakeMultiplicity(across.GetDegree(), multiplicity);
  if (_TestMode == MultiplicityOnly) return 0;
  // In mixed mode with a target of 1 the tests still run, since IsAcceptable looks at the second
  // verdict when the first is ByMultiplicity.
  if (isSettled && !(_TargetOrder == 1 && _IsMixed)) return 0;
  if (_SamplesPerArc < 1) return 1;

  const double first = along.Knots().front(), last = along.Knots().back();
  int arc = 0;
  const Verdicts verdicts = Test(SidesOfSurface(first, arc));
  if (_C1 != ByMultiplicity) _C1 = verdicts.c1;
  _C2 = verdicts.c2;

  // The control points that span a period begin before its first knot, so some of the next period's are needed.
  const int rankCount = along.GetNumberOfControlPoints() + (along.IsPeriodic() ? along.GetDegree() : 0);
  double from = first;
  for (int rank = 2; rank <= rankCount; ++rank) {
    // Clamping to [from, last] keeps the stretches in order and inside the vector, so arc need
    // only move forward. Parameters before the first knot give empty stretches, which are skipped.
    const double to = std::clamp(along.ParameterAssociatedToVertexRank(rank), from, last);
    if (to == from) continue;
    for (int sample = 1; sample <= _SamplesPerArc; ++sample) {
      if (!IsAcceptable()) return 0;
      // From 0 to 1 with 4 samples this gives 0.25, 0.5, 0.75 and exactly 1, so the start of a
      // stretch was already tested as the end of the one before. A sample at a knot belongs to the
      // arc after it, except at the last knot.
      const double t = std::lerp(from, to, static_cast<double>(sample) / _SamplesPerArc);
      while (arc + 1 < ArcCount(along) && t >= along.Knots()[arc + 1]) ++arc;
      const Verdicts here = Test(SidesOfSurface(t, arc));
      // std::min is to take the weaker verdict, so this rests on the order of the verdict
      // constants, as IsAcceptable does.
      if (_C1 != ByMultiplicity) _C1 = std::min(_C1, here.c1);
      _C2 = std::min(_C2, here.c2);
    }
    from = to;
  }
  return 0;
}

// Whether the verdicts so far are still good enough to go on along the knot.
bool HyxNurbsInternalContinuity::IsAcceptable() const {
  // Parametric tests ask for Parametric or more; the other modes go on down to NoVerdict. With a
  // target of 0 the whole line is walked whatever is found.
  const int least = _TestMode == ParametricTests ? Parametric : NoVerdict;
  switch (_TargetOrder) {
    case 1: return _C1 >= least && (_C1 != ByMultiplicity || _C2 >= NoVerdict);
    case 2: return _C1 >= least && _C2 >= least;
    default: return true;
  }
}

HyxNurbsInternalContinuity::Sides HyxNurbsInternalContinuity::SidesOfCurve() const {
  const HyxKnotVector& knots = *_MultiForm->GetKnotVector();
  const auto sideAt = [&](HyxKnotPlace place, double sense) {
    Side side;
    HyxMathPoint point;
    _MultiForm->Eval(place.local, place.arc + 1, HyxCrvEvalCommand::EvalUpToSecondDerivative, &point, &side.first,
                     &side.second);
    return _Bipar ? OnSupport(side, point, sense) : side;
  };
  return {sideAt(BeforeKnot(knots, _KnotIndex), -1), sideAt(AfterKnot(knots, _KnotIndex), 1)};
}

// The derivatives of S(u(t), v(t)), from those of u and v. Where the curve meets a knot of the support, the patch
// counts that it comes from (sense -1) or goes to (sense 1).
HyxNurbsInternalContinuity::Side HyxNurbsInternalContinuity::OnSupport(const Side& inPlane, HyxMathPoint uv,
                                                                       double sense) const {
  const HyxMathVector& first = inPlane.first;
  const HyxMathVector& second = inPlane.second;
  const auto placeOf = [&](const HyxKnotVector* knots, int axis) {
    // At a small distance h from the knot an axis has moved by sense * h * u' + h * h * u'' / 2.
    // If u' is zero, u'' alone gives the direction, and it is the same on both sides: u'' = 2
    // leads to larger u before and after.
    return PlaceOf(*knots, uv[axis], first[axis] != 0 ? sense * first[axis] : second[axis]);
  };
  const HyxPatchJet jet =
      HyxEvalBipar(*_Bipar, placeOf(_Bipar->GetKnotVectorU(), 0), placeOf(_Bipar->GetKnotVectorV(), 1), HyxFixed<2>());
  HyxMathVector curve[] = {uv - HyxMathO, first, second};
  HyxMoveToSurface(jet, curve);
  Side side;
  side.first = curve[1];
  side.second = curve[2];
  return side;
}

HyxNurbsInternalContinuity::Sides HyxNurbsInternalContinuity::SidesOfSurface(double along, int alongArc) const {
  const bool isAcrossU = _Direction == AcrossU;
  const KnotLine knots = KnotsFor(*_Bipar, _Direction);
  const HyxKnotPlace alongPlace = {alongArc, along - knots.along.Knots()[alongArc]};
  const auto sideAt = [&](HyxKnotPlace place) -> Side {
    const HyxPatchJet jet = isAcrossU ? HyxEvalBipar(*_Bipar, place, alongPlace, HyxFixed<2>())
                                      : HyxEvalBipar(*_Bipar, alongPlace, place, HyxFixed<2>());
    // The first two are derivatives across the knot; the third runs along it, and G1Test needs it
    // for the normal.
    return isAcrossU ? Side{jet(1, 0), jet(2, 0), jet(0, 1)} : Side{jet(0, 1), jet(0, 2), jet(1, 0)};
  };
  return {sideAt(BeforeKnot(knots.across, _KnotIndex)), sideAt(AfterKnot(knots.across, _KnotIndex))};
}

// In ParametricOrGeometricTests a failed C1Test leads to G1Test and, if that does not fail, to
// G2Test. A passed C1Test with a failed C2Test goes straight to G2Test, and c1 stays Parametric. A
// verdict that is not reached stays NoVerdict.
HyxNurbsInternalContinuity::Verdicts HyxNurbsInternalContinuity::Test(const Sides& sides) {
  Verdicts verdicts = {NoVerdict, NoVerdict};
  if (_TestMode != GeometricTests) {
    verdicts.c1 = C1Test(sides);
    if (_TestMode == ParametricTests && _TargetOrder == 1) return verdicts;
    if (verdicts.c1 == Parametric) {
      verdicts.c2 = C2Test(sides);
      if (verdicts.c2 != NotContinuous || _TestMode == ParametricTests) return verdicts;
    }
    if (verdicts.c1 == NotContinuous && _TestMode == ParametricTests && _TargetOrder == 2) return verdicts;
  }
  const bool isFallBack = _TestMode == ParametricOrGeometricTests && verdicts.c1 == NotContinuous;
  if (_TestMode == GeometricTests || isFallBack) {
    verdicts.c1 = G1Test(sides);
    if (verdicts.c1 == NotContinuous || (_TestMode == GeometricTests && _TargetOrder == 1)) return verdicts;
  }
  verdicts.c2 = G2Test(sides);
  return verdicts;
}

int HyxNurbsInternalContinuity::C1Test(const Sides& sides) const {
  const double size = sides.before.first.Norm() + sides.after.first.Norm();
  if (size < _SmallDerivative) return ParametricUndetermined;
  // Dividing by the sum of the lengths keeps the ratio between 0 and 1. Derivatives of 10 and
  // 10.01 in one direction give 0.01 / 20.01, about 0.0005, which passes a limit of 0.001.
  return (sides.before.first - sides.after.first).Norm() / size < _C1Relative ? Parametric : NotContinuous;
}

int HyxNurbsInternalContinuity::C2Test(const Sides& sides) const {
  const HyxMathVector& before = sides.before.second;
  const HyxMathVector& after = sides.after.second;
  const double lengthBefore = before.Norm(), lengthAfter = after.Norm();
  // Second derivatives scale with the square of the parameter speed, so they are held against the
  // squared first derivative. The <= also catches two zero vectors, so size below is not zero.
  if (lengthBefore + lengthAfter <= 2 * _C2Small * sides.after.first.SquareNorm()) return ParametricUndetermined;
  const double size = std::hypot(lengthBefore, lengthAfter);
  if (!_IsMixed) return (before - after).Norm() / size < _C2Relative ? Parametric : NotContinuous;

  // Mixed mode does not ask for equality. With a ratio of 0.02, lengths of 1 and 40 are alike
  // (0.025), but 1 and 60 are not (0.017). If one length is zero the cosine is NaN and the test
  // fails.
  const bool areAlike = std::min(lengthBefore, lengthAfter) / size >= _MixedRatio;
  const double cosine = before * after / (lengthBefore * lengthAfter);
  return areAlike && cosine > -_C2Relative ? Parametric : NotContinuous;
}

int HyxNurbsInternalContinuity::G1Test(const Sides& sides) {
  HyxMathVector before = sides.before.first, after = sides.after.first;
  double sizeBefore = before.Norm(), sizeAfter = after.Norm();
  // On a surface the normals are compared instead of the tangents, and their squared lengths are
  // held against the limit.
  if (!_MultiForm) {
    before = before ^ sides.before.along;
    after = after ^ sides.after.along;
    sizeBefore = before.SquareNorm();
    sizeAfter = after.SquareNorm();
  }
  if (sizeBefore < _SmallDerivative || sizeAfter < _SmallDerivative) return GeometricUndetermined;
  const double angle = before.AngleTo(after);
  // Opposite directions count as aligned: an angle of 179 degrees deviates by 1.
  const double deviation = std::min(angle, HyxPI - angle);
  if (deviation > _MaxDeviation && angle != HyxPIBY2) _MaxDeviation = deviation;
  return deviation < _G1Angle ? Geometric : NotContinuous;
}

int HyxNurbsInternalContinuity::G2Test(const Sides& sides) const {
  const auto curvatureOf = [&](const Side& side) {
    const double square = side.first.SquareNorm();
    if (square <= _Tolerance->NullVectorLength() * _Tolerance->NullVectorLength()) return HyxMathVector();
    // The curvature vector, which does not depend on the parameter speed. First (2, 0, 0) and
    // second (3, 4, 0) give (0, 16, 0) / 16 = (0, 1, 0): the part along the tangent drops out.
    return ((side.first ^ side.second) ^ side.first) / (square * square);
  };
  const HyxMathVector before = curvatureOf(sides.before), after = curvatureOf(sides.after);
  if (before.Norm() + after.Norm() < 2 * _SmallDerivative) return GeometricUndetermined;
  const double size = std::hypot(before.Norm(), after.Norm());
  return (before - after).Norm() / size < _G2Relative ? Geometric : NotContinuous;
}

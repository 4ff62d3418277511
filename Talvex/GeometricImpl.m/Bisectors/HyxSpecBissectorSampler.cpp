#include "HyxSpecBissectorSampler.h"
#include "../Forms/HyxRefuseInput.h"
#include "HyxCrvEvalCommand.h"
#include "HyxCrvParam.h"
#include "HyxEdgeCurve.h"
#include "HyxMathEstimate.h"
#include "HyxPCurve.h"
#include "HyxQelOutput.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxSpecBissectorSurfaceDef.h"
#include "HyxTolerance.h"

namespace {

// Leads from a parameter t of the first curve to m(t) on the second one, for an edge that has no formula for this but
// finds each position by itself. How fast m changes follows from the curves. The points A(t) and B(m) stay side by
// side, so that (A - B) B' = 0.
class FoundPositions : public HyxMathBasisFunctionX {
public:
  HyxMathDeclareFunction(FoundPositions, HyxMathFunctionX, HyxMathNotStreamed);

  // Positions are found between two ends only. Beyond, the function goes on as it ends there, and then stands still.
  FoundPositions(std::shared_ptr<const HyxMathFunctionX> find, const HyxPCurve& first, const HyxPCurve& second,
                 double end, double otherEnd)
      : HyxMathBasisFunctionX(first.GetToleranceObject(), 1), _find(std::move(find)), _first(first), _second(second),
        _low(std::min(end, otherEnd)), _high(std::max(end, otherEnd)) {}

  using HyxMathBasisFunctionX::Eval;
  double Eval(const double& t) const override {
    double m;
    EvalJet(t, 0, &m);
    return m;
  }
  // The order is 2 at most.
  void EvalJet(double t, int order, double* jet) const override {
    const double found = std::clamp(t, _low, _high);
    const double m = _find->Eval(found);
    const auto [slope, bend] = GetDerivatives(found, m);
    // There the speed would have doubled, or come to nothing.
    const double farthest = bend == 0 ? HUGE_VAL : std::abs(slope / bend);
    const double beyond = std::clamp(t - found, -farthest, farthest);
    double values[] = {m + beyond * (slope + beyond / 2 * bend), slope + beyond * bend, bend};
    if (beyond != t - found) values[1] = values[2] = 0;
    std::copy_n(values, order + 1, jet);
  }

private:
  // The derivatives m' and m''. Between curves that lie apart, the second one is an estimate.
  std::pair<double, double> GetDerivatives(double t, double m) const {
    HyxMathPoint a, b;
    HyxMathVector a1, a2, b1, b2;
    _first.Eval(_first.CreateParam(t), HyxCrvEvalCommand::EvalUpToSecondDerivative, &a, &a1, &a2);
    _second.Eval(_second.CreateParam(m), HyxCrvEvalCommand::EvalUpToSecondDerivative, &b, &b1, &b2);
    // b2 tells how the second curve gains speed, and how it bends. Only the bend counts here: A and B never lie quite
    // side by side, and where the second curve is slow, its gain in speed would make a wrong m' of that, even one
    // without bound.
    const double gain = b2 * b1 / b1.SquareNorm();
    const double convexity = b1.SquareNorm() - (a - b) * (b2 - gain * b1);
    const double shortest = _second.GetToleranceObject().NullVectorLength();
    if (!(convexity > shortest * shortest)) return {0, 0};   // the second curve stands still, or bends about A
    const double slope = a1 * b1 / convexity;
    return {slope, a2 * b1 / convexity - slope * slope * gain};
  }

  std::shared_ptr<const HyxMathFunctionX> _find;
  const HyxPCurve &_first, &_second;
  double _low, _high;
};

// The function that leads from a parameter of the first curve to that of the second, between low and high.
std::unique_ptr<HyxMathFunctionX> CreateMap(const HyxEdgeCurve& edge, const HyxPCurve& first, const HyxPCurve& second,
                                            double low, double high, int level) {
  const auto convert = [&](double param, const HyxCurve& from, const HyxCurve& to) {
    HyxCrvParam equivalent;
    edge.GetEquivalentParam(from.CreateParam(param), &from, &to, equivalent);
    return equivalent.GetParam();
  };
  const auto isOnEdge = [&](double param) {
    const double andBack = convert(convert(param, first, second), second, first);
    return std::abs(andBack - param) < HyxBissectorSide::GetParamOfResolution(first, param);
  };
  // Beyond the edge no positions correspond. The function then goes on as it does on the edge.
  if (!isOnEdge(low) || !isOnEdge(high)) {
    const HyxCrvLimits whole = edge.GetMaxLimits();
    low = convert(whole.GetLowParam(), edge, first);
    high = convert(whole.GetHighParam(), edge, first);
  }

  const double lowOnSecond = convert(low, first, second), highOnSecond = convert(high, first, second);
  const auto createMap = [&](int flag) {
    return std::unique_ptr<HyxMathFunctionX>(
        edge.CreateParamMap(&first, &second, low, high, lowOnSecond, highOnSecond, flag));
  };
  // Under older rules, a cubic function leads through as many positions as the edge has couples. It strays between them
  // where a curve runs unevenly.
  const bool isOld = level < HyxQelVersionLevel_SpecBissectorSampler_FindAllPositions;
  std::unique_ptr<HyxMathFunctionX> map = isOld ? createMap(1) : nullptr;
  if (!map) map = createMap(0);
  if (!map) HyxRefuseUnsuited("HyxSpecBissectorSurfaceDef");
  const bool onlyFindsPositions = map->IsAKindOf("HyxMapMathFunctionX");
  if (isOld || !onlyFindsPositions) return map;
  return std::make_unique<FoundPositions>(std::move(map), first, second, low, high);
}

// The chain rule for g(m(t)): turns the derivatives of g into those of the whole.
void Substitute(const double (&map)[3], HyxMathVector (&jet)[3]) {
  jet[2] = map[1] * map[1] * jet[2] + map[2] * jet[1];
  jet[1] = map[1] * jet[1];
}

}

HyxSpecBissectorSampler::HyxSpecBissectorSampler(const HyxSpecBissectorSurfaceDef& definition,
                                                 HyxSoftwareConfiguration* configuration, double lambda, double low,
                                                 double high, const HyxTolerance& tolerance)
    : HyxBissectorSection(configuration, tolerance),
      _level(GetQelLevel(configuration, "HyxSpecBissectorSampler::HyxSpecBissectorSampler")), _low(low), _high(high),
      _lambda(lambda), _length(definition.GetLength()) {
  HyxEdgeCurve* edge;
  HyxPCurve *first, *second;
  HyxCrvLimits limits;
  definition.GetBissectorData(edge, first, second, limits);
  _first.emplace(HyxRequired(first));
  if (!second) return;

  _angle = definition.GetAngle();
  _toSecond = CreateMap(HyxRequired(edge), *first, *second, _lambda * low, _lambda * high, _level);
  _second.emplace(*second);
  if (_level >= HyxQelVersionLevel_SpecBissectorSampler_KeepInitialOrientation) KeepOffTwistedEnds();
}

std::pair<HyxMathVector, HyxMathVector> HyxSpecBissectorSampler::GetNormals(double t) const {
  const double onFirst = GetParamOnCurve(t);
  const HyxMathVector first = _first->Eval(onFirst, 0).normal[0];
  if (!_second) return {first, {}};
  return {first, _second->Eval(_toSecond->Eval(onFirst), 0).normal[0]};
}

int HyxSpecBissectorSampler::GetSide(double t) const {
  const auto [first, second] = GetNormals(t);
  const double cosine = first * second;
  if (std::abs(cosine) <= HyxTolerance::UnitEpsilon()) return 0;
  return cosine > 0 ? 1 : -1;
}

int HyxSpecBissectorSampler::GetFirstSide() const {
  constexpr int places = 17;
  for (int i = 0; i < places; ++i) {
    const int side = GetSide(HyxMathEvenParameter({_low, _high}, i, places));
    if (side != 0) return side;
  }
  return -1;
}

// Compares the sides of the two normals at both ends with those in the middle. A right angle belongs to either side.
void HyxSpecBissectorSampler::KeepOffTwistedEnds() {
  const int inMiddle = GetSide((_low + _high) / 2);
  const bool atLow = GetSide(_low) * inMiddle < 0, atHigh = GetSide(_high) * inMiddle < 0;
  if (!atLow && !atHigh) return;

  _orientation = inMiddle;
  if (!atLow || _level < HyxQelVersionLevel_SpecBissectorSampler_Derivatives_3) return;
  // Only a twist that lies at the end itself is kept off. Where the faces pass a right angle along the edge, the
  // normals are still on the other side there.
  const auto getOffset = [&](double end, int inwards) {
    const double offset = _first->GetParamOfResolution(_lambda * end);
    return GetSide(end + inwards * offset / _lambda) * inMiddle > 0 ? offset : 0;
  };
  const double offsetAtLow = getOffset(_low, 1);
  if (offsetAtLow == 0) return;
  const double offsetAtHigh = atHigh ? getOffset(_high, -1) : 0;
  _shrinking = (offsetAtLow + offsetAtHigh) / (_lambda * (_high - _low));
  _offset = offsetAtLow;
}

HyxBissectorSection::Ruling HyxSpecBissectorSampler::EvalRuling(double t, int order) {
  const double onFirst = GetParamOnCurve(t);
  auto [base, direction] = _first->Eval(onFirst, order);
  if (_second) {
    double map[3] = {};
    _toSecond->EvalJet(onFirst, order, map);
    auto [point, normal] = _second->Eval(map[0], order);
    UPdateOrient(t, direction[0] * normal[0]);
    Substitute(map, point);
    Substitute(map, normal);
    const double side = _orientation > 0 ? 1 : -1;
    for (int i = 0; i <= order; ++i) {
      base[i] = _angle * base[i] + (1 - _angle) * point[i];
      direction[i] = _angle * direction[i] + (1 - _angle) * side * normal[i];
    }
  }

  Ruling ruling;
  double factor = 1;   // from derivatives by the parameter of the curve to those by t
  for (int i = 0; i <= order; ++i) {
    ruling.start[i] = factor * base[i];
    ruling.end[i] = factor * (base[i] + _length * direction[i]);
    factor *= _lambda * (1 - _shrinking);
  }
  const bool checksDerivatives = _second && _level < HyxQelVersionLevel_SpecBissectorSampler_Derivatives_3;
  if (checksDerivatives && order > 0) CheckDerivatives(t, order, ruling);
  return ruling;
}

std::vector<HyxSpecBissectorSampler::Course> HyxSpecBissectorSampler::GetCourses() {
  EvalRuling(_low, 0);   // decides on the side
  const int side = _orientation < 0 ? -1 : 1;
  std::vector<Course> courses = {{side, _length}, {side, -_length}};
  const bool isRightAngle = _second && GetSide((_low + _high) / 2) == 0;
  if (isRightAngle) courses.insert(courses.end(), {{-side, _length}, {-side, -_length}});
  return courses;
}

double HyxSpecBissectorSampler::ContinueFrom(double t, const HyxMathVector& ruling) {
  _offset = 0;
  _shrinking = 0;
  const auto [first, second] = GetNormals(t);
  const double length = _length;
  double least = HyxMathInfinite;
  for (const int side : {1, -1}) {
    for (const double signedLength : {length, -length}) {
      // Not by the angle: on parallel normals, rulings that differ in length alone have the same direction.
      const double gap = (signedLength * (_angle * first + (1 - _angle) * side * second) - ruling).Norm();
      if (!(gap < least)) continue;
      least = gap;
      SetCourse({side, signedLength});
    }
  }
  return least;
}

// At the ends of the range, derivatives that lie far from the differences of the function are replaced by these.
void HyxSpecBissectorSampler::CheckDerivatives(double t, int order, Ruling& ruling) {
  const double margin = _first->GetParamOfResolution(GetParamOnCurve(t)) / _lambda;
  if (t >= _low + margin && t <= _high - margin) return;
  double estimates[3][6];
  HyxMathVectorialFunctionX::EvalFirstDeriv(t, estimates[1]);
  HyxMathVectorialFunctionX::EvalSecondDeriv(t, estimates[2]);
  for (int i = 1; i <= order; ++i) {
    const double* const estimate = estimates[i] + 3;
    const auto isNear = [&](int axis) {
      const double difference = ruling.end[i][axis] - estimate[axis];
      return difference * difference < 0.01 * (estimate[axis] * estimate[axis] + 1);
    };
    if (!isNear(0) && !isNear(1) && !isNear(2)) ruling.end[i] = {estimate[0], estimate[1], estimate[2]};
  }
}

void HyxSpecBissectorSampler::UPdateOrient(double, double dot) {
  if (_level < HyxQelVersionLevel_SpecBissectorSampler_KeepInitialOrientation) {
    _orientation = dot;
    return;
  }
  if (_orientation == 0) {
    const bool isRightAngle = std::abs(dot) <= HyxTolerance::UnitEpsilon();
    const bool isOld = _level < HyxQelVersionLevel_BissectorSurface_KnowRightAngles;   // then rounding decides there
    if (isRightAngle && !isOld) _orientation = GetFirstSide();
    else _orientation = dot > 0 ? 1 : -1;
  }
  const bool isInverted = dot * _orientation < -HyxTolerance::UnitEpsilon();   // a right angle is none
  if (isInverted) HyxQelOutput::GetOut() << "HyxSpecBissectorSampler non c1 ! INVERSION \n";
}

// Goes in steps over which the rulings turn by no more than an eighth of a turn.
int HyxSpecBissectorSampler::FindTwist(double t, int sense, int& found, double& param) {
  found = 0;
  if (!(_low <= t && t <= _high)) return E_FAIL;
  if (_second || _level < HyxQelVersionLevel_SpecBissectorSampler_TwistDetection) return S_OK;

  constexpr double largestTurn = HyxPIBY2 / 2;
  const int direction = sense == -1 ? -1 : 1;
  const double end = direction == -1 ? _low : _high;
  const double shortest = 10 * _first->GetParamOfResolution(GetParamOnCurve(t)) / _lambda;
  const double longest = (_high - _low) / 30;
  const auto turnsTooFar = [&](const HyxMathVector& ruling, double to) {
    return ruling.AngleTo(EvalRuling(to, 0).GetVector()) > largestTurn;
  };
  for (double last = t; _low <= last && last <= _high;) {
    const HyxMathVector ruling = EvalRuling(last, 0).GetVector();
    double step = std::min(std::max(std::abs(last - end), shortest), longest);
    while (turnsTooFar(ruling, last + direction * step)) {
      step /= 2;
      if (step >= shortest) continue;
      found = 1;
      param = last;
      HyxQelOutput::GetOut() << " HyxSpecBissectorSampler::FindTwist :: [ " << _low << " : " << _high
                             << "] sens= " << sense << "\n"
                             << " HyxSpecBissectorSampler::FindTwist :: TwistDetected " << t << " ==> " << param
                             << "\n";
      return S_OK;
    }
    last += direction * step;
  }
  return S_OK;
}

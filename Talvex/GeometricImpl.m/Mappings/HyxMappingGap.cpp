#include "HyxMappingGap.h"
#include "HyxCrvEvalCommand.h"
#include "HyxCrvLimits.h"
#include "HyxGeometricType.h"
#include "HyxKnotVector.h"
#include "HyxMapX.h"
#include "HyxPCurve.h"
#include "HyxRootSearch.h"
#include "HyxSurParam.h"
#include "HyxTolerance.h"
#include <cmath>
#include <vector>

namespace {

using Range = HyxParamRange<double>;

// A piece between two knots is cut into so many steps. They are shorter towards its ends, where the difference of two
// polynomials changes fastest.
constexpr int stepCount = 8;

// An arc on a surface is cut into no more pieces, however many patches it crosses.
constexpr double mostPieces = 1000;

// So many times HyxTolerance::KnotEpsilon away from a knot, a parameter lies on one side of it.
constexpr double clearOfKnot = 10;

// Two steps are halved while the gap on them may exceed the largest one so far by this part. Below the other part of
// the resolution, it doesn't matter.
constexpr double worthwhile = 0.05;
constexpr double negligible = 0.05;

// By how much the square of the gap may exceed three samples and the parabola through them. Halving the steps divides
// that by 4, and goes on as long as it is above the least one.
constexpr double firstSurprise = 0.3;
constexpr double leastSurprise = 0.01;

class GapSearch {
public:
  GapSearch(const HyxMapX& mapping, double reach)
      : _mapping(mapping), _refCurve(*mapping.GetRefCurve()), _curve(*mapping.GetCurve()), _squareReach(reach * reach),
        _leastSquare(HyxSquare(negligible * _refCurve.GetToleranceObject().Resolution())) {}

  double Run(const Range& range) {
    std::vector<double> borders{range.low, range.high};
    AppendBorders(_refCurve, range, borders, [](double t) { return t; });
    HyxCrvLimits covered;
    _mapping.GetLimits(&_curve, covered);
    AppendBorders(_curve, {covered.GetLowParam(), covered.GetHighParam()}, borders, [&](double t) {
      HyxCrvParam onRefCurve;
      _mapping.GetEquivalentParam(&_curve, _curve.CreateParam(t), onRefCurve);
      return std::clamp(onRefCurve.GetParam(), range.low, range.high);
    });
    std::ranges::sort(borders);
    for (size_t i = 1; i < borders.size(); ++i)
      if (borders[i - 1] < borders[i]) Search({borders[i - 1], borders[i]});
    return std::sqrt(_square);
  }

private:
  struct Sample {
    double at, square;   // the square of the gap there
  };

  // Appends the image of each parameter within the range at which a curve passes from one arc to the next. On an arc,
  // one that lies on a surface may cross several patches: then the arc is cut into as many pieces.
  template <class Image>
  static void AppendBorders(const HyxCurve& curve, const Range& range, std::vector<double>& borders, Image image) {
    double start = range.low;
    const auto endArc = [&](double end) {
      const int count = CountPieces(curve, {start, end});
      for (int i = 1; i < count; ++i) borders.push_back(image(Range{start, end}.At(double(i) / count)));
      start = end;
    };
    if (const HyxKnotVector* const knots = curve.GetKnotVector()) {
      for (size_t i = 0; i < knots->Knots().size(); ++i) {
        const double knot = knots->Knots()[i];
        if (!(range.low < knot && knot < range.high)) continue;
        endArc(knot);
        borders.push_back(image(knot));
        if (knots->Multiplicities()[i] < knots->GetDegree()) continue;
        // On either side of a corner, what corresponds may be another point.
        const double hair = clearOfKnot * curve.GetToleranceObject().KnotEpsilon(knot);
        for (const double side : {knot - hair, knot + hair})
          if (range.Contains(side)) borders.push_back(image(side));
      }
    }
    endArc(range.high);
  }

  static int CountPieces(const HyxCurve& curve, const Range& arc) {
    HyxCrvLimits unused;
    short orientation;
    const HyxCurve* const carrier = curve.GetGeometricRep(unused, orientation);
    if (!carrier || !carrier->IsATypeOf(HyxPCurveType)) return 1;
    const auto positionAt = [&](double t) {
      HyxSurParam position;
      static_cast<const HyxPCurve*>(carrier)->Eval(carrier->CreateParam(t), HyxCrvEvalCommand::EvalPoint, &position);
      return position;
    };
    const HyxSurParam start = positionAt(arc.low), end = positionAt(arc.high);
    const double crossedInU = std::abs(double(end.GetPatchNumberU()) - start.GetPatchNumberU());
    const double crossedInV = std::abs(double(end.GetPatchNumberV()) - start.GetPatchNumberV());
    return static_cast<int>(std::min(1 + crossedInU + crossedInV, mostPieces));
  }

  void Search(const Range& piece) {
    const auto placeOf = [&](int step) {
      const double x = double(step) / stepCount;
      return piece.At(x * x * (3 - 2 * x));
    };
    Sample start = Measure(piece.low);
    for (int i = 2; i <= stepCount; i += 2) {
      const Sample middle = Measure(placeOf(i - 1));
      const Sample end = Measure(placeOf(i));
      SearchBetween(start, middle, end, firstSurprise);
      start = end;
    }
  }

  void SearchBetween(const Sample& a, const Sample& b, const Sample& c, double surprise) {
    const double expected = (1 + surprise) * std::max({a.square, b.square, c.square, TopOfParabola(a, b, c)});
    const bool isWorthwhile = expected > std::max(HyxSquare(1 + worthwhile) * _square, _leastSquare);
    if (!isWorthwhile || surprise < leastSurprise) return;
    const Sample before = Measure((a.at + b.at) / 2);
    const Sample after = Measure((b.at + c.at) / 2);
    SearchBetween(a, before, b, surprise / 4);
    SearchBetween(b, after, c, surprise / 4);
  }

  // Answers 0 when the top lies outside.
  static double TopOfParabola(const Sample& a, const Sample& b, const Sample& c) {
    const double before = (b.square - a.square) / (b.at - a.at);
    const double after = (c.square - b.square) / (c.at - b.at);
    const double bend = (after - before) / (c.at - a.at);
    const double top = (a.at + b.at) / 2 - before / (2 * bend);
    return bend < 0 && a.at < top && top < c.at ? a.square + (top - a.at) * (before + bend * (top - b.at)) : 0;
  }

  Sample Measure(double t) {
    const HyxCrvParam onRefCurve = _refCurve.CreateParam(t);
    HyxCrvParam onCurve;
    _mapping.GetEquivalentParam(&_refCurve, onRefCurve, onCurve);
    const HyxMathPoint refPoint = _refCurve.EvalPoint(onRefCurve), point = _curve.EvalPoint(onCurve);
    const bool isFar =
        refPoint.SquareDistanceTo(HyxMathO) >= _squareReach || point.SquareDistanceTo(HyxMathO) >= _squareReach;
    const double square = isFar ? 0 : refPoint.SquareDistanceTo(point);
    if (!(square <= _square) && !std::isnan(_square)) _square = square;
    return {t, square};
  }

  const HyxMapX& _mapping;
  const HyxCurve& _refCurve;
  const HyxCurve& _curve;
  const double _squareReach;
  const double _leastSquare;
  double _square = 0;   // the largest so far, or NaN
};

}

double HyxFindGap(const HyxMapX& mapping, const Range& onRefCurve, double reach) {
  return GapSearch(mapping, reach).Run(onRefCurve);
}

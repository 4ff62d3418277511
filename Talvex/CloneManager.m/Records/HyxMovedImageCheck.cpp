/*
 * Evaluates a curve or surface and its image at matching parameters, and tests whether the image's
 * point, first and second derivatives are what the transformation makes of the input's. The
 * positions lie where the input's range meets the image's range, carried back through the
 * parameter map. Roughness turns knot lengths into the error allowed at each position, and the two
 * IsMoved apply it. Differing points are written to the output; differing derivatives show only in
 * the result.
 */
#include "HyxMovedImageCheck.h"
#include "HyxAssociation.h"
#include "HyxCrvEvalCommand.h"
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxKnotVector.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxProcCurve.h"
#include "HyxProcCurveDef.h"
#include "HyxQelObject.h"
#include "HyxQelOutput.h"
#include "HyxSurEvalLocal.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"
#include <algorithm>
#include <limits>

namespace {

// Positions run from step 1 to 9, so the low end is left out and the high end is met: 0 to 18
// gives 2, 4, up to 18.
constexpr int steps = 9;

using Range = HyxParamRange<double>;

// Negated, so that a NaN limit counts as empty too.
bool IsEmpty(const Range& range) { return !(range.low < range.high); }
double PlaceIn(const Range& range, int step) { return std::lerp(range.low, range.high, double(step) / steps); }

Range RangeOf(const HyxCurve& curve) {
  Range range;
  curve.GetLimits().GetExtremities(range.low, range.high);
  return range;
}

// The positions on the input that lead to those of the image's range.
Range Before(const HyxMathTransformation1D& map, const Range& range) {
  // Undoes a * parameter + b, so a must not be zero. A negative a swaps the ends: with a = -2, b =
  // 1, the range 1 to 5 gives 0 and -2, which Ordered turns round.
  const double a = (range.low - map.b) / map.a, b = (range.high - map.b) / map.a;
  return Range{a, b}.Ordered();
}

struct Area {
  Range u, v;
};

Area AreaOf(const HyxSurface& surface) {
  Area area;
  surface.GetLimits().GetExtremities(area.u.low, area.v.low, area.u.high, area.v.high);
  return area;
}

// As above. The map may exchange the two parameters, but doesn't mix them.
Area Before(const HyxMathTransformation2D& map, const Area& area) {
  const double* const c = map.c;
  // c[0] and c[1] tell how far a step in u leads along the image's u and v. Where c[1] prevails,
  // the input's u comes from the image's v, and its v from the image's u.
  if (std::abs(c[0]) > std::abs(c[1])) return {Before({c[0], c[4]}, area.u), Before({c[3], c[5]}, area.v)};
  return {Before({c[1], c[5]}, area.v), Before({c[2], c[4]}, area.u)};
}

// The number may belong to another turn of a periodic vector.
double LengthOfArc(const HyxKnotVector* knots, int number) {
  // An infinite length makes the divisions by it 0 and leaves a minimum alone.
  if (!knots) return std::numeric_limits<double>::infinity();
  // Numbers count from 1. With 4 arcs and no offset, number 6 gives arc 1, and number 0 gives -1,
  // which the next line lifts to 3.
  const int count = knots->GetNumberOfArcs(), arc = (number - 1 + knots->GetIndexOffset()) % count;
  const double* const start = knots->GetKnots() + (arc < 0 ? arc + count : arc);
  return start[1] - start[0];
}

double ShortestArc(const HyxKnotVector* knots) {
  double shortest = std::numeric_limits<double>::infinity();
  for (int i = 0; knots && i < knots->GetNumberOfArcs(); ++i)
    shortest = std::min(shortest, knots->GetKnots()[i + 1] - knots->GetKnots()[i]);
  return shortest;
}

double ShortestArc(const HyxIQelObject& object) {
  if (object.IsATypeOf(HyxCurveType)) return ShortestArc(static_cast<const HyxCurve&>(object).GetKnotVector());
  if (!object.IsATypeOf(HyxSurfaceType)) return std::numeric_limits<double>::infinity();
  const auto& surface = static_cast<const HyxSurface&>(object);
  return std::min(ShortestArc(surface.GetKnotVectorU()), ShortestArc(surface.GetKnotVectorV()));
}

// Whether its points need the first derivatives of what it is made of.
bool IsOffset(const HyxIQelObject& object) {
  if (object.IsATypeOf(HyxOffsetSurfaceType) || object.IsATypeOf(HyxProcOffsetSurfaceType)) return true;
  return object.IsATypeOf(HyxProcCurveType) &&
         static_cast<const HyxProcCurve&>(object).GetDefinition()->GetType() != HyxProcCurveDef::LinearTransfo;
}

// How the rounding of points shows in an object. An arc is rounded like its points, and the shorter it is, the more its
// derivatives feel that: also in all that is defined on it. Of an offset, the points feel it as well.
class Roughness {
public:
  explicit Roughness(const HyxGeometry& object) : _hasOffset(IsOffset(object)) {
    HyxListPtrHyxIQelObject supports;
    const_cast<HyxGeometry&>(object).GetLinks(supports, HyxQelAllLinks);   // changes nothing
    for (const HyxIQelObject* support : supports) {
      // One length stands for all positions on the supports, so the shortest is kept, which allows
      // the largest error.
      _shortestBelow = std::min(_shortestBelow, ShortestArc(*support));
      _hasOffset |= IsOffset(*support);
    }
  }

  // The length that counts where the object has that arc.
  double LengthOn(const HyxKnotVector* knots, int arc) const {
    return std::min(LengthOfArc(knots, arc), _shortestBelow);
  }
  // The error that a point has where that length counts.
  double OfPoint(double rounding, double length) const {
    // With an offset, a rounding of 1e-12 on a length of 0.01 becomes 1e-10. Lengths above 1 don't
    // reduce it.
    return _hasOffset ? rounding * std::max(1 / length, 1.0) : rounding;
  }

private:
  double _shortestBelow = std::numeric_limits<double>::infinity();
  bool _hasOffset;
};

}

HyxMovedImageCheck::HyxMovedImageCheck(const HyxMathTransformation& transformation, const HyxTolerance& tolerance,
                                       HyxQelOutput& output)
    : _transformation(transformation), _tolerance(tolerance), _output(output) {
  transformation.IsSimilitude(&_ratio);
  // Only its size matters, as it scales distances. Later steps divide by it, so it must not be
  // zero.
  _ratio = std::abs(_ratio);
}

HyxMovedImageCheck::Result HyxMovedImageCheck::Compare(const HyxAssociation& association) {
  // Whatever isn't a curve is cast to a surface, and the image to the kind of its input, so
  // callers must sort out other kinds and null images.
  if (association.GetIn()->IsATypeOf(HyxCurveType)) {
    const HyxMathTransformation1D* map;
    association.GetTransfoW(map);
    return CompareCurves(static_cast<const HyxCurve&>(*association.GetIn()),
                         static_cast<const HyxCurve&>(*association.GetOut()), map ? *map : HyxMathTransformation1D());
  }
  const HyxMathTransformation2D* map;
  association.GetTransfoUV(map);
  return CompareSurfaces(static_cast<const HyxSurface&>(*association.GetIn()),
                         static_cast<const HyxSurface&>(*association.GetOut()), map ? *map : HyxMathTransformation2D());
}

HyxMovedImageCheck::Result HyxMovedImageCheck::CompareCurves(const HyxCurve& input, const HyxCurve& image,
                                                             const HyxMathTransformation1D& map) {
  const Range common = RangeOf(input).Intersection(Before(map, RangeOf(image)));
  // Without a common part there are no points to show, so this result comes without a message.
  if (IsEmpty(common)) return OtherPointOnCurve;
  Result result = Same;
  const Roughness roughness(input);
  for (int i = 1; i <= steps; ++i) {
    const double parameter = PlaceIn(common, i);
    HyxMathPoint point, imagePoint;
    HyxMathVector first, second, imageFirst, imageSecond;
    const HyxCrvEvalCommand& command = HyxCrvEvalCommand::EvalUpToSecondDerivative;
    const HyxCrvParam position = input.CreateParam(parameter);
    input.Eval(position, command, &point, &first, &second);
    image.Eval(image.CreateParam(map.Apply(parameter)), command, &imagePoint, &imageFirst, &imageSecond);
    const double length = roughness.LengthOn(input.GetKnotVector(), position.GetArcNumber());
    const double rounding = roughness.OfPoint(GetRounding(point, imagePoint), length);
    if (!IsMoved(point, imagePoint, rounding)) {
      TellDistance(input.IsQelKb()->IsA(), "Curve", point, imagePoint);
      return OtherPointOnCurve;
    }
    // By the chain rule, a = -2 multiplies the image's derivatives by -2 and 4. Each derivative
    // divides the rounding by the length once more: 1e-12 on a length of 0.01 allows 1e-10, then
    // 1e-8. The loop goes on after a difference here, so a later position may replace the result,
    // and a differing point still ends it.
    if (!IsMoved(first, map.a * imageFirst, rounding / length)) result = OtherFirstDerivativeOnCurve;
    else if (!IsMoved(second, map.a * map.a * imageSecond, rounding / (length * length)))
      result = OtherSecondDerivativeOnCurve;
  }
  return result;
}

HyxMovedImageCheck::Result HyxMovedImageCheck::CompareSurfaces(const HyxSurface& input, const HyxSurface& image,
                                                               const HyxMathTransformation2D& map) {
  const Area ofInput = AreaOf(input), ofImage = Before(map, AreaOf(image));
  const Area common = {ofInput.u.Intersection(ofImage.u), ofInput.v.Intersection(ofImage.v)};
  if (IsEmpty(common.u) || IsEmpty(common.v)) return OtherPointOnSurface;
  const double *const u = map.c, *const v = map.c + 2;   // where a step of each parameter leads
  Result result = Same;
  const Roughness roughness(input);
  const HyxSurEvalCommand command(HyxCrvEvalCommand::EvalUpToSecondDerivative.GetMask());
  HyxSurEvalLocal at(command), there(command);
  for (int i = 1; i <= steps; ++i) {
    for (int j = 1; j <= steps; ++j) {
      const HyxMathPoint2D position(PlaceIn(common.u, i), PlaceIn(common.v, j)), mapped = map * position;
      const HyxSurParam param = input.CreateParam(position.x, position.y);
      input.EvalLocal(param, command, at);
      image.EvalLocal(image.CreateParam(mapped.x, mapped.y), command, there);
      const double lengthU = roughness.LengthOn(input.GetKnotVectorU(), param.GetPatchNumberU());
      const double lengthV = roughness.LengthOn(input.GetKnotVectorV(), param.GetPatchNumberV());
      const double rounding =
          roughness.OfPoint(GetRounding(at.GetPoint(), there.GetPoint()), std::min(lengthU, lengthV));
      if (!IsMoved(at.GetPoint(), there.GetPoint(), rounding)) {
        TellDistance(input.IsQelKb()->IsA(), "surface", at.GetPoint(), there.GetPoint());
        result = OtherPointOnSurface;
        // Leaves only the inner loop. The next u is still compared, so one surface may tell up to
        // nine distances, one for each u.
        break;
      }
      // The chain rule again. When the parameters are exchanged, u is {0, 1}, and first(u) is the
      // image's derivative along v.
      const auto first = [&](const double* step) {
        return step[0] * there.GetFirstDerivU() + step[1] * there.GetFirstDerivV();
      };
      // The map is linear, so no first derivatives enter here. With u = {0, 1} and v = {1, 0},
      // second(u, u) is the image's V2 and second(u, v) its UV.
      const auto second = [&](const double* a, const double* b) {
        return a[0] * b[0] * there.GetSecondDerivU2() + (a[0] * b[1] + a[1] * b[0]) * there.GetSecondDerivUV() +
               a[1] * b[1] * there.GetSecondDerivV2();
      };
      if (!IsMoved(at.GetFirstDerivU(), first(u), rounding / lengthU) ||
          !IsMoved(at.GetFirstDerivV(), first(v), rounding / lengthV))
        result = OtherFirstDerivativeOnSurface;
      else if (!IsMoved(at.GetSecondDerivU2(), second(u, u), rounding / (lengthU * lengthU)) ||
               !IsMoved(at.GetSecondDerivUV(), second(u, v), rounding / (lengthU * lengthV)) ||
               !IsMoved(at.GetSecondDerivV2(), second(v, v), rounding / (lengthV * lengthV)))
        result = OtherSecondDerivativeOnSurface;
    }
  }
  return result;
}

// True when the image's point lies where it is due. The allowance grows with the distance from
// HyxMathO, by 1e-6 at 1000. The rounding is in the input's lengths, so _ratio brings it to the
// image's.
bool HyxMovedImageCheck::IsMoved(const HyxMathPoint& ofInput, const HyxMathPoint& ofImage, double rounding) const {
  constexpr double relativeError = 1e-9;
  const HyxMathPoint due = _transformation * ofInput;
  return due.DistanceTo(ofImage) <= relativeError * (due.DistanceTo(HyxMathO) + _tolerance.Scale()) + _ratio * rounding;
}

double HyxMovedImageCheck::GetRounding(const HyxMathPoint& ofInput, const HyxMathPoint& ofImage) const {
  // Dividing by _ratio brings the image's distance back to the input's lengths: with a ratio of
  // 10, distances of 5 and 50 add 5 each.
  const double size = ofInput.DistanceTo(HyxMathO) + ofImage.DistanceTo(HyxMathO) / _ratio + _tolerance.Scale();
  return size * HyxTolerance::RelativeEpsilon();
}

bool HyxMovedImageCheck::IsMoved(const HyxMathVector& ofInput, const HyxMathVector& ofImage, double rounding) const {
  const HyxMathVector due = (1 / _ratio) * (_transformation * ofInput), found = (1 / _ratio) * ofImage;
  const HyxMathVector difference = due - found;
  // Squares are compared with squares. The epsilon therefore applies to squared lengths, and the
  // vectors themselves may differ by about its root, relative to their size.
  const double allowed = (due * due + found * found + _tolerance.Scale()) * HyxTolerance::RelativeEpsilon();
  return difference * difference <= allowed + rounding * rounding;
}

void HyxMovedImageCheck::TellDistance(const char* className, const char* kind, const HyxMathPoint& ofInput,
                                      const HyxMathPoint& ofImage) {
  // Computed as in IsMoved, so the distance told is the one that was too large there.
  const HyxMathPoint due = _transformation * ofInput;
  _output << " " << std::string(69, '-') << "\n Scale KO : " << className << "::CloneAndMove3D\n -Initial Point "
          << ofInput << " moved to " << due << " is not equal to evaluated point on moved " << kind << " " << ofImage
          << ". Distance is " << due.DistanceTo(ofImage) << "\n";
}

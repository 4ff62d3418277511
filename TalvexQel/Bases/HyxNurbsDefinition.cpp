/*
 * Lets knots, weights and control points into a definition only once they are checked, and takes
 * them to and from a stream. Knots and weights pass the same CheckKnots and CheckWeights whether a
 * caller gives them or a stream is read, while only given points are held against the model. Knots
 * have to be there before the net, since the number of control points follows from them.
 */
#include "HyxNurbsDefinition.h"
#include "HyxInputChecks.h"
#include "HyxKnotVectorInternal.h"
#include <climits>

namespace {

// A weight that is a smaller share of the largest one counts as 0: derivatives would grow beyond all numbers there.
constexpr double leastWeightRatio = 1e-30;

// Periodic knots repeat a few control points for any degree, while one position costs the square of the degree. So a
// higher one than this needs as many control points.
constexpr int freeDegree = 316;

// What a knot vector carries beside its record in a stream.
enum KnotNotes : unsigned char { HasRightOffset = 1, HasOriginalDegree = 2 };

// A periodic vector with 10 control points may have a degree up to 316, one with 400 control
// points up to 400. Other vectors get no bound on the degree from this first test.
void CheckKnots(const HyxKnotVector& knots) {
  if (knots.IsPeriodic())
    HyxCheckBetween("Degree", knots.GetDegree(), 1, std::max<int>(freeDegree, knots.GetNumberOfControlPoints()));
  HyxCheckFinite("Knots", knots.Knots());
  HyxKnotVectorInternal::CheckGaps(knots);
}

void CheckWeights(std::span<const double> weights) {
  // No weights mean a net that isn't rational. They must not get as far as minmax, which needs at
  // least one value.
  if (weights.empty()) return;
  for (const double weight : weights) HyxCheckLarger("Weight", weight, 0);
  const auto [least, greatest] = std::ranges::minmax(weights);
  // Weights of 1 and 1e-31 are both above 0, yet the second is less than 1e-30 of the first, so it
  // raises.
  HyxCheckAtLeast("Weight", least, leastWeightRatio * greatest);
}

}

const HyxTolerance& HyxKnotToleranceOf(const HyxGeometryQel& geometry) {
  return *GetIsolatedScaledHyxTolerance(geometry.GetToleranceObject().GetScaleCategory());
}

HyxKnotVector HyxCheckedKnots(const HyxGeometryQel& geometry, const HyxKnotVector& given) {
  HyxKnotVector knots = HyxLenientCopy(given);
  CheckKnots(knots);
  knots.SetTolerance(HyxKnotToleranceOf(geometry));
  return knots;
}

HyxKnotVector HyxClampedKnots(const HyxGeometryQel& geometry, std::span<const double> params, int degree,
                              int innerMultiplicity) {
  HyxCheckIncreasing("Parameters", params);
  std::vector<int> multiplicities(params.size(), innerMultiplicity);
  // Parameters 0, 1 and 2 with degree 3 and an inner multiplicity of 2 get the multiplicities 4, 2
  // and 4. The bound on the degree lets degree + 1 still fit in a short.
  const int endMultiplicity = HyxCheckBetween("Degree", degree, 1, SHRT_MAX - 1) + 1;
  multiplicities.front() = endMultiplicity;
  multiplicities.back() = endMultiplicity;
  const int count = static_cast<int>(params.size());
  const HyxKnotVector knots(degree, /*isPeriodic=*/false, count, params.data(), multiplicities.data());
  return HyxCheckedKnots(geometry, knots);
}

void HyxCheckControlPointCount(const char* what, int count, const HyxKnotVector& knots) {
  HyxCheckBetween(what, count, knots.GetNumberOfControlPoints(), knots.GetNumberOfControlPoints());
}

HyxControlNet HyxCheckedNet(const HyxGeometryQel& geometry, std::vector<HyxMathPoint> points, bool isRational,
                            const double* weights, const HyxSurface* surface) {
  for (const HyxMathPoint& point : points) HyxCheckDefiningPoint(geometry, point, surface);
  HyxControlNet net{std::move(points)};
  if (!isRational) return net;
  HyxCheckPointer("Weights", weights);
  // Copies one weight for each point, so the caller's array must be at least that long.
  net.weights.assign(weights, weights + net.Size());
  CheckWeights(net.weights);
  return net;
}

int HyxControlPointIndex(int rank, const HyxKnotVector& knots) {
  HyxCheckBetween("Control point rank", rank, 1, knots.GetNumberOfControlPoints());
  return rank - 1;
}

void HyxStoreKnots(HyxStoredValues& values, const HyxGeometryQel& geometry, HyxKnotVector& knots) {
  if (values.AreRead()) {
    knots.SetTolerance(HyxKnotToleranceOf(geometry));
    values.GetStream().ReadKnotVector(knots);
    CheckKnots(knots);
  } else {
    values.GetStream().WriteKnotVector(knots);
  }

  short rightOffset = knots.GetRightIndexOffset(), originalDegree = knots.GetOriginalDegree();
  unsigned char notes =
      (rightOffset != 0 ? HasRightOffset : 0) | (originalDegree != knots.GetDegree() ? HasOriginalDegree : 0);
  // This goes both ways: reading overwrites the notes that were just made from the knots. With an
  // offset of 0 and an original degree equal to the degree, nothing follows this byte.
  values.Byte(notes);
  if (notes & HasRightOffset) values.Integer(rightOffset);
  if (notes & HasOriginalDegree) values.Integer(originalDegree);
  if (!values.AreRead()) return;
  // A missing note stands for the very value that made writing leave it out.
  knots.SetRightIndexOffset(notes & HasRightOffset ? rightOffset : 0);
  knots.SetOriginalDegree(notes & HasOriginalDegree ? originalDegree : knots.GetDegree());
}

void HyxStoreNet(HyxStoredValues& values, size_t count, HyxControlNet& net) {
  bool isRational = net.IsRational();
  values.Flag(isRational);
  values.Resize(net.points, count, sizeof(HyxMathPoint));
  for (HyxMathPoint& point : net.points) values.Finite(point);
  values.Resize(net.weights, isRational ? count : 0, sizeof(double));
  for (double& weight : net.weights) values.Finite(weight);
  // Being finite isn't enough, as a weight of 0 or less would still get through.
  if (values.AreRead()) CheckWeights(net.weights);
}

void HyxDumpKnots(HyxQelOutput& output, const char* name, const HyxKnotVector& knots) {
  output << " " << name << " = degree " << knots.GetDegree() << (knots.IsPeriodic() ? ", periodic" : "")
         << ", index offset " << knots.GetIndexOffset() << "\n";
  for (size_t i = 0; i < knots.Knots().size(); ++i)
    output << "  " << knots.Knots()[i] << " x " << knots.Multiplicities()[i] << "\n";
}

void HyxDumpNet(HyxQelOutput& output, const HyxControlNet& net) {
  HyxDumpValue(output, "Control points", net.Size());
  for (int i = 0; i < net.Size(); ++i) {
    output << "  " << net.points[i];
    if (net.IsRational()) output << " weight " << net.weights[i];
    output << "\n";
  }
}

/*
 * Builds the surfaces that the bipar tests work on and measures how far two surfaces are apart.
 * Control points lie in one array in which the index along V runs fastest, and the building, the
 * evaluation and the comparison all count on that order. PointAt computes a point from the basis
 * functions instead of asking the bipar, so it can judge the results of the bipar's own
 * operations. DistanceBetween samples it once in each patch, while IsIdentical compares the stored
 * data.
 */
#include "Bipars.h"
#include "HyxMathSetOfPoints.h"
#include <gtest/gtest.h>

HyxKnotVector BezierKnots(int count, double first, double last) {
  return KnotsOf(count - 1, {first, last}, {count, count});
}

HyxMathNurbsBipar BiparOf(const HyxKnotVector& u, const HyxKnotVector& v, const std::vector<HyxMathPoint>& points,
                          const std::vector<double>& weights, int level, const HyxTolerance& tolerance) {
  const HyxKept<HyxSoftwareConfiguration> configuration(level ? GetQelSoftwareConfiguration(level) : nullptr);
  // There must be nU * nV points, and as many weights unless the list is empty. Point j of row i
  // has the index i * nV + j.
  const HyxMathSetOfPoints set(static_cast<int>(points.size()), points.data());
  const int nU = u.GetNumberOfControlPoints(), nV = v.GetNumberOfControlPoints();
  return {configuration.get(), &set, !weights.empty(), &u, &v, nU, nV, weights.data(), tolerance};
}

HyxMathNurbsBipar RandomBipar(const HyxKnotVector& u, const HyxKnotVector& v, bool isRational, int level) {
  // The fixed seed gives the same surface for the same arguments, so a test can build its original
  // again to compare with.
  std::mt19937 random(2);
  // One form for each control point along V gives just the order of points that a bipar needs, as
  // the forms' points alternate.
  const HyxMathNurbsMultiForm forms = RandomForm(random, u, isRational, v.GetNumberOfControlPoints());
  const int count = forms.GetNumberOfCPs();
  // Without weights both ends of the range are equal, which gives an empty list even if the
  // pointer is null.
  return BiparOf(u, v, {forms.GetControlPoints(), forms.GetControlPoints() + count},
                 {forms.GetWeights(), forms.GetWeights() + (isRational ? count : 0)}, level);
}

void ForEachRandomBipar(const std::function<void(HyxMathNurbsBipar&)>& action) {
  std::mt19937 random(1);
  int turn = 0;
  for (const auto& [degreeU, degreeV] : {std::pair(1, 4), std::pair(3, 2)}) {
    for (const bool isRational : {false, true}) {
      for (const bool isPeriodicU : {false, true}) {
        for (const bool isPeriodicV : {false, true}) {
          ++turn;
          // Every third case has no configuration. As 3 shares no factor with the 16 combinations,
          // these cases do not always meet the same flags.
          const int level = turn % 3 ? GetNuvQelLevel() : 0;
          SCOPED_TRACE(testing::Message() << "degrees " << degreeU << " x " << degreeV
                                          << (isRational ? ", rational" : "") << (isPeriodicU ? ", periodic in U" : "")
                                          << (isPeriodicV ? ", periodic in V" : "") << ", level " << level);
          const HyxKnotVector u = RandomKnots(random, degreeU, isPeriodicU);
          const HyxKnotVector v = RandomKnots(random, degreeV, isPeriodicV);
          HyxMathNurbsBipar bipar = RandomBipar(u, v, isRational, level);
          action(bipar);
        }
      }
    }
  }

  SCOPED_TRACE("torn apart at knots of full multiplicity");
  // The knot 3 along U has multiplicity 3 in degree 2, and the knot 0 along V has 4 in degree 3.
  // One more than the degree lets the surface jump there.
  HyxMathNurbsBipar torn = RandomBipar(KnotsOf(2, {0, 1, 3, 4}, {3, 1, 3, 3}),
                                       KnotsOf(3, {-1, 0, 2, 3, 5}, {2, 4, 1, 2, 2}, true), true, GetNuvQelLevel());
  action(torn);
}

const HyxKnotVector& KnotsAlong(const HyxMathNurbsBipar& bipar, int direction) {
  return *(direction == AlongU ? bipar.GetKnotVectorU() : bipar.GetKnotVectorV());
}

std::pair<double, double> LimitsAlong(const HyxMathNurbsBipar& bipar, int direction) {
  double start = -1, end = -1;
  if (direction == AlongU) bipar.GetLimitsU(start, end);
  else bipar.GetLimitsV(start, end);
  return {start, end};
}

HyxMathPoint PointAt(const HyxMathNurbsBipar& bipar, double u, double v) {
  const std::vector<long double> alongU = BasisAt(*bipar.GetKnotVectorU(), u);
  const std::vector<long double> alongV = BasisAt(*bipar.GetKnotVectorV(), v);
  const HyxMathPoint* points = bipar.GetControlPoints();
  const double* weights = bipar.GetWeights();
  long double x = 0, y = 0, z = 0, w = 0;
  for (size_t i = 0; i < alongU.size(); ++i) {
    // Rows whose basis function is 0 add nothing and are passed over.
    for (size_t j = 0; j < alongV.size() && alongU[i] != 0; ++j) {
      const size_t k = i * alongV.size() + j;
      const long double share = alongU[i] * alongV[j] * (weights ? weights[k] : 1);
      x += share * points[k].x;
      y += share * points[k].y;
      z += share * points[k].z;
      w += share;
    }
  }
  // The division projects a rational point back into space. Without weights the shares add up to
  // 1, apart from rounding, so it changes nothing.
  return {static_cast<double>(x / w), static_cast<double>(y / w), static_cast<double>(z / w)};
}

double DistanceBetween(const HyxMathNurbsBipar& bipar, const std::function<HyxMathPoint(double, double)>& other) {
  const auto knotsU = bipar.GetKnotVectorU()->Knots(), knotsV = bipar.GetKnotVectorV()->Knots();
  double largest = 0;
  for (size_t i = 1; i < knotsU.size(); ++i) {
    for (size_t j = 1; j < knotsV.size(); ++j) {
      // The samples stay off the knots and move from patch to patch. For i = j = 1 the ratio is
      // 0.45 along U and 1 - 0.2025 = 0.7975 along V.
      const double ratio = 0.05 + 0.1 * static_cast<double>((3 * i + j) % 10);
      const double u = std::lerp(knotsU[i - 1], knotsU[i], ratio);
      const double v = std::lerp(knotsV[j - 1], knotsV[j], 1 - ratio * ratio);
      const double distance = PointAt(bipar, u, v).DistanceTo(other(u, v));
      // std::max would keep the old value when the new one is not a number, and a broken surface
      // would pass as equal.
      largest = std::max(largest, std::isnan(distance) ? HUGE_VAL : distance);
    }
  }
  return largest;
}

// Only the knots of the first bipar choose the samples, so a piece can be compared with the whole
// surface that it came from. The reverse would evaluate the piece outside its range.
double DistanceBetween(const HyxMathNurbsBipar& a, const HyxMathNurbsBipar& b) {
  return DistanceBetween(a, [&](double u, double v) { return PointAt(b, u, v); });
}

// A multi form has the knots of a single direction, so both directions are needed to compare
// everything.
bool IsIdentical(const HyxMathNurbsBipar& a, const HyxMathNurbsBipar& b) {
  const auto along = [](const HyxMathNurbsBipar& bipar, int direction) {
    return HyxMathNurbsMultiForm(&bipar, direction, HyxGetDefaultTolerance());
  };
  return IsIdentical(along(a, AlongU), along(b, AlongU)) && IsIdentical(along(a, AlongV), along(b, AlongV));
}

/*
 * Turns splines given by polynomial coefficients for each arc into control points, for curves and
 * surfaces, and builds Hermite splines that way. The knots alone determine the weights of the
 * change, so BasisChange computes them once and applies them to each coordinate. Interpolation
 * runs in two stages: a point set first yields values, tangents and, if needed, knots; these then
 * become cubic coefficients and at last control points. Arrays of values and tangents hold one
 * coordinate after the other. Control points are returned in an array from new[], which the caller
 * must delete.
 */
#include "HyxFrFUtiPolynomialBasis.h"
#include "../Forms/HyxRefuseInput.h"
#include "../Knots/HyxPieces.h"
#include "HyxKnotVector.h"
#include "HyxMathPolynomX.h"
#include "HyxMathSetOfPointsND.h"
#include <algorithm>
#include <memory>

namespace {

void Require(bool condition) {
  if (!condition) HyxRefuseUnsuited("HyxFrFUtiPolynomialBasis");
}

// A control value is the blossom (polar form) of the polynomial of any arc that it acts on, taken at its d inner knots.
// So it is a weighted sum of that arc's coefficients, and no system has to be solved.
class Blossom {
public:
  Blossom(const HyxKnotVector& knots, int arc, int vertexOfArc, bool isShifted)
      : _arc(arc), _length(knots.Knots()[arc + 1] - knots.Knots()[arc]), _weights(knots.GetDegree() + 1) {
    const HyxFlatKnots& flat = knots.GetFlatKnots();
    // The inner knots of the control point are inner[1] to inner[degree]; inner[0] is not used.
    const double* const inner = &flat.values[flat.firstVertex[arc] + vertexOfArc];
    // With the arc's length as unit, the weight of a power k is the mean of all products of k knots.
    _weights[0] = 1;
    // Takes in one knot after the other. The power k runs downwards because _weights[k - 1] must
    // still be the mean without knot n. For a single arc of degree 2, the middle control point has
    // the knots 0 and 1 and gets the weights 1, 0.5, 0, thus c0 + c1 / 2 at length 1.
    for (int n = 1; n <= knots.GetDegree(); ++n) {
      // Shifted coefficients belong to powers counted from the middle of the arc instead of its
      // start.
      const double x = (inner[n] - knots.Knots()[arc]) / _length - (isShifted ? 0.5 : 0);
      for (int k = n; k >= 1; --k) _weights[k] = ((n - k) * _weights[k] + k * x * _weights[k - 1]) / n;
    }
    for (const double weight : _weights) _amplification += std::abs(weight);
  }

  // The factor by which errors in the polynomial can grow in the control value.
  double GetAmplification() const { return _amplification; }

  double Of(const HyxPieces& pieces) const {
    double sum = 0;
    // Horner's scheme also multiplies weight k by length^k, because the weights use the arc's
    // length as unit and the coefficients do not.
    for (int k = GetDegree(); k >= 0; --k) sum = sum * _length + _weights[k] * pieces(_arc, k);
    return sum;
  }

  // How far the answer of Of can be off through rounding in the coefficients alone.
  double RoundingOf(const HyxPieces& pieces) const {
    double size = 0;
    for (int k = GetDegree(); k >= 0; --k) size = size * _length + std::abs(pieces(_arc, k));
    return size * _amplification * HyxTolerance::RelativeEpsilon();
  }

private:
  int GetDegree() const { return static_cast<int>(_weights.size()) - 1; }

  int _arc;
  double _length, _amplification = 0;
  std::vector<double> _weights;
};

// Chooses which arc gives which control value. One arc is *deciding*: where the arcs disagree, it holds. Where they
// agree up to
// rounding, the *steadiest* one gives the digits: from a short arc at the rim of a control point's reach, half of them
// are lost at degree 9.
class BasisChange {
public:
  BasisChange(const HyxKnotVector& knots, bool isShifted) {
    const std::vector<int>& firstVertex = knots.GetFlatKnots().firstVertex;
    const int degree = knots.GetDegree();
    const int count = knots.GetNumberOfControlPoints();
    const int arcCount = knots.GetNumberOfArcs();
    for (int arc = 0, vertex = 0; arc < arcCount; ++arc) {
      // An inner arc is passed over while the next arc also acts on the first control point still
      // open; an arc that is taken decides all open ones it reaches. For a cubic with 8 arcs,
      // simple inner knots and 11 control points, arcs 0, 4 and 7 decide the points 0 to 3, 4 to 7
      // and 8 to 10.
      if (arc > 0 && arc + 1 < arcCount && firstVertex[arc + 1] <= vertex) continue;
      for (; vertex < count && vertex <= firstVertex[arc] + degree; ++vertex)
        _deciding.emplace_back(knots, arc, vertex - firstVertex[arc], isShifted);
    }
    _steadiest = _deciding;
    for (int arc = 0; arc < arcCount; ++arc) {
      for (int i = 0; i <= degree; ++i) {
        Blossom candidate(knots, arc, i, isShifted);
        // The index wraps because the last arcs of a periodic vector act on the first control
        // points again.
        Blossom& steadiest = _steadiest[(firstVertex[arc] + i) % count];
        if (candidate.GetAmplification() < steadiest.GetAmplification()) steadiest = std::move(candidate);
      }
    }
  }

  double GetControlValue(int vertex, const HyxPieces& pieces) const {
    const double decided = _deciding[vertex].Of(pieces);
    const double steady = _steadiest[vertex].Of(pieces);
    // A difference within the rounding of the deciding arc says nothing about the curve, so the
    // steadier digits win. A larger one means that the arcs do not join as smoothly as the knots
    // claim, and then the choice of arc matters.
    return std::abs(steady - decided) <= _deciding[vertex].RoundingOf(pieces) ? steady : decided;
  }

private:
  std::vector<Blossom> _deciding, _steadiest;   // for each control point
};

HyxMathSetOfPointsND FirstPointsOf(const HyxMathSetOfPointsND& set, int count) {
  HyxMathSetOfPointsND first(set.GetDimension(), count);
  std::vector<double> point(set.GetDimension());
  for (int i = 0; i < count; ++i) {
    set.GetPoint(i, point.data());
    first.AddPoint(point.data());
  }
  return first;
}

// Which coordinates of a point set are x, y and perhaps z.
std::vector<int> ChooseColumns(const HyxMathSetOfPointsND& set, int dimension, int x, int y, int z) {
  // At dimension 2, z is dropped before the check of the columns, so its value does not matter.
  Require(dimension == 2 || dimension == 3);
  std::vector<int> columns = {x, y, z};
  columns.resize(dimension);
  for (const int column : columns) Require(column >= 0 && column < set.GetDimension());
  return columns;
}

const HyxKnotVector* ReadSplineData(const HyxMathSetOfPointsND& set, const std::vector<int>& columns, double* values,
                                    double* derivatives, int count, const HyxKnotVector* knots,
                                    const HyxTolerance& tolerance) {
  if (!values || !derivatives) HyxQelnull();
  Require(count >= 0 && count <= set.GetNumberOfPoints() && (!knots || knots->GetNumberOfKnots() == count));
  // Calls itself at most once, as the copy holds exactly count points. Knots and tangents then
  // depend on these points alone.
  if (count < set.GetNumberOfPoints())
    return ReadSplineData(FirstPointsOf(set, count), columns, values, derivatives, count, knots, tolerance);

  // Owns the new knot vector until the return, so an exception on the way does not leak it.
  std::unique_ptr<HyxKnotVector> made;
  if (!knots) {
    std::vector<double> parameters(count);
    set.InitializeParameters(parameters.data());
    constexpr int continuity = 2;   // cubic
    made = std::make_unique<HyxKnotVector>(set.IsPeriodic(), count, parameters.data(), continuity, 0, tolerance);
  }
  std::vector<double> point(set.GetDimension());
  std::vector<double> tangents(point.size() * count);
  // Tangents are computed for all coordinates of the set, count numbers for each, and only the
  // chosen columns are copied below.
  set.ComputeTangents((knots ? knots : made.get())->GetKnots(), tangents.data());
  for (int i = 0; i < count; ++i) {
    set.GetPoint(i, point.data());
    for (size_t c = 0; c < columns.size(); ++c) {
      values[c * count + i] = point[columns[c]];
      derivatives[c * count + i] = tangents[static_cast<size_t>(columns[c]) * count + i];
    }
  }
  // Given knots come back as they are; a vector made here passes to the caller, who must delete
  // it. Comparing the answer with the argument tells the two cases apart.
  return knots ? knots : made.release();
}

}

HyxMathPoint* FromPolynomialBasisToNurbsBasis(const HyxKnotVector* knots, int dimension, const double* coefficients,
                                              int isShifted) {
  if (!knots || !coefficients) HyxQelnull();
  // More than three coordinates are packed as whole points, dimension / 3 of them for each control
  // point, hence the multiple of 3.
  Require(dimension >= 1 && (dimension <= 3 || dimension % 3 == 0));
  const BasisChange change(*knots, isShifted);
  const size_t order = knots->GetDegree() + 1;
  const size_t pointsInRow = std::max(dimension / 3, 1);
  HyxMathPoint* const points = new HyxMathPoint[knots->GetNumberOfControlPoints() * pointsInRow];
  for (int vertex = 0; vertex < knots->GetNumberOfControlPoints(); ++vertex) {
    for (int c = 0; c < dimension; ++c) {
      // Coefficients are ordered by arc, then coordinate, then power, so the same coordinate of
      // the next arc is dimension * order numbers on.
      const HyxPieces coordinate = {coefficients + c * order, dimension * order, 1};
      points[vertex * pointsInRow + c / 3][c % 3] = change.GetControlValue(vertex, coordinate);
    }
  }
  return points;
}

// The change in V leaves one curve in U for each control point in V.
HyxMathPoint* FromPolynomialBasisToNurbsBasis(const HyxKnotVector* u, const HyxKnotVector* v,
                                              const double* coefficients, int isShiftedU, int isShiftedV) {
  if (!u || !v || !coefficients) HyxQelnull();
  const BasisChange change(*v, isShiftedV);
  const size_t orderU = u->GetDegree() + 1;
  const size_t block = orderU * (v->GetDegree() + 1);
  const size_t patch = 3 * block;
  const int dimension = 3 * v->GetNumberOfControlPoints();
  std::vector<double> curves;
  curves.reserve(orderU * dimension * u->GetNumberOfArcs());
  for (int arc = 0; arc < u->GetNumberOfArcs(); ++arc) {
    // Patches are stored with V's arcs running fastest, so a strip is all patches over one arc of
    // U.
    const double* const strip = coefficients + patch * arc * v->GetNumberOfArcs();
    for (int c = 0; c < dimension; ++c) {
      // For a fixed power k of U, the powers of V lie orderU apart. The results are appended by
      // arc, coordinate and power, just the order that the curve version reads.
      for (size_t k = 0; k < orderU; ++k)
        curves.push_back(change.GetControlValue(c / 3, {strip + c % 3 * block + k, patch, orderU}));
    }
  }
  // Each control point of V counts as three coordinates here, so in the answer V runs fastest:
  // point (i, j) is at i * countV + j.
  return FromPolynomialBasisToNurbsBasis(u, dimension, curves.data(), isShiftedU);
}

void GetHermitCoefficients(const double* values, const double* derivatives, int stride, const HyxKnotVector* knots,
                           int dimension, double* coefficients) {
  if (!values || !derivatives || !knots || !coefficients) HyxQelnull();
  // Every arc also reads the value at its end, so each coordinate needs as many values as there
  // are knots, not arcs.
  Require(knots->GetDegree() >= 3 && stride >= knots->GetNumberOfKnots());
  const int order = knots->GetDegree() + 1;
  for (int arc = 0; arc < knots->GetNumberOfArcs(); ++arc) {
    for (int c = 0; c < dimension; ++c) {
      const size_t at = static_cast<size_t>(c) * stride + arc;
      HyxMathPointsToCubic(values[at], derivatives[at], values[at + 1], derivatives[at + 1],
                           knots->Knots()[arc + 1] - knots->Knots()[arc], coefficients);
      // The cubic fills four coefficients; a higher degree has zeros for the rest.
      std::fill(coefficients + 4, coefficients + order, 0.0);
      coefficients += order;
    }
  }
}

HyxMathPoint* GetHermitInterpolationResult(const double* values, const double* derivatives, int stride,
                                           const HyxKnotVector* knots, int dimension) {
  if (!knots) HyxQelnull();
  Require(dimension >= 1);
  std::vector<double> coefficients(static_cast<size_t>(dimension) * knots->GetNumberOfArcs() *
                                   (knots->GetDegree() + 1));
  GetHermitCoefficients(values, derivatives, stride, knots, dimension, coefficients.data());
  return FromPolynomialBasisToNurbsBasis(knots, dimension, coefficients.data(), false);
}

HyxMathPoint* ComputeHermitInterpolation(const double* values, const double* derivatives, int stride,
                                         const HyxKnotVector* knots, int dimension) {
  HyxMathPoint* const points = GetHermitInterpolationResult(values, derivatives, stride, knots, dimension);
  // Rows of several points and closed curves keep the computed result. For the others, the end
  // points are set to the given values, so that rounding cannot move the ends of the curve.
  if (dimension > 3 || knots->IsPeriodic()) return points;
  for (int c = 0; c < dimension; ++c) {
    points[0][c] = values[c * stride];
    points[knots->GetNumberOfControlPoints() - 1][c] = values[c * stride + knots->GetNumberOfArcs()];
  }
  return points;
}

const HyxKnotVector* HermitInterpolation(const HyxMathSetOfPointsND* set, int dimension, int x, int y, int z,
                                         double* values, double* derivatives, int count, const HyxKnotVector* knots,
                                         const HyxTolerance& tolerance) {
  const std::vector<int> columns = ChooseColumns(HyxRequired(set), dimension, x, y, z);
  return ReadSplineData(*set, columns, values, derivatives, count, knots, tolerance);
}

const HyxKnotVector* ComputePointsAndTangents(const HyxMathSetOfPointsND* set, int dimension, int x, int y, int z,
                                              double* values, double* derivatives, int count,
                                              const HyxKnotVector* knots) {
  return HermitInterpolation(set, dimension, x, y, z, values, derivatives, count, knots, HyxGetDefaultTolerance());
}

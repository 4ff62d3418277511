#pragma once
#include "HyxArcBasis.h"
#include "HyxMathFunctionXY.h"
#include "HyxMathNurbsBipar.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxPatchEval.h"
#include <array>
#include <memory>

// Points and derivatives of forms for those who need many of them, straight from the control points. Forms count from 0
// here, and so do arcs. The knot vectors are those of forms, whose index offset is 0.

inline HyxControlPolygon HyxPolygonOf(const HyxMathNurbsMultiForm& forms, int form) {
  const HyxControlPolygon first{forms.GetControlPoints(), forms.GetWeights(), forms.GetNumberOfCPsByForm(),
                                forms.GetNumberOfForms()};
  return first.Shifted(form);
}

// Writes the point of a form to jet[0] and derivative k to jet[k], at a distance from the start of an arc.
template <int Size>
void HyxEvalForm(const HyxMathNurbsMultiForm& forms, int form, int arc, double local, HyxMathVector (&jet)[Size]) {
  const HyxKnotVector& knots = *forms.GetKnotVector();
  HyxWithDegree(knots.GetDegree(), [&](auto degree) {
    const HyxArcBasis basis(knots, degree, arc, local, HyxFixed<Size - 1>());
    HyxEvalArc(basis, HyxPolygonOf(forms, form), jet);
  });
  if (forms.GetDimension() < 3)
    for (HyxMathVector& vector : jet) vector.z = 0;
}

// A position on a knot vector: an arc, and the distance from its start.
struct HyxKnotPlace {
  // The place of a global parameter. Beyond the ends of the knots it is on the first or the last arc, and in a periodic
  // vector on an arc of the first period.
  static HyxKnotPlace Of(const HyxKnotVector& knots, double t) {
    HyxKnotPlace place;
    knots.ConvertGlobalToLocalParameter(t, place.local, place.arc);
    place.arc = knots.VirtualToReal(place.arc - 1);
    return place;
  }

  int arc;
  double local;
};

inline HyxMathPoint HyxPointOfForm(const HyxMathNurbsMultiForm& forms, int form, HyxKnotPlace place) {
  HyxMathVector point[1];
  HyxEvalForm(forms, form, place.arc, place.local, point);
  return HyxMathPoint(point[0]);
}

// The derivatives of a surface, k times by u and l times by v.
struct HyxPatchJet {
  HyxMathVector& operator()(int k, int l) { return values[k][l]; }
  const HyxMathVector& operator()(int k, int l) const { return values[k][l]; }

  HyxMathVector values[3][3];
};

// The coordinates of a surface as functions of (u, v).
inline std::array<std::shared_ptr<HyxMathFunctionXY>, 3> HyxCoordinatesOf(const HyxMathNurbsBipar& bipar) {
  HyxMathFunctionXY *x, *y, *z;
  bipar.GetGlobalEquation(x, y, z);
  // They have owners, too, while a shared pointer fails to get its memory.
  std::unique_ptr<HyxMathFunctionXY> ownX(x), ownY(y), ownZ(z);
  return {std::move(ownX), std::move(ownY), std::move(ownZ)};
}

// The derivatives of a surface that is given by its three coordinates, up to that order, which is 2 at most.
inline HyxPatchJet HyxEvalCoordinates(const HyxMathFunctionXY* const* coordinates, double u, double v, int order) {
  HyxPatchJet jet;
  for (int axis = 0; axis < 3; ++axis) {
    double values[HyxMathJetSize(2)];
    coordinates[axis]->EvalJet(u, v, order, values);
    const double* next = values;
    for (int total = 0; total <= order; ++total)
      for (int byV = 0; byV <= total; ++byV) jet(total - byV, byV)[axis] = *next++;
  }
  return jet;
}

// Turns the point and the derivatives of a curve (u, v) in the plane of a surface's parameters into those of the curve
// on the surface. The jet is that of the surface there.
inline void HyxMoveToSurface(const HyxPatchJet& surface, HyxMathVector (&curve)[3]) {
  const HyxMathVector first = curve[1], second = curve[2];
  curve[0] = surface(0, 0);
  curve[1] = first.x * surface(1, 0) + first.y * surface(0, 1);
  curve[2] = first.x * first.x * surface(2, 0) + 2 * first.x * first.y * surface(1, 1) +
             first.y * first.y * surface(0, 2) + second.x * surface(1, 0) + second.y * surface(0, 1);
}

template <int Order>
HyxPatchJet HyxEvalBipar(const HyxMathNurbsBipar& bipar, HyxKnotPlace u, HyxKnotPlace v, HyxFixed<Order> order) {
  const HyxControlGrid grid{bipar.GetControlPoints(), bipar.GetWeights(), bipar.GetNumberOfCPsU(),
                            bipar.GetNumberOfCPsV()};
  HyxPatchJet jet;
  HyxEvalPatch(*bipar.GetKnotVectorU(), u.arc, u.local, *bipar.GetKnotVectorV(), v.arc, v.local, grid, order, jet);
  return jet;
}

// Parameter i, from 0, of `count` even ones over all knots. With a single one it is the first knot.
inline double HyxEvenParameter(const HyxKnotVector& knots, long long i, long long count) {
  const auto values = knots.Knots();
  return count > 1 ? std::lerp(values.front(), values.back(), static_cast<double>(i) / (count - 1)) : values.front();
}

// Increasing parameters as places, without a search for each.
class HyxKnotWalk {
public:
  explicit HyxKnotWalk(const HyxKnotVector& knots) : _knots(knots.Knots()) {}

  // The place of a parameter that isn't below the one before it. A parameter at an inner knot ends an arc.
  HyxKnotPlace At(double t) {
    while (_arc + 2 < std::ssize(_knots) && t > _knots[_arc + 1]) ++_arc;
    return {_arc, t - _knots[_arc]};
  }

private:
  std::span<const double> _knots;
  int _arc = 0;
};

// The points at increasing parameters. Those of a bipar come row after row, where v runs fastest.
inline std::vector<HyxMathPoint> HyxSample(const HyxMathNurbsMultiForm& forms, int form,
                                           std::span<const double> parameters) {
  HyxKnotWalk walk(*forms.GetKnotVector());
  std::vector<HyxMathPoint> points;
  points.reserve(parameters.size());
  for (const double t : parameters) points.push_back(HyxPointOfForm(forms, form, walk.At(t)));
  return points;
}

// The B-splines at increasing parameters.
struct HyxSampledBasis {
  HyxSampledBasis(const HyxKnotVector& knots, std::span<const double> parameters) : order(knots.GetDegree() + 1) {
    HyxKnotWalk walk(knots);
    HyxWithDegree(knots.GetDegree(), [&](auto degree) {
      for (const double t : parameters) {
        const HyxKnotPlace place = walk.At(t);
        const HyxArcBasis basis(knots, degree, place.arc, place.local, HyxFixed<0>());
        firstVertices.push_back(basis.GetFirstVertex());
        values.insert(values.end(), basis[0], basis[0] + order);
      }
    });
  }

  // Calls action(control point, value) for each B-spline that isn't 0 at parameter i.
  void ForEachVertex(size_t i, int vertexCount, auto action) const {
    int vertex = firstVertices[i];
    for (int k = 0; k < order; ++k) {
      action(vertex, values[i * order + k]);
      vertex = HyxPatch::Following(vertex, vertexCount);
    }
  }

  int order;
  std::vector<int> firstVertices;
  std::vector<double> values;
};

// The samples at one u lie on a curve, whose control points combine those of a few rows.
inline std::vector<HyxMathPoint> HyxSample(const HyxMathNurbsBipar& bipar, std::span<const double> us,
                                           std::span<const double> vs) {
  const HyxSampledBasis inU(*bipar.GetKnotVectorU(), us), inV(*bipar.GetKnotVectorV(), vs);
  const int rowCount = bipar.GetNumberOfCPsU(), columnCount = bipar.GetNumberOfCPsV();
  const double* const weights = bipar.GetWeights();
  std::vector<HyxMathPoint> samples;
  samples.reserve(us.size() * vs.size());
  for (size_t i = 0; i < us.size(); ++i) {
    std::vector<HyxWeightedVector> curve(columnCount);
    inU.ForEachVertex(i, rowCount, [&](int row, double value) {
      for (int column = 0; column < columnCount; ++column) {
        const int index = row * columnCount + column;
        const double share = weights ? value * weights[index] : value;
        curve[column] += share * HyxWeightedVector(bipar.GetControlPoints()[index], 1);
      }
    });
    for (size_t j = 0; j < vs.size(); ++j) {
      HyxWeightedVector sum{};
      inV.ForEachVertex(j, columnCount, [&](int column, double value) { sum += value * curve[column]; });
      samples.push_back(HyxMathO + (weights ? sum.Vector() / sum.Weight() : sum.Vector()));
    }
  }
  return samples;
}

#include "HyxBend.h"
#include "HyxTransformedSurface.h"
#include <array>

namespace {

// The derivative of a map along some fixed directions, at the points of a surface: its jet over the parameters. Without
// such directions it is the jet of the image. Together with them, the order may be 3 at most.
//
// By the chain rule, a derivative has one term for each way to divide the parameters by which it is taken into groups.
template <class... Fixed>
HyxSurfaceJet JetOf(const HyxMathNonLinearTransformation& map, int order, const HyxSurfaceJet& points,
                    const Fixed&... fixed) {
  const HyxMathPoint point(points(0, 0));
  const auto term = [&](auto... directions) {
    const std::array<HyxMathVector, sizeof...(fixed) + sizeof...(directions)> along{fixed..., directions...};
    return map.EvalDeriv(point, along.size(), along.data());
  };
  // Each of a, b and c stands for a parameter: 0 for u, 1 for v.
  const auto first = [&](int a) { return points(1 - a, a); };
  const auto second = [&](int a, int b) { return points(2 - a - b, a + b); };
  const auto third = [&](int a, int b, int c) { return points(3 - a - b - c, a + b + c); };

  HyxSurfaceJet jet;
  if constexpr (sizeof...(fixed) == 0) jet(0, 0) = map.Apply(point) - HyxMathO;   // which is no derivative
  else jet(0, 0) = term();
  if (order == 0) return jet;
  for (const int a : {0, 1}) jet(1 - a, a) = term(first(a));
  if (order == 1) return jet;
  for (const auto& [a, b] : {std::pair(0, 0), {0, 1}, {1, 1}})
    jet(2 - a - b, a + b) = term(first(a), first(b)) + term(second(a, b));
  if (order == 2) return jet;
  for (const auto& [a, b, c] : {std::array{0, 0, 0}, {0, 0, 1}, {0, 1, 1}, {1, 1, 1}}) {
    jet(3 - a - b - c, a + b + c) = term(first(a), first(b), first(c)) + term(second(a, b), first(c)) +
                                    term(second(a, c), first(b)) + term(second(b, c), first(a)) + term(third(a, b, c));
  }
  return jet;
}

HyxSurfaceJet ProductOf(const HyxSurfaceJet& a, const HyxSurfaceJet& b, int order) {
  HyxSurfaceJet product = HyxSurfaceJet::OfZeros();
  for (int i = 0; i <= order; ++i) {
    for (int j = 0; i + j <= order; ++j)
      HyxForEachSplit(i, j, [&](int p, int q, int weight) { product(i, j) += weight * (a(p, q) ^ b(i - p, j - q)); });
  }
  return product;
}

// What is normal to two vectors goes to the product of their images. The points are those before the map.
void ApplyToNormals(const HyxMathNonLinearTransformation& map, int order, const HyxSurfaceJet& points,
                    HyxSurfaceJet& normals) {
  const HyxSurfaceJet x = JetOf(map, order, points, HyxMathVector(HyxMathI));
  const HyxSurfaceJet y = JetOf(map, order, points, HyxMathVector(HyxMathJ));
  const HyxSurfaceJet z = JetOf(map, order, points, HyxMathVector(HyxMathK));
  const HyxSurfaceJet images[] = {ProductOf(y, z, order), ProductOf(z, x, order), ProductOf(x, y, order)};
  const HyxSurfaceJet source = normals;
  normals = HyxSurfaceJet::OfZeros();
  for (int i = 0; i <= order; ++i) {
    for (int j = 0; i + j <= order; ++j) {
      HyxForEachSplit(i, j, [&](int p, int q, int weight) {
        for (int axis = 0; axis < 3; ++axis) normals(i, j) += weight * source(p, q)[axis] * images[axis](i - p, j - q);
      });
    }
  }
  normals.Normalize(order);
}

}

void HyxBend::Append(const HyxMathNonLinearTransformation& map) {
  _steps.push_back(std::shared_ptr<const HyxMathNonLinearTransformation>(map.Duplicate()));
}

void HyxBend::Append(const HyxMathTransformation& map) {
  auto* const last = _steps.empty() ? nullptr : std::get_if<HyxMathTransformation>(&_steps.back());
  last ? void(*last = map * *last) : _steps.push_back(map);
}

void HyxBend::Prepend(const HyxMathTransformation& map) {
  auto* const first = _steps.empty() ? nullptr : std::get_if<HyxMathTransformation>(&_steps.front());
  first ? void(*first = *first * map) : void(_steps.insert(_steps.begin(), map));
}

HyxMathPoint HyxBend::operator*(const HyxMathPoint& point) const {
  HyxSurfaceJet jet;
  jet(0, 0) = point - HyxMathO;
  Apply(0, jet);
  return HyxMathPoint(jet(0, 0));
}

void HyxBend::Apply(int order, HyxSurfaceJet& points, HyxSurfaceJet* normals) const {
  for (const Step& step : _steps) {
    if (const auto* const affine = std::get_if<HyxMathTransformation>(&step)) {
      if (normals) HyxTransformedSurface::ApplyToNormals(*normals, std::min(order, 2), *affine);
      HyxTransformedSurface::ApplyTo(points, order, *affine);
    } else {
      const HyxMathNonLinearTransformation& map = *std::get<1>(step);
      if (normals) ApplyToNormals(map, std::min(order, 2), points, *normals);
      points = JetOf(map, order, points);
    }
  }
}

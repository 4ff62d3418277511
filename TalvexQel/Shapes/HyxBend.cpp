#include "HyxBend.h"
#include <array>

namespace {

void ApplyToJet(const HyxMathTransformation& map, int order, HyxSurfaceJet& jet) {
  for (int i = 0; i < HyxMathJetSize(order); ++i) jet.values[i] = map * jet.values[i];
  jet(0, 0) += map.Vector;
}

// The chain rule: a derivative of the image has one term for each way to divide the parameters by which it is taken
// into groups.
void ApplyToJet(const HyxMathNonLinearTransformation& map, int order, HyxSurfaceJet& jet) {
  const HyxSurfaceJet source = jet;
  const HyxMathPoint point(source(0, 0));
  const auto term = [&](auto... directions) {
    const HyxMathVector along[] = {directions...};
    return map.EvalDeriv(point, sizeof...(directions), along);
  };
  // Each of a, b and c stands for a parameter: 0 for u, 1 for v.
  const auto first = [&](int a) { return source(1 - a, a); };
  const auto second = [&](int a, int b) { return source(2 - a - b, a + b); };
  const auto third = [&](int a, int b, int c) { return source(3 - a - b - c, a + b + c); };

  jet(0, 0) = map.Apply(point) - HyxMathO;
  if (order == 0) return;
  for (const int a : {0, 1}) jet(1 - a, a) = term(first(a));
  if (order == 1) return;
  for (const auto& [a, b] : {std::pair(0, 0), {0, 1}, {1, 1}})
    jet(2 - a - b, a + b) = term(first(a), first(b)) + term(second(a, b));
  if (order == 2) return;
  for (const auto& [a, b, c] : {std::array{0, 0, 0}, {0, 0, 1}, {0, 1, 1}, {1, 1, 1}}) {
    jet(3 - a - b - c, a + b + c) = term(first(a), first(b), first(c)) + term(second(a, b), first(c)) +
                                    term(second(a, c), first(b)) + term(second(b, c), first(a)) + term(third(a, b, c));
  }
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

void HyxBend::Apply(int order, HyxSurfaceJet& jet) const {
  for (const Step& step : _steps) {
    if (const auto* const affine = std::get_if<HyxMathTransformation>(&step)) ApplyToJet(*affine, order, jet);
    else ApplyToJet(*std::get<1>(step), order, jet);
  }
}

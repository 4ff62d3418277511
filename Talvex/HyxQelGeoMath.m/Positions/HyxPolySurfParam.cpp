/*
 * Describes a position on a polygonal surface by up to three vertex numbers and a weight for each.
 * Vertex number 0 marks an empty slot, so the filled slots tell whether the position is on a
 * vertex, on a bar or in a triangle. The setters store what they get, and IsValid judges it
 * afterwards.
 */
#include "HyxPolySurfParam.h"
#include "HyxGeoPolySurface.h"
#include "HyxTolerance.h"
#include <algorithm>

namespace {

bool AreSameWeights(double a, double b) { return std::abs(a - b) < HyxTolerance::RelativeEpsilon(); }

}

void HyxPolySurfParam::UpdateReference(const HyxGeoPolySurface* surface) {
  _surface = surface ? surface->GetPolySurface() : nullptr;
}

// The smaller vertex comes first and the weights move along, because operator== compares bars slot
// by slot. Vertices 7 and 3 with weights 0.2 and 0.8 are stored as 3 and 7 with 0.8 and 0.2.
void HyxPolySurfParam::SetParamOnBar(int a, int b, double weightA, double weightB) {
  if (a < b) SetParameters(a, b, 0, weightA, weightB, 0);
  else SetParameters(b, a, 0, weightB, weightA, 0);
}

void HyxPolySurfParam::SetParameters(int a, int b, int c, double weightA, double weightB, double weightC) {
  _vertices = {static_cast<unsigned>(a), static_cast<unsigned>(b), static_cast<unsigned>(c)};
  _weights = {weightA, weightB, weightC};
}

HyxPolySurfParam::PolySurfParamType HyxPolySurfParam::GetType() const {
  if (_vertices[2]) return InTriangle;
  if (_vertices[1]) return OnBar;
  return _vertices[0] ? OnVertex : Unset;
}

int HyxPolySurfParam::IsValid() const {
  const auto [a, b, c] = _vertices;
  // Slots must be filled from the front with distinct vertices.
  if (!_surface || a == 0 || a == b || a == c || (c != 0 && (b == 0 || b == c))) return 0;
  return AreSameWeights(_weights[0] + _weights[1] + _weights[2], 1);
}

int HyxPolySurfParam::operator==(const HyxPolySurfParam& other) const {
  if (_surface != other._surface) return 0;
  if (_vertices == other._vertices) return std::ranges::equal(_weights, other._weights, AreSameWeights);
  if (std::ranges::count(_vertices, 0u)) return 0;

  // Triangles match in any vertex order. A matched slot is set to 0, which no vertex here equals,
  // so it cannot match twice.
  std::array<unsigned, 3> unmatched = other._vertices;
  for (int i = 0; i < 3; ++i) {
    const auto match = std::ranges::find(unmatched, _vertices[i]);
    if (match == unmatched.end() || !AreSameWeights(_weights[i], other._weights[match - unmatched.begin()])) return 0;
    *match = 0;
  }
  return 1;
}

#pragma once
#include <array>
#include <cstdint>

class HyxGeoPolySurface;
class HyxIPolySurface;

// A position on a polyhedral surface: up to three vertices of its mesh, each with a barycentric weight. Vertices count
// from 1; 0 is none.
class HyxPolySurfParam {
public:
  enum PolySurfParamType { Unset, OnVertex, OnBar, InTriangle };

  HyxPolySurfParam() = default;   // unset, on no surface
  explicit HyxPolySurfParam(const HyxIPolySurface* surface) : _surface(surface) {}
  explicit HyxPolySurfParam(const HyxGeoPolySurface* surface) { UpdateReference(surface); }
  void Reset() { *this = {}; }

  void SetReference(const HyxIPolySurface* surface) { _surface = surface; }
  void UpdateReference(const HyxGeoPolySurface*);   // null: no surface
  // the same for positions on one surface
  std::int64_t GetReferenceID() const { return reinterpret_cast<std::intptr_t>(_surface); }

  void SetParamOnVertex(int vertex) { SetParameters(vertex, 0, 0, 1, 0, 0); }
  void SetParamOnBar(int a, int b, double weightA, double weightB);   // the smaller vertex comes first
  void SetParameters(int a, int b, int c, double weightA, double weightB, double weightC);

  unsigned GetMeshVertex(unsigned i) const { return _vertices[i]; }   // i is 0, 1 or 2, and not checked
  double GetParameter(unsigned i) const { return _weights[i]; }
  void GetMeshVertices(int& a, int& b, int& c) const { a = _vertices[0], b = _vertices[1], c = _vertices[2]; }
  void GetParameters(double& a, double& b, double& c) const { a = _weights[0], b = _weights[1], c = _weights[2]; }
  PolySurfParamType GetType() const;   // by the last vertex that it has

  // A note of the caller's, 0 at first. Only Reset touches it, and nothing depends on it.
  void SetTriangle(int triangle) { _triangle = triangle; }
  int GetTriangle() const { return _triangle; }

  int IsValid() const;   // on a surface, with distinct vertices from the first on, and weights that add up to 1
  // The same surface and vertices, and weights within RelativeEpsilon. Only the vertices of a triangle may come in any
  // order.
  int operator==(const HyxPolySurfParam&) const;
  int operator!=(const HyxPolySurfParam& other) const { return !(*this == other); }

private:
  std::array<unsigned, 3> _vertices = {};
  int _triangle = 0;
  std::array<double, 3> _weights = {};
  const HyxIPolySurface* _surface = nullptr;   // never owned
};

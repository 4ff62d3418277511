#pragma once
#include <array>
#include <cstdint>

class HyxGeoPolySurface;
class HyxIPolySurface;

// A position on a polyhedral surface: up to three vertices of its mesh, each with a barycentric weight. Vertices count
// from 1, and 0 stands for no vertex. A position doesn't own its surface, and checks nothing but in IsValid.
class HyxPolySurfParam {
public:
  enum PolySurfParamType { Unset, OnVertex, OnBar, InTriangle };

  HyxPolySurfParam() = default;   // unset, on no surface
  explicit HyxPolySurfParam(const HyxIPolySurface* surface) : _surface(surface) {}
  explicit HyxPolySurfParam(const HyxGeoPolySurface* surface) { UpdateReference(surface); }
  void Reset() { *this = {}; }

  void SetReference(const HyxIPolySurface* surface) { _surface = surface; }
  // Refers to the mesh of that geometry, or to no surface for null.
  void UpdateReference(const HyxGeoPolySurface*);
  // Answers a number that is the same for all positions on one surface, and 0 for those on none.
  std::int64_t GetReferenceID() const { return reinterpret_cast<std::intptr_t>(_surface); }

  void SetParamOnVertex(int vertex) { SetParameters(vertex, 0, 0, 1, 0, 0); }
  // A bar is the edge between the vertices a and b. The vertex with the smaller number is stored first.
  void SetParamOnBar(int a, int b, double weightA, double weightB);
  // Stores the vertices a, b and c with their weights, in the order given.
  void SetParameters(int a, int b, int c, double weightA, double weightB, double weightC);

  // For GetMeshVertex and GetParameter, i is 0, 1 or 2, and is not checked. The parameters are the weights.
  unsigned GetMeshVertex(unsigned i) const { return _vertices[i]; }
  double GetParameter(unsigned i) const { return _weights[i]; }
  void GetMeshVertices(int& a, int& b, int& c) const {
    a = _vertices[0];
    b = _vertices[1];
    c = _vertices[2];
  }
  void GetParameters(double& weightA, double& weightB, double& weightC) const {
    weightA = _weights[0];
    weightB = _weights[1];
    weightC = _weights[2];
  }
  // Answers InTriangle if there is a third vertex, else OnBar if there is a second, else OnVertex if there is a first.
  PolySurfParamType GetType() const;

  // The triangle is a note of the caller's, on which nothing here depends. It is 0 at first and after Reset.
  void SetTriangle(int triangle) { _triangle = triangle; }
  int GetTriangle() const { return _triangle; }

  // A position is valid if it has a surface, its vertices are distinct and fill the places from the first on, and its
  // weights add up to 1 within HyxTolerance::RelativeEpsilon.
  int IsValid() const;
  // Two positions are equal if they have the same surface and vertices, and weights that agree within
  // HyxTolerance::RelativeEpsilon. The vertices of a triangle may come in any order; those of a bar may not.
  int operator==(const HyxPolySurfParam&) const;
  int operator!=(const HyxPolySurfParam& other) const { return !(*this == other); }

private:
  std::array<unsigned, 3> _vertices = {};
  int _triangle = 0;
  std::array<double, 3> _weights = {};
  const HyxIPolySurface* _surface = nullptr;   // never owned
};

#pragma once
#include "HyxMathTransformation.h"
#include "HyxSurfaceShape.h"
#include <memory>
#include <variant>
#include <vector>

// A map of space that is made of users' own maps and of affine ones, applied one after the other.
class HyxBend {
public:
  HyxBend() = default;   // the identity
  explicit HyxBend(const HyxMathNonLinearTransformation& map) { Append(map); }

  void Append(const HyxMathNonLinearTransformation&);   // which is copied
  void Append(const HyxMathTransformation&);
  void Prepend(const HyxMathTransformation&);

  HyxMathPoint operator*(const HyxMathPoint&) const;
  // Takes the jet of a surface to that of its image, and with it the one of its unit normals, if that is given. This
  // one gets no third derivatives.
  void Apply(int order, HyxSurfaceJet& points, HyxSurfaceJet* normals = nullptr) const;

private:
  using Step = std::variant<HyxMathTransformation, std::shared_ptr<const HyxMathNonLinearTransformation>>;

  std::vector<Step> _steps;
};

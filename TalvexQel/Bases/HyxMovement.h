#pragma once
#include "HyxMathTransformation.h"
#include <variant>
#include <vector>

class HyxGeometry;
class HyxTransfoManager;

// How a geometry is moved to its image: by a transformation of space, and by what becomes of the geometries that it is
// defined on.
//
// Parameters scale like lengths. Under a similitude, lengths, radii, knots and the scales of parameters all grow by
// GetRatio, and a mirror leaves the directions of travel as they are.
class HyxMovement {
public:
  explicit HyxMovement(HyxTransfoManager&);

  // The transformation is a similitude, or at least affine, or a user's own map.
  bool IsSimilitude() const { return _isSimilitude; }
  bool IsAffine() const { return _affine != nullptr; }
  // By how much lengths grow; 1 unless it is a similitude.
  double GetRatio() const { return _ratio; }
  bool IsMirror() const { return _isMirror; }
  const HyxMathTransformation& GetAffine() const;   // fatal when it isn't affine
  HyxMathPoint operator*(const HyxMathPoint& point) const;

  // A geometry that the moved one is defined on, and how positions on it lead to positions on its image. The map is the
  // identity unless the support is a curve or a surface of that kind.
  struct Support {
    HyxGeometry* source;
    HyxGeometry* image;
    HyxMathTransformation1D onCurve;
    HyxMathTransformation2D onSurface;
  };
  // Has the manager find the image of the next support, and answers that.
  HyxGeometry* Follow(HyxGeometry* support);
  const Support& GetSupport(size_t link = 0) const { return _supports[link]; }   // in the order of the links
  size_t GetSupportCount() const { return _supports.size(); }

  // How the parameters of the moved geometry lead to those of its image. The base of curves and that of surfaces note
  // it here, and whoever is defined on the geometry then asks the manager for it.
  void SetOwnMap(const HyxMathTransformation1D& map) { _ownMap = map; }
  void SetOwnMap(const HyxMathTransformation2D& map) { _ownMap = map; }
  void TellManager(HyxGeometry* source) const;

private:
  HyxTransfoManager& _manager;
  const HyxMathTransformation* _affine = nullptr;
  const HyxMathNonLinearTransformation* _other = nullptr;
  double _ratio = 1;
  bool _isSimilitude, _isMirror;
  std::vector<Support> _supports;
  std::variant<std::monostate, HyxMathTransformation1D, HyxMathTransformation2D> _ownMap;
};

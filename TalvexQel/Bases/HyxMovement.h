#pragma once
#include "HyxArcs.h"
#include "HyxMathTransformation.h"
#include "HyxQelnull.h"
#include "HyxShapeMove.h"
#include <optional>
#include <variant>
#include <vector>

class HyxGeometry;
class HyxGeometryQel;
class HyxSurface;
class HyxTransfoManager;

// The range between the images of the two ends.
inline HyxRange HyxImageOf(const HyxRange& range, const HyxMathTransformation1D& map) {
  return HyxRange{map.Apply(range.low), map.Apply(range.high)}.Ordered();
}

// How a geometry is moved to its image: by a transformation of space, and by what becomes of the geometries that it is
// defined on.
//
// Parameters scale like lengths. Under a similitude, lengths, radii, knots and the scales of parameters all grow by
// GetRatio, and a mirror leaves the directions of travel as they are.
class HyxMovement {
public:
  explicit HyxMovement(HyxTransfoManager&, const HyxGeometryQel* source = nullptr);
  // Enters the geometries that the moved one is defined on, in the order of its links.
  void AddSupport(HyxGeometry* support) { _supports.push_back({.source = support}); }
  // From now on, the image of a support is that support itself, or its copy in the manager's factory.
  void LeaveSupports() { _movesSupports = false; }
  bool MovesSupports() const { return _movesSupports; }

  HyxTransfoManager& GetManager() const { return _manager; }
  // The moved geometry, whose model may have another size than that of its image.
  const HyxGeometryQel& GetSource() const { return HyxRequired(_source); }
  // The transformation is a similitude, or at least affine, or a user's own map.
  bool IsSimilitude() const { return _isSimilitude; }
  bool IsAffine() const { return _affine != nullptr; }
  // By how much lengths grow; 1 unless it is a similitude.
  double GetRatio() const { return _ratio; }
  // No distance grows by more than this factor. For a user's own map nothing is known of it, and the answer is 1.
  double GetStretch() const;
  // No distance shrinks by more than this factor. It is 0 for a transformation that flattens space, and for a user's
  // own map.
  double GetLeastStretch() const;
  bool IsMirror() const { return _isMirror; }
  const HyxMathTransformation& GetAffine() const;               // fatal when it isn't affine
  const HyxMathNonLinearTransformation& GetNonLinear() const;   // fatal when it is
  HyxMathTransformation GetInverse() const;                     // of a similitude
  // How a shape in space is moved, and one in the (u, v) of a support. The first is fatal unless the movement is
  // affine.
  HyxShapeMove InSpace() const { return {GetAffine(), _isSimilitude, _ratio}; }
  HyxShapeMove InUV(size_t link = 0) const { return InUV(GetSupport(link).onSurface); }
  HyxShapeMove InUV(HyxSurface&) const;   // of any surface that the manager works on
  HyxMathPoint operator*(const HyxMathPoint& point) const;

  // A geometry that the moved one is defined on, and how positions on it lead to positions on its image. The map is the
  // identity unless the support is a curve or a surface of that kind.
  struct Support {
    HyxGeometry* source;
    HyxGeometry* image = nullptr;
    HyxMathTransformation1D onCurve{};
    HyxMathTransformation2D onSurface{};

    // Whether the parameters run the other way on the image, as they may on one that was given: along a curve, or in
    // the sense from u to v.
    bool IsReversed() const {
      const double* const c = onSurface.c;
      return onCurve.a < 0 || c[0] * c[3] < c[1] * c[2];
    }
  };
  // At the first question the manager makes the image.
  const Support& GetSupport(size_t link = 0) const;
  size_t GetSupportCount() const { return _supports.size(); }
  // Parameters of a moved curve have grown by the ratio. What has become of them beyond that, where the image of a
  // support is a curve with other parameters; mostly there is none.
  std::optional<HyxMathTransformation1D> GetOtherParameters(size_t link) const;

  // How the parameters of the moved geometry lead to those of its image. The base of curves and that of surfaces note
  // it here, and whoever is defined on the geometry then asks the manager for it.
  using OwnMap = std::variant<std::monostate, HyxMathTransformation1D, HyxMathTransformation2D>;
  void SetOwnMap(const OwnMap& map) { _ownMap = map; }
  const OwnMap& GetOwnMap() const { return _ownMap; }
  void TellManager(HyxGeometry* source) const;
  // Is called when the image of the moved geometry can't keep its limits (HyxTransfoManager::RefuseImageUnder).
  void RefuseGivenImage(const char* message) const;
  // Answers which ends of the image's limits stand for the given ones of the moved geometry, as bits of
  // HyxConcreteQel::End. Where a support was turned round, low ends become high ones.
  unsigned MapEnds(unsigned ends) const;

private:
  static HyxShapeMove InUV(const HyxMathTransformation2D&);
  void FindImage(Support&) const;

  HyxTransfoManager& _manager;
  const HyxGeometryQel* const _source;
  const HyxMathTransformation* _affine = nullptr;
  const HyxMathNonLinearTransformation* _other = nullptr;
  double _ratio = 1;
  bool _isSimilitude, _isMirror;
  bool _movesSupports = true;
  mutable std::vector<Support> _supports;
  OwnMap _ownMap;
};

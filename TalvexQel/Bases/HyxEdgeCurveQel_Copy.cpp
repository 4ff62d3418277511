// What a copied or moved edge curve takes over from its source.
#include "HyxEdgeCurve.h"
#include "HyxEdgeCurveQel.h"
#include "HyxMovement.h"
#include "HyxProjectInDirectionCrvSurMapX.h"
#include "HyxTolerance.h"

namespace {

using Mapping = std::unique_ptr<HyxMapX>;

// Puts the image of a curve in its place. The mapping may become one of another kind.
void Replace(Mapping& mapping, const HyxCurve* curve, const HyxMovement::Support& support) {
  const HyxMathTransformation1D& map = support.onCurve;
  const bool isIdentity = map.a == 1 && map.b == 0;
  HyxMapX* const result =
      mapping->SetCurve(curve, static_cast<const HyxCurve*>(support.image), isIdentity ? nullptr : &map);
  if (result != mapping.get()) mapping.reset(result);
}

// The direction keeps its length, since the refinement compares products with it to fixed bounds. Where space is
// flattened along it, it stays as it is.
void MoveDirection(HyxProjectInDirectionCrvSurMapX& projection, const HyxMathTransformation& transformation) {
  const HyxMathVector* const direction = projection.GetDir();
  if (!direction) return;
  const HyxMathVector moved = transformation * *direction;
  const double ratio = moved.Norm() / direction->Norm();
  if (!(ratio > HyxTolerance::RelativeEpsilon())) return;
  const HyxMathVector scaled = moved / ratio;
  projection.SetDir(&scaled.x);
}

}

// Clients hold pointers to the mappings that are there, so these stay and take the values of the new ones. Only another
// kind replaces one.
void HyxEdgeCurveQel::TakeMappings(Mappings mappings) {
  if (_mappings.size() != mappings.size()) {
    _mappings = std::move(mappings);
    return;
  }
  for (size_t rank = 0; rank < mappings.size(); ++rank) {
    Mapping& own = _mappings[rank];
    own->SetOwner(nullptr);   // who needn't hear of this
    if (!own->TakeOver(*mappings[rank])) own = std::move(mappings[rank]);
  }
}

// While a move in place is prepared, the copy has no curves of its own. The mappings then stay on those of its source.
void HyxEdgeCurveQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxCurveQel::TakeValuesOf(source);
  const auto& edgeCurve = static_cast<const HyxEdgeCurveQel&>(source);
  if (auto* const draft = AsDraft<HyxEdgeCurveQel>(source)) {
    TakeMappings(std::move(draft->_mappings));
  } else {
    Mappings copies;
    for (const Mapping& mapping : edgeCurve._mappings) copies.push_back(Mapping(mapping->Duplicate()));
    _mappings = std::move(copies);
  }
  for (int rank = 0; rank < std::ssize(_mappings); ++rank) {
    HyxMapX& mapping = *_mappings[rank];
    mapping.SetOwner(nullptr);   // it may be the draft's still
    if (HasSupports()) mapping.SetCurves(CurveAt(0), mapping.GetCurve() ? CurveAt(rank) : nullptr);
  }
  OwnMappings();
  _arcs = edgeCurve._arcs;
  if (HasSupports()) _arcs.knots = ReferenceShape().GetArcs().knots;
  _maxGap = edgeCurve._maxGap;
}

HyxMathTransformation1D HyxEdgeCurveQel::MoveDefinition(const HyxMovement& movement) {
  const double stretch = movement.GetStretch();
  const HyxMovement::Support& reference = movement.GetSupport(0);
  for (size_t rank = 0; rank < _mappings.size(); ++rank) {
    Mapping& mapping = _mappings[rank];
    mapping->SetOwner(nullptr);   // an owned one refuses other curves
    Replace(mapping, mapping->GetRefCurve(), reference);
    if (mapping->GetCurve()) {
      // Where both are one curve by now, only the reference curve can be named.
      const bool isInverted = mapping->GetCurve() == mapping->GetRefCurve();
      if (isInverted) mapping->Invert();
      Replace(mapping, mapping->GetCurve(), movement.GetSupport(rank));
      if (isInverted) mapping->Invert();
    }
    if (mapping->GetType() == HyxMapX::ProjectInDirectionCrvSur && movement.IsAffine())
      MoveDirection(static_cast<HyxProjectInDirectionCrvSurMapX&>(*mapping), movement.GetAffine());
    mapping->ForceMaxGap(stretch * mapping->GetMaxGap());
  }
  OwnMappings();
  _arcs.range = HyxRange{reference.onCurve.Apply(_arcs.range.low), reference.onCurve.Apply(_arcs.range.high)}.Ordered();
  _maxGap *= stretch;
  return reference.onCurve;
}

// What a copied or moved curve takes over from its source.
#include "HyxCurveQel.h"
#include "HyxMovement.h"
#include "HyxTalvexError.h"

void HyxCurveQel::TakeValuesOf(const HyxConcreteQel& source) {
  const auto& curve = static_cast<const HyxCurveQel&>(source);
  _limits = curve._limits;
  _givenEnds = curve._givenEnds;
}

void HyxCurveQel::MoveValues(HyxMovement& movement) {
  const HyxMathTransformation1D map = MoveDefinition(movement);
  const double first = map.Apply(_limits.low), last = map.Apply(_limits.high);
  InitLimits({std::min(first, last), std::max(first, last)});
  movement.SetOwnMap(map);
}

HyxMathTransformation1D HyxCurveQel::MoveDefinition(const HyxMovement&) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "CloneAndMove3D", IsA());
}

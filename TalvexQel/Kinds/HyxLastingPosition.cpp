#include "HyxLastingPosition.h"
#include "HyxStoredValues.h"

namespace {

// Periodic knots have arcs in further turns too. Without knots there is only arc 1.
bool HasArc(const HyxKnotVector* knots, const HyxParamData& position) {
  if (!knots) return position.index == 1;
  const long long rank = 0LL + position.index + knots->GetIndexOffset();
  return knots->IsPeriodic() || (1 <= rank && rank <= knots->GetNumberOfArcs());
}

// Whether a position lies on its arc, at that global parameter. On a knot, either side will do.
bool StandsFor(const HyxKnotVector& knots, const HyxParamData& position, double global) {
  if (!HasArc(&knots, position)) return false;
  const double rounding = (std::abs(global) + knots.GetTolerance().Scale()) * HyxTolerance::RelativeEpsilon();
  const int first = HyxLocalPosition(&knots, global - rounding).index;
  const int last = HyxLocalPosition(&knots, global + rounding).index;
  return first <= position.index && position.index <= last &&
         std::abs(HyxGlobalParam(&knots, position) - global) <= rounding;
}

}

// A position that stands for the parameter already stays as it is, to the last bit.
void HyxLastingPosition::FindOn(const HyxKnotVector* knots) const {
  if (!knots || !StandsFor(*knots, {_local, _index}, _global)) {
    const HyxParamData found = HyxLocalPosition(knots, _global);
    _local = found.local;
    _index = found.index;
  }
  _isFound = true;
}

bool HyxLastingPosition::HasItsArc(const HyxKnotVector* knots) const {
  return !_isFound || HasArc(knots, {_local, _index});
}

void HyxLastingPosition::Store(HyxStoredValues& values, const HyxKnotVector* knots) {
  HyxParamData position = Get([&] { return knots; });
  values.Finite(position);
  values.Require(HasArc(knots, position));
  if (values.AreRead()) *this = {knots, position};
}

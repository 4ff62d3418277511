#include "HyxLastingPosition.h"
#include "HyxStoredValues.h"

namespace {

// Periodic knots have arcs in further turns too. Without knots there is only arc 1.
bool HasArc(const HyxKnotVector* knots, const HyxParamData& position) {
  if (!knots) return position.index == 1;
  const long long rank = 0LL + position.index + knots->GetIndexOffset();
  return knots->IsPeriodic() || (1 <= rank && rank <= knots->GetNumberOfArcs());
}

// Whether an arc holds that global parameter. At a knot, both do.
bool IsOnArc(const HyxKnotVector& knots, int arc, double global, double rounding) {
  return HyxLocalPosition(&knots, global - rounding).index <= arc &&
         arc <= HyxLocalPosition(&knots, global + rounding).index;
}

double RoundingOf(const HyxKnotVector& knots, double global) {
  return (std::abs(global) + knots.GetTolerance().Scale()) * HyxTolerance::RelativeEpsilon();
}

}

HyxLastingPosition::HyxLastingPosition(const HyxKnotVector* knots, const HyxParamData& position)
    : _global(HyxGlobalParam(knots, position)), _local(position.local), _index(position.index),
      _isBesideArc(knots && !IsOnArc(*knots, position.index, _global, RoundingOf(*knots, _global))) {}

// A position that stands for the parameter already stays as it is, to the last bit.
void HyxLastingPosition::FindOn(const HyxKnotVector* knots) const {
  const auto standsForParameter = [&] {
    const HyxParamData position{_local, _index};
    if (!HasArc(knots, position)) return false;
    const double rounding = RoundingOf(*knots, _global);
    return std::abs(HyxGlobalParam(knots, position) - _global) <= rounding &&
           (_isBesideArc || IsOnArc(*knots, _index, _global, rounding));
  };
  if (!knots || !standsForParameter()) {
    const HyxParamData found = HyxLocalPosition(knots, _global);
    _local = found.local;
    _index = found.index;
    _isBesideArc = false;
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

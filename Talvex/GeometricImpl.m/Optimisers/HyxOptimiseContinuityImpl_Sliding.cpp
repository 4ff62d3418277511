// Another way to thin surfaces, for those who compare methods. The debug setting OptimiseContinuity_BiparSlidingMode
// asks for it.
#include "HyxOptimiseContinuityImpl.h"
#include "HyxSettings.h"

namespace {

// Gives a copy back to both ends of each arc where the surface has moved too far. Answers whether any was missing.
bool GiveBack(const HyxKnotsLeft& original, const unsigned char* hasMoved, HyxKnotsLeft& left) {
  bool hasChanged = false;
  for (size_t arc = 0; arc + 1 < left.knots.size(); ++arc) {
    if (!hasMoved[arc]) continue;
    for (const size_t rank : {arc, arc + 1}) {
      if (left.multiplicities[rank] == original.multiplicities[rank]) continue;
      ++left.multiplicities[rank];
      hasChanged = true;
    }
  }
  return hasChanged;
}

}

bool HyxOptimiseContinuityImpl::IsSlidingTested() const {
  return HyxSettings::Get().OptimiseContinuity_BiparSlidingMode != 0 && _Options.keepsSegmentation && _InputBipar;
}

// All spare copies go at once, first along each direction by itself and then along both.
int HyxOptimiseContinuityImpl::ReduceWhileSliding() {
  _Deformation = _Gate->GetDeformation();
  std::array<HyxThinnedForm::Direction, 2>& directions = _Present->directions;
  std::array<HyxKnotsLeft, 2> left = {directions[0].left, directions[1].left};
  for (int d = 0; d < 2; ++d)
    for (int rank = 1; rank <= left[d].CountInner(); ++rank)
      if (!directions[d].isKept[rank])
        left[d].multiplicities[rank] = std::min(left[d].multiplicities[rank], directions[d].leastMultiplicity);

  for (const std::vector<int>& chosen : {std::vector{0}, {1}, {0, 1}}) {
    for (bool hasChanged = true; hasChanged;) {
      HyxWorkForm reduced(*_Present);
      for (const int d : chosen) reduced.ReduceKnots(left[d], d);
      HyxNurbsMaxDistance measure(_Present->Surface(), 1);
      measure.SetSlidingConvergenceMode(1);
      HyxDeformationGate gate(
          measure, {.tolerance = _Options.tolerance, .factor = 2, .deformedArcsOnly = true, .findsFarPlaces = true});
      const bool isAccepted = gate.Accepts(reduced);
      if (gate.GetStatus() != 0) return gate.GetStatus();

      unsigned char* hasMoved[2] = {};
      measure.GetBrokenTol(hasMoved[0], hasMoved[1]);
      hasChanged = false;
      for (const int d : chosen) hasChanged |= GiveBack(directions[d].left, hasMoved[d], left[d]);
      if (hasChanged || chosen.size() < 2 || !isAccepted) continue;
      static_cast<HyxWorkForm&>(*_Present) = std::move(reduced);
      _Deformation = gate.GetDeformation();
    }
  }
  return 0;
}

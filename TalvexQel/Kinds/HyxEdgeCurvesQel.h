#pragma once
#include "HyxEdgeCurveQel.h"

// Edge curves. They differ in what they stand for; all else is in their base. A kind with a definition takes what one
// of the forms of HyxEdgeCurveQel::Define takes.

// The curve along which two surfaces intersect.
class HyxIntCurveQel final : public HyxEdgeCurveQel {
  HyxDeclareKind(HyxIntCurveQel, HyxEdgeCurveQel, HyxIntCurveType, 191)

  explicit HyxIntCurveQel(HyxQelContainer*);
  template <class... Definition>
  HyxIntCurveQel(HyxQelContainer* container, const Definition&... definition) : HyxIntCurveQel(container) {
    Define(definition...);
  }
};

// Curves of which each describes the whole edge.
class HyxSimCurveQel final : public HyxEdgeCurveQel {
  HyxDeclareKind(HyxSimCurveQel, HyxEdgeCurveQel, HyxSimCurveType, 192)

  explicit HyxSimCurveQel(HyxQelContainer*);
  template <class... Definition>
  HyxSimCurveQel(HyxQelContainer* container, const Definition&... definition) : HyxSimCurveQel(container) {
    Define(definition...);
  }

  double GetTolerance() const { return GetMaxGap(); }
};

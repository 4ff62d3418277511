#pragma once
#include "HyxEdgeCurveQel.h"

// Edge curves. They differ in what they stand for; all else is in their base. Behind the container, a constructor takes
// the arguments of one of the forms of HyxEdgeCurveQel::Define.

class HyxIntCurveQel final : public HyxEdgeCurveQel {
  HyxDeclareKind(HyxIntCurveQel, HyxEdgeCurveQel, HyxIntCurveType, 191)

  explicit HyxIntCurveQel(HyxQelContainer*);
  template <class... Definition>
  HyxIntCurveQel(HyxQelContainer* container, const Definition&... definition) : HyxIntCurveQel(container) {
    Define(definition...);
  }
};

class HyxSimCurveQel final : public HyxEdgeCurveQel {
  HyxDeclareKind(HyxSimCurveQel, HyxEdgeCurveQel, HyxSimCurveType, 192)

  explicit HyxSimCurveQel(HyxQelContainer*);
  template <class... Definition>
  HyxSimCurveQel(HyxQelContainer* container, const Definition&... definition) : HyxSimCurveQel(container) {
    Define(definition...);
  }

  double GetTolerance() const { return GetMaxGap(); }
};

class HyxMergedCurveQel final : public HyxEdgeCurveQel {
  HyxDeclareKind(HyxMergedCurveQel, HyxEdgeCurveQel, HyxMergedCurveType, 193)

  explicit HyxMergedCurveQel(HyxQelContainer*);
  template <class... Definition>
  HyxMergedCurveQel(HyxQelContainer* container, const Definition&... definition) : HyxMergedCurveQel(container) {
    Define(definition...);
  }
};

class HyxContactCurveQel final : public HyxEdgeCurveQel {
  HyxDeclareKind(HyxContactCurveQel, HyxEdgeCurveQel, HyxContactCurveType, 194)

  explicit HyxContactCurveQel(HyxQelContainer*);
  HyxContactCurveQel(HyxQelContainer* container, const HyxEdgeCurve* edgeCurve, const HyxSurface* surface)
      : HyxContactCurveQel(container) {
    Define(edgeCurve, surface);
  }
};

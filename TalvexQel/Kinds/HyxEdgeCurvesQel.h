#pragma once
#include "HyxEdgeCurveQel.h"

// Edge curves. They differ in what they stand for; all else is in their base.

// The constructors of a kind: for an empty one, and for one that takes the arguments of HyxEdgeCurveQel::Define.
#define HyxEdgeCurveConstructors(Class)                                                                                \
  explicit Class(HyxQelContainer*);                                                                                    \
  template <class... Definition>                                                                                       \
  Class(HyxQelContainer* container, const Definition&... definition) : Class(container) {                              \
    Define(definition...);                                                                                             \
  }

class HyxIntCurveQel final : public HyxEdgeCurveQel {
  HyxDeclareKind(HyxIntCurveQel, HyxEdgeCurveQel, HyxIntCurveType, HyxStreamedType::IntCurve)
  HyxEdgeCurveConstructors(HyxIntCurveQel)
};

class HyxSimCurveQel final : public HyxEdgeCurveQel {
  HyxDeclareKind(HyxSimCurveQel, HyxEdgeCurveQel, HyxSimCurveType, HyxStreamedType::SimCurve)
  HyxEdgeCurveConstructors(HyxSimCurveQel)

  double GetTolerance() const { return GetMaxGap(); }
};

class HyxMergedCurveQel final : public HyxEdgeCurveQel {
  HyxDeclareKind(HyxMergedCurveQel, HyxEdgeCurveQel, HyxMergedCurveType, HyxStreamedType::MergedCurve)
  HyxEdgeCurveConstructors(HyxMergedCurveQel)
};

class HyxContactCurveQel final : public HyxEdgeCurveQel {
  HyxDeclareKind(HyxContactCurveQel, HyxEdgeCurveQel, HyxContactCurveType, HyxStreamedType::ContactCurve)
  HyxEdgeCurveConstructors(HyxContactCurveQel)
};

#undef HyxEdgeCurveConstructors

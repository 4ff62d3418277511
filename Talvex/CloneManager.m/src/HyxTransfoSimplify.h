#pragma once
#include "HyxTransfoUnknown.h"

// What becomes of objects that are defined on others that a HyxSimplifyManager replaces.
class HyxTransfoSimplify final : public HyxTransfoUnknown {
public:
  explicit HyxTransfoSimplify(HyxTransfoManager& manager) : HyxTransfoUnknown(manager, Simplify) {}

private:
  void Analyse(HyxLinkGraph&) override;
  void MakeImage(HyxAssociation&) override;
  bool IsInvariant(HyxAssociation&) const override { return true; }
};

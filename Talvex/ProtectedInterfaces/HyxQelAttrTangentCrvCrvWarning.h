#pragma once
#include "HyxGlobalCrvLimits.h"
#include "HyxKept.h"
#include "HyxQelAttribute.h"
#include "HyxQelClassPool.h"

class HyxEdgeCurve;
class HyxGeoFactory;

// A warning that two curves are tangent, for an edge curve and the limits within which it holds. It is put on the
// factory.
class HyxQelAttrTangentCrvCrvWarning : public HyxQelAttribute {
  HyxDeclareAttribute(HyxQelAttrTangentCrvCrvWarning)
  HyxDeclareClassPool(HyxQelAttrTangentCrvCrvWarning, 10, hyxqelPoolTEMP)

  HyxQelAttrTangentCrvCrvWarning();
  HyxQelAttrTangentCrvCrvWarning(HyxGeoFactory*, HyxEdgeCurve*);   // calls Initialize
  ~HyxQelAttrTangentCrvCrvWarning() override;

  // Takes the edge curve with its present limits. If that is null, the limits stay as they are. The factory is not
  // needed, and may be null.
  void Initialize(HyxGeoFactory*, HyxEdgeCurve*);
  void Set(const HyxCrvLimits& limits) {
    _limits = limits;
    _globalLimits = limits;
  }

  // Gives the limits, on the arcs that the edge curve has now, and answers the edge curve. That may have been removed
  // since: IsNull then answers 1, and the limits are those that were set.
  HyxEdgeCurve* GetSupport(HyxCrvLimits& limits) const;

private:
  HyxKept<HyxEdgeCurve> _curve;
  HyxCrvLimits _limits;
  HyxGlobalCrvLimits _globalLimits;   // the same
};

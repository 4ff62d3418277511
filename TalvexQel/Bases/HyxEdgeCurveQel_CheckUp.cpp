// What can be wrong with an edge curve.
#include "HyxCurveReach.h"
#include "HyxEdgeCurve.h"
#include "HyxEdgeCurveQel.h"
#include "HyxMappingGap.h"
#include <cmath>

namespace {

// Whether the range holds all that the mapping covers on one of its curves.
bool HoldsLimits(const HyxRange& range, const HyxMapX& mapping, const HyxCurve& curve, double tolerance) {
  HyxCrvLimits limits;
  mapping.GetLimits(&curve, limits);
  const HyxRange covered = HyxRangeOf(limits);
  return HyxReaches(range, curve, covered.low, tolerance) && HyxReaches(range, curve, covered.high, tolerance);
}

bool IsWithinCurve(const HyxMapX& mapping, const HyxCurve& curve, double tolerance) {
  return HoldsLimits(HyxRangeOf(curve.GetMaxLimits()), mapping, curve, tolerance);
}

bool IsWithinCouples(const HyxMapX& mapping, const HyxCurve& curve, double tolerance) {
  HyxRange couples;
  mapping.GetMappingLimits(&curve, couples.low, couples.high);
  return HoldsLimits(couples, mapping, curve, tolerance);
}

}

void HyxEdgeCurveQel::ReportAnomalies(HyxVd_CHECKUP& checkup) const {
  const auto holdsEverywhere = [&](auto isWithin) {
    return std::ranges::all_of(_mappings, [&](const Mapping& mapping) {
      const HyxCurve* const curve = mapping->GetCurve();
      return !curve || (isWithin(*mapping, *mapping->GetRefCurve(), GetResolution()) &&
                        isWithin(*mapping, *curve, GetResolution()));
    });
  };
  if (!holdsEverywhere(IsWithinCouples)) ReportDefect(checkup, "EdgeCurve", "MappingLimits");
  if (!holdsEverywhere(IsWithinCurve)) ReportDefect(checkup, "EdgeCurve", "OutsideMaxLimits");
  ReportGap(checkup, "Mapping", "GapXYZ", FindGap());
}

// The largest distance from the reference curve, within the limits. A curve and its projection may lie apart.
double HyxEdgeCurveQel::FindGap() const {
  double gap = 0;
  for (const Mapping& mapping : _mappings) {
    if (!mapping->GetCurve() || mapping->IsProjection()) continue;
    const double found = HyxFindGap(*mapping, GetRange(), HyxMathInfinite);
    if (!(found <= gap)) gap = found;
    if (std::isnan(gap)) break;
  }
  return gap;
}

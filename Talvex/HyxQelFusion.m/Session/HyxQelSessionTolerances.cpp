/*
 * Decides whether two models can work together, by comparing first their tolerances and then their
 * sizes. The order matters: sizes are compared within the resolution, which must agree beforehand.
 * The outcome is returned as a code, or raised as an input error when the caller asks for that.
 */
#include "HyxQelSessionTolerances.h"
#include "HyxQelnull.h"
#include "HyxTalvexError.h"

namespace {

// Used as a bound on plain differences; it isn't scaled by the values compared.
constexpr double epsilon = HyxTolerance::RelativeEpsilon();

// Curvature needs no test of its own: its resolution is a tenth of that of lengths at every scale.
bool HaveSameTolerances(const HyxQelModelSizes& a, const HyxQelModelSizes& b) {
  return std::abs(a._Tolerance.Resolution() - b._Tolerance.Resolution()) <= epsilon &&
         std::abs(a._Unit - b._Unit) <= epsilon;
}

// In each pair of message arguments the value of b comes before that of a.
[[noreturn]] void RaiseOtherTolerances(const HyxQelModelSizes& a, const HyxQelModelSizes& b) {
  const auto text = [](double value) { return HyxUnicodeString::Format("%f", value); };
  const HyxTolerance& first = a._Tolerance;
  const HyxTolerance& second = b._Tolerance;
  HyxGeoObInError::Raise("GeoObInIncompatibleFactoryTolerances_ERR_1008", text(b._Unit), text(a._Unit),
                         text(second.Resolution()), text(first.Resolution()), text(second.ResolutionC1()),
                         text(first.ResolutionC1()), text(second.ResolutionC2()), text(first.ResolutionC2()));
}

}

void HyxQelSessionTolerances::QelSessionTolerancesInit() { HyxQelSessionScale::GetInternalSessionScale(); }

// Scales closer than epsilon count as equal. CompareScale(1, 1000) gives -1, and the reverse order
// gives 1.
int HyxQelSessionTolerances::CompareScale(double scale1, double scale2) {
  if (std::abs(scale1 - scale2) < epsilon) return 0;
  return scale1 < scale2 ? -1 : 1;
}

HyxQelTolerancesCompatibility HyxQelSessionTolerances::CompareTolerances(const HyxQelModelSizes* a,
                                                                         const HyxQelModelSizes* b,
                                                                         unsigned char raise) {
  if (!a || !b) HyxQelnull();
  if (!HaveSameTolerances(*a, *b)) {
    // Only the value 1 raises; another value gives the code back.
    if (raise == 1) RaiseOtherTolerances(*a, *b);
    return HyxQelTolerancesIncompatible;
  }

  // The order of the rows decides: the first size that differs gives the answer, and a later one
  // is then not looked at.
  const struct {
    double first, second;
    const char* messageId;
  } sizes[] = {
      {a->_ModelSize, b->_ModelSize, "GeoObInIncompatibleFactoryModelSize_ERR_1006"},
      {a->_Infinite, b->_Infinite, "GeoObInIncompatibleFactoryInfinite_ERR_1007"},
  };
  for (const auto& [first, second, messageId] : sizes) {
    // With a resolution of 0.001, sizes of 1000 and 1000.0005 pass as equal, while 10000 against
    // 1000 makes the first model the larger. A gap equal to the resolution still passes.
    if (std::abs(first - second) <= a->_Tolerance.Resolution()) continue;
    const auto text = [](double size) { return HyxUnicodeString::Format("%.0f", size); };
    if (raise == 1) HyxGeoObInError::Raise(messageId, text(first), text(second));
    return first > second ? HyxQelTolerancesLargerModel : HyxQelTolerancesSmallerModel;
  }
  return HyxQelTolerancesCompatible;
}

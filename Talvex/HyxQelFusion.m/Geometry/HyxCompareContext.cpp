/*
 * Remembers how pairs of geometries compared, so that a comparison need not be repeated while its
 * answer still holds. StoreComparison puts an outcome in and GetComparison takes it out through
 * Find; both reach the entry by Locate, which accepts the pair in either order. An entry carries
 * the change counts of its two geometries and is no longer used once either count has moved on.
 * Changing a setting empties the cache, except that at lower levels a new tolerance leaves it as
 * it is.
 */
#include "HyxCompareContext.h"
#include <algorithm>

namespace {

constexpr double leastTolerance = 1e-38;

double NotNegative(double tolerance) { return tolerance >= 0 ? tolerance : leastTolerance; }   // also for a NaN

// Answers null for null, and for a client's geometry that is no object of a factory.
HyxGeometryQel* ObjectOf(const HyxGeometry* geometry) {
  return geometry ? static_cast<HyxGeometryQel*>(geometry->IsQelKb()) : nullptr;
}

// The same for either order. Objects that were created one after the other are usually compared so, and then find their
// places side by side.
unsigned HashOf(const HyxGeometryQel& first, const HyxGeometryQel& second) {
  // Tags 10 and 11 give 10 + spread, tags 12 and 13 give 12 + spread, so the two pairs lie close
  // together. The unsigned arithmetic may wrap around.
  constexpr unsigned spread = 0x9E3779B1u;
  const auto [low, high] = std::minmax({first.GetPersistentTag(), second.GetPersistentTag()});
  return low + spread * (high - low);
}

}

HyxCompareContext::Compared::Compared(HyxGeometryQel& object) : geometry(&object), changes(object.GetChangeCount()) {}
bool HyxCompareContext::Compared::IsUnchanged() const { return geometry.Get()->GetChangeCount() == changes; }

HyxCompareContext::HyxCompareContext(HyxSoftwareConfiguration* configuration, double tolerance)
    : _configuration(configuration), _settings(DefaultsOf(configuration, tolerance)) {}

HyxCompareContext::Settings HyxCompareContext::DefaultsOf(const HyxSoftwareConfiguration* configuration,
                                                          double tolerance) {
  const int level = GetQelLevel(configuration, "HyxCompareContext::HyxCompareContext");
  return {.tolerance = NotNegative(tolerance),
          .currentLimits = level < HyxQelVersionLevel_CompareGeometry_IgnoreCurrentLimits,
          .circleMaxLimits = level >= HyxQelVersionLevel_CompareGeometry_CircleMaxLimits,
          .maximumLimits = level >= HyxQelVersionLevel_CompareGeometry_MaximumLimits};
}

void HyxCompareContext::SetTolerance(double tolerance) {
  tolerance = NotNegative(tolerance);
  // Compared after NotNegative, so setting -1 twice does nothing the second time.
  if (tolerance == _settings.tolerance) return;
  const int level = GetQelLevel(GetConfig(), "HyxCompareContext::SetTolerance");
  // Below this level the known outcomes stay and are also answered under the new tolerance.
  if (level >= HyxQelVersionLevel_CompareGeometry_IgnoreCurrentLimits) ForgetAll();
  _settings.tolerance = tolerance;
}

void HyxCompareContext::Change(bool Settings::*setting, bool check) {
  if (_settings.*setting == check) return;
  ForgetAll();
  _settings.*setting = check;
}

void HyxCompareContext::ForgetAll() {
  ClearSameComparedGeometries();
  _known.RemoveAll();
}

bool HyxCompareContext::GetComparison(const HyxGeometry* first, const HyxGeometry* second, HyxCompareResult& result) {
  const std::optional<HyxCompareGeometryOutcome> outcome = Find(first, second);
  if (!outcome) return false;
  // A geometry compared with itself is the same but is not listed. When nothing is known, `result`
  // stays untouched.
  if (result.SetOutcome(*outcome) && _listsSame && first != second) _same.Insert(ObjectOf(first), ObjectOf(second));
  return true;
}

std::optional<HyxCompareGeometryOutcome> HyxCompareContext::Find(const HyxGeometry* first,
                                                                 const HyxGeometry* second) const {
  const HyxGeometryQel* const a = ObjectOf(first);
  const HyxGeometryQel* const b = ObjectOf(second);
  // Tested before identity, so a removed geometry is invalid input even against itself. A client's
  // geometry without an object passes, and is then known only as equal to itself.
  if (!first || !second || (a && a->IsRemoved()) || (b && b->IsRemoved())) return HyxCompareInvalidInput;
  if (first == second) return HyxCompareSame;
  const int position = a && b ? Locate(*a, *b) : -1;
  if (position < 0) return {};
  const KnownOutcome& known = *_known[position];
  if (!known.IsUpToDate()) return {};
  // The outcome is stored as seen from the entry's first geometry, so one stored for (A, B) is
  // swapped when (B, A) is asked for.
  return known.first.geometry.Get() == a ? known.outcome : HyxSwappedOutcome(known.outcome);
}

int HyxCompareContext::Locate(const HyxGeometryQel& first, const HyxGeometryQel& second) const {
  // Different pairs may share a hash, so the objects themselves decide.
  return _known.Find(HashOf(first, second), [&](const std::unique_ptr<KnownOutcome>& known) {
    const HyxGeometryQel* const a = known->first.geometry.Get();
    const HyxGeometryQel* const b = known->second.geometry.Get();
    return (a == &first && b == &second) || (a == &second && b == &first);
  });
}

void HyxCompareContext::StoreComparison(const HyxGeometry* first, const HyxGeometry* second,
                                        const HyxCompareResult& result) {
  HyxGeometryQel* const a = ObjectOf(first);
  HyxGeometryQel* const b = ObjectOf(second);
  if (!a || !b || a == b || a->IsRemoved() || b->IsRemoved()) return;
  int position = Locate(*a, *b);
  if (position < 0) {
    // The size before Add is the position of the new entry, as long as Add appends.
    position = _known.Size();
    _known.Add(HashOf(*a, *b), std::make_unique<KnownOutcome>(*a, *b, result.GetOutcome()));
  } else if (!_known[position]->IsUpToDate()) {
    *_known[position] = KnownOutcome(*a, *b, result.GetOutcome());
  }
  // Looks at the stored outcome, not at `result`: an entry that is still up to date keeps its
  // earlier outcome.
  if (_listsSame && _known[position]->outcome == HyxCompareSame) _same.Insert(a, b);
}

void HyxCompareContext::GetSameComparedGeometries(int position, HyxGeometry*& first, HyxGeometry*& second) const {
  void *a, *b;
  _same.Get(position, a, b);
  const auto interfaceOf = [](void* object) {
    // The void pointer must go back to HyxGeometryQel first, the type that was inserted, before
    // its interface is asked for.
    return object ? static_cast<HyxGeometry*>(static_cast<HyxGeometryQel*>(object)->GetInterface()) : nullptr;
  };
  first = interfaceOf(a);
  second = interfaceOf(b);
}

#include "HyxCompareContext.h"
#include "HyxConcreteQel.h"
#include "HyxGeometry.h"
#include <typeinfo>

namespace {

// Answers null for geometry that is not of this library.
const HyxConcreteQel* ObjectBehind(const HyxGeometry* geometry) {
  return dynamic_cast<const HyxConcreteQel*>(geometry->IsQelKb());
}

}

// Each pair waits until its supports have been compared, and their outcomes are in the context. So a long chain of
// supports needs no deep stack, and a shared one is compared once.
bool HyxConcreteQel::CompareGeometry(const HyxGeometry* other, HyxCompareContext& context,
                                     HyxCompareResult& result) const {
  HyxCompareResult found;
  GeometryPairs waiting{{static_cast<const HyxGeometry*>(GetEmbeddedInterface()), other}};
  while (!waiting.empty()) {
    const auto [first, second] = waiting.back();
    if (!context.GetComparison(first, second, found)) {
      const HyxConcreteQel* const a = ObjectBehind(first);
      const HyxConcreteQel* const b = ObjectBehind(second);
      if (!a || !b || !a->IsComparable() || !b->IsComparable()) found.SetOutcome(HyxCompareUnavailable);
      else if (typeid(*a) != typeid(*b)) found.SetOutcome(HyxCompareDifferent);
      else if (a->AppendOpenSupports(*b, context, waiting)) continue;
      else found = a->CompareAfterSupports(*b, context);
      context.StoreComparison(first, second, found);
    }
    waiting.pop_back();
  }
  return result.UpdateForCachedResult(found.GetOutcome());
}

bool HyxConcreteQel::AppendOpenSupports(const HyxConcreteQel& other, HyxCompareContext& context,
                                        GeometryPairs& open) const {
  const size_t count = open.size();
  const std::span<const Link> links = ReadLinks(), otherLinks = other.ReadLinks();
  for (size_t i = 0; i < links.size() && links.size() == otherLinks.size(); ++i) {
    HyxCompareResult unused;
    const std::pair pair(links[i].support, otherLinks[i].support);
    if (!context.GetComparison(pair.first, pair.second, unused)) open.push_back(pair);
  }
  return open.size() > count;
}

HyxCompareResult HyxConcreteQel::CompareAfterSupports(const HyxConcreteQel& other, HyxCompareContext& context) const {
  const std::span<const Link> links = ReadLinks(), otherLinks = other.ReadLinks();
  if (links.size() != otherLinks.size()) return HyxCompareResult(HyxCompareDifferent);

  // What the caller accepts is decided at the end, so that the context keeps the whole truth.
  HyxCompareResult result(/*allowSmaller=*/true, /*allowLarger=*/true);
  result.SetOutcome(HyxCompareSame);
  for (size_t i = 0; i < links.size(); ++i) {
    HyxCompareResult ofSupport(/*allowSmaller=*/true, /*allowLarger=*/true);
    context.GetComparison(links[i].support, otherLinks[i].support, ofSupport);
    if (!result.UpdateForDependentOutcomes(ofSupport)) return result;
  }
  if (!HasDefinitionOf(other, context)) return HyxCompareResult(HyxCompareDifferent);
  CompareLimits(other, context, result);
  result.SetOutcome(/*same=*/true);
  return result;
}

unsigned HyxConcreteQel::GetChangeCount() const {
  unsigned count = HyxGeometryQel::GetChangeCount();
  for (const Link& link : ReadLinks())
    if (link.subscription == HyxReferenceOnly && link.support)
      count += static_cast<const HyxGeometryQel*>(link.support->IsQelKb())->GetChangeCount();
  return count;
}

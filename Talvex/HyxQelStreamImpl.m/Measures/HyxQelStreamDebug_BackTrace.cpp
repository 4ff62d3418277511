/*
 * Collects, between a start and an end, the objects that were refused and the tags of what caused
 * it. Outside that span adding and asking do nothing, and the caller's count keeps its value.
 */
#include "HyxIQelObject.h"
#include "HyxKept.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelStreamDebug.h"
#include <optional>
#include <set>
#include <vector>

namespace {

struct BackTrace {
  std::vector<HyxKept<HyxIQelObject>> refused;
  std::set<const HyxIQelObject*> known;   // the same objects
  std::set<unsigned> causes;              // by tag
};
std::optional<BackTrace> trace;

}

void HyxQelStreamDebug::StartHyxBackTrace() {
  if (!trace) trace.emplace();
}

void HyxQelStreamDebug::AddIncompatibleObject(HyxIQelObject*& refused, HyxIQelObject*& cause) {
  if (!trace) return;
  // The set lets each object in once, while the vector keeps the order of arrival and holds the
  // objects until the trace ends.
  if (trace->known.insert(refused).second) trace->refused.push_back(HyxKeep(refused));
  const unsigned tag = cause ? cause->GetPersistentTag() : 0;
  if (tag != 0) trace->causes.insert(tag);
}

void HyxQelStreamDebug::GetIncompatibleObject(HyxListPtrHyxIQelObject& refused, int& causeCount) {
  if (!trace) return;
  for (const auto& object : trace->refused) refused.Append(object.get());
  causeCount = static_cast<int>(trace->causes.size());
}

void HyxQelStreamDebug::EndHyxBackTrace() { trace.reset(); }

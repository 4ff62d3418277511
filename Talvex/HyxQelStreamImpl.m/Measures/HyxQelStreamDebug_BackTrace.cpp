#include "HyxIQelObject.h"
#include "HyxKept.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelStreamDebug.h"
#include <algorithm>
#include <optional>
#include <set>
#include <vector>

namespace {

struct BackTrace {
  std::vector<HyxKept<HyxIQelObject>> refused;
  std::set<unsigned> causes;   // by tag
};
std::optional<BackTrace> trace;

}

void HyxQelStreamDebug::StartHyxBackTrace() {
  if (!trace) trace.emplace();
}

void HyxQelStreamDebug::AddIncompatibleObject(HyxIQelObject*& refused, HyxIQelObject*& cause) {
  if (!trace) return;
  const auto isKnown = [&](const auto& object) { return object.get() == refused; };
  if (std::ranges::none_of(trace->refused, isKnown)) trace->refused.push_back(HyxKeep(refused));
  const unsigned tag = cause ? cause->GetPersistentTag() : 0;
  if (tag != 0) trace->causes.insert(tag);
}

void HyxQelStreamDebug::GetIncompatibleObject(HyxListPtrHyxIQelObject& refused, int& causeCount) {
  if (!trace) return;
  for (const auto& object : trace->refused) refused.Append(object.get());
  causeCount = static_cast<int>(trace->causes.size());
}

void HyxQelStreamDebug::EndHyxBackTrace() { trace.reset(); }

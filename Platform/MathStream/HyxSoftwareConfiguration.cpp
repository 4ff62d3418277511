/*
 * Counts the references to configurations atomically, creates and prints them, and answers the
 * level that algorithms follow. Only the count is synchronised; the level is a plain field, so it
 * must not change while other threads read it. The creating functions return a new object at each
 * call.
 */
#include "HyxSoftwareConfiguration.h"
#include "HyxFedEx.h"
#include "HyxQelOutput.h"
#include <atomic>

unsigned long HyxSoftwareConfiguration::AddRef() { return ++std::atomic_ref(_RefCount); }

unsigned long HyxSoftwareConfiguration::Release() {
  const std::atomic_ref count(_RefCount);
  unsigned references = count;
  // A failed exchange reloads references, so the loop goes on with the current count: 3 becomes 2,
  // and 2 is returned.
  while (references > 1)
    if (count.compare_exchange_weak(references, references - 1)) return references - 1;
  return HyxBaseUnknown::Release();   // no other thread has a reference
}

void HyxSoftwareConfiguration::Dump(std::ostream& stream) const {
  stream << "Level " << _level << (_isOpen ? " open" : "");
}

void HyxSoftwareConfiguration::Dump(HyxQelOutput& output) const {
  if (output.IsActive()) Dump(*output.GetStream());
}

HyxSoftwareConfiguration* HyxCreateSoftwareConfiguration(int) { return new HyxSoftwareConfiguration; }

HyxSoftwareConfiguration* GetQelSoftwareConfiguration(int level) {
  auto* configuration = new HyxSoftwareConfiguration;
  configuration->Close(level);
  return configuration;
}

void ForceQelLevelInSoftwareConfiguration(HyxSoftwareConfiguration* configuration, int level) {
  configuration->SetLevel(level);
}

int GetQelLevel(const HyxSoftwareConfiguration* configuration, const char*) {
  return configuration ? configuration->GetLevel() : 0;
}

// Without a registered configuration this gives the newest level, whereas GetQelLevel gives 0 for
// null.
int HyxMathDirtyQelLevel(int) {
  const auto* configuration = static_cast<const HyxSoftwareConfiguration*>(HyxFedEx::Last(HyxFedEx::ConfigurationCode));
  return configuration ? configuration->GetLevel() : GetNuvQelLevel();
}

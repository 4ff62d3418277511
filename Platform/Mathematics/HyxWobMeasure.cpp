/*
 * Records nested steps in the measure that _Monitored points to and publishes them through a hook
 * from another library. A HyxWobMeasureNode calls Begin when constructed and End when destroyed,
 * so Steps works as a stack and nodes must end in reverse order. While _Monitored is null, new
 * nodes record nothing.
 */
#include "HyxWobMeasure.h"
#include "HyxError.h"
#include "HyxFile.h"
#include "HyxGetEnv.h"
#include "HyxGetFunctionAddress.h"
#include "HyxWobMEM_AtExit.h"
#include <atomic>
#include <cstdio>
#include <memory>

static HyxWobMeasureGlobal* MeasureFromEnvironment() {
  const char* const home = HyxGetEnv("HyxWobMeasureHome");
  if (!home || !*home) return nullptr;
  auto* const measure = new HyxWobMeasureGlobal;
  measure->Reporting = true;
  measure->HomeDirectory = HyxNativePath(home);
  if (!measure->HomeDirectory.ends_with('/')) measure->HomeDirectory += '/';
  return measure;
}

HyxWobMeasureGlobal* HyxWobMeasure::_Monitored = MeasureFromEnvironment();

const char* HyxWobMeasure::HasHomeDirectory() {
  return _Monitored && !_Monitored->HomeDirectory.empty() ? _Monitored->HomeDirectory.c_str() : nullptr;
}

void HyxWobMeasureNode::Begin() {
  HyxWobMeasureGlobal& measure = *HyxWobMeasure::_Monitored;
  if (measure.Muted) return;
  // Set only past the check of Muted, so a muted step skips End too. End then uses this same
  // measure, even if _Monitored has changed.
  _measure = &measure;
  _workingSet = static_cast<double>(HyxWobGetCurrentWorkingSet());
  ++measure.Level;
  measure.Steps.push_back({measure.Level, _operation ? _operation : ""});
}

void HyxWobMeasureNode::End() {
  HyxWobMeasureGlobal& measure = *_measure;
  ++measure.Sample;
  // Subtracted as doubles, so a step that shrinks the working set gives a negative number.
  measure.MemoryDelta = static_cast<double>(HyxWobGetCurrentWorkingSet()) - _workingSet;
  if (measure.Reporting) {
    ++measure.Measure;
    // End runs in a destructor, and an exception leaving that would terminate the program.
    HyxIgnoringErrors([&] {
      if (HyxOGM_STREAM* const hook = HyxOGM_STREAM::GetHook())
        hook->PublishMeasure(0, _operation, _domain, _operator, *this);
    });
  }
  measure.Steps.pop_back();
  --measure.Level;
}

HyxOGM_STREAM* HyxOGM_STREAM::GetHook() {
  static constinit std::atomic<HyxOGM_STREAM*> hook = nullptr;
  if (HyxOGM_STREAM* const known = hook) return known;
  const LibraryFunction create = HyxGetFunctionAddress("HyxTalvex", "HyxWobMeasure_CREATOR");
  // A failed lookup isn't stored, so the next call tries again.
  if (!create) return nullptr;
  std::unique_ptr<HyxOGM_STREAM> made(reinterpret_cast<HyxOGM_STREAM* (*)()>(create)());
  HyxOGM_STREAM* known = nullptr;
  // On failure the exchange puts the other thread's hook into known, and made deletes this one.
  if (!hook.compare_exchange_strong(known, made.get())) return known;   // another thread was faster
  return made.release();
}

HyxOGM_STREAM* HyxOGM_STREAM::IsActive(int) { return HyxWobMeasure::_Monitored ? GetHook() : nullptr; }

void HyxOGM_STREAM::FillFile(const HyxUnicodeString& row) {
  const char* const home = HyxWobMeasure::HasHomeDirectory();
  if (!home) return;
  if (const HyxFile file = HyxFOpen((std::string(home) + "GMStatistics.csv").c_str(), "a"))
    std::fputs(row.CastToCharPtr(), file.get());
}

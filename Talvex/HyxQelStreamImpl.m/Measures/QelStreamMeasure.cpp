/*
 * Times saves and opens while a measure is active. One timer serves every type: Reset, Start and
 * End drive it, and UpdateMeasureData then takes its CPU and elapsed times into the slot of the
 * type given. Without an active measure, these calls do nothing.
 */
#include "QelStreamMeasure.h"
#include "HyxWobMEM_AtExit.h"
#include <optional>

namespace {

struct Measure {
  QelStreamMeasureData data;
  HyxWobTimer timer;
};
std::optional<Measure> active;

// Reads active unchecked, so the caller tests it first.
QelStreamMeasureData::Times& TimesOf(QelStreamMeasure::MeasureType type) {
  switch (type) {
    case QelStreamMeasure::StandardSave: return active->data.standardSave;
    case QelStreamMeasure::StandardOpen: return active->data.standardOpen;
    case QelStreamMeasure::IncrementalSave: return active->data.incrementalSave;
    default: return active->data.incrementalOpen;
  }
}

}

void QelStreamMeasure::Activate() { active.emplace(); }
void QelStreamMeasure::Inactive() { active.reset(); }
// The pointer leads into active itself, so it must not be used after Inactive.
QelStreamMeasureData* QelStreamMeasure::GetGlobalMeasure() { return active ? &active->data : nullptr; }

void QelStreamMeasure::Reset() {
  if (active) active->timer.Reset();
}
void QelStreamMeasure::Start() {
  if (active) active->timer.Start();
}
void QelStreamMeasure::End() {
  if (active) active->timer.Stop();
}

void QelStreamMeasure::UpdateMeasureData(MeasureType type) {
  if (!active) return;
  QelStreamMeasureData::Times& times = TimesOf(type);
  active->timer._GetStopped(times.cpu, times.elapsed);
}

// Sizes are kept for saves only; an open type changes nothing.
void QelStreamMeasure::SetStreamSize(unsigned long long size, MeasureType type) {
  if (!active) return;
  if (type == StandardSave) active->data.standardSize = size;
  if (type == IncrementalSave) active->data.incrementalSize = size;
}

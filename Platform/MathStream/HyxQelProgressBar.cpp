#include "HyxQelProgressBar.h"
#include "HyxNeverDestroyed.h"
#include "HyxQelError.h"
#include "HyxechAttribute.h"
#include <algorithm>
#include <climits>
#include <pthread.h>

namespace {

// Lies in the memory of the thread, so that making it never fails. What it holds is given back at the end of the
// thread, but not at that of the process, where static objects may still run operators.
HyxQelInterruptProgress* MakeProgressOfThread() {
  static thread_local HyxNeverDestroyed<HyxQelInterruptProgress> progress;
  static const pthread_key_t atThreadEnd = [] {
    pthread_key_t key = -1;   // which is none, if there can be no more of them
    pthread_key_create(&key, [](void* ended) {
      const HyxQelInterruptProgress givenBack = std::move(*static_cast<HyxQelInterruptProgress*>(ended));
    });
    return key;
  }();
  pthread_setspecific(atThreadEnd, &*progress);
  return &*progress;
}

int ToWholeNumber(double value) {
  if (!(value > 0)) return 0;
  return static_cast<int>(std::min(value + 0.5, double(INT_MAX)));
}

// A trigger without a label counts all questions, whatever their names.
bool IsTriggered(const HyxQelInterruptProgress& progress, const std::string& name, int number) {
  if (progress._TriggerLabel.empty()) return progress._Counter == progress._Trigger;
  return number == progress._Trigger && name == progress._TriggerLabel;
}

}

thread_local HyxQelInterruptProgress* const HyxQelInterruptProgress::_Singleton = MakeProgressOfThread();

const HyxechMeta& HyxQelInterruptProgress::Interrupt_Counter() {
  static const HyxechMeta& key = *new HyxechMeta("Interrupt_Counter");
  return key;
}
const HyxechMeta& HyxQelInterruptProgress::Interrupt_History() {
  static const HyxechMeta& key = *new HyxechMeta("Interrupt_History");
  return key;
}
const HyxechMeta& HyxQelInterruptProgress::Interrupt_HistoryLabel() {
  static const HyxechMeta& key = *new HyxechMeta("Interrupt_HistoryLabel", HyxechMeta::TextKind);
  return key;
}

HyxQelProgressBar::HyxQelProgressBar(HyxQelProgressBar* parent, double start, double end)
    : _parent(HyxKeep(parent)), _start(start), _end(end) {}

bool HyxQelProgressBar::HasInterruptFunction() const {
  return _function || (_parent && _parent->HasInterruptFunction());
}

bool HyxQelProgressBar::SetProgress(double done, double total, bool interrupts, const char* what) {
  HyxQelInterruptProgress& progress = *HyxQelInterruptProgress::_Singleton;
  const std::string name = what ? what : "";
  ++progress._Counter;
  const int number = name.empty() ? progress._Counter : ++progress._Table[name];
  if (!IsTriggered(progress, name, number) && !IsToldToStop(done, total, interrupts)) return true;

  if (progress._History == 0) {
    progress._History = number;
    progress._HistoryLabel = name;
  }
  if (interrupts) HyxQelInterruptCreation()->Throw(__FILE__, __LINE__);
  return false;
}

bool HyxQelProgressBar::IsToldToStop(double done, double total, bool atAnyTime) {
  if (_function) {
    const bool isLimited = _minimumTime > Clock::duration::zero();
    const Clock::time_point now = isLimited ? Clock::now() : Clock::time_point();
    if (atAnyTime || now >= _nextCall) {
      _nextCall = now + _minimumTime;
      if (_function(ToWholeNumber(done), ToWholeNumber(total))) return true;
    }
  }
  if (!_parent) return false;
  const double share = total > 0 ? std::clamp(done / total, 0.0, 1.0) : 0;
  return _parent->IsToldToStop(_start + share * (_end - _start), 100, atAnyTime);
}

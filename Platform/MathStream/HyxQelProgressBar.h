#pragma once
#include "HyxKept.h"
#include "HyxQelTransaction.h"
#include <chrono>
#include <map>
#include <string>

class HyxQelOperator;
class HyxechMeta;

// Tells a user's function how far an operator has come, and whether it must stop. The bar of a nested operator covers a
// part of the bar of the one around it.
class HyxQelProgressBar : public HyxBaseUnknown {
  HyxDeclareClass(HyxQelProgressBar, HyxBaseUnknown)

  // Is given the work done and the work in all, as whole numbers, and answers true to stop.
  typedef HyxQelTransaction::InterruptFunction InterruptFunction;

  HyxQelProgressBar() = default;
  // A bar that covers `start` to `end` percent of its parent, which it keeps a reference on.
  HyxQelProgressBar(HyxQelProgressBar* parent, double start, double end);

  // A bar asks its own function first, and then its parent. The functions further out are told percents.
  void SetInterruptFunction(InterruptFunction function) { _function = function; }
  InterruptFunction GetInterruptFunction() const { return _function; }   // null when it has none of its own
  bool HasInterruptFunction() const;                                     // its own or that of a bar around it

  // The least time between two calls of this bar's function; 0 at first. The next call is not delayed.
  void SetMinimumTime(int milliseconds) {
    _minimumTime = std::chrono::milliseconds(milliseconds);
    _nextCall = {};
  }

  // Tells how much of the work is done, and answers true to go on. The operator must stop when a function says so, or
  // when the trigger of HyxQelInterruptProgress has come to this question. With `interrupts`, a stop raises the error
  // of HyxQelInterruptCreation, and the functions are asked whatever the time. `what` names the step; it may be null.
  bool SetProgress(double done, double total, bool interrupts = false, const char* what = nullptr);

private:
  bool IsToldToStop(double done, double total, bool atAnyTime);

  using Clock = std::chrono::steady_clock;

  InterruptFunction _function = nullptr;
  HyxKept<HyxQelProgressBar> _parent;
  double _start = 0, _end = 100;   // percent of the parent
  Clock::duration _minimumTime{};
  Clock::time_point _nextCall{};   // the function isn't called before
};

// Counts the calls of HyxQelProgressBar::SetProgress since the outermost run of a thread began, so that an interrupt
// can be repeated. Its fields are read and written directly.
class HyxQelInterruptProgress {
public:
  static thread_local HyxQelInterruptProgress* const _Singleton;   // that of the calling thread

  int _Counter = 0;                    // all questions
  std::map<std::string, int> _Table;   // those of each name
  // The first question that was answered with stop: its number, among those of its name when it has one. 0 when there
  // is none.
  int _History = 0;
  std::string _HistoryLabel;
  // The question to answer with stop, counted in the same way. 0 when there is none.
  int _Trigger = 0;
  std::string _TriggerLabel;
  // The trigger of the last outermost run.
  int _LastTrigger = 0;
  bool _LastTriggerHadLabel = false;
  HyxQelOperator* _CurrentOperator = nullptr;   // the one that reset the counts; it may have ended since

  // The keys under which a record keeps the counter, the history and its label.
  static const HyxechMeta& Interrupt_Counter();
  static const HyxechMeta& Interrupt_History();
  static const HyxechMeta& Interrupt_HistoryLabel();
};

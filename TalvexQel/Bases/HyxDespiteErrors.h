#pragma once
#include "HyxError.h"

// For steps that call listeners, any of which may raise: every step is done, and the first error goes on afterwards. Later ones are dropped.

template <class First, class Second> void HyxDoBothDespiteErrors(First first, Second second) {
  try {
    first();
  } catch (...) {
    HyxIgnoringErrors(second);
    throw;
  }
  second();
}

template <class Range, class Action> void HyxForEachDespiteErrors(Range&& range, Action action) {
  auto next = range.begin();
  try {
    while (next != range.end()) action(*next++);
  } catch (...) {
    while (next != range.end()) HyxIgnoringErrors([&] { action(*next++); });
    throw;
  }
}

/*
 * Hashes and compares interfaces by the address of the object behind them, so two interfaces of
 * one object count as equal.
 */
#include "HyxHashTab.h"
#include "HyxIQelUnknown.h"
#include "HyxQelnull.h"
#include <cstdint>

unsigned HashKeyHyxIQelUnknown(HyxIQelUnknown* interface) {
  if (!interface) HyxQelnull();
  const HyxQelObject* object = interface->IsQelKb();
  return object ? static_cast<unsigned>(reinterpret_cast<uintptr_t>(object)) : 0xFFFFFFFF;
}

int CompareHyxIQelUnknown(HyxIQelUnknown* a, HyxIQelUnknown* b) {
  if (!a || !b || !a->IsQelKb() || !b->IsQelKb()) HyxQelnull();
  return a->IsQelKb() != b->IsQelKb();
}

#pragma once
#include "HyxIQelUnknown.h"
#include "HyxTolerance.h"

// An interface that a client implements itself: no kernel object is behind it.
struct Foreign : HyxIQelUnknown {
  explicit Foreign(const char* className) : className(className) {}

  const char* IsA() const override { return className; }
  int IsATypeOf(unsigned) const override { return 1; }
  HyxQelObject* IsQelKb() const override { return nullptr; }
  int IsSameTypeAs(HyxIQelUnknown*) const override { return 0; }
  const HyxTolerance& GetToleranceObject() const override { return HyxGetDefaultTolerance(); }

  const char* className;
};

#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelUnknown.h"

// What a client records of one instance of an object, in a class that it derives from this one.
class HyxQelInstance : public HyxQelUnknown {
  HyxDeclareClassPool(HyxQelInstance, 10, hyxqelPoolTEMP)

protected:
  HyxQelInstance() = default;
  ~HyxQelInstance() override = default;
};

#pragma once
#include "HyxExtGeoOperator.h"
#include <functional>

// An operator that does what a test gives it.
class Probe : public HyxQelOperator {
public:
  explicit Probe(
      std::function<int()> work = [] { return 0; }, const char* name = nullptr, HyxGeoFactory* factory = {})
      : HyxQelOperator(factory), _work(std::move(work)) {
    if (name) SetOperatorId(name);
  }

  HyxExtGeoOperator& Extension() { return *GetExtensible(true); }

protected:
  int RunOperator() override { return _work(); }

private:
  std::function<int()> _work;
};

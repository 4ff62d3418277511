#pragma once
#include "HyxExtQelReplay.h"

// A replay of operators that no library can load.
class TestReplay : public HyxExtQelReplay {
public:
  int GetSharedlibOfOperator(const char* name, char*& library) override {
    return HyxExtQelReplay::GetSharedlibOfOperator(name, library);
  }
  int GetAvailableOperators(HyxListValHyxString& names) override {
    return HyxExtQelReplay::GetAvailableOperators(names);
  }
};

#pragma once
#include "HyxSettings.h"
#include <type_traits>

// Changes one setting until the end of the scope:
//
//   const WithSetting traces(&HyxSettings::ActivateQelStreamTraces, true);
class WithSetting {
public:
  template <class T> WithSetting(T HyxSettings::*setting, std::type_identity_t<T> value) {
    HyxSettings changed = _before;
    changed.*setting = value;
    HyxSettings::Install(changed);
  }
  WithSetting(const WithSetting&) = delete;
  ~WithSetting() { HyxSettings::Install(_before); }

private:
  const HyxSettings _before = HyxSettings::Get();
};

#pragma once
#include "HyxFedEx.h"
#include "HyxKept.h"
#include "HyxSoftwareConfiguration.h"

// For the scope, the library works at a software level as if an operator ran with it.
class AtLevel {
public:
  explicit AtLevel(int level) : _configuration(GetQelSoftwareConfiguration(level)) {
    HyxFedEx::Put(HyxFedEx::ConfigurationCode, this, _configuration.get());
  }
  AtLevel(const AtLevel&) = delete;
  ~AtLevel() { HyxFedEx::UnstackUntil(HyxFedEx::ConfigurationCode, this); }

private:
  HyxKept<HyxSoftwareConfiguration> _configuration;
};

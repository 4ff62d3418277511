#pragma once
#include "HyxBaseUnknown.h"
#include "HyxQelVersionLevel.h"
#include <iosfwd>

class HyxQelOutput;

// The level that algorithms follow: the release whose rules they keep to, so that old results stay the same. An open
// configuration has the newest one; one that was read or asked for by number is closed at that level. Where an
// operation takes a configuration, null stands for the oldest rules, which often give poorer results.
//
// Several threads may share a configuration that none of them changes.
class HyxSoftwareConfiguration : public HyxBaseUnknown {
  HyxDeclareClass(HyxSoftwareConfiguration, HyxBaseUnknown);

  // The highest level that a stream can hold.
  static constexpr int MaxLevel = 32767;

  // A new configuration is open.
  HyxSoftwareConfiguration() = default;

  int GetLevel() const { return _level; }
  bool IsOpen() const { return _isOpen; }
  // Closes it at that level, which is from 0 to MaxLevel.
  void Close(int level) {
    _level = level;
    _isOpen = false;
  }
  // Changes the level only.
  void SetLevel(int level) { _level = level; }

  unsigned long AddRef() override;
  unsigned long Release() override;

  // Both write a text such as "Level 6900 open", without a line end.
  void Dump(std::ostream&) const;
  void Dump(HyxQelOutput&) const;

private:
  int _level = GetNuvQelLevel();
  bool _isOpen = true;
};

// What callers give to HyxCreateSoftwareConfiguration.
enum HyxConfigurationUse {
  HyxNewestRules = 1,   // a configuration to work with
  HyxRulesToRead = 4    // one whose level is then read from a stream
};

// A new open configuration, which the caller releases. The use, one of HyxConfigurationUse, has no effect.
HyxSoftwareConfiguration* HyxCreateSoftwareConfiguration(int use);
// A new configuration that is closed at that level, which the caller releases.
HyxSoftwareConfiguration* GetQelSoftwareConfiguration(int level);

// Gives the configuration another level. An open one stays open.
void ForceQelLevelInSoftwareConfiguration(HyxSoftwareConfiguration*, int level);

// The level of the configuration, whatever the feature. A null configuration gives 0, which is below every constant.
int GetQelLevel(const HyxSoftwareConfiguration*, const char* feature);
// The level for code that has no configuration at hand: that of the running operator, or else the newest.
int HyxMathDirtyQelLevel(int = 0);

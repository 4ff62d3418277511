#pragma once
#include "HyxBaseUnknown.h"
#include "HyxQelVersionLevel.h"
#include <iosfwd>

class HyxQelOutput;

// The level that algorithms follow. An open configuration has the newest one; one that was read or asked for by number
// is closed at that level.
class HyxSoftwareConfiguration : public HyxBaseUnknown {
  HyxDeclareClass(HyxSoftwareConfiguration, HyxBaseUnknown);

  HyxSoftwareConfiguration() = default;   // open

  int GetLevel() const { return _level; }
  bool IsOpen() const { return _isOpen; }
  void Close(int level) {   // at that level, 0 to 32767
    _level = level;
    _isOpen = false;
  }

  // "Level 6600 open", without line end
  void Dump(std::ostream&) const;
  void Dump(HyxQelOutput&) const;

private:
  int _level = GetNuvQelLevel();
  bool _isOpen = true;
};

// Both answer a new one, with the caller's reference.
HyxSoftwareConfiguration* HyxCreateSoftwareConfiguration(int);      // open; 1 to work with, 4 to be read from a stream
HyxSoftwareConfiguration* GetQelSoftwareConfiguration(int level);   // closed at that level

// its level, whatever the feature; 0, below every constant, for null
int GetQelLevel(const HyxSoftwareConfiguration*, const char* feature);
// where no configuration is at hand: that of the running operator, else the newest level
int HyxMathDirtyQelLevel(int = 0);

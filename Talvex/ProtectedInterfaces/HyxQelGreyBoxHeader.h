#pragma once
#include "HyxQelStreamControl.h"
#include <optional>
#include <string>

class HyxQelStream;

// Says in which stream version, and under which flags, the bytes of a black box were written. So a later program that
// knows the class reads them right, even after they have travelled through saves in other versions.
class HyxQelGreyBoxHeader : public HyxQelStreamControl {
public:
  HyxQelGreyBoxHeader() = default;   // without version, flags and label
  explicit HyxQelGreyBoxHeader(const HyxQelStreamControl& control) : HyxQelStreamControl(control) {}
  // Takes version and flags; the label stays.
  HyxQelGreyBoxHeader& operator=(const HyxQelStreamControl& control) {
    HyxQelStreamControl::operator=(control);
    return *this;
  }

  void Write(HyxQelStream&) const;
  void Read(HyxQelStream&);

  // Answers whether this library knows the version that was read, and then sets its number.
  bool ResolveVersion();

private:
  std::optional<std::string> _label;   // as it was read; none in a new header
  unsigned char _nativeVersion = 0;    // the one-byte code that was read behind the label "Era66"
};

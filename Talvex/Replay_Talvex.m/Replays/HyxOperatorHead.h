#pragma once
#include "HyxQelStream.h"
#include <string>

// The beginning of what a record says of its operator. The first header levels have no number, and begin with the flag.
struct HyxOperatorHead {
  explicit HyxOperatorHead(HyxQelStream&);

  short level = 1;
  short flag;   // a HyxExtQelReplay::RecordFlag
  std::string name;
};

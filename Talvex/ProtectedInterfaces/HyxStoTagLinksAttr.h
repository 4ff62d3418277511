#pragma once
#include "HyxQelStreamAttribute.h"

// Keeps one tag, which only the stream sets.
class HyxStoTagLinksAttr : public HyxQelStreamAttribute {
  HyxDeclareAttribute(HyxStoTagLinksAttr)

  void Stream(HyxQelStream&) const override;
  void UnStream(HyxQelStream&) override;

private:
  unsigned _tag = 0;
};

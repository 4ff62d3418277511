#pragma once
#include "HyxQelStreamAttribute.h"

// Keeps one tag, which is 0 at first.
class HyxStoTagLinksAttr : public HyxQelStreamAttribute {
  HyxDeclareAttribute(HyxStoTagLinksAttr)

  void SetLinkTag(unsigned tag) { _tag = tag; }

  void Stream(HyxQelStream&) const override;
  void UnStream(HyxQelStream&) override;

private:
  unsigned _tag = 0;
};

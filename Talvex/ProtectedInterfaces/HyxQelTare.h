#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelStreamAttribute.h"
#include <vector>

// Filler bytes that are saved with a container, to find out what the size of a stream costs.
class HyxQelTare : public HyxQelStreamAttribute {
  HyxDeclareAttribute(HyxQelTare)
  HyxDeclareClassPool(HyxQelTare, 100, hyxqelPoolTEMP)

  // Has as many random bytes as HyxVd_MEMORY::_HyxQelTare says.
  HyxQelTare();

  void Stream(HyxQelStream&) const override;
  void UnStream(HyxQelStream&) override;

private:
  std::vector<unsigned char> _bytes;
};

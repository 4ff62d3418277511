#pragma once
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelStreamAttribute.h"
#include <vector>

class HyxGeoFactory;

// A list of objects, kept by their tags. A save of chosen objects puts one on the container, so that the load can give
// the same objects back in the same order.
class HyxQelStreamList : public HyxQelStreamAttribute {
  HyxDeclareAttribute(HyxQelStreamList)

  HyxQelStreamList() = default;
  explicit HyxQelStreamList(const HyxListPtrHyxIQelObject&);   // entries may be null

  // Replaces the contents of the list by the factory's objects of these tags. An object that the factory doesn't have
  // gives null. Without a factory the list is empty.
  void GetObjects(HyxGeoFactory*, HyxListPtrHyxIQelObject&) const;
  const std::vector<unsigned>& GetTags() const { return _tags; }   // with 0 for null

  void Stream(HyxQelStream&) const override;
  void UnStream(HyxQelStream&) override;
  // Stream lists exist from the stream version 1668 on.
  unsigned char IsStreamable(int streamVersion, unsigned char& mustStream) const override;

private:
  std::vector<unsigned> _tags;   // 0 for null
};

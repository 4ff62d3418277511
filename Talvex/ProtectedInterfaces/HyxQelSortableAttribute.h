#pragma once
#include <vector>

class HyxQelStreamAttribute;

// Orders attributes by the bytes that they write, so that a save doesn't depend on the order in which they were put.
class HyxQelSortableAttribute {
public:
  explicit HyxQelSortableAttribute(HyxQelStreamAttribute* attribute) : _attribute(attribute) {}   // not owned

  HyxQelStreamAttribute* GetAttribute() const { return _attribute; }
  void SetBuffer();   // has the attribute write its bytes, unless they are there; fatal without attribute
  void GetBuffer(const unsigned char*& bytes, int& length);   // null and 0 when it writes none
  // below 0: this one comes first, as a beginning does before the whole. Null is fatal
  int Compare(HyxQelSortableAttribute* other);

private:
  HyxQelStreamAttribute* _attribute;
  std::vector<unsigned char> _bytes;
};

// the first one's Compare
int HyxQelSortableAttributeCompareFunction(HyxQelSortableAttribute*, HyxQelSortableAttribute*);

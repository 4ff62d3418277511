#pragma once
#include <vector>

class HyxQelStreamAttribute;

// Orders attributes by the bytes that they write, so that a save doesn't depend on the order in which they were put.
class HyxQelSortableAttribute {
public:
  // Holds no reference on the attribute.
  explicit HyxQelSortableAttribute(HyxQelStreamAttribute* attribute) : _attribute(attribute) {}

  HyxQelStreamAttribute* GetAttribute() const { return _attribute; }
  // Has the attribute write its bytes, unless it has done so already. It is fatal when the attribute is null.
  void SetBuffer();
  // Gives the attribute's bytes, which stay this object's. It gives null and 0 when the attribute writes none.
  void GetBuffer(const unsigned char*& bytes, int& length);
  // Answers -1 when this attribute comes first, 1 when the other one does, and 0 when they write the same bytes. Bytes
  // are ordered as the words of a dictionary are. Null is fatal.
  int Compare(HyxQelSortableAttribute* other);

private:
  HyxQelStreamAttribute* _attribute;
  std::vector<unsigned char> _bytes;
};

// Answers a->Compare(b), for sorting a list.
int HyxQelSortableAttributeCompareFunction(HyxQelSortableAttribute* a, HyxQelSortableAttribute* b);

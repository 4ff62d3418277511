#pragma once
#include <cstddef>

// Description of a working class: one for each class, kept for the process.
class HyxQelVirtualMetaClass {
public:
  HyxQelVirtualMetaClass(const char* className, const HyxQelVirtualMetaClass* base) : _name(className), _base(base) {}
  const char* IsA() const { return _name; }
  int IsAKindOf(const HyxQelVirtualMetaClass& other) const {   // the class itself, or one of its bases
    for (const auto* meta = this; meta; meta = meta->_base)
      if (meta == &other) return 1;
    return 0;
  }

private:
  const char* _name;
  const HyxQelVirtualMetaClass* _base;
};

// Root of working objects. It has no data.
class HyxQelVirtual {
public:
  virtual const HyxQelVirtualMetaClass& GetMetaClass() const;
  virtual ~HyxQelVirtual() = default;
  virtual size_t GetDynamicMemoryBytes() const { return 0; }   // held outside the object
  // The size of the object itself. A class whose size is asked for overrides it.
  virtual size_t GetStaticMemoryBytes() const { return sizeof(HyxQelVirtual); }
  size_t GetEstimatedMemoryBytes() const { return GetStaticMemoryBytes() + GetDynamicMemoryBytes(); }

  static const HyxQelVirtualMetaClass& StaticMetaClass();
};

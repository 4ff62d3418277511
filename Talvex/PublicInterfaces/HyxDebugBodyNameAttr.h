#pragma once
#include "HyxQelStreamAttribute.h"
#include "HyxUnicodeString.h"

// A name that is given to an object for debugging. The functions of HyxIQelObjectName.h put and read it. It is an
// attribute of the kind that is saved with its object and follows it into a copy.
class HyxDebugBodyNameAttr : public HyxQelStreamClonableAttribute {
  HyxDeclareAttribute(HyxDebugBodyNameAttr)

  HyxDebugBodyNameAttr() = default;
  explicit HyxDebugBodyNameAttr(const HyxUnicodeString& name) : _name(name) {}

  void GetName(HyxUnicodeString& name) const { name = _name; }

  // Puts a new attribute with the same name on the target, and answers it. If source or target is null, or both are the
  // same object, it does nothing and answers null.
  HyxQelAttribute* ReportClonableAttributes(HyxExtClonableManager*, HyxIQelObject* source,
                                            HyxIQelObject* target) override;
  void Dump(HyxQelOutput&) const override;
  void Stream(HyxQelStream&) const override;
  void UnStream(HyxQelStream&) override;

  // Every stream version can hold a name, so this always answers 1.
  unsigned char IsStreamable(int /*streamVersion*/, unsigned char& mustStream) const override {
    mustStream = 1;
    return 1;
  }

private:
  HyxUnicodeString _name;
};

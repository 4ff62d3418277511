#pragma once
#include "HyxQelStreamAttribute.h"
#include "HyxUnicodeString.h"

// A name given to an object for debugging. It is saved with the object, and a copy of the object gets it too. See
// HyxIQelObjectName.h.
class HyxDebugBodyNameAttr : public HyxQelStreamClonableAttribute {
  HyxDeclareAttribute(HyxDebugBodyNameAttr)

  HyxDebugBodyNameAttr() = default;
  explicit HyxDebugBodyNameAttr(const HyxUnicodeString& name) : _name(name) {}

  void GetName(HyxUnicodeString& name) const { name = _name; }

  // Puts a new one on the target and answers it; null unless there are two different objects.
  HyxQelAttribute* ReportClonableAttributes(HyxExtClonableManager*, HyxIQelObject* source,
                                            HyxIQelObject* target) override;
  void Dump(HyxQelOutput&) const override;
  void Stream(HyxQelStream&) const override;
  void UnStream(HyxQelStream&) override;
  unsigned char IsStreamable(int, unsigned char& flag) const override { return flag = 1; }

private:
  HyxUnicodeString _name;
};

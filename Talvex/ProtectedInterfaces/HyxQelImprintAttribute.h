#pragma once
#include "HyxQelStreamAttribute.h"

// The base of the imprint attributes of other libraries. When an object is copied, the copy carries the same attribute.
class HyxQelImprintAttribute : public HyxQelStreamClonableAttribute {
  HyxDeclareAttribute(HyxQelImprintAttribute)

  // Puts this attribute on the target too, and answers it. If source or target is null, or both are the same object, it
  // does nothing and answers null.
  HyxQelAttribute* ReportClonableAttributes(HyxExtClonableManager*, HyxIQelObject* source,
                                            HyxIQelObject* target) override;
};

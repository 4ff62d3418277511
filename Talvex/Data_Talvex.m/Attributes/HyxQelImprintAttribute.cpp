/*
 * Passes this very attribute, not a copy, from a cloned object to its clone, and answers null
 * without touching the target when either object is null or both are the same.
 */
#include "HyxQelImprintAttribute.h"
#include "HyxIQelObject.h"

HyxDefineAttribute(HyxQelImprintAttribute, HyxQelStreamClonableAttribute, "NoAppDef", 1)

HyxQelAttribute* HyxQelImprintAttribute::ReportClonableAttributes(HyxExtClonableManager*, HyxIQelObject* source,
                                                                  HyxIQelObject* target) {
  if (!source || !target || source == target) return nullptr;
  target->PutAttribute(this);
  return this;
}

#pragma once
#include "HyxListOfHyxQelAttribute.h"
#include "HyxQelObject.h"
#include "HyxQelStreamAttribute.h"

// Calls action(attribute) for each HyxQelStreamAttribute of the object, in their order. It takes no memory, so a load
// that has found none can use it to clean up.
template <class Action> void HyxForEachStreamAttribute(HyxQelObject& object, Action action) {
  const HyxListPtrHyxQelAttribute* const attributes = object.RetrieveFirstAttribute(/*create*/ 0);
  if (!attributes) return;
  for (HyxQelAttribute* attribute : *attributes) {
    HyxQelStreamAttribute* streamed;
    CastTo(attribute, streamed);
    if (streamed) action(*streamed);
  }
}

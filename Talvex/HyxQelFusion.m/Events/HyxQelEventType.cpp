#include "HyxQelEventType.h"
#include "HyxUnicodeString.h"
#include <ostream>

namespace {

const char* NameOf(HyxQelEventType type) {
  // Tested ahead of the list, as this name ends in a blank.
  if (type == HyxQelEvent_Callback) return "Callback ";
#define HYX_EVENT_NAME(name, bit)                                                                                      \
  if (type == bit) return #name;
  HYX_EVENT_TYPES(HYX_EVENT_NAME)
  return "????";
}

}

void HyxQelEventTypeDump(std::ostream& out, HyxQelEventType type) { out << NameOf(type); }
void HyxQelEventTypeDump(HyxUnicodeString& name, HyxQelEventType type) { name = NameOf(type); }

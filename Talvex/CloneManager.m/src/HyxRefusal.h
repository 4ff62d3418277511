#pragma once
#include "HyxQelName.h"
#include "HyxTalvexError.h"
#include "HyxUnicodeString.h"

// How the managers refuse a call: by HyxTalvexInternalError::InvalidMethodCall with a message of its own. Its
// parameters are the method that was called, and the names of the objects.
//
//   HyxRefuse("GeoObIntNotInSet", "HyxTransfoManager::Compute", object);

// The message. It notes the file and line at which it is made.
struct HyxRefusal : HyxErrorOrigin {
  HyxRefusal(const char* id, const char* source = __builtin_FILE(), int place = __builtin_LINE())
      : HyxErrorOrigin(HyxTalvexInternalError::InvalidMethodCall, id, source, place) {}
};

inline HyxUnicodeString HyxNameOf(const HyxIQelUnknown* object) {
  HyxUnicodeString name;
  HyxQelName(object, name);
  return name;
}

template <class... Object>
[[noreturn, gnu::cold]] void HyxRefuse(const HyxRefusal& refusal, const char* method, const Object*... objects) {
  HyxTalvexInternalError::Raise(refusal, method, HyxNameOf(objects)...);
}

#pragma once
#include <iosfwd>

class HyxUnicodeString;

// What can be listened to (HyxQelEvents.h), and the occasions on which cleaner rules run. One bit each.
// clang-format off
#define HYX_EVENT_TYPES(type)                                                                                           \
  type(StreamSize, 1) type(Completed, 2) type(Graphic, 4) type(Remove, 8) type(Explicit, 16) type(Extrapol, 32)         \
  type(FactoryLife, 64) type(GenericNamed, 128) type(Open, 256) type(Save, 512) type(Close, 1024) type(Persistent, 2048) \
  type(Callback, 4096) type(User, 0x80000000)
// clang-format on

// HyxQelEvent_Graphic = 4 and so on.
enum HyxQelEventType : unsigned {
#define HYX_EVENT_TYPE(name, bit) HyxQelEvent_##name = bit,
  HYX_EVENT_TYPES(HYX_EVENT_TYPE)
#undef HYX_EVENT_TYPE
};

// The name of the type, "Callback " with its blank; "????" for any other value.
void HyxQelEventTypeDump(std::ostream&, HyxQelEventType);
void HyxQelEventTypeDump(HyxUnicodeString&, HyxQelEventType);

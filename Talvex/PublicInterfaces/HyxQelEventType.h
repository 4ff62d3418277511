#pragma once
#include <iosfwd>

class HyxUnicodeString;

// The events that can be listened to (HyxQelEvents.h), and the occasions on which the rules of a cleaner run
// (HyxGeoClean.h). Each has a bit of its own.
// clang-format off
#define HYX_EVENT_TYPES(type) \
  type(StreamSize,   1)       \
  type(Completed,    2)       \
  type(Graphic,      4)       \
  type(Remove,       8)       \
  type(Explicit,     16)      \
  type(Extrapol,     32)      \
  type(FactoryLife,  64)      \
  type(GenericNamed, 128)     \
  type(Open,         256)     \
  type(Save,         512)     \
  type(Close,        1024)    \
  type(Persistent,   2048)    \
  type(Callback,     4096)    \
  type(User,         0x80000000)
// clang-format on

// Has one enumerator for each row of HYX_EVENT_TYPES, such as HyxQelEvent_Graphic.
enum HyxQelEventType : unsigned {
#define HYX_EVENT_TYPE(name, bit) HyxQelEvent_##name = bit,
  HYX_EVENT_TYPES(HYX_EVENT_TYPE)
#undef HYX_EVENT_TYPE
};

// These two give the name of an event type, such as "Graphic", and "????" for a value that is not exactly one type. The
// name "Callback " ends with a blank.
void HyxQelEventTypeDump(std::ostream&, HyxQelEventType);
void HyxQelEventTypeDump(HyxUnicodeString& name, HyxQelEventType);

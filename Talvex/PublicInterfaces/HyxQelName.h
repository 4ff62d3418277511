#pragma once
#include <cstddef>
#include <iosfwd>

class HyxIQelUnknown;
class HyxQelObject;
class HyxQelOutput;
class HyxString;
class HyxUnicodeString;

// The short names by which traces, dumps and errors speak of objects: the class without its "Hyx" and what the format
// adds to it, as in
// "~Line_12#1". A geometry with a nickname (HyxQelNickName.h) goes by that alone; null is "NULL".

// Bits of a format.
enum HyxQelNameFormat : short {
  HyxQelNameMarkOrphan = 1,   // "~" before an object without explicit factory
  HyxQelNameTag = 2,          // "_" and the tag behind an object, "#" and its number behind a factory
  // V, E, F for cells, VM, EM, FM, CM for their manifolds, EC, POEC and MP for the geometry of edges and vertices
  HyxQelNameAbbreviate = 4,
  HyxQelNameFactory = 8,   // "#" and the number of its explicit factory behind an object
  HyxQelNameForReport = HyxQelNameMarkOrphan | HyxQelNameTag
};

// The name is cut to the capacity, end zero included, or to 163 characters. The length answered is that of the whole
// name: never copy that much.
size_t HyxQelName(const HyxIQelUnknown*, size_t capacity, char* buffer, short format = HyxQelNameForReport);
size_t HyxQelName(const HyxIQelUnknown*, HyxUnicodeString&, short format = HyxQelNameForReport);
size_t HyxQelName(const HyxIQelUnknown*, HyxString&, short format = HyxQelNameForReport);
HyxQelOutput& HyxQelName(const HyxIQelUnknown*, HyxQelOutput&, short format = HyxQelNameForReport);
std::ostream& HyxQelName(const HyxIQelUnknown*, std::ostream&, short format = HyxQelNameForReport);

// The same for the interface of a kernel object; "NULL" when it has none.
size_t HyxVdName(const HyxQelObject*, size_t capacity, char* buffer, short format = HyxQelNameForReport);
size_t HyxVdName(const HyxQelObject*, HyxUnicodeString&, short format = HyxQelNameForReport);
size_t HyxVdName(const HyxQelObject*, HyxString&, short format = HyxQelNameForReport);
HyxQelOutput& HyxVdName(const HyxQelObject*, HyxQelOutput&, short format = HyxQelNameForReport);
std::ostream& HyxVdName(const HyxQelObject*, std::ostream&, short format = HyxQelNameForReport);

// 1 for null and for an interface that has ended. Who may hold a stale pointer asks this before a name.
unsigned char HyxQelNameBadAddressKb(const HyxIQelUnknown*);

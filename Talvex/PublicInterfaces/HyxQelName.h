#pragma once
#include <cstddef>
#include <iosfwd>

class HyxIQelUnknown;
class HyxQelObject;
class HyxQelOutput;
class HyxString;
class HyxUnicodeString;

// The short names by which traces, dumps and errors speak of objects, such as "Line_12". A name is the name of the
// class without its "Hyx", with whatever the format adds. A geometry that has a nickname (HyxQelNickName.h) goes by
// that nickname alone, and the name of null is "NULL".
//
// For a name that a user gives to an object, see HyxIQelObjectName.h.

// The bits of a format, which may be combined with |.
enum HyxQelNameFormat : short {
  // Puts "~" before an object that has no explicit factory, such as one that has been removed.
  HyxQelNameMarkOrphan = 1,
  // Puts "_" and the tag behind an object. A factory gets "#" and its number in the session instead.
  HyxQelNameTag = 2,
  // Shortens the names of topology: V, E and F for vertices, edges and faces; VM, EM and FM for their manifolds, and CM
  // for any other manifold; EC for an edge curve, POEC for a point on one, and MP for a macro point.
  HyxQelNameAbbreviate = 4,
  // Puts "#" and the number of the object's explicit factory behind it, as in "Line_12#1".
  HyxQelNameFactory = 8,
  // Leaves a nickname aside. Alone it gives the kind of the object, such as "Line".
  HyxQelNameOfClass = 16,
  HyxQelNameForReport = HyxQelNameMarkOrphan | HyxQelNameTag
};

// Writes the name into a buffer of `capacity` bytes. A name that is too long is cut, and the text always ends with a
// zero. The answer is the length of the whole name, which may be more than was written. A capacity of 0 writes nothing
// and answers 0; otherwise a null buffer raises HyxFatalError.
size_t HyxQelName(const HyxIQelUnknown*, size_t capacity, char* buffer, short format = HyxQelNameForReport);

// These four assign the name to a string or write it on an output, cut to 163 characters. Those for strings answer the
// length of the whole name.
size_t HyxQelName(const HyxIQelUnknown*, HyxUnicodeString&, short format = HyxQelNameForReport);
size_t HyxQelName(const HyxIQelUnknown*, HyxString&, short format = HyxQelNameForReport);
HyxQelOutput& HyxQelName(const HyxIQelUnknown*, HyxQelOutput&, short format = HyxQelNameForReport);
std::ostream& HyxQelName(const HyxIQelUnknown*, std::ostream&, short format = HyxQelNameForReport);

// HyxVdName takes a kernel object, and does what HyxQelName does for its interface. The name is "NULL" if the object is
// null or has no interface.
size_t HyxVdName(const HyxQelObject*, size_t capacity, char* buffer, short format = HyxQelNameForReport);
size_t HyxVdName(const HyxQelObject*, HyxUnicodeString&, short format = HyxQelNameForReport);
size_t HyxVdName(const HyxQelObject*, HyxString&, short format = HyxQelNameForReport);
HyxQelOutput& HyxVdName(const HyxQelObject*, HyxQelOutput&, short format = HyxQelNameForReport);
std::ostream& HyxVdName(const HyxQelObject*, std::ostream&, short format = HyxQelNameForReport);

// Answers 1 for null and for an interface that has been destroyed, as long as its memory has not gone to a new object.
// If a pointer may be stale, ask this before you ask for its name.
unsigned char HyxQelNameBadAddressKb(const HyxIQelUnknown*);

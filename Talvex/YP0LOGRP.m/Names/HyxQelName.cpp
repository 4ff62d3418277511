/*
 * Builds the short names by which objects are shown. Name picks the kind of text, and ObjectName
 * composes it for geometries from a nickname, or from an abbreviation or class name with marks set
 * by the format. The HyxQelName overload for buffers does the cutting; the others go through
 * UsualName, which calls it with a buffer of 164 characters. The HyxVdName functions first go from
 * a HyxQelObject to its interface.
 */
#include "HyxQelName.h"
#include "HyxGeoFactory.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelDebug.h"
#include "HyxQelNickName.h"
#include "HyxQelObject.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include "HyxString.h"
#include <cstring>
#include <string_view>

namespace {

constexpr size_t longestClassName = 100, usualCapacity = 164;

// Answers "V", "E" or "F", and an empty text for any other cell.
std::string CellLetter(const HyxIQelUnknown& cell) {
  if (cell.IsATypeOf(HyxVertexType)) return "V";
  if (cell.IsATypeOf(HyxEdgeType)) return "E";
  return cell.IsATypeOf(HyxFaceType) ? "F" : "";
}

// Answers an empty text for a kind of object that has no abbreviation.
std::string Abbreviation(const HyxIQelObject& object) {
  if (object.IsATypeOf(HyxCellType)) return CellLetter(object);
  if (object.IsATypeOf(HyxPointOnEdgeCurveType)) return "POEC";
  if (object.IsATypeOf(HyxMacroPointType)) return "MP";
  if (object.IsATypeOf(HyxEdgeCurveType)) return "EC";
  if (!object.IsATypeOf(HyxCellManifoldType)) return "";

  HyxListPtrHyxIQelObject cells;
  const_cast<HyxIQelObject&>(object).GetLinks(cells, HyxQelDirectLinks);
  // The list counts from 1. The first cell decides: an edge gives "EM", while no cell or one
  // without a letter gives "CM".
  const std::string letter = cells.Size() && cells[1] ? CellLetter(*cells[1]) : "";
  return letter.empty() ? "CM" : letter + "M";
}

std::string WithoutPrefix(std::string_view className) {
  if (className.size() > longestClassName) HyxQelnull();
  // Both prefixes go in turn: "TIEQelHyxLine" becomes "HyxLine" and then "Line". A name that is
  // nothing but a prefix is kept, so it doesn't end up empty.
  for (const std::string_view prefix : {"TIEQel", "Hyx"})
    if (className.size() > prefix.size() && className.starts_with(prefix)) className.remove_prefix(prefix.size());
  return std::string(className);
}

// Answers an empty text for an object without a nickname.
std::string NickName(const HyxIQelObject& object) {
  // Nicknames are for geometries, and only while the naming service is active.
  HyxQelNickNaming* const naming = object.IsATypeOf(HyxGeometryType) ? HyxQelNickNaming::IsActive() : nullptr;
  const HyxQelNickName* const nickName = naming ? naming->GetNickName(&object) : nullptr;
  HyxUnicodeString name;
  if (nickName) nickName->GetName(name);
  return name.CastToCharPtr();
}

std::string FactoryNumber(const HyxGeoFactory* factory) {
  return '#' + std::to_string(HyxQelDebug::GetSessionIdNumber(const_cast<HyxGeoFactory*>(factory)));
}

std::string ObjectName(const HyxIQelObject& object, short format) {
  // A nickname stands alone, without tag, mark or factory.
  std::string name = format & HyxQelNameOfClass ? "" : NickName(object);
  if (!name.empty()) return name;

  if (format & HyxQelNameAbbreviate) name = Abbreviation(object);
  if (name.empty()) name = WithoutPrefix(object.IsA());
  const HyxGeoFactory* const factory = object.GetContainer(0, HyxQelExplicit);
  if ((format & HyxQelNameMarkOrphan) && !factory) name = '~' + name;
  // With tag and factory asked for, a "HyxLine" of tag 12 in a factory of number 3 reads
  // "Line_12#3". Without a factory and with the orphan mark it reads "~Line_12".
  if (format & HyxQelNameTag) name += '_' + std::to_string(object.GetPersistentTag());
  if ((format & HyxQelNameFactory) && factory) name += FactoryNumber(factory);
  return name;
}

std::string Name(const HyxIQelUnknown* object, size_t capacity, short format) {
  // These words are never cut: "NULL" needs a capacity of 5, and with 4 the text is empty.
  const auto wholeOrNothing = [=](const char* word) { return std::strlen(word) < capacity ? word : ""; };
  if (!object) return wholeOrNothing("NULL");
  const char* const className = object->IsA();
  if (!className || !*className) return wholeOrNothing("????");
  if (!object->IsQelKb()) return WithoutPrefix(className);

  if (object->IsATypeOf(HyxGeometryType) || object->IsATypeOf(HyxNonGeometryType))
    return ObjectName(*static_cast<const HyxIQelObject*>(object), format);
  if ((format & HyxQelNameTag) && object->IsATypeOf(HyxGeoFactoryType))
    return WithoutPrefix(className) + FactoryNumber(static_cast<const HyxGeoFactory*>(object));
  return WithoutPrefix(className);
}

// A name in a buffer of the usual capacity.
struct UsualName {
  UsualName(const HyxIQelUnknown* object, short format) : length(HyxQelName(object, sizeof text, text, format)) {}
  template <class String> size_t AssignTo(String& string) const {
    string = text;
    return length;
  }

  char text[usualCapacity];
  // The length of the whole name, which can exceed the 163 characters that text has room for.
  size_t length;
};

// Null passes on as null, which Name turns into "NULL".
const HyxIQelUnknown* InterfaceOf(const HyxQelObject* object) { return object ? object->GetInterface() : nullptr; }

}

size_t HyxQelName(const HyxIQelUnknown* object, size_t capacity, char* buffer, short format) {
  // Comes before the check of the buffer, so a null buffer is accepted with a capacity of 0.
  if (capacity == 0) return 0;
  if (!buffer) HyxQelnull();
  const std::string name = Name(object, capacity, format);
  // Room is left for the closing zero. "Line_12" in a capacity of 5 leaves "Line" and answers 7,
  // so an answer not below the capacity tells of a cut.
  const size_t copied = name.copy(buffer, capacity - 1);
  buffer[copied] = 0;
  return name.size();
}

size_t HyxQelName(const HyxIQelUnknown* object, HyxUnicodeString& name, short format) {
  return UsualName(object, format).AssignTo(name);
}
size_t HyxQelName(const HyxIQelUnknown* object, HyxString& name, short format) {
  return UsualName(object, format).AssignTo(name);
}
HyxQelOutput& HyxQelName(const HyxIQelUnknown* object, HyxQelOutput& out, short format) {
  // Spares the work of making the name if the output isn't active.
  return out.IsActive() ? out << UsualName(object, format).text : out;
}
std::ostream& HyxQelName(const HyxIQelUnknown* object, std::ostream& out, short format) {
  return out << UsualName(object, format).text;
}

size_t HyxVdName(const HyxQelObject* object, size_t capacity, char* buffer, short format) {
  return HyxQelName(InterfaceOf(object), capacity, buffer, format);
}
size_t HyxVdName(const HyxQelObject* object, HyxUnicodeString& name, short format) {
  return HyxQelName(InterfaceOf(object), name, format);
}
size_t HyxVdName(const HyxQelObject* object, HyxString& name, short format) {
  return HyxQelName(InterfaceOf(object), name, format);
}
HyxQelOutput& HyxVdName(const HyxQelObject* object, HyxQelOutput& out, short format) {
  return HyxQelName(InterfaceOf(object), out, format);
}
std::ostream& HyxVdName(const HyxQelObject* object, std::ostream& out, short format) {
  return HyxQelName(InterfaceOf(object), out, format);
}

unsigned char HyxQelNameBadAddressKb(const HyxIQelUnknown* object) {
  return !object || HyxWobMEM::HoldsReleasedWord(object);
}

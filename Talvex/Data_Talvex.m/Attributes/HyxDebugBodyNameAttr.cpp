/*
 * Holds the name of a body as an attribute that is written to streams and passed on to clones,
 * each of which gets an attribute of its own with the same name.
 */
#include "HyxDebugBodyNameAttr.h"
#include "HyxIQelObject.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamImpl.h"
#include "HyxReadableText.h"

HyxDefineAttribute(HyxDebugBodyNameAttr, HyxQelStreamClonableAttribute, "HyxDebugBodyNameAttrSchmurz", 1,
                   /* read mode */ 0)

HyxQelAttribute* HyxDebugBodyNameAttr::ReportClonableAttributes(HyxExtClonableManager*, HyxIQelObject* source,
                                                                HyxIQelObject* target) {
  // Without this test, an object that is its own image would be given a second attribute.
  if (!source || !target || source == target) return nullptr;
  auto* const copy = new HyxDebugBodyNameAttr(_name);
  target->PutAttribute(copy);
  return copy;
}

void HyxDebugBodyNameAttr::Dump(HyxQelOutput& out) const {
  if (_name.GetLengthInChar()) out << " Name= \"" << HyxReadableText(_name.CastToCharPtr()) << "\"\n";
}

void HyxDebugBodyNameAttr::Stream(HyxQelStream& stream) const {
  const HyxDumpComment comment(stream, "HyxDebugBodyNameAttr");
  stream.WriteString(_name.CastToCharPtr());
}

void HyxDebugBodyNameAttr::UnStream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxDebugBodyNameAttr");
  std::string name;
  stream.ReadString(name);
  // Goes through c_str, so the name would end at the first null character.
  _name = name.c_str();
}

/*
 * Writes an object as text between two rules, in one of two forms chosen by the output. The form
 * for persistent data shows type, appearance and the stream attributes in a fixed order. The
 * session form adds what belongs to the running session, such as neighbours, use counts, cached
 * boxes and state flags, and lists all attributes. DumpElem writes this common part first and then
 * calls Dump for what is particular to the type.
 */
#include "HyxForEachStreamAttribute.h"
#include "HyxIQelObjectName.h"
#include "HyxQelDynObject.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include "HyxReadableText.h"
#include "HyxRootSharedDataQel.h"
#include "HyxStreamedType.h"
#include <string_view>

namespace {

constexpr const char* doubleRule = "========================================================\n";
constexpr const char* singleRule = "--------------------------------------------------------\n";

// Writes nothing when there is no interface or no name was given.
void DumpGivenName(const HyxQelObject& object, HyxQelOutput& out) {
  auto* const interface = static_cast<HyxIQelObject*>(object.GetInterface());
  HyxUnicodeString name;
  if (interface && HyxIQelObjectGetName(interface, name))
    out << " Name=\"" << HyxReadableText(name.CastToCharPtr()) << "\"";
}

void DumpPlace(const HyxQelObject& object, HyxQelOutput& out) {
  if (object.Previous()) out << " Previous = " << object.Previous()->GetPersistentTag();
  if (object.Next()) out << " Next = " << object.Next()->GetPersistentTag();
  out << "\n UseCount   = " << object.GetUseCount(HyxQelInternalReferences);
}

void DumpAppearance(const HyxQelObject& object, HyxQelOutput& out) {
  out << (object.IsExplicit() ? " Explicit " : " Implicit ") << (object.IsNoShow() ? " NoShow " : " Show ");
  if (object.GetInfinite()) out << " Infinite ";
  unsigned red, green, blue;
  object.GetColor(red, green, blue);
  if (object.HasColor()) out << " Color (R=" << red << " V=" << green << " B=" << blue << ")\n";
  else out << " Undefined Color\n";
}

// The line appears only if the AABB type is available, and then even when no box is cached.
void DumpCachedBoxes(const HyxQelObject& object, HyxQelOutput& out) {
  constexpr std::pair<HyxMathAdvancedBoxTypeEnum, const char*> boxes[] = {
      {HyxMathAdvancedBoxAABB, "AABB"},
      {HyxMathAdvancedBoxOBB, "OBB"},
      {HyxMathAdvancedBoxOBBCloud, "OBBCloud"},
      {HyxMathAdvancedBoxOBB2D, "OBB2D"},
  };
  if (!object.IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxAABB)) return;
  out << " BoundingBox : ";
  for (const auto& [type, name] : boxes) {
    // A cache may exist without being filled yet; only a filled one is named.
    const bool isCached = object.IsAdvancedBoundingBoxCache(type, HyxMathAdvancedBoxCacheExists) &&
                          object.IsAdvancedBoundingBoxCache(type, HyxMathAdvancedBoxCacheFilled);
    if (isCached) out << " " << name << "(Cache) ";
  }
  out << "\n";
}

// The sort key: class name first, then domain name. The views point into the names held by the id,
// so they must not outlive it.
std::pair<std::string_view, std::string_view> ClassAndDomain(const HyxQelStreamAttribute* attribute) {
  const HyxQelAttrId* const id = attribute->GetQelAttrId();
  if (!id || !id->GetAttributeClassName() || !id->GetDomainName()) HyxQelnull();
  return {id->GetAttributeClassName(), id->GetDomainName()};
}

void DumpDependencies(const HyxQelStreamAttribute& attribute, HyxQelOutput& out) {
  HyxListPtrHyxIQelObject links;
  attribute.GetLinks(links);
  if (links.Size()) out << "    NumberOfDependancies = " << links.Size() << "\n";
  // List positions start at 1, and the loop writes nothing for an empty list.
  for (int i = 1; i <= links.Size(); ++i) HyxQelName(links[i], out << "      [ " << i << " ] = ") << "\n";
}

// The attributes are sorted, so that the dumps of a model and of its reloaded copy are equal.
void DumpSavedAttributes(HyxQelObject& object, HyxQelOutput& out) {
  std::vector<HyxQelStreamAttribute*> saved;
  HyxForEachStreamAttribute(object, [&](HyxQelStreamAttribute& attribute) { saved.push_back(&attribute); });
  // Stable, so that attributes of the same class and domain keep the order in which they were
  // visited.
  std::ranges::stable_sort(saved, {}, ClassAndDomain);

  int number = 0;
  for (const HyxQelStreamAttribute* attribute : saved) {
    ++number;
    // Numbers follow the sorted order, not the position on the object.
    out << " StreamableAttribute#" << number;
    if (const HyxQelAttrId* const id = attribute->GetQelAttrId())
      out << "  Class=" << id->GetAttributeClassName() << "  App=" << id->GetDomainName() << "\n";
    // Dependencies are left out for partial persistent data, while the attribute's own dump is
    // still written.
    if (!out.IsPartialPersistentData()) DumpDependencies(*attribute, out);
    attribute->Dump(out);
  }
}

// In the order of the list, unsorted. An attribute without an id is shown with an empty name.
void DumpAllAttributes(const HyxListPtrHyxQelAttribute& attributes, HyxQelOutput& out) {
  out << attributes.Size() << " Attributes : \n\n";
  for (int i = 1; i <= attributes.Size(); ++i) {
    HyxUnicodeString name;
    if (const HyxQelAttrId* const id = attributes[i]->GetQelAttrId()) id->GetFullName(name);
    out << "   Attribute[" << i << "] / \"" << name << "\"\n";
    attributes[i]->Dump(out);
    out << "\n";
  }
}

// `uses` is the plain reference count, whereas UseCount in DumpPlace comes from GetUseCount for
// internal references. The two can differ.
void DumpSessionState(const HyxQelObject& object, unsigned uses, HyxQelOutput& out) {
  out << singleRule << "  (AddRef-Release)=" << uses;
  if (object.IsNQelVisible()) out << " Visualization-Identified ";
  if (object.IsRemoved()) out << " Removed ";
  if (object.IsRemovable()) out << " Removable ";
  out << (object.IsModifiable() ? " Modifiable " : " Frozen ") << (object.GetTouched() ? " Touched " : " Untouched ")
      << "\n";
  // The dynamic object is optional and is shown only when there is one; foreign surfaces leave it
  // out in any case.
  if (object.GetType() != HyxStreamedType::ForeignSurface && object.RetrieveDynObject())
    object.RetrieveDynObject()->Dump(out);
  out << singleRule;
}

// Counts, neighbours and cached boxes are left out here: they depend on the session, and would
// make the dump of a reloaded copy differ.
void DumpAsSaved(HyxQelObject& object, HyxQelOutput& out) {
  if (!object.IsContainer()) HyxVdName(&object, out);
  out << " itp=" << object.GetType() << "\n";
  DumpAppearance(object, out);
  DumpSavedAttributes(object, out);
}

void DumpAsInSession(HyxQelObject& object, unsigned uses, HyxQelOutput& out) {
  const HyxRootSharedDataQel* const shared = object.GetSharedData();
  if (!shared) HyxQelnull();
  // Set before anything is written, so that the whole dump, including the Dump of the type called
  // afterwards, runs with the highest level of the shared data.
  out.SetVersionNumber(shared->_HighestLevel);

  HyxVdName(&object, out) << " itp=" << object.GetType();
  // The name is looked up only for an object that has an attribute list.
  if (object.RetrieveFirstAttribute(0)) DumpGivenName(object, out);
  out << "\n";
  DumpPlace(object, out);
  DumpAppearance(object, out);
  DumpCachedBoxes(object, out);
  if (const HyxListPtrHyxQelAttribute* const attributes = object.RetrieveFirstAttribute(0))
    DumpAllAttributes(*attributes, out);
  DumpSessionState(object, uses, out);
}

}

void HyxQelObject::DumpElem(HyxQelOutput& out) {
  // An inactive output gets nothing, not even the rules, and the object is not examined.
  if (!out.IsActive()) return;
  out << doubleRule;
  if (out.IsDedicatedToPersistentData()) DumpAsSaved(*this, out);
  else DumpAsInSession(*this, _RefCount, out);
  Dump(out);
  out << doubleRule;
}

// Used for a type without a Dump of its own; it tells the type number instead.
void HyxQelObject::Dump(HyxQelOutput& out) { out << " NO DUMP for this Type of Element " << GetType() << "\n"; }

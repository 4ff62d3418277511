/*
 * Keeps one process-wide registry of attribute classes by domain and name, and answers questions
 * about them. SecureInit enters a class and points its identity at the texts in the registry.
 * FindDefinition looks a class up and, unless told not to, has the library of the domain loaded
 * and looks again. Questions about kinship climb the parents of an identity, and two costlier
 * answers are remembered in the definition.
 */
#include "HyxQelAttrId.h"
#include "HyxAttributeLastChance.h"
#include "HyxFile.h"
#include "HyxForeignGeometryData.h"
#include "HyxKept.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamAttribute.h"
#include "HyxQelnull.h"
#include "HyxReadableText.h"
#include "HyxSettings.h"
#include "HyxUnicodeString.h"
#include <algorithm>
#include <map>
#include <mutex>
#include <string>
#include <string_view>

namespace {

// The definitions by domain and name. Its keys are the texts that the identities point to.
class Registry {
public:
  using Names = std::pair<std::string, std::string>;

  static Registry& Get() {
    // Never deleted, so the texts and definitions handed out stay valid while static objects are
    // destroyed at exit.
    static Registry& registry = *new Registry;
    return registry;
  }

  // The reference outlives the lock, because the nodes of a multimap don't move and none is erased
  // here.
  auto& Add(const char* domain, const char* name, const HyxQelAttrId* id, int readMode, int compactMode) {
    const std::lock_guard lock(_mutex);
    // A multimap puts it behind earlier ones of the same names, so the first one is still found.
    return *_definitions.emplace(std::piecewise_construct, std::forward_as_tuple(domain, name),
                                 std::forward_as_tuple(id, readMode, compactMode));
  }

  const HyxQelAttributeDef* Find(const char* domain, const char* name) {
    const Names names(domain, name);
    const std::lock_guard lock(_mutex);
    // lower_bound gives the earliest of several entries with the same names. Without a match it
    // gives the next greater key or the end, hence both tests.
    const auto first = _definitions.lower_bound(names);
    return first != _definitions.end() && first->first == names ? &first->second : nullptr;
  }

private:
  std::mutex _mutex;
  std::multimap<Names, HyxQelAttributeDef> _definitions;
};

// A class that says nothing of its own has the compact mode of its base.
int CompactModeOf(const HyxQelAttrId* base) {
  // The base must be registered before its derived class. Until then it has no domain name, and
  // the result is 0.
  const HyxQelAttributeDef* const definition =
      base && base->GetDomainName() ? Registry::Get().Find(base->GetDomainName(), base->GetAttributeClassName())
                                    : nullptr;
  return definition ? definition->GetStreamCompactMode() : 0;
}

// Making the binder loads the library of the domain, which registers its classes.
void Bind(const char* domain) {
  if (HyxSettings::Get().UnStreamAttibute_NoDefinitionTest) HyxQelnull();
  const HyxKept<HyxBaseUnknown> binder(HyxBaseUnknown::QueryInterface("HyxIQelDomainBinder", domain));
}

const HyxQelAttributeDef* Find(const char* domain, const char* name, bool mayBind) {
  const HyxQelAttributeDef* const definition = Registry::Get().Find(domain, name);
  if (definition || !mayBind) return definition;
  // The registry lock isn't held here. Classes that register while the library loads come back
  // through Add, which takes the same mutex and would otherwise block for good.
  Bind(domain);
  return Registry::Get().Find(domain, name);
}

// Older streams name two classes with a domain that they have left since.
bool HasMovedToRufLive(std::string_view domain, std::string_view name) {
  return domain == "Qel_DRep" && (name == "HyxRufLiveManifoldAttribute" || name == "HyxRufLiveManifoldCellAttribute");
}

bool HasSingleOwnershipFile(const std::string& fullName) {
  const std::string file = fullName + ".txt";   // the name may come from a stream
  if (!HyxIsPlainName(file.c_str())) return false;
  // The presence of the file is what counts, not its content. Class Foo of domain Bar in version 2
  // looks for Bar.Foo.2.txt.
  return HyxSysRTVWalker({"code", "HyxQelAttribute", "SingleExclusiveOwnership"}, file.c_str()).Next() != nullptr;
}

bool MustBeAloneOnItsObject(const HyxQelAttributeDef& definition) {
  constexpr std::string_view kernelClasses[] = {"HyxQelBODY.HyxQelCoordSystemBodyAttr.1",
                                                "HyxDebugBodyNameAttrSchmurz.HyxDebugBodyNameAttr.1",
                                                "HyxQelDefStreamListAttribute.HyxQelStreamList.1"};
  const char* const setting = HyxSettings::Get().HyxQelSingleOwnershipSingleAttribute;
  // The text NULL in this setting switches the whole rule off, even for the classes listed above.
  if (setting && std::string_view(setting) == "NULL") return false;
  if (definition.IsKindOf(HyxForeignGeometryData::GetId())) return true;
  HyxUnicodeString name;
  definition.GetAttrId()->GetFullName(name);
  const std::string fullName = name.CastToCharPtr();
  // The version is part of the match, so version 2 of a listed class isn't covered by its entry.
  // The list is tried first and spares the search for a file.
  return std::ranges::count(kernelClasses, fullName) || HasSingleOwnershipFile(fullName);
}

// Works the answer out at the first question. Two threads may both do so, with the same result.
template <class Question> bool Remember(std::atomic<signed char>& answer, Question ask) {
  if (answer < 0) answer = ask();
  return answer != 0;
}

}

void HyxQelAttrId::SecureInit(const char* name, const char* domain, const HyxQelAttrId* parent, int version,
                              int readMode, int compactMode, HyxQelAttrCreator creator, short,
                              HyxQelAttributeDef*& definition) {
  if (!name || !domain) HyxQelnull();
  _parent = parent;
  _version = version;
  _creator = creator;
  // A class that passes 0 under a base with mode 2 is registered with 2.
  if (compactMode == 0) compactMode = CompactModeOf(parent);
  auto& [names, registered] = Registry::Get().Add(domain, name, this, readMode, compactMode);
  // These point into the key of the registry, not at the arguments, so the caller's strings may go
  // after the call.
  _domain = names.first.c_str();
  _name = names.second.c_str();
  definition = &registered;
}

const HyxQelAttrId* HyxQelAttrId::FindAttrId(const char* name, const char* domain) {
  const HyxQelAttributeDef* definition;
  // The order of the two texts changes here: this method takes the name first, the registry the
  // domain. The result is assigned on every path, so it needs no start value.
  HyxQelAttributeDef::FindDefinition(domain, name, definition);
  return definition ? definition->GetAttrId() : nullptr;
}

void HyxQelAttrId::GetFullName(HyxUnicodeString& fullName) const {
  // Class Foo of domain Bar in version 2 gives Bar.Foo.2. The single ownership test compares this
  // text and makes a file name of it, so the format must stay.
  fullName = HyxUnicodeString::Format("%s.%s.%d", _domain ? _domain : "", _name ? _name : "", _version);
}

void HyxQelAttributeDef::FindDefinition(const char* domain, const char* name, const HyxQelAttributeDef*& definition,
                                        int noBind) {
  // Registers the root class first, so that it can be found even if nothing has used it yet.
  HyxQelAttribute::InitStaticHyxQelAttributeDef();
  definition = nullptr;
  if (!domain || !name) return;
  definition = Find(domain, name, !noBind);
  // Tried after the old domain has failed. With binding allowed, this may load a second library.
  if (!definition && HasMovedToRufLive(domain, name)) definition = Find("RufLiveAttribute", name, !noBind);
}

bool HyxQelAttributeDef::IsKindOf(const HyxQelAttrId* wanted) const {
  for (const HyxQelAttrId* id = _id; id; id = id->GetParent())
    if (id == wanted) return true;
  // The root counts as an ancestor even if the chain of parents doesn't reach it, or if there is
  // no identity at all.
  return wanted == &HyxQelAttribute::_UAID;
}

int HyxQelAttributeDef::IsPersistent() const { return IsKindOf(&HyxQelStreamAttribute::_UAID); }

bool HyxQelAttributeDef::IsForcedBlackBox() const {
  return Remember(_isForcedBlackBox, [&] { return _id && GetAttributeLastChance(*_id) == HyxAttributeBlackBox; });
}

bool HyxQelAttributeDef::IsSingleExclusiveOwnership() const {
  return Remember(_isSingleOwnership, [&] { return _id && MustBeAloneOnItsObject(*this); });
}

void HyxQelAttributeDef::Lost(const char* domain, const char* name) {
  if (!domain || !name) return;
  // This one class may be missing without a message.
  if (std::string_view(domain) == "HyxQelDefTopData" && std::string_view(name) == "HyxQelAttrTopData") return;
  HyxQelOutput::GetYbo() << "<**Warning HyxQelStreamAttribute / Unbound applicative attribute while opening.\n"
                         << "      Modeler(HyxIQelDomainBinder) = \"" << HyxTextForMessage(domain) << "\"\n"
                         << "      Attribute = \"" << HyxTextForMessage(name) << "\"\n"
                         << "    Breakpoint / HyxQelAttributeDef::Lost \n";
}

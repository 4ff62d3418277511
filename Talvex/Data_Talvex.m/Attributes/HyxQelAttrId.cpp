#include "HyxQelAttrId.h"
#include "HyxKept.h"
#include "HyxQelStreamAttribute.h"
#include "HyxQelnull.h"
#include "HyxSettings.h"
#include "HyxUnicodeString.h"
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
    static Registry& registry = *new Registry;
    return registry;
  }

  auto& Add(const char* domain, const char* name, const HyxQelAttrId* id, int readMode, int compactMode) {
    const std::lock_guard lock(_mutex);
    // A multimap puts it behind earlier ones of the same names, so the first one is still found.
    return *_definitions.emplace(std::piecewise_construct, std::forward_as_tuple(domain, name),
                                 std::forward_as_tuple(id, readMode, compactMode));
  }

  const HyxQelAttributeDef* Find(const char* domain, const char* name) {
    const Names names(domain, name);
    const std::lock_guard lock(_mutex);
    const auto first = _definitions.lower_bound(names);
    return first != _definitions.end() && first->first == names ? &first->second : nullptr;
  }

private:
  std::mutex _mutex;
  std::multimap<Names, HyxQelAttributeDef> _definitions;
};

// Making the binder loads the library of the domain, which registers its classes.
void Bind(const char* domain) {
  if (HyxSettings::Get().UnStreamAttibute_NoDefinitionTest) HyxQelnull();
  const HyxKept<HyxBaseUnknown> binder(HyxBaseUnknown::QueryInterface("HyxIQelDomainBinder", domain));
}

const HyxQelAttributeDef* Find(const char* domain, const char* name, bool mayBind) {
  const HyxQelAttributeDef* const definition = Registry::Get().Find(domain, name);
  if (definition || !mayBind) return definition;
  Bind(domain);
  return Registry::Get().Find(domain, name);
}

// Older streams name two classes with a domain that they have left since.
bool HasMovedToRufLive(std::string_view domain, std::string_view name) {
  return domain == "Qel_DRep" && (name == "HyxRufLiveManifoldAttribute" || name == "HyxRufLiveManifoldCellAttribute");
}

}

void HyxQelAttrId::SecureInit(const char* name, const char* domain, const HyxQelAttrId* parent, int version,
                              int readMode, int compactMode, HyxQelAttrCreator creator, short,
                              HyxQelAttributeDef*& definition) {
  if (!name || !domain) HyxQelnull();
  _parent = parent;
  _version = version;
  _creator = creator;
  auto& [names, registered] = Registry::Get().Add(domain, name, this, readMode, compactMode);
  _domain = names.first.c_str();
  _name = names.second.c_str();
  definition = &registered;
}

const HyxQelAttrId* HyxQelAttrId::FindAttrId(const char* name, const char* domain) {
  const HyxQelAttributeDef* definition;
  HyxQelAttributeDef::FindDefinition(domain, name, definition);
  return definition ? definition->GetAttrId() : nullptr;
}

void HyxQelAttrId::GetFullName(HyxUnicodeString& fullName) const {
  fullName = HyxUnicodeString::Format("%s.%s.%d", _domain ? _domain : "", _name ? _name : "", _version);
}

void HyxQelAttributeDef::FindDefinition(const char* domain, const char* name, const HyxQelAttributeDef*& definition,
                                        int noBind) {
  HyxQelAttribute::InitStaticHyxQelAttributeDef();
  definition = nullptr;
  if (!domain || !name) return;
  definition = Find(domain, name, !noBind);
  if (!definition && HasMovedToRufLive(domain, name)) definition = Find("RufLiveAttribute", name, !noBind);
}

bool HyxQelAttributeDef::IsKindOf(const HyxQelAttrId* wanted) const {
  for (const HyxQelAttrId* id = _id; id; id = id->GetParent())
    if (id == wanted) return true;
  return wanted == &HyxQelAttribute::_UAID;
}

int HyxQelAttributeDef::IsPersistent() const { return IsKindOf(&HyxQelStreamAttribute::_UAID); }

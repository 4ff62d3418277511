/*
 * The base of the attribute classes: it counts holders, creates attributes by identity and answers
 * questions about their class from the definition. An attribute deletes itself when its last
 * holder releases it. The root class registers itself at the first call of GetId or
 * HyxQelAttrIdSecureInit.
 */
#include "HyxQelAttribute.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"

// Ready before any dynamic initialization, so other classes can name it as their parent at
// start-up.
constinit HyxQelAttrId HyxQelAttribute::_UAID;
HyxHashDico* HyxQelAttributeTypesHashDico::_dictionary = nullptr;

HyxQelAttribute* HyxQelAttribute::CreateAttribute(const HyxQelAttrId* id) {
  if (!id) return nullptr;
  // Looked up by its names, so an identity without a creator will do, and the library may be
  // loaded on the way.
  const HyxQelAttrId* const registered = HyxQelAttrId::FindAttrId(id->GetAttributeClassName(), id->GetDomainName());
  return registered && registered->GetCreator() ? registered->GetCreator()() : nullptr;
}

HyxQelAttribute::~HyxQelAttribute() {
  if (_holders.count == 0) return;
  HyxQelOutput::GetErr() << "<*** HyxQelAttribute deleted while it has " << _holders.count << " holder(s)" << std::endl;
}

int HyxQelAttribute::IsPersistent() const { return Definition().IsPersistent(); }

void HyxQelAttribute::Dump(HyxQelOutput& out) const {
  const bool withSession = !out.IsDedicatedToPersistentData();
  const HyxQelAttrId* const id = GetQelAttrId();
  if (id && id->GetAttributeClassName() && id->GetDomainName()) {
    out << "   Class=" << id->GetAttributeClassName() << "\n   App=" << id->GetDomainName() << '\n';
    if (withSession) out << "   Version=" << id->GetVersion() << '\n';
  } else {
    out << "   Incomplete HyxQelAttrId\n";
  }
  if (withSession)
    out << "    with current Number Of AddRef() (session pending Release()) = " << _holders.count << '\n';
}

int HyxQelAttribute::AddRef() { return AddAttrRef() + 1; }
// The result is one above the number of holders: from 2 holders to 1 it returns 2. The last
// release returns 0, because 0xFFFFFFFF plus 1 wraps round.
int HyxQelAttribute::Release() { return ReleaseAttrRef() + 1; }

unsigned HyxQelAttribute::ReleaseAttrRef() {
  if (_holders.count == 0) HyxQelnull();
  --_holders.count;
  if (_holders.count) return _holders.count;
  delete this;
  return 0xFFFFFFFF;
}

int HyxQelAttribute::IsATypeOf(const HyxQelAttrId* wanted) const {
  if (!wanted) HyxQelnull();
  for (const HyxQelAttrId* id = Definition().GetAttrId(); id; id = id->GetParent()) {
    // Tested before the root ends the walk, so that a question for the root itself gives 1.
    if (id == wanted) return 1;
    if (id == &_UAID) return 0;
  }
  HyxQelnull();   // never reached by a sound class, whose parents end at the root
}

HyxQelAttrCreator HyxQelAttribute::GetAttrFunc() const { return Definition().GetAttrId()->GetCreator(); }

const HyxQelAttrId* HyxQelAttribute::GetId() {
  HyxQelAttrIdSecureInit();
  return &_UAID;
}

short HyxQelAttribute::HyxQelAttrIdSecureInit() {
  static const short done = [] {
    // CreateAttribute therefore gives null for the root class.
    const HyxQelAttrCreator createNone = []() -> HyxQelAttribute* { return nullptr; };
    HyxQelAttributeDef* definition;
    _UAID.SecureInit("HyxQelAttribute", "InternalQelAttr", nullptr, 1, createNone, 0, definition);
    return 1;
  }();
  return done;
}

const HyxQelAttributeDef& HyxQelAttribute::Definition() const {
  const HyxQelAttributeDef* const definition = GetAttributeDef();
  if (!definition) HyxQelnull();
  return *definition;
}

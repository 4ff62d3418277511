/*
 * Manages nicknames that objects share and holders count. A nickname keeps two tables, the objects
 * that subscribe to it and those merely associated, with one reference for each entry. An atomic
 * nickname has a text; a compound is made of other nicknames and holds a count on each.
 * HyxQelNickNames is a set that finds nicknames by hash and comparison, and it holds a count on
 * its members too.
 */
#include "HyxQelNickName.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxQelName.h"
#include "HyxQelObject.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include <algorithm>
#include <ranges>
#include <vector>

namespace {

typedef HyxQelHashTableWithAssoc Objects;

HyxUnicodeString ShortName(const HyxIQelUnknown* object) {
  char name[64];
  HyxQelName(object, sizeof name, name, HyxQelNameForReport | HyxQelNameAbbreviate);
  return name;
}

// Adds the object and takes a reference on it. Answers false, and does nothing, if it is there already.
bool Hold(Objects& objects, HyxIQelUnknown* object, uintptr_t number) {
  if (!objects.Insert(&HyxRequired(object), reinterpret_cast<void*>(number))) return false;
  object->AddRef();
  return true;
}

// Removals change the order of the table, so the numbers tell in which order the objects have come.
std::vector<HyxIQelUnknown*> InOrder(const Objects& objects) {
  std::vector<std::pair<void*, HyxIQelUnknown*>> numbered;
  for (int i = 0; i < objects.Size(); ++i)
    numbered.emplace_back(objects.GetAssoc(i), static_cast<HyxIQelUnknown*>(objects.Get(i)));
  // The pairs sort by number, so 5, 2, 9 come out as 2, 5, 9. The result is a copy, which lets
  // callers release objects without disturbing their walk.
  std::ranges::sort(numbered);
  const auto ordered = numbered | std::views::values;
  return {ordered.begin(), ordered.end()};
}

// Releases the objects, and takes the nickname from those that carry it.
void ReleaseAll(const Objects& objects, const HyxQelNickName* nickName) noexcept {
  for (HyxIQelUnknown* object : InOrder(objects)) {
    // An error from one object doesn't keep the others from being released.
    HyxIgnoringErrors([&] {
      if (HyxQelObject* const carrier = object->IsQelKb(); carrier && carrier->IsNickName() == nickName)
        carrier->UnsetNickName(0);
      object->Release();
    });
  }
}

void DumpNames(HyxQelOutput& out, const Objects& objects) {
  for (const HyxIQelUnknown* object : InOrder(objects)) out << " " << ShortName(object);
}

void DumpLine(HyxQelOutput& out, const HyxQelNickName& nickName, const char* quote) {
  if (out.IsDedicatedToPersistentData()) return;
  HyxUnicodeString name;
  nickName.GetName(name);
  out << " NickName  " << quote << name << quote;
  // The qualified call is needed: the derived Dump calls this function, so a virtual call would go
  // round for ever.
  nickName.HyxQelNickName::Dump(out);
  out << std::endl;
}

}

HyxQelNickName::HyxQelNickName(HyxIQelUnknown* object) {
  if (object) Subscribe(object);
}

HyxQelNickName::~HyxQelNickName() {
  ReleaseAll(_objects, this);
  ReleaseAll(_associated, this);
}

unsigned HyxQelNickName::DecreaseCounter() {
  if (_holderCount == 0) HyxQelnull();
  --_holderCount;
  // At zero the nickname deletes itself, so the caller must not use it after an answer of 0.
  if (_holderCount) return _holderCount;
  delete this;
  return 0;
}

void HyxQelNickName::Delete() {
  if (_holderCount) HyxQelnull();
  delete this;
}

void HyxQelNickName::Subscribe(HyxIQelUnknown* object) {
  // Subscribing twice is an error, whereas AddAssociated ignores a repeat.
  if (!Hold(_objects, object, ++_lastNumber)) HyxQelnull();
}

void HyxQelNickName::Unsubscribe(HyxIQelUnknown* object) {
  if (!_objects.Remove(object)) HyxQelnull();
  object->Release();
}

void HyxQelNickName::AddAssociated(HyxIQelUnknown* object) { Hold(_associated, object, ++_lastNumber); }

void HyxQelNickName::GetQelObjects(HyxListPtrHyxIQelUnknown& objects, unsigned char withAssociated) const {
  objects.RemoveAll();
  for (HyxIQelUnknown* object : InOrder(_objects)) objects.Append(object);
  if (withAssociated)
    for (HyxIQelUnknown* object : InOrder(_associated)) objects.Append(object);
}

void HyxQelNickName::Dump(HyxQelOutput& out) const {
  if (out.IsDedicatedToPersistentData()) return;
  // Subscribers A and B with an associated C give { A B[ C]}.
  out << "{";
  DumpNames(out, _objects);
  if (_associated.Size() > 0) {
    out << "[";
    DumpNames(out, _associated);
    out << "]";
  }
  out << "}";
}

// A quick test that rules out unequal nicknames; equal hashes prove nothing, so Compare goes on to
// the contents. The type test also makes its cast valid.
bool HyxQelNickName::MayEqual(HyxQelNickName* other) const {
  return HyxRequired(other).GetType() == GetType() && other->_hashKey == _hashKey;
}

unsigned HashKeyHyxQelNickName(HyxQelNickName* nickName) { return HyxRequired(nickName)._hashKey; }
int CompareHyxQelNickName(HyxQelNickName* a, HyxQelNickName* b) { return HyxRequired(a).Compare(&HyxRequired(b)); }

// Without a name, the short name of the object is used, so at least one of the two must be given.
HyxQelNickNameAtomic::HyxQelNickNameAtomic(const char* name, HyxIQelUnknown* object)
    : HyxQelNickName(object), _name(name ? name : ShortName(&HyxRequired(object))) {
  _hashKey = _name.ComputeHashKey();
}

void HyxQelNickNameAtomic::Dump(HyxQelOutput& out) const { DumpLine(out, *this, "\""); }
// Answers 0 for equal and 1 for different, which gives no order.
int HyxQelNickNameAtomic::Compare(HyxQelNickName* other) const {
  return !MayEqual(other) || static_cast<HyxQelNickNameAtomic*>(other)->_name != _name;
}

HyxQelNickNameCompound::HyxQelNickNameCompound(int count, HyxQelNickName* const* parts) : HyxQelNickName(nullptr) {
  if (count < 1) HyxQelnull();
  _parts.assign(&HyxRequired(parts), parts + count);
  // XOR ignores the order, so A, B and B, A share a hash and Compare tells them apart.
  for (HyxQelNickName* part : _parts) _hashKey ^= HashKeyHyxQelNickName(part);
  for (HyxQelNickName* part : _parts) part->IncreaseCounter();   // only now that none has proved to be null
}

// Compounds nest to any depth, so this must not recurse. An inner compound that is deleted together with this one hands
// its parts over to this loop first.
HyxQelNickNameCompound::~HyxQelNickNameCompound() {
  while (!_parts.empty()) {
    HyxQelNickName* const part = _parts.back();
    _parts.pop_back();
    // This is the last holder, so the parts move here along with their counts. No counter changes
    // for them, and the inner destructor finds an empty list.
    if (part->_holderCount == 1 && part->GetType() == Compound) {
      auto& inner = static_cast<HyxQelNickNameCompound*>(part)->_parts;
      _parts.insert(_parts.end(), inner.begin(), inner.end());
      inner.clear();
    }
    part->DecreaseCounter();
  }
}

void HyxQelNickNameCompound::Dump(HyxQelOutput& out) const { DumpLine(out, *this, ""); }

void HyxQelNickNameCompound::GetName(HyxUnicodeString& name) const {
  // Parts A and B give ( A B ) with a space at the end. The text is appended, so name is not
  // cleared first and the GetName of a part must append too.
  std::vector<const HyxQelNickName*> pending = {this};   // a stack, in which null stands for a closing bracket
  while (!pending.empty()) {
    const HyxQelNickName* const next = pending.back();
    pending.pop_back();
    if (!next) {
      name += ") ";
    } else if (next->GetType() != Compound) {
      next->GetName(name);
    } else {
      const auto& parts = static_cast<const HyxQelNickNameCompound*>(next)->_parts;
      pending.push_back(nullptr);
      // Reversed, so that the first part is on top of the stack.
      pending.insert(pending.end(), parts.rbegin(), parts.rend());
      name += "(";
    }
    if (!pending.empty()) name += " ";
  }
}

int HyxQelNickNameCompound::Compare(HyxQelNickName* other) const {
  // Parts are compared by address and in order.
  return !MayEqual(other) || static_cast<HyxQelNickNameCompound*>(other)->_parts != _parts;
}

HyxQelNickNames::HyxQelNickNames(int size)
    : _table([](void* item) { return HashKeyHyxQelNickName(static_cast<HyxQelNickName*>(item)); },
             [](void* a, void* b) {
               return CompareHyxQelNickName(static_cast<HyxQelNickName*>(a), static_cast<HyxQelNickName*>(b));
             },
             size) {}

HyxQelNickNames::HyxQelNickNames(const HyxQelNickNames& other) : HyxQelVirtual(other), _table(other._table) {
  for (int i = 0; i < Size(); ++i) Get(i)->IncreaseCounter();
}

// The argument is a copy with counts of its own; after the swap its destructor gives up the former
// nicknames.
HyxQelNickNames& HyxQelNickNames::operator=(HyxQelNickNames other) {
  std::swap(_table, other._table);
  return *this;
}

HyxQelNickNames::~HyxQelNickNames() {
  for (int i = 0; i < Size(); ++i) Get(i)->DecreaseCounter();
}

int HyxQelNickNames::Insert(HyxQelNickName* nickName) {
  if (!_table.Insert(&HyxRequired(nickName))) return 0;
  nickName->IncreaseCounter();
  return 1;
}

int HyxQelNickNames::Remove(HyxQelNickName* nickName) {
  // The argument may be an equal nickname rather than the one held. The held one loses a count,
  // and only after the table has let it go, since that may delete it.
  HyxQelNickName* const held = Locate(&HyxRequired(nickName));
  if (!held) return 0;
  _table.Remove(held);
  held->DecreaseCounter();
  return 1;
}

/*
 * Keeps operator names that count their holders, and hash tables that each hold one count on every
 * name inserted. A name deletes itself when its last holder lets go, so a name put in a table must
 * come from new. A name can also own a table of its callers, each with a number of calls.
 */
#include "HyxQelOperatorNames.h"
#include "HyxQelnull.h"
#include <algorithm>

HyxQelOperatorName::HyxQelOperatorName(const char* name) : _name(name) {}

HyxQelOperatorName::~HyxQelOperatorName() {
  if (_holders > 0) HyxQelnull();
}

// Answers 0 for equal names; the hashes are compared first, so most different names never reach
// the string comparison.
int HyxQelOperatorName::Compare(const HyxQelOperatorName* other) const {
  return HyxRequired(other)._hash != _hash || other->_name != _name;
}

bool HyxQelOperatorName::IsManager() const {
  constexpr const char* managers[] = {"HyxCloneManager", "HyxTransfoManager", "TopSmartBodyDuplicator", "BodyDatumiser",
                                      "DynTransformation"};
  return std::ranges::count(managers, _name) > 0;
}

unsigned short HyxQelOperatorName::IncreaseCounter() { return ++_holders; }

unsigned short HyxQelOperatorName::DecreaseCounter() {
  if (_holders == 0) HyxQelnull();
  const unsigned short left = --_holders;
  if (left == 0) delete this;
  return left;
}

void HyxQelOperatorName::AddCaller(const char* name) {
  if (!name) return;
  if (!_callers) _callers = std::make_unique<HyxQelOperatorNames>(8);
  HyxQelOperatorName* caller = _callers->Locate(name);
  if (!caller) {
    caller = new HyxQelOperatorName(name);
    // The table becomes the only holder of the new caller, and frees it when it lets go.
    _callers->Insert(caller);
  }
  caller->IncreaseNumberOfCalls();
}

unsigned HashKeyHyxQelOperatorName(const HyxQelOperatorName* name) { return HyxRequired(name)._hash; }
int CompareHyxQelOperatorName(const HyxQelOperatorName* a, const HyxQelOperatorName* b) {
  return HyxRequired(a).Compare(b);
}

HyxQelOperatorNames::HyxQelOperatorNames(int size)
    : HyxQelHashTable([](void* name) { return HashKeyHyxQelOperatorName(static_cast<HyxQelOperatorName*>(name)); },
                      [](void* a, void* b) {
                        return CompareHyxQelOperatorName(static_cast<HyxQelOperatorName*>(a),
                                                         static_cast<HyxQelOperatorName*>(b));
                      },
                      size) {}

int HyxQelOperatorNames::Insert(HyxQelOperatorName* name) {
  const int isNew = HyxQelHashTable::Insert(&HyxRequired(name));
  if (isNew) name->IncreaseCounter();
  return isNew;
}

int HyxQelOperatorNames::Remove(HyxQelOperatorName* name) {
  // The argument may be an equal name in another object, so the entry actually held is looked up
  // and released.
  auto* const held = static_cast<HyxQelOperatorName*>(HyxQelHashTable::Locate(&HyxRequired(name)));
  if (!held) return -1;
  // Must come before the count drops, since that may delete the name the table still has to find.
  HyxQelHashTable::Remove(held);
  held->DecreaseCounter();
  return 1;
}

void HyxQelOperatorNames::RemoveAll() {
  for (int i = 0; i < Size(); ++i) Get(i)->DecreaseCounter();
  HyxQelHashTable::RemoveAll();
}

HyxQelOperatorName* HyxQelOperatorNames::Locate(const char* name) const {
  // The probe never gets a holder, so its destructor accepts a count of 0.
  HyxQelOperatorName probe(name);
  return static_cast<HyxQelOperatorName*>(HyxQelHashTable::Locate(&probe));
}

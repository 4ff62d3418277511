/*
 * Keeps counted atoms in a hashed array and works out what changed between two such sets. Atoms
 * count as the same by identifier, type and kind, and both insertion and comparison look them up
 * through Locate. An atom starts with one reference, which passes to the set on insertion and is
 * given up when the set is destroyed.
 */
#include "HyxOGMCoreSet.h"
#include "HyxQelnull.h"
#include <algorithm>
#include <tuple>

namespace {

// Heads are alike when this is the same for both, whatever their ToDo.
auto KeyOf(const HyxOGMCoreHead& head) { return std::tuple(head.Identifier, head.Type, head.Kind); }

// Consecutive tags stay consecutive, which makes searches in order fast.
unsigned HashOf(const HyxOGMCoreHead& head) { return head.Identifier ^ head.Type ^ head.Kind << 16; }

}

HyxOGMCoreAtom* HyxOGMCoreAtom::Create(void* object, const HyxOGMCoreHead& head) {
  return new HyxOGMCoreAtom(object, head);
}

void HyxOGMCoreAtom::Release() {
  if (--_refCount == 0) delete this;
}

HyxOGMCoreSet* HyxOGMCoreSet::Create(int room) { return new HyxOGMCoreSet(room); }

HyxOGMCoreSet::~HyxOGMCoreSet() {
  for (int i = 0; i < Size(); ++i) _atoms[i]->Release();
}

void HyxOGMCoreSet::Release() {
  if (--_refCount == 0) delete this;
}

int HyxOGMCoreSet::Insert(HyxOGMCoreAtom* atom) {
  if (!atom) HyxQelnull();
  if (Locate(atom->Head)) return 0;
  _atoms.Add(HashOf(atom->Head), atom);
  return 1;
}

int HyxOGMCoreSet::Insert(HyxOGMCoreKept<HyxOGMCoreAtom> atom) {
  const int isNew = Insert(atom.get());
  // This release() only lets go of the pointer, without lowering the count, since the set now
  // holds that reference.
  if (isNew) static_cast<void>(atom.release());
  return isNew;
}

HyxOGMCoreAtom* HyxOGMCoreSet::Locate(const HyxOGMCoreHead& head) const {
  const auto isAlike = [key = KeyOf(head)](const HyxOGMCoreAtom* atom) { return KeyOf(atom->Head) == key; };
  return Get(_atoms.Find(HashOf(head), isAlike));
}

HyxOGMCoreAtom* HyxOGMCoreSet::Get(int i) const { return i >= 0 && i < Size() ? _atoms[i] : nullptr; }

HyxOGMCoreSet* HyxOGMCoreSet::CreateDifferential(const HyxOGMCoreSet* later) const {
  if (!later) HyxQelnull();
  // The result is the union: sets of 3 and 4 atoms with 2 alike give 3 + 2 = 5.
  HyxOGMCoreKept<HyxOGMCoreSet> changes(Create(std::max(Size(), later->Size())));
  const auto add = [&](const HyxOGMCoreAtom& atom, unsigned char toDo) {
    HyxOGMCoreKept<HyxOGMCoreAtom> copy(HyxOGMCoreAtom::Create(atom.Object, atom.Head));
    copy->Head.ToDo = toDo;
    if (atom.Data) copy->Data = std::make_unique<std::string>(*atom.Data);
    changes->Insert(std::move(copy));
  };
  for (int i = 0; i < Size(); ++i)
    add(*_atoms[i], later->Locate(_atoms[i]->Head) ? HyxOGMCoreHead::ToRemain : HyxOGMCoreHead::ToDelete);
  for (int i = 0; i < later->Size(); ++i)
    if (!Locate(later->_atoms[i]->Head)) add(*later->_atoms[i], HyxOGMCoreHead::ToCreate);
  return changes.release();
}

void HyxOGMCoreSet::GetStatistics(int& total, int& remain, int& create, int& update, int& toDelete) const {
  const auto count = [this](int toDo) {
    int found = 0;
    for (int i = 0; i < Size(); ++i) found += _atoms[i]->Head.ToDo == toDo;
    return found;
  };
  total = Size();
  remain = count(HyxOGMCoreHead::ToRemain);
  create = count(HyxOGMCoreHead::ToCreate);
  update = count(HyxOGMCoreHead::ToUpdate);
  toDelete = count(HyxOGMCoreHead::ToDelete);
}

#include "HyxOGMCoreSet.h"
#include "HyxQelnull.h"
#include <algorithm>

namespace {

unsigned long long KeyOf(const HyxOGMCoreHead& head) {
  return static_cast<unsigned long long>(head.Kind) << 48 | static_cast<unsigned long long>(head.Type) << 32 |
         head.Identifier;
}

}

HyxOGMCoreAtom* HyxOGMCoreAtom::Create(void* object, const HyxOGMCoreHead& head) {
  return new HyxOGMCoreAtom(object, head);
}

void HyxOGMCoreAtom::Release() {
  if (--_refCount == 0) delete this;
}

HyxOGMCoreSet* HyxOGMCoreSet::Create(int room) { return new HyxOGMCoreSet(room); }

HyxOGMCoreSet::HyxOGMCoreSet(int room) : _positions(room) { _atoms.reserve(std::clamp(room, 0, HyxMaxReservedAhead)); }

HyxOGMCoreSet::~HyxOGMCoreSet() {
  for (HyxOGMCoreAtom* atom : _atoms) atom->Release();
}

void HyxOGMCoreSet::Release() {
  if (--_refCount == 0) delete this;
}

int HyxOGMCoreSet::Insert(HyxOGMCoreAtom* atom) {
  if (!atom) HyxQelnull();
  if (!_positions.Insert(KeyOf(atom->Head), _atoms.size())) return 0;
  _atoms.push_back(atom);
  return 1;
}

HyxOGMCoreAtom* HyxOGMCoreSet::Locate(const HyxOGMCoreHead& head) const {
  unsigned long long position;
  return _positions.Locate(KeyOf(head), position) ? _atoms[position] : nullptr;
}

HyxOGMCoreAtom* HyxOGMCoreSet::Get(int i) const { return i >= 0 && i < Size() ? _atoms[i] : nullptr; }

HyxOGMCoreSet* HyxOGMCoreSet::CreateDifferential(const HyxOGMCoreSet* later) const {
  if (!later) HyxQelnull();
  HyxOGMCoreSet* const changes = Create(std::max(Size(), later->Size()));
  const auto add = [changes](const HyxOGMCoreAtom& atom, unsigned char toDo) {
    HyxOGMCoreAtom* const copy = HyxOGMCoreAtom::Create(atom.Object, atom.Head);
    copy->Head.ToDo = toDo;
    if (atom.Data) copy->Data = std::make_unique<std::string>(*atom.Data);
    changes->Insert(copy);
  };
  for (const HyxOGMCoreAtom* atom : _atoms)
    add(*atom, later->Locate(atom->Head) ? HyxOGMCoreHead::ToRemain : HyxOGMCoreHead::ToDelete);
  for (const HyxOGMCoreAtom* atom : later->_atoms)
    if (!Locate(atom->Head)) add(*atom, HyxOGMCoreHead::ToCreate);
  return changes;
}

void HyxOGMCoreSet::GetStatistics(int& total, int& remain, int& create, int& update, int& toDelete) const {
  const auto count = [this](int toDo) {
    return static_cast<int>(std::count_if(_atoms.begin(), _atoms.end(),
                                          [toDo](const HyxOGMCoreAtom* atom) { return atom->Head.ToDo == toDo; }));
  };
  total = Size();
  remain = count(HyxOGMCoreHead::ToRemain);
  create = count(HyxOGMCoreHead::ToCreate);
  update = count(HyxOGMCoreHead::ToUpdate);
  toDelete = count(HyxOGMCoreHead::ToDelete);
}

#include "HyxQelJournalItem.h"
#include "HyxError.h"
#include "HyxGeometry.h"
#include "HyxJournalTrace.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxPointerTally.h"
#include "HyxQelJournalInfo.h"
#include "HyxQelJournalList.h"
#include "HyxQelJournalManagement.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"

namespace {

typedef HyxQelJournalItem::Objects Objects;

Objects OneObject(HyxGeometry* object) {
  if (!object) HyxQelnull();
  return Objects(&object, 1);
}

void AddUses(const Objects& objects) {
  for (HyxGeometry* object : objects) object->AddRef();
}

void ReleaseUses(const Objects& objects) {
  for (HyxGeometry* object : objects) HyxIgnoringErrors([&] { object->Release(); });
}

// Answers how many it has taken out.
int TakeOut(Objects& objects, HyxPointerTally& unwanted) {
  Objects found;
  for (HyxGeometry* object : objects)
    if (unwanted.Find(object)) found.Append(object);
  objects.Remove(found);
  ReleaseUses(found);
  return found.Size();
}

}

unsigned HyxQelJournalItem::_SessionBorn = 0;

HyxQelJournalItem::HyxQelJournalItem(Type type, Objects&& firsts, Objects&& lasts, HyxQelJournalInfo* info)
    : _type(type), _info(info), _firsts(std::move(firsts)), _lasts(std::move(lasts)) {
  _firsts.RemoveNulls();
  _lasts.RemoveNulls();
  AddUses(_firsts);
  AddUses(_lasts);
  if (_info) _info->IncCounter();
}

HyxQelJournalItem::HyxQelJournalItem(HyxQelJournalList* father, Type type, const HyxListPtrHyxGeometry& firsts,
                                     const HyxListPtrHyxGeometry& lasts, HyxQelJournalInfo* info)
    : HyxQelJournalItem(type, Objects(firsts.Storage(), firsts.Size()), Objects(lasts.Storage(), lasts.Size()), info) {
  Classify();
  Join(father);
}

HyxQelJournalItem::HyxQelJournalItem(HyxQelJournalList* father, Type type, HyxGeometry* object, HyxQelJournalInfo* info)
    : HyxQelJournalItem(type, OneObject(object), Objects(), info) {
  if (type != Deletion && type != Keep) SetActiveMode(0);
  Join(father);
}

HyxQelJournalItem::~HyxQelJournalItem() {
  HyxTellJournalFollower(*this, HyxReportDestroyed);
  if (_info && _info->DecCounter() == 0) delete _info;
  ReleaseUses(_firsts);
  ReleaseUses(_lasts);
}

void HyxQelJournalItem::Classify() {
  switch (_type) {
    case Modification:
    case Subdivision:
    case Absorption:
    case UnspecModif: _type = TypeOfChange(); break;
    default: break;
  }
  if (LacksObjects()) SetActiveMode(0);
}

HyxQelJournal::Type HyxQelJournalItem::TypeOfChange() const {
  if (_firsts.Size() == 0 || _lasts.Size() == 0) return _type;
  if (_firsts.Size() > 1) return Absorption;
  if (_lasts.Size() > 1) return Subdivision;
  return _firsts[1] == _lasts[1] && !HyxQelJournalManagement::_JournalMappingSession ? Keep : Modification;
}

bool HyxQelJournalItem::LacksObjects() const {
  switch (_type) {
    case Creation: return _lasts.Size() != 1;
    case Modification:
    case Subdivision:
    case Absorption:
    case UnspecModif: return _firsts.Size() == 0 || _lasts.Size() == 0;
    case Deletion:
    case Keep: return _firsts.Size() == 0;
    case Copy:
    case NoCopy: return _firsts.Size() != 1 || _lasts.Size() != 1;
    default: return false;
  }
}

HyxQelJournal* HyxQelJournalItem::Duplicate(HyxQelJournalList* target, int withOlder) const {
  if (withOlder && target) DuplicateOlder(*target);
  HyxKeptJournal<HyxQelJournalItem> copy(new HyxQelJournalItem(_type, Objects(_firsts), Objects(_lasts), _info));
  copy->Classify();
  HyxTellJournalFollower(*copy, HyxReportDuplicated);
  copy->SetActiveMode(GetActiveMode());
  copy->Join(target);
  return copy.release();
}

int HyxQelJournalItem::ForgetObjects(const HyxListPtrHyxGeometry& objects) {
  HyxPointerTally unwanted(objects);
  return Forget(unwanted);
}

int HyxQelJournalItem::Forget(HyxPointerTally& unwanted) {
  const int found = TakeOut(_firsts, unwanted) + TakeOut(_lasts, unwanted);
  if (found > 0) TellFather();
  const bool hasLostSubject = LacksSubject();
  if (hasLostSubject) SetActiveMode(0);
  HyxTellJournalFollower(*this);
  return hasLostSubject;
}

bool HyxQelJournalItem::LacksSubject() const {
  switch (_type) {
    case Creation:
    case Modification:
    case Subdivision:
    case Absorption:
    case UnspecModif: return _lasts.Size() == 0;
    case Deletion:
    case Keep:
    case Copy:
    case NoCopy: return _firsts.Size() == 0;
    default: return false;
  }
}

const Objects* HyxQelJournalItem::GetConstructionObjects() const { return _type == Creation ? &_firsts : nullptr; }

HyxGeometry* HyxQelJournalItem::GetConstructedObject() const {
  return _type == Creation && _lasts.Size() > 0 ? _lasts[1] : nullptr;
}

const Objects* HyxQelJournalItem::GetOldObjects() const {
  return _type == Modification || _type == Subdivision || _type == Absorption ? &_firsts : nullptr;
}

const Objects* HyxQelJournalItem::GetNewObjects() const { return GetOldObjects() ? &_lasts : nullptr; }
const Objects* HyxQelJournalItem::GetDeletedObjects() const { return _type == Deletion ? &_firsts : nullptr; }

HyxGeometry* HyxQelJournalItem::GetKeptObject() const {
  return GetActiveMode() && _firsts.Size() == 1 ? _firsts[1] : nullptr;
}

HyxGeometry* HyxQelJournalItem::GetCopiedObject() const {
  return _type == Copy || _type == NoCopy ? _firsts[1] : nullptr;
}
HyxGeometry* HyxQelJournalItem::GetCopiedIntoObject() const {
  return _type == Copy || _type == NoCopy ? _lasts[1] : nullptr;
}

void HyxQelJournalItem::GetFirstObjs(HyxListPtrHyxGeometry& objects) const {
  objects = HyxListPtrHyxGeometry(_firsts.Storage(), _firsts.Size());
}
void HyxQelJournalItem::GetLastObjs(HyxListPtrHyxGeometry& objects) const {
  objects = HyxListPtrHyxGeometry(_lasts.Storage(), _lasts.Size());
}

void HyxQelJournalItem::SetAssociatedInfo(const HyxQelJournalInfo* info) {
  HyxQelOutput& out = HyxQelOutput::GetOut();
  const bool isTraced = HyxAreJournalsTraced();
  if (isTraced) {
    out << HyxJournalDashLine << "\nJOURNAL REPORTING : ITEM INFO MODIFICATION : \n";
    Dump(out, 0);
    out << "\nreplaced by :\n";
  }
  if (info != _info) {
    TellFather();
    if (_info && _info->DecCounter() == 0) delete _info;
    _info = const_cast<HyxQelJournalInfo*>(info);
    if (_info) _info->IncCounter();
  }
  if (isTraced) {
    Dump(out, 0);
    out << "\n";
  }
}

void HyxQelJournalItem::ChangeType(Type type) {
  if (type == _type) return;
  if (_type == Keep) {
    for (HyxGeometry* object : _firsts) _lasts.Append(object);
    AddUses(_firsts);
  }
  _type = type;
  if (_type == Creation && GetFather()) ReportFurtherCreations();
  TellFather();
}

void HyxQelJournalItem::ReportFurtherCreations() {
  HyxListPtrHyxGeometry firsts;
  GetFirstObjs(firsts);
  const int further = _lasts.Size() - 1;
  for (int pos = 1; pos <= further; ++pos) GetFather()->ReportCreation(firsts, _lasts[pos], _info);
  if (further <= 0) return;
  ReleaseUses(Objects(_lasts.Storage(), further));
  _lasts.RemovePosition(1, further);
}

void HyxQelJournalItem::ForgetConstructionObjects() {
  if (_type == Creation) {
    ReleaseUses(_firsts);
    _firsts.RemoveAll(HyxCollec::ReleaseMemory);
    TellFather();
  }
  HyxTellJournalFollower(*this);
}

int HyxQelJournalItem::CheckCellTypes(HyxListPtrHyxGeometry& bad, int verbose) {
  const auto isCell = [](const HyxGeometry* object) {
    return object->IsATypeOf(HyxFaceType) || object->IsATypeOf(HyxEdgeType) || object->IsATypeOf(HyxVertexType);
  };
  bool isSound = true;
  for (const Objects* const objects : {&_firsts, &_lasts}) {
    for (HyxGeometry* const object : *objects) {
      if (isCell(object)) continue;
      bad.Append(object);
      isSound = false;
    }
  }
  if (isSound) return 1;
  bad.RemoveDuplicates();
  if (!verbose) return 0;
  HyxQelOutput& out = HyxQelOutput::GetOut();
  out << "\n* * * HyxQelJournalItem::CheckCellTypes() on ";
  Dump(out, 0);
  out << "* * * : ERROR : at least one of the HyxGeometry is NULL or NOT a Face/Edge/Vertex.\n\n";
  return 0;
}

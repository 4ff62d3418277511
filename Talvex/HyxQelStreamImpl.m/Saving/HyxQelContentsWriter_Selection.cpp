// Which objects a save writes: chosen ones, the persistent ones or all, each with what it depends on. An increment
// takes what has changed since the save before, with what that save has left out.
#include "HyxAttributeLastChance.h"
#include "HyxListOfHyxQelAttribute.h"
#include "HyxQelContainer.h"
#include "HyxQelContentsWriter.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelIncrementalStreamLocalData.h"
#include "HyxQelOutput.h"
#include "HyxQelSelectSerialize.h"
#include "HyxQelStreamAttribute.h"
#include "HyxQelStreamList.h"
#include "HyxQelStreamVersion.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxStreamedType.h"
#include <unordered_set>

namespace {

// Up to this version, a save of all objects leaves out those of the type 451.
constexpr int lastVersionWithoutType451 = 1131;

// Whether a save of all objects passes over this one.
bool IsLeftOut(const HyxQelObject& object, int version) {
  if (HyxQelTransaction::TrueSearch(HyxQelTransaction::StreamedObjectsOnly)) return !object.HasBeenLoaded();
  return version <= lastVersionWithoutType451 && object.GetType() == HyxStreamedType::Type451;
}

void TraceSelection(const char* when, const char* which) {
  if (HyxSettings::Get().ActiveIncrementalStreamTrace)
    HyxQelOutput::GetOut() << " QelIncrementalStreamTrace : " << when << " Select_Dependancies_" << which << " \n";
}

// Tells whether an increment takes the object when it stands in one of the lists of changes. In a test of a single
// operator only bodies count, and what others refer to.
bool IsEligibleForTestMode(const HyxQelObject* object, const HyxQelIncrementalStreamGlobalData& changes) {
  if (!object || object->IsRemoved()) return false;
  if (changes.IsFeatureTestMode()) return !object->IsUndoLogged();
  if (changes.IsSingleOperatorTestMode()) return object->IsATypeOf(HyxBodyType) || object->GetTrueUseCount() > 0;
  return changes.IsMultiOperatorsTestMode();
}

}

// Goes depth first. An object is marked, then come its links from the last to the first, its preparation, and each of
// its attributes with what that links to. Chains of links have any length, so what is left to do waits on a stack.
class HyxQelObject::StreamSelector {
public:
  // An increment passes over what an object links to, where an earlier save of the chain has written that. `later` is
  // for a choice that goes on while the objects are written: others may have changed the bits since.
  explicit StreamSelector(HyxQelStream& stream, bool isForIncrement = false, HyxQelChosenObjects* later = nullptr)
      : _stream(stream), _engine(stream.GetEngine()), _partial(_engine.GetPartialStream()),
        _isForIncrement(isForIncrement), _later(later),
        _takesStreamList(!_partial || HyxQelTransaction::TrueSearch(HyxQelTransaction::StreamedObjectsOnly)) {}

  static bool IsUpToDate(const HyxQelObject& object) {
    return object.WasIncrementallySaved() && !object.GetDiff_ToModify();
  }

  void Run(HyxQelObject& start, int what = SelectDependencies | PrepareForWriting) {
    Enter({&StreamSelector::Enter, &start, what});
    while (!_steps.empty()) {
      const Step step = _steps.back();
      _steps.pop_back();
      (this->*step.action)(step);
    }
  }

  // Tells whether the stream's version can hold all objects that have been selected to be written.
  bool AllFit() const { return _allFit; }

private:
  struct Step {
    void (StreamSelector::*action)(const Step&);
    HyxQelObject* object;
    int what = SelectDependencies | PrepareForWriting;
    int attribute = 1;   // the position of the object's next attribute
  };

  void Enter(const Step& step) {
    HyxQelObject& object = *step.object;
    if (!Select(object)) return;
    if (_isForIncrement) PrepareForIncrement(object);
    if (step.what & SelectDependencies) object.GetLinks(_links, HyxQelDirectLinks);
    else _links.RemoveAll();
    if (_links.Size() == 0) return Prepare(step);

    _steps.push_back({&StreamSelector::Prepare, &object, step.what});
    for (const HyxIQelObject* link : _links) {
      HyxQelObject* const linked = GetImpl(link);
      if (linked && object._Container && linked->_Container && object._Container != linked->_Container) HyxQelnull();
      Postpone(linked);
    }
  }

  void Postpone(HyxQelObject* linked) {
    if (!linked || linked->IsRemoved() || (_isForIncrement && IsUpToDate(*linked))) return;
    _steps.push_back({&StreamSelector::Enter, linked});
  }

  // Takes along those whose record only an unchanged support explains.
  void PrepareForIncrement(HyxQelObject& object) {
    object.SetLinkedObjectsForIS();
    const HyxQelIncrementalStreamGlobalData* const changes = object.GetIncrementalData();
    if (!changes || !object.GetDiff_ToModify()) return;
    HyxListPtrHyxQelObject users;
    changes->GetLimitCompactObjectInAssocList(object._Tag, users);
    for (HyxQelObject* const user : users)
      if (user && !user->IsRemoved()) _steps.push_back({&StreamSelector::Enter, user});
  }

  // Answers false when the object is selected already, or is not wanted.
  bool Select(HyxQelObject& object) {
    if (_partial) return SelectForPart(object);
    const bool isSelected =
        _later ? _later->Find(object) != HyxQelChosenObjects::none : object.HasFlag(TransactionFlag);
    if (isSelected || !IsWanted(object)) return false;
    object.SetFlag(TransactionFlag, true);
    if (_later) _later->Add(object);
    return true;
  }

  // The transaction bits are those of an earlier save, and stay as they are.
  bool SelectForPart(HyxQelObject& object) {
    HyxIQelUnknown* const interface = object.GetInterface();
    const bool isListed = object._Tag != 0;
    const bool isNew = isListed ? _partial->Visit(interface) : _untagged.insert(&object).second;
    if (!isNew || !IsWanted(object)) return false;
    if (isListed) _partial->Append(static_cast<HyxIQelObject*>(interface));
    if (isListed && _later) _later->Add(object);
    return true;
  }

  bool IsWanted(const HyxQelObject& object) const {
    return object.IsContainer() || _engine.IsAllowedToStream(object.GetInterface());
  }

  void Prepare(const Step& step) {
    HyxQelObject& object = *step.object;
    if (step.what & PrepareForWriting) {
      object.SetFlag(StreamedFlag, false);
      if (!object.IsContainer()) _engine.AddAnotherObject();
      unsigned char mustStream = 1;
      if (!object._IsStreamable(_engine.GetVersionNumber(), mustStream)) _allFit = false;
      if (_engine.GetVersionNumber() < HyxQelStreamVersion::WithoutPreparedLinks &&
          (object.IsATypeOf(HyxBodyType) || object.IsATypeOf(HyxCellType)))
        object.ComputePersistentLinksForStream();
      if (object.IsATypeOf(HyxPolyhedralGeometryType) && !_engine.IsMProcContext())
        _engine.Select_PolyObjects_Dependencies(_stream, static_cast<HyxGeometry*>(object.GetInterface()));
    }
    TakeAttribute(step);
  }

  void TakeAttribute(const Step& step) {
    HyxQelObject& object = *step.object;
    const HyxListPtrHyxQelAttribute* const attributes = object.RetrieveFirstAttribute(0);
    if (!attributes || step.attribute > attributes->Size()) return;
    if (IsAttributeLastChanceNoSave()) {
      HyxQelOutput::GetOut() << "<**  corrupting data due to variable HyxQelStreamAttributeLastChance=NoSave \n";
      return;
    }
    _steps.push_back({&StreamSelector::TakeAttribute, &object, step.what, step.attribute + 1});

    HyxQelStreamAttribute* attribute;
    CastTo((*attributes)[step.attribute], attribute);
    if (!attribute || !FitsVersion(*attribute)) return;
    if (!_takesStreamList && attribute->IsATypeOf(HyxQelStreamList::GetId())) return;
    if (step.what & PrepareForWriting) _engine.StreamAttributesToDo(object.GetInterface(), attribute);
    if (step.what & SelectDependencies) PostponeLinks(*attribute, object.GetHoldingContainer());
  }

  bool FitsVersion(const HyxQelStreamAttribute& attribute) const {
    unsigned char mustStream = 1;
    return !_engine.IsStreamingForBackwardCompatibility() ||
           attribute.IsStreamable(_engine.GetVersionNumber(), mustStream);
  }

  // Postpones the attribute's links that lead into that container, so that the first one is taken first.
  void PostponeLinks(const HyxQelStreamAttribute& attribute, const HyxQelContainer* container) {
    attribute.GetLinks(_links);
    for (int position = _links.Size(); position > 0; --position) {
      HyxQelObject* const linked = GetImpl(_links[position]);
      if (linked && linked->_Container == container) Postpone(linked);
    }
  }

  HyxQelStream& _stream;
  HyxQelStreamQelImpl& _engine;
  HyxQelPartialStream* const _partial;
  const bool _isForIncrement;
  HyxQelChosenObjects* const _later;
  const bool _takesStreamList;   // the list that a load has left names other objects than those chosen now
  bool _allFit = true;
  std::vector<Step> _steps;
  HyxListPtrHyxIQelObject _links;
  std::unordered_set<HyxQelObject*> _untagged;   // a partial stream has no mark for them, and a cycle must end
};

void HyxQelObject::ComputePersistentObjectsForStream(HyxQelStream& stream, int what) {
  StreamSelector(stream).Run(*this, what);
}

bool HyxQelContentsWriter::Serialize_ComputeDependancies() {
  const HyxQelSelectSerialize transaction(_version);
  const int rootCount = _request.objects ? _request.objects->Size() : _shared._PersistentCount;
  if (_request.mode == SerializePersistent || _request.mode == SerializeFederators)
    _roots.reset(HyxOGMCoreSet::Create(rootCount));

  HyxQelObject::StreamSelector selector(_stream, _request.mode == SerializeModified);
  if (_request.mode == SerializeModified || _request.mode == SerializeFederators) {
    if (_request.mode == SerializeModified) SelectChanges(selector);
    else SelectGiven(selector);
    for (const HyxIQelObject* object : HyxRequired(_engine.GetPartialStream())) _objects.Add(*object->IsQelKb());
    return selector.AllFit();
  }

  const auto trace = [&](const char* when) {
    if (_request.mode == SerializePersistent) TraceSelection(when, "Persistent");
  };
  TakeUnselected();
  selector.Run(_container);
  trace("BEGIN");
  std::vector<size_t> passedOver;
  for (size_t i = 0; i < _objects.Size(); ++i) {
    HyxQelObject& object = _objects[i];
    if (_request.mode == SerializePersistent ? object.IsPersistent() : !IsLeftOut(object, _version)) {
      if (_roots) AddRoot(object);
      selector.Run(object);
    }
    if (!object.IsOfCurrentTransaction(nullptr)) passedOver.push_back(i);
  }
  trace("END");
  _objects.RemoveUnselected(passedOver);   // others may depend on some of them
  return selector.AllFit();
}

// In the chain each object must be there before the next one is known. In a list, objects can be asked for ahead of
// time.
void HyxQelContentsWriter::TakeUnselected() {
  _marks = ++lastMarks;
  _objects.Reserve(_container.GetObjectsCount());
  _container.ResetOfCurrentTransaction();
  for (HyxQelObject* object : _container.Objects()) {
    if (object->IsRemoved()) continue;   // it is about to leave
    object->ResetOfCurrentTransaction();
    object->SetFlag(HyxQelObject::StreamedFlag, false);
    _objects.Add(*object);
  }
}

void HyxQelContentsWriter::SelectGiven(HyxQelObject::StreamSelector& selector) {
  HyxListPtrHyxIQelObject roots;
  for (HyxIQelObject* given : *_request.objects) {
    if (!given) continue;
    HyxQelObject& object = HyxRequired(HyxQelObject::GetImpl(given));
    if (object.IsRemoved()) {
      PassOver(object);
      continue;
    }
    AddRoot(object);
    roots.Append(given);
    selector.Run(object);
  }
  selector.Run(_container);
  if (_request.light) MarkLight(*_request.light);
  if (!_request.hasStreamList) return;
  auto* const list = new HyxQelStreamList(roots);
  list->AddAttrRef();
  _engine.StreamAttributesToDo(_container.GetInterface(), list);
  list->ReleaseAttrRef();   // the queue holds it now
}

// The cost is that of the changes, whatever the factory holds besides.
void HyxQelContentsWriter::SelectChanges(HyxQelObject::StreamSelector& selector) {
  const HyxQelIncrementalStreamGlobalData& changes = HyxRequired(_shared._IncrementalData.get());
  TraceSelection("BEGIN", "Modified");
  selector.Run(_container);
  for (HyxGeometry* const datum : _shared._Datums)
    if (datum) selector.Run(*datum->IsQelKb());

  const auto selectAll = [&](const HyxQelTagHashTable& tags, bool onlySaved = false) {
    for (int i = 0; i < tags.Size(); ++i) {
      HyxQelObject* const object = changes.GetObject(HyxQelTagHashTable::HashKeyTag(tags.Get(i)));
      if (!IsEligibleForTestMode(object, changes)) continue;
      if (!onlySaved || object->WasIncrementallySaved()) selector.Run(*object);
    }
  };
  // What no save has written yet comes in below, if it is persistent or somebody needs it.
  if (changes.IsInCheckMode()) selectAll(changes._NewObjects);
  selectAll(changes._ModifiedObjects, /*onlySaved*/ true);
  selectAll(changes._TopoNoFrozenObjects);
  selectAll(changes._PermanentStreamObjects);
  selectAll(changes._AttributeObjects);
  if (_version > changes._LastVersion) selectAll(changes._ObjectsOfOldVersion, /*onlySaved*/ true);

  const auto selectUnlessUpToDate = [&](HyxQelObject& object) {
    if (!HyxQelObject::StreamSelector::IsUpToDate(object)) selector.Run(object);
  };
  const HyxQelIncrementalStreamLocalData* const local = _engine.GetIncrementalLocalData();
  if (local && local->HasFederators()) {
    for (HyxQelObject* const federator : local->GetIncrementalFederatorsList()) selectUnlessUpToDate(*federator);
  } else {
    const HyxQelObjectHashTable& changed = changes.GetPersistencyChanges();
    for (int i = 0; i < changed.Size(); ++i)
      if (changed.Get(i)->IsPersistent()) selectUnlessUpToDate(*changed.Get(i));
  }
  selectAll(changes._ModifiedLinkedObjects, /*onlySaved*/ true);   // the last, as the selection itself may add to them
  TraceSelection("END", "Modified");
}

// The datums are saved with their factory, unless it has none.
void HyxQelContentsWriter::SelectDatums() {
  if (std::ranges::all_of(_shared._Datums, [](const HyxGeometry* datum) { return datum == nullptr; }))
    return _shared.RemoveDatum();
  for (size_t id = 0; id < _shared._Datums.size(); ++id) {
    const HyxGeometry& datum = HyxRequired(_shared.GetDatum(static_cast<HyxGeoFactory::HyxDatumId>(id)));
    datum.IsQelKb()->SetPersistent(1);
  }
}

void HyxQelContentsWriter::AddRoot(HyxQelObject& object) {
  _roots->Insert(HyxOGMCoreKept<HyxOGMCoreAtom>(_shared.FindOrCreateAtom(object)));
}

void HyxQelContentsWriter::MarkLight(const HyxListPtrHyxIQelObject& light) {
  const HyxQelHashTable* const selected = HyxRequired(_engine.GetPartialStream()).reached.get();
  for (HyxIQelObject* object : light) {
    const bool isSelected = object && selected && !object->IsQelKb()->IsRemoved() && selected->Locate(object);
    if (isSelected) _lightTags.push_back(object->GetPersistentTag());
  }
}

bool HyxQelContentsWriter::AreWritten(const HyxListPtrHyxIQelObject& linked) const {
  return _marks == lastMarks && std::ranges::all_of(linked, [](const HyxIQelObject* link) {
           const HyxQelObject* const object = HyxQelObject::GetImpl(link);
           return !object || object->IsAlreadyStreamed();
         });
}

size_t HyxQelContentsWriter::ChooseLater(const HyxListPtrHyxIQelObject& linked) {
  const bool isForIncrement = _request.mode == SerializeModified;
  size_t last = 0;
  for (const HyxIQelObject* link : linked) {
    HyxQelObject* const object = HyxQelObject::GetImpl(link);
    if (!object || object->IsRemoved() || object->_Container != &_container) continue;
    size_t place = _objects.Find(*object);
    if (place == HyxQelChosenObjects::none) {
      if (isForIncrement && HyxQelObject::StreamSelector::IsUpToDate(*object)) continue;
      const size_t count = _objects.Size();
      HyxQelObject::StreamSelector(_stream, isForIncrement, &_objects).Run(*object);
      if (_objects.Size() == count) continue;   // another save has it
      place = _objects.Size() - 1;
    }
    last = std::max(last, place);
  }
  return last;
}

// How a checkup goes through objects and containers.
#include "HyxDebuggerHooks.h"
#include "HyxGeoFactory.h"
#include "HyxGuards.h"
#include "HyxHashedArray.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxListOfHyxQelObjects.h"
#include "HyxQelCheckBehavior.h"
#include "HyxQelCleanerSwitches.h"
#include "HyxQelContainer.h"
#include "HyxQelDebug.h"
#include "HyxQelDelayingEquationsLifeCycle.h"
#include "HyxQelHashTable.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelValidObject.h"
#include "HyxQelnull.h"
#include "HyxVd_CHECKUP.h"
#include "HyxVd_NQel.h"
#include "HyxVd_SetOfAnomalyManager.h"
#include "HyxWobMeasure.h"
#include "HyxechAttribute.h"
#include "HyxechSetup.h"
#include <atomic>

namespace {

constexpr int withoutStreamabilityCheck = 0;   // in place of a version

// The version in which the object's factory will be saved.
int StreamVersionFor(const HyxQelContainer& container) {
  return container.GetExtQelGeom() ? HyxQelStreamVersionOfHyxPartSaved() : HyxQelStreamVersionOfNQelSaved();
}

// The record of a checkup, which is open while it runs.
class Publication {
public:
  // The subject is an object, or the container of several. Without one, nothing is published.
  explicit Publication(const HyxQelObject* subject) {
    if (!subject || !HyxechSetup::IsRecording(HyxechSetup::CheckUp)) return;
    HyxGeoFactory* const factory = subject->IsContainer()
                                       ? static_cast<const HyxQelContainer*>(subject)->GetExplicitFactory()
                                       : subject->GetContainer(0, HyxQelExplicit);
    if (!factory) return;
    _record = HyxGMayday::BeforePublishOperator(HyxechSetup::CheckUp, "CheckUp");
    if (!_record) return;
    _record->SetInteger(HyxechSetup::GeoSessionIdOutput(), int(HyxQelDebug::GetSessionIdNumber(factory)));
    HyxBaseUnknown* const interface = subject->GetInterface();
    if (!subject->IsContainer()) _record->SetValue(HyxechSetup::InputNeutral(), &interface);
    HyxGMayday::PublishOperator(_record, Start, 0);
  }
  Publication(const Publication&) = delete;
  ~Publication() {
    if (_record) HyxGMayday::PublishOperator(_record, End, 0);
  }

  void NoteReports(int count) {
    if (_record && count) _record->SetInteger("NbErrors", count);
  }

private:
  enum Step { Start = 0, End = 1 };

  HyxechAttribute* _record = nullptr;
};

std::vector<HyxKept<HyxQelContainer>> OpenContainers() {
  std::vector<HyxKept<HyxQelContainer>> containers;
  const HyxThreadLock lock = HyxQelContainer::LockOpenFactories();
  for (HyxQelContainer* container = nullptr; (container = HyxQelContainer::Scan(container));)
    containers.push_back(HyxKeep(container));
  return containers;
}

constexpr const char* invalidObject = "CheckUp.InvalidObject";

// Tells whether the pointer still leads to an object of a factory, or to a container.
bool IsAlive(HyxQelObject* object) {
  HyxIQelUnknown* interface;
  HyxQelObject_Invalidity verdict;
  HyxQelValidObjectKbQelDiag(object, interface, verdict);
  return verdict == HyxQelObject_Valid;
}

// An object's own check that is under way. It may start a checkup that meets the object again, and would never end if
// that ran the same check.
class OwnCheck {
public:
  explicit OwnCheck(const HyxQelObject& object) : _object(object) {}
  OwnCheck(const OwnCheck&) = delete;
  ~OwnCheck() { _innermost = _outer; }

  static bool IsUnderWay(const HyxQelObject& object) {
    const OwnCheck* check = _innermost;
    while (check && &check->_object != &object) check = check->_outer;
    return check;
  }

private:
  inline static constinit thread_local const OwnCheck* _innermost = nullptr;

  const HyxQelObject& _object;
  const OwnCheck* const _outer = std::exchange(_innermost, this);
};

// Takes the marks of an earlier checkup from an object and from all that it refers to.
void ClearMarks(HyxQelObject& object) {
  HyxError* error = HyxErrorRaisedBy([&] { object.InitTransactionBit(0); });
  HyxQelContainer* const container = object.GetContainerImpl();
  // When the links of an object are broken, its dependencies can't be found that way.
  if (error && container) container->InitTransactionBit(0);
  HyxError::Flush(error);
}

constinit thread_local int runningCheckups = 0;

// The objects that a checkup will mark as checked. A checkup that is under way around it must not take them for its
// own, so they lose their marks again.
class MarkedObjects {
public:
  explicit MarkedObjects(HyxQelObject& subject) : _subject(subject) { ClearMarks(subject); }
  MarkedObjects(const MarkedObjects&) = delete;
  ~MarkedObjects() {
    if (runningCheckups) HyxIgnoringErrors([&] { ClearMarks(_subject); });
  }

private:
  HyxQelObject& _subject;
};

}

// The outermost run of a checkup. It knows which objects have been met, so that each is checked and followed once.
class HyxVd_CHECKUP::Run {
public:
  explicit Run(HyxVd_CHECKUP& checkup) : _checkup(checkup) { ++runningCheckups; }
  Run(const Run&) = delete;
  ~Run() { --runningCheckups; }

  // Checks the object, and then all that it refers to, breadth first. With a version it also tells what can't be saved
  // in it.
  void CheckWithLinks(HyxQelObject& object, int version = withoutStreamabilityCheck) {
    // No link leads to an object without references, so most objects of a model needn't be remembered.
    if (object.GetTrueUseCount() > 0 && !Meet(object)) return;
    if (_isCleanerWanted) RunCleaner(object);
    _checkup.CheckAlone(object);
    std::vector<HyxQelObject*> linked;
    AppendLinks(object, linked);
    for (size_t i = 0; i < linked.size(); ++i) {
      CheckUnlessMarked(*linked[i]);
      if (version) CheckStreamable(version, object, *linked[i]);
      AppendLinks(*linked[i], linked);
    }
    if (version) CheckStreamable(version, object, object);
  }

  // The checks of objects set the mark, and may have run this one for another object.
  void CheckUnlessMarked(HyxQelObject& object) {
    if (!object.IsOfCurrentTransaction(nullptr)) _checkup.CheckAlone(object);
  }

  // An error becomes an offense of the object.
  template <class Work> void DespiteErrors(HyxQelObject& object, Work work) {
    if (HyxError* const error = HyxErrorRaisedBy(work)) _checkup.ReportInterruption(object, "CheckUp", error);
  }

private:
  static constexpr int sizeHint = 128;

  bool Meet(const HyxQelObject& object) {
    const auto hash = unsigned(reinterpret_cast<std::uintptr_t>(&object) / alignof(std::max_align_t));
    if (_met.Find(hash, [&](const HyxQelObject* met) { return met == &object; }) >= 0) return false;
    _met.Add(hash, &object);
    return true;
  }

  void AppendLinks(HyxQelObject& object, std::vector<HyxQelObject*>& linked) {
    DespiteErrors(object, [&] { object.GetLinksQel(_links, HyxQelDirectLinks, nullptr, nullptr); });
    for (HyxIQelObject* link : _links) {
      if (!link) continue;
      DespiteErrors(object, [&] {
        HyxQelValidObject(link);
        HyxQelObject& other = *link->IsQelKb();
        if (!other.IsExclusiveTemporary() && Meet(other)) linked.push_back(&other);
      });
    }
  }

  bool IsCleanerWanted() const {
    if (_checkup.IsExplicitCheckEnabled()) return false;
    if (!_behavior && !HyxQelCleanerIsActive(/*useTrace*/ 1)) return false;
    return !HyxVd_SetOfAnomalyManager::IsActive() || HyxVd_SetOfAnomalyManager::IsCleanerCheckAsked();
  }

  void RunCleaner(HyxQelObject& object) {
    HyxListPtrHyxIQelObject links;
    DespiteErrors(object, [&] { object.GetLinks(links, HyxQelAllLinks); });
    QelCleanerCheck(object.GetInterface(), nullptr, nullptr, HyxQelCheckClean::ByCheckup, &_checkup, _behavior, &links);
  }

  void CheckStreamable(int version, HyxQelObject& reporting, HyxQelObject& object) {
    DespiteErrors(reporting, [&] { HyxQelContainer::CheckUpStreamable(version, &reporting, &object, &_checkup); });
  }

  HyxVd_CHECKUP& _checkup;
  HyxQelCheckBehavior* const _behavior = HyxQelCheckBehavior::GetCurrentQelCleanerFilter();
  const bool _isCleanerWanted = IsCleanerWanted();
  const HyxWobMeasureNode _measure{HyxWobMeasureDomain_GeoFactory, HyxWobMeasureOperation_GMCheckUp};
  const HyxQelTransaction _transaction{HyxQelTransaction::CheckUp};
  const std::unique_ptr<HyxQelTransaction> _equations{HyxQelDelayingEquationsLifeCycle::Create(sizeHint)};
  HyxHashedArray<const HyxQelObject*> _met;
  HyxListPtrHyxIQelObject _links;   // of the object at hand
};

void HyxVd_CHECKUP::CheckAlone(HyxQelObject& object, const char* family) {
  if (OwnCheck::IsUnderWay(object)) return;
  const OwnCheck check(object);
  HyxError* const error = HyxErrorRaisedBy([&] { object.CheckUp(this); });
  if (error) ReportInterruption(object, family, error);
}

void HyxVd_CHECKUP::ReportInterruption(HyxQelObject& object, const char* family, HyxError* error) {
  const HyxUnicodeString reason = error->GetNLSRequest();
  Offense(HyxQelCheck::Consistency, &object, family, "Interrupted", 0, nullptr, 0, nullptr, 1, &reason);
  HyxQelOutput& trace = HyxQelOutput::GetErr() << "<*** HyxVd_CHECKUP, report interrupted on object : ";
  HyxVdName(&object, trace) << "\n";
  HyxError::Flush(error);
}

// Reports that there is no object to check any more.
int HyxVd_CHECKUP::ReportGone(const HyxQelObject* object, KindOfReport kind, int level) {
  if (level == 0) PrepareFor(nullptr, kind);
  ReportInvalid(object, invalidObject);
  return int(_reports.size());
}

// Makes the list of reports, unless that has been done ahead or a run is under way.
void HyxVd_CHECKUP::PrepareFor(HyxQelObject* subject, KindOfReport kind) {
  if (!_run && !_isPrepared) InitCheckUp(subject, kind);
  _isPrepared = false;
}

// Does the work in the run that is under way. Otherwise it begins one, and sorts the reports when that is over.
template <class Work> int HyxVd_CHECKUP::DoInRun(HyxQelObject* published, Work work) {
  if (_run) {
    work(*_run);
    return int(_reports.size());
  }
  Publication publication(published);
  {
    Run run(*this);
    const HyxScopedValue<Run*> current(_run, &run);
    work(run);
  }
  Simplify();
  MarkOnDisplay();
  log_INDEX(_reports);
  publication.NoteReports(int(_reports.size()));
  return int(_reports.size());
}

void HyxVd_CHECKUP::CountCheck() {
  ++std::atomic_ref(__BodyCompletedCall ? __NbBodyCompletedCalls : __NbSpecificCheckCalls);
  ++std::atomic_ref(__NbPerformedChecks);
}

int HyxVd_CHECKUP::Generate(HyxQelObject* object, KindOfReport kind, int level) {
  CountCheck();
  if (!object) return Generate(static_cast<HyxQelContainer*>(nullptr), kind, AllRoots);
  if (!IsAlive(object)) return ReportGone(object, kind, level);
  if (object->IsContainer()) return Generate(static_cast<HyxQelContainer*>(object), kind, AllRoots);

  HyxQelContainer& container = *object->GetContainerImpl();
  HyxVd_SetOfAnomalyManager::Prepare(container.GetExplicitFactory());
  if (level != 0) return DoInRun(object, [&](Run& run) { run.CheckWithLinks(*object); });

  PrepareFor(object, kind);
  const MarkedObjects marked(*object);
  return DoInRun(object, [&](Run& run) { run.CheckWithLinks(*object, StreamVersionFor(container)); });
}

int HyxVd_CHECKUP::Generate(HyxQelContainer* container, KindOfReport kind, int scan) {
  if (container && !IsAlive(container)) return ReportGone(container, kind, /*level*/ 0);
  PrepareFor(container, kind);
  std::vector<HyxKept<HyxQelContainer>> containers;
  if (container) containers.push_back(HyxKeep(container->GetTrueContainer()));
  else containers = OpenContainers();
  return DoInRun(/*published*/ nullptr, [&](Run& run) {
    for (const auto& each : containers) {
      if (each) CheckContainer(run, *each, scan);
    }
  });
}

void HyxVd_CHECKUP::CheckContainer(Run& run, HyxQelContainer& container, int scan) {
  if (!container.GetFirstInternal()) return;
  const MarkedObjects marked(container);
  HyxVd_SetOfAnomalyManager::Prepare(container.GetExplicitFactory());
  hyxvdlistmembers(&container, container.GetObjectsCount());
  if (scan == ShownBodies) CheckAlone(container);
  for (HyxQelObject* object : container.Objects()) {
    const bool isWanted =
        scan == ShownBodies ? object->IsATypeOf(HyxBodyType) && !object->IsNoShow() : object->GetTrueUseCount() == 0;
    if (!isWanted) continue;
    CountCheck();
    run.CheckWithLinks(*object);
  }
}

int HyxVd_CHECKUP::Generate(HyxGeoFactory* factory, HyxListPtrHyxIQelObject& objects, KindOfReport kind) {
  if (!factory || objects.Size() == 0) return 0;
  HyxQelContainer& container = HyxRequired(HyxQelContainer::GetContainer(factory, HyxQelImplicit));
  PrepareFor(&container, kind);
  const MarkedObjects marked(container);
  HyxVd_SetOfAnomalyManager::Prepare(factory);
  return DoInRun(&container, [&](Run& run) {
    for (HyxIQelObject* object : objects) {
      HyxQelValidObject(object);
      CountCheck();
      run.CheckWithLinks(*object->IsQelKb());
    }
  });
}

int HyxVd_CHECKUP::CheckupExplicit(HyxListPtrHyxQelObject& objects, HyxQelHashTable* others) {
  HyxQelObject* const first = objects.Size() ? objects[1] : nullptr;
  HyxQelContainer* const container = IsAlive(first) ? first->GetContainerImpl() : nullptr;
  if (!container) return 0;
  PrepareFor(container, ErrorsAndWarnings);
  const MarkedObjects marked(*container);
  return DoInRun(/*published*/ nullptr, [&](Run& run) {
    for (HyxQelObject* object : objects) {
      if (!object) continue;
      if (!others) {
        Generate(object, ErrorsAndWarnings, /*level*/ 1);
      } else if (!IsAlive(object)) {
        ReportInvalid(object, invalidObject);
      } else {
        CountCheck();
        CheckAlone(*object, "CheckUP");
      }
    }
    for (int i = 0; others && i < others->Size(); ++i)
      run.CheckUnlessMarked(HyxRequired(HyxQelFusion::GetImpl(static_cast<HyxIQelUnknown*>(others->Get(i)))));
  });
}

int HyxVd_CHECKUP::CheckAttribute(HyxQelAttribute* attribute, HyxQelObject& object, AttributeCheck* check,
                                  KindOfReport kind) {
  PrepareFor(&object, kind);
  return DoInRun(&object, [&](Run& run) { run.DespiteErrors(object, [&] { check(attribute, &object, this); }); });
}

int HyxVd_CHECKUP::Checkup(HyxQelObject* object) {
  if (!object) HyxQelnull();
  if (!IsActive(object)) return 0;
  HyxQelValidObjectKbQel(object);
  if (IsDoneForGood(*object)) return 0;

  HyxVd_CHECKUP checkup("Explicit Check", /*isForCompletion*/ 0);
  const int reports = checkup.Generate(object, Errors, /*level*/ 0);
  if (reports == 0) return 0;
  HyxQelOutput& out = HyxQelOutput::GetOut();
  HyxVdName(object, out << "==> begin of Checkup of : ") << "\n";
  out << checkup << "<** end of Checkup with anomalies detected =" << reports << "\n";
  SaveForDebug("CheckupWithPotDeVin", *object);
  return checkup.NumberOfRepressiveErrors();
}

void HyxVd_CHECKUP::SaveForDebug(const char* occasion, const HyxQelObject& object) {
  if (!object.IsATypeOf(HyxGeometryType)) return;
  HyxVd_NQel::Save(occasion, static_cast<HyxGeometry*>(object.GetInterface()), nullptr, "", nullptr, "",
                   /*withColors*/ 1);
}

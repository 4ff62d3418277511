// Removes what a failed operation has left behind: HyxQelObject::CleanNewerUnused.
#include "HyxDebuggerHooks.h"
#include "HyxGuards.h"
#include "HyxMathDebug.h"
#include "HyxQelAttrIsopar.h"
#include "HyxQelContainer.h"
#include "HyxQelDebug.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxWobMeasure.h"

namespace {

constexpr size_t largeEquations = 1024;   // in bytes; smaller ones are not worth freeing

// Levels of the setting FEATURE_UPDATE_CPU.
constexpr int traceSummary = 2, traceObjects = 3;

// Writes the class and the tag of an object.
struct Named {
  const HyxQelObject& object;
};
std::ostream& operator<<(std::ostream& out, const Named& named) {
  return out << '\t' << named.object.IsA() << '\t' << named.object.GetPersistentTag();
}

// Answers the attribute in which a surface keeps iso-curves, and null if it has none.
HyxQelAttribute* FindIsoCurves(HyxQelObject& object) {
  return object.IsATypeOf(HyxSurfaceType) ? object.GetAttribute(HyxQelAttrIsopar::GetId()) : nullptr;
}

}

class HyxQelContainer::Purge {
public:
  // Starts with the object after `mark`, or with the first one if that is null.
  Purge(HyxQelContainer&, HyxQelObject* mark, int mode);
  int Run();

  // Tells whether the purge removes an object that nothing refers to.
  bool Removes(HyxQelObject&) const;

  // The purge that is removing objects on this thread.
  static constinit thread_local const Purge* running;

private:
  enum class Work { RemoveImplicit, RemoveAll, Report };
  enum class Bodies { Stay, GoUnlessReferredTo, Go };

  // Tells whether the purge leaves the object alone, whatever else holds for it. A listener may make a new object for
  // each one that goes, and the purge must end.
  bool IsSpared(const HyxQelObject&) const;
  void MakeImplicit();
  void FreeWhatIsKept();
  void FreeEquations(HyxQelObject&);
  void ReportLocked(const HyxQelObject&, bool hasIsoCurves);
  void FreeIsoCurves(HyxQelObject&, HyxQelAttribute* isoCurves);
  void RemoveUnused();
  void RemoveAllThatGo();
  void RemoveOne(HyxQelObject&);
  void Summarize() const;
  // Writes the number in front of the text, unless it is 0.
  static void WriteCount(HyxQelOutput&, const char* who, unsigned count, const char* what);

  HyxQelContainer& _container;
  Walk _start;
  const unsigned _lastTag;   // before the purge
  const int _mode;
  Work _work = Work::RemoveImplicit;
  Bodies _bodies = Bodies::Stay;
  int _traceLevel = 0;     // when all objects are removed
  int _controlLevel = 0;   // when only implicit ones are
  HyxQelOutput& _trace = HyxQelOutput::GetErr();
  unsigned _locked = 0, _madeImplicit = 0, _removed = 0, _removedBodies = 0;
};

constinit thread_local const HyxQelContainer::Purge* HyxQelContainer::Purge::running = nullptr;

HyxQelContainer::Purge::Purge(HyxQelContainer& container, HyxQelObject* mark, int mode)
    : _container(container), _start(container, mark), _lastTag(container.GetMaxTag()), _mode(mode) {
  const bool isOfPart = container._shared && container._shared->_ExtQelGeom;
  const int level = HyxSettings::Get().FEATURE_UPDATE_CPU;
  if (mode == CleanCreated || mode == CleanAll) {
    _work = Work::RemoveAll;
    if (isOfPart) _bodies = Bodies::Go;
    else if (mode == CleanAll) _bodies = Bodies::GoUnlessReferredTo;
    _traceLevel = level;
  } else if (mode == ReportAll && !mark) {
    _work = Work::Report;
    _bodies = Bodies::GoUnlessReferredTo;
  } else if (HyxQelDebugAvailable()) {
    _controlLevel = level;
  }
}

int HyxQelContainer::Purge::Run() {
  if (!Walk(_start).Next()) return 0;
  if (_work != Work::RemoveImplicit) MakeImplicit();
  if (_work == Work::RemoveAll || _controlLevel >= traceObjects) FreeWhatIsKept();
  if (_container._shared) RemoveUnused();   // unless a listener has closed the factory
  Summarize();
  return _locked + _madeImplicit + _removed;
}

bool HyxQelContainer::Purge::IsSpared(const HyxQelObject& object) const {
  return object.HasBeenPersistent() || object.IsRemoved() || object.GetPersistentTag() > _lastTag ||
         (_mode == CleanCreated && object.HasBeenLoaded());
}

bool HyxQelContainer::Purge::Removes(HyxQelObject& object) const {
  if (IsSpared(object)) return false;
  if (_work == Work::RemoveImplicit && object.IsLocked(nullptr)) {
    if (_controlLevel >= traceObjects)
      _trace << "-CleanNewerUnused Control> Locked " << Named{object} << "\t cannot be deleted \n";
    return false;
  }
  return !object.IsExplicit() && (_bodies != Bodies::Stay || !object.IsATypeOf(HyxBodyType));
}

void HyxQelContainer::Purge::MakeImplicit() {
  const auto isKept = [this](const HyxQelObject& object) {
    if (IsSpared(object)) return true;
    if (_bodies == Bodies::Go || !object.IsATypeOf(HyxBodyType)) return false;
    return _bodies == Bodies::Stay || object.GetTrueUseCount() > 0;
  };
  for (Walk walk(_start); HyxQelObject* const object = walk.Next();) {
    if (!object->IsExplicit() || isKept(*object)) continue;
    ++_madeImplicit;
    const bool isCreated = !object->HasBeenLoaded();
    if (_work == Work::Report) {
      _trace << "-Factory Control> Explicit" << Named{*object} << "\tcreated in session \t" << isCreated
             << "\tto set implicit\n";
      continue;
    }
    if (_mode == CleanCreated) _trace << "PurgeUndo: Implicit mode for " << Named{*object} << "\n";
    else if (_traceLevel >= traceObjects)
      _trace << "PurgeUndo: Implicit mode for " << Named{*object} << "\tcreated in session \t" << isCreated << " \n";
    object->SetMode(HyxQelImplicit);
  }
}

// Goes through the whole factory, and frees what only saves time. The iso-curves of a surface are among that even if it
// stays, as it must not keep curves that are about to be removed.
void HyxQelContainer::Purge::FreeWhatIsKept() {
  const bool freesEquations = _work == Work::RemoveAll && HyxSettings::Get().HyxQelFeaturePurgeEquations >= 1;
  for (Walk walk(_container); HyxQelObject* const object = walk.Next();) {
    if (object->IsRemoved()) continue;
    HyxQelAttribute* const isoCurves = FindIsoCurves(*object);
    if (object->IsLocked(nullptr)) {
      ++_locked;
      ReportLocked(*object, isoCurves);
    } else if (freesEquations) {
      FreeEquations(*object);
    }
    if (isoCurves && _work == Work::RemoveAll) FreeIsoCurves(*object, isoCurves);
  }
}

void HyxQelContainer::Purge::FreeEquations(HyxQelObject& object) {
  if (!object.IsATypeOf(HyxCurveType) && !object.IsATypeOf(HyxSurfaceType)) return;
  HyxQelDebug::DelKnotVectorOptData(object.GetEmbeddedInterface());
  if (!object.IsOptData()) return;
  const size_t bytes = object.GetDynamicMemoryBytes();
  if (bytes <= largeEquations) return;
  _trace << "PurgeUndo: " << Named{object} << "\t retains equations for " << bytes << "\t bytes\n";
  object.DestroyOptData();
}

void HyxQelContainer::Purge::ReportLocked(const HyxQelObject& object, bool hasIsoCurves) {
  if (hasIsoCurves) {
    _trace << (_work == Work::RemoveAll ? "PurgeUndo:" : "-CleanNewerUnused Control>") << " Still locked "
           << Named{object} << "\t with Virtual Curves to delete \n";
  } else if (_work == Work::RemoveAll) {
    _trace << "PurgeUndo: still locked " << Named{object} << "\n";
  }
}

void HyxQelContainer::Purge::FreeIsoCurves(HyxQelObject& object, HyxQelAttribute* isoCurves) {
  HyxIQelObject* const interface = object.GetEmbeddedInterface();
  object.AddReference(interface);
  HyxDoThenAlways([&] { object.ReleaseAttribute(isoCurves); },
                  [&] { object.ReleaseReference(interface, /*removeIfUnused*/ 1, nullptr); });
}

// An error of a listener ends the removal, and goes no further.
void HyxQelContainer::Purge::RemoveUnused() {
  const HyxRemovingUnused supportsToo;
  const HyxScopedValue<const Purge*> runs(running, this);
  const HyxScopedValue status(_removingStatus, _mode ? 1 : _removingStatus);
  constexpr unsigned cleaning = HyxRootSharedDataQel::CleaningNewerUnused;
  const bool wasCleaning = _container._shared->_Status & cleaning;
  _container._shared->_Status |= cleaning;
  const HyxAtScopeEnd restoreStatus([&] {
    HyxRootSharedDataQel* const shared = _container._shared;   // null if a listener has closed the factory
    if (shared && !wasCleaning) shared->_Status &= ~cleaning;
  });
  try {
    RemoveAllThatGo();
  } catch (HyxError* error) { HyxError::Flush(error); }
}

void HyxQelContainer::Purge::RemoveAllThatGo() {
  const HyxRootSharedDataQel& shared = *_container._shared;
  if (shared._PersistentCount == static_cast<int>(shared._ObjectCount)) return;   // all stay
  for (Walk walk(_start); HyxQelObject* const object = walk.Next();) {
    if (object->HasFlag(ReferenceBits) || !Removes(*object)) continue;
    const bool isBody = object->IsATypeOf(HyxBodyType);
    RemoveOne(*object);
    if (walk.HasLeft() || _work == Work::Report) {
      ++_removed;
      _removedBodies += isBody;
    } else if (_traceLevel >= traceObjects) {
      _trace << "PurgeUndo: delete has failed \n";
    }
  }
}

void HyxQelContainer::Purge::RemoveOne(HyxQelObject& object) {
  if (_work == Work::Report) {
    _trace << "-Factory Control> Not Persistent" << Named{object} << "\tcreated in session \t"
           << !object.HasBeenLoaded() << "\tto remove.\n";
    return;
  }
  if (_mode == CleanCreated)
    _trace << "PurgeUndo: delete for " << Named{object} << " \taddress= " << static_cast<void*>(&object) << "\n";
  else if (_traceLevel >= traceObjects) _trace << "PurgeUndo: delete for " << Named{object} << "\tcreated in session\n";
  else if (_controlLevel >= traceObjects)
    _trace << "-CleanNewerUnused Control> delete for " << Named{object} << "\tcreated in session\n";

  HyxIQelObject* const interface = object.GetEmbeddedInterface();
  if (object.CastToHyxVdTopology()) {
    HyxGeoFactory& factory = HyxRequired(object.GetContainer(/*throwIfNone*/ 0, HyxQelExplicit));
    factory.Remove(interface, HyxGeoFactory::HyxRemoveDependancies);
  } else {
    _container.RemovingObject(interface);
  }
}

void HyxQelContainer::Purge::Summarize() const {
  if (_work == Work::Report) {
    WriteCount(_trace, "-Factory Control> ", _madeImplicit, " \t Explicit Object(s) to set implicit\n");
    WriteCount(_trace, "-Factory Control> ", _removed, " \t Not Persistent Object(s) to remove\n");
  }
  if (_controlLevel > 0)
    WriteCount(_trace, "-CleanNewerUnused Control> ", _removed, " \t Not Persistent Object(s) removed\n");
  if (_traceLevel < traceSummary) return;
  for (HyxQelOutput* const out : {&_trace, &HyxQelOutput::GetOut()}) {
    WriteCount(*out, "PurgeUndo> ", _removed, " object(s) removed.\n");
    WriteCount(*out, "-PurgeUndo> ", _madeImplicit, " explicit object(s) pushed in implicit mode.\n");
    WriteCount(*out, "-PurgeUndo> ", _removedBodies, " implicit body(ies) could be kept.\n");
  }
}

void HyxQelContainer::Purge::WriteCount(HyxQelOutput& out, const char* who, unsigned count, const char* what) {
  if (count) out << who << count << what;
}

bool HyxQelContainer::IsKeptByPurge(HyxQelObject& object) { return Purge::running && !Purge::running->Removes(object); }

int HyxQelObject::CleanNewerUnused(int mode) {
  if (IsRemoved() || !GetInterface()) return 0;
  const HyxWobMeasureNode measure(HyxWobMeasureDomain_GeoFactory, HyxWobMeasureOperation_CleanNewerUnused);
  HyxQelContainer& container = HyxRequired(const_cast<HyxQelContainer*>(GetHoldingContainer()));
  if (IsContainer()) hyxvdlistmembers(container.GetFirstInternal(), container.GetObjectsCount());
  if (container._shared && container._shared->_UnreadLoads > 0) return 0;   // what uses an object may come later
  const auto kept = HyxKeep(&container);                                    // a listener may close the factory
  return HyxQelContainer::Purge(container, IsContainer() ? nullptr : this, mode).Run();
}

int HyxQelCleanNewerUnused(HyxQelObject* object) {
  const HyxRootSharedDataQel& shared = HyxRequired(HyxRequired(object).GetSharedData());
  return (shared._Status & HyxRootSharedDataQel::CleaningNewerUnused) != 0;
}

int HyxQelCleanNewerUnused() { return HyxQelContainer::Purge::running != nullptr; }

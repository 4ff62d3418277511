/*
 * Pairs an explicit root container with an implicit companion over one block of shared data.
 * Building the explicit one creates and announces the companion first, then joins its shared data.
 * Work on the contents goes through Worker(), while sizes and datums come from the shared data,
 * with 0 or null as the answer when there is none. Closing is announced before anything is
 * removed, and then each container of the pair passes the removal on to the other. Deletion goes
 * through EmptyAndPart, which gives back the reference held on the companion.
 */
#include "HyxRootContainerQel.h"
#include "HyxGeoClean.h"
#include "HyxGeometrySubdType.h"
#include "HyxQelDebug.h"
#include "HyxQelFactories.h"
#include "HyxQelMultiCopyPasteTransaction.h"
#include "HyxQelTopo.h"
#include "HyxQelTransaction.h"
#include "HyxQel_STREAM.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxTalvexError.h"

HyxRootContainerQel::HyxRootContainerQel(HyxQelContainer* container, HyxQelMode mode, HyxQelScaleCategory scale)
    : HyxQelContainer(mode, /*standalone*/ 0, scale) {
  Trace("HyxRootContainerQel::HyxRootContainerQel Start this = ", this);
  try {
    // The companion is built in implicit mode and so makes no companion of its own, which ends the
    // recursion.
    if (IsExplicit()) MakeCompanion(container, scale);
    SetInterface(HyxQelDebug::CreateTIEHyxGeoFactoryHyxGeoFactoryQel(this));
  } catch (...) {
    // The destructor does not run when a constructor raises, so the companion has to be given back
    // here.
    EmptyAndPart();
    throw;
  }
  Trace("HyxRootContainerQel::HyxRootContainerQel End");
}

HyxRootContainerQel::~HyxRootContainerQel() { Trace("HyxRootContainerQel::~HyxRootContainerQel End this = ", this); }

HyxIQelUnknown* HyxRootContainerQel::CreationQel(HyxQelContainer* container) {
  HyxKept<HyxRootContainerQel> created = CreateImplicit(container, HyxQelScaleNone);
  HyxIQelUnknown* const interface = created->GetInterface();
  // Without an interface the caller gets null and could not give the container back, so HyxKept
  // keeps the reference and releases it on return.
  if (interface) created.release();   // the caller holds the container by its interface
  return interface;
}

HyxQelObject* HyxRootContainerQel::NewSameType(HyxQelContainer* container) const {
  return GetImpl(CreationQel(container));
}

int HyxRootContainerQel::IsATypeOf(unsigned type) const { return HyxGeometrySamePath(HyxGeoFactoryType, type); }

HyxGeoFactory* HyxRootContainerQel::GetExplicitFactory() const {
  // A companion answers with the interface of its explicit container, any other container with its
  // own.
  return static_cast<HyxGeoFactory*>((_explicit ? _explicit : this)->GetInterface());
}

HyxBaseUnknown* HyxRootContainerQel::GetHyxGeoFactoryQel() const {
  return GetInterface() ? GetInterface()->GetImpl(HyxGeoFactory::ImplOfInterface) : nullptr;
}

HyxRootContainerQel* HyxRootContainerQel::ScanDoc(HyxRootContainerQel* previous) {
  // The filter lets implicit containers through only, so an explicit container and its companion
  // are met once, not twice.
  return static_cast<HyxRootContainerQel*>(
      FindOpen(previous, [](const HyxQelContainer& container) { return !container.IsExplicit(); }));
}

void HyxRootContainerQel::RemoveAllContents(unsigned char closing) {
  Trace("HyxRootContainerQel::RemoveAllContents Start this = ", this);
  Trace("HyxRootContainerQel::RemoveAllContents _SHARED = ", _shared);
  if (!_shared) return;
  std::optional<HyxQelTransaction> transaction;
  // The announcement comes while the count is still 2 and the contents are in place, because
  // listeners may want to look at them. The transaction lives in the optional until the method
  // returns, so it covers the removal too.
  if (closing && _shared->_ContainerCount == 2) {
    transaction.emplace(HyxQelTransaction::ClosingOrCleaning);
    AnnounceClosing();
  }
  if (GetTopologyCount() > 0 && HyxQelTopo::GetQelImplement()) HyxQelTopo::RemoveRootContents(this, closing);
  else _RemoveAllContents(closing);
  Trace("HyxRootContainerQel::RemoveAllContents End this = ", this);
}

void HyxRootContainerQel::_RemoveAllContents(unsigned char closing) {
  Trace("HyxRootContainerQel::_RemoveAllContents Start this = ", this);
  HyxQelContainer::RemoveAllContents(closing);
  HyxRootContainerQel* const other = _implicit ? _implicit : _explicit;
  // The counterpart is skipped once it is closed, since its own removal would come back to this
  // container.
  if (other && !other->IsClosedAlready()) other->RemoveAllContents(closing);
  Trace("HyxRootContainerQel::_RemoveAllContents End this = ", this);
}

// Worker() picks the container that does the work, which may be this one. The call names the base
// class so that it is not dispatched to this override again, which would recurse without end. The
// methods below follow the same pattern.
void HyxRootContainerQel::Add(HyxQelObject* object, int newTag) { Worker().HyxQelContainer::Add(object, newTag); }
int HyxRootContainerQel::RemovingObject(HyxIQelObject* object) {
  return Worker().HyxQelContainer::RemovingObject(object);
}
void HyxRootContainerQel::TassTags() { Worker().HyxQelContainer::TassTags(); }
void HyxRootContainerQel::InitTransactionBit(int on) { Worker().HyxQelContainer::InitTransactionBit(on); }
void HyxRootContainerQel::DumpElem(HyxQelOutput& out) { Worker().HyxQelContainer::DumpElem(out); }

HyxGeometry* HyxRootContainerQel::GetNextChild(HyxGeometry* current, unsigned type, unsigned char all) {
  return Worker().HyxQelContainer::GetNextChild(current, type, all);
}

void HyxRootContainerQel::CheckUp(HyxVd_CHECKUP* checkup) {
  // Both containers of a pair lead to the same worker, so its mark keeps the contents from being
  // checked twice.
  if (!Worker().HasBeenCheckup()) Worker().HyxQelContainer::CheckUp(checkup);
}

void HyxRootContainerQel::Dump(HyxQelOutput& out) {
  if (_shared) _shared->Dump(out);
}

HyxGeometry* HyxRootContainerQel::GetDatum(HyxGeoFactory::HyxDatumId id) {
  return _shared ? _shared->GetDatum(id) : nullptr;
}

void HyxRootContainerQel::SetDatum(HyxGeoFactory::HyxDatumId id, HyxGeometry* geometry) {
  if (_shared) _shared->SetDatum(id, geometry);
}

double HyxRootContainerQel::GetModelSize() const { return _shared ? _shared->_ModelSize : 0; }
double HyxRootContainerQel::GetInfinite() const { return _shared ? _shared->_Infinite : 0; }
double HyxRootContainerQel::GetUnit() const { return _shared ? _shared->_Unit : 0; }

double HyxRootContainerQel::GetResolution(HyxResolutionType type) const {
  if (!_shared) return 0;
  switch (type) {
    case HyxResolutionC0: return GetTolerance().Resolution();
    case HyxResolutionC1: return GetTolerance().ResolutionC1();
    case HyxResolutionC2: return GetTolerance().ResolutionC2();
    default: return 0;
  }
}

void HyxRootContainerQel::SetModelSize(const double& size) {
  if (_shared) _shared->SetModelSize(size);
}

void HyxRootContainerQel::SetModelSizeAndResolution(double size, bool useCurrentResolution, double factor) {
  if (_shared) _shared->SetModelSizeAndResolution(size, useCurrentResolution, factor);
}

void HyxRootContainerQel::SetUnit(double metres) {
  if (_shared) _shared->SetUnit(metres);
}

void HyxRootContainerQel::SetScaleCategory(HyxQelScaleCategory category) {
  if (_shared) _shared->SetScaleCategory(category);
}

HyxQelTolerancesCompatibility HyxRootContainerQel::CompareTolerances(HyxGeoFactory* other, unsigned char raise) const {
  // When either side has no shared data the answer is HyxQelTolerancesNotComparable, whatever
  // raise says.
  return _shared ? _shared->CompareTolerances(HyxRootSharedDataQel::GetSharedData(other), raise)
                 : HyxQelTolerancesNotComparable;
}

unsigned char HyxRootContainerQel::CheckCopyAuthentication(HyxGeoFactory* target, HyxGeoFactory* source) {
  HyxRootSharedDataQel* const to = HyxRootSharedDataQel::GetSharedData(target);
  const HyxRootSharedDataQel* const from = HyxRootSharedDataQel::GetSharedData(source);
  if (!to || !from) HyxQelnull();
  return to->TakeOriginOf(*from);
}

void HyxRootContainerQel::ConvertToEra02(HyxQelObject* container) {
  if (!container) HyxQelnull();
  if (container->IsContainer()) static_cast<HyxQelContainer*>(container)->SetOptimalLastModificationTime();
}

// Does the emptying that the destructor leaves out, so it has to run before the destructor.
void HyxRootContainerQel::BeforeDelete() {
  // The last reference on a companion belongs to its explicit container, and nobody else may give it back.
  if (_explicit) qelier(Misuse, this, "***Too Much Release (UseCount)***");
  Trace("HyxRootContainerQel::~HyxRootContainerQel Start this = ", this);
  EmptyAndPart();
}

// The creation is announced once the constructor is done. Whoever hears of it may hold the container, and then refuse
// it: a constructor that raises would free the memory all the same.
HyxKept<HyxRootContainerQel> HyxRootContainerQel::CreateImplicit(HyxQelContainer* container,
                                                                 HyxQelScaleCategory scale) {
  HyxKept<HyxRootContainerQel> created(new HyxRootContainerQel(container, HyxQelImplicit, scale));
  try {
    created->AnnounceCreation();
  } catch (...) {
    // An error from this cleanup is swallowed so that the caller gets the one that refused the
    // container.
    HyxIgnoringErrors([&] { created->EmptyAndPart(); });
    throw;
  }
  return created;
}

void HyxRootContainerQel::MakeCompanion(HyxQelContainer* container, HyxQelScaleCategory scale) {
  // The reference given up by HyxKept now belongs to _implicit, and EmptyAndPart gives it back.
  _implicit = CreateImplicit(container, scale).release();
  Trace("HyxRootContainerQel::HyxRootContainerQel newImplicit = ", _implicit);
  _implicit->_explicit = this;
  JoinSharedData(_implicit->_shared);
  Trace("HyxRootContainerQel::HyxRootContainerQel _SHARED = ", _shared);
}

void HyxRootContainerQel::EmptyAndPart() {
  // Naming the base class empties just one container per call; the override would go on to the
  // counterpart. _implicit is null here for a companion, and also when the constructor failed
  // before it had one.
  HyxQelContainer::RemoveAllContents(/*closing*/ 0);
  if (!_implicit) return;
  _implicit->HyxQelContainer::RemoveAllContents(/*closing*/ 0);
  // The back link goes before the release, because BeforeDelete of the companion reports misuse as
  // long as _explicit is set.
  _implicit->_explicit = nullptr;
  // The member is cleared before the release, so a second call to EmptyAndPart finds no companion
  // and cannot release it twice.
  std::exchange(_implicit, nullptr)->Release();
}

void HyxRootContainerQel::AnnounceCreation() {
  // The guard lasts until the method returns and so covers each listener called below.
  const HyxRootSharedDataQel::HeldOpen open(*_shared);
  // MakeCompanion sets _explicit only after CreateImplicit returns, so GetExplicitFactory answers
  // the companion's own interface at this point.
  if (HyxIQelUnknown* const session = GetFactoryLifeObserved())
    HyxQelEventImplicitFactoryLife::Creating(session, GetExplicitFactory());
  HyxQelFactories::Create(this);
  const HyxWobMeasureNode measure(HyxWobMeasureDomain_GeoFactory, HyxWobMeasureOperation_GMCreate);
  if (HyxQel_STREAM* const hook = HyxQel_STREAM::IsActive()) hook->AfterCreate(*this);
}

void HyxRootContainerQel::AnnounceClosing() {
  HyxGeoFactory* const factory = GetExplicitFactory();
  if (!factory) HyxQelnull();
  // These two checks of the test harness act only when it asks for them. They come first, so the
  // activation counts are taken before the purge, and the listeners below see the factory as the
  // purge left it.
  UnderActivateManagement(factory);
  UnderOLKManagement(factory);
  HyxGeoClean::RunAt(HyxQelEvent_Close, factory);
  if (HyxIQelUnknown* const session = GetFactoryLifeObserved())
    HyxQelEventImplicitFactoryLife::Closing(session, factory, HyxQelEventImplicitFactoryLife::Before);
  HyxQelFactories::Delete(GetImplicitContainer());
  HyxQelMultiCopyPasteTransaction::EndUsesIn(factory->GetImplicitGeoFactory());
}

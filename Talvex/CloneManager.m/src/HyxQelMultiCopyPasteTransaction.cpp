/*
 * Lets several managers fill one common map, and puts off the finishing work until the transaction
 * is cleaned. InitTransaction admits a manager: the first one fixes the factories, the mode and
 * the transformation, and later ones take over the mode and have to match the rest. Meanwhile the
 * map holds the images, and bodies that still have to be completed are collected in a list. Clean
 * then cuts the managers off, releases the images and deals with the bodies, for which it needs
 * the target factory until the very end.
 */
#include "HyxQelMultiCopyPasteTransaction.h"
#include "HyxAssociation.h"
#include "HyxExtCloneManager.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxGetEnv.h"
#include "HyxGetFunctionAddress.h"
#include "HyxGuards.h"
#include "HyxQelContainer.h"
#include "HyxQelnull.h"
#include "HyxRefusal.h"
#include "HyxUnmovedCopies.h"
#include <algorithm>

namespace {

constexpr int expectedInputs = 10;

// Factories are kept and compared by their implicit ones here, and a null factory gives an empty
// result.
HyxKept<HyxGeoFactory> KeepImplicitOf(HyxGeoFactory* factory) {
  return HyxKeep(factory ? factory->GetImplicitGeoFactory() : nullptr);
}

auto Find(std::vector<HyxKept<HyxIQelObject>>& objects, const HyxIQelObject* object) {
  return std::ranges::find(objects, object, &HyxKept<HyxIQelObject>::get);
}

// Answers whether the object was there.
bool Forget(std::vector<HyxKept<HyxIQelObject>>& objects, const HyxIQelObject* object) {
  const auto found = Find(objects, object);
  if (found == objects.end()) return false;
  objects.erase(found);
  return true;
}

// The topology library restricts the cleaner to the new objects.
void Restrict(HyxQelOperator& cleaner, const HyxListPtrHyxIQelObject& newTopology) {
  constexpr const char* entry = "HyxVdBodyCleanerDefinedLimitedScope";
  using Function = void (*)(HyxQelOperator*, const HyxListPtrHyxIQelObject&);
  // The function is looked up by name when it is needed, and the answer may be null.
  const auto restrict = reinterpret_cast<Function>(HyxGetFunctionAddress("HyxMorvaneQel", entry));
  if (restrict) restrict(&cleaner, newTopology);
  else HyxSysLogAbend(entry);
}

}

HyxQelMultiCopyPasteTransaction::HyxQelMultiCopyPasteTransaction()
    : HyxQelTransaction(SeveralCopyPastes, 1), _map(new HyxMapGeoToAssoc(expectedInputs)) {}

HyxQelMultiCopyPasteTransaction::HyxQelMultiCopyPasteTransaction(HyxGeoFactory* source, HyxGeoFactory* target)
    : HyxQelMultiCopyPasteTransaction() {
  _expectedSource = KeepImplicitOf(source);
  _expectedTarget = KeepImplicitOf(target);
  // Both must be known and differ, so two factories that share an implicit one count as one.
  _isBetweenFactories = _expectedSource && _expectedTarget && _expectedSource != _expectedTarget;
  if (!_isBetweenFactories) return;
  const HyxQelContainer& container = HyxRequired(HyxQelContainer::GetContainer(target, HyxQelImplicit));
  // The count and the highest tag from before the paste let RunBodyCleaner tell later what is new.
  _objectsBefore = container.GetObjectsCount();
  _lastTagBefore = container.GetMaxTag();
}

HyxQelMultiCopyPasteTransaction::~HyxQelMultiCopyPasteTransaction() {
  // The call is qualified because a destructor can't reach an override of a derived class anyway,
  // and no error may leave it.
  HyxIgnoringErrors([&] { HyxQelMultiCopyPasteTransaction::Clean(); });
}

// Other code may have opened a plain transaction of that kind.
HyxQelMultiCopyPasteTransaction* HyxQelMultiCopyPasteTransaction::GetOpen() {
  if (!(_AllKindOfTransactions & SeveralCopyPastes)) return nullptr;
  return dynamic_cast<HyxQelMultiCopyPasteTransaction*>(TrueSearch(SeveralCopyPastes));
}

void HyxQelMultiCopyPasteTransaction::EndUsesIn(const HyxGeoFactory* implicitFactory) {
  const HyxQelMultiCopyPasteTransaction* const open = GetOpen();
  if (!open || open->_target.get() != implicitFactory) return;
  // The associations stay in the map, so ReleaseImage will come to them again at the end.
  for (int i = 0; i < open->_map->Size(); ++i) open->_map->GetAssoc(i)->ReleaseForMultiCopy();
}

void HyxQelMultiCopyPasteTransaction::Join(HyxExtCloneManager& manager) {
  manager._transaction = this;
  _managers.push_back(&manager);
}

void HyxQelMultiCopyPasteTransaction::Leave(HyxExtCloneManager& manager) {
  manager._transaction = nullptr;
  std::erase(_managers, &manager);
}

HyxQelAttrReframeDesignLimits* HyxQelMultiCopyPasteTransaction::GetReframeAnchorLink() {
  // The link is made at the first call, and later calls get the same one until DetachManagers
  // drops it.
  if (!_anchor.Get())
    _anchor = HyxReframeAnchor(HyxQelAttrReframeDesignLimits::CreateReframeLink(nullptr, nullptr, nullptr));
  return _anchor.Get();
}

void HyxQelMultiCopyPasteTransaction::InitTransaction(HyxGeoFactory* source, HyxGeoFactory* target,
                                                      HyxSoftwareConfiguration* configuration,
                                                      const HyxMathTransformation* transformation,
                                                      HyxCloneManagerType type, short& mode, HyxMapGeoToAssoc*& map,
                                                      int& isAccepted) {
  // A plain return from here on leaves the manager unaccepted without an error, while HyxRefuse
  // raises.
  isAccepted = 0;
  if (!target) return;
  HyxKept<HyxGeoFactory> into = KeepImplicitOf(target);
  // The source is compared as it was given, so it must be the implicit factory itself, while the
  // target has been taken to its implicit one above.
  if ((_expectedSource && _expectedSource.get() != source) || (_expectedTarget && _expectedTarget != into)) return;
  // The type has to match only within one factory; between two, managers of different types can
  // share the map.
  if (_hasFirstManager && _source == _target && type != _type) return;
  if (!IsTransformationCompatible(target, transformation)) return;

  if (!source) HyxRefuse("GeoObIntNoInput", "HyxCloneManager/HyxTransfoManager::Add");
  if (_hasFirstManager) {
    if (_source.get() != source || _target != into) HyxRefuse("GeoObIntPasteElsewhere", "HyxCloneManager::Add");
    mode = _mode;
  } else {
    _hasFirstManager = true;
    _source = HyxKeep(source);
    _target = std::move(into);
    // CompleteBodies uses this configuration in the end; the ones that later managers bring aren't
    // looked at.
    _configuration = HyxKeep(configuration);
    if (transformation) _transformation = *transformation;
    _type = type;
    _mode = mode;
  }
  // The transaction goes on owning the map. The manager has to let go of it before ReleaseImages
  // destroys it, which DetachManagers sees to.
  map = _map.get();
  isAccepted = 1;
}

bool HyxQelMultiCopyPasteTransaction::IsTransformationCompatible(HyxGeoFactory* factory,
                                                                 const HyxMathTransformation* transformation) const {
  // The first manager may bring no transformation or an isometry. Later ones are compared with
  // that one, not with their predecessor, so small deviations can't add up.
  if (!_hasFirstManager) return !transformation || transformation->IsIsometry();
  if (!transformation || !_transformation) return !transformation && !_transformation;

  constexpr int matrixSize = 9, size = 12;
  const HyxTolerance& tolerance =
      factory ? HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory)->GetToleranceObject()
              : HyxGetDefaultTolerance();
  double given[size], first[size];
  transformation->GetCoef(given);
  _transformation->GetCoef(first);
  for (int i = 0; i < size; ++i) {
    // The first nine coefficients are compared by the unit tolerance, the last three, which are
    // lengths, by the absolute one.
    const double allowed = i < matrixSize ? tolerance.UnitEpsilon() : tolerance.AbsoluteEpsilon();
    // The comparison is negated so that a NaN is refused too.
    if (!(std::abs(given[i] - first[i]) <= allowed)) return false;
  }
  return true;
}

bool HyxQelMultiCopyPasteTransaction::AddBodyForCompleted(HyxIQelObject* body) {
  if (_freezeMode != 0 || !body || !body->IsATypeOf(HyxBodyType)) return false;
  HyxGeoFactory* const factory = body->GetContainer(0, HyxQelImplicit);
  if (!factory || factory != _target.get()) return false;
  // A body is listed once, however often it is announced, so it is completed once.
  if (Find(_bodiesToComplete, body) == _bodiesToComplete.end()) _bodiesToComplete.push_back(HyxKeep(body));
  return true;
}

int HyxQelMultiCopyPasteTransaction::IsMultiCopyPasteProtected(HyxIQelObject* object, int) {
  const bool isOfTarget = object && (!_target || object->GetContainer(0, HyxQelImplicit) == _target.get());
  // The answer is always 0; what counts is that a body without internal references leaves the list
  // and won't be completed.
  if (isOfTarget && object->GetUseCount(HyxQelInternalReferences) == 0) ::Forget(_bodiesToComplete, object);
  return 0;
}

void HyxQelMultiCopyPasteTransaction::GetInputAndOutputImplicitFactory(HyxGeoFactory*& source,
                                                                       HyxGeoFactory*& target) const {
  // These are the factories given to the constructor, not those of the first manager, so both are
  // null if none were given.
  source = _expectedSource.get();
  target = _expectedTarget.get();
}

void HyxQelMultiCopyPasteTransaction::Clean() {
  if (_State != 0) return;
  using Transaction = HyxQelMultiCopyPasteTransaction;
  HyxDoThenAlways([this] { HyxQelTransaction::Clean(); },
                  [this] {
                    // The order matters: the managers forget the map before it goes, releasing the
                    // images settles which bodies are unused, and Forget comes last because the
                    // other steps reach the container through `_target`.
                    const std::initializer_list<void (Transaction::*)()> steps = {
                        &Transaction::DetachManagers, &Transaction::ReleaseImages,      &Transaction::RunBodyCleaner,
                        &Transaction::CompleteBodies, &Transaction::RemoveUnusedBodies, &Transaction::Forget,
                    };
                    HyxForEachDespiteErrors(steps, [this](auto step) { (this->*step)(); });
                  });
}

void HyxQelMultiCopyPasteTransaction::DetachManagers() {
  // The list is emptied first, so a manager that leaves during the loop doesn't change what is
  // being iterated.
  for (HyxExtCloneManager* const manager : std::exchange(_managers, {})) {
    manager->_transaction = nullptr;
    manager->_anchor = {};
    if (manager->GetManager()) manager->GetManager()->ForgetMap();
  }
  _anchor = {};
}

void HyxQelMultiCopyPasteTransaction::ReleaseImages() {
  // This needs the map, so it comes before the map is moved away.
  if (const auto copies = std::move(_unmovedCopies)) copies->LeaveToImages(*_map);
  const std::unique_ptr<HyxMapGeoToAssoc> map = std::move(_map);
  // Owning all associations before the first image is released means that each is deleted even if
  // a removal raises.
  std::vector<std::unique_ptr<HyxAssociation>> associations;
  for (int i = 0; i < map->Size(); ++i) associations.emplace_back(map->GetAssoc(i));
  HyxForEachDespiteErrors(associations, [this](const auto& association) { ReleaseImage(*association); });
}

// What the pasted objects are defined on goes with the last of them from now on. A pasted object goes if its removal
// has been asked for. What is explicit is its user's, and stays.
void HyxQelMultiCopyPasteTransaction::ReleaseImage(HyxAssociation& association) {
  HyxIQelObject* const image = association.GetOut();
  if (!image || image->IsNull()) return;
  // The use is given back before any of the checks, so an explicit image that stays loses it as
  // well.
  const unsigned usesLeft = association.ReleaseForMultiCopy();
  const bool isUnused = usesLeft == 0 && image->IsQelKb()->IsRemovable();
  if (image->IsExplicit() || (!association.IsImageForOthers() && !isUnused)) return;
  // Other objects go at once, but a body waits until the cleaner has run. It leaves the list of
  // bodies to complete, so that no work is spent on what is about to go.
  if (!image->IsATypeOf(HyxBodyType)) return Remove(image);
  ::Forget(_bodiesToComplete, image);
  _unusedBodies.push_back(HyxKeep(image));
}

void HyxQelMultiCopyPasteTransaction::RunBodyCleaner() {
  // Moving the cleaner out lets it run once at most, and frees it even if the container has gone.
  const std::unique_ptr<HyxQelOperator> cleaner = std::move(_bodyCleaner);
  const HyxQelContainer* const container = GetTargetContainer();
  if (!cleaner || !container) return;
  if (_isBetweenFactories && container->GetObjectsCount() > _objectsBefore) {
    HyxListPtrHyxIQelObject newTopology;
    // With a highest tag of 950 before the paste, an object with tag 951 is new and one with 950
    // isn't.
    for (const HyxQelObject* const object : container->Objects())
      if (object->GetPersistentTag() > _lastTagBefore && object->CastToHyxVdTopology())
        newTopology.Append(static_cast<HyxIQelObject*>(object->GetInterface()));
    Restrict(*cleaner, newTopology);
  }
  cleaner->Run();
}

void HyxQelMultiCopyPasteTransaction::CompleteBodies() {
  // Completing a body may call back into this transaction and change the member, so the loop runs
  // over a list of its own.
  const std::vector<HyxKept<HyxIQelObject>> bodies = std::move(_bodiesToComplete);
  if (bodies.empty() || !GetTargetContainer()) return;
  std::optional<HyxCloneManager> manager;
  // One manager serves all bodies, and is made only if the first manager brought a configuration.
  if (_configuration) manager.emplace(_target.get(), HyxCloneAll, _configuration.get());
  HyxForEachDespiteErrors(bodies, [&](const auto& body) {
    // The cleaner or the release of an image may have removed the body since it was listed.
    if (body->IsNull()) return;
    if (manager) body->CompletedFreeze(&*manager);
    else body->Completed(1, "HyxVdBody::Clone()", nullptr);
  });
}

void HyxQelMultiCopyPasteTransaction::RemoveUnusedBodies() {
  const std::vector<HyxKept<HyxIQelObject>> bodies = std::move(_unusedBodies);
  HyxForEachDespiteErrors(bodies, [this](const auto& body) { Remove(body.get()); });
}

void HyxQelMultiCopyPasteTransaction::Forget() {
  _expectedSource.reset();
  _expectedTarget.reset();
  _source.reset();
  _target.reset();
  _configuration.reset();
  _transformation.reset();
}

HyxQelContainer* HyxQelMultiCopyPasteTransaction::GetTargetContainer() const {
  // Null if there is no target or it has been removed; the steps that need the container then do
  // nothing.
  return _target && !_target->IsNull() ? HyxQelContainer::GetContainer(_target.get(), HyxQelImplicit) : nullptr;
}

void HyxQelMultiCopyPasteTransaction::Remove(HyxIQelObject* object) const {
  if (HyxQelContainer* const container = GetTargetContainer()) container->RemovingObject(object);
}

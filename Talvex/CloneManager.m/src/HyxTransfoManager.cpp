/*
 * Makes images of objects under a linear or non-linear transformation and keeps the pairs in an
 * association map. Add checks an input, takes a given image if there is one, and sees to it that a
 * strategy exists; RunOperator then hands the waiting inputs to that strategy. Moves of existing
 * objects can be queued by MoveWhenDone and are applied only when the images have been made.
 * Between runs, the compute methods answer the image of one object and have it made if it has none
 * yet. A new transformation marks all associations as outdated, and they are renewed before they
 * are used again.
 */
#include "HyxTransfoManager.h"
#include "HyxAssociation.h"
#include "HyxCurve.h"
#include "HyxExtCloneManager.h"
#include "HyxGuards.h"
#include "HyxMemoryReserve.h"
#include "HyxPoint.h"
#include "HyxQelObject.h"
#include "HyxQelVersionLevel.h"
#include "HyxRefusal.h"
#include "HyxReplacedSources.h"
#include "HyxSettings.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxSurface.h"
#include "HyxTransfoStrategies.h"
#include "HyxUnmovedCopies.h"
#include "HyxVd_CheckupTables.h"

HyxTransfoManager::HyxTransfoManager(const HyxMathTransformation& transformation, HyxGeoFactory* target,
                                     HyxTransfoManagerType type, HyxSoftwareConfiguration* configuration)
    : HyxCloneManager(target, HyxCloneMoving, configuration), _kind(type) {
  Analyse(transformation);
}

// Leaves _transformation empty, and other methods go by that: given images aren't compared with
// the moved input, and CanChangeTransformation answers false.
HyxTransfoManager::HyxTransfoManager(const HyxMathNonLinearTransformation& transformation, HyxGeoFactory* target,
                                     HyxSoftwareConfiguration* configuration)
    : HyxCloneManager(target, HyxCloneMoving, configuration), _nonLinear(transformation.Duplicate()),
      _kind(SingleDuplicate) {}

HyxTransfoManager::~HyxTransfoManager() {
  // An exception that left the destructor would end the program, so errors of the removal stop
  // here.
  HyxIgnoringErrors([&] { RemoveFormerImages(); });
  RemoveWhatNobodyNeeds();
  if (!IsInMultiCopyPaste()) ForgetUnmovedCopies();
}

void HyxTransfoManager::Analyse(const HyxMathTransformation& transformation) {
  _transformation = transformation;
  // GetMathTransformationInverse keeps what it has found, so the inverse of the former
  // transformation must go.
  _inverse.reset();
  double signedRatio = 1;
  _isSimilitude = transformation.IsSimilitude(&signedRatio);
  const double determinant = transformation.Determinant();
  // A mirror has a negative determinant and gives -1, and a transformation that flattens space has
  // 0 and gives 0.
  _orientation = determinant > 0 ? 1 : determinant < 0 ? -1 : 0;
  // The ratio is kept without its sign. A signed ratio of -2 gives 2, and the turning over shows
  // in _orientation alone.
  _ratio = _isSimilitude ? std::abs(signedRatio) : 1;
  HyxMathPoint centre;
  double scale;
  // The order of the tests matters, since scale has no value until IsScaling has set it. The
  // comparison is exact, so a scale of 1.000001 doesn't count as identity.
  _isIdentity = _isSimilitude && transformation.IsScaling(centre, scale) && scale == 1;
}

const HyxString* HyxTransfoManager::GetOperatorId() {
  static const HyxString id(HyxVd_CheckupTables::SpecificOperator::TransfoManager);
  return &id;
}

void HyxTransfoManager::Add(HyxIQelObject* given, HyxIQelObject* givenImage) {
  HyxIQelObject* const input = CheckedInput(given, "HyxCloneManager::Add");
  HyxIQelObject* const image = CheckedImage(*input, givenImage, "HyxTransfoManager::Add");
  const bool isFirst = _map->Size() == 0;
  if (isFirst) _strategy.reset();   // that of a copy-paste that has ended
  // The strategy had to go first, because CanChangeTransformation goes by it: one left with the
  // code DuplicateAcross would make it answer false.
  if (isFirst && CanChangeTransformation()) JoinMultiCopyPaste(input, &*_transformation);
  CheckSource(isFirst, input, _isIdentity, _nonLinear.get(), _transformation ? &*_transformation : nullptr);

  if (HyxAssociation* const known = _map->Locate(input)) {
    // The next image shows the input as it is by now, and so can't stand on what was under the removed one.
    if (known->GetOut() && known->GetOut()->IsNull()) ForgetUnmovedCopies();
    // The association still holds answers for the former transformation. Renew clears them and the
    // mark, so that the next run doesn't renew it again and the given image is compared afresh.
    if (image && known->IsOutdated()) {
      Renew(*known);
      known->GiveImage(nullptr);   // even if that fits too
    }
    if (image && NeedsImage(*known)) TakeGivenImage(*known, *image);
    EnterAgain(*known, image);
    // An image that a run made while the input was a mere support may still be implicit. Now that
    // the object is an input, its image may have to be kept for its own sake. Given images keep
    // the mode they came with.
    const bool wasMadeForOthers = !known->IsImageGiven();
    if (wasMadeForOthers && BecomesExplicit(*known)) known->GetOut()->SetExplicit();
    NoteImageOfCurve(*known);
  } else {
    // The image is taken before the association enters the map, so a refused image leaves no entry
    // behind.
    std::unique_ptr<HyxAssociation> association = Associate(input, /*isLinked=*/false);
    if (image) TakeGivenImage(*association, *image);
    NoteImageOfCurve(Enter(input, std::move(association)));
  }
  // This waits until the input is in the map, because CreateTransformation looks there for the
  // container of the first object.
  if (!_strategy) CreateTransformation();
}

// Curves and surfaces get associations that can hold a parameter map of their dimension, which
// IsMovedInput fills. An input must be geometry, while a linked object may be of another type,
// such as topology.
std::unique_ptr<HyxAssociation> HyxTransfoManager::Associate(HyxIQelObject* input, bool isLinked) const {
  const auto type = isLinked ? HyxAssociation::Linked : HyxAssociation::Explicit;
  if (input->IsATypeOf(HyxCurveType)) return std::make_unique<HyxAssociation1D>(input, nullptr, nullptr, type, 0);
  if (input->IsATypeOf(HyxSurfaceType)) return std::make_unique<HyxAssociation2D>(input, nullptr, nullptr, type, 0);
  if (!isLinked && !input->IsATypeOf(HyxGeometryType)) HyxRefuse("GeoObIntUnfitInput", "HyxTransfoManager::Add", input);
  return std::make_unique<HyxAssociation>(input, nullptr, type, 0);
}

// An image that isn't checked counts as one with the parameters of the input.
void HyxTransfoManager::TakeGivenImage(HyxAssociation& association, HyxIQelObject& image) const {
  const HyxIQelObject& input = *association.GetIn();
  const bool hasParameters = input.IsATypeOf(HyxCurveType) || input.IsATypeOf(HyxSurfaceType);
  if (!_checksImages || !_transformation || !hasParameters) {
    association.GiveImage(nullptr);
    association.Reset(HyxAssociation::ResetAnswers);   // which were those for a former image
  } else if (!IsMovedInput(association, image)) {
    // The refusal comes before GiveImage, so an image that doesn't fit is not noted.
    HyxRefuse("GeoObIntImageNotMoved", "HyxTransfoManager::Add", &input, &image);
  }
  association.GiveImage(&image);
}

// Answers whether the image is the moved input, and notes how the parameters lead there. Nobody can tell of anything
// but points, curves and surfaces.
bool HyxTransfoManager::IsMovedInput(HyxAssociation& association, const HyxIQelObject& image) const {
  const HyxIQelObject& input = *association.GetIn();
  // The map is stored only after a successful comparison, so a failed one leaves the association
  // as it was.
  if (input.IsATypeOf(HyxSurfaceType)) {
    HyxMathTransformation2D map;
    const auto& surface = static_cast<const HyxSurface&>(input);
    if (!surface.IsConfused(*_transformation, static_cast<const HyxSurface*>(&image), &map)) return false;
    association.SetTransfoUV(map);
    return true;
  }
  if (input.IsATypeOf(HyxCurveType)) {
    HyxMathTransformation1D map;
    const auto& curve = static_cast<const HyxCurve&>(input);
    if (!curve.IsConfused(*_transformation, static_cast<const HyxCurve*>(&image), &map)) return false;
    association.SetTransfoW(map);
    return true;
  }
  // For other types the answer is no, so Renew drops their images when the transformation changes.
  if (!input.IsATypeOf(HyxPointType)) return false;
  const HyxMathPoint due = *_transformation * static_cast<const HyxPoint&>(input).GetMathPoint();
  // With a resolution of 0.001, an image 0.0005 away from the due place is accepted, and one 0.002
  // away isn't.
  return due.DistanceTo(static_cast<const HyxPoint&>(image).GetMathPoint()) <= GetToleranceObject().Resolution();
}

// Chooses the strategy once for the whole set. The non-linear case has to be asked first, because
// its constructor also sets _kind to SingleDuplicate and would otherwise end up with plain
// duplicates.
void HyxTransfoManager::CreateTransformation() {
  // The search has no bound of its own and needs at least one object in the map that still exists.
  int first = 0;
  while (_map->GetGeo(first)->IsNull()) ++first;   // in a copy-paste of several sets, those of others may have gone
  // The first object left decides for all whether the set comes from another factory.
  const bool isAcross = _map->GetGeo(first)->GetContainer(0, HyxQelImplicit) != GetFactory();
  using Strategy = HyxTransfoUnknown;
  if (_nonLinear)
    _strategy =
        std::make_unique<HyxTransfoNonLinear>(*this, isAcross ? Strategy::NonLinearAcross : Strategy::NonLinear);
  else if (_kind == SingleDuplicate)
    _strategy =
        std::make_unique<HyxTransfoDuplicate>(*this, isAcross ? Strategy::DuplicateAcross : Strategy::Duplicate);
  else if (_kind == FullDuplicate)
    _strategy =
        std::make_unique<HyxTransfoDuplicate>(*this, isAcross ? Strategy::DuplicateAllAcross : Strategy::DuplicateAll);
  else if (isAcross) _strategy = std::make_unique<HyxTransfoDuplicate>(*this, Strategy::ReplaceAcross);
  else if (_isSimilitude) _strategy = std::make_unique<HyxTransfoReplace>(*this, Strategy::ReplaceSimilar);
  else _strategy = std::make_unique<HyxTransfoAffine>(*this, Strategy::ReplaceAffine);
}

void HyxTransfoManager::SetStrategy(std::unique_ptr<HyxTransfoUnknown> strategy) { _strategy = std::move(strategy); }

// Runs

int HyxTransfoManager::RunOperator() {
  if (!_strategy) HyxRefuse("GeoObIntRunWithoutInput", "HyxTransfoManager::Run");
  // Renewing can take images away, so it must precede the search for associations that wait for
  // one.
  RenewOutdated();
  const std::vector<int> inputs = FindWaiting();
  bool isMoving = false;
  std::vector<HyxKept<HyxQelObject>> replacements;
  try {
    WithoutLeftovers([&] {
      _strategy->Run(inputs);
      BeforeMoves();
      isMoving = !_readyMoves.empty();
      // Without queued moves the run can end here, where WithoutLeftovers still covers a failure.
      // Otherwise its end has to wait until the objects are in their new places.
      if (!isMoving) EndRun(inputs);
      else HyxMemoryReserve::Fill();
      replacements = KeepReplacements(inputs);
    });
  } catch (...) {
    // Moves left in the queue would be applied by the next run along with its own.
    _readyMoves.clear();
    throw;
  }
  // The moves come first. What follows is done even if one of them fails, since the images exist
  // by now and listeners have to hear of them.
  HyxDoThenAlways([&] { ApplyReadyMoves(); },
                  [&] {
                    // Former images go only after the new ones have been made. If the run fails
                    // before this, they stay listed until a later run or the destructor removes
                    // them.
                    RemoveFormerImages();
                    HyxForEachDespiteErrors(replacements, [](const auto& image) {
                      // A listener that hears of one image may remove another or change its mode,
                      // so each is tested just before it is told of.
                      if (!image->IsRemoved() && image->IsExplicit()) image->IsCreated();   // tells of it
                    });
                    if (isMoving) EndRun(inputs);
                  });
  return 0;
}

// Whether the image is to be kept without being asked for, since it takes the place of its input. In another factory,
// one that is only there for others stays implicit.
bool HyxTransfoManager::BecomesExplicit(const HyxAssociation& association) const {
  // Only these managers put images in the place of inputs. The non-linear case is named apart
  // because its _kind says SingleDuplicate.
  if (!_isTargetExplicit || (_kind != Replace && !_nonLinear)) return false;
  const HyxIQelObject* const image = association.GetOut();
  if (!image || image->IsNull() || image->IsExplicit() || image == association.GetIn()) return false;
  return _strategy->GetCode() != HyxTransfoUnknown::ReplaceAcross || association.IsImageWanted();
}

// Makes the new images explicit, and answers those. Listeners hear of them only afterwards: who hears of the first may
// work with all of them, and save the model, which removes what is implicit and not in use.
std::vector<HyxKept<HyxQelObject>> HyxTransfoManager::KeepReplacements(const std::vector<int>& inputs) const {
  std::vector<HyxKept<HyxQelObject>> replacements;
  for (const int i : inputs) {
    const HyxAssociation& association = *_map->GetAssoc(i);
    if (BecomesExplicit(association)) replacements.push_back(HyxKeep(association.GetOut()->IsQelKb()));
  }
  for (const auto& image : replacements) image->SetModeUntold(HyxQelExplicit);
  return replacements;
}

// Listeners hear of each object once, when all is moved. They may have removed some since the moves were made ready.
void HyxTransfoManager::ApplyReadyMoves() {
  // Moving the vector out leaves the member empty, so a run that a listener starts doesn't find
  // these moves again.
  const std::vector<std::unique_ptr<ReadyMove>> moves = std::move(_readyMoves);
  const auto forEachLeft = [&](auto action) {
    HyxForEachDespiteErrors(moves, [&](const auto& move) {
      if (!move->GetObject().IsRemoved()) action(*move);
    });
  };
  // Two passes are needed. With objects A and B, both are moved before A is told of; in a single
  // pass the listeners of A would still see B in its old place.
  HyxDoThenAlways([&] { forEachLeft([](ReadyMove& move) { move.Apply(); }); },
                  [&] { forEachLeft([](const ReadyMove& move) { move.GetObject().HyxQelObject::IsModified(); }); });
}

void HyxTransfoManager::MoveWhenDone(std::unique_ptr<ReadyMove> move) { _readyMoves.push_back(std::move(move)); }

void HyxTransfoManager::SetTransformation(const HyxMathTransformation& transformation) {
  if (!CanChangeTransformation() || IsInMultiCopyPaste())
    HyxRefuse("GeoObIntFixedTransformation", "HyxTransfoManager::SetTransformation");
  Analyse(transformation);
  ForgetUnmovedCopies();
  // Nothing is computed here. The next run renews the associations, and _firstWaiting goes back to
  // 0 so that it also looks at those that were finished.
  for (int i = 0; i < _map->Size(); ++i) _map->GetAssoc(i)->SetOutdated(true);
  _firstWaiting = 0;
}

bool HyxTransfoManager::CanChangeTransformation() const {
  // Replace may have moved its inputs in place, so they no longer show the state from which
  // another transformation would have to start.
  if (!_transformation || _kind == Replace) return false;
  using Strategy = HyxTransfoUnknown;
  // Before the first input there is no strategy, and the transformation is still open. Later, only
  // duplicates within one factory allow a change.
  return !_strategy || _strategy->GetCode() == Strategy::Duplicate || _strategy->GetCode() == Strategy::DuplicateAll;
}

// Makes the next run like that of a new manager with the same inputs.
void HyxTransfoManager::RenewOutdated() {
  for (int i = _firstWaiting; i < _map->Size(); ++i)
    if (_map->GetAssoc(i)->IsOutdated()) Renew(*_map->GetAssoc(i));
}

// Leaves nothing but a given image that fits the new transformation.
void HyxTransfoManager::Renew(HyxAssociation& association) {
  // This must come before the image is let go below, or nothing would be left to remove it by.
  if (association.IsImageForOthers()) _formerImages.push_back(HyxKeep(association.GetOut()));
  // The old answers go before IsMovedInput notes new ones, since a reset afterwards would wipe out
  // the new parameter map.
  association.Reset(HyxAssociation::ResetAnswers | HyxAssociation::ResetCounts | HyxAssociation::ResetBox);
  HyxIQelObject* const given = association.GetOut();
  // Either object may have been removed since the last run, and a removed one can't be compared.
  const bool isThere = given && !given->IsNull() && !association.GetIn()->IsNull();
  association.GiveImage(isThere && IsMovedInput(association, *given) ? given : nullptr);
  association.SetOutdated(false);
}

void HyxTransfoManager::RemoveFormerImages() {
  // The list is empty before the first removal, so a further call doesn't try the same images
  // again.
  const std::vector<HyxKept<HyxIQelObject>> images = std::move(_formerImages);
  HyxForEachDespiteErrors(images, [](const auto& image) { RemoveOwnWork(image.get()); });
}

void HyxTransfoManager::RemoveWhatNobodyNeeds() {
  if (!_strategy || IsInMultiCopyPaste()) return;   // the transaction removes its images itself
  // What was only made for others comes first, since it may stand on images that a later run has replaced.
  for (int i = 0; i < _map->Size(); ++i) {
    const HyxAssociation& association = *_map->GetAssoc(i);
    if (association.IsImageForOthers()) HyxIgnoringErrors([&] { RemoveOwnWork(association.GetOut()); });
  }
  std::vector<HyxIQelObject*> replaced;
  // If the search fails, the list stays empty and all sources are kept.
  if (_strategy->ReplacesSources())
    HyxIgnoringErrors([&] { HyxMemoryReserve::Finish([&] { replaced = HyxFindReplacedSources(*_map); }); });
  // Each removal stands alone, so one that fails doesn't hold up the others. The list has users
  // first: once a wall is gone, the line under it may be free to go too.
  for (HyxIQelObject* const source : replaced) HyxIgnoringErrors([&] { RemoveUnlessUsed(source); });
}

// Images and their parameters

void HyxTransfoManager::Compute(HyxGeometry* geometry, HyxGeometry*& image) {
  // The qualified name calls the method of this class even where a derived class overrides it.
  image = static_cast<HyxGeometry*>(HyxTransfoManager::ComputeImage(geometry));
}
void HyxTransfoManager::ComputeUV(HyxSurface* surface, HyxSurface*& image, const HyxMathTransformation2D*& map) {
  HyxAssociation& association = RequireAssociation(surface, "HyxTransfoManager::ComputeUV");
  // The image comes first, because making it resets the answers of the association and may set new
  // ones. A map fetched earlier could belong to a former image.
  image = static_cast<HyxSurface*>(_strategy->ComputeImage(association));
  association.GetTransfoUV(map);
}
void HyxTransfoManager::ComputeW(HyxCurve* curve, HyxCurve*& image, const HyxMathTransformation1D*& map) {
  HyxAssociation& association = RequireAssociation(curve, "HyxTransfoManager::ComputeW");
  image = static_cast<HyxCurve*>(_strategy->ComputeImage(association));
  association.GetTransfoW(map);
}
HyxIQelObject* HyxTransfoManager::ComputeImage(HyxIQelObject* object) {
  HyxAssociation& association = RequireAssociation(object, "HyxTransfoManager::Compute");
  return _strategy->ComputeImage(association);
}

// Takes an input curve or the image of one. For an input the image is made if need be; for any
// other curve the reverse map is searched. The answer is 0, with the map pointer untouched, if the
// curve is neither.
int HyxTransfoManager::RetrieveTransfoW(HyxCurve* curve, const HyxMathTransformation1D*& map) {
  if (_map->Locate(curve)) {
    HyxCurve* image;
    ComputeW(curve, image, map);
    return 1;
  }
  // The reverse map is built only on demand. From then on NoteImageOfCurve adds each new image, so
  // it needn't be built again.
  if (!_imagesOfCurves) {
    _imagesOfCurves = std::make_unique<HyxMapGeoToAssoc>(_map->Size());
    for (int i = 0; i < _map->Size(); ++i) NoteImageOfCurve(*_map->GetAssoc(i));
  }
  const HyxAssociation* const association = _imagesOfCurves->Locate(curve);
  if (!association || association->GetOut() != curve) return 0;   // it may have got another image since
  association->GetTransfoW(map);
  return 1;
}

void HyxTransfoManager::NoteImageOfCurve(HyxAssociation& association) {
  if (!_imagesOfCurves || !association.GetOut() || !association.GetIn()->IsATypeOf(HyxCurveType)) return;
  // A former image may have been where this one is now.
  if (!_imagesOfCurves->SetAssoc(association.GetOut(), &association))
    _imagesOfCurves->Insert(association.GetOut(), &association);
}

// Answers something unmoved that an image can be built on. In the target factory, Replace and
// non-linear managers use the source itself, and so does a single duplicate under the identity if
// the source isn't in the map. A single duplicate under a translation gets a copy, as does any
// source from another factory.
HyxGeometry* HyxTransfoManager::GetUnmoved(HyxGeometry* source) {
  const bool isOfTarget = source->GetContainer(0, HyxQelImplicit) == GetFactory();
  const bool makesDuplicates = !_nonLinear && GetEffectiveType() != Replace;
  const bool isMereSupport = !_map->Locate(source);
  const bool isShared = _kind == SingleDuplicate && _isIdentity && isMereSupport;
  if (isOfTarget && (!makesDuplicates || isShared)) return source;
  // This is a reference, so copies made here stay with the extension, and later calls use the same
  // collection.
  std::unique_ptr<HyxUnmovedCopies>& copies = GetCloneExtension().UnmovedCopies();
  if (!copies) copies = std::make_unique<HyxUnmovedCopies>(GetFactory(), _configuration.get());
  return static_cast<HyxGeometry*>(copies->Get(source));
}

void HyxTransfoManager::ForgetUnmovedCopies() {
  // Taking the copies out first leaves the extension without any, so the next GetUnmoved starts a
  // new collection.
  const std::unique_ptr<HyxUnmovedCopies> copies = std::move(GetCloneExtension().UnmovedCopies());
  if (copies) copies->LeaveToImages(*_map);
}

void HyxTransfoManager::ForgetMap() {
  // The reverse map points to associations of the main map, so it must not outlive them.
  _imagesOfCurves.reset();
  HyxCloneManager::ForgetMap();
}

void HyxTransfoManager::SetTransfoUV(HyxSurface* surface, const HyxMathTransformation2D& map) {
  RequireAssociation(surface, "HyxTransfoManager::SetTransfoUV").SetTransfoUV(map);
}
const HyxMathTransformation2D* HyxTransfoManager::GetTransfoUV(const HyxSurface* surface) const {
  const HyxMathTransformation2D* map;
  RequireAssociation(surface, "HyxTransfoManager::GetTransfoUV").GetTransfoUV(map);
  return map;
}
void HyxTransfoManager::SetTransfoW(HyxCurve* curve, const HyxMathTransformation1D& map) {
  RequireAssociation(curve, "HyxTransfoManager::SetTransfoW").SetTransfoW(map);
}
void HyxTransfoManager::RefuseImageUnder(const HyxGeometry* object, const char* message) const {
  constexpr const char* method = "HyxTransfoManager::CheckBox";
  const HyxAssociation& association = RequireAssociation(object, method);
  // Only inputs are held to this rule; linked objects pass, as does everything when images aren't
  // checked.
  if (!_checksImages || association.GetInputType() == HyxAssociation::Linked) return;
  HyxListPtrHyxIQelObject below;
  association.GetIn()->GetLinks(below, HyxQelAllLinks);
  for (const HyxIQelObject* const support : below) {
    const HyxAssociation* const known = _map->Locate(support);
    // The refusal names the support and its given image, not the object that was asked about.
    if (known && known->IsImageGiven()) HyxRefuse(message, method, known->GetIn(), known->GetOut());
  }
}
void HyxTransfoManager::AddToBoxUV(HyxSurface* surface, const HyxSurLimits& part) {
  RequireAssociation(surface, "HyxTransfoManager::AddToBoxUV").AddToBoxUV(part);
}
void HyxTransfoManager::AddToBoxW(HyxCurve* curve, const HyxCrvLimits& part) {
  RequireAssociation(curve, "HyxTransfoManager::AddToBoxW").AddToBoxW(part);
}

// The transformation

void HyxTransfoManager::GetMathTransformation(const HyxMathTransformation*& transformation) const {
  transformation = _transformation ? &*_transformation : nullptr;
}
void HyxTransfoManager::GetMathNonLinearTransformation(const HyxMathNonLinearTransformation*& transformation) const {
  transformation = _nonLinear.get();
}
void HyxTransfoManager::GetMathTransformationInverse(const HyxMathTransformation*& inverse) const {
  HyxMathTransformation found;
  // The inverse is worked out at the first request and kept. The answer is null for a non-linear
  // manager and for a transformation that has no inverse.
  if (!_inverse && _transformation && _transformation->Inverse(found) == HyxMathSuccess) _inverse = found;
  inverse = _inverse ? &*_inverse : nullptr;
}

// The ratio is written only for a similitude, so callers have to set a value of their own
// beforehand.
bool HyxTransfoManager::IsSimilitude(double* ratio) const {
  if (_isSimilitude && ratio) *ratio = _ratio;
  return _isSimilitude;
}
bool HyxTransfoManager::IsInvariant(HyxGeometry* geometry) const {
  const HyxAssociation& association = RequireAssociation(geometry, "HyxTransfoUnknown::IsModified");
  // An object without an image isn't called invariant, since nothing has been decided about it
  // yet.
  return association.GetOut() && association.GetModification() == HyxAssociation::No;
}

bool HyxTransfoManagerFixed(const HyxCloneManager* manager, int behaviour) {
  constexpr int lowByte = 0xFF;
  // Only the low byte switches this on, whatever the version level: 0x101 does, 0x100 doesn't.
  if (HyxSettings::Get().QelSimilitudeIsoUnitON & lowByte) return true;
  const int level = GetQelLevel(manager->GetSoftwareConfiguration(), "");
  // A behaviour of 1 or more asks for the level of the similitude change, and 0 or less for that
  // of offset surfaces.
  return level >=
         (behaviour >= 1 ? HyxQelVersionLevel_Transfo_IsoSimilitudeFixed : HyxQelVersionLevel_Transfo_OffsetSurface);
}

bool HyxIsoSimilitudeFixed(const HyxTransfoManager* manager) {
  double ratio = 1;
  // A scaling by 2 passes. One by -1 doesn't, since its ratio is kept as 1 and no size changes.
  return HyxTransfoManagerFixed(manager, 1) && manager->IsSimilitude(&ratio) && ratio != 0 && ratio != 1;
}

/*
 * Holds what a clone manager needs beyond its map: the multi copy transaction it may have joined,
 * the checks between source and target factory, conversion for an older target version, and
 * attributes to be cloned later. The manager calls in as its work proceeds: joining and factory
 * checks when inputs are added, conversion before and after copying, attributes at the end. Some
 * state, such as the reframe link and the unmoved copies, comes from the transaction once one is
 * joined.
 */
#include "HyxExtCloneManager.h"
#include "../Records/HyxExtCloneExplicitAssoc.h"
#include "HyxAssociation.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxGeometricalServicesToTopologicalExtensions.h"
#include "HyxQelDebug.h"
#include "HyxQelMultiCopyPasteTransaction.h"
#include "HyxQelObject.h"
#include "HyxQelnull.h"
#include "HyxTalvexError.h"
#include "HyxUnmovedCopies.h"

using Services = HyxGeometricalServicesToTopologicalExtensions;

namespace {

// The size reaches both ways from the origin: a size of 1000 covers -1000 to 1000 on each axis.
HyxMathBox ModelBox(double size) { return {-size, size, -size, size, -size, size}; }

// Moves the eight corners and boxes them again. The result contains the moved box but can be
// larger than its content: a unit square turned by 45 degrees gets a box about 1.41 wide.
HyxMathBox Moved(const HyxMathBox& box, const HyxMathTransformation& transformation) {
  HyxMathBox moved;
  for (const double x : {box.Low.x, box.High.x})
    for (const double y : {box.Low.y, box.High.y})
      for (const double z : {box.Low.z, box.High.z}) moved.AddInside(transformation * HyxMathPoint(x, y, z));
  return moved;
}

HyxUnicodeString TextOf(double size) { return HyxUnicodeString::Format("%.0f", size); }

// The largest distance from the origin along an axis, so a box from -300 to 120 on all axes gives
// 300. This is the figure to compare with a model size.
double Reach(const HyxMathBox& box) {
  return std::max({0.0, std::abs(box.Low.x), std::abs(box.Low.y), std::abs(box.Low.z), std::abs(box.High.x),
                   std::abs(box.High.y), std::abs(box.High.z)});
}

// Whether the scaling just makes up for the scales of the two factories.
bool IsConversion(const HyxMathTransformation& transformation, const HyxTolerance& source, const HyxTolerance& target) {
  HyxMathPoint centre;
  double ratio;
  // Scaling about another point would also shift the model, so the centre has to lie at the origin
  // within the source tolerance.
  if (!transformation.IsScaling(centre, ratio) || !(centre.DistanceTo(HyxMathO) < source.AbsoluteEpsilon()))
    return false;
  // With resolutions of 0.001 in the source and 0.01 in the target, a ratio of 10 gives 0.01 /
  // 0.001 / 10 = 1 and is a plain conversion; a ratio of 5 gives 2 and is not.
  return std::abs(1 - target.Resolution() / source.Resolution() / ratio) < source.RelativeEpsilon();
}

// Whether a length of 1 means something else in the other factory.
bool HaveOtherUnits(const HyxGeoFactoryProtected& source, const HyxGeoFactoryProtected& target) {
  return std::abs(source.GetUnit() - target.GetUnit()) > HyxTolerance::RelativeEpsilon();
}

// Whether the target could hold what the source can, as far as sizes go. If it can, its tolerances must be the same.
bool IsLargeEnough(const HyxGeoFactoryProtected& source, const HyxGeoFactoryProtected& target) {
  // Both comparisons are relative. Equal sizes give larger = 0 and pass, while a target of 1000
  // for a source of 2000 gives -0.5 and does not.
  const double epsilon = source.GetToleranceObject().RelativeEpsilon();
  const double larger = target.GetModelSize() / source.GetModelSize() - 1;
  const double coarser = target.GetToleranceObject().Scale() / source.GetToleranceObject().Scale() - 1;
  return std::abs(coarser) <= epsilon && larger >= -epsilon;
}

// Copies what has passed a C1 modeler are marked, and the mark goes with them.
void CarryC1Mark(HyxGeoFactory* source, HyxGeoFactory* target) {
  if (HyxQelDebug::HasBeenDone(source, HyxQelFactoryC1) && !HyxQelDebug::HasBeenDone(target, HyxQelFactoryC1))
    HyxQelDebug::DefineIsDoing(target, HyxQelFactoryC1);
}

// An object within the source model must fit the target entirely when that is demanded. One that
// already reached beyond its source model just has to touch the target. For a source of 1000 and a
// target of 100, a box up to 300 is refused, but one from 0 to 1500 passes. An empty box is not
// checked.
void CheckModelSize(HyxGeometry& geometry, const HyxMathTransformation* transformation, double sourceSize,
                    double targetSize, bool mustFitWhole) {
  HyxMathBox box = geometry.GetBoundingBox();
  if (box.IsEmpty()) return;
  // Has to be decided before the box is moved, as the source model concerns the object where it
  // stands now.
  const bool isInSource = ModelBox(sourceSize).IsContaining(box);
  if (transformation) box = Moved(box, *transformation);
  if (isInSource && mustFitWhole && !ModelBox(targetSize).IsContaining(box))
    HyxExtCloneManager::RaiseTooLarge(geometry, transformation, targetSize);
  if (!isInSource && !ModelBox(targetSize).IsIntersecting(box))
    HyxGeoObInError::Raise("GeoObInIncompatibleModelSize_ERR_1013", TextOf(targetSize));
}

}

// Nulls are removed first because the loop calls each attribute. The references taken here are
// released by the destructor from the same list.
HyxExtClonableAttributes::HyxExtClonableAttributes(HyxIQelObject* origin, HyxIQelObject* destination,
                                                   const HyxListPtrHyxQelAttribute& attributes)
    : _origin(HyxKeep(origin)), _destination(HyxKeep(destination)), _attributes(attributes) {
  _attributes.RemoveNulls();
  for (HyxQelAttribute* const attribute : _attributes) attribute->AddAttrRef();
}

HyxExtClonableAttributes::~HyxExtClonableAttributes() {
  for (HyxQelAttribute* const attribute : _attributes) attribute->ReleaseAttrRef();
}

HyxExtCloneManager::HyxExtCloneManager() : HyxExtGeoOperator(nullptr) {}

HyxExtCloneManager::~HyxExtCloneManager() {
  FlushTabClonableAttributes();
  if (_transaction) _transaction->Leave(*this);
}

// Joins at most once. If no transaction is open, or it does not accept this copy, the caller's map
// stays as it is and the manager works alone.
void HyxExtCloneManager::TestAndInitMultiCopyPaste(HyxSoftwareConfiguration* configuration, HyxGeoFactory* source,
                                                   HyxGeoFactory* target, const HyxMathTransformation* transformation,
                                                   HyxCloneManagerType type, short& onlyBodies,
                                                   HyxMapGeoToAssoc*& map) {
  if (_transaction) return;
  HyxQelMultiCopyPasteTransaction* const open = HyxQelMultiCopyPasteTransaction::GetOpen();
  if (!open) return;
  HyxMapGeoToAssoc* shared = nullptr;
  int isAccepted = 1;
  open->InitTransaction(source, target, configuration, transformation, type, onlyBodies, shared, isAccepted);
  if (!isAccepted) return;
  open->Join(*this);
  // The caller's own map is deleted but not any associations in it, so joining has to happen while
  // that map is still empty.
  delete std::exchange(map, shared);
}

void HyxExtCloneManager::SetOnlyBodiesInInput(short onlyBodies) {
  if (_transaction) _transaction->SetMode(onlyBodies);
}

// Compares the factories quietly at first, except for a nonlinear transformation, and judges the
// outcome case by case. Compatible tolerances end the check at once. A model that is merely
// smaller or larger goes straight to the size check.
void HyxExtCloneManager::TestInterFactoryCompatibity(int isFirst, HyxGeoFactory* source, HyxGeoFactory* target,
                                                     HyxIQelObject* object, unsigned char isIdentity,
                                                     const HyxMathNonLinearTransformation* nonLinear,
                                                     const HyxMathTransformation* transformation) {
  if (!source || !target || !object) HyxQelnull();
  if (isFirst) CarryC1Mark(source, target);
  const HyxGeoFactoryProtected& from = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(source);
  const HyxGeoFactoryProtected& to = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(target);
  const HyxQelTolerancesCompatibility compatibility = to.CompareTolerances(source, /*raise=*/nonLinear != nullptr);
  if (compatibility == HyxQelTolerancesCompatible) return;

  const bool hasSameTolerances =
      compatibility == HyxQelTolerancesSmallerModel || compatibility == HyxQelTolerancesLargerModel;
  if (!hasSameTolerances) {
    const bool isScaling = transformation && !transformation->IsIsometry();
    // A scaling that just converts between the two factories ends the check here, without marking
    // a scale change and without looking at sizes.
    if (isScaling && IsConversion(*transformation, from.GetToleranceObject(), to.GetToleranceObject())) return;
    // The comparison is repeated with raise set when the scaling is no conversion, the units
    // differ, or the target has the same scale and enough room. Other differences go on to the
    // size check.
    if (isScaling || HaveOtherUnits(from, to) || IsLargeEnough(from, to)) to.CompareTolerances(source, /*raise=*/true);
  }
  if (isFirst) _isScaleChanging = true;
  // For an identity the transformation is left out. Fitting whole is demanded just for a smaller
  // target model.
  if (object->IsATypeOf(HyxGeometryType))
    CheckModelSize(static_cast<HyxGeometry&>(*object), isIdentity ? nullptr : transformation, from.GetModelSize(),
                   to.GetModelSize(), /*mustFitWhole=*/compatibility == HyxQelTolerancesSmallerModel);
}

// The message names how far the object reaches once moved, and the target size, both without
// decimals.
void HyxExtCloneManager::RaiseTooLarge(const HyxGeometry& object, const HyxMathTransformation* transformation,
                                       double targetSize) {
  const HyxMathBox box = object.GetBoundingBox();
  HyxGeoObInError::Raise("GeoObInIncompatibleModelSize_ERR_1011",
                         TextOf(Reach(transformation ? Moved(box, *transformation) : box)), TextOf(targetSize));
}

void HyxExtCloneManager::SetHyxQelObjectConvertAdapter(std::unique_ptr<HyxQelObjectConvertAdapter> adapter) {
  _adapter = std::move(adapter);
}

void HyxExtCloneManager::AddObjectToConvert(HyxIQelObject* object) {
  if (_adapter) _adapter->AddObjectsToConvert(HyxListPtrHyxIQelObject(&object, 1));
}

// Expects an object with a native implementation, as the result of IsQelKb is used directly.
void HyxExtCloneManager::ConvertIfTooNew(HyxIQelObject* object) {
  unsigned char mustStream = 1;
  if (!object->IsQelKb()->_IsStreamable(_targetVersion, mustStream)) AddObjectToConvert(object);
}

// The target version is set before converting, and replacements are asked for after it. Setting a
// replacement as the image keeps the later copy from cloning the object; an object not yet in the
// map is added as an input together with its replacement.
void HyxExtCloneManager::ConvertHyxBackIncompatibleObjects(HyxMapGeoToAssoc& map) {
  if (!_adapter) return;
  HyxCloneManager& manager = HyxRequired(GetManager());
  _adapter->SetTargetVersion(&_targetVersion);
  _adapter->Convert();
  HyxListPtrHyxIQelObject replaced;
  _adapter->GetObjectsToReplace(replaced);
  replaced.RemoveNulls();
  for (HyxIQelObject* const object : replaced) {
    HyxIQelObject* replacement = _adapter->GetReplacement(*object);
    if (!replacement) continue;
    void* known;
    const int position = map.LocateItem(replacement, known);
    // The replacement is itself an object to be copied, so it is copied first with its supports
    // and its image is used in its place. Otherwise the result would refer to the source object.
    if (position >= 0) {
      manager.CopyWithSupports({position});
      replacement = static_cast<const HyxAssociation*>(known)->GetOut();
    }
    if (HyxAssociation* const association = map.Locate(object)) association->SetOut(replacement);
    else manager.Add(object, replacement);
  }
}

// Handles the opposite case to the step before copying: objects for which the adapter has no
// replacement. Their ordinary clones exist by now and are converted themselves.
void HyxExtCloneManager::ReplaceIncompatibleByCloneImage(const HyxMapGeoToAssoc& map) {
  if (!_adapter) return;
  HyxListPtrHyxIQelObject replaced, images;
  _adapter->GetObjectsToReplace(replaced);
  replaced.RemoveNulls();
  for (HyxIQelObject* const object : replaced) {
    const HyxAssociation* const association = _adapter->GetReplacement(*object) ? nullptr : map.Locate(object);
    if (association && association->GetOut()) images.Append(association->GetOut());
  }
  _adapter->ConvertImages(images);
}

// Turns the pairs round: A with image B becomes input B with image A. Entries without an image are
// left out. The pairs go through Add, so its checks on input, image and factories apply in the
// other manager too.
void HyxExtCloneManager::FillCloneWithReverseAssoc(HyxCloneManager* other) {
  if (!other || !GetManager()) return;
  const HyxMapGeoToAssoc& map = *GetManager()->_map;
  for (int i = 0; i < map.Size(); ++i) {
    const HyxAssociation& association = *map.GetAssoc(i);
    if (association.GetOut()) other->Add(association.GetOut(), association.GetIn());
  }
}

// The list holds plain pointers; the reports stay until FlushTabClonableAttributes deletes them.
void HyxExtCloneManager::TodoReportClonableAttribute(HyxIQelObject* origin, HyxIQelObject* destination,
                                                     const HyxListPtrHyxQelAttribute& attributes) {
  if (!_attributes) _attributes = std::make_unique<HyxListPtrHyxExtClonableAttributes>();
  _attributes->Append(new HyxExtClonableAttributes(origin, destination, attributes));
}

void HyxExtCloneManager::FlushTabClonableAttributes() {
  // Taken out of the member first, so that the extension no longer refers to the reports while
  // they are being deleted.
  const auto reports = std::move(_attributes);
  if (reports)
    for (const HyxExtClonableAttributes* const report : *reports) delete report;
}

void HyxExtCloneManager::WriteImprintReport(HyxQelJournalList*& journal, HyxQelJournal::Type type,
                                            unsigned char withInfo) {
  Services* const services = journal && _attributes ? Services::GetServices() : nullptr;
  if (services) services->WriteImprintReport(*_attributes, journal, type, withInfo);
}

// Takes its own link first, then the transaction's, and creates one if neither exists. The result
// is remembered, so later calls return the same link.
HyxQelAttrReframeDesignLimits* HyxExtCloneManager::GetReframeAnchorLink() {
  if (_anchor.Get()) return _anchor.Get();
  HyxQelAttrReframeDesignLimits* shared = _transaction ? _transaction->GetReframeAnchorLink() : nullptr;
  if (!shared) shared = HyxQelAttrReframeDesignLimits::CreateReframeLink(nullptr, nullptr, nullptr);
  SetReframeAnchorLink(shared);
  return shared;
}

void HyxExtCloneManager::SetReframeAnchorLink(HyxQelAttrReframeDesignLimits* link) { _anchor = HyxReframeAnchor(link); }

// Returns a reference to the owner itself. It changes from this extension's pointer to the
// transaction's on joining, so it should be asked for anew rather than kept.
std::unique_ptr<HyxUnmovedCopies>& HyxExtCloneManager::UnmovedCopies() {
  return _transaction ? _transaction->_unmovedCopies : _unmovedCopies;
}

// Switching on requires a geometric operator to be present; switching off does not.
void HyxExtCloneManager::SetGeometriesAreIdentical(unsigned char on) {
  if (on && !GetGMOperator()) HyxQelnull();
  _areIdentical = on != 0;
}

#include "HyxTransfoManager.h"
#include "HyxAssociation.h"
#include "HyxCurve.h"
#include "HyxExtCloneManager.h"
#include "HyxGuards.h"
#include "HyxQelObject.h"
#include "HyxSurface.h"
#include "HyxTalvexError.h"
#include "HyxTransfoUnknown.h"
#include "HyxVd_CheckupTables.h"

HyxTransfoManager::HyxTransfoManager(const HyxMathTransformation& transformation, HyxGeoFactory* target,
                                     HyxTransfoManagerType type, HyxSoftwareConfiguration* configuration)
    : HyxCloneManager(target, HyxCloneMoving, configuration), _kind(type) {
  Analyse(transformation);
}

HyxTransfoManager::HyxTransfoManager(const HyxMathNonLinearTransformation& transformation, HyxGeoFactory* target,
                                     HyxSoftwareConfiguration* configuration)
    : HyxCloneManager(target, HyxCloneMoving, configuration), _nonLinear(transformation.Duplicate()),
      _kind(SingleDuplicate) {}

HyxTransfoManager::~HyxTransfoManager() = default;

void HyxTransfoManager::Analyse(const HyxMathTransformation& transformation) {
  _transformation = transformation;
  _inverse.reset();
  double signedRatio = 1;
  _isSimilitude = transformation.IsSimilitude(&signedRatio);
  const double determinant = transformation.Determinant();
  _orientation = determinant > 0 ? 1 : determinant < 0 ? -1 : 0;
  _ratio = _isSimilitude ? std::abs(signedRatio) : 1;
  HyxMathPoint centre;
  double scale;
  _isIdentity = _isSimilitude && transformation.IsScaling(centre, scale) && scale == 1;
}

const HyxString* HyxTransfoManager::GetOperatorId() {
  static const HyxString id(HyxVd_CheckupTables::SpecificOperator::TransfoManager);
  return &id;
}

void HyxTransfoManager::Add(HyxIQelObject* given, HyxIQelObject* givenImage) {
  HyxIQelObject* const input = CheckedInput(given, "HyxCloneManager::Add");
  HyxIQelObject* const image = CheckedImage(givenImage);
  CheckSource(input, _isIdentity, _nonLinear.get(), _transformation ? &*_transformation : nullptr);
  if (!_map->Locate(input)) Enter(input, Associate(input, image, /*isLinked=*/false));
  if (!_strategy) CreateTransformation();
}

std::unique_ptr<HyxAssociation> HyxTransfoManager::Associate(HyxIQelObject* input, HyxIQelObject* image,
                                                             bool isLinked) const {
  const auto type = isLinked ? HyxAssociation::Linked : HyxAssociation::Explicit;
  if (input->IsATypeOf(HyxSurfaceType)) return std::make_unique<HyxAssociation2D>(input, image, nullptr, type, 0);
  if (input->IsATypeOf(HyxCurveType)) return std::make_unique<HyxAssociation1D>(input, image, nullptr, type, 0);
  if (!input->IsATypeOf(HyxGeometryType))
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::InvalidMethodCall, "HyxTransfoManager::Add");
  return std::make_unique<HyxAssociation>(input, image, type, 0);
}

void HyxTransfoManager::CreateTransformation() {
  HyxGeoFactory* const source = _map->GetGeo(0)->GetContainer(0, HyxQelImplicit);
  const bool isAcross = source != GetFactory();
  using Strategy = HyxTransfoUnknown::Strategy;
  const auto choose = [&]() -> Strategy {
    if (_nonLinear) return isAcross ? Strategy::NonLinearAcross : Strategy::NonLinear;
    if (_kind == SingleDuplicate) return isAcross ? Strategy::DuplicateAcross : Strategy::Duplicate;
    if (_kind == FullDuplicate) return isAcross ? Strategy::DuplicateAllAcross : Strategy::DuplicateAll;
    if (isAcross) return Strategy::ReplaceAcross;
    return _isSimilitude ? Strategy::ReplaceSimilar : Strategy::ReplaceAffine;
  };
  _strategy = std::make_unique<HyxTransfoUnknown>(*this, choose());
}

int HyxTransfoManager::RunOperator() {
  if (!_strategy) HyxTalvexInternalError::Raise(HyxTalvexInternalError::InvalidMethodCall, "HyxTransfoManager::Run");
  const std::vector<int> inputs = GetWaitingInputs();
  _readyMoves.clear();
  WithoutLeftovers([&] { _strategy->Run(inputs); });
  ApplyReadyMoves();
  return 0;
}

// Listeners hear of each object once, when all is moved.
void HyxTransfoManager::ApplyReadyMoves() {
  const std::vector<std::unique_ptr<ReadyMove>> moves = std::move(_readyMoves);
  HyxDoThenAlways([&] { HyxForEachDespiteErrors(moves, [](const auto& move) { move->Apply(); }); },
                  [&] {
                    HyxForEachDespiteErrors(moves, [](const auto& move) {
                      if (!move->GetObject().IsRemoved()) move->GetObject().HyxQelObject::IsModified();
                    });
                  });
}

void HyxTransfoManager::MoveWhenDone(std::unique_ptr<ReadyMove> move) { _readyMoves.push_back(std::move(move)); }

void HyxTransfoManager::Compute(HyxGeometry* geometry, HyxGeometry*& image) {
  image =
      static_cast<HyxGeometry*>(_strategy->ComputeImage(RequireAssociation(geometry, "HyxTransfoManager::Compute")));
}
void HyxTransfoManager::ComputeUV(HyxSurface* surface, HyxSurface*& image, const HyxMathTransformation2D*& map) {
  HyxAssociation& association = RequireAssociation(surface, "HyxTransfoManager::ComputeUV");
  image = static_cast<HyxSurface*>(_strategy->ComputeImage(association));
  association.GetTransfoUV(map);
}
void HyxTransfoManager::ComputeW(HyxCurve* curve, HyxCurve*& image, const HyxMathTransformation1D*& map) {
  HyxAssociation& association = RequireAssociation(curve, "HyxTransfoManager::ComputeW");
  image = static_cast<HyxCurve*>(_strategy->ComputeImage(association));
  association.GetTransfoW(map);
}
HyxIQelObject* HyxTransfoManager::ComputeImage(HyxIQelObject* object) {
  return _strategy->ComputeImage(RequireAssociation(object, "HyxTransfoManager::Compute"));
}

HyxGeometry* HyxTransfoManager::GetUnmoved(HyxGeometry* source) {
  if (source->GetContainer(0, HyxQelImplicit) == GetFactory()) return source;
  if (!_unmovedCopies)
    _unmovedCopies = std::make_unique<HyxCloneManager>(GetFactory(), HyxCloneAll, _configuration.get());
  _unmovedCopies->Add(source);
  _unmovedCopies->Run();
  return static_cast<HyxGeometry*>(_unmovedCopies->ReadImage(source));
}

int HyxTransfoManager::RetrieveTransfoW(HyxCurve* curve, const HyxMathTransformation1D*& map) {
  HyxAssociation* const association = _map->Locate(curve);
  if (!association) return 0;
  HyxCurve* image;
  ComputeW(curve, image, map);
  return 1;
}

void HyxTransfoManager::SetTransfoUV(HyxSurface* surface, const HyxMathTransformation2D& map) {
  RequireAssociation(surface, "HyxTransfoManager::SetTransfoUV").SetTransfoUV(map);
}
void HyxTransfoManager::SetTransfoW(HyxCurve* curve, const HyxMathTransformation1D& map) {
  RequireAssociation(curve, "HyxTransfoManager::SetTransfoW").SetTransfoW(map);
}
void HyxTransfoManager::AddToBoxUV(HyxSurface* surface, const HyxSurLimits& part) {
  RequireAssociation(surface, "HyxTransfoManager::AddToBoxUV").AddToBoxUV(part);
}
void HyxTransfoManager::AddToBoxW(HyxCurve* curve, const HyxCrvLimits& part) {
  RequireAssociation(curve, "HyxTransfoManager::AddToBoxW").AddToBoxW(part);
}

void HyxTransfoManager::GetMathTransformation(const HyxMathTransformation*& transformation) const {
  transformation = _transformation ? &*_transformation : nullptr;
}
void HyxTransfoManager::GetMathNonLinearTransformation(const HyxMathNonLinearTransformation*& transformation) const {
  transformation = _nonLinear.get();
}
void HyxTransfoManager::GetMathTransformationInverse(const HyxMathTransformation*& inverse) const {
  inverse = _inverse ? &*_inverse : nullptr;
}

bool HyxTransfoManager::IsSimilitude(double* ratio) const {
  if (_isSimilitude && ratio) *ratio = _ratio;
  return _isSimilitude;
}
bool HyxTransfoManager::IsInvariant(HyxGeometry* geometry) {
  HyxAssociation& association = RequireAssociation(geometry, "HyxTransfoUnknown::IsModified");
  _strategy->ComputeImage(association);
  return !association.GetModification();
}
void HyxTransfoManager::SetCheckInvariance(unsigned char on) {
  if (_strategy) _strategy->SetCheckInvariance(on);
}
void HyxTransfoManager::SetTransformation(const HyxMathTransformation& transformation) { Analyse(transformation); }

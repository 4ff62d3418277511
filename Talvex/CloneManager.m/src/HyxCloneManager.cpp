#include "HyxCloneManager.h"
#include "HyxAssociation.h"
#include "HyxExtCloneManager.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxGuards.h"
#include "HyxLinkGraph.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxQelJournalInfo.h"
#include "HyxQelJournalList.h"
#include "HyxQelValidObject.h"
#include "HyxQelnull.h"
#include "HyxRootContainerQel.h"
#include "HyxTalvexError.h"
#include "HyxVd_CheckupTables.h"

namespace {

constexpr int expectedInputs = 10;

HyxGeoFactory* ImplicitOf(HyxGeoFactory* factory) { return factory ? factory->GetImplicitGeoFactory() : nullptr; }

HyxQelJournalInfo* InfoOf(HyxQelJournal::Type type, unsigned char isWanted) {
  return isWanted && type == HyxQelJournal::Modification ? new HyxQelJournalInfo() : nullptr;
}

bool IsLinked(const HyxAssociation& association) { return association.GetInputType() != HyxAssociation::Explicit; }

}

HyxCloneManager::HyxCloneManager(HyxGeoFactory* target, HyxCloneManagerType type,
                                 HyxSoftwareConfiguration* configuration)
    : HyxCloneManager(nullptr, target, type, configuration) {}

HyxCloneManager::HyxCloneManager(HyxExtCloneManager* extension, HyxGeoFactory* target, HyxCloneManagerType type,
                                 HyxSoftwareConfiguration* configuration)
    : HyxQelOperator(ImplicitOf(target), extension ? extension : new HyxExtCloneManager()),
      _map(new HyxMapGeoToAssoc(expectedInputs)), _type(type), _isTargetExplicit(target != ImplicitOf(target)),
      _configuration(HyxKeep(configuration)) {
  SetResultStatus(1, 0);
}

HyxCloneManager::~HyxCloneManager() {
  if (GetCloneExtension()._transaction) return;   // which owns the map
  for (int i = _map->Size() - 1; i >= 0; --i) delete _map->GetAssoc(i);
  delete _map;
}

HyxExtCloneManager& HyxCloneManager::GetCloneExtension() const {
  return static_cast<HyxExtCloneManager&>(*RequireExtensible());
}

const HyxString* HyxCloneManager::GetOperatorId() {
  static const HyxString id(HyxVd_CheckupTables::SpecificOperator::CloneManager);
  return &id;
}

void HyxCloneManager::Add(HyxIQelObject* given, HyxIQelObject* givenImage) {
  HyxIQelObject* const input = CheckedInput(given, "HyxCloneManager::Add");
  HyxIQelObject* const image = CheckedImage(givenImage);
  HyxExtCloneManager& extension = GetCloneExtension();
  if (_map->Size() == 0) {
    extension.TestAndInitMultiCopyPaste(_configuration.get(), input->GetContainer(0, HyxQelImplicit), GetFactory(),
                                        nullptr, _type, _hasOnlyBodies, _map);
  }
  CheckSource(input, /*isIdentity=*/1, nullptr, nullptr);
  if (HyxAssociation* const known = _map->Locate(input)) {
    if (extension._transaction) known->AddReferenceForMultiCopy();
    return;
  }
  Enter(input, std::make_unique<HyxAssociation>(input, image, HyxAssociation::Explicit, 0));
}

HyxIQelObject* HyxCloneManager::CheckedInput(HyxIQelObject* given, const char* method) {
  if (!given) HyxTalvexInternalError::Raise(HyxTalvexInternalError::InvalidMethodCall, method);
  HyxQelValidObject(given);
  HyxIQelObject* const input = HyxQelObject::HyxQelNativeInterfaceImpl(given);
  if (!input) HyxTalvexInternalError::Raise(HyxTalvexInternalError::InvalidMethodCall, method);
  return input;
}

HyxIQelObject* HyxCloneManager::CheckedImage(HyxIQelObject* given) const {
  if (!given) return nullptr;
  HyxQelValidObject(given, 0, GetFactory());
  return HyxQelObject::HyxQelNativeInterfaceImpl(given);
}

void HyxCloneManager::CheckSource(HyxIQelObject* input, unsigned char isIdentity,
                                  const HyxMathNonLinearTransformation* nonLinear,
                                  const HyxMathTransformation* transformation) {
  HyxGeoFactory* const source = input->GetContainer(0, HyxQelImplicit);
  if (!source || source == GetFactory()) return;
  GetCloneExtension().TestInterFactoryCompatibity(_map->Size() == 0, source, GetFactory(), input, isIdentity, nonLinear,
                                                  transformation);
  if (source == _lastSource) return;
  HyxRootContainerQel::CheckCopyAuthentication(GetFactory(), source);
  _lastSource = source;
}

HyxAssociation* HyxCloneManager::Enter(HyxIQelObject* object, std::unique_ptr<HyxAssociation> association) {
  if (_map->Insert(object, association.get()) != 1) return nullptr;
  if (GetCloneExtension()._transaction) association->SetUnderMultiCopy(1);
  return association.release();
}

HyxAssociation& HyxCloneManager::RequireAssociation(const HyxIQelObject* object, const char* method) const {
  HyxAssociation* const association = _map->Locate(object);
  if (!association) HyxTalvexInternalError::Raise(HyxTalvexInternalError::InvalidMethodCall, method);
  return *association;
}

std::vector<int> HyxCloneManager::GetWaitingInputs() const {
  std::vector<int> inputs;
  for (int i = 0; i < _map->Size(); ++i) {
    const HyxAssociation& association = *_map->GetAssoc(i);
    if (!IsLinked(association) && !association.GetOut()) inputs.push_back(i);
  }
  return inputs;
}

int HyxCloneManager::RunOperator() {
  const std::vector<int> inputs = GetWaitingInputs();
  if (inputs.empty()) return 0;
  HyxExtCloneManager& extension = GetCloneExtension();
  if (extension._volatileVertices) extension._volatileVertices->RemoveAll();

  std::vector<HyxAssociation*> bodies;
  for (const int i : inputs) {
    if (_map->GetGeo(i)->IsATypeOf(HyxBodyType)) bodies.push_back(_map->GetAssoc(i));
    else _hasOnlyBodies = 0;
  }
  // A copy into another factory shares nothing.
  HyxGeoFactory* const source = _map->GetGeo(0)->GetContainer(0, HyxQelImplicit);
  if (!source) HyxTalvexInternalError::Raise(HyxTalvexInternalError::InvalidMethodCall, "HyxCloneManager::Run");
  if (_type == HyxCloneSharing && source != GetFactory()) _type = HyxCloneAll;

  HyxLinkGraph graph(*_map);
  const auto addLinked = [&](HyxIQelObject* object) {
    Enter(object, std::make_unique<HyxAssociation>(object, nullptr, HyxAssociation::Linked, 0));
  };
  for (const int i : inputs) graph.Add(i, addLinked);
  if (_type == HyxCloneSharing) FindShared(graph);
  WithoutLeftovers([&] {
    for (const int i : graph.SupportsFirst()) MakeImage(graph.AssociationOf(i));
  });
  EndRun(bodies);
  return 0;
}

// What stands on something that is copied, or must follow it, is copied too.
void HyxCloneManager::FindShared(const HyxLinkGraph& graph) const {
  std::vector<char> isCopied(_map->Size(), false);
  for (const int i : graph.SupportsFirst()) {
    const HyxAssociation& association = graph.AssociationOf(i);
    isCopied[i] = association.GetOut() ? association.GetOut() != association.GetIn() : !IsLinked(association);
  }
  graph.SpreadNeed(isCopied);
  for (const int i : graph.SupportsFirst()) graph.AssociationOf(i).SetInvarianceOfLinks(!isCopied[i]);
}

HyxIQelObject* HyxCloneManager::MakeImage(HyxAssociation& association) {
  if (association.GetOut()) return association.GetOut();
  HyxIQelObject* const object = association.GetIn();
  const bool isShared = _type == HyxCloneSharing && association.GetInvarianceOfLinks() == HyxAssociation::Yes;
  if (isShared && IsLinked(association)) association.SetOut(object);
  else NoteNewImage(association, object->Clone(*this));
  return association.GetOut();
}

void HyxCloneManager::NoteNewImage(HyxAssociation& association, HyxIQelObject* image) {
  if (!image) HyxQelnull();
  association.SetOut(image);
  _newImages.push_back(&association);
}

void HyxCloneManager::RemoveNewImages() {
  while (!_newImages.empty()) {   // users come after what they are defined on
    HyxAssociation& association = *_newImages.back();
    _newImages.pop_back();
    const HyxKept<HyxIQelObject> image = HyxKeep(association.GetOut());
    association.SetOut(nullptr);
    if (image.get() != association.GetIn()) HyxIgnoringErrors([&] { RemoveUnlessUsed(image.get()); });
  }
}

void HyxCloneManager::RemoveUnlessUsed(HyxIQelObject* object) {
  HyxGeoFactory* const factory = object->GetContainer(0, HyxQelImplicit);
  if (factory) factory->Remove(object, HyxIQelContainer::HyxKeepDependancies);
}

void HyxCloneManager::EndRun(const std::vector<HyxAssociation*>& bodies) {
  short completes, second;
  GetResultStatus(completes, second);
  if (!completes) return;
  for (const HyxAssociation* const body : bodies) {
    HyxIQelObject* const image = body->GetOut();
    if (!image || image == body->GetIn()) continue;
    if (!second && _configuration) image->CompletedFreeze(this);
    else image->Completed(second == 0, GetOperatorId() ? GetOperatorId()->CastToCharPtr() : "NullOperatorId", nullptr);
  }
}

HyxIQelObject* HyxCloneManager::ComputeImage(HyxIQelObject* object) {
  return MakeImage(RequireAssociation(object, "HyxCloneManager::ComputeImage"));
}

HyxIQelObject* HyxCloneManager::ReadImage(HyxIQelObject* given) {
  HyxIQelObject* const input = HyxQelObject::HyxQelNativeInterfaceImpl(given);
  const HyxAssociation* const association = input ? _map->Locate(input) : nullptr;
  if (!association) return nullptr;
  HyxIQelObject* const image = association->GetOut() ? association->GetOut() : input;
  if (image == input) return input->GetContainer(0, HyxQelImplicit) == GetFactory() ? input : nullptr;
  if (_isTargetExplicit && !IsLinked(*association) &&
      (input->IsExplicit() || image->GetUseCount(HyxQelInternalReferences) == 0))
    image->SetExplicit();
  return image;
}

void HyxCloneManager::Report(HyxQelJournalList& journal, HyxQelJournal::Type type, HyxIQelObject* input,
                             HyxIQelObject* image, HyxQelJournalInfo* info) {
  HyxListPtrHyxGeometry firsts, lasts;
  firsts.Append(static_cast<HyxGeometry*>(input));
  lasts.Append(static_cast<HyxGeometry*>(image));
  journal.Report(type, firsts, lasts, info);
}

void HyxCloneManager::WriteReport(HyxIQelObject* input, HyxQelJournalList*& journal, HyxQelJournal::Type type,
                                  unsigned char withInfo) {
  if (!input || !journal) return;
  if (HyxIQelObject* const image = ReadImage(input)) Report(*journal, type, input, image, InfoOf(type, withInfo));
}

void HyxCloneManager::WriteReport(HyxQelJournalList*& journal, HyxQelJournal::Type type, unsigned char withInfo) {
  if (!journal) return;
  HyxQelJournalInfo* info = nullptr;   // one for all reports
  for (int i = 0; i < _map->Size(); ++i) {
    const HyxAssociation& association = *_map->GetAssoc(i);
    HyxIQelObject* const image = association.GetOut();
    if (!association.GetIn()->IsATypeOf(HyxFaceType) || !image || image == association.GetIn()) continue;
    if (!info) info = InfoOf(type, withInfo);
    Report(*journal, type, association.GetIn(), image, info);
  }
}

unsigned char HyxCloneManager::FactoryScaleIsChanging() const { return GetCloneExtension().FactoryScaleIsChanging(); }
int HyxCloneManager::GetHyxBackTargetVersion() const { return GetCloneExtension()._targetVersion; }
void HyxCloneManager::SetHyxBackTargetVersion(int version) { GetCloneExtension()._targetVersion = version; }

void HyxCloneManager::AddVertexWithSharpnessData(HyxIQelObject* vertex) {
  if (vertex && !AlreadyInListWithSharpnessData(vertex)) GetVolatileVerticesWithSharpnessData(1)->Append(vertex);
}
bool HyxCloneManager::AlreadyInListWithSharpnessData(HyxIQelObject* vertex) const {
  const auto& vertices = GetCloneExtension()._volatileVertices;
  return vertices && vertices->Locate(vertex) != 0;
}
HyxListPtrHyxIQelObject* HyxCloneManager::GetVolatileVerticesWithSharpnessData(unsigned char create) {
  auto& vertices = GetCloneExtension()._volatileVertices;
  if (!vertices && create) vertices = std::make_unique<HyxListPtrHyxIQelObject>();
  return vertices.get();
}

/*
 * Copies a set of objects, with what they stand on, into a target factory. Add checks each input
 * and enters it in a map from object to association; a run then collects the inputs still waiting,
 * follows their links, makes images with supports first, and completes the copied bodies.
 * Afterwards images and journal reports are read from the map. Positions in the map matter:
 * _firstInput marks where this manager's own entries begin, _firstWaiting where the next run
 * starts to look. In a multi copy the map is shared and belongs to the transaction.
 */
#include "HyxCloneManager.h"
#include "../Records/HyxExtCloneExplicitAssoc.h"
#include "HyxAssociation.h"
#include "HyxExtCloneManager.h"
#include "HyxGeometricalServicesToTopologicalExtensions.h"
#include "HyxKeptJournalInfo.h"
#include "HyxLinkGraph.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxMemoryReserve.h"
#include "HyxQelJournalList.h"
#include "HyxQelValidObject.h"
#include "HyxQelnull.h"
#include "HyxRefusal.h"
#include "HyxRootContainerQel.h"
#include "HyxTalvexError.h"
#include "HyxVd_CheckupTables.h"
#include "HyxVd_NQel.h"
#include <algorithm>

using Services = HyxGeometricalServicesToTopologicalExtensions;

namespace {

constexpr int expectedInputs = 10;

HyxGeoFactory* ImplicitOf(HyxGeoFactory* factory) { return factory ? factory->GetImplicitGeoFactory() : nullptr; }

// Info is created for modifications alone; for other report types the kept pointer is null and the
// journal receives no info.
HyxKeptJournalInfo InfoOf(HyxQelJournal::Type type, unsigned char isWanted) {
  return HyxKeepJournalInfo(isWanted && type == HyxQelJournal::Modification ? new HyxQelJournalInfo() : nullptr);
}

bool IsLinked(const HyxAssociation& association) { return association.GetInputType() != HyxAssociation::Explicit; }

}

HyxCloneManager::HyxCloneManager(HyxGeoFactory* target, HyxCloneManagerType type,
                                 HyxSoftwareConfiguration* configuration)
    : HyxCloneManager(nullptr, target, type, configuration) {}

// The base works on the implicit factory, so whether the caller passed an explicit one has to be
// noted here; ReadImage depends on it. A null target counts as not explicit. The first status
// value starts at 1 because EndRun completes no bodies while it is 0.
HyxCloneManager::HyxCloneManager(HyxExtCloneManager* extension, HyxGeoFactory* target, HyxCloneManagerType type,
                                 HyxSoftwareConfiguration* configuration)
    : HyxQelOperator(ImplicitOf(target), extension ? extension : new HyxExtCloneManager()),
      _map(new HyxMapGeoToAssoc(expectedInputs)), _type(type), _isTargetExplicit(target != ImplicitOf(target)),
      _configuration(HyxKeep(configuration)) {
  SetResultStatus(1, 0);
}

HyxCloneManager::~HyxCloneManager() {
  if (IsInMultiCopyPaste()) return;   // which owns the map
  // The map holds plain pointers, so the associations are deleted one by one before the map
  // itself.
  for (int i = _map->Size() - 1; i >= 0; --i) delete _map->GetAssoc(i);
  delete _map;
}

// The cast relies on the extension being a HyxExtCloneManager, which is what the constructor
// creates when it is given none.
HyxExtCloneManager& HyxCloneManager::GetCloneExtension() const {
  return static_cast<HyxExtCloneManager&>(*RequireExtensible());
}

const HyxString* HyxCloneManager::GetOperatorId() {
  static const HyxString id(HyxVd_CheckupTables::SpecificOperator::CloneManager);
  return &id;
}

// The order matters. Joining a multi copy can replace _map, so it happens before the input is
// looked up, and isFirst is taken before that because a shared map may already hold entries. An
// input already known, perhaps as a support of an earlier one, is not entered twice but goes
// through EnterAgain.
void HyxCloneManager::Add(HyxIQelObject* given, HyxIQelObject* givenImage) {
  HyxIQelObject* const input = CheckedInput(given, "HyxCloneManager::Add");
  HyxIQelObject* const image = CheckedImage(*input, givenImage, "HyxCloneManager::Add");
  const bool isFirst = _map->Size() == 0;
  if (isFirst) JoinMultiCopyPaste(input, nullptr);
  CheckSource(isFirst, input, /*isIdentity=*/1, nullptr, nullptr);
  if (HyxAssociation* const known = _map->Locate(input)) EnterAgain(*known, image);
  else Enter(input, std::make_unique<HyxAssociation>(input, image, HyxAssociation::Explicit, 0));
  HyxExtCloneExplicitAssoc* const recorded = GetCloneExtension()._explicitAssociations.get();
  if (recorded) recorded->UpdateVariationalCache(input, image);
}

// Raises rather than returning null, so callers can use the result directly. The map is keyed by
// the native interface returned here; looking up another interface of the same object could miss
// its entry.
HyxIQelObject* HyxCloneManager::CheckedInput(HyxIQelObject* given, const char* method) const {
  if (!given) HyxRefuse("GeoObIntNoInput", method);
  if (GetFactory() && GetFactory()->IsNull()) HyxGeoObInError::Raise("GeoObInClosedFactory", method);
  HyxQelValidObject(given);
  HyxIQelObject* const input = HyxQelObject::HyxQelNativeInterfaceImpl(given);
  const HyxQelObject* const object = HyxQelObject::GetImpl(input);
  if (!object) HyxRefuse("GeoObIntUnfitInput", method, given);
  if (HyxRequired(object->GetContainerImpl()).IsYetToBeRead(*object)) HyxRefuse("GeoObIntUnreadInput", method);
  return input;
}

// A null image is allowed and means that a run has to make one. Otherwise the image must share
// each of the listed kinds that the input has: a curve input refuses a surface as its image, while
// an input of none of these kinds accepts any valid object.
HyxIQelObject* HyxCloneManager::CheckedImage(const HyxIQelObject& input, HyxIQelObject* given,
                                             const char* method) const {
  if (!given) return nullptr;
  HyxQelValidObject(given, 0, GetFactory());
  for (const unsigned type : {HyxSurfaceType, HyxCurveType, HyxPCurveType, HyxEdgeCurveType, HyxPointType})
    if (input.IsATypeOf(type) && !given->IsATypeOf(type)) HyxRefuse("GeoObIntImageOfOtherKind", method, &input, given);
  return HyxQelObject::HyxQelNativeInterfaceImpl(given);
}

// The extension may exchange _map for the transaction's map, so the positions are read after the
// call. If the shared map already holds 12 entries, both become 12, and the entries of others are
// neither run nor reported as this manager's own. Without a transaction the map is still empty and
// both are 0.
void HyxCloneManager::JoinMultiCopyPaste(HyxIQelObject* input, const HyxMathTransformation* transformation) {
  GetCloneExtension().TestAndInitMultiCopyPaste(_configuration.get(), input->GetContainer(0, HyxQelImplicit),
                                                GetFactory(), transformation, _type, _hasOnlyBodies, _map);
  _firstInput = _firstWaiting = _map->Size();
}

bool HyxCloneManager::IsInMultiCopyPaste() const { return GetCloneExtension()._transaction; }

// Nothing is compared when there is no target or when source and target are the same implicit
// factory.
void HyxCloneManager::CheckSource(bool isFirst, HyxIQelObject* input, unsigned char isIdentity,
                                  const HyxMathNonLinearTransformation* nonLinear,
                                  const HyxMathTransformation* transformation) {
  HyxGeoFactory* const source = input->GetContainer(0, HyxQelImplicit);
  if (!GetFactory() || source == GetFactory()) return;
  GetCloneExtension().TestInterFactoryCompatibity(isFirst, source, GetFactory(), input, isIdentity, nonLinear,
                                                  transformation);
  HyxRootContainerQel::CheckCopyAuthentication(GetFactory(), source);
}

// The map stores a plain pointer. Until release() the unique_ptr still owns the association, so an
// object the map refuses leaves nothing behind.
HyxAssociation& HyxCloneManager::Enter(HyxIQelObject* object, std::unique_ptr<HyxAssociation> association) {
  if (_map->Insert(object, association.get()) != 1) HyxQelnull();
  if (IsInMultiCopyPaste()) association->SetUnderMultiCopy(1);
  return *association.release();
}

// If the present image will do, it stays and the newly given one is not used. Becoming Explicit
// turns a former support into an input in its own right. Without an image its position is
// recorded, because it may lie before _firstWaiting, where the next run does not look by itself.
void HyxCloneManager::EnterAgain(HyxAssociation& association, HyxIQelObject* image) {
  if (NeedsImage(association)) association.GiveImage(image);
  else if (IsInMultiCopyPaste()) association.AddReferenceForMultiCopy();
  association.SetInputType(HyxAssociation::Explicit);
  void* known;
  if (!association.GetOut()) _waitingAgain.insert(_map->LocateItem(association.GetIn(), known));
}

// A missing or removed image has to be replaced, and an explicit input keeps the one it has. For a
// linked object, sharing was fine while it was just a support, but as an input it needs its own
// image. An unmoved copy is replaced if its parameters differ from those of the input.
bool HyxCloneManager::NeedsImage(const HyxAssociation& association) {
  const HyxIQelObject* const image = association.GetOut();
  if (!image || image->IsNull()) return true;
  if (!IsLinked(association)) return false;
  const bool isShared = association.GetModification() == HyxAssociation::No;
  const bool isUnmovedCopy = !isShared && association.GetInvariance() == HyxAssociation::Yes;
  return isShared || (isUnmovedCopy && !association.HasEqualParameters());
}

HyxAssociation& HyxCloneManager::RequireAssociation(const HyxIQelObject* object, const char* method) const {
  HyxAssociation* const association = _map->Locate(object);
  if (!association) HyxRefuse("GeoObIntNotInSet", method, object);
  return *association;
}

bool HyxCloneManager::IsWaiting(const HyxAssociation& association) const {
  return !IsLinked(association) && !association.GetOut();
}

// Inputs that were removed since they were added are gathered and reported in one error. They are
// turned into linked ones first, so the next run does not stumble over them again.
std::vector<int> HyxCloneManager::FindWaiting() {
  HyxMemoryReserve::Fill();   // a run that fails must take back what it has made
  std::vector<int> waiting;
  HyxUnicodeString removed;
  const auto look = [&](int i) {
    HyxAssociation& association = *_map->GetAssoc(i);
    if (!IsWaiting(association)) return;
    if (!association.GetIn()->IsNull()) return waiting.push_back(i);
    association.SetInputType(HyxAssociation::Linked);
    removed += (removed.GetLengthInChar() ? ", " : "") + HyxNameOf(association.GetIn());
  };
  // The bound avoids finding an entry twice. With _firstWaiting 5, 8 entries and positions 2 and 6
  // noted, this loop looks at 2 and the next one at 5, 6 and 7.
  for (const int i : _waitingAgain)
    if (i < _firstWaiting) look(i);
  for (int i = _firstWaiting; i < _map->Size(); ++i) look(i);
  if (removed.GetLengthInChar()) {
    HyxTalvexInternalError::Raise({HyxTalvexInternalError::InvalidMethodCall, "GeoObIntRemovedInput"},
                                  "HyxCloneManager::Run", removed);
  }
  return waiting;
}

// Does nothing unless a debug record exists for this operator name.
void HyxCloneManager::SaveForDebug(const char* operatorName, const std::vector<int>& inputs) const {
  const HyxVd_NQel* const saves = HyxVd_NQel::GetDebug(operatorName, operatorName);
  if (!saves) return;
  HyxListPtrHyxIQelObject objects;
  for (const int i : inputs) objects.Append(_map->GetGeo(i));
  saves->SaveObjects(objects, "", nullptr, /*withColors=*/1);
}

int HyxCloneManager::RunOperator() {
  const std::vector<int> inputs = FindWaiting();
  if (inputs.empty()) return 0;
  SaveForDebug("CloneManager", inputs);
  HyxExtCloneManager& extension = GetCloneExtension();
  // The vertices collected by an earlier run must not mix with those of this one.
  if (extension._volatileVertices) extension._volatileVertices->RemoveAll();

  const auto isBody = [&](int i) { return _map->GetGeo(i)->IsATypeOf(HyxBodyType); };
  // The mode changes from bodies only to mixed and not back, and a joined transaction is told
  // through the extension.
  if (_hasOnlyBodies && !std::ranges::all_of(inputs, isBody)) {
    _hasOnlyBodies = 0;
    extension.SetOnlyBodiesInInput(0);
  }
  // A copy into another factory shares nothing.
  const HyxGeoFactory* const source = _map->GetGeo(inputs.front())->GetContainer(0, HyxQelImplicit);
  // The source is taken from the first waiting input. The change stays in force for later runs of
  // this manager.
  if (_type == HyxCloneSharing && source != GetFactory()) _type = HyxCloneAll;

  WithoutLeftovers([&] {
    MakeImages(inputs);
    EndRun(inputs);
  });
  return 0;
}

// With an adapter, the links are found first so that supports are checked against the target
// version too, not just the inputs. Conversion then sets images for what it replaces, and the copy
// that follows leaves those alone because MakeImage returns an image already present. Objects
// without a replacement are cloned as usual, and their images are converted last.
void HyxCloneManager::MakeImages(const std::vector<int>& inputs) {
  HyxExtCloneManager& extension = GetCloneExtension();
  if (extension._adapter) {
    const HyxLinkGraph graph = FindLinks(inputs);
    for (const int i : graph.SupportsFirst()) extension.ConvertIfTooNew(graph.AssociationOf(i).GetIn());
    extension.ConvertHyxBackIncompatibleObjects(*_map);
  }
  CopyWithSupports(inputs);
  extension.ReplaceIncompatibleByCloneImage(*_map);
}

// Finds the links anew, since conversion may have added to the map. It is also called by the
// extension during conversion, for a single position.
void HyxCloneManager::CopyWithSupports(const std::vector<int>& inputs) {
  const HyxLinkGraph graph = FindLinks(inputs);
  GetCloneExtension().SetHasFormerImages(graph.HasImages());
  // Must precede the copying, because MakeImage reads the answers set here.
  if (_type == HyxCloneSharing) FindShared(graph);
  for (const int i : graph.SupportsFirst()) {
    HyxAssociation& association = graph.AssociationOf(i);
    if (!association.GetIn()->IsNull()) MakeImage(association);   // a listener may have removed it meanwhile
  }
}

// Objects reached through links are entered as Linked and without an image, so they do not count
// as waiting inputs. The last argument accepts whatever object it is asked about.
HyxLinkGraph HyxCloneManager::FindLinks(const std::vector<int>& inputs) {
  const auto addLinked = [&](HyxIQelObject* object) -> HyxAssociation& {
    return Enter(object, std::make_unique<HyxAssociation>(object, nullptr, HyxAssociation::Linked, 0));
  };
  return HyxLinkGraph(*_map, inputs, addLinked, [](const HyxIQelObject*) { return true; });
}

// What stands on something that is copied, or must follow it, is copied too.
void HyxCloneManager::FindShared(const HyxLinkGraph& graph) const {
  std::vector<char> isCopied(graph.Size());
  for (int i = 0; i < graph.Size(); ++i) {
    const HyxAssociation& association = graph.AssociationOf(i);
    // The starting points: with an image, an object counts as copied if that image is not the
    // object itself; without one, it counts if it was asked for as an input.
    isCopied[i] = association.GetOut() ? association.GetOut() != association.GetIn() : !IsLinked(association);
  }
  graph.SpreadNeed(isCopied);
  // An object that the spreading did not reach has unchanged links, and MakeImage may then use it
  // as its own image.
  for (int i = 0; i < graph.Size(); ++i) graph.AssociationOf(i).SetInvarianceOfLinks(!isCopied[i]);
}

// Can be called again for the same association, as it returns the image already there. In sharing
// mode a linked object in the target factory whose links are unchanged becomes its own image; an
// input is cloned.
HyxIQelObject* HyxCloneManager::MakeImage(HyxAssociation& association) {
  if (association.GetOut()) return association.GetOut();
  HyxIQelObject* const object = association.GetIn();
  const bool isShared = _type == HyxCloneSharing && association.GetInvarianceOfLinks() == HyxAssociation::Yes &&
                        object->GetContainer(0, HyxQelImplicit) == GetFactory();
  if (isShared && IsLinked(association)) {
    NoteNewImage(association, object);
    // NeedsImage later recognises a shared object by this value.
    association.SetModification(HyxAssociation::No);
  } else {
    NoteNewImage(association, object->Clone(*this));
  }
  return association.GetOut();
}

void HyxCloneManager::NoteNewImage(HyxAssociation& association, HyxIQelObject* image) {
  if (!image) HyxQelnull();
  // Recorded before SetOut, so that ForgetNewImages still covers this association if setting the
  // image fails.
  _newImages.push_back(&association);
  association.SetOut(image);
}

// Attributes are cloned before the status is read, so this also happens for a result that is not
// complete. Then the images of the inputs that are bodies are finished; a body that is its own
// image is passed over, since it is no new work.
void HyxCloneManager::EndRun(const std::vector<int>& inputs) {
  HyxExtCloneManager& extension = GetCloneExtension();
  Services* const services = extension.GetClonableAttributes() ? Services::GetServices() : nullptr;
  if (services) services->CloneAttributes(extension);

  short completes, second;
  GetResultStatus(completes, second);
  if (!completes) return;
  for (const int i : inputs) {
    HyxIQelObject* const image = _map->GetAssoc(i)->GetOut();
    if (!image || image == _map->GetGeo(i) || !image->IsATypeOf(HyxBodyType)) continue;
    // With a second status of 0 and a configuration the image is frozen; in the other cases
    // Completed is told whether that status was 0.
    if (!second && _configuration) image->CompletedFreeze(this);
    else image->Completed(second == 0, GetOperatorId() ? GetOperatorId()->CastToCharPtr() : "NullOperatorId", nullptr);
  }
}

unsigned HyxCloneManager::GetLastTag() const {
  const HyxQelContainer* const container = HyxQelContainer::GetContainer(GetFactory(), HyxQelImplicit);
  if (!container || container->IsClosedAlready())
    HyxGeoObInError::Raise("GeoObInClosedFactory", "HyxCloneManager::Run");
  return container->GetMaxTag();
}

// The images stay in their associations; what is dropped is the list for undoing them. Moving
// _firstWaiting to the end also skips the linked objects that the run entered.
void HyxCloneManager::KeepNewImages() {
  _newImages = {};
  _firstWaiting = _map->Size();
  _waitingAgain.clear();
}

// The list is emptied before the loop. Errors are swallowed one association at a time, so a
// failure does not keep the others from losing their images. Modification returns to Yes, which
// undoes the mark of shared objects.
void HyxCloneManager::ForgetNewImages() {
  for (HyxAssociation* const association : std::exchange(_newImages, {})) {
    HyxIgnoringErrors([&] { association->SetOut(nullptr); });
    association->SetModification(HyxAssociation::Yes);
  }
}

// Explicit objects are not the work of a run.
void HyxCloneManager::RemoveNewerThan(unsigned tag) {
  HyxQelContainer* const container = HyxQelContainer::GetContainer(GetFactory(), HyxQelImplicit);
  HyxQelObject* const first = container ? container->GetFirstInternal() : nullptr;
  std::vector<HyxKept<HyxQelObject>> newer;   // users before their supports
  HyxMemoryReserve::Finish([&] {
    newer.clear();
    // The list is a ring, so the element before the first is the last. Going backwards with
    // ascending tags 1 to 7 and a limit of 5 collects 7 and 6 and stops at 5. The walk also ends
    // after the first object, or it would go round again.
    for (HyxQelObject* object = first ? first->Previous() : nullptr; object && object->GetPersistentTag() > tag;
         object = object == first ? nullptr : object->Previous())
      newer.push_back(HyxKeep(object));
  });
  // The conditions are tested when an object's turn comes, not while collecting: removing a user
  // can free its support or take it along. The kept handles make it possible to ask an already
  // removed object about its state.
  for (const auto& object : newer)
    if (!object->IsRemoved() && !object->IsExplicit() && object->GetTrueUseCount() == 0)
      HyxIgnoringErrors([&] { container->RemovingObject(static_cast<HyxIQelObject*>(object->GetInterface())); });
}

void HyxCloneManager::RemoveUnlessUsed(HyxIQelObject* object) {
  HyxGeoFactory* const factory = object->GetContainer(0, HyxQelImplicit);
  if (factory) factory->Remove(object, HyxIQelContainer::HyxKeepDependancies);
}

void HyxCloneManager::RemoveOwnWork(HyxIQelObject* object) {
  if (!object->IsExplicit()) RemoveUnlessUsed(object);
}

// The former map is left undeleted, with its associations. The positions go back to 0 because they
// referred to that map.
void HyxCloneManager::ForgetMap() {
  _map = new HyxMapGeoToAssoc(expectedInputs);
  _firstInput = _firstWaiting = 0;
  _waitingAgain.clear();
}

// Raises for an object that is not in the map. The image is made on the spot if the run has not
// reached the object yet.
HyxIQelObject* HyxCloneManager::ComputeImage(HyxIQelObject* object) {
  return MakeImage(RequireAssociation(object, "HyxCloneManager::ComputeImage"));
}

// Without an image the input stands for itself, but it is returned only if it already lies in the
// target factory. Unknown and removed objects give null.
HyxIQelObject* HyxCloneManager::ReadImage(HyxIQelObject* given) {
  HyxIQelObject* const input = HyxQelObject::HyxQelNativeInterfaceImpl(given);
  const HyxAssociation* const association = input ? _map->Locate(input) : nullptr;
  if (!association) return nullptr;
  HyxIQelObject* const image = association->GetOut() ? association->GetOut() : input;
  if (image->IsNull()) return nullptr;
  if (image == input) return input->GetContainer(0, HyxQelImplicit) == GetFactory() ? input : nullptr;
  // Images are made explicit when they are read, not when they are made. IsImageWanted needs an
  // image, which is certain here since the case of the input itself has already returned.
  if (_isTargetExplicit && association->IsImageWanted()) image->SetExplicit();
  return image;
}

void HyxCloneManager::Report(HyxQelJournalList& journal, HyxQelJournal::Type type, HyxIQelObject* input,
                             HyxIQelObject* image, HyxQelJournalInfo* info) {
  HyxListPtrHyxGeometry firsts, lasts;
  firsts.Append(static_cast<HyxGeometry*>(input));
  lasts.Append(static_cast<HyxGeometry*>(image));
  journal.Report(type, firsts, lasts, info);
}

// Uses ReadImage, so an input in the target factory may be reported as its own image, and reading
// can make the image explicit.
void HyxCloneManager::WriteReport(HyxIQelObject* input, HyxQelJournalList*& journal, HyxQelJournal::Type type,
                                  unsigned char withInfo) {
  if (!input || !journal) return;
  if (HyxIQelObject* const image = ReadImage(input)) Report(*journal, type, input, image, InfoOf(type, withInfo).get());
}

// Reports faces alone, from this manager's first entry on, and leaves out those without an image
// or shared. It takes images straight from the associations, so nothing becomes explicit.
void HyxCloneManager::WriteReport(HyxQelJournalList*& journal, HyxQelJournal::Type type, unsigned char withInfo) {
  if (!journal) return;
  const HyxKeptJournalInfo info = InfoOf(type, withInfo);   // one for all reports
  for (int i = _firstInput; i < _map->Size(); ++i) {
    const HyxAssociation& association = *_map->GetAssoc(i);
    HyxIQelObject* const image = association.GetOut();
    if (!association.GetIn()->IsATypeOf(HyxFaceType) || !image || image == association.GetIn()) continue;
    Report(*journal, type, association.GetIn(), image, info.get());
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
// Null means that no list exists and none was asked for. Once created, the list belongs to the
// extension and is emptied at the start of a run that has inputs.
HyxListPtrHyxIQelObject* HyxCloneManager::GetVolatileVerticesWithSharpnessData(unsigned char create) {
  auto& vertices = GetCloneExtension()._volatileVertices;
  if (!vertices && create) vertices = std::make_unique<HyxListPtrHyxIQelObject>();
  return vertices.get();
}

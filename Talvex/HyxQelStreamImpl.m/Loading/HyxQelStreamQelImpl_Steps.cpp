// What is done around the contents: before a save, and after a load.
#include "HyxGeoClean.h"
#include "HyxGeoObInErrorDataQel.h"
#include "HyxGuards.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxQelContainer.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelTopo.h"
#include "HyxQelTransaction.h"
#include "HyxQelVersionDefinition.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"

namespace {

// Before this version, curves could not be offset by a negative length.
constexpr int versionWithNegativeOffsets = 1012;

// A model that has a smaller infinite value gets these.
constexpr double usualInfinite = 1e7, usualModelSize = 1e6;

// The queries that correct topological objects belong to the topology library, which doesn't exist.
void RequireNoTopology(const HyxQelContainer& container, const char* method) {
  if (container.GetTopologyCount() > 0)
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, method, "HyxQelQueryManager");
}

HyxUnicodeString NamesOf(const HyxListPtrHyxIQelUnknown& objects) {
  std::string names;
  for (const HyxIQelUnknown* object : objects) {
    HyxUnicodeString name;
    HyxQelName(object, name);
    names += name.CastToCharPtr();
    names += " ";
  }
  return names.c_str();
}

HyxUnicodeString NameOf(int version) { return std::to_string(version).c_str(); }

}

void HyxQelStreamQelImpl::KeepExplicitObjects(HyxQelContainer& container) {
  const HyxRootSharedDataQel& shared = HyxRequired(container.GetDefinition());
  // Equal counts mean that there is nothing left to make persistent, so the walk over the whole
  // container is spared.
  if (shared._PersistentCount == static_cast<int>(shared._ObjectCount)) return;   // as in most saves but the first
  // Those who hear that an object has become persistent may remove it.
  for (HyxQelContainer::Walk walk(container); HyxQelObject* const object = walk.Next();)
    if (object->IsExplicit() && !object->IsRemoved()) object->SetPersistent(1);
}

void HyxQelStreamQelImpl::CleanTemporary(HyxQelContainer* container, short withLyingOn, short keepTables) {
  // The container's own table goes in each call, whatever the two flags say. With keepTables the
  // stream's tables stay for a later step.
  HyxRequired(HyxRequired(container).GetSharedData())._LyingOn.reset();
  if (keepTables) return;
  // The value has to be exactly 1 for the stream's own table to go. With 0 it outlives this call,
  // while the sharpness tables below are dropped all the same.
  if (withLyingOn == 1) _lyingOn.reset();
  _sharpness.reset();
  // The member is null before the deletion starts, so a second call deletes nothing.
  delete std::exchange(_sharpnessLoadTable, nullptr);
}

void HyxQelStreamQelImpl::Serialize_Tass(HyxQelStream& stream, HyxQelContainer& container) {
  if (!container.GetFirstInternal() || GetPartialStream()) return;
  HyxRootSharedDataQel& shared = HyxRequired(container.GetSharedData());
  if (HyxTraces::HyxNonPerstUnused.active) {
    HyxQelOutput::GetOut() << "* * * HyxQelContainer::StreamContents(...) : NO cleaning of Non Persistent and Unused "
                              "Qel objects * * *\n";
  } else {
    container.CleanNewerUnused(HyxQelObject::CleanImplicit);
  }
  // The cleaning above may have taken the last objects, so the count is read after it and not at
  // the top.
  if (shared._ObjectCount == 0) return;

  // The flag stands in the shared status just while the topology is prepared for the save. The
  // scope guard takes this one bit back on the way out and leaves the other bits alone.
  shared._Status |= HyxRootSharedDataQel::CleaningNewerUnused;
  const HyxAtScopeEnd endCleaning([&] { shared._Status &= ~HyxRootSharedDataQel::CleaningNewerUnused; });
  HyxIgnoringErrors(
      [&] { HyxQelTopo::BetweenStreamAndMemory(&container, container.GetFirstInternal(), stream, HyxQelEvent_Save); });
}

// Returns if the contents can be written in the given version, and otherwise throws an error that
// names the objects that stand in the way. allFit brings what has been found so far: false leads
// to the error in any case.
void HyxQelStreamQelImpl::Serialize_HyxBack(HyxQelStream& stream, HyxQelContainer& container, int version,
                                            bool allFit) {
  // For 1011 the topology count is checked, for 1012 it isn't. A search limited to streamed
  // objects skips the check too.
  if (version < versionWithNegativeOffsets && !HyxQelTransaction::TrueSearch(HyxQelTransaction::StreamedObjectsOnly))
    RequireNoTopology(container, "CreateQelQueryNegativeOffsets");
  // What somebody has found out about older versions says nothing of the current one.
  const bool isKnown = IsStreamingForBackwardCompatibility() && container.GetDefinition()->_Compatibility;
  if (allFit && !isKnown) return;
  unsigned char isExact;
  HyxListPtrHyxIQelUnknown unfit;
  // IsStreamable stands before allFit because it also fills the list of unfit objects. In the
  // other order, a false allFit would skip the call, and the error would name no objects.
  if (container.IsStreamable(&stream, version, isExact, unfit) && allFit) return;

  const HyxErrorOrigin origin("GeoObInDownwardStreamImpossible_ERR_1009");
  HyxGeoObInErrorDataQel* const error = HyxGeoObInErrorDataQel::Make(
      origin, NameOf(HyxQelStreamVersionOfHyxPartSaved()), NameOf(version), NamesOf(unfit));
  error->SetCompatibilityError(true, unfit.Size());
  error->Throw(origin.file, origin.line);
}

// Runs the corrections of the version that was read on the objects noted by type during the load.
// The version may be null as long as no objects were noted, since it is first required inside the
// loop.
void HyxQelStreamQelImpl::Unserialize_Correct(HyxQelStream&, HyxQelContainer*, HyxRootSharedDataQel* shared,
                                              const HyxQelVersionDefinition* version) {
  // The exchange empties the shared table before the first correction runs, so no object is
  // corrected twice if this step is called again.
  for (const auto& [type, objects] : std::exchange(HyxRequired(shared)._ObjectsToCorrect, {})) {
    HyxQelVersionDefinition::Correction correct = nullptr;
    HyxRequired(version).GetCorrection(type, correct);
    if (!correct) HyxQelnull();
    for (HyxQelObject* object : objects) correct(*object);
  }
}

void HyxQelStreamQelImpl::Unserialize_IsFilenamed(HyxRootSharedDataQel* shared) {
  const char* const name = IsFilenamed();
  // An address that is already there wins over the name of the stream's file.
  if (!name || HyxRequired(shared)._InitURL.GetLengthInChar() > 0) return;
  std::string path = name;
  std::ranges::replace(path, '/', '\\');
  shared->_InitURL = path.c_str();
}

// Lifts a small model to the usual scale: one with an infinite of 1e5 gets 1e7 and a model size of
// 1e6, while one that has 1e7 already is left as it is.
void HyxQelStreamQelImpl::Unserialize_BigScaleRattrap(HyxQelContainer* container, HyxRootSharedDataQel* shared) {
  const double formerInfinite = HyxRequired(shared)._Infinite;
  if (formerInfinite >= usualInfinite) return;
  shared->_Infinite = usualInfinite;
  shared->_ModelSize = usualModelSize;
  // The objects are reframed after the shared values have changed, and they need the former
  // infinite, which was saved above before it was overwritten.
  HyxRequired(container).ReframeObjects(formerInfinite);
}

void HyxQelStreamQelImpl::Unserialize_HyxGeoClean(HyxQelContainer* container, HyxGeoBehavior& behavior) {
  HyxGeoFactory& factory = HyxRequired(HyxRequired(container).GetExplicitFactory());
  if (!HyxGeoClean::GetBridge()) return;
  int count;
  const HyxGeoClnIDs::RuleID* const rules = HyxGeoClean::GetActivedRules(count);
  HyxListPtrHyxIQelUnknown objects;
  objects.Append(&factory);
  HyxError* error = HyxGeoClean::Run(objects, count, rules, HyxQelEvent_Open, &behavior);
  // What the rules report as an error is flushed here, so it doesn't make the load fail.
  HyxError::Flush(error);
}

void HyxQelStreamQelImpl::Unserialize_UnExtrapolate(HyxQelContainer* container) {
  RequireNoTopology(HyxRequired(container), "CreateQelQueryUsefulLimits");
}

// An incremental save writes only what the factory has noted. So whatever a change does to what a save writes, also for
// objects that are defined on the changed one, must be noted.
#include "HyxListOfHyxQelAttribute.h"
#include "HyxMathStreamImpl.h"
#include "HyxQelContainer.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelPeriodicityInfo.h"
#include "HyxQelStreamAttribute.h"
#include "TalvexQel/Changes.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/StoredData.h"
#include "TalvexQel/WholeModel.h"
#include <map>
#include <set>

namespace {

// Applies a chain of changes to the objects of a model and compares what a save would write for
// each object before and after. An object whose record differs must have its tag in one of the
// factory's three tables of noted changes. Each kind of geometry gets a model of its own, and each
// change runs through one cycle: clear the notes, take records, apply, take records again,
// compare. Changes add up on an object, so their order matters. The names of changes that altered
// a record are gathered over all kinds, so a change that has no effect anywhere fails too.
struct Change {
  const char* name;
  std::function<void(HyxGeometry&)> apply;
};

// Geometry that is neither a curve nor a surface stays as it is, since both queries then give
// null.
void MarkAsPeriodic(HyxGeometry& geometry) {
  const HyxQelPeriodicityInfo mark{HyxQelPeriodicityInfo::Numerically, 1};
  if (const HyxKept<HyxCurve> curve{HyxQuery<HyxCurve>(&geometry)})
    HyxQelPeriodicityManager::SetInfo(curve.get(), mark);
  if (const HyxKept<HyxSurface> surface{HyxQuery<HyxSurface>(&geometry)})
    HyxQelPeriodicityManager::SetInfo(surface.get(), /*inU=*/false, mark);
}

// Those of ForEachChangeOf and ForEachChangeOfParts come between the first ones and the last.
const Change ofStateAndAttributes[] = {
    {"implicit", [](auto& geometry) { geometry.SetMode(HyxQelImplicit); }},
    {"explicit", [](auto& geometry) { geometry.SetMode(HyxQelExplicit); }},
    {"hidden", [](auto& geometry) { geometry.IsQelKb()->NoShow(); }},
    {"shown", [](auto& geometry) { geometry.IsQelKb()->Show(); }},
    {"coloured", [](auto& geometry) { geometry.IsQelKb()->PutColor(1, 2, 3, 1); }},
    {"less red", [](auto& geometry) { geometry.IsQelKb()->PutRed(0, 1); }},
    {"without colour", [](auto& geometry) { geometry.IsQelKb()->ResetColor(1); }},
    {"infinite", [](auto& geometry) { geometry.IsQelKb()->SetInfinite(1); }},
    {"finite", [](auto& geometry) { geometry.IsQelKb()->SetInfinite(0); }},
    {"marked as periodic", MarkAsPeriodic},
    {"with an attribute", [](auto& geometry) { geometry.PutAttribute(new Measure); }},
    {"with two attributes", [](auto& geometry) { geometry.PutAttribute(new Measure); }},
    {"without one of them", [](auto& geometry) { geometry.ReleaseAttribute(geometry.GetAttribute(Measure::GetId())); }},
    {"without both", [](auto& geometry) { geometry.ReleaseAttribute(geometry.GetAttribute(Measure::GetId())); }},
};
// Removal stands last, because the geometry may not be used after it. The sizes 1e5 and 1e6 follow
// each other, so at least the second one differs from the size before it.
const Change ofPlace[] = {
    {"moved",
     [](auto& geometry) {
       geometry.ApplyTransformation(HyxMathTransformation({}, {1, 2, 3}));
     }},
    {"scaled", [](auto& geometry) { geometry.ApplyTransformation(HyxMathTransformation(HyxMathO, 2)); }},
    {"in a smaller model", [](auto& geometry) { geometry.IsQelKb()->GetContainerImpl()->AdaptScale(1e5); }},
    {"in a larger model", [](auto& geometry) { geometry.IsQelKb()->GetContainerImpl()->AdaptScale(1e6); }},
    {"removed", [](auto& geometry) { geometry.GetContainer(1, HyxQelExplicit)->Remove(&geometry); }},
};

// What a save writes for an object.
struct Record {
  unsigned flags, redGreen, blue;
  std::vector<unsigned char> data;
  // Compared as addresses and not followed, so a record may outlive an attribute that a change has
  // released.
  std::vector<HyxQelAttribute*> attributes;

  explicit Record(HyxQelObject& object) {
    // Zeroed, so that a field which FillStreamHeader leaves alone can't make two records differ.
    HyxQelHeaderObjectStream header = {};
    object.FillStreamHeader(header);
    flags = header.flags;
    redGreen = header.redGreen;
    blue = header.blueCompanion;
    const auto& interface = *static_cast<const HyxIQelObject*>(object.GetInterface());
    if (CanBeSaved(interface)) data = StoredDataOf(interface);
    HyxListPtrHyxQelAttribute saved;
    object.GetListAttribute(saved, HyxQelStreamAttribute::GetId());
    attributes.assign(saved.begin(), saved.end());
  }
  bool operator==(const Record&) const = default;
};

std::map<unsigned, Record> RecordsOf(const HyxQelContainer& container) {
  std::map<unsigned, Record> records;
  for (HyxQelObject* object : container.Objects()) records.emplace(object->GetPersistentTag(), *object);
  return records;
}

// Lets all objects count as saved, and forgets all changes, as an incremental save does.
void PretendToSave(const HyxQelContainer& container) {
  HyxQelIncrementalStreamGlobalData& noted = *container.GetIncrementalGlobalData();
  // The same three tables as in IsNoted. One that is left out here would keep the note of an
  // earlier change and hide that a later one is missing.
  for (HyxQelTagHashTable* tags : {&noted._ModifiedObjects, &noted._ModifiedLinkedObjects, &noted._AttributeObjects})
    tags->RemoveAll();
  for (HyxQelObject* object : container.Objects()) {
    object->SetDifferentialSaved();
    object->ResetDiff();
  }
}

bool IsNoted(unsigned tag, const HyxQelContainer& container) {
  const HyxQelIncrementalStreamGlobalData& noted = *container.GetIncrementalGlobalData();
  // The tables hold tags in the place of pointers: tag 5 is looked up as the address 5, which is
  // not followed.
  void* const item = reinterpret_cast<void*>(std::uintptr_t(tag));
  return noted._ModifiedObjects.Locate(item) || noted._ModifiedLinkedObjects.Locate(item) ||
         noted._AttributeObjects.Locate(item);
}

}

TEST(RecordedChanges, AreAllThatASaveWouldShow) {
  std::set<std::string> effective;
  const auto checkChanges = [&](const char* kind, auto make) {
    SCOPED_TRACE(kind);
    Model model;
    HyxQelContainer& container = *model.container;
    make(*Creator::GetFactoryProtectedInterface(model.factory));
    container.StartIncrementalStream();
    const auto check = [&](const char* change, auto apply) {
      PretendToSave(container);
      const std::map<unsigned, Record> before = RecordsOf(container);
      Caught(apply);   // a refused change has to change nothing
      for (const auto& [tag, after] : RecordsOf(container)) {
        const auto found = before.find(tag);
        // Only objects that are there before and after count. So "removed" shows its effect
        // through objects that stay behind with another record.
        if (found == before.end() || found->second == after) continue;
        effective.insert(change);
        EXPECT_TRUE(IsNoted(tag, container))
            << change << ": " << model.factory->FindObjectFromTag(tag)->IsA() << " " << tag;
      }
    };
    // The tags are collected once, ahead of the changes, so objects that a change creates are not
    // visited themselves.
    for (const auto& [tag, record] : RecordsOf(container)) {
      SCOPED_TRACE(tag);
      // Looked up anew by its tag, since a pointer kept from the start would dangle once the
      // object has gone.
      auto* const geometry = static_cast<HyxGeometry*>(model.factory->FindObjectFromTag(tag));
      if (!geometry) continue;   // it has gone with another one
      for (const Change& change : ofStateAndAttributes) check(change.name, [&] { change.apply(*geometry); });
      ForEachChangeOf(*geometry, [&](const auto& change) { check("redefined or trimmed", change); });
      ForEachChangeOfParts(*geometry, [&](const auto& change) { check("changed through a part", change); });
      for (const Change& change : ofPlace) check(change.name, [&] { change.apply(*geometry); });
    }
  };
  for (const CurveKind& kind : CurveKinds()) checkChanges(kind.name, kind.make);
  for (const SurfaceKind& kind : SurfaceKinds()) checkChanges(kind.name, kind.make);
  for (const OtherKind& kind : OtherKinds()) checkChanges(kind.name, kind.make);
  // The 2 stands for the names that all redefinitions and all changes of parts share. With 14
  // changes of state and 5 of place that makes 21 different names, so a new entry needs a name of
  // its own.
  EXPECT_EQ(effective.size(), std::size(ofStateAndAttributes) + 2 + std::size(ofPlace));
}

/*
 * Writes a readable dump of the data a container's factory shares: sizes, identifier, status,
 * counts, origin, persistency selections, datums and attachments. Dump, at the end, runs the
 * helpers in a fixed order, and each appends its own part to the same output. An output dedicated
 * to persistent data gets only sizes, datums and, from certain stream versions on, identifier and
 * status; the rest depends on the session and is left out. The helpers only read the shared data,
 * except that the identifier may be created on the way.
 */
#include "HyxGeometry.h"
#include "HyxMathDebug.h"
#include "HyxOGMCoreSet.h"
#include "HyxQelContainer.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxQelSession.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelTopo.h"
#include "HyxRootSharedDataQel.h"
#include <unordered_set>

namespace {

using Shared = HyxRootSharedDataQel;

void DumpSizes(const Shared& shared, HyxQelOutput& out) {
  // The plural needs a unit above 1: a unit of 0.001 or 1 prints "meter", 1000 prints "meters".
  out << " Unit         = " << shared._Unit << (shared._Unit > 1 ? " meters\n" : " meter\n")
      << " ModelSize    = " << shared._ModelSize << " unit.\n"
      << " Infinite     = " << shared._Infinite << " unit.\n"
      << " ResolutionC0 = " << shared._Tolerance.Resolution() << " unit.\n"
      << " ResolutionC1 = " << shared._Tolerance.ResolutionC1() << " radians\n"
      << " ResolutionC2 = " << shared._Tolerance.ResolutionC2() << "\n\n";
}

// Takes the shared data as non-const because a missing identifier may be created and kept here, so
// that later dumps show the same one.
void DumpIdentifier(Shared& shared, HyxQelOutput& out) {
  // Without a container, or with an output version below WithIdentifier, nothing is created and
  // the dump reports a null identifier instead.
  if (!shared._Uuid && shared._Container && out.GetVersionNumber() >= HyxQelStreamVersion::WithIdentifier)
    shared._Uuid = HyxUuid::Create();
  if (!shared._Uuid) {
    out << "  NULL UUID \n";
    return;
  }
  const HyxUuid& id = *shared._Uuid;
  HyxTime date;
  // Word 2 of the identifier is taken as a time in seconds. If HyxTime refuses the value, a "?" is
  // printed and the other words still follow.
  const bool isDate = date.Settime_t(id.GetWord(2)) == S_OK;
  out << "  UUID: Date = " << (isDate ? date.ConvertToString("%A, %d %B %Y at %H h %M mn %S s") : "?") << "\n"
      << "  UUID: NIC = " << id.GetWord(0) << " pid = " << id.GetWord(1) << " micro = " << id.GetWord(3) << "\n";
}

void DumpStatus(const Shared& shared, HyxQelOutput& out) {
  const auto tell = [&](HyxQelFactoryStatus status, const char* text) {
    if (shared.HasBeenDone(status)) out << text;
  };
  out << "Specific HasBeen : ";
  tell(HyxQelFactoryC1, " C1");
  // These marks are withheld from a persistent dump, although the stored status may hold some of
  // their bits.
  if (!out.IsDedicatedToPersistentData()) {
    tell(HyxQelFactoryLightDesignMode, " LightDesignMode Once");
    // Tested on _Status directly: this is a flag of Shared and not a HyxQelFactoryStatus, so
    // HasBeenDone can't answer for it.
    if (shared._Status & Shared::LightDesignModeInSession) out << " LightDesignMode in this session";
    tell(HyxQelFactoryGeometryInjected, " GeometryInjected");
  }
  tell(HyxQelFactoryCleanedFatVertex, " Cleaned(FatVertex)");
  tell(HyxQelFactoryCleanedFatEdge, " Cleaned(FatEdge)");
  tell(HyxQelFactoryCleanedFatExtrapol, " Cleaned(FatExtrapol)");
  tell(HyxQelFactoryPropagateHiddenSeam, " Topological(PropagateHiddenSeam)");
  out << "\n";
}

void DumpCounts(const Shared& shared, HyxQelOutput& out) {
  out << " Contains " << shared._ObjectCount << " Objects.";
  if (shared._TopologyCount) out << " " << shared._TopologyCount << " objects are topological.";
  if (shared._PersistentCount > 0) out << " " << shared._PersistentCount << " objects are persistent (GenericNamed).";
  out << "\n Highest Tag   Current " << shared._MaxTag << " , Loaded " << shared._LoadedMaxTag << ".\n\n";
}

// One build number stands for a span of time. The closing "[" is meant: it is the notation for an
// interval whose end is excluded.
void DumpBuild(const char* which, unsigned build, HyxQelOutput& out) {
  constexpr const char* format = "%A, %d %B %Y %H:";
  HyxTime start, end;
  HyxQelBreakPoint::ConvertToTime(build, start, end);
  out << "    " << which << " QelOFF Build Version of Stream " << build << " [ " << start.ConvertToString(format)
      << " , " << end.ConvertToString(format) << " [ \n";
}

void DumpOrigin(const Shared& shared, HyxQelOutput& out) {
  // The build numbers and the highest level are shown only for a container that was read from a
  // stream.
  if (shared._Status & Shared::Unstreamed) {
    out << " Unstreamed Container ( Highest NuvQelLevel=" << shared._HighestLevel << " ).\n";
    DumpBuild("Oldest", shared._OldestBuild, out);
    DumpBuild("Last  ", shared._LastBuild, out);
  } else out << " Created Container .\n";
  if (shared._LastStreamSize) out << " last Stream/Unstream required " << shared._LastStreamSize << " bytes.\n";
}

const char* NameOfChangeSetState(short state) {
  switch (state) {
    case HyxQelSession::InitSave: return "Init_Save";
    case HyxQelSession::InitOpen: return "Init_Open";
    case HyxQelSession::BeforeSave: return "Save";
    case HyxQelSession::BeforeUnload: return "Unload";
    case HyxQelSession::BeforeClose: return "Close";
    default: return "Unknown";
  }
}

// An unknown action gives an empty string and not null, because the result goes straight into the
// output.
const char* LetterOfChange(unsigned char toDo) {
  switch (toDo) {
    case HyxOGMCoreHead::ToRemain: return "R";
    case HyxOGMCoreHead::ToCreate: return "C";
    case HyxOGMCoreHead::ToUpdate: return "U";
    case HyxOGMCoreHead::ToDelete: return "D";
    default: return "";
  }
}

// An atom outlives its object. The answer is null when the object has gone, even if another one lies at its address
// now.
const HyxQelObject* ObjectOf(const HyxOGMCoreAtom& atom, const Shared& shared,
                             const std::unordered_set<const void*>& alive) {
  const auto* const object = static_cast<const HyxQelObject*>(atom.Object);
  // The container is recognised by its address alone and needs no entry in the set of living
  // objects.
  if (atom.Object == shared._Container) return object;
  // The order matters: the address must be found among the living before the object is touched, as
  // it may dangle. The tag then tells a reused address apart: an atom with identifier 12 whose
  // address now holds an object with tag 57 gives null.
  const bool isStillThere = alive.contains(atom.Object) && object->GetPersistentTag() == atom.Head.Identifier;
  return isStillThere ? object : nullptr;
}

void DumpSelection(const Shared& shared, const char* which, const HyxOGMCoreSet* selection, HyxQelOutput& out) {
  if (!selection) return;
  // Gathered once per selection, so that each atom costs one hash lookup and not a walk through
  // the container. Without a container the set stays empty and the atoms are described from their
  // heads.
  std::unordered_set<const void*> alive;
  if (shared._Container)
    for (const HyxQelObject* object : shared._Container->Objects()) alive.insert(object);

  out << "# PersistencySelection(" << which << ") ";
  for (int i = 0; i < selection->Size(); ++i) {
    const HyxOGMCoreAtom& atom = *selection->Get(i);
    out << "{" << LetterOfChange(atom.Head.ToDo) << ": ";
    // A living object is named; for one that has gone, only what the atom's head recorded can be
    // printed, and which fields are used depends on its kind.
    if (const HyxQelObject* const object = ObjectOf(atom, shared, alive)) HyxVdName(object, out << " Object=");
    else if (atom.Head.Kind == HyxOGMCoreHead::ObjectKind)
      out << " type=" << atom.Head.Type << " tag=" << atom.Head.Identifier;
    else if (atom.Head.Kind == HyxOGMCoreHead::FactoryKind) out << " SessionId=" << atom.Head.Identifier;
    out << " }, ";
  }
  out << "\n";
}

void DumpPersistency(const Shared& shared, HyxQelOutput& out) {
  // A state of zero prints no line at all, while a nonzero state without a name prints "Unknown".
  if (shared._LastChangeSetState)
    out << "# ChangeSet Last State : " << NameOfChangeSetState(shared._LastChangeSetState) << "\n";
  DumpSelection(shared, "Initial", shared._InitialSelection, out);
  DumpSelection(shared, "LastSave", shared._LastSaveSelection, out);
  if (shared._PersistencyStamp) out << "#  Current Stamp of RootPersistency" << shared._PersistencyStamp << "\n";
  out << "\n";
}

void DumpDatums(const Shared& shared, HyxQelOutput& out) {
  // Indexed by the same id as _Datums: the point first, then three lines and three planes. The
  // table must have a label for each datum and keep that order.
  constexpr const char* labels[] = {" O    = ", " OI   = ", " OJ   = ", " OK   = ", " OIJ  = ", " OJK  = ", " OKI  = "};
  for (size_t id = 0; id < shared._Datums.size(); ++id)
    if (shared._Datums[id]) HyxQelName(shared._Datums[id], out << labels[id]) << "\n";
}

void DumpAttachments(const Shared& shared, HyxQelOutput& out) {
  if (shared._IsKnownToTopology) HyxQelTopo::DumpDbgPoseSur(out, shared._Container);
  if (shared._DumpExtension) shared._DumpExtension->Dump(out);
  if (const int count = shared.GetNbKernelAttributeKeys())
    out << " KernelAttributeKeys allocated for " << count << " Attributes.\n";
  // Capacity and not size is tested, so a list that was filled and then emptied is still reported,
  // with 0 objects.
  const bool hasHadCollector = shared._TouchedCollectors.capacity() > 0;
  if (hasHadCollector) out << " TouchedGC allocated for " << shared._TouchedCollectors.size() << " Objects.\n";

  out << " Document is defined as ";
  if (shared._JorDoc) out << " JorDoc";
  if (shared._QelDocument) out << " NQel";
  if (shared._ExtQelGeom) out << " QelGeom(HyxPart,..)";
  if (shared._Replay) out << " QelReplay";
  if (shared._Chain) out << " HyxQelChain";
  out << "\n";

  if (shared._LyingOn) out << " HashTable of LyingOn Contains " << shared._LyingOn->Size() << " topologies.\n";
  if (shared._TagTable)
    out << " HashTable of Quick FindFromTag  Contains " << shared._TagTable->Size() << " objects.\n";
}

}

void HyxRootSharedDataQel::Dump(HyxQelOutput& out) {
  // Leaves before any helper runs, so an inactive output never causes an identifier to be created.
  if (!out.IsActive()) return;
  const bool withSession = !out.IsDedicatedToPersistentData();
  if (withSession) out << "# " << _FactoryNumber << " (among " << _SessionBorn.load() << " born QelContainers).\n";
  DumpSizes(*this, out);
  // A session dump gets here at any version; below WithIdentifier it prints an identifier that
  // exists already but creates none.
  if (withSession || out.GetVersionNumber() >= HyxQelStreamVersion::WithIdentifier) DumpIdentifier(*this, out);
  if (withSession || out.GetVersionNumber() >= HyxQelStreamVersion::WithStatus) DumpStatus(*this, out);
  if (withSession) {
    DumpCounts(*this, out);
    DumpOrigin(*this, out);
    DumpPersistency(*this, out);
  }
  DumpDatums(*this, out);
  if (withSession) DumpAttachments(*this, out);
}

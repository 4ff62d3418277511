// Polyhedral geometry in saved models. Stand-ins take the place of its library, and share a list of tags.
#include "HyxGeoSubFactories.h"
#include "HyxGetFunctionAddress.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelVersionDefinition.h"
#include "HyxTalvexError.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Linked.h"

namespace {

struct TagWriter : HyxGeoPolyObjectsStreamManager {
  explicit TagWriter(HyxQelStream& stream) : stream(stream) {}
  void AddPolyGeometry(HyxGeometry* geometry) override { tags.push_back(geometry->GetPersistentTag()); }
  void StreamPolyObjects() override {
    // The count goes first, as the reader has to size its list before it can read the tags.
    stream.WriteULong(static_cast<unsigned>(tags.size()));
    stream.WriteULong(tags.data(), static_cast<int>(tags.size()));
  }

  HyxQelStream& stream;
  Tags tags;
};

struct TagReader : HyxGeoPolyObjectsUnstreamManager {
  explicit TagReader(HyxQelStream& stream) : stream(stream) {}
  void UnstreamPolyObjects() override {
    unsigned count;
    stream.ReadULong(count);
    tags.resize(count);
    stream.ReadULong(tags.data(), static_cast<int>(count));
  }

  HyxQelStream& stream;
  Tags tags;
};

// Finds in the list that was read the place that it has itself.
struct Polyhedron : Node {
  Polyhedron() : Node(HyxPolyhedralGeometryType) {}
  short GetType() const override { return HyxStreamedType::CldPolygon; }
  // The count of links is written even when there are none, because a load reads the links before
  // it hands over to UnStream.
  void Stream(HyxQelStream& stream) override { stream.WriteLinkedObjectsCount(0); }
  void UnStream(HyxQelStream& stream, HyxListPtrHyxIQelObject&) override {
    // The cast holds because Offer declares no other reader than TagReader in this process.
    const auto* const reader = static_cast<TagReader*>(stream.GetEngine().GetGeoPolyObjectsUnstreamManager());
    // Without a reader the place stays as it was. With one, the list must have been read before
    // the objects; a tag that is missing would give the size of the list, not -1.
    if (reader) place = std::ranges::find(reader->tags, GetPersistentTag()) - reader->tags.begin();
  }

  static HyxBaseUnknown* Create(HyxQelContainer*) { return (new Polyhedron)->GetInterface(); }
  static inline std::ptrdiff_t place = -1;
};

template <class Base, class Manager> void Offer(const char* entry) {
  // The plus sign turns the lambda into a plain function pointer, which the cast needs. The result
  // is returned as the base, since the caller knows only that type.
  const auto create = +[](HyxQelStream& stream) -> Base* { return new Manager(stream); };
  HyxDeclareFunction("HyxGMPolyObjects", entry, reinterpret_cast<LibraryFunction>(create));
}

}

TEST(PolyhedralObjects, HaveTheirLibraryWriteAndReadWhatTheyShare) {
  // The constructor and the library functions are registered for the whole process, so this runs
  // in one of its own.
  InNewProcess({}, [] {
    HyxQelVersionDefinition::CreateIfNecessary(HyxQelVersionDefinition::Oldest)
        ->RegisterConstructor(HyxStreamedType::CldPolygon, Polyhedron::Create);
    const char* const writer = "HyxCreateGeoPolyStreamManagerBridge";
    const char* const reader = "HyxCreateGeoPolyUnstreamManagerBridge";
    constexpr int current = 1720;
    Model model;
    model.Point();
    // Being explicit keeps the polyhedra from the purge of a save. They take places 0 and 1 in the
    // list, so the one read last has to find 1.
    model.Add<Polyhedron>()->SetExplicit();
    model.Add<Polyhedron>()->SetExplicit();
    const struct {
      const char* name;
      bool canWrite, canRead, isMultiProcess;
      int version;
      unsigned error;
      std::ptrdiff_t place;   // in the list of the last object that was read
    } cases[] = {
        {"without the library", false, false, false, current, 0, -1},
        {"with the library", true, true, false, current, 0, 1},
        {"only read without it", true, false, false, current, HyxTalvexInternalError::UnavailableMethod, -1},
        {"in an old version", true, true, false, 1700, 0, -1},
        {"for another process", true, true, true, current, 0, -1},
    };
    for (const auto& test : cases) {
      SCOPED_TRACE(test.name);
      // Takes back what the case before has offered; a case without the library must find neither
      // function.
      HyxDeclareFunction("HyxGMPolyObjects", writer, nullptr);
      HyxDeclareFunction("HyxGMPolyObjects", reader, nullptr);
      if (test.canWrite) Offer<HyxGeoPolyObjectsStreamManager, TagWriter>(writer);
      if (test.canRead) Offer<HyxGeoPolyObjectsUnstreamManager, TagReader>(reader);
      Polyhedron::place = -1;
      Model loaded;
      HyxQelStream stream;
      HyxQelStreamQelImpl& engine = stream.GetEngine();
      if (test.isMultiProcess) engine.SetMProcContext();
      // The last two cases offer both functions and still expect -1: an old version and a stream
      // for another process get no reader.
      engine.Serialize_AllContents(stream, model.shared, test.version);
      stream.Reset();
      EXPECT_EQ(KeyOf([&] { engine.Unserialize_QelGeom(stream, Full, loaded.shared); }), test.error);
      // A load that fails must leave no objects behind in its target.
      EXPECT_EQ(loaded.shared->_ObjectCount, test.error ? 0 : model.shared->_ObjectCount);
      EXPECT_EQ(Polyhedron::place, test.place);
    }
  });
}

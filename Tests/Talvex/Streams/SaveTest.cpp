/*
 * Checks what a save leaves behind, in the file, in the model and with those who listen, when it
 * succeeds, fails or is refused. The nodes here can be told to throw while they are written or to
 * declare themselves unfit for a version, and the same model is then saved through several entry
 * points. An unfit object is refused by name before any file appears, and a failure during the
 * writing leaves the former file as it was. Both kinds of fault can be switched off again, so that
 * a later save can show that the model still works.
 */
#include "HyxGeoObInErrorDataQel.h"
#include "HyxIQelObjectsSave.h"
#include "HyxQelCompatibilityData.h"
#include "HyxQelDebug.h"
#include "HyxQelQuerySession.h"
#include "HyxQelStreamDebug.h"
#include "HyxQelStreamList.h"
#include "HyxQelStreamOperator.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelStreamVersion.h"
#include "Talvex/Capture.h"
#include "Talvex/Linked.h"
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace {

const int currentVersion = HyxQelStreamVersionOfNQelSaved();

// A client's geometry that fails to write itself, or that no load could make again.
struct Broken : Node {
  void Stream(HyxQelStream&) override {
    // Raises a HyxFatalError from the middle of the save.
    if (fails) HyxQelnull();
  }
  unsigned char _IsStreamable(int version, unsigned char& mustStream) const override {
    // The answer is given twice, as the result and through the reference. With 9999 as the first
    // version the object fits no version used here.
    mustStream = version >= firstVersion;
    return mustStream;
  }

  bool fails = false;
  int firstVersion = 1000;
};

// An attribute that fails to write itself.
struct BrokenAttribute : Bookmark {
  void Stream(HyxQelStream&) const override {
    if (fails) HyxQelnull();
  }

  bool fails = false;
};

struct Saving : testing::Test {
  ~Saving() override { std::filesystem::remove(path); }

  void Save(int all = 1, int version = currentVersion) { HyxQelDebug::Save(model.factory, path.c_str(), all, version); }
  std::string Stored() const {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }

  Model model;
  // The process number keeps test processes that run side by side from sharing a file.
  const std::string path = testing::TempDir() + "SaveTest" + std::to_string(getpid());
};

}

TEST_F(Saving, ThatFailsLeavesTheOldFileAndTheNextOneWorks) {
  Broken* const broken = model.Add<Broken>();
  // A save of the geometry leaves transient objects out, and then nothing here could fail.
  broken->SetPersistent(1);
  auto* const attribute = new BrokenAttribute;
  broken->PutAttribute(attribute);
  const Capture trace(HyxQelOutput::GetOut());   // tells which attribute has failed
  const HyxListPtrHyxIQelObject chosen = ListOf({broken});
  typedef HyxQelStreamQelImpl Engine;
  const std::function<void(Engine&, HyxQelStream&)> drivers[] = {
      [&](Engine& engine, HyxQelStream& stream) { engine.Serialize_QelGeom(stream, currentVersion, model.shared); },
      [&](Engine& engine, HyxQelStream& stream) { engine.Serialize_AllContents(stream, model.shared, currentVersion); },
      [&](Engine& engine, HyxQelStream& stream) { engine.Serialize_Federators(stream, chosen, currentVersion); }};
  for (const auto& save : drivers) {
    SCOPED_TRACE(&save - drivers);
    const auto run = [&] {
      return ErrorOf([&] {
        // The stream lives only inside this lambda, so it is closed by the time the file is read
        // for comparison.
        HyxQelStream stream(path.c_str(), HyxQelStreamWrite);
        save(stream.GetEngine(), stream);
      });
    };
    EXPECT_EQ(run(), "none");
    const std::string old = Stored();
    EXPECT_GT(old.size(), 50u);
    // Gives the model one more object than the file has, so a failed save of the whole model that
    // did replace the file would show.
    model.Add<Broken>()->SetPersistent(1);
    // The object and its attribute fail in turn, as they are written by different calls.
    for (bool* const fault : {&broken->fails, &attribute->fails}) {
      *fault = true;
      EXPECT_EQ(run(), "HyxFatalError");
      *fault = false;
      EXPECT_EQ(Stored(), old);
      // A save hangs a list on the container while it runs; one left over after a failure would be
      // taken up by the next save.
      EXPECT_EQ(model.container->GetAttribute(HyxQelStreamList::GetId()), nullptr);
    }
    EXPECT_EQ(run(), "none");
  }
}

// Objects may ask which others their stream holds.
TEST_F(Saving, KnowsItsObjectsWhateverASaveInsideItChooses) {
  struct Asking : Node {
    // Asks in the middle of its own writing, when the stream must still know the objects of its
    // own save.
    void Stream(HyxQelStream& stream) override { isOtherKnown = other && other->IsOfCurrentTransaction(&stream); }
    Node* other = nullptr;
    bool isOtherKnown = false;
  };
  struct Saver : HyxQelEventStreamSizeObject {
    typedef unsigned long long Size;
    explicit Saver(Model& model) : HyxQelEventStreamSizeObject(model.factory), model(model) {}
    void StreamSize(short, HyxQelObject*, Size, short) override {
      // Only the first event starts a save. The flag is set before that save begins, so events it
      // raises itself cannot start another.
      if (std::exchange(hasSaved, true)) return;
      HyxQelStream stream;
      stream.GetEngine().Serialize_QelGeom(stream, currentVersion, model.shared);
    }
    void UnStreamSize(int, HyxQelObject*, Size) override {}
    void StreamAttributeSize(short, HyxQelAttributeDef*, Size, Size, short) override {}
    void UnStreamAttributeSize(short, HyxQelAttributeDef*, Size, Size) override {}
    Model& model;
    bool hasSaved = false;
  };
  auto* const first = model.Add<Asking>();   // both are transient, so the save inside leaves them out
  auto* const second = model.Add<Asking>();
  // The second object is written after the first, whose size event has run the inner save by then.
  // If that save had replaced the choice of the outer one, the first would be unknown here.
  second->other = first;
  for (Node* const node : {first, second}) node->SetExplicit();   // or the save would purge them
  const Saver saver(model);
  HyxQelStream stream;
  stream.GetEngine().Serialize_AllContents(stream, model.shared, currentVersion);
  EXPECT_TRUE(saver.hasSaved && second->isOtherKnown);
}

TEST_F(Saving, IsRefusedWithTheNamesOfWhatTheVersionCannotHold) {
  // Version 1668 is too old for all three objects, the current one only for the two that ask for
  // 9999.
  for (const int firstVersion : {1700, 9999, 9999}) {
    Broken* const broken = model.Add<Broken>();
    broken->firstVersion = firstVersion;
    broken->SetExplicit();
  }
  const struct {
    int version, count;
    const char* names;
  } cases[] = {{1668, 3, "Geometry_1 Geometry_2 Geometry_3 "}, {currentVersion, 2, "Geometry_2 Geometry_3 "}};
  for (const auto& [version, count, names] : cases) {
    SCOPED_TRACE(version);
    // Refused objects are recorded only between start and end, so they are fetched before the end.
    HyxQelStreamDebug::StartHyxBackTrace();
    const HyxKept<HyxError> error = Caught([&] { Save(1, version); });
    HyxListPtrHyxIQelObject refused;
    int causeCount = 0;
    HyxQelStreamDebug::GetIncompatibleObject(refused, causeCount);
    HyxQelStreamDebug::EndHyxBackTrace();
    EXPECT_EQ(refused.Size(), count);
    EXPECT_EQ(causeCount, count);
    auto* const refusal = dynamic_cast<HyxGeoObInErrorDataQel*>(error.get());
    ASSERT_TRUE(refusal);
    EXPECT_TRUE(refusal->IsCompatibilityError());
    EXPECT_EQ(refusal->GetNbIncomptabilbleObjects(), count);
    // The shorter list of names is also a part of the longer one; the counts above are what rules
    // out a third object.
    EXPECT_NE(std::string(refusal->GetNLSMessage().CastToCharPtr()).find(names), std::string::npos)
        << refusal->GetNLSMessage().CastToCharPtr();
    // The refusal comes before the file is opened, so not even an empty one is left.
    EXPECT_FALSE(std::filesystem::exists(path));
  }
}

// Those who follow saves hear of each end, and of success only once the model is stored.
TEST_F(Saving, IsHeardOfAsItEnds) {
  struct Listener : HyxQelEventImplicitFactoryLife {
    Listener() : HyxQelEventImplicitFactoryLife(HyxQelQuerySession()) {}
    void Creating(HyxGeoFactory*) override {}
    void Closing(HyxGeoFactory*, short) override {}
    void UnStreaming(HyxGeoFactory*, HyxQelStream*, short) override {}
    void Streaming(HyxGeoFactory* factory, HyxQelStream*, short phase) override {
      heard.emplace_back(factory, phase);
      // An error of a listener must not turn a stored model into a failure, nor hide the real
      // cause of one.
      if (phase != Before) HyxQelnull();   // which changes nothing
    }
    std::vector<std::pair<HyxGeoFactory*, short>> heard;
  };
  // The cases keep only a pointer to these characters, so the string has to outlive them.
  const std::string noFolder = path + "/none";
  Broken* const broken = model.Add<Broken>();
  broken->SetExplicit();
  // A full disk shows late: the file buffers what it gets, and /dev/full refuses it only when the
  // buffer is written out. Success may therefore be announced only after that.
  const struct {
    const char* name;
    std::function<void()> prepare;
    const char* path;
    bool succeeds;
  } cases[] = {
      {"stored", [] {}, path.c_str(), true},
      {"missing folder", [] {}, noFolder.c_str(), false},
      {"full disk", [] {}, "/dev/full", false},
      {"refused by the version", [&] { broken->firstVersion = 9999; }, path.c_str(), false},
      {"error of an object", [&] { broken->fails = true; }, path.c_str(), false},
  };
  const std::function<void(HyxQelStream&)> saves[] = {
      [&](HyxQelStream& stream) { HyxQelDebug::HyxSaveQelContainer(model.factory, stream); },
      [&](HyxQelStream& stream) { HyxQelDebug::QelIncrementalSaveContainer(model.factory, stream, currentVersion); },
      [&](HyxQelStream& stream) {
        std::unique_ptr<HyxQelStreamOperator>(HyxCreateQelStreamOperator(nullptr))
            ->Save(stream, nullptr, ListOf({broken}), /*strict*/ 0);
      }};
  // The path named here is that of the case and hides the one of the fixture.
  for (const auto& [name, prepare, path, succeeds] : cases) {
    SCOPED_TRACE(name);
    // Undoes what the case before has prepared, since all cases share one object.
    broken->firstVersion = 1000;
    broken->fails = false;
    prepare();
    broken->IsModified();
    for (const auto& save : saves) {
      SCOPED_TRACE(&save - saves);
      std::ofstream file(path, std::ios::binary);
      HyxQelStream stream(file, 0);
      Listener listener;
      EXPECT_EQ(ErrorOf([&] { save(stream); }) == "none", succeeds);
      // A save that fails ends with During, so a listener that waits for After never takes it for
      // stored.
      const short end = succeeds ? Listener::After : Listener::During;
      EXPECT_EQ(listener.heard, (decltype(listener.heard){{model.factory, Listener::Before}, {model.factory, end}}));
    }
  }
}

TEST_F(Saving, OfAListTellsWhyItHasFailed) {
  Broken* const broken = model.Add<Broken>();
  HyxQelStream stream;
  HyxIQelObjectsSave save(stream);
  // An empty list is refused without counting as a failure of a save, so the diagnosis stays at
  // its neutral value.
  EXPECT_EQ(save.Save({}), E_FAIL);
  EXPECT_EQ(save.GetDiagnosis(), HyxIQelObjectsSaveNoFailure);
  struct Refusing : Node {
    void Stream(HyxQelStream&) override {
      HyxTalvexInternalError::Raise(HyxTalvexInternalError::InvalidMethodCall, "Stream");
    }
  };
  // Errors of objects are caught and turned into E_FAIL; only the diagnosis tells a failure from
  // an incompatibility.
  EXPECT_EQ(save.Save(ListOf({model.Add<Refusing>()})), E_FAIL);
  EXPECT_EQ(save.GetDiagnosis(), HyxIQelObjectsSaveFailed);
  broken->firstVersion = 9999;
  EXPECT_EQ(save.Save(ListOf({broken})), E_FAIL);
  EXPECT_EQ(save.GetDiagnosis(), HyxIQelObjectsSaveIncompatible);
  Model other;
  // Objects of two containers in one list are a misuse, which is thrown instead of returned.
  EXPECT_EQ(ErrorOf([&] { save.Save(ListOf({model.Add(), other.Add()})); }), "HyxFatalError");
}

TEST_F(Saving, FollowsAReportOnOlderVersionsOnlyInThose) {
  Node* const node = model.Add();
  node->SetExplicit();
  model.shared->_Compatibility = std::make_unique<HyxQelCompatibilityData>();
  // The node itself fits both versions; only the report stands against it, and it counts for the
  // older version alone.
  model.shared->_Compatibility->AppendIncompatibleObjects(ListOf({node}));
  EXPECT_EQ(ErrorOf([&] { Save(1, 1668); }), "HyxGeoObInErrorDataQel");
  EXPECT_EQ(ErrorOf([&] { Save(); }), "none");
}

TEST_F(Saving, PurgesWhatNothingUsesAndKeepsWhatIsExplicit) {
  model.Add();
  Node* const linked = model.Add();
  Node* const top = model.Add();
  top->LinkTo(linked);
  top->SetExplicit();
  model.Add();
  const auto tags = [&] {
    Tags found;
    for (const HyxQelObject* object : model.container->Objects()) found.push_back(object->GetPersistentTag());
    return found;
  };
  HyxQelStream memory;
  // Without this permission the save has to leave the unused objects 1 and 4 in the model.
  memory.GetEngine().SetCleanAuthorization(0);
  memory.GetEngine().Serialize_AllContents(memory, model.shared, currentVersion);
  EXPECT_EQ(tags(), (Tags{1, 2, 3, 4}));
  // The purge does not depend on the argument. Object 3 stays because it is explicit and 2 because
  // 3 uses it, but neither is made persistent or written.
  Save(0);
  EXPECT_EQ(tags(), (Tags{2, 3}));
  EXPECT_FALSE(top->IsPersistent());
  const size_t empty = Stored().size();
  Save();
  // Saving all makes the remaining objects persistent first, which is why the file grows.
  EXPECT_TRUE(top->IsPersistent());
  EXPECT_GT(Stored().size(), empty);
}

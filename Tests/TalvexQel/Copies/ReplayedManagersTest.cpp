// Runs of the managers that copy and move geometry: each is recorded, replayed in another process, and bound to the
// model that it came from.
#include "HyxGuards.h"
#include "HyxRootSharedDataQel.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Replay/Records.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/DumpOf.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/StateOf.h"
#include <map>
#include <numeric>

namespace {

// Has clone and transformation managers record a run over a small model into a stream, and checks
// that playing the stream back gives the same result. The table of runs turns a fresh model into a
// manager with its inputs added, and one helper judges each replay. The first test hands one file
// per row to a new process. The second keeps its stream in memory and binds the replay to the live
// model, so that images can be looked up by the addresses of the original inputs.
typedef std::unique_ptr<HyxCloneManager> MadeManager;

// The pipe spans -5 to 5 in x and 0 to 50 in z. Its images therefore lie clear of it, at 15 to 25
// in x, and with the second move at 60 to 110 in z as well.
const HyxMathTransformation aside({}, HyxMathVector(20, 0, 0)), above({}, HyxMathVector(20, 0, 60));

// Half a pipe, which is hidden, with a line on it, and points that have nothing to do with them. Another model has
// fewer objects, so the next tag there is that of an object here.
struct PipeModel {
  PipeModel() {
    Creator& hidden = *Creator::GetFactoryProtectedInterface(factory->GetImplicitGeoFactory());
    pipe = hidden.CreateCylinder(HyxMathOIJK, 5, 0, HyxPI, 0, 50);
    pipe->IsQelKb()->NoShow();
    // The line stays inside its support: angles 0 to 3 are below HyxPI, and heights 10 to 40 lie
    // within 0 to 50.
    line = Creator::GetFactoryProtectedInterface(factory)->CreatePLine(pipe->CreateParam(0, 10),
                                                                       pipe->CreateParam(3, 40), pipe);
    for (int i = 0; i < 8; ++i) factory->CreateCartesianPoint(i, 0, 0);
    other->CreateCartesianPoint(0, 0, 0);
  }
  // A copy would close the same two containers a second time.
  PipeModel(const PipeModel&) = delete;
  ~PipeModel() {
    for (HyxGeoFactory* const each : {factory, other}) HyxCloseQelContainer(each);
  }

  // Keeps the concrete type of the manager, because some rows go on to call SetTransformation on
  // what they get back.
  template <class Manager> std::unique_ptr<Manager> Take(std::unique_ptr<Manager> manager) const {
    manager->Add(pipe);
    manager->Add(line);
    return manager;
  }

  // What a user can see of the objects.
  std::map<HyxGeometry*, std::string> GetState() const {
    std::map<HyxGeometry*, std::string> state;
    HyxGeoFactory* const all = factory->GetImplicitGeoFactory();
    // The walk starts from null and ends at null. It goes through the implicit factory, which
    // lists hidden and explicit objects alike.
    for (HyxGeometry* each = nullptr; (each = all->Next(each));)
      state[each] =
          DumpOf(*each) + (each->IsExplicit() ? "explicit" : "") + (each->IsQelKb()->IsNoShow() ? "hidden" : "");
    return state;
  }

  // Both containers are made before the body of the constructor runs, which fills them at once.
  HyxGeoFactory *const factory = HyxCreateQelContainer(), *const other = HyxCreateQelContainer();
  HyxSurface* pipe;
  HyxCurve* line;
};

MadeManager Copies(const PipeModel& model, HyxGeoFactory* target, HyxCloneManagerType type) {
  return model.Take(std::make_unique<HyxCloneManager>(target, type, nullptr));
}

std::unique_ptr<HyxTransfoManager> Moves(const PipeModel& model, HyxGeoFactory* target,
                                         const HyxMathTransformation& move,
                                         HyxTransfoManager::HyxTransfoManagerType type) {
  return model.Take(std::make_unique<HyxTransfoManager>(move, target, type, nullptr));
}

// Each answers a manager that is ready for the run to be recorded.
const struct {
  const char* name;
  MadeManager (*make)(const PipeModel&);
  // In place, a replay moves the inputs themselves once more, so their state can't be compared. A
  // run that fails must fail again when it is replayed.
  bool isInPlace = false, fails = false;
} runs[] = {
    {"Copies", [](const PipeModel& model) { return Copies(model, model.factory, HyxCloneAll); }},
    {"CopiesThatShare", [](const PipeModel& model) { return Copies(model, model.factory, HyxCloneSharing); }},
    {"CopiesInAnotherModel", [](const PipeModel& model) { return Copies(model, model.other, HyxCloneAll); }},
    {"MovedCopies",
     [](const PipeModel& model) -> MadeManager {
       return Moves(model, model.factory, aside, HyxTransfoManager::SingleDuplicate);
     }},
    {"MovedCopiesInAnotherModel",
     [](const PipeModel& model) -> MadeManager {
       return Moves(model, model.other, aside, HyxTransfoManager::SingleDuplicate);
     }},
    {"TurnedCopies",
     [](const PipeModel& model) -> MadeManager {
       const HyxMathTransformation turn(HyxMathOIJK, HyxMathAxis(HyxMathO, HyxMathJ, HyxMathK, HyxMathI));
       return Moves(model, model.factory, turn, HyxTransfoManager::FullDuplicate);
     }},
    {"SecondPieceOfAPattern",
     [](const PipeModel& model) -> MadeManager {
       auto manager = Moves(model, model.factory, aside, HyxTransfoManager::SingleDuplicate);
       // This run isn't recorded. The recorded one starts from a manager that already has images,
       // made by another transformation.
       manager->Run();
       manager->SetTransformation(above);
       return manager;
     }},
    {"PieceWithoutTheGivenImageOfAnother",
     [](const PipeModel& model) -> MadeManager {
       auto manager = Moves(model, model.factory, {}, HyxTransfoManager::SingleDuplicate);
       manager->SetNoCheckInAdd();
       // The given cylinder equals the pipe, which fits the identity. Once the move is 20 along x,
       // it is no longer where the image is due.
       manager->Add(
           model.pipe,
           Creator::GetFactoryProtectedInterface(model.factory)->CreateCylinder(HyxMathOIJK, 5, 0, HyxPI, 0, 50));
       manager->SetTransformation(aside);
       return manager;
     }},
    {"LaterRunWithoutChecks",
     [](const PipeModel& model) -> MadeManager {
       auto manager = std::make_unique<HyxTransfoManager>(HyxMathTransformation(HyxMathO, 2), model.factory,
                                                          HyxTransfoManager::SingleDuplicate, nullptr);
       manager->SetNoCheckInAdd();
       manager->Add(model.pipe);
       manager->Run();
       manager->Add(model.line);
       return manager;
     }},
    {"MoveInPlace",
     [](const PipeModel& model) -> MadeManager {
       return Moves(model, model.factory, aside, HyxTransfoManager::Replace);
     },
     true},
    {"RunThatFails",
     [](const PipeModel& model) -> MadeManager {
       // Scaled by 1e9, a pipe of length 50 would reach 5e10.
       return Moves(model, model.factory, {HyxMathO, 1e9}, HyxTransfoManager::SingleDuplicate);
     },
     false, true},
};

int CountObjects(HyxGeoFactory* factory) {
  int count = 0;
  for (HyxGeometry* each = nullptr; (each = factory->GetImplicitGeoFactory()->Next(each));) ++count;
  return count;
}

// A replay that fails just as its recording did still returns S_OK, so the error code is compared
// on its own. The output can be validated only after the run.
void ExpectSameAfterRun(HyxExtQelReplay& replay, bool fails) {
  std::ostringstream text;
  HyxQelOutput output(&text);
  int result;
  unsigned error = 0;
  EXPECT_EQ(replay.RunReplay(output, /*singleRun*/ 0, nullptr, result, &error), S_OK) << text.str();
  EXPECT_EQ(error != 0, fails) << text.str();
  EXPECT_EQ(replay.ValidateOutput(output), S_OK) << text.str();
}

}

TEST(ReplayedManagers, DoTheSameInAnotherProcess) {
  const SharedFolder folder;
  for (const auto& run : runs) {
    // In the new process the files are there already and must be read, not recorded again.
    if (folder.isInNewProcess) break;
    const PipeModel model;
    HyxQelStream file(folder.In(run.name).c_str(), HyxQelStreamWrite);
    // The temporary manager lives until the end of this statement, so it is still there while its
    // run is recorded.
    const RecordedRun recorded(*run.make(model), file);
    EXPECT_TRUE(recorded.isWritten && recorded.isKept) << run.name;
    EXPECT_EQ(recorded.error != nullptr, run.fails) << run.name;
  }
  InNewProcess({}, [&] {
    for (const auto& run : runs) {
      SCOPED_TRACE(run.name);
      HyxQelStream file(folder.In(run.name).c_str(), HyxQelStreamRead);
      const ReadRecord record(file);
      ExpectSameAfterRun(*record.replay, run.fails);
    }
  });
}

// Replays into the very model that was recorded, then compares each earlier object by address with
// its state before the replay.
TEST(ReplayedManagers, DoTheSameInTheirOwnModelAndLeaveAllElseAsItWas) {
  for (const auto& run : runs) {
    SCOPED_TRACE(run.name);
    const PipeModel model;
    const MadeManager manager = run.make(model);
    HyxQelStream stream;
    RecordedRun(*manager, stream);
    std::map<HyxGeometry*, HyxIQelObject*> images;
    for (HyxGeometry* const input : std::initializer_list<HyxGeometry*>{model.pipe, model.line})
      images[input] = manager->ReadImage(input);
    auto state = model.GetState();
    // The state was taken after the recorded run, and the replay moves these inputs a second time.
    if (run.isInPlace)
      for (const auto& [moved, image] : images) state.erase(moved);
    const HyxRootSharedDataQel& shared = *HyxRootSharedDataQel::GetSharedData(model.factory);
    const HyxOGMCoreSet* const roots = shared._InitialSelection;
    const int objectsInOther = CountObjects(model.other);

    stream.Reset();
    const HyxKept<HyxExtQelReplay> replay(HyxExtQelReplay::HyxRebindOnLoadQelReplay(model.factory, stream));
    ExpectSameAfterRun(*replay, run.fails);
    // The cast holds because each row makes a HyxCloneManager or a class derived from it.
    auto& bound = static_cast<HyxCloneManager&>(*replay->GetQelOperator());
    for (const auto& [input, image] : images) {
      if (run.fails || run.isInPlace) continue;
      const HyxIQelObject* const again = bound.ReadImage(input);
      ASSERT_TRUE(again);
      EXPECT_NE(again, image);
      EXPECT_EQ(ValuesOf(static_cast<const HyxGeometry&>(*again)), ValuesOf(static_cast<const HyxGeometry&>(*image)));
    }
    // The model is examined only after closing, so that whatever the replay leaves behind would
    // show.
    replay->Close();

    ASSERT_FALSE(model.factory->IsNull() || model.other->IsNull());
    const auto after = model.GetState();
    for (const auto& [object, dump] : state) {
      ASSERT_TRUE(after.contains(object));
      EXPECT_EQ(after.at(object), dump);
    }
    EXPECT_EQ(shared._InitialSelection, roots);
    EXPECT_EQ(CountObjects(model.other), objectsInOther);
  }
}

// On a very short arc, rounding shows in the derivatives: also in those of what stands on the surface with that arc,
// and most in those of an offset.
TEST(ReplayedManagers, TakeTurnedCopiesOnAVeryShortArcForTheSame) {
  // The three directions are orthogonal unit vectors, so this is a turn with a shift, without any
  // scaling.
  const HyxMathAxis tilted({1, 2, 3}, {0.6, 0.8, 0}, {-0.48, 0.36, 0.8}, {0.64, -0.48, 0.6});
  for (const double length : {1e-6, 1e-7}) {
    SCOPED_TRACE(length);
    HyxGeoFactory* const factory = HyxCreateQelContainer();
    // Declared before the manager and the replay, so the container is closed after both are gone.
    const HyxAtScopeEnd close([&] { HyxCloseQelContainer(factory); });
    Creator& creator = *Creator::GetFactoryProtectedInterface(factory);

    // A saddle over (u, v). Of the nine positions that are compared in each direction, one lies on the short arc.
    constexpr int degree = 5;
    const double knots[] = {0, 3 - length / 2, 3 + length / 2, 9};
    // That gives 6 + 3 + 3 + 6 = 18 knots, and for degree 5 thus 18 - 5 - 1 = 12 control points.
    const int multiplicities[] = {degree + 1, 3, 3, degree + 1};
    const HyxKnotVector vector(degree, 0, 4, knots, multiplicities);
    std::vector<double> all;
    for (int i = 0; i < 4; ++i) all.insert(all.end(), multiplicities[i], knots[i]);
    const int count = vector.GetNumberOfControlPoints();
    // The mean of the five knots after the i-th: 0 for i = 0, about 1.8 for i = 3 (two zeros and
    // three times about 3), and 9 for i = 11. Control points at these places make x and y linear
    // in u and v.
    const auto placeOf = [&](int i) { return std::accumulate(&all[i + 1], &all[i + 1] + degree, 0.0) / degree; };
    HyxMathGridOfPoints points(count, count);
    for (int i = 0; i < count; ++i)
      for (int j = 0; j < count; ++j)
        points.SetPoint(i, j, HyxMathPoint(700 + placeOf(i), placeOf(j), 0.1 * placeOf(i) * placeOf(j)));
    HyxSurface* const sheet = creator.CreateNurbsSurface(vector, vector, 0, points, nullptr, HyxParameterizationKept);
    HyxCurve* const line = creator.CreatePLine(sheet->CreateParam(0, 0), sheet->CreateParam(9, 9), sheet);

    HyxTransfoManager manager(HyxMathTransformation(HyxMathOIJK, tilted), factory, HyxTransfoManager::FullDuplicate,
                              nullptr);
    for (HyxGeometry* const input : std::initializer_list<HyxGeometry*>{
             sheet, line, creator.CreateOffsetSurface(5, sheet), creator.CreateTabulatedCylinder(line, HyxMathK, 0, 2)})
      manager.Add(input);
    HyxQelStream stream;
    RecordedRun(manager, stream);
    stream.Reset();
    const HyxKept<HyxExtQelReplay> replay(HyxExtQelReplay::HyxRebindOnLoadQelReplay(factory, stream));
    ExpectSameAfterRun(*replay, /*fails=*/false);
    replay->Close();
  }
}

// Eight threads run operators at once, each in factories of its own. Whatever they do must give what it gives when one
// thread is alone.
#include "HyxExtGeoOperator.h"
#include "HyxQelReplayRecord.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Operators/Probe.h"
#include "Talvex/Playback/Session.h"
#include "Talvex/Replay/Drape.h"
#include "Talvex/Replay/Recording.h"
#include "Talvex/Replay/Records.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/StateOf.h"
#include "TalvexQel/WholeModel.h"
#include <thread>

namespace {

constexpr int threadCount = 8;

// Puts geometry of one kind into the model: the number chooses which.
HyxGeometry* MakeOneKind(Model& model, int number) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(model.factory);
  const size_t rank = static_cast<size_t>(number) / 2;
  if (number % 2) return CurveKinds()[rank % CurveKinds().size()].make(creator);
  return SurfaceKinds()[rank % SurfaceKinds().size()].make(creator);
}

std::string ContentsOf(const Model& model) {
  std::string contents;
  HyxGeoFactory* const all = model.factory->GetImplicitGeoFactory();
  for (HyxGeometry* each = nullptr; (each = all->Next(each));) {
    contents += DefinitionOf(*each);
    for (const std::uint64_t value : ValuesOf(*each)) contents += std::to_string(value) + " ";
  }
  return contents;
}

std::string Move(int number, HyxSoftwareConfiguration*) {
  Model model;
  MakeOneKind(model, number)->ApplyTransformation(HyxMathTransformation({}, HyxMathVector(1, 2, number)));
  return ContentsOf(model);
}

std::string Copy(int number, HyxSoftwareConfiguration* configuration) {
  Model source, target;
  const HyxMathTransformation mirror({{{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}, HyxMathVector(number, 0, 0));
  HyxTransfoManager manager(mirror, target.factory, HyxTransfoManager::SingleDuplicate, configuration);
  manager.Add(MakeOneKind(source, number));
  manager.Run();
  return ContentsOf(target);
}

std::string SaveAndLoad(int number, HyxSoftwareConfiguration*) {
  Model model, loaded;
  MakeOneKind(model, number);
  Bytes bytes = Save(model, HyxQelStreamVersionOfNQelSaved());
  EXPECT_FALSE(Load(loaded, bytes));
  return ContentsOf(loaded);
}

// A run with others inside it, which the user stops at half time if the number is odd.
std::string StopHalfway(int number, HyxSoftwareConfiguration* configuration) {
  const int steps = 100 + number;
  std::string story;
  Probe inner([&] { return HyxMathDirtyQelLevel(); }, "inner");
  Probe outer(
      [&] {
        for (int i = 0; i < steps; ++i) {
          if (i % 10 == 0) story += std::to_string(inner.Run()) + " ";
          outer.Extension().MustInterruptExecution(i, steps);
        }
        return 0;
      },
      "outer");
  HyxExtGeoOperator::SetConfig(&outer, configuration, 0);
  outer.EnableInterrupt([](int done, int total) { return total % 2 && done == total / 2; });
  story += MessageIdOf([&] { outer.Run(); });
  const HyxQelInterruptProgress& progress = *HyxQelInterruptProgress::_Singleton;
  return story + " " + std::to_string(progress._Counter) + " " + std::to_string(progress._History);
}

// Drapes a curve over a surface. If the run is recorded, it is replayed from its file.
std::string DrapeAndReplay(int number, HyxSoftwareConfiguration* configuration) {
  Model model;
  Creator& creator = *Creator::GetFactoryProtectedInterface(model.factory);
  const std::unique_ptr<Drape> op = MakeDrape(model.factory);
  op->surfaces = {creator.CreateCylinder(HyxMathOIJK, 50 + number, 0, HyxPI / 2, 0, 40)};
  op->curves = {model.factory->CreateLine(HyxMathPoint(50, 30, 5), HyxMathPoint(35, 45, 30))};
  HyxExtGeoOperator::SetConfig(op.get(), configuration, 0);
  op->Run();
  std::string contents = ContentsOf(model);
  op->DefineFactory(nullptr);
  if (HyxQelReplayRecord::GetMode() == HyxQelReplayRecord::Inactive) return contents;
  HyxQelStream stream(HyxQelReplayRecord::_CurrentFileName, HyxQelStreamRead);
  ReadRecord record(stream);
  return contents + (record.IsSameAfterRun() ? "the same" : "another result");
}

constexpr std::string (*jobs[])(int, HyxSoftwareConfiguration*) = {Move, Copy, SaveAndLoad, StopHalfway,
                                                                   DrapeAndReplay};

// Some kinds of geometry can't be saved, which is an error.
std::string DoAll(int number, HyxSoftwareConfiguration* configuration) {
  std::string results;
  for (const auto job : jobs) results += MessageOf([&] { results += job(number, configuration); }) + "\n";
  return results;
}

template <class Work> void OnAllThreads(Work work) {
  HyxQelThreadManager::SetMode(1);
  std::vector<std::thread> threads;
  for (int i = 0; i < threadCount; ++i) threads.emplace_back(work, i);
  for (std::thread& thread : threads) thread.join();
  HyxQelThreadManager::SetMode(0);
}

void ExpectSameOnAllThreads(int rounds) {
  const HyxKept<HyxSoftwareConfiguration> shared(HyxCreateSoftwareConfiguration(HyxNewestRules));
  std::vector<std::string> found(static_cast<size_t>(threadCount * rounds));
  OnAllThreads([&](int thread) {
    for (int i = 0; i < rounds; ++i) {
      const int number = threadCount * i + thread;
      found[static_cast<size_t>(number)] = DoAll(number, shared.get());
    }
  });
  for (int i = 0; i < threadCount * rounds; ++i) EXPECT_EQ(found[static_cast<size_t>(i)], DoAll(i, shared.get())) << i;
  EXPECT_EQ(shared->AddRef(), 2u);
  shared->Release();
}

}

TEST(OperatorsOnThreads, GiveTheSameAsOnOne) { ExpectSameOnAllThreads(12); }

TEST(OperatorsOnThreads, GiveTheSameWhileTheyAreRecorded) {
  const Recording recording("2,All");
  ExpectSameOnAllThreads(4);
}

// What is made at its first use is made once.
TEST(OperatorsOnThreads, MayBeTheFirstOnesOfTheProcess) {
  const SharedFolder folder;
  const std::string options = "2,All,Home=" + folder.path;
  InNewProcess({{"HyxQelDebug", "1"}, {"HyxQelReplay", options.c_str()}}, [] { ExpectSameOnAllThreads(1); });
}

TEST(OperatorsOnThreads, ArePublishedIntoTheSessionOfTheHost) {
  const Session session;
  ExpectSameOnAllThreads(2);
}

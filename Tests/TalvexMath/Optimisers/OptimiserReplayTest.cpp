// Runs of optimisers that are recorded, and replayed from there.
#include "HyxGeoFactory.h"
#include "HyxGetFunctionAddress.h"
#include "HyxIQelSession.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxMathFunctionXY.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelQuerySession.h"
#include "Optimised.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Replay/Recording.h"
#include "Talvex/Replay/Records.h"

namespace {

// A run that can be started again and again, since create makes a new optimiser at each call and
// the caller owns it. The name isn't just a label: some tests choose their cases by it, or by the
// commas and spaces in it.
struct Case {
  const char* name;
  std::function<Optimiser*()> create;
  std::function<void(Optimiser&)> setOptions = withoutOptions;
};

// A curve that lies on a surface, as its u and v.
Curves CurveInPlane(HyxSoftwareConfiguration* configuration) {
  // The coordinates lie between 0.1 and 0.9, within the ruled surface of Cases, whose V has the
  // curve's knots from 0 to 1.5.
  const HyxMathPoint points[] = {{0.1, 0.1, 0}, {0.2, 0.5, 0}, {0.4, 0.6, 0}, {0.6, 0.4, 0}, {0.9, 0.9, 0}};
  const double knots[] = {0, 0.5, 1};
  const HyxKnotVector vector(0, 3, knots, 2);
  Curves curve;
  curve.SetSoftwareConfiguration(configuration);
  curve.Set(points, 0, &vector, 2, 1, nullptr, nullptr);
  return curve;
}

// The surface is taken by value, so the one that is passed in keeps its form.
Surface WithWeights(Surface surface) {
  surface.BecomesRational();
  for (int i = 1; i <= surface.GetNumberOfCPsV(); ++i) surface.SetOneWeight(1, i, 2);
  return surface;
}

// Runs of each kind, with the forms that they need.
struct Cases {
  // Members are made in the order in which they stand here, and later ones are built from earlier
  // ones: the curve needs the configuration, the ruled surface the curve, and the rational one the
  // ruled one. Keep that order when adding forms.
  const HyxKept<HyxSoftwareConfiguration> newest = Newest();
  Curves curve = PipeArcs({0, 0.5, 1, 1.5}, 3, newest.get());
  Curves inPlane = CurveInPlane(newest.get());
  Surface ruled = RuledSurface(curve, HyxMathVector(3, 0, 10)), rational = WithWeights(ruled);
  std::unique_ptr<HyxMathFunctionXY> x, y, z;   // of the ruled surface

  Cases() {
    // The three functions are handed out as plain pointers, and the members take them over. This
    // happens after the list of cases has been made, whose functions look them up only when they
    // are run.
    HyxMathFunctionXY* coordinates[3];
    ruled.GetGlobalEquation(coordinates[0], coordinates[1], coordinates[2]);
    x.reset(coordinates[0]);
    y.reset(coordinates[1]);
    z.reset(coordinates[2]);
  }

  // These functions hold a pointer to this object and hand its forms to the optimisers, so the
  // object must stay in place and outlive its runs.
  std::vector<Case> all = {{"general", [this] { return CreateGeneral(curve, 0.01); }},
                           {"general, with options", [this] { return CreateGeneral(curve, 0.01); },
                            [](Optimiser& optimiser) {
                              const int toKeep[] = {2};
                              optimiser.SetKnotsToKeep(1, toKeep, U);
                              optimiser.SetImposedBoundaryContinuity(1, 0, U);
                              optimiser.SetObjectiveContinuity(2);
                              optimiser.SetDiscretization(3, 1);
                              optimiser.SetDiscreetMeasureMode(1);
                              optimiser.ActivateG1BoundaryCheck(0.1);
                            }},
                           {"general, of a surface", [this] { return CreateGeneral(rational, 0.01); }},
                           {"general, on a support", [this] { return CreateGeneral(inPlane, 5); },
                            [this](Optimiser& optimiser) { optimiser.SetSupport(&ruled); }},
                           {"general, on coordinates", [this] { return CreateGeneral(inPlane, 5); },
                            [this](Optimiser& optimiser) {
                              optimiser.SetSupportEquations(x.get(), y.get(), z.get());
                              optimiser.SetSupport(&rational);   // comes too late to count
                            }},
                           {"forced", [this] { return CreateGeneral(curve, Forced); }},
                           {"forced, of a surface", [this] { return CreateGeneral(rational, Forced); }},
                           {"global", [this] { return CreateGlobal(curve, 0.01, 5); }},
                           {"global, of a surface", [this] { return CreateGlobal(rational, 0.01, 5); }},
                           {"sliding", [this] { return CreateSlidingBiparOptimiseContinuity(&ruled, 1, 0.01, 5); }}};
};

typedef std::vector<unsigned char> Bytes;

// Runs the optimiser, and deletes what comes out of it.
void RunOnce(const Case& each) {
  const Capture quiet(HyxQelOutput::GetOut());
  const std::unique_ptr<Optimiser> optimiser(each.create());
  // The options have to be in place before Run, as in OptimisedBy.
  each.setOptions(*optimiser);
  EXPECT_EQ(optimiser->Run(), 0);
  // A Case doesn't tell whether it works on curves or on a surface, so both getters are asked and
  // at least one has to give something. What they give is deleted before the optimiser.
  const std::unique_ptr<Curves> curves(optimiser->GetResultMultiForm());
  const std::unique_ptr<Surface> surface(optimiser->GetResultBipar());
  EXPECT_TRUE(curves || surface);
}

Bytes RecordOf(auto run) {
  // The recording has to be in place before the run starts. Its file is read while it still
  // exists, as the folder belongs to it.
  const Recording recording("2,Keep=HyxOptimiseContinuity");
  run();
  const std::string bytes = recording.folder.Read("VORPA_HyxOptimiseContinuity.QelReplay");
  // An empty text would otherwise show up later as a replay that can't be read, far from its
  // cause.
  EXPECT_FALSE(bytes.empty());
  return {bytes.begin(), bytes.end()};
}
Bytes RecordOf(const Case& each) {
  // RunOnce carries its own checks, so a run that fails is reported here and not just by its
  // record.
  return RecordOf([&] { RunOnce(each); });
}

// Answers whether a replay gives what is in the record.
bool IsSameAgain(Bytes& record) {
  const Capture quiet(HyxQelOutput::GetOut());
  // The stream is given the bytes of the record itself, so they have to stay until the replay is
  // done.
  HyxQelStream stream(record.data(), record.size());
  ReadRecord read(stream);
  std::ostringstream text;
  HyxQelOutput output(&text);
  int result;
  // A replay that can't run or can't be checked fails the test at once. Just the last step, which
  // compares the new result with the recorded one, decides the answer.
  EXPECT_EQ(read.replay->Run(output, result, nullptr, /*singleRun*/ 0), S_OK) << text.str();
  EXPECT_EQ(read.replay->CheckOutput(output), HyxQelOperator::CheckOK) << text.str();
  return read.replay->ValidateOutput(output) == S_OK;
}

// The record with its last number before the knots changed: a coordinate or a weight of the result.
Bytes WithOtherResult(Bytes record, double (*change)(double)) {
  // Searches for the bytes of the marker as this machine lays out an int. The last place counts,
  // since the forms that a run starts from may have the same marker and come before its result.
  const auto lastOf = [&](int marker) {
    const auto* const bytes = reinterpret_cast<const unsigned char*>(&marker);
    return std::find_end(record.begin(), record.end(), bytes, bytes + sizeof marker);
  };
  constexpr int afterCurves = 220362, afterSurface = 170858;
  // A marker that isn't there counts as place 0, so that the maximum picks the other one.
  const auto found = [&](auto place) { return place == record.end() ? 0 : place - record.begin(); };
  // At least one marker has to be in the record. If the later one begins at byte 1000, the number
  // is in the bytes 992 to 999.
  const size_t place = std::max(found(lastOf(afterCurves)), found(lastOf(afterSurface))) - sizeof(double);
  double number;
  // The number may begin at any byte, so it is copied out and back instead of being read through a
  // pointer to double.
  std::memcpy(&number, &record[place], sizeof number);
  number = change(number);
  std::memcpy(&record[place], &number, sizeof number);
  return record;
}

}

TEST(OptimiserReplay, NoticesAnotherResult) {
  for (const Cases cases; const Case& each : cases.all) {
    SCOPED_TRACE(each.name);
    Bytes record = RecordOf(each);
    // The untouched record has to pass first, or the refusals below would prove nothing.
    EXPECT_TRUE(IsSameAgain(record));
    Bytes moved = WithOtherResult(record, [](double number) { return number + 0.002; });
    EXPECT_FALSE(IsSameAgain(moved));
    // A NaN compares as false with everything, so a check that merely asks whether a difference is
    // too large would let it through.
    Bytes undefined = WithOtherResult(record, [](double) { return std::nan(""); });
    EXPECT_FALSE(IsSameAgain(undefined));
  }
}

TEST(OptimiserReplay, LoadsRunsThatMeasureFinely) {
  Cases cases;
  // Chosen so that its square times the number of control points comes close to 20 million without
  // exceeding it. With 100 points it is the root of 200000, cut to 447, and 447 * 447 * 100 is
  // 19980900.
  const int factor = static_cast<int>(std::sqrt(2e7 / (cases.ruled.GetNumberOfCPsU() * cases.ruled.GetNumberOfCPsV())));
  // The template can't deduce a type from braces, so this makes a Case and calls the other
  // RecordOf.
  Bytes record = RecordOf({"", [&] { return CreateGeneral(cases.ruled, 0.01); },
                           [factor](Optimiser& optimiser) { optimiser.SetDiscretization(factor, 1); }});
  EXPECT_TRUE(IsSameAgain(record));
}

TEST(OptimiserReplay, FollowsCurvesThatAreThinnedByThemselves) {
  for (const int mode : {0, 1, 2}) {
    const Cases cases;
    // The curve thins itself in place, so a copy is used and the curve of the cases still has the
    // old number of points to compare with.
    Curves curve(cases.curve);
    double ratio = 0;
    Bytes record = RecordOf([&] {
      const Capture quiet(HyxQelOutput::GetOut());
      // No optimiser is made here by hand. The curve starts one itself, and the record has to
      // appear all the same.
      ratio = curve.OptimiseContinuities(0.01, 0, 0, nullptr, mode);
    });
    EXPECT_GT(ratio, 0);
    EXPECT_LT(curve.GetNumberOfCPs(), cases.curve.GetNumberOfCPs());
    EXPECT_TRUE(IsSameAgain(record));
  }
}

// The program for users lies beside that of the tests.
TEST(OptimiserReplay, RunsInAnotherProgram) {
  const Cases cases;
  const Bytes record = RecordOf(cases.all.front());
  const TemporaryFolder folder;
  const std::string path = folder.In("record");
  // The link leads to the running test program, and changing the last part of its path gives the
  // neighbour in the same folder.
  const std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("Replay");
  const auto statusOf = [&](const Bytes& bytes) {
    // The stream is a temporary that closes at the end of this statement, so the whole record is
    // in the file before the other program starts.
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return std::system(("'" + program + "' '" + path + "' > /dev/null").c_str());
  };
  EXPECT_EQ(statusOf(record), 0);
  // The program must tell a differing result by its status, as its output is thrown away.
  EXPECT_NE(statusOf(WithOtherResult(record, [](double number) { return number + 0.002; })), 0);
}

TEST(OptimiserReplay, RecordsTheOptimisersThatAreNamed) {
  const Cases cases;
  // One run can be recorded under several names: the global one answers to five of these. The name
  // has to match as a whole, since the last one is how all the others begin and yet records
  // nothing.
  const struct {
    const char* name;
    std::set<std::string> recorded;   // of the cases
  } names[] = {{"HyxOptimiseContinuity", {"general", "forced", "global"}},
               {"HyxOptimiseContinuityImpl", {"general", "global"}},
               {"HyxOptimiseContinuityForceImpl", {"forced"}},
               {"HyxOptimiseContinuityVd11", {"global"}},
               {"HyxOptimiseContinuityLevel1", {"general", "forced", "global"}},
               {"HyxOptimiseContinuityLevel2", {"global"}},
               {"HyxOptimise", {}}};
  for (const auto& [name, expected] : names) {
    std::set<std::string> recorded;
    for (const Case& each : cases.all) {
      // Leaves out the names with a comma or a space and the sliding run, so that general, forced
      // and global remain.
      if (std::strpbrk(each.name, ", ") || std::strcmp(each.name, "sliding") == 0) continue;
      // A new recording for each run, so that files of one run aren't taken for those of the next.
      const Recording recording(std::string("2,Keep=") + name);
      RunOnce(each);
      const std::set<std::string> files = recording.folder.Names();
      if (files.empty()) continue;
      EXPECT_EQ(files, std::set{"VORPA_" + std::string(name) + ".QelReplay"});
      recorded.insert(each.name);
    }
    EXPECT_EQ(recorded, expected) << name;
  }
}

namespace {

// Writes what a general optimiser of a curve starts from, as each version does.
void WriteOldRecord(HyxQelStream& stream, int version, const Curves& curve) {
  // The order of the writes below is the format itself. A field that is added, dropped or moved
  // shifts what follows, and the test that loads these records checks that they are read exactly
  // to their end.
  const auto writeNumbers = [&](std::initializer_list<int> numbers) {
    for (const int number : numbers) stream.WriteLong(number);
  };
  constexpr int general = 1, ofCurves = 1, byInsertion = 0, factor = 5, isKept = 1;
  writeNumbers({general});
  stream.WriteDouble(1);   // the scale
  writeNumbers({ofCurves, 0, 0, 0, byInsertion, 0, factor});
  // This flag stands in the middle of the record, before the version itself is written. The loader
  // therefore gets the version as an argument.
  if (version >= 6) stream.WriteBoolean(1);   // measures only near knots that have gone
  writeNumbers({0});
  stream.WriteDouble(0.01);   // the tolerance
  writeNumbers({-1, 0, 0, 0, 0, 0, 0, 0});
  stream.WriteDouble(-1);
  // One entry for U, then the entry, then none for V. The dump shows the first two as a 1 with
  // another 1 on the line below.
  writeNumbers({1, isKept, 0});   // knots to keep in U and V
  if (version >= 4) writeNumbers({version});
  // Older records have no configuration, and the dump of the loaded run then says NULL.
  if (version >= 3) {
    writeNumbers({1});
    HyxExtQelReplay::StreamConfig(curve.GetSoftwareConfiguration(), stream);
  }

  stream.WriteBoolean(1);
  writeNumbers({1, 3, 1, 0, 0, curve.GetNumberOfCPs(), 0});
  for (int i = 1; i <= curve.GetNumberOfCPs(); ++i) stream.WritePoint(curve.GetOneControlPoint(i, 1));
  // The same number by which WithOtherResult finds the end of the points, just before the knots.
  writeNumbers({220362});
  stream.WriteKnotVector(*curve.GetKnotVector());
  for (int i = 0; i < 3; ++i) stream.WriteBoolean(0);   // no surface, reference and support
  if (version >= 2) writeNumbers({0, 0, 0});            // no coordinates of a support
  if (version >= 5) writeNumbers({0, 0});
}

}

TEST(OptimiserReplay, LoadsRecordsOfAllVersions) {
  typedef HyxQelOperator* (*Loader)(HyxQelStream&, short, short);
  // The function is looked up by name, so the compiler can't check that the Loader type fits it. A
  // change of its arguments has to be made here too.
  const auto load = reinterpret_cast<Loader>(HyxGetFunctionAddress("HyxTalvex", "HyxLoadHyxOptimiseContinuityImpl"));
  ASSERT_TRUE(load);
  const Capture trace(HyxQelOutput::GetOut());
  const Cases cases;
  // 0 and 7 lie just outside the versions that can be loaded, and must give null instead of an
  // operator.
  for (const short version : {0, 1, 2, 3, 4, 5, 6, 7}) {
    SCOPED_TRACE(version);
    HyxQelStream stream;
    WriteOldRecord(stream, version, cases.curve);
    // Back to the start, as the stream stands behind what was written.
    stream.Reset();
    const std::unique_ptr<HyxQelOperator> op(load(stream, 1, version));
    const bool isKnown = version >= 1 && version <= 6;
    ASSERT_EQ(op != nullptr, isKnown);
    if (!op) continue;
    // A record that is read too far or not far enough shows here, even if the run would still
    // succeed.
    EXPECT_EQ(stream.GetCurrentPosition(), stream.GetLength());
    std::ostringstream text;
    HyxQelOutput output(&text);
    op->Dump(output);
    EXPECT_EQ(op->Run(), 0);
    op->DumpOutput(output);
    HyxCloseQelContainer(op->GetFactory());
    // Each text has to start a line of the dump. Version 2, for instance, has a NULL configuration
    // and no local discretization, version 5 has a level but still FALSE, and version 6 has both.
    for (const std::string& line :
         {" Loaded from replay stream version  : " + std::to_string(version),
          std::string(" Local Discretization active        : ") + (version >= 6 ? "TRUE" : "FALSE"),
          std::string(version >= 3 ? "Level " : " Config                             : NULL"),
          std::string(" Deformation Tolerance              : 0.01"),
          std::string(" Nb knots to keep in U              : 1\n 1"), std::string(" Result multiform")})
      EXPECT_NE(text.str().find("\n" + line), std::string::npos) << line << "\n" << text.str();
  }
}

TEST(OptimiserReplay, FollowsTheScaleOfTheReplay) {
  // The variable is set for a process of its own, so the scale doesn't reach the other tests.
  InNewProcess({{"HyxQelScaleValue", "2"}}, [] {
    for (const Cases cases; const Case& each : cases.all) {
      Bytes record = RecordOf(each);
      EXPECT_TRUE(IsSameAgain(record)) << each.name;
    }
  });
  InNewProcess({{"HyxQelScaleValue", "0.01"}}, [] {
    Cases cases;
    // The cases make their optimisers from this very curve, so the tolerance that is set here
    // takes part in the run that follows.
    cases.curve.SetTolerance(*GetIsolatedScaledHyxTolerance(HyxQelScaleSmall));
    Bytes record = RecordOf(cases.all.front());
    EXPECT_TRUE(IsSameAgain(record));
  });
}

TEST(OptimiserReplay, PutsTheNameOfTheRunIntoThatOfItsFile) {
  InNewProcess({{"HyxQelDebug", "1"}, {"Ybo_LOG_NAME", "Case"}}, [] {
    const Cases cases;
    Case named = cases.all.front();
    named.setOptions = [](Optimiser& optimiser) { optimiser.SetName(" my  run"); };
    const Recording recording("2,Keep=HyxOptimiseContinuity");
    RunOnce(named);
    // The name must be gone once the named run is over, or the unnamed run below would take it
    // into its own file name.
    EXPECT_EQ(HyxQelReplayRecord::GetPrefixeName(), nullptr);
    RunOnce(cases.all.front());
    // The two spaces within the name become two underscores, while the one at its front adds none
    // beyond the one after Case.
    const std::set<std::string> names = {"Case_my__run_HyxOptimiseContinuity.QelReplay",
                                         "Case_HyxOptimiseContinuity.QelReplay"};
    EXPECT_EQ(recording.folder.Names(), names);
  });
}

// What is cut off is refused. A changed byte is refused too, or gives a run that ends and can be closed.
TEST(OptimiserReplay, RefusesDamagedRecords) {
  const Capture errors(HyxQelOutput::GetErr()), harness(HyxQelOutput::GetYbo());
  // Counts the factories that are still open, which shows whether a replay left something behind.
  const auto countFactories = [] {
    HyxListPtrHyxIQelUnknown factories;
    HyxQelQuerySession()->GetImplicitAliveFactories(factories);
    return factories.Size();
  };
  // Taken before the replays, as the number to come back to after each damaged record.
  const int factories = countFactories();
  for (const Cases cases; const Case& each : cases.all) {
    // Together these two records have everything that a record may have.
    const std::string name = each.name;
    if (name != "general, on a support" && name != "sliding") continue;
    SCOPED_TRACE(name);
    Bytes bytes = RecordOf(each);
    const Capture trace(HyxQelOutput::GetOut());
    // Replays just the first bytes, up to the length, and names the error that this raises.
    const auto errorOf = [&](size_t length) {
      HyxQelStream stream(bytes.data(), length);
      return ErrorOf([&] { ReplayAndClose(stream); });
    };
    ASSERT_EQ(errorOf(bytes.size()), "none");
    // Cuts the record at every length from 0 to one byte short of the whole. A reader that stops
    // early without noticing would give none.
    for (size_t i = 0; i < bytes.size(); ++i) ASSERT_NE(errorOf(i), "none") << i;
    ASSERT_EQ(countFactories(), factories);
    for (size_t i = 0; i < bytes.size(); ++i) {
      // Each byte is set to both extremes, which makes counts, flags and numbers as small or as
      // large as one byte can. A record of 1000 bytes is thus replayed 2000 times.
      for (const unsigned char changed : {0x00, 0xFF}) {
        const unsigned char kept = std::exchange(bytes[i], changed);
        // The answer isn't checked, since some changes do no harm. What counts is that the call
        // returns and leaves no factory open.
        errorOf(bytes.size());
        // The byte is put back, so that a record differs from the good one in one place at a time.
        bytes[i] = kept;
        ASSERT_EQ(countFactories(), factories) << "byte " << i << " as " << int(changed);
      }
    }
  }
}

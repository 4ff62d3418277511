// Runs of clone and transformation managers that are recorded, and replayed from there.
#include "HyxGuards.h"
#include "HyxIQelSession.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxQelQuerySession.h"
#include "HyxQelReplayRecord.h"
#include "HyxSimplifyManager.h"
#include "Talvex/Capture.h"
#include "Talvex/Replay/Records.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"

namespace {

// Joins the three lists into one, curves first, then surfaces, then the others. The name travels
// with its maker because the test reports failures by name and collects names of kinds that cannot
// be recorded.
std::vector<std::pair<std::string, std::function<HyxGeometry*(Creator&)>>> AllKinds() {
  std::vector<std::pair<std::string, std::function<HyxGeometry*(Creator&)>>> all;
  for (const auto& kind : CurveKinds()) all.emplace_back(kind.name, kind.make);
  for (const auto& kind : SurfaceKinds()) all.emplace_back(kind.name, kind.make);
  for (const auto& kind : OtherKinds()) all.emplace_back(kind.name, kind.make);
  return all;
}

// Runs a loaded replay and then lets it compare its result with what the record holds.
// ValidateOutput has to come second, since it judges what the run made. Both write to `text`,
// which is shown only if the comparison fails. EXPECT is used, so a caller's loop goes on to its
// next case.
void ExpectSameAfterRun(HyxExtQelReplay& replay) {
  std::ostringstream text;
  HyxQelOutput output(&text);
  int result;
  EXPECT_EQ(replay.RunReplay(output, /*singleRun*/ 0, nullptr, result, nullptr), S_OK);
  EXPECT_EQ(replay.ValidateOutput(output), S_OK) << text.str();
}

using RecordedManagers = WithFactory;

}

// Each kind goes through six runs, three moves times two target factories. The mirror takes x to 4
// - x, so a point at x = 1 lands at 3 and orientation flips, which neither the shift nor the
// scaling does.
TEST_F(RecordedManagers, MoveEveryKindAgain) {
  const struct {
    const char* name;
    HyxMathTransformation move;
  } moves[] = {{"moved", HyxMathTransformation({}, HyxMathVector(1, 2, 3))},
               {"scaled", HyxMathTransformation(HyxMathPoint(1, 2, 0), 2)},
               {"mirrored", HyxMathTransformation({{{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}, HyxMathVector(4, 0, 0))}};
  // Shared by all runs of the test and closed only after the loops, when the managers that write
  // into it are gone.
  HyxGeoFactory* const other = HyxCreateQelContainer();
  std::set<std::string> withoutForm;   // in the version that is saved
  Capture errors(HyxQelOutput::GetErr());
  for (const auto& [kind, make] : AllKinds())
    for (const auto& [name, move] : moves)
      for (const bool isAcross : {false, true}) {
        SCOPED_TRACE(kind + " " + name + (isAcross ? " into another factory" : ""));
        // A new input for each combination, so no run meets an object that an earlier manager has
        // already dealt with.
        HyxGeometry* const input = make(*Creator::GetFactoryProtectedInterface(factory));
        HyxTransfoManager manager(move, isAcross ? other : factory, HyxTransfoManager::SingleDuplicate, nullptr);
        manager.Add(input);
        HyxQelStream stream;
        const RecordedRun recorded(manager, stream);
        // A kind without a written form is noted and skipped, as there is nothing to replay. The
        // set keeps one name however many of the six runs fail.
        if (!recorded.isWritten) {
          withoutForm.insert(kind);
          continue;
        }

        ReadRecord record(stream);
        ExpectSameAfterRun(*record.replay);
      }
  // Compares in both directions: a kind that stops being recordable fails here, and so does one of
  // these four once it can be written. The list must then be changed.
  EXPECT_EQ(withoutForm,
            std::set<std::string>({"ArchedNurbs", "ProcSurfaceOfTwoPatches", "RolledNurbs", "SpecSurface"}));
  HyxCloseQelContainer(other);
}

TEST_F(RecordedManagers, SimplifyAgain) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxSurface* const plane = creator.CreatePlane(HyxMathOIJ);
  // Parallel to the first plane but one higher, so the two cannot be mistaken for each other when
  // the replay compares.
  HyxSurface* const simpler = creator.CreatePlane(HyxMathPlane(HyxMathPoint(0, 0, 1), HyxMathI, HyxMathJ));
  HyxSimplifyManager manager;
  manager.Add(plane, simpler);
  // This line lies on the plane that is being replaced, so the run also has to deal with an object
  // that depends on a replaced one.
  manager.Add(creator.CreatePLine(plane->CreateParam(0, 1), plane->CreateParam(3, 1), plane));
  HyxQelStream stream;
  ASSERT_TRUE(RecordedRun(manager, stream).isWritten);
  ReadRecord record(stream);
  ExpectSameAfterRun(*record.replay);
}

TEST_F(RecordedManagers, NoticeAnotherImage) {
  const HyxMathPoint corners[] = {{0, 0, 0}, {10, 5, 0}, {20, 0, 3}};
  HyxNurbsCurve* const curve =
      factory->CreateNurbsCurve(HyxKnotVector(2), 0, HyxMathSetOfPoints(3, corners), nullptr, HyxParameterizationNew);
  HyxTransfoManager manager(HyxMathTransformation(HyxMathO, 2), factory, HyxTransfoManager::SingleDuplicate, nullptr);
  manager.Add(curve);
  HyxQelStream unused;
  std::ostringstream text;
  HyxQelOutput output(&text);
  // ValidateOutput answers false before Run, because the curve has no image to compare with.
  EXPECT_FALSE(manager.ValidateOutput(unused, output, 0));   // there is none yet
  manager.Run();
  EXPECT_TRUE(manager.ValidateOutput(unused, output, 0));
  // Scaling by 2 takes the middle control point (10, 5, 0) to (20, 10, 0). Setting z to 0.01
  // spoils the image slightly while both end points stay right, so comparing ends alone would not
  // notice.
  static_cast<HyxNurbsCurve*>(manager.ReadImage(curve))->SetOneControlPoint(1, HyxMathPoint(20, 10, 0.01));
  // Drops what the earlier calls wrote, so the texts sought below can only come from the last
  // comparison.
  text.str("");
  EXPECT_FALSE(manager.ValidateOutput(unused, output, 0));
  EXPECT_NE(text.str().find("is not equal to evaluated point on moved Curve"), std::string::npos) << text.str();
  EXPECT_NE(text.str().find("RC= 5 for HyxNurbsCurve"), std::string::npos) << text.str();
}

namespace {

// A cubic with a knot just before its end, at which it is smooth. `point` answers the four control points that it would
// have without the knot.
HyxKnotVector KnotsOfShortArc() {
  // With multiplicities 4, 1 and 4 there are nine knots, which for degree 3 means five control
  // points. The last span is only 4e-8 long.
  const double knots[] = {0, 1, 1 + 4e-8};
  const int multiplicities[] = {4, 1, 4};
  return HyxKnotVector(3, 0, 3, knots, multiplicities);
}
// Inserts the knot at 1 into a cubic over 0 to 1 + 4e-8 without changing its shape. The ends stay,
// and points 1 to 3 blend two neighbours with `share`, about 0.99999996. Point 3 therefore lies
// almost on point 4: for the curve below the gap is some 4.5e-7. The blend goes through vectors
// from the origin.
template <class Point> HyxMathPoint ControlPointOfShortArc(int i, Point point) {
  if (i == 0) return point(0);
  if (i == 4) return point(3);
  const double share = 1 / (1 + 4e-8);
  return HyxMathO + (1 - share) * (point(i - 1) - HyxMathO) + share * (point(i) - HyxMathO);
}

// Lifts z by a tenth of x squared, so (10, 0, 0) goes to (10, 0, 10) and planes do not stay flat.
// It has no state, so a duplicate is simply a new object, which the caller owns.
class Bend : public HyxMathNonLinearTransformation {
  HyxMathNonLinearTransformation* Duplicate() const override { return new Bend; }
  HyxMathPoint Apply(const HyxMathPoint& p) const override { return {p.x, p.y, p.z + p.x * p.x / 10}; }
};

}

// The derivatives there are large numbers, and mostly rounding.
TEST_F(RecordedManagers, AcceptTheRoundingOnShortArcs) {
  // Coordinates near 700 are deliberate: doubles there are about 1e-13 apart. Divided by the span
  // of 4e-8 that is some 3e-6 in a first derivative, and divided twice some 70 in a second.
  const auto onCurve = [](int i) { return HyxMathPoint(700 + 10 * i, 300 + i * i, 0.3 * i); };
  HyxMathSetOfPoints points(5);
  HyxMathGridOfPoints grid(5, 5);
  for (int i = 0; i < 5; ++i) {
    points.SetPoint(i, ControlPointOfShortArc(i, onCurve));
    for (int j = 0; j < 5; ++j) {
      // Inserts the knot in both directions. For a row `u` of the 4 by 4 grid this gives the
      // control point `j` after insertion along v, and the outer call then blends those rows for
      // `i`. So i and j run to 4, but u and v only to 3.
      const auto onRow = [&](int u) {
        return ControlPointOfShortArc(j, [u](int v) { return HyxMathPoint(700 + 10 * u, 300 + 10 * v, u * v / 3.0); });
      };
      grid.SetPoint(i, j, ControlPointOfShortArc(i, onRow));
    }
  }
  const HyxKnotVector knots = KnotsOfShortArc();
  HyxNurbsCurve* const curve = factory->CreateNurbsCurve(knots, 0, points, nullptr, HyxParameterizationNew);
  HyxNurbsSurface* const surface = factory->CreateNurbsSurface(knots, knots, 0, grid, nullptr, HyxParameterizationNew);
  // Angles from 7 to 175 degrees, 25 in all. None is a multiple of 90, so sine and cosine are
  // never zero and each rotation mixes x and y with fresh rounding.
  for (int degrees = 7; degrees < 180; degrees += 7) {
    const double angle = degrees * HyxPI / 180;
    const HyxMathVector x(std::cos(angle), std::sin(angle), 0), y(-std::sin(angle), std::cos(angle), 0);
    HyxTransfoManager manager({HyxMathOIJK, HyxMathAxis(HyxMathO, x, y, HyxMathK)}, factory,
                              HyxTransfoManager::SingleDuplicate, nullptr);
    manager.Add(curve);
    manager.Add(surface);
    manager.Run();
    HyxQelStream unused;
    std::ostringstream text;
    HyxQelOutput output(&text);
    EXPECT_TRUE(manager.ValidateOutput(unused, output, 0)) << text.str();
  }
}

TEST_F(RecordedManagers, HaveNothingToCompareBentImagesWith) {
  HyxTransfoManager manager(Bend(), factory, nullptr);
  manager.Add(Creator::GetFactoryProtectedInterface(factory)->CreatePlane(HyxMathOIJ));
  manager.Run();
  HyxQelStream stream;
  // Without a linear move there is nothing to check against, and ValidateOutput throws instead of
  // answering false.
  EXPECT_EQ(ErrorOf([&] { manager.ValidateOutput(stream, HyxQelOutput::GetYbo(), 0); }), "HyxFatalError");
}

// Each run copies one more line, and the third has nothing to do. The last record holds all runs.
TEST_F(RecordedManagers, CopyRunByRun) {
  HyxGeoFactory* const other = HyxCreateQelContainer();
  for (HyxGeoFactory* const target : {factory, other}) {
    // One manager lives through all three runs, so its later records can include the earlier ones.
    HyxCloneManager manager(target, HyxCloneAll, nullptr);
    std::vector<HyxLine*> lines;
    std::unique_ptr<HyxQelStream> stream;
    for (int run = 0; run < 3; ++run) {
      if (run < 2) {
        // The x of each line is the number of its run, so the boxes below tell which line was
        // copied.
        lines.push_back(factory->CreateLine(HyxMathPoint(run, 0, 0), HyxMathPoint(run, 5, 0)));
        manager.Add(lines.back());
      }
      // A new stream for each run. Only the last survives the loop, and it is the one that is
      // read.
      stream = std::make_unique<HyxQelStream>();
      ASSERT_TRUE(RecordedRun(manager, *stream).isWritten);
    }

    ReadRecord record(*stream);
    auto& replayed = static_cast<HyxCloneManager&>(record.Operator());
    std::ostringstream text;
    HyxQelOutput output(&text);
    // Dumped before anything is replayed. The texts looked for include a list with one entry and
    // an empty one, for the run that had nothing to add.
    record.replay->Dump(output);
    for (const char* const told :
         {"   AssocList : Number of Entities = 1\n    [ 1 ] = ( 1 ; 0 ) \n", "   AssocList : Number of Entities = 0\n",
          "CloneManager  FullDuplicate\n  Assoc[ 0 ] "})
      EXPECT_NE(text.str().find(told), std::string::npos) << text.str();
    std::vector<HyxMathBox> boxes;
    // The first run is ready after loading, and each later one has to be fetched before it can
    // run. NextRemaingMultipleRun ends the loop by answering zero.
    do {
      replayed.Run();
      HyxMathBox box;
      // Next starts from null and answers null after the last object. The box covers everything in
      // the factory, so an empty third box shows that nothing of the earlier runs is left there.
      for (HyxGeometry* each = nullptr; (each = replayed.GetFactory()->Next(each));)
        box.AddInside(each->GetBoundingBox());
      boxes.push_back(box);
    } while (replayed.GetExtensible(true)->NextRemaingMultipleRun(0));
    EXPECT_EQ(boxes.size(), 3u);
    EXPECT_EQ(boxes[0].High.x, 0);
    EXPECT_EQ(boxes[1].High.x, 1);
    EXPECT_TRUE(boxes[2].IsEmpty());
  }
  HyxCloseQelContainer(other);
}

// What a manager has copied before, stays its image in the replay of a later run.
TEST_F(RecordedManagers, GoOnWithTheImagesThatTheyHave) {
  HyxQelReplayRecord::SetRecordDisableMultipleRecording(1);
  // The setting is global, and a failed ASSERT leaves the test early. Restoring it at scope end
  // keeps later tests from inheriting it.
  const HyxAtScopeEnd putBack([] { HyxQelReplayRecord::SetRecordDisableMultipleRecording(0); });
  HyxGeoFactory* const other = HyxCreateQelContainer();
  const HyxMathTransformation up({}, HyxMathVector(0, 0, 3));
  for (HyxGeoFactory* const target : {factory, other}) {
    HyxCloneManager copies(target, HyxCloneAll, nullptr);
    HyxTransfoManager movedCopies(up, target, HyxTransfoManager::SingleDuplicate, nullptr);
    for (HyxCloneManager* const manager : {&copies, static_cast<HyxCloneManager*>(&movedCopies)}) {
      SCOPED_TRACE(manager->GetOperatorId()->CastToCharPtr());
      manager->Add(factory->CreateLine(HyxMathO, HyxMathPoint(1, 0, 0)));
      // This run is not recorded. The record made below must therefore carry the first image along
      // as something already there.
      manager->Run();
      manager->Add(factory->CreateLine(HyxMathO, HyxMathPoint(2, 0, 0)));
      HyxQelStream stream;
      ASSERT_TRUE(RecordedRun(*manager, stream).isWritten);

      ReadRecord record(stream);
      HyxGeoFactory* const replayed = record.Operator().GetFactory()->GetImplicitGeoFactory();
      const auto count = [&] {
        int objects = 0;
        for (HyxGeometry* each = nullptr; (each = replayed->Next(each));) ++objects;
        return objects;
      };
      const int before = count();
      // In a single factory these are both lines and the first image; with another target, only
      // that image. Lines left in `factory` by the previous manager do not count, as they are not
      // part of this record.
      EXPECT_EQ(before, target == factory ? 3 : 1);
      record.Operator().Run();
      // Exactly one more object: the second line's copy. Had the first line been copied again,
      // there would be two.
      EXPECT_EQ(count(), before + 1);
    }
  }
  HyxCloseQelContainer(other);
}

TEST_F(RecordedManagers, RunWithoutARecordWhenTheirInputsAreOfSeveralFactories) {
  HyxGeoFactory* const other = HyxCreateQelContainer();
  {
    // The inner block ends the manager before `other` is closed.
    HyxTransfoManager manager({}, factory, HyxTransfoManager::SingleDuplicate, nullptr);
    for (HyxGeoFactory* const each : {factory, other}) manager.Add(each->CreateLine(HyxMathO, HyxMathPoint(1, 0, 0)));
    Capture errors(HyxQelOutput::GetErr());
    HyxQelStream stream;
    const RecordedRun recorded(manager, stream);
    // Leaving out the record is not an error: neither flag may be set.
    EXPECT_FALSE(recorded.isWritten || recorded.error);
  }
  HyxCloseQelContainer(other);
}

// Each length and each changed byte is refused, or loads a run that ends and can be closed.
TEST_F(RecordedManagers, RefuseDamagedRecords) {
  HyxGeoFactory* const other = HyxCreateQelContainer();
  HyxQelStream ofCopies, ofMovedCopies;
  {
    HyxCloneManager copies(other, HyxCloneAll, nullptr);
    HyxTransfoManager movedCopies({HyxMathO, 2}, other, HyxTransfoManager::SingleDuplicate, nullptr);
    HyxLine* const line = factory->CreateLine(HyxMathO, HyxMathPoint(1, 0, 0));
    copies.Add(line);
    movedCopies.Add(line);
    RecordedRun(copies, ofCopies);
    RecordedRun(movedCopies, ofMovedCopies);
  }
  HyxCloseQelContainer(other);

  // Damaged records can make a lot of noise, so all three outputs are captured for the rest of the
  // test.
  Capture output(HyxQelOutput::GetOut()), errors(HyxQelOutput::GetErr()), harness(HyxQelOutput::GetYbo());
  const auto countFactories = [] {
    HyxListPtrHyxIQelUnknown factories;
    HyxQelQuerySession()->GetImplicitAliveFactories(factories);
    return factories.Size();
  };
  // Counted before the first load, as the number to which each trial must return.
  const int factories = countFactories();
  for (HyxQelStream* const record : {&ofCopies, &ofMovedCopies}) {
    std::vector<unsigned char> bytes(record->GetLength());
    HyxQelStream::u64 copied;
    record->GetMemoryCopy(bytes.size(), bytes.data(), copied);
    // Loads and runs the first `length` bytes and answers the name of the error, or "none". The
    // record is closed inside the inner lambda, before anyone counts factories.
    const auto errorOf = [&](size_t length) {
      HyxQelStream stream(bytes.data(), length);
      return ErrorOf([&] {
        ReadRecord loaded(stream);
        int result;
        if (loaded.replay) loaded.replay->RunReplay(HyxQelOutput::GetYbo(), /*singleRun*/ 0, nullptr, result, nullptr);
      });
    };
    // The whole record has to work first, otherwise the refusals below would prove nothing.
    ASSERT_EQ(errorOf(bytes.size()), "none");
    for (size_t i = 0; i < bytes.size(); ++i) {
      ASSERT_NE(errorOf(i), "none") << i;
      for (const unsigned char changed : {0x00, 0x7F, 0xFF}) {
        const unsigned char kept = std::exchange(bytes[i], changed);
        // The answer is ignored on purpose: a changed byte may still give a valid record, or even
        // be the value that was there. What counts is that the call returns and leaves no factory
        // behind.
        errorOf(bytes.size());
        // Put back before the assertion, so that each trial differs from the good record in one
        // byte at most.
        bytes[i] = kept;
        ASSERT_EQ(countFactories(), factories) << "byte " << i << " as " << int(changed);
      }
    }
  }
}

namespace {

// HYX_KEPT_RECORDS must be a string literal, since it is joined to the file name at compile time.
const std::string recordOfCopies = HYX_KEPT_RECORDS "/HyxCloneManager.QelReplay";
const std::string recordOfMovedCopies = HYX_KEPT_RECORDS "/HyxTransfoManager.QelReplay";

}

// Users send records that were made long ago. These files are never written again.
TEST(KeptRecords, StillLoadAndRun) {
  for (const std::string& path : {recordOfCopies, recordOfMovedCopies}) {
    SCOPED_TRACE(path);
    HyxQelStream stream(path.c_str(), HyxQelStreamRead);
    ReadRecord record(stream);
    ExpectSameAfterRun(*record.replay);
  }
}

// Wrote those files. If the layout of records changes, give the new ones other names.
TEST_F(RecordedManagers, DISABLED_AreKept) {
  // GoogleTest skips names that start with DISABLED_ unless told otherwise. Running this opens
  // both kept files for writing.
  HyxCircle* const circle = Creator::GetFactoryProtectedInterface(factory)->CreateCircle(5);
  HyxCloneManager copies(factory, HyxCloneAll, nullptr);
  HyxTransfoManager movedCopies({HyxMathO, 2}, factory, HyxTransfoManager::SingleDuplicate, nullptr);
  copies.Add(circle);
  movedCopies.Add(circle);
  HyxQelStream ofCopies(recordOfCopies.c_str(), HyxQelStreamWrite);
  HyxQelStream ofMovedCopies(recordOfMovedCopies.c_str(), HyxQelStreamWrite);
  RecordedRun(copies, ofCopies);
  RecordedRun(movedCopies, ofMovedCopies);
}

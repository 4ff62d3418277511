/*
 * Checks the periodicity marks that a manager attaches to curves and surfaces: a kind together
 * with a continuity, one mark per curve and one per direction of a surface. Marks are set, read
 * back, dumped as text and reset. Geometry that takes no mark, null and removed objects must be
 * left alone without an error.
 */
#include "HyxQelOutput.h"
#include "HyxQelPeriodicityInfo.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Nurbs.h"
#include <sstream>

namespace {

using Info = HyxQelPeriodicityInfo;
using Manager = HyxQelPeriodicityManager;

// Takes a callable that writes to a HyxQelOutput and returns what it wrote, so the dumps can be
// compared as strings.
std::string Written(auto write) {
  std::ostringstream text;
  HyxQelOutput output(&text);
  write(output);
  return text.str();
}

std::string DumpOf(const HyxGeometry* geometry) {
  return Written([&](HyxQelOutput& output) { Manager::Dump(geometry, output); });
}

struct Periodicity : WithFactory {
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  const Info smooth{Info::Numerically, 2};
  // Starts with a continuity that no test sets, so a GetInfo that leaves its argument untouched is
  // noticed.
  Info read{Info::Numerically, 7};
};

TEST(PeriodicityInfo, HasAContinuityOnlyWithAKind) {
  // Without a kind the continuity 2 is dropped, and a negative one is undefined and leaves the
  // mark unspecified. An unknown kind with a valid continuity still counts as specified.
  const struct {
    Info info;
    bool isSpecified;
    const char* text;
  } rows[] = {
      {{}, false, " Info=NotSpecified  Continuity=Undefined "},
      {{0, 2}, false, " Info=NotSpecified  Continuity=Undefined "},
      {{1, -5}, false, " Info=Numerically  Continuity=Undefined "},
      {{1, 0}, true, " Info=Numerically  Continuity=C0 "},
      {{4, 3}, true, " Info=???  Continuity=3"},
  };
  for (const auto& row : rows) {
    EXPECT_EQ(Written([&](HyxQelOutput& output) { row.info.Dump(output); }), row.text);
    EXPECT_EQ(row.info.IsSpecified(), row.isSpecified) << row.text;
  }
}

TEST_F(Periodicity, ACurveKeepsItsMarkUntilThatIsReset) {
  for (HyxCurve* curve :
       std::vector<HyxCurve*>{Loop.MakeCurve(creator), Track.MakeOn(creator, Dome.MakeSurface(creator))}) {
    // Reading succeeds on a curve that has no mark yet and answers the empty one.
    EXPECT_TRUE(Manager::GetInfo(curve, read));
    EXPECT_EQ(read, Info());
    Manager::SetInfo(curve, smooth);
    Manager::GetInfo(curve, read);
    EXPECT_EQ(read, smooth);
    EXPECT_EQ(DumpOf(curve), " IsQelPeriodicManaged : \n Info=Numerically  Continuity=C2 \n");
    Manager::ResetInfo(curve);
    EXPECT_EQ(DumpOf(curve), "");
  }
}

TEST_F(Periodicity, ASurfaceHasAMarkForEachDirection) {
  HyxSurface* const surface = Tube.MakeSurface(creator);
  // The flag selects the direction: false marks V and true marks U, as the dump shows.
  Manager::SetInfo(surface, false, smooth);
  EXPECT_EQ(DumpOf(surface), " IsQelPeriodicManaged \n"
                             "  Periodic U :   Info=NotSpecified  Continuity=Undefined \n"
                             "  Periodic V :   Info=Numerically  Continuity=C2 \n");
  Manager::SetInfo(surface, true, smooth);
  // One reset clears both directions.
  Manager::ResetInfo(surface);
  EXPECT_FALSE(Manager::HasInfo(surface));
}

TEST_F(Periodicity, OtherGeometryTakesNoMark) {
  for (HyxCurve* curve : std::vector<HyxCurve*>{factory->CreateLine(HyxMathO, HyxMathI), nullptr}) {
    EXPECT_FALSE(Manager::IsSetPeriodicityEnabled(curve));
    Manager::SetInfo(curve, smooth);
    // Reading fails here but still empties its argument.
    EXPECT_FALSE(Manager::GetInfo(curve, read));
    EXPECT_EQ(read, Info());
  }
  HyxSurface* const plane = factory->CreatePlane(HyxMathPlane());
  Manager::SetInfo(plane, true, smooth);
  EXPECT_FALSE(Manager::GetInfo(plane, true, read));
  EXPECT_FALSE(Manager::HasInfo(factory->CreateCartesianPoint(0, 0, 0)));
}

TEST_F(Periodicity, RaisesNothingOnARemovedCurve) {
  // Keeps the object in memory after its removal, so the pointer stays valid for the calls below.
  const HyxKept<HyxNurbsCurve> removed = HyxKeep(Loop.MakeCurve(creator));
  factory->Remove(removed.get());
  EXPECT_EQ(ErrorOf([&] { Manager::SetInfo(removed.get(), smooth); }), "none");
  EXPECT_EQ(ErrorOf([&] { DumpOf(removed.get()); }), "none");
}

}

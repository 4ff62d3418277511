/*
 * Checks how a record decides whether the geometry of a vertex or an edge carries supports that
 * nobody needs. The fixture is both a test and a model, so the points and curves are built on
 * three shared surfaces, of which only the cylinder of radius 7 is in the table of needed objects.
 * A record is given a cell and its geometry; IsLocallyFat then returns a verdict, lists the
 * useless parts and may hand back a lighter geometry. The last two tests cover what a record keeps
 * between calls and how tables find it.
 */
#include "HyxCell.h"
#include "HyxListOfHyxCurves.h"
#include "HyxQelGeometryOfFatAble.h"
#include "HyxTalvex.h"
#include "Talvex/Capture.h"
#include "Talvex/Model.h"
#include "Talvex/WithSetting.h"
#include <gtest/gtest.h>

namespace {

using Record = HyxQelGeometryOfFatAble;

struct FatGeometry : testing::Test, Model {
  // The base Model is built before the members, and these in the order of their declaration, so
  // factory is there for creator, and creator for Pipe.
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  HyxPlane* const plane = factory->CreatePlane(HyxMathPlane());
  HyxCylinder* const cylinder = Pipe(5);
  HyxCylinder* const neededCylinder = Pipe(7);
  HyxQelHashTable needed;

  FatGeometry() { needed.Insert(neededCylinder); }

  HyxCylinder* Pipe(double radius) { return creator.CreateCylinder(HyxMathAxis(), radius, 0, 3, 0, 10); }
  HyxCell* Cell(unsigned type) { return static_cast<HyxCell*>(Add(type, std::type_identity<HyxCell>())->Interface()); }
  HyxPCurve* LineOn(HyxSurface* surface) {
    return factory->CreatePLine(surface->CreateParam(1, 1), surface->CreateParam(2, 2), surface);
  }
  HyxEdgeCurve* Join(std::initializer_list<HyxCurve*> curves) {
    HyxListPtrHyxCurve list;
    for (HyxCurve* curve : curves) list.Append(curve);
    return creator.CreateSimCurve(list, 0);
  }

  // Each letter stands for a point: c is cartesian, and p, r and n lie on the plane, the cylinder and the needed one.
  HyxMacroPoint* Gather(const std::string& points) {
    // Each call makes another point at parameters (1, 1), so a repeated letter adds a point and
    // not the same one twice.
    const auto on = [&](HyxSurface* surface) {
      return creator.CreatePointOnSurface(surface->CreateParam(1, 1), surface);
    };
    HyxMacroPoint* const macroPoint = factory->CreateMacroPoint();
    for (const char point : points) {
      // Any letter but c, p and r means the needed cylinder. The cast gives the conditional a
      // common type, which pointers to a plane and to a cylinder don't have.
      if (point == 'c') macroPoint->Append(Point(3));
      else
        macroPoint->Append(on(point == 'p'   ? plane
                              : point == 'r' ? static_cast<HyxSurface*>(cylinder)
                                             : neededCylinder));
    }
    return macroPoint;
  }
};

}

TEST_F(FatGeometry, OfAVertexHoldsPointsThatNobodyNeeds) {
  const struct {
    const char *points, *useless, *replacement;   // the kinds of the points that are left; null for a light vertex
  } cases[] = {{"c", "c", nullptr},  {"r", "r", "c"},    {"cc", "cc", "c"},  {"cp", "c", nullptr}, {"cr", "cr", "c"},
               {"cn", "c", nullptr}, {"ccp", "cc", "p"}, {"prn", "r", "pn"}, {"rnp", "r", "np"},   {"pn", "", nullptr}};
  // With "prn" only the point on the unneeded cylinder is useless, and p and n stay in their
  // order. With "cr" both are, so one new cartesian point replaces them. With "cn" the c is listed
  // as useless, yet the vertex still counts as light.
  for (const auto& [points, useless, replacement] : cases) {
    HyxMacroPoint* const macroPoint = Gather(points);
    Record record(Cell(HyxVertexType), macroPoint, 1);
    HyxListPtrHyxGeometry found;
    // Starts as the geometry itself, so that the null expected for a light vertex proves that the
    // call has written it.
    HyxGeometry* lighter = macroPoint;
    EXPECT_EQ(record.IsLocallyFat(nullptr, &needed, &lighter, HyxCellType, &found, 0), replacement != nullptr)
        << points;
    EXPECT_EQ(found.Size(), int(std::strlen(useless))) << points;
    // Ends the test on a mismatch, as a replacement that wasn't expected would lead to strlen of
    // null below.
    ASSERT_EQ(lighter != nullptr, replacement != nullptr) << points;
    if (!lighter) continue;
    const auto& left = static_cast<const HyxMacroPoint&>(*lighter);
    EXPECT_EQ(left.GetNumberOfPoints(), int(std::strlen(replacement))) << points;
    for (int rank = 1; rank <= left.GetNumberOfPoints(); ++rank) {
      // Ranks start at 1 and the letters at 0. A 'c' must be a point made anew; the other letters
      // must be points of the old macro-point.
      const bool isOld = macroPoint->IsContaining(left.GetPoint(rank));
      EXPECT_EQ(isOld, replacement[rank - 1] != 'c') << points;
    }
    // A new point has to take the place of the old macro-point exactly; where old points are kept,
    // the position may move, as the gathered points don't coincide.
    EXPECT_NEAR(left.GetMathPoint().DistanceTo(macroPoint->GetMathPoint()), 0, *replacement == 'c' ? 1e-12 : 20);
  }
}

TEST_F(FatGeometry, OfAnEdgeHoldsCurvesThatNobodyNeeds) {
  HyxCurve *const onPlane = LineOn(plane), *const onCylinder = LineOn(cylinder),
                  *const onNeeded = LineOn(neededCylinder);
  HyxCurve* const inSpace = factory->CreateLine(HyxMathPoint(), HyxMathPoint(1, 0, 0));
  // The canonic cases are light for the reason they record. Adding the line in space to them gives
  // one useless curve and the second reason, but still no fat edge.
  const struct {
    const char* name;
    HyxEdgeCurve* edge;
    bool isFat;
    unsigned reasons;
    int uselessCount;
  } cases[] = {{"needed", Join({inSpace, onNeeded}), false, Record::NoReason, 0},
               {"on a useless surface", Join({onNeeded, onCylinder}), true, Record::NoReason, 1},
               {"canonic", Join({onPlane, onCylinder}), false, Record::CanonicCurves, 0},
               {"canonic and another", Join({onPlane, onCylinder, inSpace}), false,
                Record::CanonicCurves | Record::HasFatSymptoms, 1},
               {"nested", Join({Join({onNeeded, onCylinder}), inSpace}), true, Record::NoReason, 2}};
  for (const auto& [name, edge, isFat, reasons, uselessCount] : cases) {
    Record record(Cell(HyxEdgeType), edge, 1);
    // With 0 as the last argument even the fat edges are found light. The same record is then
    // asked with 1, so this first answer must not settle the second.
    EXPECT_EQ(record.IsLocallyFat(nullptr, &needed, nullptr, HyxCellType, nullptr, 0), Record::Light) << name;
    HyxListPtrHyxGeometry useless;
    HyxGeometry* lighter = nullptr;
    EXPECT_EQ(record.IsLocallyFat(nullptr, &needed, &lighter, HyxCellType, &useless, 1), isFat) << name;
    EXPECT_EQ(record.GetOverrideFatStatusReason(), reasons) << name;
    EXPECT_EQ(useless.Size(), uselessCount) << name;
    // Unlike a vertex, a fat edge gets no replacement here: the edge itself is handed back.
    EXPECT_EQ(lighter, isFat ? edge : nullptr) << name;
  }

  // Under this setting the first edge, light above, becomes fat. It needs a new record, as one
  // that was analysed before could answer from what it keeps.
  const WithSetting all(&HyxSettings::HyxQelFatWithoutUsefullSupport, true);
  Record record(Cell(HyxEdgeType), cases[0].edge, 1);
  EXPECT_EQ(record.IsLocallyFat(nullptr, &needed, nullptr, HyxCellType, nullptr, 1), Record::Fat);
}

TEST_F(FatGeometry, IsAnalysedOnceAndMayBeOverridden) {
  HyxMacroPoint* const macroPoint = Gather("cr");
  Record record(Cell(HyxVertexType), macroPoint, 1);
  const auto isFat = [&] { return record.IsLocallyFat(nullptr, nullptr, nullptr, HyxCellType, nullptr, 0); };
  EXPECT_EQ(isFat(), Record::Fat);
  EXPECT_EQ(record.GetSupportsSeen().Size(), 2);
  // A repeated analysis would append the two supports again and make the count 4.
  isFat();
  EXPECT_EQ(record.GetSupportsSeen().Size(), 2);

  Capture text(HyxQelOutput::GetOut());
  record.DumpOverrideFatStatusReason(HyxQelOutput::GetOut());
  // Reasons add up, and any of them turns the verdict of this fat vertex into Light.
  record.AddOverrideFatStatusReason(Record::EdgeInWire);
  record.AddOverrideFatStatusReason(Record::CanonicCurves);
  record.DumpOverrideFatStatusReason(HyxQelOutput::GetOut());
  EXPECT_EQ(text.Take(), " none\n EdgeInWire CanonicCurves");
  EXPECT_EQ(isFat(), Record::Light);
  // This outranks the reasons, which are still set.
  record.SetContainsNonDatumModelisation();
  EXPECT_EQ(isFat(), Record::NonDatumModelisation);

  record.GetUsefulSupports().Append(macroPoint->GetPoint(1));
  record.Dump(HyxQelOutput::GetOut());
  // The dump still reports Light after the last verdict, so the result of the analysis is kept
  // apart from the non-datum mark.
  const std::string dump = text.Take();
  EXPECT_NE(
      dump.find("\n Contains Non Datum Data\n Fatness analysis done : Light\nUsed geometric supports = 2\n [ 1 ]  = "),
      std::string::npos)
      << dump;
  EXPECT_NE(dump.find("\nUseful geometric supports = 1\n [ 1 ]  = CartesianPoint_"), std::string::npos) << dump;
}

TEST_F(FatGeometry, IsFoundInTablesByItsCellAndByItself) {
  HyxMacroPoint *const shared = Gather("c"), *const other = Gather("c");
  // The first two share their geometry but not their cell. All three enter the table, so geometry
  // alone doesn't make records equal there.
  Record first(Cell(HyxVertexType), shared, 1), second(Cell(HyxVertexType), shared, 1),
      third(Cell(HyxVertexType), other, 1);
  HyxQelGeometryOfFatAbleHashTable byGeometry(10);
  for (Record* record : {&first, &second, &third}) EXPECT_EQ(byGeometry.Insert(record), 1);
  EXPECT_EQ(byGeometry.Insert(&first), 0);
  HyxListPtrHyxQelGeometryOfFatAble found;
  EXPECT_EQ(byGeometry.LocateAllFatAbleWithContainer(shared, found), 2);
  EXPECT_EQ(found[1], &first);
  EXPECT_EQ(found[2], &second);

  HyxQelGeometryOfAnyoneHashTable byObject(10);
  {
    // The copy equals its source for this table, so first is refused and looking for first finds
    // the copy.
    Record passing(first), alone(nullptr, other, 1);
    EXPECT_EQ(byObject.Insert(&passing), 1);
    EXPECT_EQ(byObject.Insert(&first), 0);
    EXPECT_EQ(byObject.Locate(&first), &passing);
    EXPECT_TRUE(passing.isForCell());
    EXPECT_FALSE(alone.isForCell());
    byObject.InsertAnyone(&alone);
    EXPECT_EQ(byObject.GetCount(), 2);
  }
  // Records take themselves out of the table when they are destroyed, so the table has to outlive
  // them.
  EXPECT_EQ(byObject.GetCount(), 0);
  EXPECT_EQ(byObject.Locate(&first), nullptr);
}

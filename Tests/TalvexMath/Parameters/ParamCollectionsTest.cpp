/*
 * Checks the containers of positions and the positions on a polygonal surface. Value lists count
 * from 1, keep their elements at fixed addresses and compare them with the elements' own equality.
 * Sets count from 0, hold positions on a common reference and can shrink without losing what lies
 * beyond the new end. A position on a polygonal surface is a surface, up to three vertex numbers
 * and their weights, where vertex 0 stands for none.
 */
#include "HyxGeoPolySurface.h"
#include "HyxListValHyxCrvParam.h"
#include "HyxListValHyxPolySurfParam.h"
#include "HyxListValHyxSurParam.h"
#include "HyxSetOfCrvParams.h"
#include "HyxSetOfSurParams.h"
#include "Positions.h"

// An empty body is enough here, because the tests need nothing of a surface but its address.
class HyxIPolySurface {};

namespace {

HyxIPolySurface mesh, otherMesh;

std::vector<double> ParametersOf(const HyxListValHyxCrvParam& list) {
  std::vector<double> parameters;
  for (int pos = 1; pos <= list.Size(); ++pos) parameters.push_back(list[pos].GetParam());
  return parameters;
}

std::vector<double> ParametersOf(const HyxSetOfCrvParams& set) {
  std::vector<double> parameters;
  for (int i = 0; i < set.GetNumberOfPoints(); ++i) parameters.push_back(set.GetPoint(i));
  return parameters;
}

HyxPolySurfParam OnMesh(std::array<int, 3> vertices, std::array<double, 3> weights, const HyxIPolySurface* on = &mesh) {
  HyxPolySurfParam position(on);
  position.SetParameters(vertices[0], vertices[1], vertices[2], weights[0], weights[1], weights[2]);
  return position;
}

}

TEST(ValueList, OwnsCopiesThatStayInPlace) {
  HyxListValHyxCrvParam list(1, 5);
  list.Append(At(3));
  // This address is compared after the sort: 3 moves from position 1 to 2, but the object has to
  // stay where it is.
  const HyxCrvParam* const first = &list[1];
  list.Append(At(1));
  // The inserted value is an element of the same list, so it has to survive the shifting. The list
  // goes from 3, 1 to 3, 3, 1, and the next line makes it 3, 4, 1.
  list.InsertAt(2, list[1]);
  list[2] += 1;
  HyxListValHyxCrvParam copy = list;
  list.QuickSort([](HyxCrvParam* a, HyxCrvParam* b) { return (*a > *b) - (*a < *b); });
  EXPECT_EQ(ParametersOf(list), (std::vector<double>{1, 3, 4}));
  EXPECT_EQ(&list[2], first);

  copy.RemovePosition(1);
  list = copy;
  list = std::as_const(list);
  copy.RemoveAll();
  EXPECT_EQ(ParametersOf(list), (std::vector<double>{4, 1}));
  // With two elements, 4 lies past the place after the last one, and 0 is below the first
  // position.
  EXPECT_EQ(ErrorOf([&] { list.InsertAt(4, At(0)); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { list.RemovePosition(0); }), "HyxFatalError");
}

TEST(ValueList, ComparesAsItsValuesDo) {
  HyxListValHyxCrvParam a, b;
  a.Append(At(0));
  EXPECT_TRUE(a != b);
  // Half an epsilon apart is equal for curve positions, but the surface positions below already
  // differ by it.
  b.Append(At(HyxFunctionEpsilon() / 2));
  EXPECT_TRUE(a == b);

  HyxListValHyxSurParam c, d;
  c.Append({0.0, 0.0, &onePatch});
  d.Append({0.0, HyxFunctionEpsilon() / 2, &onePatch});
  EXPECT_TRUE(c != d);

  HyxListValHyxPolySurfParam e;
  e.Append(OnMesh({1, 0, 0}, {NAN, 0, 0}));
  // NaN is unequal to itself, so this holds only because a list compared with itself counts as
  // equal before its values are looked at. The copy has no such shortcut.
  EXPECT_TRUE(e == e);
  EXPECT_TRUE(e != HyxListValHyxPolySurfParam(e));
}

TEST(SetOfCrvParams, SpreadsOverLimits) {
  // Five points over a length of 1 leave four steps of 0.25. A single point goes to the low end,
  // and no points mean no array.
  const HyxCrvLimits limits(1.0, 2.0, &oneArc);
  HyxSetOfCrvParams five(5, limits);
  EXPECT_EQ(ParametersOf(five), (std::vector{1.0, 1.25, 1.5, 1.75, 2.0}));
  five.AutoInvert();
  EXPECT_EQ(ParametersOf(five), (std::vector{2.0, 1.75, 1.5, 1.25, 1.0}));
  EXPECT_EQ(ParametersOf(HyxSetOfCrvParams(1, limits)), std::vector{1.0});
  EXPECT_EQ(HyxSetOfCrvParams(0, limits).GetArrayPositions(), nullptr);
  EXPECT_EQ(HyxSetOfCrvParams(50, HyxCrvLimits(0.0, 1.0, &oneArc)).GetPoint(49), 1);   // 49 * (1 / 49) is less
  EXPECT_TRUE(RaisesEmpty("GetLow", "HyxCrvLimits", [] { HyxSetOfCrvParams(2, HyxCrvLimits()); }));
}

TEST(SetOfCrvParams, KeepsItsPositionsThroughResizingAndAssignment) {
  HyxSetOfCrvParams set(4, HyxCrvLimits(1.0, 4.0, &oneArc));
  HyxSetOfCrvParams copy;
  // Shrinking to 2 hides the values 3 and 4 but keeps them, so growing back to 3 brings the 3 into
  // view again. The copy taken in between holds just 1 and 2.
  set.SetNumberOfPoints(2);
  copy = set;
  set.SetNumberOfPoints(3);
  // Assigning a set to itself must not release the array that it is about to read.
  set = std::as_const(set);
  set.SetPoint(0, At(9));
  set.Compress();
  EXPECT_EQ(ParametersOf(set), (std::vector<double>{9, 2, 3}));
  // Growing far beyond the compressed size has to carry the old positions over.
  set.SetNumberOfPoints(100);
  EXPECT_EQ(set.GetPoint(2), 3);
  EXPECT_EQ(ParametersOf(copy), (std::vector<double>{1, 2}));

  set.SetNumberOfPoints(0);
  set.Compress();
  EXPECT_EQ(set.GetArrayPositions(), nullptr);
}

TEST(SetOfSurParams, HoldsBothDirections) {
  const auto set = std::make_unique<HyxSetOfSurParams>(HyxSurParam(0.0, 0.0, &onePatch), 1);
  // Each pair is local parameter and patch number: u is local 0.5 of patch 2. The HyxSurParam
  // constructor used for the comparison takes the patch number first.
  set->SetPoint(0, {0.5, 2}, {0.25, 3});
  set->SetNumberOfPoints(2);
  set->SetPoint(1, HyxSurParam(7.0, 8.0, &onePatch));
  const HyxSetOfSurParams copy = *set;
  // The original is overwritten after the copy was made, so the copy has to hold its own data in
  // both directions.
  set->SetPoint(0, {}, {});

  HyxSurParam position;
  copy.GetPoint(0, position);
  EXPECT_TRUE(position == HyxSurParam(2, 0.5, 3, 0.25, &onePatch));
  copy.GetPoint(1, position);
  EXPECT_EQ(position.GetParamV(), 8);
}

TEST(SetOfParams, RefusesAnIndexThatItDoesntHave) {
  HyxSetOfCrvParams onCurve(3, &oneArc);
  HyxSetOfSurParams onSurface(&onePatch, 3);
  onCurve.SetNumberOfPoints(2);
  onSurface.SetNumberOfPoints(2);
  HyxSurParam position;
  constexpr auto refusal = HyxTalvexInternalError::ObjectCreationFailed;
  // Index 2 would fit the 3 that the sets were made with, but the present number of 2 decides.
  for (const int i : {-1, 2}) {
    EXPECT_TRUE(Raises(refusal, "GetPoint", [&] { onCurve.GetPoint(i); }));
    EXPECT_TRUE(Raises(refusal, "SetPoint", [&] { onCurve.SetPoint(i, At(0)); }));
    EXPECT_TRUE(Raises(refusal, "GetPoint", [&] { onSurface.GetPoint(i, position); }));
    EXPECT_TRUE(Raises(refusal, "SetPoint", [&] { onSurface.SetPoint(i, position); }));
  }
}

TEST(PolySurfParam, LiesOnAVertexOrABarOfItsSurface) {
  // The position takes its surface from this geometry, so it can equal one that was built on the
  // mesh directly.
  struct : HyxGeoPolySurface {
    HyxIPolySurface* GetPolySurface() const override { return &mesh; }
  } const geometry = {};
  HyxPolySurfParam position(&geometry);
  EXPECT_EQ(position.GetType(), HyxPolySurfParam::Unset);
  position.SetTriangle(12);
  // The triangle set before stays at 12 through the calls for vertex and bar, and equality ignores
  // it.
  position.SetParamOnVertex(5);
  EXPECT_EQ(position.GetType(), HyxPolySurfParam::OnVertex);
  EXPECT_TRUE(position == OnMesh({5, 0, 0}, {1, 0, 0}));
  // The lower vertex is put first and its weight moves with it: 7 and 3 with 0.25 and 0.75 become
  // 3 and 7 with 0.75 and 0.25. Bars are compared in order, so the swap matters.
  position.SetParamOnBar(7, 3, 0.25, 0.75);
  EXPECT_EQ(position.GetType(), HyxPolySurfParam::OnBar);
  EXPECT_TRUE(position == OnMesh({3, 7, 0}, {0.75, 0.25, 0}));
  EXPECT_EQ(position.GetTriangle(), 12);
  position.Reset();
  EXPECT_EQ(position.GetReferenceID(), 0);
}

TEST(PolySurfParam, IsValidWithDistinctVerticesAndWeightsOfSumOne) {
  // Vertices have to fill the places from the first on without a gap or a repeat, even where the
  // weight is 0. An excess of 1e-11 in the sum of weights is already too much.
  for (const auto& [name, position, isValid] : std::vector<std::tuple<const char*, HyxPolySurfParam, int>>{
           {"vertex", OnMesh({5, 0, 0}, {1, 0, 0}), 1},
           {"triangle", OnMesh({3, 7, 9}, {0.1, 0.2, 0.7}), 1},
           {"no surface", OnMesh({5, 0, 0}, {1, 0, 0}, nullptr), 0},
           {"no first vertex", OnMesh({0, 5, 0}, {0, 1, 0}), 0},
           {"no second vertex", OnMesh({3, 0, 9}, {1, 0, 0}), 0},
           {"a vertex twice", OnMesh({3, 9, 9}, {1, 0, 0}), 0},
           {"too heavy", OnMesh({3, 7, 0}, {1, 1e-11, 0}), 0}})
    EXPECT_EQ(position.IsValid(), isValid) << name;
}

TEST(PolySurfParam, OnlyTrianglesAreEqualInAnyOrder) {
  const HyxPolySurfParam triangle = OnMesh({3, 7, 9}, {0.1, 0.2, 0.7});
  // Each vertex keeps its weight here, up to 1e-13, though the order differs. In the next line the
  // same weights belong to other vertices.
  EXPECT_TRUE(triangle == OnMesh({9, 3, 7}, {0.7, 0.1 + 1e-13, 0.2}));
  EXPECT_TRUE(triangle != OnMesh({9, 3, 7}, {0.1, 0.2, 0.7}));
  EXPECT_TRUE(triangle != OnMesh({3, 7, 9}, {0.1, 0.2, 0.7}, &otherMesh));
  // Each vertex on the left, with its weight, is found in the triangle, yet 7 is never matched.
  // Looking up one side in the other isn't enough.
  EXPECT_TRUE(OnMesh({3, 3, 9}, {0.1, 0.1, 0.7}) != triangle);
  // Both describe the same point of the bar, but only full triangles are matched regardless of
  // order.
  EXPECT_TRUE(OnMesh({3, 7, 0}, {0.25, 0.75, 0}) != OnMesh({7, 3, 0}, {0.75, 0.25, 0}));
}

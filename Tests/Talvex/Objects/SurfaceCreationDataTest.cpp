/*
 * Checks the records that describe draft surfaces: when two of them are equal, how their kinds are
 * told apart and how supports, orientations and contacts are read by index. Comparisons set a
 * default record against a changed one, so each case shows the effect of the fields it touches.
 */
#include "HyxPoint.h"
#include "HyxSurfaceCreationData.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

namespace {

using Simple = HyxSimpleDraftSurfaceCreationData;
using BothSides = HyxDraftBothSidesSurfaceCreationData;
using Neutral = HyxDraftBothSidesNeutralNeutralSurfaceCreationData;

// Within 1 for lengths and 0.25 for angles.
template <class Record> bool IsEqualAfter(void (*change)(Record&)) {
  Record changed;
  change(changed);
  return Record().IsEqualTo(&changed, 1, 0.25);
}

TEST(DraftCreationData, AreEqualWithinTheTolerancesOnly) {
  // All these changes together must still leave the records equal, including the _Flag that is
  // set.
  const auto changeSimpleALittle = [](Simple& r) {
    r._Angle = 0.2;
    r._Direction.y = 0.9;
    r._Value1 = 0.9;
    r._Value2 = 0.9;
    r._Flag = 1;
  };
  EXPECT_TRUE(IsEqualAfter<Simple>(changeSimpleALittle));
  // The bound itself is excluded: for an angle that starts at 0, 0.2 is within the tolerance of
  // 0.25 but 0.25 is not.
  EXPECT_FALSE(IsEqualAfter<Simple>([](Simple& r) { r._Angle = 0.25; }));
  EXPECT_FALSE(IsEqualAfter<Simple>([](Simple& r) { r._Direction.z = -1; }));
  EXPECT_FALSE(IsEqualAfter<Simple>([](Simple& r) { r._Value2 = 1; }));

  const auto changeBothSidesALittle = [](BothSides& r) {
    r._SecondAngle = 0.2;
    r._SecondDirection.y = 0.9;
    r._Orientation1 = -1;
  };
  EXPECT_TRUE(IsEqualAfter<BothSides>(changeBothSidesALittle));
  EXPECT_FALSE(IsEqualAfter<BothSides>([](BothSides& r) { r._SecondAngle = 0.25; }));
  EXPECT_FALSE(IsEqualAfter<Neutral>([](Neutral& r) { r._SecondDirection.x = 0; }));
  EXPECT_EQ(ErrorOf([] { Simple().IsEqualTo(nullptr, 1, 1); }), "HyxFatalError");
}

TEST(DraftCreationData, OfDifferentKindsAreNeverEqual) {
  const Simple simple;
  const BothSides bothSides;
  const HyxDraftSurfaceCreationData base;
  const Neutral neutral;
  // The position in this array must match the type number, since the loop compares both with i.
  const HyxDraftSurfaceCreationData* const byType[] = {&simple, &bothSides, &base, &neutral};
  for (int i = 0; i < 4; ++i) {
    EXPECT_EQ(byType[i]->GetDataType(), i);
    EXPECT_EQ(byType[i]->_DataType, i);
    for (int j = 0; j < 4; ++j) EXPECT_EQ(byType[i]->IsEqualTo(byType[j], 1, 1), i == j) << i << j;
  }
}

TEST(DraftCreationData, GiveTheirSupportsAndContactsByIndex) {
  Model model;
  HyxGeometry *const a = model.Point(), *const b = model.Point(), *const c = model.Point();
  Neutral record;
  record._Support1 = a;
  record._Support2 = b;
  record._Support3 = c;
  // The contacts are shifted against the supports, so that an answer taken from the wrong group or
  // index shows.
  record._Contact1 = b;
  record._Contact2 = c;
  record._Contact3 = a;
  record._Orientation1 = 1;
  record._Orientation2 = -1;

  using Answer = std::tuple<HyxGeometry*, int, HyxGeometry*>;
  // Index 2 has a support and a contact but orientation 0. Indexes -1 and 3 lie outside and give
  // null pointers and 0.
  for (const auto& [index, expected] :
       std::vector<std::pair<int, Answer>>{{-1, {}}, {0, {a, 1, b}}, {1, {b, -1, c}}, {2, {c, 0, a}}, {3, {}}}) {
    // Filled with other values first, to prove that the getters overwrite them even when the index
    // is out of range.
    Answer answer{a, 7, a};
    record.GetSupport(index, std::get<0>(answer), std::get<1>(answer));
    record.GetContact(index, std::get<2>(answer));
    EXPECT_EQ(answer, expected) << index;
  }
}

}

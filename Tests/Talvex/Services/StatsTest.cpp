/*
 * Gathers statistics over the objects of a factory and checks both the numbered entries and the
 * list of objects that GetObjects fills. CountsOf reduces the entries to those that are not 0, so
 * a comparison also fails when an unexpected entry has been counted. One test takes a single
 * object of each type, the other repeats the gathering on the same statistics.
 */
#include "HyxQelStats.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>
#include <map>

namespace {

typedef std::map<int, int> Counts;   // of the entries that are not 0

Counts CountsOf(HyxQelStats& stats) {
  Counts counts;
  for (int i = 0; i < HyxQelStats::EntryCount; ++i)
    if (stats.GetStats()[i] != 0) counts[i] = stats.GetStats()[i];
  return counts;
}

}

TEST(Stats, CountAnObjectForEachTypeThatItIsOf) {
  const struct {
    unsigned type;
    Counts counts;
    bool isListed;
  } cases[] = {
      {HyxCartesianPointType, {{52, 1}}, false},
      {HyxLineType, {{52, 1}, {54, 1}, {71, 1}}, true},
      {HyxCircleType, {{52, 1}, {54, 1}, {61, 1}, {62, 1}}, true},
      {HyxPLineType, {{52, 1}, {54, 1}, {73, 1}, {79, 1}}, true},
      {HyxPlaneType, {{52, 1}, {56, 1}, {107, 1}}, true},
      {HyxTorusType, {{52, 1}, {56, 1}, {99, 1}, {103, 1}}, true},
      {0x6021005, {{52, 1}, {56, 1}, {95, 1}}, true},
      {HyxBodyType, {{52, 1}, {58, 1}, {126, 1}}, false},
      {HyxEdgeType, {{52, 1}, {58, 1}, {127, 1}, {129, 1}}, false},
      {HyxWireType, {{52, 1}, {58, 1}, {125, 1}, {135, 1}}, false},
  };
  // A circle, for example, counts once in each of 52, 54, 61 and 62.
  for (const auto& [type, counts, isListed] : cases) {
    SCOPED_TRACE(testing::Message() << std::hex << type);
    Model model;
    HyxIQelObject* const object = model.Add<Node>(type)->Interface();
    HyxQelStats stats;
    HyxListPtrHyxIQelObject listed;
    stats.GetObjects(model.factory, listed);
    EXPECT_EQ(CountsOf(stats), counts);
    // The bool stands for a number here: a listed object must be the only one and at position 1,
    // while 0 means an empty list and not found.
    ASSERT_EQ(listed.Size(), isListed);
    EXPECT_EQ(listed.Locate(object), isListed);
  }
}

TEST(Stats, AddUpUntilTheyAreReset) {
  Model model, empty;
  model.Add<Node>(HyxLineType);
  HyxQelStats stats;
  HyxListPtrHyxIQelObject listed;
  // The line is met twice through the same factory, so its entries reach 2 and the list holds it
  // twice. The empty factory and the null one add nothing.
  for (HyxGeoFactory* factory : {model.factory, model.factory, empty.factory, (HyxGeoFactory*)nullptr})
    stats.GetObjects(factory, listed);
  EXPECT_EQ(CountsOf(stats), (Counts{{52, 2}, {54, 2}, {71, 2}}));
  EXPECT_EQ(listed.Size(), 2);
  stats.ResetStats();
  EXPECT_EQ(CountsOf(stats), Counts());
}

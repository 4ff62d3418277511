/*
 * Checks how objects are sorted by type, starting from one object or a whole factory. VisionOf
 * reduces the result to a count per type and checks on the way that the table and the list hold
 * the same entries.
 */
#include "HyxGeometricTypeEntry.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>
#include <map>

namespace {

// How many objects there are of each type.
std::map<unsigned, int> VisionOf(HyxIQelObject* object, const HyxListPtrHyxIQelObject* given = nullptr) {
  std::unique_ptr<HyxHashTabHyxGeometricTypeEntry> table;
  std::unique_ptr<HyxListPtrHyxGeometricTypeEntry> entries;
  HyxGeometricTypeEntry::GetVision(object, table, entries, given);
  EXPECT_EQ(table->Size(), entries->Size());
  std::map<unsigned, int> counts;
  for (const HyxGeometricTypeEntry* entry : *entries) {
    EXPECT_EQ(table->KeyLocate(static_cast<int>(entry->_Type)), entry);
    EXPECT_TRUE(entry->IsATypeOf(entry->_Type));
    counts[entry->_Type] = entry->_Objects.Size();
  }
  // Has to stay behind the loop, which still reads the entries that table and list share.
  table->ApplyDelete();
  return counts;
}

}

TEST(TypeStatistics, SortWhatAnObjectStandsFor) {
  using Counts = std::map<unsigned, int>;
  Model model;
  EXPECT_EQ(VisionOf(model.factory), (Counts{{HyxGeoFactoryType, 1}}));
  HyxPoint* const point = model.Point();
  Node *support = model.Add(HyxCurveType), *top = model.Add(HyxCurveType);
  support->LinkTo(point);
  top->LinkTo(support);
  EXPECT_EQ(VisionOf(point), (Counts{{HyxCartesianPointType, 1}}));
  // What an object depends on counts too: top brings support and, through it, the point.
  EXPECT_EQ(VisionOf(top->Interface()), (Counts{{HyxCurveType, 2}, {HyxCartesianPointType, 1}}));
  EXPECT_EQ(VisionOf(model.factory), (Counts{{HyxGeoFactoryType, 1}, {HyxCurveType, 2}, {HyxCartesianPointType, 1}}));

  HyxListPtrHyxIQelObject given;
  given.Append(point);
  // The list is added to the object without removing duplicates, so the same point counts twice.
  EXPECT_EQ(VisionOf(point, &given), (Counts{{HyxCartesianPointType, 2}}));
  given.Append(nullptr);
  EXPECT_EQ(ErrorOf([&] { VisionOf(point, &given); }), "HyxFatalError");

  model.container->StartIncrementalStream();
  top->SetPersistent(1);
  model.Point();
  // The new point is left out, while the persistent top still brings support and the first point.
  EXPECT_EQ(VisionOf(model.factory), (Counts{{HyxGeoFactoryType, 1}, {HyxCurveType, 2}, {HyxCartesianPointType, 1}}));
}

/*
 * Compares the live objects that the class pools report before, during and after the life of a
 * model, to find objects that outlive it.
 */
#include "HyxCartesianPoint.h"
#include "HyxRawColl.h"
#include "HyxString.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>
#include <map>
#include <sstream>

namespace {

typedef std::map<std::string, long> Counts;

// Each line starts with a class name and its count.
Counts LiveObjects() {
  Counts counts;
  const HyxListValHyxString lines = HyxQelNewMetaBloc::Leaks();
  for (int pos = 1; pos <= lines.Size(); ++pos) {
    std::istringstream words(lines[pos].CastToCharPtr());
    std::string name;
    words >> name;
    words >> counts[name];
  }
  return counts;
}

TEST(ClassPools, CountWhatAModelHoldsAndNothingOnceItIsClosed) {
  Model().Point();   // makes what the process keeps
  const Counts before = LiveObjects();
  {
    Model model;
    int value = 7;
    HyxCartesianPoint* const point = model.Point();
    point->PutAttribute(1, &value, sizeof value, 0);
    model.Add()->LinkTo(point);
    // The point is refused, and the error is kept so that it is still alive when the objects are
    // counted.
    const HyxKept<HyxError> error = Caught([&] { model.Point(1e30); });

    Counts added = LiveObjects();
    // A class missing on either side counts as 0, because operator[] adds it with that value.
    for (const auto& [name, count] : before) added[name] -= count;
    for (const auto& [name, count] : Counts{{"HyxRootContainerQel", 2},
                                            {"HyxRootSharedDataQel", 1},
                                            {"HyxQelAttributeOld", 1},
                                            {"HyxTalvexInputError", 1}})
      EXPECT_EQ(added[name], count) << name;
  }
  EXPECT_EQ(LiveObjects(), before);
}

}

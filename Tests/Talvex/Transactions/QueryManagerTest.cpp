/*
 * Checks that a query manager holds its factory, its configuration and its objects, and that it
 * refuses to be made without one of the first two. Query supplies the method that the manager
 * needs to be instantiated.
 */
#include "HyxListOfHyxQelObjects.h"
#include "HyxQelQueryManager.h"
#include "HyxSoftwareConfiguration.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

namespace {

struct Query : HyxQelQueryManager {
  Query(HyxGeoFactory* factory, HyxSoftwareConfiguration* configuration, const HyxListPtrHyxIQelUnknown& objects)
      : HyxQelQueryManager(factory, configuration, objects) {}
  bool IsCutBetweenArcsOnly(const HyxCurve*) override { return false; }
};

}

TEST(QueryManager, HoldsWhatItWasMadeWith) {
  Model model;
  const HyxKept<HyxSoftwareConfiguration> configuration(HyxCreateSoftwareConfiguration(HyxNewestRules));
  HyxListPtrHyxIQelUnknown objects;
  Node* const node = model.Add();
  objects.Append(node->Interface());
  {
    Query query(model.factory, configuration.get(), objects);
    EXPECT_EQ(query.GetSoftwareConfiguration(), configuration.get());
    EXPECT_EQ(query.GetFactory(), model.factory);
    // The container lets go of the node, so from here on the query alone keeps it alive, until the
    // end of the block.
    model.container->RemovingObject(node->Interface());
    EXPECT_EQ(Node::alive, 1);

    const HyxListPtrHyxQelObject scope;
    query.SetLimitedScope(scope);
    // The scope can be set once; even the same one is refused afterwards.
    EXPECT_EQ(ErrorOf([&] { query.SetLimitedScope(scope); }), "HyxFatalError");
  }
  EXPECT_EQ(Node::alive, 0);

  EXPECT_EQ(ErrorOf([&] { Query(nullptr, configuration.get(), {}); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { Query(model.factory, nullptr, {}); }), "HyxFatalError");
}

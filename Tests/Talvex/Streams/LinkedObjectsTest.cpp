/*
 * Builds a graph with a cycle of 100001 objects and checks who refers to an object and what can be
 * reached from it.
 */
#include "HyxLinkedObjectsMngt.h"
#include "HyxQelOutput.h"
#include "Talvex/Capture.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

TEST(LinkedObjects, KnowWhoRefersToThemEvenInACycleOrAVeryLongChain) {
  const Capture trace(HyxQelOutput::GetOut());
  Model model;
  Node* const first = model.Add();
  Node* const second = model.Add();
  Node* const shared = model.Add();
  first->LinkTo(shared);
  second->LinkTo(shared);
  second->LinkTo(first);
  Node* last = shared;
  // A search that made one nested call for each link could run out of stack here.
  for (int i = 0; i < 100000; ++i) {
    Node* const next = model.Add();
    last->LinkTo(next);
    last = next;
  }
  last->LinkTo(shared);

  HyxLinkedObjectsMngt manager(model.factory);
  EXPECT_EQ(manager.Run(), E_FAIL);
  HyxListPtrHyxQelObject objects;
  objects.Append(first);
  objects.Append(second);
  manager.SetListOfQelObject(objects);
  EXPECT_EQ(manager.Run(), S_OK);
  const auto federators = manager.GetFederators(shared->Interface());
  ASSERT_TRUE(federators);
  EXPECT_EQ(federators->Size(), 3);
  for (const Node* node : {first, second, last}) EXPECT_TRUE(federators->Locate(node->Interface()));
  // The object itself, the shared one and the 100000 of the chain; the second refers to the first
  // but is not reached from it.
  EXPECT_EQ(manager.GetQelHashTableOfObject(first)->Size(), 100002);
  EXPECT_FALSE(manager.GetFederators(second->Interface()));
}

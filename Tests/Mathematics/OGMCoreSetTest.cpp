/*
 * Checks that a set tells atoms apart by their heads and that a differential marks what changed
 * between two sets. The differential must outlive both of its sources, which are released before
 * it is read.
 */
#include "HyxOGMCoreSet.h"
#include <gtest/gtest.h>

namespace {

using Head = HyxOGMCoreHead;

Head Object(unsigned tag, unsigned short type = 7) { return {tag, type, Head::ObjectKind, Head::ToCreate}; }

HyxOGMCoreSet* SetOf(std::initializer_list<HyxOGMCoreHead> heads) {
  HyxOGMCoreSet* const set = HyxOGMCoreSet::Create();
  for (const HyxOGMCoreHead& head : heads) set->Insert(HyxOGMCoreAtom::Create(nullptr, head));
  return set;
}

TEST(AtomSet, TakesEachHeadOnce) {
  HyxOGMCoreSet* const set = SetOf({Object(5), Object(5, 8), {5, 7, Head::FactoryKind, Head::ToCreate}});
  EXPECT_EQ(set->Size(), 3);
  // This head differs from the first one only in what is to be done, which is no part of the key.
  // The refused atom stays with the caller, who must release it.
  HyxOGMCoreAtom* const again = HyxOGMCoreAtom::Create(nullptr, {5, 7, Head::ObjectKind, Head::ToDelete});
  EXPECT_EQ(set->Insert(again), 0);
  EXPECT_EQ(set->Locate(again->Head), set->Get(0));
  EXPECT_EQ(set->Locate(Object(6)), nullptr);
  EXPECT_EQ(set->Get(3), nullptr);
  again->Release();
  set->Release();
}

TEST(AtomSet, TellsWhatChanged) {
  HyxOGMCoreSet* const earlier = SetOf({Object(1), Object(2), Object(3)});
  HyxOGMCoreSet* const later = SetOf({Object(4), Object(3), Object(1)});
  later->Get(0)->Data = std::make_unique<std::string>("bytes");
  HyxOGMCoreSet* const changes = earlier->CreateDifferential(later);
  earlier->Release();
  later->Release();

  std::string text;
  for (int i = 0; i < changes->Size(); ++i) {
    const HyxOGMCoreHead& head = changes->Get(i)->Head;
    text += std::to_string(head.Identifier) + ":" + std::to_string(head.ToDo) + " ";
  }
  // Tags 1 and 3 are in both sets and get 1; 2 is only in the earlier set and gets 8; 4 is only in
  // the later one and gets 2.
  EXPECT_EQ(text, "1:1 2:8 3:1 4:2 ");
  EXPECT_EQ(*changes->Get(3)->Data, "bytes");
  int total, remain, create, update, toDelete;
  changes->GetStatistics(total, remain, create, update, toDelete);
  EXPECT_EQ((std::vector{total, remain, create, update, toDelete}), (std::vector{4, 2, 1, 0, 1}));
  changes->Release();
}

}

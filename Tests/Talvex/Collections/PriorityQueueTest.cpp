/*
 * Checks a heap of untyped pointers, whose order comes from an overridden comparison, by filling
 * it with letters in several ways and draining it.
 */
#include "HyxPriorityQueue.h"
#include <gtest/gtest.h>
#include <string>

namespace {

// A queue of letters in which upper and lower case count as equal.
struct LetterQueue : HyxPriorityQueue {
  unsigned char greaterThan(void* a, void* b) const override {
    return std::tolower(*static_cast<char*>(a)) > std::tolower(*static_cast<char*>(b));
  }

  std::string Drain() {
    std::string text;
    while (void* letter = deleteMin()) text += *static_cast<char*>(letter);
    return text;
  }
};

}

TEST(PriorityQueue, GivesTheLeastFirstHoweverItWasFilled) {
  for (const auto& [letters, sorted] : {std::pair{"", ""}, {"a", "a"}, {"thequickbrownfox", "bcefhiknooqrtuwx"}}) {
    std::string text = letters;
    LetterQueue queue;
    HyxRawCollPV all;
    for (char& letter : text) {
      queue.insert(&letter);
      all.Append(&letter);
    }
    // Null reorders the queue's own contents, while a list replaces them; the copy is drained so
    // that the queue is still full for the second build.
    queue.buildHeap(nullptr);
    EXPECT_EQ(LetterQueue(queue).Drain(), sorted);
    queue.buildHeap(&all);
    EXPECT_EQ(queue.Drain(), sorted);
  }
}

TEST(PriorityQueue, AppendsInPlaceAndPrefersTheRightOfEqualChildren) {
  std::string text = "abBz";
  LetterQueue queue;
  for (char& letter : text) queue.Append(&letter);
  EXPECT_EQ(queue.GetElement(0), nullptr);
  EXPECT_EQ(queue.GetElement(4), &text[3]);
  EXPECT_EQ(queue.GetElement(5), nullptr);
  // Slots count from 1. Once a has left, b and B in slots 2 and 3 are equal, and the right one, B,
  // rises first.
  EXPECT_EQ(queue.Drain(), "aBbz");
}

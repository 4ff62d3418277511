#include "HyxAddressSanitizer.h"
#include "HyxGMAdapter.h"
#include "HyxQelClassPool.h"
#include "HyxRawColl.h"
#include <cstring>
#include <gtest/gtest.h>
#include <set>
#include <thread>

namespace {

struct Persistent : HyxGMAdapter {
  char data[200];
};

TEST(MemoryPool, TellsDeletedObjectsFromLiveOnes) {
  Persistent* const object = new Persistent;
  const char* const middle = object->data + 99;
  EXPECT_TRUE(HyxWobMEM::IsInsideMemoryPool(middle));
  EXPECT_FALSE(HyxWobMEM::IsReleased(middle));
  EXPECT_FALSE(HyxWobMEM::HoldsReleasedWord(object));

  object->Release();
  EXPECT_TRUE(HyxWobMEM::IsInsideMemoryPool(middle));
  EXPECT_TRUE(HyxWobMEM::IsReleased(middle));
  EXPECT_EQ(HyxWobMEM::ReleasedWord, 0xFACADE17);
  const auto* const words = reinterpret_cast<const unsigned*>(object);
  for (size_t i = 0; i < sizeof(Persistent) / sizeof(unsigned); ++i)
    ASSERT_TRUE(HyxWobMEM::HoldsReleasedWord(words + i)) << "word " << i;
}

TEST(MemoryPool, KnowsWhatLiesOutside) {
  const std::string onHeap(100, 'x');
  void* const large = HyxWobMEM::Allocate(HyxWobMEM::LargestBlock + 1);
  for (const auto& [name, address] :
       std::vector<std::pair<const char*, const void*>>{{"null", nullptr},
                                                        {"heap", onHeap.data()},
                                                        {"large", large},
                                                        {"stack", &large},
                                                        {"wild", reinterpret_cast<void*>(~0ull)}}) {
    SCOPED_TRACE(name);
    EXPECT_FALSE(HyxWobMEM::IsInsideMemoryPool(address));
    EXPECT_FALSE(HyxWobMEM::IsReleased(address));
  }
  HyxWobMEM::Free(large);
  HyxWobMEM::Free(nullptr);
}

// Each thread fills its blocks with a letter of its own, and gives back what another one took.
TEST(MemoryPool, BlocksOfAllThreadsAreApart) {
  constexpr int threads = 4;
  const size_t sizes[] = {0, 1, 16, 17, 40, 200, 1000, 4080, 4096};
  std::vector<std::pair<char*, size_t>> taken[threads], old[threads];
  for (int round = 0; round < 3; ++round) {
    std::swap(taken, old);
    std::vector<std::thread> running;
    for (int i = 0; i < threads; ++i) {
      running.emplace_back([&mine = taken[i], &others = old[(i + 1) % threads], letter = 'A' + i, &sizes] {
        for (int n = 0; n < 3000; ++n) {
          const size_t size = sizes[n % std::size(sizes)];
          mine.emplace_back(static_cast<char*>(HyxWobMEM::Allocate(size)), size);
          std::memset(mine.back().first, letter, size);
          if (others.empty()) continue;
          HyxWobMEM::Free(others.back().first);
          others.pop_back();
        }
      });
    }
    for (std::thread& thread : running) thread.join();
  }
  for (int i = 0; i < threads; ++i) {
    for (const auto& [block, size] : taken[i]) {
      ASSERT_EQ(reinterpret_cast<uintptr_t>(block) % 16, 0u);
      ASSERT_EQ(std::string(block, size), std::string(size, static_cast<char>('A' + i)));
      HyxWobMEM::Free(block);
    }
  }
}

#ifndef HYX_ADDRESS_SANITIZER   // which holds back what is given back
// A program that works on another thread each time doesn't grow with each of them.
TEST(MemoryPool, BlocksThatWereGivenBackServeAllThreads) {
  std::vector<void*> blocks(10000);
  std::set<void*> places;
  for (int threads = 0; threads < 20; ++threads) {
    std::thread taking([&] {
      for (void*& block : blocks) block = HyxWobMEM::Allocate(2000);
    });
    taking.join();
    places.insert(blocks.begin(), blocks.end());
    for (void* const block : blocks) HyxWobMEM::Free(block);
  }
  EXPECT_LT(places.size(), blocks.size() * 3 / 2);
}
#endif

struct Counted {
  HyxDeclareClassPool(Counted, 30, hyxqelPoolTEMP)
  explicit Counted(bool fails = false) {
    if (fails) throw 1;
  }
};
struct CountedGeometry {
  HyxDeclareClassPool(CountedGeometry, 30, hyxqelPoolGEOM)
  int value = 0;
};

std::string Leaks() {
  std::string texts;
  const HyxListValHyxString leaks = HyxQelNewMetaBloc::Leaks();
  for (int i = 1; i <= leaks.Size(); ++i) texts += std::string(leaks[i].CastToCharPtr()) + ";";
  return texts;
}

TEST(ClassPool, TellsWhatIsLeftOfEachClass) {
  const auto one = std::make_unique<Counted>();
  {
    const auto first = std::make_unique<CountedGeometry>();
    const auto second = std::make_unique<CountedGeometry>();
    EXPECT_TRUE(HyxWobMEM::IsInsideMemoryPool(first.get()));
    EXPECT_FALSE(HyxWobMEM::IsInsideMemoryPool(one.get()));
    EXPECT_THROW(new Counted(true), int);
    EXPECT_EQ(Leaks(), "CountedGeometry 2;Counted 1;");
  }
  EXPECT_EQ(Leaks(), "Counted 1;");

  HyxQelNewMetaBloc* elsewhere = nullptr;   // as another library has it
  void* const object = hyxqelnew(elsewhere, 8, 30, "Counted", hyxqelPoolTEMP);
  EXPECT_EQ(Leaks(), "Counted 2;");
  hyxqeldel(elsewhere, "Counted", object);
  hyxqeldel(elsewhere, "Counted", nullptr);
  EXPECT_EQ(Leaks(), "Counted 1;");
}

}

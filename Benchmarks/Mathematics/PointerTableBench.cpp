#include "HyxQelHashTable.h"
#include "NsPerItem.h"

// Finds a million tags, one after the other, in a map to their objects.
static void FindTagsInOrder(benchmark::State& state) {
  constexpr uintptr_t count = 1000000;
  HyxQelHashTableWithAssoc objects(HyxQelTagHashTable::HashKeyTag, HyxQelTagHashTable::CompareTag);
  for (uintptr_t tag = 1; tag <= count; ++tag) objects.Insert(reinterpret_cast<void*>(tag), &objects);
  for (auto _ : state)
    for (uintptr_t tag = 1; tag <= count; ++tag)
      benchmark::DoNotOptimize(objects.LocateAssoc(reinterpret_cast<void*>(tag)));
  ReportNsPerItem(state, count);
}
BENCHMARK(FindTagsInOrder);

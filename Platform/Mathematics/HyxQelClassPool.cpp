/*
 * Counts the live objects of pooled classes in one process-wide map keyed by class name.
 * Allocation and deletion reach their counter through FindPool, which takes the lock only until
 * the caller's `pool` pointer is filled in; from then on the atomic count changes without it.
 * Leaks collects the counts under the lock, then sorts and formats them after letting it go.
 */
#include "HyxQelClassPool.h"
#include "HyxGMAdapter.h"
#include "HyxNeverDestroyed.h"
#include "HyxRawColl.h"
#include <algorithm>
#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace {

struct Pools {
  std::mutex mutex;
  // A map never moves its nodes, and none is erased here, so pointers to the counters and to their
  // key texts stay valid.
  std::map<std::string, HyxQelNewMetaBloc, std::less<>> byName;
};

Pools& AllPools() {
  static HyxNeverDestroyed<Pools> pools;   // objects may end after the static ones
  return *pools;
}

// Libraries may each have a `pool` of their own for the same class.
HyxQelNewMetaBloc& FindPool(HyxQelNewMetaBloc*& pool, const char* className, int blockCount, HyxQelPoolKind kind) {
  const std::atomic_ref known(pool);
  // Pairs with the release store below: a thread that sees the pointer also sees the name, block
  // count and kind.
  if (HyxQelNewMetaBloc* const found = known.load(std::memory_order_acquire)) return *found;

  Pools& pools = AllPools();
  const std::lock_guard lock(pools.mutex);
  const auto [entry, isNew] = pools.byName.try_emplace(className);
  HyxQelNewMetaBloc& found = entry->second;
  if (isNew) {
    found.name = entry->first.c_str();
    found.blockCount = blockCount;
    found.kind = kind;
  }
  known.store(&found, std::memory_order_release);
  return found;
}

}

void* hyxqelnew(HyxQelNewMetaBloc*& pool, size_t size, int blockCount, const char* className, HyxQelPoolKind kind,
                void*) {
  HyxQelNewMetaBloc& counted = FindPool(pool, className, blockCount, kind);
  void* const memory = kind == hyxqelPoolGEOM ? HyxWobMEM::Allocate(size) : ::operator new(size, std::nothrow);
  if (memory) counted.live.fetch_add(1, std::memory_order_relaxed);
  return memory;
}

void hyxqeldel(HyxQelNewMetaBloc*& pool, const char* className, void* object) {
  if (!object) return;
  FindPool(pool, className, 0, hyxqelPoolTEMP).live.fetch_sub(1, std::memory_order_relaxed);
  HyxWobMEM::Free(object);
}

HyxListValHyxString HyxQelNewMetaBloc::Leaks() {
  std::vector<std::pair<long, const char*>> left;
  {
    Pools& pools = AllPools();
    const std::lock_guard lock(pools.mutex);
    for (const auto& [name, pool] : pools.byName)
      if (pool.live > 0) left.emplace_back(pool.live, pool.name);
  }
  // Equal counts keep the map's order by name: A 2, B 5, C 2 becomes B 5, A 2, C 2.
  std::stable_sort(left.begin(), left.end(), [](const auto& a, const auto& b) { return a.first > b.first; });

  HyxListValHyxString texts;
  for (const auto& [live, name] : left) texts.Append((name + (' ' + std::to_string(live))).c_str());
  return texts;
}

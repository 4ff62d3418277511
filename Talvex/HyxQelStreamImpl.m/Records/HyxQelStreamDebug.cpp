/*
 * Keeps a buffer and a hash table for containers, in one table under a mutex. WriteBuffer and
 * WriteMapping take ownership of what they are given, while ReadBuffer and ReadMapping lend raw
 * pointers. Those hold only until the entry gets another buffer or mapping, or Clean erases it,
 * and the lock ends with the call.
 */
#include "HyxQelStreamDebug.h"
#include "HyxNeverDestroyed.h"
#include "HyxQelHashTable.h"
#include <memory>
#include <mutex>
#include <unordered_map>

namespace {

struct Kept {
  std::unique_ptr<unsigned char[]> data;
  unsigned long long length = 0;
  std::unique_ptr<HyxQelHashTableWithAssoc> mapping;
};

// Containers may close on any thread, and while the process ends.
struct Table {
  std::mutex mutex;
  std::unordered_map<void*, Kept> containers;
  static Table& Get() {
    static HyxNeverDestroyed<Table> table;
    return *table;
  }
};

template <class Action> void With(void* container, Action action) {
  Table& table = Table::Get();
  const std::lock_guard lock(table.mutex);
  if (const auto found = table.containers.find(container); found != table.containers.end()) action(found->second);
}

// Makes the entry on first use, whereas With passes over an unknown container.
template <class Action> void Keep(void* container, Action action) {
  Table& table = Table::Get();
  const std::lock_guard lock(table.mutex);
  action(table.containers[container]);
}

}

// The buffer must come from new[], as the table frees it with delete[].
void HyxQelStreamDebug::WriteBuffer(void* container, unsigned long long length, unsigned char* data) {
  if (!data || length == 0) return;
  Keep(container, [&](Kept& kept) {
    // A reset to the pointer already held would free the buffer and go on holding it.
    if (kept.data.get() != data) kept.data.reset(data);
    kept.length = length;
  });
}

void HyxQelStreamDebug::ReadBuffer(void* container, unsigned long long& length, unsigned char*& data) {
  length = 0;
  data = nullptr;
  With(container, [&](const Kept& kept) {
    length = kept.length;
    data = kept.data.get();
  });
}

void HyxQelStreamDebug::WriteMapping(void* container, HyxQelHashTableWithAssoc* mapping) {
  if (!mapping) return;
  Keep(container, [&](Kept& kept) {
    if (kept.mapping.get() != mapping) kept.mapping.reset(mapping);
  });
}

// Unlike ReadBuffer, this leaves the argument as it was when nothing is kept, so the caller sets
// it beforehand.
void HyxQelStreamDebug::ReadMapping(void* container, HyxQelHashTableWithAssoc*& mapping) {
  With(container, [&](const Kept& kept) {
    if (kept.mapping) mapping = kept.mapping.get();
  });
}

void HyxQelStreamDebug::Clean(void* container) {
  Table& table = Table::Get();
  const std::lock_guard lock(table.mutex);
  table.containers.erase(container);
}

/*
 * Keeps each thread's posted data in a linked list with the newest entry on top. Entries of all
 * codes share the list, so reading and dropping skip those of other codes. A separate pointer for
 * each thread holds the identifier of the outermost operator.
 */
#include "HyxFedEx.h"

namespace {
struct Entry {
  int code;
  const void* key;
  void* data;
  Entry* below;
};

// A plain pointer has no destructor, so objects that end after the thread's own variables can still read it.
constinit thread_local Entry* top = nullptr;
constinit thread_local const HyxString* level1OperatorId = nullptr;
}

void HyxFedEx::Put(int code, const void* key, void* data) { top = new Entry{code, key, data, top}; }

void HyxFedEx::UnstackUntil(int code, const void* key) {
  const Entry* last = top;
  while (last && !(last->code == code && last->key == key)) last = last->below;

  // Points to the link that leads to the current entry, so unlinking works the same at the top and
  // between entries of other codes.
  Entry** place = &top;
  while (last) {
    Entry* entry = *place;
    if (entry->code != code) {
      place = &entry->below;
      continue;
    }
    // Clearing last ends the loop after this entry is deleted.
    if (entry == last) last = nullptr;
    *place = entry->below;
    delete entry;
  }
}

void* HyxFedEx::Last(int code) {
  for (const Entry* entry = top; entry; entry = entry->below)
    if (entry->code == code) return entry->data;
  return nullptr;
}

const HyxString* HyxQelGetLevel1OperatorId() { return level1OperatorId; }
void HyxQelSetLevel1OperatorId(const HyxString* identifier) { level1OperatorId = identifier; }

/*
 * Keeps entries in a hashed array, where a key's hash narrows the search and comparing the text
 * decides. Callers see places counted from 1, the array counts from 0, and 0 as a place means
 * before the first entry or absent. Locating, walking and removing by key all go through such
 * places, so a removal can change the place of another entry.
 */
#include "HyxHashDico.h"

int HyxHashDico::Find(const HyxUnicodeString& key, unsigned hash) const {
  return _entries.Find(hash, [&](const Entry& entry) { return entry.key == key; });
}

// The hash is computed once and serves both the search and the new entry.
int HyxHashDico::Insert(const HyxUnicodeString& key, void* value) {
  const unsigned hash = key.ComputeHashKey();
  if (Find(key, hash) >= 0) return 0;
  _entries.Add(hash, {key, value});
  return 1;
}

void HyxHashDico::Set(const HyxUnicodeString& key, void* value) {
  const unsigned hash = key.ComputeHashKey();
  const int i = Find(key, hash);
  if (i < 0) _entries.Add(hash, {key, value});
  else _entries[i].value = value;
}

void* HyxHashDico::Locate(const HyxUnicodeString& key) const {
  int i = 0, j = 0;
  return LocatePosition(key, i, j);
}

void* HyxHashDico::Remove(const HyxUnicodeString& key) {
  int i = 0, j = 0;
  // An absent key gives place 0, for which RemovePosition does nothing and answers null.
  LocatePosition(key, i, j);
  return RemovePosition(i, j, nullptr);
}

const HyxUnicodeString& HyxHashDico::ItemName(HyxHashCodeIter i) const {
  // Unlike Retrieve, which answers null for a bad place, this has no key to refer to and stops.
  if (i < 1 || i > Size()) HyxFatalError::Stop("AssertionFailed:iPos > 0 && iPos <= _Size");
  return _entries[i - 1].key;
}

bool operator==(const HyxHashDico& a, const HyxHashDico& b) {
  if (a.Size() != b.Size()) return false;
  for (int i = 0; i < a.Size(); ++i) {
    // Both sizes are equal and keys are unique, so looking up each key of `a` in `b` is enough.
    const int other = b.Find(a._entries[i].key, a._entries.Hash(i));
    if (other < 0 || b._entries[other].value != a._entries[i].value) return false;
  }
  return true;
}

// A place (i, j) is the position i, counted from 1; j stays 0.

void* HyxHashDico::Next(int& i, int& j, HyxUnicodeString* name) const {
  if (i < 0 || i >= Size()) return nullptr;
  ++i;
  return Retrieve(i, j, name);
}

void* HyxHashDico::Next(const HyxUnicodeString* from, HyxUnicodeString* next) const {
  int i = 0, j = 0;
  if (from) LocatePosition(*from, i, j);
  // Without this test an absent `from` would leave place 0, and the walk would start again at the
  // first entry.
  return from && !i ? nullptr : Next(i, j, next);
}

void* HyxHashDico::LocatePosition(const HyxUnicodeString& key, int& i, int& j) const {
  i = Find(key, key.ComputeHashKey()) + 1;
  j = 0;
  return Retrieve(i, j, nullptr);
}

void* HyxHashDico::Retrieve(int i, int, HyxUnicodeString* name) const {
  if (i < 1 || i > Size()) return nullptr;
  const Entry& entry = _entries[i - 1];
  if (name) *name = entry.key;
  return entry.value;
}

void* HyxHashDico::RemovePosition(int i, int j, HyxUnicodeString* name) {
  void* value = Retrieve(i, j, name);
  if (i >= 1 && i <= Size()) _entries.Remove(i - 1);
  return value;
}

void HyxHashDico::ApplyGlobalFunct(int (*function)(void* value), const HyxUnicodeString* from, HyxUnicodeString* last,
                                   int* result) const {
  int i = 0, j = 0;
  if (from) LocatePosition(*from, i, j);
  if (result) *result = 0;
  if (from && !i) return;
  // Starts behind `from`: if that is at place 2, the first value passed is that of place 3. When
  // no call answers other than 0, `last` is left untouched.
  for (++i; i <= Size(); ++i) {
    if (const int answer = function((*this)[i])) {
      if (result) *result = answer;
      Retrieve(i, j, last);
      return;
    }
  }
}

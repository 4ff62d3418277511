#pragma once
#include "HyxQelHashTable.h"

class HyxGeometry;

// Keeps objects for the length of a computation: it holds a use on each, and gives all back when it ends.
class HyxQelFormol : public HyxQelVirtual {
public:
  // With a mode other than 0, surfaces also keep their equations, except elementary ones.
  explicit HyxQelFormol(int mode = 0) : _mode(mode) {}
  HyxQelFormol(const HyxQelFormol&) = delete;
  HyxQelFormol& operator=(const HyxQelFormol&) = delete;
  ~HyxQelFormol() override;

  void lock(HyxGeometry*);   // null, or an object that is held already, changes nothing
  void unlockAll() {}        // has no effect

private:
  const int _mode;
  HyxQelHashTableWithAssoc _held;   // each with itself if its equations are kept, and with null otherwise
};

#pragma once
#include <mutex>

// The thread that holds it may take it again. std::lock_guard works on it.
class HyxQelMutex : public std::recursive_mutex {
public:
  void Lock() { lock(); }
  void Unlock() { unlock(); }
};

class HyxQelThreadManager {
public:
  static int GetMode();       // 0, at first: one thread, callers take no lock
  static void SetMode(int);   // by a host with several threads, before it starts them
};

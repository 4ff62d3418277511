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
  // The mode is 0 at first, which says that there is one thread and callers take no lock. A host with several threads
  // sets another before it starts them.
  static int GetMode();
  static void SetMode(int newMode);
};

#pragma once
#include <atomic>

// The clean-up of the object model at the end of the process. The library stays loaded until then.
class HyxVunGeoAtExitQel {
public:
  static void InitForExit();   // called by whoever makes something that is to be cleaned up

private:
  friend int HyxVunGeoAtExit();
  static std::atomic<bool> _isDue;
};

// Cleans up, if InitForExit has been called since the last clean-up. It always answers 0.
int HyxVunGeoAtExit();

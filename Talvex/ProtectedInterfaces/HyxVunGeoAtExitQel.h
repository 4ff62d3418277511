#pragma once

// The clean-up of the object model at the end of the process. The library stays loaded until then.
class HyxVunGeoAtExitQel {
public:
  static void InitForExit();   // called by whoever makes something that is to be cleaned up
};

int HyxVunGeoAtExit();   // cleans up, if InitForExit was called since the last time; answers 0

/*
 * Sets an atomic flag, false at first, when InitForExit is called.
 */
#include "HyxVunGeoAtExitQel.h"

constinit std::atomic<bool> HyxVunGeoAtExitQel::_isDue = false;

void HyxVunGeoAtExitQel::InitForExit() { _isDue = true; }

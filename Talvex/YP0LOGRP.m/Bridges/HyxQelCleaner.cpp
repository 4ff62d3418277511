#include "HyxQelCleaner.h"

constinit HyxBridge<HyxQelCleanerBridge> HyxQelCleanerBridge::_bridge(Init);

// Unlike other libraries, this one doesn't install its bridge, but answers it.
LibraryFunction HyxQelCleanerBridge::Init() {
  const LibraryFunction entry = HyxGetFunctionAddress("HyxQelCleaner", "HyxQelCleanerBridge_CREATOR");
  if (entry) _bridge.Install(reinterpret_cast<HyxQelCleanerBridge* (*)()>(entry)());
  return nullptr;
}

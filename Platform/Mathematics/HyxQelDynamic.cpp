/*
 * Keeps one atomic function pointer for each service, null until declared, so Load and Declare
 * need no lock.
 */
#include "HyxQelDynamic.h"
#include <atomic>

static constinit std::atomic<LibraryFunction> services[HyxQelDynamic::HyxGeoControl + 1];

LibraryFunction HyxQelDynamic::Load(Service service) { return services[service]; }
void HyxQelDynamic::Declare(Service service, LibraryFunction function) { services[service] = function; }

constinit HyxQelTalvexBridge* HyxQelTalvexBridge::_pTalvexBridge = nullptr;

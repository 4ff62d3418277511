/*
 * Finds the topological services by the name of their creating function, and tells whether replay
 * keeps a journal.
 */
#include "HyxGeometricalServicesToTopologicalExtensions.h"
#include "HyxGetFunctionAddress.h"
#include "HyxSettings.h"

typedef HyxGeometricalServicesToTopologicalExtensions Services;

Services* Services::GetServices() {
  // Looked up once per process; if the creator is not found, the answer stays null from then on.
  static Services* const services = [] {
    const auto create = reinterpret_cast<Services* (*)()>(HyxGetFunctionAddress("HyxMorvane", "HyxGeoToTopo_CREATOR"));
    return create ? create() : nullptr;
  }();
  return services;
}

unsigned char Services::HyxQelReplayWithJournaling() { return !HyxSettings::Get().HyxQelReplayNoJournaling; }

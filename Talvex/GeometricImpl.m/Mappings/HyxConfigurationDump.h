#pragma once
#include "HyxMapX.h"
#include "HyxQelOutput.h"
#include "HyxSoftwareConfiguration.h"

// Ends a line with the configuration of a mapping. For a mapping by itself that is an address. Factories are compared
// by their dumps, so the mapping of an edge curve shows the level instead.
inline void HyxDumpConfiguration(HyxQelOutput& output, const HyxMapX& mapping,
                                 const HyxSoftwareConfiguration* configuration) {
  if (!mapping.GetEdgeCurve()) output << static_cast<const void*>(configuration);
  else if (configuration) configuration->Dump(output);
  output << "\n";
}

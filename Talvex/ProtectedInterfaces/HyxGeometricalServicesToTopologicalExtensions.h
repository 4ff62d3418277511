#pragma once

// The services of the topology library for geometric operators. That library derives from this class, and has their
// operations.
class HyxGeometricalServicesToTopologicalExtensions {
public:
  virtual ~HyxGeometricalServicesToTopologicalExtensions() = default;

  static HyxGeometricalServicesToTopologicalExtensions* GetServices();   // looked for once; null without that library
  static unsigned char HyxQelReplayWithJournaling();   // 1 unless the debug setting HyxQelReplayNoJournaling is on
};

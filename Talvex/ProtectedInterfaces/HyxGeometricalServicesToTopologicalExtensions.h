#pragma once

// The services of the topology library for geometric operators. That library derives a class from this one, and
// declares the operations there.
class HyxGeometricalServicesToTopologicalExtensions {
public:
  virtual ~HyxGeometricalServicesToTopologicalExtensions() = default;

  // Answers null without the topology library, which only the first call looks for.
  static HyxGeometricalServicesToTopologicalExtensions* GetServices();
  // Answers 1 unless the debug setting HyxQelReplayNoJournaling is on.
  static unsigned char HyxQelReplayWithJournaling();
};

#pragma once
#include "HyxRecordedForms.h"

class HyxQelOutput;

// What has come out of the run of an optimiser, as it is told, recorded and compared.
struct HyxOptimiseContinuityOutputData {
  static constexpr int Newest = 6;   // the version that is written

  void Dump(HyxQelOutput&, double scale) const;   // lengths are divided by the scale
  void Write(HyxQelStream&) const;

  int version = Newest;
  double deformation = 0, ratio = 0;
  // One is there, unless the run has failed or has changed its input. They are not owned.
  const HyxFrFNurbsMultiForm* curves = nullptr;
  const HyxFrFNurbsBipar* surface = nullptr;
};

// The same from a record.
struct HyxRecordedOptimiserOutput : HyxOptimiseContinuityOutputData {
  HyxRecordedOptimiserOutput(const HyxFormContext&, HyxQelStream&);

private:
  std::unique_ptr<HyxFrFNurbsMultiForm> _curves;
  std::unique_ptr<HyxFrFNurbsBipar> _surface;
};

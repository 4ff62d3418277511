#pragma once
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"

class HyxMathFunctionXY;

// Measures how far a deformed form lies from an initial one where points may slide: each sample of one form is compared
// with the nearest point of the other, not with that of the same parameter. So a form that has only been reparametrised
// lies at the distance 0.
//
//   HyxNurbsMaxMinDistance measure(&initialCurve, &deformedCurve);
//   measure.SetMaximumDeviation(HUGE_VAL, 1);
//   if (measure.Run() == 0) distance = measure.GetMaxDistance();
//
// The nearest point is searched for downhill from the same parameter, so a sample may find one that is only near. It
// never counts for more than the distance at equal parameters. Between the samples the forms may lie farther apart.
//
// Both forms have the same knots. They, the support and the flags are not owned, and must outlive the run. A null form
// is fatal.
class HyxNurbsMaxMinDistance {
public:
  HyxNurbsMaxMinDistance(const HyxFrFNurbsBipar* initial, const HyxFrFNurbsBipar* deformed);
  HyxNurbsMaxMinDistance(const HyxFrFNurbsMultiForm* initial, const HyxFrFNurbsMultiForm* deformed);
  virtual ~HyxNurbsMaxMinDistance() = default;

  // Each arc gets `factor` samples for each degree. The factor is 2 for bipars and 5 for multi-forms, unless another
  // one is set. Multi-forms of dimension 2 have 20 samples on an arc at least.
  void SetDiscretizationFactor(int factor) { _DiscretizationFactor = factor; }

  // The maximum is 0 at first. The samples of a form are compared only up to the first one beyond the maximum, so those
  // who want the largest distance of multi-forms pass HUGE_VAL.
  //
  // For bipars the maximum counts only in continuous mode. Samples within a tenth of it are near enough, and don't
  // slide. The comparison stops beyond the maximum only if `continuesBeyond` is 0, and then says so on the standard
  // trace.
  void SetMaximumDeviation(double maximum, unsigned char continuesBeyond) {
    _MaximumDeviation = maximum;
    _ContinuesBeyond = continuesBeyond;
  }

  // With 0, the samples of a deformed multi-form are compared with the initial one, but not the other way round.
  void BothSideComputation(int bothSides) { _BothSides = bothSides; }

  // Compares the samples of a bipar with the other surface itself, not only with its samples.
  void SetContinuousMode() { _IsContinuous = true; }

  // Gives one flag for each arc of a bipar, along U if the direction is 1, else along V. Where both flags of a patch
  // are 0 it is not deformed: it has few samples, and continuous mode doesn't measure it. A multi-form takes no flag
  // that is 0.
  void SetDeformedArcs(const unsigned char* flags, int direction) {
    (direction == HyxMathNurbsBipar::AlongU ? _DeformedArcsU : _DeformedArcsV) = flags;
  }

  // Gives the coordinates of the surface on which multi-forms of dimension 2 lie: x and y are then its u and v, and
  // distances are measured between its points. Other forms ignore a support. A null function is fatal in Run.
  void SetSupportEquations(const HyxMathFunctionXY* x, const HyxMathFunctionXY* y, const HyxMathFunctionXY* z);

  // Answers 0, or 1 for what can't be measured: fewer deformed than initial forms, a factor below 1, a multi-form with
  // a flag that is 0, and a distance that is not a number. HyxQelNoMoreMemoryError is raised for too many samples.
  //
  // If the setting HyxNurbsDistance_OnlyFirstForm is not 0, only the first form of a multi-form is measured.
  int Run();

  double GetMaxDistance() const { return _MaxDistance; }
  // Gives one byte for each arc of a bipar, which is 1 if a sample on the arc has been beyond the maximum. The arrays
  // belong to the measure, and are null unless it has run in continuous mode.
  void GetBrokenTol(unsigned char*& u, unsigned char*& v);

private:
  // Parameters along one direction, and the arcs on which they lie.
  struct Parameters {
    std::vector<double> values;
    std::vector<int> arcs;
  };
  struct Samples;   // those of one form of a multi-form

  Parameters ComputeParameters(const HyxKnotVector&, const unsigned char* deformedArcs) const;
  int MeasureMultiForms();
  int ComputeSlidingDeviation(const Samples& reference, const Samples& measured);
  int MeasureBipars();
  int CompareSamples(const std::vector<HyxMathPoint>& initial, const std::vector<HyxMathPoint>& deformed);
  int CompareWithSurfaces(const Parameters& u, const Parameters& v, const std::vector<HyxMathPoint>& initial,
                          const std::vector<HyxMathPoint>& deformed);

  const HyxFrFNurbsBipar *_InitialBipar = nullptr, *_DeformedBipar = nullptr;
  const HyxFrFNurbsMultiForm *_InitialMultiForm = nullptr, *_DeformedMultiForm = nullptr;
  const HyxTolerance* _Tolerance = &HyxGetDefaultTolerance();   // null for a bipar that has none

  int _DiscretizationFactor;
  double _MaximumDeviation = 0;
  bool _ContinuesBeyond = true, _BothSides = true, _IsContinuous = false;
  const unsigned char *_DeformedArcsU = nullptr, *_DeformedArcsV = nullptr;
  const HyxMathFunctionXY* _Support[3] = {};
  bool _HasSupport = false;

  double _MaxDistance = 0;
  std::vector<unsigned char> _BrokenU, _BrokenV;
};

#pragma once
#include "HyxMathFunctionX.h"
#include "HyxMathPoint.h"
#include <vector>

class HyxMathNurbsMultiForm;
class HyxTolerance;

// Measures one form of a multi-form: switch the measures on, run the analysis for a form, and read the results.
//
//   HyxMultiFormAnalysis analysis(&forms);
//   analysis.SetLengthComputationMode(1);
//   if (analysis.Run(0) == 0) length = analysis.GetLength();
//
// Forms count from 0. A switch is on when its mode is not 0, and all start off. A result is 0 until a run has found it,
// and stays until a later run finds it anew. The multi-form is not owned, and only read.
class HyxMultiFormAnalysis {
public:
  // Null is fatal.
  explicit HyxMultiFormAnalysis(const HyxMathNurbsMultiForm*);
  virtual ~HyxMultiFormAnalysis() = default;

  void SetPolygoneLengthComputationMode(int mode) { _PolygonLengthMode = mode; }
  void SetPolygoneLevelOneEnergyComputationMode(int mode) { _LevelOneEnergyMode = mode; }
  void SetPolygoneLevelTwoEnergyComputationMode(int mode) { _LevelTwoEnergyMode = mode; }
  void SetAngleSumMode(int mode) { _AngleSumMode = mode; }
  void SetLengthComputationMode(int mode) { _LengthMode = mode; }
  void SetC0PolygoneArcLengths(int mode) { _C0ArcLengthsMode = mode; }
  // Switches the distance from the same form of another multi-form on. It is not owned, and null is fatal in Run.
  void SetIsoparametricalMaxDistanceComputation(const HyxMathNurbsMultiForm* other, int samplesPerPoint) {
    _IsoForm = other;
    _IsoSamplesPerPoint = samplesPerPoint;
    _IsoMode = 1;
  }

  // Answers 0, or 1 for what can't be measured:
  // - a form that doesn't exist;
  // - the polygons of arcs, unless all inner knots have the multiplicity of the degree and the form is not periodic;
  // - exact lengths, where a form of degree 3 or more has a knot of at least the multiplicity of its degree, which may
  //   be a corner (the last inner knot is not looked at), and where an arc has no length.
  // The results of the measures before that one are there.
  int Run(int form);

  // Of the control polygon: its length, the sum of its squared legs, and the sum of the squared differences of
  // neighbouring legs.
  double GetPolygoneLength() const { return _PolygonLength; }
  double GetPolygoneLevelOneEnergy() const { return _LevelOneEnergy; }
  double GetPolygoneLevelTwoEnergy() const { return _LevelTwoEnergy; }
  // The sum of the angles by which the control polygon turns, in radians. The first one counts as positive. Any other
  // is negative where the polygon turns the other way than at the last such change.
  double GetAngleSum() const { return _AngleSum; }

  // The length of the curve.
  double GetLength() const { return _Length; }
  // The extremes over all arcs of their length, divided by that of their interval of parameters.
  void GetLengthParamRatios(double& min, double& max) const;
  // The extremes of the length of an arc, divided by that of the arc before; 0 for a single arc.
  void GetArcLengthComparisons(double& min, double& max) const;

  // Gives the length of the control polygon of each arc, and their sum. The array has room for all arcs.
  void GetC0PolygoneArcLengths(double* lengths, double& total) const;

  // The largest distance between the points of the two forms at the same share of their range of parameters. There are
  // `samplesPerPoint` such points for each control point. It is infinite if a point is not a number.
  double GetIsoparametricalMaxDistanceComputation() const { return _IsoMaxDistance; }

  // Nothing looks for points without a tangent: there are always 0, and the array is null.
  int GetNbOfNullTangentPoints() const { return 0; }
  const double* GetNullTangentParameters() const { return nullptr; }

private:
  struct Extremes {
    void Take(double value);

    double min = 0, max = 0;
    bool isEmpty = true;
  };

  int ComputeIsoparametricalMaxDistance(int form);
  int ComputeC0PolygoneArcsLengths(int form);
  void RunControlPointsComputation(int form);
  int RunExactComputation(int form);

  const HyxMathNurbsMultiForm* _Form;
  const HyxMathNurbsMultiForm* _IsoForm = nullptr;
  int _PolygonLengthMode = 0, _LevelOneEnergyMode = 0, _LevelTwoEnergyMode = 0, _AngleSumMode = 0;
  int _LengthMode = 0, _C0ArcLengthsMode = 0, _IsoMode = 0, _IsoSamplesPerPoint = 0;

  double _PolygonLength = 0, _LevelOneEnergy = 0, _LevelTwoEnergy = 0, _AngleSum = 0;
  double _Length = 0, _IsoMaxDistance = 0;
  Extremes _LengthParamRatios, _ArcLengthComparisons;
  std::vector<double> _C0ArcLengths;
};

// Walks once along a control polygon, and sums up what it is asked for.
class HyxControlPolygonSweep {
public:
  // The points are not owned. `stride` leads from one to the next in their array.
  HyxControlPolygonSweep(const HyxMathPoint* points, int count, int stride, const HyxTolerance* tolerance)
      : _Points(points), _Count(count), _Stride(stride), _Tolerance(tolerance) {}
  virtual ~HyxControlPolygonSweep() = default;

  // Computes the results whose flag is not 0, and answers 0. The angle sum is fatal without a tolerance.
  int Run(int polygonLength, int levelOneEnergy, int levelTwoEnergy, int angleSum);

  // What HyxMultiFormAnalysis says of the results of these names.
  double GetPolygonLength() const { return _PolygonLength; }
  double GetLevelOneEnergy() const { return _LevelOneEnergy; }
  double GetLevelTwoEnergy() const { return _LevelTwoEnergy; }
  double GetAngleSum() const { return _AngleSum; }

private:
  HyxMathVector Leg(int i) const { return _Points[i * _Stride] - _Points[(i - 1) * _Stride]; }
  double SumAngles() const;

  const HyxMathPoint* _Points;
  int _Count, _Stride;
  const HyxTolerance* _Tolerance;
  double _PolygonLength = 0, _LevelOneEnergy = 0, _LevelTwoEnergy = 0, _AngleSum = 0;
};

// The speed of a curve, from its three coordinates as functions: the length of the first derivative. The coordinates
// are not owned, and evaluating without all three is fatal.
class HyxNormDerivativeFunction : public HyxMathFunctionX {
public:
  HyxNormDerivativeFunction(const HyxMathFunctionX* x, const HyxMathFunctionX* y, const HyxMathFunctionX* z,
                            const HyxTolerance& tolerance)
      : _Coordinates{x, y, z}, _Tolerance(&tolerance) {}

  using HyxMathFunctionX::Eval;
  using HyxMathFunctionX::EvalFirstDeriv;
  const char* IsA() const override { return "HyxNormDerivativeFunction"; }
  // Writes the value and both derivatives wherever the pointers are not null, whatever the mask says.
  void Eval(double t, int mask, double* f, double* df, double* d2f) const override;
  double Eval(const double& t) const override;
  // It is -1 where the speed is null.
  double EvalFirstDeriv(const double& t) const override;
  // The copy has the default tolerance.
  HyxMathFunctionX* Duplicate() const override;

private:
  // The speed, and its derivative by the rule of EvalFirstDeriv.
  std::pair<double, double> EvalSpeed(double t) const;

  const HyxMathFunctionX* _Coordinates[3];
  const HyxTolerance* _Tolerance;
};

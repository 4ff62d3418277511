#pragma once
#include "HyxKept.h"
#include "HyxMathPoint.h"
#include "HyxNurbsDirection.h"
#include "HyxNurbsSurface.h"
#include "HyxSoftwareConfiguration.h"
#include <vector>

class HyxMathNurbsMultiForm;
class HyxMathPolynomXY;
class HyxMathSetOfPoints;
class HyxQelOutput;

// The working form of a NURBS surface: a grid of nU x nV control points, with or without weights, on a knot vector in U
// and one in V. Point (iU, iV), both from 1, is stored at (iU - 1) * nV + iV - 1. A direction is 1 for U or 2 for V;
// any other is fatal.
//
// What is done along one direction is done by the multi-form of the polygons that run that way, with its rules and
// errors. The bipar's own knot vectors have the index offset 0, so their arcs count from 1. An operation that needs a
// value is fatal on an empty bipar; one that refuses its input leaves the bipar as it was. The level of the
// configuration chooses between older and newer rules; none means the oldest. One thread at a time, even for queries.
class HyxMathNurbsBipar : public HyxQelVirtual {
public:
  // What CheckRationality finds.
  enum WeightsDiagnosis {
    NoWeights = 0,
    AllWeightsEqual = 1,
    WeightsVaryWithV = 2,   // and not with U
    WeightsVaryWithU = 3,
    GeneralWeights = 4
  };

  HyxMathNurbsBipar() = default;   // empty
  HyxMathNurbsBipar(const HyxMathNurbsBipar&);
  HyxMathNurbsBipar(HyxSoftwareConfiguration*, const HyxTolerance&);   // empty

  // Points and weights in the order of the grid; rational when it is asked and there are weights. Counts other than
  // those of the knot vectors are fatal.
  HyxMathNurbsBipar(HyxSoftwareConfiguration*, const HyxMathSetOfPoints*, int isRational, const HyxKnotVector* u,
                    const HyxKnotVector* v, int nU, int nV, const double* weights, const HyxTolerance&);

  // The surface, cut to the limits when they are given.
  HyxMathNurbsBipar(HyxSoftwareConfiguration*, const HyxNurbsSurface*, const HyxSurLimits*, const HyxTolerance&);
  HyxMathNurbsBipar(const HyxNurbsSurface*, const HyxSurLimits*, const HyxTolerance&);

  // Ends without configuration when that of the source is not its own and below Sweep_DeploySoftwareConfigurationV7.
  virtual HyxMathNurbsBipar& operator=(const HyxMathNurbsBipar&);

  // These change the control points of this bipar. A sum with weights, or of other degrees or counts, is fatal; knot
  // values are not compared.
  virtual HyxMathNurbsBipar& operator+(const HyxMathVector&);
  virtual HyxMathNurbsBipar& operator+(const HyxMathNurbsBipar&);
  virtual HyxMathNurbsBipar& operator*(double factor);

  // Its value. Positions are not checked. Pointers lead into the bipar; those to points and weights hold while their
  // number stays the same.
  virtual int IsRational() const { return !_Weights.empty(); }
  virtual int GetDegreeU() const { return _U.RequiredKnotVector().GetDegree(); }
  virtual int GetDegreeV() const { return _V.RequiredKnotVector().GetDegree(); }
  virtual int GetNumberOfCPsU() const { return _U.PointCount(); }
  virtual int GetNumberOfCPsV() const { return _V.PointCount(); }
  virtual const HyxMathPoint* GetOneControlPoint(int iU, int iV) const { return &_ControlPoints[Position(iU, iV)]; }
  virtual const HyxMathPoint* GetControlPoints() const {
    return _ControlPoints.empty() ? nullptr : _ControlPoints.data();
  }
  virtual const HyxKnotVector* GetKnotVectorU() const { return _U.KnotVectorOrNull(); }
  virtual const HyxKnotVector* GetKnotVectorV() const { return _V.KnotVectorOrNull(); }
  // of the knot vector that it was made from, and of the surface made from it
  virtual int GetIndexOffsetU() const { return _U._IndexOffset; }
  virtual int GetIndexOffsetV() const { return _V._IndexOffset; }
  virtual const double* GetWeights() const { return _Weights.empty() ? nullptr : _Weights.data(); }
  virtual double GetOneWeight(int iU, int iV) const { return _Weights.empty() ? 0 : _Weights[Position(iU, iV)]; }
  // the end knots when it isn't limited
  virtual void GetLimitsU(double& start, double& end) const { _U.GetLimits(start, end); }
  virtual void GetLimitsV(double& start, double& end) const { _V.GetLimits(start, end); }
  virtual int IsLimitedU() const { return _U._IsLimited; }   // 2: a piece of Explode that lies outside the limits
  virtual int IsLimitedV() const { return _V._IsLimited; }

  virtual void SetLimitsU(double start, double end) { _U.SetLimits(start, end); }   // not checked
  virtual void SetLimitsV(double start, double end) { _V.SetLimits(start, end); }
  virtual void SetIndexOffsetU(int offset) { _U._IndexOffset = offset; }
  virtual void SetIndexOffsetV(int offset) { _V._IndexOffset = offset; }
  // nothing unless rational; a position outside the grid is fatal
  virtual void SetOneWeight(int iU, int iV, double weight);
  virtual void BecomesRational();                                         // with weights 1, unless it has some
  virtual void SetOneControlPoint(int iU, int iV, const HyxMathPoint*);   // a position outside the grid is fatal

  virtual double GetMeanPolygonLengthU() const;   // of the nV control polygons along U
  virtual double GetMeanPolygonLengthV() const;

  // Takes the forms as its polygons along the direction, with their weights, knots, limits and index offset. It is
  // fatal unless there is one for each control point of the other direction.
  virtual void SetGlobal(const HyxMathNurbsMultiForm*, int direction);

  virtual void InvertU() { Invert(1); }
  virtual void InvertV() { Invert(2); }
  virtual void Invert(int direction);

  // Degree.
  virtual void IncreaseDegreeU(int increase) { IncreaseDegree(increase, 1); }
  virtual void IncreaseDegreeV(int increase) { IncreaseDegree(increase, 2); }
  virtual void IncreaseDegree(int increase, int direction);   // nothing unless the increase is above 0
  virtual void DecreaseDegreeU(int decrease, int leftContinuity, int rightContinuity);
  virtual void DecreaseDegreeV(int decrease, int leftContinuity, int rightContinuity);
  virtual void SetDegreeU(int degree, int leftContinuity, int rightContinuity);
  virtual void SetDegreeV(int degree, int leftContinuity, int rightContinuity);

  // Single knots. The multiplicity is the one that the knot is to have.
  virtual void KnotInsertionU(double knot, int multiplicity) { KnotInsertion(knot, multiplicity, 1); }
  virtual void KnotInsertionV(double knot, int multiplicity) { KnotInsertion(knot, multiplicity, 2); }
  virtual void KnotInsertion(double knot, int multiplicity, int direction) {
    MultipleKnotInsertion(&knot, &multiplicity, 1, direction, nullptr);
  }
  virtual void KnotRemovalU(double knot, int removals) { KnotRemoval(knot, removals, 1); }
  virtual void KnotRemovalV(double knot, int removals) { KnotRemoval(knot, removals, 2); }
  virtual void KnotRemoval(double knot, int removals, int direction);

  // Keeps what lies between two parameters in U, then between two in V; periodic directions are opened.
  virtual void ActiveSplit(const double* endsU, const double* endsV);

  // The control points stay. With the check, weights that are not all equal are kept, and the answer is 1; else 0.
  virtual int RemoveWeights(int check);

  // Maps the knots and limits onto another range; answers 1, and does nothing, when either range is shorter than
  // AbsoluteEpsilon. Below Sweep_DeploySoftwareConfigurationV12 the knots are scaled about 0, not about the first one,
  // and may miss the range.
  virtual int ChangeParametricSpaceLimitsU(double start, double end) {
    return ChangeParametricSpaceLimitsUOrV(start, end, _U);
  }
  virtual int ChangeParametricSpaceLimitsV(double start, double end) {
    return ChangeParametricSpaceLimitsUOrV(start, end, _V);
  }
  // Knots and limits t become coefficient * t + offset; answers 0. A coefficient below RelativeEpsilon is an input
  // error.
  virtual int ChangeParametricSpaceU(double coefficient, double offset) {
    return ChangeParametricSpaceUOrV(coefficient, offset, _U);
  }
  virtual int ChangeParametricSpaceV(double coefficient, double offset) {
    return ChangeParametricSpaceUOrV(coefficient, offset, _V);
  }

  // The coordinates over the global parameters, from the first knots to the last. The caller deletes them, in any
  // order.
  virtual void GetGlobalEquation(HyxMathFunctionXY*& x, HyxMathFunctionXY*& y, HyxMathFunctionXY*& z) const;
  // Fills the caller's arrays with a new polynomial for each patch, over its local parameters, U arc after U arc. With
  // `w`, a rational bipar gives numerators and their denominator; without, its weights are left out. A bipar without
  // weights gives the polynomial 0 for w.
  virtual void GetEquations(HyxMathPolynomXY** x, HyxMathPolynomXY** y, HyxMathPolynomXY** z,
                            HyxMathPolynomXY** w) const;

  // Lengths and knots are divided by the scale. The output keeps the precision 8; after a dump on the standard trace,
  // std::cout keeps fixed notation.
  virtual void Dump(HyxQelOutput&) const;
  virtual void Dump() const;

  // Increasing knots, each with the multiplicity that it is to have. With `error`, a refusal is not raised but stored
  // there for the caller to release; null without one.
  virtual void MultipleKnotInsertion(const double* knots, const int* multiplicities, int count, int direction,
                                     HyxError** error);

  // The box of the control points that act on a patch, or with `makeBezier` the tighter one of its Bezier points,
  // widened by the margin. Without such a patch it is all 0 and the answer is 1; with `makeBezier`, asking an open
  // direction of several arcs for one that it lacks is an input error.
  virtual int PatchBox(int arcU, int arcV, double margin, HyxMathBox&, int makeBezier) const;

  // The closures of HyxFrFNurbsBiparCheck: 0 open, 1 closed, -1 collapsed. They tell of the rows of control points, not
  // of periodic knots. An empty bipar answers 1, with -2 for U only; any other 0.
  virtual int IsClosed(double tolerance, int& closureU, int& closureV) const;

  // The count + 1 pieces between increasing parameters; a cut at an end leaves a null entry at the back. The caller
  // deletes the pieces, and frees the array with std::free.
  HyxMathNurbsBipar** Explode(const double* parameters, int count, int direction) const;

  void ExchangeUV();   // the grid and the knot vectors; limits and index offsets stay where they are

  // To geometry, which gets the bipar's index offsets and limits. Where those cross a seam, the seam moves
  // (HyxMathNurbsMultiForm::MoveSeamToLimits).
  HyxNurbsSurface* ConvertToNurbsSurface(HyxGeoFactory*, HyxParameterizationOption) const;
  void SetGlobalNurbsSurface(HyxNurbsSurface*, HyxParameterizationOption) const;

  // Weights. The checks answer 1 when there is nothing to look at, else 0.
  void SetWeights(const double*);   // null: as BecomesRational
  int CheckRationality(int& diagnosis, double tolerance) const;
  static int CheckRationality(const double* weights, int nU, int nV, int& diagnosis, double tolerance);
  // Constant: no two neighbours differ by more than twice the tolerance, and either none by more than a thousandth of
  // it, or all lie within it of their mean.
  static int AnalyseOneSetOfWeights(const double* weights, int count, int stride, int& isConstant, double tolerance);

  // no reference added; may be null
  HyxSoftwareConfiguration* GetSoftwareConfiguration() const { return _SoftwareConfiguration.get(); }
  void GetTolerance(const HyxTolerance*& tolerance) const { tolerance = _Tolerance; }

protected:
  int ChangeParametricSpaceLimitsUOrV(double start, double end, HyxNurbsDirection&);
  int ChangeParametricSpaceUOrV(double coefficient, double offset, HyxNurbsDirection&);
  void Relimit(HyxNurbsSurface*) const;   // in the directions that are limited

  HyxMathNurbsMultiForm FormsAlong(int direction) const;
  bool HasLevel(int level) const { return GetQelLevel(_SoftwareConfiguration.get(), "Dummy") >= level; }
  size_t Position(int iU, int iV) const { return static_cast<size_t>(iU - 1) * _V.PointCount() + iV - 1; }

  const HyxTolerance* _Tolerance = &HyxGetDefaultTolerance();   // not owned; a derived class may leave it null
  HyxKept<HyxSoftwareConfiguration> _SoftwareConfiguration;
  std::vector<double> _Weights;   // as many as points, or none
  std::vector<HyxMathPoint> _ControlPoints;
  HyxNurbsDirection _U, _V;

private:
  template <class... Arguments>
  void ChangeAlong(int direction, void (HyxMathNurbsMultiForm::*)(Arguments...), Arguments...);
  struct Definition;
  HyxMathNurbsBipar WithSeamsAtLimits() const;
  void TakeGrid(std::vector<HyxMathPoint>&&, std::vector<double>&& weights) noexcept;
  void TakeValue(HyxMathNurbsBipar&&) noexcept;   // all but its tolerance and configuration
  size_t CheckedPosition(int iU, int iV) const;
};

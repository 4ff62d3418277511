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

// A NURBS surface as a value to compute with outside any model; "bipar" stands for its two parameters. It is a grid of
// nU x nV control points, with or without weights, on one knot vector in U and one in V.
//
// How things are counted:
// - Control points count from 1 in both directions. In the arrays of points and weights V runs fastest: point (iU, iV)
//   has the index (iU - 1) * nV + iV - 1.
// - Arcs always count from 1, because the bipar's own knot vectors have the index offset 0. The offsets of the source
//   are kept beside these vectors (GetIndexOffsetU, GetIndexOffsetV), and matter only for the surface that is made of
//   the bipar. A patch is what lies over one arc in U and one in V.
// - A `direction` is AlongU (1) or AlongV (2). Any other number is fatal.
// - Knots, limits and cuts are global parameters.
//
// Along one direction a bipar is the HyxMathNurbsMultiForm of the control polygons that run that way. That multi-form
// does the work of the operations on one direction, so its rules and errors hold for them. Limits are a range of
// parameters that the bipar carries along and gives to the surface made of it; they restrict no operation.
//
// The tolerance is not owned, and must outlive the bipar; without one it is the default tolerance. The configuration is
// kept by a reference. Its level chooses between older and newer rules, and no configuration means the oldest. Levels
// are named here without their prefix HyxQelVersionLevel_.
//
// An operation that needs knots or points is fatal on an empty bipar. One that refuses its input leaves the bipar as it
// was. A bipar serves one thread at a time, even for queries.
class HyxMathNurbsBipar : public HyxQelVirtual {
public:
  enum Direction { AlongU = 1, AlongV = 2 };

  // What CheckRationality finds.
  enum WeightsDiagnosis {
    NoWeights = 0,
    AllWeightsEqual = 1,
    WeightsVaryWithV = 2,   // and not with U
    WeightsVaryWithU = 3,   // and not with V
    GeneralWeights = 4
  };

  // An empty bipar has neither knots nor points.
  HyxMathNurbsBipar() = default;
  HyxMathNurbsBipar(HyxSoftwareConfiguration*, const HyxTolerance&);

  HyxMathNurbsBipar(const HyxMathNurbsBipar&);
  HyxMathNurbsBipar(HyxMathNurbsBipar&&) noexcept = default;

  // Copies the knot vectors, and nU * nV points and weights in the order of the grid. The bipar is rational if that is
  // asked for and the weights are not null. It is fatal if nU and nV are not the numbers of control points of the knot
  // vectors, or if the set has too few points.
  HyxMathNurbsBipar(HyxSoftwareConfiguration*, const HyxMathSetOfPoints*, int isRational, const HyxKnotVector* u,
                    const HyxKnotVector* v, int nU, int nV, const double* weights, const HyxTolerance&);

  // Copies a surface, with its index offsets. Given limits cut the bipar, as ActiveSplit does. With null limits the
  // bipar covers all knots, whatever the surface's own limits are. A null surface is fatal.
  HyxMathNurbsBipar(HyxSoftwareConfiguration*, const HyxNurbsSurface*, const HyxSurLimits*, const HyxTolerance&);
  HyxMathNurbsBipar(const HyxNurbsSurface*, const HyxSurLimits*, const HyxTolerance&);

  // Takes everything of the other bipar, with one exception. If the other's configuration is below the level
  // Sweep_DeploySoftwareConfigurationV7, and this bipar doesn't have it already, this bipar ends without a
  // configuration.
  virtual HyxMathNurbsBipar& operator=(const HyxMathNurbsBipar&);

  // Unlike the usual + and *, these operators change the control points of this bipar, and answer the bipar itself. A
  // sum is fatal if either bipar is rational, or if their degrees or numbers of control points differ. The values of
  // their knots are not compared.
  virtual HyxMathNurbsBipar& operator+(const HyxMathVector& translation);
  virtual HyxMathNurbsBipar& operator+(const HyxMathNurbsBipar&);
  virtual HyxMathNurbsBipar& operator*(double factor);

  virtual int IsRational() const { return !_Weights.empty(); }
  virtual int GetDegreeU() const { return _U.RequiredKnotVector().GetDegree(); }
  virtual int GetDegreeV() const { return _V.RequiredKnotVector().GetDegree(); }
  virtual int GetNumberOfCPsU() const { return _U.PointCount(); }
  virtual int GetNumberOfCPsV() const { return _V.PointCount(); }
  // The answer points into the array of GetControlPoints. Both iU and iV count from 1, and are not checked.
  virtual const HyxMathPoint* GetOneControlPoint(int iU, int iV) const { return &_ControlPoints[Position(iU, iV)]; }
  // The bipar's own array, or null if it is empty. The array stays where it is while the number of points stays the
  // same. The points are not multiplied by their weights.
  virtual const HyxMathPoint* GetControlPoints() const {
    return _ControlPoints.empty() ? nullptr : _ControlPoints.data();
  }
  // The knot vectors are the bipar's own, and their index offset is always 0. An empty bipar answers null.
  virtual const HyxKnotVector* GetKnotVectorU() const { return _U.KnotVectorOrNull(); }
  virtual const HyxKnotVector* GetKnotVectorV() const { return _V.KnotVectorOrNull(); }
  // The index offsets are those that came with the source, and that a surface made of this bipar gets.
  virtual int GetIndexOffsetU() const { return _U._IndexOffset; }
  virtual int GetIndexOffsetV() const { return _V._IndexOffset; }
  // The bipar's own array, or null if it is not rational. The array stays where it is while the number of weights stays
  // the same.
  virtual const double* GetWeights() const { return _Weights.empty() ? nullptr : _Weights.data(); }
  // Both iU and iV count from 1, and are not checked. A bipar that is not rational answers 0, not 1.
  virtual double GetOneWeight(int iU, int iV) const { return _Weights.empty() ? 0 : _Weights[Position(iU, iV)]; }
  // A direction without limits gives its first and last knot, and one without knots 0 and 0.
  virtual void GetLimitsU(double& start, double& end) const { _U.GetLimits(start, end); }
  virtual void GetLimitsV(double& start, double& end) const { _V.GetLimits(start, end); }
  // IsLimitedU and IsLimitedV answer a HyxNurbsDirection::LimitState: Unlimited (0), Limited (1), or OutsideLimits (2)
  // for a piece that Explode has cut from outside the limits.
  virtual int IsLimitedU() const { return _U._IsLimited; }
  virtual int IsLimitedV() const { return _V._IsLimited; }

  // Limits are not checked, neither against each other nor against the knots.
  virtual void SetLimitsU(double start, double end) { _U.SetLimits(start, end); }
  virtual void SetLimitsV(double start, double end) { _V.SetLimits(start, end); }
  virtual void SetIndexOffsetU(int offset) { _U._IndexOffset = offset; }
  virtual void SetIndexOffsetV(int offset) { _V._IndexOffset = offset; }
  // Both iU and iV count from 1, and a place outside the grid is fatal. A bipar that is not rational stays as it is.
  virtual void SetOneWeight(int iU, int iV, double weight);
  // Gives every point the weight 1, unless the bipar has weights already.
  virtual void BecomesRational();
  // Both iU and iV count from 1. A place outside the grid is fatal, and so is a null point.
  virtual void SetOneControlPoint(int iU, int iV, const HyxMathPoint*);

  // The mean length of the nV control polygons that run along U, or of the nU that run along V.
  virtual double GetMeanPolygonLengthU() const;
  virtual double GetMeanPolygonLengthV() const;

  // Takes the forms as its control polygons along the direction, with their weights, knots, limits and index offset. If
  // the other direction has knots, there must be one form for each of its control points; anything else is fatal.
  virtual void SetGlobal(const HyxMathNurbsMultiForm*, int direction);

  // Inverting makes the same surface run backwards in one direction, over the same range of parameters.
  virtual void InvertU() { Invert(AlongU); }
  virtual void InvertV() { Invert(AlongV); }
  virtual void Invert(int direction);

  // Increasing the degree keeps the surface the same. An increase below 1 does nothing.
  virtual void IncreaseDegreeU(int increase) { IncreaseDegree(increase, AlongU); }
  virtual void IncreaseDegreeV(int increase) { IncreaseDegree(increase, AlongV); }
  virtual void IncreaseDegree(int increase, int direction);

  // Lowering the degree, by a decrease or to a given one, replaces the surface by one near it. The continuities, from 0
  // to 2, are the orders up to which derivatives are kept at the start and the end of the direction. A direction of
  // several arcs ends with a degree of at least 3. HyxMathNurbsMultiForm::DecreaseDegree and SetDegree have the rules.
  virtual void DecreaseDegreeU(int decrease, int leftContinuity, int rightContinuity);
  virtual void DecreaseDegreeV(int decrease, int leftContinuity, int rightContinuity);
  virtual void SetDegreeU(int degree, int leftContinuity, int rightContinuity);
  virtual void SetDegreeV(int degree, int leftContinuity, int rightContinuity);

  // Inserting a knot keeps the surface the same. The multiplicity is the one that the knot is to have at least, not an
  // increase.
  virtual void KnotInsertionU(double knot, int multiplicity) { KnotInsertion(knot, multiplicity, AlongU); }
  virtual void KnotInsertionV(double knot, int multiplicity) { KnotInsertion(knot, multiplicity, AlongV); }
  virtual void KnotInsertion(double knot, int multiplicity, int direction) {
    MultipleKnotInsertion(&knot, &multiplicity, 1, direction, nullptr);
  }

  // Removing takes `removals` copies from the knot of this value. If the surface needs them, it may change by any
  // amount. HyxMathNurbsMultiForm::NaturalKnotRemoval has the rules.
  virtual void KnotRemovalU(double knot, int removals) { KnotRemoval(knot, removals, AlongU); }
  virtual void KnotRemovalV(double knot, int removals) { KnotRemoval(knot, removals, AlongV); }
  virtual void KnotRemoval(double knot, int removals, int direction);

  // Keeps only what lies between the two parameters in `endsU` and between the two in `endsV`. Periodic directions are
  // opened. HyxMathNurbsMultiForm::ActiveSplit names the errors.
  virtual void ActiveSplit(const double* endsU, const double* endsV);

  // Drops the weights, leaves the control points where they are, and answers 0. With `check`, weights that are not all
  // equal are kept instead, and the answer is 1. They are compared within RelativeEpsilon, or below the level
  // Sweep_XScaleEra52 within AbsoluteEpsilon.
  virtual int RemoveWeights(int check);

  // ChangeParametricSpaceLimitsU and V map the knots and the limits of a direction linearly, so that the knots run from
  // `start` to `end`, and answer 0. If the old or the new range is shorter than AbsoluteEpsilon, they do nothing and
  // answer 1. Knots that would come too close raise HyxTalvexInputError::NonIncreasingValues. Below the level
  // Sweep_DeploySoftwareConfigurationV12 the knots are scaled about 0 instead of about the first knot, so they may miss
  // the new range.
  virtual int ChangeParametricSpaceLimitsU(double start, double end) {
    return ChangeParametricSpaceLimitsUOrV(start, end, _U);
  }
  virtual int ChangeParametricSpaceLimitsV(double start, double end) {
    return ChangeParametricSpaceLimitsUOrV(start, end, _V);
  }

  // ChangeParametricSpaceU and V turn each knot and limit t of a direction into coefficient * t + offset, and always
  // answer 0. A coefficient below RelativeEpsilon raises HyxTalvexInputError::InvalidInputValueLargerThanR, and knots
  // that would come too close raise NonIncreasingValues.
  virtual int ChangeParametricSpaceU(double coefficient, double offset) {
    return ChangeParametricSpaceUOrV(coefficient, offset, _U);
  }
  virtual int ChangeParametricSpaceV(double coefficient, double offset) {
    return ChangeParametricSpaceUOrV(coefficient, offset, _V);
  }

  // Gives the coordinates as new functions of the global parameters, from the first knots to the last. The caller
  // deletes them, in any order.
  virtual void GetGlobalEquation(HyxMathFunctionXY*& x, HyxMathFunctionXY*& y, HyxMathFunctionXY*& z) const;

  // Fills the caller's arrays with a new polynomial of the local parameters for each patch; the arc in V runs fastest.
  // The caller deletes the polynomials. For a rational bipar x, y and z get the numerators, and w their denominator.
  // For any other, w gets the polynomial 0, not 1. Only w may be null, and then the weights are ignored.
  virtual void GetEquations(HyxMathPolynomXY** x, HyxMathPolynomXY** y, HyxMathPolynomXY** z,
                            HyxMathPolynomXY** w) const;

  // Writes the control points, weights and knots, on the standard trace unless an output is given. Lengths and knots
  // are divided by the scale of the tolerance. The output keeps the precision 8 afterwards, and after a dump on the
  // standard trace std::cout keeps fixed notation.
  virtual void Dump(HyxQelOutput&) const;
  virtual void Dump() const;

  // Makes each of the increasing values a knot of at least the given multiplicity; the surface stays the same. If
  // `error` is null, a refusal is raised. Otherwise it is stored there for the caller to release, and null is stored
  // when all is well.
  virtual void MultipleKnotInsertion(const double* knots, const int* multiplicities, int count, int direction,
                                     HyxError** error);

  // Gives the box around the control points that act on the patch of two arcs, counted from 1, widened by the margin on
  // each side. With `makeBezier` it is the tighter box around the Bezier points of the patch. The answer is 0; for a
  // patch beyond the knots it is 1, and all bounds of the box are 0. But with `makeBezier`, an arc beyond the knots
  // raises HyxTalvexInputError::InvalidInputValueBeetweenI if its direction has several arcs and is not periodic.
  virtual int PatchBox(int arcU, int arcV, double margin, HyxMathBox&, int makeBezier) const;

  // Gives a HyxFrFNurbsBiparCheck::Closure for each direction: Open (0), Closed (1) or Degenerate (-1). It compares
  // rows of control points, within the tolerance; periodic knots play no part. The answer is a status, not the closure:
  // it is 0, or 1 for an empty bipar, which sets `closureU` to NotChecked (-2) and leaves `closureV` alone.
  virtual int IsClosed(double tolerance, int& closureU, int& closureV) const;

  // Cuts a copy of the surface into pieces at one or more increasing parameters of a direction; the bipar stays as it
  // is. The answer is an array of count + 1 entries: the pieces in their order, then a null for each parameter that cut
  // nothing off. The caller deletes the pieces, and frees the array with std::free. HyxMathNurbsMultiForm::Explode
  // names the errors, and tells what limits the pieces get.
  HyxMathNurbsBipar** Explode(const double* parameters, int count, int direction) const;

  // Transposes the grid and exchanges the knot vectors. The limits and the index offsets are not exchanged.
  void ExchangeUV();

  // ConvertToNurbsSurface makes a new surface of the bipar in the factory, and SetGlobalNurbsSurface makes the bipar
  // the definition of an existing one. The surface gets the index offsets, and the limits of the directions that are
  // Limited. Where these reach beyond periodic knots, the surface gets the knots that
  // HyxMathNurbsMultiForm::MoveSeamToLimits would make.
  HyxNurbsSurface* ConvertToNurbsSurface(HyxGeoFactory*, HyxParameterizationOption) const;
  void SetGlobalNurbsSurface(HyxNurbsSurface*, HyxParameterizationOption) const;

  // Makes the bipar rational, with copies of these weights, in the order of the grid. With null it keeps the weights
  // that it has, or gets weights of 1.
  void SetWeights(const double* weights);

  // Gives the WeightsDiagnosis of this bipar, and always answers 0. AnalyseOneSetOfWeights tells which weights count as
  // equal.
  int CheckRationality(int& diagnosis, double tolerance) const;
  // Gives the WeightsDiagnosis of nU * nV weights in the order of a grid, and answers 0. If nV is 1, unequal weights
  // are GeneralWeights. If nU or nV is below 1, it answers 1 and leaves `diagnosis` alone.
  static int CheckRationality(const double* weights, int nU, int nV, int& diagnosis, double tolerance);
  // Tells whether `count` weights that stand `stride` entries apart are constant, and answers 0. They are constant if
  // no two neighbours differ by more than a thousandth of the tolerance, or if all lie within the tolerance of their
  // mean. With a count below 1 they count as constant, and the answer is 1.
  static int AnalyseOneSetOfWeights(const double* weights, int count, int stride, int& isConstant, double tolerance);

  // The answer may be null, and carries no reference for the caller.
  HyxSoftwareConfiguration* GetSoftwareConfiguration() const { return _SoftwareConfiguration.get(); }
  void GetTolerance(const HyxTolerance*& tolerance) const { tolerance = _Tolerance; }

protected:
  int ChangeParametricSpaceLimitsUOrV(double start, double end, HyxNurbsDirection&);
  int ChangeParametricSpaceUOrV(double coefficient, double offset, HyxNurbsDirection&);
  // Gives the surface the bipar's limits in the directions that have some, and leaves it its own in the others.
  void Relimit(HyxNurbsSurface*) const;

  HyxMathNurbsMultiForm FormsAlong(int direction) const;
  // Does what Explode does, and answers the pieces as values, without entries for parameters that cut nothing off.
  std::vector<HyxMathNurbsBipar> CutAt(const double* parameters, int count, int direction) const;
  // A copy in which no limits reach beyond the knots of a period.
  HyxMathNurbsBipar WithSeamsAtLimits() const;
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
  void TakeGrid(std::vector<HyxMathPoint>&&, std::vector<double>&& weights) noexcept;
  void TakeValue(HyxMathNurbsBipar&&) noexcept;   // all but its tolerance and configuration
  size_t CheckedPosition(int iU, int iV) const;
};

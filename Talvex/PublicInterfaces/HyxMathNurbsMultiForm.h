#pragma once
#include "HyxKept.h"
#include "HyxMathPoint.h"
#include "HyxNurbsCurve.h"
#include "HyxNurbsDirection.h"
#include "HyxSoftwareConfiguration.h"
#include <vector>

struct HyxControlPolygon;
class HyxMathMxNMatrix;
class HyxMathNurbsBipar;
class HyxMathNxNBandSymMatrix;
class HyxMathPolynomX;
class HyxMathSetOfPointsND;
class HyxQelOutput;
class HyxSurLimits;
struct HyxRefinement;

// NURBS curves that share one knot vector, as a value to compute with outside any model. Each curve is called a form.
// All forms have the same dimension, from 1 to 3, and all or none of them have weights. Whatever changes the knots or
// the degree changes all forms alike.
//
// How things are counted:
// - Control points count from 1. With N forms, the arrays of points and weights hold the first point of every form,
//   then the second, and so on: point i of form j, both from 1, has the index (i - 1) * N + j - 1.
// - Forms count from 1 in Eval, and where a single control point or weight is read or set. They count from 0 in
//   GetOneForm, GetEquations, GetGlobalEquation and ConvertToNthNurbsCurve.
// - Arcs always count from 1, because the multi-form's own knot vector has the index offset 0. The offset of the source
//   is kept beside that vector (GetIndexOffset), and matters only for the geometry that is made of the multi-form.
// - Knots, limits and cuts are global parameters. Eval takes a local one: the distance from the start of an arc.
//
// Limits are a range of parameters that the multi-form carries along and gives to the geometry made of it. They don't
// restrict evaluation, or any other operation.
//
// The tolerance is not owned, and must outlive the multi-form; without one it is the default tolerance. The
// configuration is kept by a reference. Its level chooses between older and newer rules, and no configuration means the
// oldest. Levels are named here without their prefix HyxQelVersionLevel_.
//
// An operation that needs knots or points is fatal on an empty multi-form. One that refuses its input leaves the
// multi-form as it was. A multi-form serves one thread at a time, even for queries.
class HyxMathNurbsMultiForm : public HyxQelVirtual, protected HyxNurbsDirection {
public:
  // An empty multi-form has neither knots nor points, until Set or an assignment gives it some.
  HyxMathNurbsMultiForm() = default;
  HyxMathNurbsMultiForm(HyxSoftwareConfiguration*, const HyxTolerance&);

  // The copy has everything of the original. If the knot vector has another tolerance than the multi-form, its copy
  // takes the multi-form's, and is checked against it.
  HyxMathNurbsMultiForm(const HyxMathNurbsMultiForm&);
  HyxMathNurbsMultiForm(HyxMathNurbsMultiForm&&) noexcept = default;

  // All other constructors copy a source, with its index offset. A null source is fatal, and one that doesn't fit
  // raises HyxTalvexInternalError::ObjectCreationFailed.

  // The control polygons of a surface that run along U if the direction is 1, else those along V. The limits are
  // ignored.
  HyxMathNurbsMultiForm(HyxSoftwareConfiguration*, int direction, const HyxNurbsSurface*, const HyxSurLimits*,
                        const HyxTolerance&);
  HyxMathNurbsMultiForm(int direction, const HyxNurbsSurface* surface, const HyxSurLimits* limits,
                        const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(nullptr, direction, surface, limits, tolerance) {}

  // One set of control points for each form. All sets have the same size, which is at least the number of control
  // points of the knot vector. Unlike everywhere else, the weights come form after form, one for each point of a set.
  // They may be null unless the forms are rational.
  HyxMathNurbsMultiForm(HyxSoftwareConfiguration*, const HyxMathSetOfPoints** sets, int isRational,
                        const HyxKnotVector*, int dimension, int formCount, const double* weights, const HyxTolerance&);
  HyxMathNurbsMultiForm(const HyxMathSetOfPoints** sets, int isRational, const HyxKnotVector* knots, int dimension,
                        int formCount, const double* weights, const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(nullptr, sets, isRational, knots, dimension, formCount, weights, tolerance) {}

  // One form from a HyxNurbsCurve, or from a HyxPNurbs, which gives the dimension 2 with u and v as x and y. Any other
  // kind of curve is refused. Given limits cut the form, as ActiveSplit does. With null the form covers all knots,
  // whatever the curve's own limits are.
  HyxMathNurbsMultiForm(HyxSoftwareConfiguration*, const HyxCurve*, const HyxCrvLimits*, const HyxTolerance&);
  HyxMathNurbsMultiForm(const HyxCurve* curve, const HyxCrvLimits* limits, const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(nullptr, curve, limits, tolerance) {}

  // Bezier arcs of the degree of the knot vector, from the point and the `first` and `second` derivative at each knot.
  // The curves pass through the points at any degree. Degree 3 fits the first derivatives, degree 5 the second ones
  // too, and a higher degree gives the same curves. A lower one has no room for all: those at the end of each arc then
  // win over those at its start, and degree 1 uses none. Only `second` may be null. Points of more than three
  // coordinates give one form for each three.
  //
  // With `smooth` the result is the nearest curve on the same knots that has two continuous derivatives and is not
  // periodic. That needs a degree of 3 or more, and keeps the end points unless the given knots are periodic.
  HyxMathNurbsMultiForm(HyxSoftwareConfiguration*, const HyxKnotVector*, const HyxMathSetOfPointsND* points,
                        const HyxMathSetOfPointsND* first, const HyxMathSetOfPointsND* second, int smooth,
                        const HyxTolerance&);
  HyxMathNurbsMultiForm(const HyxKnotVector* knots, const HyxMathSetOfPointsND* points,
                        const HyxMathSetOfPointsND* first, const HyxMathSetOfPointsND* second, int smooth,
                        const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(nullptr, knots, points, first, second, smooth, tolerance) {}

  // The control polygons of a bipar that run along U if the direction is 1, else those along V, with the limits and the
  // index offset of that direction. Where no configuration is passed, the bipar's is taken if it has reached the level
  // NurbsMultiForm_UseBiparConfig.
  HyxMathNurbsMultiForm(HyxSoftwareConfiguration*, const HyxMathNurbsBipar*, int direction, const HyxTolerance&);
  HyxMathNurbsMultiForm(const HyxMathNurbsBipar*, int direction, const HyxTolerance&);

  // The cubic spline through the points of a set, which is periodic if the set is. It has the dimension of the points,
  // and those of more than three coordinates give one form for each three. The parameters, one for each point, become
  // the knots; with null they go by chord length, from 0.
  HyxMathNurbsMultiForm(HyxSoftwareConfiguration*, const HyxMathSetOfPointsND*, const double* parameters,
                        const HyxTolerance&);
  HyxMathNurbsMultiForm(const HyxMathSetOfPointsND* points, const double* parameters, const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(nullptr, points, parameters, tolerance) {}

  // Takes the curves, the limits and the tolerance of the other, but keeps its own index offset and configuration.
  virtual HyxMathNurbsMultiForm& operator=(const HyxMathNurbsMultiForm&);

  // Eval gives the point of one form, and its `first` and `second` derivative, at the distance `local` from the start
  // of an arc. EvalND does so for all forms. An array gets GetDimension() numbers, from EvalND for each form in turn.
  // Outputs that are null, or that the command doesn't ask for, are left alone.
  //
  // Arcs count from 1. A periodic multi-form takes any number; any other raises
  // HyxTalvexInputError::InvalidInputValueLargerThanI for an arc that it doesn't have. A local parameter below
  // ParametricEpsilon, even a negative one, means the start of the arc, and one within that epsilon of the arc's length
  // means its end. The derivatives there are those of this arc, not of its neighbour. A larger parameter leads into the
  // following arcs; beyond the last knot the last arc goes on, or the next period.
  //
  // Forms count from 1, and without `form` the first one is meant. The overload with a HyxMathPoint raises
  // HyxTalvexInternalError::ObjectCreationFailed for a form that doesn't exist; the one with arrays doesn't check.
  virtual void Eval(double local, int arc, int form, const HyxCrvEvalCommand&, double* point, double* first,
                    double* second) const;
  virtual void Eval(double local, int arc, const HyxCrvEvalCommand&, double* point, double* first,
                    double* second) const;
  virtual void Eval(double local, int arc, int form, const HyxCrvEvalCommand&, HyxMathPoint*, HyxMathVector* first,
                    HyxMathVector* second) const;
  virtual void Eval(double local, int arc, const HyxCrvEvalCommand&, HyxMathPoint*, HyxMathVector* first,
                    HyxMathVector* second) const;
  virtual void EvalND(double local, int arc, const HyxCrvEvalCommand&, double* points, double* first,
                      double* second) const;

  // Gives the coordinates of a form, counted from 0, as new functions of the global parameter, which the caller
  // deletes. Unless the dimension is 3, z is null. A form that doesn't exist raises
  // HyxTalvexInternalError::ObjectCreationFailed.
  virtual void GetGlobalEquation(int form, HyxMathFunctionX*& x, HyxMathFunctionX*& y, HyxMathFunctionX*& z) const;

  // GetEquations fills the caller's arrays with a new polynomial of the local parameter for each arc of a form, counted
  // from 0. GetMultiEquations does so for all forms, one after the other. The caller deletes the polynomials. For
  // rational forms x, y and z get the numerators, and w their denominator. The array z is used only in dimension 3, and
  // w only for rational forms; an array that is used must not be null. A form that doesn't exist raises
  // HyxTalvexInternalError::ObjectCreationFailed.
  virtual void GetEquations(int form, HyxMathPolynomX** x, HyxMathPolynomX** y, HyxMathPolynomX** z,
                            HyxMathPolynomX** w) const;
  virtual void GetMultiEquations(HyxMathPolynomX** x, HyxMathPolynomX** y, HyxMathPolynomX** z,
                                 HyxMathPolynomX** w) const;

  // The mean length of the control polygons, each from its first point to its last. An empty multi-form answers 0.
  virtual double GetPolygonLength() const;
  // The mean length of the control polygons of a copy that ActiveSplit has cut to this range. If a surface is given and
  // the dimension is below 3, x and y are taken as u and v, and the length is measured between the points of the
  // surface there.
  virtual double Get3DPolygonLength(double low, double high, HyxSurface*) const;
  // Whether every control polygon ends at its first point. The gap may be as wide as the tolerance, but no wider than a
  // tenth of GetPolygonLength(). Periodic knots play no part in this.
  virtual int IsClosed(double tolerance) const;

  virtual int IsRational() const { return !_Weights.empty(); }
  virtual int GetDimension() const { return _Dimension; }
  // The number of control points of all forms together.
  virtual int GetNumberOfCPs() const { return static_cast<int>(_ControlPoints.size()); }
  virtual int GetNumberOfCPsByForm() const { return PointCount(); }
  virtual int GetNumberOfForms() const { return _NumberOfForms; }
  // A new multi-form, which the caller deletes, with just this form, counted from 0. It has no limits, and the index
  // offset 0. A form that doesn't exist raises HyxTalvexInternalError::ObjectCreationFailed.
  virtual HyxMathNurbsMultiForm* GetOneForm(int form) const;
  // The multi-form's own array, which any change of knots or degree may replace. The points are not multiplied by their
  // weights.
  virtual const HyxMathPoint* GetControlPoints() const { return _ControlPoints.data(); }
  // The point and the form count from 1, and are not checked.
  virtual HyxMathPoint GetOneControlPoint(int i, int form) const { return _ControlPoints[Position(i, form)]; }
  // The multi-form's own vector, whose index offset is always 0. An empty multi-form answers null.
  virtual const HyxKnotVector* GetKnotVector() const { return KnotVectorOrNull(); }
  // The index offset that came with the source, and that geometry made of this multi-form gets.
  virtual int GetIndexOffset() const { return _IndexOffset; }
  // The multi-form's own array, in the order of the control points, or null if it is not rational.
  virtual const double* GetWeights() const { return _Weights.empty() ? nullptr : _Weights.data(); }
  // The point and the form count from 1, and are not checked. A multi-form that is not rational answers 0, not 1.
  virtual double GetOneWeight(int i, int form) const { return _Weights.empty() ? 0 : _Weights[Position(i, form)]; }
  // Without limits it gives the first and the last knot, and without knots 0 and 0.
  virtual void GetLimits(double& low, double& high) const { HyxNurbsDirection::GetLimits(low, high); }
  // Answers a HyxNurbsDirection::LimitState: Unlimited (0), Limited (1), or OutsideLimits (2) for a piece that Explode
  // has cut from outside the limits.
  virtual int IsLimited() const { return _IsLimited; }

  // Replaces the curves by copies of these. Points and weights stand in the order of GetControlPoints. The forms are
  // rational if that is asked for and the weights are not null. The limits stay, and so does the tolerance if null is
  // given. Only an empty multi-form takes the index offset of the knot vector; any other keeps its own. A dimension
  // outside 1 to 3, or a count of forms below 1, raises HyxTalvexInternalError::ObjectCreationFailed.
  virtual void Set(const HyxMathPoint* points, int isRational, const HyxKnotVector*, int dimension, int formCount,
                   const double* weights, const HyxTolerance*);
  // The limits are not checked, neither against each other nor against the knots.
  virtual void SetLimits(double low, double high) { HyxNurbsDirection::SetLimits(low, high); }
  virtual void SetIndexOffset(int offset) { _IndexOffset = offset; }
  // The point and the form count from 1, and are not checked.
  virtual void SetOneControlPoint(int i, int form, const HyxMathPoint& point) {
    _ControlPoints[Position(i, form)] = point;
  }
  // The point and the form count from 1, and are not checked. It is fatal unless the multi-form is rational.
  virtual void SetOneWeight(int i, int form, double weight);

  // Makes the same curves run backwards over the same range of parameters; periodic ones stay periodic. The limits are
  // mirrored, and the index offset changes places with the right index offset of the knot vector.
  virtual void Invert();

  // Changes of knots and degree keep the limits and, unless it is said otherwise, the index offset.
  //
  // Inserting and removing knots starts a fresh knot vector, even when no knot comes or goes: it is not marked as
  // uniform, its right index offset is 0, and its original degree is its degree. IncreaseDegree does the same to forms
  // without weights, from the level NurbsMultiForm_IncreaseDegreeViaBezierPatches on. Below the level
  // NurbsMultiForm_InsertionViaMatrix, an insertion that adds nothing leaves a vector that is not periodic alone.

  // Raises the degree and all multiplicities by as much; the curves stay the same. An increase below 1 does nothing,
  // and one that no knot vector can hold raises HyxTalvexInputError::InvalidInputValueBeetweenI.
  virtual void IncreaseDegree(int increase);
  // Raises the degree of forms that are a single arc of degree 1 without weights. It does nothing to any others.
  virtual void IncreaseDegreeFromOne(int increase);

  // Replaces the curves by the nearest ones of a lower degree on the same knots, whose multiplicities fall by as much,
  // down to 1. The new degree is at least 1. With several arcs it is at least 3, so that a degree of 1 or 2 even rises.
  //
  // The start keeps its derivatives up to the order `leftContinuity` and the end up to `rightContinuity`, each from 0
  // to 2. Rational forms keep only their end points, and periodic ones not even those. If the lower degree has too few
  // control points for these orders, nothing happens. ChangeKnotValuesAndMultiplicities has all the rules.
  virtual void DecreaseDegree(int decrease, int leftContinuity, int rightContinuity);
  // Calls IncreaseDegree or DecreaseDegree. A periodic multi-form always goes through DecreaseDegree, so with several
  // arcs it ends with a degree of at least 3.
  virtual void SetDegree(int degree, int leftContinuity, int rightContinuity);

  // Takes `removals` copies from the knot of this value, or does nothing if the knot has fewer. Curves that don't need
  // these copies stay the same; others may change by any amount.
  // - From the level NurbsMultiForm_RemovalViaMatrix on, ReduceMultiplicities does the work, with its errors. A value
  //   that is no knot removes nothing.
  // - Below that level the curves stay the same up to the knot, a periodic multi-form is opened, and the index offset
  //   becomes 0 if the knot goes altogether. A value that is no inner knot raises
  //   HyxTalvexInternalError::ObjectCreationFailed.
  virtual void NaturalKnotRemoval(double knot, int removals);
  // Calls MultipleKnotInsertion for one knot. The multiplicity is the one that the knot is to have, not an increase.
  virtual void KnotInsertion(double knot, int multiplicity, double tolerance);

  // Keeps only what lies between the two parameters in `ends`, which may come in either order. A periodic multi-form is
  // opened. The limits shrink to the new range, and each index offset falls by the number of arcs cut off on its side,
  // down to 0. The cuts are inserted by MultipleKnotInsertion, with this tolerance.
  //
  // An end outside the knots raises HyxTalvexInternalError::ObjectCreationFailed. If nothing would be left, or the
  // insertion declines a cut, a HyxTalvexInternalError is raised whose key has no name (0x16).
  virtual void ActiveSplit(const double* ends, double tolerance);
  // Maps the knots and the limits linearly, so that the knots run from `first` to `last`. If they would no longer
  // increase, it raises HyxTalvexInputError::NonIncreasingValues.
  virtual void ChangeParametricSpace(double first, double last);

  // ConvertToNurbsCurve makes a new curve of the first form in the factory, and ConvertToNthNurbsCurve of any form,
  // counted from 0. SetGlobalNurbsCurve makes the first form the definition of an existing curve.
  //
  // The curve gets the index offset, and the limits if IsLimited() is Limited. Where these reach beyond the knots of a
  // periodic multi-form, the curve gets the knots that MoveSeamToLimits would make. A form that doesn't exist raises
  // HyxTalvexInternalError::ObjectCreationFailed.
  virtual HyxNurbsCurve* ConvertToNurbsCurve(HyxGeoFactory*) const;
  virtual HyxNurbsCurve* ConvertToNthNurbsCurve(HyxGeoFactory*, int form) const;
  virtual void SetGlobalNurbsCurve(HyxNurbsCurve*, HyxParameterizationOption) const;

  // ConvertToPNurbs makes a new curve on the surface of the first form, with x and y as u and v. Control points up to
  // 10 ParametricEpsilon outside the limits of the surface are moved onto them. SetGlobalPNurbs makes the first form
  // the definition of an existing curve, on the surface that it has, and moves no point. Both hand on the index offset
  // and the limits as ConvertToNurbsCurve does.
  virtual HyxPNurbs* ConvertToPNurbs(HyxGeoFactory*, HyxSurface*) const;
  virtual void SetGlobalPNurbs(HyxPNurbs*, HyxParameterizationOption) const;

  // Makes each value a knot of at least the given multiplicity; the curves stay the same. A periodic multi-form is
  // opened if its ends have the multiplicity degree + 1 afterwards. Values that decrease, or lie outside the knots,
  // raise HyxTalvexInternalError::ObjectCreationFailed. A multiplicity above degree + 1 raises
  // HyxTalvexInputError::InvalidInputValueBeetweenI.
  //
  // The tolerance is a distance between parameters, and tells what happens to a value near a knot:
  // - From the level NurbsMultiForm_InsertionViaMatrix on, unless the multi-form is periodic, a knot within the
  //   tolerance moves to the value, and the curves move with it.
  // - Otherwise a value within KnotEpsilon of a knot is that knot. Any other value that is nearer to a knot than the
  //   tolerance makes the whole request fail: silently, or with ObjectCreationFailed if the ends have a multiplicity
  //   below degree + 1.
  virtual void MultipleKnotInsertion(const double* knots, const int* multiplicities, int count, double tolerance);

  // Writes what HyxMathNurbsMultiFormDump writes, on the standard trace.
  virtual void Dump() const;

  // Gives the box around the control points of all forms that act on an arc, counted from 1, widened by the margin on
  // each side. With `exact` it is the tighter box around the Bezier points of the arc. The answer is 0; for an arc
  // beyond the knots it is 1, and all bounds of the box are 0.
  virtual int ArcBox(int arc, double margin, HyxMathBox&, int exact) const;
  // Gives the box around all control points, widened by the margin on each side; below dimension 3 its z goes from 0 to
  // 0. The answer is 0; for an empty multi-form it is 1, and all bounds of the box are 0.
  virtual int ComputeMFMaxBox(double margin, HyxMathBox&) const;

  // Prepares a move to new knots, without making it. The multi-form is mapped onto the range of the new knots and takes
  // their index offset, but keeps its own knots. The caller gets two new matrices, and deletes them. `gram` holds the
  // integrals of the products of the new B-splines with each other; its band has the width degree + 1, or is full if
  // the new knots are periodic. `cross` holds those with the multi-form's B-splines, in a row for each new one. For
  // control points P, the nearest control points Q on the new knots solve gram Q = cross P.
  virtual void ChangeKnotVectorAndReturnMatrix(const HyxKnotVector* newKnots, HyxMathNxNBandSymMatrix*& gram,
                                               HyxMathMxNMatrix*& cross);

  // Adds to the multiplicities, with one increment for each knot; the curves stay the same. Both ends of a periodic
  // multi-form take the larger of their two increments. A multiplicity above degree + 1 raises
  // HyxTalvexInputError::InvalidInputValueBeetweenI.
  void IncreaseMultiplicities(const unsigned* increments);
  // Subtracts from the multiplicities, with one reduction for each knot; a knot goes with its last copy. The new
  // control points are those whose refinement is nearest to the present ones, by least squares in homogeneous
  // coordinates. Where the curves needed the knots, a weight may come out negative.
  //
  // It raises HyxTalvexInputError: InvalidInputValueBeetweenI for more copies than a knot can spare,
  // InvalidInputNonPeriodicMultiplicities for reducing an end unless the multi-form is periodic, and
  // InvalidInputPeriodicMultiplicities for reducing the ends of a period unequally. A result that is not finite raises
  // HyxTalvexInternalError::ObjectCreationFailed.
  void ReduceMultiplicities(const unsigned* reductions);

  // Cuts copies of the curves into pieces at one or more increasing parameters within the knots; any other parameters
  // raise HyxTalvexInternalError::ObjectCreationFailed. This multi-form changes too: it keeps the cuts as knots whose
  // multiplicity is at least the degree.
  //
  // The answer is an array of count + 1 entries: the pieces in their order, then a null for each parameter that cut
  // nothing off. The caller deletes the pieces, and frees the array with std::free. A piece that the limits cross is
  // limited there. A piece outside them has IsLimited() OutsideLimits, and the limits 0 and 0.
  HyxMathNurbsMultiForm** Explode(const double* parameters, int count);

  // Opens a periodic multi-form: the curves stay the same over the range of the knots, whose ends get the multiplicity
  // degree + 1. It does nothing to any other.
  void RemovePeriodicity();
  // Geometry can only be limited within its knots. So if the limits of a periodic multi-form go beyond its knots, this
  // gives it another period of them. That period begins with the arc that holds the low limit, or at the low limit
  // itself if it would otherwise end before the high one. The curves and their parameters stay the same, and the index
  // offset follows the first arc. It does nothing to any other multi-form.
  void MoveSeamToLimits();

  // Makes the multi-form rational, with copies of these weights, in the order of the control points. With null it keeps
  // the weights that it has, or gets weights of 1.
  void SetWeights(const double* weights);
  // Drops the weights, leaves the control points where they are, and answers 0. With `check`, weights that are not all
  // equal are kept instead, and the answer is 1.
  int RemoveWeights(int check);
  // Gives a HyxMathNurbsBipar::WeightsDiagnosis, in which U runs along the curves and V from form to form. Weights are
  // compared within RelativeEpsilon. It always answers 0.
  int CheckRationality(int& verdict) const;

  // Limits the curve to what GetLimits gives; if the multi-form has no limits, that is the range of its knots.
  void Relimit(HyxCurve*) const;

  // The answer may be null, and carries no reference for the caller.
  HyxSoftwareConfiguration* GetSoftwareConfiguration() const { return _SoftwareConfiguration.get(); }
  void SetSoftwareConfiguration(HyxSoftwareConfiguration* configuration) {
    _SoftwareConfiguration = HyxKeep(configuration);
  }
  void GetTolerance(const HyxTolerance*& tolerance) const { tolerance = _Tolerance; }
  // The knot vector keeps the tolerance that it has.
  void SetTolerance(const HyxTolerance& tolerance) { _Tolerance = &tolerance; }

protected:
  // Moves the forms to new knots on their range, or on a part of it. They stay the same if the new knots can hold them,
  // and otherwise come as near as least squares allow. With `sameKnots` 1 the caller promises equal knot values.
  //
  // Each end keeps its derivatives up to its continuity, from 0 to 2; any other number counts as 0. What is made least
  // is the error of the first derivative, or of the second if both ends keep a tangent. A lower derivative is taken
  // where the degree or a jump of the curve demands it. There are exceptions:
  // - With fewer new control points than leftContinuity + rightContinuity + 2, nothing happens.
  // - Rational forms keep only their end points. If a new weight would be below NullVectorLength, they drop their
  //   weights first, with a warning on the standard trace.
  // - If the old or the new knots are periodic, no end is kept, and the error is that of the points.
  // - New knots of a degree above 15 that are not periodic always keep the tangents, and no more.
  //
  // HyxTalvexInternalError::ObjectCreationFailed is raised for a wider range, for a derivative that is to be kept on an
  // arc shorter than AbsoluteEpsilon, and for a result that is not finite.
  void ChangeKnotValuesAndMultiplicities(const HyxKnotVector* newKnots, int sameKnots, int leftContinuity,
                                         int rightContinuity);
  // Changes nothing, and only gives the two matrices that ChangeKnotVectorAndReturnMatrix describes.
  void ChangeKnotValuesAndMultiplicities(const HyxKnotVector* newKnots, HyxMathNxNBandSymMatrix*& gram,
                                         HyxMathMxNMatrix*& cross) const;

  // Does what Explode does, and answers the pieces as values, without entries for parameters that cut nothing off.
  std::vector<HyxMathNurbsMultiForm> CutAt(const double* parameters, int count);

  // Takes a result that an operation has computed aside, in one step that cannot fail. With empty weights the forms are
  // not rational.
  void SetNewControlPoints(HyxKnotVector&&, std::vector<HyxMathPoint>&&, std::vector<double>&& weights) noexcept;

  HyxKnotVector CopyOnTolerance(const HyxKnotVector& knots) const { return HyxKnotVector(knots, 1, 0, *_Tolerance); }
  bool HasLevel(int level) const { return GetQelLevel(_SoftwareConfiguration.get(), "Bidon") >= level; }
  size_t Position(int i, int form) const { return static_cast<size_t>(i - 1) * _NumberOfForms + form - 1; }
  // Raises HyxTalvexInternalError::ObjectCreationFailed, with the name of this class.
  [[noreturn]] static void Refuse(const char* file = __builtin_FILE(), int line = __builtin_LINE());

  const HyxTolerance* _Tolerance = &HyxGetDefaultTolerance();   // not owned
  HyxKept<HyxSoftwareConfiguration> _SoftwareConfiguration;
  std::vector<double> _Weights;   // as many as points, or none
  std::vector<HyxMathPoint> _ControlPoints;
  int _Dimension = 3;
  int _NumberOfForms = 0;

private:
  friend class HyxMathNurbsBipar;

  // In the private operations, forms and knots count from 0.
  static void CheckShape(int dimension, int formCount);
  void CheckForm(int form) const;

  // Filling an empty multi-form from a source.
  void Gather(const HyxKnotVector*, int dimension, int formCount, bool isRational, auto pointOf, auto weightOf);
  void GatherGrid(const auto& grid, int direction, auto pointAt);

  // Reading forms.
  struct Definition;
  Definition DefinitionOf(int form) const;
  HyxControlPolygon GetPolygon(int form) const;
  void EvalForms(double local, int arc, int form, int count, const HyxCrvEvalCommand&, double* points, double* first,
                 double* second) const;

  // Cutting.
  HyxMathNurbsMultiForm Opened() const;   // a copy that isn't periodic
  // Becomes the part of a source that lies between two of its knots. The source is not periodic, and the multiplicity
  // of both knots is at least the degree.
  void TakeArcs(const HyxMathNurbsMultiForm& source, int firstKnot, int lastKnot);
  void TakeShape(HyxMathNurbsMultiForm&&) noexcept;   // its knots, points and weights

  // Other knots and degrees.
  void Refine(HyxKnotVector&& refined, const HyxRefinement&);
  void Elevate(HyxKnotVector&& raised);
  void RemoveKnotFromLeft(double knot, int removals);
};

// Writes the control points, weights and knots, or nothing for null. Lengths and knots are divided by the scale of the
// tolerance. The output keeps the precision 8 afterwards.
extern "C" void HyxMathNurbsMultiFormDump(const HyxMathNurbsMultiForm*, HyxQelOutput&);

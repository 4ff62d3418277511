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

// The working form of NURBS curves that share one knot vector: N control polygons, the forms, of up to three
// coordinates, with or without weights. Every operation changes all forms alike. Control point i of form j, both from
// 1, is stored at (i - 1) * N + j - 1.
//
// The form's own knot vector has the index offset 0, so its arcs count from 1. An operation that needs a value is fatal
// on an empty form; one that refuses its input leaves the form as it was. The level of the configuration chooses
// between older and newer rules; none means the oldest. One thread at a time, even for queries.
class HyxMathNurbsMultiForm : public HyxQelVirtual, protected HyxNurbsDirection {
public:
  HyxMathNurbsMultiForm() = default;   // empty
  // its knots take the form's tolerance, and are checked against it
  HyxMathNurbsMultiForm(const HyxMathNurbsMultiForm&);
  HyxMathNurbsMultiForm(HyxSoftwareConfiguration*, const HyxTolerance&);   // empty

  // From a source. It is copied, its index offset too; the tolerance is not, and must outlive the form. A missing
  // source is fatal, and one that doesn't fit is internal error 0x20002.

  // The polygons of a surface along U (direction 1) or V; its limits are not used.
  HyxMathNurbsMultiForm(HyxSoftwareConfiguration*, int direction, const HyxNurbsSurface*, const HyxSurLimits*,
                        const HyxTolerance&);
  HyxMathNurbsMultiForm(int direction, const HyxNurbsSurface* surface, const HyxSurLimits* limits,
                        const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(nullptr, direction, surface, limits, tolerance) {}

  // One set of control points for each form, all of one size; the weights run form by form.
  HyxMathNurbsMultiForm(HyxSoftwareConfiguration*, const HyxMathSetOfPoints**, int isRational, const HyxKnotVector*,
                        int dimension, int formCount, const double* weights, const HyxTolerance&);
  HyxMathNurbsMultiForm(const HyxMathSetOfPoints** sets, int isRational, const HyxKnotVector* knots, int dimension,
                        int formCount, const double* weights, const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(nullptr, sets, isRational, knots, dimension, formCount, weights, tolerance) {}

  // A NURBS curve, or one on a surface (dimension 2), cut to the limits when they are given.
  HyxMathNurbsMultiForm(HyxSoftwareConfiguration*, const HyxCurve*, const HyxCrvLimits*, const HyxTolerance&);
  HyxMathNurbsMultiForm(const HyxCurve* curve, const HyxCrvLimits* limits, const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(nullptr, curve, limits, tolerance) {}

  // Bezier arcs of the knots' degree from the values and derivatives at them: degree 3 fits the first derivatives, 5
  // the second ones too, which may be null; degree 1 uses neither. Points of more than three coordinates give a form
  // for each three. With `smooth` the result is the nearest clamped C2 curve on the same knots, which needs a degree of
  // 3 or more; it keeps the end points unless the knots are periodic.
  HyxMathNurbsMultiForm(HyxSoftwareConfiguration*, const HyxKnotVector*, const HyxMathSetOfPointsND* points,
                        const HyxMathSetOfPointsND* first, const HyxMathSetOfPointsND* second, int smooth,
                        const HyxTolerance&);
  HyxMathNurbsMultiForm(const HyxKnotVector* knots, const HyxMathSetOfPointsND* points,
                        const HyxMathSetOfPointsND* first, const HyxMathSetOfPointsND* second, int smooth,
                        const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(nullptr, knots, points, first, second, smooth, tolerance) {}

  // The polygons of a bipar along U (direction 1) or V, with that direction's limits and index offset. The second one
  // takes the bipar's configuration from the level NurbsMultiForm_UseBiparConfig on.
  HyxMathNurbsMultiForm(HyxSoftwareConfiguration*, const HyxMathNurbsBipar*, int direction, const HyxTolerance&);
  HyxMathNurbsMultiForm(const HyxMathNurbsBipar*, int direction, const HyxTolerance&);

  // The cubic spline through the points, periodic when the set is, a form for each three coordinates. Without
  // parameters the set chooses them.
  HyxMathNurbsMultiForm(HyxSoftwareConfiguration*, const HyxMathSetOfPointsND*, const double* parameters,
                        const HyxTolerance&);
  HyxMathNurbsMultiForm(const HyxMathSetOfPointsND* points, const double* parameters, const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(nullptr, points, parameters, tolerance) {}

  // keeps its own index offset and configuration; an empty source is fatal
  virtual HyxMathNurbsMultiForm& operator=(const HyxMathNurbsMultiForm&);

  // Evaluation at a distance from the first knot of an arc; derivatives at its ends are the arc's own. A local
  // parameter below ParametricEpsilon is the arc's start, and one within it of the arc's length is its end. A larger
  // one leads into the following arcs, and beyond the last knot the last arc goes on. An arc that doesn't exist is an
  // input error, unless the form is periodic. Forms count from 1, and without one it is the first; only the version
  // with points and vectors checks that it exists. Outputs that the command doesn't ask for, or that are null, are left
  // alone. An array takes GetDimension() numbers, in EvalND for each form in turn.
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

  // Equations, all the caller's; here forms count from 0. There is a z in dimension 3 only. The global functions take
  // the global parameter. The polynomials take the local one, one for each arc, form after form; those of a rational
  // form are x w, y w, z w and w, and only it has a w.
  virtual void GetGlobalEquation(int form, HyxMathFunctionX*& x, HyxMathFunctionX*& y, HyxMathFunctionX*& z) const;
  virtual void GetEquations(int form, HyxMathPolynomX** x, HyxMathPolynomX** y, HyxMathPolynomX** z,
                            HyxMathPolynomX** w) const;
  virtual void GetMultiEquations(HyxMathPolynomX** x, HyxMathPolynomX** y, HyxMathPolynomX** z,
                                 HyxMathPolynomX** w) const;

  // The control polygons.
  virtual double GetPolygonLength() const;   // the mean of the forms, first to last point; 0 when empty
  // as cut to that range; in dimension 2 through the surface, if any
  virtual double Get3DPolygonLength(double low, double high, HyxSurface*) const;
  // each one ends at its first point, within a tenth of the mean length at most
  virtual int IsClosed(double tolerance) const;

  // Its value. Positions are not checked.
  virtual int IsRational() const { return !_Weights.empty(); }
  virtual int GetDimension() const { return _Dimension; }
  virtual int GetNumberOfCPs() const { return static_cast<int>(_ControlPoints.size()); }
  virtual int GetNumberOfCPsByForm() const { return PointCount(); }
  virtual int GetNumberOfForms() const { return _NumberOfForms; }
  virtual HyxMathNurbsMultiForm* GetOneForm(int form) const;   // from 0; the caller's, without limits and index offset
  virtual const HyxMathPoint* GetControlPoints() const { return _ControlPoints.data(); }
  virtual HyxMathPoint GetOneControlPoint(int i, int form) const { return _ControlPoints[Position(i, form)]; }
  virtual const HyxKnotVector* GetKnotVector() const { return KnotVectorOrNull(); }
  // of the knot vector that it was made from, and of the geometry made from it
  virtual int GetIndexOffset() const { return _IndexOffset; }
  virtual const double* GetWeights() const { return _Weights.empty() ? nullptr : _Weights.data(); }
  virtual double GetOneWeight(int i, int form) const { return _Weights.empty() ? 0 : _Weights[Position(i, form)]; }
  // the end knots when it isn't limited
  virtual void GetLimits(double& low, double& high) const { HyxNurbsDirection::GetLimits(low, high); }
  virtual int IsLimited() const { return _IsLimited; }   // 2: a piece of Explode that lies outside the limits

  // Copies points and weights, stored as here; without weights it is not rational. Limits stay, and so does the
  // tolerance for null. Only the first value that a form gets brings its knot vector's index offset. Internal error
  // 0x20002 for a dimension outside 1 to 3, or without forms.
  virtual void Set(const HyxMathPoint*, int isRational, const HyxKnotVector*, int dimension, int formCount,
                   const double* weights, const HyxTolerance*);
  virtual void SetLimits(double low, double high) { HyxNurbsDirection::SetLimits(low, high); }   // not checked
  virtual void SetIndexOffset(int offset) { _IndexOffset = offset; }
  virtual void SetOneControlPoint(int i, int form, const HyxMathPoint& point) {
    _ControlPoints[Position(i, form)] = point;
  }
  virtual void SetOneWeight(int i, int form, double weight);   // fatal unless it is rational

  // The same curves run backwards over the same range, periodic if they were. Limits follow; the left and right index
  // offsets change places.
  virtual void Invert();

  // Changes of knots and degree keep the limits and the index offset. Inserting and removing knots makes a new knot
  // vector, even when none comes or goes: it isn't uniform, its right index offset is 0 and its original degree is its
  // degree. So does IncreaseDegree without weights from the level IncreaseDegreeViaBezierPatches on. Only an idle
  // insertion into a clamped form below the level InsertionViaMatrix leaves the vector alone.

  // Degree. The knots stay, and their multiplicities change by as much as the degree, down to 1. Raising it keeps the
  // curves; lowering it is a projection that keeps the derivatives at the two ends up to the given orders, 0 to 2.
  virtual void IncreaseDegree(int increase);   // nothing below 1
  // only of a single straight arc without weights; nothing for other forms
  virtual void IncreaseDegreeFromOne(int increase);
  // to at least 1; with several arcs at least 3, even from 2
  virtual void DecreaseDegree(int decrease, int leftContinuity, int rightContinuity);
  // a periodic form goes through DecreaseDegree either way
  virtual void SetDegree(int degree, int leftContinuity, int rightContinuity);

  // Lowers the multiplicity of a knot; nothing when it has fewer copies. The curves stay if they don't need them; else
  // they change by any amount. From the level RemovalViaMatrix on this is ReduceMultiplicities, and a value that is no
  // knot removes nothing. Below it the curves stay as they are up to the knot, a periodic form is opened, the index
  // offset becomes 0 when the knot goes, and anything but an inner knot is refused.
  virtual void NaturalKnotRemoval(double knot, int removals);
  virtual void KnotInsertion(double knot, int multiplicity, double tolerance);   // MultipleKnotInsertion of one knot

  // Keeps what lies between two parameters, in either order, and opens a periodic form. Limits and index offsets shrink
  // with it. The tolerance is that of MultipleKnotInsertion. Internal errors: 0x20002 outside the knots, 0x16 when
  // nothing is left or the insertion declines a cut.
  virtual void ActiveSplit(const double* ends, double tolerance);
  // maps knots and limits linearly; an input error unless the knots still increase
  virtual void ChangeParametricSpace(double first, double last);

  // The first form, unless one is named, as a new curve or as the definition of a given one. The curve gets the index
  // offset, and the limits when IsLimited() is 1; if those cross the seam, its knots are as MoveSeamToLimits leaves
  // them. On a surface x and y are u and v.
  virtual HyxNurbsCurve* ConvertToNurbsCurve(HyxGeoFactory*) const;
  virtual HyxNurbsCurve* ConvertToNthNurbsCurve(HyxGeoFactory*, int form) const;   // from 0
  virtual void SetGlobalNurbsCurve(HyxNurbsCurve*, HyxParameterizationOption) const;
  // points up to 10 ParametricEpsilon outside its limits move onto them
  virtual HyxPNurbs* ConvertToPNurbs(HyxGeoFactory*, HyxSurface*) const;
  virtual void SetGlobalPNurbs(HyxPNurbs*, HyxParameterizationOption) const;

  // Gives each knot at least its multiplicity; the curves stay. Knots out of order or of range are an internal error, a
  // multiplicity above degree + 1 is an input error. A periodic form is opened when its ends have the multiplicity
  // degree + 1 afterwards.
  // - A clamped form from the level InsertionViaMatrix on: a knot within the tolerance of a requested value moves
  // there, and the curves with it.
  // - Otherwise a value within the knot epsilon of a knot is that knot, and a new one nearer to a knot than the
  // tolerance refuses the whole
  //   request: silently, or with an internal error when the ends have a multiplicity below degree + 1.
  virtual void MultipleKnotInsertion(const double* knots, const int* multiplicities, int count, double tolerance);

  virtual void Dump() const;   // on the standard trace

  // Boxes around the control points of all forms, wider by the margin on each side. They answer 0; or 1, and six zeros,
  // without such an arc or without points. Exact: around the arc's Bezier points. The whole box of a planar form has z
  // from 0 to 0.
  virtual int ArcBox(int arc, double margin, HyxMathBox&, int exact) const;
  virtual int ComputeMFMaxBox(double margin, HyxMathBox&) const;

  // Maps the form onto the range of a knot vector and takes its index offset, but keeps its own knots. Gives the caller
  // two matrices: the integrals of the products of the new B-splines with each other (band width degree + 1, or full
  // when periodic), and with the form's (a row for each new one). The nearest control points Q on the new knots solve
  // gram Q = cross P.
  virtual void ChangeKnotVectorAndReturnMatrix(const HyxKnotVector*, HyxMathNxNBandSymMatrix*& gram,
                                               HyxMathMxNMatrix*& cross);

  // Multiplicities: one number for each knot; an input error when no valid knot vector over the same range results.
  // the curves stay; the ends of a periodic form both take the larger increment
  void IncreaseMultiplicities(const unsigned* increments);
  // A knot goes with its last copy. The control points are those whose refinement is nearest to the present ones, by
  // least squares in homogeneous coordinates: where the curves needed the knots, a weight may come out negative.
  void ReduceMultiplicities(const unsigned* reductions);

  // The pieces between increasing parameters within the knots (else internal error 0x20002). The form keeps them as
  // knots of multiplicity degree. The answer has count + 1 entries, null at its end for each parameter that cuts
  // nothing off; the caller deletes the pieces and frees the array. The pieces of a limited form are limited where its
  // limits cross them, and have IsLimited() 2 outside them, with the limits 0 and 0.
  HyxMathNurbsMultiForm** Explode(const double* parameters, int count);
  void RemovePeriodicity();   // the same curves, clamped
  // Geometry can only be limited within its knots. Where the limits of a periodic form go beyond them, it gets the
  // period that begins with the arc of its low limit, or at that limit if the high one needs it. Curves and parameters
  // stay. Nothing for other forms.
  void MoveSeamToLimits();

  // Weights.
  void SetWeights(const double*);   // makes it rational; null: the weights stay, or are 1 where there were none
  int RemoveWeights(int check);     // the points stay. With `check` only equal weights go; 1 when they were kept
  // as HyxMathNurbsBipar's, with the forms along V; the verdict is 0 without weights
  int CheckRationality(int& verdict) const;

  void Relimit(HyxCurve*) const;   // the curve takes GetLimits: from an unlimited form, the end knots

  // no reference added; may be null
  HyxSoftwareConfiguration* GetSoftwareConfiguration() const { return _SoftwareConfiguration.get(); }
  void SetSoftwareConfiguration(HyxSoftwareConfiguration* configuration) {
    _SoftwareConfiguration = HyxKeep(configuration);
  }
  void GetTolerance(const HyxTolerance*& tolerance) const { tolerance = _Tolerance; }
  void SetTolerance(const HyxTolerance& tolerance) { _Tolerance = &tolerance; }

protected:
  // Moves the forms to another knot vector on their range, or on a part of it: unchanged if it can hold them, else as
  // near as least squares allow. sameKnots 1 promises equal knot values. Each end keeps its derivatives up to its
  // continuity, 0 to 2 (others count as 0), and the error is that of the first derivative, or of the second when both
  // ends keep a tangent. It is a lower one where the degree or a jump of the curve demands it.
  //  - With fewer control points than leftContinuity + rightContinuity + 2, nothing happens.
  //  - Rational forms keep only their end points. If a new weight is below NullVectorLength, they drop their weights
  //  first, with a warning.
  //  - When either vector is periodic, no end is kept and the error is that of the points.
  //  - A new vector of degree above 15 that isn't periodic always keeps the tangents, and no more.
  // Internal error 0x20002 for a wider range, for a derivative kept on an arc below AbsoluteEpsilon, and for a result
  // that isn't finite.
  void ChangeKnotValuesAndMultiplicities(const HyxKnotVector*, int sameKnots, int leftContinuity, int rightContinuity);
  // only the matrices
  void ChangeKnotValuesAndMultiplicities(const HyxKnotVector*, HyxMathNxNBandSymMatrix*& gram,
                                         HyxMathMxNMatrix*& cross) const;

  // An operation computes its result aside, then takes it in one step that cannot fail. No weights: not rational.
  void SetNewControlPoints(HyxKnotVector&&, std::vector<HyxMathPoint>&&, std::vector<double>&& weights) noexcept;

  HyxKnotVector CopyOnTolerance(const HyxKnotVector& knots) const { return HyxKnotVector(knots, 1, 0, *_Tolerance); }
  bool HasLevel(int level) const { return GetQelLevel(_SoftwareConfiguration.get(), "Bidon") >= level; }
  size_t Position(int i, int form) const { return static_cast<size_t>(i - 1) * _NumberOfForms + form - 1; }
  // internal error 0x20002 with this class's name
  [[noreturn]] static void Refuse(const char* file = __builtin_FILE(), int line = __builtin_LINE());

  const HyxTolerance* _Tolerance = &HyxGetDefaultTolerance();   // not owned
  HyxKept<HyxSoftwareConfiguration> _SoftwareConfiguration;
  std::vector<double> _Weights;   // as many as points, or none
  std::vector<HyxMathPoint> _ControlPoints;
  int _Dimension = 3;
  int _NumberOfForms = 0;

private:
  // Form and knot arguments count from 0.
  static void CheckShape(int dimension, int formCount);
  void CheckForm(int form) const;

  // The first value of a form, read from a source.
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
  // both of multiplicity degree or more
  void TakeArcs(const HyxMathNurbsMultiForm& open, int firstKnot, int lastKnot);
  void TakeShape(HyxMathNurbsMultiForm&&) noexcept;   // its knots, points and weights

  // Other knots and degrees.
  void Refine(HyxKnotVector&& refined, const HyxRefinement&);
  void Elevate(HyxKnotVector&& raised);
  void RemoveKnotFromLeft(double knot, int removals);
};

extern "C" void HyxMathNurbsMultiFormDump(const HyxMathNurbsMultiForm*, HyxQelOutput&);   // nothing for null

#pragma once
#include "HyxMathConstants.h"
#include "HyxMathNurbsMultiForm.h"

struct HyxBreaks;
class HyxCartesianPoint;
class HyxFrFNurbsBipar;
class HyxLine;

// NURBS curves to build and to work on: a HyxMathNurbsMultiForm with more sources and more operations, and no more
// data. It is made from polynomials, point sets, curves, or by joining others. It tells how smooth its curves are, cuts
// them into smooth pieces, lengthens them, and makes curves of them, or a surface through them.
//
// Everything that the base says of counting, tolerances and configurations holds here too. The rank of a knot counts
// from 0, unless it is said otherwise.
//
// Input that doesn't fit raises HyxTalvexInternalError::ObjectCreationFailed, and a null pointer is fatal, unless it is
// said otherwise. A refused operation changes nothing.
class HyxFrFNurbsMultiForm : public HyxMathNurbsMultiForm {
  struct WithEverything {};   // marks a constructor that only this library uses

public:
  HyxFrFNurbsMultiForm() = default;
  HyxFrFNurbsMultiForm(const HyxFrFNurbsMultiForm&) = default;
  HyxFrFNurbsMultiForm& operator=(const HyxFrFNurbsMultiForm&) = default;
  using HyxMathNurbsMultiForm::operator=;
  // Takes the curves, the tolerance and the configuration of the other, without its limits and its index offset.
  explicit HyxFrFNurbsMultiForm(const HyxMathNurbsMultiForm&);
  // Takes the limits and the index offset as well.
  HyxFrFNurbsMultiForm(WithEverything, HyxMathNurbsMultiForm&& other) : HyxMathNurbsMultiForm(std::move(other)) {}

  // The sources that follow come twice, with a configuration and without one.

  // One form of polynomial arcs that are one unit long each, from the parameter 0 on. The coefficient of u^k in
  // coordinate c on arc i has the index (i * dimension + c) * (degree + 1) + k, all from 0, and u is the distance from
  // the start of the arc. Each arc should start where the one before it ends. One that doesn't is bent, whatever the
  // gap: its first control point moves to that end.
  HyxFrFNurbsMultiForm(HyxSoftwareConfiguration*, int arcCount, int dimension, int degree, const double* coefficients,
                       const HyxTolerance&);
  HyxFrFNurbsMultiForm(int arcCount, int dimension, int degree, const double* coefficients,
                       const HyxTolerance& tolerance)
      : HyxFrFNurbsMultiForm(nullptr, arcCount, dimension, degree, coefficients, tolerance) {}

  // The control polygons of a surface that run along U if the direction is 1, else those along V. The limits are
  // ignored.
  HyxFrFNurbsMultiForm(HyxSoftwareConfiguration* configuration, int direction, const HyxNurbsSurface* surface,
                       const HyxSurLimits* limits, const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(configuration, direction, surface, limits, tolerance) {}
  HyxFrFNurbsMultiForm(int direction, const HyxNurbsSurface* surface, const HyxSurLimits* limits,
                       const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(direction, surface, limits, tolerance) {}

  // The first order + 1 forms of another multi-form if the side is 1, else its last ones, the last of all first. The
  // order goes from 0 to 2. The new forms have the knots and the index offset of the source, and no limits.
  //
  // With the mode -1 the forms behind the first are mirrored in it: they become the polygons that continue a surface
  // across this boundary with one and with two continuous derivatives, as C2BezPt does.
  HyxFrFNurbsMultiForm(HyxSoftwareConfiguration*, const HyxMathNurbsMultiForm& source, int side, int mode, int order,
                       const HyxTolerance&);
  HyxFrFNurbsMultiForm(const HyxMathNurbsMultiForm& source, int side, int mode, int order,
                       const HyxTolerance& tolerance)
      : HyxFrFNurbsMultiForm(nullptr, source, side, mode, order, tolerance) {}

  // Several multi-forms joined end to start, with the highest of their degrees. Each keeps the length of its range of
  // parameters, and the joints are only as smooth as the curves happen to be. All must have the same number of forms
  // and the same dimension, and their weights must agree at the joints, within RelativeEpsilon.
  //
  // Ends that lie farther apart than `gap` are refused, but a gap of 0 or less lets everything pass. They meet in the
  // middle. With a flag other than 0 they meet nearer to the end whose polygon has the shorter leg there: if that of
  // the earlier curve is a long and the other b, at (a Q + b P) / (a + b) for the ends P and Q.
  HyxFrFNurbsMultiForm(HyxSoftwareConfiguration*, const HyxFrFNurbsMultiForm** sources, int count, double gap,
                       const HyxTolerance&);
  HyxFrFNurbsMultiForm(const HyxFrFNurbsMultiForm** sources, int count, double gap, const HyxTolerance& tolerance)
      : HyxFrFNurbsMultiForm(nullptr, sources, count, gap, tolerance) {}
  HyxFrFNurbsMultiForm(HyxSoftwareConfiguration*, const HyxMathNurbsMultiForm** sources, int count, double gap,
                       int flag, const HyxTolerance&);
  HyxFrFNurbsMultiForm(const HyxMathNurbsMultiForm** sources, int count, double gap, int flag,
                       const HyxTolerance& tolerance)
      : HyxFrFNurbsMultiForm(nullptr, sources, count, gap, flag, tolerance) {}

  // One set of control points for each form, as the base takes them; there too the weights come form after form.
  HyxFrFNurbsMultiForm(HyxSoftwareConfiguration* configuration, const HyxMathSetOfPoints** sets, int isRational,
                       const HyxKnotVector* knots, int dimension, int formCount, const double* weights,
                       const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(configuration, sets, isRational, knots, dimension, formCount, weights, tolerance) {}
  HyxFrFNurbsMultiForm(const HyxMathSetOfPoints** sets, int isRational, const HyxKnotVector* knots, int dimension,
                       int formCount, const double* weights, const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(sets, isRational, knots, dimension, formCount, weights, tolerance) {}

  // One form for each curve. All get the knots of the first; those of the others are not compared, but they must ask
  // for the same number of control points. The forms are rational if any curve is. No curve at all is fatal.
  HyxFrFNurbsMultiForm(HyxSoftwareConfiguration*, const HyxNurbsCurve** curves, int count, const HyxTolerance&);
  HyxFrFNurbsMultiForm(const HyxNurbsCurve** curves, int count, const HyxTolerance& tolerance)
      : HyxFrFNurbsMultiForm(nullptr, curves, count, tolerance) {}

  // One form from a HyxNurbsCurve or a HyxPNurbs, cut to the limits if there are any.
  HyxFrFNurbsMultiForm(HyxSoftwareConfiguration* configuration, const HyxCurve* curve, const HyxCrvLimits* limits,
                       const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(configuration, curve, limits, tolerance) {}
  HyxFrFNurbsMultiForm(const HyxCurve* curve, const HyxCrvLimits* limits, const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(curve, limits, tolerance) {}

  // The curves with two continuous derivatives that are nearest to the Bezier arcs with these values and derivatives at
  // the knots. Only `second` may be null.
  HyxFrFNurbsMultiForm(HyxSoftwareConfiguration* configuration, const HyxKnotVector* knots,
                       const HyxMathSetOfPointsND* points, const HyxMathSetOfPointsND* first,
                       const HyxMathSetOfPointsND* second, const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(configuration, knots, points, first, second, 1, tolerance) {}
  HyxFrFNurbsMultiForm(const HyxKnotVector* knots, const HyxMathSetOfPointsND* points,
                       const HyxMathSetOfPointsND* first, const HyxMathSetOfPointsND* second,
                       const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(knots, points, first, second, 1, tolerance) {}

  // The control polygons of a bipar that run along U if the direction is 1, else those along V, with the limits and the
  // index offset of that direction.
  HyxFrFNurbsMultiForm(HyxSoftwareConfiguration* configuration, const HyxMathNurbsBipar* bipar, int direction,
                       const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(configuration, bipar, direction, tolerance) {}
  HyxFrFNurbsMultiForm(const HyxMathNurbsBipar* bipar, int direction, const HyxTolerance& tolerance)
      : HyxMathNurbsMultiForm(bipar, direction, tolerance) {}

  // Forms that are one Bezier arc each. The set has their points in the order of GetControlPoints, `pointCount` for
  // each form.
  HyxFrFNurbsMultiForm(HyxSoftwareConfiguration*, const HyxMathSetOfPoints*, int pointCount, int formCount,
                       const HyxTolerance&);
  HyxFrFNurbsMultiForm(const HyxMathSetOfPoints* points, int pointCount, int formCount, const HyxTolerance& tolerance)
      : HyxFrFNurbsMultiForm(nullptr, points, pointCount, formCount, tolerance) {}

  // All control points in one set, and all weights, both in the order of GetControlPoints. The forms are rational if
  // that is asked for and the weights are not null.
  HyxFrFNurbsMultiForm(HyxSoftwareConfiguration*, const HyxMathSetOfPoints*, int isRational, const HyxKnotVector*,
                       int dimension, int formCount, const double* weights, const HyxTolerance&);
  HyxFrFNurbsMultiForm(const HyxMathSetOfPoints* points, int isRational, const HyxKnotVector* knots, int dimension,
                       int formCount, const double* weights, const HyxTolerance& tolerance)
      : HyxFrFNurbsMultiForm(nullptr, points, isRational, knots, dimension, formCount, weights, tolerance) {}

  // Appends the forms of another multi-form. An empty multi-form takes the knots, the dimension and the weights of the
  // other with them. Any other keeps its own knots, without comparing them; both must have the same number of control
  // points in each form, and both or neither must be rational.
  void AddForms(const HyxMathNurbsMultiForm&);
  // Puts the forms into the opposite order.
  void InvertForms();

  // The continuity of all forms at an inner knot, up to the order asked for, which is 1 or 2. It answers the order if
  // the multiplicity guarantees it. If not, a knot whose multiplicity is the degree is judged by the control points
  // around it, and any other knot answers 0.
  //
  // The forms have the order 1 if their tangents agree to within `tolerance`, as a distance between control points, and
  // the lengths of their legs have one ratio. That ratio need not be the one of the arcs, so the curves may have to be
  // reparametrised to be C1. Weights are ignored.
  int Check_Cn(double tolerance, int knotRank, int order) const;
  // Gives the ranks of the inner knots at which Check_Cn answers less than the order, in a new array with room for all
  // knots. The caller frees it with std::free.
  void Check_Global_Cn(double tolerance, int order, int& badCount, int*& badKnots) const;
  // Lowers the multiplicity of an inner knot to degree - order, whether or not the forms are smooth enough there. Those
  // that aren't change.
  void Make_Cn(double tolerance, int knotRank, int order);
  // Writes the ranks of the inner knots whose multiplicity is above degree - order to the caller's array, which has
  // room for all inner knots.
  void ContinuityCn(int order, int& badCount, int* badKnots) const;
  // Moves the forms to other knots. Their range of parameters becomes that of the new knots first. The forms stay the
  // same if the new knots can hold them, and otherwise come as near as they can. Each end keeps its derivatives up to
  // its order, from 0 to 2, for which there must be enough control points. The index offset becomes that of the new
  // knots.
  void ChangeKnotVector(const HyxKnotVector*, int startOrder, int endOrder);

  // Takes copies of knots out of the curves, as long as these stay within the tolerance, and answers the share of the
  // tolerance that they use. The knots to keep are given by their ranks, and keep all copies. A run that fails raises
  // HyxTalvexInternalError::ObjectCreationFailed, and changes nothing.
  //
  // The mode chooses who does the work; the setting HyxNewOptimise does so if it is higher.
  // - With 0 the cheapest copies go, together with others that lie apart from them. With the continuity 0 all may go;
  //   with a higher one, those that allow fewer continuous derivatives; with a negative one, none.
  // - With 2 it is the general optimiser (CreateMultiFormOptimiseContinuity), which aims at the continuity and keeps
  //   the segmentation. With the continuity 0 it aims at two continuous derivatives, and then takes out all copies
  //   that the rest of the tolerance allows.
  // - With 1 it is the same; but to aim at two continuous derivatives, it first raises the degree to 5, and lets points
  //   slide along the curves.
  // With 1 and 2, curves that would get more control points without getting smoother stay as they are, and the answer
  // is 0.
  // Such a run is recorded if the setting HyxQelReplay keeps the operators named HyxOptimiseContinuity. A mode that is
  // 10 higher does the same without asking that.
  //
  // With weights, and where points slide, the distance is an estimate. A negative tolerance counts as its opposite.
  double OptimiseContinuities(const double& tolerance, int continuity, int countToKeep, const int* knotsToKeep,
                              int mode);
  // Lowers the degree as far as the curves stay within the tolerance, but not below the lowest one, and answers how far
  // they have moved. Curves of several arcs keep at least the degree 3, and inner knots one copy. With weights the
  // distance is an estimate.
  double OptimiseDegree(const double& tolerance, int lowest);

  // ConvertToC2NurbsCurves and ConvertToC2PNurbs make new curves of a single form, cut at each knot where its
  // multiplicity allows less than C2. They cover the limits, if there are any. But where the limits leave a piece that
  // is shorter than `minLength`, it is left out, and a curve before it is drawn out to its end.
  //
  // The answer is a new array, which the caller frees with std::free; the curves belong to the factory. It is null, and
  // the count 0, for a piece that lies outside the limits of its whole.
  HyxNurbsCurve** ConvertToC2NurbsCurves(HyxGeoFactory*, int& count, double minLength) const;
  HyxPNurbs** ConvertToC2PNurbs(HyxGeoFactory*, HyxSurface*, int& count, double minLength) const;

  // Cuts copies of the forms into pieces that have the continuity, judged by the multiplicity of the knots. The result
  // is a new array of new multi-forms: the caller deletes them, and frees the array with std::free.
  //
  // The mode has two digits. With tens, there are at least two pieces; forms that are smooth everywhere are cut in the
  // middle. With units, the knots that only just have the continuity are looked at more closely, by a
  // HyxNurbsInternalContinuity of this multi-form, or of it and the bipar.
  //
  // The answer is 0, or 1 for an arc that is too short, 2 for one whose halves are, or the status of the closer look.
  // Unless it is 0, the count is 0 and the result null.
  int ConvertToContinuousNurbsMultiFormes(int continuity, int& count, HyxFrFNurbsMultiForm**& result, HyxFrFNurbsBipar*,
                                          int mode);

  // Cuts the forms at knots, given by their increasing ranks, within the range from `start` to `end`. The array of
  // ranks has room for two more; both it and the count come back with the cuts that were made or that bound the range.
  // The result has room for one entry more than there are cuts then. The caller deletes the pieces. An entry without a
  // piece is null, and with no ranks the only entry is this very multi-form.
  //
  // This multi-form keeps the first cut as a knot.
  void Break(int& breakCount, int* breakKnots, double start, double end, HyxFrFNurbsMultiForm** result,
             const HyxTolerance&);
  // Makes new curves of a single form, each of which has the continuity, from `start` to `end`. The caller frees the
  // array with std::free.
  void HyxTransfertCnCurve(HyxGeoFactory*, int continuity, double start, double end, int& count,
                           HyxNurbsCurve**& curves, const HyxTolerance&) const;
  // Makes a new curve of a single form, without its limits.
  void CreateCurve(HyxGeoFactory*, HyxNurbsCurve*& curve) const;
  // Does what the base does, with pieces of this class.
  HyxFrFNurbsMultiForm** Explode(const double* parameters, int count);

  // Gives the forms new knots, so that the parameter grows like the length of their control polygons, and joints with a
  // common tangent become C1. The curves keep their shape, and the limits their places. The mode 1 keeps the ratios of
  // the arcs, and so do periodic forms; 0 is the only other mode.
  void NormalReparametrisationForC1(int mode);

  // Moves the first knot, if the rank, from 1, is 1, or else the last one, whose rank is the number of knots. The
  // curves go on over the new end arc as they ran over the old one. The limits and the index offset are the caller's
  // affair.
  //
  // After a cut just behind a knot the old end arc is too short for that: what is added would drown in rounding. The
  // curves then go on as they ran before the knot, unless they have a corner there.
  //
  // The answer is HyxMathSingular, and nothing has changed, if the new arc has no finite control points, or if it needs
  // a weight of 0 or less: a quarter circle can't become a half one. Below the level
  // Nurbs_ParametricExtend_WorksForRational weights are left alone, and rational curves change their shape.
  HyxMathDiagnostic ParametricExtend(int knotRank, double value);
  // ExtrapolANurbsCurve and ExtrapolAPNurbs make the first form the definition of an existing curve, with its index
  // offset and its limits.
  void ExtrapolANurbsCurve(HyxNurbsCurve*) const;
  void ExtrapolAPNurbs(HyxPNurbs*) const;
  // Cuts lengthened forms back to their limits. It does nothing without limits, or without an index offset.
  void Desextrapol();

  // Makes a surface through two or more forms, in their order; they run along V. It is cubic in U, with two continuous
  // derivatives. The forms lie at the knots in U, of which there is one for each form. With null the knots are in
  // proportion to the distances of the forms, but are no lengths. Knots that are too smooth for the surface to pass
  // through the forms are refused. A given surface is changed and answered. With null the factory makes a new one, or
  // without a factory, none.
  //
  // `endTangents` holds two points: the derivatives in U of the first and of the last form, as x, y, z of each control
  // point. With null they are estimated from the nearest forms. Without the argument they are 0.
  //
  // All control points in U get the weights of the first form. Forms whose weights are not proportional to these are
  // refused; QuinticInterpolToNurbsSurface takes them, with `dim` 4.
  HyxNurbsSurface* InterpolToNurbsSurface(HyxGeoFactory*, HyxKnotVector* knots, HyxNurbsSurface*) const;
  HyxNurbsSurface* InterpolToNurbsSurface(HyxGeoFactory*, HyxKnotVector* knots, HyxMathSetOfPointsND* endTangents,
                                          HyxNurbsSurface*) const;
  // Does what NurbsUtil_QuinticInterpolToBipar does, and makes no bipar.
  HyxNurbsSurface* QuinticInterpolToNurbsSurface(HyxGeoFactory*, HyxMathSetOfPointsND*& parameters,
                                                 HyxMathSetOfPointsND*& firstDerivatives,
                                                 HyxMathSetOfPointsND*& secondDerivatives, HyxNurbsSurface*, int dim,
                                                 int* continuities);

  // VisuPoles shows the control points as points of a factory, and the control net as lines. Arrays of an earlier call
  // are given back: their objects are removed and the arrays freed. The caller frees the new ones with std::free.
  void VisuPoles(HyxGeoFactory*) const;
  void VisuPoles(HyxGeoFactory*, HyxCartesianPoint**& points, int& pointCount) const;
  void VisuPoles(HyxGeoFactory*, HyxCartesianPoint**& points, int& pointCount, HyxLine**& lines, int& lineCount) const;

private:
  // Joining sources end to start, into an empty multi-form.
  void Concatenate(std::vector<const HyxMathNurbsMultiForm*> sources, double gap, int flag);
  void AppendPoints(const HyxMathNurbsMultiForm&, int begin, bool isRational);   // from a position in its arrays on
  void CloseGap(const HyxMathNurbsMultiForm& next, double gap, int flag);        // moves the end points so far

  // Judging a knot whose multiplicity is the degree. `atKnot` is the control point that lies at the knot, from 0.
  HyxMathPoint PointNear(int vertex, int form) const;   // the vertex may lie in the next period
  bool HasCommonTangents(int atKnot, double reach) const;
  bool HasCommonCurvature(int atKnot, double reach) const;

  // Cutting.
  static HyxBreaks BreaksWithin(const HyxKnotVector&, std::span<const int> indices, double low, double high);
  std::vector<HyxMathNurbsMultiForm> PiecesAt(const HyxBreaks&);
  std::vector<HyxMathNurbsMultiForm> C2Pieces(HyxSurface*, double minLength) const;

  // Raises HyxTalvexInternalError::ObjectCreationFailed, with the name of this class.
  [[noreturn]] static void Refuse(const char* file = __builtin_FILE(), int line = __builtin_LINE());
};

// Makes a surface through all forms, which run along V. It is a quintic in U, with the given first and second
// derivatives at each form. All sets have one point for each form: its parameter in U, or the derivatives of all its
// control points in turn. The parameters must not decrease.
//
// With `dim` 3 these are x, y and z, and all control points in U get the weights of the first form, to which those of
// the others must be proportional. With 4 they are x w, y w, z w and w, and the control points of the forms themselves
// are taken for x w, y w, z w; the forms must be rational then.
//
// Without continuities the surface has two continuous derivatives in U. With them it has `continuities[i]` at the inner
// knot i, where the first knot is 0, and a form whose parameter is within a tenth of the resolution of the one before
// it is left out.
//
// A given surface is changed and answered; with null the factory makes a new one. With `makeBipar` the result is a new
// bipar instead, which the caller deletes, and the answer is null. It is also null if all forms coincide.
HyxNurbsSurface* NurbsUtil_QuinticInterpolToBipar(HyxGeoFactory*, HyxFrFNurbsMultiForm*,
                                                  HyxMathSetOfPointsND*& parameters,
                                                  HyxMathSetOfPointsND*& firstDerivatives,
                                                  HyxMathSetOfPointsND*& secondDerivatives, HyxNurbsSurface*, int dim,
                                                  int* continuities, unsigned char makeBipar, HyxFrFNurbsBipar** bipar);

// TryChangeKnotVector and TrySetDegree call HyxFrFNurbsMultiForm::ChangeKnotVector and SetDegree, and answer the error
// that these raise, for the caller to release, or null. They do nothing for a null multi-form.
HyxError* TryChangeKnotVector(HyxFrFNurbsMultiForm*, const HyxKnotVector*, int startOrder, int endOrder);
HyxError* TrySetDegree(HyxFrFNurbsMultiForm*, int degree, int leftContinuity, int rightContinuity);

// Has no effect. It stays for programs that call it after a construction that failed.
extern "C" void HyxFrFNurbsMultiFormFreeLastUnConstructedObject();

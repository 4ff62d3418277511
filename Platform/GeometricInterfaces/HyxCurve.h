#pragma once
#include "HyxGeometry.h"

class HyxCrvEvalCommand;
class HyxCrvEvalLocal;
class HyxCrvEvalResult;
class HyxCrvLimits;
class HyxCrvParam;
class HyxCrvParamReference;
class HyxKnotVector;
class HyxMathCurve;
class HyxMathFunctionX;
class HyxMathSetOfPoints;
class HyxMathSetOfVectors;
class HyxQelQueryManager;
class HyxSetOfCrvParams;
struct HyxMathTransformation1D;

// A curve in space: the base of lines, conics, NURBS curves, curves on surfaces and all other kinds.
//
// A curve is made of arcs, which are numbered from 1. Where its knot vector has an index offset they are numbered from
// 1 - offset, so a loop should take the first and the last number from GetMaxLimits. A curve without a knot vector has
// the one arc 1. An arc that the curve doesn't have raises a HyxTalvexInputError, as a rule InvalidInputValueBeetweenI.
//
// A position (HyxCrvParam) is an arc and a local parameter in it. It also stands for a global parameter, which runs
// along the whole curve. Between knots, the local parameter is the global one less the knot at which the arc starts;
// without knots the two are the same. Derivatives are taken by the parameter, which in general is not the length.
//
// The limits are the part of the curve that is in use. They can be moved anywhere within the maximal limits. An
// operation that needs a stretch of the curve raises HyxTalvexInputError::InvalidInputObjectIsEmpty for empty limits.
//
// Every change of a curve raises an error when the curve is frozen or removed. A change that is refused leaves the
// curve as it was. Geometry that is defined on the curve follows its changes.
class HyxCurve : public HyxGeometry {
  HyxDeclareInterface(HyxCurve, HyxGeometry)

  enum HyxSolutionDiagnostic {
    HyxNoSolution = 0,
    HyxOneSolution = 1,
    HyxSeveralSolutions = 2   // no curve of this library answers it
  };
  enum HyxProjectionDiagnostic { HyxNoProjection = 0, HyxProjectionDone = 1 };

  // Fills the caller's sets with values at even steps of the global parameter, from the low end of the limits to the
  // high one. `request` is the sum of what is wanted: 1 for points, 2 for first and 4 for second derivatives. The first
  // wanted set gives the number of positions by its size, and the others get that size. A wanted set that is null is
  // fatal. A size of 1 raises HyxTalvexInputError::InvalidInputValueLargerThanI, and a request with the bit 8
  // InvalidInputValueBeetweenI.
  virtual void Eval(const HyxCrvLimits&, int request, HyxMathSetOfPoints*& points, HyxMathSetOfVectors*& first,
                    HyxMathSetOfVectors*& second) const = 0;
  // Computes the point and the derivatives at a position. An output is written only when the command orders it and its
  // pointer is not null. The position may lie outside the limits: beyond its ends an arc goes on by its formula.
  virtual void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxMathPoint* point, HyxMathVector* first = nullptr,
                    HyxMathVector* second = nullptr, HyxMathVector* third = nullptr) const = 0;
  // Computes what the command orders at `count` positions, at even steps of the global parameter from the low end of
  // the limits to the high one. A count of 1, or a negative one, raises
  // HyxTalvexInputError::InvalidInputValueLargerThanI.
  virtual void Eval(const HyxCrvLimits&, int count, const HyxCrvEvalCommand&, HyxCrvEvalResult&) const = 0;
  // Computes what the command orders at one position.
  virtual void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxCrvEvalLocal&) const = 0;

  // CreateParam makes a position on this curve, which may lie beyond the limits. With a periodic knot vector every arc
  // number is taken: the arcs are numbered on through further turns.
  virtual HyxCrvParam CreateParam(const double& global) const = 0;
  virtual HyxCrvParam CreateParam(const double& local, const int& arc) const = 0;
  virtual void CreateParam(double local, int arc, HyxCrvParam&) const = 0;
  virtual void CreateParam(double global, HyxCrvParam&) const = 0;

  // The knot vector stays the curve's. The answer is null for a curve without knots, such as a line or a conic.
  virtual const HyxKnotVector* GetKnotVector() const = 0;

  virtual HyxCrvLimits GetLimits() const = 0;
  virtual void GetLimits(HyxCrvLimits&) const = 0;
  virtual HyxCrvLimits GetMaxLimits() const = 0;
  virtual void GetMaxLimits(HyxCrvLimits&) const = 0;
  // The part of the maximal limits that lies on one arc. For an arc that doesn't exist it is empty, and nothing is
  // raised.
  virtual HyxCrvLimits GetInternalMaxLimits(int arc) const = 0;
  virtual void GetInternalMaxLimits(int arc, HyxCrvLimits&) const = 0;
  // The part of the limits that lies on one arc. It is empty for an arc of the curve that lies outside the limits.
  virtual HyxCrvLimits GetInternalLimits(int arc) const = 0;
  virtual void GetInternalLimits(int arc, HyxCrvLimits&) const = 0;
  // The start is the low end of the limits, and the end the high one.
  virtual HyxCrvParam GetStartLimit() const = 0;
  virtual void GetStartLimit(HyxCrvParam&) const = 0;
  virtual HyxCrvParam GetEndLimit() const = 0;
  virtual void GetEndLimit(HyxCrvParam&) const = 0;
  // Trims or extends the curve. An end that lies beyond the maximal limits by no more than the resolution is brought
  // back to them. One that lies farther out raises HyxTalvexInputError::InvalidInputValueBeetweenR, on a closed curve
  // too.
  virtual void SetLimits(const HyxCrvLimits&) = 0;

  // Call Lock before you ask for equations, and Unlock when you are done with them. The pairs may be nested. One Unlock
  // too many raises a HyxGeoObIntError.
  virtual void Lock() const = 0;
  virtual void Unlock() const = 0;
  // The three coordinates of one arc, as functions of its local parameter. They stay the curve's: don't delete them.
  virtual void GetEquation(int arc, const HyxMathFunctionX*& x, const HyxMathFunctionX*& y,
                           const HyxMathFunctionX*& z) const = 0;
  // The three coordinates of the whole curve, as functions of the global parameter. They stay the curve's. Exactly at a
  // knot, they may answer for either side.
  virtual void GetGlobalEquation(const HyxMathFunctionX*& x, const HyxMathFunctionX*& y,
                                 const HyxMathFunctionX*& z) const = 0;

  // Whether the ends of the maximal limits meet, within the resolution. So every arc of a circle counts as closed.
  virtual unsigned char IsClosed() const = 0;
  // Whether the transformation moves the curve onto itself, within the resolution; its limits needn't go onto
  // themselves. If so, `map` gets the function that leads from the global parameter of a point to that of the moved
  // point. `map` may be null.
  virtual unsigned char IsInvariant(const HyxMathTransformation&, HyxMathTransformation1D* map) const = 0;
  // Whether the transformation moves this curve onto the other one, within the resolution. The two must be of the same
  // kind, and their parameters must correspond linearly; their limits may differ. If so, `map` gets the function that
  // leads from a global parameter here to the one there. `map` may be null; a null `other` raises
  // HyxTalvexInputError::InvalidPointer.
  virtual unsigned char IsConfused(const HyxMathTransformation&, const HyxCurve* other,
                                   HyxMathTransformation1D* map) const = 0;

  // A box around one arc, as far as the maximal limits go. Like every box of a curve, it may be larger than it need be.
  // The boxes of consecutive arcs touch: their squared distance is at most RelativeEpsilon() * Scale() of the tolerance
  // object.
  virtual HyxMathBox GetInternalMaxBoundingBox(int arc) const = 0;
  virtual void GetInternalMaxBoundingBox(int arc, HyxMathBox&) const = 0;
  // A box around the part of one arc that lies within the limits. It is empty when no part does.
  virtual HyxMathBox GetInternalBoundingBox(int arc) const = 0;
  virtual void GetInternalBoundingBox(int arc, HyxMathBox&) const = 0;
  // A box around the curve between the given limits. Empty limits give an empty box.
  virtual void GetBox(const HyxCrvLimits&, HyxMathBox&) const = 0;

  // For every curve of this library, GetMathCurve answers null and HasMathCurve 0.
  virtual HyxMathCurve* GetMathCurve() const = 0;
  virtual unsigned char HasMathCurve() const = 0;
  // The curve that carries the geometry of this one, or null, with the limits and the orientation (1 or -1) on it. For
  // an edge curve that is its reference curve, or the reference curve of that when it is an edge curve too. Every other
  // curve of this library answers itself, its limits and 1.
  virtual const HyxCurve* GetGeometricRep(HyxCrvLimits&, short& orientation) const = 0;

  // GetParam finds the position of a point that lies on the curve, within the resolution. It does not project: for a
  // point farther away it answers HyxNoSolution and leaves `position` unchanged. Of several positions it takes one
  // within the curve's own limits, or else the nearest. So where the curve closes it takes the start, unless these
  // limits hold only the end. A curve that turns so wildly that the search would take minutes raises
  // HyxTalvexInputError::InvalidInputValueSmallerThanI, unless a position is found before.
  //
  // The first form searches between the given limits, which on a circle, an ellipse or a periodic curve may lie across
  // the seam or in another turn. It searches one turn at most. Of longer limits that is the turn which holds all they
  // share with the maximal ones, or the first turn if they share nothing. The second form searches the maximal limits,
  // not just the current ones.
  //
  // The coordinates of a point may be rounded, and then the start of a ring may be found at its end. Limits that begin
  // a little earlier help: what lies less than a hundredth of the resolution before the start then counts as the start,
  // if the curve's own limits hold that.
  virtual HyxSolutionDiagnostic GetParam(const HyxMathPoint& point, HyxCrvParam& position,
                                         const HyxCrvLimits&) const = 0;
  virtual HyxSolutionDiagnostic GetParam(const HyxMathPoint& point, HyxCrvParam& position) const = 0;

  // Whether this is an edge curve, and the given curve one of its curves or of an edge curve among these.
  virtual unsigned char IsContaining(const HyxCurve*) const = 0;
  // What positions and limits on this curve use to convert between local and global parameters. It lives as long as the
  // curve, and is compared by its address.
  virtual const HyxCrvParamReference* GetParamReference() const = 0;
  // The number of arcs within the maximal limits.
  virtual int GetNumberOfComponent() const = 0;

  // Projects the curve, within its limits, at right angles onto the plane. The projection is a new curve on that plane,
  // and belongs to the plane's factory. It is explicit, unless the curve and the plane are both implicit. Lines,
  // circles, ellipses and NURBS curves are projected exactly where that is possible; otherwise a cubic follows the
  // projection within the resolution.
  //
  // The positions `in`, on this curve, are carried to the projection and written to `out`. Either set may be null, and
  // both may be the same. The answer is HyxNoProjection, and `projection` null, when the projection shrinks to a point
  // or no cubic can follow it. A null plane raises HyxTalvexInputError::InvalidPointer.
  virtual HyxProjectionDiagnostic CreateProjection(HyxPlane* onto, HyxPCurve*& projection, HyxSetOfCrvParams* in,
                                                   HyxSetOfCrvParams* out) const = 0;
  // The geometry that this curve is a part of. Every curve of this library answers null.
  virtual HyxGeometry* GetOwner() const = 0;

  virtual HyxMathPoint EvalPoint(const HyxCrvParam&) const = 0;
  virtual HyxMathVector EvalFirstDeriv(const HyxCrvParam&) const = 0;
  virtual HyxMathVector EvalSecondDeriv(const HyxCrvParam&) const = 0;
  virtual HyxMathVector EvalThirdDeriv(const HyxCrvParam&) const = 0;

  // OpenEquation and CloseEquation stand around a single reading of the equations. The curves of this library count
  // them as Lock and Unlock.
  virtual void OpenEquation() const = 0;
  virtual void CloseEquation() const = 0;

  // The natural parameter is the `a` in the formula of a circle, an ellipse or a hyperbola, in space or on a surface:
  // for the first two, the angle in radians. A trimmed or a procedural curve has the natural parameter of its base. On
  // all other curves, a helix too, it is the global parameter.
  virtual double GetNaturalParamFromParam(const HyxCrvParam&) const = 0;
  virtual void GetParamFromNaturalParam(double natural, HyxCrvParam&) const = 0;

  // Fills a HyxMathAABB, a HyxMathOBB or a HyxMathOBBCloud around the curve between the given limits, and answers 0.
  // Empty limits give an empty box, or a cloud without boxes.
  virtual int GetAdvancedBox(const HyxCrvLimits&, HyxMathAdvancedBox&) const = 0;
  // A procedural curve hands the query on to its definition. Every other curve of this library does nothing.
  virtual void PropagateQuery(HyxIQelUnknown* /*origin*/, const HyxCrvLimits&, HyxQelQueryManager&) {}
};

#pragma once
#include "HyxGeometry.h"
#include "HyxIsoParameter.h"

class HyxKnotVector;
class HyxMathCurve;
class HyxMathFunctionRN;
class HyxMathFunctionXY;
class HyxMathGridOfPoints;
class HyxMathGridOfVectors;
class HyxMathSetOfLongs;
class HyxQelQueryManager;
class HyxSurEvalCommand;
class HyxSurEvalLocal;
class HyxSurEvalResult;
class HyxSurLimits;
class HyxSurParam;
class HyxSurParamReference;
struct HyxMathTransformation1D;
struct HyxMathTransformation2D;

// A surface in space: a point for each pair of parameters (u, v).
//
// Patches. A surface is made of rectangular patches, each with a number in u and one in v. In a direction with a knot
// vector, each arc between two knots is a patch. The numbers count from 1, or from 1 - n where that vector has the
// index offset n. In a direction without knots there is one patch, number 1.
//
// Positions. A HyxSurParam holds a patch and the local parameters on it. Between knots a local parameter counts from
// the start of its patch; without knots it equals the global one. Get positions from CreateParam or GetParam.
//
// Limits. The maximal limits hold all parameters for which the surface is defined. The limits are the part of them
// that is in use. Where a surface has no end, as a plane has none, its maximal limits reach across the whole model.
//
// Errors. Unless an operation says otherwise, a patch that doesn't exist raises
// HyxTalvexInputError::InvalidInputValueBeetweenI, and empty limits raise
// HyxTalvexInputError::InvalidInputObjectIsEmpty. Every change of a removed or frozen surface raises. A change that is
// refused leaves the surface as it was; one that succeeds is followed by all geometry that is defined on the surface.
//
// The resolution is the distance at which two points count as one: 0.001 mm in a model of the standard scale.
class HyxSurface : public HyxGeometry {
  HyxDeclareInterface(HyxSurface, HyxGeometry)

  enum HyxSolutionDiagnostic { HyxNoSolution = 0, HyxOneSolution = 1, HyxSeveralSolutions = 2 };

  // Gives a box that holds the part of the surface within these limits. It need not be the smallest one. Empty limits
  // give an empty box.
  virtual void GetBox(const HyxSurLimits&, HyxMathBox&) const = 0;

  // EvalPoint and the three Eval...Deriv don't check the position against the limits: beyond its borders a patch goes
  // on by its formula. On a knot, the patch that the position names decides from which side the derivatives are taken.
  virtual HyxMathPoint EvalPoint(const HyxSurParam&) const = 0;
  virtual void EvalPoint(const HyxSurParam&, HyxMathPoint&) const = 0;
  virtual void EvalFirstDeriv(const HyxSurParam&, HyxMathVector& du, HyxMathVector& dv) const = 0;
  virtual void EvalSecondDeriv(const HyxSurParam&, HyxMathVector& duu, HyxMathVector& duv,
                               HyxMathVector& dvv) const = 0;
  virtual void EvalThirdDeriv(const HyxSurParam&, HyxMathVector& duuu, HyxMathVector& duuv, HyxMathVector& duvv,
                              HyxMathVector& dvvv) const = 0;

  // The normal is the unit vector along du x dv, whatever GetOrientation answers. Where that product vanishes, as at a
  // pole, the normal is the one that is approached from inside the maximal limits.
  virtual HyxMathDirection EvalNormal(const HyxSurParam&) const = 0;
  virtual void EvalNormal(const HyxSurParam&, HyxMathDirection&) const = 0;

  // Evaluates what the command asks for on a grid of countU by countV positions, evenly spaced in the parameters, from
  // border to border of the limits. The result is resized, and counts its positions from 0. A count that is neither 0
  // nor at least 2 raises HyxTalvexInputError::InvalidInputValueLargerThanI.
  virtual void EvalMultiple(const HyxSurLimits&, int countU, int countV, const HyxSurEvalCommand&,
                            HyxSurEvalResult&) const = 0;

  // Evaluates all that the command asks for at one position.
  virtual void EvalLocal(const HyxSurParam&, const HyxSurEvalCommand&, HyxSurEvalLocal&) const = 0;

  // Creates the curve through the position on which u is fixed (HyxIsoU) or v is fixed (HyxIsoV). It runs from limit to
  // limit of the surface, in the direction of the other parameter. It belongs to the factory, and doesn't follow later
  // changes of the surface. A line, a circle or an ellipse has the parameter of its own kind, which need not be that of
  // the surface. A curve for which the library has no exact form is a cubic NURBS curve that is fitted to the surface.
  //
  // The answer is null where the curve shrinks to a point, as at a pole, and where no cubic can be fitted. HyxIsoNone
  // raises HyxTalvexInputError::InvalidInputValueBeetweenI, and a null factory HyxTalvexInputError::InvalidPointer.
  virtual HyxCurve* ExtractIsoParametricCurve(HyxIsoParameter, const HyxSurParam&, HyxGeoFactory*) const = 0;

  // These two tell whether the surface is periodic in that parameter, or meets itself at both ends of its maximal
  // limits. The limits don't matter: half a cylinder is closed in u.
  virtual unsigned char IsClosedU() const = 0;
  virtual unsigned char IsClosedV() const = 0;

  // Tells whether the transformation takes the surface onto itself, over its maximal limits and within the resolution.
  // If it does, and `map` is not null, `map` takes the parameters of a point to those of its image.
  virtual unsigned char IsInvariant(const HyxMathTransformation&, HyxMathTransformation2D* map) const = 0;

  // Tells whether the transformation takes this surface onto the other one, over their maximal limits and within the
  // resolution. The two must be of the same kind, and their parameters must correspond by an affine map. If so, and
  // `map` is not null, `map` takes the parameters of this surface to those of the other. A null `other` raises
  // HyxTalvexInputError::InvalidPointer.
  virtual unsigned char IsConfused(const HyxMathTransformation&, const HyxSurface* other,
                                   HyxMathTransformation2D* map) const = 0;

  // The knots are the borders of the patches. The answer is null in a direction without knots, as on a plane or a
  // sphere. The vectors are not the caller's to delete, and a new definition of the surface changes them.
  virtual const HyxKnotVector* GetKnotVectorU() const = 0;
  virtual const HyxKnotVector* GetKnotVectorV() const = 0;

  // CreateParam makes a position, from local parameters and their patch or from global parameters. The parameters are
  // not checked against any limits. A global parameter on an inner knot goes to the patch on that side of it which was
  // found last, so name the patch where the surface has an edge, as on the ridge of a roof. Along periodic knots the
  // patches are numbered on through all periods, so that every number exists.
  virtual HyxSurParam CreateParam(const double& localU, const int& patchU, const double& localV,
                                  const int& patchV) const = 0;
  virtual HyxSurParam CreateParam(const double& u, const double& v) const = 0;
  virtual void CreateParam(const double& localU, const int& patchU, const double& localV, const int& patchV,
                           HyxSurParam&) const = 0;
  virtual void CreateParam(const double& u, const double& v, HyxSurParam&) const = 0;

  // The start is the corner of the limits with the lowest u and v, and the end is that with the highest.
  virtual HyxSurParam GetStartLimit() const = 0;
  virtual void GetStartLimit(HyxSurParam&) const = 0;
  virtual HyxSurParam GetEndLimit() const = 0;
  virtual void GetEndLimit(HyxSurParam&) const = 0;

  virtual HyxSurLimits GetLimits() const = 0;
  virtual void GetLimits(HyxSurLimits&) const = 0;
  virtual HyxSurLimits GetMaxLimits() const = 0;
  virtual void GetMaxLimits(HyxSurLimits&) const = 0;

  // Gives the part of the limits that lies on one patch. It is empty when the limits don't reach that patch.
  virtual HyxSurLimits GetInternalLimits(int patchU, int patchV) const = 0;
  virtual void GetInternalLimits(int patchU, int patchV, HyxSurLimits&) const = 0;

  // Gives the part of the maximal limits that lies on one patch. A patch that doesn't exist gives empty limits, and
  // raises nothing.
  virtual HyxSurLimits GetInternalMaxLimits(int patchU, int patchV) const = 0;
  virtual void GetInternalMaxLimits(int patchU, int patchV, HyxSurLimits&) const = 0;

  // Trims or extends the surface within its maximal limits. A bound that exceeds them by no more than the resolution is
  // brought back. One farther out raises HyxTalvexInputError::InvalidInputValueBeetweenR, also on a closed surface:
  // its limits cannot cross the seam.
  virtual void SetLimits(const HyxSurLimits&) = 0;

  // Call Lock before you ask for equations, and Unlock when you are done with them: a locked surface keeps its
  // equations. Locks are counted, and one Unlock too many raises. A lock neither forbids changes nor keeps other
  // threads out.
  virtual void Lock() const = 0;
  virtual void Unlock() const = 0;

  // Gives the three coordinates of one patch as functions of its local parameters. They belong to the surface.
  virtual void GetEquation(int patchU, int patchV, const HyxMathFunctionXY*& x, const HyxMathFunctionXY*& y,
                           const HyxMathFunctionXY*& z) const = 0;

  // Gives the three coordinates of the whole surface as functions of the global parameters. They belong to the surface.
  virtual void GetGlobalEquation(const HyxMathFunctionXY*& x, const HyxMathFunctionXY*& y,
                                 const HyxMathFunctionXY*& z) const = 0;

  // No surface of this library gives an iso-parametric curve in this form: GetMathCurve always answers null, and
  // HasMathCurve 0. Use ExtractIsoParametricCurve.
  virtual HyxMathCurve* GetMathCurve(HyxIsoParameter, const HyxSurParam&) const = 0;
  virtual unsigned char HasMathCurve(HyxIsoParameter, const HyxSurParam&) const = 0;

  // Gives a box around the part of one patch that lies within the limits. It is empty when there is no such part.
  virtual HyxMathBox GetInternalBoundingBox(int patchU, int patchV) const = 0;
  virtual void GetInternalBoundingBox(int patchU, int patchV, HyxMathBox&) const = 0;

  // Gives a box around one patch, as far as the maximal limits go.
  virtual HyxMathBox GetInternalMaxBoundingBox(int patchU, int patchV) const = 0;
  virtual void GetInternalMaxBoundingBox(int patchU, int patchV, HyxMathBox&) const = 0;

  // Finds the position of a point that lies on the surface, within the resolution. It does not project: for a point
  // farther away it answers HyxNoSolution and leaves `position` unchanged. To find the nearest point of the surface to
  // any point in space, minimise a HyxEquationDistancePtSur that is made of the surface's equations.
  //
  // The search covers the given limits, which on a periodic surface may cross the seam or lie in another turn. In each
  // direction it covers one turn at most. Of longer limits that is the turn which holds all they share with the maximal
  // ones, or the first turn if they share nothing. Without limits it covers the maximal ones, so the position may lie
  // outside GetLimits.
  //
  // The answer is never HyxSeveralSolutions. Of several positions, as at a pole, it takes one within the surface's own
  // limits, or else the nearest. So where the surface closes it takes the start, unless these limits hold only the end.
  // The coordinates of a point may be rounded, and then the start may be found at the end. Given limits that begin a
  // little earlier help: what lies less than a hundredth of the resolution before the start then counts as the start,
  // if the surface's own limits hold that.
  virtual HyxSolutionDiagnostic GetParam(const HyxMathPoint& point, HyxSurParam& position,
                                         const HyxSurLimits& within) const = 0;
  virtual HyxSolutionDiagnostic GetParam(const HyxMathPoint& point, HyxSurParam& position) const = 0;

  // Finds a point on the iso-parametric curve that starts at `from` and runs as far as `to`. The fixed parameter is
  // that of `from`; `running` gets the global value of the other one. For a point farther from the curve than the
  // resolution it answers HyxNoSolution and leaves `running` unchanged. HyxIsoNone raises
  // HyxTalvexInputError::InvalidInputValueBeetweenI.
  virtual HyxSolutionDiagnostic GetParamOnIsopar(const HyxMathPoint&, const HyxIsoParameter&, const HyxSurParam& from,
                                                 const HyxSurParam& to, double& running) const = 0;

  // Answers 1 when the two positions give the same point in space, within the resolution, and 0 otherwise.
  virtual unsigned char Compare(const HyxSurParam&, const HyxSurParam&) const = 0;

  // IsLinear names a family of iso-parametric curves that are all lines, and IsCircular one of circles. Where both
  // families are, as on a plane or a sphere, only one is named. They go by the kind of the surface and don't measure
  // it: a flat NURBS surface answers HyxIsoNone.
  virtual HyxIsoParameter IsLinear() const = 0;
  virtual HyxIsoParameter IsCircular() const = 0;

  // Answers the surface that carries the geometry: for a HyxSpecSurface the one that its definition has computed, and
  // for every other kind this one itself. A surface of another library may answer null, which stands for itself too.
  virtual const HyxSurface* GetGeometricRep() const = 0;

  // These two give the map a * parameter + b from a global parameter to the length or the angle that it stands for. On
  // a cylinder of radius r, the map of u has a = 1 / r. A parameter without such a meaning has the identity.
  virtual void GetMappingU(HyxMathTransformation1D&) const = 0;
  virtual void GetMappingV(HyxMathTransformation1D&) const = 0;

  // The orientation is 1 or -1, and 1 at first. The surface only keeps it for its users: the normal doesn't turn with
  // it. Any other value raises HyxTalvexInputError::InvalidInputOrientation.
  virtual short GetOrientation() const = 0;
  virtual void SetOrientation(short orientation) = 0;

  // Answers what the positions and limits of this surface use to convert between local and global parameters. It
  // belongs to the surface, so a position that refers to it must not be used once the surface is gone.
  virtual const HyxSurParamReference* GetParamReference() const = 0;

  // Counts the patches of the maximal limits. The set holds the count in u, then that in v; the caller deletes it.
  virtual HyxMathSetOfLongs* GetNumberOfComponent() const = 0;
  virtual void GetNumberOfComponent(int& countU, int& countV) const = 0;

  // Creates the surface that lies at the distance `offset` along the normal, with the given limits. It belongs to the
  // factory. The offset of a plane is an independent plane. Any other is a HyxOffsetSurface that follows this surface,
  // and must be made in the same factory.
  //
  // In this library `map` always comes back null, which says that the new surface has the parameters of this one. A
  // surface of another library may set it to a map from its own parameters to the new ones, which the caller deletes.
  virtual HyxSurface* CreateOffset(HyxGeoFactory*, const double& offset, const HyxSurLimits&,
                                   HyxMathTransformation2D*& map) const = 0;

  // No surface of this library has an implicit equation: GetImplicitEquation always answers null, and
  // HasImplicitEquation 0.
  virtual HyxMathFunctionRN* GetImplicitEquation() const = 0;
  virtual unsigned char HasImplicitEquation() const = 0;

  // Surfaces have no direction boxes: these two always raise HyxTalvexInternalError::UnavailableMethod.
  virtual void GetDirBox(HyxMathDirBox&) const = 0;
  virtual void GetInternalDirBox(int patchU, int patchV, HyxMathDirBox&) const = 0;

  // Fills grids with values at positions that are evenly spaced from border to border of the limits, with a row for
  // each u. `request` is a sum of 1 for the points, 2 for the first and 4 for the second derivatives. A position takes
  // one column of `points`, two of `first` (du, dv) and three of `second` (duu, duv, dvv).
  //
  // The size of the first grid that is requested gives the number of positions, and the others are resized to fit. A
  // single position in u or in v raises HyxTalvexInputError::InvalidInputValueLargerThanI. A grid that is not requested
  // may be null.
  virtual void Eval(const HyxSurLimits&, int request, HyxMathGridOfPoints* points, HyxMathGridOfVectors* first,
                    HyxMathGridOfVectors* second) const = 0;

  // GetAdvancedBox fills the box around the part within the given limits, and GetInternalMaxAdvancedBoundingBox that
  // around one whole patch. Both fill a HyxMathAABB, a HyxMathOBB or a HyxMathOBBCloud, and answer 0. Empty limits give
  // an empty box, or a cloud without boxes.
  virtual int GetAdvancedBox(const HyxSurLimits&, HyxMathAdvancedBox&) const = 0;
  virtual int GetInternalMaxAdvancedBoundingBox(int patchU, int patchV, HyxMathAdvancedBox&) const = 0;

  // OpenEquation is another name for Lock, and CloseEquation for Unlock.
  virtual void OpenEquation() const = 0;
  virtual void CloseEquation() const = 0;

  // A HyxProcSurface and a HyxSpecSurface hand the query on to their definition. Every other kind does nothing.
  virtual void PropagateQuery(HyxIQelUnknown* /*origin*/, const HyxSurLimits&, HyxQelQueryManager&) {}
};

#pragma once
#include "HyxGeometry.h"
#include "HyxIQelContainer.h"
#include "HyxParameterizationOption.h"

class HyxCrvParam;
class HyxKnotVector;
class HyxMathGridOfPoints;
class HyxMathSetOfPoints;
class HyxSurParam;
struct HyxMathPlane;

// What a resolution measures.
enum HyxResolutionType {
  HyxResolutionC0 = 0,   // a length
  HyxResolutionC1 = 1,   // an angle, in radians
  HyxResolutionC2 = 2    // a curvature
};

// A model: it creates geometry, owns it, and finds it again. HyxCreateQelContainer makes a factory, and
// HyxCloseQelContainer closes it, which removes all its objects. It creates the commonest kinds itself; all others come
// from its creation interface (HyxGeoFactoryProtected.h).
//
// Whoever has kept a reference to a closed factory can still ask it: IsNull answers 1, its sizes are 0, and it holds no
// objects. Creating in it, or closing it again, raises the HyxGeoObInError "GeoObInClosedFactory".
class HyxGeoFactory : public HyxIQelContainer {
  HyxDeclareInterface(HyxGeoFactory, HyxIQelContainer)

  // For this argument GetImpl answers the object that implements the factory, and for any other its container.
  static constexpr int ImplOfInterface = 1;

  // The datums, which HyxGeoFactoryProtected::GetDatum answers: the origin, the three lines along the axes, and the
  // three planes that the axes span.
  enum HyxDatumId {
    O = 0,
    OI,
    OJ,
    OK,
    OIJ,   // carries 2D points (x, y) as (x, y, 0)
    OJK,
    OKI
  };

  // The smallest difference that the model tells apart. In a standard model it is 0.001 for lengths, half a degree for
  // angles, and 0.0001 for curvatures. An unknown type gives 0.
  virtual double GetResolution(HyxResolutionType = HyxResolutionC0) const = 0;
  // How far from the origin the model is meant to reach: 100,000 in a standard model.
  virtual double GetModelSize() const = 0;
  // The length that counts as infinite, ten times the model size. A point with a coordinate beyond GetInfinite() +
  // GetModelSize() lies outside the model, and creations refuse it with
  // HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox.
  virtual double GetInfinite() const = 0;

  // Steps through the geometries of a HyxGeometricType, in the order of their creation. Null as `previous` gives the
  // first one, and the answer after the last one is null. The explicit factory gives only its explicit geometries, the
  // implicit one all of them. A `previous` that is removed, or of another factory, raises an error: step on first, then
  // remove.
  virtual HyxGeometry* Next(HyxGeometry* previous, unsigned type = HyxGeometryType) = 0;

  // Finds an object, explicit or implicit, by its persistent tag. It answers null if no object has that tag, or if the
  // object is not of that type. The default type accepts every object, even one that is no geometry.
  virtual HyxIQelObject* FindObjectFromTag(unsigned tag, unsigned type = HyxGeometryType) = 0;
  // Empties the list, then appends one entry for each tag, in order: the object, or null if there is none.
  virtual void FindObjectsFromTag(int count, const unsigned* tags, HyxListPtrHyxIQelObject& objects) = 0;

  // Removes an object from the model. One that other objects still refer to stays, as an implicit object, and goes with
  // the last of them. With HyxRemoveDependancies, the implicit objects that only the removed one used go too. Nothing
  // happens for null, for an object that is removed already, and for one of another factory.
  virtual void Remove(HyxIQelObject*, HyxRemovingDependancies = HyxKeepDependancies) = 0;

  // Creations. The new object belongs to the factory: don't release it. A wrong value raises a HyxTalvexInputError that
  // names it, and nothing is created. HyxGeoFactoryProtected.h tells more.

  virtual HyxCartesianPoint* CreateCartesianPoint(const HyxMathPoint&) = 0;
  virtual HyxCartesianPoint* CreateCartesianPoint(double x, double y, double z) = 0;
  // A group of points that is still empty.
  virtual HyxMacroPoint* CreateMacroPoint() = 0;
  // The point at a position on the edge curve itself, or on one of the curves that it contains.
  virtual HyxPointOnEdgeCurve* CreatePointOnEdgeCurve(const HyxCurve*, const HyxCrvParam&, const HyxEdgeCurve*) = 0;
  // An unlimited line.
  virtual HyxLine* CreateLine(const HyxMathPoint& origin, const HyxMathDirection&) = 0;
  // The line that is limited to two points. Equal points raise HyxTalvexInputError::InvalidInputValueLargerThanR.
  virtual HyxLine* CreateLine(const HyxMathPoint& start, const HyxMathPoint& end) = 0;
  virtual HyxPlane* CreatePlane(const HyxMathPlane&) = 0;
  // The curve on a surface that is straight in its parameters (u, v), limited to two positions.
  virtual HyxPLine* CreatePLine(const HyxSurParam& start, const HyxSurParam& end, HyxSurface* support) = 0;
  // Copies the knots and the control points, which are as many as the knot vector asks for. A rational curve has a
  // weight above 0 for each point; otherwise `weights` may be null.
  virtual HyxNurbsCurve* CreateNurbsCurve(const HyxKnotVector&, const int& isRational, const HyxMathSetOfPoints& points,
                                          const double* weights, HyxParameterizationOption) = 0;
  // Copies the knots and the grid, which has a row for each control point in u and a column for each one in v. A
  // rational surface has a weight above 0 for each point, row by row; otherwise `weights` may be null.
  virtual HyxNurbsSurface* CreateNurbsSurface(const HyxKnotVector& u, const HyxKnotVector& v, const int& isRational,
                                              const HyxMathGridOfPoints& points, const double* weights,
                                              HyxParameterizationOption) = 0;
};

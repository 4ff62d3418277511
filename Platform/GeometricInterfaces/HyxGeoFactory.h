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

enum HyxResolutionType {
  HyxResolutionC0 = 0,   // length
  HyxResolutionC1 = 1,   // angle
  HyxResolutionC2 = 2    // curvature
};

// IsNull answers 1 once the factory is closed: a loader closes the factory it has loaded only while it is 0.
class HyxGeoFactory : public HyxIQelContainer {
  HyxDeclareInterface(HyxGeoFactory, HyxIQelContainer)

  // The point, lines and planes at the origin.
  enum HyxDatumId {
    O = 0,
    OI,
    OJ,
    OK,
    OIJ,   // carries 2D points (x, y) as (x, y, 0)
    OJK,
    OKI
  };

  virtual double GetResolution(HyxResolutionType = HyxResolutionC0) const = 0;   // 0.0 for any other value
  virtual double GetModelSize() const = 0;   // the length that caps gaps and filters samples; above 0
  // ten times the model size: bounds coordinates and the origins of infinite lines
  virtual double GetInfinite() const = 0;

  // The geometries of a type, in the order of their creation; null starts, null ends. The explicit interface gives only
  // explicit ones. One that is removed or of another factory raises: step on first, then remove.
  virtual HyxGeometry* Next(HyxGeometry* previous, unsigned type = HyxGeometryType) = 0;

  // Type 1 stands for any. Null when the tag is unknown or the object of another type; the list is refilled with one
  // entry for each tag, in order.
  virtual HyxIQelObject* FindObjectFromTag(unsigned tag, unsigned type = 1) = 0;
  virtual void FindObjectsFromTag(int n, const unsigned* tags, HyxListPtrHyxIQelObject& out) = 0;

  // An object that others still refer to stays, as an implicit one, until its last internal reference goes. With
  // HyxRemoveDependancies the objects that only it used go with it.
  virtual void Remove(HyxIQelObject*, HyxRemovingDependancies = HyxKeepDependancies) = 0;

  // Creations. The new object is the factory's.
  virtual HyxCartesianPoint* CreateCartesianPoint(const HyxMathPoint&) = 0;
  virtual HyxCartesianPoint* CreateCartesianPoint(double x, double y, double z) = 0;
  virtual HyxMacroPoint* CreateMacroPoint() = 0;   // empty
  virtual HyxPointOnEdgeCurve* CreatePointOnEdgeCurve(const HyxCurve*, const HyxCrvParam&, const HyxEdgeCurve*) = 0;
  virtual HyxLine* CreateLine(const HyxMathPoint&, const HyxMathDirection&) = 0;   // infinite
  // Limited to the two points; equal points: input error 0x20008.
  virtual HyxLine* CreateLine(const HyxMathPoint& start, const HyxMathPoint& end) = 0;
  virtual HyxPlane* CreatePlane(const HyxMathPlane&) = 0;
  virtual HyxPLine* CreatePLine(const HyxSurParam& start, const HyxSurParam& end, HyxSurface*) = 0;
  virtual HyxNurbsCurve* CreateNurbsCurve(const HyxKnotVector&, const int& isRational, const HyxMathSetOfPoints&,
                                          const double* weights, HyxParameterizationOption) = 0;
  virtual HyxNurbsSurface* CreateNurbsSurface(const HyxKnotVector& u, const HyxKnotVector& v, const int& isRational,
                                              const HyxMathGridOfPoints&, const double* weights,
                                              HyxParameterizationOption) = 0;
};

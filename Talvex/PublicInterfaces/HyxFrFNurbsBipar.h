#pragma once
#include "HyxMathNurbsBipar.h"

class HyxCartesianPoint;
class HyxFrFNurbsMultiForm;
class HyxLine;

// A NURBS surface to build and to work on: a HyxMathNurbsBipar with more sources and more operations, and no more data.
// It is made from polynomial patches, from the forms of multi-forms, or from a grid of points, and becomes surfaces
// that are smooth.
//
// Everything that the base says of counting, tolerances and configurations holds here too. Input that doesn't fit
// raises HyxTalvexInternalError::ObjectCreationFailed, and a null pointer is fatal, unless it is said otherwise.
class HyxFrFNurbsBipar : public HyxMathNurbsBipar {
  struct WithEverything {};   // marks a constructor that only this library uses

public:
  // An empty bipar, which has no tolerance either.
  HyxFrFNurbsBipar() { _Tolerance = nullptr; }
  HyxFrFNurbsBipar(const HyxFrFNurbsBipar&) = default;
  HyxFrFNurbsBipar& operator=(const HyxFrFNurbsBipar&) = default;
  HyxFrFNurbsBipar(WithEverything, HyxMathNurbsBipar&& other) : HyxMathNurbsBipar(std::move(other)) {}

  // The sources that follow come twice, with a configuration and without one.

  // The grid of points, the knots and the weights are those that the base takes; nU and nV count the control points.
  HyxFrFNurbsBipar(HyxSoftwareConfiguration*, const HyxMathSetOfPoints*, int isRational, const HyxKnotVector* u,
                   const HyxKnotVector* v, int nU, int nV, const double* weights, const HyxTolerance&);
  HyxFrFNurbsBipar(const HyxMathSetOfPoints* points, int isRational, const HyxKnotVector* u, const HyxKnotVector* v,
                   int nU, int nV, const double* weights, const HyxTolerance& tolerance)
      : HyxFrFNurbsBipar(nullptr, points, isRational, u, v, nU, nV, weights, tolerance) {}
  HyxFrFNurbsBipar(HyxSoftwareConfiguration* configuration, const HyxMathSetOfPoints* points, const HyxKnotVector* u,
                   const HyxKnotVector* v, int nU, int nV, const HyxTolerance& tolerance)
      : HyxFrFNurbsBipar(configuration, points, 0, u, v, nU, nV, nullptr, tolerance) {}
  HyxFrFNurbsBipar(const HyxMathSetOfPoints* points, const HyxKnotVector* u, const HyxKnotVector* v, int nU, int nV,
                   const HyxTolerance& tolerance)
      : HyxFrFNurbsBipar(nullptr, points, 0, u, v, nU, nV, nullptr, tolerance) {}

  // A surface, cut to the limits if there are any.
  HyxFrFNurbsBipar(HyxSoftwareConfiguration* configuration, const HyxNurbsSurface* surface, const HyxSurLimits* limits,
                   const HyxTolerance& tolerance)
      : HyxMathNurbsBipar(configuration, surface, limits, tolerance) {}
  HyxFrFNurbsBipar(const HyxNurbsSurface* surface, const HyxSurLimits* limits, const HyxTolerance& tolerance)
      : HyxMathNurbsBipar(surface, limits, tolerance) {}

  // Polynomial patches that are one unit long and wide each, from the parameters 0 and 0 on. The coefficients stand as
  // FromPolynomialBasisToNurbsBasis takes them.
  HyxFrFNurbsBipar(HyxSoftwareConfiguration*, int patchCountU, int patchCountV, int degreeU, int degreeV,
                   const double* coefficients, const HyxTolerance&);
  HyxFrFNurbsBipar(int patchCountU, int patchCountV, int degreeU, int degreeV, const double* coefficients,
                   const HyxTolerance& tolerance)
      : HyxFrFNurbsBipar(nullptr, patchCountU, patchCountV, degreeU, degreeV, coefficients, tolerance) {}

  // The forms of one multi-form as control polygons, and the knots across them. With the direction 1 the forms run
  // along U, else along V. Note that SetMultiForms has it the other way round.
  HyxFrFNurbsBipar(HyxSoftwareConfiguration*, const HyxMathNurbsMultiForm*, const HyxKnotVector* across, int direction,
                   const HyxTolerance&);
  HyxFrFNurbsBipar(const HyxMathNurbsMultiForm* forms, const HyxKnotVector* across, int direction,
                   const HyxTolerance& tolerance)
      : HyxFrFNurbsBipar(nullptr, forms, across, direction, tolerance) {}

  // What SetMultiForms makes of an array of multi-forms.
  HyxFrFNurbsBipar(HyxSoftwareConfiguration*, HyxFrFNurbsMultiForm* forms, int count, int direction,
                   const HyxTolerance&);
  HyxFrFNurbsBipar(HyxFrFNurbsMultiForm* forms, int count, int direction, const HyxTolerance& tolerance)
      : HyxFrFNurbsBipar(nullptr, forms, count, direction, tolerance) {}

  // One Bezier patch, of nU rows of nV points.
  HyxFrFNurbsBipar(HyxSoftwareConfiguration*, const HyxMathSetOfPoints*, int nU, int nV, const HyxTolerance&);
  HyxFrFNurbsBipar(const HyxMathSetOfPoints* points, int nU, int nV, const HyxTolerance& tolerance)
      : HyxFrFNurbsBipar(nullptr, points, nU, nV, tolerance) {}

  // GetRowsU writes the control polygons that run along U, from the one at index `first` in V to that at `last`, one
  // after the other; `first` may be the greater. The orientation -1 writes each from its end, 1 from its start, and any
  // other writes nothing. GetColumnV does so for the polygons that run along V.
  void GetRowsU(int first, int last, HyxMathPoint* points, int orientation) const;
  void GetColumnV(int first, int last, HyxMathPoint* points, int orientation) const;

  // These do for one direction what HyxFrFNurbsMultiForm does.
  void IncreaseMultiplicities(const unsigned* increments, int direction);
  void ReduceMultiplicities(const unsigned* reductions, int direction);
  void NormalReparametrisationForC1(int modeU, int modeV);
  // An error is raised, or stored for the caller to release if `error` is not null.
  void ChangeKnotVector(const HyxKnotVector*, int direction, int startOrder, int endOrder, HyxError** error);

  // VisuPoles shows the control points as points of a factory, and the control net as lines. Arrays of an earlier call
  // are given back: their objects are removed and the arrays freed. The caller frees the new ones with std::free. Where
  // two neighbours coincide, the entry of their line is null. With iU and iV it shows only that control point.
  void VisuPoles(HyxGeoFactory*) const;
  void VisuPoles(HyxGeoFactory*, HyxCartesianPoint**& points, int& pointCount) const;
  void VisuPoles(HyxGeoFactory*, HyxCartesianPoint**& points, int& pointCount, HyxLine**& lines, int& lineCount) const;
  void VisuPoles(HyxGeoFactory*, HyxCartesianPoint**& points, int& pointCount, int iU, int iV) const;
  void VisuPoles(HyxGeoFactory*, int iU, int iV) const;

  // How many surfaces ConvertToC2NurbsSurfaces makes, at most.
  int GetNumberOfC2NurbsSurfaces() const;
  // Makes new surfaces, cut at the knots whose multiplicity allows less than C2. The piece in V runs fastest. The
  // caller frees the array with std::free; the surfaces belong to the factory.
  HyxNurbsSurface** ConvertToC2NurbsSurfaces(HyxGeoFactory*, int& count) const;
  // The caller's arrays, which may be null, get the indices of the knots that were cut at, from 0. With the option
  // HyxParameterizationNew the bipar is reparametrised first, so that the parameters of each piece are as long as its
  // control polygons.
  HyxNurbsSurface** ConvertToC2NurbsSurfaces(HyxGeoFactory*, int& countU, int& countV, HyxParameterizationOption,
                                             int* indicesU, int* indicesV);
  int ConvertToContinuousNurbsBipares(int continuityU, int continuityV, int& countU, int& countV,
                                      HyxFrFNurbsBipar***& grid, int*& indicesU, int*& indicesV, int analysisMode,
                                      int forceU, int forceV, const double* thresholds1, const double* thresholds2,
                                      int option);
  // Does what the base does, with pieces of this class.
  HyxFrFNurbsBipar** Explode(const double* parameters, int& count, int& direction) const;
  // Makes the bipar the definition of an existing surface, with its index offsets.
  void ExtrapolANurbsSurface(HyxNurbsSurface*) const;

protected:
  // Takes the forms of several multi-forms as control polygons. They run along V if the direction is 1, else along U.
  // The multi-forms get one degree and one knot vector first, and are changed by that.
  void SetMultiForms(HyxFrFNurbsMultiForm* forms, int count, int direction);

  // Counts the inner knots whose multiplicity allows less than C2, and writes their values, unless the array is null.
  static int GetC2BreakKnots(const HyxKnotVector*, double* values);
  HyxNurbsSurface** ConvertToC2NurbsSurfacesCommon(HyxGeoFactory*, int isStrict, int breakCountU, const double* breaksU,
                                                   int breakCountV, const double* breaksV, int& countU, int& countV,
                                                   int& created) const;

private:
  friend class HyxFrFHomogenization;

  // Raises HyxTalvexInternalError::ObjectCreationFailed, with the name of this class.
  [[noreturn]] static void Refuse(const char* file = __builtin_FILE(), int line = __builtin_LINE());
};

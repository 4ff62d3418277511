#pragma once
#include "HyxMathNurbsBipar.h"

struct HyxBreaks;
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
  HyxFrFNurbsBipar(HyxFrFNurbsBipar&&) noexcept = default;
  HyxFrFNurbsBipar& operator=(const HyxFrFNurbsBipar&) = default;
  using HyxMathNurbsBipar::operator=;
  HyxFrFNurbsBipar(WithEverything, HyxMathNurbsBipar&& other) : HyxMathNurbsBipar(std::move(other)) {}

  // The sources that follow come twice, with a configuration and without one.

  // The grid of points, the knots and the weights are those that the base takes; nU and nV count the control points of
  // the knot vectors.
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
  // along U, else along V. Note that SetMultiForms has it the other way round. The bipar takes the limits of the
  // multi-form, but not its index offset.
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

  // Takes copies of knots out of the surface, as long as it stays within the tolerance, and answers the share of the
  // tolerance that this has used. With the continuity 0 all copies may go. With 1 it is those that allow less than two
  // continuous derivatives, and with 2 they go first, and the others after them; any other continuity changes nothing.
  // The knots to keep are given by their ranks, from 0, and keep all copies.
  //
  // With a mode other than 0, or with the setting HyxNewOptimise, a global optimiser does the work
  // (CreateGlobalBiparOptimiseContinuity). It keeps the degrees, aims at two continuous derivatives, and takes whole
  // knots out only with the continuity 0.
  //
  // For a surface with weights the distance is an estimate. A negative tolerance counts as its opposite. A run that
  // fails raises HyxTalvexInternalError::ObjectCreationFailed, and changes nothing.
  double OptimiseContinuities(const double& tolerance, int continuity, int countU, const int* knotsU, int countV,
                              const int* knotsV, int mode);
  // Lowers the degrees as far as the surface stays within the tolerance, but not below the lowest ones, and answers how
  // far it has moved at most. Each direction follows the rules of HyxFrFNurbsMultiForm::OptimiseDegree.
  double OptimiseDegree(const double& tolerance, int lowestV, int lowestU);

  // VisuPoles shows the control points as points of a factory, and the control net as lines. Arrays of an earlier call
  // are given back: their objects are removed and the arrays freed. The caller frees the new ones with std::free. Where
  // two neighbours coincide, the entry of their line is null. With iU and iV it shows only that control point.
  void VisuPoles(HyxGeoFactory*) const;
  void VisuPoles(HyxGeoFactory*, HyxCartesianPoint**& points, int& pointCount) const;
  void VisuPoles(HyxGeoFactory*, HyxCartesianPoint**& points, int& pointCount, HyxLine**& lines, int& lineCount) const;
  void VisuPoles(HyxGeoFactory*, HyxCartesianPoint**& points, int& pointCount, int iU, int iV) const;
  void VisuPoles(HyxGeoFactory*, int iU, int iV) const;

  // How many surfaces ConvertToC2NurbsSurfaces makes if there are no limits. A piece outside the limits of its whole
  // answers 0.
  int GetNumberOfC2NurbsSurfaces() const;
  // ConvertToC2NurbsSurfaces makes new surfaces, cut at the knots whose multiplicity allows less than two continuous
  // derivatives. They cover the limits, if there are any. Unless limits leave some out, there are countU * countV of
  // them, and those along V follow each other. The caller frees the array with std::free; the surfaces belong to the
  // factory. Without any, because the bipar is a piece outside the limits of its whole, the answer is null.
  HyxNurbsSurface** ConvertToC2NurbsSurfaces(HyxGeoFactory*, int& count) const;
  // The caller's arrays, which may be null, get the knots that were cut at, counted from 0; they have room for all
  // inner knots. With HyxParameterizationKept a bipar of several patches is given new knots first, so that the
  // parameters of each piece are as long as its control polygons. Its shape stays, and its limits keep their places.
  HyxNurbsSurface** ConvertToC2NurbsSurfaces(HyxGeoFactory*, int& countU, int& countV, HyxParameterizationOption,
                                             int* indicesU, int* indicesV);

  // Cuts copies of the surface into countU rows of countV pieces, each of which has the continuities, judged by the
  // multiplicity of the knots. The caller deletes the pieces, and frees each row and the grid with std::free. If there
  // is nothing to cut, the only piece is this very bipar.
  //
  // A direction that is forced has at least two pieces: if it is smooth everywhere, it is cut in the middle, and this
  // bipar keeps the cut as a knot. An array of indices gets the knots that were cut at, counted from 0, and then zeros.
  // It may be null, and otherwise has an entry for each knot and comes from std::malloc, since forcing a cut into a
  // single arc replaces it by a larger one.
  //
  // With an analysis mode other than 0, knots that only just have the continuity 0 or 1 are looked at more closely, by
  // a HyxNurbsInternalContinuity, and some of them are cut at too. The thresholds and the option are the `c1`, `c2` and
  // `samplesPerArc` of its SetContinuityParameters. The mode says which knots these are:
  // - With 1, where the derivatives of the next order differ, in its mixed mode.
  // - With 2, where the tangent planes differ, or the curvatures.
  // - With 3, as with 1, but not in its mixed mode. If the higher of the two continuities is 1, all that just have it.
  // - With any other mode, all of them.
  //
  // The answer is 0, or 1 if a forced direction is an arc shorter than two AbsoluteEpsilon, 2 if its halves are, or the
  // status of the closer look. Unless it is 0, both counts are 0 and the grid is null.
  int ConvertToContinuousNurbsBipares(int continuityU, int continuityV, int& countU, int& countV,
                                      HyxFrFNurbsBipar***& grid, int*& indicesU, int*& indicesV, int analysisMode,
                                      int forceU, int forceV, const double* thresholds1, const double* thresholds2,
                                      int option);
  // Does what the base does, with pieces of this class.
  HyxFrFNurbsBipar** Explode(const double* parameters, int count, int direction) const;
  // Hands the bipar to HyxNurbsSurface::Extrapol, with its index offsets: the surface gets this definition and keeps
  // its own limits.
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
  HyxNurbsDirection& Along(int direction) { return direction == AlongU ? _U : _V; }
  const HyxNurbsDirection& Along(int direction) const { return direction == AlongU ? _U : _V; }
  bool IsOutsideLimits() const;
  HyxMathPoint CheckedPole(int iU, int iV) const;
  // Answers the points if they fill the grid that the knots ask for, and refuses them otherwise.
  static const HyxMathSetOfPoints* CheckedGrid(const HyxMathSetOfPoints*, const HyxKnotVector* u,
                                               const HyxKnotVector* v, int nU, int nV);

  // The pieces between increasing inner knots; without any, that is a copy of the whole.
  std::vector<HyxFrFNurbsBipar> PiecesBetween(const double* breaks, int count, int direction) const;
  HyxFrFNurbsBipar ReadyForC2() const;
  void ReparametriseC2Pieces(int direction, HyxBreaks&);
  void ForceCut(int direction, int continuity, int*& indices);
  HyxFrFNurbsBipar*** CutIntoGrid(const HyxBreaks& u, const HyxBreaks& v) const;

  // Raises HyxTalvexInternalError::ObjectCreationFailed, with the name of this class.
  [[noreturn]] static void Refuse(const char* file = __builtin_FILE(), int line = __builtin_LINE());
};

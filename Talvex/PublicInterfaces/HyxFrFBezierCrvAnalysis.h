#pragma once
#include "HyxControlPointSupport.h"
#include "HyxCrvNurbsSpecDiagnostic.h"
#include <optional>
#include <vector>

class HyxGeoFactory;
class HyxMathNurbsMultiForm;
class HyxNurbsCurve;
class HyxTolerance;

// Searches NURBS curves for faults that spoil what is built on them: collapsed arcs, null tangents, cusps, tiny bends
// and others, which HyxGeomNurbsDiagType lists.
//
//   HyxFrFBezierCrvAnalysis analysis(&form, factory);
//   const HyxCrvNurbsSpecDiagnostic checks;
//   analysis.SetSpecDiag(&checks);
//   if (analysis.Run() == 0)
//     for (int i = 1; i <= analysis.GetNbDiagnostics(); ++i) Report(analysis.GetDiagnostic(i));
//
// It looks at each arc between two knots as a Bezier curve. Where a multi-form has several forms, an arc counts as
// collapsed, as having a null tangent or as having an inner cusp only if it does so in all forms, and as having a tiny
// bend if it does so in the last one. One form is enough for each of the other faults. Weights are ignored.
//
// Arcs and forms count from 0. An analysis is made for a single Run, which also writes on the standard trace what it
// has found of inner cusps.
class HyxFrFBezierCrvAnalysis : public HyxQelVirtual {
public:
  // The forms and the factory are not owned, and only read. Null for the forms is fatal here, and null for the factory
  // in Run.
  HyxFrFBezierCrvAnalysis(const HyxMathNurbsMultiForm*, const HyxGeoFactory*);
  // Takes the control points as parameters of a surface, as HyxControlPointSupport tells. Only the distance between the
  // ends of an arc and the length of its control polygon are then measured in space.
  HyxFrFBezierCrvAnalysis(const HyxMathNurbsMultiForm*, const HyxGeoFactory*, const HyxMathFunctionXY* x,
                          const HyxMathFunctionXY* y, const HyxMathFunctionXY* z);

  // Chooses the checks and their limits. Without a record all checks run, except those of the whole curve and of the
  // border forms, and one arc without any length makes Run answer 1. The record is not owned. Its limits are copied
  // now, and its severities read by Run. Null is fatal.
  //
  // Some checks need others, which then run and are reported although they are switched off: that of the border forms
  // looks for collapsed arcs, and the search for the parameters of inner cusps also for null tangents and, where there
  // are several forms, for cusps at junctions.
  //
  // In place of HyxCrvNurbsSpecDiagnostic::NoLimit the analysis takes the resolution of the factory as a length. The
  // others are:
  // - for a null tangent the resolution too, or from the level Sweep_XScaleEra53 on the resolution at scale 1;
  // - for cusps 0.707 inside an arc and -0.85 at a junction, which are 45 and 148 degrees;
  // - for the parametrisation 10, for the coordinates the model size, and for a tiny bend 10 times the resolution.
  void SetSpecDiag(const HyxCrvNurbsSpecDiagnostic*);
  // With the kind HyxDiagCuspInsideAnArc and the mode 1, an analysis with a record also finds the parameters of inner
  // cusps. Mode 0 is the usual search without them. Any other call does nothing.
  void SetAnalysisModePerDiag(HyxGeomNurbsDiagType kind, int mode);
  // How often an arc is halved to measure it and to look for cusps. At first that is once for lines, 3 times up to the
  // degree 3, and 5 times above. The first check for tiny bends sets it to 2, for all arcs that follow.
  void SetHightSubd(int depth) { _SubdivisionDepth = depth; }

  // Answers 0, whatever it finds. It answers something else where a check can't be made, and then the findings are not
  // complete: a status of HyxFrFBezierSubdivision, or 1 if
  // - a function of the surface is null;
  // - an arc is shorter than AbsoluteEpsilon, and a check that divides by its length is not switched off by its record;
  // - the check of the whole curve had to measure the arcs, as it does for a closed curve of one arc, and another check
  //   needs a closer look at one.
  int Run();

  // The kinds of faults, each one once. Positions count from 1, and a position outside the list is fatal.
  int GetNbDiagnostics() const { return _Diagnostics.Size(); }
  HyxGeomNurbsDiagType GetDiagnostic(int position) const {
    return static_cast<HyxGeomNurbsDiagType>(_Diagnostics[position]);
  }

  // These lists belong to the analysis. Each one is null if nothing was found for it.

  // The arcs that have collapsed.
  HyxRawCollint* GetINumOfDegeneratedArcsOrPatchs() { return OrNull(_DegeneratedArcs); }
  // For arc a, -(a + 1) stands for a null tangent at its start, and a + 1 for one at its end.
  HyxRawCollint* GetINumOfArcsOrPatchsWithNullTangents() { return OrNull(_NullTangentArcs); }
  // The parameters of inner cusps, measured like the knots. The list is emptied if a single form has a cusp at a
  // junction. Where the curve passes close by one of its ends, the end may be listed too.
  HyxRawColldouble* GetILParamInnerCusp() { return OrNull(_InnerCuspParameters); }

  // Gives 1 if the first form has collapsed, 2 if the last one has, 3 for both, and else 0. It always answers 0.
  int GetDegenBorderInfo(int& info) const {
    info = _DegenBorderInfo;
    return 0;
  }
  // Gives two new arrays, which the caller frees with std::free. Arc a of form f has the index f * arcs + a. The flag
  // is 0 where its tangent was found to be null, and else 1. It always answers 0.
  int GetTgtAtArcExtremities(int*& start, int*& end) const;

  // Lengths after Run, as its checks measure them: on the polygon of the halved arc, which is a little longer than the
  // arc itself. They answer 0, or else a status of HyxFrFBezierSubdivision; before Run they answer 1. An arc or a form
  // that doesn't exist is fatal.
  int GetArcLengthApprox(int form, int arc, double& length);
  // Gives a new array of one length for each arc, which the caller frees with std::free, whatever the answer is.
  int GetAllArcLengthApprox(int form, double*& lengths);
  // Gives the sum over all arcs.
  int GetCrvLengthApprox(int form, double& length);

  // Does nothing.
  void CreateDebugDiagnostic(int, int, int, int, int, int, int, int, int, HyxNurbsCurve*&) {}

protected:
  // The single checks of Run, for analyses of other kinds. They may be made before Run, after it or without it, and
  // need no other check before them. They answer 0, whatever they find, or else what Run would answer, and then the
  // finding means nothing. An arc or a form that doesn't exist is fatal.

  // Gives 1 if the arc has collapsed, 0 if its ends lie apart, and -1 if they coincide though the arc has a length.
  int CheckLengthDegenerated(int form, int arc, int& isShort);
  // Gives 1 for a null tangent at the start of the arc, 2 for one at its end, 3 for both, and else 0. The limit is the
  // ratio of the derivative, on an arc over [0, 1], to the length of the arc. A collapsed arc gives 3.
  int CheckTgtOnExtremities(int form, int arc, int& nullTangents);
  // Gives the same, but for the limit of the derivative by the parameter of the curve, whatever the length is. Answers
  // 1 for knots that are closer than AbsoluteEpsilon.
  int CheckTgtOnExtremitiesWhithGoodParam(int form, int arc, int& nullTangents);

  // These give 1 if the fault is there, and else 0.

  int CuspDetectionOnBezierArc(int form, int arc, int& hasCusp);
  // The junction is the one with the arc before, so the first arc has none.
  int CuspAtArcJunction(int form, int arc, int& hasCusp);
  int BadParametrisation(int form, int arc, int& isBad);
  int ArcOutsidePelnoSpace(int form, int arc, int& isOutside);
  int CheckMicroCurvature(int form, int arc, int& hasTinyBend);
  // Looks at all arcs of all forms.
  int CheckGlobalLength(int& isShort);

private:
  // One arc of one form, and what the checks have found there.
  struct Case {
    bool HasNullTangent() const { return hasNullStart || hasNullEnd; }

    int form, arc;
    std::optional<double> polygonLength = {};   // once it was measured
    bool areEndsApart = false, isShort = false;
    bool hasNullStart = false, hasNullEnd = false;
    bool hasInnerCusp = false, hasCuspAtStart = false;
    bool isBadlyParametrised = false, isOutOfSpace = false;
    bool hasTinyBend = false;
  };

  // What is known of all arcs so far.
  struct Summary {
    std::array<int, HyxCrvNurbsSpecDiagnostic::CheckCount> counts = {};   // how often each fault was found
    bool isFirstFormShort = false, isLastFormShort = false;   // if that is checked: no arc has its ends apart
  };

  template <class List> static List* OrNull(std::optional<List>& list) { return list ? &*list : nullptr; }

  const HyxTolerance& FormTolerance() const;
  const HyxTolerance& FactoryTolerance() const;   // the default one without a factory
  std::array<double, HyxCrvNurbsSpecDiagnostic::CheckCount> OwnLimits() const;
  bool IsOn(HyxGeomNurbsDiagType check) const { return _SpecDiag->_SpecTypes[check] != HyxSpecNotChecked; }

  void TakeBezierPoints();
  size_t IndexOf(int form, int arc) const { return static_cast<size_t>(form) * _NbArcs + arc; }
  std::span<const HyxMathPoint> PointsOf(int form, int arc) const {
    return std::span(_BezierPoints).subspan(IndexOf(form, arc) * (_Degree + 1), _Degree + 1);
  }
  bool TurnsSharper(std::span<const HyxMathPoint> polygon, double cosine) const;

  // An int that is answered is 0, or else the answer of Run.

  int CheckArc(int arc, Summary&);
  int RunAllChecks(Case&);
  int RunChosenChecks(Case&, Summary&, std::vector<double>& innerCusps);
  int CheckBorderForms(Summary&);

  Case StartCase(int form, int arc);   // for a single check
  int FindCollapse(Case&);
  int FindNullTangents(Case&);
  int FindInnerCusp(Case&);
  void FindCuspAtStart(Case&) const;
  int FindBadParametrisation(Case&);
  void FindPointsOutside(Case&) const;
  int FindTinyBend(Case&);

  // The lengths of the derivatives at the start and at the end of the arc, on an arc over [0, 1].
  std::pair<double, double> EndSpeeds(const Case&) const;
  double PolygonLength(Case&) const;
  double ArcLength(const Case& found) const { return _ArcLengths[IndexOf(found.form, found.arc)]; }
  // Halves the arc and measures it, but not if its length is known: _SubdividedPoints stay as they are then.
  int SubdArcAndEstimateLength(int form, int arc);
  void ForgetArcLengths();

  // The search that also gives the parameters of inner cusps.
  int ListInnerCusps(Case&, std::vector<double>& parameters);
  void AppendInnerCusps(int form, int arc, std::vector<double>& parameters);
  void CountTips(int form, int arc, const HyxMathPoint& start, const HyxMathPoint& end);
  void AddTips();
  void CompleteInnerCusps(Summary&);

  static constexpr int CannotCheck = 1;   // a status of Run
  static constexpr double UnknownLength = -1;

  const HyxMathNurbsMultiForm* _MultiForm;
  const HyxGeoFactory* _Factory;
  HyxControlPointSupport _Support;
  const HyxCrvNurbsSpecDiagnostic* _SpecDiag = nullptr;
  std::array<double, HyxCrvNurbsSpecDiagnostic::CheckCount> _Limits;
  int _Degree, _NbArcs, _NbForms;
  bool _IsScaledLevel;
  bool _ListsInnerCusps = false;
  int _SubdivisionDepth;

  std::vector<HyxMathPoint> _BezierPoints;       // degree + 1 for each arc of each form; none before Run
  std::vector<HyxMathPoint> _SubdividedPoints;   // of the arc that is examined, once it was halved
  std::vector<double> _ArcLengths;               // UnknownLength until it was measured
  std::vector<size_t> _MeasuredArcs;             // the indices of the known lengths
  std::vector<int> _StartTangentFlags, _EndTangentFlags;
  int _StartTipCount = 0, _EndTipCount = 0;   // legs that come back to an end of the curve

  HyxRawCollint _Diagnostics;
  std::optional<HyxRawCollint> _DegeneratedArcs, _NullTangentArcs;
  std::optional<HyxRawColldouble> _InnerCuspParameters;
  int _DegenBorderInfo = 0;
};

#pragma once
#include "HyxListOfHyxGeometries.h"
#include "HyxQelGeometryOfAnyone.h"
#include <cstddef>

class HyxCell;
class HyxEdgeCurve;
class HyxMacroPoint;
class HyxPointOnEdgeCurve;
class HyxSoftwareConfiguration;

// A vertex or an edge of a body, with the macro point or the edge curve that carries it. That geometry is *fat* when it
// holds points or curves on more supports than are needed there: on faces that the body no longer has, for instance.
// The analysis tells whether it is, which of its points or curves are useful, and gives a lighter geometry to take its
// place.
class HyxQelGeometryOfFatAble : public HyxQelGeometryOfAnyone {
public:
  HyxDeclareClassPool(HyxQelGeometryOfFatAble, 10, hyxqelPoolTEMP)

  // The orientation is 1 when the geometry runs as the cell does, and -1 when it runs against it. Without a cell, the
  // record is of the geometry alone; one of the two must be given.
  HyxQelGeometryOfFatAble(HyxCell*, HyxGeometry*, short orientation);
  // Takes over what is known but the supports.
  HyxQelGeometryOfFatAble(const HyxQelGeometryOfFatAble&);

  // What IsLocallyFat answers, combined with |.
  enum Fatness { Light = 0, Fat = 1, NonDatumModelisation = 2 };

  // Analyses the geometry if that hasn't been done, or if `useless` is given.
  //
  //   usefulSupports  the HyxSurface and HyxCurve whose points and curves are needed; null stands for none
  //   replacement     gets the geometry to take instead, or null when this one isn't fat. The caller owns a new one as
  //                   any object of the factory. Null asks for none
  //   cellType        the type that the cell must have; another cell isn't fat
  //   useless         gets the points or the curves that aren't needed, behind what it holds; null asks for none
  //   withEdges       whether edge curves are analysed; without it they aren't fat
  short IsLocallyFat(HyxSoftwareConfiguration*, const HyxQelHashTable* usefulSupports, HyxGeometry** replacement,
                     unsigned cellType, HyxListPtrHyxGeometry* useless, unsigned char withEdges);

  HyxCell* GetCell() const;   // may be null
  HyxGeometry* GetGeometry() const { return _state.geometry; }
  short GetGeometryOrientation() const { return _state.orientation; }

  // Every point or curve that the analyses have met. Null stands behind each group: the curves of a nested edge curve,
  // and those of an analysis.
  const HyxListPtrHyxGeometry& GetSupportsSeen() const { return _supportsSeen; }
  // The points or curves that are needed, the best one first. More may be added before the analysis.
  HyxListPtrHyxGeometry& GetUsefulSupports() { return _usefulSupports; }

  short ContainsNonDatumModelisation() const { return _state.containsNonDatum; }
  void SetContainsNonDatumModelisation() { _state.containsNonDatum = true; }

  // What the simplification of an edge curve has made beside the curve. Each argument may be null.
  void GetNewPOECs(HyxPointOnEdgeCurve** first, HyxPointOnEdgeCurve** second) const;
  void SetSimplifiedContainer(HyxGeometry* replacement) { _state.replacement = replacement; }

  // Why the cell counts as light although its geometry is fat.
  enum OverrideReason : unsigned {
    NoReason = 0,
    HasFatSymptoms = 0x1,   // the analysis has found it fat
    LyingOnLink = 0x2,
    EdgeInWire = 0x4,
    CurveNeededInOtherEdge = 0x8,
    CurveNotSimplifiable = 0x10,
    CanonicCurves = 0x20
  };
  void AddOverrideFatStatusReason(unsigned reason);   // NoReason forgets all reasons
  unsigned GetOverrideFatStatusReason() const { return _state.reasons; }
  void DumpOverrideFatStatusReason(HyxQelOutput&) const;

  void Dump(HyxQelOutput&) const override;
  HyxQelGeometryOfFatAble* GetFatAble() override { return this; }

private:
  struct CurvesOfEdge;

  void Analyse(const HyxQelHashTable* usefulSupports, unsigned cellType, HyxListPtrHyxGeometry* useless,
               bool withEdges);
  void AnalysePoints(const HyxMacroPoint&, const HyxQelHashTable* usefulSupports, HyxListPtrHyxGeometry* useless);
  void AnalyseCurves(const HyxEdgeCurve&, const HyxQelHashTable* usefulSupports, HyxListPtrHyxGeometry* useless);
  void PutReferenceFirst(const HyxEdgeCurve&);
  void TakeCanonicCurves(const CurvesOfEdge&);
  bool IsUseful(const HyxGeometry* support) const { return _usefulSupports.Locate(support) != 0; }

  HyxGeometry* Replace(HyxSoftwareConfiguration*);
  HyxGeometry* ReplacePoint(const HyxMacroPoint&);
  HyxGeometry* ReplaceCurve(HyxEdgeCurve*, HyxSoftwareConfiguration*);

  struct State {
    HyxGeometry* geometry;
    short orientation;
    bool isAnalysed = false, isFat = false, isReplaced = false, containsNonDatum = false;
    HyxGeometry* replacement = nullptr;
    HyxPointOnEdgeCurve *firstPoint = nullptr, *secondPoint = nullptr;
    unsigned reasons = NoReason;
    unsigned char ofSimplification[16] = {};   // for the library that simplifies edge curves
  };

  State _state;
  HyxListPtrHyxGeometry _supportsSeen, _usefulSupports;
};

// A list of such records, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxQelGeometryOfFatAble : public HyxListPtr<HyxQelGeometryOfFatAble> {
public:
  using HyxListPtr::HyxListPtr;
};

// Records by their geometries and cells, one for each such pair. It owns none of them. A record without a cell equals
// every one of the same geometry.
class HyxQelGeometryOfFatAbleHashTable : HyxQelHashTable {
public:
  HyxDeclareClassPool(HyxQelGeometryOfFatAbleHashTable, 2, hyxqelPoolTEMP)

  explicit HyxQelGeometryOfFatAbleHashTable(int estimatedSize);

  // Both answer 1, or 0 if an equal record is there already, or none. Null raises HyxFatalError.
  int Insert(HyxQelGeometryOfFatAble*);
  int Remove(HyxQelGeometryOfFatAble*);

  // Gives all records of the geometry, and answers their number.
  int LocateAllFatAbleWithContainer(const HyxGeometry*, HyxListPtrHyxQelGeometryOfFatAble&) const;
};

/*
 * Finds out whether the geometry of a vertex or an edge carries points or curves that nothing
 * needs, and builds a lighter one. IsLocallyFat is the way in: Analyse sorts the parts of a macro
 * point or an edge curve and leaves those to keep in _usefulSupports, from which Replace then
 * builds the new geometry. Answer, replacement and reasons stay in _state, so later calls can
 * reuse them. A reason to override turns a fat result into a light one. The hash table at the end
 * finds such records by geometry and cell.
 */
#include "HyxQelGeometryOfFatAble.h"
#include "HyxCartesianPoint.h"
#include "HyxCell.h"
#include "HyxEdgeCurve.h"
#include "HyxGeoFactory.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxMacroPoint.h"
#include "HyxPCurve.h"
#include "HyxPointOnEdgeCurve.h"
#include "HyxPointOnSurface.h"
#include "HyxQelCleanerSwitches.h"
#include "HyxQelDebug.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxQelTransaction.h"
#include "HyxQelValidObject.h"
#include "HyxQelnull.h"
#include "HyxSettings.h"
#include "HyxSurface.h"
#include <cstdint>

namespace {

// The surface or the curve that the point lies on, or null.
const HyxGeometry* SupportOf(const HyxPoint& point) {
  if (point.IsATypeOf(HyxPointOnSurfaceType)) return static_cast<const HyxPointOnSurface&>(point).GetSurface();
  if (point.IsATypeOf(HyxPointOnCurveType)) return static_cast<const HyxPointOnCurve&>(point).GetCurve();
  return nullptr;
}

// The surface of a p-curve, or null for any other geometry.
const HyxGeometry* SurfaceOf(const HyxGeometry* curve) {
  return curve && curve->IsATypeOf(HyxPCurveType) ? static_cast<const HyxPCurve*>(curve)->GetSurface() : nullptr;
}

bool IsPlane(const HyxGeometry* support) { return support && support->IsATypeOf(HyxPlaneType); }
bool IsCartesian(const HyxPoint& point) { return point.IsATypeOf(HyxCartesianPointType); }

bool IsCanonic(const HyxGeometry* surface) {
  constexpr HyxGeometricType types[] = {HyxCylinderType, HyxSphereType, HyxConeType, HyxTabulatedCylinderType,
                                        HyxRevolutionSurfaceType};
  return surface && std::ranges::any_of(types, [&](HyxGeometricType type) { return surface->IsATypeOf(type); });
}

bool Contains(const HyxQelHashTable* supports, const HyxGeometry* support) {
  return supports && support && supports->Locate(const_cast<HyxGeometry*>(support));
}

int CountCartesian(const HyxMacroPoint& macroPoint) {
  int count = 0;
  for (int rank = 1; rank <= macroPoint.GetNumberOfPoints(); ++rank) count += IsCartesian(*macroPoint.GetPoint(rank));
  return count;
}

// Moves the support to the front of the list. Answers whether it is in the list.
bool PutFirst(HyxListPtrHyxGeometry& supports, HyxGeometry* support) {
  if (!supports.RemoveValue(support)) return false;
  supports.InsertAt(1, support);
  return true;
}

void DumpSupports(HyxQelOutput& out, const char* title, const auto& supports) {
  out << title << supports.Size() << "\n";
  for (int rank = 1; rank <= supports.Size(); ++rank) {
    out << " [ " << rank << " ]  = ";
    HyxQelName(supports[rank], out) << "\n";
  }
}

}

// The curves of an edge curve, each once. Those of a nested one follow it, with a null behind them.
struct HyxQelGeometryOfFatAble::CurvesOfEdge {
  explicit CurvesOfEdge(const HyxEdgeCurve& edgeCurve) { Add(edgeCurve); }

  // If E holds P1, N and P2, and the nested N holds P3 and P4, the list is P1, N, P3, P4, null,
  // P2, null. Whoever walks it must expect the nulls.
  void Add(const HyxEdgeCurve& edgeCurve) {
    for (HyxCurve* curve = edgeCurve.Next(nullptr); curve; curve = edgeCurve.Next(curve)) {
      if (list.Locate(curve)) continue;
      list.Append(curve);
      pCurveCount += curve->IsATypeOf(HyxPCurveType) != 0;
      if (const HyxEdgeCurve* const nested = HyxAsEdgeCurve(curve)) Add(*nested);
    }
    list.Append(nullptr);
  }

  HyxListPtrHyxGeometry list;
  int pCurveCount = 0;
};

HyxQelGeometryOfFatAble::HyxQelGeometryOfFatAble(HyxCell* cell, HyxGeometry* geometry, short orientation)
    : HyxQelGeometryOfAnyone(cell ? cell : geometry), _state{.geometry = geometry, .orientation = orientation} {}

HyxQelGeometryOfFatAble::HyxQelGeometryOfFatAble(const HyxQelGeometryOfFatAble& other)
    : HyxQelGeometryOfAnyone(other), _state(other._state) {}

// The analysis runs once and its answer is kept, so the supports, cell type and withEdges of later
// calls have no effect. Only a call with a list for useless parts runs it again, because that list
// isn't kept.
short HyxQelGeometryOfFatAble::IsLocallyFat(HyxSoftwareConfiguration* configuration,
                                            const HyxQelHashTable* usefulSupports, HyxGeometry** replacement,
                                            unsigned cellType, HyxListPtrHyxGeometry* useless,
                                            unsigned char withEdges) {
  if (!_state.isAnalysed || useless) Analyse(usefulSupports, cellType, useless, withEdges);
  if (replacement) {
    if (_state.isFat && !_state.isReplaced) {
      // Set before the call, so that Replace isn't tried again if it throws. A later call then
      // finds the geometry fat without a replacement, which is the case handled below.
      _state.isReplaced = true;
      _state.replacement = Replace(configuration);
    }
    *replacement = _state.isFat ? _state.replacement : nullptr;
    if (_state.isFat && !*replacement) {
      if (HyxQelTransaction::TrueSearch(HyxQelTransaction::SeveralCopyPastes)) return Light;
      HyxQelnull();
    }
  }
  return short((_state.isFat ? Fat : Light) | (_state.containsNonDatum ? NonDatumModelisation : 0));
}

HyxCell* HyxQelGeometryOfFatAble::GetCell() const {
  return GetObject()->IsATypeOf(HyxCellType) ? static_cast<HyxCell*>(GetObject()) : nullptr;
}

// ReplaceCurve sets these points, so they mean something only after IsLocallyFat was asked for a
// replacement and the edge curve was simplified.
void HyxQelGeometryOfFatAble::GetNewPOECs(HyxPointOnEdgeCurve** first, HyxPointOnEdgeCurve** second) const {
  if (first) *first = _state.firstPoint;
  if (second) *second = _state.secondPoint;
}

void HyxQelGeometryOfFatAble::AddOverrideFatStatusReason(unsigned reason) {
  // Reasons add up, and each makes the answer light. NoReason clears them all but doesn't bring
  // back a fat answer.
  _state.reasons = reason == NoReason ? NoReason : _state.reasons | reason;
  if (reason != NoReason) _state.isFat = false;
}

void HyxQelGeometryOfFatAble::DumpOverrideFatStatusReason(HyxQelOutput& out) const {
  constexpr const char* texts[] = {" HAS FAT SYMPTOMS",       " LyingOnLink",  " EdgeInWire", " CurveOKInOtherEdge",
                                   " EdgeCrvNotSimplifiable", " CanonicCurves"};
  if (_state.reasons == NoReason) out << " none\n";
  // Text n belongs to bit n, so a new reason needs its text at the same place. Reasons of 33, bits
  // 0 and 5, give HAS FAT SYMPTOMS and CanonicCurves.
  for (size_t bit = 0; bit < std::size(texts); ++bit)
    if (_state.reasons >> bit & 1) out << texts[bit];
}

void HyxQelGeometryOfFatAble::Dump(HyxQelOutput& out) const {
  HyxQelGeometryOfAnyone::Dump(out);
  if (_state.isAnalysed) {
    if (_state.containsNonDatum) out << " Contains Non Datum Data\n";
    out << " Fatness analysis done : " << (_state.isFat ? "FatGeometrySupport" : "Light") << "\n";
    if (_state.replacement) {
      out << "Appropriate result has been computed : ";
      HyxQelName(_state.replacement, out) << "\n";
    }
    for (const HyxPointOnEdgeCurve* const point : {_state.firstPoint, _state.secondPoint})
      if (point) HyxQelName(point, out) << "\n";
  }
  HyxListPtrHyxIQelObject used;
  if (_state.geometry) _state.geometry->GetLinks(used, HyxQelDirectLinks);
  DumpSupports(out, "Used geometric supports = ", used);
  DumpSupports(out, "Useful geometric supports = ", _usefulSupports);
}

void HyxQelGeometryOfFatAble::Analyse(const HyxQelHashTable* usefulSupports, unsigned cellType,
                                      HyxListPtrHyxGeometry* useless, bool withEdges) {
  // Set before the tests below, so a cell of another type than cellType also counts as analysed,
  // and light.
  _state.isAnalysed = true;
  _state.isFat = false;
  const HyxGeometry* const geometry = _state.geometry;
  const HyxCell* const cell = GetCell();
  if (!geometry || !cell || !cell->IsATypeOf(cellType)) return;
  if (!cell->IsATypeOf(HyxVertexType) && !cell->IsATypeOf(HyxEdgeType)) return;

  // Without the table no support counts as needed. Of points not yet taken as useful, only those
  // on a plane then are, and of curves the reference curve and perhaps a canonic one.
  if (HyxSettings::Get().HyxQelFatWithoutUsefullSupport) usefulSupports = nullptr;
  if (geometry->IsATypeOf(HyxMacroPointType))
    AnalysePoints(static_cast<const HyxMacroPoint&>(*geometry), usefulSupports, useless);
  else if (geometry->IsATypeOf(HyxEdgeCurveType) && withEdges && HyxQelCleanerFatEdgeIsActive())
    AnalyseCurves(static_cast<const HyxEdgeCurve&>(*geometry), usefulSupports, useless);
}

// A point is useful on a support that is needed, and always on a plane. One cartesian point beside useful ones makes
// nothing fat: it tells where the vertex lies.
void HyxQelGeometryOfFatAble::AnalysePoints(const HyxMacroPoint& macroPoint, const HyxQelHashTable* usefulSupports,
                                            HyxListPtrHyxGeometry* useless) {
  int uselessCount = 0;
  const HyxPoint* firstUseless = nullptr;
  for (int rank = 1; rank <= macroPoint.GetNumberOfPoints(); ++rank) {
    HyxPoint* const point = macroPoint.GetPoint(rank);
    _supportsSeen.Append(point);
    if (IsUseful(point)) continue;
    const HyxGeometry* const support = SupportOf(*point);
    if (Contains(usefulSupports, support) || IsPlane(support)) {
      _usefulSupports.Append(point);
      continue;
    }
    ++uselessCount;
    if (!firstUseless) firstUseless = point;
    if (useless) useless->Append(point);
  }
  if (uselessCount == 0) return;

  // A cartesian point beside a point on a needed surface gives one useless point, and the vertex
  // stays light. Two cartesian points, or a useless point on a surface, make it fat.
  const bool isOnlyPlace = uselessCount == 1 && IsCartesian(*firstUseless) && CountCartesian(macroPoint) == 1;
  _state.isFat = !isOnlyPlace;
  // A useful point that the macro point lacks can only get in through a replacement, so it makes
  // the vertex fat even if the one useless point just tells the place.
  for (HyxGeometry* const useful : _usefulSupports) {
    HyxQelValidObject(useful, HyxPointType);
    if (!macroPoint.IsContaining(static_cast<const HyxPoint*>(useful))) _state.isFat = true;
  }
}

void HyxQelGeometryOfFatAble::AnalyseCurves(const HyxEdgeCurve& edgeCurve, const HyxQelHashTable* usefulSupports,
                                            HyxListPtrHyxGeometry* useless) {
  // The order matters: the reference curve comes first, then the p-curves on needed surfaces, and
  // the canonic curves last, since they are taken only if a single curve is useful by then.
  PutReferenceFirst(edgeCurve);
  const CurvesOfEdge curves(edgeCurve);
  _supportsSeen.Append(curves.list);
  for (HyxGeometry* const curve : curves.list)
    if (Contains(usefulSupports, SurfaceOf(curve)) && !IsUseful(curve)) _usefulSupports.Append(curve);
  TakeCanonicCurves(curves);

  for (HyxGeometry* const curve : curves.list) {
    if (!curve || IsUseful(curve)) continue;
    _state.isFat = true;
    // A nested edge curve makes the edge fat but isn't reported itself, as its own curves stand in
    // the list too.
    if (useless && !curve->IsATypeOf(HyxEdgeCurveType)) useless->Append(curve);
  }
  if (_state.reasons == NoReason) return;
  // Take p-curves on a plane and on a cylinder that isn't needed, and a line, with the first as
  // reference. The cylinder's curve is kept for the reason CanonicCurves, the line sets isFat, and
  // the answer becomes light with HasFatSymptoms added.
  if (_state.isFat) _state.reasons |= HasFatSymptoms;
  _state.isFat = false;
}

// The reference curve is useful, and with the setting HyxQelFatAbleIsFatNoRefCurve only if nothing else is.
void HyxQelGeometryOfFatAble::PutReferenceFirst(const HyxEdgeCurve& edgeCurve) {
  // The reference of an edge curve may be an edge curve itself, so the loop goes down to a curve
  // that isn't one.
  HyxCurve* reference = edgeCurve.GetRefCurve();
  while (const HyxEdgeCurve* const nested = HyxAsEdgeCurve(&HyxRequired(reference))) reference = nested->GetRefCurve();
  if (PutFirst(_usefulSupports, reference)) return;
  // The curves on needed surfaces aren't added yet, so only what the list held before this
  // analysis counts here.
  if (!HyxSettings::Get().HyxQelFatAbleIsFatNoRefCurve || _usefulSupports.Size() == 0)
    _usefulSupports.InsertAt(1, reference);
}

// Where a plane meets a canonic surface, the curve on the latter is kept beside the one on the plane.
void HyxQelGeometryOfFatAble::TakeCanonicCurves(const CurvesOfEdge& curves) {
  if (HyxQelFatEdgeCanonic() || curves.pCurveCount != 2) return;
  if (_usefulSupports.Size() != 1 || !IsPlane(SurfaceOf(_usefulSupports[1]))) return;
  for (HyxGeometry* const curve : curves.list) {
    if (IsUseful(curve) || !IsCanonic(SurfaceOf(curve))) continue;
    _usefulSupports.Append(curve);
    AddOverrideFatStatusReason(CanonicCurves);
  }
}

// Analyse sets isFat only for a cell with a macro point or an edge curve, so the cell is there,
// and what isn't a macro point can be cast to an edge curve.
HyxGeometry* HyxQelGeometryOfFatAble::Replace(HyxSoftwareConfiguration* configuration) {
  if (_state.geometry->IsATypeOf(HyxMacroPointType))
    return ReplacePoint(static_cast<const HyxMacroPoint&>(*_state.geometry));
  return ReplaceCurve(static_cast<HyxEdgeCurve*>(_state.geometry), configuration);
}

HyxGeometry* HyxQelGeometryOfFatAble::ReplacePoint(const HyxMacroPoint& macroPoint) {
  constexpr unsigned char throwIfNone = 0;
  HyxGeoFactory& factory = HyxRequired(GetCell()->GetContainer(throwIfNone, HyxQelExplicit));
  HyxMacroPoint* const lighter = factory.CreateMacroPoint();
  // With nothing to keep, as for two cartesian points, one cartesian point at the place of the
  // macro point stands for them all.
  if (_usefulSupports.Size() == 0) {
    lighter->Append(factory.CreateCartesianPoint(macroPoint.GetX(), macroPoint.GetY(), macroPoint.GetZ()));
    return lighter;
  }
  // The first point of the macro point leads if it is useful, otherwise the last one if that is.
  // Of A, B and C with B and C useful, the new one holds C, then B.
  if (!PutFirst(_usefulSupports, macroPoint.GetPoint(1)))
    PutFirst(_usefulSupports, macroPoint.GetPoint(macroPoint.GetNumberOfPoints()));
  for (HyxGeometry* const useful : _usefulSupports) {
    HyxQelValidObject(useful, HyxPointType);
    lighter->Append(static_cast<HyxPoint*>(useful));
  }
  return lighter;
}

// Without a library that simplifies edge curves, the curve stays.
HyxGeometry* HyxQelGeometryOfFatAble::ReplaceCurve(HyxEdgeCurve* edgeCurve, HyxSoftwareConfiguration* configuration) {
  HyxEdgeCurve* lighter = nullptr;
  HyxPointOnEdgeCurve *first = nullptr, *second = nullptr;
  short orientation = 0;
  unsigned char unread = 0, alsoUnread = 0;
  const bool isSimplified = _usefulSupports.Size() > 0 &&
                            HyxQelDebug::SimplifyEdgeCurve(configuration, this, &lighter, &orientation, &unread, &first,
                                                           &second, &alsoUnread, _state.ofSimplification, nullptr);
  // The caller then gets Fat together with the geometry it already has, so it must compare the two
  // before it replaces anything.
  if (!isSimplified) return edgeCurve;
  if (!lighter || !first || !second || lighter == edgeCurve) HyxQelnull();
  _state.orientation = orientation;
  _state.firstPoint = first;
  _state.secondPoint = second;
  return lighter;
}

HyxQelGeometryOfFatAbleHashTable::HyxQelGeometryOfFatAbleHashTable(int estimatedSize)
    : HyxQelHashTable(
          [](void* record) { return HashKeyFunction(static_cast<HyxQelGeometryOfFatAble*>(record)->GetGeometry()); },
          [](void* a, void* b) {
            const auto& first = *static_cast<HyxQelGeometryOfFatAble*>(a);
            const auto& second = *static_cast<HyxQelGeometryOfFatAble*>(b);
            // A record without a cell equals those of every cell with the same geometry, while
            // records of two different cells differ. That is why the key is made from the geometry
            // alone: equal records must have equal keys.
            const bool isSameCell = !first.GetCell() || !second.GetCell() || first.GetCell() == second.GetCell();
            return int(first.GetGeometry() != second.GetGeometry() || !isSameCell);
          },
          estimatedSize) {}

int HyxQelGeometryOfFatAbleHashTable::Insert(HyxQelGeometryOfFatAble* record) {
  return HyxQelHashTable::Insert(&HyxRequired(record));
}

int HyxQelGeometryOfFatAbleHashTable::Remove(HyxQelGeometryOfFatAble* record) {
  return HyxQelHashTable::Remove(&HyxRequired(record));
}

int HyxQelGeometryOfFatAbleHashTable::LocateAllFatAbleWithContainer(const HyxGeometry* geometry,
                                                                    HyxListPtrHyxQelGeometryOfFatAble& found) const {
  found.RemoveAll();
  if (Size() == 0) return 0;
  const unsigned key = HashKeyFunction(const_cast<HyxGeometry*>(&HyxRequired(geometry)));
  // Records of several cells can share one geometry, so the walk takes every item with this key.
  // Other geometries may have the same key, hence the test in the loop.
  for (void* item = KeyLocate(key); item; item = KeyNext(item)) {
    auto* const record = static_cast<HyxQelGeometryOfFatAble*>(item);
    if (record->GetGeometry() == geometry) found.Append(record);
  }
  return found.Size();
}

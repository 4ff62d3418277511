/*
 * Lets the data of an application act as a surface: points, equations, offsets and moves are asked
 * of the data, and the answers are put into the form that the base classes use. The constructor
 * first takes the data and notes its arcs in _u and _v, and then checks the limits and one point.
 * Evaluation goes through these arcs, which ReadArcs renews from the data. Copies and stored
 * objects carry the arcs themselves, so they don't need the data for them.
 */
#include "HyxForeignSurfaceQel.h"
#include "HyxAdapter.h"
#include "HyxCurveAsShape.h"
#include "HyxIForeignSurface.h"
#include "HyxMathFunctionXY.h"
#include "HyxMovement.h"
#include "HyxSurEvalLocal.h"

HyxForeignSurfaceQel::HyxForeignSurfaceQel(HyxQelContainer* container) : HyxForeignQel(container) {
  EmbedInterface<HyxSurfaceAdapter<HyxIForeignSurface, HyxForeignSurfaceQel>>(this);
}

HyxForeignSurfaceQel::HyxForeignSurfaceQel(HyxQelContainer* container, HyxForeignSurfaceData* data)
    : HyxForeignSurfaceQel(container) {
  Define(data);
  HyxSurLimits limits;
  data->GetLimits(limits);
  // Define comes before this, so the limits of the data are checked against ranges that it has
  // told already.
  InitLimits(CheckedRanges(limits, GetMaxRanges()));
  const auto [u, v] = GetRanges();
  // One evaluation in the middle makes data that gives an invalid point fail here. With u from 0
  // to 4 and v from 0 to 2 it is the point at (2, 1).
  CheckPoint(PointAt({u.At(0.5), v.At(0.5)}), HyxRaiseIfInvalid);
}

void HyxForeignSurfaceQel::ReadArcs() {
  const HyxForeignSurfaceData& data = GetData();
  _u.SetKnots(*this, data.GetKnotVectorU());
  _v.SetKnots(*this, data.GetKnotVectorV());
  HyxSurLimits maximal;
  data.GetMaxLimits(maximal);
  const auto [u, v] = RangesOf(maximal);
  _u.SetRange(u, data.IsPeriodicU());
  _v.SetRange(v, data.IsPeriodicV());
}

void HyxForeignSurfaceQel::EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet& jet) const {
  const HyxSurEvalCommand ordered(HyxCommandUpTo(order).GetMask());
  HyxSurEvalLocal values(ordered);
  GetData().EvalLocal({_u.InFirstPeriod(u), _v.InFirstPeriod(v), GetParamReference()}, ordered, values);
  for (int i = 0; i < HyxMathJetSize(order); ++i) {
    // The values of the data have the normal among the derivatives, and the jet has no place for
    // it. So entries from that place on are read one further along.
    const double* const value = values.GetValue(i < HyxSurEvalCommand::Normal ? i : i + 1);   // there is a normal too
    jet.values[i] = {value[0], value[1], value[2]};
  }
}

unsigned char HyxForeignSurfaceQel::IsConfused(const HyxMathTransformation& move, const HyxSurface* other,
                                               HyxMathTransformation2D* map) const {
  const bool isForeignToo = HyxCheckPointer("Surface", other).IsATypeOf(HyxIForeignSurfaceType);
  return isForeignToo && (GetData().IsConfused(move, other, map) || HyxSurfaceQel::IsConfused(move, other, map));
}

HyxSurface* HyxForeignSurfaceQel::CreateOffset(HyxGeoFactory* factory, double offset, const HyxSurLimits& limits,
                                               HyxMathTransformation2D*& map) const {
  // The map is null before the data is asked, so a former value of the caller can't pass for an
  // answer.
  map = nullptr;
  if (HyxSurface* const surface = GetData().CreateOffset(factory, offset, limits, map)) return surface;
  return HyxSurfaceQel::CreateOffset(factory, offset, limits, map);
}

HyxForeignSurfaceQel::Equations HyxForeignSurfaceQel::MakeEquations(int i, int j) const {
  HyxMathFunctionXY *x = nullptr, *y = nullptr, *z = nullptr;
  GetData().CreateLocalEquation(i, j, x, y, z);
  return TakeEquations(x, y, z);
}

void HyxForeignSurfaceQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxSurfaceQel::TakeValuesOf(source);
  Take(source, &HyxForeignSurfaceQel::_u, &HyxForeignSurfaceQel::_v);
  _u.FitTo(*this);
  _v.FitTo(*this);
}

HyxMathTransformation2D HyxForeignSurfaceQel::MoveDefinition(const HyxMovement& movement) {
  // MoveData reads the arcs again after the move, so _u and _v are those of the moved data.
  MoveData([&](HyxForeignSurfaceData& data) { data.Move3D(movement.GetManager()); });
  return {};
}

void HyxForeignSurfaceQel::StoreValues(HyxStoredValues& values) {
  _u.Store(values, *this);
  _v.Store(values, *this);
}

// The functions may be of any class. What stands for them are their values at even steps.
void HyxForeignSurfaceQel::DumpValues(HyxQelOutput& output) const {
  constexpr int steps = 3;
  _u.Dump(output);
  _v.Dump(output);
  const auto [u, v] = GetMaxRanges();
  // Without data only the arcs are dumped, since PointAt needs it. With data there are 4 by 4
  // points, at 0, 1/3, 2/3 and 1 of each range.
  for (int i = 0; i <= steps && HasData(); ++i)
    for (int j = 0; j <= steps; ++j)
      HyxDumpValue(output, "Point", PointAt({u.At(double(i) / steps), v.At(double(j) / steps)}));
}

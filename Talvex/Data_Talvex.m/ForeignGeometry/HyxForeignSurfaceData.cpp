/*
 * Evaluates a foreign surface through the equations of the surface object it is attached to, and
 * offers defaults for the remaining services. The methods for a point or for derivatives build a
 * command and go through EvalLocal, so a derived class that overrides it changes them as well.
 * Grids, boxes and invariance are left to the attached surface or to general functions. Finding
 * parameters from a point is refused with an error.
 */
#include "HyxForeignSurfaceData.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxGeometryUtilities.h"
#include "HyxGuards.h"
#include "HyxMathFunctionXY.h"
#include "HyxPLine.h"
#include "HyxSurEvalLocal.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"
#include "HyxTalvexError.h"

HyxDefineAttribute(HyxForeignSurfaceData, HyxForeignGeometryData, "InternalQelAttr", 1)

namespace {

// Gives access to the surface and stops when none is attached; the reference is not const, as some
// functions called with it need.
HyxSurface& SurfaceOf(const HyxForeignSurfaceData& data) {
  return static_cast<HyxSurface&>(HyxRequired(data.GetInterface()));
}

// The normal is built from the first derivatives, so a command for the normal alone has to compute
// order 1 instead of 0.
int OrderOf(const HyxSurEvalCommand& command) {
  return std::max(command.GetOrder(), command.IsSetToEvalNormal() ? 1 : 0);
}

// Answers the values at a position after one order has been given, as in `&HyxSurEvalCommand::OrderEvalFirstDeriv`.
HyxSurEvalLocal Evaluate(const HyxForeignSurfaceData& data, const HyxSurParam& position,
                         void (HyxSurEvalCommand::*order)()) {
  // The command starts empty and gets just the one order, so the result holds that group of values
  // and no other. Callers must read what they ordered.
  HyxSurEvalCommand command(0);
  (command.*order)();
  HyxSurEvalLocal values(command);
  data.EvalLocal(position, command, values);
  return values;
}

[[noreturn]] void Refuse(const char* method) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::InvalidMethodCall, method);
}

}

void HyxForeignSurfaceData::GetInternalMaxLimits(int i, int j, HyxSurLimits& limits) const {
  SurfaceOf(*this).GetInternalMaxLimits(i, j, limits);
}

void HyxForeignSurfaceData::EvalLocal(const HyxSurParam& position, const HyxSurEvalCommand& command,
                                      HyxSurEvalLocal& result) const {
  const int order = OrderOf(command);
  // One row for each coordinate, sized for third derivatives; a command of a higher order would
  // write past the end.
  double jets[3][HyxMathJetSize(3)];
  const HyxSurface& surface = SurfaceOf(*this);
  // The functions are fetched and used under one lock of the surface, and just the computed
  // numbers are used after it.
  HyxWhileLocked(surface, [&] {
    const HyxMathFunctionXY* coordinates[3];
    // Patch numbers choose the functions, which is why the local parameters, not the global ones,
    // go into the evaluation.
    surface.GetEquation(position.GetPatchNumberU(), position.GetPatchNumberV(), coordinates[0], coordinates[1],
                        coordinates[2]);
    for (int i = 0; i < 3; ++i)
      coordinates[i]->EvalJet(position.GetLocalParamU(), position.GetLocalParamV(), order, jets[i]);
  });

  // Gathers the same entry of the three coordinates into one vector: 0 is the point, 1 the
  // derivative in u and 2 that in v.
  const auto entry = [&](int i) { return HyxMathVector(jets[0][i], jets[1][i], jets[2][i]); };
  result.SetCommand(command);
  // Goes through all entries up to the computed order, which may be more than was ordered, as when
  // the normal needs first derivatives.
  for (int i = 0; i < HyxMathJetSize(order); ++i) {
    // The values of a result stand in the same order as those of a jet, but for the normal among them.
    const int index = i < HyxSurEvalCommand::Normal ? i : i + 1;
    // From the place of the normal on, entry k goes to index k + 1. Without that shift a second
    // derivative would land in the normal.
    const HyxMathVector value = entry(i);
    // SetValue takes the address of x and reads the three coordinates from there.
    if (command.IsSetToEval(index)) result.SetValue(index, &value.x);
  }
  if (!command.IsSetToEvalNormal()) return;
  // The order of the product sets the direction: derivatives (2, 0, 0) and (0, 3, 0) give (0, 0,
  // 6), which becomes (0, 0, 1) once divided by its length 6.
  const HyxMathVector normal = entry(1) ^ entry(2);
  const double length = normal.Norm();
  // Where the derivatives are parallel or null, as at a pole, the product has no length. It is
  // then stored as it is instead of being divided by zero.
  result.SetNormal(length > 0 ? normal / length : normal);
}

void HyxForeignSurfaceData::EvalPoint(const HyxSurParam& position, HyxMathPoint& point) const {
  point = Evaluate(*this, position, &HyxSurEvalCommand::OrderEvalPoint).GetPoint();
}

// Both derivatives come from one evaluation, so the functions are fetched once for the pair.
void HyxForeignSurfaceData::EvalFirstDeriv(const HyxSurParam& position, HyxMathVector& du, HyxMathVector& dv) const {
  const HyxSurEvalLocal values = Evaluate(*this, position, &HyxSurEvalCommand::OrderEvalFirstDeriv);
  du = values.GetFirstDerivU();
  dv = values.GetFirstDerivV();
}

// The mixed derivative is given once, as its two orders are equal for smooth functions.
void HyxForeignSurfaceData::EvalSecondDeriv(const HyxSurParam& position, HyxMathVector& duu, HyxMathVector& duv,
                                            HyxMathVector& dvv) const {
  const HyxSurEvalLocal values = Evaluate(*this, position, &HyxSurEvalCommand::OrderEvalSecondDeriv);
  duu = values.GetSecondDerivU2();
  duv = values.GetSecondDerivUV();
  dvv = values.GetSecondDerivV2();
}

void HyxForeignSurfaceData::EvalThirdDeriv(const HyxSurParam& position, HyxMathVector& duuu, HyxMathVector& duuv,
                                           HyxMathVector& duvv, HyxMathVector& dvvv) const {
  const HyxSurEvalLocal values = Evaluate(*this, position, &HyxSurEvalCommand::OrderEvalThirdDeriv);
  duuu = values.GetThirdDerivU3();
  duuv = values.GetThirdDerivU2V();
  duvv = values.GetThirdDerivUV2();
  dvvv = values.GetThirdDerivV3();
}

// A grid goes straight to the surface and does not pass through EvalLocal, so overriding that one
// has no effect here.
void HyxForeignSurfaceData::EvalMultiple(const HyxSurLimits& limits, int countU, int countV,
                                         const HyxSurEvalCommand& command, HyxSurEvalResult& result) const {
  SurfaceOf(*this).EvalMultiple(limits, countU, countV, command, result);
}

void HyxForeignSurfaceData::GetBox(const HyxSurLimits& limits, HyxMathBox& box) const {
  ComputeSurfaceBox(&SurfaceOf(*this), limits, box);
}

// The surface is compared with its own image under the move; the map tells how the parameters then
// correspond.
unsigned char HyxForeignSurfaceData::IsInvariant(const HyxMathTransformation& move,
                                                 HyxMathTransformation2D* map) const {
  return IsConfused(move, &SurfaceOf(*this), map);
}

// This and the next two have no general solution here, so a class that can invert its equations
// has to override them.
int HyxForeignSurfaceData::GetParam(const HyxMathPoint&, HyxSurParam&, const HyxSurLimits&) const {
  Refuse("HyxForeignSurfaceData::GetParam");
}
int HyxForeignSurfaceData::GetParam(const HyxMathPoint&, HyxSurParam&) const {
  Refuse("HyxForeignSurfaceData::GetParam");
}
int HyxForeignSurfaceData::GetParamOnIsopar(const HyxMathPoint&, HyxIsoParameter, const HyxSurParam&,
                                            const HyxSurParam&, double&) const {
  Refuse("HyxForeignSurfaceData::GetParamOnIsopar");
}

// Works before a surface is attached too, with one shared single-patch reference, so limits can be
// built early.
const HyxSurParamReference* HyxForeignSurfaceData::GetParamReference() const {
  static const HyxSurParamRefMonoPatch ofNoSurface;
  return GetInterface() ? SurfaceOf(*this).GetParamReference() : &ofNoSurface;
}

HyxCurve* HyxForeignSurfaceData::ExtractIsoParametricCurve(HyxIsoParameter iso, const HyxSurParam& position,
                                                           HyxGeoFactory* factory) const {
  // The curve runs over the current limits of the data from one side to the other.
  HyxSurLimits limits;
  GetLimits(limits);
  HyxSurParam start, end;
  limits.GetExtremities(start, end);
  // Moves both corners onto the iso line: with limits (0, 0) to (10, 5) and the position (4, 2), a
  // curve of constant u runs from (4, 0) to (4, 5), and one of constant v from (0, 2) to (10, 2).
  for (HyxSurParam* corner : {&start, &end}) {
    // These may refer to the corner itself, so the new parameter is built in full from both before
    // it replaces the corner.
    const HyxSurParam& u = iso == HyxIsoU ? position : *corner;
    const HyxSurParam& v = iso == HyxIsoV ? position : *corner;
    *corner = HyxSurParam(u.GetParamDataU(), v.GetParamDataV(), GetParamReference());
  }
  // A straight line in the parameters of the surface is the iso curve, whatever its shape in
  // space.
  return HyxRequired(HyxGeoFactoryProtected::GetFactoryProtectedInterface(&HyxRequired(factory)))
      .CreatePLine(start, end, &SurfaceOf(*this));
}

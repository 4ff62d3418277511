/*
 * Handles a foreign curve that lies on a surface and is described in that surface's parameters. A
 * move in space therefore changes the supporting surface and, where needed, the parameters of the
 * curve. Evaluation is passed to the attached curve once the result pointers are checked.
 */
#include "HyxForeignPCurveData.h"
#include "HyxCrvEvalCommand.h"
#include "HyxMathTransformation.h"
#include "HyxPCurve.h"
#include "HyxQelnull.h"
#include "HyxTransfoManager.h"
#include <algorithm>

HyxDefineAttribute(HyxForeignPCurveData, HyxForeignGeometryData, "InternalQelAttr", 1)

namespace {

// The reference is not const even for const data, since Move3D changes the curve through it.
HyxPCurve& CurveOf(const HyxForeignPCurveData& data) {
  return static_cast<HyxPCurve&>(HyxRequired(data.GetInterface()));
}

}

unsigned char HyxForeignPCurveData::IsInvariant(const HyxMathTransformation2D& move,
                                                HyxMathTransformation1D* map) const {
  return IsConfused(move, &CurveOf(*this), map);
}

void HyxForeignPCurveData::Move3D(HyxTransfoManager& manager) {
  HyxPCurve& curve = CurveOf(*this);
  HyxSurface* image;
  const HyxMathTransformation2D* map = nullptr;
  // The manager answers the moved surface and, if its parameters differ from the old ones, a map
  // between them; a null map means there is nothing to apply.
  manager.ComputeUV(curve.GetSurface(), image, map);
  // A surface that is its own image needs no new support.
  if (image != curve.GetSurface()) curve.SetSurface(image);
  // The map is compared coefficient by coefficient with a default transformation, so one that
  // changes nothing doesn't alter the data. The comparison is exact, and the slightest difference
  // is applied. The curve already has its new surface by then.
  if (map && !std::ranges::equal(map->c, HyxMathTransformation2D().c)) ApplyTransformation(*map);
}

void HyxForeignPCurveData::EvalUV(const HyxCrvParam& position, const HyxCrvEvalCommand& command, HyxSurParam* point,
                                  HyxMathVector2D* first, HyxMathVector2D* second, HyxMathVector2D* third) const {
  // A pointer is required just for what the command orders, so callers may leave the others null.
  // All checks come before the evaluation.
  if (command.IsSetToEvalPoint()) HyxRequired(point);
  if (command.IsSetToEvalFirstDeriv()) HyxRequired(first);
  if (command.IsSetToEvalSecondDeriv()) HyxRequired(second);
  if (command.IsSetToEvalThirdDeriv()) HyxRequired(third);
  CurveOf(*this).Eval(position, command, point, first, second, third);
}

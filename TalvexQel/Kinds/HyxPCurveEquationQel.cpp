/*
 * Keeps a curve on a surface as two functions, u(t) and v(t), over one arc with a maximal range.
 * Input is copied and checked at its limits and at sample points before the surface is held. Moves
 * do not alter a function in place: new ones are built from the functions that stood before the
 * first move, together with the map and ratio gathered since then. Reading makes the functions
 * read the new starting point.
 */
#include "HyxPCurveEquationQel.h"
#include "HyxAdapter.h"
#include "HyxInputChecks.h"
#include "HyxMathCombinationX.h"
#include "HyxMathPolynomX.h"
#include "HyxMemoryReserve.h"
#include "HyxMovement.h"
#include "HyxPCurveEquation.h"
#include "HyxStoredValues.h"

HyxPCurveEquationQel::HyxPCurveEquationQel(HyxQelContainer* container) : HyxPCurveQel(container) {
  // Both functions start as t itself. Other methods use them without a test for null, so they may
  // not be empty before values are read or taken over.
  for (auto& function : _shape.functions) function.reset(new HyxMathLinearX(0, 1));
  EmbedInterface<HyxPCurveAdapter<HyxPCurveEquation, HyxPCurveEquationQel>>(this);
}

HyxPCurveEquationQel::HyxPCurveEquationQel(HyxQelContainer* container, HyxSurface* surface, const HyxMathFunctionX* u,
                                           const HyxMathFunctionX* v, const HyxRange& limits, const HyxRange& maximal)
    : HyxPCurveQel(container, surface) {
  HyxCheckOrdered("Maximal start", maximal.low, "Maximal end", maximal.high);
  const HyxRange range = Clamped(limits, maximal, "Limits");
  HyxCheckOrdered("Start", range.low, "End", range.high);
  _shape.range = maximal;
  // The curve owns deep copies, so the caller keeps its functions and may delete them. A null
  // pointer is refused before it is duplicated.
  _shape.functions[0].reset(HyxCheckPointer("Function of u", u).DeepDuplicate());
  _shape.functions[1].reset(HyxCheckPointer("Function of v", v).DeepDuplicate());
  _shape.CheckWithin(range);
  _shape.ForEachSample(range, [&](const HyxMathPoint& uv) { HyxCheckDefiningPoint(*this, uv, surface); });
  InitLimits(range);
  EmbedInterface<HyxPCurveAdapter<HyxPCurveEquation, HyxPCurveEquationQel>>(this);
  HoldSurface(surface);
}

void HyxPCurveEquationQel::GetEquation(int arc, const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const {
  // There is only one arc, so the number is merely checked and the global equation answers for it.
  _shape.GetArcs().Check(arc);
  GetGlobalEquation(u, v);
}

unsigned char HyxPCurveEquationQel::_IsStreamable(int version, unsigned char& mustStream) const {
  unsigned char isWhole;
  mustStream =
      _shape.functions[0]->IsStreamable(version, isWhole) && _shape.functions[1]->IsStreamable(version, isWhole);
  return mustStream;
}

size_t HyxPCurveEquationQel::GetDynamicMemoryBytes() const {
  return HyxPCurveQel::GetDynamicMemoryBytes() + _shape.functions[0]->GetEstimatedMemoryBytes() +
         _shape.functions[1]->GetEstimatedMemoryBytes();
}

void HyxPCurveEquationQel::Shape::EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const {
  HyxArcs::CheckOnly(position.index);
  // Room for the value and three derivatives, so order may be 3 at most.
  double u[4], v[4];
  functions[0]->EvalJet(position.local, order, u);
  functions[1]->EvalJet(position.local, order, v);
  for (int i = 0; i <= order; ++i) jet[i] = {u[i], v[i], 0};
}

void HyxPCurveEquationQel::Shape::CheckWithin(const HyxRange& limits) const {
  for (const auto& function : functions) HyxCheckFunction("Function", *function, std::array{limits.low, limits.high});
}

// At t = ratio s, the image has the moved (u, v) of the original at s.
void HyxPCurveEquationQel::Shape::Move(const HyxShapeMove& move) {
  // The first move sets the present functions aside. Later moves start from them again, so any
  // number of moves costs one combination and one composition per function, not a growing chain.
  if (!original[0]) {
    original = functions;
    fromOriginal = {};
  }
  // The new move is applied after the former ones. Ratios 2 and then 3 give 6, so the function at
  // t takes the original at t / 6.
  fromOriginal = {move.map * fromOriginal.map, true, move.ratio * fromOriginal.ratio};
  const HyxMathFunctionX* const ofOriginal[] = {original[0].get(), original[1].get()};
  for (int i = 0; i < 2; ++i) {
    const double* const row = fromOriginal.map.Matrix.a[i];
    HyxMathFunctionX* const moved = CreateCombination(2, ofOriginal, row, fromOriginal.map.Vector[i]);
    functions[i].reset(HyxMathFunctionX::CreateCompositionXDel(moved, new HyxMathLinearX(0, 1 / fromOriginal.ratio)));
  }
  // Takes the ratio of this move alone, as the range already contains the earlier ones.
  range = {move.ratio * range.low, move.ratio * range.high};
}

void HyxPCurveEquationQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxPCurveQel::TakeValuesOf(source);
  // Must come before Take replaces the shape. While this object is locked, the former functions
  // are kept alive for those who may still hold pointers to them; otherwise they are let go.
  if (IsLocked(nullptr)) HyxMemoryReserve::Finish([&] { _formerFunctions.push_back(_shape.functions); });
  else _formerFunctions.clear();
  Take(source, &HyxPCurveEquationQel::_shape);
}

HyxMathTransformation1D HyxPCurveEquationQel::MoveDefinition(const HyxMovement& movement) {
  const HyxShapeMove move = GetShapeMove(movement);
  // Move divides by the ratio, so zero has to be refused first.
  HyxCheckLarger("Ratio", move.ratio, 0);
  _shape.Move(move);
  // The limits are not yet moved here, unlike the range of the shape, so they are scaled by hand.
  // Limits 1 to 3 with ratio 2 are checked as 2 to 6, in line with the map returned below.
  const HyxRange limits{move.ratio * GetRangeAsSet().low, move.ratio * GetRangeAsSet().high};
  _shape.CheckWithin(limits);
  _shape.ForEachSample(limits, [&](const HyxMathPoint& uv) { CheckMovedPoint(uv, movement, HyxRaiseIfInvalid); });
  return {move.ratio, 0};
}

void HyxPCurveEquationQel::StoreValues(HyxStoredValues& values) {
  values.NonEmptyRange(_shape.range);
  for (auto& function : _shape.functions) values.Function(function, GetToleranceObject());
  // Otherwise the next move would start from the functions that were there before reading.
  if (values.AreRead()) _shape.original = {};
}

void HyxPCurveEquationQel::StoreLimits(HyxStoredValues& values) {
  HyxPCurveQel::StoreLimits(values);
  // The functions are read before the limits, so only now is it known where they must hold.
  if (values.AreRead()) _shape.CheckWithin(GetRange());
}

// A function may be of any class. What stands for the two are their values at even steps.
void HyxPCurveEquationQel::DumpValues(HyxQelOutput& output) const {
  constexpr int steps = 8;
  HyxDumpValue(output, "Maximal start", _shape.range.low);
  HyxDumpValue(output, "Maximal end", _shape.range.high);
  // Nine points, both ends included: a range from 0 to 4 is sampled at 0, 0.5 and so on up to 4.
  // The cast keeps i / steps from being cut to a whole number.
  for (int i = 0; i <= steps; ++i) HyxDumpValue(output, "Point", _shape.PointAt(_shape.range.At(double(i) / steps)));
}

#include "HyxMathCombinationX.h"
#include "HyxMathMeanValue.h"
#include "HyxMathPolynomX.h"
#include "HyxMathStream.h"
#include "HyxTolerance.h"

namespace {
// Jet of the function f with f d = numerator, by Leibniz' rule. f holds the numerator's derivatives until their turn.
template <class T> void Divide(int order, T* f, const T* d) {
  f[0] = f[0] / d[0];
  if (order > 0) f[1] = (f[1] - f[0] * d[1]) / d[0];
  if (order > 1) f[2] = (f[2] - 2.0 * f[1] * d[1] - f[0] * d[2]) / d[0];
  if (order > 2) f[3] = (f[3] - 3.0 * f[2] * d[1] - 3.0 * f[1] * d[2] - f[0] * d[3]) / d[0];
}

// The polynomial that a function is, or holds for others; null if it is none.
const HyxMathPolynomX* ToPolynom(const HyxMathFunctionX& f) {
  const auto* holder = dynamic_cast<const HyxMathSingleMemoryXDel*>(&f);
  return dynamic_cast<const HyxMathPolynomX*>(holder ? &holder->GetFunction() : &f);
}
}

HyxMathCombinationX::HyxMathCombinationX(int n, const HyxMathFunctionX* const* f, const double* coef, double constant,
                                         bool isOwner)
    : HyxMathCompoundX(n, f, isOwner), _constant(constant) {
  if (!coef) HyxQelnull();
  _coef.assign(coef, coef + n);
}

template <class T> void HyxMathCombinationX::Formula(const T& t, int order, T* jet) const {
  std::fill(jet, jet + order + 1, T());
  jet[0] = T(_constant);
  for (size_t i = 0; i < _coef.size(); ++i) {
    T f[4];
    _parts[i]->EvalJet(t, order, f);
    for (int k = 0; k <= order; ++k) jet[k] = jet[k] + f[k] * _coef[i];
  }
}

void HyxMathCombinationX::EvalJet(double t, int order, double* jet) const { Formula(t, order, jet); }

void HyxMathCombinationX::EvalJet(const HyxMathInterval& t, int order, HyxMathInterval* jet) const {
  HyxMathCutRange(*this, t, order, jet, [this](auto&&... arguments) { Formula(arguments...); });
}

size_t HyxMathCombinationX::GetDynamicMemoryBytes() const {
  return HyxMathCompoundX::GetDynamicMemoryBytes() + _coef.capacity() * sizeof(double);
}

void HyxMathCombinationX::StreamData(HyxMathStream& stream) const {
  stream.WriteLong(static_cast<int>(_coef.size()));
  stream.WriteDouble(_coef.data(), static_cast<int>(_coef.size()));
  stream.WriteDouble(_constant);
  HyxMathCompoundX::StreamData(stream);
}

HyxMathFunctionX* CreateCombination(int n, const HyxMathFunctionX* const* f, const double* coef, double constant) {
  if (n < 1 || !f || std::find(f, f + n, nullptr) != f + n) return nullptr;
  return new HyxMathCombinationX(n, f, coef, constant);
}

HyxMathPiecewiseXDel::HyxMathPiecewiseXDel(HyxMathBreaks breaks, const std::vector<const HyxMathFunctionX*>& arcs)
    : HyxMathCompoundX(static_cast<int>(arcs.size()), arcs.data(), true), _breaks(std::move(breaks)) {}

void HyxMathPiecewiseXDel::EvalJet(double t, int order, double* jet) const {
  const int i = _breaks.Find(t);
  _parts[i]->EvalJet(_breaks.ToPiece(i, t), order, jet);
}

void HyxMathPiecewiseXDel::EvalJet(const HyxMathInterval& t, int order, HyxMathInterval* jet) const {
  const int first = _breaks.Find(t.GetLow());
  const int last = _breaks.Find(t.GetHigh());
  _parts[first]->EvalJet(_breaks.ToPiece(first, t), order, jet);
  for (int i = first + 1; i <= last; ++i) {
    HyxMathInterval arc[3];
    _parts[i]->EvalJet(_breaks.ToPiece(i, t), order, arc);
    for (int k = 0; k <= order; ++k) jet[k].AddInside(arc[k]);
  }
}

bool HyxMathPiecewiseXDel::HasStep(const HyxMathInterval& t, int order) const {
  constexpr int highestOrder = 3;   // that a jet holds
  const int first = _breaks.Find(t.GetLow());
  const int last = _breaks.Find(t.GetHigh());
  for (int i = first; i <= last; ++i) {
    if (i > first && StepsBefore(i, std::min(order, highestOrder))) return true;
    if (_parts[i]->HasStep(_breaks.ToPiece(i, t), order)) return true;
  }
  return false;
}

// Whether an arc begins with another value than that before it ends with, or another derivative up to that order.
bool HyxMathPiecewiseXDel::StepsBefore(int arc, int order) const {
  const double at = _breaks.GetBreaks()[arc];
  double before[4], behind[4];
  _parts[arc - 1]->EvalJet(_breaks.ToPiece(arc - 1, at), order, before);
  _parts[arc]->EvalJet(_breaks.ToPiece(arc, at), order, behind);
  for (int k = 0; k <= order; ++k) {
    const double rounding = HyxTolerance::RelativeEpsilon() * std::max(1.0, std::abs(before[k]));
    if (!(std::abs(behind[k] - before[k]) <= rounding)) return true;
  }
  return false;
}

size_t HyxMathPiecewiseXDel::GetDynamicMemoryBytes() const {
  return HyxMathCompoundX::GetDynamicMemoryBytes() + _breaks.GetDynamicMemoryBytes();
}

void HyxMathPiecewiseXDel::StreamData(HyxMathStream& stream) const {
  stream.WriteLong(_breaks.GetNumberOfPieces());
  stream.WriteDouble(_breaks.GetBreaks(), _breaks.GetNumberOfPieces() + 1);
  HyxMathCompoundX::StreamData(stream);
}

// A shared pointer that finds no memory deletes what it was given. Here that would be an object which isn't made yet;
// it goes by itself when the error leaves the constructor.
HyxMathSingleMemoryXDel::HyxMathSingleMemoryXDel(HyxMathFunctionX* f, double) : HyxMathCompoundX(1, &f, true) {
  const auto end = [](const HyxMathSingleMemoryXDel* holder) {
    if (holder->_isMade) delete holder;
  };
  _creator.reset(this, end);
  _isMade = true;
}

void HyxMathSingleMemoryXDel::Release() {
  const auto last = std::move(_creator);   // ends this object here when nobody else holds it
}

void HyxMathSingleMemoryXDel::StreamData(HyxMathStream& stream) const {
  stream.WriteLong(1);
  HyxMathCompoundX::StreamData(stream);
}

HyxMathFractionXDel::HyxMathFractionXDel(HyxMathFunctionX* numerator, HyxMathFunctionX* denominator,
                                         const HyxTolerance&)
    : HyxMathCompoundX(2, std::data<const HyxMathFunctionX*>({numerator, denominator}), true) {}

void HyxMathFractionXDel::EvalJet(double t, int order, double* jet) const {
  double denominator[4];
  _parts[0]->EvalJet(t, order, jet);
  _parts[1]->EvalJet(t, order, denominator);
  if (denominator[0] != 0) Divide(order, jet, denominator);
}

void HyxMathFractionXDel::EvalJet(const HyxMathInterval& t, int order, HyxMathInterval* jet) const {
  const HyxMathPolynomX* numerator = ToPolynom(*_parts[0]);
  const HyxMathPolynomX* denominator = ToPolynom(*_parts[1]);
  HyxMathInterval d[3];
  if (numerator && denominator && numerator->IsAlike(*denominator)) {
    // n / d = c + (n - c d) / d. With c the value in the middle, n - c d is small, and 0 where n / d is constant.
    const double c = Eval(t.GetMiddle());
    numerator->EvalDifference(t, order, jet, c, denominator);
    denominator->EvalJet(t, order, d);
    Divide(order, jet, d);
    jet[0] = jet[0] + c;
    return;
  }
  HyxMathCutRange(*this, t, order, jet, [&](const HyxMathInterval& t, int order, HyxMathInterval* jet) {
    _parts[0]->EvalJet(t, order, jet);
    _parts[1]->EvalJet(t, order, d);
    Divide(order, jet, d);
  });
}

// Values and equations.
#include "HyxCrvEvalResult.h"
#include "HyxCurveQel.h"
#include "HyxEquationOwner.h"
#include "HyxInputChecks.h"
#include "HyxMathFunctionX.h"

namespace {

// The bits of an evaluation command. The mask of a function and the request for sets of values use the same ones.
enum EvalBit : unsigned { ValueBit = 1, FirstDerivBit = 2, SecondDerivBit = 4, ThirdDerivBit = 8 };

// The highest order of derivative that the mask asks for.
int OrderOf(int mask) { return HyxCrvEvalCommand(mask).GetOrder(); }

// One coordinate of a shape.
class HyxCurveEquation final : public HyxMathFunctionX {
public:
  using ShapeOf = const HyxCurveShape& (*)(const HyxCurveQel&);
  using HyxMathFunctionX::Eval;
  using HyxMathFunctionX::EvalFirstDeriv;
  using HyxMathFunctionX::EvalJet;
  using HyxMathFunctionX::EvalSecondDeriv;

  // Without an arc, t is a global parameter. The function keeps how to get the shape, not the
  // shape itself, so it follows a curve whose shape is replaced.
  HyxCurveEquation(const HyxCurveQel& curve, ShapeOf shapeOf, std::optional<int> arc, int coordinate)
      : _curve(curve), _shapeOf(shapeOf), _arc(arc), _coordinate(coordinate) {}
  HyxMathDeclareFunction(HyxCurveEquation, HyxMathFunctionX, HyxMathNotStreamed);
  // Boxes give the range of the value. That of the slope comes from samples, but only of one smooth stretch: it has no
  // limits where there are more.
  unsigned char IsOption(int mask) const override {
    // One bit outside this set is enough for a no, even if the others are supported.
    return !(mask & ~(HyxMathMaskUpToSecond | HyxMathMaskValueRange | HyxMathMaskFirstRange));
  }

  double Eval(const double& t) const override { return Deriv(t, 0); }
  double EvalFirstDeriv(const double& t) const override { return Deriv(t, 1); }
  double EvalSecondDeriv(const double& t) const override { return Deriv(t, 2); }
  double EvalThirdDeriv(const double& t) const override { return Deriv(t, 3); }

  void Eval(double t, int mask, double* f, double* df, double* d2f) const override {
    double jet[3];
    // Other bits are masked out, so the order stays at 2 or below and fits the three entries. For
    // a mask of 5, value and second derivative, the slope is computed as well but not handed out.
    EvalJet(t, OrderOf(mask & (ValueBit | FirstDerivBit | SecondDerivBit)), jet);
    if (mask & ValueBit && f) *f = jet[0];
    if (mask & FirstDerivBit && df) *df = jet[1];
    if (mask & SecondDerivBit && d2f) *d2f = jet[2];
  }

  void EvalJet(double t, int order, double* values) const override {
    const HyxCurveShape& shape = _shapeOf(*_curve);
    HyxCurveJet jet;
    // A given arc takes t as it is, while a global parameter must first be led to its arc. The
    // caller provides room for order + 1 values.
    shape.EvalJet(_arc ? HyxParamData{t, *_arc} : shape.GetArcs().ToLocal(t), order, jet);
    for (int i = 0; i <= order; ++i) values[i] = jet[i][_coordinate];
  }

  HyxMathInterval Eval(const HyxMathInterval& t) const override {
    // An interval of a single parameter needs no box: its value is evaluated directly.
    if (t.GetLow() == t.GetHigh()) return HyxMathInterval(Eval(t.GetLow()));
    const HyxCurveShape& shape = _shapeOf(*_curve);
    const HyxRange range{t.GetLow(), t.GetHigh()};
    HyxMathBox box;
    if (_arc) shape.AddToBox(*_arc, range, box);
    else box = shape.BoxOf(range);
    return {box.Low[_coordinate], box.High[_coordinate]};
  }

  // These two are estimated from samples, which don't show what happens at a corner: an offset jumps there.
  HyxMathInterval EvalFirstDeriv(const HyxMathInterval& t) const override {
    return MayHaveCorner(t) ? Unbounded() : HyxMathFunctionX::EvalFirstDeriv(t);
  }
  HyxMathInterval EvalSecondDeriv(const HyxMathInterval& t) const override {
    return MayHaveCorner(t) ? Unbounded() : HyxMathFunctionX::EvalSecondDeriv(t);
  }

private:
  // An interval without limits contains whatever the derivative may be, so a caller can't rule
  // anything out by it.
  static HyxMathInterval Unbounded() {
    constexpr double infinity = std::numeric_limits<double>::infinity();
    return {-infinity, infinity};
  }

  // Whether the interval passes a corner, or more arcs than a few samples show. An end on a corner counts too, since
  // its value may be that of either side.
  bool MayHaveCorner(const HyxMathInterval& t) const {
    const HyxCurveShape& shape = _shapeOf(*_curve);
    const HyxArcs arcs = shape.GetArcs();
    const auto toLocal = [&](double t) { return _arc ? HyxParamData{t, *_arc} : arcs.ToLocal(t); };
    // Both ends are moved outwards by the rounding, so that an end on a knot reaches the arc
    // beyond it. With a knot at 1, the interval from 1 to 1.5 starts just below 1, and the joint
    // there is counted. For a given arc both indices are equal and there are no joints.
    const HyxEnds ends{toLocal(t.GetLow() - arcs.Rounding()), toLocal(t.GetHigh() + arcs.Rounding())};
    const int joints = ends.high.index - ends.low.index;
    // Several joints are answered without looking at them. The knots are read only where there is
    // a joint, since a curve of one arc may have none.
    if (joints > 1 || (joints == 1 && !IsSmooth(*arcs.knots, ends.high.index))) return true;
    int stretches = 0;
    for (int arc = ends.low.index; arc <= ends.high.index; ++arc) {
      const HyxRange piece = arcs.PieceOf(arc, ends);
      shape.ForEachSmoothStretch(arc, piece.Widened(HyxWayFromCorner(piece)),
                                 [&](const HyxCurveShape&, const HyxRange&) { ++stretches; });
    }
    // One stretch for each arc is expected, which makes joints + 1. With one joint, a third
    // stretch means that an arc is broken inside, where no knot shows it.
    return stretches > joints + 1;
  }

  // Whether the second derivative is continuous at the start of an arc.
  static bool IsSmooth(const HyxKnotVector& knots, int arc) {
    // At a knot, a spline has as many continuous derivatives as its degree less the multiplicity.
    // A cubic with a simple knot gives 3 - 1 = 2 and is smooth; with a double knot it gives 1 and
    // is not.
    return knots.GetDegree() - knots.GetKnotMultiplicity(arc + knots.GetIndexOffset()) >= 2;
  }

  double Deriv(double t, int order) const {
    // Four entries, for the value and up to three derivatives. All orders below the one wanted are
    // filled too.
    double jet[4];
    EvalJet(t, order, jet);
    return jet[order];
  }

  HyxEquationOwner<HyxCurveQel> _curve;
  ShapeOf _shapeOf;
  std::optional<int> _arc;
  int _coordinate;
};

}

// The jet holds the lower orders as well, and they are thrown away here. For several orders at one
// position, a single Eval saves repeating the work.
HyxMathVector HyxCurveQel::EvalOrder(const HyxCrvParam& position, int order) const {
  HyxCurveJet jet;
  GetShape().EvalJet(position.GetParamData(), order, jet);
  return jet[order];
}

HyxMathPoint HyxCurveQel::EvalPoint(const HyxCrvParam& position) const {
  return GetShape().PointAt(position.GetParamData());
}
HyxMathVector HyxCurveQel::EvalFirstDeriv(const HyxCrvParam& position) const { return EvalOrder(position, 1); }
HyxMathVector HyxCurveQel::EvalSecondDeriv(const HyxCrvParam& position) const { return EvalOrder(position, 2); }
HyxMathVector HyxCurveQel::EvalThirdDeriv(const HyxCrvParam& position) const { return EvalOrder(position, 3); }

// An output is written only if the command asks for it and its pointer isn't null; others stay as
// they were.
void HyxCurveQel::Eval(const HyxCrvParam& position, const HyxCrvEvalCommand& command, HyxMathPoint* point,
                       HyxMathVector* first, HyxMathVector* second, HyxMathVector* third) const {
  EvalShape(GetShape(), position, command, point, first, second, third);
}

void HyxCurveQel::Eval(const HyxCrvParam& position, const HyxCrvEvalCommand& command, HyxCrvEvalLocal& result) const {
  EvalShape(GetShape(), position, command, result);
}

void HyxCurveQel::Eval(const HyxCrvLimits& limits, int count, const HyxCrvEvalCommand& command,
                       HyxCrvEvalResult& result) const {
  CheckLimits(limits);
  // A count of 0 skips the check and gives empty sets. Any other is checked against 2, since the
  // positions run from one end of the limits to the other.
  if (count != 0) HyxCheckCount("Eval table size", count, 2);
  result.SetCommand(command);
  result.SetNumberOfPoints(count);
  // A null set tells EvalEvenly to leave that order out.
  EvalEvenly(limits, count, command.IsSetToEvalPoint() ? &result.GetPoints() : nullptr,
             {command.IsSetToEvalFirstDeriv() ? &result.GetFirstDeriv() : nullptr,
              command.IsSetToEvalSecondDeriv() ? &result.GetSecondDeriv() : nullptr,
              command.IsSetToEvalThirdDeriv() ? &result.GetThirdDeriv() : nullptr});
}

void HyxCurveQel::Eval(const HyxCrvLimits& limits, int request, HyxMathSetOfPoints*& points,
                       HyxMathSetOfVectors*& first, HyxMathSetOfVectors*& second) const {
  const int count = CheckEvalPointsCount(request, points, first, second);
  // Only a set whose bit is in the request is required and passed on. One that wasn't asked for
  // becomes null here, and keeps its size and content.
  const auto requested = [&](EvalBit bit, auto* set) { return request & bit ? &HyxRequired(set) : nullptr; };
  EvalEvenly(limits, count, requested(ValueBit, points),
             {requested(FirstDerivBit, first), requested(SecondDerivBit, second), nullptr});
}

// Evaluates `count` positions, from one end of the limits to the other. The sets that are given get that size.
void HyxCurveQel::EvalEvenly(const HyxCrvLimits& limits, int count, HyxMathSetOfPoints* points,
                             const std::array<HyxMathSetOfVectors*, 3>& derivatives) const {
  const HyxCurveShape& shape = GetShape();
  const HyxArcs arcs = shape.GetArcs();
  // Empty limits raise here, before a set has been resized.
  const HyxRange range = RangeOf(limits);
  const HyxEnds ends = arcs.ToLocal(range);

  int order = 0;
  if (points) points->SetNumberOfElements(count);
  for (int i = 1; i <= 3; ++i) {
    if (!derivatives[i - 1]) continue;
    derivatives[i - 1]->SetNumberOfElements(count);
    // The orders go upwards, so the last one with a set remains. If only the second derivative is
    // wanted, this is 2, and the first is evaluated but not stored.
    order = i;
  }

  constexpr int mostAtOnce = 32;   // they take 4 KB
  HyxParamData positions[mostAtOnce];
  HyxCurveJet jets[mostAtOnce];
  // Works in batches to keep the buffers on the stack small: 70 positions are done as 32, 32 and
  // 6. A count of 0 never enters the loop.
  for (int first = 0; first < count; first += mostAtOnce) {
    const int size = std::min(count - first, mostAtOnce);
    // Places are counted over the whole run, by first + k of count, so the borders between batches
    // don't affect the spacing.
    for (int k = 0; k < size; ++k) positions[k] = arcs.EvenlyPlaced(range, ends, first + k, count);
    shape.EvalJets({positions, positions + size}, order, jets);
    for (int k = 0; points && k < size; ++k) points->SetPoint(first + k, HyxMathPoint(jets[k][0]));
    for (int i = 1; i <= order; ++i)
      for (int k = 0; derivatives[i - 1] && k < size; ++k) derivatives[i - 1]->SetPoint(first + k, jets[k][i]);
  }
}

void HyxCurveQel::GetEquation(int arc, const HyxMathFunctionX*& x, const HyxMathFunctionX*& y,
                              const HyxMathFunctionX*& z) const {
  // The arc is checked before it serves as a key for the kept equations.
  GetShape().GetArcs().Check(arc);
  // MakeEquations is virtual, so a kind may give equations of its own for an arc. The global ones
  // below don't pass through it.
  HandOut(KeepEquations({.isGlobal = false, .u = arc}, [&] { return MakeEquations(arc); }), x, y, z);
}

void HyxCurveQel::GetGlobalEquation(const HyxMathFunctionX*& x, const HyxMathFunctionX*& y,
                                    const HyxMathFunctionX*& z) const {
  HandOut(KeepEquations({.isGlobal = true}, [&] { return MakeEquationsOf(ShapeInSpace, {}); }), x, y, z);
}

HyxCurveQel::Equations HyxCurveQel::MakeEquations(int arc) const { return MakeEquationsOf(ShapeInSpace, arc); }

HyxCurveQel::Equations HyxCurveQel::MakeEquationsOf(ShapeOf shapeOf, std::optional<int> arc) const {
  Equations equations;
  // Each coordinate is a function of its own that evaluates the whole shape and picks one
  // component, so evaluating x, y and z at one parameter does that work three times.
  for (int i = 0; i < 3; ++i) equations[i] = std::make_unique<HyxCurveEquation>(*this, shapeOf, arc, i);
  return equations;
}

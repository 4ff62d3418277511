/*
 * Makes laws, which are functions of one parameter on a range, and keeps for each the function,
 * its bounds and its continuity, set together through Define. Constant, linear, S type and spline
 * laws hold a few values and build their function from them in MakeFunction, both on creation and
 * after being read. A composite law joins functions of any class, so it stores the joined function
 * itself. When stored values are read, the bounds must come first, since the rebuilding and the
 * checks use them.
 */
#include "HyxLawQel.h"
#include "HyxAdapter.h"
#include "HyxCompareContext.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxInputChecks.h"
#include "HyxMathCombinationX.h"
#include "HyxMathNxNBandSymMatrix.h"
#include "HyxMathPolynomX.h"
#include "HyxQelValidObject.h"
#include "HyxStoredValues.h"
#include <array>

namespace {

using Function = std::unique_ptr<HyxMathFunctionX>;
using Adapter = HyxLawAdapter<HyxLaw, HyxLawQel>;

// The definition of an empty law.
constexpr double unitRange[] = {0, 1};
// The values of the empty spline law at the two ends of unitRange.
constexpr double zeros[] = {0, 0};

// The continuity of a cubic spline, and the highest one that is looked for at a joint.
constexpr short c2 = 2;

// The coefficients are those of the powers of the distance from the origin, the constant first.
Function Polynomial(std::initializer_list<double> coefficients, double origin) {
  // The degree is one less than the number of coefficients. {3, 2} with origin 5 is 3 + 2 * (t -
  // 5).
  return std::make_unique<HyxMathPolynomX>(coefficients.size() - 1, coefficients.begin(), origin);
}

// The cubic with the given values and slopes at both ends of an arc of that length, which starts
// at the origin. From 0 to 10 with slopes 0 and length 2 it is 7.5 s^2 - 2.5 s^3, where s is the
// distance from the origin; at s = 2 that is 30 - 20 = 10.
Function Cubic(double value0, double slope0, double value1, double slope1, double length, double origin) {
  double coefficients[4];
  HyxMathPointsToCubic(value0, slope0, value1, slope1, length, coefficients);
  return std::make_unique<HyxMathPolynomX>(3, coefficients, origin);
}

// The Taylor polynomial of second order at t.
Function Expansion(const HyxMathFunctionX& function, double t) {
  double jet[3];
  function.EvalJet(t, 2, jet);
  // The jet has the second derivative, and the coefficient of the square is half of it.
  return Polynomial({jet[0], jet[1], jet[2] / 2}, t);
}

// Each piece is a function of the distance from its start.
Function Piecewise(const std::vector<double>& breaks, std::vector<Function> pieces) {
  std::vector<HyxMathFunctionX*> taken(pieces.size());
  // The pieces give up their functions here, and the piecewise function owns them from then on.
  // There must be one break more than pieces.
  std::ranges::transform(pieces, taken.begin(), &Function::release);
  return std::make_unique<HyxMathPiecewiseXDel>(taken.size(), breaks.data(), taken.data());
}

// The slopes that make the integral of the squared second derivative least. Each arc adds its share to the equations of
// its two ends.
std::vector<double> NaturalSlopes(const std::vector<double>& t, const std::vector<double>& values) {
  const int count = t.size();
  HyxMathNxNBandSymMatrix matrix(count, 2);
  std::vector<double> slopes(count);
  for (int i = 0; i + 1 < count; ++i) {
    // The parameters must increase strictly, which the callers have checked; equal ones would
    // divide by zero.
    const double weight = 1 / (t[i + 1] - t[i]);
    const double chord = (values[i + 1] - values[i]) * weight;
    matrix.SetCoef(i, i + 1, weight);
    for (const int end : {i, i + 1}) {
      matrix.SetCoef(end, end, matrix.GetCoef(end, end) + 2 * weight);
      // An inner point gets a share from the arcs on both sides. For t = 0, 1, 2 and values 0, 1,
      // 0 the diagonal is 2, 4, 2 and the right side 3, 0, -3, which gives the slopes 1.5, 0,
      // -1.5.
      slopes[end] += 3 * chord * weight;
    }
  }
  if (matrix.Cholesky() != 0) HyxQelnull();   // it can't fail, since the diagonal dominates
  // The right side is overwritten by the solution.
  matrix.SolveCholesky(slopes.data(), slopes.data());
  return slopes;
}

// The result is the highest order up to which value and derivatives agree, or -1 if the value
// itself jumps.
short ContinuityOfJoint(const HyxMathFunctionX& before, const HyxMathFunctionX& after, double t) {
  double left[3], right[3];
  before.EvalJet(t, 2, left);
  after.EvalJet(t, 2, right);
  for (int order = 0; order <= c2; ++order) {
    // The tolerance is relative for large values and absolute below 1: it is a thousand epsilons
    // at 1000, and one epsilon at 0.001.
    const double allowed = HyxTolerance::DimensionlessEpsilon() * std::max(1.0, std::abs(left[order]));
    // The comparison is negated so that a NaN counts as a difference.
    if (!(std::abs(left[order] - right[order]) <= allowed)) return order - 1;
  }
  return c2;
}

}

HyxLawQel& HyxLawQel::Of(HyxLaw* law) {
  HyxQelValidObject(&HyxCheckPointer("Law", law), HyxLawType);
  // The cast below needs an object of this class, which the interface alone doesn't prove.
  if (!law->IsQelKb()->IsAKindOf(ClassId())) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputType, "Law");
  return static_cast<HyxLawQel&>(*law->IsQelKb());
}

size_t HyxLawQel::GetDynamicMemoryBytes() const {
  // The capacity counts, since memory that is reserved but not filled is taken too.
  return HyxConcreteQel::GetDynamicMemoryBytes() + _function->GetEstimatedMemoryBytes() +
         _bounds.capacity() * sizeof(double);
}

void HyxLawQel::CheckRange(double low, double high) const {
  HyxCheckOrdered("Start parameter", low, "End parameter", high);
  CheckParameters("Law range", std::array{low, high});
}

void HyxLawQel::CheckParameters(const char* what, std::span<const double> parameters) const {
  // This must come before the test of the steps: a comparison with NaN is false, so a NaN would
  // pass there.
  HyxCheckFinite(what, parameters);
  const double epsilon = GetToleranceObject().AbsoluteEpsilon();
  // Equal, falling and too close neighbours are all refused. This keeps the divisions by the
  // length of an arc away from zero.
  if (std::ranges::adjacent_find(parameters, [&](double a, double b) { return b - a <= epsilon; }) != parameters.end())
    HyxTalvexInputError::Raise(HyxTalvexInputError::NonIncreasingValues, what);
}

// The bounds come by value, so a law may hand in a copy of its own present ones when it is
// rebuilt.
void HyxLawQel::Define(Function function, std::vector<double> bounds, short continuity) {
  _function = std::move(function);
  _bounds = std::move(bounds);
  _continuity = continuity;
}

// A law never changes, so a move in place leaves it the function to which clients hold pointers.
void HyxLawQel::TakeValuesOf(const HyxConcreteQel& source) {
  if (AsDraft<HyxLawQel>(source)) return;
  Take(source, &HyxLawQel::_bounds, &HyxLawQel::_continuity, &HyxLawQel::scaleOption);
  // Each law owns its function, so a copy gets a duplicate.
  _function.reset(static_cast<const HyxLawQel&>(source)._function->DeepDuplicate());
}

void HyxLawQel::StoreValues(HyxStoredValues& values) {
  // The work is done on a copy, so bounds that fail the requirements don't replace the present
  // ones.
  std::vector<double> bounds = _bounds;
  values.Finite(bounds);
  const auto areTooClose = [](double a, double b) { return b - a < HyxStoredValues::LeastPositive; };
  // Two bounds are the least that make a range, and the functions built on them divide by the
  // distance between neighbours.
  values.Require(bounds.size() >= 2 && std::ranges::adjacent_find(bounds, areTooClose) == bounds.end());
  _bounds = std::move(bounds);
}

void HyxLawQel::StoreFunction(HyxStoredValues& values) {
  values.Function(_function, GetToleranceObject());
  // The function is checked on the bounds, so StoreValues must have read them before.
  if (values.AreRead()) HyxCheckFunction("Function", *_function, _bounds);
  values.Integer(_continuity);
}

// A piece may be any function, so samples stand for it.
bool HyxLawQel::HasDefinitionOf(const HyxConcreteQel& law, const HyxCompareContext& context) const {
  constexpr int samplesOfPiece = 12;
  const auto& other = static_cast<const HyxLawQel&>(law);
  const auto areNear = [&](double a, double b) { return std::abs(a - b) <= context.GetTolerance(); };
  // A different number of bounds also ends the comparison here, so the loop can use the same index
  // for both laws.
  if (!std::ranges::equal(_bounds, other._bounds, areNear)) return false;
  for (size_t i = 0; i + 1 < _bounds.size(); ++i) {
    // The counter is a double so that the division below isn't cut to whole numbers. Both ends are
    // included: a piece from 0 to 6 is sampled 13 times, at steps of 0.5.
    for (double k = 0; k <= samplesOfPiece; ++k) {
      const double t = std::lerp(_bounds[i], _bounds[i + 1], k / samplesOfPiece);
      if (!areNear(_function->Eval(t), other._function->Eval(t))) return false;
    }
  }
  return true;
}

void HyxLawQel::DumpRange(HyxQelOutput& output) const {
  HyxDumpValue(output, "Start parameter", _bounds.front());
  HyxDumpValue(output, "End parameter", _bounds.back());
}

HyxConstantLawQel::HyxConstantLawQel(HyxQelContainer* container, double value, double low, double high)
    : HyxLawQel(container), _value(HyxCheckFinite("Value", value)) {
  // The range is checked before the function is made on it.
  CheckRange(low, high);
  MakeFunction(low, high);
  EmbedInterface<Adapter>(this);
}

void HyxConstantLawQel::MakeFunction(double low, double high) { Define(Polynomial({_value}, 0), {low, high}, Smooth); }

void HyxConstantLawQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxLawQel::TakeValuesOf(source);
  Take(source, &HyxConstantLawQel::_value);
}

void HyxConstantLawQel::StoreValues(HyxStoredValues& values) {
  HyxLawQel::StoreValues(values);
  values.Finite(_value);
  // The function isn't stored. It is made again from the value and from the bounds, which the base
  // has just read.
  if (values.AreRead()) MakeFunction(GetBounds().front(), GetBounds().back());
}

void HyxConstantLawQel::DumpValues(HyxQelOutput& output) const {
  DumpRange(output);
  HyxDumpValue(output, "Value", _value);
}

HyxLinearLawQel::HyxLinearLawQel(HyxQelContainer* container, double valueLow, double valueHigh, double low, double high)
    : HyxLawQel(container), _valueLow(HyxCheckFinite("Start value", valueLow)),
      _valueHigh(HyxCheckFinite("End value", valueHigh)) {
  CheckRange(low, high);
  MakeFunction(low, high);
  EmbedInterface<Adapter>(this);
}

void HyxLinearLawQel::MakeFunction(double low, double high) {
  // The line starts from the low end. Values 10 and 20 on the range 2 to 7 give 10 + 2 * (t - 2).
  // The range can't be empty, since both the constructor and StoreValues check it.
  Define(Polynomial({_valueLow, (_valueHigh - _valueLow) / (high - low)}, low), {low, high}, Smooth);
}

void HyxLinearLawQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxLawQel::TakeValuesOf(source);
  Take(source, &HyxLinearLawQel::_valueLow, &HyxLinearLawQel::_valueHigh);
}

void HyxLinearLawQel::StoreValues(HyxStoredValues& values) {
  HyxLawQel::StoreValues(values);
  values.Finite(_valueLow);
  values.Finite(_valueHigh);
  if (values.AreRead()) MakeFunction(GetBounds().front(), GetBounds().back());
}

void HyxLinearLawQel::DumpValues(HyxQelOutput& output) const {
  DumpRange(output);
  HyxDumpValues(output, "Values", std::array{_valueLow, _valueHigh});
}

HyxSTypeLawQel::HyxSTypeLawQel(HyxQelContainer* container, double valueLow, double valueHigh, int firstOption,
                               double low, double high, int secondOption)
    : HyxLawQel(container), _valueLow(HyxCheckFinite("Start value", valueLow)),
      _valueHigh(HyxCheckFinite("End value", valueHigh)), _firstOption(firstOption), _secondOption(secondOption) {
  CheckRange(low, high);
  MakeFunction(low, high);
  EmbedInterface<HyxSTypeLawAdapter<HyxSTypeLaw, HyxSTypeLawQel>>(this);
}

void HyxSTypeLawQel::MakeFunction(double low, double high) {
  // Slopes of 0 at both ends make the S. From 0 to 10 it has reached 1.5625 after a quarter of the
  // range and 5 in the middle. The two options don't enter the function; they are just kept,
  // stored and copied.
  Define(Cubic(_valueLow, 0, _valueHigh, 0, high - low, low), {low, high}, Smooth);
}

void HyxSTypeLawQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxLawQel::TakeValuesOf(source);
  Take(source, &HyxSTypeLawQel::_valueLow, &HyxSTypeLawQel::_valueHigh, &HyxSTypeLawQel::_firstOption,
       &HyxSTypeLawQel::_secondOption);
}

void HyxSTypeLawQel::StoreValues(HyxStoredValues& values) {
  HyxLawQel::StoreValues(values);
  values.Finite(_valueLow);
  values.Finite(_valueHigh);
  values.Integer(_firstOption);
  values.Integer(_secondOption);
  if (values.AreRead()) MakeFunction(GetBounds().front(), GetBounds().back());
}

HyxSTypeLaw* HyxSTypeLawQel::Copy(HyxGeoFactory* factory) const {
  HyxGeoFactoryProtected& creator =
      *HyxGeoFactoryProtected::GetFactoryProtectedInterface(&HyxCheckPointer("Factory", factory));
  double low, high;
  GetRange(low, high);
  HyxSTypeLaw* const copy = creator.CreateSTypeLaw(_valueLow, _valueHigh, _firstOption, low, high, _secondOption);
  const auto [first, second, third] = scaleOption;
  // The scale option isn't among the arguments of the creation, so it is set afterwards, if there
  // is a copy.
  if (copy) creator.SetScaleOption(copy, first, second, third);
  return copy;
}

void HyxSTypeLawQel::DumpValues(HyxQelOutput& output) const {
  DumpRange(output);
  HyxDumpValues(output, "Values", std::array{_valueLow, _valueHigh});
  HyxDumpValue(output, "First option", _firstOption);
  HyxDumpValue(output, "Second option", _secondOption);
}

HyxSplineLawQel::HyxSplineLawQel(HyxQelContainer* container) : HyxSplineLawQel(container, 2, unitRange, zeros) {}

HyxSplineLawQel::HyxSplineLawQel(HyxQelContainer* container, int count, const double* parameters, const double* values)
    : HyxLawQel(container) {
  // The count and the pointers are checked first, since the copies below read that many numbers.
  HyxCheckCount("Number of values", count, 2);
  HyxCheckPointer("Parameters", parameters);
  HyxCheckPointer("Values", values);
  std::vector<double> bounds(parameters, parameters + count);
  _values.assign(values, values + count);
  CheckParameters("Parameters", bounds);
  HyxCheckFinite("Values", _values);
  // MakeFunction reads _values, so they must be assigned and checked by now.
  MakeFunction(std::move(bounds));
  EmbedInterface<Adapter>(this);
}

// Each arc is the cubic between two neighbouring values, with slopes shared at the joints. These
// slopes also make the second derivatives meet there, hence c2.
void HyxSplineLawQel::MakeFunction(std::vector<double> parameters) {
  const std::vector<double> slopes = NaturalSlopes(parameters, _values);
  std::vector<Function> arcs;
  for (size_t i = 0; i + 1 < parameters.size(); ++i) {
    const double length = parameters[i + 1] - parameters[i];
    // The origin is 0 because a piece gets the distance from its own start and not the parameter
    // of the law.
    arcs.push_back(Cubic(_values[i], slopes[i], _values[i + 1], slopes[i + 1], length, 0));
  }
  // This is a step of its own because Define takes the parameters by move. Within one call they
  // could be moved away before Piecewise reads them.
  Function function = Piecewise(parameters, std::move(arcs));
  Define(std::move(function), std::move(parameters), c2);
}

void HyxSplineLawQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxLawQel::TakeValuesOf(source);
  Take(source, &HyxSplineLawQel::_values);
}

void HyxSplineLawQel::StoreValues(HyxStoredValues& values) {
  HyxLawQel::StoreValues(values);
  values.Finite(_values);
  // MakeFunction pairs values and bounds by index, so their numbers must be equal.
  values.Require(_values.size() == GetBounds().size());
  if (values.AreRead()) MakeFunction(GetBounds());
}

size_t HyxSplineLawQel::GetDynamicMemoryBytes() const {
  return HyxLawQel::GetDynamicMemoryBytes() + _values.capacity() * sizeof(double);
}

void HyxSplineLawQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValues(output, "Parameters", GetBounds());
  HyxDumpValues(output, "Values", _values);
}

// The empty law is the zero function on 0 to 1. The polynomial made here lives until the other
// constructor is done, which is long enough, since Join duplicates it.
HyxCompositeLawQel::HyxCompositeLawQel(HyxQelContainer* container)
    : HyxCompositeLawQel(container, 1, unitRange, std::array{Polynomial({0}, 0).get()}.data()) {}

HyxCompositeLawQel::HyxCompositeLawQel(HyxQelContainer* container, int count, const double* bounds,
                                       const HyxMathFunctionX* const* functions)
    : HyxLawQel(container) {
  HyxCheckCount("Number of functions", count, 1);
  HyxCheckPointer("Bounds", bounds);
  HyxCheckPointer("Functions", functions);
  // Each function needs a start and an end, so there is one bound more than functions.
  std::vector<double> copy(bounds, bounds + count + 1);
  CheckParameters("Bounds", copy);
  Join({functions, functions + count}, std::move(copy), c2);
}

// Takes a law over to another range. Within its own range its function is used, and beyond either
// end the expansion at that end goes on, so value, slope and second derivative continue.
HyxCompositeLawQel::HyxCompositeLawQel(HyxQelContainer* container, const HyxLaw* law, double low, double high)
    : HyxLawQel(container) {
  const HyxMathFunctionX& function = HyxRequired(HyxCheckPointer("Law", law).GetFunction());
  CheckRange(low, high);
  double start, end;
  law->GetRange(start, end);

  const Function before = Expansion(function, start);
  const Function after = Expansion(function, end);
  // Each piece ends at the latest where the new range does. A law on 2 to 5 taken to 0 to 10 gets
  // the bounds 0, 2, 5, 10.
  const std::pair<const HyxMathFunctionX*, double> piecesAndEnds[] = {
      {before.get(), std::min(start, high)}, {&function, std::min(end, high)}, {after.get(), high}};
  std::vector<const HyxMathFunctionX*> pieces;
  std::vector<double> bounds{low};
  for (const auto& [piece, pieceEnd] : piecesAndEnds) {
    // A piece that ends before the new range or adds nothing to it is left out. For a law on 2 to
    // 5, the range 3 to 4 keeps just the function, and 6 to 8 just the expansion after it. The
    // last end is high, which is above low, so at least one piece remains.
    if (pieceEnd <= bounds.back()) continue;
    pieces.push_back(piece);
    bounds.push_back(pieceEnd);
  }
  Join(pieces, std::move(bounds), std::min<short>(law->GetContinuity(), c2));
}

void HyxCompositeLawQel::Join(std::span<const HyxMathFunctionX* const> functions, std::vector<double> bounds,
                              short continuityInside) {
  short continuity = continuityInside;
  std::vector<Function> pieces;
  for (size_t i = 0; i < functions.size(); ++i) {
    const HyxMathFunctionX& function = HyxCheckPointer("Function", functions[i]);
    HyxCheckFinite("Function", std::array{function.Eval(bounds[i]), function.Eval(bounds[i + 1])});
    // The joint is judged on the given functions, which still share the parameter of the law; the
    // copies below are shifted. The weakest joint decides for the whole law.
    if (i > 0) continuity = std::min(continuity, ContinuityOfJoint(*functions[i - 1], function, bounds[i]));
    HyxMathFunctionX* const copy = function.DeepDuplicate();
    // The linear function turns the distance from the start of the piece back into the parameter:
    // in a piece from 5 on, distance 2 is evaluated at 7. The function of the caller is duplicated
    // and stays the caller's.
    pieces.push_back(Function(HyxMathFunctionX::CreateCompositionXDel(copy, new HyxMathLinearX(bounds[i], 1))));
  }
  Function function = Piecewise(bounds, std::move(pieces));
  // The check needs the bounds, so it comes before they are moved into Define.
  HyxCheckFunction("Function", *function, bounds);
  Define(std::move(function), std::move(bounds), continuity);
  EmbedInterface<Adapter>(this);
}

void HyxCompositeLawQel::StoreValues(HyxStoredValues& values) {
  HyxLawQel::StoreValues(values);
  // The base has read the bounds by now, and StoreFunction checks the function on them.
  StoreFunction(values);
}

// A function may be of any class. What stands for it are its value and three derivatives in the middle of its range.
void HyxCompositeLawQel::DumpValues(HyxQelOutput& output) const {
  const std::vector<double>& bounds = GetBounds();
  HyxDumpValues(output, "Bounds", bounds);
  for (size_t i = 0; i + 1 < bounds.size(); ++i) {
    double jet[4];
    // The middle is away from the joints, where derivatives may differ from one side to the other.
    GetFunction()->EvalJet((bounds[i] + bounds[i + 1]) / 2, 3, jet);
    HyxDumpValues(output, "Middle", jet);
  }
}

#pragma once
#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

// Derivatives of functions that are given by their values alone.

// The steps of the differences that give the first, second and third derivative, relative to the larger of 1 and |t|.
constexpr double HyxMathDifferenceSteps[] = {6e-6, 1e-4, 1e-3};

// Derivative of an order from 1 to 3 at t, taken from `lower`, the derivative below it, at t, t + step and t + 2 step.
// It counts as far as `lower` goes that way at once: just before a ramp, the function still rests.
template <class Lower> double HyxMathOneSidedDifference(int order, double t, double step, const Lower& lower) {
  const double middle = lower(t), next = lower(t + step);
  const double slope = (3 * (next - middle) - (lower(t + 2 * step) - next)) / (2 * step);
  // A derivative that isn't 0 doesn't rest. And there rounding would hide what it does at once.
  if (order > 1 && middle != 0 && slope * step * (next - middle) > 0) return slope;

  // Rounded values often stay the same over the beginning of a step, even on a ramp.
  constexpr double beginning = 1.0 / 8, tiny = 1.0 / 64;   // of a step
  const bool isRounded = order == 1 && lower(t + step + tiny * step) == next;
  const double way = isRounded ? step : beginning * step;
  const double steepest = 2 * (lower(t + way) - middle) / way;
  return std::clamp(steepest, std::min(slope, 0.0), std::max(slope, 0.0));
}

// Derivative of an order from 1 to 3 at t: the central difference of `lower`, the derivative below it. Where the value
// is constant on one side only, or is no number there, the difference is taken on the other one: a function that is
// clamped to its domain, or exists only in it, keeps its slope up to the ends.
template <class Value, class Lower>
double HyxMathDifference(int order, double t, const Value& value, const Lower& lower) {
  const double step = HyxMathDifferenceSteps[order - 1] * std::max(1.0, std::abs(t));
  const double before = lower(t - step), after = lower(t + step);
  const auto fromSide = [&](double side) { return HyxMathOneSidedDifference(order, t, side, lower); };
  if (std::isnan(before) != std::isnan(after)) return fromSide(std::isnan(before) ? step : -step);

  // On a constant side, the function changes less than on the other one. Where both change alike, neither is constant.
  // The first derivative is a difference of values; for the others, `lower` tells the change itself.
  constexpr double alike = 1e-4;
  const double middle = order == 1 ? value(t) : 0;
  const double changeBefore = std::abs(middle - before), changeAfter = std::abs(after - middle);
  const double larger = std::max(changeBefore, changeAfter);
  const double central = (after - before) / ((t + step) - (t - step));
  if (!(std::min(changeBefore, changeAfter) < (1 - alike) * larger)) return central;

  const double side = changeBefore < changeAfter ? -step : step;
  const auto isConstant = [&](double side) {
    const double next = side < 0 ? before : after;
    return (order == 1 ? next : value(t + side)) == value(t + 2 * side);
  };
  return isConstant(side) && !isConstant(-side) ? fromSide(-side) : central;
}

// A function may round its values this many times as much as their last bit, as it takes several steps to them.
constexpr double HyxMathMostRounding = 32;

// What shorter steps tell of a difference: it is `value`, but for `rounding`, or for more if the function rounds more.
struct HyxMathExpected {
  double value, rounding;
  double MissedBy(double difference) const { return std::abs(difference - value); }
  bool IsMet(double difference) const { return MissedBy(difference) <= rounding; }
  bool MayBeMet(double difference) const { return MissedBy(difference) <= HyxMathMostRounding * rounding; }
};

// Which difference counts: that of the values around t, or that of those up to t or from t on. It is NaN if all of them
// contradict what is expected.
inline double HyxMathChooseDifference(double upToT, double around, double fromT, const HyxMathExpected& expected) {
  // Where the function is smooth, the difference around t lies in the middle of the others. If it isn't as expected,
  // that is only since the shorter steps were rounded more than usual.
  constexpr double smallShare = 0.25;   // of what lies between it and the expected one
  const bool isInTheMiddle = std::abs(upToT + fromT - 2 * around) <= smallShare * expected.MissedBy(around);
  if (isInTheMiddle && expected.MayBeMet(around)) return around;

  // Where an acceleration jumps beside t, the difference around t lies nearer to that on the side without the jump.
  constexpr double nearer = 2.0 / 3;
  const double toBefore = std::abs(around - upToT), toBehind = std::abs(around - fromT);
  double best = around;
  if (toBefore < nearer * toBehind) best = upToT;
  if (toBehind < nearer * toBefore) best = fromT;
  for (const double difference : {best, upToT, fromT}) {
    if (expected.IsMet(difference)) return difference;
  }
  return std::numeric_limits<double>::quiet_NaN();
}

// The values at t, and one and two equal steps from it.
struct HyxMathEvenValues {
  double farBefore, before, middle, after, farAfter;
  // Whether the function rests at t, and moves on one side only.
  bool RestOnOneSide() const {
    return (before == middle && farBefore == middle) != (after == middle && farAfter == middle);
  }
};

// Second or third difference of the values over equal steps. Divided by that power of the step, it is the derivative.
// It is NaN if it contradicts what is expected. Neighbours are subtracted first, as that rounds least.
template <class Value>
double HyxMathEvenDifference(int order, double t, double step, const HyxMathEvenValues& values, const Value& value,
                             const HyxMathExpected& expected) {
  const double farBefore = values.farBefore, before = values.before, middle = values.middle;
  const double after = values.after, farAfter = values.farAfter;
  const auto takeUpToT = [&] {
    if (order == 2) return (middle - before) - (before - farBefore);
    return (middle - value(t - 3 * step)) - 3 * (before - farBefore);
  };
  const auto takeFromT = [&] {
    if (order == 2) return (farAfter - after) - (after - middle);
    return (value(t + 3 * step) - middle) - 3 * (farAfter - after);
  };

  // A side doesn't count if the function has no numbers there, or rests there at once or after a step, and moves on the
  // other one.
  const auto moves = [&](double near, double far) { return !std::isnan(near) && near != middle && near != far; };
  const bool movesBefore = moves(before, farBefore), movesAfter = moves(after, farAfter);
  if (movesBefore != movesAfter) {
    const double moving = movesBefore ? takeUpToT() : takeFromT();
    return expected.MayBeMet(moving) ? moving : std::numeric_limits<double>::quiet_NaN();
  }
  const double around =
      order == 2 ? (after - middle) - (middle - before) : (farAfter - farBefore) / 2 - (after - before);
  if (order == 3 && expected.IsMet(around)) return around;   // the others would take two more values
  return HyxMathChooseDifference(takeUpToT(), around, takeFromT(), expected);
}

// Second or third derivative at t of what is known by its values alone. `derivative` is that of HyxMathDifference,
// whose steps are so short that rounding may hide it. So longer ones are tried, and count as long as each agrees with
// those before but for rounding.
template <class Value> double HyxMathOverLongerSteps(int order, double t, double derivative, const Value& value) {
  const double unit = std::max(1.0, std::abs(t)), middle = value(t);
  const double lastBit = std::numeric_limits<double>::epsilon() * std::abs(middle);
  // Each value is off by half a bit. HyxMathDifference takes 2^order of them, and divides by 2^order times the steps.
  double rounding = lastBit / 2;
  for (int i = 0; i < order; ++i) rounding /= HyxMathDifferenceSteps[i] * unit;

  for (const double longer : {1e-3, 1e-2}) {
    constexpr double negligible = 1e-5;   // of the derivative
    if (HyxMathMostRounding * rounding <= negligible * std::abs(derivative)) break;
    const double step = longer * unit;
    const HyxMathEvenValues values{value(t - 2 * step), value(t - step), middle, value(t + step), value(t + 2 * step)};
    // What rests at t has no derivative, although it moves beside t. But a large arc only seems to rest over short
    // steps, so the next one is tried, too.
    if (derivative == 0 && values.RestOnOneSide()) continue;

    const double power = order == 2 ? step * step : step * step * step;
    const double lastBits = (order == 2 ? 2 : 4) * lastBit;   // of the difference
    const HyxMathExpected expected{derivative * power, rounding * power + lastBits};
    const double difference = HyxMathEvenDifference(order, t, step, values, value, expected);
    if (std::isnan(difference)) break;
    rounding = lastBits / power;
    // What may be rounding alone is nothing: 14.7 - 2 * 14.8 + 14.9 isn't 0, and straight lines would bend to and fro.
    // A third difference is seldom off by more than one bit, and slow ones would be lost if more were taken for
    // nothing.
    const double mereRounding = (order == 2 ? 2 : 1) * lastBit;
    derivative = std::abs(difference) <= mereRounding ? 0 : difference / power;
  }
  return derivative;
}

// Names a derivative: that of this order of a function, along one of its variables. While one is estimated, its
// function may ask others for theirs.
struct HyxMathDerivativeName {
  const void* function;
  char variable;
  int order;
  bool operator==(const HyxMathDerivativeName&) const = default;
};

// While a derivative is estimated from the one below it, this asks whether that one comes from values alone, too. Its
// result couldn't tell: where nothing moves, it is 0 even if a class gives it itself.
struct HyxMathQuestion {
  HyxMathDerivativeName below;
  bool isFromValues = false;
  HyxMathQuestion* const former = std::exchange(last, this);
  ~HyxMathQuestion() { last = former; }
  static inline constinit thread_local HyxMathQuestion* last = nullptr;
};

// A derivative that a class doesn't give itself. `lower` is the one below it; for the first derivative, the value.
template <class Value, class Lower>
double HyxMathEstimateDerivative(const HyxMathDerivativeName& name, double t, const Value& value, const Lower& lower) {
  HyxMathQuestion* const asked = HyxMathQuestion::last;
  const bool isBelowAnother = asked && asked->below == name;
  if (name.order == 1) {
    if (isBelowAnother) asked->isFromValues = true;
    return HyxMathDifference(1, t, value, value);
  }
  HyxMathQuestion question{{name.function, name.variable, name.order - 1}};
  const double derivative = HyxMathDifference(name.order, t, value, lower);
  if (isBelowAnother) {
    // It stays as it is. From a better one, the derivative above it would get the wrong sign just before a movement.
    asked->isFromValues = question.isFromValues;
    return derivative;
  }
  return question.isFromValues ? HyxMathOverLongerSteps(name.order, t, derivative, value) : derivative;
}

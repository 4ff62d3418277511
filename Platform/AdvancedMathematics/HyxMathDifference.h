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

// On which side of t a difference is taken, from the values one step before t, at t and one step after it: on one side,
// 1 or -1, where the function is constant on the other one only, or is no number there; else on both, 0. On a constant
// side it changes less. So nothing is asked where both changes differ by no more than the share `alike`.
template <class IsConstant>
int HyxMathMovingSide(double before, double middle, double after, double alike, const IsConstant& isConstant) {
  if (std::isnan(before) != std::isnan(after)) return std::isnan(before) ? 1 : -1;
  const double changeBefore = std::abs(middle - before), changeAfter = std::abs(after - middle);
  if (!(std::min(changeBefore, changeAfter) < (1 - alike) * std::max(changeBefore, changeAfter))) return 0;
  const int side = changeBefore < changeAfter ? -1 : 1;
  return isConstant(side) && !isConstant(-side) ? -side : 0;
}

// Derivative of an order from 1 to 3 at t: the central difference of `lower`, the derivative below it. Where the value
// is constant on one side only, or is no number there, the difference is taken on the other one: a function that is
// clamped to its domain, or exists only in it, keeps its slope up to the ends.
template <class Value, class Lower>
double HyxMathDifference(int order, double t, const Value& value, const Lower& lower) {
  const double step = HyxMathDifferenceSteps[order - 1] * std::max(1.0, std::abs(t));
  const double before = lower(t - step), after = lower(t + step);
  // The first derivative is a difference of values; for the others, `lower` tells the change itself.
  const double middle = order == 1 ? value(t) : 0;
  const auto isConstant = [&](int side) {
    const double next = side < 0 ? before : after;
    return (order == 1 ? next : value(t + side * step)) == value(t + 2 * side * step);
  };
  constexpr double alike = 1e-4;
  const int side = HyxMathMovingSide(before, middle, after, alike, isConstant);
  if (side != 0) return HyxMathOneSidedDifference(order, t, side * step, lower);
  return (after - before) / ((t + step) - (t - step));
}

// How much more than the last bit of its values a function may round, as it takes several steps to them.
constexpr double HyxMathMostRounding = 32;

// Second or third difference of the values around t, over equal steps; `middle` is the value at t. Divided by that
// power of the step, it is the derivative. `expected` is what shorter steps make of it. They know it but for
// `rounding`, or for more if the function rounds more. If the difference contradicts them, the answer is NaN.
template <class Value>
double HyxMathEvenDifference(int order, double t, double middle, double step, const Value& value, double expected,
                             double rounding) {
  const double before = value(t - step), after = value(t + step);
  const auto takeOnSide = [&](int side) {
    const double next = side < 0 ? before : after, farther = value(t + 2 * side * step);
    if (order == 2) return middle - 2 * next + farther;
    return side * (value(t + 3 * side * step) - 3 * farther + 3 * next - middle);
  };
  const auto missedBy = [&](double difference) { return std::abs(difference - expected); };
  constexpr double none = std::numeric_limits<double>::quiet_NaN();

  const auto isConstant = [&](int side) {
    const double next = side < 0 ? before : after;
    return next == middle || next == value(t + 2 * side * step);
  };
  constexpr double alike = 0;   // what a slope may neglect is much beside a second difference
  const int movingSide = HyxMathMovingSide(before, middle, after, alike, isConstant);
  if (movingSide != 0) {
    const double moving = takeOnSide(movingSide);
    return missedBy(moving) <= HyxMathMostRounding * rounding ? moving : none;
  }

  const double around =
      order == 2 ? before - 2 * middle + after : (value(t + 2 * step) - value(t - 2 * step)) / 2 - (after - before);
  if (missedBy(around) <= rounding) return around;
  // Either the function rounds more, or it bends otherwise from a place near t on. Then one side gives what is
  // expected, or the sides contradict each other.
  const double low = takeOnSide(-1), high = takeOnSide(1);
  for (const double aside : {low, high}) {
    if (missedBy(aside) <= rounding) return aside;
  }
  const bool areAlike = std::abs(high - low) <= missedBy(around) / 2;
  return areAlike && missedBy(around) <= HyxMathMostRounding * rounding ? around : none;
}

// Second or third derivative at t of what is known by its values alone. `derivative` is that of HyxMathDifference,
// whose steps are so short that rounding may hide it. So longer ones are tried, and count as long as each agrees with
// those before but for rounding.
template <class Value> double HyxMathOverLongerSteps(int order, double t, double derivative, const Value& value) {
  const double unit = std::max(1.0, std::abs(t)), middle = value(t);
  const double lastBit = std::numeric_limits<double>::epsilon() * std::abs(middle);
  double rounding = lastBit / 2;   // of the derivative, if only the last bit of each value is rounded
  for (int i = 0; i < order; ++i) rounding /= HyxMathDifferenceSteps[i] * unit;

  for (const double longer : {1e-3, 1e-2}) {
    constexpr double negligible = 1e-5;   // of the derivative
    if (HyxMathMostRounding * rounding <= negligible * std::abs(derivative)) break;
    const double step = longer * unit;
    const auto isConstant = [&](double side) { return value(t + side) == middle && value(t + 2 * side) == middle; };
    if (derivative == 0 && isConstant(-step) != isConstant(step)) continue;   // it rests, and moves only beside t

    const double power = order == 2 ? step * step : step * step * step;
    const double lastBits = (order == 2 ? 2 : 4) * lastBit;   // of a difference
    const double difference =
        HyxMathEvenDifference(order, t, middle, step, value, derivative * power, rounding * power + lastBits);
    if (std::isnan(difference)) break;
    rounding = lastBits / power;
    // Readings with decimals vary in their last bits: 14.7 - 2 * 14.8 + 14.9 isn't 0. That bends nothing.
    if (derivative != 0 || std::abs(difference) > lastBits) derivative = difference / power;
  }
  return derivative;
}

// Names a derivative: that of this order of a function, along one of its variables.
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

// A derivative that a class doesn't give itself. `lower` is the one below it.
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
    // It stays as it is. Taken from a better one, that above it would have the wrong sign just before a movement.
    asked->isFromValues = question.isFromValues;
    return derivative;
  }
  return question.isFromValues ? HyxMathOverLongerSteps(name.order, t, derivative, value) : derivative;
}

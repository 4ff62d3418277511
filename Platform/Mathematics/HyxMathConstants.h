#pragma once
#include <limits>
#include <numbers>

constexpr double HyxPI = std::numbers::pi;
constexpr double Hyx2PI = 2 * HyxPI;
constexpr double HyxPIBY2 = HyxPI / 2;
constexpr double HyxDegreeToRadian = HyxPI / 180;
constexpr double HyxSQRT2 = std::numbers::sqrt2;
constexpr double HyxSQRT3 = std::numbers::sqrt3;

constexpr double HyxdoubleMax = std::numeric_limits<double>::max();
// The end of an unbounded interval: it lies beyond every model, and its square is still finite.
constexpr double HyxMathInfinite = 1e15;

constexpr double HyxFunctionEpsilon() { return 1e-10; }   // for parameters, where no tolerance object is at hand
constexpr double HyxFunctionEpsg() { return 1e-10; }   // for bounds of surfaces and null vectors, where none is at hand
constexpr double HyxHardTol(double x) { return x; }    // marks a number that doesn't follow the scale of the model

// How a calculation ended. Success is 0, so `if (diagnostic)` tests for a failure.
typedef int HyxMathDiagnostic;
constexpr HyxMathDiagnostic HyxMathSuccess = 0;
constexpr HyxMathDiagnostic HyxMathNotFound = 1;            // no answer within the steps allowed
constexpr HyxMathDiagnostic HyxMathInconsistentInput = 4;   // such as an interval without length
constexpr HyxMathDiagnostic HyxMathSingular = 10;           // such as a matrix without inverse

// The bits of a mask, which says what a function is to evaluate. They are combined with |.
constexpr int HyxMathMaskValue = 1;
constexpr int HyxMathMaskFirst = 2;    // the first derivatives
constexpr int HyxMathMaskSecond = 4;   // the second derivatives
constexpr int HyxMathMaskUpToSecond = HyxMathMaskValue | HyxMathMaskFirst | HyxMathMaskSecond;
// These bits are for IsOption only: the range of the value, and of the first and second derivatives, over an interval.
// Each stands as far from that of the value as in the mask above.
constexpr int HyxMathMaskValueRange = 16;
constexpr int HyxMathMaskFirstRange = 32;
constexpr int HyxMathMaskSecondRange = 64;
constexpr int HyxMathMaskRanges = HyxMathMaskValueRange | HyxMathMaskFirstRange | HyxMathMaskSecondRange;

// The highest order of derivative that a mask asks for.
constexpr int HyxMathOrderOfMask(int mask) { return mask & HyxMathMaskSecond ? 2 : (mask & HyxMathMaskFirst ? 1 : 0); }
// The mask that asks for the value and all derivatives up to that order, but none above the second.
constexpr int HyxMathMaskOfOrder(int order) { return (2 << (order < 2 ? order : 2)) - 1; }

enum HyxSkillValue {
  HyxSkillRun = 0,   // compute in the constructor
  HyxSkillWait = 1   // wait for Compute or Run
};
enum HyxVerificationMode {
  HyxVerificationOff = 0,   // ends as given
  HyxVerificationOn = 1     // ends are put in order
};

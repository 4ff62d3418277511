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
// ends of an unbounded interval: beyond every model, and its square is finite
constexpr double HyxMathInfinite = 1e15;

constexpr double HyxFunctionEpsilon() { return 1e-10; }   // for parameters, where no tolerance object is at hand
constexpr double HyxFunctionEpsg() { return 1e-10; }      // for bounds of surfaces and null vectors, likewise
constexpr double HyxHardTol(double x) { return x; }       // marks a number that doesn't follow the scale of the model

// 0 success, 1 not found within its budget, 4 inconsistent inputs, 10 unusable input (singular)
typedef int HyxMathDiagnostic;

enum HyxSkillValue {
  HyxSkillRun = 0,   // compute in the constructor
  HyxSkillWait = 1   // wait for Compute or Run
};
enum HyxVerificationMode {
  HyxVerificationOff = 0,   // ends as given
  HyxVerificationOn = 1     // ends are put in order
};

/*
 * Carries flags, transformations, frames, lists and functions through the stream, built on the
 * single values of the header. Each is passed in the same order both ways, and what was read is
 * checked before the caller goes on.
 */
#include "HyxStoredValues.h"
#include "HyxInputChecks.h"
#include "HyxMathFunctionX.h"
#include "HyxMathTransformation.h"

void HyxStoredValues::Flag(bool& value) {
  // A byte of 2 raises while it is still in this local, so the flag keeps its former value.
  unsigned char byte = value;
  Byte(byte);
  Require(byte <= 1);
  value = byte != 0;
}

void HyxStoredValues::Finite(HyxMathTransformation& transformation) {
  double coefficients[12];
  if (!AreRead()) transformation.GetCoef(coefficients);
  for (double& coefficient : coefficients) Finite(coefficient);
  // The transformation is set only once all twelve coefficients have passed.
  if (AreRead()) transformation.SetCoef(coefficients);
}

void HyxStoredValues::Direction(HyxMathVector& direction) {
  Finite(direction);
  if (AreRead()) HyxCheckDirection("Direction", direction);
}

void HyxStoredValues::Frame(HyxMathPlane& frame) {
  Finite(frame.Origin);
  Finite(frame.U);
  Finite(frame.V);
  if (AreRead()) HyxCheckFrame("Plane", frame);
}

void HyxStoredValues::Frame(HyxMathAxis& frame) {
  Finite(frame.Origin);
  for (HyxMathVector* direction : {&frame.First, &frame.Second, &frame.Third}) Finite(*direction);
  if (AreRead()) HyxCheckFrame("Axis", frame);
}

void HyxStoredValues::Finite(std::vector<double>& values) {
  int count = static_cast<int>(values.size());
  Integer(count);
  // This must precede Resize, where -1 would turn into a huge unsigned count.
  Require(count >= 0);
  Resize(values, count, sizeof(double));
  for (double& value : values) Finite(value);
}

HyxMathFunctionX* HyxStoredValues::ReadFunction(const HyxTolerance& tolerance) {
  HyxMathFunctionX* function = nullptr;
  HyxMathFunctionGeneral::UnStream(_stream, function, tolerance, "");
  Require(function != nullptr);
  // The caller owns the result; Function gives it to its smart pointer.
  return function;
}

void HyxStoredValues::WriteFunction(const HyxMathFunctionX* function) {
  HyxMathFunctionGeneral::Stream(_stream, function, "");
}

void HyxStoredValues::RaiseCorrupted(const char* file, int line) {
  HyxTalvexInternalError::Raise({HyxTalvexInternalError::CorruptedContainer, nullptr, file, line});
}

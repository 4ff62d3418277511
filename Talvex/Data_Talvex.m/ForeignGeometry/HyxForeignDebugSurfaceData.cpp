/*
 * Describes a simple test surface by three coded functions, for x, y and z, over a rectangle in u
 * and v. It is a single patch with index (1, 1), and requests for another patch leave the results
 * alone. Current limits and maximal limits start equal, but then change apart: SetLimits moves the
 * former and Extrapolate the latter.
 */
#include "HyxForeignDebugSurfaceData.h"
#include "HyxMathPoint.h"
#include "HyxQelDebug.h"
#include "HyxQelStream.h"
#include "HyxSurface.h"

HyxDefineAttribute(HyxForeignDebugSurfaceData, HyxForeignSurfaceData, "0", 0)

double HyxForeignDebugSurfaceFunc::Eval(double u, double v) const {
  // Codes for u and v give a plane when used with a constant, and the square of u gives a curved
  // one. An unknown code gives 0, as do its derivatives.
  switch (_code) {
    case U: return u;
    case V: return v;
    case One: return 1;
    case SquareOfU: return u * u;
    default: return 0;
  }
}

// The square of u has slope 2u, so 6 at u = 3; functions of v and constants have none in this
// direction.
double HyxForeignDebugSurfaceFunc::EvalFirstDerivX(double u, double) const {
  return _code == U ? 1 : _code == SquareOfU ? 2 * u : 0;
}

// Just the code for v depends on v.
double HyxForeignDebugSurfaceFunc::EvalFirstDerivY(double, double) const { return _code == V ? 1 : 0; }

void HyxForeignDebugSurfaceFunc::Stream(HyxQelStream& stream) const { stream.WriteLong(_code); }
void HyxForeignDebugSurfaceFunc::UnStream(HyxQelStream& stream) { stream.ReadLong(_code); }

HyxForeignDebugSurfaceData::HyxForeignDebugSurfaceData(const int codes[3], const double limits[4])
    : _functions{HyxForeignDebugSurfaceFunc(codes[0]), HyxForeignDebugSurfaceFunc(codes[1]),
                 HyxForeignDebugSurfaceFunc(codes[2])} {
  // Four values are read from the caller's array, which must follow the order of the limit
  // indexes.
  std::copy_n(limits, _limits.size(), _limits.begin());
  _maximalLimits = _limits;
}

// No version or count comes first, so UnStream has to read the same fields in this same order.
void HyxForeignDebugSurfaceData::Stream(HyxQelStream& stream) const {
  stream.WriteLong(_reserved);
  for (const HyxForeignDebugSurfaceFunc& function : _functions) function.Stream(stream);
  stream.WriteDouble(_limits.data(), _limits.size());
  stream.WriteDouble(_maximalLimits.data(), _maximalLimits.size());
}

void HyxForeignDebugSurfaceData::UnStream(HyxQelStream& stream) {
  stream.ReadLong(_reserved);
  for (HyxForeignDebugSurfaceFunc& function : _functions) function.UnStream(stream);
  stream.ReadDouble(_limits.data(), _limits.size());
  stream.ReadDouble(_maximalLimits.data(), _maximalLimits.size());
}

// The caller gets duplicates, so the functions held here aren't handed out. For another patch the
// three pointers keep what they held.
void HyxForeignDebugSurfaceData::CreateLocalEquation(int i, int j, HyxMathFunctionXY*& x, HyxMathFunctionXY*& y,
                                                     HyxMathFunctionXY*& z) const {
  if (i != 1 || j != 1) return;
  x = _functions[0].Duplicate();
  y = _functions[1].Duplicate();
  z = _functions[2].Duplicate();
}

// The new limits aren't compared with the maximal ones.
void HyxForeignDebugSurfaceData::SetLimits(const HyxSurLimits& limits) {
  limits.GetExtremities(_limits[LowU], _limits[LowV], _limits[HighU], _limits[HighV]);
}

void HyxForeignDebugSurfaceData::GetInternalMaxLimits(int i, int j, HyxSurLimits& limits) const {
  if (i == 1 && j == 1) GetMaxLimits(limits);
}

// The sign of each step picks the side to move: with u from 0 to 10 and v from 0 to 5, a step of
// (2, -1) makes them 0 to 12 and -1 to 5. A step of 0 falls to the low side and changes nothing.
unsigned char HyxForeignDebugSurfaceData::Extrapolate(const HyxMathVector2D& step, HyxMathVector2D* done) {
  _maximalLimits[step.x > 0 ? HighU : LowU] += step.x;
  _maximalLimits[step.y > 0 ? HighV : LowV] += step.y;
  // The whole step is always carried out, so it is reported as it came.
  if (done) *done = step;
  // Data not yet attached to a surface has no object to mark as modified.
  if (GetInterface()) HyxQelDebug::SetWasModified(GetInterface());
  return 1;
}

// Builds limits from the low and the high corner, with verification off.
HyxSurLimits HyxForeignDebugSurfaceData::LimitsOf(const Limits& limits) const {
  return {HyxMathPoint2D(limits[LowU], limits[LowV]), HyxMathPoint2D(limits[HighU], limits[HighV]), GetParamReference(),
          HyxVerificationOff};
}

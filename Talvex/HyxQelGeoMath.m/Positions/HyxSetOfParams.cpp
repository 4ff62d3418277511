/*
 * Holds series of positions on a curve or surface as plain index and local parameter pairs, with
 * one reference shared by the whole set. Reading a point joins the stored pair with that reference
 * again. The array beneath keeps its storage apart from the size in use, so shrinking and growing
 * again need not allocate.
 */
#include "HyxCrvLimits.h"
#include "HyxSetOfCrvParams.h"
#include "HyxSetOfSurParams.h"
#include "HyxTalvexError.h"
#include <algorithm>

namespace {

void CheckIndex(int index, int count, const char* operation, const char* className) {
  if (index >= 0 && index < count) return;
  HyxTalvexInternalError::Raise({HyxTalvexInternalError::ObjectCreationFailed, "GeoObIntNoSuchPosition"}, operation,
                                className, index, count);
}

}

HyxParamArray& HyxParamArray::operator=(const HyxParamArray& other) {
  if (this == &other) return *this;
  // The copy is complete before it is moved in, so a failing allocation leaves this array as it
  // was.
  _positions = HyxParamArray(other)._positions;
  _size = other._size;
  return *this;
}

// Storage only grows here: from 10 to 3, ten positions stay stored until Compress. A negative size
// counts as 0.
void HyxParamArray::Resize(int size) {
  if (size > std::ssize(_positions)) _positions.resize(size);
  _size = std::max(size, 0);
}

void HyxParamArray::Compress() {
  _positions.resize(_size);
  _positions.shrink_to_fit();
}

HyxSetOfCrvParams::HyxSetOfCrvParams(int count, const HyxCrvLimits& limits)
    : HyxSetOfCrvParams(count, limits.GetReference()) {
  HyxCrvParam lowEnd, highEnd;
  limits.GetLow(lowEnd);
  limits.GetHigh(highEnd);
  const double low = lowEnd.GetParam();
  const double high = highEnd.GetParam();
  // Spacing is even in the global parameter: 0 to 10 with 5 points gives steps of 2.5. A single
  // point lies at the low end, and step 0 avoids a division by zero.
  const double step = count > 1 ? (high - low) / (count - 1) : 0;
  for (int i = 0; i < count; ++i) {
    const bool isHighEnd = i > 0 && i == count - 1;   // the steps might overshoot that end
    _reference->ComputeLocalPosition(isHighEnd ? high : low + i * step, _positions.Data()[i]);
  }
}

void HyxSetOfCrvParams::SetPoint(int i, const HyxParamData& position) {
  CheckIndex(i, GetNumberOfPoints(), "SetPoint", "HyxSetOfCrvParams");
  _positions.Data()[i] = position;
}

void HyxSetOfCrvParams::GetPoint(int i, HyxCrvParam& position) const {
  CheckIndex(i, GetNumberOfPoints(), "GetPoint", "HyxSetOfCrvParams");
  position.SetParam(_positions.Data()[i], _reference);
}

// Answers the global parameter, worked out through the reference of the set.
double HyxSetOfCrvParams::GetPoint(int i) const {
  HyxCrvParam position;
  GetPoint(i, position);
  return position.GetParam();
}

// Only the order changes; each position stays where it is on the curve.
void HyxSetOfCrvParams::AutoInvert() { std::reverse(_positions.Data(), _positions.Data() + _positions.Size()); }

void HyxSetOfSurParams::SetPoint(int i, const HyxParamData& u, const HyxParamData& v) {
  CheckIndex(i, GetNumberOfPoints(), "SetPoint", "HyxSetOfSurParams");
  const HyxParamData newV = v;   // a copy, because v may be the element that u overwrites
  _u.Data()[i] = u;
  _v.Data()[i] = newV;
}

// Both arrays are read at the same index, so they must keep equal sizes.
void HyxSetOfSurParams::GetPoint(int i, HyxSurParam& position) const {
  CheckIndex(i, GetNumberOfPoints(), "GetPoint", "HyxSetOfSurParams");
  position.SetParam(_u.Data()[i], _v.Data()[i], _reference);
}

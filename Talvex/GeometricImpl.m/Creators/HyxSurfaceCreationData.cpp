/*
 * Compares the data from which draft surfaces are created, and gives out supports and contacts by
 * index. The derived comparisons first run the one of HyxDraftSurfaceCreationData, which settles
 * the type, and then compare their own fields.
 */
#include "HyxSurfaceCreationData.h"

namespace {

// The bound is strict, so a tolerance of 0 makes even equal values differ.
bool AreNear(double a, double b, double tolerance) { return std::abs(a - b) < tolerance; }
// Tested per coordinate: vectors that differ by (0.9, 0.9, 0.9) are near for a tolerance of 1,
// although their distance is about 1.56.
bool AreNear(const HyxMathVector& a, const HyxMathVector& b, double tolerance) {
  return AreNear(a.x, b.x, tolerance) && AreNear(a.y, b.y, tolerance) && AreNear(a.z, b.z, tolerance);
}

// The value at an index from 0; null or 0 for an index outside the list.
template <class T> T Pick(int index, std::initializer_list<T> values) {
  return 0 <= index && index < int(values.size()) ? values.begin()[index] : T();
}

}

int HyxDraftSurfaceCreationData::IsEqualTo(const HyxDraftSurfaceCreationData* other, double tolerance,
                                           double angularTolerance) const {
  // Angles are compared as plain numbers, so 0 and a full turn are not equal.
  return HyxRequired(other).GetDataType() == GetDataType() && AreNear(_Angle, other->_Angle, angularTolerance) &&
         AreNear(_Direction, other->_Direction, tolerance);
}

int HyxSimpleDraftSurfaceCreationData::IsEqualTo(const HyxDraftSurfaceCreationData* other, double tolerance,
                                                 double angularTolerance) const {
  if (!HyxDraftSurfaceCreationData::IsEqualTo(other, tolerance, angularTolerance)) return 0;
  // The cast relies on the equal data type that the call above has established.
  const auto& simple = static_cast<const HyxSimpleDraftSurfaceCreationData&>(*other);
  return AreNear(_Value1, simple._Value1, tolerance) && AreNear(_Value2, simple._Value2, tolerance);
}

int HyxTwoSidedDraftSurfaceCreationData::IsEqualTo(const HyxDraftSurfaceCreationData* other, double tolerance,
                                                   double angularTolerance) const {
  if (!HyxDraftSurfaceCreationData::IsEqualTo(other, tolerance, angularTolerance)) return 0;
  const auto& twoSided = static_cast<const HyxTwoSidedDraftSurfaceCreationData&>(*other);
  return AreNear(_SecondAngle, twoSided._SecondAngle, angularTolerance) &&
         AreNear(_SecondDirection, twoSided._SecondDirection, tolerance);
}

void HyxTwoSidedDraftSurfaceCreationData::GetSupport(int index, HyxGeometry*& support, int& orientation) const {
  support = Pick(index, {_Support1, _Support2, _Support3});
  // There are three supports but two orientations, so index 2 gives _Support3 with orientation 0.
  orientation = Pick(index, {_Orientation1, _Orientation2});
}

void HyxTwoSidedDraftSurfaceCreationData::GetContact(int index, HyxGeometry*& contact) const {
  contact = Pick(index, {_Contact1, _Contact2, _Contact3});
}

HyxConnectSurfaceToolData::~HyxConnectSurfaceToolData() = default;

// What a geometry checks of the input that it is given.
#include "HyxCrvLimits.h"
#include "HyxGeometryQel.h"
#include "HyxKnotVector.h"
#include "HyxMathSetOfPoints.h"
#include "HyxMsgCatalog.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"
#include <cmath>
#include <string>

namespace {

using InputError = HyxTalvexInputError;

// The values are bits that can be added: 3 asks for points and first derivatives, 7 for
// everything. Invalid, 8, lies outside that range.
enum Request { Points = 1, FirstDerivatives = 2, SecondDerivatives = 4, Invalid = 8 };

// A nonzero throwIt throws the error at once; otherwise the caller receives it and decides.
HyxError* RaisedIf(short throwIt, HyxError* error) {
  if (throwIt) error->Throw();
  return error;
}

// The literal text is used when the setting bypasses the catalog and also when no catalog is
// loaded.
HyxUnicodeString NameOfCurveLength() {
  const bool ignoresCatalog = HyxSettings::Get().HyxGeometryQel_CheckCurveLength_OldBehaviour;
  const HyxMsgCatalog* const catalog = ignoresCatalog ? nullptr : HyxMsgCatalog::LoadMsgCatalog("HyxTalvex");
  return catalog ? catalog->BuildMessage("GeoObInInvalidInputValueGreaterThan.CurveLength") : "Curve Length";
}

// Request 0 passes, since it asks for nothing; 8 or 9 raises, whatever the other bits say.
void CheckRequest(int request) {
  constexpr int everything = Points | FirstDerivatives | SecondDerivatives;
  if (request & Invalid) InputError::Raise(InputError::InvalidInputValueBeetweenI, "Eval Command", 0, everything);
}

// A table needs two points or more, but 0 passes because it is the size reported when no table is
// asked for.
void CheckTableSize(int size) {
  if (size == 1) InputError::Raise(InputError::InvalidInputValueLargerThanI, "Eval table size", 1);
}

}

// Both conditions are negated range tests, so NaN is refused. The end may pass 2 pi as long as the
// sweep doesn't: 1.5 pi to 2.5 pi is accepted, equal angles are not.
HyxError* HyxGeometryQel::CheckAngles(double start, double end, short throwIt) {
  constexpr double epsilon = HyxTolerance::UnitEpsilon();
  constexpr auto notBetween = InputError::InvalidInputValueBeetweenR;
  if (!(-epsilon <= start && start <= Hyx2PI + epsilon))
    return RaisedIf(throwIt, InputError::Make(notBetween, "Start angle (radians)", 0.0, Hyx2PI));
  if (!(start < end && end - Hyx2PI - start <= epsilon))
    return RaisedIf(throwIt, InputError::Make(notBetween, "End angle (radians)", start, start + Hyx2PI));
  return nullptr;
}

HyxError* HyxGeometryQel::CheckContinuity(const HyxKnotVector& knots, int order, short throwIt) const {
  // The arcs of the domain are numbered from 1, shifted down by the index offset: 5 arcs with an
  // offset of 2 run from -1 to 3.
  if (knots.IsContinuousOnDomain(order, 1 - knots.GetIndexOffset(), knots.GetNumberOfArcs() - knots.GetIndexOffset()))
    return nullptr;
  const std::string due = std::string("C").append(std::to_string(order)) + " continuous HyxGeometry";
  return RaisedIf(throwIt, HyxGeoObIntError::Make({6, "GeoObIntShouldBeA"}, "HyxGeometry", due.c_str()));
}

HyxError* HyxGeometryQel::CheckCurveLength(double length, short throwIt) const {
  const double resolution = GetResolution();
  // A length equal to the resolution passes; a shorter one or NaN is refused.
  if (length >= resolution) return nullptr;
  return RaisedIf(throwIt, HyxGeoObInError::Make({4, "GeoObInInvalidInputValueGreaterThan"}, NameOfCurveLength(),
                                                 HyxUnicodeString::Format("%g", resolution)));
}

HyxError* HyxGeometryQel::CheckPoint(const HyxMathPoint& point, short throwIt) const {
  // The coordinates are tested one by one against a cube around the origin, its faces included;
  // NaN fails.
  const double bound = GetModelSize() + GetInfinite();
  if (std::abs(point.x) <= bound && std::abs(point.y) <= bound && std::abs(point.z) <= bound) return nullptr;
  return RaisedIf(throwIt, InputError::Make(InputError::InvalidInputObjectNotInInfiniteBox, "Point"));
}

// The first requested set in the order points, first, second gives the count, and the others are
// not compared with it. Request 6 thus reads the first derivatives alone.
int HyxGeometryQel::CheckEvalPointsCount(int request, const HyxMathSetOfPoints* points,
                                         const HyxMathSetOfVectors* first, const HyxMathSetOfVectors* second) {
  CheckRequest(request);
  int count = 0;
  if (request & Points) count = HyxRequired(points).GetNumberOfPoints();
  else if (request & FirstDerivatives) count = HyxRequired(first).GetNumberOfPoints();
  else if (request & SecondDerivatives) count = HyxRequired(second).GetNumberOfPoints();
  CheckTableSize(count);
  return count;
}

void HyxGeometryQel::CheckEvalPointsCount(int request, const HyxMathGridOfPoints* points,
                                          const HyxMathGridOfVectors* first, const HyxMathGridOfVectors* second,
                                          int& rows, int& columns) {
  // A point can take several columns: 12 columns of second derivatives, 3 to a point, make 4
  // points in a row, while 13 give 1.
  const auto measure = [&](const auto& grid, int columnsOfAPoint) {
    rows = grid.GetNumberOfRows();
    // Columns that don't divide evenly count as one, which is refused.
    columns = grid.GetNumberOfColumns() % columnsOfAPoint == 0 ? grid.GetNumberOfColumns() / columnsOfAPoint : 1;
  };
  CheckRequest(request);
  if (request & Points) measure(HyxRequired(points), 1);
  else if (request & FirstDerivatives) measure(HyxRequired(first), 2);
  else if (request & SecondDerivatives) measure(HyxRequired(second), 3);
  else {
    rows = 0;
    columns = 0;
  }
  CheckTableSize(rows);
  CheckTableSize(columns);
}

void HyxGeometryQel::CheckLimits(const HyxCrvLimits& limits) {
  if (limits.IsEmpty()) InputError::Raise(InputError::InvalidInputObjectIsEmpty, "HyxCrvLimits", "HyxCrvParam");
}

void HyxGeometryQel::ThrowErrorOnArcNumber(int first, int last) {
  InputError::Raise(InputError::InvalidInputValueBeetweenI, "Arc Number", first, last);
}

// What a checkup finds wrong with geometry, and on which object.
#include "HyxMathPolynomX.h"
#include "HyxQelStreamImpl.h"
#include "HyxSetOfPointsMapX.h"
#include "HyxVd_CHECKUP.h"
#include "TalvexQel/Definitions.h"
#include "TalvexQel/WholeModel.h"

namespace {

// Makes geometry that is wrong by `excess`, a distance.
class Spoiler {
public:
  Spoiler(Model& model, double excess) : _factory(*model.factory), _excess(excess) {}

  HyxGeometry* CurveBeyondItsSurface() {
    HyxSurface* const sheet = Sheet::Create(_creator);
    return _creator.CreatePLine(sheet->CreateParam(1, -_excess), sheet->CreateParam(1, 1), sheet);
  }
  HyxGeometry* CurveThatTouchesBeyondItsSurface() {
    // The circle reaches from 1 - _excess down by its radius of 1, so its lowest point is at v =
    // -_excess, while its ends lie well inside the sheet. A look at the ends alone would miss it.
    HyxSurface* const sheet = Sheet::Create(_creator);
    return _creator.CreatePCircle(1, sheet->CreateParam(2, 1 - _excess), 0, Hyx2PI, sheet);
  }
  // No call takes a curve without numbers, so its equation is changed.
  HyxGeometry* CurveThatIsNoNumber() {
    const double coefficients[] = {1, 1};
    const HyxMathPolynomX ramp(1, coefficients, 0);
    HyxPCurve* const curve = _creator.CreatePCurveEquation(&ramp, &ramp, 0, 1, 0, 1, Sheet::Create(_creator));
    const HyxMathFunctionX *u, *v;
    curve->GetGlobalEquation(u, v);
    // Acts on the function that the curve hands out, which has to be a polynomial, as the given
    // ramp was, for this cast to hold. Only u is spoiled; v stays a number.
    const_cast<HyxMathPolynomX*>(static_cast<const HyxMathPolynomX*>(u))->SetOrigin(std::nan(""));
    return curve;
  }
  HyxGeometry* PointsApart() {
    HyxMacroPoint* const point = _factory.CreateMacroPoint();
    for (const double x : {0.0, _excess}) point->Append(_factory.CreateCartesianPoint(x, 0, 0));
    return point;
  }
  HyxGeometry* CurvesApart() { return Join(LineAt(0), LineAt(_excess)); }
  // A line, and a chain of many short ones along it with one joint beside it.
  HyxGeometry* CurvesApartAtOnePlace() {
    constexpr int count = 100;
    HyxMathSetOfPoints joints;
    for (int i = 0; i <= count; ++i) joints.AddPoint({10.0 * i / count, 0, 0});
    const HyxKnotVector knots(/*degree=*/1, /*isPeriodic=*/0, count, 0, 1);
    HyxNurbsCurve* const chain = _factory.CreateNurbsCurve(knots, 0, joints, nullptr, HyxParameterizationNew);
    HyxGeometry* const edge = Join(LineAt(0), chain);
    // Control points count from one: the 38th is i = 37, at x = 3.7. It moves only after the join,
    // so the edge is made from curves that still meet, and the gap spans just the two pieces from
    // 3.6 to 3.8.
    chain->SetOneControlPoint(38, {3.7, _excess, 0});
    return edge;
  }

  HyxGeometry* CouplesThatEndEarly() {
    // Both lines lie in the same place, so there is no distance between them. The table pairs
    // parameters from 2 to 8, and what is wrong is the limit set afterwards, which begins _excess
    // before the first pair.
    constexpr double couples[] = {2, 5, 8};
    HyxCurve *const line = LineAt(0), *const same = LineAt(0);
    const HyxSetOfPointsMapX table(line, 2, 8, same, 2, 8, 0, 3, couples, couples, 1);
    const HyxMapX* mapping = &table;
    HyxEdgeCurve* const edge = _creator.CreateSimCurve(1, &mapping, 0);
    edge->GetMapping(same)->SetLimits(same, {2 - _excess, 8, same->GetParamReference()});
    return edge;
  }
  HyxGeometry* CurveUsedBeyondItsEnd() {
    HyxCurve* const circle = Circle();
    HyxEdgeCurve* const edge = Join(Circle(), circle);
    // Goes past the largest limits of the circle, not just those in use, as EndOf reads the
    // maximum.
    edge->GetMapping(circle)->SetLimits(circle, {0, EndOf(circle) + _excess, circle->GetParamReference()});
    return edge;
  }

  HyxGeometry* PointBeyondItsCurve() {
    HyxCurve* const circle = Circle();
    return _creator.CreatePointOnEdgeCurve(circle, circle->CreateParam(EndOf(circle) + _excess),
                                           Join(circle, Circle()));
  }
  // No call can put a point on a foreign curve, so its data is read again with other supports.
  HyxGeometry* PointOnForeignCurve() {
    HyxCurve* const circle = Circle();
    HyxGeometry* const point = _creator.CreatePointOnEdgeCurve(circle, circle->CreateParam(1), Join(circle, Circle()));
    HyxQelStream written;
    written.PrepareToObjectStreaming();
    written.PrepareToProcessAnObject(0);
    point->IsQelKb()->Stream(written);
    HyxMathStream::u64 length;
    const void* const bytes = written.GetImpl()->GetBuffer(length);

    HyxQelStream read(const_cast<void*>(bytes), length);
    read.PrepareToObjectUnstreaming();
    read.PrepareToProcessAnObject(length);
    HyxListPtrHyxIQelObject supports;
    // Must come before UnStream, which takes the supports as an argument: the list is read, one
    // entry exchanged, and then the object is read with it. The new circle has the size and place
    // of the old one, so no distance gives it away.
    read.GetQelImpl().ReadListOfLinkedObjects(&_factory, supports);
    supports[2] = Circle();
    point->IsQelKb()->UnStream(read, supports);
    return point;
  }

  HyxGeometry* HugeCircle() { return _creator.CreateCircle(_factory.GetInfinite() + _excess); }
  HyxGeometry* HugeEllipse() { return _creator.CreateEllipse(_factory.GetInfinite() + _excess, 1); }

private:
  HyxCurve* LineAt(double y) { return _factory.CreateLine(HyxMathPoint(0, y, 0), HyxMathPoint(10, y, 0)); }
  HyxCurve* Circle() { return _creator.CreateCircle(2); }
  static double EndOf(const HyxCurve* curve) { return curve->GetMaxLimits().GetHighParam(); }
  HyxEdgeCurve* Join(HyxCurve* first, HyxCurve* second) {
    HyxListPtrHyxCurve curves;
    curves.Append(first);
    curves.Append(second);
    return _creator.CreateSimCurve(curves, 0);
  }

  HyxGeoFactory& _factory;
  // Initialised from _factory, so it has to stay declared after it.
  Creator& _creator = *Creator::GetFactoryProtectedInterface(&_factory);
  double _excess;
};

// The index text and the object of each report.
typedef std::vector<std::pair<std::string, const HyxQelObject*>> Anomalies;

Anomalies AnomaliesIn(Model& model) {
  HyxVd_CHECKUP checkup("", 0);
  checkup.Generate(model.container, HyxVd_CHECKUP::ErrorsAndWarnings, HyxVd_CHECKUP::AllRoots);
  const auto reports = checkup.GetReportOn(nullptr, HyxVd_CHECKUP::ErrorsAndWarnings);
  Anomalies anomalies;
  // A checkup without findings may give no list at all; that becomes the empty result the test
  // compares with.
  if (!reports) return anomalies;
  for (const HyxVdReport* report : *reports) {
    // GetMainObject fills this in; only the object counts here.
    HyxVdReport::KindOfEvent event;
    anomalies.emplace_back(report->index, report->GetMainObject(event));
  }
  return anomalies;
}

}

TEST(SpoiledGeometry, IsReportedOnceOnTheObjectThatIsWrongAndNotWithinTheResolution) {
  // isMeasured is false for the faults that don't depend on _excess, since those are wrong at any
  // resolution.
  const struct {
    const char* anomaly;
    HyxGeometry* (Spoiler::*spoil)();
    bool isMeasured = true;
  } cases[] = {{"MaxLimits.OutsideSupport", &Spoiler::CurveBeyondItsSurface},
               {"MaxLimits.OutsideSupport", &Spoiler::CurveThatTouchesBeyondItsSurface},
               {"MaxLimits.OutsideSupport", &Spoiler::CurveThatIsNoNumber, false},
               {"Geometry.Gap", &Spoiler::PointsApart},
               {"Mapping.GapXYZ", &Spoiler::CurvesApart},
               {"Mapping.GapXYZ", &Spoiler::CurvesApartAtOnePlace},
               {"EdgeCurve.MappingLimits", &Spoiler::CouplesThatEndEarly},
               {"EdgeCurve.OutsideMaxLimits", &Spoiler::CurveUsedBeyondItsEnd},
               {"SpecCurve.NotInEdgeCurve", &Spoiler::PointOnForeignCurve, false},
               {"SPEC.OutsideMaxLimits", &Spoiler::PointBeyondItsCurve},
               {"Circle.OutsideModelInfinite", &Spoiler::HugeCircle},
               {"Ellipse.OutsideModelInfinite", &Spoiler::HugeEllipse}};
  for (const auto& [anomaly, spoil, isMeasured] : cases) {
    SCOPED_TRACE(anomaly);
    // For a resolution of 0.001, the geometry is off by 0.0009 in this model and by 0.0012 in the
    // next; the first must pass and the second be reported. Separate models keep the two apart.
    Model model;
    const double resolution = model.factory->GetToleranceObject().Resolution();
    (Spoiler(model, 0.9 * resolution).*spoil)();
    if (isMeasured) { EXPECT_EQ(AnomaliesIn(model), Anomalies()); }

    Model spoiled;
    HyxGeometry* const wrong = (Spoiler(spoiled, 1.2 * resolution).*spoil)();
    // Both orientables rest on the wrong object. The checkup can meet it in more than one way and
    // must still report it once, and on itself rather than on them.
    for (const int orientation : {1, -1})
      Creator::GetFactoryProtectedInterface(spoiled.factory)->CreateOrientable(wrong, orientation);
    EXPECT_EQ(AnomaliesIn(spoiled), (Anomalies{{anomaly, wrong->IsQelKb()}}));
  }
}

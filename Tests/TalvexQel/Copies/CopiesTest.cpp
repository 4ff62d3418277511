// The copies that a factory makes of its own geometry and of that in other factories.
#include "HyxGuards.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxListOfHyxPoints.h"
#include "HyxQelPeriodicityInfo.h"
#include "HyxSetOfPointsMapX.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/DumpOf.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Nurbs.h"
#include "TalvexQel/Splines.h"
#include <map>
#include <regex>
#include <set>

namespace {

using Input = HyxTalvexInputError;
using Internal = HyxTalvexInternalError;

// Turns one of the creator's copying methods into a plain function, so that the table below can
// hold them all under one type. The cast is unchecked: the kind must match the type under which
// the function is filed.
template <class Kind, Kind* (Creator::*Create)(Kind*)> HyxGeometry* By(Creator& creator, HyxGeometry* source) {
  return (creator.*Create)(static_cast<Kind*>(source));
}

// The kinds that Clone refuses, with what copies them instead. Where that is null, nothing does.
const std::map<unsigned, HyxGeometry* (*)(Creator&, HyxGeometry*)> notCloned = {
    {HyxParabolaType, By<HyxParabola, &Creator::CreateParabola>},
    {HyxHyperbolaType, By<HyxHyperbola, &Creator::CreateHyperbola>},
    {HyxBezierCurveType, By<HyxBezierCurve, &Creator::CreateBezierCurve>},
    {HyxProcOffsetSurfaceType, By<HyxProcOffsetSurface, &Creator::CreateProcOffsetSurface>},
    {HyxHelixType, nullptr},
    {HyxPParabolaType, nullptr},
    {HyxPHyperbolaType, nullptr},
    {HyxTrimmedPCurveType, nullptr},
    {HyxIntCurveType, nullptr},
    {HyxProcCurveType, nullptr},
    {HyxLinearTransfoSurfaceType, By<HyxLinearTransfoSurface, &Creator::CreateLinearTransfoSurface>},
    {HyxNonLinearTransfoSurfaceType, By<HyxNonLinearTransfoSurface, &Creator::CreateNonLinearTransfoSurface>},
    {HyxProcSurfaceType, nullptr},
    {HyxSpecSurfaceType, nullptr},
    {HyxIForeignCurveType, nullptr},
    {HyxIForeignPCurveType, nullptr},
    {HyxIForeignSurfaceType, nullptr},
};

// The kinds that are copied with all that they are defined on, so that they can go into another factory.
const std::set<unsigned> copiedWhole = {HyxContactCurveType, HyxGenericRuledSurfaceType, HyxLinearTransfoSurfaceType,
                                        HyxNonLinearTransfoSurfaceType};

// The low parameters of the limits, then the high ones.
std::vector<double> BoundsOf(const HyxCrvLimits& limits) { return {limits.GetLowParam(), limits.GetHighParam()}; }
std::vector<double> BoundsOf(const HyxSurLimits& limits) {
  std::vector<double> bounds(4);
  limits.GetExtremities(bounds[0], bounds[1], bounds[2], bounds[3]);
  return bounds;
}

// The position between the ends of the limits, or between their corners.
HyxCrvParam At(const HyxCurve& curve, double ratio) {
  const auto bounds = BoundsOf(curve.GetLimits());
  return curve.CreateParam(std::lerp(bounds[0], bounds[1], ratio));
}
HyxSurParam At(const HyxSurface& surface, double ratioU, double ratioV) {
  // The low corner comes first in the bounds, so u runs from the first to the third value and v
  // from the second to the fourth.
  const auto bounds = BoundsOf(surface.GetLimits());
  return surface.CreateParam(std::lerp(bounds[0], bounds[2], ratioU), std::lerp(bounds[1], bounds[3], ratioV));
}

void Narrow(HyxCurve& curve, double from, double to) {
  curve.SetLimits({At(curve, from), At(curve, to), HyxVerificationOff});
}
void Narrow(HyxSurface& surface, double from, double to) {
  surface.SetLimits({At(surface, from, from), At(surface, to, to), HyxVerificationOff});
}

// Both ends and uneven steps between them, which makes 6 points on a curve and 36 on a surface.
constexpr double ratios[] = {0, 0.13, 0.37, 0.5, 0.71, 1};

std::vector<HyxMathPoint> PointsOf(const HyxCurve& curve) {
  std::vector<HyxMathPoint> points;
  for (const double ratio : ratios) points.push_back(curve.EvalPoint(At(curve, ratio)));
  return points;
}
std::vector<HyxMathPoint> PointsOf(const HyxSurface& surface) {
  std::vector<HyxMathPoint> points;
  for (const double ratioU : ratios)
    for (const double ratioV : ratios) points.push_back(surface.EvalPoint(At(surface, ratioU, ratioV)));
  return points;
}

// The points are compared pair by pair, so both lists must come from the same ratios. The
// tolerance grows with the distance from the origin: 1e-12 there, 1e-10 at a distance of 99.
void ExpectSamePoints(const std::vector<HyxMathPoint>& points, const std::vector<HyxMathPoint>& due) {
  for (size_t i = 0; i < due.size(); ++i)
    EXPECT_LT(points[i].DistanceTo(due[i]), 1e-12 * (1 + due[i].DistanceTo(HyxMathO))) << i;
}

// What a copy has in common with its source. The second derivatives of a quintic differ by rounding, and the mappings
// of an edge curve tell its own tag.
std::string DefinitionOf(const HyxGeometry& geometry) {
  // The dot does not match a line break, so each match ends with its own line and the rest of the
  // dump stays.
  return std::regex_replace(DumpOf(geometry), std::regex(" (Second derivative|MpXsing : EdgeCurve).*\n"), "");
}

// Gives each test two factories, the fixture's own and a second one, with a creator for either.
// The templates take geometry of the first factory and check its copies in both.
class Copies : public WithFactory {
protected:
  ~Copies() override { HyxCloseQelContainer(other); }

  // Copies the source into both factories, removes it, and looks at the copies. `copyInto` answers one.
  template <class Geometry, class CopyInto> void ExpectCopies(Geometry* source, CopyInto copyInto) {
    // All that the copies are measured against is taken now, because the source is removed before
    // they are looked at.
    const auto limits = BoundsOf(source->GetLimits());
    const std::vector<HyxMathPoint> points = PointsOf(*source);
    const std::string definition = DefinitionOf(*source);
    HyxListPtrHyxIQelObject supports;
    source->GetLinks(supports, HyxQelDirectLinks);
    const bool isRuled = source->IsATypeOf(HyxRuledSurfaceType);
    const bool getsOwnCurves = isRuled || source->IsATypeOf(HyxContactCurveType);
    // Geometry defined on other objects can go into another factory only if those are copied
    // along. Ruled surfaces and the types in `copiedWhole` do so; for the others the copy is
    // expected to be refused.
    const bool isWhole = copiedWhole.contains(source->IsQelKb()->GetVolatileType());

    std::vector<Geometry*> copies{copyInto(creator)};
    if (supports.Size() == 0 || isRuled || isWhole) copies.push_back(copyInto(creatorInOther));
    else EXPECT_EQ(Refusal([&] { copyInto(creatorInOther); }), InputError(Input::ObjectCannotBeReferredTo));
    // With the source gone, along with what depended on it, the checks below show that the copies
    // stand on their own.
    factory->Remove(source, HyxIQelContainer::HyxRemoveDependancies);

    for (Geometry* copy : copies) {
      EXPECT_EQ(BoundsOf(copy->GetLimits()), limits);
      ExpectSamePoints(PointsOf(*copy), points);
      // A copy in the other factory rests on copies of the supports, and ruled surfaces and
      // contact curves get curves of their own even at home. Their dumps may name other objects,
      // so just limits and points are compared for them.
      const bool hasSameSupports = supports.Size() == 0 || copy->GetContainer(1, HyxQelExplicit) == factory;
      if (!getsOwnCurves && hasSameSupports) { EXPECT_EQ(DefinitionOf(*copy), definition); }
      // Each copy is removed from the factory that holds it, which may be either of the two.
      copy->GetContainer(1, HyxQelExplicit)->Remove(copy, HyxIQelContainer::HyxRemoveDependancies);
    }
    // Removing the copies must have taken along all that was brought over for them, so the other
    // factory is empty again for the next source.
    EXPECT_EQ(other->GetImplicitGeoFactory()->Next(nullptr), nullptr);
  }

  // Each kind is copied whole, trimmed, and limited to no length.
  template <class Kind> void ExpectCopiesOfEach(const std::vector<Kind>& kinds) {
    for (const Kind& kind : kinds) {
      SCOPED_TRACE(kind.name);
      const auto own = notCloned.find(kind.type);
      if (own != notCloned.end()) {
        // The refusal by Clone is checked first. Then the kind's own function makes the copies,
        // or, where there is none, the kind is done.
        EXPECT_EQ(Refusal([&] { creator.Clone(kind.make(creator)); }), InputError(Input::InvalidInputType));
        if (!own->second) continue;
      }
      for (const double end : {1.0, 0.7, 0.2}) {
        if (end == 0.2 && kind.type == HyxRuledSurfaceType) continue;   // it has no curves to extract
        SCOPED_TRACE(end);
        // A fresh source is needed for each extent, since ExpectCopies removes the one it is
        // given.
        auto* const source = kind.make(creator);
        if (end < 1) Narrow(*source, 0.2, end);
        // The source is captured and the target passed in, so one function serves both factories.
        // The cast goes back to the type that `make` returned, which ExpectCopies needs for its
        // list.
        ExpectCopies(source, [&](Creator& target) {
          HyxGeometry* const copy = own == notCloned.end() ? target.Clone(source) : own->second(target, source);
          EXPECT_TRUE(copy->IsATypeOf(kind.type));
          return static_cast<decltype(source)>(copy);
        });
      }
    }
  }

  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxGeoFactory* const other = HyxCreateQelContainer();
  // Members are initialised in the order of their declaration, so `other` has to stand above this
  // line.
  Creator& creatorInOther = *Creator::GetFactoryProtectedInterface(other);
};

TEST_F(Copies, OfCurvesAreDefinedAndLimitedAlikeAndOutliveThem) { ExpectCopiesOfEach(CurveKinds()); }
TEST_F(Copies, OfSurfacesAreDefinedAndLimitedAlikeAndOutliveThem) { ExpectCopiesOfEach(SurfaceKinds()); }

// A closed cubic spline whose end tangents are at right angles.
HyxCurve* CreateDrop(Creator& creator, bool isPeriodic) {
  constexpr double points[][3] = {{0, 0, 0}, {2, 2, 0}, {0, 0, 0}}, tangents[][3] = {{1, 0, 0}, {-1, 1, 0}, {0, -1, 0}};
  HyxMathSetOfPointsNDWithVectors set(3, 0);
  for (int i = 0; i < 3; ++i) set.AddPointWithVector(points[i], tangents[i]);
  set.SetPeriodic(isPeriodic);
  return creator.CreateSplineCurve(&set, nullptr);
}

TEST_F(Copies, OfUnusualGeometryAreExactToo) {
  // Casts the clone back to the static type of its source, because ExpectCopies expects both to
  // have the same one.
  const auto clone = [](auto* source) {
    return [source](Creator& target) { return static_cast<decltype(source)>(target.Clone(source)); };
  };
  using Mark = HyxQelPeriodicityInfo;
  HyxCurve* const lateArc = creator.CreateCircle(3, HyxMathOJK, 6, 7);
  // The parameter of a circle is its radius times the angle, so this is the arc from 11 to 12
  // radians, while 2 pi is about 6.28.
  lateArc->SetLimits({3 * 11.0, 3 * 12.0, lateArc->GetParamReference()});
  constexpr double onArc[] = {18, 19, 21}, onLine[] = {0, 3, 4};
  HyxCurve* const line = factory->CreateLine(HyxMathO, HyxMathPoint(4, 0, 0));
  // Ties the arc from 6 to 7 radians, parameters 18 to 21, to the line: 18 goes with 0, 19 with 3
  // and 21 with 4. The steps are uneven, so the table is more than a simple scaling.
  const HyxSetOfPointsMapX table(lateArc, {18, 21, lateArc->GetParamReference()}, line, line->GetLimits(), 0, 3, onArc,
                                 onLine, /*copy=*/1);
  const HyxMapX* mapping = &table;
  HyxCurve* const wave = Wave.MakeCurve(creator);
  HyxQelPeriodicityManager::SetInfo(wave, {Mark::Numerically, 1});
  const std::pair<const char*, HyxCurve*> curves[] = {
      {"arc that starts beyond 2 pi", lateArc},
      {"closed spline with a corner", CreateDrop(creator, false)},
      {"periodic spline with a corner", CreateDrop(creator, true)},
      {"NURBS curve with a mark", wave},
      {"similar curve with a table and a gap", creator.CreateSimCurve(1, &mapping, 0.25)},
  };
  for (const auto& [name, curve] : curves) {
    SCOPED_TRACE(name);
    ExpectCopies(curve, clone(curve));
  }

  HyxCone* const cone = creator.CreateCone(HyxMathOIJK, -0.5, 2, 1, 4, -1, 3);
  // Shift and dilation are set after creation, so a copy made from the creation arguments alone
  // would lack them.
  cone->SetVShift(7);
  cone->SetDilation(2);
  HyxTorus* const torus = creator.CreateTorus(HyxMathOIJK, 1, 6, 7, 2, -6.2, -6);
  torus->SetVShift(0.3);
  HyxSurface* const hills = Hills.MakeSurface(creator);
  HyxQelPeriodicityManager::SetInfo(hills, false, {Mark::Numerically, 0});
  HyxSurface* const bowl = creator.CreateRevolutionSurface(Wave.MakeCurve(creator), HyxMathOIJK, 1, 3);
  bowl->ApplyTransformation({HyxMathO, 2});
  const std::pair<const char*, HyxSurface*> surfaces[] = {
      {"cone with its own scales", cone},
      {"surface of revolution that was scaled", bowl},
      {"torus that begins below -2 pi", torus},
      {"NURBS surface with a mark", hills},
  };
  for (const auto& [name, surface] : surfaces) {
    SCOPED_TRACE(name);
    ExpectCopies(surface, clone(surface));
  }
}

TEST_F(Copies, StayInPlaceInASmallerModelOrAreRefused) {
  creatorInOther.SetModelSize(1e4);   // with a hundredth of the usual scale
  HyxParabola* const parabola = creator.CreateParabola(2, {});
  // An unlimited parabola takes the limits of a new one in the smaller model, not those of its
  // source.
  EXPECT_EQ(creatorInOther.CreateParabola(parabola)->GetLimits(), creatorInOther.CreateParabola(2, {})->GetLimits());
  HyxBezierCurve* const bezier = creator.CreateBezierCurve(8, 3, BezierDegrees, BezierPoints);
  // With limits well inside the smaller model, the copies must lie point for point on their
  // sources, whatever the scale of the target.
  for (HyxCurve* curve : std::vector<HyxCurve*>{parabola, bezier})
    curve->SetLimits({1.5, 2.5, curve->GetParamReference()});
  ExpectSamePoints(PointsOf(*creatorInOther.CreateParabola(parabola)), PointsOf(*parabola));
  ExpectSamePoints(PointsOf(*creatorInOther.CreateBezierCurve(bezier)), PointsOf(*bezier));

  // Walks to the last object in the other factory. Nothing may follow it after a refusal, which
  // shows that a refused copy leaves nothing behind.
  HyxGeometry* last = nullptr;
  while (HyxGeometry* const next = other->GetImplicitGeoFactory()->Next(last)) last = next;
  HyxSurface* const ruled = creator.CreateRuledSurfaceBasic(creator.CreateCircle(2), 1e6, 0, parabola, 0, 1);
  // Line and plane are unlimited in the larger model. The cylinder and the ruled surface are given
  // an end of 1e6, a hundred times the size of the target.
  const std::tuple<const char*, HyxGeometry*, std::pair<std::string, unsigned>> refused[] = {
      {"line", factory->CreateLine(HyxMathO, HyxMathI), InternalError(Internal::PointCurveProjectionFailed)},
      {"plane", creator.CreatePlane(), InternalError(Internal::PointSurfaceProjectionFailed)},
      {"cylinder", creator.CreateCylinder({}, 1, 0, 1, 0, 1e6), InputError(Input::InvalidInputValueBeetweenR)},
      {"ruled surface", ruled, InputError(Input::InvalidInputValueBeetweenR)},
  };
  for (const auto& [name, source, error] : refused) {
    EXPECT_EQ(Refusal([&] { creatorInOther.Clone(source); }), error) << name;
    EXPECT_EQ(other->GetImplicitGeoFactory()->Next(last), nullptr) << name;
  }
}

TEST_F(Copies, OfPointsOrientablesAndLawsAreDefinedAlike) {
  HyxCurve* const circle = creator.CreateCircle(2);
  const HyxCrvParam position = circle->CreateParam(1.0);
  HyxPoint* const onCurve = creator.CreatePointOnCurve(position, circle);
  HyxEdgeCurve* const edge = creator.CreateSimCurve(circle);
  HyxPointOnEdgeCurve* const onEdge = creator.CreatePointOnEdgeCurve(edge, edge->CreateParam(1.0), edge);
  onEdge->Add(circle, circle->CreateParam(1.01));   // a little beside it
  // The list counts from 1, so points[2] below is the Cartesian point appended second.
  HyxListPtrHyxPoint points;
  points.Append(onCurve);
  points.Append(factory->CreateCartesianPoint(1, 2, 3));
  HyxSurface* const plane = creator.CreatePlane();
  HyxOrientable* const orientable = creator.CreateOrientable(plane, -1);
  HyxSTypeLaw* const law = creator.CreateSTypeLaw(1, 3, 4, 0, 2, 5);
  // The last two rows use creation methods of their own, because Clone refuses orientables and
  // laws, as checked at the end.
  const std::tuple<const char*, HyxGeometry*, HyxGeometry*> rows[] = {
      {"point on a curve", onCurve, creator.Clone(onCurve)},
      {"point on an edge curve", onEdge, creator.Clone(onEdge)},
      {"point", points[2], creator.Clone(points[2])},
      {"orientable", orientable, creator.CreateOrientable(orientable)},
      {"law", law, creator.CreateSTypeLaw(law)},
  };
  for (const auto& [name, source, copy] : rows) {
    EXPECT_NE(copy, source) << name;
    EXPECT_STREQ(copy->IsQelKb()->IsA(), source->IsQelKb()->IsA()) << name;
    // The whole dumps have to agree here, without the lines that DefinitionOf leaves out.
    EXPECT_EQ(DumpOf(*copy), DumpOf(*source)) << name;
  }
  EXPECT_EQ(Refusal([&] { creator.Clone(orientable); }), InputError(Input::InvalidInputType));
  EXPECT_EQ(Refusal([&] { creator.Clone(law); }), InputError(Input::InvalidInputType));
}

TEST_F(Copies, LimitsAreCarriedOverInProportion) {
  HyxSurface* const hills = Hills.MakeSurface(creator);   // u from 2 to 9, v from 0 to 5
  hills->SetLimits({hills->CreateParam(5.5, 1), hills->CreateParam(9, 2), HyxVerificationOn});
  HyxSurface* const sphere = creator.CreateSphere(HyxMathOIJK, 1);
  Creator::MapSurLimits(hills, sphere);
  // In u, 5.5 and 9 lie at 0.5 and 1 of the range from 2 to 9, which gives pi and 2 pi on the
  // sphere. In v, 1 and 2 lie at 0.2 and 0.4 of the range from 0 to 5, and on the sphere's range
  // from -pi/2 to pi/2 that gives -0.3 pi and -0.1 pi.
  const std::vector<double> due{HyxPI, -0.3 * HyxPI, Hyx2PI, -0.1 * HyxPI};
  const std::vector<double> bounds = BoundsOf(sphere->GetLimits());
  for (int i = 0; i < 4; ++i) EXPECT_DOUBLE_EQ(bounds[i], due[i]) << i;
  // The full range must map to the full range exactly, with no rounding at the ends.
  hills->SetLimits(hills->GetMaxLimits());
  Creator::MapSurLimits(hills, sphere);
  EXPECT_EQ(sphere->GetLimits(), sphere->GetMaxLimits());
}

}

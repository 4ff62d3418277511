// The projection on a plane.
#include "HyxAngles.h"
#include "HyxConicShapes.h"
#include "HyxCubicFit.h"
#include "HyxCurveQel.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxInputChecks.h"
#include "HyxLineShape.h"
#include "HyxMathTransformation.h"
#include "HyxPCircle.h"
#include "HyxPCurve.h"
#include "HyxPEllipse.h"
#include "HyxPLine.h"
#include "HyxPNurbs.h"
#include "HyxPlane.h"
#include "HyxQelValidObject.h"
#include "HyxSetOfCrvParams.h"
#include "HyxSurParam.h"

namespace {

// The feet of the points of a shape on a plane, as (u, v, 0).
class ProjectedShape final : public HyxCurveShape {
public:
  // Holds the shape by reference, so the shape must outlive this object. The plane is copied.
  ProjectedShape(const HyxCurveShape& shape, const HyxMathPlane& plane) : _shape(shape), _plane(plane) {}

  // The feet keep the arcs and the parameter of the shape, so a position on it serves for its foot
  // as well.
  HyxArcs GetArcs() const override { return _shape.GetArcs(); }
  void EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const override {
    _shape.EvalJet(position, order, jet);
    // Only the position depends on where the plane lies, so the origin is taken from jet[0] alone.
    // The derivatives just need their components along U and V.
    jet[0] -= _plane.Origin - HyxMathO;
    for (int i = 0; i <= order; ++i) jet[i] = {jet[i] * _plane.U, jet[i] * _plane.V, 0};
  }
  void ForEachSmoothStretch(int arc, const HyxRange& piece, const StretchAction& action) const override {
    // Each stretch is wrapped again, so that the action gets (u, v, 0) and not points in space.
    // The wrapper lasts for that one call.
    _shape.ForEachSmoothStretch(arc, piece, [&](const HyxCurveShape& stretch, const HyxRange& local) {
      action(ProjectedShape(stretch, _plane), local);
    });
  }

private:
  const HyxCurveShape& _shape;
  const HyxMathPlane _plane;
};

// The fit was made on ProjectedShape, so x and y of its points are already u and v.
HyxPCurve* CreatePCurve(HyxCubicFit& fit, HyxPlane& plane, HyxGeoFactoryProtected& creator) {
  std::vector<double> pairs;
  for (int i = 0; i < fit.points.GetNumberOfPoints(); ++i)
    pairs.insert(pairs.end(), {fit.points.GetPoint(i).x, fit.points.GetPoint(i).y});
  return creator.CreatePNurbsBasic(fit.knots, /*isRational=*/0, pairs.data(), nullptr, &plane, HyxParameterizationKept,
                                   /*caller=*/1);
}

}

// Projects what lies within the limits. There is no projection when that shrinks to a point, or no cubic follows it.
HyxCurve::HyxProjectionDiagnostic HyxCurveQel::CreateProjection(HyxPlane* onto, HyxPCurve*& projection,
                                                                HyxSetOfCrvParams* in, HyxSetOfCrvParams* out) const {
  projection = nullptr;
  HyxPlane& plane = HyxCheckPointer("Plane", onto);
  HyxGeoFactoryProtected& creator = CreatorOn(plane);
  const ProjectedShape feet(GetShape(), plane.GetAxis());
  if (feet.IsPoint(GetRange(), GetResolution())) return HyxCurve::HyxNoProjection;
  const std::vector<double> positions = GlobalsOf(in);   // they may raise, so before anything is created

  // Takes a parameter of this curve to the parameter of its foot on the projection.
  HyxMathTransformation1D map;
  projection = ProjectExactly(plane, map);
  if (!projection) {
    std::optional<HyxCubicFit> fit = HyxFitCubic(feet, GetRange(), GetToleranceObject());
    if (!fit) return HyxCurve::HyxNoProjection;
    projection = CreatePCurve(*fit, plane, creator);
    map = {};
  }
  if (in) MapPositions(positions, map, *projection, out);
  return HyxCurve::HyxProjectionDone;
}

// Null sends CreateProjection on to the cubic fit.
HyxPCurve* HyxCurveQel::ProjectExactly(HyxPlane&, HyxMathTransformation1D&) const { return nullptr; }

// The line is projected as far as its (u, v) stay within the size of the model.
HyxPCurve* HyxCurveQel::ProjectLine(const HyxLineShape& line, HyxPlane& plane, HyxMathTransformation1D& map) const {
  const HyxMathPlane frame = plane.GetAxis();
  const HyxMathPoint2D origin = frame.Projection(line.origin);
  const HyxMathVector2D step(line.direction * frame.U, line.direction * frame.V);
  const double bound = GetModelSize() + GetInfinite() - GetResolution();

  HyxRange range = GetRange();
  for (int i = 0; i < 2; ++i) {
    // A coordinate that doesn't change sets no limit, and would divide by zero below.
    if (step[i] == 0) continue;
    // The parameters at which this coordinate reaches either bound. With origin 2, step -0.5 and
    // bound 10 they are 24 and -16, the wrong way round, hence Ordered.
    const HyxRange inModel{(-bound - origin[i]) / step[i], (bound - origin[i]) / step[i]};
    range = range.Intersection(inModel.Ordered());
  }
  // Put as a negation, so that a range with NaN is refused too.
  if (!(range.low < range.high)) return nullptr;

  const auto footAt = [&](double t) { return plane.CreateParam(origin.x + t * step.x, origin.y + t * step.y); };
  // The new line counts length from its start, so t goes to |step| * (t - low). With step (3, 4)
  // and low = 2, t = 4 goes to 5 * 4 - 10 = 10.
  map = {step.Norm(), -step.Norm() * range.low};
  return CreatorOn(plane).CreatePLineBasic(&plane, footAt(range.low), footAt(range.high));
}

// The feet are centre + first cos a + second sin a. Counted from the angle at which that is longest, the two are the
// half axes of an ellipse.
HyxPCurve* HyxCurveQel::ProjectEllipse(const HyxEllipseShape& ellipse, HyxPlane& plane,
                                       HyxMathTransformation1D& map) const {
  const HyxMathPlane onto = plane.GetAxis();
  const auto project = [&](const HyxMathVector& v) { return HyxMathVector2D(v * onto.U, v * onto.V); };
  const HyxMathVector2D first = project(ellipse.major * ellipse.frame.U);
  const HyxMathVector2D second = project(ellipse.minor * ellipse.frame.V);
  const double longestAt = HyxAngleOfLongest(first, second);
  const HyxMathVector2D majorAxis = std::cos(longestAt) * first + std::sin(longestAt) * second;
  const double major = majorAxis.Norm();
  // The cross product of the two has the size major * minor whatever angle they are counted from,
  // so the minor half axis follows by division. Its sign tells whether the feet turn from u to v.
  const double area = first.x * second.y - first.y * second.x;
  const double minor = std::abs(area) / major;
  // The negation also refuses the NaN of 0 / 0, which comes up when major is 0.
  if (!(minor >= GetResolution())) return nullptr;   // seen edge-on

  // A curve on a surface turns from u to v, so it may run against this one. The angles of a circle count from u.
  const bool isCircle = major - minor <= GetToleranceObject().NullVectorLength();
  const double sense = area > 0 ? 1 : -1;
  const double axisAngle = std::atan2(majorAxis.y, majorAxis.x);
  // The parameter of the ellipse is its angle times its major half axis. With a half axis of 10,
  // sense -1 and longestAt 0.5, the parameter 20 is the angle 2 and goes to -(2 - 0.5) = -1.5. A
  // circle has no axis of its own to count from, so the direction of the longest is added.
  const HyxMathTransformation1D toAngle{sense / ellipse.major, (isCircle ? axisAngle : 0) - sense * longestAt};
  const HyxRange angles = HyxRange{toAngle.Apply(GetRange().low), toAngle.Apply(GetRange().high)}.Ordered();
  // The start is moved into the first turn, and the end keeps its distance from it, so it may lie
  // beyond a full turn. The map below gets the same shift.
  const double start = HyxInFirstTurn(angles.low);
  const double end = start + (angles.high - angles.low);
  map = {major * toAngle.a, major * (toAngle.b + start - angles.low)};

  const HyxMathPoint2D foot = onto.Projection(ellipse.frame.Origin);
  const HyxSurParam centre = plane.CreateParam(foot.x, foot.y);
  if (isCircle) return CreatorOn(plane).CreatePCircleBasic(major, centre, start, end, &plane);
  return CreatorOn(plane).CreatePEllipseBasic(major, minor, HyxInFirstTurn(axisAngle), centre, start, end, &plane);
}

HyxGeoFactoryProtected& HyxCurveQel::CreatorOn(const HyxPlane& plane) const {
  HyxQelValidObjectKbQel(plane.IsQelKb(), HyxGeometryType);
  // One explicit object, the curve or the plane, is enough to make the projection explicit.
  const HyxQelMode mode = IsExplicit() || plane.IsExplicit() ? HyxQelExplicit : HyxQelImplicit;
  return HyxRequired(HyxGeoFactoryProtected::GetFactoryProtectedInterface(plane.GetContainer(/*throwIfNone=*/1, mode)));
}

// Answers a copy, empty for null, so MapPositions no longer needs the set that was given. That one
// may therefore be the same as the set it fills.
std::vector<double> HyxCurveQel::GlobalsOf(const HyxSetOfCrvParams* positions) const {
  const HyxArcs arcs = GetShape().GetArcs();
  std::vector<double> globals(positions ? positions->GetNumberOfPoints() : 0);
  for (size_t i = 0; i < globals.size(); ++i) globals[i] = arcs.ToGlobal(positions->GetArrayPositions()[i]);
  return globals;
}

void HyxCurveQel::MapPositions(const std::vector<double>& globals, const HyxMathTransformation1D& map,
                               const HyxCurve& image, HyxSetOfCrvParams* out) {
  if (!out) return;
  out->SetNumberOfPoints(int(globals.size()));
  out->SetReference(image.GetParamReference());
  for (size_t i = 0; i < globals.size(); ++i) out->SetPoint(int(i), image.CreateParam(map.Apply(globals[i])));
}

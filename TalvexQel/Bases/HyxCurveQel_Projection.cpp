// The projection on a plane.
#include "HyxCubicFit.h"
#include "HyxCurveQel.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxInputChecks.h"
#include "HyxMathTransformation.h"
#include "HyxPCurve.h"
#include "HyxPlane.h"
#include "HyxQelValidObject.h"
#include "HyxSetOfCrvParams.h"

namespace {

// The (u, v, 0) of the feet of a shape.
class ProjectedShape final : public HyxCurveShape {
public:
  ProjectedShape(const HyxCurveShape& shape, const HyxMathPlane& plane) : _shape(shape), _plane(plane) {}

  HyxArcs GetArcs() const override { return _shape.GetArcs(); }
  void EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const override {
    _shape.EvalJet(position, order, jet);
    jet[0] -= _plane.Origin - HyxMathO;
    for (int i = 0; i <= order; ++i) jet[i] = {jet[i] * _plane.U, jet[i] * _plane.V, 0};
  }
  void ForEachSmoothPiece(const HyxRange& range, const PieceAction& action) const override {
    _shape.ForEachSmoothPiece(range, [&](const HyxCurveShape& piece, int arc, const HyxRange& local) { action(ProjectedShape(piece, _plane), arc, local); });
  }

private:
  const HyxCurveShape& _shape;
  const HyxMathPlane _plane;
};

HyxPCurve* CreatePCurve(HyxCubicFit& fit, HyxPlane& plane, HyxGeoFactoryProtected& creator) {
  std::vector<double> pairs;
  for (int i = 0; i < fit.points.GetNumberOfPoints(); ++i) pairs.insert(pairs.end(), {fit.points.GetPoint(i).x, fit.points.GetPoint(i).y});
  return creator.CreatePNurbsBasic(fit.knots, 0, pairs.data(), nullptr, &plane, HyxParameterizationKept, 1);
}

}

// Of what lies within its limits. There is none when that shrinks to a point, or when no cubic follows it.
HyxCurve::HyxProjectionDiagnostic HyxCurveQel::CreateProjection(HyxPlane* onto, HyxPCurve*& projection, HyxSetOfCrvParams* in, HyxSetOfCrvParams* out) const {
  projection = nullptr;
  HyxPlane& plane = HyxCheckPointer("Plane", onto);
  HyxGeoFactoryProtected& creator = CreatorOn(plane);
  const ProjectedShape feet(GetShape(), plane.GetAxis());
  const HyxMathBox box = feet.BoxOf(GetRange());
  if (box.Low.DistanceTo(box.High) < GetResolution()) return HyxCurve::HyxNoProjection;
  const std::vector<double> positions = GlobalsOf(in);   // they may raise, so before anything is created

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

HyxPCurve* HyxCurveQel::ProjectExactly(HyxPlane&, HyxMathTransformation1D&) const { return nullptr; }

HyxGeoFactoryProtected& HyxCurveQel::CreatorOn(const HyxPlane& plane) {
  HyxQelObject* const object = plane.IsQelKb();
  HyxQelValidObjectKbQel(object, HyxGeometryType);
  return HyxRequired(HyxGeoFactoryProtected::GetFactoryProtectedInterface(static_cast<HyxGeometryQel*>(object)->GetFactory()));
}

std::vector<double> HyxCurveQel::GlobalsOf(const HyxSetOfCrvParams* positions) const {
  const HyxArcs arcs = GetShape().GetArcs();
  std::vector<double> globals(positions ? positions->GetNumberOfPoints() : 0);
  for (size_t i = 0; i < globals.size(); ++i) globals[i] = arcs.ToGlobal(positions->GetArrayPositions()[i]);
  return globals;
}

void HyxCurveQel::MapPositions(const std::vector<double>& globals, const HyxMathTransformation1D& map, const HyxCurve& image, HyxSetOfCrvParams* out) {
  if (!out) return;
  out->SetNumberOfPoints(int(globals.size()));
  out->SetReference(image.GetParamReference());
  for (size_t i = 0; i < globals.size(); ++i) out->SetPoint(int(i), image.CreateParam(map.Apply(globals[i])));
}

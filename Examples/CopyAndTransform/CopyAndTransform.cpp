// The outline of a slot is repeated around an axis, mirrored, and copied into a second model. Then a curve is moved in
// place, and a surface is bent together with the curve on it.
#include "HyxTalvex.h"
#include <cstdio>
#include <vector>

namespace {

typedef std::vector<HyxCurve*> Outline;

// Two straight edges and two round ends on a plane.
Outline CreateSlot(HyxGeoFactory* factory) {
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  HyxPlane* plate = creator.CreatePlane(HyxMathPlane(HyxMathO, HyxMathI, HyxMathJ));
  const auto at = [&](double u, double v) { return plate->CreateParam(u, v); };
  return {
      creator.CreatePLine(at(20, -3), at(40, -3), plate),
      creator.CreatePCircle(3, at(40, 0), 3 * HyxPIBY2, 5 * HyxPIBY2, plate),
      creator.CreatePLine(at(40, 3), at(20, 3), plate),
      creator.CreatePCircle(3, at(20, 0), HyxPIBY2, 3 * HyxPIBY2, plate),
  };
}

int CountObjects(HyxGeoFactory* factory) {
  int count = 0;
  for (HyxGeometry* object = factory->Next(nullptr); object; object = factory->Next(object)) ++count;
  return count;
}

// Runs a manager on the outline, and tells what it has made.
void Show(const char* what, HyxCloneManager& manager, const Outline& outline) {
  const int before = CountObjects(manager.GetFactory());
  for (HyxCurve* edge : outline) manager.Add(edge);
  manager.Run();
  auto* const first = static_cast<HyxCurve*>(manager.ReadImage(outline.front()));
  const HyxMathPoint start = first->EvalPoint(first->GetStartLimit());
  std::printf("%-28s %d new objects; the first edge starts at (%.3f, %.3f)\n", what,
              CountObjects(manager.GetFactory()) - before, start.x + 0.0, start.y + 0.0);
}

HyxMathTransformation TurnAboutZ(double angle) {
  const double c = std::cos(angle), s = std::sin(angle);
  return {HyxMath3x3Matrix{{{c, -s, 0}, {s, c, 0}, {0, 0, 1}}}, {}};
}

// Winds the plane z = 0 around the axis y = 0, z = -radius, like a sheet around a pipe.
class Bend : public HyxMathNonLinearTransformation {
public:
  explicit Bend(double radius) : _radius(radius) {}
  HyxMathNonLinearTransformation* Duplicate() const override { return new Bend(*this); }
  HyxMathPoint Apply(const HyxMathPoint& p) const override {
    const double angle = p.y / _radius, r = _radius + p.z;
    return {p.x, r * std::sin(angle), r * std::cos(angle) - _radius};
  }

private:
  double _radius;
};

}

int main() {
  HyxGeoFactory* factory = HyxCreateQelContainer();
  const Outline slot = CreateSlot(factory);
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));

  // One manager makes the whole pattern. All slots share the plane: a turn about its normal leaves it as it is.
  HyxTransfoManager pattern(TurnAboutZ(0), factory, HyxTransfoManager::SingleDuplicate, newest.get());
  for (int i = 1; i < 6; ++i) {
    pattern.SetTransformation(TurnAboutZ(i * HyxPI / 3));
    Show("Turned by another 60 degrees:", pattern, slot);
  }

  const HyxMathTransformation mirror(HyxMath3x3Matrix{{{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}, {});
  HyxTransfoManager mirrored(mirror, factory, HyxTransfoManager::SingleDuplicate, newest.get());
  Show("Mirrored:", mirrored, slot);

  // Nothing is shared between two models, so the plane is copied too.
  HyxGeoFactory* other = HyxCreateQelContainer();
  HyxCloneManager copies(other, HyxCloneAll, newest.get());
  Show("Copied into another model:", copies, slot);

  // An object that nothing else uses can be moved in place.
  HyxLine* line = factory->CreateLine(HyxMathPoint(0, 0, 0), HyxMathPoint(10, 0, 0));
  line->ApplyTransformation(TurnAboutZ(HyxPIBY2));
  const HyxMathPoint end = line->EvalPoint(line->GetEndLimit());
  std::printf("The line now ends at (%.0f, %.0f).\n", end.x + 0.0, end.y + 0.0);

  // The curves on the plane follow it around the pipe.
  HyxTransfoManager bent(Bend(10), factory, newest.get());
  Show("Bent:", bent, slot);
  auto* const edge = static_cast<HyxCurve*>(bent.ReadImage(slot[1]));
  const HyxMathPoint top = edge->EvalPoint(HyxCrvParam(0.25, edge->GetLimits()));
  std::printf("A point of the bent edge: (%.3f, %.3f, %.3f)\n", top.x, top.y, top.z);

  HyxCloseQelContainer(other);
  HyxCloseQelContainer(factory);
}

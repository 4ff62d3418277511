// Circles, ellipses, parabolas and hyperbolas. Their formulas are in HyxConicShapes.h.
#pragma once
#include "HyxConicShapes.h"
#include "HyxFormulaCurveQel.h"
#include "HyxLine.h"

// What all conics share: a frame, whose origin lies in the model, and radii that are not below the resolution.
class HyxConicQel : public HyxCurveQel {
  HyxDeclareClass(HyxConicQel, HyxCurveQel)

  const HyxConicShape& GetShape() const override = 0;

  HyxMathPlane GetAxis() const { return GetShape().frame; }
  void GetSupport(HyxMathPlane& plane) const { plane = GetAxis(); }
  void GetOrigin(HyxMathPoint& origin) const { origin = GetShape().frame.Origin; }
  void SetOrigin(const HyxMathPoint&);

protected:
  using HyxCurveQel::HyxCurveQel;

  void CheckFrame(const HyxMathPlane&) const;
  double CheckRadius(const char* what, double) const;
  bool CanFollow(const HyxMovement&) const final;
  void DumpValues(HyxQelOutput&) const override;   // the frame
};

// What circles and ellipses share. Their maximal limits are a full turn from the start angle that they were defined
// with.
class HyxClosedConicQel : public HyxFormulaCurveQel<HyxClosedConicQel, HyxConicQel> {
  HyxDeclareClass(HyxClosedConicQel, HyxConicQel)

  const HyxEllipseShape& GetShape() const final { return _shape; }

  double GetEccentricity() const;
  double GetStartAngle() const { return _shape.AnglesOf(GetRange()).low; }
  double GetEndAngle() const { return _shape.AnglesOf(GetRange()).high; }

protected:
  using HyxFormulaCurveQel::HyxFormulaCurveQel;

  // Checks the frame and the angles, and sets the shape and the limits. The caller has checked the radii.
  void Define(double major, double minor, const HyxMathPlane&, double startAngle, double endAngle);
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;
  void ReportAnomalies(HyxVd_CHECKUP&) const override;

  HyxEllipseShape _shape;

private:
  HyxPCurve* ProjectExactly(HyxPlane&, HyxMathTransformation1D& map) const override;
  void TakeValuesOf(const HyxConcreteQel& source) override {
    HyxCurveQel::TakeValuesOf(source);
    Take(source, &HyxClosedConicQel::_shape);
  }
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
};

class HyxCircleQel final : public HyxClosedConicQel {
  HyxDeclareKind(HyxCircleQel, HyxClosedConicQel, HyxCircleType, HyxStreamedType::Circle)

  explicit HyxCircleQel(HyxQelContainer* container)
      : HyxCircleQel(container, RadiusOfEmpty(container), {}, 0, Hyx2PI) {}
  HyxCircleQel(HyxQelContainer*, double radius, const HyxMathPlane&, double startAngle, double endAngle);

  double GetRadius() const { return _shape.major; }
  void SetRadius(double);   // the angles stay, so the parameters grow with it
  void Set(double radius, const HyxMathPlane&, double startAngle, double endAngle);
};

class HyxEllipseQel final : public HyxClosedConicQel {
  HyxDeclareKind(HyxEllipseQel, HyxClosedConicQel, HyxEllipseType, HyxStreamedType::Ellipse)

  explicit HyxEllipseQel(HyxQelContainer* container)
      : HyxEllipseQel(container, RadiusOfEmpty(container), RadiusOfEmpty(container), {}, 0, Hyx2PI) {}
  // The minor radius must not be larger than the major one (HyxCheckMinorRadius).
  HyxEllipseQel(HyxQelContainer*, double major, double minor, const HyxMathPlane&, double startAngle, double endAngle);

  double GetMajorRadius() const { return _shape.major; }
  double GetMinorRadius() const { return _shape.minor; }
};

// A parabola goes as far from its apex as the infinite value of the model, and starts with these limits.
class HyxParabolaQel final : public HyxFormulaCurveQel<HyxParabolaQel, HyxConicQel> {
  HyxDeclareKind(HyxParabolaQel, HyxConicQel, HyxParabolaType, HyxStreamedType::Parabola)

  explicit HyxParabolaQel(HyxQelContainer* container) : HyxParabolaQel(container, RadiusOfEmpty(container), {}) {}
  HyxParabolaQel(HyxQelContainer*, double focal, const HyxMathPlane&);

  const HyxParabolaShape& GetShape() const override { return _shape; }
  double GetEccentricity() const { return 1; }
  double GetFocal() const { return _shape.focal; }   // from the apex to the focus

private:
  bool ReachesThroughModel() const override { return true; }
  void FitToModel() override;
  void TakeValuesOf(const HyxConcreteQel& source) override {
    HyxCurveQel::TakeValuesOf(source);
    Take(source, &HyxParabolaQel::_shape);
  }
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  HyxParabolaShape _shape;
};

// A hyperbola goes about as far from its apex as the infinite value of the model, and starts with these limits.
class HyxHyperbolaQel final : public HyxFormulaCurveQel<HyxHyperbolaQel, HyxConicQel> {
  HyxDeclareKind(HyxHyperbolaQel, HyxConicQel, HyxHyperbolaType, HyxStreamedType::Hyperbola)

  explicit HyxHyperbolaQel(HyxQelContainer* container)
      : HyxHyperbolaQel(container, RadiusOfEmpty(container), RadiusOfEmpty(container), {}) {}
  HyxHyperbolaQel(HyxQelContainer*, double major, double minor, const HyxMathPlane&);   // either may be the larger

  const HyxHyperbolaShape& GetShape() const override { return _shape; }
  double GetEccentricity() const { return std::hypot(_shape.major, _shape.minor) / _shape.major; }
  double GetMajorRadius() const { return _shape.major; }
  double GetMinorRadius() const { return _shape.minor; }

private:
  bool ReachesThroughModel() const override { return true; }
  void FitToModel() override;
  void TakeValuesOf(const HyxConcreteQel& source) override {
    HyxCurveQel::TakeValuesOf(source);
    Take(source, &HyxHyperbolaQel::_shape);
  }
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  HyxHyperbolaShape _shape;
};

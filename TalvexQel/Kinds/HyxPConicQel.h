// The conics in the (u, v) plane of a surface. Their parameters are those of the conics in space.
#pragma once
#include "HyxPCurveQel.h"

// What the circle and the ellipse share. Their maximal limits are a full turn from the start angle.
class HyxPRoundQel : public HyxPCurveQel {
  HyxDeclareClass(HyxPRoundQel, HyxPCurveQel)

  const HyxCurveShape& GetShapeUV() const final { return _ellipse; }
  void GetCenter(HyxSurParam& centre) const {
    centre = GetSurface()->CreateParam(_ellipse.frame.Origin.x, _ellipse.frame.Origin.y);
  }
  double GetStartAngle() const { return _ellipse.AnglesOf(GetRange()).low; }
  double GetEndAngle() const { return _ellipse.AnglesOf(GetRange()).high; }

protected:
  using HyxPCurveQel::HyxPCurveQel;

  // Checks the centre and the angles, and sets the shape and the limits. The caller has checked the radii.
  void Define(const HyxSurface&, const HyxSurParam& centre, double axisAngle, double major, double minor,
              double startAngle, double endAngle);
  void TakeValuesOf(const HyxConcreteQel& source) override {
    HyxPCurveQel::TakeValuesOf(source);
    Take(source, &HyxPRoundQel::_ellipse);
  }
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  HyxEllipseShape _ellipse;

private:
  Image FindImage(const HyxCurveOnSurface&) const override;
};

class HyxPCircleQel final : public HyxPRoundQel {
  HyxDeclareKind(HyxPCircleQel, HyxPRoundQel, HyxPCircleType, HyxStreamedType::PCircle)

  explicit HyxPCircleQel(HyxQelContainer*);
  HyxPCircleQel(HyxQelContainer*, HyxSurface*, double radius, const HyxSurParam& centre, double startAngle,
                double endAngle);

  double GetRadius() const { return _ellipse.major; }

private:
  bool NeedsOtherKind(const HyxMovement& movement) const override { return !GetShapeMove(movement).isSimilitude; }
  HyxGeometry* CreateOtherKind(HyxMovement&) const override;
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
};

class HyxPEllipseQel final : public HyxPRoundQel {
  HyxDeclareKind(HyxPEllipseQel, HyxPRoundQel, HyxPEllipseType, HyxStreamedType::PEllipse)

  explicit HyxPEllipseQel(HyxQelContainer*);
  HyxPEllipseQel(HyxQelContainer*, HyxSurface*, double major, double minor, double axisAngle, const HyxSurParam& centre,
                 double startAngle, double endAngle);
  // The limits are those of the shape.
  HyxPEllipseQel(HyxQelContainer*, HyxSurface*, const HyxEllipseShape&, const HyxRange& limits);

  double GetMajorRadius() const { return _ellipse.major; }
  double GetMinorRadius() const { return _ellipse.minor; }
  double GetAxisAngle() const { return _axisAngle; }   // from u to its major axis

private:
  void TakeValuesOf(const HyxConcreteQel& source) override;
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  double _axisAngle = 0;
};

// What the parabola and the hyperbola share. They may be extended as far as their surface goes (RoomAround).
//
// Their limits are given as a pair of natural parameters. Without one they are the stretch inside the limits of the
// surface that holds the apex, or else the longest one; a conic that passes the surface by is refused.
class HyxPOpenConicQel : public HyxPCurveQel {
  HyxDeclareClass(HyxPOpenConicQel, HyxPCurveQel)

protected:
  using HyxPCurveQel::HyxPCurveQel;

  virtual HyxConicShape& GetConic() = 0;
  void TakeValuesOf(const HyxConcreteQel& source) override;   // all but the conic
  // Sets the limits and the maximal limits. Call it once the conic is there, while that still has its whole range.
  void Limit(const double* naturalLimits, const HyxSurface&);
  // Takes over a conic that has its whole range, and limits that to the surface.
  template <class Shape> void Refit(Shape& conic, const Shape& whole) {
    conic = whole;
    _whole = whole.range;
    FollowSurface(*GetSurface());
  }
  // Comes after the conic, whose range is what is left of the whole one.
  void StoreWhole(HyxStoredValues&);

private:
  bool ReachesThroughModel() const override { return true; }
  void FollowSurface(const HyxSurface&) override;
  HyxRange StretchOn(const HyxSurface&) const;
  std::vector<HyxRange> StretchesInside(const HyxUV<HyxRange>&) const;

  HyxRange _whole;   // as far as the model goes
};

class HyxPParabolaQel final : public HyxPOpenConicQel {
  HyxDeclareKind(HyxPParabolaQel, HyxPOpenConicQel, HyxPParabolaType, HyxStreamedType::PParabola)

  explicit HyxPParabolaQel(HyxQelContainer*);
  HyxPParabolaQel(HyxQelContainer*, HyxSurface*, const HyxMathAxis2D&, double focal, const double* limits);

  const HyxCurveShape& GetShapeUV() const override { return _parabola; }

private:
  HyxConicShape& GetConic() override { return _parabola; }
  Image FindImage(const HyxCurveOnSurface&) const override;
  void TakeValuesOf(const HyxConcreteQel& source) override;
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
  void FitToModel() override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  HyxParabolaShape _parabola;
};

class HyxPHyperbolaQel final : public HyxPOpenConicQel {
  HyxDeclareKind(HyxPHyperbolaQel, HyxPOpenConicQel, HyxPHyperbolaType, HyxStreamedType::PHyperbola)

  explicit HyxPHyperbolaQel(HyxQelContainer*);
  HyxPHyperbolaQel(HyxQelContainer*, HyxSurface*, const HyxMathAxis2D&, double major, double minor,
                   const double* limits);

  const HyxCurveShape& GetShapeUV() const override { return _hyperbola; }

private:
  HyxConicShape& GetConic() override { return _hyperbola; }
  Image FindImage(const HyxCurveOnSurface&) const override;
  void TakeValuesOf(const HyxConcreteQel& source) override;
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
  void FitToModel() override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  HyxHyperbolaShape _hyperbola;
};

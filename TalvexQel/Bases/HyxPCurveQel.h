#pragma once
#include "HyxCurveOnPlane.h"
#include "HyxFormulaCurveQel.h"
#include "HyxImageInSpace.h"
#include "HyxSurParam.h"
#include "HyxSurface.h"

// Base of all kinds of curves on a surface. A kind gives its shape in (u, v); the shape in space and all of HyxPCurve
// are answered here.
//
// The constructor of a kind takes these steps: the constructor of this base, which checks the surface; its own checks
// and its shape; InitLimits; EmbedInterface; HoldSurface. The (u, v) of a curve are global parameters of the surface,
// so they keep their meaning when the surface gets other patches.
//
// A curve may leave the maximal limits of its surface, as long as it stays in the model there (CheckInSpace).
class HyxPCurveQel : public HyxFormulaCurveQel<HyxPCurveQel> {
  HyxDeclareClass(HyxPCurveQel, HyxCurveQel)

  using HyxCurveQel::GetEquation;
  using HyxCurveQel::GetGlobalEquation;
  using HyxCurveQel::IsInvariant;
  using HyxFormulaCurveQel::Eval;

  virtual const HyxCurveShape& GetShapeUV() const = 0;   // (u, v, 0)

  // The shape in space. Where that is a simple curve (FindImage), it answers straight from that formula.
  class InSpace final : public HyxCurveShape {
  public:
    explicit InSpace(const HyxPCurveQel& curve) : _curve(curve) {}

    HyxArcs GetArcs() const override { return _curve.GetShapeUV().GetArcs(); }
    void EvalJet(const HyxParamData&, int order, HyxMathVector* jet) const override;
    void EvalJets(std::span<const HyxParamData> positions, int order, HyxCurveJet* jets) const override;
    void AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation&, HyxMathBox&) const override;
    HyxMathBox TransformedBoxOf(const HyxRange&, const HyxMathTransformation&) const override;
    double FindNearest(const HyxMathPoint&, const HyxRange&, double reach) const override;
    double GetParamScale() const override { return _curve.GetShapeUV().GetParamScale(); }
    bool MayPassAgain() const override;
    bool IsUnbounded() const override;
    void ForEachSmoothStretch(int arc, const HyxRange& local, const StretchAction&) const override;

  private:
    const HyxPCurveQel& _curve;
  };
  const InSpace& GetShape() const final { return _inSpace; }

  // A simple image is one arc, so the arcs needn't be asked for.
  using HyxFormulaCurveQel::CreateParam;
  HyxCrvParam CreateParam(double global) const {
    return _image && _image->IsSimple() ? HyxCrvParam({global, 1}, ReferenceFor(nullptr))
                                        : HyxCurveQel::CreateParam(global);
  }

  HyxSurface* GetSurface() const { return &SupportOf<HyxSurface>(_links[SurfaceLink]); }
  void SetSurface(HyxSurface*);
  void SetLimits(const HyxCrvLimits&);

  void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxSurParam*, HyxMathVector2D* first, HyxMathVector2D* second,
            HyxMathVector2D* third) const;
  void GetEquation(int arc, const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const;
  void GetGlobalEquation(const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const;
  void GetBoundingBoxUV(const HyxCrvLimits&, HyxSurLimits&) const;
  unsigned char IsInvariant(const HyxMathTransformation2D&, HyxMathTransformation1D* map) const;
  // The image covers the limits, and goes as far beyond them as the given positions lie.
  HyxCurve* Create3DCurve(HyxGeoFactory*, const HyxSetOfCrvParams* in, HyxSetOfCrvParams* out) const;

  size_t GetDynamicMemoryBytes() const override {
    return HyxCurveQel::GetDynamicMemoryBytes() + (_image ? _image->GetMemoryBytes() : 0);
  }

protected:
  explicit HyxPCurveQel(HyxQelContainer* container) : HyxFormulaCurveQel(container) {}   // for an empty one
  HyxPCurveQel(HyxQelContainer*, HyxSurface*);   // checks the surface, but doesn't hold it yet

  void CheckSurface(HyxSurface* surface) const { CheckSupport("Surface", surface); }
  // Answers (u, v, 0), and raises when that point lies outside the model (HyxCheckDefiningPoint).
  HyxMathPoint CheckPointUV(const HyxMathPoint2D&, const HyxSurface&) const;
  // Raises the error of a point outside the model when the surface takes that piece of a curve there. Beyond its
  // maximal limits a surface may grow without bound, or even be infinite. Where the curve leaves them by no more than
  // rounding, nothing is evaluated.
  void CheckInSpace(const HyxCurveShape& uv, const HyxRange&, const HyxSurface&) const;
  // Ends a constructor: checks the curve in space, and takes the surface as its support.
  void HoldSurface(HyxSurface*);
  // TakeSurface and EndOn do so for a curve that has been checked in space. Only EndOn tells anybody: it ends an Edit.
  void TakeSurface(HyxSurface*);
  void EndOn(HyxSurface*, const Edit&);
  std::span<Link> Links() override { return {_links, 1}; }
  void TakeSupports() override { _image.reset(); }
  void EndDefinition() override { _image.reset(); }
  HyxShapeMove GetShapeMove(const HyxMovement&) const override;
  HyxError* CheckShapePoint(const HyxMathPoint& uv, short throwIt) const override;
  HyxError* CheckMovedPoint(const HyxMathPoint& uv, const HyxMovement&, short throwIt) const override;
  bool StaysInPlace(HyxTransfoManager&) const override;
  // Creates a NURBS curve that follows the moved one within the resolution, in the parameter times the ratio. It covers
  // the limits.
  HyxPCurve* CreateFittedImage(HyxMovement&) const;

  // The curve in space where that is a simple one with the same parameter, and else the plane if it lies on one. A kind
  // that has such curves answers them here, given the curve in the way that serves all. It is asked when the curve is
  // first evaluated, and again after a change of the curve or its surface.
  using Image = HyxImageInSpace::Image;
  virtual Image FindImage(const HyxCurveOnSurface&) const;
  HyxPCurve* ProjectExactly(HyxPlane&, HyxMathTransformation1D& map) const override;   // from a plane

  // Is called when the surface may have changed. A kind whose maximal limits depend on the surface renews them here.
  virtual void FollowSurface(const HyxSurface&) {}

  // For maximal limits: the part of the (u, v) plane over which a curve that covers the box may be extended. That is
  // the surface as far as it goes, and the box. Where the box reaches past a seam, the turn around the surface begins
  // with the box.
  static HyxUV<HyxRange> RoomAround(const HyxMathBox&, const HyxSurface&);

  std::optional<HyxMathPlane> GetPlane() const;   // when its surface is one

  // Both the (u, v) and the points in space must lie within the tolerance.
  bool HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext&) const override;

  void Follow(Change) override;
  void ReportAnomalies(HyxVd_CHECKUP&) const override;

  // Only a kind that is defined on another p-curve uses the second link.
  enum { SurfaceLink, PCurveLink };
  Link _links[2] = {{HyxSurfaceType, HyxSubscribe}, {HyxPCurveType, HyxSubscribe}};

private:
  // Answers what ask(shape) does for the simplest shape that the curve has in space.
  template <class Ask> auto AskImage(Ask ask) const {
    const HyxImageInSpace& image = GetImage();
    return image.Visit([&](const auto& known) { return ask(ShapeFrom(image, known)); });
  }
  HyxCurveOnSurface ShapeFrom(const HyxImageInSpace& image, std::monostate) const { return On(image); }
  HyxCurveOnPlane ShapeFrom(const HyxImageInSpace&, const HyxMathPlane& plane) const { return {GetShapeUV(), plane}; }
  template <class Shape> const Shape& ShapeFrom(const HyxImageInSpace&, const Shape& shape) const { return shape; }
  const HyxImageInSpace& GetImage() const {
    const HyxSurface& surface = *GetSurface();   // raises once it has let go
    if (!_image) [[unlikely]]
      MakeImage(surface);
    return *_image;
  }
  void MakeImage(const HyxSurface&) const;
  HyxCurveOnSurface On(const HyxSurfaceUnderCurve& surface) const {
    return {GetShapeUV(), surface, GetRangeAsSet().high};
  }
  static const HyxCurveShape& ShapeInUV(const HyxCurveQel& curve) {
    return static_cast<const HyxPCurveQel&>(curve).GetShapeUV();
  }
  // The most by which a distance in (u, v) grows in space, along the curve.
  double FindStretch() const;
  // Creates the line or the circle that the curve is on a plane, over the range, or answers null. The parameter is the
  // same but for a shift.
  HyxCurve* CreateImageOnPlane(HyxGeoFactoryProtected&, const HyxRange&) const;

  mutable std::unique_ptr<const HyxImageInSpace> _image;   // null until somebody asks for it
  InSpace _inSpace{*this};
};

inline void HyxPCurveQel::InSpace::EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const {
  _curve.AskImage([&](const auto& image) { image.EvalJet(position, order, jet); });
}

#pragma once
#include "HyxCrvEvalLocal.h"
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxCurveShape.h"
#include "HyxParametricQel.h"
#include <optional>

class HyxGeoFactoryProtected;
class HyxMovement;
struct HyxEllipseShape;
struct HyxLineShape;
struct HyxShapeMove;

// Base of all kinds of curves. A kind gives its shape, and calls InitLimits once it has that. All of HyxCurve is
// answered here, from the shape; HyxCurve.h explains the operations.
//
// Of a position that a caller gives, only the arc and the local parameter count. The positions that a curve answers
// have its own reference.
class HyxCurveQel : public HyxParametricQel {
  HyxDeclareClass(HyxCurveQel, HyxParametricQel)

  static const HyxCurveQel* Behind(const HyxCurve&);   // null for a curve that is not of this library

  virtual const HyxCurveShape& GetShape() const = 0;   // in space

  // Positions.
  const HyxKnotVector* GetKnotVector() const { return GetShape().GetArcs().knots; }
  const HyxKnotVector* GetKnotVectorU() const override { return GetKnotVector(); }
  const HyxCrvParamReference* GetParamReference() const { return ReferenceFor(GetKnotVector()); }
  int GetNumberOfComponent() const { return GetShape().GetArcs().Count(); }
  HyxCrvParam CreateParam(double global) const;
  HyxCrvParam CreateParam(double local, int arc) const;
  void CreateParam(double global, HyxCrvParam& position) const { position = CreateParam(global); }
  void CreateParam(double local, int arc, HyxCrvParam& position) const { position = CreateParam(local, arc); }
  double GetNaturalParamFromParam(const HyxCrvParam&) const;
  void GetParamFromNaturalParam(double, HyxCrvParam&) const;
  HyxCurve::HyxSolutionDiagnostic GetParam(const HyxMathPoint&, HyxCrvParam&) const;   // within the maximal limits
  HyxCurve::HyxSolutionDiagnostic GetParam(const HyxMathPoint&, HyxCrvParam&, const HyxCrvLimits&) const;

  // Limits.
  void GetLimits(HyxCrvLimits&) const;
  void GetMaxLimits(HyxCrvLimits&) const;
  void GetInternalLimits(int arc, HyxCrvLimits&) const;
  void GetInternalMaxLimits(int arc, HyxCrvLimits&) const;
  void GetStartLimit(HyxCrvParam&) const;
  void GetEndLimit(HyxCrvParam&) const;
  void SetLimits(const HyxCrvLimits&);   // ends that lie on their arcs are answered as they were given
  // The limits, as global parameters. If the maximal limits have shrunk since they were set, this is the part that is
  // left of them, or the maximal limits when nothing is left.
  HyxRange GetRange() const;
  unsigned char IsClosed() const;

  // Values.
  HyxMathPoint EvalPoint(const HyxCrvParam&) const;
  HyxMathVector EvalFirstDeriv(const HyxCrvParam&) const;
  HyxMathVector EvalSecondDeriv(const HyxCrvParam&) const;
  HyxMathVector EvalThirdDeriv(const HyxCrvParam&) const;
  void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxMathPoint*, HyxMathVector* first, HyxMathVector* second,
            HyxMathVector* third) const;
  void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxCrvEvalLocal&) const;
  void Eval(const HyxCrvLimits&, int count, const HyxCrvEvalCommand&, HyxCrvEvalResult&) const;
  void Eval(const HyxCrvLimits&, int request, HyxMathSetOfPoints*&, HyxMathSetOfVectors*& first,
            HyxMathSetOfVectors*& second) const;
  void GetEquation(int arc, const HyxMathFunctionX*& x, const HyxMathFunctionX*& y, const HyxMathFunctionX*& z) const;
  void GetGlobalEquation(const HyxMathFunctionX*& x, const HyxMathFunctionX*& y, const HyxMathFunctionX*& z) const;

  size_t GetDynamicMemoryBytes() const override;

  // Boxes.
  void GetBoundingBox(HyxMathBox&) const override;
  void GetBox(const HyxCrvLimits&, HyxMathBox&) const;
  void GetInternalBoundingBox(int arc, HyxMathBox&) const;
  void GetInternalMaxBoundingBox(int arc, HyxMathBox&) const;
  int GetAdvancedBox(const HyxCrvLimits&, HyxMathAdvancedBox&) const;

  // Other geometry.
  unsigned char IsInvariant(const HyxMathTransformation&, HyxMathTransformation1D* map) const;
  unsigned char IsConfused(const HyxMathTransformation&, const HyxCurve* other, HyxMathTransformation1D* map) const;
  HyxCurve::HyxProjectionDiagnostic CreateProjection(HyxPlane*, HyxPCurve*&, HyxSetOfCrvParams* in,
                                                     HyxSetOfCrvParams* out) const;
  const HyxCurve* GetGeometricRep(HyxCrvLimits&, short& orientation) const;
  HyxMathCurve* GetMathCurve() const { return nullptr; }
  unsigned char HasMathCurve() const { return 0; }
  HyxGeometry* GetOwner() const { return nullptr; }
  unsigned char IsContaining(const HyxCurve*) const { return 0; }
  void PropagateQuery(HyxIQelUnknown*, const HyxCrvLimits&, HyxQelQueryManager&) {}

protected:
  using HyxParametricQel::HyxParametricQel;

  // Each does what Eval does for one position. Where the class of the shape is known, it takes the short way.
  template <class Shape>
  static void EvalShape(const Shape&, const HyxCrvParam&, const HyxCrvEvalCommand&, HyxMathPoint*, HyxMathVector* first,
                        HyxMathVector* second, HyxMathVector* third);
  template <class Shape>
  static void EvalShape(const Shape&, const HyxCrvParam&, const HyxCrvEvalCommand&, HyxCrvEvalLocal&);

  // InitLimits sets the limits in a constructor or for a new definition, and tells nobody. Only the first form checks
  // them, as SetLimits does. The form without arguments takes the maximal limits.
  void InitLimits(const HyxCrvLimits&, const HyxArcs& ownArcs);
  void InitLimits(const HyxRange& range) {
    _limits = range;
    ForgetGivenEnds();
  }
  void InitLimits() { InitLimits(GetShape().GetArcs().range); }

  // The limits as they were set. The maximal limits may have shrunk since then; GetRange allows for that.
  const HyxRange& GetRangeAsSet() const { return _limits; }

  const HyxCrvParamReference* ReferenceFor(const HyxKnotVector* ownKnots) const {
    if (!ownKnots) return &_monoArcReference;
    return _ofKnots && _ofKnots->reference ? &*_ofKnots->reference : MakeKnotsReference();
  }
  static HyxRange RangeOf(const HyxCrvLimits&, const HyxArcs&);   // global and in order; empty limits raise
  HyxRange RangeOf(const HyxCrvLimits& limits) const { return RangeOf(limits, GetShape().GetArcs()); }

  // Any radius that the model takes, for a curve whose values are read or copied later.
  static double RadiusOfEmpty(const HyxQelContainer*);

  // Makes the equations of an arc that the curve has. By default they are functions that evaluate its shape.
  virtual Equations MakeEquations(int arc) const;

  // Makes functions that evaluate a shape of this curve, which they ask for each time. They take the local parameter of
  // the arc, or the global parameter when no arc is given.
  using ShapeOf = const HyxCurveShape& (*)(const HyxCurveQel&);
  Equations MakeEquationsOf(ShapeOf, std::optional<int> arc) const;

  // Whether the other is of the same kind, and its shape is this one's moved (HyxMatchCurves).
  bool Matches(ShapeOf, const HyxMathTransformation&, const HyxCurveQel* other, const HyxGap&,
               HyxMathTransformation1D* map) const;
  // Whether the given shapes of the two curves, which are of the same kind, have points at equal parameters that lie
  // within the tolerance of each other. Only the parts inside the limits matter where those count.
  bool Coincides(ShapeOf, const HyxCurveQel& other, const HyxCompareContext&, double tolerance) const;
  bool HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext&) const override;
  void CompareLimits(const HyxConcreteQel& other, const HyxCompareContext&, HyxCompareResult&) const final;

  // Positions are carried to an image of this curve in two steps: read before it is created, since they may raise, and
  // then mapped. Sets may be null.
  std::vector<double> GlobalsOf(const HyxSetOfCrvParams*) const;
  static void MapPositions(const std::vector<double>& globals, const HyxMathTransformation1D&, const HyxCurve& image,
                           HyxSetOfCrvParams* out);

  // Creates the projection on a plane, where that is a curve of the same family; `map` then leads from the parameter of
  // this curve to that of the projection. By default it answers null, and a cubic is fitted instead.
  virtual HyxPCurve* ProjectExactly(HyxPlane&, HyxMathTransformation1D& map) const;
  // ProjectLine and ProjectEllipse serve as ProjectExactly for a curve that has the given shape in space.
  HyxPCurve* ProjectLine(const HyxLineShape&, HyxPlane&, HyxMathTransformation1D& map) const;
  HyxPCurve* ProjectEllipse(const HyxEllipseShape&, HyxPlane&, HyxMathTransformation1D& map) const;
  // What creates the projections of this curve on a plane: the plane's factory, and its implicit interface only where
  // both are implicit.
  HyxGeoFactoryProtected& CreatorOn(const HyxPlane&) const;

  bool StaysInPlace(HyxTransfoManager&) const override;
  // Answers that for the shape which defines the curve, and the move of that shape.
  bool StaysInPlace(ShapeOf, const HyxMathTransformation&, HyxTransfoManager&) const;
  // Another curve whose points are those of this one, moved.
  HyxGeometry* CreateImageOver(HyxTransfoManager&) override;
  // Raises if a transformation leaves nothing but a point of a shape, within the limits of this curve.
  void CheckImageOf(const HyxCurveShape&, const HyxMathTransformation&) const;
  // Raises the error of a point outside the model when a movement takes an end of these limits out of it. Along the
  // image, lengths have grown by the factor. The lines lie in space, or in (u, v). Where a line isn't limited, its ends
  // lie outside from the first, and it may move along itself.
  void CheckMovedEnds(const HyxMovement&, const HyxLineShape& source, const HyxLineShape& image, const HyxRange& limits,
                      double factor) const;
  // How the shape that defines the curve is moved: that in space, or for a curve on a surface that in (u, v).
  virtual HyxShapeMove GetShapeMove(const HyxMovement&) const;
  // Both do what CheckPoint does: for a point that defines that shape, and for its image under the movement.
  virtual HyxError* CheckShapePoint(const HyxMathPoint& point, short throwIt) const {
    return CheckPoint(point, throwIt);
  }
  virtual HyxError* CheckMovedPoint(const HyxMathPoint& point, const HyxMovement&, short throwIt) const {
    return CheckPoint(point, throwIt);
  }
  // A kind moves its own definition here, and answers how its parameters lead to those of the image.
  virtual HyxMathTransformation1D MoveDefinition(const HyxMovement&);
  void TakeValuesOf(const HyxConcreteQel& source) override;   // the limits
  void StoreLimits(HyxStoredValues&) override;

private:
  void MakeAdvancedBox(HyxMathAdvancedBox&) const final;
  void MoveValues(HyxMovement&) final;
  unsigned GetEndsOfModel(double infinite) const final;
  void BringLimitsIntoTurn(HyxMovement&) final;
  void MoveToMaximalEnds(unsigned ends) final;
  unsigned GetLostEnds(const HyxConcreteQel& source, const HyxMovement*) const final;
  void DumpLimits(HyxQelOutput&) const override;
  const HyxCrvParamReference* MakeKnotsReference() const;
  static const HyxCurveShape& ShapeInSpace(const HyxCurveQel& curve) { return curve.GetShape(); }
  HyxMathVector EvalOrder(const HyxCrvParam&, int order) const;
  void EvalEvenly(const HyxCrvLimits&, int count, HyxMathSetOfPoints*,
                  const std::array<HyxMathSetOfVectors*, 3>& derivatives) const;
  HyxCurve::HyxSolutionDiagnostic FindParam(const HyxMathPoint&, const HyxArcs&, const HyxRange&,
                                            const HyxEnds& endsOfRange, HyxCrvParam&) const;
  // The nearest parameter within the range. Where the curve passes the point within its own limits, that position is
  // meant, even if it passes there again beyond them. Some curves do so thousands of times.
  double FindNearestLimitsFirst(const HyxMathPoint&, const HyxArcs&, const HyxRange&) const;
  HyxEnds GetEnds() const;
  HyxEnds GetMaxEnds() const;
  HyxCrvLimits LimitsOf(const HyxEnds&) const;
  HyxCrvLimits PartOfArc(int arc, const HyxEnds&) const;
  void GetBoxOfArc(int arc, const HyxEnds&, HyxMathBox&) const;

  // What only a curve with knots needs. The reference stays to the end of the curve, since positions point to it.
  struct OfKnots {
    std::optional<HyxEnds> givenEnds;                 // of the limits, when a caller has set them
    std::optional<HyxCrvParamRefToCurve> reference;   // it needs the interface, which is built later
  };
  OfKnots& RequireOfKnots() const {
    if (!_ofKnots) _ofKnots = std::make_unique<OfKnots>();
    return *_ofKnots;
  }
  HyxEnds* GetGivenEnds() const { return _ofKnots && _ofKnots->givenEnds ? &*_ofKnots->givenEnds : nullptr; }
  void ForgetGivenEnds() {
    if (_ofKnots) _ofKnots->givenEnds.reset();
  }

  HyxRange _limits;
  HyxCrvParamRefMonoArc _monoArcReference;
  mutable std::unique_ptr<OfKnots> _ofKnots;   // null until it is needed
};

template <class Shape>
void HyxCurveQel::EvalShape(const Shape& shape, const HyxCrvParam& position, const HyxCrvEvalCommand& command,
                            HyxMathPoint* point, HyxMathVector* first, HyxMathVector* second, HyxMathVector* third) {
  if (!command.IsSetToEvalPoint()) point = nullptr;
  if (!command.IsSetToEvalFirstDeriv()) first = nullptr;
  if (!command.IsSetToEvalSecondDeriv()) second = nullptr;
  if (!command.IsSetToEvalThirdDeriv()) third = nullptr;
  HyxMathVector* const derivatives[] = {first, second, third};
  const int order = third ? 3 : second ? 2 : first ? 1 : 0;
  HyxEvalShape(shape, position.GetParamData(), order, [&](int i, double x, double y, double z) {
    if (i == 0 && point) *point = {x, y, z};
    if (i > 0 && derivatives[i - 1]) *derivatives[i - 1] = {x, y, z};
  });
}

template <class Shape>
void HyxCurveQel::EvalShape(const Shape& shape, const HyxCrvParam& position, const HyxCrvEvalCommand& command,
                            HyxCrvEvalLocal& result) {
  result.SetCommand(command);
  HyxEvalShape(shape, position.GetParamData(), command.GetOrder(), [&](int i, double x, double y, double z) {
    if (command.IsSetToEval(i)) result.SetValue(i, x, y, z);
  });
}

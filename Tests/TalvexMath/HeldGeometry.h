/*
 * Serves curves, curves on surfaces and surfaces from plain vectors, behind the interface that an
 * embedded adapter presents. A constructor stores points and weights through Hold, embeds the
 * adapter and makes a parameter reference from that interface, so the limits come last.
 * SetDefinition goes through the same Hold and Unlimit, which puts the limits back to the full
 * knot range and keeps the reference object. The getters number control points and weights from 1,
 * the vectors from 0. Operations listed in the HELD_ macros end in HyxQelnull.
 */
#pragma once
#include "HyxCrvLimits.h"
#include "HyxKnotVector.h"
#include "HyxMathSetOfPoints.h"
#include "HyxSurLimits.h"
#include "Talvex/Model.h"
#include <optional>

// NURBS geometry that only holds a definition and limits. It lives in a model:
//
//   HyxNurbsCurve* curve = model.Add<HeldCurve>(knots, points, weights)->Interface();
//
// No weights: not rational. Without a knot vector it stands for geometry of another kind. Every other operation is fatal.

// clang-format off
struct NoAnswer { template <class T> operator T() const { HyxQelnull(); } };
// Takes arguments of any number and type, and the NoAnswer it returns converts to whatever type
// the caller expects, so one name is enough whatever the signature.
#define HELD_QUESTION(F, unused) NoAnswer F(auto&&...) const { HyxQelnull(); }
#define HELD_ACTION(F, unused) void F(auto&&...) const { HyxQelnull(); }
// Matches only calls with exactly n + 1 arguments: with n = 1, GetInternalLimits takes two, and a
// call with one finds no match. The other two macros accept any count.
#define HELD_OUTPUT(F, n) template <class... A> void F(A&&...) const requires(sizeof...(A) == n + 1) { HyxQelnull(); }
#define HELD_QUESTIONS(...) HYX_SCAN(HYX_EACH(HELD_QUESTION, , __VA_ARGS__))
#define HELD_ACTIONS(...) HYX_SCAN(HYX_EACH(HELD_ACTION, , __VA_ARGS__))
#define HELD_BOTH_FORMS(n, ...) HYX_SCAN(HYX_EACH(HELD_OUTPUT, n, __VA_ARGS__))   // as HYX_BOTH_FORMS
// clang-format on

// What curves and surfaces share.
template <class Face, class Limits> class HeldGeometry : public Node {
public:
  using Node::Node;
  // The cast is unchecked, so the derived constructor must have embedded an adapter that
  // implements Face before the first call.
  Face* Interface() const { return static_cast<Face*>(GetInterface()); }

  // Weights decide this, not the flag of the definition: a rational definition without points
  // reads as not rational.
  int IsRational() const { return !weights.empty(); }
  void GetLimits(Limits& out) const { out = limits; }
  void SetLimits(const Limits& given) { limits = given; }

  std::vector<HyxMathPoint> points;
  std::vector<double> weights;
  Limits limits;   // all of it, after each definition
  HyxParameterizationOption option = HyxParameterizationNew;

  HELD_BOTH_FORMS(0, GetMaxLimits, GetStartLimit, GetEndLimit)
  HELD_ACTIONS(Eval, Lock, Unlock, GetEquation, GetGlobalEquation, OpenEquation, CloseEquation, GetBox, PropagateQuery)
  HELD_QUESTIONS(IsInvariant, IsConfused, GetMathCurve, HasMathCurve, GetGeometricRep, GetParam, GetAdvancedBox)

protected:
  // Reads as many weights as there are points, counted from the member because given has been
  // moved from by then. Without isRational the pointer isn't read, so it may be null.
  void Hold(std::vector<HyxMathPoint> given, int isRational, const double* givenWeights, HyxParameterizationOption givenOption) {
    points = std::move(given);
    weights = isRational ? std::vector(givenWeights, givenWeights + points.size()) : std::vector<double>();
    option = givenOption;
  }
};

template <class Face> class HeldCurveOf : public HeldGeometry<Face, HyxCrvLimits> {
public:
  // The limits can't be set here, as the reference needs an interface that the derived constructor
  // has yet to embed. Weights, if there are any, must be at least as many as the points.
  HeldCurveOf(unsigned type, const std::optional<HyxKnotVector>& knots, const std::vector<HyxMathPoint>& points, const std::vector<double>& weights)
      : HeldGeometry<Face, HyxCrvLimits>(type), knots(knots) {
    this->Hold(points, !weights.empty(), weights.data(), HyxParameterizationNew);
  }

  const HyxKnotVector* GetKnotVector() const { return knots ? &*knots : nullptr; }
  const HyxCrvParamReference* GetParamReference() const { return &*_reference; }
  int GetNumberOfControlPoints() const { return static_cast<int>(this->points.size()); }
  // Counts from 1, and at() throws for an index outside the weights. A curve that isn't rational
  // answers 1 for any index, unchecked.
  double GetOneWeight(int i) const { return this->IsRational() ? this->weights.at(i - 1) : 1; }

  std::optional<HyxKnotVector> knots;

  HyxCrvParam CreateParam(double global) const { return {global, GetParamReference()}; }
  NoAnswer CreateParam(double, int) const { HyxQelnull(); }
  void CreateParam(double global, HyxCrvParam& param) const { param = CreateParam(global); }
  void CreateParam(double, int, HyxCrvParam&) const { HyxQelnull(); }
  HELD_BOTH_FORMS(1, GetInternalMaxLimits, GetInternalLimits, GetInternalMaxBoundingBox, GetInternalBoundingBox)
  HELD_ACTIONS(SetOneControlPoint, GetParamFromNaturalParam)
  HELD_QUESTIONS(IsClosed, IsContaining, GetNumberOfComponent, CreateProjection, GetOwner, EvalPoint, EvalFirstDeriv, EvalSecondDeriv, EvalThirdDeriv,
                 GetNaturalParamFromParam)

protected:
  void Unlimit() {   // once its interface is there
    // Made once and kept through later definitions, so the pointer from GetParamReference stays
    // good for the parameters and limits that were given it.
    if (!_reference) _reference.emplace(this->Interface());
    // Knots 0, 1, 3 give limits from 0 to 3. Without knots the limits stay as they are.
    if (knots) this->limits = HyxCrvLimits(knots->Knots().front(), knots->Knots().back(), GetParamReference());
  }

private:
  std::optional<HyxCrvParamRefToCurve> _reference;
};

class HeldCurve : public HeldCurveOf<HyxNurbsCurve> {
public:
  explicit HeldCurve(const std::optional<HyxKnotVector>& knots = {}, const std::vector<HyxMathPoint>& points = {}, const std::vector<double>& weights = {})
      : HeldCurveOf(knots ? HyxNurbsCurveType : HyxCurveType, knots, points, weights) {
    // Has to come before Unlimit, which builds the reference from the interface.
    EmbedInterface<HyxNurbsCurveAdapter<HyxNurbsCurve, HeldCurve>>(this);
    Unlimit();
  }

  void GetOneControlPoint(int i, HyxMathPoint& point) const { point = points.at(i - 1); }
  void SetDefinition(const HyxKnotVector& givenKnots, int isRational, const HyxMathSetOfPoints& set, const double* givenWeights,
                     HyxParameterizationOption givenOption) {
    std::vector<HyxMathPoint> given;
    for (int i = 0; i < set.GetNumberOfPoints(); ++i) given.push_back(set.GetPoint(i));
    Hold(given, isRational, givenWeights, givenOption);
    knots = givenKnots;
    Unlimit();
  }
};

// Its points are (u, v, 0). It doesn't keep its surface alive.
class HeldPCurve : public HeldCurveOf<HyxPNurbs> {
public:
  HeldPCurve(HyxSurface* surface, const HyxKnotVector& knots, const std::vector<HyxMathPoint>& points = {}, const std::vector<double>& weights = {})
      : HeldCurveOf(HyxPNurbsType, knots, points, weights), surface(surface) {
    EmbedInterface<HyxPNurbsAdapter<HyxPNurbs, HeldPCurve>>(this);
    Unlimit();
  }

  HyxSurface* GetSurface() const { return surface; }
  // Asks the surface for its reference at each call, so the surface must be non-null and alive
  // here.
  void GetOneControlPoint(int i, HyxSurParam& point) const { point = HyxSurParam(points.at(i - 1).x, points.at(i - 1).y, surface->GetParamReference()); }
  void SetDefinition(const HyxKnotVector& givenKnots, int isRational, const double* uv, const double* givenWeights, HyxSurface* support,
                     HyxParameterizationOption givenOption) {
    std::vector<HyxMathPoint> given;
    // The knot vector sets the count, so uv must hold twice as many values as it has control
    // points: the second point comes from uv[2] and uv[3].
    for (int i = 0; i < givenKnots.GetNumberOfControlPoints(); ++i) given.emplace_back(uv[2 * i], uv[2 * i + 1], 0);
    Hold(given, isRational, givenWeights, givenOption);
    knots = givenKnots;
    surface = support;
    Unlimit();
  }

  HyxSurface* surface;

  HELD_ACTIONS(SetSurface, GetBoundingBoxUV)
  HELD_QUESTIONS(Create3DCurve)
};

// Points and weights run along V first. A test that needs the points of the surface gives them in `evaluate`.
class HeldSurface : public HeldGeometry<HyxNurbsSurface, HyxSurLimits> {
public:
  // With only one of the two knot vectors the type is HyxSurfaceType, and Unlimit leaves the
  // limits alone.
  explicit HeldSurface(const std::optional<HyxKnotVector>& u = {}, const std::optional<HyxKnotVector>& v = {}, const std::vector<HyxMathPoint>& points = {},
                       const std::vector<double>& weights = {})
      : HeldGeometry(u && v ? HyxNurbsSurfaceType : HyxSurfaceType), knotsU(u), knotsV(v) {
    EmbedInterface<HyxNurbsSurfaceAdapter<HyxNurbsSurface, HeldSurface>>(this);
    // Made even without knot vectors, so GetParamReference and CreateParam work on a surface of
    // another kind too.
    _reference.emplace(Interface());
    Hold(points, !weights.empty(), weights.data(), HyxParameterizationNew);
    Unlimit();
  }

  const HyxKnotVector* GetKnotVectorU() const { return knotsU ? &*knotsU : nullptr; }
  const HyxKnotVector* GetKnotVectorV() const { return knotsV ? &*knotsV : nullptr; }
  const HyxSurParamReference* GetParamReference() const { return &*_reference; }
  void GetOneControlPoint(int u, int v, HyxMathPoint& point) const { point = points.at(Position(u, v)); }
  double GetOneWeight(int u, int v) const { return IsRational() ? weights.at(Position(u, v)) : 1; }
  // Throws std::bad_function_call if evaluate was left empty.
  void EvalPoint(const HyxSurParam& param, HyxMathPoint& point) const { point = evaluate(param.GetParamU(), param.GetParamV()); }
  void SetDefinition(const HyxKnotVector& u, const HyxKnotVector& v, int isRational, const HyxMathGridOfPoints& grid, const double* givenWeights,
                     HyxParameterizationOption givenOption) {
    std::vector<HyxMathPoint> given;
    // Rows run along U and columns along V, so the inner loop over columns gives the order that
    // Position expects.
    for (int row = 0; row < grid.GetNumberOfRows(); ++row)
      for (int column = 0; column < grid.GetNumberOfColumns(); ++column) given.push_back(grid.GetPoint(row, column));
    Hold(given, isRational, givenWeights, givenOption);
    knotsU = u, knotsV = v;
    Unlimit();
  }

  std::optional<HyxKnotVector> knotsU, knotsV;
  std::function<HyxMathPoint(double u, double v)> evaluate;

  HyxSurParam CreateParam(double u, double v) const { return {u, v, GetParamReference()}; }
  NoAnswer CreateParam(double, int, double, int) const { HyxQelnull(); }
  void CreateParam(double u, double v, HyxSurParam& param) const { param = CreateParam(u, v); }
  void CreateParam(double, int, double, int, HyxSurParam&) const { HyxQelnull(); }
  NoAnswer GetNumberOfComponent() const { HyxQelnull(); }
  void GetNumberOfComponent(int&, int&) const { HyxQelnull(); }
  HELD_BOTH_FORMS(1, EvalNormal)
  HELD_BOTH_FORMS(2, GetInternalLimits, GetInternalMaxLimits, GetInternalBoundingBox, GetInternalMaxBoundingBox)
  HELD_ACTIONS(EvalFirstDeriv, EvalSecondDeriv, EvalThirdDeriv, EvalMultiple, EvalLocal, GetMappingU, GetMappingV, SetOrientation, GetDirBox,
               GetInternalDirBox, Extrapol)
  HELD_QUESTIONS(ExtractIsoParametricCurve, IsClosedU, IsClosedV, GetParamOnIsopar, Compare, IsLinear, IsCircular, GetOrientation, CreateOffset,
                 GetImplicitEquation, HasImplicitEquation, GetInternalMaxAdvancedBoundingBox)

private:
  // With 4 control points along V, (2, 3) is at 1 * 4 + 3 - 1 = 6. It needs knotsV, and v must
  // stay within its row, as a larger one lands in the next row.
  size_t Position(int u, int v) const { return (u - 1) * knotsV->GetNumberOfControlPoints() + v - 1; }
  void Unlimit() {
    if (!knotsU || !knotsV) return;
    limits.SetExtremities(knotsU->Knots().front(), knotsV->Knots().front(), knotsU->Knots().back(), knotsV->Knots().back(), GetParamReference());
  }

  std::optional<HyxSurParamRefToSurface> _reference;
};

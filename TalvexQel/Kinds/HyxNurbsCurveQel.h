/*
 * Declares the NURBS curve in space, adding to the shared NURBS base the access to control points
 * as points in space and the projection on a plane. Knots, weights, storing and moving are left to
 * that base.
 */
#pragma once
#include "HyxFormulaCurveQel.h"
#include "HyxNurbsQel.h"

// A NURBS curve in space.
class HyxNurbsCurveQel final : public HyxFormulaCurveQel<HyxNurbsCurveQel, HyxNurbsQel<HyxCurveQel>> {
  HyxDeclareKind(HyxNurbsCurveQel, HyxCurveQel, HyxNurbsCurveType, HyxStreamedType::NurbsCurve)

  explicit HyxNurbsCurveQel(HyxQelContainer*);
  HyxNurbsCurveQel(HyxQelContainer*, const HyxKnotVector&, int isRational, const HyxMathSetOfPoints&,
                   const double* weights);

  const HyxNurbsShape& GetShape() const override { return _shape; }

  // Ranks start at 1, and one beyond the number of control points raises.
  void GetOneControlPoint(int rank, HyxMathPoint& point) const { point = ControlPoint(rank); }
  void SetOneControlPoint(int rank, const HyxMathPoint&);
  void SetDefinition(const HyxKnotVector&, int isRational, const HyxMathSetOfPoints&, const double* weights,
                     HyxParameterizationOption);

private:
  void EndConstruction();
  HyxPCurve* ProjectExactly(HyxPlane&, HyxMathTransformation1D& map) const override;
};

#pragma once
#include "HyxNurbsQel.h"
#include "HyxPCurveQel.h"

// A NURBS curve on a surface. Its control points are global parameters of the surface; they may lie beyond its limits.
class HyxPNurbsQel final : public HyxNurbsQel<HyxPCurveQel> {
  HyxDeclareKind(HyxPNurbsQel, HyxPCurveQel, HyxPNurbsType, HyxStreamedType::PNurbs)

  explicit HyxPNurbsQel(HyxQelContainer*);
  HyxPNurbsQel(HyxQelContainer*, const HyxKnotVector&, int isRational, const double* uvPairs, const double* weights,
               HyxSurface*);

  const HyxCurveShape& GetShapeUV() const override { return _shape; }

  void GetOneControlPoint(int rank, HyxSurParam&) const;
  void SetOneControlPoint(int rank, const HyxSurParam&);
  void SetDefinition(const HyxKnotVector&, int isRational, const double* uvPairs, const double* weights, HyxSurface*,
                     HyxParameterizationOption);

private:
  void EndConstruction();
  HyxPCurve* ProjectExactly(HyxPlane&, HyxMathTransformation1D& map) const override;
};

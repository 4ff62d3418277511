// Between bipars and the NURBS surfaces of a model.
#include "HyxGeoFactoryProtected.h"
#include "HyxMathNurbsBipar.h"
#include "HyxMathSetOfPoints.h"
#include "HyxRemoveOnError.h"
#include "HyxSurLimits.h"

// Copies the whole surface first and cuts it afterwards if limits are given; null limits keep all
// of it.
HyxMathNurbsBipar::HyxMathNurbsBipar(HyxSoftwareConfiguration* configuration, const HyxNurbsSurface* given,
                                     const HyxSurLimits* limits, const HyxTolerance& tolerance)
    : HyxMathNurbsBipar(configuration, tolerance) {
  const HyxNurbsSurface& surface = HyxRequired(given);
  // The knots come first because the point counts, and so the array sizes and positions, are taken
  // from them.
  _U.TakeKnotsAndOffset(HyxKnotVector(HyxRequired(surface.GetKnotVectorU())));
  _V.TakeKnotsAndOffset(HyxKnotVector(HyxRequired(surface.GetKnotVectorV())));
  _ControlPoints.resize(static_cast<size_t>(_U.PointCount()) * _V.PointCount());
  if (surface.IsRational()) _Weights.resize(_ControlPoints.size());
  for (int iU = 1; iU <= _U.PointCount(); ++iU) {
    for (int iV = 1; iV <= _V.PointCount(); ++iV) {
      surface.GetOneControlPoint(iU, iV, _ControlPoints[Position(iU, iV)]);
      if (!_Weights.empty()) _Weights[Position(iU, iV)] = surface.GetOneWeight(iU, iV);
    }
  }

  if (!limits) return;
  double u[2], v[2];
  // The call gives both low ends and then both high ends, so the arguments alternate to leave a
  // low and high pair in each array.
  limits->GetExtremities(u[0], v[0], u[1], v[1]);
  HyxMathNurbsBipar::ActiveSplit(u, v);
}

HyxMathNurbsBipar::HyxMathNurbsBipar(const HyxNurbsSurface* surface, const HyxSurLimits* limits,
                                     const HyxTolerance& tolerance)
    : HyxMathNurbsBipar(nullptr, surface, limits, tolerance) {}

// A bipar as geometry takes it.
struct HyxMathNurbsBipar::Definition {
  // The weights are copied, not pointed to, because the bipar passed in may be a temporary that is
  // gone before the surface is made.
  explicit Definition(const HyxMathNurbsBipar& bipar)
      : u(bipar._U.KnotsWithOffset()), v(bipar._V.KnotsWithOffset()),
        points(bipar._U.PointCount(), bipar._V.PointCount(), bipar.GetControlPoints()), weights(bipar._Weights) {}

  // Gives null for no weights, which data() of an empty vector does not promise.
  const double* Weights() const { return weights.empty() ? nullptr : weights.data(); }

  HyxKnotVector u, v;
  HyxMathGridOfPoints points;
  std::vector<double> weights;
};

// Defines the surface from a copy with its seams moved, then applies the limits of this bipar.
HyxNurbsSurface* HyxMathNurbsBipar::ConvertToNurbsSurface(HyxGeoFactory* factory,
                                                          HyxParameterizationOption option) const {
  HyxGeoFactoryProtected* const creator = HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  const Definition made(WithSeamsAtLimits());
  HyxNurbsSurface* const surface =
      creator->CreateNurbsSurface(made.u, made.v, IsRational(), made.points, made.Weights(), option);
  // The surface already exists when it is limited, so a failure in Relimit has to remove it from
  // the factory.
  if (_U.HasLimits() || _V.HasLimits()) HyxRemoveOnError(*creator, surface, [&] { Relimit(surface); });
  return surface;
}

// Does for an existing surface what ConvertToNurbsSurface does for a new one, but removes nothing
// on failure.
void HyxMathNurbsBipar::SetGlobalNurbsSurface(HyxNurbsSurface* surface, HyxParameterizationOption option) const {
  const Definition made(WithSeamsAtLimits());
  HyxRequired(surface).SetDefinition(made.u, made.v, IsRational(), made.points, made.Weights(), option);
  if (_U.HasLimits() || _V.HasLimits()) Relimit(surface);
}

// Starts from the limits the surface has, so a direction without limits here keeps them. For a
// surface over 0..10 by 0..5 and a bipar limited to 2..4 in U, the result is 2..4 by 0..5.
void HyxMathNurbsBipar::Relimit(HyxNurbsSurface* surface) const {
  HyxSurLimits limits;
  HyxRequired(surface).GetLimits(limits);
  double lowU, lowV, highU, highV;
  limits.GetExtremities(lowU, lowV, highU, highV);
  if (_U.HasLimits()) _U.GetLimits(lowU, highU);
  if (_V.HasLimits()) _V.GetLimits(lowV, highV);
  limits.SetExtremities(lowU, lowV, highU, highV, surface->GetParamReference());
  surface->SetLimits(limits);
}

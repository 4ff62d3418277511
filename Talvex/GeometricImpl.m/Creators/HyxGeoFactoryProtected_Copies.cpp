// The copies of all geometry but points, which stand with their other creators, and Clone.
//
// A copy is created as large as it can be, and then limited like its source. So it may have limits that a creation
// refuses, such as an arc of no length, and can be extended as far as its source.
#include "HyxBezierCurve.h"
#include "HyxCartesianPoint.h"
#include "HyxChamferSurface.h"
#include "HyxCircle.h"
#include "HyxCircularSweep.h"
#include "HyxCloneManager.h"
#include "HyxCloudOfPoints.h"
#include "HyxCone.h"
#include "HyxContactCurve.h"
#include "HyxCreatorSteps.h"
#include "HyxCrvEvalCommand.h"
#include "HyxCrvLimits.h"
#include "HyxCylinder.h"
#include "HyxDraftSurface.h"
#include "HyxEllipse.h"
#include "HyxFilletSurface.h"
#include "HyxGenericFillet.h"
#include "HyxGenericRuledSurface.h"
#include "HyxGeometryTmp.h"
#include "HyxGuards.h"
#include "HyxHyperbola.h"
#include "HyxKnotVectorInternal.h"
#include "HyxLine.h"
#include "HyxLinearTransfoSurface.h"
#include "HyxListOfHyxMathSetOfPointsND.h"
#include "HyxMacroPoint.h"
#include "HyxMapX.h"
#include "HyxMathAxis.h"
#include "HyxMathSetOfPoints.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxMathTransformation.h"
#include "HyxMergedCurve.h"
#include "HyxNonLinearTransfoSurface.h"
#include "HyxNurbsCurve.h"
#include "HyxNurbsSurface.h"
#include "HyxOffsetSurface.h"
#include "HyxOrientable.h"
#include "HyxPCircle.h"
#include "HyxPCurveEquation.h"
#include "HyxPEllipse.h"
#include "HyxPLine.h"
#include "HyxPNurbs.h"
#include "HyxPSpline.h"
#include "HyxParabola.h"
#include "HyxPointOnEdgeCurve.h"
#include "HyxPointOnSurface.h"
#include "HyxProcOffsetSurface.h"
#include "HyxQelPeriodicityInfo.h"
#include "HyxRevolutionSurface.h"
#include "HyxRuledSurface.h"
#include "HyxSTypeLaw.h"
#include "HyxSimCurve.h"
#include "HyxSphere.h"
#include "HyxSplineCurve.h"
#include "HyxSurLimits.h"
#include "HyxSweepSurface.h"
#include "HyxTabulatedCylinder.h"
#include "HyxTorus.h"
#include "HyxTransfoManager.h"

namespace {

using Marks = HyxQelPeriodicityManager;

void CopyMarks(const HyxCurve& source, HyxCurve& copy) {
  HyxQelPeriodicityInfo mark;
  Marks::GetInfo(&source, mark);
  if (mark != HyxQelPeriodicityInfo()) Marks::SetInfo(&copy, mark);
}

void CopyMarks(const HyxSurface& source, HyxSurface& copy) {
  for (const bool inU : {true, false}) {
    HyxQelPeriodicityInfo mark;
    Marks::GetInfo(&source, inU, mark);
    if (mark != HyxQelPeriodicityInfo()) Marks::SetInfo(&copy, inU, mark);
  }
}

// Copies the geometry that a view shows, and moves the copy there. If the moved one is of another kind, this raises.
HyxGeometry* CopyOfView(const HyxGeometryTmp& view, HyxGeoFactoryProtected& factory) {
  const HyxKept<HyxGeometry> shown(view.GetReference());
  HyxGeometry* const copy = factory.Clone(shown.get());
  HyxRemoveOnError(factory, copy, [&] { copy->ApplyTransformation(view.GetMatrix()); });
  return copy;
}

// Makes the copy of a curve or a surface. create() makes it with the definition of the source, and adjust(copy) gives
// it what a creation doesn't take. It then gets the periodicity marks and the limits of the source. Both have the same
// parameters, but in another factory their maximal limits may differ. If a step raises, the copy is removed.
template <class Kind, class Create, class Adjust = decltype([](Kind&) {})>
Kind* CopyOf(Kind* source, HyxGeoFactoryProtected& factory, Create create, Adjust adjust = {}) {
  if (!source) HyxQelnull();
  if (const auto* const view = dynamic_cast<const HyxGeometryTmp*>(source->GetImpl()))
    return static_cast<Kind*>(CopyOfView(*view, factory));
  Kind& copy = HyxRequired(create());
  HyxRemoveOnError(factory, &copy, [&] {
    adjust(copy);
    CopyMarks(*source, copy);
    auto limits = source->GetLimits();
    if (limits == source->GetMaxLimits()) limits = copy.GetMaxLimits();
    limits.SetReference(copy.GetParamReference());
    if (limits != copy.GetLimits()) copy.SetLimits(limits);
  });
  return &copy;
}

// Copies what no creation could make again, such as a circle that a mirror has turned round. The copy is defined on the
// supports of its source, so it must be of the same factory.
template <class Kind> Kind* CloneOnSupports(Kind* source, HyxGeoFactoryProtected& creator) {
  if (!source) HyxQelnull();
  for (const HyxQelMode mode : {HyxQelExplicit, HyxQelImplicit}) {
    HyxGeoFactory* const factory = source->GetContainer(/*throwIfNone=*/1, mode);
    if (HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory) != &creator) continue;
    HyxCloneManager manager(factory, HyxCloneSharing, nullptr);
    manager.Add(source);
    manager.Run();
    return static_cast<Kind*>(manager.ReadImage(source));
  }
  HyxTalvexInputError::Raise(HyxTalvexInputError::ObjectCannotBeReferredTo);
}

// The angle at which the maximal limits of a circle or an ellipse begin.
double StartOfTurn(const HyxCurve& conic) {
  return conic.GetNaturalParamFromParam(conic.GetMaxLimits().GetStartParam());
}

// The angles or lengths, for u and for v, that the corners of the maximal limits stand for.
struct NaturalCorners {
  explicit NaturalCorners(const HyxSurface& surface) {
    HyxMathTransformation1D u, v;
    surface.GetMappingU(u);
    surface.GetMappingV(v);
    double lowU, lowV, highU, highV;
    surface.GetMaxLimits().GetExtremities(lowU, lowV, highU, highV);
    low = {u.Apply(lowU), v.Apply(lowV)};
    high = {u.Apply(highU), v.Apply(highV)};
  }

  HyxMathPoint2D low, high;
};

// The part of the profile to which the surface may be extended.
HyxCrvLimits LargestProfile(const HyxProfileSurface& surface) {
  double lowU, lowV, highU, highV;
  surface.GetMaxLimits().GetExtremities(lowU, lowV, highU, highV);
  return {lowU, highU, surface.GetProfile()->GetParamReference()};
}

// Whether a surface lies across the seam of its profile. So does one that was copied to a closed curve which starts
// elsewhere, but no creation puts it there.
bool IsAcrossSeam(const HyxProfileSurface& surface) {
  const double tolerance = surface.GetToleranceObject().ParametricEpsilon();
  return !surface.GetProfile()->GetMaxLimits().IsContaining(LargestProfile(surface), tolerance);
}

// The weights of a NURBS curve, in space or on a surface.
template <class Nurbs> std::vector<double> WeightsOf(const Nurbs& curve) {
  std::vector<double> weights(curve.IsRational() ? curve.GetNumberOfControlPoints() : 0);
  for (size_t i = 0; i < weights.size(); ++i) weights[i] = curve.GetOneWeight(static_cast<int>(i) + 1);
  return weights;
}

// The nodes of a spline, in space or on a surface. For each of its knots a node is added, with the coordinates of its
// point and of its two derivatives.
class SplineNodes {
public:
  SplineNodes(const HyxCurve& spline, int dimension)
      : isQuintic(HyxRequired(spline.GetKnotVector()).GetDegree() == 5), knots(spline.GetKnotVector()->Knots()),
        values(dimension, 0), first(dimension, 0), second(dimension, 0) {
    for (const double& knot : knots) params.AddPoint(&knot);
  }

  void Add(const double* point, const double* firstDeriv, const double* secondDeriv) {
    values.AddPointWithVector(point, firstDeriv);
    first.AddPoint(firstDeriv);
    second.AddPoint(secondDeriv);
  }

  const bool isQuintic;
  const std::span<const double> knots;
  HyxMathSetOfPointsND params{1, 0};
  HyxMathSetOfPointsNDWithVectors values;   // with the first derivatives
  HyxMathSetOfPointsND first, second;
};

// The mappings of an edge curve, one for each of its curves.
std::vector<const HyxMapX*> MappingsOf(const HyxEdgeCurve& edge) {
  std::vector<const HyxMapX*> mappings;
  for (const HyxCurve* curve = edge.Next(nullptr); curve; curve = edge.Next(curve))
    mappings.push_back(edge.GetMapping(curve));
  return mappings;
}

// A line or a plane whose ends lie beyond the model raises the error of a projection.
template <class Kind> void CheckEnds(const Kind& source, const Kind& copy) {
  HyxPositionOn(copy, source.EvalPoint(source.GetStartLimit()));
  HyxPositionOn(copy, source.EvalPoint(source.GetEndLimit()));
}

}

// Lines and conics

HyxLine* HyxGeoFactoryProtected::CreateLine(HyxLine* source) {
  const auto create = [&] { return CreateLineBasic(source->GetOrigin(), source->GetDirection()); };
  return CopyOf(source, *this, create, [&](const HyxLine& copy) { CheckEnds(*source, copy); });
}

HyxCircle* HyxGeoFactoryProtected::CreateCircle(HyxCircle* source) {
  return CopyOf(source, *this, [&] {
    const double start = StartOfTurn(*source);
    return CreateCircle(source->GetRadius(), source->GetAxis(), start, start + Hyx2PI);
  });
}

HyxEllipse* HyxGeoFactoryProtected::CreateEllipse(HyxEllipse* source) {
  return CopyOf(source, *this, [&] {
    const double start = StartOfTurn(*source);
    return CreateEllipse(source->GetMajorRadius(), source->GetMinorRadius(), source->GetAxis(), start, start + Hyx2PI);
  });
}

HyxParabola* HyxGeoFactoryProtected::CreateParabola(HyxParabola* source) {
  return CopyOf(source, *this, [&] { return CreateParabola(source->GetFocal(), source->GetAxis()); });
}

HyxHyperbola* HyxGeoFactoryProtected::CreateHyperbola(HyxHyperbola* source) {
  return CopyOf(source, *this,
                [&] { return CreateHyperbola(source->GetMajorRadius(), source->GetMinorRadius(), source->GetAxis()); });
}

// Curves on a surface

HyxPLine* HyxGeoFactoryProtected::CreatePLine(HyxPLine* source) {
  return CopyOf(source, *this, [&] {
    HyxSurParam start, end;
    source->GetStart(start);
    source->GetEnd(end);
    return CreatePLine(start, end, source->GetSurface());
  });
}

HyxPCircle* HyxGeoFactoryProtected::CreatePCircle(HyxPCircle* source) { return CloneOnSupports(source, *this); }
HyxPEllipse* HyxGeoFactoryProtected::CreatePEllipse(HyxPEllipse* source) { return CloneOnSupports(source, *this); }

// Only the points within the limits need lie in the model. So the copy is created with the limits of its source, unless
// they have no length.
HyxPCurveEquation* HyxGeoFactoryProtected::CreatePCurveEquation(HyxPCurveEquation* source) {
  return CopyOf(source, *this, [&] {
    const HyxCrvLimits limits = source->GetLimits(), maximal = source->GetMaxLimits();
    const bool hasLength = limits.GetLowParam() < limits.GetHighParam();
    source->OpenEquation();
    const HyxAtScopeEnd close([&] { source->CloseEquation(); });
    const HyxMathFunctionX *u, *v;
    source->GetGlobalEquation(u, v);
    return CreatePCurveEquation(u, v, hasLength ? limits : maximal, maximal, source->GetSurface());
  });
}

// Edge curves

HyxSimCurve* HyxGeoFactoryProtected::CreateSimCurve(HyxSimCurve* source) {
  return CopyOf(source, *this, [&] {
    std::vector<const HyxMapX*> mappings = MappingsOf(*source);
    return CreateSimCurveBasic(static_cast<int>(mappings.size()), mappings.data(), source->GetTolerance());
  });
}

HyxMergedCurve* HyxGeoFactoryProtected::CreateMergedCurve(HyxMergedCurve* source) {
  return CopyOf(source, *this, [&] {
    std::vector<const HyxMapX*> mappings = MappingsOf(*source);
    return CreateMergedCurveBasic(static_cast<int>(mappings.size()), mappings.data(), source->GetMaxGap());
  });
}

// NURBS geometry

HyxNurbsCurve* HyxGeoFactoryProtected::CreateNurbsCurve(HyxNurbsCurve* source) {
  return CopyOf(source, *this, [&] {
    HyxMathSetOfPoints points(source->GetNumberOfControlPoints());
    for (int i = 0; i < points.GetNumberOfPoints(); ++i) {
      HyxMathPoint point;
      source->GetOneControlPoint(i + 1, point);
      points.SetPoint(i, point);
    }
    return CreateNurbsCurve(HyxRequired(source->GetKnotVector()), source->IsRational(), points,
                            WeightsOf(*source).data(), HyxParameterizationNew);
  });
}

HyxPNurbs* HyxGeoFactoryProtected::CreatePNurbs(HyxPNurbs* source) {
  return CopyOf(source, *this, [&] {
    std::vector<double> uvPairs;
    for (int i = 1; i <= source->GetNumberOfControlPoints(); ++i) {
      HyxSurParam point;
      source->GetOneControlPoint(i, point);
      uvPairs.insert(uvPairs.end(), {point.GetParamU(), point.GetParamV()});
    }
    HyxKnotVector knots = HyxLenientCopy(HyxRequired(source->GetKnotVector()));
    return CreatePNurbs(knots, source->IsRational(), uvPairs.data(), WeightsOf(*source).data(), source->GetSurface(),
                        HyxParameterizationNew);
  });
}

HyxNurbsSurface* HyxGeoFactoryProtected::CreateNurbsSurface(HyxNurbsSurface* source) {
  return CopyOf(source, *this, [&] {
    const HyxKnotVector& u = HyxRequired(source->GetKnotVectorU());
    const HyxKnotVector& v = HyxRequired(source->GetKnotVectorV());
    HyxMathGridOfPoints points(u.GetNumberOfControlPoints(), v.GetNumberOfControlPoints());
    std::vector<double> weights;
    for (int i = 0; i < points.GetNumberOfRows(); ++i) {
      for (int j = 0; j < points.GetNumberOfColumns(); ++j) {
        HyxMathPoint point;
        source->GetOneControlPoint(i + 1, j + 1, point);
        points.SetPoint(i, j, point);
        weights.push_back(source->GetOneWeight(i + 1, j + 1));
      }
    }
    return CreateNurbsSurface(u, v, source->IsRational(), points, weights.data(), HyxParameterizationNew);
  });
}

// Bezier curves and splines

// The parameters of a Bezier curve grow with the scale of the model. So its limits are carried over in proportion.
HyxBezierCurve* HyxGeoFactoryProtected::CreateBezierCurve(HyxBezierCurve* source) {
  std::vector<int> degrees(HyxRequired(source).GetNumberOfComponent());
  for (size_t i = 0; i < degrees.size(); ++i) degrees[i] = source->GetDegree(static_cast<int>(i) + 1);
  std::vector<HyxMathPoint> points(source->GetNumberOfControlPoints());
  for (size_t i = 0; i < points.size(); ++i) source->GetOneControlPoint(static_cast<int>(i) + 1, points[i]);
  HyxBezierCurve* const copy = CreateBezierCurveBasic(static_cast<int>(points.size()), static_cast<int>(degrees.size()),
                                                      degrees.data(), points.data());
  HyxRemoveOnError(*this, copy, [&] { MapCrvLimits(source, copy); });
  return copy;
}

HyxSplineCurve* HyxGeoFactoryProtected::CreateSplineCurve(HyxSplineCurve* source) {
  return CopyOf(source, *this, [&] {
    SplineNodes nodes(*source, 3);
    for (int i = 0; i < std::ssize(nodes.knots); ++i) {
      HyxMathPoint point;
      HyxMathVector first;
      source->GetPointAndTangent(i + 1, point, first);
      const HyxMathVector second = source->EvalSecondDeriv(source->CreateParam(nodes.knots[i]));
      nodes.Add(&point.x, &first.x, &second.x);
    }
    return nodes.isQuintic ? CreateSplineCurve(&nodes.params, &nodes.values, &nodes.first, &nodes.second, 0, 1, 2)
                           : CreateSplineCurve(&nodes.values, nodes.knots.data());
  });
}

HyxPSpline* HyxGeoFactoryProtected::CreatePSpline(HyxPSpline* source) {
  return CopyOf(source, *this, [&] {
    SplineNodes nodes(*source, 2);
    for (int i = 0; i < std::ssize(nodes.knots); ++i) {
      HyxSurParam position;
      HyxMathVector2D first, second;
      source->GetPointAndTangent(i + 1, position, first);
      source->Eval(source->CreateParam(nodes.knots[i]), HyxCrvEvalCommand::EvalSecondDerivative, nullptr, nullptr,
                   &second);
      const HyxMathPoint2D point = position.GetParams();
      nodes.Add(&point.x, &first.x, &second.x);
    }
    HyxSurface* const support = source->GetSurface();
    return nodes.isQuintic ? CreatePSpline(&nodes.params, &nodes.values, &nodes.first, &nodes.second, 0, 1, support)
                           : CreatePSpline(&nodes.values, nodes.knots.data(), support);
  });
}

// Planes and elementary surfaces

HyxPlane* HyxGeoFactoryProtected::CreatePlane(HyxPlane* source) {
  const auto create = [&] { return CreatePlane(source->GetAxis()); };
  return CopyOf(source, *this, create, [&](const HyxPlane& copy) { CheckEnds(*source, copy); });
}

HyxSphere* HyxGeoFactoryProtected::CreateSphere(HyxSphere* source) {
  return CopyOf(source, *this, [&] {
    const double start = NaturalCorners(*source).low.x;
    return CreateSphere(source->GetAxis(), source->GetRadius(), start, start + Hyx2PI, -HyxPIBY2, HyxPIBY2);
  });
}

HyxCylinder* HyxGeoFactoryProtected::CreateCylinder(HyxCylinder* source) {
  return CopyOf(source, *this, [&] {
    const double start = NaturalCorners(*source).low.x;
    return CreateCylinder(source->GetAxis(), source->GetRadius(), start, start + Hyx2PI, 0, GetInfinite());
  });
}

HyxCone* HyxGeoFactoryProtected::CreateCone(HyxCone* source) {
  const auto create = [&] {
    const double start = NaturalCorners(*source).low.x;
    const double awayFromApex = std::copysign(GetInfinite(), source->GetSemiAngle());
    return CreateCone(source->GetAxis(), source->GetSemiAngle(), source->GetStartRadius(), start, start + Hyx2PI,
                      std::min(awayFromApex, 0.0), std::max(awayFromApex, 0.0));
  };
  return CopyOf(source, *this, create, [&](HyxCone& copy) {
    copy.SetUScale(source->GetUScale());
    copy.SetVScale(source->GetVScale());
    copy.SetVShift(source->GetVShift());
    copy.SetDilation(source->GetDilation());
  });
}

// The part of a torus that crosses its axis may begin below -2 pi, where no creation can, but always contains that
// angle.
HyxTorus* HyxGeoFactoryProtected::CreateTorus(HyxTorus* source) {
  const auto create = [&] {
    const auto [low, high] = NaturalCorners(*source);
    return CreateTorus(source->GetAxis(), source->GetMajorRadius(), low.x, low.x + Hyx2PI, source->GetMinorRadius(),
                       std::max(low.y, -Hyx2PI), high.y);
  };
  return CopyOf(source, *this, create, [&](HyxTorus& copy) {
    copy.SetUScale(source->GetUScale());
    copy.SetVScale(source->GetVScale());
    copy.SetVShift(source->GetMaxLimits().GetStartParam().GetParamV() / source->GetVScale());
  });
}

// Surfaces on other geometry

HyxTabulatedCylinder* HyxGeoFactoryProtected::CreateTabulatedCylinder(HyxTabulatedCylinder* source) {
  return CopyOf(source, *this, [&] {
    if (IsAcrossSeam(*source)) return CloneOnSupports(source, *this);
    HyxMathDirection direction;
    source->GetDirection(direction);
    return CreateTabulatedCylinderBasic(source->GetProfile(), LargestProfile(*source), direction, 0, GetInfinite());
  });
}

// A creation takes angles for v. Once the surface has been scaled, v is no longer the angle.
HyxRevolutionSurface* HyxGeoFactoryProtected::CreateRevolutionSurface(HyxRevolutionSurface* source) {
  return CopyOf(source, *this, [&] {
    HyxMathTransformation1D toAngle;
    source->GetMappingV(toAngle);
    if (toAngle.a != 1 || IsAcrossSeam(*source)) return CloneOnSupports(source, *this);
    const double start = NaturalCorners(*source).low.y;
    HyxMathAxis axis;
    source->GetAxis(axis);
    return CreateRevolutionSurfaceBasic(source->GetProfile(), LargestProfile(*source), axis, start, start + Hyx2PI);
  });
}

HyxOffsetSurface* HyxGeoFactoryProtected::CreateOffsetSurface(HyxOffsetSurface* source) {
  return CopyOf(source, *this, [&] {
    HyxSurface* const base = source->GetSurface();
    return CreateOffsetSurface(source->GetOffset(), base, base->GetMaxLimits());
  });
}

HyxProcOffsetSurface* HyxGeoFactoryProtected::CreateProcOffsetSurface(HyxProcOffsetSurface* source) {
  return CopyOf(source, *this, [&] {
    HyxSurface* const base = source->GetSurface();
    return CreateProcOffsetSurface(source->GetOffset(), base, base->GetMaxLimits());
  });
}

// The curves that are extracted reach as far as the source does in u. So only the limits in v remain to be set.
HyxRuledSurface* HyxGeoFactoryProtected::CreateRuledSurface(HyxRuledSurface* source) {
  HyxGeoFactory& implicit = HyxRequired(GetImplicitGeoFactory());
  HyxCurve *first, *second;
  double firstV, secondV;
  HyxRequired(source).ExtractProfiles(&implicit, first, firstV, second, secondV);

  HyxRuledSurface* copy = nullptr;
  const auto create = [&] {
    const auto [lowV, highV] = std::minmax(firstV, secondV);
    copy = &HyxRequired(CreateRuledSurfaceBasic(first, firstV, lowV, second, secondV, highV));
  };
  const auto removeCurves = [&] {   // those that the copy stands on stay as long as that
    HyxForEachDespiteErrors(std::array{first, second}, [&](HyxCurve* curve) { implicit.Remove(curve); });
  };
  HyxDoThenAlways(create, removeCurves);

  HyxRemoveOnError(*this, copy, [&] {
    const double startV = source->GetStartLimit().GetParamV(), endV = source->GetEndLimit().GetParamV();
    copy->SetLimits({copy->CreateParam(copy->GetStartLimit().GetParamU(), startV),
                     copy->CreateParam(copy->GetEndLimit().GetParamU(), endV), HyxVerificationOff});
  });
  return copy;
}

// Sweeps, drafts and generic fillets

HyxSweepSurface* HyxGeoFactoryProtected::CreateSweepSurface(HyxSweepSurface* source) {
  return CopyOf(source, *this, [&] { return CreateSweepSurface(source->GetNurbsSurface()); });
}

HyxCircularSweep* HyxGeoFactoryProtected::CreateCircularSweep(HyxCircularSweep* source) {
  return CopyOf(source, *this, [&] {
    const std::unique_ptr<HyxMathSetOfPointsNDWithVectors> points(source->CreateSetOfPoints());
    return CreateCircularSweep(points.get(), HyxRequired(source->GetKnotVectorU()).Knots().data());
  });
}

HyxDraftSurface* HyxGeoFactoryProtected::CreateDraftSurface(HyxDraftSurface* source) {
  return CopyOf(source, *this, [&] { return CreateDraftSurfaceBasic(&HyxRequired(source->GetDefinition())); });
}

HyxGenericFillet* HyxGeoFactoryProtected::CreateGenericFillet(HyxGenericFillet* source) {
  HyxMathSetOfPointsND params(1, 0), values(10, 0), first(10, 0), second(10, 0);
  HyxRequired(source).GetData(params, values, first, second);
  return CreateGenericFillet(&params, &values, &first, &second, 0, 3, 6, 9, nullptr);
}

// Clouds of points

HyxCloudOfPoints* HyxGeoFactoryProtected::CreateCloudOfPoints(HyxCloudOfPoints* source) {
  if (!source) HyxQelnull();
  HyxGeoMeshFactory& meshes = GetMeshes("CreateCloudOfPointsBasic");   // first, as it takes the copied sets over
  std::vector<std::unique_ptr<HyxMathSetOfPointsND>> copies(source->GetNumberOfSets());
  for (size_t i = 0; i < copies.size(); ++i)
    copies[i] = std::make_unique<HyxMathSetOfPointsND>(HyxRequired(source->GetSet(static_cast<int>(i))));
  const double value = source->GetValue();
  HyxListPtrHyxMathSetOfPointsND sets(static_cast<int>(copies.size()));
  for (auto& copy : copies) sets.Append(copy.release());
  return meshes.CreateCloudOfPoints(sets, value);
}

// Orientables and laws

HyxOrientable* HyxGeoFactoryProtected::CreateOrientable(HyxOrientable* source) {
  if (!source) HyxQelnull();
  return CreateOrientable(source->GetGeometry(), source->GetOrientation());
}

HyxSTypeLaw* HyxGeoFactoryProtected::CreateSTypeLaw(HyxSTypeLaw* source) {
  return HyxRequired(source).Copy(GetGeoFactory());
}

// Limits

void HyxGeoFactoryProtected::MapCrvLimits(const HyxCurve* source, HyxCurve* target) {
  if (!source || !target) HyxQelnull();
  HyxCrvLimits limits;
  target->GetMaxLimits().GetEquivalentLimits(source->GetMaxLimits(), source->GetLimits(), limits);
  target->SetLimits(limits);
}

void HyxGeoFactoryProtected::MapSurLimits(const HyxSurface* source, HyxSurface* target) {
  if (!source || !target) HyxQelnull();
  const HyxSurLimits from = source->GetMaxLimits(), to = target->GetMaxLimits();
  HyxSurParam start, end;
  to.GetEquivalentParam(from, source->GetStartLimit(), start);
  to.GetEquivalentParam(from, source->GetEndLimit(), end);
  target->SetLimits({start, end, HyxVerificationOn});
}

// The kinds that only a transformation manager copies

namespace {

template <class Kind> Kind* CopyByManager(HyxGeoFactory* factory, Kind* source) {
  HyxRequired(source);
  if (!factory) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputType, "Original");
  HyxTransfoManager manager(HyxMathTransformation(), factory, HyxTransfoManager::SingleDuplicate, nullptr);
  manager.Add(source);
  manager.Run();
  return static_cast<Kind*>(manager.ReadImage(source));
}

}

#define HYX_COPIED_BY_MANAGER(Kind)                                                                                    \
  Hyx##Kind* HyxGeoFactoryProtected::Create##Kind(Hyx##Kind* source) { return CopyByManager(GetGeoFactory(), source); }
HYX_COPIED_BY_MANAGER(FilletSurface)
HYX_COPIED_BY_MANAGER(ChamferSurface)
HYX_COPIED_BY_MANAGER(GenericRuledSurface)
HYX_COPIED_BY_MANAGER(ContactCurve)
HYX_COPIED_BY_MANAGER(LinearTransfoSurface)
HYX_COPIED_BY_MANAGER(NonLinearTransfoSurface)
#undef HYX_COPIED_BY_MANAGER

// Geometry of any kind

// The kinds that Clone copies. A point on an edge curve is a point on a curve too, and so must stand before that.
// clang-format off
#define HYX_CLONED_KINDS(kind)                                                                           \
  kind(PointOnEdgeCurve) kind(PointOnCurve) kind(PointOnSurface) kind(CartesianPoint) kind(MacroPoint)   \
  kind(Line) kind(Circle) kind(Ellipse) kind(NurbsCurve) kind(SplineCurve)                               \
  kind(PLine) kind(PCircle) kind(PEllipse) kind(PCurveEquation) kind(PNurbs) kind(PSpline)               \
  kind(SimCurve) kind(MergedCurve) kind(ContactCurve)                                                    \
  kind(Plane) kind(Cylinder) kind(Cone) kind(Sphere) kind(Torus) kind(TabulatedCylinder)                 \
  kind(RevolutionSurface) kind(OffsetSurface) kind(SweepSurface) kind(CircularSweep) kind(GenericFillet) \
  kind(FilletSurface) kind(DraftSurface) kind(ChamferSurface) kind(NurbsSurface) kind(RuledSurface)      \
  kind(GenericRuledSurface)                                                                              \
  kind(CloudOfPoints)
// clang-format on

HyxGeometry* HyxGeoFactoryProtected::Clone(const HyxGeometry* given) {
  HyxGeometry& source = HyxRequired(const_cast<HyxGeometry*>(given));
#define HYX_CLONE(Kind)                                                                                                \
  if (source.IsATypeOf(Hyx##Kind##Type)) return Create##Kind(static_cast<Hyx##Kind*>(&source));
  HYX_CLONED_KINDS(HYX_CLONE)
#undef HYX_CLONE
  HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputType, "Original");
}

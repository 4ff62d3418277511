/*
 * Builds classes that stand between the callers of an abstract interface and the object that does
 * the work. A call on the interface runs a forwarder, which fetches the object with GetObject and
 * calls the function of the same name there. The adapters of one interface form a single line of
 * inheritance: HyxCircleAdapter on HyxCircle derives from the conic, curve, geometry,
 * HyxIQelObject and HyxIQelUnknown adapters in turn, and the last of these derives from HyxCircle
 * itself. So all the levels override functions of the same interface and share one object pointer,
 * which the constructor ties before an operation can be called.
 */
#pragma once
#include "HyxBezierCurve.h"
#include "HyxCartesianPoint.h"
#include "HyxCircle.h"
#include "HyxCircularSweep.h"
#include "HyxCloudOfPoints.h"
#include "HyxCone.h"
#include "HyxCylinder.h"
#include "HyxDraftSurface.h"
#include "HyxEllipse.h"
#include "HyxFilletSurface.h"
#include "HyxForward.h"
#include "HyxGenericFillet.h"
#include "HyxGenericRuledSurface.h"
#include "HyxHelix.h"
#include "HyxHyperbola.h"
#include "HyxIQelSession.h"
#include "HyxLine.h"
#include "HyxMacroPoint.h"
#include "HyxNurbsCurve.h"
#include "HyxNurbsSurface.h"
#include "HyxOffsetSurface.h"
#include "HyxOrientable.h"
#include "HyxPCircle.h"
#include "HyxPEllipse.h"
#include "HyxPLine.h"
#include "HyxPNurbs.h"
#include "HyxPSpline.h"
#include "HyxParabola.h"
#include "HyxPlane.h"
#include "HyxPointOnEdgeCurve.h"
#include "HyxPointOnSurface.h"
#include "HyxProcCurve.h"
#include "HyxProcOffsetSurface.h"
#include "HyxRevolutionSurface.h"
#include "HyxRuledSurface.h"
#include "HyxSTypeLaw.h"
#include "HyxSimCurve.h"
#include "HyxSpecSurface.h"
#include "HyxSphere.h"
#include "HyxSplineCurve.h"
#include "HyxSweepSurface.h"
#include "HyxTabulatedCylinder.h"
#include "HyxTorus.h"
#include "HyxTrimmedPCurve.h"
#include "HyxUserGeometry.h"

// Adapters are interfaces that forward to an object. HyxCurveAdapter<HyxCurve, HyxCurveImpl> is a HyxCurve whose
// operations call the functions of a HyxCurveImpl that have the same names and arguments. Each interface that declares
// operations has an adapter. One that declares none takes the adapter of its base, as in
// HyxSurfaceAdapter<HyxProcSurface, ...>. Where an operation should do more than forward, a class derived from the
// adapter overrides it.
//
// Some questions have two forms, such as HyxCrvLimits GetLimits() and void GetLimits(HyxCrvLimits&). The object needs
// only the form that writes its answer. The classes that are returned by value must be complete where an adapter is
// used.

// The forwarders of an adapter hide the overloads that a derived interface adds. That is harmless, because an adapter
// is only called through its interface.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Woverloaded-virtual"

// The base of all adapters.
template <class Interface, class Object> class HyxIQelUnknownAdapter : public Interface {
public:
  // The adapter ends with its object. An `embedded` one lies inside the object, which must end it itself.
  explicit HyxIQelUnknownAdapter(Object* object, bool embedded = false) { this->Tie(object, embedded); }

  // The object answers for its own type, so the adapter keeps no type that could get out of step
  // with it. The call is bound when the template is compiled: the object needs no common base
  // class and no virtual function, only an IsATypeOf that accepts an unsigned and whose result
  // converts to int. An object class without one stops the compilation where the adapter is used,
  // rather than failing at run time. The same holds for the other forwarders.
  int IsATypeOf(unsigned type) const override { return GetObject()->IsATypeOf(type); }
  // The pointer is handed on as it comes, null included. The forwarder adds no check and takes no
  // reference, so whatever the object's function promises about the lifetime of the result is also
  // what a caller of the interface gets. The object may answer with a pointer to a class derived
  // from HyxQelObject, but that class must then be complete here, or the conversion on return
  // doesn't compile.
  HyxQelObject* IsQelKb() const override { return GetObject()->IsQelKb(); }
  // Only this side is replaced by its object; the other argument stays an interface pointer. With
  // adapter a on object p and adapter b on object q, a->IsSameTypeAs(b) becomes
  // p->IsSameTypeAs(b), not p->IsSameTypeAs(q). The object's function must therefore question the
  // other through its interface, for example with IsATypeOf, which an adapter sends on to q. It
  // must not cast the argument to its own class, since an adapter is a separate class from its
  // object. A null argument reaches the object as well.
  int IsSameTypeAs(HyxIQelUnknown* other) const override { return GetObject()->IsSameTypeAs(other); }
  // The answer is a reference, so nothing is copied, and the object's own function has to return a
  // reference too. If it returned a tolerance by value, the reference would be bound to a
  // temporary that ends with this call. The adapter doesn't prolong the life of the tolerance: a
  // caller may use the reference only as long as what the object refers to exists. Each call asks
  // the object again, so nothing is cached here.
  const HyxTolerance& GetToleranceObject() const override { return GetObject()->GetToleranceObject(); }

protected:
  // The cast is not checked at run time, so _Impl must point to an Object whenever a forwarder
  // runs. The result is a pointer to a non-const Object although this function is const: a const
  // operation of the interface can thus call a function of the object that isn't const. Classes
  // derived from an adapter also reach their object through here when they override an operation.
  // As Interface is a template parameter, the compiler looks for _Impl in that base only when it
  // is written with this->; a derived template needs the same for GetObject.
  Object* GetObject() const { return static_cast<Object*>(this->_Impl); }
};

// HYX_ADAPTER(Class, Base, operations) defines ClassAdapter, derived from BaseAdapter. The operations are listed by the
// number of their arguments. For a question with two forms, that is the number of the form that returns its answer.
// clang-format off
HYX_ADAPTER(HyxIQelObject, HyxIQelUnknown,
  HYX_CONST(0, IsModifiable, GetPersistentTag, IsExplicit, HasBeenCompletedAsNoMoreModifiable, HasBeenLoaded)
  HYX_CONST(1, GetUseCount, Clone, GetImplementQel, IsImplementQelRemoved)
  HYX_CONST(2, GetContainer, GetAttribute)
  HYX_NONCONST(0, Check, SetExplicit, DeleteAllAttribute)
  HYX_NONCONST(1, SetMode, PutAttribute, GetAttribute, ReleaseAttribute, CompletedFreeze, GetAllLinks, DeleteAttribute)
  HYX_NONCONST(2, GetListAttribute, GetNextAttribute, HyxAddRefFrom, HyxReleaseFrom)
  HYX_NONCONST(3, Completed)
  HYX_NONCONST(4, PutAttribute, GetLinks))
HYX_ADAPTER(HyxGeometry, HyxIQelObject,
  HYX_BOTH_FORMS(0, GetBoundingBox)
  HYX_CONST(1, GetAdvancedBoundingBox, IsAdvancedBoundingBoxTypeAvailable)
  HYX_CONST(2, IsDeepConfused)
  HYX_NONCONST(1, Move3D, CloneAndMove3D, ApplyTransformation))
HYX_ADAPTER(HyxUserGeometry, HyxGeometry, HYX_CONST(0, GetGeometry) HYX_NONCONST(1, SetGeometry))
HYX_ADAPTER(HyxOrientable, HyxGeometry, HYX_CONST(0, GetGeometry, GetOrientation))
HYX_ADAPTER(HyxCloudOfPoints, HyxGeometry, HYX_CONST(0, GetNumberOfSets, GetValue) HYX_CONST(1, GetSet))
HYX_ADAPTER(HyxLaw, HyxGeometry, HYX_CONST(0, GetContinuity, GetFunction) HYX_CONST(2, GetRange))
HYX_ADAPTER(HyxSTypeLaw, HyxLaw, HYX_CONST(1, Copy))
HYX_ADAPTER(HyxPoint, HyxGeometry,
  HYX_BOTH_FORMS(0, GetMathPoint)
  HYX_CONST(0, GetX, GetY, GetZ)
  HYX_CONST(3, GetCoord)
  HYX_NONCONST(2, PropagateQuery))
HYX_ADAPTER(HyxCartesianPoint, HyxPoint, HYX_NONCONST(1, SetX, SetY, SetZ) HYX_NONCONST(3, SetCoord))
HYX_ADAPTER(HyxPointOnCurve, HyxPoint, HYX_CONST(0, GetCurve) HYX_CONST(1, GetParam))
HYX_ADAPTER(HyxPointOnEdgeCurve, HyxPointOnCurve,
  HYX_CONST(0, GetEdgeCurve, GetNumberOfCurves)
  HYX_CONST(2, GetParam)
  HYX_CONST(3, GetCurveAndParam)
  HYX_NONCONST(2, Add))
HYX_ADAPTER(HyxPointOnSurface, HyxPoint, HYX_CONST(0, GetSurface) HYX_CONST(1, GetParam))
HYX_ADAPTER(HyxMacroPoint, HyxPoint,
  HYX_CONST(0, GetNumberOfPoints)
  HYX_CONST(1, GetPoint, IsContaining)
  HYX_NONCONST(1, Append))
HYX_ADAPTER(HyxCurve, HyxGeometry,
  HYX_BOTH_FORMS(0, GetLimits, GetMaxLimits, GetStartLimit, GetEndLimit)
  HYX_BOTH_FORMS(1, GetInternalMaxLimits, GetInternalLimits, GetInternalMaxBoundingBox, GetInternalBoundingBox)
  HYX_CONST(0, GetKnotVector, Lock, Unlock, IsClosed, GetMathCurve, HasMathCurve, GetParamReference,
               GetNumberOfComponent, GetOwner, OpenEquation, CloseEquation)
  HYX_CONST(1, CreateParam, IsContaining, EvalPoint, EvalFirstDeriv, EvalSecondDeriv, EvalThirdDeriv,
               GetNaturalParamFromParam)
  HYX_CONST(2, IsInvariant, GetBox, GetGeometricRep, GetParam, GetParamFromNaturalParam, GetAdvancedBox)
  HYX_CONST(3, Eval, CreateParam, GetGlobalEquation, IsConfused, GetParam)
  HYX_CONST(4, Eval, GetEquation, CreateProjection)
  HYX_CONST(5, Eval)
  HYX_CONST(6, Eval)
  HYX_NONCONST(1, SetLimits)
  HYX_NONCONST(3, PropagateQuery)
  // CreateParam has two forms with two arguments, which their number can't tell apart.
  HYX_RESULT(1, CreateParam) CreateParam(const double& local, const int& arc) const override {
    // The type of the second argument picks the function of the object: an int leads to the form
    // that returns a parameter, a HyxCrvParam to the one below, which fills it in. Both names must
    // stay in the object, or one of the two calls doesn't compile. HYX_RESULT stands where the
    // return type belongs. These functions are text inside the argument of HYX_ADAPTER, and the
    // preprocessor lets parentheses protect a comma but not braces, so a body written here should
    // have no comma outside parentheses.
    return this->GetObject()->CreateParam(local, arc);
  }
  void CreateParam(double global, HyxCrvParam& param) const override { this->GetObject()->CreateParam(global, param); })
HYX_ADAPTER(HyxProcCurve, HyxCurve, HYX_CONST(0, GetCurve, GetDefinition))
HYX_ADAPTER(HyxHelix, HyxCurve, HYX_CONST(1, GetLaw))
HYX_ADAPTER(HyxLine, HyxCurve,
  HYX_BOTH_FORMS(0, GetOrigin, GetDirection)
  HYX_NONCONST(1, SetOrigin, SetDirection, Set)
  HYX_NONCONST(2, Set))
HYX_ADAPTER(HyxConic, HyxCurve,
  HYX_BOTH_FORMS(0, GetOrigin)
  HYX_CONST(0, GetAxis, GetEccentricity)
  HYX_CONST(1, GetSupport)
  HYX_NONCONST(1, SetOrigin))
HYX_ADAPTER(HyxCircle, HyxConic,
  HYX_CONST(0, GetRadius, GetStartAngle, GetEndAngle)
  HYX_NONCONST(1, SetRadius)
  HYX_NONCONST(4, Set))
HYX_ADAPTER(HyxEllipse, HyxConic, HYX_CONST(0, GetMajorRadius, GetMinorRadius, GetStartAngle, GetEndAngle))
HYX_ADAPTER(HyxParabola, HyxConic, HYX_CONST(0, GetFocal))
HYX_ADAPTER(HyxHyperbola, HyxConic, HYX_CONST(0, GetMajorRadius, GetMinorRadius))
HYX_ADAPTER(HyxNurbsCurve, HyxCurve,
  HYX_CONST(0, IsRational, GetNumberOfControlPoints)
  HYX_CONST(1, GetOneWeight)
  HYX_CONST(2, GetOneControlPoint)
  HYX_NONCONST(2, SetOneControlPoint)
  HYX_NONCONST(5, SetDefinition))
HYX_ADAPTER(HyxBezierCurve, HyxCurve,
  HYX_CONST(0, GetNumberOfControlPoints)
  HYX_CONST(1, GetDegree)
  HYX_CONST(2, GetOneControlPoint))
HYX_ADAPTER(HyxSplineCurve, HyxCurve, HYX_CONST(3, GetPointAndTangent))
HYX_ADAPTER(HyxPCurve, HyxCurve,
  HYX_CONST(0, GetSurface)
  HYX_CONST(2, GetGlobalEquation, GetBoundingBoxUV, IsInvariant)
  HYX_CONST(3, GetEquation, Create3DCurve)
  HYX_CONST(6, Eval)
  HYX_NONCONST(1, SetSurface))
HYX_ADAPTER(HyxPLine, HyxPCurve, HYX_CONST(0, GetIsoParameter) HYX_CONST(1, GetStart, GetEnd))
HYX_ADAPTER(HyxPCircle, HyxPCurve, HYX_CONST(0, GetRadius, GetStartAngle, GetEndAngle) HYX_CONST(1, GetCenter))
HYX_ADAPTER(HyxPEllipse, HyxPCurve,
  HYX_CONST(0, GetMajorRadius, GetMinorRadius, GetAxisAngle, GetStartAngle, GetEndAngle)
  HYX_CONST(1, GetCenter))
HYX_ADAPTER(HyxPNurbs, HyxPCurve,
  HYX_CONST(0, IsRational, GetNumberOfControlPoints)
  HYX_CONST(1, GetOneWeight)
  HYX_CONST(2, GetOneControlPoint)
  HYX_NONCONST(2, SetOneControlPoint)
  HYX_NONCONST(6, SetDefinition))
HYX_ADAPTER(HyxPSpline, HyxPCurve, HYX_CONST(3, GetPointAndTangent))
HYX_ADAPTER(HyxTrimmedPCurve, HyxPCurve, HYX_CONST(0, GetPCurve))
HYX_ADAPTER(HyxEdgeCurve, HyxCurve,
  HYX_CONST(0, GetRefCurve, GetMaxGap)
  HYX_CONST(1, Next, GetRelativeOrientation, GetMapping)
  HYX_CONST(5, GetEquivalentParam)
  HYX_CONST(7, CreateParamMap))
HYX_ADAPTER(HyxSimCurve, HyxEdgeCurve, HYX_CONST(0, GetTolerance))
HYX_ADAPTER(HyxSurface, HyxGeometry,
  HYX_BOTH_FORMS(0, GetStartLimit, GetEndLimit, GetLimits, GetMaxLimits)
  HYX_BOTH_FORMS(1, EvalPoint, EvalNormal)
  HYX_BOTH_FORMS(2, GetInternalLimits, GetInternalMaxLimits, GetInternalBoundingBox, GetInternalMaxBoundingBox)
  HYX_CONST(0, IsClosedU, IsClosedV, GetKnotVectorU, GetKnotVectorV, Lock, Unlock, IsLinear, IsCircular,
               GetGeometricRep, GetOrientation, GetParamReference, GetNumberOfComponent, GetImplicitEquation,
               HasImplicitEquation, OpenEquation, CloseEquation)
  HYX_CONST(1, GetMappingU, GetMappingV, GetDirBox)
  HYX_CONST(2, GetBox, IsInvariant, CreateParam, GetMathCurve, HasMathCurve, GetParam, Compare, GetNumberOfComponent,
               GetAdvancedBox)
  HYX_CONST(3, EvalFirstDeriv, EvalLocal, ExtractIsoParametricCurve, IsConfused, CreateParam, GetGlobalEquation,
               GetParam, GetInternalDirBox, GetInternalMaxAdvancedBoundingBox)
  HYX_CONST(4, EvalSecondDeriv, CreateParam, CreateOffset)
  HYX_CONST(5, EvalThirdDeriv, EvalMultiple, CreateParam, GetEquation, GetParamOnIsopar, Eval)
  HYX_NONCONST(1, SetLimits, SetOrientation)
  HYX_NONCONST(3, PropagateQuery))
HYX_ADAPTER(HyxPlane, HyxSurface,
  HYX_BOTH_FORMS(0, GetAxis)
  HYX_CONST(2, GetNormal)
  HYX_CONST(3, GetAxis)
  HYX_NONCONST(1, SetAxis))
HYX_ADAPTER(HyxElementarySurface, HyxSurface,
  HYX_BOTH_FORMS(0, GetAxis)
  HYX_CONST(4, GetAxis)
  HYX_NONCONST(1, SetOrigin))
HYX_ADAPTER(HyxSphere, HyxElementarySurface,
  HYX_CONST(0, GetRadius, GetParallelStartAngle, GetParallelEndAngle, GetMeridianStartAngle, GetMeridianEndAngle)
  HYX_NONCONST(1, SetRadius)
  HYX_NONCONST(6, Set))
HYX_ADAPTER(HyxCylinder, HyxElementarySurface,
  HYX_CONST(0, GetRadius, GetStartAngle, GetEndAngle, GetStartLength, GetEndLength)
  HYX_CONST(5, GetCylinderParam)
  HYX_NONCONST(1, SetRadius)
  HYX_NONCONST(2, SetAngle, SetLength)
  HYX_NONCONST(5, SetCylinderParam))
HYX_ADAPTER(HyxCone, HyxElementarySurface,
  HYX_BOTH_FORMS(0, GetApex)
  HYX_CONST(0, GetSemiAngle, GetStartRadius, GetStartAngle, GetEndAngle, GetStartRuleLength, GetEndRuleLength,
               GetConeAngle, GetUScale, GetVScale, GetVShift, GetDilation)
  HYX_CONST(1, GetRadiusAtV)
  HYX_NONCONST(1, SetSemiAngle, SetRadius, SetUScale, SetVScale, SetVShift, SetDilation)
  HYX_NONCONST(2, SetLength)
  HYX_NONCONST(7, Set))
HYX_ADAPTER(HyxTorus, HyxElementarySurface,
  HYX_CONST(0, GetMajorRadius, GetMajorStartAngle, GetMajorEndAngle, GetMinorRadius, GetMinorStartAngle,
               GetMinorEndAngle, GetUScale, GetVScale)
  HYX_NONCONST(1, SetUScale, SetVScale, SetVShift))
HYX_ADAPTER(HyxNurbsSurface, HyxSurface,
  HYX_CONST(0, IsRational)
  HYX_CONST(2, GetOneWeight)
  HYX_CONST(3, GetOneControlPoint)
  HYX_NONCONST(5, Extrapol)
  HYX_NONCONST(6, SetDefinition))
HYX_ADAPTER(HyxSpecSurface, HyxSurface, HYX_CONST(0, GetDefinition))
HYX_ADAPTER(HyxSurfaceOnSurface, HyxSurface, HYX_CONST(0, GetSurface))
HYX_ADAPTER(HyxOffsetSurface, HyxSurfaceOnSurface, HYX_CONST(0, GetOffset))
HYX_ADAPTER(HyxProcOffsetSurface, HyxSurfaceOnSurface, HYX_CONST(0, GetOffset))
HYX_ADAPTER(HyxProfileSurface, HyxSurface, HYX_CONST(0, GetProfile) HYX_CONST(1, GetProfileLimits, GetProfileMapping))
HYX_ADAPTER(HyxTabulatedCylinder, HyxProfileSurface, HYX_CONST(0, GetStart, GetEnd) HYX_CONST(1, GetDirection))
HYX_ADAPTER(HyxRevolutionSurface, HyxProfileSurface, HYX_CONST(0, GetStartAngle, GetEndAngle) HYX_CONST(1, GetAxis))
HYX_ADAPTER(HyxRuledSurface, HyxSurface, HYX_CONST(5, ExtractProfiles))
HYX_ADAPTER(HyxFilletSurface, HyxSurface, HYX_CONST(0, IsRadiusConstant, GetReferenceSurface) HYX_CONST(1, GetRadius))
HYX_ADAPTER(HyxGenericRuledSurface, HyxSurface, HYX_NONCONST(6, Extend))
HYX_ADAPTER(HyxGenericFillet, HyxSurface, HYX_CONST(4, GetData))
HYX_ADAPTER(HyxCircularSweep, HyxSurface, HYX_CONST(0, CreateSetOfPoints))
HYX_ADAPTER(HyxSweepSurface, HyxSurface, HYX_CONST(0, GetNurbsSurface))
HYX_ADAPTER(HyxDraftSurface, HyxSurface, HYX_CONST(0, GetDefinition))
HYX_ADAPTER(HyxIQelSession, HyxIQelUnknown,
  HYX_NONCONST(1, GetImplicitAliveFactories)
  HYX_NONCONST(5, ChangeSetEvent_Idle_InitSave, ChangeSetEvent_Idle_InitOpen, ChangeSetEvent_Idle_UserExplicit,
                  ChangeSetEvent_Idle_BeforeSave, ChangeSetEvent_Idle_BeforeClose, ChangeSetEvent_Idle_BeforeUnload))
// clang-format on

#pragma GCC diagnostic pop

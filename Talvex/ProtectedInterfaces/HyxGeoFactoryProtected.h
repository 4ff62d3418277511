#pragma once
#include "HyxGeoFactory.h"
#include "HyxQelSessionTolerances.h"
#include "HyxTolerance.h"

class HyxGeoImplicitFactory;
class HyxGeoMeshFactory;
class HyxGeoPolyFactory;
class HyxQelJournalList;
class HyxQelQueryManager;
class HyxRootContainerQel;

// The creation interface of a factory. Each creator checks and normalises a definition, then hands it to one basic creation, which the concrete
// factory implements. What it creates belongs to the factory's container. Operations that HyxGeoFactory has too are explained there.
class HyxGeoFactoryProtected : public HyxBaseUnknown {
  HyxDeclareClass(HyxGeoFactoryProtected, HyxBaseUnknown)

  static HyxGeoFactoryProtected* GetFactoryProtectedInterface(HyxGeoFactory*);   // no reference added; fatal for null, or when it has none

  // Points.
  HyxCartesianPoint* CreateCartesianPoint(const HyxMathPoint& point) { return CreateCartesianPointBasic(point.x, point.y, point.z); }
  HyxCartesianPoint* CreateCartesianPoint(double x, double y, double z) { return CreateCartesianPointBasic(x, y, z); }
  HyxCartesianPoint* CreateCartesianPoint();                            // obsolete, and says so on the standard trace: the origin
  HyxCartesianPoint* CreateCartesianPoint(HyxCartesianPoint* source);   // a copy; null is fatal
  virtual HyxCartesianPoint* CreateCartesianPointBasic(double x, double y, double z) = 0;

  // NURBS geometry. All is copied, index offsets included; weights are null unless it is rational. A basic creation may ignore its last argument,
  // which tells who calls.
  HyxNurbsCurve* CreateNurbsCurve(const HyxKnotVector& knots, const int& isRational, const HyxMathSetOfPoints& points, const double* weights,
                                  HyxParameterizationOption option) {
    return CreateNurbsCurveBasic(knots, isRational, points, weights, option, 0);
  }
  HyxPNurbs* CreatePNurbs(HyxKnotVector& knots, const int& isRational, const double* uvPairs, const double* weights, HyxSurface* support,
                          HyxParameterizationOption option) {
    return CreatePNurbsBasic(knots, isRational, uvPairs, weights, support, option, 0);
  }
  HyxNurbsSurface* CreateNurbsSurface(const HyxKnotVector& u, const HyxKnotVector& v, const int& isRational, const HyxMathGridOfPoints& points,
                                      const double* weights, HyxParameterizationOption option) {
    return CreateNurbsSurfaceBasic(u, v, isRational, points, weights, option, 0);
  }
  virtual HyxNurbsCurve* CreateNurbsCurveBasic(const HyxKnotVector&, const int& isRational, const HyxMathSetOfPoints&, const double* weights,
                                               HyxParameterizationOption, int caller) = 0;
  virtual HyxPNurbs* CreatePNurbsBasic(HyxKnotVector&, const int& isRational, const double* uvPairs, const double* weights, HyxSurface*,
                                       HyxParameterizationOption, int caller) = 0;
  virtual HyxNurbsSurface* CreateNurbsSurfaceBasic(const HyxKnotVector& u, const HyxKnotVector& v, const int& isRational, const HyxMathGridOfPoints&,
                                                   const double* weights, HyxParameterizationOption, int caller) = 0;

  // The factory.
  virtual int IsATypeOf(unsigned type) const { return type == 0 || type == HyxGeoFactoryType; }
  virtual HyxGeoFactory* GetGeoFactory() const = 0;
  virtual HyxGeoFactory* GetImplicitGeoFactory() const = 0;
  virtual unsigned long HyxAddRefFrom(void* holder, bool);   // AddRef and Release; a null holder is fatal
  virtual unsigned long HyxReleaseFrom(void* holder, bool);
  virtual void PropagateQuery(HyxIQelUnknown*, HyxQelQueryManager&) {}

  // The factories of other libraries, which stay this one's; null without that library, and until one is asked for with `create`.
  virtual HyxGeoMeshFactory* GetGeoMeshFactory() = 0;
  virtual HyxGeoPolyFactory* GetGeoPolyFactory(bool create) = 0;
  virtual HyxGeoImplicitFactory* GetGeoImplicitFactory(bool create) = 0;

  // Sizes and tolerances (HyxRootSharedDataQel.h).
  virtual HyxQelScaleCategory GetScaleCategory() const = 0;
  virtual const HyxTolerance& GetToleranceObject() const = 0;
  virtual double GetResolution(HyxResolutionType = HyxResolutionC0) const = 0;
  virtual double GetIdenticalPointTolerance() const;   // obsolete, and says so: the resolution
  virtual double GetModelSize() const = 0;
  virtual double GetInfinite() const = 0;
  virtual double GetUnit() const = 0;
  virtual void SetScaleCategory(HyxQelScaleCategory) = 0;
  virtual void SetModelSize(const double&) = 0;
  virtual void SetModelSizeAndResolution(double size, bool useCurrentResolution, double factor) = 0;
  virtual void SetUnit(double metres) = 0;
  virtual HyxQelTolerancesCompatibility CompareTolerances(HyxGeoFactory* other, bool raise) const = 0;

  // Its objects.
  virtual HyxIQelObject* FindObjectFromTag(unsigned tag, unsigned type = HyxGeometryType);   // here: null, and a line on the standard trace
  virtual void FindObjectsFromTag(int count, const unsigned* tags, HyxListPtrHyxIQelObject&);
  virtual void Remove(HyxBody*, HyxTopData&) = 0;
  virtual void Remove(HyxIQelObject*, HyxQelJournalList*) = 0;
  virtual void Remove(HyxIQelObject*, HyxIQelContainer::HyxRemovingDependancies) = 0;
  virtual const HyxGeometry* GetDatum(HyxGeoFactory::HyxDatumId);   // here: internal error 0x20001
  virtual void Tass();                                              // here: only a line on the standard trace

  // Which of two was made first: 1 or 2; 0 when it can't be told, as here.
  int GetOldestElem(HyxGeometry* first, HyxGeometry* second) { return GetOldestElemBasic(first, second); }
  virtual int GetOldestElemBasic(HyxGeometry*, HyxGeometry*) { return 0; }

  virtual void AddKernelAttributeKey(int key, int value) = 0;
  virtual void RemoveKernelAttributeKey(int key) = 0;
  virtual int GetKernelAttributeKey(int index, int& value) const = 0;
  virtual int GetNbKernelAttributeKeys() const = 0;

protected:
  explicit HyxGeoFactoryProtected(HyxQelMode) {}

  void InitRootContainer();   // fills the two fields from the container that it is tied to, once; nothing without one
  [[noreturn]] void RaiseUnavailableMethod(const char* method) const;

  HyxRootContainerQel* _RootContainer = nullptr;   // the one that holds the objects; not counted
  short _Implicit = 0;                             // 1: that is the implicit companion of its own container, so it creates explicit objects
};

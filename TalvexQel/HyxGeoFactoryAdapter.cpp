/*
 * Puts an object that clients can call as a HyxGeoFactory in front of a root container. Creating
 * it also creates the HyxGeoFactoryQel behind it, so the two begin together. Creations, tag
 * searches, removals and tolerance questions go on to that factory, while the walk through the
 * children and the test for removal go straight to the container. The adapter adds no state but a
 * reference to the factory, so its answers follow whatever the factory and the container hold at
 * the time.
 */
#include "HyxAdapter.h"
#include "HyxGeoFactoryQel.h"
#include "HyxQelValidObject.h"

namespace {

// The interface that clients hold of a factory. The operations that every object has go to the container, and those of
// a factory to its HyxGeoFactoryQel.
class HyxGeoFactoryAdapter final : public HyxIQelObjectAdapter<HyxGeoFactory, HyxRootContainerQel> {
public:
  // The new factory is kept by reference and must not be deleted here: its own constructor ties it
  // to the container.
  explicit HyxGeoFactoryAdapter(HyxRootContainerQel& container)
      : HyxIQelObjectAdapter(&container), _factory(*new HyxGeoFactoryQel(container)) {}

  // Only ImplOfInterface leads to the factory. Any other value gives `_Impl`, as the general
  // operations on objects need it.
  HyxBaseUnknown* GetImpl(int which) const override {
    return which == HyxGeoFactory::ImplOfInterface ? &_factory : _Impl;
  }
  // The container is asked, not `_factory`, whether the implementation behind this interface has
  // been removed.
  int IsNull() const override { return GetObject()->IsImplementQelRemoved(HyxGeoFactoryType); }

  HyxGeoFactory* GetGeoFactory() const override { return _factory.GetGeoFactory(); }
  HyxGeoFactory* GetImplicitGeoFactory() const override { return _factory.GetImplicitGeoFactory(); }
  double GetResolution(HyxResolutionType type) const override { return _factory.GetResolution(type); }
  double GetModelSize() const override { return _factory.GetModelSize(); }
  double GetInfinite() const override { return _factory.GetInfinite(); }

  // Goes from one child of the container to the next, so a caller passes the last answer back in
  // as `previous`. Null is accepted and skips the check, since there is no object yet to go on
  // from.
  HyxGeometry* Next(HyxGeometry* previous, unsigned type) override {
    if (previous) HyxQelValidObject(previous, HyxGeometryType, this);
    // An explicit container leaves its implicit objects out of the walk. An implicit one has to
    // include them.
    const bool implicitToo = !GetObject()->IsExplicit();
    return GetObject()->GetNextChild(previous, type, implicitToo);
  }
  HyxIQelObject* FindObjectFromTag(unsigned tag, unsigned type) override {
    return _factory.FindObjectFromTag(tag, type);
  }
  void FindObjectsFromTag(int count, const unsigned* tags, HyxListPtrHyxIQelObject& objects) override {
    _factory.FindObjectsFromTag(count, tags, objects);
  }
  void Remove(HyxIQelObject* object, HyxRemovingDependancies dependancies) override {
    _factory.Remove(object, dependancies);
  }

  HyxCartesianPoint* CreateCartesianPoint(const HyxMathPoint& point) override {
    return _factory.CreateCartesianPoint(point);
  }
  HyxCartesianPoint* CreateCartesianPoint(double x, double y, double z) override {
    return _factory.CreateCartesianPoint(x, y, z);
  }
  HyxNurbsCurve* CreateNurbsCurve(const HyxKnotVector& knots, const int& isRational, const HyxMathSetOfPoints& points,
                                  const double* weights, HyxParameterizationOption option) override {
    return _factory.CreateNurbsCurve(knots, isRational, points, weights, option);
  }
  HyxNurbsSurface* CreateNurbsSurface(const HyxKnotVector& u, const HyxKnotVector& v, const int& isRational,
                                      const HyxMathGridOfPoints& points, const double* weights,
                                      HyxParameterizationOption option) override {
    return _factory.CreateNurbsSurface(u, v, isRational, points, weights, option);
  }
  HyxMacroPoint* CreateMacroPoint() override { return _factory.CreateMacroPoint(); }
  HyxPointOnEdgeCurve* CreatePointOnEdgeCurve(const HyxCurve* curve, const HyxCrvParam& param,
                                              const HyxEdgeCurve* edgeCurve) override {
    return _factory.CreatePointOnEdgeCurve(curve, param, edgeCurve);
  }
  HyxLine* CreateLine(const HyxMathPoint& origin, const HyxMathDirection& direction) override {
    return _factory.CreateLine(origin, direction);
  }
  // Two points go to CreateLineBasic, unlike an origin with a direction, which goes to the
  // CreateLine of the factory.
  HyxLine* CreateLine(const HyxMathPoint& start, const HyxMathPoint& end) override {
    return _factory.CreateLineBasic(start, end);
  }
  HyxPlane* CreatePlane(const HyxMathPlane& plane) override { return _factory.CreatePlane(plane); }
  HyxPLine* CreatePLine(const HyxSurParam& start, const HyxSurParam& end, HyxSurface* support) override {
    return _factory.CreatePLine(start, end, support);
  }

private:
  HyxGeoFactoryQel& _factory;   // the container owns it
};

}

// Each call makes a new adapter and a new HyxGeoFactoryQel, without looking for earlier ones of
// the same container.
HyxGeoFactory* HyxCreateGeoFactoryAdapter(HyxRootContainerQel& container) {
  return new HyxGeoFactoryAdapter(container);
}

#pragma once
#include "HyxGeometryImpl.h"
#include "HyxKept.h"
#include "HyxMathTransformation.h"

// Answers a view of the geometry: it looks as if the transformation had moved it, and nothing is copied. There are
// views of points, lines, circles, planes, spheres, cylinders and cones. A view has the interface of its kind, and that
// of a point is always a HyxCartesianPoint:
//
//   const HyxKept<HyxGeometry> view(GetInstance(line, transformation));
//   const HyxMathPoint movedOrigin = static_cast<HyxLine*>(view.get())->GetOrigin();
//
// The answer is null for geometry of any other kind, and null geometry is fatal. The caller releases the view.
//
// A view asks the geometry at every call, and so follows its changes. Points, derivatives and directions are moved.
// Positions, limits, radii, angles and lengths are those of the geometry itself, even under a scaling. Setters do
// nothing.
//
// A view of a curve or a surface evaluates all that the geometry does, and finds the position of a point. All other
// questions, such as for boxes and equations, are answered with 0, null or an empty value; a few of them also write a
// line on the error channel. A view belongs to no factory, and can't be the support of an object.
//
// The creators of copies (HyxGeoFactoryProtected.h) make of a view what it shows, in its full size. They raise when the
// transformation makes another kind of it, such as an ellipse of a circle. IsConfused of a geometry compares it with
// what the view shows, too.
HyxGeometry* GetInstance(const HyxGeometry*, const HyxMathTransformation&);

// The object behind such a view. GetImpl answers it:
//
//   static_cast<HyxGeometryTmp*>(view->GetImpl())->GetMatrix()
class HyxGeometryTmp : public HyxGeometryImpl {
public:
  HyxMathTransformation GetMatrix() const { return _transformation; }
  // Answers the geometry that the view shows, with a reference that the caller releases.
  HyxGeometry* GetReference() const { return HyxKeep(_reference.Get()).release(); }

  // Tells HyxQuery how to make the interfaces of all views. The library calls it at start-up.
  static void RegisterInterfaces();

  // The tolerances of a view are those of the geometry.
  const HyxTolerance& GetToleranceObject() const override { return _reference.Get()->GetToleranceObject(); }

  unsigned char IsModifiable() const override { return 1; }
  unsigned GetUseCount(HyxQelUseCountType) const override { return 0; }
  unsigned GetPersistentTag() const override { return 0; }
  HyxGeoFactory* GetContainer(unsigned char /*throwIfNone*/, HyxQelMode) const override { return nullptr; }
  void SetMode(HyxQelMode) override {}
  int IsExplicit() const override { return 0; }
  void SetExplicit() override {}
  void GetLinks(HyxListPtrHyxIQelObject&, HyxQelLinkType, HyxRawCollint* flags, HyxListValHyxString* names) override;
  void GetAllLinks(HyxListPtrHyxGeometry&) override;
  int IsImplementQelRemoved(unsigned /*kind*/) const override {
    RaiseUnavailableMethod("HyxGeometryTmp::IsImplementQelRemoved");
    return 0;
  }

  using HyxGeometryImpl::GetAttribute;
  using HyxGeometryImpl::PutAttribute;
  int PutAttribute(int /*key*/, void* /*data*/, int /*size*/, int /*keepExisting*/) override { return 0; }
  const void* GetAttribute(int /*key*/, int& size) const override {
    size = 0;
    return nullptr;
  }
  void GetNextAttribute(HyxQelAttribute* /*current*/, HyxQelAttribute*& next) override { next = nullptr; }
  int DeleteAttribute(int /*key*/) override { return 0; }
  void DeleteAllAttribute() override {}

  HyxMathBox GetBoundingBox() const override { return {}; }
  void GetBoundingBox(HyxMathBox& box) const override { box.SetEmpty(); }
  int GetAdvancedBoundingBox(HyxMathAdvancedBox&) const override { return -1; }
  unsigned char IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxTypeEnum) const override { return 0; }
  int GetAdvancedBox(const HyxCrvLimits&, HyxMathAdvancedBox&) const override { return -1; }
  int GetAdvancedBox(const HyxSurLimits&, HyxMathAdvancedBox&) const override { return -1; }
  int GetInternalMaxAdvancedBoundingBox(int /*i*/, int /*j*/, HyxMathAdvancedBox&) const override { return -1; }

  HyxIQelObject* Clone(HyxCloneManager&) const override { return nullptr; }
  void Move3D(HyxTransfoManager&) override {}
  HyxGeometry* CloneAndMove3D(HyxTransfoManager&) override { return nullptr; }
  unsigned char IsDeepConfused(HyxTransfoManager&, const HyxGeometry*) const override { return 0; }
  void ApplyTransformation(const HyxMathTransformation&) override {}

protected:
  HyxGeometryTmp(HyxGeometry* reference, const HyxMathTransformation& transformation)
      : _transformation(transformation), _reference(reference) {}

  // Raises nothing: it writes a line on the error channel.
  static void RaiseUnavailableMethod(const char* name);

  HyxMathTransformation _transformation;   // from the geometry to the view
  HyxShared<HyxGeometry> _reference;       // the geometry; never null
};

#include "HyxAdapter.h"
#include "HyxCartesianPointTmp.h"
#include "HyxCurveTmp.h"
#include "HyxFillDictionary.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include "HyxSurfaceTmp.h"

// A row for each kind of view: the interface that the geometry must have, and that of its view. Geometry that has
// several of these interfaces is shown as the first of them.
#define HYX_VIEWS(view)                                                                                                \
  view(HyxPlane, HyxPlane) view(HyxPoint, HyxCartesianPoint) view(HyxLine, HyxLine) view(HyxCircle, HyxCircle)         \
      view(HyxSphere, HyxSphere) view(HyxCylinder, HyxCylinder) view(HyxCone, HyxCone)

// The functions that make the interfaces of the views, such as CreateTIEHyxLineHyxLineTmp.
#define HYX_INTERFACE_CREATOR(Asked, Interface)                                                                        \
  extern "C" HyxBaseUnknown* CreateTIE##Interface##Interface##Tmp(HyxBaseUnknown* view) {                              \
    return new Interface##Adapter<Interface, Interface##Tmp>(static_cast<Interface##Tmp*>(view));                      \
  }
HYX_VIEWS(HYX_INTERFACE_CREATOR)

namespace {

// Answers the interface of a new view; null when the geometry doesn't have the interface Asked.
template <class Asked, class View, class Interface>
HyxGeometry* ViewAs(const HyxGeometry* geometry, const HyxMathTransformation& transformation) {
  const HyxKept<Asked> reference(HyxQuery<Asked>(geometry));
  if (!reference) return nullptr;
  const HyxKept<View> view(new View(reference.get(), transformation));
  return HyxQuery<Interface>(view.get());
}

}

HyxGeometry* GetInstance(const HyxGeometry* geometry, const HyxMathTransformation& transformation) {
  if (!geometry) HyxQelnull();
  HyxGeometry* view = nullptr;
#define HYX_TRY_VIEW(Asked, Interface)                                                                                 \
  if (!view) view = ViewAs<Asked, Interface##Tmp, Interface>(geometry, transformation);
  HYX_VIEWS(HYX_TRY_VIEW)
  return view;
}

void HyxGeometryTmp::RegisterInterfaces() {
#define HYX_REGISTER_VIEW(Asked, Interface)                                                                            \
  HyxFillDictionary(Interface##Tmp::MetaObject(), Interface::MetaObject(), CreateTIE##Interface##Interface##Tmp);
  HYX_VIEWS(HYX_REGISTER_VIEW)
}

void HyxGeometryTmp::GetLinks(HyxListPtrHyxIQelObject& links, HyxQelLinkType, HyxRawCollint* flags,
                              HyxListValHyxString* names) {
  links.RemoveAll();
  if (flags) flags->RemoveAll();
  if (names) names->RemoveAll();
}

void HyxGeometryTmp::GetAllLinks(HyxListPtrHyxGeometry& geometries) {
  RaiseUnavailableMethod("HyxGeometryTmp::GetAllLinks");
  geometries.RemoveAll();
}

void HyxGeometryTmp::RaiseUnavailableMethod(const char* name) {
  HyxQelOutput::GetErr() << "HyxGeometryTmp : Method " << name << " not yet implemented "
                         << "\n";
}

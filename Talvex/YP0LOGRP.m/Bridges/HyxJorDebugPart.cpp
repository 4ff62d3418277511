/*
 * Offers debugging services for documents and parts. Creating a part and listing features go
 * through an implementation loaded by the bridge, and give a null result or a failure code when
 * there is none. The last three functions call other classes directly and do not need it.
 */
#include "HyxJorDebugPart.h"
#include "HyxQelFeatureName.h"
#include "HyxQelStreamVersionTools.h"
#include "HyxTopSpecsQuery.h"

constinit HyxBridge<HyxJorDebugPart> HyxJorDebugPart::_Debug([] {
  return HyxQelDynamic::Load(HyxQelDynamic::JorDebugPart);
});

HyxJorDebugPart::HyxJorDebugPart() { _Debug.Install(this); }
HyxJorDebugPart::~HyxJorDebugPart() { _Debug.Withdraw(this); }

HyxQelItfNames* HyxJorDebugPart::DicoFeature(HyxDocument* document, unsigned option, HyxGeoFactory*& factory,
                                             short* status) {
  // Cleared before the service is sought, so the caller never reads an old factory if there is
  // none.
  factory = nullptr;
  HyxJorDebugPart* const service = GetDebugOnly();
  return service ? service->DoDicoFeature(document, option, factory, status) : nullptr;
}

// Shared by the three overloads below, so that each clears the document first and answers E_FAIL
// without a service.
template <class Source> HRESULT HyxJorDebugPart::CreatePartOf(Source& source, HyxDocument*& document) {
  document = nullptr;
  HyxJorDebugPart* const service = GetDebugOnly();
  return service ? service->DoCreateNewPart(source, document) : E_FAIL;
}

HRESULT HyxJorDebugPart::CreateNewPart(HyxSubdivMesh* mesh, HyxDocument*& document) {
  return CreatePartOf(mesh, document);
}
HRESULT HyxJorDebugPart::CreateNewPart(HyxCldPolygon* polygon, HyxDocument*& document) {
  return CreatePartOf(polygon, document);
}
HRESULT HyxJorDebugPart::CreateNewPart(HyxListPtrHyxBody& bodies, HyxDocument*& document) {
  return CreatePartOf(bodies, document);
}

bool HyxJorDebugPart::FeatureName(HyxIQelObject* object, HyxUnicodeString& name) {
  return HyxQelFeatureName(object, name);
}
HRESULT HyxJorDebugPart::ForceGeoFactoryLoad(HyxDocument* document, HyxGeoFactory*& factory) {
  return HyxTopSpecsQuery::ForceGeoFactoryLoad(document, factory);
}
const char* HyxJorDebugPart::ShowType(short type) { return HyxQelStreamVersionTools::ShowType(type); }

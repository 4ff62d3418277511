/*
 * Gives foreign geometry data the services common to curves and surfaces by way of the geometry
 * object it is attached to. Cloning and the infinite length need that object, while the dump needs
 * just an attribute identifier.
 */
#include "HyxForeignGeometryData.h"
#include "HyxGeoFactory.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include "HyxTalvexError.h"
#include "HyxTransfoManager.h"

// Even a compact stream must hold the data, and that of the classes derived from this one.
HyxDefineAttribute(HyxForeignGeometryData, HyxQelStreamAttribute, "InternalQelAttr", 1, /*readMode=*/1,
                   /*compactMode=*/1)

HyxGeometry* HyxForeignGeometryData::CloneAndMove3D(HyxTransfoManager& manager) const {
  const HyxMathTransformation* transformation;
  manager.GetMathTransformation(transformation);
  // Cloning needs a plain mathematical transformation; a manager without one is refused before the
  // geometry is touched.
  if (!transformation) {
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::InvalidMethodCall, "HyxForeignGeometryData::CloneAndMove3D");
  }
  return HyxRequired(_geometry).CloneAndMove3D(manager);
}

void HyxForeignGeometryData::Dump(HyxQelOutput& output) const {
  const HyxQelAttrId* const id = GetQelAttrId();
  // The type and domain names in the text come from the identifier, so there is nothing to write
  // without it.
  if (!id) HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "Dump", "HyxForeignGeometryData");
  output << " Foreign Surface Data of type : " << id->GetAttributeClassName() << " in Domain " << id->GetDomainName()
         << "\n";
}

// The length comes from the container that holds the geometry, so the data must be attached and
// its geometry must already lie in a container.
double HyxForeignGeometryData::GetInfinite() const {
  return HyxRequired(HyxRequired(_geometry).GetContainer(/*throwIfNone=*/1, HyxQelImplicit)).GetInfinite();
}

#pragma once
#include "HyxBaseUnknown.h"

class HyxCldPolygon;
class HyxCldSubPolygon;
class HyxGeoFactoryProtected;
class HyxQelContainer;

// The factories of geometry that other libraries implement. Their operations are those libraries' own.
class HyxGeoPolyFactory : public HyxBaseUnknown {};       // tessellated geometry
class HyxGeoImplicitFactory : public HyxBaseUnknown {};   // surfaces of scalar fields

// The factory of point clouds and meshes. Only the operation that the creators call is declared here.
class HyxGeoMeshFactory {
public:
  virtual ~HyxGeoMeshFactory() = default;
  virtual HyxCldSubPolygon* CreateCldSubPolygon(const HyxCldPolygon*) = 0;
};

// Each of these creates its sub-factory for a factory and its container, and answers it with one reference, the
// caller's. Without the library that implements it the answer is null, and the next call looks for the library again.
HyxGeoPolyFactory* HyxCreateGeoPolyFactory(HyxGeoFactoryProtected&, HyxQelContainer&);
HyxGeoImplicitFactory* HyxCreateGeoImplicitFactory(HyxGeoFactoryProtected&, HyxQelContainer&);

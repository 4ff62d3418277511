#pragma once
#include "HyxBaseUnknown.h"

class HyxCldPolygon;
class HyxCldSubPolygon;
class HyxGeoFactoryProtected;
class HyxQelContainer;

// The factories of geometry that other libraries implement. Their operations are those libraries' own.
class HyxGeoPolyFactory : public HyxBaseUnknown {};       // tessellated geometry
class HyxGeoImplicitFactory : public HyxBaseUnknown {};   // surfaces of scalar fields

// The factory of point clouds and meshes, as far as the creators call it.
class HyxGeoMeshFactory {
public:
  virtual ~HyxGeoMeshFactory() = default;
  virtual HyxCldSubPolygon* CreateCldSubPolygon(const HyxCldPolygon*) = 0;
};

// A new one for that factory and its container, with one reference. Null without the library, which the next call looks
// for again.
HyxGeoPolyFactory* HyxCreateGeoPolyFactory(HyxGeoFactoryProtected&, HyxQelContainer&);
HyxGeoImplicitFactory* HyxCreateGeoImplicitFactory(HyxGeoFactoryProtected&, HyxQelContainer&);

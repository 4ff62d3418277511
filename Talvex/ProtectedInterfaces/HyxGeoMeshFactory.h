#pragma once
#include "HyxGeometricType.h"

class HyxCldBody;
class HyxCldCloud;
class HyxCldGenEntity;
class HyxCldGrid;
class HyxCldPolygon;
class HyxCldScan;
class HyxCldScanOnPolygon;
class HyxCldSetOfGrids;
class HyxCldSetOfPoints;
class HyxCldSetOfPointsD;
class HyxCldSetOfPointsF;
class HyxCldSetOfScans;
class HyxCldSubPolygon;
class HyxCldVectors;
class HyxCloud;
class HyxListPtrHyxMathSetOfPointsND;
class HyxScan;
class HyxSobFace;
class HyxSobMesh;
class HyxTessCloud;
class HyxTessScan;

// The factory of point clouds, scans, tessellations and subdivision meshes, which another library implements. Clients
// reach it through the creators of HyxGeoFactoryProtected. An answer may be null.
class HyxGeoMeshFactory {
public:
  virtual ~HyxGeoMeshFactory() = default;

  virtual HyxCldBody* CreateCldBody(const HyxCldGenEntity*) = 0;
  virtual HyxCldBody* CreateCldBody(const HyxCldSetOfPoints*) = 0;
  virtual HyxCldSubPolygon* CreateCldSubPolygon(const HyxCldPolygon*) = 0;
#define HYX_MESH(Kind, name, parameters, arguments) virtual Kind* name parameters = 0;
#include "HyxMeshCreations.inc"
};

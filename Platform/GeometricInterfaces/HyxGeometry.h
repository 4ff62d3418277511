#pragma once
#include "HyxIQelObject.h"
#include "HyxMathBox.h"

class HyxMathFunctionX;
class HyxMathSetOfPointsND;
class HyxQelQueryManager;
class HyxTransfoManager;
struct HyxMathTransformation;

// Base of points, curves, surfaces and all other geometry.
class HyxGeometry : public HyxIQelObject {
  HyxDeclareInterface(HyxGeometry, HyxIQelObject)

  virtual HyxMathBox GetBoundingBox() const = 0;
  virtual void GetBoundingBox(HyxMathBox&) const = 0;
  virtual int GetAdvancedBoundingBox(HyxMathAdvancedBox&) const = 0;   // 0 = filled, -1 = not available in the type of the given box
  virtual unsigned char IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxTypeEnum) const = 0;

  // Both ask the manager's Compute, ComputeUV, ComputeW or RetrieveTransfoW for the links.
  virtual void Move3D(HyxTransfoManager&) = 0;   // in place
  virtual HyxGeometry* CloneAndMove3D(HyxTransfoManager&) = 0;

  virtual unsigned char IsDeepConfused(HyxTransfoManager&, const HyxGeometry*) const = 0;   // whether the other is this one moved, links included
  virtual void ApplyTransformation(const HyxMathTransformation&) = 0;                       // in place, through a transformation manager of its own

  unsigned GetHashKey() const;   // fixed while the object lives
};

// Stands for a client's geometry, on which it holds a reference; null until set.
class HyxUserGeometry : public HyxGeometry {
  HyxDeclareInterface(HyxUserGeometry, HyxGeometry)

  virtual void SetGeometry(HyxGeometry*) = 0;
  virtual HyxGeometry* GetGeometry() const = 0;
};

class HyxOrientable : public HyxGeometry {
  HyxDeclareInterface(HyxOrientable, HyxGeometry)

  virtual HyxGeometry* GetGeometry() const = 0;
  virtual int GetOrientation() const = 0;
};

class HyxCloudOfPoints : public HyxGeometry {
  HyxDeclareInterface(HyxCloudOfPoints, HyxGeometry)

  virtual int GetNumberOfSets() const = 0;
  virtual const HyxMathSetOfPointsND* GetSet(int i) const = 0;   // from 0
  virtual double GetValue() const = 0;                           // given at creation
};

// Function of one variable that shapes sweeps and fillets.
class HyxLaw : public HyxGeometry {
  HyxDeclareInterface(HyxLaw, HyxGeometry)

  virtual short GetContinuity() const = 0;                      // order of continuity
  virtual const HyxMathFunctionX* GetFunction() const = 0;      // the law's own, valid while the law lives
  virtual void GetRange(double& low, double& high) const = 0;   // of the variable
};

class HyxSTypeLaw : public HyxLaw {
  HyxDeclareInterface(HyxSTypeLaw, HyxLaw)

  virtual HyxSTypeLaw* Copy(HyxGeoFactory*) const = 0;   // into that factory
};

class HyxSetOfPoints : public HyxGeometry {
  HyxDeclareInterface(HyxSetOfPoints, HyxGeometry)
};
class HyxSubdivMesh : public HyxGeometry {
  HyxDeclareInterface(HyxSubdivMesh, HyxGeometry)
};
class HyxSubdivMeshGeo : public HyxGeometry {
  HyxDeclareInterface(HyxSubdivMeshGeo, HyxGeometry)
};

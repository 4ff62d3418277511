#pragma once
#include "HyxQelStreamAttribute.h"

class HyxCloneManager;
class HyxGeometry;
class HyxTransfoManager;
class HyxVd_CHECKUP;

// Foreign geometry is geometry that an application defines. The application derives a class from HyxForeignCurveData,
// HyxForeignPCurveData or HyxForeignSurfaceData, and hands an object of it to a creator. The geometry is then
// evaluated, limited, copied, moved, saved and loaded like any other, and other geometry can be defined on it:
//
//   HyxCurve* const spiral = creator.CreateForeignCurve(new SpiralData(0.5));
//
// The data is an attribute of its geometry. HyxQelAttribute.h tells how to write and register the class of one. In a
// program without that class the geometry is loaded and saved all the same, and raises
// HyxTalvexInternalError::UnsetObject when it is evaluated.
//
// The geometry keeps some answers of its data, such as the maximal limits. After a change of the data, tell it:
// HyxQelDebug::SetWasModified(data->GetInterface()).
class HyxForeignGeometryData : public HyxQelStreamAttribute {
  HyxDeclareAttribute(HyxForeignGeometryData)

  // Makes the data for a copy of the geometry, which may be of another factory. Data that links to other objects
  // (AddLink) sets the links of the new one: HyxCloneManager::ComputeImage answers the image of an object that the same
  // manager copies, and raises for any other.
  virtual HyxForeignGeometryData* Clone(HyxCloneManager&) const = 0;
  // Moves the data by the transformation of the manager (GetMathTransformation). Each point keeps its parameters. For a
  // curve that may be any affine map. A surface is asked to follow similitudes only: any other map makes a transformed
  // surface over it. The data is a new clone, which takes its place when all else has succeeded.
  virtual void Move3D(HyxTransfoManager&) = 0;
  // Makes a moved copy of the geometry. An override may answer other geometry in its place, or null to have the usual
  // copy made. Without an affine transformation it raises HyxTalvexInternalError::InvalidMethodCall.
  virtual HyxGeometry* CloneAndMove3D(HyxTransfoManager&) const;

  void Dump(HyxQelOutput&) const override;   // the class and its domain
  // The number of bytes that the data takes.
  virtual int GetSize() const { return 32; }
  size_t GetStaticMemoryBytes() const override { return GetSize(); }
  // Is called when the geometry is checked. Report here what can be wrong with the data.
  virtual void CheckUp(HyxVd_CHECKUP*) {}
  // Answers 1 for every version: what Stream writes must then be the same in all of them.
  unsigned char IsStreamable(int /*streamVersion*/, unsigned char& mustStream) const override { return mustStream = 1; }

  // The geometry that this is the data of, and null before and after. Only the geometry itself sets it.
  HyxGeometry* GetInterface() const { return _geometry; }
  void SetOwningObject(HyxGeometry* geometry) { _geometry = geometry; }
  // A geometry that couldn't take the data calls this, and so leaves it to the caller.
  using HyxQelStreamAttribute::GiveBackAttrRef;

protected:
  HyxForeignGeometryData() = default;
  // A copy has no geometry yet, and an assignment leaves each with its own.
  HyxForeignGeometryData(const HyxForeignGeometryData& other) : HyxQelStreamAttribute(other) {}
  HyxForeignGeometryData& operator=(const HyxForeignGeometryData& other) {
    HyxQelStreamAttribute::operator=(other);
    return *this;
  }

  double GetInfinite() const;   // of the factory that holds the geometry

private:
  HyxGeometry* _geometry = nullptr;   // not owned
};

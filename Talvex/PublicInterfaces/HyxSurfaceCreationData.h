#pragma once
#include "HyxCrvLimits.h"
#include "HyxQelVirtual.h"
#include "HyxSurLimits.h"
#include <cstdint>

class HyxGeometry;

// Records from which a factory creates draft, sweep-segment and connect surfaces. This library only carries them: what
// a numbered field means is agreed between who fills it and who reads it. They hold no reference on their geometry.

class HyxDraftSurfaceCreationData : public HyxQelVirtual {
public:
  enum DraftDataType { Simple = 0, BothSides = 1, Unspecified = 2, BothSidesNeutralNeutral = 3 };

  HyxDraftSurfaceCreationData() = default;

  // Whether the other, which must be there, is of the same kind, and its angles, the coordinates of its directions and
  // the two values of the simple kind differ by less than the tolerances. Geometry is not compared.
  virtual int IsEqualTo(const HyxDraftSurfaceCreationData* other, double tolerance, double angularTolerance) const;
  virtual DraftDataType GetDataType() const { return Unspecified; }

  int _DataType = Unspecified;
  HyxGeometry* _Object1 = nullptr;
  HyxMathVector _Direction = HyxMathI;
  HyxGeometry* _Object2 = nullptr;
  double _Angle = 0;
};

class HyxSimpleDraftSurfaceCreationData : public HyxDraftSurfaceCreationData {
public:
  HyxSimpleDraftSurfaceCreationData() { _DataType = Simple; }

  int IsEqualTo(const HyxDraftSurfaceCreationData* other, double tolerance, double angularTolerance) const override;
  DraftDataType GetDataType() const override { return Simple; }

  HyxGeometry* _Object3 = nullptr;
  double _Value1 = 0, _Value2 = 0;
  HyxCrvLimits _Limits;
  HyxGeometry *_Object4 = nullptr, *_Object5 = nullptr, *_Object6 = nullptr, *_Object7 = nullptr;
  unsigned char _Flag = 0;
};

// What the two kinds with a second side share.
class HyxTwoSidedDraftSurfaceCreationData : public HyxDraftSurfaceCreationData {
public:
  int IsEqualTo(const HyxDraftSurfaceCreationData* other, double tolerance, double angularTolerance) const override;

  // From 0 to 2; null for any other index. Only the first two supports have an orientation other than 0.
  void GetSupport(int index, HyxGeometry*& support, int& orientation) const;
  void GetContact(int index, HyxGeometry*& contact) const;

  HyxGeometry *_Support1 = nullptr, *_Support2 = nullptr, *_Support3 = nullptr;
  HyxSurLimits _SurfaceLimits1;
  HyxGeometry *_Contact1 = nullptr, *_Contact2 = nullptr, *_Contact3 = nullptr;
  int _Orientation1 = 0, _Orientation2 = 0;
  short _Short1 = 0;
  HyxMathVector _SecondDirection = HyxMathI;
  double _SecondAngle = 0;
  std::uint64_t _Value3 = 0;
  int _Int1 = 0;
  short _Short2 = -1;

protected:
  explicit HyxTwoSidedDraftSurfaceCreationData(DraftDataType type) { _DataType = type; }
};

class HyxDraftBothSidesSurfaceCreationData : public HyxTwoSidedDraftSurfaceCreationData {
public:
  HyxDraftBothSidesSurfaceCreationData() : HyxTwoSidedDraftSurfaceCreationData(BothSides) {}
  DraftDataType GetDataType() const override { return BothSides; }

  HyxSurLimits _SurfaceLimits2, _SurfaceLimits3;
};

// With two neutral curves.
class HyxDraftBothSidesNeutralNeutralSurfaceCreationData : public HyxTwoSidedDraftSurfaceCreationData {
public:
  HyxDraftBothSidesNeutralNeutralSurfaceCreationData() : HyxTwoSidedDraftSurfaceCreationData(BothSidesNeutralNeutral) {}
  DraftDataType GetDataType() const override { return BothSidesNeutralNeutral; }

  HyxCrvLimits _CurveLimits1, _CurveLimits2;
};

class HyxSweepSegmentSurfaceCreationData : public HyxQelVirtual {
public:
  std::uint64_t _FirstWords[4] = {};
  int _Ints[2] = {};
  std::uint64_t _SecondWords[5] = {};
  short _Shorts[2] = {};
};

// Base of the data of the tools that connect surfaces. Their libraries add the operations.
class HyxConnectSurfaceToolData : public HyxQelVirtual {
public:
  ~HyxConnectSurfaceToolData() override = 0;
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxConnectSurfaceToolData); }
};

#pragma once
#include "HyxCrvLimits.h"
#include "HyxQelVirtual.h"
#include "HyxSurLimits.h"
#include <cstdint>

class HyxGeometry;

// Records from which a factory creates draft, sweep-segment and connect surfaces. This library only carries them, and
// its own factory creates none of these kinds. What a numbered field means is agreed between the operator that fills it
// and the factory that reads it. The records hold no reference on their geometry.

// What the records of all draft surfaces have: a direction and an angle.
class HyxDraftSurfaceCreationData : public HyxQelVirtual {
public:
  enum DraftDataType { Simple = 0, BothSides = 1, Unspecified = 2, BothSidesNeutralNeutral = 3 };

  HyxDraftSurfaceCreationData() = default;

  // Answers 1 if the other record has the same data type and nearly the same values, and else 0. Angles must differ by
  // less than `angularTolerance`. The coordinates of directions, and the two values of a simple draft, must differ by
  // less than `tolerance`. Geometry is not compared. A null record is fatal.
  virtual int IsEqualTo(const HyxDraftSurfaceCreationData* other, double tolerance, double angularTolerance) const;
  virtual DraftDataType GetDataType() const { return Unspecified; }

  int _DataType = Unspecified;
  HyxGeometry* _Object1 = nullptr;
  HyxMathVector _Direction = HyxMathI;
  HyxGeometry* _Object2 = nullptr;
  double _Angle = 0;
};

// The record of a draft surface with one side.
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

// What the records of draft surfaces with two sides share.
class HyxTwoSidedDraftSurfaceCreationData : public HyxDraftSurfaceCreationData {
public:
  int IsEqualTo(const HyxDraftSurfaceCreationData* other, double tolerance, double angularTolerance) const override;

  // The index of a support or a contact counts from 0 to 2, and any other index gives null. Only the first two supports
  // have an orientation; for the others it is 0.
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

// The record of a draft surface with two sides.
class HyxDraftBothSidesSurfaceCreationData : public HyxTwoSidedDraftSurfaceCreationData {
public:
  HyxDraftBothSidesSurfaceCreationData() : HyxTwoSidedDraftSurfaceCreationData(BothSides) {}
  DraftDataType GetDataType() const override { return BothSides; }

  HyxSurLimits _SurfaceLimits2, _SurfaceLimits3;
};

// The record of a draft surface with two sides and two neutral curves.
class HyxDraftBothSidesNeutralNeutralSurfaceCreationData : public HyxTwoSidedDraftSurfaceCreationData {
public:
  HyxDraftBothSidesNeutralNeutralSurfaceCreationData() : HyxTwoSidedDraftSurfaceCreationData(BothSidesNeutralNeutral) {}
  DraftDataType GetDataType() const override { return BothSidesNeutralNeutral; }

  HyxCrvLimits _CurveLimits1, _CurveLimits2;
};

// The record of a surface that a segment sweeps.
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

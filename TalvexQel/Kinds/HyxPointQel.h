#pragma once
#include "HyxConcreteQel.h"
#include "HyxPoint.h"

// Base of all kinds of points. A kind supplies its position.
class HyxPointQel : public HyxConcreteQel {
  HyxDeclareClass(HyxPointQel, HyxConcreteQel)

  virtual void GetMathPoint(HyxMathPoint&) const = 0;
  HyxMathPoint GetMathPoint() const;
  void GetCoord(double& x, double& y, double& z) const;
  double GetX() const { return GetMathPoint().x; }
  double GetY() const { return GetMathPoint().y; }
  double GetZ() const { return GetMathPoint().z; }

  void GetBoundingBox(HyxMathBox&) const override;
  void PropagateQuery(HyxIQelUnknown*, HyxQelQueryManager&) {}
  unsigned char _IsStreamable(int, unsigned char& mustStream) const override { return mustStream = HasItsArcs(); }

protected:
  using HyxConcreteQel::HyxConcreteQel;

  bool StaysInPlace(HyxTransfoManager&) const final;
  bool HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext&) const override;
  // Whether the curve or surface that it lies on has the arc or the patch. Otherwise nothing can be computed, so saves
  // and loads refuse the point, and a checkup reports it.
  virtual bool HasItsArcs() const { return true; }
  void ReportAnomalies(HyxVd_CHECKUP&) const override;
  // Raises when the model doesn't hold the image of a point that lies on other geometry.
  void CheckImageOf(const HyxMathPoint&, const HyxMovement&) const;
};

// A point given by its three coordinates. A position outside the model raises (CheckPoint), and leaves the point as it
// was.
class HyxCartesianPointQel final : public HyxPointQel {
  HyxDeclareKind(HyxCartesianPointQel, HyxPointQel, HyxCartesianPointType, HyxStreamedType::CartesianPoint)

  explicit HyxCartesianPointQel(HyxQelContainer*, const HyxMathPoint& = HyxMathO);

  using HyxPointQel::GetMathPoint;
  void GetMathPoint(HyxMathPoint& position) const override { position = _position; }
  void SetCoord(double x, double y, double z) { MoveTo({x, y, z}, "SetCoord"); }
  void SetX(double x) { MoveTo({x, _position.y, _position.z}, "SetX"); }
  void SetY(double y) { MoveTo({_position.x, y, _position.z}, "SetY"); }
  void SetZ(double z) { MoveTo({_position.x, _position.y, z}, "SetZ"); }

private:
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;
  void TakeValuesOf(const HyxConcreteQel& source) override;
  void MoveValues(HyxMovement&) override;
  void MoveTo(const HyxMathPoint&, const char* method);

  HyxMathPoint _position;
};

#pragma once
#include "HyxElementaryQel.h"
#include "HyxPlane.h"

// The four elementary surfaces, in a frame (O; X, Y, Z) with R(a) = cos a X + sin a Y. Ranges are of angles and
// lengths, not of parameters. Their getters follow the limits.

// O + r (cos b R(a) + sin b Z); u = r a, v = r b.
class HyxSphereQel final : public HyxElementaryQel {
  HyxDeclareKind(HyxSphereQel, HyxElementaryQel, HyxSphereType, HyxStreamedType::Sphere)

  explicit HyxSphereQel(HyxQelContainer*);
  HyxSphereQel(HyxQelContainer*, const HyxMathAxis&, double radius, const HyxRange& longitudes,
               const HyxRange& latitudes);

  double GetRadius() const { return GetForm().meridian.GetRadius(); }
  double GetParallelStartAngle() const { return GetAngles().low; }
  double GetParallelEndAngle() const { return GetAngles().high; }
  double GetMeridianStartAngle() const { return GetNaturalV().low; }
  double GetMeridianEndAngle() const { return GetNaturalV().high; }
  void SetRadius(double);
  void Set(const HyxMathAxis&, double radius, double parallelStart, double parallelEnd, double meridianStart,
           double meridianEnd);

private:
  Definition Checked(const HyxMathAxis&, double radius, const HyxRange& longitudes, const HyxRange& latitudes) const;
  void PutRadius(Definition&, double) const;
  void CheckRadii() const override { CheckedRadius("Radius", GetRadius()); }
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;
};

// O + r R(a) + v Z; u = r a.
class HyxCylinderQel final : public HyxElementaryQel {
  HyxDeclareKind(HyxCylinderQel, HyxElementaryQel, HyxCylinderType, HyxStreamedType::Cylinder)

  explicit HyxCylinderQel(HyxQelContainer*);
  HyxCylinderQel(HyxQelContainer*, const HyxMathAxis&, double radius, const HyxRange& angles, const HyxRange& lengths);

  double GetRadius() const { return GetForm().meridian.GetOffset(); }
  double GetStartAngle() const { return GetAngles().low; }
  double GetEndAngle() const { return GetAngles().high; }
  double GetStartLength() const { return GetNaturalV().low; }
  double GetEndLength() const { return GetNaturalV().high; }
  void GetCylinderParam(double& radius, double& startAngle, double& endAngle, double& startLength,
                        double& endLength) const;
  void SetCylinderParam(double radius, double startAngle, double endAngle, double startLength, double endLength);
  void SetRadius(double);
  void SetAngle(double start, double end);
  void SetLength(double start, double end);

private:
  void Put(Definition&, double radius, const HyxRange& angles, const HyxRange& lengths) const;
  void PutRadius(Definition&, double) const;
  void CheckRadii() const override { CheckedRadius("Radius", GetRadius()); }
  bool ReachesThroughModel() const override { return true; }
  void FitToModel() override { SetMaximalLengths(GetUnboundedRange()); }
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;
};

// O + (r + l sin s) R(a) + l cos s Z, with the semi-angle s of either sign and r >= 0; u = UScale a, v = VScale l +
// VShift. It ends at its apex. Only their own setters change the scales.
class HyxConeQel final : public HyxElementaryQel {
  HyxDeclareKind(HyxConeQel, HyxElementaryQel, HyxConeType, HyxStreamedType::Cone)

  explicit HyxConeQel(HyxQelContainer*);
  HyxConeQel(HyxQelContainer*, const HyxMathAxis&, double semiAngle, double startRadius, const HyxRange& angles,
             const HyxRange& lengths);

  double GetSemiAngle() const { return _semiAngle; }
  double GetConeAngle() const { return 2 * _semiAngle; }
  double GetStartRadius() const { return GetForm().meridian.GetOffset(); }   // at length 0, wherever the limits are
  double GetStartAngle() const { return GetAngles().low; }
  double GetEndAngle() const { return GetAngles().high; }
  double GetStartRuleLength() const { return GetNaturalV().low; }
  double GetEndRuleLength() const { return GetNaturalV().high; }
  double GetUScale() const { return GetForm().u.scale; }
  double GetVScale() const { return GetForm().v.scale; }
  double GetVShift() const { return GetForm().v.shift; }
  double GetDilation() const { return _dilation; }
  double GetRadiusAtV(double v) const { return GetForm().meridian.PointAt(GetForm().v.ToNatural(v)).x; }
  void GetApex(HyxMathPoint&) const;

  void Set(const HyxMathAxis&, double semiAngle, double startRadius, double startAngle, double endAngle,
           double startLength, double endLength);
  void SetLength(double start, double end);
  void SetSemiAngle(double);
  void SetRadius(double);
  void SetUScale(double);
  void SetVScale(double);
  void SetVShift(double);
  void SetDilation(double);   // the value is only kept

private:
  // This must be the last step of a change that can raise, since it stores the semi-angle in the cone itself.
  void PutRule(Definition&, double semiAngle, double startRadius, const HyxRange& lengths);
  static HyxRange GetRegularLengths(double semiAngle, double startRadius);   // from or to the apex
  bool ReachesThroughModel() const override { return true; }
  void FitToModel() override { SetMaximalLengths(GetMaximalLengths(GetRegularLengths(_semiAngle, GetStartRadius()))); }
  void TakeValuesOf(const HyxConcreteQel& source) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  double _semiAngle = HyxPI / 4, _dilation = 1;
};

// O + (M + m cos b) R(a) + m sin b Z; u = UScale a, v = VScale (b - b0 + VShift), where b0 is the angle at which the
// maximal limits begin. With M < m the formula crosses itself on the axis: the torus is then the part, inner or outer,
// in which its minor angles lie.
class HyxTorusQel final : public HyxElementaryQel {
  HyxDeclareKind(HyxTorusQel, HyxElementaryQel, HyxTorusType, HyxStreamedType::Torus)

  explicit HyxTorusQel(HyxQelContainer*);
  HyxTorusQel(HyxQelContainer*, const HyxMathAxis&, double majorRadius, const HyxRange& majorAngles, double minorRadius,
              const HyxRange& minorAngles);

  double GetMajorRadius() const { return GetForm().meridian.GetOffset(); }
  double GetMajorStartAngle() const { return GetAngles().low; }
  double GetMajorEndAngle() const { return GetAngles().high; }
  double GetMinorRadius() const { return GetForm().meridian.GetRadius(); }
  double GetMinorStartAngle() const { return HyxInFirstTurn(GetNaturalV()).low; }
  double GetMinorEndAngle() const { return HyxInFirstTurn(GetNaturalV()).high; }
  double GetUScale() const { return GetForm().u.scale; }
  double GetVScale() const { return GetForm().v.scale; }
  void SetUScale(double);
  void SetVScale(double);
  void SetVShift(double);

private:
  void CheckRadii() const override {
    CheckedRadius("Major radius", GetMajorRadius());
    CheckedRadius("Minor radius", GetMinorRadius());
  }
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;
};

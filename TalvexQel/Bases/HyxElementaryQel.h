#pragma once
#include "HyxCurveShape.h"
#include "HyxFormulaSurfaceQel.h"
#include "HyxMeridian.h"

// Base of sphere, cylinder, cone and torus: a meridian, which runs in v, turned about the third direction of a frame by
// an angle, which runs in u. A kind says which meridian it has and how its parameters are scaled. Within the maximal
// limits the meridian stays on one side of the axis.
class HyxElementaryQel : public HyxSeparableSurfaceQel<HyxElementaryQel> {
  HyxDeclareClass(HyxElementaryQel, HyxSurfaceQel)

  void GetAxis(HyxMathAxis& axis) const { axis = _form.turning.GetFrame(); }
  void GetAxis(HyxMathPoint& origin, HyxMathVector& first, HyxMathVector& second, HyxMathVector& third) const;
  void SetOrigin(const HyxMathPoint&);

  HyxUV<HyxArcs> GetPatches() const final { return {_form.u.GetArcs(), _form.v.GetArcs()}; }
  HyxTurning::Directions AtU(const HyxParamData& u, int) const {
    return _form.turning.DirectionsAt(_form.u.NaturalAt(LocalOfOnly(u)));
  }
  HyxMeridian::Jet AtV(const HyxParamData& v, int order) const {
    return _form.meridian.JetAt(_form.v.NaturalAt(LocalOfOnly(v)), _form.v.scale.GetInverse(), order);
  }
  void Join(const HyxTurning::Directions& turned, const HyxMeridian::Jet& meridian, int order,
            HyxSurfaceJet& jet) const {
    _form.turning.EvalJet<true>(meridian, turned, _form.u.scale.GetInverse(), order, jet);
  }
  void AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, const HyxMathTransformation&,
                           HyxMathBox&) const final;
  void AddOffsetToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, double offset,
                      const HyxMathTransformation&, HyxMathBox&) const final;
  bool KnowsBoxOfOffset() const override { return true; }
  HyxUV<double> FindNearest(const HyxMathPoint&, const HyxUV<HyxRange>&, double reach) const final;
  // At a right angle to the meridian, in its plane. So it needs no du, which vanishes on the axis.
  HyxMathDirection NormalAt(const HyxParamData& u, const HyxParamData& v, const HyxTolerance&) const final {
    const HyxMathVector fromAxis = AtU(u, 0).first;
    const HyxMeridian::Value along = _form.meridian.JetAt(_form.v.NaturalAt(LocalOfOnly(v)), 1, 1)[1];
    const HyxTurning& turning = _form.turning;
    return GetSide() * turning.GetHand() * (along.z * fromAxis - along.x * turning.GetFrame().Third);
  }

  void GetMappingU(HyxMathTransformation1D& map) const final { map = _form.u.GetMapping(); }
  void GetMappingV(HyxMathTransformation1D& map) const final { map = _form.v.GetMapping(); }
  HyxIsoParameter IsLinear() const final { return _form.meridian.IsCircle() ? HyxIsoNone : HyxIsoU; }
  HyxIsoParameter IsCircular() const final { return HyxIsoV; }   // the parallels; meridians may be circles too

protected:
  // How one parameter follows from its natural value, which is an angle or a length: scale * natural + shift.
  struct Scaling {
    HyxRange maximal;   // in natural values
    HyxScale scale = 1;
    double shift = 0;
    bool isFullTurn = false;

    double ToNatural(double parameter) const { return (parameter - shift) / scale; }
    // Is ToNatural but for the last digit, and takes less time.
    double NaturalAt(double parameter) const { return (parameter - shift) * scale.GetInverse(); }
    double ToParameter(double natural) const { return scale * natural + shift; }
    HyxRange ToNatural(const HyxRange& range) const { return {ToNatural(range.low), ToNatural(range.high)}; }
    HyxRange ToParameter(const HyxRange& range) const { return {ToParameter(range.low), ToParameter(range.high)}; }
    HyxArcs GetArcs() const { return {ToParameter(maximal), nullptr, isFullTurn}; }
    HyxMathTransformation1D GetMapping() const { return {1 / scale, -shift / scale}; }

    // The parameter grows by the factor, while the natural values are angles, which stay, or lengths, which grow too.
    void ScaleAngles(double factor) {
      scale = factor * scale;
      shift *= factor;
    }
    void ScaleLengths(double factor) {
      maximal = {factor * maximal.low, factor * maximal.high};
      shift *= factor;
    }
  };
  struct Form {
    HyxTurning turning;
    HyxMeridian meridian;
    Scaling u, v;
  };
  struct Definition : Form {
    HyxUV<HyxRange> limits;   // in natural values
  };

  using HyxSeparableSurfaceQel::HyxSeparableSurfaceQel;

  const Form& GetForm() const { return _form; }
  // Answers the angles of the limits in u, one turn lower where the start would exceed 2 pi.
  HyxRange GetAngles() const;
  // Answers the limits in v as natural values.
  HyxRange GetNaturalV() const;

  // Each Put checks a part of a definition and puts it in. PutAngles makes the maximal limits one turn from the start.
  // PutLengths ends them where the model or the range `regular` ends.
  void PutAxis(Definition&, const HyxMathAxis&) const;
  static void PutAngles(Definition&, const HyxRange& angles);
  void PutLengths(Definition&, const HyxRange& lengths,
                  const HyxRange& regular = {-HyxMathInfinite, HyxMathInfinite}) const;
  static void PutMeridianAngles(Definition&, const HyxRange& angles, const HyxRange& maximal, const char* startName,
                                const char* endName);
  double CheckedRadius(const char* what, double radius) const;
  double CheckedScale(const char* what, double scale) const;

  void Define(const Definition&);

  // Calls change(Definition&) on a copy of the definition, and takes that over unless it raises. The limits keep
  // their natural values unless it changes them.
  template <class Action> void Change(const char* method, Action change) {
    const Edit edit(*this, method);
    Definition definition{_form, {_form.u.ToNatural(GetRanges().u), GetNaturalV()}};
    change(definition);
    Define(definition);
    edit.End();
  }

  // Answers what PutLengths makes of a regular range.
  HyxRange GetMaximalLengths(const HyxRange& regular) const { return regular.Intersection(GetUnboundedRange()); }
  // Renews the maximal limits in v, for a kind whose meridian only the model ends.
  void SetMaximalLengths(const HyxRange& natural) { _form.v.maximal = natural; }

  void TakeValuesOf(const HyxConcreteQel& source) override;   // this and the next two: all but what the cone adds
  HyxMathTransformation2D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;   // its frame and its scales

private:
  // Raises when the surface, once it is moved, is smaller than a creation allows.
  virtual void CheckRadii() const {}
  // Answers 1 or -1: the side of the axis on which the meridian lies.
  double GetSide() const { return std::copysign(1.0, _form.meridian.PointAt(_form.v.maximal.At(0.5)).x); }

  // For `aside` see HyxMeridian::RangeOf.
  void AddMovedToBox(const HyxUV<HyxRange>& local, double aside, const HyxMathTransformation&, HyxMathBox&) const;

  Form _form;
};

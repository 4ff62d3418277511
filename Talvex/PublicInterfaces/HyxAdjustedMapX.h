#pragma once
#include "HyxMapX.h"

// Stretches a piece of another mapping, the wrapped one, so that its ends land exactly on given parameters. It refers
// to that mapping and doesn't own it.
//
// A parameter goes from the adjusted ends of its curve to the ends that the wrapped mapping gave, through that mapping,
// and on to the adjusted ends of the other curve. A parameter outside goes to the nearer end. Of an interval without
// length, the middle counts.
//
// Its copies are bare mappings of the reference curve: they lose the wrapped mapping, and with it the second curve.
class HyxAdjustedMapX : public HyxMapX {
public:
  HyxDeclareClassPool(HyxAdjustedMapX, 15, hyxqelPoolGEOM)

  // The piece lies between two positions on the curve of the wrapped mapping. Its ends are to land on refStart and
  // refEnd, and on curveStart and curveEnd.
  HyxAdjustedMapX(HyxMapX* wrapped, const HyxCrvParam& pieceStart, const HyxCrvParam& pieceEnd,
                  const HyxCrvParam& refStart, const HyxCrvParam& refEnd, const HyxCrvParam& curveStart,
                  const HyxCrvParam& curveEnd);
  // The piece lies between curveStart and curveEnd.
  HyxAdjustedMapX(HyxMapX* wrapped, const HyxCrvParam& refStart, const HyxCrvParam& refEnd,
                  const HyxCrvParam& curveStart, const HyxCrvParam& curveEnd);
  HyxAdjustedMapX(const HyxAdjustedMapX&) = default;
  HyxAdjustedMapX& operator=(const HyxAdjustedMapX&) = default;

  const HyxCurve* GetRefCurve() const;
  // The ends that the wrapped mapping gave.
  double GetRefMappingStart() const { return _refMapping.start; }
  double GetRefMappingEnd() const { return _refMapping.end; }
  double GetCrvMappingStart() const { return _crvMapping.start; }
  double GetCrvMappingEnd() const { return _crvMapping.end; }
  // The adjusted ends.
  double GetRefStart() const { return _ref.start; }
  double GetRefEnd() const { return _ref.end; }
  double GetCrvStart() const { return _crv.start; }
  double GetCrvEnd() const { return _crv.end; }

  size_t GetDynamicMemoryBytes() const override;
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxAdjustedMapX); }
  // That of the wrapped mapping, with `useLimits`. Without values it gets the adjusted ends, those of the curve that it
  // starts from first.
  HyxMathFunctionX* CreateFunctionX(short direction, unsigned char useLimits, const double* values) const override;
  short GetOrientation() const override;
  double GetMaxGap() const override;
  void ForceMaxGap(double) override;   // of the wrapped mapping
  unsigned char IsAdjustedMapXType() const override { return 1; }
  const HyxCurve* GetCurve() const override;
  const HyxCurve* OtherCurve(const HyxCurve*) const override;
  HyxMapX* CreateComposition(const HyxMapX* other) const override;
  short IsContaining(const HyxCurve*) const override;

protected:
  double GetEquivalentDouble(const HyxCurve* from, double param, short refine) const override;
  double GetApproximateEquivalentDouble(const HyxCurve* from, double param, const double& tolerance) const override;
  // Finds out which of the four intervals have no length.
  virtual void UpdateDegenerateDiags();

private:
  struct Interval {
    double Middle() const { return (start + end) / 2; }
    double Clamp(double param) const;
    // Where a parameter of this interval goes when it is stretched onto the other one.
    double Stretch(double param, const Interval& onto) const;

    double start = 0, end = 0;   // in either order
    bool isDegenerate = false;
  };

  friend class HyxMapX;   // which composes other mappings with the wrapped one

  // Finds the ends that the wrapped mapping gives for a piece of its curve.
  void MapEnds(const HyxCrvParam& pieceStart, const HyxCrvParam& pieceEnd, short refine);
  // `wrapped` leads from a parameter of the given curve to that of the other one.
  template <class Wrapped> double ThroughWrapped(const HyxCurve* from, double param, Wrapped wrapped) const;

  HyxMapX* _wrapped;   // never owned
  Interval _refMapping, _crvMapping, _ref, _crv;
};

// The conics, each in a frame (O; U, V) of an origin and two perpendicular directions. They are plain values: a new
// definition is assigned.
#pragma once
#include "HyxCurveShape.h"
#include "HyxMathAxis.h"

class HyxConicShape : public HyxCurveShape {
public:
  HyxMathPlane frame;
  HyxRange range;

  HyxArcs GetArcs() const override { return {range}; }

protected:
  HyxConicShape() = default;
  HyxConicShape(const HyxMathPlane& frame, const HyxRange& range) : frame(frame), range(range) {}
  ~HyxConicShape() = default;

  // Fills the jet in space from the coordinates in the frame and their derivatives.
  void ToSpace(int arc, const HyxMathVector2D (&inFrame)[4], int order, HyxMathVector* jet) const;
  // Grows the box by the ends of the piece, and by those of the parameters that lie between them.
  void AddPoints(int arc, const HyxRange& local, std::initializer_list<double> parameters, HyxMathBox&) const;
};

// O + major cos a U + minor sin a V at t = major a: a circle when the radii are equal. Its range is a full turn from
// the start angle.
struct HyxEllipseShape final : HyxConicShape {
  double major = 1, minor = 1;   // along U and along V, whichever is the larger

  HyxEllipseShape() : HyxEllipseShape({}, 1, 1, 0) {}
  HyxEllipseShape(const HyxMathPlane& frame, double major, double minor, double startAngle)
      : HyxConicShape(frame, {major * startAngle, major * (startAngle + Hyx2PI)}), major(major), minor(minor) {}

  HyxRange RangeOfAngles(double start, double end) const { return range.Intersection({major * start, major * end}); }
  // The angles of these parameters. Where they would start beyond 2 pi they are given a turn earlier, so that a
  // creation takes them.
  HyxRange AnglesOf(const HyxRange& parameters) const;

  HyxArcs GetArcs() const override { return {range, nullptr, true}; }
  void EvalJet(const HyxParamData&, int order, HyxMathVector* jet) const override;
  void AddToBox(int arc, const HyxRange& local, HyxMathBox&) const override;
  double FindNearest(const HyxMathPoint&, const HyxRange&, double reach) const override;
  double GetParamScale() const override { return major; }
};

// O + t^2 / (4 focal) U + t V: O is the apex, and the focus lies at O + focal U. Its range goes as far as `extent` from
// O.
struct HyxParabolaShape final : HyxConicShape {
  double focal = 1;

  HyxParabolaShape() = default;
  HyxParabolaShape(const HyxMathPlane& frame, double focal, double extent);

  void EvalJet(const HyxParamData&, int order, HyxMathVector* jet) const override;
  void AddToBox(int arc, const HyxRange& local, HyxMathBox&) const override;
  bool IsUnbounded() const override { return true; }
};

// O + major cosh a U + minor sinh a V at t = major a: the branch on the side of U. Its range goes about as far as
// `extent` from its apex.
struct HyxHyperbolaShape final : HyxConicShape {
  double major = 1, minor = 1;

  HyxHyperbolaShape() = default;
  HyxHyperbolaShape(const HyxMathPlane& frame, double major, double minor, double extent);

  void EvalJet(const HyxParamData&, int order, HyxMathVector* jet) const override;
  void AddToBox(int arc, const HyxRange& local, HyxMathBox&) const override;
  double GetParamScale() const override { return major; }
  bool IsUnbounded() const override { return true; }
};

// The conics, each in a frame (O; U, V) of an origin and two perpendicular directions. They are plain values: a new
// definition is assigned.
//
// Each can be moved by any affine map: it stays a conic of its family. Move answers how its parameters lead to those of
// the image. Where the map flattens a conic, it leaves a length that is 0, and a frame without meaning.
#pragma once
#include "HyxCurveShape.h"
#include "HyxMathAxis.h"
#include "HyxShapeMove.h"
#include "HyxSinCos.h"

// Fills the jet of a curve whose second derivative is a multiple of the arm from a centre to its point.
inline void HyxFillJetAbout(const HyxMathPoint& centre, const HyxMathVector& arm, const HyxMathVector& first,
                            double factor, int order, HyxMathVector* jet) {
  jet[0] = centre - HyxMathO + arm;
  if (order >= 1) jet[1] = first;
  if (order >= 2) jet[2] = factor * arm;
  if (order >= 3) jet[3] = factor * first;
}

class HyxConicShape : public HyxCurveShape {
public:
  HyxMathPlane frame;
  HyxRange range;

  HyxArcs GetArcs() const override { return {range}; }
  bool MayPassAgain() const override { return false; }

protected:
  HyxConicShape() = default;
  HyxConicShape(const HyxMathPlane& frame, const HyxRange& range) : frame(frame), range(range) {}
  ~HyxConicShape() = default;

  // Moves the frame and the range by a similitude.
  HyxMathTransformation1D MoveAlike(const HyxShapeMove&);
  // Gives the image these two directions, whatever their lengths, and the parameter scale * (t - shift).
  HyxMathTransformation1D Reframe(const HyxMathPoint& origin, const HyxMathVector& u, const HyxMathVector& v,
                                  double scale, double shift);
  // Grows the box by the ends of the piece, and by those of the parameters that lie between them, after a
  // transformation.
  void AddPoints(int arc, const HyxRange& local, std::initializer_list<double> parameters, const HyxMathTransformation&,
                 HyxMathBox&) const;
};

// O + major cos a U + minor sin a V at t = major a: a circle when the radii are equal. Its range is a full turn from
// the start angle.
struct HyxEllipseShape final : HyxCurveFormula<HyxEllipseShape, HyxConicShape> {
  double major = 1, minor = 1;   // along U and along V, whichever is the larger

  HyxEllipseShape() : HyxEllipseShape({}, 1, 1, 0) {}
  HyxEllipseShape(const HyxMathPlane& frame, double major, double minor, double startAngle)
      : HyxCurveFormula(frame, {major * startAngle, major * (startAngle + Hyx2PI)}), major(major), minor(minor) {}

  HyxMathTransformation1D Move(const HyxShapeMove&);
  HyxRange RangeOfAngles(double start, double end) const { return range.Intersection({major * start, major * end}); }
  // The angles of these parameters. Where they would start beyond 2 pi they are given a turn earlier, so that a
  // creation takes them.
  HyxRange AnglesOf(const HyxRange& parameters) const;

  HyxArcs GetArcs() const override { return {range, nullptr, true}; }
  void EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const override {
    HyxArcs::CheckOnly(position.index);
    const double k = 1 / major;
    const auto [s, c] = HyxSinCos(position.local / major);
    HyxFillJetAbout(frame.Origin, major * c * frame.U + minor * s * frame.V, minor * k * c * frame.V - s * frame.U,
                    -k * k, order, jet);
  }
  void AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation&, HyxMathBox&) const override;
  double FindNearest(const HyxMathPoint&, const HyxRange&, double reach) const override;
  double GetParamScale() const override { return major; }
};

// O + t^2 / (4 focal) U + t V: O is the apex, and the focus lies at O + focal U. Its range goes as far as `extent` from
// O.
struct HyxParabolaShape final : HyxCurveFormula<HyxParabolaShape, HyxConicShape> {
  double focal = 1;

  HyxParabolaShape() = default;
  HyxParabolaShape(const HyxMathPlane& frame, double focal, double extent);
  HyxMathTransformation1D Move(const HyxShapeMove&);

  void EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const override {
    HyxArcs::CheckOnly(position.index);
    const double t = position.local, k = 1 / (2 * focal);
    jet[0] = frame.Origin - HyxMathO + (k * t * t / 2 * frame.U + t * frame.V);
    if (order >= 1) jet[1] = k * t * frame.U + frame.V;
    if (order >= 2) jet[2] = k * frame.U;
    if (order >= 3) jet[3] = {};
  }
  void AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation&, HyxMathBox&) const override;
  bool IsUnbounded() const override { return true; }
};

// O + major cosh a U + minor sinh a V at t = major a: the branch on the side of U. Its range goes about as far as
// `extent` from its apex.
struct HyxHyperbolaShape final : HyxCurveFormula<HyxHyperbolaShape, HyxConicShape> {
  double major = 1, minor = 1;

  HyxHyperbolaShape() = default;
  HyxHyperbolaShape(const HyxMathPlane& frame, double major, double minor, double extent);
  HyxMathTransformation1D Move(const HyxShapeMove&);

  void EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const override {
    HyxArcs::CheckOnly(position.index);
    const double k = 1 / major;
    const auto [s, c] = HyxSinhCosh(position.local / major);
    HyxFillJetAbout(frame.Origin, major * c * frame.U + minor * s * frame.V, s * frame.U + minor * k * c * frame.V,
                    k * k, order, jet);
  }
  void AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation&, HyxMathBox&) const override;
  double FindNearest(const HyxMathPoint&, const HyxRange&, double reach) const override;
  double GetParamScale() const override { return major; }
  bool IsUnbounded() const override { return true; }
};

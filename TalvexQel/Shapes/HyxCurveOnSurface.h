#pragma once
#include "HyxCurveShape.h"
#include "HyxSurfaceAsShape.h"
#include <optional>

class HyxSurParam;

// A surface as the curves on it ask for it. It keeps what takes long to tell, so it serves until the surface changes.
class HyxSurfaceUnderCurve {
public:
  explicit HyxSurfaceUnderCurve(const HyxSurface& surface) : _surface(surface) {}

  const HyxSurface& GetSurface() const { return _surface.GetSurface(); }
  const HyxSurfaceShape& GetShape() const { return _surface.GetShape(); }
  bool IsClosed(int coordinate) const;   // in u (0) or in v (1)
  // Where a curve with that (u, v, 0) is in space. Past the seam of a closed surface it goes round. A place that lies
  // thousands of turns, or of lengths of the surface, away is answered as one that is infinitely far.
  HyxMathPoint PointAt(const HyxMathPoint& uv) const;

private:
  HyxSurfaceAsShape _surface;
  mutable std::optional<bool> _isClosed[2];
};

// The shape in space of a curve in the (u, v) plane of a surface. It refers to both, and is made anew for each
// question.
//
// Its arcs are those of the curve, so it may have corners inside an arc, where it passes from one patch to the next.
// There its derivatives are those on the patch that it enters; at the end of an arc and at `end`, on the patch that it
// leaves. Past the seam of a closed surface it goes round.
class HyxCurveOnSurface final : public HyxCurveShape {
public:
  HyxCurveOnSurface(const HyxCurveShape& uv, const HyxSurfaceUnderCurve& surface, double end)
      : _uv(uv), _surface(surface), _end(end) {}

  const HyxSurface& GetSurface() const { return _surface.GetSurface(); }
  HyxArcs GetArcs() const override { return _uv.GetArcs(); }
  void EvalJet(const HyxParamData&, int order, HyxMathVector* jet) const override;
  void EvalJets(std::span<const HyxParamData> positions, int order, HyxCurveJet* jets) const override;
  HyxMathBox TransformedBoxOf(const HyxRange&, const HyxMathTransformation&) const override;
  HyxMathBox HullOf(const HyxParamRange<int>& arcs) const override;
  double GetParamScale() const override { return _uv.GetParamScale(); }
  // Each stretch lies on one patch.
  void ForEachSmoothStretch(int arc, const HyxRange& local, const StretchAction&) const override;

  // Where the surface has that point. Its parameters are u and v, except past the seam of a surface that is closed
  // without being periodic.
  HyxSurParam PositionOf(const HyxMathPoint& uv) const;

private:
  bool EndsAt(const HyxParamData&) const;

  const HyxCurveShape& _uv;
  const HyxSurfaceUnderCurve& _surface;
  double _end;
};

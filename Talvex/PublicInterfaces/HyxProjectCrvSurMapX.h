#pragma once
#include "HyxKept.h"
#include "HyxSetOfPointsMapX.h"
#include "HyxSoftwareConfiguration.h"

// A table of couples between a curve, the reference curve, and its projection onto another curve or a surface, the
// curve. Refined positions fulfil the condition of the projection: the line between the two points is perpendicular to
// the projected curve.
//
// The method follows the level of the configuration; without one the level is 0, the oldest.
class HyxProjectCrvSurMapX : public HyxSetOfPointsMapX {
public:
  HyxDeclareMapping(HyxProjectCrvSurMapX, ProjectCrvSur)

  // The couples are those of a HyxSetOfPointsMapX. The configuration may be null; the mapping holds a reference on
  // it.
  HyxProjectCrvSurMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                       const HyxCrvLimits& curveLimits, double maxGap, int n, const double* refParams,
                       const double* curveParams, short copy, HyxSoftwareConfiguration*);
  HyxProjectCrvSurMapX(const HyxCurve* refCurve, double refLow, double refHigh, const HyxCurve* curve, double curveLow,
                       double curveHigh, double maxGap, int n, const double* refParams, const double* curveParams,
                       short copy, HyxSoftwareConfiguration*);
  explicit HyxProjectCrvSurMapX(const HyxProjectCrvSurMapX* other);
  HyxProjectCrvSurMapX(const HyxProjectCrvSurMapX&) = default;
  HyxProjectCrvSurMapX& operator=(const HyxProjectCrvSurMapX&) = default;
  HyxProjectCrvSurMapX& operator=(HyxProjectCrvSurMapX&&) = default;

  void SetConfig(HyxSoftwareConfiguration*);
  HyxSoftwareConfiguration* GetConfig() const { return _configuration.Get(); }
  void Dump(HyxQelOutput&) const override;

protected:
  void Reconverge(const HyxCurve* from, double param, const HyxCurve* to, double& guess, double low, double high,
                  double tolerance) const override;

private:
  // Whether a position that the better method has found may replace the one of the first. Newer releases have stricter
  // tests.
  bool IsAcceptable(const HyxCurve* from, double param, const HyxCurve* to, double found, int level) const;
  // Whether the pair of parameters lies in order with all couples of the table.
  bool KeepsProgress(const Columns&, double param, double found) const;

  HyxShared<HyxSoftwareConfiguration> _configuration;
};

#pragma once
#include "HyxKept.h"
#include "HyxMathPoint.h"
#include "HyxSetOfPointsMapX.h"
#include "HyxSoftwareConfiguration.h"
#include <optional>

// A table of couples between a curve, the reference curve, and its projection along a direction, the curve. Refined
// positions lie on one line in that direction. Refining without a direction is fatal.
//
// The method follows the level of the configuration; without one the level is 0, the oldest.
class HyxProjectInDirectionCrvSurMapX : public HyxSetOfPointsMapX {
public:
  HyxDeclareMapping(HyxProjectInDirectionCrvSurMapX, ProjectInDirectionCrvSur)

  // The couples are those of a HyxSetOfPointsMapX. The direction is copied and may be null, and so may the
  // configuration, on which the mapping holds a reference.
  HyxProjectInDirectionCrvSurMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                                  const HyxCrvLimits& curveLimits, const HyxMathVector* direction, double maxGap, int n,
                                  const double* refParams, const double* curveParams, short copy,
                                  HyxSoftwareConfiguration*);
  HyxProjectInDirectionCrvSurMapX(const HyxCurve* refCurve, double refLow, double refHigh, const HyxCurve* curve,
                                  double curveLow, double curveHigh, const HyxMathVector* direction, double maxGap,
                                  int n, const double* refParams, const double* curveParams, short copy,
                                  HyxSoftwareConfiguration*);
  explicit HyxProjectInDirectionCrvSurMapX(const HyxProjectInDirectionCrvSurMapX* other);
  HyxProjectInDirectionCrvSurMapX(const HyxProjectInDirectionCrvSurMapX&) = default;
  HyxProjectInDirectionCrvSurMapX& operator=(const HyxProjectInDirectionCrvSurMapX&) = default;
  HyxProjectInDirectionCrvSurMapX& operator=(HyxProjectInDirectionCrvSurMapX&&) = default;

  // Takes three components. Null gives a mapping without direction the zero vector, and is fatal for one that has one.
  void SetDir(const double* direction);
  const HyxMathVector* GetDir() const { return _direction ? &*_direction : nullptr; }
  void SetConfig(HyxSoftwareConfiguration*);
  HyxSoftwareConfiguration* GetConfig() const { return _configuration.Get(); }
  void Dump(HyxQelOutput&) const override;

protected:
  void Reconverge(const HyxCurve* from, double param, const HyxCurve* to, double& guess, double low, double high,
                  double tolerance) const override;

private:
  std::optional<HyxMathVector> _direction;
  HyxShared<HyxSoftwareConfiguration> _configuration;
};

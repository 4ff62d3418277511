#pragma once
#include "HyxGeometricType.h"
#include "HyxKept.h"
#include "HyxQelClassPool.h"
#include "HyxQelVirtual.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxSurParam.h"

class HyxSurLimits;

// Turns a tolerance in space into one in the parameters (u, v) of a surface, at a position on it: a step that changes
// the point by no more than the tolerance in space changes (u, v) by no more than the UV tolerance.
//
//   HyxComputeUVTolerance tolerance(factory, configuration, surface, position, 0.001);
//   tolerance.Run();
//   if (!tolerance.IsDistorsionTooLarge()) Use(tolerance.GetUVTolerance());
//
// The level of the configuration chooses the rule. Below HyxQelVersionLevel_ComputeUVTolerance_NewRun only the two
// parameter directions are looked at, and no surface counts as distorted.
class HyxComputeUVTolerance : public HyxQelVirtual {
public:
  HyxDeclareClassPool(HyxComputeUVTolerance, 10, hyxqelPoolTEMP)

  // The surface must live as long as the object is run. The factory is not used.
  HyxComputeUVTolerance(HyxGeoFactory*, HyxSoftwareConfiguration*, const HyxSurface*, const HyxSurParam&,
                        double tolerance);

  // Replaces the surface and the position. The configuration and the tolerance in space stay.
  void SetParameters(const HyxSurface*, const HyxSurParam&);

  // Computes all that the three getters answer. A null surface is fatal.
  void Run();

  // Has no meaning before Run.
  double GetUVTolerance() const { return _uvTolerance; }
  // Whether the surface shrinks to a point or a curve there, in some direction of (u, v). The UV tolerance is then the
  // tolerance in space. It is true before Run.
  bool IsAPole() const { return _isAPole; }
  // Whether one tolerance can't serve for all directions: there is a pole, or (u, v) are stretched more than sqrt(50)
  // times as much in one direction as in another. It is true before Run.
  bool IsDistorsionTooLarge() const { return _isDistorsionTooLarge; }

  // Does what Run does, without an object.
  static void HyxGetUVTolerance(const HyxSoftwareConfiguration*, const HyxSurface*, const HyxSurParam&,
                                const double& tolerance, double& uvTolerance, bool& isAPole,
                                bool& isDistorsionTooLarge);

private:
  HyxShared<HyxSoftwareConfiguration> _configuration;
  const HyxSurface* _surface;   // never owned
  HyxSurParam _position;
  double _tolerance;
  double _uvTolerance = 0;
  bool _isAPole = true, _isDistorsionTooLarge = true;
};

// Answers a new object, which the caller deletes. A null factory or surface is fatal.
HyxComputeUVTolerance* HyxCreateComputeUVTolerance(HyxGeoFactory*, HyxSoftwareConfiguration*, const HyxSurface*,
                                                   const HyxSurParam&, double tolerance);

// Whether two boxes of a surface's parameters meet when the gap between them is measured against a tolerance in space.
// Boxes that lie apart also count as meeting when the surface has a pole between them, or is too distorted there. Below
// the level HyxQelVersionLevel_ComputeUVTolerance_NewRun the tolerance has no effect. Empty boxes meet nothing.
//
// A null surface is fatal when the answer depends on the surface.
bool IsUVIntersectingAt3DTol(const HyxSoftwareConfiguration*, const HyxSurface*, const HyxSurLimits&,
                             const HyxSurLimits&, double tolerance);

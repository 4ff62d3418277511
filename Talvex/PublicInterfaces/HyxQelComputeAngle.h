#pragma once

class HyxTolerance;

// Values of a periodic parameter. The variants differ in the scale s that enters their margin: ScaleSafe takes that of
// the tolerance, and raises HyxToleranceError if it is in error; the others take 1.

// Moves the value by whole periods to between ref and ref + period, but no further than into the margin around that
// interval: (max(period, |ref|) + s) * RelativeEpsilon. A period of 0 is reported on the standard trace.
void HyxQelComputeAngleDeprecated(double value, double ref, double period, double& result);
void HyxQelComputeAngleScaleOff(const HyxTolerance&, double value, double ref, double period, double& result);
void HyxQelComputeAngleScaleSafe(const HyxTolerance&, double value, double ref, double period, double& result);

// One whole period around the middle of an interval; the interval itself if it is that long within (period + s) *
// RelativeEpsilon.
void HyxQelComputeMaxAnglesDeprecated(const HyxTolerance&, double low, double high, double period, double& maxLow,
                                      double& maxHigh);
void HyxQelComputeMaxAnglesScaleOff(const HyxTolerance&, double low, double high, double period, double& maxLow,
                                    double& maxHigh);
void HyxQelComputeMaxAnglesScaleSafe(const HyxTolerance&, double low, double high, double period, double& maxLow,
                                     double& maxHigh);

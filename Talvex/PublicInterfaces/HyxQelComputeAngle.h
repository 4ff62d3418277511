#pragma once

class HyxTolerance;

// Functions for the values of a periodic parameter, such as an angle. Each comes in three variants, which differ only
// in the scale s that enters its margin. The variant ScaleSafe takes the scale of the tolerance, and raises
// HyxToleranceError if the tolerance is in error. The variants Deprecated and ScaleOff take 1, and ignore a tolerance.

// Shifts the value by whole periods into the interval from ref to ref + period. The shift stops one period early if
// that leaves the value outside by less than the margin (max(period, |ref|) + s) * HyxTolerance::RelativeEpsilon. A
// period of 0 leaves the value as it is, and writes a line on the standard trace.
void HyxQelComputeAngleDeprecated(double value, double ref, double period, double& result);
void HyxQelComputeAngleScaleOff(const HyxTolerance&, double value, double ref, double period, double& result);
void HyxQelComputeAngleScaleSafe(const HyxTolerance&, double value, double ref, double period, double& result);

// Gives the interval of one whole period that has the same middle as the one from low to high. If that is one period
// long already, within the margin (period + s) * HyxTolerance::RelativeEpsilon, it is given back unchanged.
void HyxQelComputeMaxAnglesDeprecated(const HyxTolerance&, double low, double high, double period, double& maxLow,
                                      double& maxHigh);
void HyxQelComputeMaxAnglesScaleOff(const HyxTolerance&, double low, double high, double period, double& maxLow,
                                    double& maxHigh);
void HyxQelComputeMaxAnglesScaleSafe(const HyxTolerance&, double low, double high, double period, double& maxLow,
                                     double& maxHigh);

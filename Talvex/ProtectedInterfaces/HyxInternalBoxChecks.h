#pragma once

class HyxCurve;
class HyxSurface;

// Find faults in how a curve or a surface computes its boxes. The boxes of neighbouring arcs, or patches, must touch
// (HyxCurve::GetInternalMaxBoundingBox). Each pair that leaves a gap is reported on HyxQelOutput::GetOut, with the two
// boxes. The answer is 1 when there is none, and for null.
extern "C" {
unsigned char CheckCurveInternalMaxBoundingBoxes(const HyxCurve*);
unsigned char CheckSurfaceInternalMaxBoundingBoxes(const HyxSurface*);
}

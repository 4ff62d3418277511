#pragma once
#include "HyxCurveShape.h"
#include "HyxGap.h"

struct HyxLimitedShape {
  const HyxCurveShape& shape;
  HyxRange limits;
};

// The arcs of a shape. They are known as a full turn also where only its points tell that it repeats itself, as those
// of a line around a cylinder do.
HyxArcs HyxRepeatedArcsOf(const HyxCurveShape&, const HyxGap&);

// Whether the second shape is the first one moved, within the gap and up to a linear map of parameters. That map
// leads from the first to the second; it may be null, and stays as it is without a match. The limits needn't match.
//
// Shapes that have ends match end to end. Those that haven't, full turns and those that only the model ends, may be
// shifted along each other: they are laid together in the middle of the first one's limits. Where the second one passes
// that place several times, it is done within its limits, or near to them.
bool HyxMatchCurves(const HyxLimitedShape& first, const HyxMathTransformation& move, const HyxLimitedShape& second,
                    const HyxGap&, const HyxTolerance&, HyxMathTransformation1D* map);

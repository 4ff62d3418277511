#pragma once
#include "HyxParamData.h"

class HyxMapX;

// Answers the largest distance between corresponding points of the two curves of a mapping, over that range of its
// reference curve. Both must be there. Each arc of either curve is searched for itself, so that a defect on a short one
// is found: any gap of more than a tenth of the resolution, to nine tenths of its size. Pairs of which a point lies
// farther from the origin than `reach` don't count. NaN says that a curve has a point without coordinates.
double HyxFindGap(const HyxMapX&, const HyxParamRange<double>& onRefCurve, double reach);

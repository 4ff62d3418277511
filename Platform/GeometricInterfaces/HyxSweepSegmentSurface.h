#pragma once
#include "HyxSurface.h"

// The surface that a moving straight segment sweeps. It has knots in u only, and is smooth in v.
//
// This library doesn't create this kind: CreateSweepSegmentSurface always answers null.
class HyxSweepSegmentSurface : public HyxSurface {
  HyxDeclareInterface(HyxSweepSegmentSurface, HyxSurface)
};

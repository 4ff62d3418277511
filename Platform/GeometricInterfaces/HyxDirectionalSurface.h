#pragma once
#include "HyxSurface.h"

// A surface that is swept from a curve on another surface, between a start and an end.
//
// This library doesn't create this kind: CreateDirectionalSurface always answers null.
class HyxDirectionalSurface : public HyxSurface {
  HyxDeclareInterface(HyxDirectionalSurface, HyxSurface)
};

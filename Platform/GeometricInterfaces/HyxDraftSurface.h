#pragma once
#include "HyxSurface.h"

// A surface that leans from a direction by a draft angle, as the wall of a moulded part does.
//
// This library doesn't create this kind: CreateDraftSurface always answers null.
class HyxDraftSurface : public HyxSurface {
  HyxDeclareInterface(HyxDraftSurface, HyxSurface)

  // Answers the surface that defines this one. Null means that the draft surface is broken.
  virtual const HyxSurface* GetDefinition() const = 0;
};

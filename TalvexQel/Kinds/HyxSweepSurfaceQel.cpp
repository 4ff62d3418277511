/*
 * Constructs the sweep surface, either empty or on a NURBS surface, which is checked before its
 * limits are read and it becomes the base.
 */
#include "HyxSweepSurfaceQel.h"
#include "HyxAdapter.h"

HyxSweepSurfaceQel::HyxSweepSurfaceQel(HyxQelContainer* container)
    : HyxSurfaceOnSurfaceQel(container, HyxNurbsSurfaceType) {
  EmbedInterface<HyxSweepSurfaceAdapter<HyxSweepSurface, HyxSweepSurfaceQel>>(this);
}

HyxSweepSurfaceQel::HyxSweepSurfaceQel(HyxQelContainer* container, HyxNurbsSurface* surface)
    : HyxSweepSurfaceQel(container) {
  CheckSupport("Surface", surface);
  InitLimits(RangesOf(surface->GetLimits()));
  TakeBase(*surface);
}

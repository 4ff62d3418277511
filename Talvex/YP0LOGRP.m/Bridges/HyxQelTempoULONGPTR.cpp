/*
 * Creates a HyxQelTempoULONGPTR for a factory by way of HyxQelDebug.
 */
#include "HyxQelTempoULONGPTR.h"
#include "HyxQelDebug.h"

HyxQelTempoULONGPTR* HyxQelTempoULONGPTR::Create(HyxGeoFactory* factory) {
  return HyxQelDebug::HyxQelTempoULONGPTR_Create(factory);
}

/*
 * Asks HyxQelDebug about a factory or an object and answers whether HyxQelFusion has an
 * implementation for the result. Null gives 0.
 */
#include "HyxQelIsVORPAKb.h"
#include "HyxGeoFactory.h"
#include "HyxQelDebug.h"
#include "HyxQelFusion.h"

unsigned char HyxQelIsVORPAKb(const HyxGeoFactory* factory) {
  return factory && HyxQelFusion::GetImpl(HyxQelDebug::IsFactoryVORPA(const_cast<HyxGeoFactory*>(factory)));
}

unsigned char HyxQelIsVORPAKb(const HyxIQelObject* object) {
  return object && HyxQelFusion::GetImpl(HyxQelDebug::hyxvditf(const_cast<HyxIQelObject*>(object)));
}

/*
 * Creates the converter through a function in HyxGMPolyOperators. The address is looked up on the
 * first call and kept, a null included, and without it the answer is null.
 */
#include "HyxQelConvertMultiBodyToPoly.h"
#include "HyxGetFunctionAddress.h"

HyxQelConvertMultiBodyToPoly* HyxQelConvertMultiBodyToPoly::Create(HyxGeoFactory* factory,
                                                                   HyxSoftwareConfiguration* configuration) {
  typedef HyxQelConvertMultiBodyToPoly* (*Creator)(HyxGeoFactory*, HyxSoftwareConfiguration*);
  static const auto create =
      reinterpret_cast<Creator>(HyxGetFunctionAddress("HyxGMPolyOperators", "HyxCreateConvertMultiBodyToPolyBridge"));
  return create ? create(factory, configuration) : nullptr;
}

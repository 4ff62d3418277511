/*
 * Raises HyxGeoObInError under the key GeoObInOwnedPart on behalf of HyxOwnedPart.
 */
#include "HyxOwnedPart.h"
#include "HyxTalvexError.h"

void HyxOwnedPart::RaiseOwned() { HyxGeoObInError::Raise("GeoObInOwnedPart"); }

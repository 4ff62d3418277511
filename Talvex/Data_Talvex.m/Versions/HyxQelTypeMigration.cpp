/*
 * Registers the functions that write, read and correct a migrated type. Each place is meant to be
 * filled once, with a function that isn't null.
 */
#include "HyxQelTypeMigration.h"
#include "HyxTalvexError.h"

namespace {

// Both errors carry the address of the place and the name of the setter, which tells the three
// uses of this template apart. Null is tested first, so a null given to a filled place counts as
// the null error.
template <class Function> void SetOnce(Function& place, Function function, const char* setter) {
  if (!function) qelier(HyxQelTypeMigration::NullFunctionError, &place, setter);
  if (place) qelier(HyxQelTypeMigration::SecondFunctionError, &place, setter);
  place = function;
}

}

void HyxQelTypeMigration::SetStreamFct(StreamFct function) {
  SetOnce(_stream, function, "HyxQelTypeMigration::SetStreamFct");
}
void HyxQelTypeMigration::SetUnstreamFct(UnstreamFct function) {
  SetOnce(_unstream, function, "HyxQelTypeMigration::SetUnstreamFct");
}
void HyxQelTypeMigration::SetCorrection(Correction function) {
  SetOnce(_correction, function, "HyxQelTypeMigration::SetCorrection");
}

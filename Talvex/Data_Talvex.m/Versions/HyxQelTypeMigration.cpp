#include "HyxQelTypeMigration.h"
#include "HyxTalvexError.h"

namespace {

constexpr unsigned nullFunction = 1515, secondFunction = 1516;

template <class Function> void SetOnce(Function& place, Function function, const char* setter) {
  if (!function) qelier(nullFunction, &place, setter);
  if (place) qelier(secondFunction, &place, setter);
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

// What the library tells on the standard output would stand between the results, and they would be no valid JSON.
#include "HyxQelOutput.h"

namespace {

struct Silence {
  Silence() { HyxQelOutput::GetOut().SetStream(nullptr); }
} const silence;

}

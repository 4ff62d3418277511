/*
 * Passes on the place that the default arguments capture at the call.
 */
#include "HyxQelnull.h"
#include "HyxError.h"

void HyxQelnull(const char* file, int line) { HyxFatalError::Stop("HyxQelnull", file, line); }

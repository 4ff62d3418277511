/*
 * Points a new attribute list at the default tolerance, so that GetTolerance has an object to
 * refer to before anything is added.
 */
#include "HyxMathSearch.h"
#include "HyxTolerance.h"

HyxMathAttrList::HyxMathAttrList() : _tolerance(&HyxGetDefaultTolerance()) {}

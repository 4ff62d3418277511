#pragma once
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"

class HyxQelOutput;
struct HyxOptimiseContinuityOutputData;

// These tell whether a replayed run has given what is in its record. Each difference gets a line on the output; those
// of the deformation go to the standard trace instead. Without anything in the record all is well. What is not a number
// differs from everything.

// The tolerances are those of the model.
bool ValidateOutputData(HyxQelOutput&, const HyxTolerance&, const HyxOptimiseContinuityOutputData& reference,
                        const HyxOptimiseContinuityOutputData& found);
// The tolerances are those of the reference.
bool ValidateMultiForm(HyxQelOutput&, const HyxFrFNurbsMultiForm* reference, const HyxFrFNurbsMultiForm* found);
bool ValidateBipar(HyxQelOutput&, const HyxFrFNurbsBipar* reference, const HyxFrFNurbsBipar* found);
bool ValidateKnotVector(HyxQelOutput&, const HyxTolerance&, const HyxKnotVector* reference, const HyxKnotVector* found);

#pragma once
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxTolerance.h"
#include <memory>

class HyxQelStream;

// The curves and surfaces in the record of an optimiser. Null is recorded too.

void WriteMultiForm(HyxQelStream&, const HyxFrFNurbsMultiForm*);
void WriteBipar(HyxQelStream&, const HyxFrFNurbsBipar*);

// How the forms of a record are made again.
struct HyxFormContext {
  double ratio;   // by which all lengths and parameters grow
  HyxSoftwareConfiguration* configuration;
  const HyxTolerance& tolerance;
};
// Damaged data raises an error, and so do knots that a stream may hold and a form may not.
std::unique_ptr<HyxFrFNurbsMultiForm> ReadMultiForm(const HyxFormContext&, HyxQelStream&);
std::unique_ptr<HyxFrFNurbsBipar> ReadBipar(const HyxFormContext&, HyxQelStream&);

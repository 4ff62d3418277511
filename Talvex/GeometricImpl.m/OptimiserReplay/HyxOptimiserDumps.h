#pragma once
#include "HyxQelOutput.h"
#include <string>

class HyxFrFNurbsBipar;
class HyxFrFNurbsMultiForm;
class HyxGeometry;
struct HyxOptimiserInput;

// Writes what there is to tell of the run of an optimiser, one value on each line.
class HyxOptimiserDump {
public:
  explicit HyxOptimiserDump(HyxQelOutput& output) : _output(output) {}

  void WriteTitle(const char* what);   // "Input " or "Output"
  void WriteLine(const std::string& label, const auto& value) { Begin(label) << value << std::endl; }

  // A null form is left out with its label. The debug setting OptimiseContinuity_SimpleDump leaves out the control
  // points of a surface that may be told in short.
  enum Length { Whole, MayBeShort };
  void WriteForm(const char* label, const HyxFrFNurbsMultiForm*);
  void WriteForm(const char* label, const HyxFrFNurbsBipar*, Length);

  HyxQelOutput& Begin(const std::string& label);

private:
  HyxQelOutput& _output;
};

// Writes what a run starts from. The version is that of the record that the optimiser was made from, or 0.
void DumpInput(const HyxOptimiserInput&, int recordVersion, HyxQelOutput&);
// Writes on the standard trace how far a NURBS curve lies from the original at the same shares of their limits, and
// where its knots are. Does nothing unless both are NURBS curves.
void DumpResultKnots(const HyxGeometry* original, const HyxGeometry* result);

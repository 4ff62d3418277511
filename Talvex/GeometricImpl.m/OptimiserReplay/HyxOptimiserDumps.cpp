/*
 * Prints the input of an optimiser run as labelled text, and compares a result curve with its
 * original. HyxOptimiserDump holds the layout: Begin pads the label and hands back the stream,
 * WriteLine adds a value and ends the line, and WriteForm puts a whole form below its label.
 * DumpInput goes through the input with these, first the settings and then the forms.
 * DumpResultKnots stands apart: it samples two NURBS curves and writes to the standard trace.
 */
#include "HyxOptimiserDumps.h"
#include "../Optimisers/HyxOptimiseContinuityRoot.h"
#include "../Optimisers/HyxOptimiserInput.h"
#include "HyxCrvEvalCommand.h"
#include "HyxCrvLimits.h"
#include "HyxSettings.h"
#include <algorithm>
#include <limits>

HyxQelOutput& HyxOptimiserDump::Begin(const std::string& label) {
  constexpr size_t width = 35;
  // The minimum keeps the unsigned subtraction from wrapping round. "Deformation" has 11
  // characters and gets 24 spaces; a label of 40 gets none and pushes its colon to the right.
  const size_t missing = width - std::min(label.size(), width);
  return _output << " " << label << std::string(missing, ' ') << ": ";
}

void HyxOptimiserDump::WriteTitle(const char* what) {
  constexpr const char* line = " -------------------------------------";
  _output << std::endl << line << std::endl;
  _output << " ------ HyxOptimizeContinuity " << what << ": " << std::endl << line << std::endl;
}

void HyxOptimiserDump::WriteForm(const char* label, const HyxFrFNurbsMultiForm* curves) {
  if (!curves) return;
  // The empty value leaves the label on a line of its own, since the form takes several lines
  // below it.
  WriteLine(label, "");
  HyxMathNurbsMultiFormDump(curves, _output);
}

void HyxOptimiserDump::WriteForm(const char* label, const HyxFrFNurbsBipar* surface, Length length) {
  if (!surface) return;
  WriteLine(label, "");
  // Both must hold: a surface asked for as Whole is written in full whatever the setting says.
  const bool isShort = length == MayBeShort && HyxSettings::Get().OptimiseContinuity_SimpleDump != 0;
  if (isShort) _output << " Bipar not dumped in SimpleDump  " << std::endl;
  else surface->Dump(_output);
  if (length == MayBeShort)
    _output << " Number of C2 Nurbs patches: " << surface->GetNumberOfC2NurbsSurfaces() << std::endl;
}

namespace {

const char* NameOf(int type) {
  switch (type) {
    case HyxOptimiseContinuityRoot::General: return "HyxOptimiseContinuityImpl";
    case HyxOptimiseContinuityRoot::Forced: return "HyxForceOptimiseContinuityImpl";
    case HyxOptimiseContinuityRoot::Global: return "HyxOptimiseContinuityVd11";
  }
  // A type without a name gives an empty string, which the caller can append as it is.
  return "";
}

// Ten ranks stand on a line, but for the first line, which has eleven.
void DumpKnotsToKeep(HyxOptimiserDump& dump, const char* direction, const std::vector<int>& ranks,
                     HyxQelOutput& output) {
  constexpr size_t ranksOnLine = 10;
  dump.WriteLine(std::string("Nb knots to keep in ") + direction, ranks.size());
  for (size_t i = 0; i < ranks.size(); ++i) {
    output << " " << ranks[i];
    // The test on i keeps a break from following the very first rank. With 25 ranks the breaks
    // come after index 10 and index 20, which gives lines of 11, 10 and 4.
    const bool endsLine = i > 0 && i % ranksOnLine == 0 && i + 1 < ranks.size();
    if (endsLine) output << std::endl;
  }
}

void DumpEnds(HyxOptimiserDump& dump, const std::string& direction, const HyxEndOrders& ends) {
  dump.WriteLine("Imposed boundary condition  " + direction, ends.isImposed);
  dump.WriteLine("Imposed boundary continuity " + direction + " left", ends.left);
  dump.WriteLine("Imposed boundary continuity " + direction + " right", ends.right);
}

}

void DumpInput(const HyxOptimiserInput& input, int recordVersion, HyxQelOutput& output) {
  HyxOptimiserDump dump(output);
  dump.WriteTitle("Input ");
  dump.WriteLine("Loaded from replay stream version", recordVersion);
  // The number stands before the name, so a type that NameOf doesn't know can still be told.
  dump.WriteLine("Implementation", std::to_string(input.type) + NameOf(input.type));
  // Neither branch ends its line in this function; the line break after them serves both.
  if (input.configuration) input.configuration->Dump(output);
  else dump.Begin("Config") << "NULL";
  output << std::endl;

  dump.WriteLine("DimMode", input.kind);
  dump.WriteLine("DimMF2D", input.isOnSupport);
  dump.WriteLine("Objective Continuity", input.objectiveContinuity);
  // The tolerance is a length and is told in units of the scale, as the deformation is in the
  // output dump. The G1 tolerance further down is written as it is held.
  dump.WriteLine("Deformation Tolerance", input.tolerance / input.scale);
  dump.WriteLine("Keep Segmentation", input.keepsSegmentation);
  dump.WriteLine("Sliding mode", input.slidingMode);
  dump.WriteLine("Switch result to bipar", input.slidingDirection);
  dump.WriteLine("Discreet measure mode", input.discreetMeasureMode);
  dump.WriteLine("Discretization factor", input.discretizationFactor);
  dump.WriteLine("Local Discretization active", input.measuresDeformedArcsOnly ? "TRUE" : "FALSE");
  dump.WriteLine("_EmulateMultiFormFunction", input.multiFormFunctionMode.has_value());
  // A 0 here can also mean that no mode is set; the line before tells the two apart.
  dump.WriteLine("_MultiFormFunctionMode", input.multiFormFunctionMode.value_or(0));
  DumpKnotsToKeep(dump, "U", input.knotsToKeep[0], output);
  DumpKnotsToKeep(dump, "V", input.knotsToKeep[1], output);
  DumpEnds(dump, "U", input.ends[0]);
  DumpEnds(dump, "V", input.ends[1]);
  dump.WriteLine("G1      boundary check", input.checksG1);
  dump.WriteLine("G1      boundary tolerance", input.g1Tolerance);

  dump.WriteForm("Initial multiform", input.curves);
  dump.WriteForm("Initial bipar", input.surface, HyxOptimiserDump::MayBeShort);
  dump.WriteForm("Reference multiform", input.reference);
  dump.WriteForm("Supporting bipar", input.support, HyxOptimiserDump::Whole);
  dump.WriteForm("Supporting bipar (debug)", input.debugSupport, HyxOptimiserDump::Whole);
}

void DumpResultKnots(const HyxGeometry* original, const HyxGeometry* result) {
  // The type test is what makes the static casts below valid, and it also turns away null.
  const auto isCurve = [](const HyxGeometry* geometry) { return geometry && geometry->IsATypeOf(HyxNurbsCurveType); };
  if (!isCurve(original) || !isCurve(result)) return;
  const auto &before = static_cast<const HyxNurbsCurve&>(*original),
             &after = static_cast<const HyxNurbsCurve&>(*result);
  const HyxCrvLimits limitsBefore = before.GetLimits(), limitsAfter = after.GetLimits();
  const HyxKnotVector& knots = HyxRequired(after.GetKnotVector());
  HyxQelOutput& output = HyxQelOutput::GetOut();

  constexpr int sampleCount = 10000, samplesOnLine = 100;
  double largest = 0;
  size_t knot = 0;
  for (int i = 0; i < sampleCount; ++i) {
    // The same share of each curve's own limits is taken, so the curves may have different
    // parameter ranges. The shares run from 0 to 0.9999 in steps of 0.0001.
    const double ratio = static_cast<double>(i) / sampleCount;
    const HyxCrvParam positionBefore(ratio, limitsBefore), positionAfter(ratio, limitsAfter);
    // A knot is told at the first sample that reaches it, and at most one for each sample. Two
    // knots within one step are therefore told at successive samples. The size is tested first, so
    // the index stays valid once the knots are used up.
    if (knot < knots.Knots().size() && positionAfter.GetParam() >= knots.Knots()[knot]) {
      output << "ResultKnot = " << knots.Knots()[knot] << " Multiplicity = " << knots.Multiplicities()[knot]
             << std::endl;
      ++knot;
    }
    HyxMathPoint pointBefore, pointAfter;
    before.Eval(positionBefore, HyxCrvEvalCommand::EvalPoint, &pointBefore);
    after.Eval(positionAfter, HyxCrvEvalCommand::EvalPoint, &pointAfter);
    const double distance = pointBefore.DistanceTo(pointAfter);
    // One distance in a hundred is written, which makes 100 lines, while the largest is taken over
    // all 10000 samples.
    if (i % samplesOnLine == 0) output << "Dist = " << distance << std::endl;
    largest = std::max(largest, distance);
  }
  output << "DistMax = " << largest << std::endl;
}

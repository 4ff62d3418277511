/*
 * Prints the result of an optimiser run, writes it to a record and builds it again from one, where
 * the reading must follow the order of the writing: version, deformation, ratio, curves, surface.
 */
#include "HyxOptimiseContinuityOutputData.h"
#include "HyxOptimiserDumps.h"
#include "HyxQelStream.h"

void HyxOptimiseContinuityOutputData::Dump(HyxQelOutput& output, double scale) const {
  HyxOptimiserDump dump(output);
  dump.WriteTitle("Output");
  dump.WriteLine("Deformation", deformation / scale);
  dump.WriteLine("Deformation ratio", ratio);
  dump.WriteForm("Result multiform", curves);
  dump.WriteForm("Result bipar", surface, HyxOptimiserDump::MayBeShort);
}

void HyxOptimiseContinuityOutputData::Write(HyxQelStream& stream) const {
  stream.WriteLong(version);
  stream.WriteDouble(deformation);
  stream.WriteDouble(ratio);
  WriteMultiForm(stream, curves);
  WriteBipar(stream, surface);
}

HyxRecordedOptimiserOutput::HyxRecordedOptimiserOutput(const HyxFormContext& context, HyxQelStream& stream) {
  stream.ReadLong(version);
  stream.ReadDouble(deformation);
  // Only the deformation is a length and grows with the model; the ratio stays as recorded.
  deformation *= context.ratio;
  stream.ReadDouble(ratio);
  _curves = ReadMultiForm(context, stream);
  _surface = ReadBipar(context, stream);
  curves = _curves.get();
  surface = _surface.get();
}

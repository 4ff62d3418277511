// The record of what an optimiser starts from:
//
//   the numbers, as ExchangeNumbers lists them
//   the lowest version that a reader must know
//   the configuration
//   the curves or the surface, the reference curves and the support
//   the coordinates of the support
//   whether HyxFrFNurbsMultiForm::OptimiseContinuities does the work, and in which mode
#include "../../Replay_Talvex.m/Records/HyxRecordFrames.h"
#include "../Optimisers/HyxOptimiserInput.h"
#include "HyxDebuggerHooks.h"
#include "HyxExtQelReplay.h"
#include "HyxMathPolynomXY.h"
#include "HyxOptimiseContinuityOperator.h"
#include "HyxOptimiseContinuityOutputData.h"
#include "HyxQelContainerFunctions.h"
#include "HyxSettings.h"
#include <algorithm>

using Operator = HyxOptimiseContinuityOperator;

namespace {

// Hands each number to something that writes or reads it, in the order of the record.
void ExchangeNumbers(auto& exchange, auto& input, int version) {
  // Writing and reading share this list, so the order here is the layout of the record. The type
  // of a field picks the overload of the writer or reader, and changing that type can change the
  // layout too.
  exchange(input.type);
  exchange(input.scale);
  exchange(input.kind);
  exchange(input.isOnSupport);
  exchange(input.slidingMode);
  exchange(input.slidingDirection);
  exchange(input.discreetMeasureMode);
  exchange(input.keepsSegmentation);
  exchange(input.discretizationFactor);
  // A record of version 5 lacks this number. Reading it anyway would take maxDegree in its place
  // and shift all that follows, so the field keeps its initial value instead.
  if (version >= Operator::WithDeformedArcsOnly) exchange(input.measuresDeformedArcsOnly);
  exchange(input.maxDegree);
  exchange(input.tolerance);
  exchange(input.objectiveContinuity);
  // The loops write no counts, so the sizes of ends and knotsToKeep are part of the layout.
  for (auto& ends : input.ends) {
    exchange(ends.isImposed);
    exchange(ends.left);
    exchange(ends.right);
  }
  exchange(input.checksG1);
  exchange(input.g1Tolerance);
  for (auto& ranks : input.knotsToKeep) exchange(ranks);
}

// A bool finds no overload of its own here and is promoted to int, so it takes up a long.
// NumberReader has to read it as one.
struct NumberWriter {
  void operator()(int value) { stream.WriteLong(value); }   // also for truth values
  void operator()(double value) { stream.WriteDouble(value); }
  void operator()(unsigned char value) { stream.WriteBoolean(value); }
  void operator()(const std::vector<int>& values) {
    // The count goes first, also for an empty list, which is then just a 0.
    stream.WriteLong(static_cast<int>(values.size()));
    stream.WriteLong(values.data(), static_cast<int>(values.size()));
  }

  HyxQelStream& stream;
};

// These overloads take references, to which nothing is promoted, so bool needs its own. It must
// read a long to match what NumberWriter has written.
struct NumberReader {
  void operator()(int& value) { stream.ReadLong(value); }
  void operator()(double& value) { stream.ReadDouble(value); }
  void operator()(unsigned char& value) { stream.ReadBoolean(value); }
  void operator()(bool& value) {
    int number;
    stream.ReadLong(number);
    value = number != 0;
  }
  void operator()(std::vector<int>& values) {
    int count;
    stream.ReadLong(count);
    // A negative count would turn into a huge size in resize.
    if (count < 0) HyxRaiseDamaged("number of knots to keep", stream);
    // The count is checked before any memory is taken for it.
    stream.CheckCount(count, sizeof(int));
    values.resize(count);
    stream.ReadLong(values.data(), count);
  }

  HyxQelStream& stream;
};

}

// Writes the layout of Newest, whatever the optimiser uses of it. OptimiserReader::Read takes the
// parts in the same order, and a new part needs a new RecordVersion there to guard it.
void HyxOptimiseContinuityOperator::WriteInput(HyxQelStream& stream) {
  const HyxOptimiserInput input = _optimiser.GetInput();
  HyxQelOutput& trace = HyxQelOutput::GetOut();
  NumberWriter writer{stream};
  ExchangeNumbers(writer, input, Newest);
  // IsVersionKnown reads this number. A reader whose Newest is lower than it refuses the record.
  stream.WriteLong(Newest);
  // The flag tells the reader whether a configuration follows at all.
  stream.WriteLong(input.configuration != nullptr);
  if (input.configuration) HyxExtQelReplay::StreamConfig(input.configuration, stream);
  else
    trace << " CAUTION: HyxOptimiseContinuityOperator::WriteInput called with no software configuration" << std::endl;

  // The four forms are written without flags of their own here, also when they are null, since
  // ReadForms asks for four in this order.
  WriteMultiForm(stream, input.curves);
  WriteBipar(stream, input.surface);
  WriteMultiForm(stream, input.reference);
  WriteBipar(stream, input.support);
  // Each coordinate has its own flag, so one may be missing without shifting the next.
  for (const auto& coordinate : input.supportEquations) {
    stream.WriteLong(coordinate != nullptr);
    if (coordinate) HyxMathFunctionGeneral::Stream(stream, coordinate.get(), "");
  }
  // Both numbers are written even without a mode, as 0 and 0. The flag keeps a mode of 0 apart
  // from none.
  stream.WriteLong(input.multiFormFunctionMode.has_value());
  stream.WriteLong(input.multiFormFunctionMode.value_or(0));

  // The record is complete by now. Added points are only reported, and a replay has to do without
  // them.
  if (!input.hasMeasurePoints) return;
  hyxqelerror(this);
  trace << " **** HyxOptimiseContinuityOperator::WriteInput ERROR added measure points not recorded ****" << std::endl;
}

namespace {

// Makes an optimiser from a record.
class OptimiserReader {
public:
  OptimiserReader(HyxQelStream& stream, short version) : _stream(stream), _version(version) {}

  // Answers whether there is an optimiser.
  bool Read() {
    // The order is that of the stream, but the steps also build on each other: the scale needs the
    // numbers, the forms need the scale and the configuration, and the options need the finished
    // optimiser.
    NumberReader reader{_stream};
    ExchangeNumbers(reader, _input, _version);
    CheckNumbers();
    if (!IsVersionKnown()) return false;
    ChooseScale();
    ReadConfiguration();
    ReadForms();
    if (!ReadSupportEquations()) return false;
    ReadMultiFormFunction();
    if (!MakeOptimiser()) return false;
    SetOptions();
    return true;
  }

  // It is complete only once Read has answered true. Load then moves it into the operator.
  HyxReplayedOptimiser made;
  // Load chooses the factory by this scale, which need not be that of the record.
  double runScale = 1;

private:
  void CheckNumbers();
  bool IsVersionKnown();
  void ChooseScale();
  void ReadConfiguration();
  void ReadForms();
  void CheckSampleCount() const;
  bool ReadSupportEquations();
  void ReadMultiFormFunction();
  bool MakeOptimiser();
  HyxOptimiseContinuity* CreateOptimiser() const;
  void SetOptions();

  HyxQelStream& _stream;
  const short _version;
  // Holds the numbers and options of the record. The configuration, the forms and the equations go
  // to made, which owns them.
  HyxOptimiserInput _input;
};

// The optimisers take any tolerance, but calculate with these numbers.
void OptimiserReader::CheckNumbers() {
  constexpr int mostDerivatives = 1000, mostDegree = HyxMathMaxStreamedDegree;   // no form comes near
  const int objective = _input.objectiveContinuity;
  // ChooseScale divides by the scale, so one that belongs to no category is refused here.
  const bool hasScale = HyxTolerance::ConvertScaleToScaleCategory(_input.scale) != HyxQelScaleNone;
  if (objective < -mostDerivatives || objective > mostDerivatives || !hasScale)
    HyxRaiseDamaged("options of an optimiser", _stream);
  // A degree out of range is brought to the nearest bound instead of being refused: -3 becomes 0.
  _input.maxDegree = std::clamp(_input.maxDegree, 0, mostDegree);
}

bool OptimiserReader::IsVersionKnown() {
  // Older records do not hold the number, and reading it would take the start of the next part.
  if (_version < Operator::WithNeededVersion) return true;
  int needed;
  _stream.ReadLong(needed);
  // What counts is the version needed, not the version written: a record of version 7 that needs 6
  // still loads here, and one that needs 7 does not.
  if (needed <= Operator::Newest) return true;
  HyxQelOutput::GetOut() << "HyxLoadHyxOptimiseContinuity  Version of soft = " << Operator::Newest
                         << " Version of stream = " << _version << " Version of soft necessary = " << needed
                         << " ---> impossible downward compatibility. operator not created" << std::endl;
  hyxqelerror(&_stream);
  return false;
}

void OptimiserReader::ChooseScale() {
  // A scale set in the environment goes before that of the record.
  runScale = IsQelScaleValue_Activated() ? ReadHyxQelScaleCategoryEnvValue() : _input.scale;
  // A record of scale 1 that is replayed at 1000 gets the ratio 1000, and its tolerance of 0.001
  // becomes 1.
  made.ratio = runScale / _input.scale;
  made.tolerance = GetIsolatedScaledHyxTolerance(HyxTolerance::ConvertScaleToScaleCategory(runScale));
  _input.tolerance *= made.ratio;
}

void OptimiserReader::ReadConfiguration() {
  // Without a configuration made.configuration stays null, and the forms are read with that.
  if (_version < Operator::WithConfiguration) return;
  int isThere;
  _stream.ReadLong(isThere);
  if (!isThere) return;
  HyxSoftwareConfiguration* configuration;
  HyxExtQelReplay::UnStreamConfig(_stream, configuration);
  made.configuration.reset(configuration);
}

void OptimiserReader::ReadForms() {
  // The context takes the ratio, the tolerance and the configuration from made, so ChooseScale and
  // ReadConfiguration must have run.
  const HyxFormContext context = {made.ratio, made.configuration.get(), *made.tolerance};
  made.curves = ReadMultiForm(context, _stream);
  made.surface = ReadBipar(context, _stream);
  made.reference = ReadMultiForm(context, _stream);
  made.support = ReadBipar(context, _stream);
  CheckSampleCount();
}

// No run measures a form at more points than memory can hold. One that looks at deformed arcs only needs few of them.
void OptimiserReader::CheckSampleCount() const {
  const double mostSamples = _input.measuresDeformedArcsOnly ? 1e9 : 1e8;
  // Counting in double keeps large products from overflowing, and a factor below 1 counts as 1.
  // With the factor 200 a surface of 100 by 50 control points gives 20000 * 10000 = 2e8 samples,
  // which is refused unless only deformed arcs are measured.
  const double factor = std::max(_input.discretizationFactor, 1);
  double samples = 0;
  if (made.curves) samples = factor * made.curves->GetNumberOfCPs();
  if (made.surface) samples = factor * made.surface->GetNumberOfCPsU() * factor * made.surface->GetNumberOfCPsV();
  if (samples > mostSamples) HyxRaiseDamaged("discretization of an optimiser", _stream);
}

bool OptimiserReader::ReadSupportEquations() {
  if (_version < Operator::WithSupportEquations) return true;
  // Errors are caught here, so equations that cannot be read make Load answer null. Errors in the
  // forms go on to the caller.
  HyxError* error = HyxErrorRaisedBy([this] {
    for (auto& coordinate : made.supportEquations) {
      int isThere;
      _stream.ReadLong(isThere);
      if (!isThere) continue;
      HyxMathFunctionXY* function = nullptr;
      HyxMathFunctionGeneral::UnStream(_stream, function, *made.tolerance, "");
      // The function is owned before it is wrapped below. At the ratio 1000 the wrapper gets the
      // factors 1000, 0.001 and 0.001; at the ratio 1 they would all be 1, and it is left out.
      coordinate.reset(function);
      if (function && made.ratio != 1) {
        const double back = 1 / made.ratio;
        coordinate.reset(new HyxMathScaleFunctionXY(coordinate.release(), made.ratio, back, back));
      }
    }
  });
  const bool isRead = !error;
  HyxError::Flush(error);
  return isRead;
}

void OptimiserReader::ReadMultiFormFunction() {
  if (_version < Operator::WithMultiFormFunction) return;
  int isAsked, mode;
  // The mode is read even when it is not asked for, because the writer always puts it there.
  _stream.ReadLong(isAsked);
  _stream.ReadLong(mode);
  if (isAsked) _input.multiFormFunctionMode = mode;
}

// When the record has both curves and a surface, the curves win. The answer is null without
// either, or for a type that is none of the cases, and Read then fails. MakeOptimiser takes over
// what is created.
HyxOptimiseContinuity* OptimiserReader::CreateOptimiser() const {
  // Takes the place of the tolerance for a forced optimiser, so the recorded tolerance plays no
  // part in creating it.
  constexpr double forcing = -1;
  HyxFrFNurbsMultiForm* const curves = made.curves.get();
  HyxFrFNurbsBipar* const surface = made.surface.get();
  if (!curves && !surface) return nullptr;
  switch (_input.type) {
    case HyxOptimiseContinuityRoot::General:
      if (!curves) return CreateBiparOptimiseContinuity(surface, _input.tolerance);
      // The mode itself is set later, in SetOptions. Here it only matters whether there is one.
      return _input.multiFormFunctionMode
                 ? CreateMultiFormOptimiseContinuity_EmulateMultiFormFunction(curves, _input.tolerance)
                 : CreateMultiFormOptimiseContinuity(curves, _input.tolerance);
    case HyxOptimiseContinuityRoot::Forced:
      return curves ? CreateMultiFormOptimiseContinuity(curves, forcing)
                    : CreateBiparOptimiseContinuity(surface, forcing);
    case HyxOptimiseContinuityRoot::Global:
      if (curves) return CreateGlobalMultiFormOptimiseContinuity(curves, _input.tolerance, _input.maxDegree);
      // The mode may have been changed since, but the optimiser still slides.
      return CreateSlidingBiparOptimiseContinuity(surface, _input.slidingDirection, _input.tolerance, _input.maxDegree);
  }
  return nullptr;
}

bool OptimiserReader::MakeOptimiser() {
  made.optimiser.reset(static_cast<HyxOptimiseContinuityRoot*>(CreateOptimiser()));
  if (!made.optimiser) return false;
  made.recordVersion = _version;
  const double scale = made.optimiser->GetInput().scale;
  HyxQelOutput& trace = HyxQelOutput::GetOut();
  trace << " *** XScale. recorded scale = " << _input.scale << " Run scale = " << scale
        << " traces scale = " << runScale / scale << " ***" << std::endl;
  // A type that differs from the recorded one is reported, but the replay goes on with the
  // optimiser it has.
  if (made.optimiser->GetType() == _input.type) return true;
  trace << " HyxLoadHyxOptimiseContinuity WRONG IMPLEMENTATION. inconsistency at load" << std::endl;
  hyxqelerror(made.optimiser.get());
  return true;
}

// The optimiser gets plain pointers to the reference, the equations and the support. They stay
// with made, which has to live as long as the optimiser.
void OptimiserReader::SetOptions() {
  HyxOptimiseContinuityRoot& optimiser = *made.optimiser;
  // The setting can only switch this on: when it is 0, the record decides.
  optimiser.SetKeepSegmentation(HyxSettings::Get().keepSegmentation != 0 || _input.keepsSegmentation);
  optimiser.SetDiscretization(_input.discretizationFactor, _input.measuresDeformedArcsOnly);
  optimiser.SetObjectiveContinuity(_input.objectiveContinuity);
  optimiser.SetSlidingMode(_input.slidingMode);
  if (_input.multiFormFunctionMode) optimiser.SetMultiFormFunctionMode(*_input.multiFormFunctionMode);
  for (int d = 0; d < 2; ++d) {
    const auto& [isImposed, left, right] = _input.ends[d];
    const std::vector<int>& ranks = _input.knotsToKeep[d];
    // The recorded left and right values are passed on only where they were imposed.
    if (isImposed) optimiser.SetImposedBoundaryContinuity(left, right, d);
    // An empty list is passed on too, with the count 0.
    optimiser.SetKnotsToKeep(static_cast<int>(ranks.size()), ranks.data(), d);
  }
  if (_input.checksG1) optimiser.ActivateG1BoundaryCheck(_input.g1Tolerance);
  optimiser.SetReferenceMultiForm(made.reference.get());
  // The equations come first, since those of the support only stand in where there are none.
  const auto& [x, y, z] = made.supportEquations;
  if (x) optimiser.SetSupportEquations(x.get(), y.get(), z.get());
  if (made.support) optimiser.SetSupport(made.support.get());
  // Last, since an optimiser that is told nothing chooses by its forms.
  if (optimiser.GetInput().discreetMeasureMode != _input.discreetMeasureMode)
    optimiser.SetDiscreetMeasureMode(_input.discreetMeasureMode);
}

}

std::unique_ptr<HyxOptimiseContinuityOperator> HyxOptimiseContinuityOperator::Load(HyxQelStream& stream,
                                                                                   short version) {
  // A newer record is only announced here. Whether it can be read is decided in IsVersionKnown, by
  // the version that it needs.
  if (version > Newest)
    HyxQelOutput::GetOut() << "HyxLoadHyxOptimiseContinuity  version of soft = " << Newest
                           << " version of stream = " << version << " ---> extraneaous data will be ignored"
                           << std::endl;
  if (version < First) return nullptr;
  OptimiserReader reader(stream, version);
  // Nothing has been made in a factory yet, so a failed read leaves none to close.
  if (!reader.Read()) return nullptr;
  // The replay closes the factory.
  HyxGeoFactory* const factory = HyxCreateQelContainer(HyxTolerance::ConvertScaleToScaleCategory(reader.runScale));
  return std::make_unique<HyxOptimiseContinuityOperator>(std::move(reader.made), factory);
}

// Records name the optimiser as it was chosen among those to be recorded.
#define HYX_EXPORT_LOADER(name)                                                                                        \
  extern "C" HyxQelOperator* HyxLoad##name(HyxQelStream& stream, short, short subVersion) {                            \
    return HyxOptimiseContinuityOperator::Load(stream, subVersion).release();                                          \
  }
// Each loader is exported as HyxLoad and the name given, and extern "C" keeps that name as it is,
// so renaming one would keep its records from being found. All of them do the same work; the
// caller owns the operator, or gets null when Load fails.
HYX_EXPORT_LOADER(HyxOptimiseContinuity)
HYX_EXPORT_LOADER(HyxOptimiseContinuityImpl)
HYX_EXPORT_LOADER(HyxOptimiseContinuityForceImpl)
HYX_EXPORT_LOADER(HyxOptimiseContinuityVd11)
HYX_EXPORT_LOADER(HyxOptimiseContinuityLevel1)
HYX_EXPORT_LOADER(HyxOptimiseContinuityLevel2)

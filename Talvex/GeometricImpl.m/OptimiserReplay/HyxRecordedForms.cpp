// A form is recorded as its shape, the limits, the control points, the weights, a marker and the knots:
//
//   curves:     dimension, number of forms, index offset, whether there are weights, control points of each form
//   a surface:  control points in U and V, index offsets in U and V, whether there are weights
#include "HyxRecordedForms.h"
#include "../../Replay_Talvex.m/Records/HyxRecordFrames.h"
#include "HyxMathSetOfPoints.h"
#include "HyxQelStream.h"
#include <climits>

namespace {

// Written as the first number of each form that isn't null. The readers must take it from the
// stream to reach the numbers behind it.
constexpr int recordVersion = 1;
// Each kind of form has its own marker between its points and its knots. A reader that has lost
// its place, or that takes one kind for the other, is stopped there. The values are part of the
// record format, so changing one makes existing records unreadable.
enum Marker : int { EndOfCurves = 220362, EndOfSurface = 170858 };

// Writing

void WriteNumbers(HyxQelStream& stream, std::initializer_list<int> numbers) {
  for (const int number : numbers) stream.WriteLong(number);
}

void WriteLimits(HyxQelStream& stream, int isLimited, auto getLimits) {
  stream.WriteLong(isLimited);
  // Without limits the flag stands alone, so ReadLimits has to look at it before it reads any
  // number.
  if (!isLimited) return;
  double start, end;
  getLimits(start, end);
  stream.WriteDouble(start);
  stream.WriteDouble(end);
}

void WritePoints(HyxQelStream& stream, const HyxMathPoint* points, const double* weights, int count) {
  for (int i = 0; i < count; ++i) stream.WritePoint(points[i]);
  // The weights follow as one block after all the points. Without them nothing is written, and the
  // reader learns this from the flag for weights among the first numbers.
  if (weights) stream.WriteDouble(weights, count);
}

// Reading

bool IsThere(HyxQelStream& stream) {
  unsigned char isThere;
  stream.ReadBoolean(isThere);
  return isThere;
}

void ReadNumbers(HyxQelStream& stream, std::initializer_list<int*> numbers) {
  for (int* const number : numbers) stream.ReadLong(*number);
}

// Reads the parts that curves and surfaces have in common and applies the ratio to them. The calls
// must follow the record: limits, points, marker, knots. Points and weights stay in the reader,
// which must therefore live until the form has been built from them.
class FormReader {
public:
  FormReader(const HyxFormContext& context, HyxQelStream& stream) : _context(context), _stream(stream) {}

  struct Limits {
    int areThere = 0;
    double start = 0, end = 0;
  };
  Limits ReadLimits() {
    Limits limits;
    _stream.ReadLong(limits.areThere);
    if (!limits.areThere) return limits;
    for (double* const end : {&limits.start, &limits.end}) {
      // Limits are parameters and grow by the same ratio as the knots, or they would no longer fit
      // them.
      _stream.ReadDouble(*end);
      *end *= _context.ratio;
    }
    return limits;
  }

  void ReadPoints(int count, int countAcross, bool areWeighted) {
    constexpr unsigned bytesOfPoint = 3 * sizeof(double), bytesOfWeight = sizeof(double);
    if (count < 1 || countAcross < 1) HyxRaiseDamaged("number of control points", _stream);
    // The factor 1ULL makes the product 64 bits wide: 100000 by 100000 gives 10000000000, which
    // would overflow an int. Both counts are known to be positive by now.
    const unsigned long long all = 1ULL * count * countAcross;
    // This has to come before resize, so that a count from a damaged record is checked before
    // memory is asked for it. A point takes 24 bytes, or 32 with its weight.
    _stream.CheckCount(all, bytesOfPoint + (areWeighted ? bytesOfWeight : 0));
    points.resize(all);
    for (HyxMathPoint& point : points) {
      _stream.ReadPoint(point);
      // Only the coordinates grow with the ratio; the weights read below are no lengths and stay
      // as they are.
      for (double* const coordinate : {&point.x, &point.y, &point.z}) *coordinate *= _context.ratio;
    }
    // Without weights the vector is emptied and the read that follows asks for 0 numbers.
    weights.resize(areWeighted ? all : 0);
    _stream.ReadDouble(weights.data(), static_cast<int>(weights.size()));
  }

  void ReadMarker(Marker expected) {
    int marker;
    _stream.ReadLong(marker);
    if (marker != expected) HyxRaiseDamaged("marker of a form", _stream);
  }

  HyxKnotVector ReadKnots(int pointCount) {
    HyxKnotVector knots;
    _stream.ReadKnotVector(knots);
    // The knots must belong to the points already read: a record with 8 points and knots for 9 is
    // refused before a form is made from it.
    if (knots.GetNumberOfControlPoints() != pointCount) HyxRaiseDamaged("knots of a form", _stream);
    // With a ratio of 1 the knots stay just as they were read.
    if (_context.ratio != 1) knots.Set(knots, _context.ratio, 0, _context.tolerance);
    return knots;
  }

  std::vector<HyxMathPoint> points;
  std::vector<double> weights;

private:
  const HyxFormContext& _context;
  HyxQelStream& _stream;
};

// Offsets must fit into a short, so 32767 is accepted and 40000 is refused.
bool IsIndexOffset(int offset) { return offset >= SHRT_MIN && offset <= SHRT_MAX; }

}

void WriteMultiForm(HyxQelStream& stream, const HyxFrFNurbsMultiForm* form) {
  // This flag is all that a null form leaves in the record; IsThere reads it back.
  stream.WriteBoolean(form != nullptr);
  if (!form) return;
  const HyxKnotVector& knots = HyxRequired(form->GetKnotVector());
  // The order is that of the list in ReadMultiForm, and the two must change together.
  WriteNumbers(stream, {recordVersion, form->GetDimension(), form->GetNumberOfForms(), form->GetIndexOffset(),
                        form->IsRational(), knots.GetNumberOfControlPoints()});
  WriteLimits(stream, form->IsLimited(), [&](double& start, double& end) { form->GetLimits(start, end); });
  // The reader expects as many points as one form has, times the number of forms: 3 forms of 8
  // points make 24.
  WritePoints(stream, form->GetControlPoints(), form->GetWeights(), form->GetNumberOfCPs());
  stream.WriteLong(EndOfCurves);
  stream.WriteKnotVector(knots);
}

void WriteBipar(HyxQelStream& stream, const HyxFrFNurbsBipar* form) {
  stream.WriteBoolean(form != nullptr);
  if (!form) return;
  const int countU = form->GetNumberOfCPsU(), countV = form->GetNumberOfCPsV();
  WriteNumbers(stream,
               {recordVersion, countU, countV, form->GetIndexOffsetU(), form->GetIndexOffsetV(), form->IsRational()});
  WriteLimits(stream, form->IsLimitedU(), [&](double& start, double& end) { form->GetLimitsU(start, end); });
  WriteLimits(stream, form->IsLimitedV(), [&](double& start, double& end) { form->GetLimitsV(start, end); });
  WritePoints(stream, form->GetControlPoints(), form->GetWeights(), countU * countV);
  stream.WriteLong(EndOfSurface);
  // The knots of U go before those of V, as the limits do, and ReadBipar takes them in that order.
  stream.WriteKnotVector(HyxRequired(form->GetKnotVectorU()));
  stream.WriteKnotVector(HyxRequired(form->GetKnotVectorV()));
}

std::unique_ptr<HyxFrFNurbsMultiForm> ReadMultiForm(const HyxFormContext& context, HyxQelStream& stream) {
  if (!IsThere(stream)) return nullptr;
  int version, dimension, formCount, indexOffset, isRational, pointCount;
  ReadNumbers(stream, {&version, &dimension, &formCount, &indexOffset, &isRational, &pointCount});
  if (!IsIndexOffset(indexOffset)) HyxRaiseDamaged("index offset of curves", stream);
  FormReader reader(context, stream);
  const FormReader::Limits limits = reader.ReadLimits();
  // The flag from the record decides whether weights are read, and the same flag goes to Set
  // below, so both agree.
  reader.ReadPoints(pointCount, formCount, isRational != 0);
  reader.ReadMarker(EndOfCurves);
  const HyxKnotVector knots = reader.ReadKnots(pointCount);

  auto form = std::make_unique<HyxFrFNurbsMultiForm>();
  // The configuration is given before Set, so the form already has it when its data arrives.
  form->SetSoftwareConfiguration(context.configuration);
  form->Set(reader.points.data(), isRational != 0, &knots, dimension, formCount, reader.weights.data(),
            &context.tolerance);
  form->SetIndexOffset(indexOffset);
  // Limits are set only if the record has them, and only after Set has given the form its knots.
  if (limits.areThere) form->SetLimits(limits.start, limits.end);
  return form;
}

std::unique_ptr<HyxFrFNurbsBipar> ReadBipar(const HyxFormContext& context, HyxQelStream& stream) {
  if (!IsThere(stream)) return nullptr;
  int version, countU, countV, offsetU, offsetV, isRational;
  ReadNumbers(stream, {&version, &countU, &countV, &offsetU, &offsetV, &isRational});
  if (!IsIndexOffset(offsetU) || !IsIndexOffset(offsetV)) HyxRaiseDamaged("index offset of a surface", stream);
  FormReader reader(context, stream);
  // Declarators are evaluated from left to right, so U is read before V, as it was written. Two
  // such calls as arguments of one function would have no fixed order. The knots below rely on
  // this too.
  const FormReader::Limits limitsU = reader.ReadLimits(), limitsV = reader.ReadLimits();
  reader.ReadPoints(countU, countV, isRational != 0);
  reader.ReadMarker(EndOfSurface);
  const HyxKnotVector knotsU = reader.ReadKnots(countU), knotsV = reader.ReadKnots(countV);

  // Wraps the points in the type that the constructor takes; ReadPoints has read exactly countU
  // times countV of them.
  const HyxMathSetOfPoints points(countU * countV, reader.points.data());
  auto form = std::make_unique<HyxFrFNurbsBipar>(context.configuration, &points, isRational != 0, &knotsU, &knotsV,
                                                 countU, countV, reader.weights.data(), context.tolerance);
  form->SetIndexOffsetU(offsetU);
  form->SetIndexOffsetV(offsetV);
  if (limitsU.areThere) form->SetLimitsU(limitsU.start, limitsU.end);
  if (limitsV.areThere) form->SetLimitsV(limitsV.start, limitsV.end);
  return form;
}

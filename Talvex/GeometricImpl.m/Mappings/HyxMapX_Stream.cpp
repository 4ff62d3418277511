// How each kind of mapping writes and reads itself.
#include "HyxDebuggerHooks.h"
#include "HyxIQelContainer.h"
#include "HyxLinearMapX.h"
#include "HyxMathFunctionMapX.h"
#include "HyxMathFunctionX.h"
#include "HyxProjectCrvSurMapX.h"
#include "HyxProjectInDirectionCrvSurMapX.h"
#include "HyxQelContainer.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelStreamVersion.h"

namespace {

// A mapping of that kind with neutral values. It is null for an unknown kind.
HyxMapX* CreateNeutral(int type, const HyxCurve* refCurve, const HyxCurve* curve) {
  // The ranges from 0 to 1, the zero gaps and the null functions merely satisfy the constructors
  // until UnStream reads the real values. The curves come from the caller, as HyxMapX::Stream
  // writes none.
  switch (type) {
    case HyxMapX::SingleCurve: return new HyxMapX(refCurve);
    case HyxMapX::Trivial: return new HyxTrivialMapX(refCurve, 0, 1, curve, 0);
    case HyxMapX::Identity: return new HyxIdentityMapX(refCurve, 0, 1, curve, 0, 1, 0);
    case HyxMapX::Linear: return new HyxLinearMapX(refCurve, 0, 1, curve, 0, 1, 0, /*scale=*/1, /*shift=*/0);
    case HyxMapX::MathFunction:
      // The last argument has to be 0: otherwise each conversion would try to duplicate its null
      // function.
      return new HyxMathFunctionMapX(refCurve, 0, 1, curve, 0, 1, 0, nullptr, 0, 0, nullptr, 0, 0, /*duplicate=*/0);
    case HyxMapX::SetOfPoints:
      return new HyxSetOfPointsMapX(refCurve, 0, 1, curve, 0, 1, 0, 0, nullptr, nullptr, /*copy=*/0);
    case HyxMapX::ProjectCrvSur:
      return new HyxProjectCrvSurMapX(refCurve, 0, 1, curve, 0, 1, 0, 0, nullptr, nullptr, /*copy=*/0, nullptr);
    case HyxMapX::ProjectInDirectionCrvSur:
      return new HyxProjectInDirectionCrvSurMapX(refCurve, 0, 1, curve, 0, 1, nullptr, 0, 0, nullptr, nullptr,
                                                 /*copy=*/0, nullptr);
    default: return nullptr;
  }
}

// Functions are read with the tolerance of the container that the stream belongs to, or with the
// default one if there is no container.
const HyxTolerance& ToleranceOf(const HyxQelStream& stream) {
  const HyxIQelContainer* const container = stream.GetAssociatedContainer();
  return container ? container->GetToleranceObject() : HyxGetDefaultTolerance();
}

}

void HyxMapX::Stream(HyxQelStream& stream, const HyxMapX* mapping, const char*) {
  const HyxDumpComment comment(stream, "HyxMapX");
  // The kind goes first, because the reader must create the right object before that object can
  // read the rest.
  stream.WriteShort(HyxRequired(mapping).GetType(), "Type");
  const_cast<HyxMapX*>(mapping)->Stream(stream);
}

void HyxMapX::UnStream(const HyxCurve* refCurve, const HyxCurve* curve, HyxQelStream& stream, HyxMapX*& mapping,
                       const char*) {
  const HyxDumpComment comment(stream, "HyxMapX");
  short type;
  // Cleared before anything is read, so the caller isn't left with an old pointer if reading
  // throws.
  mapping = nullptr;
  stream.ReadShort(type, "Type");
  // Holds the half-read mapping, which is freed if its UnStream throws. For an unknown kind it is
  // null: then nothing after the type is read and the caller gets null.
  std::unique_ptr<HyxMapX> created(CreateNeutral(type, refCurve, curve));
  if (created) created->UnStream(stream);
  mapping = created.release();
}

void HyxMapX::Stream(HyxQelStream& stream) { const HyxDumpComment comment(stream, "HyxMapX"); }
void HyxMapX::UnStream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxMapX");
  // The UnStream methods of the derived kinds below reach this call through their base classes, so
  // they don't repeat it.
  NoteChange();
}

void HyxTrivialMapX::Stream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxTrivialMapX");
  HyxMapX::Stream(stream);
  // The three values share one label, so their order is what tells them apart. UnStream must read
  // them in the same order: low, high, gap.
  for (const double value : {_refRange.low, _refRange.high, _maxGap}) stream.WriteDouble(value, "Parm");
}

void HyxTrivialMapX::UnStream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxTrivialMapX");
  HyxMapX::UnStream(stream);
  for (double* const value : {&_refRange.low, &_refRange.high, &_maxGap}) stream.ReadDouble(*value, "Parm");
}

void HyxIdentityMapX::Stream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxIdentityMapX");
  HyxTrivialMapX::Stream(stream);
  // Follows the data of the base class, here and in the kinds below. Reading calls the base class
  // first as well, or it would take one kind's values for another's.
  for (const double value : {_curveRange.low, _curveRange.high}) stream.WriteDouble(value, "Params");
}

void HyxIdentityMapX::UnStream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxIdentityMapX");
  HyxTrivialMapX::UnStream(stream);
  for (double* const value : {&_curveRange.low, &_curveRange.high}) stream.ReadDouble(*value, "Params");
}

void HyxLinearMapX::Stream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxLinearMapX");
  HyxIdentityMapX::Stream(stream);
  for (const double value : {_scale, _shift}) stream.WriteDouble(value, "Params");
}

void HyxLinearMapX::UnStream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxLinearMapX");
  HyxIdentityMapX::UnStream(stream);
  for (double* const value : {&_scale, &_shift}) stream.ReadDouble(*value, "Params");
}

void HyxMathFunctionMapX::Stream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxMathFunctionMapX");
  HyxIdentityMapX::Stream(stream);
  // For each direction the function comes before its domain, and the direction towards the second
  // curve comes first.
  for (const Conversion* conversion : {&_toCurve, &_toRefCurve}) {
    HyxMathFunctionGeneral::Stream(stream, conversion->function.get(), "");
    // The ends are written as they are held, not ordered, so a falling domain is still falling
    // after it is read.
    for (const double end : {conversion->domain.low, conversion->domain.high}) stream.WriteDouble(end);
  }
}

void HyxMathFunctionMapX::UnStream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxMathFunctionMapX");
  HyxIdentityMapX::UnStream(stream);
  for (Conversion* conversion : {&_toCurve, &_toRefCurve}) {
    HyxMathFunctionX* function = nullptr;
    HyxMathFunctionGeneral::UnStream(stream, function, ToleranceOf(stream), "");
    // The conversion takes over the function just read and deletes the one it had.
    conversion->function.reset(function);
    for (double* const end : {&conversion->domain.low, &conversion->domain.high}) stream.ReadDouble(*end);
  }
}

void HyxSetOfPointsMapX::Stream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxSetOfPointsMapX");
  HyxIdentityMapX::Stream(stream);
  if (!_refSense || !_curveSense) hyxqelerrordebugoneshotormore(this);
  stream.WriteLong(_count, "NbPoints");
  // For the points (0, 5) and (1, 6), this layout holds 0, 1, 5, 6, while streams of earlier
  // versions hold the pairs 0, 5, 1, 6. The reader makes the same choice from the version of its
  // stream.
  if (stream.GetVersionNumber() >= HyxQelStreamVersion::WithMappingColumns) {
    stream.WriteDouble(GetRefParams(), _count, "RefParams");
    stream.WriteDouble(GetCurveParams(), _count, "Params");
  } else {
    for (int i = 0; i < _count; ++i) {
      stream.WriteDouble(_refParams[i], "RefParams[i]");
      stream.WriteDouble(_curveParams[i], "RefParams[i]");
    }
  }
}

void HyxSetOfPointsMapX::UnStream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxSetOfPointsMapX");
  HyxIdentityMapX::UnStream(stream);
  // Has to come before the early return below: with a count of 0, the mapping must end up without
  // its former points.
  ClearParams();
  int count;
  stream.ReadLong(count, "NbPoints");
  if (count == 0) return;
  // A negative count is a large one here.
  stream.GetQelImpl().CheckCountInRecord(static_cast<unsigned>(count), 2 * sizeof(double));

  // The size depends on the count, so the check against the record has to come first. Both columns
  // are filled as locals; if a read throws, the members stay as ClearParams left them instead of
  // holding one column without the other.
  Column refParams = NewColumn(count), curveParams = NewColumn(count);
  if (stream.GetVersionNumber() >= HyxQelStreamVersion::WithMappingColumns) {
    stream.ReadDouble(refParams.get(), count, "RefParams");
    stream.ReadDouble(curveParams.get(), count, "Params");
  } else {
    for (int i = 0; i < count; ++i) {
      stream.ReadDouble(refParams[i], "RefParams[i]");
      stream.ReadDouble(curveParams[i], "Params[i]");
    }
  }
  _refParams = std::move(refParams);
  _curveParams = std::move(curveParams);
  _count = count;
  // Records that the arrays now belong to this mapping, which has just allocated them.
  _origin = OwnArrays;
  // The senses aren't in the stream but are worked out from the points, so the columns and the
  // count must be in place by now.
  ComputeSenses(Silent);
}

// The records of positions, limits and knot vectors.
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxInlineArray.h"
#include "HyxKnotVectorInternal.h"
#include "HyxMathStreamError.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"
#include <climits>

namespace {

// What the byte in the compact head of a knot vector says.
enum KnotHeadBits : unsigned char { Periodic = 1, Uniform = 2, WithoutOffset = 4, ImplicitMultiplicities = 8 };

// Both layouts of a knot vector fill the same head. The default offset of 0 stands when the
// compact layout leaves it out.
struct KnotHead {
  int degree = 0, isPeriodic = 0, isUniform = 0, knotCount = 0, indexOffset = 0;
};

// The multiplicities that are left out of a record: those of a vector that is clamped at both ends and C2 in between.
int ImplicitMultiplicity(const KnotHead& head, int index) {
  // For degree 5 and 4 knots this gives 6, 3, 3, 6. A single knot counts as an end and gets 6.
  const bool isEnd = index == 0 || index == head.knotCount - 1;
  return isEnd ? head.degree + 1 : head.degree - 2;
}

bool IsNamed(const char* label) { return label && *label; }

}

// Within an object, but outside an attribute, the count must also fit into the bytes that remain:
// with 80 bytes left and 8 for each value, 10 pass and 11 raise an error. Dividing the remainder
// avoids a product of count and size that could overflow.
void HyxQelStreamImpl::CheckCountInRecord(u64 count, unsigned bytesEach) const {
  CheckCount(count, bytesEach);
  const bool isInObject = _ProcessingMode == ObjectReading && !_CurrentAttribute;
  if (isInObject && count > GetNumberOfBytesToRead() / bytesEach)
    HyxMathStreamError::Raise(HyxMathStreamError::Damaged, "count in an object", GetReadPosition());
}

void HyxQelStreamImpl::WriteCrvParam(const HyxCrvParam& position, const char*) {
  WriteDouble(position.GetLocalParam());
  WriteLong(position.GetArcNumber());
}

void HyxQelStreamImpl::ReadCrvParam(HyxCrvParam& position, HyxCurve* curve, const char*) {
  HyxParamData data;
  // Both values are read before the curve is required, in the order in which WriteCrvParam puts
  // them.
  ReadDouble(data.local);
  ReadLong(data.index);
  const HyxCurve& owner = HyxRequired(curve);
  const HyxCrvParamReference* reference = nullptr;
  // An error from GetParamReference does not stop the reading: the reference stays null and the
  // position is set with it.
  const HyxKept<HyxError> refusal(HyxErrorRaisedBy([&] { reference = owner.GetParamReference(); }));
  position.SetParam(data, reference);
}

// Both local parameters come before both arc numbers, and ReadCrvLimits relies on this order.
void HyxQelStreamImpl::WriteCrvLimits(const HyxCrvLimits& limits, const char*) {
  HyxCrvParam low, high;
  limits.GetExtremities(low, high);
  WriteDouble(low.GetLocalParam());
  WriteDouble(high.GetLocalParam());
  WriteLong(low.GetArcNumber());
  WriteLong(high.GetArcNumber());
}

void HyxQelStreamImpl::ReadCrvLimits(HyxCrvLimits& limits, HyxCurve* curve, const char*) {
  HyxParamData low, high;
  ReadDouble(low.local);
  ReadDouble(high.local);
  ReadLong(low.index);
  ReadLong(high.index);
  limits.SetExtremities(low, high, HyxRequired(curve).GetParamReference());
}

// Local values of u and v come first, then their indexes, as ReadSurParam expects.
void HyxQelStreamImpl::WriteSurParam(const HyxSurParam& position, const char*) {
  const HyxParamData u = position.GetParamDataU(), v = position.GetParamDataV();
  WriteDouble(u.local);
  WriteDouble(v.local);
  WriteLong(u.index);
  WriteLong(v.index);
}

void HyxQelStreamImpl::ReadSurParam(HyxSurParam& position, HyxSurface* surface, const char*) {
  HyxParamData u, v;
  ReadDouble(u.local);
  ReadDouble(v.local);
  ReadLong(u.index);
  ReadLong(v.index);
  position.SetParam(u, v, HyxRequired(surface).GetParamReference());
}

void HyxQelStreamImpl::WriteSurLimits(const HyxSurLimits& limits, const char*) {
  // Older streams hold a local value and an index for each of the four ends, with all values
  // first; newer ones hold just four global bounds. ReadSurLimits chooses by the same version
  // test, so the two must change together.
  if (GetVersionNumber() < HyxQelStreamVersion::WithGlobalSurLimits) {
    HyxSurParam low, high;
    limits.GetExtremitiesForStream(low, high, *this);
    // The order is low u, low v, high u, high v; the reader passes its array to SetExtremities by
    // these positions.
    const HyxParamData data[] = {low.GetParamDataU(), low.GetParamDataV(), high.GetParamDataU(), high.GetParamDataV()};
    for (const HyxParamData& end : data) WriteDouble(end.local);
    for (const HyxParamData& end : data) WriteLong(end.index);
  } else {
    double bounds[4];
    limits.GetExtremities(bounds[0], bounds[1], bounds[2], bounds[3]);
    WriteDouble(bounds, 4);
  }
}

void HyxQelStreamImpl::ReadSurLimits(HyxSurLimits& limits, HyxSurface* surface, const char*) {
  if (GetVersionNumber() < HyxQelStreamVersion::WithGlobalSurLimits) {
    HyxParamData data[4];
    for (HyxParamData& end : data) ReadDouble(end.local);
    for (HyxParamData& end : data) ReadLong(end.index);
    const HyxSurface& owner = HyxRequired(surface);
    HyxError* error =
        HyxErrorRaisedBy([&] { limits.SetExtremities(data[0], data[1], data[2], data[3], owner.GetParamReference()); });
    // In the older layout, limits that the surface does not accept become empty and reading goes
    // on. Errors in the newer layout are not caught here.
    if (error) limits.SetToEmpty();
    HyxError::Flush(error);
  } else {
    double bounds[4];
    ReadDouble(bounds, 4);
    limits.SetExtremities(bounds[0], bounds[1], bounds[2], bounds[3], HyxRequired(surface).GetParamReference());
  }
}

void HyxQelStreamImpl::WriteKnotVector(const HyxKnotVector& knots, const char* label) {
  const bool isInXml = IsDumping() && DumpXMLFormat();
  if (isInXml) DumpCommentBegin(IsNamed(label) ? label : "KnotVector");
  else if (IsDumping()) DumpComment("KnotVector");

  const KnotHead head{knots.GetDegree(), knots.IsPeriodic(), knots.IsUniform(), static_cast<int>(knots.Knots().size()),
                      knots.GetIndexOffset()};
  const std::span<const short> multiplicities = knots.Multiplicities();
  // Stays true only if each multiplicity equals the implicit one, as for degree 5 with 6, 3, 6. A
  // vector without knots counts as implicit.
  bool areImplicit = true;
  for (int i = 0; areImplicit && i < head.knotCount; ++i)
    areImplicit = multiplicities[i] == ImplicitMultiplicity(head, i);

  const auto flags = GetStrControl().flags;
  // There are three layouts: the plain one, the compact one with a separate byte for implicit
  // multiplicities after the knots, and the compact one with that fact in the head. ReadKnotVector
  // picks the layout from the same two flags.
  const bool isCompact = flags & HyxQelStreamControl::CompactKnotVectors;
  const bool headTellsImplicit = flags & HyxQelStreamControl::ImplicitMultiplicities;
  if (isCompact) {
    WriteLong(head.degree);
    WriteLong(head.knotCount);
    // A periodic, non-uniform vector with offset 0 gives 1 + 4 = 5, and 8 more if the head tells
    // of implicit multiplicities. The offset follows only when the bit WithoutOffset is clear.
    WriteUChar((head.isPeriodic ? Periodic : 0) | (head.isUniform ? Uniform : 0) |
               (head.indexOffset == 0 ? WithoutOffset : 0) |
               (headTellsImplicit && areImplicit ? ImplicitMultiplicities : 0));
    if (head.indexOffset != 0) WriteLong(head.indexOffset);
  } else {
    for (const int value : {head.degree, head.isPeriodic, head.isUniform, head.knotCount, head.indexOffset})
      WriteLong(value);
  }

  WriteDouble(knots.Knots().data(), head.knotCount);
  // The byte is left out for a vector without knots, because the reader looks for it only when
  // there are some.
  if (isCompact && !headTellsImplicit && head.knotCount > 0) WriteUChar(areImplicit);
  // The plain layout has no means to say that multiplicities are implicit, so it lists them in
  // full.
  if (!isCompact || !areImplicit) {
    for (const short multiplicity : multiplicities) WriteLong(multiplicity);
    const auto isValid = [&](int multiplicity) { return multiplicity >= 1 && multiplicity <= head.degree + 1; };
    // Invalid multiplicities are reported but stay in the record as they are; ReadKnotVector
    // replaces them.
    if (!std::ranges::all_of(multiplicities, isValid)) {
      HyxQelOutput::GetOut() << "\n\n #########  HyxQelStreamImpl::WriteKnotVector : Knotvecteur with invalid "
                                "Multiplicities #########\n";
    }
  }
  if (isInXml) DumpCommentEnd();
}

void HyxQelStreamImpl::ReadKnotVector(HyxKnotVector& knots, const char* label) {
  DumpComment(IsDumping() && IsNamed(label) ? label : "KnotVector");
  const auto flags = GetStrControl().flags;
  const bool isCompact = flags & HyxQelStreamControl::CompactKnotVectors;
  const bool headTellsImplicit = flags & HyxQelStreamControl::ImplicitMultiplicities;
  KnotHead head;
  unsigned char areImplicit = 0;
  // The degree comes first in each layout; only what follows differs.
  ReadLong(head.degree);
  if (isCompact) {
    unsigned char bits;
    ReadLong(head.knotCount);
    ReadUChar(bits);
    head.isPeriodic = (bits & Periodic) != 0;
    head.isUniform = (bits & Uniform) != 0;
    areImplicit = headTellsImplicit && (bits & ImplicitMultiplicities);
    if (!(bits & WithoutOffset)) ReadLong(head.indexOffset);
  } else {
    for (int* const value : {&head.isPeriodic, &head.isUniform, &head.knotCount, &head.indexOffset}) ReadLong(*value);
  }
  // The largest multiplicity, which is one more, must fit into 16 bits too.
  if (head.degree < SHRT_MIN || head.degree >= SHRT_MAX) InvalidValue("degree of a knot vector");
  // The conversion to 16 bits must give the value back. An offset of 70000 would turn into 4464
  // and is refused.
  if (head.indexOffset != static_cast<short>(head.indexOffset)) InvalidValue("index offset of a knot vector");

  HyxInlineArray<double, 37> values;
  HyxInlineArray<int, 37> multiplicities;
  if (head.knotCount > 0) {
    // Checked before the tables grow, since the count comes straight from the stream.
    CheckCountInRecord(head.knotCount, sizeof(double));
    values.Resize(head.knotCount);
    multiplicities.Resize(head.knotCount);
    ReadDouble(values.begin(), head.knotCount);
    if (isCompact && !headTellsImplicit) ReadUChar(areImplicit);
    if (!areImplicit) ReadLong(multiplicities.begin(), head.knotCount);
    const auto isInvalid = [&](int multiplicity) { return multiplicity < 1 || multiplicity > head.degree + 1; };
    // One invalid multiplicity is enough to replace the whole set by the implicit one: for degree
    // 3, the values 4, 0, 4 become 4, 1, 4.
    if (areImplicit || std::any_of(multiplicities.begin(), multiplicities.end(), isInvalid))
      for (int i = 0; i < head.knotCount; ++i) multiplicities[i] = ImplicitMultiplicity(head, i);
  }

  HyxKnotVectorInternal builder;
  // These two checks of the builder are switched off for vectors that come from a stream; an error
  // it still raises is thrown on to the caller below.
  builder.SetInactiveCheck(HyxKnotVectorInternal::MaxKnotsCountCheck);
  builder.SetInactiveCheck(HyxKnotVectorInternal::KnotGapCheck);
  HyxError* const error = HyxErrorRaisedBy([&] {
    builder.SetNonUniformKnotVector(knots, head.degree, head.isPeriodic, head.knotCount, values.begin(),
                                    multiplicities.begin());
  });
  if (error) error->Throw(__FILE__, __LINE__);
  // The builder was given neither the offset nor the uniform flag, so both are put on the finished
  // vector.
  knots.SetIndexOffset(head.indexOffset);
  if (head.isUniform) HyxKnotVectorInternal::MarkUniform(knots);
}

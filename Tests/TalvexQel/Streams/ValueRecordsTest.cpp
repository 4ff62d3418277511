// The records of positions, limits, knot vectors, mappings and periodicity marks, as any object may write them.
#include "HyxKnotVectorInternal.h"
#include "HyxMathFunctionMapX.h"
#include "HyxMathPolynomX.h"
#include "HyxQelPeriodicityInfo.h"
#include "HyxQelStream.h"
#include "HyxQelStreamControl.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Mappings.h"
#include "TalvexQel/Nurbs.h"
#include <array>

namespace {

// Replaces the stream's control as a whole. Call it before writing, since the layout depends on
// the version: a surface box takes 48 bytes at 1703 and 32 at 1704.
void SetVersion(HyxQelStream& stream, int version) {
  HyxQelStreamControl control;
  control.InitControlFlag(version);
  stream.GetImpl()->SetStrControl(control);
}

class ValueRecords : public WithFactory {
protected:
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxQelStream stream;
};

}

TEST_F(ValueRecords, OfPositionsAndLimitsTakeTheReferenceOfTheirGeometry) {
  HyxCurve* const curve = Wave.MakeCurve(creator);
  HyxSurface* const surface = Hills.MakeSurface(creator);
  const HyxCrvLimits limits(3.1, 8.7, curve->GetParamReference());
  const HyxSurLimits box({2.3, 0.1}, {8.9, 4.7}, surface->GetParamReference(), HyxVerificationOff);
  const HyxCrvParam onCurve = curve->CreateParam(5.3);
  const HyxSurParam onSurface = surface->CreateParam(5.3, 2.1);

  // 32 bytes are just the four bounds as doubles; the older layout takes 16 more.
  const std::pair<int, unsigned> sizesOfBoxes[] = {{1703, 48}, {1704, 32}};
  for (const auto& [version, sizeOfBox] : sizesOfBoxes) {
    SetVersion(stream, version);
    // Both rounds write to the same stream, so sizes are measured from here, and reading starts
    // here as well.
    const auto start = stream.GetImpl()->GetLength();
    stream.WriteCrvParam(onCurve);
    stream.WriteCrvLimits(limits);
    stream.WriteSurParam(onSurface);
    // The first three records don't change with the version: 12, 24 and 24 bytes make the 60 that
    // the next check builds on.
    EXPECT_EQ(stream.GetImpl()->GetLength() - start, 12u + 24 + 24);
    stream.WriteSurLimits(box);
    EXPECT_EQ(stream.GetImpl()->GetLength() - start, 60 + sizeOfBox);

    HyxCrvParam position;
    HyxCrvLimits readLimits;
    HyxSurParam readOnSurface;
    HyxSurLimits readBox;
    stream.GetImpl()->SetReadPosition(start);
    stream.ReadCrvParam(position, curve);
    stream.ReadCrvLimits(readLimits, curve);
    stream.ReadSurParam(readOnSurface, surface);
    stream.ReadSurLimits(readBox, surface);
    EXPECT_EQ(position.GetParam(), onCurve.GetParam());
    EXPECT_EQ(readLimits, limits);
    EXPECT_EQ(readLimits.GetHighParam(), limits.GetHighParam());
    EXPECT_EQ(readOnSurface, onSurface);
    EXPECT_TRUE(readBox.IsEqualU(box) && readBox.IsEqualV(box));
    EXPECT_EQ(readBox.GetReference(), surface->GetParamReference());
  }
  // Empty limits are refused with an internal error instead of being written.
  EXPECT_EQ(Refusal([&] { stream.WriteCrvLimits({}); }), InternalError(HyxTalvexInternalError::GetLimitsOnEmptyBox));
}

TEST_F(ValueRecords, OfKnotVectorsKeepEveryNumberInEachLayout) {
  constexpr auto compact = HyxQelStreamControl::CompactKnotVectors;
  constexpr auto implicit = compact | HyxQelStreamControl::ImplicitMultiplicities;
  // The third and fourth knots are only 1e-8 apart, which is why the vectors made of them need the
  // gap check switched off.
  const double knots[] = {0, 0.1, 0.3, 0.30000001, 7};
  std::vector<double> even(40);
  for (int i = 0; i < 40; ++i) even[i] = i;
  const int corners[] = {4, 1, 3, 2, 4}, smooth[] = {4, 1, 1, 1, 4};
  std::vector<int> simple(40, 1);
  // Degree 2 with end knots of multiplicity 3, one more than the degree.
  simple.front() = simple.back() = 3;
  HyxKnotVector close;
  HyxKnotVectorInternal lenient;
  lenient.SetInactiveCheck(HyxKnotVectorInternal::KnotGapCheck);
  lenient.SetNonUniformKnotVector(close, 3, 0, 5, knots, smooth, -2);
  HyxKnotVector withCorners;
  lenient.SetNonUniformKnotVector(withCorners, 3, 0, 5, knots, corners);
  const struct {
    const char* name;
    HyxKnotVector vector;
    // The long layout has five ints, 20 bytes, and then a double and an int for each knot: the
    // seven knots of the first case take 7 * 12 = 84. The compact one splits these into 56 and 28
    // behind a shorter head, and implicit multiplicities save one more byte here, 98 against 97.
    unsigned sizes[3];   // of the record: long, compact, and with implicit multiplicities
  } cases[] = {
      {"uniform with an offset", {5, 0, 6, 0.1, 0.1, 3}, {20 + 84, 8 + 1 + 4 + 56 + 1 + 28, 8 + 1 + 4 + 56 + 28}},
      {"periodic", {2, 1, 3, 0.0, 1.0}, {20 + 48, 8 + 1 + 32 + 1 + 16, 8 + 1 + 32 + 16}},
      {"many", {2, 0, 40, even.data(), simple.data()}, {20 + 480, 9 + 320 + 1 + 160, 9 + 320 + 160}},
  };
  // Writes the vector to a stream of its own, so that the length is the size of this one record.
  // Being at the end after the read shows that the reader took exactly what the writer wrote.
  const auto expectKept = [&](const HyxKnotVector& vector, HyxMathStream::u64 flags, unsigned size) {
    HyxQelStream own;
    own.GetImpl()->SetStrControl({.version = 1718, .flags = flags});
    own.WriteKnotVector(vector);
    EXPECT_EQ(own.GetImpl()->GetLength(), size);
    HyxKnotVector read;
    own.ReadKnotVector(read);
    EXPECT_TRUE(read.HasCommonStreamData(&vector, own));
    EXPECT_TRUE(own.GetImpl()->IsAtEnd());
  };
  for (const auto& [name, vector, sizes] : cases) {
    SCOPED_TRACE(name);
    expectKept(vector, 0, sizes[0]);
    expectKept(vector, compact, sizes[1]);
    expectKept(vector, implicit, sizes[2]);
  }
  expectKept(close, 0, 20 + 60);
  // Five knots take 40 bytes, and what is left has no room for five ints: the multiplicities 4, 1,
  // 1, 1, 4 aren't stored one by one. Those with corners, 4, 1, 3, 2, 4, do need their 20 bytes
  // below.
  expectKept(close, compact, 13 + 40 + 1);
  expectKept(close, implicit, 13 + 40);
  expectKept(withCorners, implicit, 9 + 40 + 20);
}

TEST_F(ValueRecords, OfKnotVectorsRefuseDamage) {
  // Writes a long record by hand: the head, whose first number is the degree and whose fourth is
  // the count of knots, then three knots, then their multiplicities. A head that promises
  // something else than three knots therefore disagrees with what follows.
  const auto read = [&](std::array<int, 5> head, int multiplicity) {
    HyxQelStream own;
    own.WriteLong(head.data(), 5);
    for (const double knot : {0, 1, 2}) own.WriteDouble(knot);
    for (const int m : {4, multiplicity, 4}) own.WriteLong(m);
    HyxKnotVector vector;
    own.ReadKnotVector(vector);
    return vector;
  };
  constexpr int largest = std::numeric_limits<int>::max();
  EXPECT_EQ(read({3, 0, 0, 3, 0}, 2).GetKnotMultiplicity(2), 2);
  // An inner multiplicity above the degree, 5 against 3, or below zero doesn't refuse the record;
  // it is read as 1.
  EXPECT_EQ(read({3, 0, 0, 3, 0}, 5).GetKnotMultiplicity(2), 1);
  EXPECT_EQ(read({3, 0, 0, 3, 0}, -largest).GetKnotMultiplicity(2), 1);
  // Too few knots (-1, 0 or 1) or a degree of 0 is an input error, whereas the numbers of extreme
  // size further down are reported as a damaged stream.
  for (const auto& head : {std::array{3, 0, 0, -1, 0}, {3, 0, 0, 0, 0}, {3, 0, 0, 1, 0}, {0, 0, 0, 3, 0}})
    EXPECT_EQ(ErrorOf([&] { read(head, 1); }), "HyxTalvexInputError");
  for (const auto& head :
       {std::array{3, 0, 0, largest, 0}, {largest, 0, 0, 3, 0}, {-largest, 0, 0, 3, 0}, {3, 0, 0, 3, 1 << 16}})
    EXPECT_EQ(ErrorOf([&] { read(head, 1); }), "HyxMathStreamError");
}

TEST_F(ValueRecords, OfMappingsLeadToTheSameParameters) {
  std::vector<std::pair<const char*, std::unique_ptr<HyxMapX>>> mappings;
  for (const MappingKind& kind : MappingKinds()) mappings.emplace_back(kind.name, kind.make(creator));
  HyxCurve* const line = creator.CreateLineBasic(HyxMathO, HyxMathPoint(3, 0, 0));
  HyxCurve* const other = creator.CreateLineBasic(HyxMathO, HyxMathPoint(7, 0, 0));
  // The two are inverse to each other over the ranges given below: 0.1 + 2 * 3 = 6.1, and -0.05 +
  // 0.5 * 6.1 = 3.
  HyxMathLinearX there(0.1, 2), back(-0.05, 0.5);
  mappings.emplace_back("polynomials", new HyxMathFunctionMapX(line, 0, 3, other, 0.1, 6.1, 0.01, &there, 0, 3, &back,
                                                               0.1, 6.1, /*duplicate=*/1));
  for (const int version : {1005, 1011, 1718}) {
    for (const auto& [name, mapping] : mappings) {
      SCOPED_TRACE(name);
      unsigned char isWhole;
      if (!mapping->IsStreamable(version, isWhole)) continue;   // one with a client's own functions
      SetVersion(stream, version);
      HyxMapX::Stream(stream, mapping.get());
      HyxMapX* read = nullptr;
      // The reader supplies both curves, so they must be the ones that the mapping was written
      // with.
      HyxMapX::UnStream(mapping->GetRefCurve(), mapping->GetCurve(), stream, read);
      // Takes the mapping over before the first check, since ASSERT_TRUE leaves the test on
      // failure.
      const std::unique_ptr<HyxMapX> owned(read);
      ASSERT_TRUE(read);
      EXPECT_TRUE(stream.GetImpl()->IsAtEnd());
      EXPECT_EQ(read->GetType(), mapping->GetType());
      if (mapping->IsAdjustedMapXType()) continue;   // only its reference curve is left
      EXPECT_EQ(read->GetOrientation(), mapping->GetOrientation());
      HyxCrvLimits limits;
      mapping->GetLimits(mapping->GetRefCurve(), limits);
      // Both ends and a place between them, as ratios within the limits on the reference curve.
      for (const double ratio : {0.0, 0.37, 1.0}) {
        // The record doesn't hold what steers the refinement.
        HyxCrvParam expected, found;
        mapping->GetEquivalentParam(mapping->GetRefCurve(), {ratio, limits}, expected, /*refine=*/0);
        read->GetEquivalentParam(mapping->GetRefCurve(), {ratio, limits}, found, /*refine=*/0);
        EXPECT_EQ(found.GetParam(), expected.GetParam());
      }
    }
  }
}

TEST_F(ValueRecords, OfMappingsRefuseDamage) {
  HyxCurve* const line = creator.CreateLine(HyxMathO, HyxMathI);
  const auto read = [&] {
    HyxMapX* mapping = nullptr;
    HyxMapX::UnStream(line, line, stream, mapping);
    return std::unique_ptr<HyxMapX>(mapping);
  };
  // A kind that isn't known gives no mapping and no error, unlike a bad count of points below.
  for (const short unknownKind : {-1, 8}) {
    stream.WriteShort(unknownKind);
    EXPECT_EQ(read(), nullptr);
  }
  SetVersion(stream, 1718);
  // A negative count, a single point, and more points than the stream can hold must each raise an
  // error.
  for (const int count : {-1, 1, std::numeric_limits<int>::max()}) {
    stream.WriteShort(HyxMapX::SetOfPoints);
    for (int i = 0; i < 5; ++i) stream.WriteDouble(i);
    stream.WriteLong(count);
    EXPECT_EQ(ErrorOf(read), "HyxMathStreamError");
  }
}

TEST_F(ValueRecords, OfPeriodicityMarksAreOneNumber) {
  const struct {
    HyxQelPeriodicityInfo mark;
    // A mark without periodicity is stored as -2, a numerical one without a number as -1, and
    // otherwise the number itself is stored.
    short stored;
  } cases[] = {{{}, -2}, {{HyxQelPeriodicityInfo::Numerically, -1}, -1}, {{HyxQelPeriodicityInfo::Numerically, 2}, 2}};
  for (const auto& [mark, stored] : cases) {
    mark.Stream(stream);
    short number;
    stream.ReadShort(number);
    EXPECT_EQ(number, stored);
    // Reading the number has used it up, so it is written again for UnStream.
    stream.WriteShort(number);
    // Starts with values that differ from those of the three marks, so that a reader that leaves
    // them alone is noticed.
    HyxQelPeriodicityInfo read(1, 5);
    read.UnStream(stream);
    EXPECT_EQ(read, mark);
  }
  // One below the smallest number that a mark is stored as.
  stream.WriteShort(-3);
  HyxQelPeriodicityInfo read;
  EXPECT_EQ(ErrorOf([&] { read.UnStream(stream); }), "HyxMathStreamError");
}

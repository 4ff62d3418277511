/*
 * Checks how a knot vector is counted, validated and compared, and how objects with equal vectors
 * find each other in a stream. A plain description with a valid default stands for each vector, so
 * a case names only what differs, and the real vector is built, or refused, when Make is called.
 * For sharing, patches register their two vectors with a stream in object streaming, and lookups
 * then run against the table of one direction.
 */
#include "HyxKnotVector.h"
#include "HyxQelStream.h"
#include "HyxTalvexError.h"
#include "Talvex/Model.h"
#include "Talvex/WithSetting.h"
#include <gtest/gtest.h>
#include <numeric>

namespace {

struct Knots {
  HyxKnotVector Make() const { return HyxKnotVector(degree, isPeriodic, values.size(), values.data(), multiplicities.data(), indexOffset); }

  int degree = 3;
  bool isPeriodic = false;
  std::vector<double> values{0, 1, 2, 4};
  // Fits degree 3: an open vector needs degree + 1 = 4 at both ends, and the inner knots stay
  // below that.
  std::vector<int> multiplicities{4, 1, 2, 4};
  int indexOffset = 0;
};

const Knots usual, sameKey{.multiplicities = {4, 2, 1, 4}}, shorter{.values = {0, 1}, .multiplicities = {4, 4}};

struct Patch : Node {
  Patch(const Knots& u, const Knots& v) : u(u.Make()), v(v.Make()) {}
  const HyxKnotVector* GetKnotVectorU() const override { return &u; }
  const HyxKnotVector* GetKnotVectorV() const override { return &v; }
  HyxKnotVector u, v;
};

struct KnotSharing : testing::Test {
  static constexpr unsigned char U = 0, V = 1;
  KnotSharing() { stream.PrepareToObjectStreaming(); }

  Patch* Written(const Knots& u, const Knots& v) {
    auto* const patch = model.Add<Patch>(u, v);
    patch->RegisterDataStreamedKnotVector(U, stream);
    patch->RegisterDataStreamedKnotVector(V, stream);
    return patch;
  }
  HyxQelObject* Sharer(HyxQelObject* object, unsigned char direction, unsigned char table) {
    int common = 7;
    // The direction picks the vector of the object that asks, the table picks the written vectors
    // it is compared with. The two may differ.
    HyxQelObject* const sharer = object->GetObjCommonStreamDataKnotVector(direction, table, common, stream);
    EXPECT_EQ(common, sharer != nullptr);
    return sharer;
  }

  Model model;
  HyxQelStream stream;
};

}

TEST(KnotVector, CountsItsArcsAndControlPoints) {
  // An open vector has the sum of its multiplicities less degree + 1: 4 + 1 + 2 + 4 - 4 = 7. In a
  // periodic one the two ends are the same knot and count once: 1 + 1 + 1 = 3.
  const HyxKnotVector open = usual.Make(), periodic = Knots{.isPeriodic = true, .multiplicities = {1, 1, 1, 1}}.Make();
  EXPECT_EQ(open.GetNumberOfArcs(), 3);
  EXPECT_EQ(open.GetNumberOfControlPoints(), 7);
  EXPECT_EQ(periodic.GetNumberOfControlPoints(), 3);
  EXPECT_EQ(std::vector(open.GetKnots(), open.GetKnots() + open.GetNumberOfKnots()), usual.values);
}

TEST(KnotVector, RefusesWhatDefinesNoBasis) {
  using Error = HyxTalvexInputError;
  // Each row breaks one rule, and the key tells which check has caught it. Degree 65539 is 65536 +
  // 3 and would pass as 3 if it were cut to 16 bits first. Any comparison with NAN is false, so
  // the check must ask whether the values increase, not whether they fall. INFINITY does increase
  // and needs a check of its own. In the row with too many control points each multiplicity fits
  // degree 20000; only the total, 60003 - 20001 = 40002, is refused.
  for (const auto& [name, knots, key] : std::vector<std::tuple<const char*, Knots, unsigned>>{
           {"one knot", {.values = {0}, .multiplicities = {4}}, Error::InvalidInputValueLargerThanI},
           {"no multiplicities", {.multiplicities = {}}, Error::InvalidPointer},
           {"degree 0", {.degree = 0}, Error::InvalidInputValueLargerThanI},
           {"degree beyond 16 bits", {.degree = 65539}, Error::InvalidInputValueBeetweenI},
           {"equal knots", {.values = {0, 1, 1, 4}}, Error::NonIncreasingValues},
           {"not a number", {.values = {0, NAN, 2, 4}}, Error::NonIncreasingValues},
           {"infinite", {.values = {0, 1, 2, INFINITY}}, Error::NonIncreasingValues},
           {"multiplicity 0", {.multiplicities = {4, 0, 1, 4}}, Error::InvalidInputValueBeetweenI},
           {"multiplicity too high", {.multiplicities = {4, 5, 1, 4}}, Error::InvalidInputValueBeetweenI},
           {"too many control points", {.degree = 20000, .multiplicities = {20001, 20000, 1, 20001}}, Error::InvalidInputValueBeetweenI},
           {"loose end", {.multiplicities = {4, 1, 1, 3}}, Error::InvalidInputNonPeriodicMultiplicities},
           {"periodic with unlike ends", {.isPeriodic = true, .multiplicities = {2, 1, 1, 1}}, Error::InvalidInputPeriodicMultiplicities}}) {
    SCOPED_TRACE(name);
    EXPECT_EQ(KeyOf([&] { knots.Make(); }), key);
  }
}

TEST(KnotVector, HasMoreThanTenThousandKnotsOnlyUnderASetting) {
  // The values 0 to 10000 increase and all multiplicities are 1, so the number of knots is the
  // only thing to refuse.
  Knots many{.isPeriodic = true, .values = std::vector<double>(10001), .multiplicities = std::vector(10001, 1)};
  std::iota(many.values.begin(), many.values.end(), 0);
  EXPECT_EQ(ErrorOf([&] { many.Make(); }), "HyxTalvexInputError");
  // The limit is inclusive: 10001 knots pass under a setting of 10001.
  const WithSetting more(&HyxSettings::HyxMAXKnotsCount, 10001);
  EXPECT_EQ(many.Make().GetNumberOfArcs(), 10000);
}

TEST(KnotVector, SharesItsStreamDataOnlyWithAnEqualOne) {
  HyxQelStream stream;
  const HyxKnotVector knots = usual.Make();
  // The second row differs from 1.0 by the smallest step a double can make, so values are compared
  // exactly and without a tolerance.
  for (const auto& [name, other, isCommon] : std::vector<std::tuple<const char*, Knots, int>>{
           {"equal", usual, 1},
           {"last bit", {.values = {0, std::nextafter(1.0, 2), 2, 4}}, 0},
           {"multiplicities", sameKey, 0},
           {"length", shorter, 0},
           {"periodic", {.isPeriodic = true}, 0},
           {"offset", {.indexOffset = 1}, 0}}) {
    SCOPED_TRACE(name);
    const HyxKnotVector made = other.Make();
    EXPECT_EQ(knots.HasCommonStreamData(&made, stream), isCommon);
  }
}

TEST_F(KnotSharing, FindsTheFirstEqualVectorThatWasWrittenInThatDirection) {
  auto* const patch = model.Add<Patch>(usual, shorter);
  EXPECT_FALSE(Sharer(patch, U, U));
  Patch* const crossed = Written(sameKey, usual);
  EXPECT_FALSE(Sharer(patch, U, U));
  // The U vector of the patch matches the V vector of this one, which table U must not reveal.
  EXPECT_EQ(Sharer(patch, U, V), crossed);

  Patch* const equal = Written(usual, shorter);
  Written(usual, shorter);
  EXPECT_EQ(Sharer(patch, U, U), equal);
  EXPECT_EQ(Sharer(patch, V, V), equal);
  EXPECT_FALSE(Sharer(patch, V, U));

  Model other;
  EXPECT_FALSE(Sharer(other.Add<Patch>(usual, usual), U, U));
  // An object without knot vectors is an error of the caller, not a lookup that finds nothing.
  EXPECT_EQ(ErrorOf([&] { Sharer(model.Add(), U, U); }), "HyxFatalError");
  stream.ResetToRawBehaviour();
  EXPECT_FALSE(Sharer(patch, U, U));
}

TEST_F(KnotSharing, ForgetsAnObjectThatLeavesItsContainer) {
  auto* const patch = model.Add<Patch>(usual, usual);
  const auto first = HyxKeep(Written(usual, usual));
  Patch* const second = Written(usual, usual);
  second->RegisterDataStreamedKnotVector(U, stream);   // by another save

  model.factory->Remove(first->Interface());
  // Registering an object that is in no container has no effect, or the lookups below would answer
  // this one.
  first->RegisterDataStreamedKnotVector(U, stream);
  EXPECT_EQ(Sharer(patch, U, U), second);
  EXPECT_EQ(Sharer(patch, U, V), second);
  EXPECT_FALSE(Sharer(first.get(), U, U));

  model.factory->Remove(second->Interface());
  EXPECT_FALSE(Sharer(patch, U, U));
  EXPECT_FALSE(Sharer(patch, U, V));
}

/*
 * Checks when two knot vectors may share their data in a stream, first by comparing vectors
 * directly and then through the objects that carry them. Patches are written by registering their
 * U and V vectors, each direction in a table of its own, and a lookup then compares one vector of
 * an object with one of these tables. It finds something only while the stream is in object
 * streaming, and only among objects of the same container.
 */
#include "HyxKnotVector.h"
#include "HyxQelStream.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

namespace {

struct Knots {
  HyxKnotVector Make() const {
    return HyxKnotVector(degree, isPeriodic, values.size(), values.data(), multiplicities.data(), indexOffset);
  }

  int degree = 3;
  bool isPeriodic = false;
  std::vector<double> values{0, 1, 2, 4};
  std::vector<int> multiplicities{4, 1, 2, 4};
  int indexOffset = 0;
};

const Knots usual;
// Swaps the two inner multiplicities of the usual vector. The values, the number of knots and the
// sum of 11 stay the same, so only a comparison of each multiplicity tells them apart.
const Knots sameKey{.multiplicities = {4, 2, 1, 4}};
const Knots shorter{.values = {0, 1}, .multiplicities = {4, 4}};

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
    // Neither 0 nor 1, so a call that forgets to set it is noticed.
    int common = 7;
    HyxQelObject* const sharer = object->GetObjCommonStreamDataKnotVector(direction, table, common, stream);
    EXPECT_EQ(common, sharer != nullptr);
    return sharer;
  }

  Model model;
  HyxQelStream stream;
};

}

TEST(KnotVector, SharesItsStreamDataOnlyWithAnEqualOne) {
  HyxQelStream stream;
  const HyxKnotVector knots = usual.Make();
  const std::tuple<const char*, Knots, int> cases[] = {
      {"equal", usual, 1},
      {"last bit", {.values = {0, std::nextafter(1.0, 2), 2, 4}}, 0},
      {"multiplicities", sameKey, 0},
      {"length", shorter, 0},
      {"periodic", {.isPeriodic = true}, 0},
      {"offset", {.indexOffset = 1}, 0},
  };
  for (const auto& [name, other, isCommon] : cases) {
    SCOPED_TRACE(name);
    const HyxKnotVector made = other.Make();
    EXPECT_EQ(knots.HasCommonStreamData(&made, stream), isCommon);
  }
}

TEST(KnotVector, TellsAStreamItsKeyAndSize) {
  HyxQelStream stream;
  HyxKnotVector knots(2, false, 2, 0.0, 0.5);
  EXPECT_EQ(knots.GetStreamSortingKey(stream), 66);
  EXPECT_EQ(knots.EstimateCommonStreamDataSize(1, stream), 30);
  EXPECT_EQ(ErrorOf([&] { knots.EstimateCommonStreamDataSize(0, stream); }), "HyxFatalError");

  // Moving leaves the source with key 0 and nothing to share, not even with itself.
  const HyxKnotVector taken = std::move(knots);
  EXPECT_EQ(knots.GetStreamSortingKey(stream), 0);
  EXPECT_FALSE(knots.HasCommonStreamData(&knots, stream));
}

TEST_F(KnotSharing, FindsTheFirstEqualVectorThatWasWrittenInThatDirection) {
  auto* const patch = model.Add<Patch>(usual, shorter);
  EXPECT_FALSE(Sharer(patch, U, U));
  Patch* const crossed = Written(sameKey, usual);
  EXPECT_FALSE(Sharer(patch, U, U));
  EXPECT_EQ(Sharer(patch, U, V), crossed);

  Patch* const equal = Written(usual, shorter);
  Written(usual, shorter);
  EXPECT_EQ(Sharer(patch, U, U), equal);
  EXPECT_EQ(Sharer(patch, V, V), equal);
  // The V vector of the patch is the short one, while table U holds only vectors with four knots.
  EXPECT_FALSE(Sharer(patch, V, U));

  Model other;
  EXPECT_FALSE(Sharer(other.Add<Patch>(usual, usual), U, U));
  EXPECT_EQ(ErrorOf([&] { Sharer(model.Add(), U, U); }), "HyxFatalError");
  stream.ResetToRawBehaviour();
  EXPECT_FALSE(Sharer(patch, U, U));
}

TEST_F(KnotSharing, ComparesWithWhatWasWritten) {
  auto* const patch = model.Add<Patch>(usual, usual);
  Patch* const changed = Written(usual, usual);
  // The table goes by the state at registration: the old vector is still found under this object,
  // and the new one is not.
  changed->u = shorter.Make();
  EXPECT_EQ(Sharer(patch, U, U), changed);
  EXPECT_FALSE(Sharer(changed, U, U));
}

TEST_F(KnotSharing, ForgetsAnObjectThatLeavesItsContainer) {
  auto* const patch = model.Add<Patch>(usual, usual);
  // The reference keeps the object alive after its removal, as it is used again below.
  const auto first = HyxKeep(Written(usual, usual));
  Patch* const second = Written(usual, usual);
  second->RegisterDataStreamedKnotVector(U, stream);   // again, as another save would

  model.factory->Remove(first->Interface());
  first->RegisterDataStreamedKnotVector(U, stream);
  EXPECT_EQ(Sharer(patch, U, U), second);
  EXPECT_EQ(Sharer(patch, U, V), second);
  EXPECT_FALSE(Sharer(first.get(), U, U));

  model.factory->Remove(second->Interface());
  // U was registered twice for this object, so its removal has to drop both entries.
  EXPECT_FALSE(Sharer(patch, U, U));
  EXPECT_FALSE(Sharer(patch, U, V));
}

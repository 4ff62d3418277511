/*
 * Checks the record that ties one input of a copy to its image and to answers worked out on the
 * way, such as a parameter map, a box, an invariance and counts. Answers are kept until Reset
 * names their group, so the tests set values, reset one group and see what is left.
 */
#include "HyxAssociation.h"
#include "HyxCrvLimits.h"
#include "HyxSurLimits.h"
#include "Part.h"
#include <gtest/gtest.h>

namespace {

using Association = HyxAssociation;

TEST(Association, KeepsTheParameterMapAndTheUsedPartOfItsInput) {
  Model model;
  HyxIQelObject* const input = model.Add<Part>()->Interface();
  HyxAssociation1D curve(input, nullptr, nullptr, Association::Linked, 0);
  const HyxMathTransformation1D* map;
  const HyxCrvLimits* box;
  curve.GetTransfoW(map);
  curve.GetBoxW(box);
  EXPECT_FALSE(map);
  EXPECT_FALSE(box);

  curve.SetTransfoW({2, 1});
  curve.GetTransfoW(map);
  curve.SetTransfoW({3, 1});
  EXPECT_EQ(map->a, 3);   // what has been handed out follows
  const HyxCrvParamRefMonoArc reference;
  const auto at = [&](double t) { return HyxCrvParam(t, &reference); };
  curve.AddToBoxW(at(5));
  // The box grows to hold both what it had and what is added: 5 joined with 1 to 2 gives 1 to 5.
  // It has a reset of its own, and ResetAnswers below leaves it alone.
  curve.AddToBoxW(HyxCrvLimits(at(1), at(2), HyxVerificationOn));
  curve.GetBoxW(box);
  EXPECT_EQ(std::pair(box->GetLowParam(), box->GetHighParam()), std::pair(1.0, 5.0));
  curve.Reset(Association::ResetAnswers);
  curve.GetTransfoW(map);
  EXPECT_FALSE(map);
  curve.GetBoxW(box);
  EXPECT_TRUE(box);
  curve.Reset(Association::ResetBox);
  curve.GetBoxW(box);
  EXPECT_FALSE(box);

  const HyxMathTransformation2D* mapOfSurface;
  EXPECT_EQ(KeyOf([&] { curve.GetTransfoUV(mapOfSurface); }), HyxTalvexInternalError::InvalidMethodCall);
}

TEST(Association, ForgetsWhatItIsToldTo) {
  Model model;
  Part* const input = model.Add<Part>();
  HyxIQelObject* const image = model.Add<Part>()->Interface();
  const struct {
    const char* name;
    bool isGiven;
    unsigned what;
    // An image set by SetOut alone goes with ResetAnswers, but one given to the constructor stays
    // until ResetGivenImage, which in turn leaves the invariance alone.
    bool keepsImage, keepsAnswer;
  } cases[] = {{"made", false, Association::ResetAnswers, false, false},
               {"given", true, Association::ResetAnswers, true, false},
               {"given too", true, Association::ResetGivenImage, false, true}};
  for (const auto& [name, isGiven, what, keepsImage, keepsAnswer] : cases) {
    SCOPED_TRACE(name);
    Association association(input->Interface(), isGiven ? image : nullptr, Association::Explicit, 0);
    association.SetOut(image);
    association.SetInvariance(Association::Yes);
    association.SetInvariance(Association::Unknown);   // is no answer
    association.Reset(what);
    EXPECT_EQ(association.GetOut(), keepsImage ? image : nullptr);
    EXPECT_EQ(association.GetInvariance(), keepsAnswer ? Association::Yes : Association::Unknown);
  }

  Association association(input->Interface(), nullptr, Association::Explicit, 1);
  association.DecreaseCount();
  // The count starts at 1, so this second call must stop at 0 and not wrap round.
  association.DecreaseCount();
  EXPECT_EQ(association.GetCount(), 0u);
  model.Add<Part>()->StandOn(input);
  // The use count was taken before the new part came to stand on the input, and it is not taken
  // again until ResetCounts.
  EXPECT_EQ(association.GetUseCount(), 0u);
  association.Reset(Association::ResetCounts);
  EXPECT_EQ(association.GetUseCount(), 1u);
}

TEST(Association, GivesItsImageOneMoreUseWhileCopiesAreShared) {
  Model model;
  HyxIQelObject* const input = model.Add<Part>()->Interface();
  HyxIQelObject* const images[] = {model.Add<Part>()->Interface(), model.Add<Part>()->Interface()};
  const auto uses = [&] {
    return std::pair(images[0]->GetUseCount(HyxQelInternalReferences),
                     images[1]->GetUseCount(HyxQelInternalReferences));
  };
  {
    Association association(input, images[0], Association::Explicit, 0);
    association.SetUnderMultiCopy(1);
    association.SetUnderMultiCopy(1);
    // Switching on twice adds a single use. SetOut then moves that use to the new image, and the
    // destructor gives it back.
    EXPECT_EQ(uses(), std::pair(1u, 0u));
    association.SetOut(images[1]);
    EXPECT_EQ(uses(), std::pair(0u, 1u));
  }
  EXPECT_EQ(uses(), std::pair(0u, 0u));
}

}

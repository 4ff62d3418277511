/*
 * Checks how geometry validates its arguments. A check hands out its error when called with 0 and
 * raises it when called with 1, and both ways must give the same error. Errors are turned into
 * text, with class, number and message, and compared with errors built by hand. The second test
 * covers the request for an evaluation, whose bits choose the tables to fill and so decide where
 * the size is taken from.
 */
#include "HyxCrvLimits.h"
#include "HyxKnotVector.h"
#include "HyxMathSetOfPoints.h"
#include "HyxTalvexError.h"
#include "Talvex/Model.h"
#include "Talvex/WithSetting.h"
#include <functional>
#include <gtest/gtest.h>

namespace {

using Input = HyxTalvexInputError;

std::string TextOf(HyxError* error) {
  // Takes over the caller's reference, so an error may be passed in straight from the call that
  // made it.
  const HyxKept<HyxError> kept(error);
  return error ? std::string(error->IsA()) + " " + std::to_string(error->GetId()) + ": " +
                     error->GetNLSMessage().CastToCharPtr()
               : "none";
}

TEST(GeometryChecks, HandOutOrRaiseTheErrorThatNamesTheValue) {
  Model model;
  const Node& node = *model.Add();
  // The largest coordinate allowed: a point at -bound passes, one a unit beyond it doesn't.
  const double bound = node.GetModelSize() + node.GetInfinite();
  const double knots[] = {0, 1, 2, 3};
  // With degree 3, the knot of multiplicity 1 leaves the curve C2 there, but the one of
  // multiplicity 2 only C1. A check for C2 must therefore look beyond the first inner knot.
  const int multiplicities[] = {4, 1, 2, 4};
  const HyxKnotVector c1(3, 0, 4, knots, multiplicities, /*indexOffset*/ 5);

  using Check = std::function<HyxError*(short)>;
  const auto angles = [](double start, double end) -> Check {
    return [=](short throwIt) { return Node::CheckAngles(start, end, throwIt); };
  };
  const auto length = [&](double value) -> Check {
    return [&, value](short throwIt) { return node.CheckCurveLength(value, throwIt); };
  };
  const auto point = [&](double y) -> Check {
    return [&, y](short throwIt) { return node.CheckPoint({0, y, 0}, throwIt); };
  };
  const auto continuity = [&](int order) -> Check {
    return [&, order](short throwIt) { return node.CheckContinuity(c1, order, throwIt); };
  };
  const std::string badStart =
      TextOf(Input::Make(Input::InvalidInputValueBeetweenR, "Start angle (radians)", 0.0, Hyx2PI));
  // The end is bounded relative to the start: from 1 it may reach about 7.283, so 7.3 is too far.
  const std::string badEnd =
      TextOf(Input::Make(Input::InvalidInputValueBeetweenR, "End angle (radians)", 1.0, 1 + Hyx2PI));
  const std::string tooShort =
      TextOf(HyxGeoObInError::Make({4, "GeoObInInvalidInputValueGreaterThan"}, "length of the curve", "0.001"));
  const std::string outside = TextOf(Input::Make(Input::InvalidInputObjectNotInInfiniteBox, "Point"));

  // The rows with NAN matter because comparisons with it are false, so a test for "too small"
  // alone would let it through.
  for (const auto& [name, check, error] : std::vector<std::tuple<const char*, Check, std::string>>{
           {"full turn", angles(0, Hyx2PI), "none"},
           {"full turn but for rounding", angles(-1e-12, Hyx2PI), "none"},
           {"negative start", angles(-1, 1), badStart},
           {"start beyond a turn", angles(7, 8), badStart},
           {"start is no number", angles(NAN, 1), badStart},
           {"no angle between", angles(1, 1), badEnd},
           {"more than a turn", angles(1, 7.3), badEnd},
           {"end is no number", angles(1, NAN), badEnd},
           {"length of the resolution", length(0.001), "none"},
           {"shorter", length(0.0009), tooShort},
           {"length is no number", length(NAN), tooShort},
           {"point on the bound", point(-bound), "none"},
           {"point beyond", point(bound + 1), outside},
           {"point is no number", point(NAN), outside},
           {"continuous enough", continuity(1), "none"},
           {"not at the last inner knot", continuity(2),
            TextOf(HyxGeoObIntError::Make({6, "GeoObIntShouldBeA"}, "HyxGeometry", "C2 continuous HyxGeometry"))}}) {
    SCOPED_TRACE(name);
    EXPECT_EQ(TextOf(check(0)), error);
    EXPECT_EQ(TextOf(Caught(std::bind(check, 1)).release()), error);
  }

  // Comes last, as it changes the message of the length check for the rest of the scope.
  const WithSetting old(&HyxSettings::HyxGeometryQel_CheckCurveLength_OldBehaviour, "");
  EXPECT_EQ(TextOf(length(0)(0)),
            TextOf(HyxGeoObInError::Make({4, "GeoObInInvalidInputValueGreaterThan"}, "Curve Length", "0.001")));
  EXPECT_EQ(KeyOf([] { Node::CheckLimits(HyxCrvLimits()); }), Input::InvalidInputObjectIsEmpty);
}

TEST(GeometryChecks, TakeTheSizeOfAnEvaluationFromTheFirstTableAskedFor) {
  const HyxMathSetOfPoints points(4);
  const HyxMathSetOfVectors none(0), one(1);
  // Bit 1 asks for the first table, 2 for the second and 4 for the third. Here the first decides,
  // with 4 points, although the others are shorter.
  EXPECT_EQ(Node::CheckEvalPointsCount(7, &points, &one, &one), 4);
  EXPECT_EQ(Node::CheckEvalPointsCount(4, &points, &one, &none), 0);
  EXPECT_EQ(Node::CheckEvalPointsCount(0, &points, &one, &one), 0);
  // 6 skips the points, so the size is 1 from the second table, which the empty third can't take.
  EXPECT_EQ(KeyOf([&] { Node::CheckEvalPointsCount(6, &points, &one, &none); }), Input::InvalidInputValueLargerThanI);
  EXPECT_EQ(KeyOf([&] { Node::CheckEvalPointsCount(9, &points, &none, &none); }), Input::InvalidInputValueBeetweenI);
  EXPECT_EQ(ErrorOf([&] { Node::CheckEvalPointsCount(1, nullptr, &none, &none); }), "HyxFatalError");

  const auto sizeOf = [](int request, int rows, int columns) {
    const HyxMathGridOfPoints grid(rows, columns);
    const HyxMathGridOfVectors vectors(rows, columns);
    // Starts at a size that no case expects, so an unwritten result is noticed.
    std::pair size(-1, -1);
    Node::CheckEvalPointsCount(request, &grid, &vectors, &vectors, size.first, size.second);
    return size;
  };
  // The second table has two columns for each column of points and the third has three, so six
  // columns give 6, 3 or 2, depending on the first table asked for.
  for (const auto& [request, size] : {std::pair{7, std::pair(3, 6)}, {6, {3, 3}}, {4, {3, 2}}, {0, {0, 0}}})
    EXPECT_EQ(sizeOf(request, 3, 6), size) << request;
  // Five columns can't be split by two, nor four by three.
  for (const auto& [request, rows, columns] : {std::tuple{1, 1, 4}, {2, 3, 5}, {4, 3, 4}})
    EXPECT_EQ(KeyOf(std::bind(sizeOf, request, rows, columns)), Input::InvalidInputValueLargerThanI) << request;
}

}

// Making, copying and changing knot vectors.
#include "HyxKnotVectorInternal.h"
#include "HyxTalvexError.h"
#include "Talvex/Capture.h"
#include "Talvex/Model.h"
#include "Talvex/WithSetting.h"
#include "TalvexMath/Forms.h"
#include <climits>
#include <gtest/gtest.h>

namespace {

using Error = HyxTalvexInputError;

// Puts all that the tests compare into one line, with each multiplicity after its knot. The
// offsets appear as soon as one of them isn't zero; the tolerance and the original degree are left
// out.
std::string Described(const HyxKnotVector& vector) {
  std::ostringstream text;
  text << "degree " << vector.GetDegree() << (vector.IsPeriodic() ? " periodic" : "")
       << (vector.IsUniform() ? " uniform" : "") << ":";
  for (int i = 0; i < vector.GetNumberOfKnots(); ++i)
    text << " " << vector.Knots()[i] << "*" << vector.Multiplicities()[i];
  text << ", " << vector.GetNumberOfControlPoints() << " points";
  if (vector.GetIndexOffset() || vector.GetRightIndexOffset())
    text << ", offsets " << vector.GetIndexOffset() << " " << vector.GetRightIndexOffset();
  return text.str();
}

// An open vector with 4 + 1 + 2 + 4 = 11 flat knots, which make 11 - 3 - 1 = 7 control points.
HyxKnotVector Cubic() { return KnotsOf(3, {0, 1, 2, 4}, {4, 1, 2, 4}); }

// The tolerance of a model scaled by 100. It calls for wider gaps between knots than the default
// one, which the tests use with gaps of 1e-9.
const HyxTolerance& Large() { return *GetIsolatedScaledHyxTolerance(HyxQelScaleLarge); }

// The defaults are valid and the same as in Cubic, so a case is refused just for the members it
// sets.
struct Definition {
  int degree = 3;
  bool isPeriodic = false;
  std::vector<double> knots{0, 1, 2, 4};
  std::vector<int> multiplicities{4, 1, 2, 4};
};

}

TEST(KnotVector, IsMadeFromADegreeFromAStepOrFromKnots) {
  const double knots[] = {0, 1, 3};
  // An open vector has as many control points as flat knots, less degree + 1. A periodic one
  // leaves out the last knot instead: 0*1 0.5*1 1*1 1.5*1 makes 3. The scaled copy of Cubic maps t
  // to 2 t + 1, so its end 4 becomes 9.
  const std::vector<std::pair<HyxKnotVector, const char*>> cases = {
      {HyxKnotVector(), "degree 3 uniform: 0*4 1*4, 4 points"},
      {HyxKnotVector(Large(), 2), "degree 2 uniform: 0*3 100*3, 3 points"},
      {HyxKnotVector(3, false, 3, 1.0, 0.25, 2), "degree 3 uniform: 1*4 1.25*1 1.5*1 1.75*4, 6 points, offsets 2 0"},
      {HyxKnotVector(3, true, 3, 0.0, 0.5), "degree 3 periodic uniform: 0*1 0.5*1 1*1 1.5*1, 3 points"},
      {HyxKnotVector(false, 3, knots, 1), "degree 2: 0*3 1*1 3*3, 4 points"},
      {HyxKnotVector(true, 3, knots, 2, -1), "degree 3 periodic: 0*1 1*1 3*1, 2 points, offsets -1 0"},
      {Cubic(), "degree 3: 0*4 1*1 2*2 4*4, 7 points"},
      {HyxKnotVector(Cubic(), 2, 1), "degree 3: 1*4 3*1 5*2 9*4, 7 points"},
  };
  for (const auto& [vector, description] : cases) {
    EXPECT_EQ(Described(vector), description);
    EXPECT_EQ(vector.GetOriginalDegree(), vector.GetDegree());
  }
}

TEST(KnotVector, RefusesWhatDefinesNoBasis) {
  // Cases with two mistakes fix the order of the checks: degree, then knots, then multiplicities.
  // The values beyond 16 bits would look valid if they were cut off first: 65539 would become 3
  // and 65537 would become 1.
  const std::vector<std::tuple<const char*, Definition, unsigned>> cases = {
      {"one knot", {.knots = {0}, .multiplicities = {4}}, Error::InvalidInputValueLargerThanI},
      {"no multiplicities", {.multiplicities = {}}, Error::InvalidPointer},
      {"degree 0 comes before equal knots", {.degree = 0, .knots = {0, 1, 1, 4}}, Error::InvalidInputValueLargerThanI},
      {"degree beyond 16 bits", {.degree = 65539}, Error::InvalidInputValueBeetweenI},
      {"equal knots come before multiplicities",
       {.knots = {0, 1, 1, 4}, .multiplicities = {4, 0, 1, 4}},
       Error::NonIncreasingValues},
      {"not a number", {.knots = {0, NAN, 2, 4}}, Error::NonIncreasingValues},
      {"infinite", {.knots = {0, 1, 2, INFINITY}}, Error::NonIncreasingValues},
      {"multiplicity 0", {.multiplicities = {4, 0, 1, 4}}, Error::InvalidInputValueBeetweenI},
      {"multiplicity too high", {.multiplicities = {4, 5, 1, 4}}, Error::InvalidInputValueBeetweenI},
      {"multiplicity beyond 16 bits", {.multiplicities = {4, 65537, 1, 4}}, Error::InvalidInputValueBeetweenI},
      {"loose end", {.multiplicities = {4, 1, 1, 3}}, Error::InvalidInputNonPeriodicMultiplicities},
      {"periodic with unlike ends",
       {.isPeriodic = true, .multiplicities = {2, 1, 1, 1}},
       Error::InvalidInputPeriodicMultiplicities},
  };
  for (const auto& [name, given, key] : cases) {
    SCOPED_TRACE(name);
    EXPECT_EQ(KeyOf([&] { KnotsOf(given.degree, given.knots, given.multiplicities, given.isPeriodic); }), key);

    HyxError* error = nullptr;
    // This constructor hands the error over instead of throwing it, and leaves a vector without
    // knots, which can't be copied.
    const HyxKnotVector empty(Large(), error, given.degree, given.isPeriodic, given.knots.size(), given.knots.data(),
                              given.multiplicities.data());
    // The next line uses the error, so the test has to stop here without one.
    ASSERT_TRUE(error);
    EXPECT_EQ(HyxKept<HyxError>(error)->GetId(), key);
    EXPECT_EQ(empty.GetNumberOfKnots(), 0);
    EXPECT_EQ(KeyOf([&] { HyxKnotVector copy(empty); }), Error::InvalidInputValueLargerThanI);
  }
}

TEST(KnotVector, HandsItsErrorBackUnlessItHasTooManyControlPoints) {
  HyxError* error = nullptr;
  const HyxKnotVector tooFine(Large(), error, 3, false, 2, 0.0, 1e-9);
  EXPECT_EQ(HyxKept<HyxError>(error)->GetId(), Error::NonIncreasingValues);
  // The same gap is wide enough for the default tolerance. error still holds the old pointer, so
  // the constructor has to reset it to null on success.
  const HyxKnotVector fine(HyxGetDefaultTolerance(), error, 3, false, 2, 0.0, 1e-9);
  EXPECT_FALSE(error);
  // Degree 30000 on 3000 arcs would need 33000 control points, more than a signed 16-bit number
  // holds. This error is thrown although there is a pointer to take it.
  EXPECT_EQ(KeyOf([&] { HyxKnotVector(Large(), error, 30000, false, 3000, 0.0, 1.0); }),
            Error::InvalidInputValueBeetweenI);
}

TEST(KnotVector, HasMoreThanTenThousandKnotsOnlyUnderASetting) {
  // A setting of 5000 or 50000 leaves the limit at 10000, whereas 20000 is taken over.
  for (const auto& [setting, most] : {std::pair{0, 10000}, {5000, 10000}, {20000, 20000}, {50000, 10000}}) {
    const WithSetting with(&HyxSettings::HyxMAXKnotsCount, setting);
    EXPECT_EQ(HyxKnotVector(3, true, most - 1, 0.0, 1.0).GetNumberOfKnots(), most);
    // There is one knot more than arcs, so most arcs are already one too many. Cut to 16 bits,
    // 65537 would pass for 1, and INT_MAX + 1 would overflow.
    for (const int arcCount : {0, most, 65537, INT_MAX})
      EXPECT_EQ(KeyOf([&] { HyxKnotVector(3, true, arcCount, 0.0, 1.0); }), Error::InvalidInputValueLargerThanI);
  }
}

TEST(KnotVector, IsFilledByTrustedCodeWithFewerChecks) {
  HyxKnotVector vector, assigned;
  HyxKnotVectorInternal builder;
  EXPECT_EQ(KeyOf([&] { builder.SetUniformKnotVector(vector, 1, false, 1, 0, 1e-300); }), Error::NonIncreasingValues);
  // Without this check a gap may be as small as 1e-300, but the knots still have to increase: a
  // step of zero or NaN is refused as before.
  builder.SetInactiveCheck(HyxKnotVectorInternal::KnotGapCheck);
  for (const double step : {0.0, std::nan("")})
    EXPECT_EQ(KeyOf([&] { builder.SetUniformKnotVector(vector, 1, false, 1, 0, step); }), Error::NonIncreasingValues);
  builder.SetUniformKnotVector(vector, 1, false, 1, 0, 1e-300);

  // The copy constructor checks the gaps again, whereas the assignment takes the knots as they
  // are.
  EXPECT_EQ(KeyOf([&] { HyxKnotVector copy(vector); }), Error::NonIncreasingValues);
  assigned = vector;
  EXPECT_EQ(Described(assigned), "degree 1 uniform: 0*2 1e-300*2, 2 points");
  // The builder without the gap check finds nothing wrong. A new one has all its checks, so it
  // returns an error and empties the vector.
  EXPECT_FALSE(builder.ControlKnotVector(assigned, true));
  EXPECT_TRUE(HyxKept<HyxError>(HyxKnotVectorInternal().ControlKnotVector(assigned, true)));
  EXPECT_EQ(assigned.GetNumberOfKnots(), 0);

  // 10000 arcs have 10001 knots, and the check of their number is still on.
  EXPECT_EQ(KeyOf([&] { builder.SetUniformKnotVector(vector, 1, true, 10000, 0, 1); }),
            Error::InvalidInputValueLargerThanI);
  builder.SetInactiveCheck(HyxKnotVectorInternal::MaxKnotsCountCheck);
  // What remains without that check is the range of a short: SHRT_MAX knots are accepted, one more
  // is not.
  builder.SetUniformKnotVector(vector, 1, true, SHRT_MAX - 1, 0, 1);
  EXPECT_EQ(vector.GetNumberOfKnots(), SHRT_MAX);
  EXPECT_EQ(KeyOf([&] { builder.SetUniformKnotVector(vector, 1, true, SHRT_MAX, 0, 1); }),
            Error::InvalidInputValueLargerThanI);
}

TEST(KnotVector, IsCopiedWithItsToleranceItsOriginAndItsLastArc) {
  HyxKnotVector vector(3, true, 2, 0.0, 1.0), assigned;
  vector.SetTolerance(Large());
  vector.SetOriginalDegree(2);
  vector.SetRightIndexOffset(1);
  // Leaves an arc behind in the vector for the copies. The period is 2, so 9.5 is 1.5 after four
  // periods of two arcs, on arc 10.
  vector.SearchArcFromParameter(9.5);
  assigned = vector;
  const HyxKnotVector copy(vector);
  // as_const gives both addresses the same type, without which the list has none.
  for (const HyxKnotVector* other : {&copy, &std::as_const(assigned)}) {
    EXPECT_EQ(Described(*other), Described(vector));
    // The addresses are compared, since a vector refers to its tolerance rather than holding one
    // of its own. The tolerance therefore has to outlive the vector.
    EXPECT_EQ(&other->GetTolerance(), &Large());
    EXPECT_EQ(other->GetOriginalDegree(), 2);
    // Parameter 4 is the knot where arc 4 ends and arc 5 starts; the copies have to answer with
    // arc 5.
    EXPECT_EQ(other->SearchArcFromParameter(4), 5);
  }
  const HyxTolerance another;
  EXPECT_EQ(&HyxKnotVector(vector, 1, 0, another).GetTolerance(), &another);
}

// A change of degree keeps the continuity: from 3 to 5 each multiplicity grows by 2, from 3 to 1
// it shrinks by 2 but not below 1. Extrapol takes the continuity at each joint, so 0 and 1 give
// the multiplicities 3 and 2 at degree 3; without a list the joint gets 1. The offsets grow by the
// number of arcs added on their side.
TEST(KnotVector, IsChangedInPlace) {
  using Change = void (*)(HyxKnotVector&);
  // clang-format off
  const std::pair<Change, const char*> cases[] = {
      {[](auto& v) { v.SetDegree(5); },
       "degree 5: 0*6 1*3 2*4 4*6, 13 points"},
      {[](auto& v) { v.SetDegree(1); },
       "degree 1: 0*2 1*1 2*1 4*2, 4 points"},
      {[](auto& v) { v.Set(v, 0.5, -1); },
       "degree 3: -1*4 -0.5*1 0*2 1*4, 7 points"},
      {[](auto& v) {
         v.SetKnotValue(1, -1);
         v.SetKnotValue(3, 3);
       },
       "degree 3: -1*4 1*1 3*2 4*4, 7 points"},
      {[](auto& v) { v.SetKnotMultiplicity(2, 4); },
       "degree 3: 0*4 1*4 2*2 4*4, 10 points"},
      {[](auto& v) { v.Extrapol(2, std::data({5.0, 6.0}), std::data({0, 1})); },
       "degree 3: 0*4 1*1 2*2 4*3 5*2 6*4, 12 points, offsets 0 2"},
      {[](auto& v) { v.Extrapol(2, std::data({-2.0, -1.0}), std::data({0, 1})); },
       "degree 3: -2*4 -1*3 0*2 1*1 2*2 4*4, 12 points, offsets 2 0"},
      {[](auto& v) { v.Extrapol(1, std::data({5.0})); },
       "degree 3: 0*4 1*1 2*2 4*1 5*4, 8 points, offsets 0 1"},
      {[](auto& v) { v.SetNonUniformKnotVector(2, true, 3, v.GetKnots() + 1, std::data({2, 1, 2}), 1); },
       "degree 2 periodic: 1*2 2*1 4*2, 3 points, offsets 1 0"},
      {[](auto& v) {
         // One more degree raises all multiplicities to 2, and the equal steps stay uniform.
         v.SetUniformKnotVector(2, true, 2, 0, 1);
         v.SetDegree(3);
       },
       "degree 3 periodic uniform: 0*2 1*2 2*2, 4 points"},
      {[](auto& v) {
         // Two arcs make a period, so rank -1 is knot 1, and its twin at the other end changes
         // with it.
         v.SetUniformKnotVector(2, true, 2, 0, 1);
         v.SetKnotMultiplicity(-1, 2);
       },
       "degree 2 periodic: 0*2 1*1 2*2, 3 points"},
      {[](auto& v) {
         // The steps are now 1 and 4, which ends the uniformity. With a single arc, as in the next
         // case, there is no second step to differ from.
         v.SetUniformKnotVector(1, false, 2, 0, 1);
         v.SetKnotValue(3, 5);
       },
       "degree 1: 0*2 1*1 5*2, 3 points"},
      {[](auto& v) {
         v.SetUniformKnotVector(1, false, 1, 0, 1);
         v.SetKnotValue(2, 5);
       },
       "degree 1 uniform: 0*2 5*2, 2 points"},
  };
  // clang-format on
  for (const auto& [change, description] : cases) {
    SCOPED_TRACE(description);
    HyxKnotVector vector = Cubic();
    // Has the flat knots worked out before the change, so that the change must bring them up to
    // date as well.
    vector.GetFlatKnots();
    change(vector);
    EXPECT_EQ(Described(vector), description);
    // Every change in the table, SetDegree included, has to leave the original degree equal to the
    // degree.
    EXPECT_EQ(vector.GetOriginalDegree(), vector.GetDegree());
    EXPECT_EQ(vector.GetFlatKnots().values, HyxKnotVector(vector).GetFlatKnots().values);
  }
}

TEST(KnotVector, StaysAsItWasWhenAChangeIsRefused) {
  using Change = void (*)(HyxKnotVector&);
  // Each change has to be checked before anything is written. Squeezing by 1e-11 leaves gaps too
  // small for the tolerance, 3 lies within the old range 0 to 4, and continuity 3 at degree 3
  // would mean a multiplicity of 0.
  const std::vector<std::tuple<const char*, Change, unsigned>> cases = {
      {"degree 0", [](auto& v) { v.SetDegree(0); }, Error::InvalidInputValueLargerThanI},
      {"huge degree", [](auto& v) { v.SetDegree(INT_MAX); }, Error::InvalidInputValueBeetweenI},
      {"too many control points", [](auto& v) { v.SetDegree(20000); }, Error::InvalidInputValueBeetweenI},
      {"coefficient 0", [](auto& v) { v.Set(v, 0); }, Error::InvalidInputValueLargerThanR},
      {"squeezed", [](auto& v) { v.Set(v, 1e-11); }, Error::NonIncreasingValues},
      {"rank of a value", [](auto& v) { v.SetKnotValue(5, 9); }, Error::InvalidInputValueBeetweenI},
      {"near a neighbour in a large model", [](auto& v) { v.SetKnotValue(2, 1e-9, Large()); },
       Error::NonIncreasingValues},
      {"not a number", [](auto& v) { v.SetKnotValue(4, NAN); }, Error::NonIncreasingValues},
      {"rank of a multiplicity", [](auto& v) { v.SetKnotMultiplicity(0, 1); }, Error::InvalidInputValueBeetweenI},
      {"multiplicity", [](auto& v) { v.SetKnotMultiplicity(2, 5); }, Error::InvalidInputValueBeetweenI},
      {"extended within", [](auto& v) { v.Extrapol(1, std::data({3.0})); }, Error::InvalidInputValueLargerThanI},
      {"extended backwards",
       [](auto& v) {
         // 6 lies beyond the old end, but 5 then goes back.
         v.Extrapol(2, std::data({6.0, 5.0}));
       },
       Error::NonIncreasingValues},
      {"extended too smoothly", [](auto& v) { v.Extrapol(1, std::data({5.0}), std::data({3})); },
       Error::InvalidInputValueBeetweenI},
      {"filled with a loose end",
       [](auto& v) {
         // The last multiplicity would have to be 3 for degree 2. The knots given are the vector's
         // own, so writing before checking would spoil them.
         v.SetNonUniformKnotVector(2, false, 2, v.GetKnots(), std::data({3, 2}));
       },
       Error::InvalidInputNonPeriodicMultiplicities},
  };
  for (const auto& [name, change, key] : cases) {
    SCOPED_TRACE(name);
    HyxKnotVector vector = Cubic();
    EXPECT_EQ(KeyOf([&] { change(vector); }), key);
    EXPECT_EQ(Described(vector), Described(Cubic()));
  }
}

TEST(KnotVector, KeepsWithinItsArraysWhileItsEndsAreLoose) {
  HyxKnotVector vector = Cubic();
  // A single multiplicity may make an end of an open vector loose, although a copy of the result
  // is refused. The kept bases and the calls below still have to cope with it.
  vector.SetKnotMultiplicity(1, 1);
  vector.SetKnotMultiplicity(4, 1);
  EXPECT_EQ(KeyOf([&] { HyxKnotVector copy(vector); }), Error::InvalidInputNonPeriodicMultiplicities);
  vector.GetPolynomialBasisForAllArcs();
  vector.SetKnotValue(2, 0.5);
  int blocks = 0, polynomials = 0;
  vector.SizeOfDiffByKnots(blocks, polynomials);
  // Three arcs with the two inner knots each.
  EXPECT_EQ(blocks, 6);
  // The flat knots 0, 0.5, 2, 2, 4 leave one control point. Its parameter is the mean of the inner
  // three: (0.5 + 2 + 2) / 3 = 1.5.
  EXPECT_EQ(vector.ParameterAssociatedToVertexRank(vector.GetNumberOfControlPoints()), 1.5);
}

TEST(KnotVector, IsFoundOnTheUnitIntervalInAScaledModelUnderASetting) {
  const auto destroy = [](int level, bool isMeant) {
    // Declared before the vector and so destroyed after it: the setting still holds while the
    // destructor of the vector makes its check.
    const WithSetting check(&HyxSettings::QelKnotDomainCheck, level);
    HyxKnotVector vector;
    // The vector was made on 0 to 1 with the default tolerance. At scale 100 that is the interval
    // 0 to 0.01 in the trace.
    vector.SetTolerance(Large());
    if (isMeant) SetNotScaledKnotVector(vector);
  };
  Capture trace(HyxQelOutput::GetOut());
  destroy(1, false);
  EXPECT_EQ(trace.Take(), " HyxKnotVector::~HyxKnotVector() (re-scaled) [0, 0.01]<------\n");
  destroy(5, true);
  EXPECT_EQ(trace.Take(), " HyxKnotVector::~HyxKnotVector() (re-scaled) [0, 0.01]<------  OK. set as NotScaled\n");
  // Has the child process start the test program afresh instead of just forking it.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_DEATH(destroy(2, false), "");
  // Level 4 ends the program with exit code 78 and a message that names the scale; level 2 above
  // just has to end it.
  EXPECT_EXIT(destroy(4, false), testing::ExitedWithCode(78), "scale 100");
}

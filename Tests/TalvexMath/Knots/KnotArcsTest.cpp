// Arcs, parameters and control points along a knot vector.
#include "HyxKnotVectorInternal.h"
#include "HyxMathPolynomX.h"
#include "HyxTalvexError.h"
#include "TalvexMath/Forms.h"
#include "TalvexMath/NurbsModel.h"
#include <climits>
#include <gtest/gtest.h>
#include <set>

namespace {

using Error = HyxTalvexInputError;

// Goes arc by arc from the one found before until it stands in an arc that holds t.
int WalkedTo(const HyxKnotVector& vector, int arc, double t) {
  const auto knots = vector.Knots();
  const int count = vector.GetNumberOfArcs();
  // Gives the knot at the start (side 0) or end (side 1) of an arc numbered from 1. Floor takes
  // arcs before the first to earlier periods: with 2 arcs, arc 0 has turns = -1 and the index 0 -
  // 1 + 2 = 1, the last arc one period back.
  const auto bound = [&](int side) {
    const double turns = std::floor((arc - 1.0) / count);
    return turns * (knots.back() - knots.front()) + knots[arc - 1 - static_cast<int>(turns) * count + side];
  };
  while (t > bound(1) && (vector.IsPeriodic() || arc < count)) ++arc;
  while (t < bound(0) && (vector.IsPeriodic() || arc > 1)) --arc;
  // Both loops stop as soon as the arc holds t, so a t at a knot stays with the side the walk came
  // from.
  return arc;
}

// Of degree 1 to 5, clamped and periodic; some have fewer control points than act on one arc.
template <class Action> void ForEachVector(Action action) {
  std::mt19937 random(2);
  for (int degree = 1; degree <= 5; ++degree) {
    for (const bool isPeriodic : {false, true}) {
      // Taken by value, since the elements of the list are const and some actions set an index
      // offset.
      for (HyxKnotVector vector :
           {RandomKnots(random, degree, isPeriodic), HyxKnotVector(degree, isPeriodic, 1, 0.1, 0.7),
            HyxKnotVector(degree, isPeriodic, 3, -0.3, 0.1),
            KnotsOf(degree, {0.1, 1, 3}, {degree + 1, degree + 1, degree + 1}, isPeriodic)}) {
        SCOPED_TRACE(testing::Message() << "degree " << degree << ", " << vector.GetNumberOfArcs() << " arcs"
                                        << (isPeriodic ? ", periodic" : ""));
        action(vector, random);
      }
    }
  }
}

}

TEST(KnotArcs, AreFoundAsByAWalkFromTheLastOne) {
  ForEachVector([](HyxKnotVector& vector, std::mt19937& random) {
    // Offset 2 numbers the arcs from -1, hence the arc + 2 below to match WalkedTo, which counts
    // from 1.
    vector.SetIndexOffset(2);
    const auto knots = vector.Knots();
    const double period = knots.back() - knots.front();
    // The arc in last goes from one search to the next, as at a knot the answer depends on the arc
    // found before.
    for (int i = 0, last = 1; i < 500; ++i) {
      const int turns = random() % 2 ? 0 : static_cast<int>(random() % 9) - 4;
      const double atKnot = turns * period + knots[random() % knots.size()];
      const double t = std::array{atKnot, atKnot, std::nextafter(atKnot, 99), std::nextafter(atKnot, -99),
                                  atKnot + 0.03}[random() % 5];
      double local = 0, back = 0;
      int arc = 0;
      vector.ConvertGlobalToLocalParameter(t, local, arc);
      last = WalkedTo(vector, last, t);
      ASSERT_EQ(arc + 2, last) << t;
      vector.ConvertLocalToGlobalParameter(local, arc, back);
      ASSERT_NEAR(back, t, 1e-13);
    }
  });
}

TEST(KnotArcs, GoOnThroughThePeriodsAsFarAsTheirNumbersReach) {
  const HyxKnotVector vector(2, true, 2, 0.0, 1.0);
  // Each arc has length 1, so these t lie in arc floor(t) + 1, and the last two pairs reach the
  // ends of a 16-bit short.
  for (const auto& [t, arc] : {std::pair{2.5, 3}, {-0.5, 0}, {32766.5, 32767}, {-32768.5, -32768}}) {
    double local = 0;
    int found = 0;
    vector.ConvertGlobalToLocalParameter(t, local, found);
    EXPECT_EQ(std::pair(found, local), std::pair(arc, 0.5));
  }
  // The first value would need arc 32768 and the second -32769, each one step too far.
  for (const double t : {32767.5, -32769.5, 1e300, -HUGE_VAL, std::nan("")})
    EXPECT_EQ(KeyOf([&] { vector.SearchArcFromParameter(t); }), Error::InvalidInputValueBeetweenR) << t;

  double t = 0;
  vector.ConvertLocalToGlobalParameter(0.25, 100000, t);
  EXPECT_EQ(t, 99999.25);
  // The conversion also makes arc 4 the last one found, so the search at the knot 3, shared by
  // arcs 3 and 4, gives 4.
  vector.ConvertLocalToGlobalParameter(0.25, 4, t);
  EXPECT_EQ(vector.SearchArcFromParameter(3), 4);
}

TEST(KnotArcs, HaveNumbersShiftedByTheIndexOffset) {
  HyxKnotVector vector = KnotsOf(3, {0, 1, 2, 4}, {4, 1, 2, 4});
  vector.SetIndexOffset(2);
  EXPECT_EQ(vector.SearchArcFromParameter(NAN), -1);
  EXPECT_EQ(vector.SearchArcFromParameter(HUGE_VAL), 1);
  int first = 0, last = 0;
  double start = 7, end = 7;
  vector.GetMaxExtremities(first, start, last, end);
  EXPECT_EQ(std::tuple(first, start, last, end), std::tuple(-1, 0.0, 1, 2.0));
  // Continuity at an inner knot is the degree less the multiplicity: 2 at the knot 1 and 1 at the
  // knot 2. Arcs -1 and 0 meet at the first of these only.
  EXPECT_TRUE(vector.IsContinuousOnDomain(2, -1, 0));
  EXPECT_FALSE(vector.IsContinuousOnDomain(2, -1, 1));
  EXPECT_TRUE(vector.IsContinuousOnDomain(1, -1, 1));

  EXPECT_EQ(KeyOf([&] { vector.ConvertLocalToGlobalParameter(0, 2, end); }), Error::InvalidInputValueLargerThanI);
  EXPECT_EQ(KeyOf([&] { vector.GetInternalExtremities(-2, start, end); }), Error::InvalidInputValueBeetweenI);
  EXPECT_EQ(KeyOf([&] { vector.FirstVertexForOneArc(9, first); }), Error::InvalidInputValueBeetweenI);
  EXPECT_EQ(KeyOf([&] { vector.IsContinuousOnDomain(-1, 0, 1); }), Error::InvalidInput);
  EXPECT_EQ(KeyOf([&] { vector.IsContinuousOnDomain(1, 1, 0); }), Error::InvalidInputValueSmallerThanC);
  EXPECT_EQ(KeyOf([&] { vector.IsContinuousOnDomain(1, 0, 2); }), Error::InvalidInputValueBeetweenI);
}

TEST(KnotArcs, OfAPeriodicVectorMeetAtItsEnds) {
  const HyxKnotVector vector = KnotsOf(3, {0, 1, 2, 4}, {3, 1, 2, 3}, true);
  // Arcs 4 to 6 are 1 to 3 a period later, with the knots of multiplicity 1 and 2 between them.
  // Arc 0 meets arc 1 at the end knot, whose multiplicity 3 leaves only order 0.
  EXPECT_TRUE(vector.IsContinuousOnDomain(1, 4, 6));
  EXPECT_FALSE(vector.IsContinuousOnDomain(1, 0, 1));
  EXPECT_TRUE(vector.IsContinuousOnDomain(0, INT_MIN, INT_MAX));
  // Knots count from 1 here, so 0 is the one before the first: the knot 2, with multiplicity 2.
  EXPECT_EQ(vector.GetKnotMultiplicity(0), 2);
  EXPECT_EQ(vector.VirtualToReal(-3), 0);
  EXPECT_EQ(vector.VirtualToRealVertex(-1), 5);
}

TEST(KnotArcs, LastFoundIsSavedAndPutBackWithItsPeriod) {
  const HyxKnotVector vector(2, true, 2, 0.0, 1.0);
  short saved = 0;
  vector.SearchArcFromParameter(6.5);
  EXPECT_TRUE(HyxKnotVectorInternal::GetCurrentArcCache(vector, saved));
  vector.SearchArcFromParameter(-20.5);
  HyxKnotVectorInternal::SetCurrentArcCache(vector, saved);
  // The knot 6 lies between arcs 6 and 7. Coming up from the arc of -20.5 the search would stop at
  // 6, so 7 shows that the saved arc is back.
  EXPECT_EQ(vector.SearchArcFromParameter(6), 7);

  const HyxKnotVector clamped(2, false, 2, 0.0, 1.0);
  for (const short wild : {-5, 0, 99}) {
    HyxKnotVectorInternal::SetCurrentArcCache(clamped, wild);
    // Numbers outside the two arcs are brought to the nearer end: 99 starts from arc 2, which
    // holds 1 at its start, the others from arc 1.
    EXPECT_EQ(clamped.SearchArcFromParameter(1), wild > 1 ? 2 : 1);
  }
}

TEST(KnotArcs, LastFoundIsReachedThroughCurvesAndSurfaces) {
  using Internal = HyxKnotVectorInternal;
  NurbsModel model;
  const HyxKnotVector knots(1, false, 3, 0.0, 1.0);
  const HyxCurve* const curve = model.Curve(knots);
  const HyxSurface* const surface = model.Surface(knots, knots);
  Internal::SetCurrentArcCache(curve, 3);
  Internal::SetCurrentArcCache(surface, false, 3);
  // Going down from arc 3, the first arc that holds 1 is arc 2.
  EXPECT_EQ(curve->GetKnotVector()->SearchArcFromParameter(1), 2);
  // The flag false stands for V, so the search in U still starts from arc 1.
  EXPECT_EQ(surface->GetKnotVectorU()->SearchArcFromParameter(1), 1);

  short arc = 0;
  EXPECT_TRUE(Internal::GetCurrentArcCache(surface, false, arc));
  EXPECT_FALSE(Internal::GetCurrentArcCache(model.Line(), arc));
  EXPECT_FALSE(Internal::GetCurrentArcCache(nullptr, arc));
  EXPECT_FALSE(Internal::GetCurrentArcCache(nullptr, true, arc));
  EXPECT_EQ(arc, 3);
}

TEST(RepeatedKnots, AreWalkedBothWays) {
  const HyxKnotVector clamped = KnotsOf(3, {0, 1, 2}, {4, 1, 4}), periodic = KnotsOf(3, {0, 1, 2}, {2, 1, 2}, true);
  const auto reached = [](const HyxKnotVector& vector, int knot, int move) {
    int copy = 1;
    vector.MoveInExtendedKnotVector(knot, copy, move);
    return std::pair(knot, copy);
  };
  // Written out, the copies are 0 0 0 0 1 2 2 2 2: from the single 1, two back is the third 0.
  EXPECT_EQ(reached(clamped, 1, -2), std::pair(0, 3));
  EXPECT_EQ(reached(clamped, 1, 2), std::pair(2, 2));
  for (const int move : {-5, 5}) EXPECT_EQ(KeyOf([&] { reached(clamped, 1, move); }), Error::InvalidInput);
  EXPECT_EQ(KeyOf([&] { reached(clamped, 3, 0); }), Error::InvalidInputValueBeetweenI);
  EXPECT_EQ(reached(periodic, 0, 1), std::pair(0, 2));
  // A period has 3 copies and 2100000001 is 3 * 700000000 + 1, so this ends at the same copy as a
  // move by 1, but named by the last knot instead of the first.
  EXPECT_EQ(reached(periodic, 0, 2100000001), std::pair(2, 2));
  EXPECT_EQ(reached(periodic, 2, -2100000000), std::pair(0, 1));
  EXPECT_EQ(reached(periodic, 0, -1), std::pair(1, 1));
}

TEST(RepeatedKnots, AreIndexedInPlainArrays) {
  const double knots[] = {5, 6, 7};
  const int multiplicities[] = {2, 1, 2};
  std::vector<double> values;
  std::vector<int> lastCopies;
  for (int position = 0; position <= 5; ++position)
    values.push_back(Knot_etendu(1, 3, knots, multiplicities, position));
  // The last copies stand at positions 1, 2 and 4, and each knot answers to one more j than its
  // multiplicity. Outside these, j gives -1.
  for (int j = -1; j <= 8; ++j) lastCopies.push_back(Calcul_r_pour_jpol(-1, 3, multiplicities, j));
  EXPECT_EQ(values, (std::vector<double>{5, 5, 6, 7, 7, 5}));
  EXPECT_EQ(lastCopies, (std::vector{-1, 1, 1, 1, 2, 2, 4, 4, 4, -1}));
  EXPECT_EQ(r_Knot_etendu(1, multiplicities), 3);
  EXPECT_EQ(r_Knot_etendu(-2, multiplicities), 0);
}

TEST(KnotVertices, ActOnTheArcsWhereTheirSplinesAreNotNull) {
  ForEachVector([](HyxKnotVector& vector, std::mt19937&) {
    vector.SetIndexOffset(-1);
    const auto knots = vector.Knots();
    for (int vertex = 1; vertex <= vector.GetNumberOfControlPoints(); ++vertex) {
      std::set<int> due, told;
      // A B-spline is positive inside the arcs it acts on, so the midpoint of an arc decides.
      for (int arc = 0; arc < vector.GetNumberOfArcs(); ++arc)
        if (BasisAt(vector, (knots[arc] + knots[arc + 1]) / 2)[vertex - 1] > 0) due.insert(arc);
      int first = 0, last = 0;
      vector.ArcsDependingOnOneVertex(vertex, first, last);
      // With offset -1 the first arc has number 2. VirtualToReal folds arcs of other periods back,
      // and the set drops repeats.
      for (int arc = first; arc <= last; ++arc) told.insert(vector.VirtualToReal(arc - 2));
      EXPECT_EQ(told, due) << vertex;
    }
  });
}

TEST(KnotVertices, AtTheirParametersReproduceTheIdentity) {
  ForEachVector([](HyxKnotVector& vector, std::mt19937&) {
    for (int arc = 1; arc <= vector.GetNumberOfArcs(); ++arc) {
      int first = 0;
      vector.FirstVertexForOneArc(arc, first);
      double t = 0;
      // B-splines weighted with the parameters of their vertices sum to t itself. In a periodic
      // vector first + i can pass the number of control points, so the parameters have to go on
      // into the next period.
      for (int i = 0; i <= vector.GetDegree(); ++i)
        t += vector.ParameterAssociatedToVertexRank(first + i) * vector.GetPolynomialBasisForOneArc(arc)[i]->Eval(0.05);
      EXPECT_NEAR(t, vector.Knots()[arc - 1] + 0.05, 1e-13);
    }
  });
  for (const int vertex : {0, 5})
    EXPECT_EQ(KeyOf([&] { HyxKnotVector().ParameterAssociatedToVertexRank(vertex); }), Error::InvalidInput);
}

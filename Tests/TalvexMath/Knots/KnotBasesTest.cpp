// The B-splines of a knot vector as polynomials.
#include "HyxKnotVectorInternal.h"
#include "HyxMathPolynomX.h"
#include "HyxTalvexError.h"
#include "Talvex/Model.h"
#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>

namespace {

// Subtracts each stored polynomial from the value that BasisAt gives for its control point. The
// rest has to be zero for all control points, also for those without a polynomial on the arc.
void ExpectTrueBases(const HyxKnotVector& vector) {
  const auto knots = vector.Knots();
  const int order = vector.GetDegree() + 1;
  for (const auto* const all : {vector.GetPolynomialBasisForAllArcs(), vector.GetShiftedPolynomialBasisForAllArcs()}) {
    for (int arc = 0; arc < vector.GetNumberOfArcs(); ++arc) {
      // Distance from the start of the arc, which Eval takes for both kinds of basis: the shifted
      // polynomial 0.5 + (x - 0.5) gives 0.3 at x = 0.3, like the plain one.
      const double local = 0.3 * (knots[arc + 1] - knots[arc]);
      int first = 0;
      // The rank found counts from 1, hence the - 1 below. On a periodic vector,
      // VirtualToRealVertex folds the vertices past the last control point back to the first ones.
      vector.FirstVertexForOneArc(arc + 1, first);
      std::vector<long double> rest = BasisAt(vector, knots[arc] + local);
      for (int i = 0; i < order; ++i)
        rest[vector.VirtualToRealVertex(first - 1 + i)] -= all[arc * order + i]->Eval(local);
      for (const long double difference : rest) ASSERT_NEAR(difference, 0, 1e-13) << "arc " << arc;
    }
  }
}

std::vector<double> CoefficientsOf(const HyxMathPolynomX* p) {
  return {p->GetCoefficients(), p->GetCoefficients() + p->GetDegree() + 1};
}

// All that PolynomialsDiffByKnots gives.
struct Derivatives {
  // The sizes have to be asked for first, with the same flags, because PolynomialsDiffByKnots
  // fills arrays of the caller. The -1 would show an arc whose number of blocks wasn't written.
  Derivatives(const HyxKnotVector& vector, const int* knotFlags, const int* arcFlags)
      : blocksOfArc(vector.GetNumberOfArcs(), -1) {
    int blockCount = 0, polynomialCount = 0;
    vector.SizeOfDiffByKnots(blockCount, polynomialCount, knotFlags, arcFlags);
    knots.resize(blockCount);
    counts.resize(blockCount);
    firstVertices.resize(blockCount);
    vector.PolynomialsDiffByKnots(Slots(polynomials, polynomialCount).data(), blocksOfArc.data(), knots.data(),
                                  counts.data(), firstVertices.data(), knotFlags, arcFlags,
                                  Slots(basis, vector.GetNumberOfArcs() * (vector.GetDegree() + 1)).data());
  }
  // The vector gets its full size before any address is taken; growing it later would leave the
  // slots dangling.
  static std::vector<HyxMathPolynomX*> Slots(std::vector<HyxMathPolynomX>& polynomials, int count) {
    polynomials.assign(count, HyxMathPolynomX(0, nullptr, 0));
    std::vector<HyxMathPolynomX*> slots;
    for (HyxMathPolynomX& polynomial : polynomials) slots.push_back(&polynomial);
    return slots;
  }

  // blocksOfArc has an entry for each arc, the other three have one for each block. The
  // polynomials of the blocks follow one another, counts[block] at a time.
  std::vector<int> blocksOfArc, knots, counts, firstVertices;
  std::vector<HyxMathPolynomX> polynomials, basis;
};

}

TEST(KnotBases, AreExpandedAboutTheStartOrTheMiddleOfAnArc) {
  // Two arcs with the index offset 1, which puts rank 2 out of range. The knots start at 3, yet
  // the origin below is 0.5: it is counted from the start of the arc.
  const HyxKnotVector vector(1, false, 2, 3.0, 1.0, 1);
  const auto* const plain = vector.GetPolynomialBasisForOneArc(1);
  const auto* const shifted = vector.GetShiftedPolynomialBasisForOneArc(1);
  EXPECT_EQ(CoefficientsOf(plain[0]), (std::vector{1.0, -1.0}));
  EXPECT_EQ(CoefficientsOf(shifted[1]), (std::vector{0.5, 1.0}));
  EXPECT_EQ(shifted[1]->GetOrigin(), 0.5);
  EXPECT_EQ(KeyOf([&] { vector.GetShiftedPolynomialBasisForOneArc(2); }),
            HyxTalvexInputError::InvalidInputValueBeetweenI);

  const HyxKnotVector periodic(2, true, 3, 0.0, 1.0);
  // Three arcs make a period, so rank 4 is arc 1 again and gives the very same polynomials.
  EXPECT_EQ(periodic.GetPolynomialBasisForOneArc(4), periodic.GetPolynomialBasisForOneArc(1));
}

TEST(KnotBases, FollowEveryChange) {
  std::mt19937 random(3);
  for (int degree = 1; degree <= 9; ++degree) {
    for (const bool isPeriodic : {false, true}) {
      SCOPED_TRACE(testing::Message() << "degree " << degree << (isPeriodic ? ", periodic" : ""));
      HyxKnotVector vector = RandomKnots(random, degree, isPeriodic);
      ExpectTrueBases(vector);
      // Callers may hold on to this pointer: new knot values and multiplicities have to be worked
      // into the same polynomials, not into new ones.
      const HyxMathPolynomX* const held = vector.GetPolynomialBasisForOneArc(2)[0];
      for (int rank = 1; rank <= vector.GetNumberOfKnots(); ++rank) {
        vector.SetKnotValue(rank, vector.Knots()[rank - 1] + 0.1);
        ExpectTrueBases(vector);
        // The ends of an open vector keep their multiplicity of degree + 1. Any other knot gets 1
        // to degree + 1, where the highest value lets the curve jump.
        if (isPeriodic || (rank > 1 && rank < vector.GetNumberOfKnots()))
          vector.SetKnotMultiplicity(rank, 1 + random() % (degree + 1));
        ExpectTrueBases(vector);
      }
      vector.Set(vector, 2, 1);
      ExpectTrueBases(vector);
      EXPECT_EQ(vector.GetPolynomialBasisForOneArc(2)[0], held);
      vector.SetDegree(degree + 1);
      ExpectTrueBases(vector);
      vector.SetUniformKnotVector(degree, isPeriodic, 2, 0, 1);
      ExpectTrueBases(vector);
    }
  }
}

TEST(KnotBases, AreCopiedForTheCallerAndCountedWhileTheyAreKept) {
  const HyxKnotVector vector(1, false, 2, 0.0, 2.0, 5);
  EXPECT_EQ(vector.GetSize(), 30);
  HyxMathPolynomX own(0, nullptr, 7);
  // A slot with a polynomial is filled, and a null slot gets a new one that the caller has to
  // delete. own stands in both arcs and ends up with the last one written, the rising 0.5 / 2 =
  // 0.25 of the second arc.
  HyxMathPolynomX* first[] = {&own, nullptr};
  HyxMathPolynomX* second[] = {nullptr, &own};
  HyxMathPolynomX** both[] = {first, second};
  vector.PolynomialBasisForAllArcs(both);
  const std::unique_ptr<HyxMathPolynomX> rising(first[1]), falling(second[0]);
  // The vector now keeps 4 polynomials, 2 for each of its 2 arcs, and counts them in its size.
  EXPECT_EQ(vector.GetSize(), 30 + 8 + 64 + 4 * rising->GetEstimatedMemoryBytes());

  HyxKnotVectorInternal::DelOptimizationData(vector);
  EXPECT_EQ(vector.GetSize(), 30);
  EXPECT_EQ(rising->Eval(0.5), 0.25);
  EXPECT_EQ(falling->Eval(0.5), 0.75);
  EXPECT_EQ(own.Eval(0.5), 0.25);
}

TEST(KnotBases, HaveOneBlockOfDerivativesForEachKnotThatShapesAnArc) {
  const HyxKnotVector vector(3, false, 3, 0.0, 1.0);
  // Without flags, the inner knots 1 and 2 are taken on all arcs. The second call asks for knots
  // 0, 1 and 3 on the last arc.
  const Derivatives inner(vector, nullptr, nullptr), last(vector, std::data({1, 1, 0, 1}), std::data({0, 0, 1}));
  EXPECT_EQ(inner.blocksOfArc, (std::vector{2, 2, 2}));
  EXPECT_EQ(inner.knots, (std::vector{1, 2, 1, 2, 1, 2}));
  // On the first arc, the B-spline of vertex 0 ends at knot 1 and doesn't feel knot 2, so that
  // block has 3 polynomials and starts at vertex 1. The counts add up to the 22 below.
  EXPECT_EQ(inner.counts, (std::vector{4, 3, 4, 4, 3, 4}));
  EXPECT_EQ(inner.firstVertices, (std::vector{0, 1, 1, 1, 2, 2}));
  EXPECT_EQ(inner.polynomials.size(), 22);
  EXPECT_EQ(last.blocksOfArc, (std::vector{0, 0, 3}));
  EXPECT_EQ(last.knots, (std::vector{0, 1, 3}));
  // The basis is packed too: entry 3 belongs to the last arc, as the other arcs aren't flagged.
  // Here the origin is a true parameter, the middle of 2 and 3, and the polynomial is (t - 2)^3.
  EXPECT_EQ(last.basis[3].GetOrigin(), 2.5);
  EXPECT_DOUBLE_EQ(last.basis[3].Eval(2.75), 0.75 * 0.75 * 0.75);
}

TEST(KnotBases, HaveDerivativesByKnotsThatAgreeWithDifferences) {
  std::mt19937 random(4);
  for (const HyxKnotVector& vector : {RandomKnots(random, 1, false), RandomKnots(random, 4, false),
                                      RandomKnots(random, 4, true), HyxKnotVector(5, true, 2, 0.0, 1.0)}) {
    for (int knot = 0, last = vector.GetNumberOfArcs(); knot <= last; ++knot) {
      SCOPED_TRACE(testing::Message() << "degree " << vector.GetDegree() << (vector.IsPeriodic() ? ", periodic" : "")
                                      << ", knot " << knot);
      std::vector<int> flags(last + 1);
      flags[knot] = 1;
      // The two ends of a periodic vector are one knot, so they have to move together, or the
      // period would change.
      if (vector.IsPeriodic() && (knot == 0 || knot == last)) {
        flags[0] = 1;
        flags[last] = 1;
      }
      const auto moved = [&](double step) {
        HyxKnotVector copy = vector;
        for (int i = 0; i <= last; ++i) copy.SetKnotValue(i + 1, vector.Knots()[i] + flags[i] * step);
        return copy;
      };
      const Derivatives found(vector, flags.data(), nullptr);
      // block and polynomial run on from arc to arc, since the arrays have no gaps.
      for (int arc = 0, block = 0, polynomial = 0; arc < last; ++arc) {
        const double t = std::lerp(vector.Knots()[arc], vector.Knots()[arc + 1], 0.3), step = 1e-6;
        std::vector<long double> rest = BasisAt(moved(step), t), before = BasisAt(moved(-step), t);
        for (int end = block + found.blocksOfArc[arc]; block < end; ++block) {
          for (int i = 0; i < found.counts[block]; ++i) {
            // Several polynomials can fall on one control point: degree 5 on two periodic arcs has
            // 6 of them for 2 control points. Subtracting them one by one adds them up.
            const int vertex = vector.VirtualToRealVertex(found.firstVertices[block] + i);
            rest[vertex] -= 2 * step * found.polynomials[polynomial].Eval(t);
            ++polynomial;
          }
        }
        // The central difference spans 2 * step, so this is twice the error of the derivative.
        for (size_t i = 0; i < rest.size(); ++i) ASSERT_NEAR((rest[i] - before[i]) / step, 0, 1e-7) << "arc " << arc;
      }
    }
  }
}

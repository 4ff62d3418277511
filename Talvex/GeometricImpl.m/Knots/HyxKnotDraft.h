#pragma once
#include "HyxInlineArray.h"
#include "HyxKnotVectorInternal.h"
#include "HyxTalvexError.h"

// What a knot vector is to become: made aside, checked, and only then taken.
struct HyxKnotDraft {
  // Uniform, Simple and Given check only what they need to make a draft: the number of knots, the pointers and the
  // index offset. Check does the rest.
  static HyxKnotDraft Uniform(int degree, bool isPeriodic, int arcCount, double start, double step, int indexOffset,
                              bool checksMaxCount = true);
  static HyxKnotDraft Simple(int degree, bool isPeriodic, int knotCount, const double* knots, int indexOffset);
  static HyxKnotDraft Given(int degree, bool isPeriodic, int knotCount, const double* knots, const int* multiplicities,
                            int indexOffset, bool checksMaxCount = true);
  static HyxKnotDraft Of(const HyxKnotVector&);

  static void CheckKnotCount(long long count, bool checksMaxCount = true);
  static short CheckedControlPointCount(int count);
  static short CheckedOffset(int offset);
  // A value that 16 bits can't hold becomes 0, which no check lets pass.
  static short Multiplicity(long long value);
  static bool AreApart(double low, double high, double leastGap) {
    return high - low >= leastGap && high - low < HUGE_VAL;
  }
  // Raises NonIncreasingValues for knots that aren't AreApart. The sentence of that key asks for no distance, so one
  // that they must keep goes with the name.
  [[noreturn, gnu::cold]] static void RefuseGap(const char* what, double leastGap);
  static double LeastGap(const HyxTolerance&, bool checksGaps, bool useSmallEpsilon = false);

  short CountControlPoints() const;   // raises beyond 16 bits
  // Both raise the first fault, of the draft or of a vector.
  void Check(double leastGap, bool checksMaxCount) const {
    Check(degree, isPeriodic, knots, multiplicities, leastGap, checksMaxCount);
  }
  static void Check(const HyxKnotVector& vector, double leastGap, bool checksMaxCount) {
    Check(vector.GetDegree(), vector.IsPeriodic(), vector.Knots(), vector.Multiplicities(), leastGap, checksMaxCount);
  }
  short CheckAndCount(const HyxTolerance&, bool checksGaps = true, bool checksMaxCount = true) const;

  int degree = 0;
  bool isPeriodic = false, isUniform = false;
  short indexOffset = 0, rightIndexOffset = 0;
  template <class T> using Array = HyxInlineArray<T, 8>;   // most vectors have two knots
  Array<double> knots{};
  Array<short> multiplicities{};

private:
  static void Check(int degree, bool isPeriodic, std::span<const double> knots, std::span<const short> multiplicities,
                    double leastGap, bool checksMaxCount);
};

// Makes a vector that is checked against a tolerance, and keeps that tolerance. It raises what the checks find.
inline HyxKnotVector HyxMakeKnotVector(int degree, bool isPeriodic, std::span<const double> knots,
                                       std::span<const int> multiplicities, const HyxTolerance& tolerance) {
  HyxError* error = nullptr;
  HyxKnotVector vector(tolerance, error, degree, isPeriodic, static_cast<int>(knots.size()), knots.data(),
                       multiplicities.data());
  if (error) error->Throw();
  return vector;
}

// The index brought into 0 to count - 1, and by how many times the count it lay above that.
struct HyxFoldedIndex {
  HyxFoldedIndex(long long unrolled, int count) : index(static_cast<int>(unrolled)) {
    if (unrolled >= 0 && unrolled < count) return;
    if (count < 1) HyxQelnull();
    turns = (unrolled < 0 ? unrolled + 1 - count : unrolled) / count;
    index = static_cast<int>(unrolled - turns * count);
  }

  int index;
  long long turns = 0;
};

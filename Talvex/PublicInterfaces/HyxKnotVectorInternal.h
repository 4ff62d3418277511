#pragma once
#include "HyxKnotVector.h"

class HyxCurve;
class HyxSurface;

// What the libraries of the kernel may do to a knot vector beyond its own operations.
class HyxKnotVectorInternal {
public:
  enum Check {
    KnotGapCheck = 1,        // without it knots only have to increase
    MaxKnotsCountCheck = 2   // without it there may be 32767 knots
  };
  // Turns one Check off for the operations of this object. Both are on at first; any other number is ignored.
  void SetInactiveCheck(int check);

  // SetUniformKnotVector and SetNonUniformKnotVector do what the vector's own operations of these names do, but only
  // with the checks that are on. A given multiplicity beyond 16 bits is fatal.
  void SetUniformKnotVector(HyxKnotVector&, int degree, int isPeriodic, int arcCount, double start, double step,
                            int indexOffset = 0) const;
  void SetNonUniformKnotVector(HyxKnotVector&, int degree, int isPeriodic, int knotCount, const double* knots,
                               const int* multiplicities, int indexOffset = 0) const;

  // Restores the mark of a vector that was made from a step.
  static void MarkUniform(HyxKnotVector&);

  // The knots of a geometry lie at least that far apart. With closer ones its derivatives would grow beyond all
  // numbers.
  static constexpr double LeastGap = 1e-30;
  // Raises HyxTalvexInputError::NonIncreasingValues when knots are closer, once they are multiplied by the factor.
  static void CheckGaps(const HyxKnotVector&, double factor = 1);
  // Multiplies all knots by a factor above 0. When CheckGaps raises, the vector stays as it was.
  static void Scale(HyxKnotVector&, double factor);

  // Answers the first fault of the vector as an error that is not raised, and that the caller releases; null means that
  // the vector is valid. Knots must lie apart by the AbsoluteEpsilon of the tolerance, or with `useSmallEpsilon` by
  // RelativeEpsilon. A null tolerance means the vector's own. With `deleteOnError` an invalid vector loses its knots.
  [[nodiscard]] HyxError* ControlKnotVector(HyxKnotVector&, int deleteOnError, const HyxTolerance* = nullptr,
                                            int useSmallEpsilon = 0) const;

  // Deletes the polynomial bases and the flat knots that the vector keeps. Pointers to them become invalid.
  static void DelOptimizationData(const HyxKnotVector&);
  // Marks a vector that is meant to stay on [0, 1] in a scaled model.
  static void SetNotScaledKnotVector(HyxKnotVector&);

  // The current arc is the one that a vector found last, and decides to which arc a parameter exactly at a knot
  // belongs. It counts from 1, whatever the index offset. For null geometry, or geometry without a knot vector, nothing
  // is read or written and GetCurrentArcCache answers false.
  static bool GetCurrentArcCache(const HyxKnotVector&, short& arc);
  static bool GetCurrentArcCache(const HyxCurve*, short& arc);
  static bool GetCurrentArcCache(const HyxSurface*, bool alongU, short& arc);
  static void SetCurrentArcCache(const HyxKnotVector&, short arc);
  static void SetCurrentArcCache(const HyxCurve*, short arc);
  static void SetCurrentArcCache(const HyxSurface*, bool alongU, short arc);

private:
  bool _ChecksGaps = true, _ChecksMaxCount = true;
};

// A copy that lets pass what a stream may have filled in: knots that merely increase, and more than HyxMAXKnotsCount()
// of them. Any other fault raises the HyxTalvexInputError that HyxKnotVector names for it.
HyxKnotVector HyxLenientCopy(const HyxKnotVector&);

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
  void SetInactiveCheck(int check);   // both are active at first

  // As the vector's own operations, with the checks that are active. A multiplicity beyond 16 bits is fatal.
  void SetUniformKnotVector(HyxKnotVector&, int degree, int isPeriodic, int arcCount, double start, double step,
                            int indexOffset = 0) const;
  void SetNonUniformKnotVector(HyxKnotVector&, int degree, int isPeriodic, int knotCount, const double* knots,
                               const int* multiplicities, int indexOffset = 0) const;
  // Its first fault, unraised and the caller's; null when it is valid. A null tolerance means its own; the small
  // epsilon is RelativeEpsilon. With deleteOnError an invalid vector loses its knots.
  [[nodiscard]] HyxError* ControlKnotVector(HyxKnotVector&, int deleteOnError, const HyxTolerance* = nullptr,
                                            int useSmallEpsilon = 0) const;

  static void DelOptimizationData(const HyxKnotVector&);   // deletes its polynomial bases
  static void SetNotScaledKnotVector(HyxKnotVector&);

  // The last arc found, without index offset: it decides to which arc a knot belongs. Without geometry or knots: false,
  // and nothing is done.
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
// of them. Other faults raise.
HyxKnotVector HyxLenientCopy(const HyxKnotVector&);

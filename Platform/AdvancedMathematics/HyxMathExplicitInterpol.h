#pragma once
#include "HyxQelVirtual.h"

class HyxMathSetOfPointsND;
class HyxMathVectorialFunctionX;
class HyxSoftwareConfiguration;
class HyxTolerance;

// Piecewise quintic interpolation of a vectorial function: finds the nodes that it takes.
class HyxMathExplicitInterpol : public HyxQelVirtual {
public:
  // It refers to the function and doesn't own it.
  HyxMathExplicitInterpol(HyxSoftwareConfiguration*, int dimension, HyxMathVectorialFunctionX*, double squaredTolerance,
                          const HyxTolerance&);

  // The squared distance that Run compares; by default over all components. An override may keep a copy of a point,
  // made with new double[], in its cache when told to store it; who calls the operation deletes the copies. Run gives
  // null caches and stores nothing.
  virtual double GetSquare3DDistance(const double* a, const double* b, double*& cachedA, double*& cachedB,
                                     unsigned char storeA, unsigned char storeB);

  // Nodes stand at the initial parameters, which increase, and where arcs are halved: as long as the quintic on the end
  // data of an arc (value and two derivatives) is farther than the tolerance from the function at 1/4, 1/2 or 3/4. The
  // outputs are emptied first. The source parameter of a node, where the function was evaluated, is the node's own.
  void Run(const HyxMathSetOfPointsND& initialParameters, HyxMathSetOfPointsND& nodeParameters,
           HyxMathSetOfPointsND& values, HyxMathSetOfPointsND& first, HyxMathSetOfPointsND& second,
           HyxMathSetOfPointsND& sourceParameters);

  // An arc shorter than this share of the whole range is not halved. The default is 0.001.
  void SetHFactor(double factor) { _smallestShare = factor; }
  // A factor on the tolerance. The default is 1.
  void SetTolQualityFactor(double factor) { _toleranceFactor = factor; }
  // How often one arc may be halved, 20 at most. A depth of 0 or less gives the default, which is 10.
  void SetMaxDepth(int depth, int = 0, double = 0, int = 0, double = 0);
  // These two have no effect.
  void SetOldNewtonMode() {}
  void SetOKScaleReviewed() {}

protected:
  HyxSoftwareConfiguration* _Configuration;   // may be null, not counted

private:
  struct Node;
  bool IsFollowed(const Node& a, const Node& b);   // does the quintic between them stay near the function?

  int _dimension;
  HyxMathVectorialFunctionX* _function;
  double _squaredTolerance;

  static constexpr int DefaultDepth = 10, LargestDepth = 20;

  double _smallestShare = 0.001, _toleranceFactor = 1;
  int _maxDepth = DefaultDepth;
};

#pragma once
#include "HyxQelVirtual.h"

class HyxMathSetOfPointsND;
class HyxMathVectorialFunctionX;
class HyxSoftwareConfiguration;
class HyxTolerance;

// Piecewise quintic interpolation of a vectorial function: finds the nodes that it takes.
class HyxMathExplicitInterpol : public HyxQelVirtual {
public:
  // Refers to the function.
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

  // arcs below this share of the whole range stay whole; 0.001 by default
  void SetHFactor(double factor) { _smallestShare = factor; }
  void SetTolQualityFactor(double factor) { _toleranceFactor = factor; }   // on the tolerance; 1 by default
  // halvings of one arc, at most 20; 0 or less: 10, the default
  void SetMaxDepth(int depth, int = 0, double = 0, int = 0, double = 0);
  void SetOldNewtonMode() {}   // no effect, as the next one
  void SetOKScaleReviewed() {}

protected:
  HyxSoftwareConfiguration* _Configuration;   // may be null, not counted

private:
  struct Node;
  bool IsFollowed(const Node& a, const Node& b);   // does the quintic between them stay near the function?

  int _dimension;
  HyxMathVectorialFunctionX* _function;
  double _squaredTolerance;
  double _smallestShare = 0.001, _toleranceFactor = 1;
  int _maxDepth = 10;
};

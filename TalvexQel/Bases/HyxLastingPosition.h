#pragma once
#include "HyxArcs.h"

class HyxStoredValues;

// A position on a support: a curve, or one direction of a surface. It is the global parameter that lasts. When the
// support may have got other arcs, the position there is found again at the next question, and not before: to ask a
// support may take long, or raise.
//
// A position may also be given beside its arc, where the formula of the arc goes on. That is another place than the
// global parameter has on the next arc, so the position stays on its own arc while there is one.
class HyxLastingPosition {
public:
  HyxLastingPosition() = default;
  HyxLastingPosition(const HyxKnotVector*, const HyxParamData&);

  double GetGlobal() const { return _global; }
  // getKnots() answers the knots of the support. It is only called if they may be others.
  template <class GetKnots> HyxParamData Get(GetKnots getKnots) const {
    if (!_isFound) FindOn(getKnots());
    return {_local, _index};
  }
  bool HasItsArc(const HyxKnotVector*) const;

  void FindAgain() { _isFound = false; }   // at the next question
  void MoveTo(double global) {
    _global = global;
    FindAgain();
  }
  // Moves it to an image of the support, where the global parameter is another. `ratio` tells how the arcs have grown.
  void MoveToImage(double global, double ratio) {
    MoveTo(global);
    _local *= ratio;
  }
  // Only the position is stored. One on an arc that isn't there is refused.
  void Store(HyxStoredValues&, const HyxKnotVector*);

private:
  void FindOn(const HyxKnotVector*) const;

  double _global = 0;
  mutable double _local = 0;   // this and the arc make the position, once it is found
  mutable int _index = 1;
  mutable bool _isFound = true;
  mutable bool _isBesideArc = false;
};

#pragma once
#include "HyxMathPoint.h"
#include <algorithm>

// The angle between two neighbouring legs of a polygon.
struct HyxPolygonTurn {
  double cosine = 1;       // 1 for a polygon that goes straight on, and -1 for one that goes back
  double shorterLeg = 0;   // the length of the shorter one of the two legs
  double vertex = 0;       // the index of the point between them, or the mean index of several points at one place
};

// Finds the turns of a polygon, leg by leg. A leg without length has no direction, so the legs around it are compared.
class HyxPolygonTurns {
public:
  explicit HyxPolygonTurns(double nullLength) : _nullLength(nullLength) {}

  // Takes the next leg, and answers the turn in front of it. The first leg goes straight on.
  HyxPolygonTurn Next(const HyxMathVector& leg) {
    ++_legCount;
    const double length = leg.Norm();
    if (length <= _nullLength) return {};
    HyxPolygonTurn turn;
    if (_lastEnd > 0)
      turn = {_last * leg / (_lastLength * length), std::min(_lastLength, length), 0.5 * (_lastEnd + _legCount - 1)};
    _last = leg;
    _lastLength = length;
    _lastEnd = _legCount;
    return turn;
  }

private:
  double _nullLength;
  int _legCount = 0;
  HyxMathVector _last;   // the last leg that has a length
  double _lastLength = 0;
  int _lastEnd = 0;   // the index of the point where it ends
};

#pragma once

// Limits that an object reads from an older record of its own
// (HyxQelObject::SpecificUnstreamLimitsForIncrementalStream), for those whose limits are stored by reference to it: two
// doubles and two integers for a curve, and four doubles for a surface.
class LimitCompactInfo {
public:
  double _Doubles[4] = {};
  int _Integers[2] = {};
};

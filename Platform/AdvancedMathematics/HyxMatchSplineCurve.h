#pragma once
#include "HyxQelVirtual.h"
#include <initializer_list>
#include <vector>

class HyxMathSetOfPointsND;
class HyxSoftwareConfiguration;
class HyxTolerance;

// Moves the ends of a spline to wanted data and keeps it C2.
class HyxMatchSplineCurve : public HyxQelVirtual {
public:
  // Made by HyxCreateMatchSplineCurve, which checks the sets.
  HyxMatchSplineCurve(const HyxMathSetOfPointsND& parameters, HyxMathSetOfPointsND& values, HyxMathSetOfPointsND& first,
                      HyxMathSetOfPointsND& second)
      : _parameters(parameters), _nodes{&values, &first, &second} {}

  // 0. Adds to all nodes the quintic over the whole range that turns the end data into the wanted ones
  virtual int Run();

  // no effect: data not given is kept
  virtual void SetContinuity(int firstAtStart, int firstAtEnd, int secondAtStart, int secondAtEnd);

  // Wanted data; a later call replaces all of it.
  virtual void SetStart(const double* value, const double* first = nullptr, const double* second = nullptr, int = 0);
  virtual void SetEnd(const double* value, const double* first = nullptr, const double* second = nullptr, int = 0);

private:
  void SetWanted(std::vector<double>* wanted, std::initializer_list<const double*> data);

  const HyxMathSetOfPointsND& _parameters;
  HyxMathSetOfPointsND* _nodes[3];          // their values, first and second derivatives
  std::vector<double> _start[3], _end[3];   // those wanted; empty: kept
};

// Works on the caller's sets: parameter, value, first and second derivative of each node. Null when their sizes differ
// or are below 2.
HyxMatchSplineCurve* HyxCreateMatchSplineCurve(const HyxTolerance&, HyxSoftwareConfiguration*,
                                               const HyxMathSetOfPointsND& parameters, HyxMathSetOfPointsND& values,
                                               HyxMathSetOfPointsND& first, HyxMathSetOfPointsND& second);
void Remove(HyxMatchSplineCurve*);   // deletes it; delete does too

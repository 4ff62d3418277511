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

  // Adds to all nodes the one quintic over the whole range that turns the data at the ends into the wanted data. Always
  // answers 0.
  virtual int Run();

  // Has no effect: data that is not given to SetStart or SetEnd is kept anyway.
  virtual void SetContinuity(int firstAtStart, int firstAtEnd, int secondAtStart, int secondAtEnd);

  // These give the value and the derivatives wanted at an end; a null one is kept. A later call replaces all three.
  virtual void SetStart(const double* value, const double* first = nullptr, const double* second = nullptr, int = 0);
  virtual void SetEnd(const double* value, const double* first = nullptr, const double* second = nullptr, int = 0);

private:
  void SetWanted(std::vector<double>* wanted, std::initializer_list<const double*> data);

  const HyxMathSetOfPointsND& _parameters;
  HyxMathSetOfPointsND* _nodes[3];          // their values, first and second derivatives
  std::vector<double> _start[3], _end[3];   // the wanted value and derivatives; empty where they are kept
};

// Makes the object, which the caller deletes. It works on the caller's sets, which hold the parameter, the value, and
// the first and second derivative of each node. Answers null when their sizes differ or are below 2.
HyxMatchSplineCurve* HyxCreateMatchSplineCurve(const HyxTolerance&, HyxSoftwareConfiguration*,
                                               const HyxMathSetOfPointsND& parameters, HyxMathSetOfPointsND& values,
                                               HyxMathSetOfPointsND& first, HyxMathSetOfPointsND& second);
void Remove(HyxMatchSplineCurve*);   // the same as delete

#pragma once
#include "HyxCrvEvalCommand.h"
#include "HyxEvalContainers.h"
#include "HyxMathSetOfPoints.h"

// The points and derivatives of a curve at many positions. At first nothing is ordered. A copy has sets of its own.
class HyxCrvEvalResult : public HyxQelVirtual {
public:
  // Makes the missing sets, as long as the number of points. Those that exist stay as they are, ordered or not: so set
  // the command first, then the number.
  virtual void SetCommand(const HyxCrvEvalCommand&);
  virtual void SetNumberOfPoints(int);   // of the sets that are ordered now
  void Compress();                       // drops the other ones, and gives unused memory back

  // HyxRaiseNotOrdered for a value that the command doesn't order.
  HyxMathSetOfPoints& GetPoints() { return _values.GetPoints(); }
  HyxMathSetOfVectors& GetFirstDeriv() { return _values.GetVectors(HyxCrvEvalCommand::FirstDeriv, "GetFirstDeriv"); }
  HyxMathSetOfVectors& GetSecondDeriv() { return _values.GetVectors(HyxCrvEvalCommand::SecondDeriv, "GetSecondDeriv"); }
  HyxMathSetOfVectors& GetThirdDeriv() { return _values.GetVectors(HyxCrvEvalCommand::ThirdDeriv, "GetThirdDeriv"); }

  const HyxMathSetOfPoints& GetPoints() const { return _values.GetPoints(); }
  const HyxMathSetOfVectors& GetFirstDeriv() const {
    return _values.GetVectors(HyxCrvEvalCommand::FirstDeriv, "GetFirstDeriv");
  }
  const HyxMathSetOfVectors& GetSecondDeriv() const {
    return _values.GetVectors(HyxCrvEvalCommand::SecondDeriv, "GetSecondDeriv");
  }
  const HyxMathSetOfVectors& GetThirdDeriv() const {
    return _values.GetVectors(HyxCrvEvalCommand::ThirdDeriv, "GetThirdDeriv");
  }

private:
  int _numberOfPoints = 0;
  HyxEvalContainers<HyxCrvEvalCommand, HyxMathSetOfPoints, HyxMathSetOfVectors> _values{"HyxCrvEvalResult"};
};

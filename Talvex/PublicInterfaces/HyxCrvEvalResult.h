#pragma once
#include "HyxCrvEvalCommand.h"
#include "HyxEvalContainers.h"
#include "HyxMathSetOfPoints.h"

// The points and derivatives of a curve at many positions: one set for each value that the command orders, counted from
// 0. At first nothing is ordered. The result owns its sets, and a copy has sets of its own.
class HyxCrvEvalResult : public HyxQelVirtual {
public:
  // Makes the sets that the command orders and that are missing, with the current number of points. Sets that exist
  // stay as they are, whether ordered or not. So set the command first, and then the number of points.
  virtual void SetCommand(const HyxCrvEvalCommand&);
  // Resizes the sets that are ordered now. They keep their values, and new elements are 0.
  virtual void SetNumberOfPoints(int count);
  // Drops the sets that are not ordered now, and gives unused memory back.
  void Compress();

  // Calls action(index, set) for each value that the command orders. The index is one of
  // HyxCrvEvalCommand::Evaluations.
  template <class Action> void ForEachSet(Action action) { _values.ForEachOrdered(action); }

  // The getter of a set that the command doesn't order raises a HyxTalvexInputError (see HyxRaiseNotOrdered).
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

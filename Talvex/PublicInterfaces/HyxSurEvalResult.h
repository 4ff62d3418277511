#pragma once
#include "HyxEvalContainers.h"
#include "HyxMathSetOfPoints.h"
#include "HyxSurEvalLocal.h"

// The points, derivatives and normals of a surface on a grid of positions: one grid for each value that the command
// orders. Rows count along u and columns along v, both from 0. At first nothing is ordered. The result owns its grids,
// and a copy has grids of its own.
class HyxSurEvalResult : public HyxQelVirtual {
public:
  // Makes the grids that the command orders and that are missing, without any element. Grids that exist stay as they
  // are, whether ordered or not. So set the command first, and then the numbers of points.
  virtual void SetCommand(const HyxSurEvalCommand&);
  // Gives the grids that are ordered now nu rows and nv columns. All their values become 0.
  virtual void SetNumberOfPoints(int nu, int nv);
  // Drops the grids that are not ordered now, and gives unused memory back.
  void Compress();

  // Copies the ordered values at row i and column j into `local`, which also gets this result's command and keeps its
  // other values. A place outside the grids raises HyxFatalError.
  void GetLocalResult(int i, int j, HyxSurEvalLocal& local) const;
  // Copies the values that this result's command orders from `local` to row i and column j, whatever the command of
  // `local` is. A place outside the grids raises HyxFatalError.
  void SetLocalResult(int i, int j, const HyxSurEvalLocal& local);

  // Calls action(index, grid) for each value that the command orders. The index is one of
  // HyxSurEvalCommand::Evaluations.
  template <class Action> void ForEachGrid(Action action) { _values.ForEachOrdered(action); }

  // The getter of a grid that the command doesn't order raises a HyxTalvexInputError (see HyxRaiseNotOrdered).
  HyxMathGridOfPoints& GetPoints() { return _values.GetPoints(); }
  HyxMathGridOfVectors& GetFirstDerivU() {
    return _values.GetVectors(HyxSurEvalCommand::FirstDerivU, "GetFirstDerivU");
  }
  HyxMathGridOfVectors& GetFirstDerivV() {
    return _values.GetVectors(HyxSurEvalCommand::FirstDerivV, "GetFirstDerivV");
  }
  HyxMathGridOfVectors& GetNormals() { return _values.GetVectors(HyxSurEvalCommand::Normal, "GetNormals"); }
  HyxMathGridOfVectors& GetSecondDerivU2() {
    return _values.GetVectors(HyxSurEvalCommand::SecondDerivU2, "GetSecondDerivU2");
  }
  HyxMathGridOfVectors& GetSecondDerivUV() {
    return _values.GetVectors(HyxSurEvalCommand::SecondDerivUV, "GetSecondDerivUV");
  }
  HyxMathGridOfVectors& GetSecondDerivV2() {
    return _values.GetVectors(HyxSurEvalCommand::SecondDerivV2, "GetSecondDerivV2");
  }
  HyxMathGridOfVectors& GetThirdDerivU3() {
    return _values.GetVectors(HyxSurEvalCommand::ThirdDerivU3, "GetThirdDerivU3");
  }
  HyxMathGridOfVectors& GetThirdDerivU2V() {
    return _values.GetVectors(HyxSurEvalCommand::ThirdDerivU2V, "GetThirdDerivU2V");
  }
  HyxMathGridOfVectors& GetThirdDerivUV2() {
    return _values.GetVectors(HyxSurEvalCommand::ThirdDerivUV2, "GetThirdDerivUV2");
  }
  HyxMathGridOfVectors& GetThirdDerivV3() {
    return _values.GetVectors(HyxSurEvalCommand::ThirdDerivV3, "GetThirdDerivV3");
  }

  const HyxMathGridOfPoints& GetPoints() const { return _values.GetPoints(); }
  const HyxMathGridOfVectors& GetFirstDerivU() const {
    return _values.GetVectors(HyxSurEvalCommand::FirstDerivU, "GetFirstDerivU");
  }
  const HyxMathGridOfVectors& GetFirstDerivV() const {
    return _values.GetVectors(HyxSurEvalCommand::FirstDerivV, "GetFirstDerivV");
  }
  const HyxMathGridOfVectors& GetNormals() const { return _values.GetVectors(HyxSurEvalCommand::Normal, "GetNormals"); }
  const HyxMathGridOfVectors& GetSecondDerivU2() const {
    return _values.GetVectors(HyxSurEvalCommand::SecondDerivU2, "GetSecondDerivU2");
  }
  const HyxMathGridOfVectors& GetSecondDerivUV() const {
    return _values.GetVectors(HyxSurEvalCommand::SecondDerivUV, "GetSecondDerivUV");
  }
  const HyxMathGridOfVectors& GetSecondDerivV2() const {
    return _values.GetVectors(HyxSurEvalCommand::SecondDerivV2, "GetSecondDerivV2");
  }
  const HyxMathGridOfVectors& GetThirdDerivU3() const {
    return _values.GetVectors(HyxSurEvalCommand::ThirdDerivU3, "GetThirdDerivU3");
  }
  const HyxMathGridOfVectors& GetThirdDerivU2V() const {
    return _values.GetVectors(HyxSurEvalCommand::ThirdDerivU2V, "GetThirdDerivU2V");
  }
  const HyxMathGridOfVectors& GetThirdDerivUV2() const {
    return _values.GetVectors(HyxSurEvalCommand::ThirdDerivUV2, "GetThirdDerivUV2");
  }
  const HyxMathGridOfVectors& GetThirdDerivV3() const {
    return _values.GetVectors(HyxSurEvalCommand::ThirdDerivV3, "GetThirdDerivV3");
  }

private:
  HyxEvalContainers<HyxSurEvalCommand, HyxMathGridOfPoints, HyxMathGridOfVectors> _values{"HyxSurEvalResult"};
};

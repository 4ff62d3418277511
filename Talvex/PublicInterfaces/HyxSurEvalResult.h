#pragma once
#include "HyxEvalContainers.h"
#include "HyxMathSetOfPoints.h"
#include "HyxSurEvalLocal.h"

// The points, derivatives and normals of a surface on a grid of positions. At first nothing is ordered. A copy has
// grids of its own.
class HyxSurEvalResult : public HyxQelVirtual {
public:
  // Makes the missing grids, empty. Those that exist stay as they are, ordered or not: so set the command first, then
  // the numbers.
  virtual void SetCommand(const HyxSurEvalCommand&);
  virtual void SetNumberOfPoints(int nu, int nv);   // of the grids that are ordered now; their values become 0
  void Compress();                                  // drops the other ones, and gives unused memory back

  // The values that this result's command orders, at one position; i counts along u and j along v, from 0.
  // which also gets the command, and keeps its other values
  void GetLocalResult(int i, int j, HyxSurEvalLocal&) const;
  void SetLocalResult(int i, int j, const HyxSurEvalLocal&);   // whatever its own command

  // HyxRaiseNotOrdered for a value that the command doesn't order.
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

#pragma once
#include "HyxCrvParam.h"
#include "HyxParamArray.h"
#include "HyxQelClassPool.h"

// A sequence of positions on one curve, which share one reference. They count from 0, and an index out of range raises
// HyxTalvexInternalError::ObjectCreationFailed. A negative count is taken as 0.
class HyxSetOfCrvParams {
  HyxDeclareClassPool(HyxSetOfCrvParams, 5, hyxqelPoolTEMP)

  HyxSetOfCrvParams() = default;   // empty, with the default reference
  // A set of `count` positions that are still to be set. At first each is the local parameter 0 on arc 1.
  HyxSetOfCrvParams(int count, const HyxCrvParamReference* reference) : _positions(count), _reference(reference) {}
  HyxSetOfCrvParams(int count, const HyxCrvParam& onSameCurve) : HyxSetOfCrvParams(count, onSameCurve.GetReference()) {}
  // A set of `count` positions from the low end of the limits to the high end, evenly spaced in global parameters. A
  // single one lies at the low end. Empty limits raise HyxTalvexInternalError::GetLimitsOnEmptyBox.
  HyxSetOfCrvParams(int count, const HyxCrvLimits&);

  const HyxCrvParamReference* GetReference() const { return _reference; }
  void SetReference(const HyxCrvParamReference* reference) { _reference = reference; }
  // Answers the set's own array, which is valid until the set grows, is compressed or is assigned to.
  HyxParamData* GetArrayPositions() { return _positions.Data(); }
  const HyxParamData* GetArrayPositions() const { return _positions.Data(); }

  int GetNumberOfPoints() const { return _positions.Size(); }
  // The positions keep their values. A set that is made shorter keeps its memory.
  void SetNumberOfPoints(int count) { _positions.Resize(count); }
  // Gives unused memory back.
  void Compress() { _positions.Compress(); }

  // Stores the arc and the local parameter of the position, and ignores its reference.
  void SetPoint(int i, const HyxCrvParam& position) { SetPoint(i, position.GetParamData()); }
  void SetPoint(int i, const HyxParamData&);
  void GetPoint(int i, HyxCrvParam&) const;
  // Answers the global parameter of position i.
  double GetPoint(int i) const;

  // Reverses the order of the positions.
  void AutoInvert();

private:
  HyxParamArray _positions;
  const HyxCrvParamReference* _reference = &HyxDefaultCrvParamReference;   // never owned
};

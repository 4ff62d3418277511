#pragma once
#include "HyxCrvParam.h"
#include "HyxParamArray.h"
#include "HyxQelClassPool.h"

// Positions on one curve, which share their reference. They count from 0; any other index is internal error
// ObjectCreationFailed.
class HyxSetOfCrvParams {
  HyxDeclareClassPool(HyxSetOfCrvParams, 5, hyxqelPoolTEMP)

  HyxSetOfCrvParams() = default;   // empty, with the default reference
  // positions still to be set
  HyxSetOfCrvParams(int count, const HyxCrvParamReference* reference) : _positions(count), _reference(reference) {}
  HyxSetOfCrvParams(int count, const HyxCrvParam& onSameCurve) : HyxSetOfCrvParams(count, onSameCurve.GetReference()) {}
  // evenly spaced in global parameter, from the low end to the high end. Empty limits raise
  HyxSetOfCrvParams(int count, const HyxCrvLimits&);

  const HyxCrvParamReference* GetReference() const { return _reference; }
  void SetReference(const HyxCrvParamReference* reference) { _reference = reference; }
  // valid until the set grows, is compressed or is assigned to
  HyxParamData* GetArrayPositions() { return _positions.Data(); }
  const HyxParamData* GetArrayPositions() const { return _positions.Data(); }

  int GetNumberOfPoints() const { return _positions.Size(); }
  void SetNumberOfPoints(int count) { _positions.Resize(count); }   // the positions stay, and so does their memory
  void Compress() { _positions.Compress(); }                        // gives unused memory back

  // whatever its reference
  void SetPoint(int i, const HyxCrvParam& position) { SetPoint(i, position.GetParamData()); }
  void SetPoint(int i, const HyxParamData&);
  void GetPoint(int i, HyxCrvParam&) const;
  double GetPoint(int i) const;   // its global parameter

  void AutoInvert();   // reverses their order

private:
  HyxParamArray _positions;
  const HyxCrvParamReference* _reference = &HyxDefaultCrvParamReference;   // never owned
};

#pragma once
#include "HyxParamArray.h"
#include "HyxQelClassPool.h"
#include "HyxSurParam.h"
#include <algorithm>

// Positions on one surface, which share their reference. They count from 0; any other index is internal error
// ObjectCreationFailed.
class HyxSetOfSurParams {
  HyxDeclareClassPool(HyxSetOfSurParams, 5, hyxqelPoolTEMP)

  HyxSetOfSurParams() = default;   // empty, with the default reference
  // positions still to be set
  HyxSetOfSurParams(const HyxSurParamReference* reference, int count) : _u(count), _v(count), _reference(reference) {}
  HyxSetOfSurParams(const HyxSurParam& onSameSurface, int count)
      : HyxSetOfSurParams(onSameSurface.GetReference(), count) {}

  const HyxSurParamReference* GetReference() const { return _reference; }
  void SetReference(const HyxSurParamReference* reference) { _reference = reference; }
  void SetReference(const HyxSurParam& onSameSurface) { _reference = onSameSurface.GetReference(); }
  // valid until the set grows, is compressed or is assigned to
  void GetArrayPositions(HyxParamData*& u, HyxParamData*& v) { u = _u.Data(), v = _v.Data(); }
  void GetArrayPositions(const HyxParamData*& u, const HyxParamData*& v) const { u = _u.Data(), v = _v.Data(); }

  int GetNumberOfPoints() const { return std::min(_u.Size(), _v.Size()); }   // they differ only after memory ran out
  // the positions stay, and so does their memory
  void SetNumberOfPoints(int count) { _u.Resize(count), _v.Resize(count); }
  void Compress() { _u.Compress(), _v.Compress(); }   // gives unused memory back

  // whatever its reference
  void SetPoint(int i, const HyxSurParam& position) { SetPoint(i, position.GetParamDataU(), position.GetParamDataV()); }
  void SetPoint(int i, const HyxParamData& u, const HyxParamData& v);
  void GetPoint(int i, HyxSurParam&) const;

private:
  HyxParamArray _u, _v;
  const HyxSurParamReference* _reference = &HyxDefaultSurParamReference;   // never owned
};

#pragma once
#include "HyxParamArray.h"
#include "HyxQelClassPool.h"
#include "HyxSurParam.h"
#include <algorithm>

// A sequence of positions on one surface, which share one reference. They count from 0, and an index out of range
// raises HyxTalvexInternalError::ObjectCreationFailed. A negative count is taken as 0.
class HyxSetOfSurParams {
  HyxDeclareClassPool(HyxSetOfSurParams, 5, hyxqelPoolTEMP)

  HyxSetOfSurParams() = default;   // empty, with the default reference
  // A set of `count` positions that are still to be set. At first each has the local parameters (0, 0) on patch (1, 1).
  HyxSetOfSurParams(const HyxSurParamReference* reference, int count) : _u(count), _v(count), _reference(reference) {}
  HyxSetOfSurParams(const HyxSurParam& onSameSurface, int count)
      : HyxSetOfSurParams(onSameSurface.GetReference(), count) {}

  const HyxSurParamReference* GetReference() const { return _reference; }
  void SetReference(const HyxSurParamReference* reference) { _reference = reference; }
  void SetReference(const HyxSurParam& onSameSurface) { _reference = onSameSurface.GetReference(); }
  // Gives the set's own arrays, which are valid until the set grows, is compressed or is assigned to.
  void GetArrayPositions(HyxParamData*& u, HyxParamData*& v) {
    u = _u.Data();
    v = _v.Data();
  }
  void GetArrayPositions(const HyxParamData*& u, const HyxParamData*& v) const {
    u = _u.Data();
    v = _v.Data();
  }

  int GetNumberOfPoints() const { return std::min(_u.Size(), _v.Size()); }
  // The positions keep their values. A set that is made shorter keeps its memory.
  void SetNumberOfPoints(int count) {
    _u.Resize(count);
    _v.Resize(count);
  }
  // Gives unused memory back.
  void Compress() {
    _u.Compress();
    _v.Compress();
  }

  // Stores the patches and the local parameters of the position, and ignores its reference.
  void SetPoint(int i, const HyxSurParam& position) { SetPoint(i, position.GetParamDataU(), position.GetParamDataV()); }
  void SetPoint(int i, const HyxParamData& u, const HyxParamData& v);
  void GetPoint(int i, HyxSurParam&) const;

private:
  HyxParamArray _u, _v;   // their sizes differ only after memory ran out
  const HyxSurParamReference* _reference = &HyxDefaultSurParamReference;   // never owned
};

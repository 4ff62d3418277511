#pragma once
#include "HyxMathPoint.h"
#include "HyxQelnull.h"
#include "HyxSurParamReference.h"
#include <iosfwd>

class HyxSurLimits;
struct HyxMathTransformation2D;

// A position on a surface. A surface is made of patches, and in each of u and v a position holds the number of a patch
// and a local parameter within it. The global parameters (u, v) run across all patches. The surface's reference
// converts between the two; a position points to that reference without owning it, and can't convert any more once the
// surface is gone.
//
// Every operation that takes or gives a global parameter asks the reference. A null reference raises HyxFatalError, and
// the default one HyxTalvexInternalError::NotValuableParameter; the position then stays as it was. A position checks
// neither its patch numbers nor whether it lies within the limits of its surface.
class HyxSurParam {
public:
  // The local parameters (0, 0) on patch (1, 1), with the default reference, which belongs to no surface.
  HyxSurParam() = default;
  HyxSurParam(const HyxParamData& u, const HyxParamData& v, const HyxSurParamReference* reference)
      : HyxSurParam(u.index, u.local, v.index, v.local, reference) {}
  HyxSurParam(int patchU, double localU, int patchV, double localV, const HyxSurParam& onSameSurface)
      : HyxSurParam(patchU, localU, patchV, localV, onSameSurface._reference) {}
  HyxSurParam(int patchU, double localU, int patchV, double localV, const HyxSurParamReference* reference)
      : _localU(localU), _localV(localV), _patchU(patchU), _patchV(patchV), _reference(reference) {}
  HyxSurParam(double globalU, double globalV, const HyxSurParamReference* reference) {
    HyxParamData u, v;
    HyxRequired(reference).ComputeLocalPositions(globalU, u, globalV, v);
    SetParam(u, v, reference);
  }
  HyxSurParam(double globalU, double globalV, const HyxSurParam& onSameSurface)
      : HyxSurParam(globalU, globalV, onSameSurface._reference) {}
  HyxSurParam(const HyxMathPoint2D& global, const HyxSurParamReference* reference)
      : HyxSurParam(global.x, global.y, reference) {}
  // The position at a ratio of the limits in each direction: (0, 0) is the low corner, and (1, 1) the high one. Empty
  // limits raise HyxTalvexInternalError::GetLimitsOnEmptyBox.
  HyxSurParam(double ratioU, double ratioV, const HyxSurLimits& limits) { SetParam(ratioU, ratioV, limits); }

  double GetLocalParamU() const { return _localU; }
  double GetLocalParamV() const { return _localV; }
  void SetLocalParamU(double local) { _localU = local; }
  void SetLocalParamV(double local) { _localV = local; }
  int GetPatchNumberU() const { return _patchU; }
  int GetPatchNumberV() const { return _patchV; }
  void SetPatchNumberU(int patch) { _patchU = patch; }
  void SetPatchNumberV(int patch) { _patchV = patch; }
  HyxParamData GetParamDataU() const { return {_localU, _patchU}; }
  HyxParamData GetParamDataV() const { return {_localV, _patchV}; }
  const HyxSurParamReference* GetReference() const { return _reference; }
  void SetReference(const HyxSurParamReference* reference) { _reference = reference; }

  void SetParam(const HyxSurParam& other) { *this = other; }
  void SetParam(const HyxParamData& u, const HyxParamData& v, const HyxSurParamReference* reference) {
    *this = {u, v, reference};
  }
  void SetParam(int patchU, double localU, int patchV, double localV, const HyxSurParamReference* reference) {
    *this = {patchU, localU, patchV, localV, reference};
  }
  void SetParam(double globalU, double globalV) { SetParam(globalU, globalV, _reference); }
  void SetParam(double globalU, double globalV, const HyxSurParamReference* reference) {
    *this = {globalU, globalV, reference};
  }
  void SetParamU(double global);
  void SetParamV(double global);
  // Goes to a ratio of the way from a to b in each direction, measured in parameters, and takes the reference of a. The
  // ratio 0 gives exactly the parameter of a, 1 exactly that of b, and one outside [0, 1] a parameter beyond them.
  void SetParam(double ratioU, double ratioV, const HyxSurParam& a, const HyxSurParam& b);
  // Goes to a ratio of the way from the low corner of the limits to the high one in each direction, and takes their
  // reference. Empty limits raise HyxTalvexInternalError::GetLimitsOnEmptyBox.
  void SetParam(double ratioU, double ratioV, const HyxSurLimits&);

  // GetParamU, GetParamV and GetParams give global parameters.
  double GetParamU() const { return HyxRequired(_reference).ComputeGlobalParamU(GetParamDataU()); }
  double GetParamV() const { return HyxRequired(_reference).ComputeGlobalParamV(GetParamDataV()); }
  void GetParams(double& u, double& v) const {
    HyxRequired(_reference).ComputeGlobalParams(GetParamDataU(), u, GetParamDataV(), v);
  }
  HyxMathPoint2D GetParams() const {
    HyxMathPoint2D global;
    GetParams(global.x, global.y);
    return global;
  }

  // Two positions are equal if their patches and local parameters are exactly the same: unlike on a curve there is no
  // tolerance. Whether they belong to the same surface is not checked.
  int operator==(const HyxSurParam& other) const {
    return GetParamDataU() == other.GetParamDataU() && GetParamDataV() == other.GetParamDataV();
  }
  int operator!=(const HyxSurParam& other) const { return !(*this == other); }

  // The operators -, +, += and * work on global parameters. This position's reference converts all of them, also those
  // of the other position.
  HyxMathVector2D operator-(const HyxSurParam&) const;
  HyxSurParam operator+(const HyxMathVector2D& step) const { return {GetParams() + step, _reference}; }
  HyxSurParam& operator+=(const HyxMathVector2D& step);
  HyxSurParam operator*(const HyxMathTransformation2D&) const;

  // Distances are measured in the plane of global parameters, not in space. Each position uses its own reference.
  double SquareDistanceTo(const HyxSurParam& other) const { return GetParams().SquareDistanceTo(other.GetParams()); }
  double DistanceTo(const HyxSurParam& other) const { return std::sqrt(SquareDistanceTo(other)); }

protected:
  HyxSurParam(const HyxParamData& u, const HyxParamData& v, const void*, const HyxSurParamReference* reference)
      : HyxSurParam(u, v, reference) {}

private:
  double _localU = 0, _localV = 0;
  int _patchU = 1, _patchV = 1;
  const HyxSurParamReference* _reference = &HyxDefaultSurParamReference;   // never owned
};

// Writes the patch and the local parameter in u, then in v, as in "(2,0.5 & 1,3)". The stream may also be a
// HyxQelOutput.
std::ostream& operator<<(std::ostream&, const HyxSurParam&);

#pragma once
#include "HyxMathPoint.h"
#include "HyxQelnull.h"
#include "HyxSurParamReference.h"
#include <iosfwd>

class HyxSurLimits;
struct HyxMathTransformation2D;

// A position on a surface: in u and in v a patch and a parameter within it, and the reference that knows their global
// parameters.
//
// Whatever takes or gives a global parameter asks the reference: a null one is fatal, and the default one raises
// internal error NotValuableParameter. The position then stays as it was. Patch numbers are the reference's to check.
class HyxSurParam {
public:
  HyxSurParam() = default;   // (0, 0) on patch (1, 1), with the default reference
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
  // At a ratio in each direction: 0 is exactly a or the low corner, 1 exactly b or the high corner; below 0 and above 1
  // it lies beyond them. It takes the reference of a, or of the limits. Empty limits raise.
  void SetParam(double ratioU, double ratioV, const HyxSurParam& a, const HyxSurParam& b);
  void SetParam(double ratioU, double ratioV, const HyxSurLimits&);

  // Global.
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

  // Patches and local parameters, exactly: unlike on a curve there is no tolerance. References are not compared.
  int operator==(const HyxSurParam& other) const {
    return GetParamDataU() == other.GetParamDataU() && GetParamDataV() == other.GetParamDataV();
  }
  int operator!=(const HyxSurParam& other) const { return !(*this == other); }

  // In global parameters, all through this position's reference.
  HyxMathVector2D operator-(const HyxSurParam&) const;
  HyxSurParam operator+(const HyxMathVector2D& step) const { return {GetParams() + step, _reference}; }
  HyxSurParam& operator+=(const HyxMathVector2D&);
  HyxSurParam operator*(const HyxMathTransformation2D&) const;

  // In global parameters, each position through its own reference.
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

// "(2,0.5 & 1,3)": patch and local parameter in u, then in v. It serves HyxQelOutput too
std::ostream& operator<<(std::ostream&, const HyxSurParam&);

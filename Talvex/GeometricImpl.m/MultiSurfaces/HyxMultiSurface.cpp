/*
 * Joins a grid of surfaces, each with its own limits, into one surface with global parameters. The
 * patches are stored row by row, with iV running fastest. The breaks lay the extents of the
 * patches behind each other and turn global parameters into a patch and its local parameters, and
 * back. Evaluation goes through that patch, while the global equations join the equations of the
 * whole grid. Breaks and equations are computed when first needed and dropped when a patch is set.
 */
#include "HyxMultiSurface.h"
#include "HyxGeoFactory.h"
#include "HyxListOfHyxSurLimits.h"
#include "HyxListOfHyxSurfaces.h"
#include "HyxLockGeometry.h"
#include "HyxMathPolynomXY.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"
#include <cmath>
#include <limits>

namespace {

using Error = HyxTalvexInputError;

constexpr int mostPatches = std::numeric_limits<int>::max();

// Both bounds are allowed, so equal bounds demand an exact count. The error speaks of a value that
// must be larger than a bound, hence least - 1.
int CheckedCount(const char* name, int count, int least, int most) {
  if (count < least || count > most) {
    Error::Raise({Error::InvalidInputValueLargerThanR, "GeoObInPatchCount"}, name, least - 1.0, count, least, most);
  }
  return count;
}

[[noreturn, gnu::cold]] void RefuseEmptyPatch(int iU, int iV) {
  Error::Raise({Error::InvalidInputValueLargerThanR, "GeoObInEmptyPatch"}, "invalidSurfacePointer", 0.0, iU, iV);
}

void CheckLimits(const HyxSurLimits& limits) {
  double lowU, lowV, highU, highV;
  limits.GetExtremities(lowU, lowV, highU, highV);
  const double extentU = highU - lowU, extentV = highV - lowV;
  // The negation also refuses NaN, and the sum refuses infinite extents. An extent of 0 would put
  // two breaks on the same place.
  if (!(extentU > 0 && extentV > 0 && std::isfinite(extentU + extentV)))
    Error::Raise(Error::InvalidInputValueLargerThanR, "extent of the limits", 0.0);
}

using Extent = HyxParamRange<double>;

// Lays the extents behind each other.
template <class F> HyxMathBreaks BreaksOf(int count, F getExtent) {
  // There is one break more than there are pieces. The extents 2 to 5 and 1 to 2 give the starts 2
  // and 1 and the breaks 0, 3, 4, or 2, 5, 6 if the origin is modified.
  std::vector<double> breaks, starts;
  for (int i = 0; i < count; ++i) {
    const Extent extent = getExtent(i);
    if (i == 0) breaks.push_back(HyxSettings::Get().ModifiesOrigin() ? extent.low : 0);
    breaks.push_back(breaks.back() + (extent.high - extent.low));
    starts.push_back(extent.low);
  }
  return {count, breaks.data(), starts.data()};
}

}

// The coordinates of the whole grid. They refer to the equations of its surfaces, which stay locked for them.
struct HyxMultiSurface::Equations {
  Equations(const std::vector<Patch>&, const Breaks&);

  // The factory of the surface may be closed by now.
  struct Unlocker {
    void operator()(const HyxSurface* surface) const {
      HyxIgnoringErrors([&] { HyxUnlockSurface(surface, nullptr); });
    }
  };
  // Members are destroyed in reverse order, so the joined functions go before the surfaces are
  // unlocked. These pointers unlock and don't delete.
  std::vector<std::unique_ptr<const HyxSurface, Unlocker>> locked;
  std::unique_ptr<const HyxMathFunctionXY> x, y, z;
};

HyxMultiSurface::Equations::Equations(const std::vector<Patch>& patches, const Breaks& breaks) {
  // With the room reserved, the emplace_back below can't fail for lack of memory after a surface
  // has been locked, which would leave it locked.
  locked.reserve(patches.size());
  std::vector<const HyxMathFunctionXY*> ofPatches[3];
  for (const Patch& patch : patches) {
    const HyxSurface& surface = HyxRequired(patch.surface.get());
    HyxLockSurface(&surface, nullptr);
    locked.emplace_back(&surface);
    const HyxMathFunctionXY* equations[3];
    surface.GetGlobalEquation(equations[0], equations[1], equations[2]);
    // The functions keep the order of the patches, with iV fastest, and the piecewise function
    // gets them in that order.
    for (int i = 0; i < 3; ++i) ofPatches[i].push_back(equations[i]);
  }
  const auto join = [&](const std::vector<const HyxMathFunctionXY*>& functions) {
    const auto& [u, v] = breaks;
    return new HyxMathPiecewiseXY(u.GetNumberOfPieces(), u.GetBreaks(), v.GetNumberOfPieces(), v.GetBreaks(),
                                  functions.data(), u.GetStarts(), v.GetStarts());
  };
  x.reset(join(ofPatches[0]));
  y.reset(join(ofPatches[1]));
  z.reset(join(ofPatches[2]));
}

HyxMultiSurParam::HyxMultiSurParam(double globalU, double globalV, const HyxMultiSurface* multiSurface)
    : _multiSurface(multiSurface) {
  SetParam(globalU, globalV);
}

// What is stored is the patch and the place on it, not the global values. GetParam works these out
// again from the breaks the grid has at that time.
void HyxMultiSurParam::SetParam(double globalU, double globalV) {
  HyxRequired(_multiSurface).ConvertGlobalToLocal(globalU, globalV, _onPatch, _iU, _iV);
}

void HyxMultiSurParam::GetParam(double& globalU, double& globalV) const {
  HyxRequired(_multiSurface).ConvertLocalToGlobal(_onPatch, _iU, _iV, globalU, globalV);
}

HyxSurface* HyxMultiSurParam::GetSurface() const { return HyxRequired(_multiSurface).GetSurface(_iU, _iV); }

// Dividing the largest int by countU keeps the number of patches within an int: with countU =
// 65536, countV may be 32767 at most. countU must have been checked before the division, so
// _countU has to be declared ahead of _countV.
HyxMultiSurface::HyxMultiSurface(int countU, int countV)
    : _countU(CheckedCount("_Nu", countU, 1, mostPatches)),
      _countV(CheckedCount("_Nv", countV, 1, mostPatches / countU)) {
  _patches.resize(static_cast<size_t>(countU) * countV);
}

HyxMultiSurface::HyxMultiSurface(int countU, int countV, const HyxListPtrHyxSurface* surfaces,
                                 const HyxListPtrHyxSurLimits* limits)
    : HyxMultiSurface(countU, countV) {
  const int count = countU * countV;
  CheckedCount("iSurList->Size()", HyxRequired(surfaces).Size(), count, count);
  for (int i = 0; i < count; ++i) {
    // The list counts from 1 and the patches from 0. With countV = 3, i = 4 takes entry 5 for the
    // patch (1, 1). Without a list of limits a surface brings its current ones.
    HyxSurface* const surface = (*surfaces)[i + 1];
    if (!surface) RefuseEmptyPatch(i / countV, i % countV);
    SetSurface(i / countV, i % countV, surface, limits ? HyxRequired((*limits)[i + 1]) : surface->GetLimits());
  }
}

// Just the patch (0, 0) is filled. In a larger grid the others stay empty until SetSurface is
// called for them.
HyxMultiSurface::HyxMultiSurface(int countU, int countV, HyxSurface* surface, const HyxSurLimits& limits)
    : HyxMultiSurface(countU, countV) {
  SetSurface(0, 0, surface, limits);
}

// Defined here, where Equations is a complete type, as deleting it requires.
HyxMultiSurface::~HyxMultiSurface() = default;

size_t HyxMultiSurface::CheckedIndex(int iU, int iV) const {
  if (iU < 0 || iU >= _countU)
    Error::Raise(Error::InvalidInputValueBeetweenI, "iIndexU in HyxMultiSurface::GetSurface", 0, _countU - 1);
  if (iV < 0 || iV >= _countV)
    Error::Raise(Error::InvalidInputValueBeetweenI, "iIndexV in HyxMultiSurface::GetSurface", 0, _countV - 1);
  return IndexOf(iU, iV);
}

void HyxMultiSurface::SetSurface(int iU, int iV, HyxSurface* surface, const HyxSurLimits& limits) {
  Patch& patch = _patches[CheckedIndex(iU, iV)];
  CheckLimits(limits);
  // This comes before the patch is replaced, so that the equations unlock the old surface while
  // the patch still holds it.
  ForgetComputed();
  patch = {HyxKeep(&HyxRequired(surface)), limits};
}

void HyxMultiSurface::ForgetComputed() {
  _equations.reset();
  _breaks.reset();
}

HyxSurface* HyxMultiSurface::GetSurface(int iU, int iV) const { return _patches[CheckedIndex(iU, iV)].surface.get(); }

HyxSurface* HyxMultiSurface::GetSurface(int iU, int iV, HyxSurLimits& limits) const {
  const Patch& patch = _patches[CheckedIndex(iU, iV)];
  limits = patch.limits;
  return patch.surface.get();
}

void HyxMultiSurface::GetSurfaceExtremities(int iU, int iV, double& lowU, double& lowV, double& highU,
                                            double& highV) const {
  HyxSurLimits limits;
  if (!GetSurface(iU, iV, limits)) RefuseEmptyPatch(iU, iV);
  limits.GetExtremities(lowU, lowV, highU, highV);
}

// If the surface isn't found, iU and iV stay as they were. If it is there more than once, the
// first place in storage order wins.
void HyxMultiSurface::GetIndexesSurface(const HyxSurface* surface, int& iU, int& iV) const {
  const auto found = std::ranges::find_if(_patches, [&](const Patch& patch) { return patch.surface.get() == surface; });
  if (found == _patches.end()) return;
  const int index = static_cast<int>(found - _patches.begin());
  iU = index / _countV;
  iV = index % _countV;
}

void HyxMultiSurface::Yolt_SetCurrentLimits(HyxListPtrHyxSurface& surfaces, int& countU, int& countV) const {
  countU = _countU;
  countV = _countV;
  for (const Patch& patch : _patches) {
    // This changes the surfaces themselves. One that stands in several patches ends up with the
    // limits of the last of them. Empty patches are appended as null, so that positions in the
    // list still match the grid.
    if (patch.surface) patch.surface->SetLimits(patch.limits);
    surfaces.Append(patch.surface.get());
  }
}

// The widths in u come from the patches (iU, 0) and those in v from (0, iV). The rest of the grid
// isn't consulted, so the patches of a row or column have to agree in their extents.
const HyxMultiSurface::Breaks& HyxMultiSurface::ComputeBreaks() const {
  double unused[2];
  const auto getExtentU = [&](int iU) {
    Extent u;
    GetSurfaceExtremities(iU, 0, u.low, unused[0], u.high, unused[1]);
    return u;
  };
  const auto getExtentV = [&](int iV) {
    Extent v;
    GetSurfaceExtremities(0, iV, unused[0], v.low, unused[1], v.high);
    return v;
  };
  return _breaks.emplace(Breaks{BreaksOf(_countU, getExtentU), BreaksOf(_countV, getExtentV)});
}

void HyxMultiSurface::GetGlobalLimits(double& lowU, double& lowV, double& highU, double& highV) const {
  const auto& [u, v] = GetBreaks();
  lowU = u.GetBreaks()[0];
  lowV = v.GetBreaks()[0];
  highU = u.GetBreaks()[_countU];
  highV = v.GetBreaks()[_countV];
}

void HyxMultiSurface::GetInternalGlobalLimits(int iU, int iV, double& lowU, double& lowV, double& highU,
                                              double& highV) const {
  // The indices aren't checked here: iU must lie between 0 and _countU - 1, as the break behind it
  // is read too, and likewise iV.
  const auto& [u, v] = GetBreaks();
  lowU = u.GetBreaks()[iU];
  lowV = v.GetBreaks()[iV];
  highU = u.GetBreaks()[iU + 1];
  highV = v.GetBreaks()[iV + 1];
}

void HyxMultiSurface::CreateParam(double globalU, double globalV, HyxMultiSurParam& param) const {
  param.SetReference(this);
  param.SetParam(globalU, globalV);
}

void HyxMultiSurface::ConvertGlobalToLocal(double globalU, double globalV, double& u, double& v, int& iU,
                                           int& iV) const {
  const Breaks& breaks = GetBreaks();
  iU = breaks.u.Find(globalU);
  iV = breaks.v.Find(globalV);
  u = breaks.u.ToPiece(iU, globalU);
  v = breaks.v.ToPiece(iV, globalV);
}

void HyxMultiSurface::ConvertGlobalToLocal(double globalU, double globalV, HyxSurParam& param, int& iU, int& iV) const {
  double u, v;
  ConvertGlobalToLocal(globalU, globalV, u, v, iU, iV);
  // The indices come from the breaks, so the unchecked IndexOf is enough. An empty patch still
  // raises an error.
  HyxRequired(_patches[IndexOf(iU, iV)].surface.get()).CreateParam(u, v, param);
}

void HyxMultiSurface::ConvertLocalToGlobal(double u, double v, int iU, int iV, double& globalU, double& globalV) const {
  const Breaks& breaks = GetBreaks();
  // With the starts 2 and 1 and the breaks 0, 3, 4, the local value 1.5 on patch 1 becomes 1.5 - 1
  // + 3 = 3.5.
  globalU = u - breaks.u.GetStarts()[iU] + breaks.u.GetBreaks()[iU];
  globalV = v - breaks.v.GetStarts()[iV] + breaks.v.GetBreaks()[iV];
}

void HyxMultiSurface::ConvertLocalToGlobal(const HyxSurParam& param, int iU, int iV, double& globalU,
                                           double& globalV) const {
  double u, v;
  param.GetParams(u, v);
  ConvertLocalToGlobal(u, v, iU, iV, globalU, globalV);
}

// The indices of `param` are looked up in this grid, whichever grid it refers to, so it has to
// have been made for this one.
const HyxSurface& HyxMultiSurface::SurfaceAt(const HyxMultiSurParam& param, HyxSurParam& onPatch) const {
  int iU, iV;
  param.GetParam(iU, iV, onPatch);
  return HyxRequired(GetSurface(iU, iV));
}

void HyxMultiSurface::EvalPoint(const HyxMultiSurParam& param, HyxMathPoint& point) const {
  HyxSurParam onPatch;
  SurfaceAt(param, onPatch).EvalPoint(onPatch, point);
}

// Global and local parameters differ by a shift alone, so the derivatives on the patch are also
// those of the grid.
void HyxMultiSurface::EvalFirstDeriv(const HyxMultiSurParam& param, HyxMathVector& dU, HyxMathVector& dV) const {
  HyxSurParam onPatch;
  SurfaceAt(param, onPatch).EvalFirstDeriv(onPatch, dU, dV);
}

void HyxMultiSurface::EvalNormal(const HyxMultiSurParam& param, HyxMathDirection& normal) const {
  HyxSurParam onPatch;
  SurfaceAt(param, onPatch).EvalNormal(onPatch, normal);
}

// The functions belong to the grid, and the pointers end with the next SetSurface. All patches
// have to be filled, as an empty one raises an error.
void HyxMultiSurface::GetGlobalEquation(const HyxMathFunctionXY*& x, const HyxMathFunctionXY*& y,
                                        const HyxMathFunctionXY*& z) const {
  if (!_equations) _equations = std::make_unique<Equations>(_patches, GetBreaks());
  x = _equations->x.get();
  y = _equations->y.get();
  z = _equations->z.get();
}

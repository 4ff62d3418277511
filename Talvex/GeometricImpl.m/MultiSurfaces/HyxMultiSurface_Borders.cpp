// Where the grid is closed, and how its open borders are moved; and how it is shown to a developer.
#include "HyxGeoFactory.h"
#include "HyxMathFunctionXY.h"
#include "HyxMultiSurface.h"
#include "HyxQelDebug.h"
#include "HyxQelOutput.h"

using Range = HyxParamRange<double>;

// The patch (0, 0) speaks for the whole grid, so it must be filled and its surface must have a
// container.
HyxGeoFactory& HyxMultiSurface::GetFactory() const {
  const HyxSurface& first = HyxRequired(GetSurface(0, 0));
  return HyxRequired(first.GetContainer(1, HyxQelExplicit));
}

unsigned char HyxMultiSurface::IsClosed(Closure& closure, int* state) const {
  // `state` is read before it is written: ComputeAgain discards a computed answer, but an imposed
  // one stays.
  if (state && *state == ComputeAgain && closure.state != Imposed) closure.state = NotComputed;
  if (closure.state == NotComputed) ComputeClosure();
  if (state) *state = closure.state;
  return closure.isClosed;
}

// Two opposite borders count as meeting if they lie closer than the resolution at both ends and in
// the middle. What happens between these three places isn't looked at. Distances are compared as
// squares, so the resolution is squared too.
void HyxMultiSurface::ComputeClosure() const {
  const HyxMathFunctionXY *x, *y, *z;
  GetGlobalEquation(x, y, z);
  Range u, v;
  GetGlobalLimits(u.low, v.low, u.high, v.high);
  const double resolution = GetFactory().GetResolution();
  const auto pointAt = [&](double atU, double atV) {
    return HyxMathPoint(x->Eval(atU, atV), y->Eval(atU, atV), z->Eval(atU, atV));
  };
  const auto meetsInU = [&](double atV) {
    return pointAt(u.low, atV).SquareDistanceTo(pointAt(u.high, atV)) < resolution * resolution;
  };
  const auto meetsInV = [&](double atU) {
    return pointAt(atU, v.low).SquareDistanceTo(pointAt(atU, v.high)) < resolution * resolution;
  };
  // One direction may be imposed or known already while the other is still wanted, so each is
  // filled only if it is not computed.
  if (_closureU.state == NotComputed)
    _closureU = {Computed, meetsInU(v.low) && meetsInU(v.high) && meetsInU(v.At(0.5))};
  if (_closureV.state == NotComputed)
    _closureV = {Computed, meetsInV(u.low) && meetsInV(u.high) && meetsInV(u.At(0.5))};
}

void HyxMultiSurface::Impose(Closure& closure, unsigned char closed) {
  // A false value changes nothing: it neither imposes an open border nor takes back an earlier
  // closure.
  if (closed) closure = {Imposed, true};
}

// A trial run of ExtendLimits that changes no limits. If isAbsolute is 0, the distance is a ratio
// of the extent of the patch being moved: 0.1 moves the border of a patch 5 wide by 0.5.
unsigned char HyxMultiSurface::CanExtendLimits(double distance, unsigned char isAbsolute) const {
  unsigned char isPossible;
  FindWidened({distance, distance, distance, distance, !isAbsolute}, isPossible);
  return isPossible;
}

void HyxMultiSurface::ExtendLimits(double distance, unsigned char isAbsolute) {
  Widen({distance, distance, distance, distance, !isAbsolute});
}

unsigned char HyxMultiSurface::CanExtendLimits(double lowU, double lowV, double highU, double highV) const {
  unsigned char isPossible;
  FindWidened({lowU, lowV, highU, highV, false}, isPossible);
  return isPossible;
}

// The four values are distances for the four borders, not new limits.
void HyxMultiSurface::ExtendLimits(double lowU, double lowV, double highU, double highV) {
  Widen({lowU, lowV, highU, highV, false});
}

void HyxMultiSurface::Widen(const Margins& margins) {
  unsigned char isPossible;
  // FindWidened has finished before the first patch is set, so the new limits rest on the old grid
  // throughout. Its answer isn't used here: borders without enough room are moved as far as the
  // room goes.
  for (const auto& [iU, iV, limits] : FindWidened(margins, isPossible)) SetSurface(iU, iV, GetSurface(iU, iV), limits);
}

namespace {

// Both move an end of the range outwards, and answer whether there is room left behind it.
bool MoveLow(Range& range, double distance, const Range& room) {
  // With the low end at 2 and the room starting at 0, a distance of 1 gives 1 and true, while 3 is
  // cut to 0 and gives false. Landing exactly on the end of the room counts as no room left.
  range.low = std::max(range.low - distance, room.low);
  return range.low > room.low;
}
bool MoveHigh(Range& range, double distance, const Range& room) {
  range.high = std::min(range.high + distance, room.high);
  return range.high < room.high;
}

}

std::vector<HyxMultiSurface::WidenedPatch> HyxMultiSurface::FindWidened(const Margins& margins,
                                                                        unsigned char& isPossible) const {
  isPossible = 1;
  // A closed direction has no border to move. In an open grid of 3 by 3 patches the middle one is
  // skipped and 8 are returned; if u is closed, 6 are left.
  const bool isOpenU = !IsC0ClosedU(), isOpenV = !IsC0ClosedV();
  std::vector<WidenedPatch> widened;
  for (int iU = 0; iU < _countU; ++iU) {
    for (int iV = 0; iV < _countV; ++iV) {
      // With a single patch in a direction both flags can be true, and then both of its ends move.
      const bool isLowU = isOpenU && iU == 0, isHighU = isOpenU && iU == _countU - 1;
      const bool isLowV = isOpenV && iV == 0, isHighV = isOpenV && iV == _countV - 1;
      if (!(isLowU || isHighU || isLowV || isHighV)) continue;

      const HyxSurface& surface = *GetSurface(iU, iV);
      Range u, v, roomU, roomV;
      GetSurfaceExtremities(iU, iV, u.low, v.low, u.high, v.high);
      surface.GetMaxLimits().GetExtremities(roomU.low, roomV.low, roomU.high, roomV.high);
      // The units are taken before the ends move, so that moving the low end doesn't enlarge the
      // ratio for the high one.
      const double unitU = margins.areRatios ? u.high - u.low : 1, unitV = margins.areRatios ? v.high - v.low : 1;
      // One border without room is enough for the answer 0, but the remaining ones are still
      // moved, since Widen uses the limits in either case.
      if (isLowU && !MoveLow(u, margins.lowU * unitU, roomU)) isPossible = 0;
      if (isHighU && !MoveHigh(u, margins.highU * unitU, roomU)) isPossible = 0;
      if (isLowV && !MoveLow(v, margins.lowV * unitV, roomV)) isPossible = 0;
      if (isHighV && !MoveHigh(v, margins.highV * unitV, roomV)) isPossible = 0;
      const HyxSurParam low = surface.CreateParam(u.low, v.low), high = surface.CreateParam(u.high, v.high);
      widened.push_back({iU, iV, {low, high, HyxVerificationOn}});
    }
  }
  return widened;
}

void HyxMultiSurface::Dump(HyxQelOutput& output) const {
  constexpr int precision = 5;
  const auto dumpBreaks = [&](const HyxMathBreaks& breaks) {
    for (int i = 0; i <= breaks.GetNumberOfPieces(); ++i) output << " | " << breaks.GetBreaks()[i];
    output << " | \n";
  };
  output << "Dump MultiSurface " << static_cast<const void*>(this) << "\n";
  output << "  Nu x Nv : " << _countU << " , " << _countV << "\n";
  // The former precision is put back below, as the stream belongs to the caller.
  const int former = output.precision(precision);
  for (int iU = 0; iU < _countU; ++iU) {
    output << " u=" << iU;
    for (int iV = 0; iV < _countV; ++iV) {
      Range u, v;
      GetSurfaceExtremities(iU, iV, u.low, v.low, u.high, v.high);
      output << " | tag= " << GetSurface(iU, iV)->GetPersistentTag() << " limits=  U[ " << u.low << " | " << u.high
             << " ] x  V[ " << v.low << " | " << v.high << " ] ";
    }
    output << "\n";
  }
  dumpBreaks(GetBreaks().u);
  dumpBreaks(GetBreaks().v);
  output.precision(former);
  // Closure is shown if it is known already; the dump doesn't set off its computation.
  if (_closureU.state != NotComputed) output << " Closed on U = " << _closureU.isClosed << "\n";
  if (_closureV.state != NotComputed) output << "Closed on V = " << _closureV.isClosed << "\n";
  output << " End MultiSurface \n";
}

void HyxMultiSurface::SetColoursAndPlot(const int* colourA, const int* colourB) {
  const HyxSurface* const first = GetSurface(0, 0);
  const HyxGeoFactory* const factory = first ? first->GetContainer(0, HyxQelExplicit) : nullptr;
  if (!factory) return;
  // A direction with a single patch may reach across the whole model. Only its middle is shown then.
  constexpr double longest = 0.01, halfShown = 1000;
  const auto narrow = [&](Range& range) {
    const double middle = range.At(0.5);
    // In a model of size 1000000 a range longer than 10000 is cut to 1000 on either side of its
    // middle. The intersection keeps the result within the original range.
    if (range.high - range.low > longest * factory->GetModelSize())
      range = range.Intersection({middle - halfShown, middle + halfShown});
  };
  for (int iU = 0; iU < _countU; ++iU) {
    for (int iV = 0; iV < _countV; ++iV) {
      HyxSurface& surface = HyxRequired(GetSurface(iU, iV));
      Range u, v;
      GetSurfaceExtremities(iU, iV, u.low, v.low, u.high, v.high);
      if (_countU == 1) narrow(u);
      if (_countV == 1) narrow(v);
      // The limits go to the surface itself, while those stored in the grid stay as they are.
      surface.SetLimits({surface.CreateParam(u.low, v.low), surface.CreateParam(u.high, v.high), HyxVerificationOn});
      // The colours alternate as on a chessboard, so patches that share a side differ. Both arrays
      // must hold three numbers.
      const int* const colour = (iU + iV) % 2 == 0 ? colourA : colourB;
      HyxQelDebug::PutColor(&surface, colour[0], colour[1], colour[2]);
      surface.SetMode(HyxQelExplicit);
    }
  }
}

// Straight lines in the plane of global parameters.
#include "HyxGeoFactory.h"
#include "HyxListOfHyxPCurves.h"
#include "HyxMathAxis.h"
#include "HyxMultiSurface.h"
#include "HyxPLine.h"
#include <cmath>
#include <limits>

namespace {

constexpr int maxTurns = 999;

// One parameter of a point that runs along the line, from patch to patch. At the ratio s of the way it is _start + s *
// _step. In a closed direction the grid repeats itself, and the point may be some turns away from it.
class Runner {
public:
  Runner(const HyxMathBreaks& breaks, bool isClosed)
      : _breaks(breaks), _isClosed(isClosed), _low(breaks.GetBreaks()[0]),
        _high(breaks.GetBreaks()[breaks.GetNumberOfPieces()]) {}

  // False when an end is too many turns away from the grid.
  bool Begin(double start, double end, double epsilon) {
    if (!_isClosed) {
      start = std::clamp(start, _low, _high);
      end = std::clamp(end, _low, _high);
    }
    const double turns = TurnsTo(start, epsilon);
    if (std::abs(turns) > maxTurns || std::abs(TurnsTo(end, epsilon)) > maxTurns) return false;
    _start = start;
    _step = end - start;
    _turn = static_cast<int>(turns);
    _patch = _breaks.Find(InGrid(start));
    return true;
  }

  double GetStart() const { return _start; }
  double GetStep() const { return _step; }
  int GetPatch() const { return _patch; }

  // The ratio at which it leaves its patch.
  double FindExit() const {
    if (_step == 0) return std::numeric_limits<double>::infinity();
    const double border = _breaks.GetBreaks()[_step > 0 ? _patch + 1 : _patch];
    return (border + _turn * (_high - _low) - _start) / _step;
  }

  // Goes on to the next patch. False at the end of an open grid.
  bool Advance() {
    const int direction = _step > 0 ? 1 : -1;
    _patch += direction;
    if (_patch >= 0 && _patch < _breaks.GetNumberOfPieces()) return true;
    _patch = _step > 0 ? 0 : _breaks.GetNumberOfPieces() - 1;
    _turn += direction;
    return _isClosed;
  }

  // The own parameter of its patch at that ratio.
  double OnPatch(double ratio) const {
    const double global = InGrid(_start + ratio * _step);
    const double* const borders = _breaks.GetBreaks() + _patch;
    return _breaks.ToPiece(_patch, std::clamp(global, borders[0], borders[1]));
  }

private:
  // How many turns a value lies away from the grid. The ends of the grid belong to it.
  double TurnsTo(double value, double epsilon) const {
    const double period = _high - _low;
    if (value > _high) return std::ceil((value - _high - epsilon) / period);
    if (value < _low) return -std::ceil((_low - value - epsilon) / period);
    return 0;
  }
  double InGrid(double value) const { return std::clamp(value - _turn * (_high - _low), _low, _high); }

  const HyxMathBreaks& _breaks;
  const bool _isClosed;
  const double _low, _high;
  double _start = 0, _step = 0;
  int _patch = 0, _turn = 0;
};

}

HRESULT HyxMultiSurface::CreatePLine(const HyxMathPoint2D& start, const HyxMathPoint2D& end, HyxListPtrHyxPCurve& lines,
                                     unsigned char, const HyxMathPoint*, const HyxMathPoint*) const {
  lines.RemoveAll();
  if (!std::isfinite(start.x + start.y + end.x + end.y)) return E_FAIL;
  HyxGeoFactory& factory = GetFactory();
  const double epsilon = factory.GetToleranceObject().AbsoluteEpsilon();
  Runner u(GetBreaks().u, _closureU.isClosed), v(GetBreaks().v, _closureV.isClosed);
  if (!u.Begin(start.x, end.x, epsilon) || !v.Begin(start.y, end.y, epsilon)) return E_FAIL;

  const HyxMathLine2D line{{u.GetStart(), v.GetStart()}, {u.GetStep(), v.GetStep()}};
  const double length = line.Direction.Norm();
  if (!(length > epsilon)) return E_FAIL;
  const double nearness = epsilon / length;   // ratios of the way this close are one
  const double last = line.Project(end);      // beyond 1 when the end lies outside an open grid

  for (double from = 0;;) {
    const double exitU = u.FindExit(), exitV = v.FindExit();
    const double exit = std::min(exitU, exitV);
    const double to = exit <= last + nearness ? exit : last;
    if (to - from > nearness) {
      HyxSurface& surface = HyxRequired(GetSurface(u.GetPatch(), v.GetPatch()));
      const HyxSurParam low = surface.CreateParam(u.OnPatch(from), v.OnPatch(from));
      const HyxSurParam high = surface.CreateParam(u.OnPatch(to), v.OnPatch(to));
      lines.Append(factory.CreatePLine(low, high, &surface));
    }
    if (to >= last - nearness) return S_OK;
    // Through a corner it goes to the patch on the other side.
    if (exitU <= exit + nearness && !u.Advance()) return E_FAIL;
    if (exitV <= exit + nearness && !v.Advance()) return E_FAIL;
    from = exit;
  }
}

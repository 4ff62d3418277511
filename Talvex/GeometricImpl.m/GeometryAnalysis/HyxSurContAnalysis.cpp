/*
 * Finds the lines of a surface where its continuity drops, and can measure how far the derivatives
 * jump across them. The setters come first, since they only store options that the next Run reads.
 * Run searches the box of the limits, merges lines that lie close together, measures jumps if
 * asked, and stores the lines by direction. The getters then read those stored lines, and report
 * none before a successful Run.
 */
#include "HyxSurContAnalysis.h"
#include "HyxDiscontinuitySearch.h"
#include "HyxGuards.h"
#include "HyxJumps.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"

namespace {

// The lines of one direction.
struct Lines {
  HyxDiscontinuities found;
  HyxRawColldouble jumps;   // one for each
};

class HyxSurContAnalysisImpl final : public HyxSurContAnalysis {
public:
  // Only a reference to the surface is kept, so the surface must outlive the analysis; the limits
  // are copied.
  HyxSurContAnalysisImpl(const HyxSurface& surface, const HyxSurLimits& limits)
      : _surface(surface), _limits(limits), _mergeGap(surface.GetToleranceObject().AbsoluteEpsilon()) {}

  void SetMaxOrder(int order) override {
    // A negative order is ignored, and the previous one stays.
    if (order >= 0) _search.maxOrder = order;
  }
  void SetIsoParameter(int direction) override { _family = direction; }
  void ActivateJumpMeasure() override { _measuresJumps = true; }
  void SetMergeGap(double gap) override { _mergeGap = gap; }
  void KeepDerivedOrders() override { _search.keepsDerivedOrders = true; }

  int Run() override {
    // The old lines go first and the new ones are stored only at the end, so a Run that answers 1
    // or throws leaves no lines behind.
    _alongU = Lines();
    _alongV = Lines();
    if (_limits.IsEmpty()) return 1;
    HyxMathBox2D box;
    _limits.Get2DBox(box);
    Lines alongU, alongV;
    if (!_search.FindOnSurface(_surface, box, _family, alongU.found, alongV.found)) return 1;
    for (Lines* lines : {&alongU, &alongV}) {
      MergeCloseDiscontinuities(lines->found.orders, lines->found.parameters, _mergeGap);
      // Comes after the merge, so that there is one jump for each line that remains.
      AppendValueNTimes(lines->found.orders.Size(), HyxJumpNotMeasured, lines->jumps);
    }
    if (_measuresJumps) {
      HyxWhileLocked(_surface, [&] {
        const HyxParamRange<double> u{box.LowU, box.HighU}, v{box.LowV, box.HighV};
        Measure(u, v, alongU, [&](double u, double v, int order) { return DerivativeAt(u, v, order, /*isByU=*/true); });
        Measure(v, u, alongV,
                [&](double v, double u, int order) { return DerivativeAt(u, v, order, /*isByU=*/false); });
      });
    }
    _alongU = std::move(alongU);
    _alongV = std::move(alongV);
    return 0;
  }

  void GetLowestDiscontinuity(int direction, int& order, HyxSurParam& where, double& jump) const override {
    const Lines* const lines = LinesOf(direction);
    const int lowest = lines ? FindLowestContinuity(lines->found.orders, lines->jumps) : 0;
    // Positions count from 1, so 0 means that there is no line to report. Then order becomes 1000,
    // while where and jump keep the caller's values.
    if (lowest > 0) Get(direction, lowest, order, where, jump);
    else order = 1000;
  }
  int GetNumberOfDiscontinuities(int direction) const override {
    const Lines* const lines = LinesOf(direction);
    return lines ? lines->found.orders.Size() : 0;
  }
  void GetDiscontinuity(int direction, int index, int& order, HyxSurParam& where, double& jump) const override {
    // An unknown direction has a count of 0, so it is refused here for any index, before Get
    // dereferences its lines.
    if (index < 0 || index >= GetNumberOfDiscontinuities(direction)) HyxQelnull();
    Get(direction, index + 1, order, where, jump);
  }

private:
  const Lines* LinesOf(int direction) const {
    // The direction names the parameter that runs along the lines: for HyxIsoU these are the lines
    // of fixed v.
    if (direction == HyxIsoU) return &_alongV;
    return direction == HyxIsoV ? &_alongU : nullptr;
  }

  void Get(int direction, int position, int& order, HyxSurParam& where, double& jump) const {
    const Lines& lines = *LinesOf(direction);
    double u, v;
    // The free parameter is put in the middle of the limits. For HyxIsoU and a line at v = 3, the
    // answer is the middle u with v = 3.
    _limits.GetMiddle(u, v);
    (direction == HyxIsoU ? v : u) = lines.found.parameters[position];
    order = lines.found.orders[position];
    _surface.CreateParam(u, v, where);
    jump = lines.jumps[position];
  }

  // `derivative(a, b, order)` is the one across the lines, at the parameter a across them and b along them.
  template <class Derivative>
  void Measure(const HyxParamRange<double>& across, const HyxParamRange<double>& along, Lines& lines,
               Derivative derivative) const {
    constexpr int stationCount = 21;
    for (int i = 1; i <= lines.jumps.Size(); ++i) {
      const int order = lines.found.orders[i];
      // DerivativeAt knows only first and second derivatives, so lines of other orders keep
      // HyxJumpNotMeasured.
      if (order != 1 && order != 2) continue;
      const double step = HyxStepBeside(i, lines.found.parameters, across, _surface.GetToleranceObject());
      for (int k = 0; k < stationCount; ++k) {
        // The stations include both ends: k = 0, 10 and 20 give the fractions 0, 0.5 and 1. The
        // largest jump among them is kept.
        const double station = along.At(k / (stationCount - 1.0));
        const auto valueAt = [&](double t) { return derivative(t, station, order); };
        lines.jumps[i] = std::max(lines.jumps[i], HyxJumpAt(lines.found.parameters[i], step, valueAt));
      }
    }
  }

  // By one parameter alone: by u, or by v.
  HyxMathVector DerivativeAt(double u, double v, int order, bool isByU) const {
    const HyxSurParam position = _surface.CreateParam(u, v);
    HyxMathVector byU, byUV, byV;
    if (order == 1) _surface.EvalFirstDeriv(position, byU, byV);
    else _surface.EvalSecondDeriv(position, byU, byUV, byV);
    return isByU ? byU : byV;
  }

  const HyxSurface& _surface;
  const HyxSurLimits _limits;
  HyxDiscontinuitySearch _search;
  int _family = HyxIsoNone;
  bool _measuresJumps = false;
  double _mergeGap;

  Lines _alongU, _alongV;   // lines of fixed u, and lines of fixed v
};

}

HyxSurContAnalysis* HyxCreateSurContAnalysis(HyxSoftwareConfiguration*, const HyxSurface* surface,
                                             const HyxSurLimits& limits) {
  return new HyxSurContAnalysisImpl(HyxRequired(surface), limits);
}

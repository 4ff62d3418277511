/*
 * Finds the lines of a surface, within given limits, across which its derivatives are
 * discontinuous, and on demand measures how large the jumps are. The setters have to be called
 * before Run, which searches, merges lines that lie close together, measures, and then stores the
 * lines of fixed u and of fixed v. The getters answer from the last Run.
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
  HyxSurContAnalysisImpl(const HyxSurface& surface, const HyxSurLimits& limits)
      : _surface(surface), _limits(limits), _mergeGap(surface.GetToleranceObject().AbsoluteEpsilon()) {}

  void SetMaxOrder(int order) override {
    if (order >= 0) _search.maxOrder = order;
  }
  void SetIsoParameter(int direction) override { _family = direction; }
  void ActivateJumpMeasure() override { _measuresJumps = true; }
  void SetMergeGap(double gap) override { _mergeGap = gap; }
  void KeepDerivedOrders() override { _search.keepsDerivedOrders = true; }

  int Run() override {
    // The former results go first and the new ones are stored at the very end, so a Run that fails
    // leaves no lines behind.
    _alongU = Lines();
    _alongV = Lines();
    if (_limits.IsEmpty()) return 1;
    HyxMathBox2D box;
    _limits.Get2DBox(box);
    // Written as a negation so that NaN is refused as well.
    if (!(box.LowU <= box.HighU && box.LowV <= box.HighV)) return 1;
    Lines alongU, alongV;
    if (!_search.FindOnSurface(_surface, box, _family, alongU.found, alongV.found)) return 1;
    for (Lines* lines : {&alongU, &alongV}) {
      MergeCloseDiscontinuities(lines->found.orders, lines->found.parameters, _mergeGap);
      // This has to follow the merging, which may shorten the collections: jumps and orders share
      // their positions.
      AppendValueNTimes(lines->found.orders.Size(), HyxJumpNotMeasured, lines->jumps);
    }
    if (_measuresJumps) {
      HyxWhileLocked(_surface, [&] {
        const HyxParamRange<double> u{box.LowU, box.HighU}, v{box.LowV, box.HighV};
        Measure(/*fixesU=*/true, u, v, alongU);
        Measure(/*fixesU=*/false, v, u, alongV);
      });
    }
    _alongU = std::move(alongU);
    _alongV = std::move(alongV);
    return 0;
  }

  // If there is no line, or the direction is unknown, `where` and `jump` stay as they were, so the
  // order has to be looked at first.
  void GetLowestDiscontinuity(int direction, int& order, HyxSurParam& where, double& jump) const override {
    const Lines* const lines = LinesOf(direction);
    const int lowest = lines ? FindLowestContinuity(lines->found.orders, lines->jumps) : 0;
    if (lowest > 0) Get(direction, lowest, order, where, jump);
    else order = HyxNoDiscontinuity;
  }
  int GetNumberOfDiscontinuities(int direction) const override {
    const Lines* const lines = LinesOf(direction);
    return lines ? lines->found.orders.Size() : 0;
  }
  void GetDiscontinuity(int direction, int index, int& order, HyxSurParam& where, double& jump) const override {
    if (index < 0 || index >= GetNumberOfDiscontinuities(direction)) HyxQelnull();
    // Callers count from 0, the collections from 1.
    Get(direction, index + 1, order, where, jump);
  }

private:
  // The directions are crossed: HyxIsoU selects the lines of fixed v, and HyxIsoV those of fixed
  // u. Get relies on the same pairing when it chooses which parameter to replace.
  const Lines* LinesOf(int direction) const {
    if (direction == HyxIsoU) return &_alongV;
    return direction == HyxIsoV ? &_alongU : nullptr;
  }

  void Get(int direction, int position, int& order, HyxSurParam& where, double& jump) const {
    const Lines& lines = *LinesOf(direction);
    double u, v;
    // A line is shown by one point, halfway along the limits in the other parameter.
    _limits.GetMiddle(u, v);
    (direction == HyxIsoU ? v : u) = lines.found.parameters[position];
    order = lines.found.orders[position];
    _surface.CreateParam(u, v, where);
    jump = lines.jumps[position];
  }

  // `across` is the range of the parameter that the lines fix, and `along` that of the other one.
  void Measure(bool fixesU, const HyxParamRange<double>& across, const HyxParamRange<double>& along,
               Lines& lines) const {
    // The 21 stations lie at 0, 0.05 and so on up to 1, both ends included. With four evaluations
    // at each, a line costs 84, which is why the surface is locked around the measure.
    constexpr int stationCount = 21;
    for (int i = 1; i <= lines.jumps.Size(); ++i) {
      const int order = lines.found.orders[i];
      // Lines of other orders keep HyxJumpNotMeasured.
      if (order != 1 && order != 2) continue;
      const double step = HyxStepBeside(i, lines.found.parameters, across, _surface.GetToleranceObject());
      for (int k = 0; k < stationCount; ++k) {
        const double station = along.At(k / (stationCount - 1.0));
        const auto derivativeAt = [&](double t) {
          return fixesU ? Derivatives(t, station, order).byU : Derivatives(station, t, order).byV;
        };
        // The largest jump of the stations is kept. Since HyxJumpNotMeasured is -1 and a measured
        // length is at least 0, the first measure replaces it.
        lines.jumps[i] = std::max(lines.jumps[i], HyxJumpAt(lines.found.parameters[i], step, derivativeAt));
      }
    }
  }

  struct PureDerivatives {
    HyxMathVector byU, byV;
  };

  PureDerivatives Derivatives(double u, double v, int order) const {
    const HyxSurParam position = _surface.CreateParam(u, v);
    PureDerivatives result;
    HyxMathVector mixed;
    if (order == 1) _surface.EvalFirstDeriv(position, result.byU, result.byV);
    else _surface.EvalSecondDeriv(position, result.byU, mixed, result.byV);
    return result;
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

// The caller owns the result. The limits are copied but the surface is held by reference, so it
// must outlive the analysis.
HyxSurContAnalysis* HyxCreateSurContAnalysis(HyxSoftwareConfiguration*, const HyxSurface* surface,
                                             const HyxSurLimits& limits) {
  return new HyxSurContAnalysisImpl(HyxRequired(surface), limits);
}

/*
 * Finds the breaks in smoothness of one curve between limits and, on request, measures the jump at
 * each. The settings have to be made before Run, which clears the old results, has the search
 * collect orders and parameters, merges close neighbours, measures, and then stores both results
 * together. The getters read these parallel lists, so one position stands for the same place in
 * all of them. In parameter space mode the search and the measurement both work on the (u, v) of
 * the curve, otherwise on its points in space.
 */
#include "HyxCrvContAnalysis.h"
#include "HyxCrvEvalCommand.h"
#include "HyxCrvLimits.h"
#include "HyxDiscontinuitySearch.h"
#include "HyxGuards.h"
#include "HyxJumps.h"
#include "HyxPCurve.h"
#include "HyxSurParam.h"

namespace {

class HyxCrvContAnalysisImpl final : public HyxCrvContAnalysis {
public:
  HyxCrvContAnalysisImpl(const HyxCurve& curve, const HyxCrvLimits& limits)
      : _curve(curve), _limits(limits), _mergeGap(curve.GetToleranceObject().AbsoluteEpsilon()) {}

  void SetMaxOrder(int order) override {
    // A negative order is ignored and the former limit stays.
    if (order >= 0) _search.maxOrder = order;
  }
  int SetParameterSpaceMode() override {
    // The mode is taken only by a curve on a surface, and the answer 0 tells that the analysis
    // stays in space. The cast in OnSurface relies on this test.
    _isInUV = _curve.IsATypeOf(HyxPCurveType);
    return _isInUV;
  }
  void ActivateJumpMeasure() override { _measuresJumps = true; }
  void SetMergeGap(double gap) override { _mergeGap = gap; }
  void KeepDerivedOrders() override { _search.keepsDerivedOrders = true; }

  int Run() override {
    // The old results go first, so after a run that answers 1 the getters report no discontinuity
    // instead of stale ones.
    _found = HyxDiscontinuities();
    _jumps.RemoveAll();
    if (_limits.IsEmpty()) return 1;
    const HyxParamRange<double> range{_limits.GetLowParam(), _limits.GetHighParam()};
    // Written as a negation so that a NaN limit is refused too. A range of a single point passes.
    if (!(range.low <= range.high)) return 1;
    HyxDiscontinuities found;
    const bool isDone =
        _isInUV ? _search.FindInUV(OnSurface(), range, found) : _search.FindOnCurve(_curve, range, found);
    if (!isDone) return 1;
    // Merging changes the length of the lists, so it has to come before the jumps are laid out,
    // one for each remaining place.
    MergeCloseDiscontinuities(found.orders, found.parameters, _mergeGap);

    HyxRawColldouble jumps;
    AppendValueNTimes(found.orders.Size(), HyxJumpNotMeasured, jumps);
    if (_measuresJumps && jumps.Size() > 0) HyxWhileLocked(_curve, [&] { Measure(found, range, jumps); });
    _found = std::move(found);
    _jumps = std::move(jumps);
    return 0;
  }

  void GetLowestDiscontinuity(int& order, HyxCrvParam& where, double& jump) const override {
    const int lowest = FindLowestContinuity(_found.orders, _jumps);
    // The position counts from 1, so 0 means that nothing was found. In that case `where` and
    // `jump` keep what the caller had in them.
    if (lowest > 0) Get(lowest, order, where, jump);
    else order = HyxNoDiscontinuity;
  }
  int GetNumberOfDiscontinuities() const override { return _found.orders.Size(); }
  void GetDiscontinuity(int index, int& order, HyxCrvParam& where, double& jump) const override {
    // The index counts from 0 here, while the lists count from 1.
    if (index < 0 || index >= GetNumberOfDiscontinuities()) HyxQelnull();
    Get(index + 1, order, where, jump);
  }

private:
  const HyxPCurve& OnSurface() const { return static_cast<const HyxPCurve&>(_curve); }

  void Get(int position, int& order, HyxCrvParam& where, double& jump) const {
    order = _found.orders[position];
    _curve.CreateParam(_found.parameters[position], where);
    jump = _jumps[position];
  }

  void Measure(const HyxDiscontinuities& found, const HyxParamRange<double>& range, HyxRawColldouble& jumps) const {
    for (int i = 1; i <= jumps.Size(); ++i) {
      const int order = found.orders[i];
      const double wantedStep = _isInUV ? 0 : StepOverLine(found.parameters[i]);
      const double step = HyxStepBeside(i, found.parameters, range, _curve.GetToleranceObject(), wantedStep);
      const auto inSpace = [&](double t) { return DerivativeInSpace(order, t); };
      const auto inUV = [&](double t) { return DerivativeInUV(order, t); };
      // Derivatives are evaluated for orders 0 to 3 only. An order outside them, as a higher
      // maximum or a very multiple knot can give, is reported with a jump of 0.
      if (order < 0 || order > 3) jumps[i] = 0;
      else
        jumps[i] = _isInUV ? HyxJumpAt(found.parameters[i], step, inUV) : HyxJumpAt(found.parameters[i], step, inSpace);
    }
  }

  // A curve on a surface passes to the next patch only when its (u, v) is beyond the border by more than their
  // rounding, which grows with them. This step takes it there, unless it nearly runs along the border. For other curves
  // it is 0.
  double StepOverLine(double t) const {
    constexpr double relativeDistance = 1e-10;   // some 20 times the rounding
    HyxCrvLimits limits;
    short orientation;
    const HyxCurve* const carrier = _curve.GetGeometricRep(limits, orientation);
    if (!carrier || !carrier->IsATypeOf(HyxPCurveType)) return 0;
    HyxSurParam position;
    HyxMathVector2D velocity;
    static_cast<const HyxPCurve*>(carrier)->Eval(carrier->CreateParam(t), HyxCrvEvalCommand::EvalUpToFirstDerivative,
                                                 &position, &velocity);
    const HyxMathPoint2D uv = position.GetParams();
    const double speed = velocity.Norm();
    // Dividing by the speed turns a distance in (u, v) into a step of the parameter. At (300, 400)
    // with speed 2 it is 1e-10 * 500 / 2 = 2.5e-8. A curve that stands still has no such step and
    // gets 0.
    return speed > 0 ? relativeDistance * std::hypot(uv.x, uv.y) / speed : 0;
  }

  HyxMathVector DerivativeInSpace(int order, double t) const {
    const HyxCrvParam position = _curve.CreateParam(t);
    switch (order) {
      case 0: return _curve.EvalPoint(position) - HyxMathO;
      case 1: return _curve.EvalFirstDeriv(position);
      case 2: return _curve.EvalSecondDeriv(position);
      default: return _curve.EvalThirdDeriv(position);
    }
  }

  HyxMathVector2D DerivativeInUV(int order, double t) const {
    HyxSurParam position;
    // The slot at 0 is not filled by the evaluation, so that the index equals the order. Order 0
    // is answered from the position instead.
    HyxMathVector2D derivatives[4];
    OnSurface().Eval(_curve.CreateParam(t), HyxCrvEvalCommand::EvalUpToThirdDerivative, &position, derivatives + 1,
                     derivatives + 2, derivatives + 3);
    return order == 0 ? position.GetParams() - HyxMathPoint2D() : derivatives[order];
  }

  const HyxCurve& _curve;
  const HyxCrvLimits _limits;
  HyxDiscontinuitySearch _search;
  bool _isInUV = false, _measuresJumps = false;
  double _mergeGap;

  HyxDiscontinuities _found;
  HyxRawColldouble _jumps;   // one for each
};

}

HyxCrvContAnalysis* HyxCreateCrvContAnalysis(HyxSoftwareConfiguration*, const HyxCurve* curve,
                                             const HyxCrvLimits& limits) {
  return new HyxCrvContAnalysisImpl(HyxRequired(curve), limits);
}

#include "HyxMathFunctionX.h"
#include "HyxMathCombinationX.h"
#include "HyxMathDifference.h"
#include "HyxMathEstimate.h"
#include "HyxMathMeanValue.h"
#include "HyxMathPolynomX.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxMathStream.h"
#include "HyxTolerance.h"
#include <cstring>
#include <queue>

namespace {
constexpr int valueAndSlope = HyxMathMaskValue | HyxMathMaskFirst;

// Derivative of a function that it owns.
class HyxMathDerivativeX : public HyxMathCompound<HyxMathFunctionX, HyxMathFunctionX> {
public:
  HyxMathDeclareFunction(HyxMathDerivativeX, HyxMathFunctionX, HyxMathNotStreamed);

  explicit HyxMathDerivativeX(const HyxMathFunctionX* f) : HyxMathCompound(1, &f, true) {}
  HyxMathFunctionX* DeepDuplicate() const override { return _parts[0]->CreateDeriv(); }
  // Its value is the first derivative of the function inside, and so on.
  unsigned char IsOption(int mask) const override {
    if (mask & (HyxMathMaskSecond | HyxMathMaskSecondRange)) return 0;
    return _parts[0]->IsOption(mask << 1);   // the bit of an order stands before that of the next
  }
  bool HasStep(const HyxMathInterval& t, int order) const override { return _parts[0]->HasStep(t, order + 1); }

  using HyxMathFunctionX::Eval;
  using HyxMathFunctionX::EvalJet;
  using HyxMathFunctionX::EvalSecondDeriv;
  void EvalJet(const HyxMathInterval& t, int order, HyxMathInterval* jet) const override {
    // The functions of this library work out both ranges together. For others each takes many values.
    const bool isExact = dynamic_cast<const HyxMathExactFunctionX*>(&*_parts[0]);
    if (order != 1 || !isExact) return HyxMathFunctionX::EvalJet(t, order, jet);
    HyxMathInterval inside[3];
    _parts[0]->EvalJet(t, 2, inside);
    std::copy_n(inside + 1, 2, jet);
  }
  HyxMathInterval Eval(const HyxMathInterval& t) const override { return _parts[0]->EvalFirstDeriv(t); }
  double Eval(const double& t) const override { return _parts[0]->EvalFirstDeriv(t); }
  HyxMathInterval EvalFirstDeriv(const HyxMathInterval& t) const override { return _parts[0]->EvalSecondDeriv(t); }
  double EvalFirstDeriv(const double& t) const override { return _parts[0]->EvalSecondDeriv(t); }
  double EvalSecondDeriv(const double& t) const override { return _parts[0]->EvalThirdDeriv(t); }
};

// f0(f1(...(t))), all owned.
class HyxMathCompositionX : public HyxMathCompoundX {
public:
  HyxMathDeclareFunction(HyxMathCompositionX, HyxMathFunctionX, HyxMathStreamedCompositionX);

  explicit HyxMathCompositionX(Parts chain) : HyxMathCompoundX(std::move(chain)) {}
  const Parts& GetChain() const { return _parts; }

  void EvalJet(double t, int order, double* jet) const override { Formula(t, order, jet); }
  void EvalJet(const HyxMathInterval& t, int order, HyxMathInterval* jet) const override {
    HyxMathCutRange(*this, t, order, jet, [this](auto&&... arguments) { Formula(arguments...); });
  }
  // Asks each function over the range of what lies inside of it. Polynomials make no steps, so those that lie outside
  // of all others need no range.
  bool HasStep(const HyxMathInterval& t, int order) const override {
    const auto isPolynom = [](const auto& part) { return dynamic_cast<const HyxMathPolynomX*>(&*part) != nullptr; };
    const auto outermost = std::find_if_not(_parts.begin(), _parts.end(), isPolynom);
    HyxMathInterval inside = t;
    for (auto part = _parts.end(); part != outermost;) {
      --part;
      if ((*part)->HasStep(inside, order)) return true;
      if (part != outermost) inside = (*part)->Eval(inside);
    }
    return false;
  }

protected:
  void StreamData(HyxMathStream& stream) const override {
    stream.WriteLong(static_cast<int>(_parts.size()));
    HyxMathCompoundX::StreamData(stream);
  }

private:
  // From the innermost function outwards, by the chain rule: g holds the derivatives of what lies inside of f.
  template <class T> void Formula(const T& t, int order, T* g) const {
    _parts.back()->EvalJet(t, order, g);
    for (auto part = _parts.rbegin() + 1; part != _parts.rend(); ++part) {
      T f[4];
      (*part)->EvalJet(g[0], order, f);
      if (order > 2) g[3] = f[3] * g[1] * g[1] * g[1] + 3.0 * f[2] * g[1] * g[2] + f[1] * g[3];
      if (order > 1) g[2] = f[2] * g[1] * g[1] + f[1] * g[2];
      if (order > 0) g[1] = f[1] * g[1];
      g[0] = f[0];
    }
  }
};

const HyxMathPolynomX* ToLinear(const HyxMathPart<HyxMathFunctionX>& f) {
  const auto* polynom = dynamic_cast<const HyxMathPolynomX*>(&*f);
  return polynom && polynom->GetDegree() <= 1 ? polynom : nullptr;
}

// Adds f behind the functions that lie outside of it.
void AddInside(HyxMathCompositionX::Parts& chain, const HyxMathPart<HyxMathFunctionX>& f) {
  const HyxMathPolynomX* inner = ToLinear(f);
  const HyxMathPolynomX* outer = inner && !chain.empty() ? ToLinear(chain.back()) : nullptr;
  if (!outer) {
    chain.push_back(f);
    return;
  }
  const double slope = outer->EvalFirstDeriv(0.0);
  auto* merged = new HyxMathLinearX(outer->Eval(inner->Eval(0.0)), slope * inner->EvalFirstDeriv(0.0));
  chain.back() = HyxMathPart<HyxMathFunctionX>(merged, true);
}

struct Estimate {
  double low, high;
  double integral, magnitude, error;   // magnitude: integral of |f|

  bool operator<(const Estimate& other) const { return error < other.error; }
  // Rough estimates may agree by chance. Unless they agree to a millionth, the error is at least this large.
  void RaiseRoughError(double least) {
    constexpr double closeShare = 1e-6;
    if (!(error <= closeShare * magnitude)) error = std::max(error, least);
  }
};

// Gauss-Kronrod quadrature with 15 points. Two differences tell the error, the larger one counts: that from the
// quadrature with the 7 points of Gauss among them, and how far the polynomial through all 15 values misses the
// function at the ends. Without the second one, a jump between an end and the outermost point would stay unseen.
Estimate Integrate(const HyxMathFunctionX& f, double low, double high) {
  constexpr double nodes[] = {0.991455371120812639206854697526329, 0.949107912342758524526189684047851,
                              0.864864423359769072789712788640926, 0.741531185599394439863864773280788,
                              0.586087235467691130294144838258730, 0.405845151377397166906606412076961,
                              0.207784955007898467600689403773245, 0};
  constexpr double kronrod[] = {0.022935322010529224963732008058970, 0.063092092629978553290700663189204,
                                0.104790010322250183839876322541518, 0.140653259715525918745189590510238,
                                0.169004726639267902826583426598550, 0.190350578064785409913256402421014,
                                0.204432940075298892414161999234649, 0.209482141084727828012999174891714};
  constexpr double gauss[] = {0.129484966168869693270611432679082, 0.279705391489276667901467771423780,
                              0.381830050505118944950369775488975, 0.417959183673469387755102040816327};
  // These make the value of the polynomial at an end, from those at the points on its side and on the other side.
  constexpr double near[] = {1.453983731103312418342834558994146, -0.706673993404573769083061867413196,
                             0.420047199720882904885679109989957, -0.291418695919990600687581264982644,
                             0.221175970224892715092725705360840, -0.174570351562241319650625361932554,
                             0.139783431782908376553630322860456, -0.112929172918981483561841771923738};
  constexpr double far[] = {0.006238528645340282776038305071720, -0.018451577046963430126636500525741,
                            0.030438309530367932989752933385517, -0.043250815978173977256194772320476,
                            0.057719118618911434715343775508628, -0.073778979644262450764104861819829,
                            0.091687296848570965774041689746915, -0.112929172918981483561841771923738};
  const double centre = (low + high) / 2;
  const double half = (high - low) / 2;
  double fine = 0, coarse = 0, magnitude = 0, atLow = 0, atHigh = 0;
  for (int i = 0; i < 8; ++i) {
    const double a = f.Eval(centre - half * nodes[i]);
    const double b = i < 7 ? f.Eval(centre + half * nodes[i]) : 0;   // the last node is the centre, which counts once
    fine += kronrod[i] * (a + b);
    magnitude += kronrod[i] * (std::abs(a) + std::abs(b));
    if (i % 2) coarse += gauss[i / 2] * (a + b);
    atLow += near[i] * a + far[i] * b;
    atHigh += near[i] * b + far[i] * a;
  }
  // Not at the ends themselves: a knot may lie there, and then the value belongs to what lies beyond.
  const double inset = 1e-10 * half;
  constexpr double leastJumpShare = 1e-9;   // less is slope or rounding
  double error = std::abs(fine - coarse);
  for (const double missed : {f.Eval(low + inset) - atLow, f.Eval(high - inset) - atHigh})
    if (std::isfinite(missed) && std::abs(missed) > leastJumpShare * magnitude)
      error = std::max(error, std::abs(missed));
  return {low, high, fine * half, magnitude * half, error * half};
}

// Whether the error of an estimate comes from noise, as in a derivative that is taken from large values. Halving the
// interval doesn't reduce it. Over tiny steps a function hardly bends, so its second differences there are noise. Where
// there are none, as between values of single precision that are equal, larger steps tell.
bool IsNoise(const HyxMathFunctionX& f, const Estimate& estimate) {
  constexpr double place = 0.3;          // it and the steps are shares of the interval
  constexpr double mostTimesNoise = 5;   // seldom does noise make a larger error
  for (const double step : {1e-7, 1e-6, 1e-5, 1e-4}) {
    double values[4];
    for (int i = 0; i < 4; ++i) values[i] = f.Eval(std::lerp(estimate.low, estimate.high, place + i * step));
    const double noise =
        std::max(std::abs(values[0] - 2 * values[1] + values[2]), std::abs(values[1] - 2 * values[2] + values[3]));
    if (noise > 0) return estimate.error <= mostTimesNoise * noise * (estimate.high - estimate.low);
  }
  return false;
}

// A root between two ends where the signs differ: Newton's steps as long as each stays inside and halves |f|, else
// bisection.
double SolveBracketed(const HyxMathFunctionX& f, double low, double high, bool isHighPositive, double x,
                      const HyxTolerance& tolerance) {
  constexpr int newtonSteps = 50, allSteps = 200;   // bisection alone takes 90 at most
  double last = std::numeric_limits<double>::infinity();
  bool wasGood = false;   // one short step proves nothing, since an estimated slope may be far too steep
  for (int i = 0; i < allSteps; ++i) {
    double value, slope;
    f.Eval(x, valueAndSlope, &value, &slope, nullptr);
    if (value == 0) return x;
    if ((value > 0) == isHighPositive) high = x;
    else low = x;

    const double next = x - value / slope;
    const double epsilon = (std::abs(x) + tolerance.Scale()) * tolerance.RelativeEpsilon();
    const bool isGood = i < newtonSteps && next > low && next < high && std::abs(value) <= last / 2;
    if (high - low <= epsilon || (isGood && wasGood && std::abs(next - x) <= epsilon)) return isGood ? next : x;
    last = std::abs(value);
    wasGood = isGood;
    x = isGood ? next : (low + high) / 2;
  }
  return x;
}
}

int HyxMathFunctionX::IsAKindOf(const char* className) const {
  return HyxMathFunctionGeneral::IsAKindOf(className) || (className && !std::strcmp(className, "HyxMathFunctionX"));
}

HyxMathInterval HyxMathFunctionX::Eval(const HyxMathInterval& t) const {
  return HyxMathEstimateRange(t, HyxMathInterval(), [this](double t, double) { return Eval(t); });
}

void HyxMathFunctionX::Eval(double t, int mask, double* f, double* df, double* d2f) const {
  if (mask & HyxMathMaskValue && f) *f = Eval(t);
  if (mask & HyxMathMaskFirst && df) *df = EvalFirstDeriv(t);
  if (mask & HyxMathMaskSecond && d2f) *d2f = EvalSecondDeriv(t);
}

HyxMathInterval HyxMathFunctionX::EvalFirstDeriv(const HyxMathInterval& t) const {
  return HyxMathEstimateRange(t, HyxMathInterval(), [this](double t, double) { return EvalFirstDeriv(t); });
}

double HyxMathFunctionX::EvalFirstDeriv(const double& t) const {
  const auto value = [this](double t) { return Eval(t); };
  return HyxMathEstimateDerivative({this, 't', 1}, t, value, value);
}

HyxMathInterval HyxMathFunctionX::EvalSecondDeriv(const HyxMathInterval& t) const {
  return HyxMathEstimateRange(t, HyxMathInterval(), [this](double t, double) { return EvalSecondDeriv(t); });
}

double HyxMathFunctionX::EvalSecondDeriv(const double& t) const {
  const auto value = [this](double t) { return Eval(t); };
  const auto first = [this](double t) { return EvalFirstDeriv(t); };
  return HyxMathEstimateDerivative({this, 't', 2}, t, value, first);
}

double HyxMathFunctionX::EvalThirdDeriv(const double& t) const {
  const auto value = [this](double t) { return Eval(t); };
  const auto second = [this](double t) { return EvalSecondDeriv(t); };
  return HyxMathEstimateDerivative({this, 't', 3}, t, value, second);
}

void HyxMathFunctionX::EvalJet(double t, int order, double* jet) const {
  Eval(t, HyxMathMaskOfOrder(order), jet, jet + 1, jet + 2);
  if (order > 2) jet[3] = EvalThirdDeriv(t);
}

void HyxMathFunctionX::EvalJet(const HyxMathInterval& t, int order, HyxMathInterval* jet) const {
  jet[0] = Eval(t);
  if (order > 0) jet[1] = EvalFirstDeriv(t);
  if (order > 1) jet[2] = EvalSecondDeriv(t);
}

HyxMathFunctionX* HyxMathFunctionX::DeepDuplicate() const { return Duplicate(); }

HyxMathFunctionX* HyxMathFunctionX::CreateDeriv() const { return new HyxMathDerivativeX(DeepDuplicate()); }

void HyxMathFunctionX::Eval(const HyxMathInterval& t, int n, int mask, double* f, double* df, double* d2f) const {
  for (int i = 0; i < n; ++i)
    Eval(HyxMathEvenParameter(t, i, n), mask, f ? f + i : f, df ? df + i : df, d2f ? d2f + i : d2f);
}

double HyxMathFunctionX::IntegrateRelative(const HyxMathInterval& t, double relativeTolerance) const {
  constexpr int budget = 4000;
  constexpr double smallestShare = 0x1p-42;                                  // of the interval, and of t
  constexpr double rounding = 50 * std::numeric_limits<double>::epsilon();   // no estimate gets better than this

  Estimate whole = Integrate(*this, t.GetLow(), t.GetHigh());
  whole.RaiseRoughError(whole.magnitude);
  double integral = whole.integral;
  double magnitude = whole.magnitude;
  double error = whole.error;
  const auto isTooCoarse = [&] {
    return error > std::max(relativeTolerance * std::abs(integral), rounding * magnitude);
  };
  if (!isTooCoarse()) return integral;

  std::priority_queue<Estimate> open;   // the largest error first
  open.push(whole);
  double done = 0;
  int nextCheck = 32;   // after so many halvings, then after twice as many, and so on
  double errorBefore = std::numeric_limits<double>::infinity();
  for (int i = 0; i < budget && !open.empty() && isTooCoarse(); ++i) {
    if (i == nextCheck) {
      const bool hardlyFalls = error > errorBefore / 2;
      if (hardlyFalls && IsNoise(*this, open.top())) break;
      errorBefore = error;
      nextCheck *= 2;
    }
    const Estimate worst = open.top();
    open.pop();
    if (worst.high - worst.low <= smallestShare * std::max(t.GetWidth(), std::abs(worst.low))) {   // stays as it is
      done += worst.integral;
      error -= worst.error;
      continue;
    }
    const double middle = (worst.low + worst.high) / 2;
    Estimate halves[] = {Integrate(*this, worst.low, middle), Integrate(*this, middle, worst.high)};
    const double change = halves[0].integral + halves[1].integral - worst.integral;
    for (Estimate& half : halves) half.RaiseRoughError(std::abs(change) / 2);
    integral += change;
    magnitude += halves[0].magnitude + halves[1].magnitude - worst.magnitude;
    error += halves[0].error + halves[1].error - worst.error;
    for (const Estimate& half : halves) open.push(half);
  }
  for (; !open.empty(); open.pop()) done += open.top().integral;   // the running sum has gathered rounding errors
  return done;
}

HyxMathDiagnostic HyxMathFunctionX::SolveNewton(double low, double high, double fLow, double fHigh, int, double& x,
                                                const HyxTolerance& tolerance, const HyxMathAttrScaleOption*,
                                                HyxSoftwareConfiguration*) const {
  const HyxMathInterval domain(low, high);
  const auto clamp = [&](double x) { return std::min(std::max(x, domain.GetLow()), domain.GetHigh()); };
  double at = clamp(x);
  if ((fLow < 0 && fHigh > 0) || (fLow > 0 && fHigh < 0)) {
    x = SolveBracketed(*this, low, high, fHigh > 0, at, tolerance);
    return HyxMathSuccess;
  }

  constexpr int budget = 50;
  double f, slope;
  Eval(at, valueAndSlope, &f, &slope, nullptr);
  for (int i = 0; i < budget; ++i) {
    const double step = f == 0 ? 0 : -f / slope;
    if (std::isnan(step)) break;
    if (std::abs(step) < tolerance.ParametricEpsilon()) {
      x = clamp(at + step);
      return HyxMathSuccess;
    }
    double next = clamp(at + step);
    if (next == at) break;   // the root lies beyond an end
    double nextF, nextSlope;
    Eval(next, valueAndSlope, &nextF, &nextSlope, nullptr);
    for (; i < budget && !(std::abs(nextF) <= std::abs(f)); ++i) {
      next = (at + next) / 2;
      Eval(next, valueAndSlope, &nextF, &nextSlope, nullptr);
    }
    at = next;
    f = nextF;
    slope = nextSlope;
  }
  if (fLow != 0 && fHigh != 0) return HyxMathNotFound;
  x = fLow == 0 ? low : high;
  return HyxMathSuccess;
}

HyxMathFunctionX* HyxMathFunctionX::CreateCompositionXDel(HyxMathFunctionX* outer, HyxMathFunctionX* inner) {
  return HyxMathCompose({outer, inner});
}

HyxMathFunctionX* HyxMathCompose(const std::vector<const HyxMathFunctionX*>& chain) {
  HyxMathCompositionX::Parts parts;
  for (const HyxMathFunctionX* f : chain) {
    const HyxMathPart<HyxMathFunctionX> owned(f, true);
    if (const auto* composition = dynamic_cast<const HyxMathCompositionX*>(f)) {
      for (const auto& part : composition->GetChain()) AddInside(parts, part);
    } else {
      AddInside(parts, owned);
    }
  }
  return parts.size() == 1 ? parts[0]->Duplicate() : new HyxMathCompositionX(std::move(parts));
}

HyxMathFunctionX* HyxMathFunctionX::CreateCubicInterpolation(int n, const double* x, const double* y,
                                                             const HyxTolerance&) {
  if (n < 2) return nullptr;
  if (!x || !y) HyxQelnull();
  std::vector<double> t(x, x + n);
  std::vector<double> values(y, y + n);
  std::vector<double> slopes(n), chords(n - 1);
  if (t.front() > t.back()) {
    std::reverse(t.begin(), t.end());
    std::reverse(values.begin(), values.end());
  }
  HyxMathSetOfPointsND points(1, n);
  for (int i = 0; i < n; ++i) {
    if (i > 0 && !(t[i] > t[i - 1])) return nullptr;
    if (i > 0) chords[i - 1] = (values[i] - values[i - 1]) / (t[i] - t[i - 1]);
    points.AddPoint(&values[i]);
  }
  points.ComputeTangents(t.data(), slopes.data());

  // An arc is monotone when the slopes at its ends have the sign of its chord and are at most 3 times as steep (Fritsch
  // and Carlson).
  for (int i = 0; i < n; ++i) {
    const double before = chords[std::max(i - 1, 0)];
    const double after = chords[std::min(i, n - 2)];
    const double steepest = before * after > 0 ? 3 * std::min(std::abs(before), std::abs(after)) : 0;
    slopes[i] = before > 0 ? std::clamp(slopes[i], 0.0, steepest) : std::clamp(slopes[i], -steepest, 0.0);
  }

  std::vector<const HyxMathFunctionX*> arcs;
  for (int i = 0; i < n - 1; ++i) {
    double cubic[4];
    HyxMathPointsToCubic(values[i], slopes[i], values[i + 1], slopes[i + 1], t[i + 1] - t[i], cubic);
    arcs.push_back(new HyxMathPolynomX(3, cubic, 0.0));
  }
  return new HyxMathPiecewiseXDel(n - 1, t.data(), arcs.data());
}

unsigned char HyxMathExactFunctionX::IsOption(int mask) const {
  return !(mask & ~(HyxMathMaskUpToSecond | HyxMathMaskRanges));
}

void HyxMathExactFunctionX::Eval(double t, int mask, double* f, double* df, double* d2f) const {
  const bool wantsFirst = mask & HyxMathMaskFirst && df;
  const bool wantsSecond = mask & HyxMathMaskSecond && d2f;
  double jet[3];
  EvalJet(t, wantsSecond ? 2 : (wantsFirst ? 1 : 0), jet);
  if (mask & HyxMathMaskValue && f) *f = jet[0];
  if (wantsFirst) *df = jet[1];
  if (wantsSecond) *d2f = jet[2];
}

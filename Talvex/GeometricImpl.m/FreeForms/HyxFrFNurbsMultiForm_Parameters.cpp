// New knots for a multi-form, which follow the length of its curves.
#include "../Forms/HyxRefuseInput.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxQelVersionLevel.h"
#include <numeric>

namespace {

enum RatioMode { NewRatios = 0, KeptRatios = 1 };

// The key of the HyxTalvexInternalError for knots that would lie too close together. It is none of the keys that the
// class names.
constexpr unsigned collapsedKnots = 0x16;

// The shortest arc that is kept.
double LeastArc(const HyxTolerance& tolerance) { return 2 * tolerance.AbsoluteEpsilon(); }

// The forms as Bezier arcs, which count from 0. Their polygons tell the length of an arc, and the speed at its ends.
class BezierArcs {
public:
  explicit BezierArcs(const HyxMathNurbsMultiForm& forms) : _forms(forms), _degree(forms.GetKnotVector()->GetDegree()) {
    std::vector<unsigned> increments;
    for (const int multiplicity : forms.GetKnotVector()->Multiplicities())
      increments.push_back(std::max(_degree - multiplicity, 0));
    _forms.IncreaseMultiplicities(increments.data());
  }

  // The mean length of the polygons of all forms.
  double LengthOf(int arc) const {
    double length = 0;
    for (int form = 1; form <= _forms.GetNumberOfForms(); ++form)
      for (int i = 0; i < _degree; ++i) length += PointAt(arc, i, form).DistanceTo(PointAt(arc, i + 1, form));
    return length / _forms.GetNumberOfForms();
  }

  // How much longer than the arc before it an arc must be in its parameters, so that a curve with a common tangent
  // there is C1. It is the mean of all forms, or nothing if that is no fair ratio.
  std::optional<double> RatioAtStartOf(int arc, const HyxTolerance& tolerance) const {
    constexpr double least = 0.001, most = 1000, mostAboveMean = 100;
    if (_forms.GetKnotVector()->Multiplicities()[arc] > _degree) return std::nullopt;   // the curves are torn
    double sum = 0, smallest = HUGE_VAL, largest = 0;
    int count = 0;
    for (int form = 1; form <= _forms.GetNumberOfForms(); ++form) {
      const HyxMathPoint joint = PointAt(arc, 0, form);
      const double before = joint.SquareDistanceTo(PointAt(arc - 1, _degree - 1, form));
      const double after = joint.SquareDistanceTo(PointAt(arc, 1, form));
      if (!(std::min(before, after) > tolerance.CoincidenceSquare())) continue;
      const double ratio = std::sqrt(after / before) * WeightRatio(arc, form);
      sum += ratio;
      smallest = std::min(smallest, ratio);
      largest = std::max(largest, ratio);
      ++count;
    }
    const double mean = sum / count;
    const bool isFair =
        mean >= least && mean <= most && smallest * mostAboveMean >= mean && largest <= mostAboveMean * mean;
    return isFair ? std::optional(mean) : std::nullopt;
  }

private:
  int VertexOf(int arc, int i) const {
    const HyxKnotVector& knots = *_forms.GetKnotVector();
    return (knots.GetFlatKnots().firstVertex[arc] + i) % knots.GetNumberOfControlPoints() + 1;
  }
  HyxMathPoint PointAt(int arc, int i, int form) const { return _forms.GetOneControlPoint(VertexOf(arc, i), form); }

  // Weights speed a curve up where they rise.
  double WeightRatio(int arc, int form) const {
    if (!_forms.IsRational()) return 1;
    const double before = _forms.GetOneWeight(VertexOf(arc - 1, _degree - 1), form);
    if (!(before >= HyxTolerance::RelativeEpsilon())) HyxRefuseUnsuited("HyxFrFNurbsMultiForm");
    return _forms.GetOneWeight(VertexOf(arc, 1), form) / before;
  }

  HyxMathNurbsMultiForm _forms;
  int _degree;
};

// Knots that begin with the old first one. The first arc is as long as its polygons. Each further one keeps the speed
// of the arc before it, and one that doesn't join with a tangent begins anew with its own length. If an arc becomes
// too short or the range too long, the old knots are the answer.
std::vector<double> KnotsByLength(const HyxKnotVector& knots, const BezierArcs& arcs,
                                  const std::vector<double>& lengths, const HyxTolerance& tolerance) {
  const std::vector<double> old(knots.Knots().begin(), knots.Knots().end());
  std::vector<double> moved = {old[0], old[0] + lengths[0]};
  double gap = lengths[0];
  for (int arc = 1; arc < knots.GetNumberOfArcs(); ++arc) {
    const bool isSmooth = knots.Multiplicities()[arc] < knots.GetDegree();
    const std::optional<double> ratio =
        isSmooth ? (old[arc + 1] - old[arc]) / (old[arc] - old[arc - 1]) : arcs.RatioAtStartOf(arc, tolerance);
    gap = ratio ? gap * *ratio : std::max(lengths[arc], LeastArc(tolerance));
    if (!(gap >= LeastArc(tolerance))) return old;
    moved.push_back(moved.back() + gap);
  }
  const double total = std::accumulate(lengths.begin(), lengths.end(), 0.0);
  return moved.back() - moved.front() > total / HyxTolerance::UnitEpsilon() ? old : moved;
}

// Stretches the knots about the first one.
void Stretch(std::vector<double>& knots, double factor) {
  const double first = knots.front();
  for (double& knot : knots) knot = first + (knot - first) * factor;
}

double SmallestGap(const std::vector<double>& knots) {
  double gap = HUGE_VAL;
  for (size_t i = 1; i < knots.size(); ++i) gap = std::min(gap, knots[i] - knots[i - 1]);
  return gap;
}

// A factor for all knots that brings the slowest or the fastest arc back to a fair speed, where only one of them is
// unfair and both can be had.
double SpeedCorrection(const std::vector<double>& knots, const std::vector<double>& lengths, double leastArc) {
  constexpr double slow = 0.1, fast = 10, epsilon = HyxTolerance::RelativeEpsilon();
  double smallest = HUGE_VAL, largest = 0;
  for (size_t arc = 0; arc < lengths.size(); ++arc) {
    const double speed = (knots[arc + 1] - knots[arc]) / std::max(lengths[arc], leastArc);
    smallest = std::min(smallest, speed);
    largest = std::max(largest, speed);
  }
  const bool isSlow = smallest < slow - epsilon;
  const bool isFast = largest > fast + epsilon;
  if (isSlow == isFast || !(largest / smallest < fast / slow + epsilon)) return 1;
  return isSlow ? slow / smallest : fast / largest;
}

// Old configurations take a limit for the number of an arc and a part of it, as on knots 0, 1, 2 and so on. Where there
// is no such arc, the limit stays as it is given.
double OldLimit(double old, bool isHigh, std::span<const double> knots, double epsilon, double limit) {
  double arc = std::floor(old), part = old - arc;
  if (isHigh && part <= epsilon) {
    part = 1;
    --arc;
  } else if (!isHigh && 1 - part <= epsilon) {
    part = 0;
    ++arc;
  }
  if (!(arc >= 0 && arc + 1 < static_cast<double>(knots.size()))) return limit;
  const double* const start = &knots[static_cast<size_t>(arc)];
  return start[0] + part / (start[1] - start[0]);
}

}

void HyxFrFNurbsMultiForm::NormalReparametrisationForC1(int mode) {
  const HyxKnotVector& knots = RequiredKnotVector();
  if (mode != NewRatios && mode != KeptRatios) Refuse();
  const BezierArcs arcs(*this);
  std::vector<double> lengths;
  for (int arc = 0; arc < knots.GetNumberOfArcs(); ++arc) lengths.push_back(arcs.LengthOf(arc));

  const std::vector<double> old(knots.Knots().begin(), knots.Knots().end());
  const bool keepsRatios = mode == KeptRatios || knots.IsPeriodic();
  std::vector<double> moved = keepsRatios ? old : KnotsByLength(knots, arcs, lengths, *_Tolerance);

  const double total = std::accumulate(lengths.begin(), lengths.end(), 0.0);
  const double longest = _Tolerance->Scale() / HyxTolerance::RelativeEpsilon();
  const bool isMeasurable = total <= longest;
  if (!isMeasurable) {
    HyxTalvexInternalError::Raise({HyxTalvexInternalError::UnavailableResult, "GeoObIntFormTooLong"}, "length",
                                  "HyxFrFNurbsMultiForm", total, longest);
  }
  const double epsilon = _Tolerance->AbsoluteEpsilon(), leastArc = LeastArc(*_Tolerance);
  const auto refuseGap = [&](double knot) {
    HyxTalvexInternalError::Raise({collapsedKnots, "GeoObIntCollapsedKnots"}, knot, total, epsilon);
  };
  const double range = moved.back() - moved.front();
  if (!(range >= epsilon)) refuseGap(old.back());
  const double stretch = total / range;
  Stretch(moved, stretch);
  const double gap = std::min(stretch * _Tolerance->Scale(), SmallestGap(moved));
  if (!(gap >= epsilon)) refuseGap(old.front());
  if (gap < leastArc) Stretch(moved, leastArc / gap);
  const double correction = SpeedCorrection(moved, lengths, leastArc);
  if (correction != 1 && leastArc < correction * gap)
    for (double& knot : moved) knot *= correction;

  const double oldLimits[] = {_Limits[0], _Limits[1]};
  MoveKnots(moved);
  const int level = GetQelLevel(_SoftwareConfiguration.get(), "");
  const bool limitsFollow =
      level >= HyxQelVersionLevel_MultiForm_ReparamForC1 ||
      (level == 0 && HyxMathDirtyQelLevel() >= HyxQelVersionLevel_Sweep_DeploySoftwareConfigurationV13);
  if (!HasLimits() || limitsFollow) return;
  for (const int end : {0, 1}) _Limits[end] = OldLimit(oldLimits[end], end == 1, moved, 100 * epsilon, _Limits[end]);
}

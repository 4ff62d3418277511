// The range of a multi-form: cut, broken into pieces, reversed and mapped. Each operation works aside and takes its
// result at the end.
#include "../Knots/HyxKnotDraft.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxNurbsArrays.h"
#include "HyxQelVersionLevel.h"
#include "HyxRefuseInput.h"
#include <algorithm>
#include <memory>
#include <utility>

namespace {

// The key of the HyxTalvexInternalError for a cut that leaves nothing, or that has no knot. It is none of the keys that
// the class names.
constexpr unsigned inconsistentCut = 0x16;

// Finds the index of the knot nearest to t. The search leaves out the first and last knot, so
// `next` has a knot before it even if t lies outside the range. With knots 0, 1, 3 and t = 1.5 it
// stops at index 2, and 0.5 < 1.5 steps back to index 1. A tie goes to the later knot: t = 2
// answers index 2.
int NearestKnot(const HyxKnotVector& vector, double t) {
  const auto knots = vector.Knots();
  const auto next = std::lower_bound(knots.begin() + 1, knots.end() - 1, t);
  return static_cast<int>(next - knots.begin()) - (t - next[-1] < *next - t);
}

// Answers the knot that counts as t if there is one, and otherwise t. So no cut leaves a sliver of an arc.
double Snapped(const HyxKnotVector& knots, double t, const HyxTolerance& tolerance) {
  const double knot = knots.Knots()[NearestKnot(knots, t)];
  return std::abs(t - knot) <= tolerance.KnotEpsilon(t) ? knot : t;
}

// The knot that an insertion has prepared for a cut at t. It raises if the insertion was declined.
int CutKnot(const HyxKnotVector& knots, double t, const HyxTolerance& tolerance) {
  const int knot = NearestKnot(knots, t);
  const double nearest = knots.Knots()[knot];
  // A piece can end only where the multiplicity is at least the degree, because a control point
  // then lies on the form itself.
  if (std::abs(t - nearest) > tolerance.KnotEpsilon(t) || knots.Multiplicities()[knot] < knots.GetDegree()) {
    HyxTalvexInternalError::Raise({inconsistentCut, "GeoObIntCutBesideKnot"}, HyxParameterText(t),
                                  HyxParameterText(nearest));
  }
  return knot;
}

[[noreturn]] void RefuseEmptyRange(double low, double high) {
  HyxTalvexInternalError::Raise({inconsistentCut, "GeoObIntNothingLeft"}, HyxParameterText(low),
                                HyxParameterText(high));
}

// Another vector of the same degree and tolerance, without index offsets.
HyxKnotVector Refilled(const HyxKnotVector& old, bool isPeriodic, std::span<const double> knots,
                       const std::vector<int>& multiplicities) {
  return HyxMakeKnotVector(old.GetDegree(), isPeriodic, knots, multiplicities, old.GetTolerance());
}

// Limits a piece that the limits cross. Answers false if the piece lies outside them, or all but an epsilon of it does.
// A piece that only touches them, exactly, stays unlimited.
bool LimitPiece(HyxMathNurbsMultiForm& piece, double low, double high, double epsilon) {
  const double first = piece.GetKnotVector()->Knots().front();
  const double last = piece.GetKnotVector()->Knots().back();
  // With limits 1 to 3, the piece 0 to 1 stays unlimited, 0 to 2 gets the limits 1 to 2, and 0 to
  // 0.5 answers false. This test must come first, since the next one would reject a piece that
  // ends exactly at `low`.
  if (last == low || first == high || (first >= low && last <= high)) return true;
  if ((first < low && last - low <= epsilon) || (last > high && high - first <= epsilon)) return false;
  piece.SetLimits(std::max(first, low), std::min(last, high));
  return true;
}

}

// Makes this form the part of `source` between two of its knots, which both need at least the
// multiplicity of the degree. The new knots and arrays are complete copies before a member
// changes.
void HyxMathNurbsMultiForm::TakeArcs(const HyxMathNurbsMultiForm& source, int firstKnot, int lastKnot) {
  const HyxKnotVector& knots = *source._KnotVector;
  std::vector<int> multiplicities(knots.Multiplicities().begin() + firstKnot,
                                  knots.Multiplicities().begin() + lastKnot + 1);
  // An open form has multiplicity degree + 1 at its ends. For degree 3, cut knots with 3 and 3
  // become 4 and 4, which gives 4 + 4 - 4 = 4 control points for a single arc.
  multiplicities.front() = knots.GetDegree() + 1;
  multiplicities.back() = knots.GetDegree() + 1;
  HyxKnotVector kept = Refilled(knots, false, knots.Knots().subspan(firstKnot, multiplicities.size()), multiplicities);

  const size_t begin = source.Position(knots.GetFlatKnots().firstVertex[firstKnot] + 1, 1);
  const size_t count = static_cast<size_t>(kept.GetNumberOfControlPoints()) * source._NumberOfForms;
  const auto slice = [&]<class T>(const std::vector<T>& all) {
    return all.empty() ? all : std::vector<T>(all.begin() + begin, all.begin() + begin + count);
  };
  SetNewControlPoints(std::move(kept), slice(source._ControlPoints), slice(source._Weights));
  _Dimension = source._Dimension;
  _NumberOfForms = source._NumberOfForms;
}

HyxMathNurbsMultiForm HyxMathNurbsMultiForm::Opened() const {
  HyxMathNurbsMultiForm open(*this);
  const HyxKnotVector& knots = RequiredKnotVector();
  if (knots.IsPeriodic()) open.KnotInsertion(knots.Knots().front(), knots.GetDegree() + 1, 0);
  return open;
}

void HyxMathNurbsMultiForm::TakeShape(HyxMathNurbsMultiForm&& other) noexcept {
  SetNewControlPoints(std::move(*other._KnotVector), std::move(other._ControlPoints), std::move(other._Weights));
}

void HyxMathNurbsMultiForm::Invert() {
  const HyxKnotVector& vector = RequiredKnotVector();
  const auto old = vector.Knots();
  const int last = vector.GetNumberOfArcs();
  // The newer rule measures each knot from the first one. Under the older rule the rounding of all arcs adds up.
  const bool isFromFirstKnot = HasLevel(HyxQelVersionLevel_NurbsMultiForm_UpdateFromFirstKnot);
  // Knots 0, 1, 3 become 0, 2, 3: the arcs change order while the range stays.
  std::vector<double> knots = {old[0]};
  for (int i = last - 1; i >= 0; --i)
    knots.push_back(isFromFirstKnot ? old[0] + (old[last] - old[i]) : knots.back() + (old[i + 1] - old[i]));
  HyxKnotVector reversed =
      Refilled(vector, vector.IsPeriodic(), knots, {vector.Multiplicities().rbegin(), vector.Multiplicities().rend()});
  reversed.SetRightIndexOffset(_IndexOffset);

  // The last control point of the last arc comes first; in a periodic form that is one of the first ones.
  const int count = vector.GetNumberOfControlPoints();
  // With degree 3 and an end multiplicity of 4 this is 0, and nothing rotates. A periodic end of
  // multiplicity 1 gives 3 if there are more than 3 points: points 1 to 3 go to the back, so that
  // point 3 comes first after the reversal.
  const int wrapped = (vector.GetDegree() + 1 - vector.Multiplicities().back()) % count;
  const auto reverse = [&](auto& values) {
    if (values.empty()) return;
    std::rotate(values.begin(), values.begin() + Position(wrapped + 1, 1), values.end());
    for (int i = 1; i <= count / 2; ++i)
      std::swap_ranges(&values[Position(i, 1)], &values[Position(i + 1, 1)], &values[Position(count + 1 - i, 1)]);
  };
  reverse(_ControlPoints);
  reverse(_Weights);

  if (_IsLimited) {
    // Mirroring turns the lower limit into the upper one, so they are swapped first. In the range
    // 0 to 3, limits 0.5 and 1 become 2 and 2.5.
    std::swap(_Limits[0], _Limits[1]);
    for (double& limit : _Limits) limit = old[last] - limit + old[0];
  }
  // The offsets of both ends change places. `vector` refers to the knot vector of this form, so it
  // must be read before the assignment below.
  _IndexOffset = vector.GetRightIndexOffset();
  _KnotVector = std::move(reversed);
}

// Cuts the form down to the range between two parameters, given in either order. It refines an
// opened copy, so a refusal or a failed insertion leaves this form as it was.
void HyxMathNurbsMultiForm::ActiveSplit(const double* ends, double tolerance) {
  const HyxKnotVector& knots = RequiredKnotVector();
  const double first = knots.Knots().front(), last = knots.Knots().back();
  const auto [low, high] = std::minmax(HyxRequired(ends), ends[1]);
  const auto cutAt = [&](double end) {
    const double cut = Snapped(knots, end, *_Tolerance);
    // The range is tested after snapping, so an end just outside still counts as the end knot.
    // Being finite is asked of `end` itself, since `cut` may already be a knot.
    const bool isWithinKnots = std::isfinite(end) && cut >= first && cut <= last;
    if (!isWithinKnots) HyxRefuseParameter(end, knots.Knots());
    return cut;
  };
  const double cuts[] = {cutAt(low), cutAt(high)};
  if (cuts[0] == first && cuts[1] == last) {
    // The whole range needs no cut, but a periodic form is still opened. RemovePeriodicity relies
    // on this.
    if (knots.IsPeriodic()) TakeShape(Opened());
    return;
  }
  if (cuts[1] - cuts[0] <= _Tolerance->KnotEpsilon(high)) RefuseEmptyRange(low, high);

  HyxMathNurbsMultiForm refined = Opened();
  const int multiplicities[] = {knots.GetDegree(), knots.GetDegree()};
  if (HasLevel(HyxQelVersionLevel_HyxMathNurbsMultiForm_ActiveSplitSymmetry))
    refined.MultipleKnotInsertion(cuts, multiplicities, 2, tolerance);
  else
    for (const double cut : cuts) refined.KnotInsertion(cut, multiplicities[0], tolerance);

  const HyxKnotVector& finer = *refined._KnotVector;
  const int firstKnot = CutKnot(finer, cuts[0], *_Tolerance);
  const int lastKnot = CutKnot(finer, cuts[1], *_Tolerance);
  if (lastKnot <= firstKnot) RefuseEmptyRange(low, high);
  TakeArcs(refined, firstKnot, lastKnot);

  // TakeArcs has replaced this form's own vector, so the arcs are counted in `finer`. Each offset
  // shrinks by what is cut off on its side, down to 0: with 6 arcs, lastKnot 4 and a right offset
  // of 3, 3 - (6 - 4) = 1 remains.
  _KnotVector->SetRightIndexOffset(std::max(finer.GetRightIndexOffset() - (finer.GetNumberOfArcs() - lastKnot), 0));
  _IndexOffset = std::max(_IndexOffset - firstKnot, 0);
  if (_IsLimited) {
    _Limits[0] = std::max(_Limits[0], cuts[0]);
    _Limits[1] = std::min(_Limits[1], cuts[1]);
  }
}

void HyxMathNurbsMultiForm::ChangeParametricSpace(double first, double last) {
  const HyxKnotVector& vector = RequiredKnotVector();
  const double oldFirst = vector.Knots().front(), oldLast = vector.Knots().back();
  const double epsilon = _Tolerance->AbsoluteEpsilon();
  if (std::abs(oldFirst - first) < epsilon && std::abs(oldLast - last) < epsilon) return;

  const double scale = (last - first) / (oldLast - oldFirst);
  // The old end maps to `last` exactly, where a rounded product might miss it. From 0 to 2 onto 10
  // to 14 the scale is 2, and 0.5 becomes 11. It reads plain numbers, so it still serves the
  // limits after the vector is replaced.
  const auto mapped = [&](double t) { return t == oldLast ? last : (t - oldFirst) * scale + first; };
  std::vector<double> knots(vector.Knots().size());
  std::ranges::transform(vector.Knots(), knots.begin(), mapped);
  _KnotVector =
      Refilled(vector, vector.IsPeriodic(), knots, {vector.Multiplicities().begin(), vector.Multiplicities().end()});
  if (_IsLimited) std::ranges::transform(_Limits, _Limits, mapped);
}

// Cuts the form at increasing parameters and returns the pieces in order. The form itself keeps
// its range, but takes over the knots that were inserted for the cuts.
std::vector<HyxMathNurbsMultiForm> HyxMathNurbsMultiForm::CutAt(const double* parameters, int count) {
  const HyxKnotVector& knots = RequiredKnotVector();
  const double first = knots.Knots().front(), last = knots.Knots().back();
  if (!parameters) HyxQelnull();
  if (count < 1) Refuse();
  std::vector<double> cuts;
  for (int i = 0; i < count; ++i) {
    const bool isWithinKnots = parameters[i] >= first && parameters[i] <= last;
    const bool increases = i == 0 || parameters[i] - parameters[i - 1] > _Tolerance->AbsoluteEpsilon();
    if (!isWithinKnots || !increases) HyxRefuseParameter(parameters[i], knots.Knots());
    const double cut = Snapped(knots, parameters[i], *_Tolerance);
    // A cut at either end would leave an empty piece and is dropped. For knots 0 to 4 and
    // parameters 0, 1, 4 only 1 remains, which gives two pieces, 0 to 1 and 1 to 4.
    if (cut < last && cut - (cuts.empty() ? first : cuts.back()) > _Tolerance->KnotEpsilon(cut)) cuts.push_back(cut);
  }

  HyxMathNurbsMultiForm refined(*this);
  const std::vector<int> multiplicities(cuts.size(), knots.GetDegree());
  if (!cuts.empty())
    refined.MultipleKnotInsertion(cuts.data(), multiplicities.data(), static_cast<int>(cuts.size()), 0);
  std::optional<HyxMathNurbsMultiForm> opened;
  if (knots.IsPeriodic()) opened.emplace(refined.Opened());
  const HyxMathNurbsMultiForm& open = opened ? *opened : refined;

  std::vector<HyxMathNurbsMultiForm> pieces;
  cuts.push_back(last);
  pieces.reserve(cuts.size());
  int firstKnot = 0;
  for (const double cut : cuts) {
    const int lastKnot = CutKnot(*open._KnotVector, cut, *_Tolerance);
    HyxMathNurbsMultiForm& piece = pieces.emplace_back(GetSoftwareConfiguration(), *_Tolerance);
    piece.TakeArcs(open, firstKnot, lastKnot);
    firstKnot = lastKnot;
    if (_IsLimited && !LimitPiece(piece, _Limits[0], _Limits[1], _Tolerance->ParametricEpsilon()))
      piece._IsLimited = OutsideLimits;
  }

  // This comes last, so that a failure while making the pieces leaves the form unchanged. It also
  // ends the use of `open`, which may refer to `refined`.
  TakeShape(std::move(refined));
  return pieces;
}

HyxMathNurbsMultiForm** HyxMathNurbsMultiForm::Explode(const double* parameters, int count) {
  // The array has count + 1 entries even if CutAt has dropped cuts, so the last ones can be null.
  return HyxHandOutAs<HyxMathNurbsMultiForm>(CutAt(parameters, count), count + size_t{1});
}

void HyxMathNurbsMultiForm::RemovePeriodicity() {
  const auto knots = RequiredKnotVector().Knots();
  // The ends are copied, because ActiveSplit may replace the vector that `knots` views. Given the
  // form's own ends, it opens a periodic form and leaves any other alone.
  const double ends[] = {knots.front(), knots.back()};
  ActiveSplit(ends, 0);
}

// Knot removal.
#include "../SplineMethods/HyxRefinement.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxQelVersionLevel.h"
#include "HyxTalvexError.h"
#include <algorithm>
#include <cfloat>
#include <numeric>
#include <utility>

namespace {

using Error = HyxTalvexInputError;

// Curves don't need a knot if their points come back to within this share of the largest one.
constexpr double roundingShare = 256 * DBL_EPSILON;

// Takes one reduction for each knot and raises an input error before a caller subtracts anything.
// Ends that are not periodic must have 0.
void CheckReductions(const HyxKnotVector& vector, const unsigned* reductions) {
  const auto multiplicities = vector.Multiplicities();
  const size_t last = multiplicities.size() - 1;
  if (!vector.IsPeriodic() && (reductions[0] || reductions[last]))
    Error::Raise(Error::InvalidInputNonPeriodicMultiplicities, vector.GetDegree() + 1);
  for (size_t i = 0; i <= last; ++i) {
    // The ends keep one copy: without them the period would be another one.
    const int most = multiplicities[i] - (i == 0 || i == last);
    // Comparing as unsigned also rejects huge counts. A periodic end of multiplicity 3 allows 2,
    // an inner knot of multiplicity 3 allows 3.
    if (reductions[i] > static_cast<unsigned>(most)) {
      Error::Raise(Error::InvalidInputValueBeetweenI, "Reductions in HyxMathNurbsMultiForm::ReduceMultiplicities", 0,
                   most);
    }
  }
}

// Undoes the insertions of one inner knot of clamped curves with these flat knots, each by solving its equations from
// the left and dropping the last of them. Answers nothing if an equation gives its unknown a share below the guard.
std::optional<HyxPolygons> RemoveFromLeft(HyxPolygons polygons, size_t formCount, std::vector<double> flat,
                                          const HyxRefinement& spaces, size_t knot, double guard) {
  auto& [points, weights] = polygons;
  // The number of flat knots before this one, so also the index of its first copy. As the start is
  // clamped, it is at least degree + 1, and row - 1 below is a valid row.
  const int firstCopy = std::accumulate(spaces.fine.begin(), spaces.fine.begin() + knot, 0);
  const int degree = spaces.degree;

  for (int left = spaces.fine[knot] - 1; left >= spaces.coarse[knot]; --left) {
    flat.erase(flat.begin() + firstCopy);
    // Rows must ascend, since each one needs the solved row before it. With degree 3 and flat
    // knots 0000 11 2222, removing one copy gives firstCopy 4 and left 1, so rows 2 and 3 are
    // solved and row 4 is dropped.
    for (int row = firstCopy + left - degree; row < firstCopy; ++row) {
      // Insertion made new = (1 - share) * before + share * old. In the example, row 2 has share
      // (1 - 0) / (2 - 0) = 1/2, so its step from the point before is doubled.
      const double share = (spaces.knots[knot] - flat[row]) / (flat[row + degree] - flat[row]);
      if (share < guard) return std::nullopt;
      for (size_t i = row * formCount; i < (row + 1) * formCount; ++i) {
        const size_t before = i - formCount;
        double stretch = 1 / share;
        if (!weights.empty()) {
          // Points are stored divided by their weights, so the step is rescaled by old weight over
          // new. Weights 1 and 2 with share 1/2 give weight 3 and stretch 2 * 2 / 3 = 4/3. The old
          // weight must be read before it is overwritten.
          const double weight = weights[before] + (weights[i] - weights[before]) * stretch;
          stretch *= weights[i] / weight;
          weights[i] = weight;
        }
        points[i] = points[before] + (points[i] - points[before]) * stretch;
      }
    }
    const auto dropRow = [&](auto& values) {
      values.erase(values.begin() + firstCopy * formCount, values.begin() + (firstCopy + 1) * formCount);
    };
    dropRow(points);
    if (!weights.empty()) dropRow(weights);
  }
  return polygons;
}

bool HasPointAtInfinity(const HyxPolygons& polygons) { return std::ranges::count(polygons.weights, 0.0) > 0; }

}

// Does nothing if a matching knot has fewer copies than asked for. Negative counts become 0.
void HyxMathNurbsMultiForm::NaturalKnotRemoval(double knot, int removals) {
  const HyxKnotVector& vector = RequiredKnotVector();
  removals = std::max(removals, 0);
  if (!HasLevel(HyxQelVersionLevel_NurbsMultiForm_RemovalViaMatrix)) return RemoveKnotFromLeft(knot, removals);
  // With NaN or infinity the epsilon below would be NaN or infinite too, and the comparison would
  // let every knot match.
  if (!std::isfinite(knot)) return;

  const auto knots = vector.Knots();
  std::vector<unsigned> reductions(knots.size());
  for (size_t i = 0; i < knots.size(); ++i) {
    const double epsilon = (std::max(std::abs(knot), std::abs(knots[i])) + 1) * HyxTolerance::RelativeEpsilon();
    if (std::abs(knots[i] - knot) > epsilon) continue;
    if (removals > vector.Multiplicities()[i]) return;
    reductions[i] = removals;
  }
  if (vector.IsPeriodic()) {
    // Both ends of a periodic vector are the same seam, so a match at one must reduce the other
    // equally.
    const unsigned atSeam = std::max(reductions.front(), reductions.back());
    reductions.front() = atSeam;
    reductions.back() = atSeam;
  }
  ReduceMultiplicities(reductions.data());
}

void HyxMathNurbsMultiForm::RemoveKnotFromLeft(double knot, int removals) {
  const auto knots = _KnotVector->Knots();
  const double epsilon = _Tolerance->KnotEpsilon(knot);
  const size_t found =
      std::ranges::find_if(knots, [&](double value) { return std::abs(value - knot) < epsilon; }) - knots.begin();
  // A knot that isn't found has the index knots.size(), so this also guards the multiplicity
  // lookup below.
  if (found == 0 || found >= knots.size() - 1) Refuse();
  if (removals > _KnotVector->Multiplicities()[found]) return;

  // The index found is used on the opened copy too, which relies on opening to keep the knots'
  // numbering.
  const HyxMathNurbsMultiForm open = Opened();
  const HyxPolygons clamped{open._ControlPoints, open._Weights};
  HyxRefinement spaces(*open._KnotVector);
  spaces.coarse[found] -= removals;
  const double guard =
      HasLevel(HyxQelVersionLevel_Sweep_XScaleEra62) ? HyxTolerance::RelativeEpsilon() : _Tolerance->AbsoluteEpsilon();
  // Works on a copy of the polygons, because the fit below needs the unsolved ones.
  std::optional<HyxPolygons> polygons =
      RemoveFromLeft(clamped, _NumberOfForms, open._KnotVector->GetFlatKnots().values, spaces, found, guard);
  if (!polygons) Refuse();

  // Where the curves don't need the knot, least squares have the same solution, and don't magnify rounding from one
  // equation to the next.
  std::optional<HyxPolygons> fit =
      spaces.CoarsenWithin(roundingShare, {clamped.points, clamped.weights, _NumberOfForms});
  if (fit) polygons = std::move(fit);
  if (HasPointAtInfinity(*polygons)) Refuse();
  SetNewControlPoints(spaces.CoarseKnots(false, _KnotVector->GetTolerance()), std::move(polygons->points),
                      std::move(polygons->weights));
  if (spaces.coarse[found] == 0) _IndexOffset = 0;
}

// Handles all knots in one least squares step, and keeps a periodic vector periodic, unlike
// RemoveKnotFromLeft.
void HyxMathNurbsMultiForm::ReduceMultiplicities(const unsigned* reductions) {
  const HyxKnotVector& vector = RequiredKnotVector();
  CheckReductions(vector, &HyxRequired(reductions));
  HyxRefinement spaces(vector);
  for (size_t i = 0; i < spaces.coarse.size(); ++i) spaces.coarse[i] -= static_cast<int>(reductions[i]);

  HyxKnotVector reduced = spaces.CoarseKnots(vector.IsPeriodic(), vector.GetTolerance());
  std::optional<HyxPolygons> fit = spaces.Coarsen({_ControlPoints, _Weights, _NumberOfForms});
  // The form's own points and knots are replaced after this check, so a refusal leaves them as
  // they were.
  if (!fit || HasPointAtInfinity(*fit)) Refuse();
  SetNewControlPoints(std::move(reduced), std::move(fit->points), std::move(fit->weights));
}

/*
 * Brings the knots of two forms together so that the forms can be compared. HyxUnitedKnots merges
 * two knot vectors in one pass and tells which arcs differ. HyxCommonKnots holds target knots with
 * multiplicities, counts and places the control points on them, and gives the refinement that
 * carries a form there. Knots match within a tolerance, not exactly.
 */
#include "HyxCommonKnots.h"
#include <algorithm>
#include <numeric>

HyxUnitedKnots::HyxUnitedKnots(const HyxKnotVector& one, const HyxKnotVector& other) {
  const auto ones = one.Knots(), others = other.Knots();
  size_t i = 0, j = 0;
  while (i < ones.size() || j < others.size()) {
    // A list that has run out gives an infinite gap, so the other one is taken. For ones 0, 1, 2
    // and others 0, 2, the knot 1 has the gap -1 and gets the multiplicity 0 in `second`.
    const double gap = i == ones.size() ? HUGE_VAL : j == others.size() ? -HUGE_VAL : ones[i] - others[j];
    const double epsilon = i < ones.size() ? one.GetTolerance().KnotEpsilon(ones[i]) : 0;
    bool takesOne = gap <= epsilon, takesOther = gap >= -epsilon;
    if (takesOne && takesOther) {
      // Where arcs are shorter than the epsilon, several knots could match. The last one does, so the list increases.
      if (j + 1 < others.size() && others[j + 1] <= ones[i]) takesOne = false;
      else if (i + 1 < ones.size() && ones[i + 1] <= others[j]) takesOther = false;
    }
    knots.push_back(takesOne ? ones[i] : others[j]);
    first.push_back(takesOne ? one.Multiplicities()[i] : 0);
    second.push_back(takesOther ? other.Multiplicities()[j] : 0);
    i += takesOne;
    j += takesOther;
  }
}

std::vector<bool> HyxUnitedKnots::FindChangedArcs(int degree) const {
  const int count = static_cast<int>(knots.size());
  const auto isSameFrom = [&](int knot, int step) {
    int places = 0;
    for (; knot >= 0 && knot < count; knot += step) {
      // The smaller multiplicity counts before the two are compared, so a difference beyond degree
      // + 1 places doesn't matter: in degree 3, 4 against 5 is the same.
      places += std::min(first[knot], second[knot]);
      if (places > degree) return true;
      if (first[knot] != second[knot]) return false;
    }
    return false;
  };
  std::vector<bool> isChanged(count - 1);
  for (int arc = 0; arc + 1 < count; ++arc) isChanged[arc] = !isSameFrom(arc, -1) || !isSameFrom(arc + 1, 1);
  return isChanged;
}

int HyxCommonKnots::CountControlPoints() const {
  return std::accumulate(multiplicities.begin() + 1, multiplicities.end(), 0);
}

std::vector<double> HyxCommonKnots::PlacesOfControlPoints() const {
  std::vector<double> copies;
  for (size_t i = 0; i < knots.size(); ++i) copies.insert(copies.end(), multiplicities[i], knots[i]);
  const size_t count = CountControlPoints();
  std::vector<double> places(count);
  // In degree 3, the knots 0, 1, 2 with multiplicities 4, 1, 4 give 5 control points at 0, 0, 1,
  // 2, 2.
  for (size_t i = 0; i < count; ++i) places[i] = copies[std::min(i + (degree + 1) / 2, copies.size() - 1)];
  return places;
}

std::optional<HyxRefinement> HyxCommonKnots::RefinementOf(const HyxKnotVector& vector) const {
  if (vector.GetDegree() != degree) return std::nullopt;
  HyxRefinement refinement(degree);
  refinement.knots = knots;
  refinement.coarse.resize(knots.size());
  refinement.fine = multiplicities;
  size_t position = 0;
  for (size_t i = 0; i < vector.Knots().size(); ++i) {
    const double knot = vector.Knots()[i];
    const auto distanceTo = [&](size_t candidate) { return std::abs(knots[candidate] - knot); };
    while (position + 1 < knots.size() && distanceTo(position + 1) < distanceTo(position)) ++position;
    const bool isHeld = position < knots.size() && distanceTo(position) <= vector.GetTolerance().KnotEpsilon(knot) &&
                        multiplicities[position] >= vector.Multiplicities()[i];
    if (!isHeld) return std::nullopt;
    refinement.coarse[position] = vector.Multiplicities()[i];
    // A common knot can hold one knot of the form at most, so the next search starts behind it.
    ++position;
  }
  // The form must begin and end at the ends of the common knots; inner knots that it lacks keep
  // the multiplicity 0.
  if (refinement.coarse.front() == 0 || refinement.coarse.back() == 0) return std::nullopt;
  return refinement;
}

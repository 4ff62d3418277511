// The repeated knots of a knot vector, and the control points that lie along them.
#include "HyxArcBasis.h"
#include "HyxKnotDraft.h"
#include <cstdlib>
#include <numeric>

namespace {

using Error = HyxTalvexInputError;

[[noreturn, gnu::cold]] void RefuseMove() {
  Error::Raise({Error::InvalidInput, "GeoObInBeyondKnots"}, "iMove in  HyxKnotVector::MoveInExtendedKnotVector");
}

void CheckKnotIndex(int knot, int count) {
  if (knot < 0 || knot >= count)
    Error::Raise(Error::InvalidInputValueBeetweenI, "KnotIndex in  HyxKnotVector::MoveInExtendedKnotVector", 0,
                 count - 1);
}

// Those of each arc in turn.
std::vector<HyxFlatKnots::Share> SharesOf(const HyxFlatKnots& flat, int degree) {
  std::vector<HyxFlatKnots::Share> shares;
  shares.reserve(flat.firstVertex.size() * HyxFlatKnots::ShareCount(degree));
  for (const int vertex : flat.firstVertex) {
    // The flat knot at vertex + degree opens the arc, so start[0] and start[1] are the two ends of
    // the arc.
    const HyxSharesAmong among{&flat.values[vertex + degree], 0.0};
    const double length = among.start[1] - among.start[0];
    for (int level = 2; level <= degree; ++level)
      for (int i = 0; i < level; ++i) shares.push_back({among.ShareOf(level, i), length / among.Support(level, i)});
  }
  return shares;
}

// A place among the repeated knots. The knot counts from 0, its copies from 1.
struct Position {
  int knot, copy;
  long long knotsPassed = 0;   // on the way there
};

// Adds the move to the copy number, then carries the excess from knot to knot until the number
// fits. With multiplicities 3, 1, 3, four steps from knot 0, copy 1 give copy 5, then copy 2 of
// knot 1, then copy 1 of knot 2, with two knots passed.
Position Walk(const HyxKnotVector& vector, Position from, long long move) {
  const auto multiplicities = vector.Multiplicities();
  const int arcCount = vector.GetNumberOfArcs();
  CheckKnotIndex(from.knot, arcCount + 1);
  int knot = from.knot;
  long long copy = from.copy + move;
  long long knotsPassed = 0;

  // Of many periods only the last is walked: it tells whether the way ends on the first knot or on the last.
  const int period = vector.GetNumberOfControlPoints();
  if (vector.IsPeriodic() && std::abs(move) >= 2 * period) {
    // One whole period is left to walk besides the remainder. With a period of 4, a move of 11
    // skips one period and walks 7.
    const long long skipped = std::abs(move) / period - 1;
    copy -= (move > 0 ? skipped : -skipped) * period;
    knotsPassed = skipped * arcCount;
  }
  for (; move > 0 && copy > multiplicities[knot]; ++knotsPassed) {
    if (knot == arcCount && !vector.IsPeriodic()) RefuseMove();
    copy -= multiplicities[knot];
    // The last knot of a period is the first of the next, so the way goes on at knot 1 and does
    // not count those copies twice.
    knot = knot == arcCount ? 1 : knot + 1;
  }
  for (; move < 0 && copy < 1; ++knotsPassed) {
    if (knot == 0 && !vector.IsPeriodic()) RefuseMove();
    knot = knot == 0 ? arcCount - 1 : knot - 1;
    copy += multiplicities[knot];
  }
  return {knot, static_cast<int>(copy), knotsPassed};
}

}

void HyxKnotVector::MoveInExtendedKnotVector(int& knot, int& copy, int move) const {
  const Position reached = Walk(*this, {knot, copy}, move);
  knot = reached.knot;
  copy = reached.copy;
}

// The mean of the inner knots of a vertex, as many as the degree. With degree 2 and flat knots 0 0
// 0 1 2 2 2, vertex 2 lies at (0 + 1) / 2 = 0.5. A periodic vector adds its length for each turn,
// and another vector refuses vertices outside its own.
double HyxKnotVector::ParameterAssociatedToVertexRank(int vertex) const {
  CheckKnotIndex(1, GetNumberOfKnots());
  const HyxFoldedIndex real(vertex - 1LL, _NbControlPoints);
  if (real.turns != 0 && !_IsPeriodic) RefuseMove();
  const double* const inner = &GetFlatKnots().values[real.index + 1];
  return std::accumulate(inner, inner + _Degree, 0.0) / _Degree +
         static_cast<double>(real.turns) * (Knots().back() - Knots().front());
}

void HyxKnotVector::FirstVertexForOneArc(int arc, int& vertex) const {
  const int arcCount = GetNumberOfArcs();
  const long long unrolled = arc - 1LL + _IndexOffset;
  const long long index = _IsPeriodic ? HyxFoldedIndex(unrolled, arcCount).index : std::max(unrolled, 0LL);
  // The index just past the last arc is accepted and gives the vertex behind the last control
  // point.
  if (index > arcCount) {
    Error::Raise(Error::InvalidInputValueBeetweenI, "ArcNum in HyxKnotVector::FirstVertexForOneArc", 1 - _IndexOffset,
                 arcCount - _IndexOffset);
  }
  vertex = 1 + (index == arcCount ? _NbControlPoints : GetFirstVertexOfArc(index));
}

void HyxKnotVector::ArcsDependingOnOneVertex(int vertex, int& firstArc, int& lastArc) const {
  // Vertex v has its support from flat position v - 1 on, and the first copy of knot 1 is at
  // position degree + 1. The difference is the move.
  const Position start = Walk(*this, {1, 1}, vertex - 2LL - _Degree);
  const Position end = Walk(*this, start, _Degree + 1);
  firstArc = start.knot + 1 - _IndexOffset;
  // Counting the knots passed, instead of taking end.knot, keeps lastArc from wrapping back when
  // the support crosses the end of a period.
  lastArc = start.knot + static_cast<int>(end.knotsPassed) - _IndexOffset;
}

int HyxKnotVector::VirtualToReal(int index) const {
  return _IsPeriodic ? HyxFoldedIndex(index, GetNumberOfArcs()).index : index;
}

int HyxKnotVector::VirtualToRealVertex(int index) const {
  return _IsPeriodic ? HyxFoldedIndex(index, _NbControlPoints).index : index;
}

const HyxFlatKnots& HyxKnotVector::MakeFlatKnots() const {
  if (Knots().empty()) HyxQelnull();
  const int arcCount = GetNumberOfArcs(), order = _Degree + 1, count = _NbControlPoints;
  auto flat = std::make_unique<HyxFlatKnots>();
  auto& [values, firstVertex, shares] = *flat;
  firstVertex.resize(arcCount);
  // The count includes the copies of one end, which are taken off to leave the inner ones. Each
  // end then gets degree + 1 places.
  values.resize(count - Multiplicities().back() + 2 * order);

  // The copies of the inner knots start at position degree + 1; those of the two ends fill the rest.
  int position = order;
  std::fill_n(values.begin(), order, Knots().front());
  firstVertex[0] = 0;
  for (int knot = 1; knot < arcCount; ++knot) {
    for (int copy = 0; copy < Multiplicities()[knot]; ++copy) {
      values[position] = Knots()[knot];
      ++position;
    }
    firstVertex[knot] = position - order;
  }
  std::fill_n(values.begin() + position, order, Knots().back());

  // Beyond the true copies of its ends, a periodic vector has the knots of other periods.
  const auto unroll = [&](int at) {
    // Reads only inner knots and true copies of the last knot, which are not overwritten here.
    // With degree 2 and single knots 0 1 2 3, the values 0 0 0 1 2 3 3 3 become -2 -1 0 1 2 3 4 5.
    const HyxFoldedIndex real(at - order, count);
    values[at] = values[order + real.index] + static_cast<double>(real.turns) * (Knots().back() - Knots().front());
  };
  for (int i = Multiplicities().front(); _IsPeriodic && i < order; ++i) {
    unroll(order - 1 - i);
    unroll(position + i);
  }

  // HyxKeptShares reads them, which serves the degrees that the compiler knows.
  const bool isKnownDegree = HyxWithDegree(_Degree, [](auto degree) { return !std::is_same_v<decltype(degree), int>; });
  if (isKnownDegree && !_HasBezierArcs) shares = SharesOf(*flat, _Degree);
  _FlatKnots = std::move(flat);
  return *_FlatKnots;
}

// The number of flat positions up to the last copy of the knot. It is 0 before the first knot.
int r_Knot_etendu(int knot, const int* multiplicities) {
  return knot < 0 ? 0 : std::accumulate(multiplicities, multiplicities + knot + 1, 0);
}

// The knot at a flat position that counts from 0. A position behind the last copy gives the first
// knot.
double Knot_etendu(int, int knotCount, const double* knots, const int* multiplicities, int position) {
  int end = 0;   // the position behind the last copy of the knot
  for (int knot = 0; knot < knotCount; ++knot) {
    end += multiplicities[knot];
    if (position < end) return knots[knot];
  }
  return knots[0];
}

// Here a knot takes one more value of j than it has copies. With multiplicities 3, 1, 3, j from 0
// to 3 gives 2, 4 and 5 give 3, and 6 to 9 give 6. Other values give the default.
int Calcul_r_pour_jpol(int byDefault, int knotCount, const int* multiplicities, int j) {
  if (j < 0) return byDefault;
  int end = 0;   // the position behind the last copy of the knot
  for (int knot = 0; knot < knotCount; ++knot) {
    end += multiplicities[knot];
    if (j <= end + knot) return end - 1;
  }
  return byDefault;
}

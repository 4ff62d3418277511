// The B-splines of a knot vector as polynomials, arc by arc, and their derivatives by the knots.
#include "HyxKnotBases.h"
#include "HyxArcBasis.h"
#include "HyxKnotDraft.h"
#include "HyxMathPolynomX.h"
#include <functional>

namespace {

using Error = HyxTalvexInputError;

// A number with its derivative by one knot.
struct Varying {
  // Converts implicitly, so a plain number enters a calculation as a constant, with derivative 0.
  Varying(double value = 0, double derivative = 0) : value(value), derivative(derivative) {}

  friend Varying operator+(Varying a, Varying b) { return {a.value + b.value, a.derivative + b.derivative}; }
  friend Varying operator-(Varying a, Varying b) { return {a.value - b.value, a.derivative - b.derivative}; }
  friend Varying operator*(Varying a, Varying b) {
    return {a.value * b.value, a.derivative * b.value + a.value * b.derivative};
  }
  friend Varying operator/(Varying a, Varying b) {
    // The quotient rule, reusing the quotient. For 6 / 2 where both grow at rate 1, the value is 3
    // and the derivative (1 - 3 * 1) / 2 = -1.
    return {a.value / b.value, (a.derivative - a.value / b.value * b.derivative) / b.value};
  }

  double value, derivative;
};

// Gives a polynomial Taylor's coefficients of B-spline i, or of one part of it. The basis has all derivatives, taken at
// the origin.
template <class Basis, class Part = std::identity>
void Expand(const Basis& basis, int i, double origin, HyxMathPolynomX& polynomial, Part part = {}) {
  std::vector<double> coefficients(basis.GetDegree() + 1);
  double factorial = 1;
  for (int power = 0; power <= basis.GetDegree(); ++power) {
    // Taylor's coefficient is the derivative divided by the factorial of its order: a third
    // derivative of 12 gives 12 / 6 = 2. For a Varying, part picks the value or its derivative by
    // the knot.
    coefficients[power] = std::invoke(part, basis[power][i]) / factorial;
    factorial *= power + 1;
  }
  polynomial.SetCoefficients(basis.GetDegree(), coefficients.data());
  polynomial.SetOrigin(origin);
}

void CopyBasis(const HyxMathPolynomX* const* basis, int degree, HyxMathPolynomX** copies) {
  if (!copies) HyxQelnull();
  for (int i = 0; i <= degree; ++i) {
    // Polynomials that the caller already has are overwritten, and null entries get new ones,
    // which then belong to the caller. Each entry must therefore be null or valid on entry.
    if (copies[i]) *copies[i] = *basis[i];
    else copies[i] = new HyxMathPolynomX(*basis[i]);
  }
}

int ArcIndex(const HyxKnotVector& vector, int arc) {
  // Callers number the arcs from 1 - offset. With offset 2 and 5 arcs, the numbers run from -1 to
  // 3, and arc 1 has index 2. A periodic vector takes any number and folds it.
  const int first = 1 - vector.GetIndexOffset();
  const int last = first + vector.GetNumberOfArcs() - 1;
  if (!vector.IsPeriodic() && (arc < first || arc > last)) {
    Error::Raise(Error::InvalidInputValueBeetweenI, "ArcNum in HyxKnotVector::GetPolynomialBasisForOneArc", first,
                 last);
  }
  // Subtracts in long long, so that an extreme arc number cannot overflow before the fold.
  return HyxFoldedIndex(0LL + arc - first, vector.GetNumberOfArcs()).index;
}

// A knot that shapes an arc.
struct Block {
  int knot;
  int firstCopy, endOfCopies;     // among the 2 * degree repeated knots around the arc
  int firstSpline, splineCount;   // those of the arc that move with it
};

// The blocks of the chosen knots that shape an arc, from left to right.
std::vector<Block> BlocksOf(const HyxKnotVector& vector, int arc, const int* knotFlags) {
  // Walks outwards from both ends of the arc until each side has passed `degree` repeated knots,
  // the only ones that shape its B-splines. The further out a knot lies, the fewer splines it
  // moves. With degree 3 and simple knots, those on the right move 4, 3 and 2 splines, starting at
  // 0, 1 and 2.
  const int degree = vector.GetDegree(), lastKnot = vector.GetNumberOfArcs();
  // Without flags, only the inner knots vary, which leaves out the seam of a periodic vector too.
  const auto isVariable = [&](int knot) { return knotFlags ? knotFlags[knot] != 0 : knot > 0 && knot < lastKnot; };
  const auto copiesOf = [&](int knot, int passed) {
    const bool isEnd = !vector.IsPeriodic() && (knot == 0 || knot == lastKnot);
    // An end of a non-periodic vector takes all the copies still missing, so the walk stops there
    // and never wraps round.
    return isEnd ? degree - passed : std::min<int>(vector.Multiplicities()[knot], degree - passed);
  };
  std::vector<Block> blocks;
  // Knot 0 and the last knot are the same place on a periodic vector, so the step skips one of
  // them: with 5 arcs, knot 4 follows 0 here, and knot 1 follows 5 in the walk to the right.
  for (int knot = arc, passed = 0; passed < degree; knot = (knot == 0 ? lastKnot : knot) - 1) {
    const int copies = copiesOf(knot, passed);
    if (isVariable(knot)) blocks.push_back({knot, degree - passed - copies, degree - passed, 0, degree + 1 - passed});
    passed += copies;
  }
  // The walk to the left met the nearest knot first.
  std::ranges::reverse(blocks);
  for (int knot = arc + 1, passed = 0; passed < degree; knot = (knot == lastKnot ? 0 : knot) + 1) {
    const int copies = copiesOf(knot, passed);
    if (isVariable(knot))
      blocks.push_back({knot, degree + passed, degree + passed + copies, passed, degree + 1 - passed});
    passed += copies;
  }
  return blocks;
}

// Writes one part, values or derivatives, of the B-splines that the block names. Answers the first polynomial that it
// has not written.
HyxMathPolynomX* const* WriteBlock(const HyxKnotVector& vector, int arc, const Block& block, double Varying::*part,
                                   HyxMathPolynomX* const* polynomials) {
  const int degree = vector.GetDegree();
  const double middle = (vector.Knots()[arc] + vector.Knots()[arc + 1]) / 2;
  const HyxFlatKnots& flat = vector.GetFlatKnots();
  // The first `degree` of these knots end with the start of the arc, and the rest begin with its
  // end, which is how Block counts its copies.
  const double* const around = &flat.values[flat.firstVertex[arc] + 1];
  std::vector<Varying> knots(around, around + 2 * degree);
  // All copies of a knot move together, so each gets derivative 1, and the basis then carries the
  // derivative through its arithmetic.
  for (int copy = block.firstCopy; copy < block.endOfCopies; ++copy) knots[copy].derivative = 1;

  const Varying* const start = &knots[degree - 1];
  // The middle is a plain number, so it stays fixed while the knots move. On an arc from 2 to 4
  // the distance from the start is 1, with derivative -1 if the start itself moves.
  const HyxArcBasis basis(start, degree, middle - *start, degree);
  for (int i = 0; i < block.splineCount; ++i)
    Expand(basis, block.firstSpline + i, middle, HyxRequired(HyxRequired(polynomials + i)), part);
  // The blocks lie packed one after the other, so the next one starts here.
  return polynomials + block.splineCount;
}

}

HyxKnotBases::HyxKnotBases(int degree, int arcCount) : _order(degree + 1) {
  for (auto& polynomials : _polynomials) polynomials.resize(arcCount * _order);
  for (auto& isValid : _isValid) isValid.resize(arcCount);
}

HyxKnotBases::~HyxKnotBases() {
  for (const auto& polynomials : _polynomials)
    for (const HyxMathPolynomX* polynomial : polynomials) delete polynomial;
}

const HyxMathPolynomX* const* HyxKnotBases::OfArc(const HyxKnotVector& vector, int arc, Origin where) {
  HyxMathPolynomX** const basis = &_polynomials[where][arc * _order];
  // The pointers handed out stay the same after an invalidation; only the polynomials behind them
  // are filled again.
  if (_isValid[where][arc]) return basis;

  const int degree = vector.GetDegree();
  // Counted from the start of the arc, unlike the origin in WriteBlock: an arc from 2 to 6 has its
  // middle at 2.
  const double origin = where == InMiddle ? (vector.Knots()[arc + 1] - vector.Knots()[arc]) / 2 : 0;
  const HyxArcBasis atOrigin(vector.GetFlatKnots(), degree, arc, origin, degree);
  for (int i = 0; i <= degree; ++i) {
    if (!basis[i]) basis[i] = new HyxMathPolynomX(0, nullptr, origin);
    Expand(atOrigin, i, origin, *basis[i]);
  }
  // Set last, so that a failure halfway leaves the arc to be computed again.
  _isValid[where][arc] = true;
  return basis;
}

const HyxMathPolynomX* const* HyxKnotBases::OfAllArcs(const HyxKnotVector& vector, Origin where) {
  for (int arc = 0; arc < vector.GetNumberOfArcs(); ++arc) OfArc(vector, arc, where);
  // The polynomials of an arc start at arc * (degree + 1) in this array.
  return _polynomials[where].data();
}

void HyxKnotBases::InvalidateAll() {
  for (auto& isValid : _isValid) std::fill(isValid.begin(), isValid.end(), false);
}

size_t HyxKnotBases::GetMemoryBytes() const {
  // An estimate, which counts a short for each flag of both origins. Each polynomial's pointer is
  // counted too, even while it is null.
  size_t bytes = 2 * _isValid[AtStart].size() * sizeof(short);
  for (const auto& polynomials : _polynomials) {
    for (const HyxMathPolynomX* polynomial : polynomials)
      bytes += sizeof(void*) + (polynomial ? polynomial->GetEstimatedMemoryBytes() : 0);
  }
  return bytes;
}

const HyxMathPolynomX* const* HyxKnotVector::GetPolynomialBasisForOneArc(int arc) const {
  // The answer points into the bases that this vector keeps, so the caller must not delete it.
  const int index = ArcIndex(*this, arc);
  return Bases().OfArc(*this, index, HyxKnotBases::AtStart);
}

const HyxMathPolynomX* const* HyxKnotVector::GetShiftedPolynomialBasisForOneArc(int arc) const {
  const int index = ArcIndex(*this, arc);
  return Bases().OfArc(*this, index, HyxKnotBases::InMiddle);
}

const HyxMathPolynomX* const* HyxKnotVector::GetPolynomialBasisForAllArcs() const {
  return Bases().OfAllArcs(*this, HyxKnotBases::AtStart);
}

const HyxMathPolynomX* const* HyxKnotVector::GetShiftedPolynomialBasisForAllArcs() const {
  return Bases().OfAllArcs(*this, HyxKnotBases::InMiddle);
}

void HyxKnotVector::PolynomialBasisForOneArc(int arc, HyxMathPolynomX** basis) const {
  CopyBasis(GetPolynomialBasisForOneArc(arc), _Degree, basis);
}

void HyxKnotVector::PolynomialBasisForAllArcs(HyxMathPolynomX** const* bases) const {
  if (!bases) HyxQelnull();
  // Turns the index back into the caller's numbering, the reverse of ArcIndex.
  for (int arc = 0; arc < GetNumberOfArcs(); ++arc) PolynomialBasisForOneArc(arc + 1 - _IndexOffset, bases[arc]);
}

void HyxKnotVector::SizeOfDiffByKnots(int& blockCount, int& polynomialCount, const int* knotFlags,
                                      const int* arcFlags) const {
  // Gives the sizes of the arrays that PolynomialsDiffByKnots fills, if both get the same flags. A
  // non-periodic vector of degree 2 with two arcs and a simple middle knot has one block of 3
  // splines on each arc, so 2 blocks and 6 polynomials.
  blockCount = 0;
  polynomialCount = 0;
  for (int arc = 0; arc < GetNumberOfArcs(); ++arc) {
    if (arcFlags && !arcFlags[arc]) continue;
    for (const Block& block : BlocksOf(*this, arc, knotFlags)) {
      ++blockCount;
      polynomialCount += block.splineCount;
    }
  }
}

void HyxKnotVector::PolynomialsDiffByKnots(HyxMathPolynomX* const* derivatives, int* blocksOfArc, int* knotOfBlock,
                                           int* polynomialsOfBlock, int* firstVertexOfBlock, const int* knotFlags,
                                           const int* arcFlags, HyxMathPolynomX* const* basis, double*) const {
  // With no copies to move, WriteBlock computes the plain basis of the arc.
  const Block allSplines = {.knot = 0, .firstCopy = 0, .endOfCopies = 0, .firstSpline = 0, .splineCount = _Degree + 1};
  int blocksWritten = 0;
  for (int arc = 0; arc < GetNumberOfArcs(); ++arc) {
    // This array has an entry for every arc, 0 for those left out; the other arrays advance only
    // with what is written.
    blocksOfArc[arc] = 0;
    if (arcFlags && !arcFlags[arc]) continue;
    // Moves on only for arcs that are not left out, so the values are packed as well. The
    // polynomials must already exist, here and in derivatives, since WriteBlock fills them in
    // place.
    if (basis) basis = WriteBlock(*this, arc, allSplines, &Varying::value, basis);
    for (const Block& block : BlocksOf(*this, arc, knotFlags)) {
      ++blocksOfArc[arc];
      knotOfBlock[blocksWritten] = block.knot;
      polynomialsOfBlock[blocksWritten] = block.splineCount;
      firstVertexOfBlock[blocksWritten] = GetFlatKnots().firstVertex[arc] + block.firstSpline;
      ++blocksWritten;
      derivatives = WriteBlock(*this, arc, block, &Varying::derivative, derivatives);
    }
  }
}

HyxKnotBases& HyxKnotVector::Bases() const {
  if (Knots().empty()) HyxQelnull();
  // Made at the first request, for the degree and arc count of that moment. Its arrays never
  // change size, so new values of either need a new object.
  if (!_Bases) _Bases = std::make_unique<HyxKnotBases>(_Degree, GetNumberOfArcs());
  return *_Bases;
}

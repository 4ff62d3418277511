// The B-splines of a knot vector as polynomials, arc by arc, and their derivatives by the knots.
#include "HyxKnotBases.h"
#include "HyxKnotDraft.h"
#include "HyxMathPolynomX.h"

namespace {

using Error = HyxTalvexInputError;

// A number with its derivative by one knot.
struct Varying {
  Varying operator+(const Varying& b) const { return {value + b.value, derivative + b.derivative}; }
  Varying operator-(const Varying& b) const { return {value - b.value, derivative - b.derivative}; }
  Varying operator*(const Varying& b) const { return {value * b.value, derivative * b.value + value * b.derivative}; }
  // The quotient rule, using the quotient itself: with values 6 and 2 and both derivatives 1 it
  // gives (1 - 3 * 1) / 2 = -1.
  Varying operator/(const Varying& b) const { return {value / b.value, (derivative - value / b.value * b.derivative) / b.value}; }

  // A number given by its value alone has the derivative 0 and so counts as constant.
  double value = 0, derivative = 0;
};

// The 2 * degree repeated knots that shape an arc, half of them on either side.
std::span<const double> KnotsAround(const HyxKnotVector& vector, int arc) {
  const HyxFlatKnots& flat = vector.GetFlatKnots();
  // Entry degree - 1 is the last copy of the knot where the arc starts, entry degree the first
  // copy of the one where it ends. Degree 2 with knots 0, 1, 2 and multiplicities 3, 1, 3 gives 0,
  // 0, 1, 2 for arc 0. The span points into the flat knots of the vector and must not outlive
  // them.
  return std::span(flat.values).subspan(flat.firstVertex[arc] + 1, 2 * vector.GetDegree());
}

// The recurrence of Cox and de Boor on polynomials. Given the knots around an arc, measured from an origin, `rows` gets the degree + 1
// coefficients of each B-spline in powers of the distance from that origin.
template <class Number> void ExpandBasis(size_t degree, const Number* knots, Number* rows) {
  const size_t order = degree + 1;
  std::fill_n(rows, order * order, Number{});
  rows[0] = Number{1};
  // The rows run downwards because each one adds to the next, whose old content must have been
  // used by then. The divisor b - a is at least the length of the arc, as a lies at or before its
  // start and b at or after its end.
  for (size_t level = 1; level <= degree; ++level)
    for (size_t row = level; row-- > 0;) {
      // B-spline B of the level before gives B * (b - x) / (b - a) to its own row, and B * (x - a) / (b - a) to the next.
      const Number a = knots[degree - level + row], b = knots[degree + row];
      Number *const own = rows + row * order, *const next = own + order;
      Number lower{};
      for (size_t power = 0; power <= level; ++power) {
        const Number share = own[power] / (b - a);
        // A factor x raises the share of the power below by one, hence `lower`. For degree 1 and
        // the knots 0 and 1 the rows become 1, -1 and 0, 1, which are 1 - x and x.
        own[power] = b * share - lower;
        next[power] = next[power] + (lower - a * share);
        lower = share;
      }
    }
}

void SetPolynomial(HyxMathPolynomX* polynomial, int degree, const double* coefficients, double origin) {
  HyxRequired(polynomial).SetCoefficients(degree, coefficients);
  polynomial->SetOrigin(origin);
}

void CopyBasis(const HyxMathPolynomX* const* basis, int degree, HyxMathPolynomX** copies) {
  if (!copies) HyxQelnull();
  // An existing polynomial is overwritten. A null entry gets a new one, which is left to the
  // caller.
  for (int i = 0; i <= degree; ++i)
    if (copies[i]) *copies[i] = *basis[i];
    else copies[i] = new HyxMathPolynomX(*basis[i]);
}

int ArcIndex(const HyxKnotVector& vector, int arc) {
  // Three arcs are numbered 1 to 3 with index offset 0, and 0 to 2 with index offset 1.
  const int first = 1 - vector.GetIndexOffset(), last = first + vector.GetNumberOfArcs() - 1;
  if (!vector.IsPeriodic() && (arc < first || arc > last))
    Error::Raise(Error::InvalidInputValueBeetweenI, "ArcNum in HyxKnotVector::GetPolynomialBasisForOneArc", first, last);
  return HyxFoldedIndex(0LL + arc - first, vector.GetNumberOfArcs()).index;
}

// A knot that shapes an arc.
struct Block {
  int knot;
  int firstCopy, endOfCopies;     // among the knots around the arc
  int firstSpline, splineCount;   // those of the arc that move with it
};

// From left to right.
std::vector<Block> BlocksOf(const HyxKnotVector& vector, int arc, const int* knotFlags) {
  const int degree = vector.GetDegree(), lastKnot = vector.GetNumberOfArcs();
  // Without flags just the inner knots vary.
  const auto isVariable = [&](int knot) { return knotFlags ? knotFlags[knot] != 0 : knot > 0 && knot < lastKnot; };
  const auto copiesOf = [&](int knot, int passed) {
    const bool isEnd = !vector.IsPeriodic() && (knot == 0 || knot == lastKnot);
    // An end of a vector that isn't periodic fills all places that are left, so the walk stops
    // there instead of leaving the vector.
    return isEnd ? degree - passed : std::min<int>(vector.Multiplicities()[knot], degree - passed);
  };
  std::vector<Block> blocks;
  // Walks outwards from the arc until degree copies are passed. Each copy in between costs one
  // B-spline at the far end: with degree 3 and single knots, the nearest knot moves splines 0 to 3
  // and the next one 0 to 2. In a periodic vector knot 0 and the last knot are the same place, so
  // the step from 0 leads to the knot before the last.
  for (int knot = arc, passed = 0; passed < degree; knot = (knot == 0 ? lastKnot : knot) - 1) {
    const int copies = copiesOf(knot, passed);
    if (isVariable(knot)) blocks.push_back({knot, degree - passed - copies, degree - passed, 0, degree + 1 - passed});
    passed += copies;
  }
  // The walk found the left blocks nearest first. Those on the right come in order by themselves.
  std::ranges::reverse(blocks);
  // On this side the splines drop out at the front: with degree 3 and single knots, the second
  // knot moves splines 1 to 3.
  for (int knot = arc + 1, passed = 0; passed < degree; knot = (knot == lastKnot ? 0 : knot) + 1) {
    const int copies = copiesOf(knot, passed);
    if (isVariable(knot)) blocks.push_back({knot, degree + passed, degree + passed + copies, passed, degree + 1 - passed});
    passed += copies;
  }
  return blocks;
}

// Writes one part, values or derivatives, of the B-splines that the block names. Answers the first polynomial that is left.
HyxMathPolynomX* const* WriteBlock(const HyxKnotVector& vector, int arc, const Block& block, double Varying::*part, HyxMathPolynomX* const* polynomials) {
  const int degree = vector.GetDegree();
  const size_t order = degree + 1;
  // This origin is a place on the parameter axis, whereas OfArc counts its origin from the start
  // of the arc: for an arc from 2 to 6 it is 4 here and 2 there. It is a plain number, so the
  // derivatives treat it as fixed even when a knot next to it moves.
  const double middle = (vector.Knots()[arc] + vector.Knots()[arc + 1]) / 2;
  std::vector<Varying> knots, rows(order * order);
  for (const double knot : KnotsAround(vector, arc)) knots.push_back({knot - middle});
  // All copies of a knot move together, so the derivative is that by the knot and not by one of
  // its copies.
  for (int copy = block.firstCopy; copy < block.endOfCopies; ++copy) knots[copy].derivative = 1;
  ExpandBasis(degree, knots.data(), rows.data());

  std::vector<double> coefficients(order);
  for (int i = 0; i < block.splineCount; ++i) {
    for (size_t power = 0; power < order; ++power) coefficients[power] = rows[(block.firstSpline + i) * order + power].*part;
    SetPolynomial(HyxRequired(polynomials++), degree, coefficients.data(), middle);
  }
  return polynomials;
}

}

// The work space has room for 2 * order knots, followed by order * order coefficients: 8 + 16 = 24
// numbers for degree 3.
HyxKnotBases::HyxKnotBases(int degree, int arcCount) : _order(degree + 1), _work(_order * (_order + 2)) {
  for (auto& polynomials : _polynomials) polynomials.resize(arcCount * _order);
  for (auto& isValid : _isValid) isValid.resize(arcCount);
}

HyxKnotBases::~HyxKnotBases() {
  for (const auto& polynomials : _polynomials)
    for (const HyxMathPolynomX* polynomial : polynomials) delete polynomial;
}

// The answer points into this object, which owns the polynomials. After InvalidateAll the next
// call for the arc rewrites the same polynomials in place, so a caller who needs the old ones must
// have copied them.
const HyxMathPolynomX* const* HyxKnotBases::OfArc(const HyxKnotVector& vector, int arc, Origin where) {
  HyxMathPolynomX** const basis = &_polynomials[where][arc * _order];
  if (_isValid[where][arc]) return basis;

  const int degree = vector.GetDegree();
  const double start = vector.Knots()[arc], origin = where == InMiddle ? (vector.Knots()[arc + 1] - start) / 2 : 0;
  double *const knots = _work.data(), *const rows = knots + 2 * _order;
  std::ranges::transform(KnotsAround(vector, arc), knots, [&](double knot) { return knot - start - origin; });
  ExpandBasis(degree, knots, rows);
  for (size_t i = 0; i < _order; ++i)
    if (basis[i]) SetPolynomial(basis[i], degree, rows + i * _order, origin);
    else basis[i] = new HyxMathPolynomX(degree, rows + i * _order, origin);
  // Set last, so that a failed allocation leaves the arc to be computed again.
  _isValid[where][arc] = true;
  return basis;
}

const HyxMathPolynomX* const* HyxKnotBases::OfAllArcs(const HyxKnotVector& vector, Origin where) {
  for (int arc = 0; arc < vector.GetNumberOfArcs(); ++arc) OfArc(vector, arc, where);
  return _polynomials[where].data();
}

void HyxKnotBases::InvalidateAll() {
  // The polynomials stay allocated, and OfArc fills them again when it is next asked for their
  // arc.
  for (auto& isValid : _isValid) std::fill(isValid.begin(), isValid.end(), false);
}

size_t HyxKnotBases::GetMemoryBytes() const {
  size_t bytes = 2 * _isValid[AtStart].size() * sizeof(short);
  for (const auto& polynomials : _polynomials)
    for (const HyxMathPolynomX* polynomial : polynomials) bytes += sizeof(void*) + (polynomial ? polynomial->GetEstimatedMemoryBytes() : 0);
  return bytes;
}

const HyxMathPolynomX* const* HyxKnotVector::GetPolynomialBasisForOneArc(int arc) const {
  const int index = ArcIndex(*this, arc);
  return Bases().OfArc(*this, index, HyxKnotBases::AtStart);
}

const HyxMathPolynomX* const* HyxKnotVector::GetShiftedPolynomialBasisForOneArc(int arc) const {
  const int index = ArcIndex(*this, arc);
  return Bases().OfArc(*this, index, HyxKnotBases::InMiddle);
}

const HyxMathPolynomX* const* HyxKnotVector::GetPolynomialBasisForAllArcs() const { return Bases().OfAllArcs(*this, HyxKnotBases::AtStart); }

const HyxMathPolynomX* const* HyxKnotVector::GetShiftedPolynomialBasisForAllArcs() const { return Bases().OfAllArcs(*this, HyxKnotBases::InMiddle); }

void HyxKnotVector::PolynomialBasisForOneArc(int arc, HyxMathPolynomX** basis) const { CopyBasis(GetPolynomialBasisForOneArc(arc), _Degree, basis); }

void HyxKnotVector::PolynomialBasisForAllArcs(HyxMathPolynomX** const* bases) const {
  if (!bases) HyxQelnull();
  // Turns the index, which counts from 0, into the arc number that ArcIndex expects.
  for (int arc = 0; arc < GetNumberOfArcs(); ++arc) PolynomialBasisForOneArc(arc + 1 - _IndexOffset, bases[arc]);
}

// Gives the sizes of what PolynomialsDiffByKnots fills: blockCount for its three lists by block,
// polynomialCount for the derivatives. They hold for the same flags only, as both methods walk the
// same blocks.
void HyxKnotVector::SizeOfDiffByKnots(int& blockCount, int& polynomialCount, const int* knotFlags, const int* arcFlags) const {
  blockCount = polynomialCount = 0;
  for (int arc = 0; arc < GetNumberOfArcs(); ++arc) {
    if (arcFlags && !arcFlags[arc]) continue;
    for (const Block& block : BlocksOf(*this, arc, knotFlags)) ++blockCount, polynomialCount += block.splineCount;
  }
}

void HyxKnotVector::PolynomialsDiffByKnots(HyxMathPolynomX* const* derivatives, int* blocksOfArc, int* knotOfBlock, int* polynomialsOfBlock,
                                           int* firstVertexOfBlock, const int* knotFlags, const int* arcFlags, HyxMathPolynomX* const* basis, double*) const {
  for (int arc = 0; arc < GetNumberOfArcs(); ++arc) {
    // A skipped arc still gets its count of 0, while the lists by block are filled without gaps.
    blocksOfArc[arc] = 0;
    if (arcFlags && !arcFlags[arc]) continue;
    // No copy is marked as moving here, and the block names all degree + 1 B-splines of the arc,
    // so this writes their values.
    if (basis) basis = WriteBlock(*this, arc, {0, 0, 0, 0, _Degree + 1}, &Varying::value, basis);
    for (const Block& block : BlocksOf(*this, arc, knotFlags)) {
      ++blocksOfArc[arc];
      *knotOfBlock++ = block.knot;
      *polynomialsOfBlock++ = block.splineCount;
      *firstVertexOfBlock++ = GetFlatKnots().firstVertex[arc] + block.firstSpline;
      derivatives = WriteBlock(*this, arc, block, &Varying::derivative, derivatives);
    }
  }
}

HyxKnotBases& HyxKnotVector::Bases() const {
  if (_Knots.empty()) HyxQelnull();
  // Made on first use, with the degree and the number of arcs of that moment.
  if (!_Bases) _Bases = std::make_unique<HyxKnotBases>(_Degree, GetNumberOfArcs());
  return *_Bases;
}

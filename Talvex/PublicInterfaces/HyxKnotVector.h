#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelVirtual.h"
#include "HyxQelnull.h"
#include "HyxTolerance.h"
#include <algorithm>
#include <cstddef>
#include <memory>
#include <span>
#include <utility>
#include <vector>

class HyxError;
class HyxKnotBases;
class HyxMathPolynomX;
class HyxQelStream;
struct HyxKnotDraft;

// The most knots that a vector may have: 10000, unless the debug setting of this name holds a larger number, up to
// 32767.
int HyxMAXKnotsCount();

// The knots with their repetitions, as the recurrences of B-splines read them. Arcs and control points count from 0
// here, whatever the index offset. Control point v acts between values[v] and values[v + degree + 1]. Arc a lies
// between values[firstVertex[a] + degree] and the next value. A periodic vector is unrolled as far as the arcs of its
// first period need: the control points from GetNumberOfControlPoints() on are the first ones again.
struct HyxFlatKnots {
  // Each step of the recurrence of B-splines shares a value between two of the next degree. What the later one gets
  // grows evenly along the arc.
  struct Share {
    double atStart, growth;
  };
  // How many there are on an arc, from the second step on. On a Bezier arc, all are those of bezierShares.
  static constexpr int ShareCount(int degree) { return degree * (degree + 1) / 2 - 1; }
  static constexpr Share bezierShares[] = {{0, 1}, {0, 1}, {0, 1}, {0, 1}, {0, 1}};

  std::vector<double> values;
  std::vector<int> firstVertex;   // for each arc, the first control point that acts on it
  std::vector<Share> shares;      // those of each arc in turn, if the degree is 2 or 3 and the arcs aren't Bezier arcs
};

// The knots of a NURBS curve, or of one direction of a NURBS surface: distinct increasing values, each with its
// multiplicity. An arc is the interval between two neighbouring knots. A global parameter is measured like the knots; a
// local parameter is the distance from the start of an arc. A vertex is a control point. In a periodic vector the last
// knot is the first one again, a period later; the first period is the range of the knots themselves.
//
// How things are counted:
// - The rank of a knot or of a control point counts from 1. An index counts from 0, and so do all arrays.
// - Arcs have numbers. The first arc has the number 1 - GetIndexOffset(), so arc n starts at
//   Knots()[n - 1 + GetIndexOffset()]. The index offset is usually 0. Extrapol raises it by the number of arcs that it
//   puts in front, so that the old arcs keep their numbers. It shifts nothing but the numbers of arcs.
// - The arcs of a periodic vector are numbered on through all periods, in both directions.
//
// What makes a vector valid, and the HyxTalvexInputError that is raised otherwise:
// - The degree is at least 1, and there are 2 to HyxMAXKnotsCount() knots (InvalidInputValueLargerThanI).
// - The arrays that it is made from are not null (InvalidPointer).
// - The knots are finite, and increase by at least the AbsoluteEpsilon of the tolerance (NonIncreasingValues).
// - Multiplicities go from 1 to degree + 1, and give at most 32767 control points (InvalidInputValueBeetweenI).
// - Both ends have the multiplicity degree + 1 (InvalidInputNonPeriodicMultiplicities). In a periodic vector their
//   multiplicities only have to be equal (InvalidInputPeriodicMultiplicities).
//
// Making a vector with an index offset beyond 16 bits is fatal. A refused change leaves the vector as it was.
//
// A vector refers to a tolerance, which it doesn't own and which must outlive it. Where none is given, that is the
// default tolerance.
//
// A stream fills a vector with fewer checks (see HyxKnotVectorInternal), so a loaded vector may have more knots, or
// closer ones. Such a vector answers all queries and can be assigned, but the copy constructor and Set refuse it.
//
// Queries remember the arc found last, the flat knots and the polynomial bases. So a vector serves one thread at a
// time, even if it is const.
class HyxKnotVector : public HyxQelVirtual {
  HyxDeclareClassPool(HyxKnotVector, 40, hyxqelPoolGEOM)

  // A single Bezier arc, which is cubic unless a degree is given. It lies on [0, 1], or on [0, Scale()] of a given
  // tolerance.
  HyxKnotVector() : HyxKnotVector(3) {}
  explicit HyxKnotVector(int degree);
  HyxKnotVector(const HyxTolerance&, int degree);

  // A uniform vector, with the knots start + i * step for i from 0 to arcCount. All have the multiplicity 1, except the
  // two ends of a vector that is not periodic.
  HyxKnotVector(int degree, int isPeriodic, int arcCount, double start, double step, int indexOffset = 0);

  // The given knots, with the degree continuity + 1. All have the multiplicity 1, except the two ends of a vector that
  // is not periodic.
  HyxKnotVector(int isPeriodic, int knotCount, const double* knots, int continuity, int indexOffset = 0,
                const HyxTolerance& = HyxGetDefaultTolerance());

  // The given knots, each with its multiplicity. Both arrays are copied.
  HyxKnotVector(int degree, int isPeriodic, int knotCount, const double* knots, const int* multiplicities,
                int indexOffset = 0);

  // The constructors with `error` make a uniform vector, or one of given knots, and hand a refusal out instead of
  // raising it. The caller then releases the error, and the vector has no knots. When all is well, `error` becomes
  // null. Only the error for too many control points is still raised.
  HyxKnotVector(const HyxTolerance&, HyxError*& error, int degree, int isPeriodic, int arcCount, double start,
                double step, int indexOffset = 0);
  HyxKnotVector(const HyxTolerance&, HyxError*& error, int degree, int isPeriodic, int knotCount, const double* knots,
                const int* multiplicities, int indexOffset = 0);

  // A copy in which each knot t becomes coefficient * t + offset. The copy is checked, against the given tolerance or,
  // if that is the default tolerance, against the original's; it keeps the one that was used. A coefficient below
  // RelativeEpsilon raises HyxTalvexInputError::InvalidInputValueLargerThanR.
  HyxKnotVector(const HyxKnotVector&, double coefficient = 1, double offset = 0,
                const HyxTolerance& = HyxGetDefaultTolerance());

  // A vector that was moved from has no knots.
  HyxKnotVector(HyxKnotVector&&) noexcept;
  // Assignment checks nothing, so it takes an invalid vector too. The tolerance comes with the knots. A vector that is
  // moved into one with the same knots leaves it the arrays that it has, so pointers to these stay valid.
  HyxKnotVector& operator=(const HyxKnotVector&);
  HyxKnotVector& operator=(HyxKnotVector&&) noexcept;

  // Under the debug setting QelKnotDomainCheck, the destructor reports a Bezier arc that was left on [0, 1] in a model
  // whose scale is not 1.
  ~HyxKnotVector() override;

  // Becomes what the copy constructor makes of the same arguments, with the same errors. The original may be this
  // vector itself.
  void Set(const HyxKnotVector&, double coefficient = 1, double offset = 0,
           const HyxTolerance& = HyxGetDefaultTolerance());

  // SetUniformKnotVector and SetNonUniformKnotVector start anew, like the constructors with the same arguments, but
  // keep the vector's tolerance.
  void SetUniformKnotVector(int degree, int isPeriodic, int arcCount, double start, double step, int indexOffset = 0);
  void SetNonUniformKnotVector(int degree, int isPeriodic, int knotCount, const double* knots,
                               const int* multiplicities, int indexOffset = 0);

  // The multiplicities change by as much as the degree, but don't fall below 1.
  void SetDegree(int degree);

  // Moves the knot of a rank from 1 to GetNumberOfKnots(); another rank raises
  // HyxTalvexInputError::InvalidInputValueBeetweenI. The value must stay AbsoluteEpsilon away from its neighbours, else
  // NonIncreasingValues is raised; passing the default tolerance means the vector's own. An end of a periodic vector
  // moves alone, which changes the period.
  void SetKnotValue(int rank, double value, const HyxTolerance& = HyxGetDefaultTolerance());

  // The rank counts from 1. A periodic vector takes any rank, and its two ends change together. In any other vector an
  // end may be lowered too, which leaves the vector invalid until the end is raised again. A rank or a multiplicity out
  // of range raises HyxTalvexInputError::InvalidInputValueBeetweenI.
  void SetKnotMultiplicity(int rank, int multiplicity);

  // Adds increasing knots, either all behind the last knot or all before the first one. The old arcs keep their
  // numbers: the index offset grows by the number of arcs put in front, the right index offset by the number of arcs
  // put behind. New arc i, from 0, has continuities[i] continuous derivatives at the end that faces the old arcs; with
  // null these joints get the multiplicity 1. A periodic vector, a count below 1 and parameters within the old knots
  // raise HyxTalvexInputError::InvalidInputValueLargerThanI.
  void Extrapol(int count, const double* parameters, const int* continuities = nullptr);

  // The setters of the offsets, the original degree and the tolerance check nothing, and leave the knots alone. Of an
  // index offset only the low 16 bits are kept.
  void SetIndexOffset(int offset) { _IndexOffset = static_cast<short>(offset); }
  void SetRightIndexOffset(short offset) { _RightIndexOffset = offset; }
  void SetOriginalDegree(short degree) { _OriginalDegree = degree; }
  void SetTolerance(const HyxTolerance& tolerance) { _Tolerance = &tolerance; }

  short GetDegree() const { return _Degree; }
  // A note that the vector only carries along. It equals the degree, unless SetOriginalDegree has changed it.
  short GetOriginalDegree() const { return _OriginalDegree; }
  unsigned char IsPeriodic() const { return _IsPeriodic; }
  // Whether the vector was made from a step, or as a single Bezier arc; the knots themselves are not examined. The mark
  // is lost when SetKnotMultiplicity changes a knot, and when SetKnotValue moves one in a vector of several arcs.
  unsigned char IsUniform() const { return _IsUniform; }
  // Each knot counts once, whatever its multiplicity.
  short GetNumberOfKnots() const { return static_cast<short>(_Arrays.Size()); }
  short GetNumberOfArcs() const { return GetNumberOfKnots() - 1; }
  // This is the sum of the multiplicities of all knots but the first, in a periodic vector too.
  short GetNumberOfControlPoints() const { return _NbControlPoints; }

  // GetKnots, Knots and Multiplicities answer the vector's own arrays, with one entry for each distinct knot. They are
  // valid until the vector changes.
  const double* GetKnots() const { return Knots().data(); }
  void GetKnots(const double*& knots) const { knots = GetKnots(); }
  std::span<const double> Knots() const { return _Arrays.Knots(); }
  std::span<const short> Multiplicities() const { return _Arrays.Multiplicities(); }

  // The rank counts from 1. A periodic vector takes any rank; any other raises
  // HyxTalvexInputError::InvalidInputValueBeetweenI for a knot that it doesn't have.
  short GetKnotMultiplicity(int rank) const;
  // The flat knots are computed at the first call, and are valid until the vector changes.
  const HyxFlatKnots& GetFlatKnots() const { return _FlatKnots ? *_FlatKnots : MakeFlatKnots(); }
  // Answers the first control point that acts on an arc. Both count from 0, and the arc must exist.
  int GetFirstVertexOfArc(int arc) const { return GetNumberOfArcs() == 1 ? 0 : GetFlatKnots().firstVertex[arc]; }
  // Whether neighbouring arcs share so little that each can be evaluated as a HyxBezierArc, which takes less time.
  bool HasBezierArcs() const { return _HasBezierArcs; }
  // The first arc has the number 1 minus this offset.
  short GetIndexOffset() const { return _IndexOffset; }
  // The number of arcs that Extrapol has put behind the last knot. It has no effect on the numbers of arcs.
  short GetRightIndexOffset() const { return _RightIndexOffset; }
  const HyxTolerance& GetTolerance() const { return *_Tolerance; }

  // The dynamic memory is that of GetSize and of the flat knots, while they are kept.
  size_t GetDynamicMemoryBytes() const override;
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxKnotVector); }
  // The bytes of the knots, the multiplicities and the polynomial bases that are kept.
  unsigned GetSize() const;

  // The number of the arc that holds the global parameter t. Exactly at a knot the answer depends on earlier calls: it
  // is the arc on the side of the arc found last. Beyond the ends of the knots it is the first or the last arc. A
  // periodic vector goes on into other periods instead, and raises HyxTalvexInputError::InvalidInputValueBeetweenR if t
  // is not finite or the number would need more than 16 bits.
  int SearchArcFromParameter(double t) const {
    return (IsInsideCurrentArc(t) ? _CurrentArc : FindArc(t)) - _IndexOffset;
  }

  // Gives the arc that SearchArcFromParameter finds for t, and the distance of t from its start. Beyond the ends of a
  // vector that is not periodic, that distance is negative, or more than the length of the arc.
  virtual void ConvertGlobalToLocalParameter(double t, double& local, int& arc) const;

  // Gives the start of the arc of this number plus `local`, which may lead beyond the arc. A periodic vector takes any
  // number, and remembers the arc as the one found last. Any other raises
  // HyxTalvexInputError::InvalidInputValueLargerThanI for an arc that it doesn't have.
  virtual void ConvertLocalToGlobalParameter(double local, int arc, double& t) const;

  // Gives the local parameters of the ends of the arc of this number, which are 0 and its length. An arc beyond the
  // knots raises HyxTalvexInputError::InvalidInputValueBeetweenI, in a periodic vector too.
  void GetInternalExtremities(int arc, double& start, double& end) const;

  // Gives the first and the last knot, each as the number of an arc and a local parameter.
  void GetMaxExtremities(int& firstArc, double& firstLocal, int& lastArc, double& lastLocal) const;

  // Whether the multiplicities promise continuous derivatives up to the order at all knots between the arcs of these
  // two numbers. It raises HyxTalvexInputError: InvalidInput for a negative order, InvalidInputValueSmallerThanC if
  // startArc is above endArc, and InvalidInputValueBeetweenI for an arc beyond the ends of a vector that is not
  // periodic.
  bool IsContinuousOnDomain(int order, int startArc, int endArc) const;

  // Walks `move` places along the repeated knots, backwards if that is negative. The place to start from, and the place
  // reached, is the index of a knot, from 0, and one of the copies of that knot, from 1. A periodic vector goes on
  // round its period; walking beyond an end of any other raises HyxTalvexInputError::InvalidInput. Starting from a knot
  // that doesn't exist raises InvalidInputValueBeetweenI.
  void MoveInExtendedKnotVector(int& knot, int& copy, int move) const;

  // The Greville abscissa of the control point of this rank, from 1: the mean of the `degree` repeated knots inside the
  // range on which it acts. A periodic vector takes any rank, and answers in the matching period. Any other raises
  // HyxTalvexInputError::InvalidInput for a control point that it doesn't have.
  double ParameterAssociatedToVertexRank(int vertex) const;

  // Gives the rank, from 1, of the first of the degree + 1 control points that act on the arc of this number. A
  // periodic vector brings the arc into its first period. In any other, an arc before the first one counts as the
  // first, the arc after the last one gives GetNumberOfControlPoints() + 1, and a later one raises
  // HyxTalvexInputError::InvalidInputValueBeetweenI.
  void FirstVertexForOneArc(int arc, int& vertex) const;

  // Gives the numbers of the first and the last arc on which the control point of this rank, from 1, acts. In a
  // periodic vector they may go on into later periods. Any other raises HyxTalvexInputError::InvalidInput for a control
  // point that it doesn't have.
  void ArcsDependingOnOneVertex(int vertex, int& firstArc, int& lastArc) const;

  // VirtualToReal brings the index of an arc into the first period, and VirtualToRealVertex that of a control point.
  // Indexes count from 0, whatever the index offset. A vector that is not periodic answers the index unchanged.
  int VirtualToReal(int index) const;
  int VirtualToRealVertex(int index) const;

  // The polynomial basis of an arc is its degree + 1 B-splines, in the order of their control points, as polynomials of
  // the local parameter. The bases of all arcs stand one after the other in one array. A shifted basis holds the same
  // functions, expanded about the middle of the arc.
  //
  // `arc` is the number of an arc. A periodic vector takes any number; any other raises
  // HyxTalvexInputError::InvalidInputValueBeetweenI for an arc that it doesn't have.
  //
  // The polynomials belong to the vector. They live until its degree or its number of knots changes, until
  // SetUniformKnotVector is called, or until a vector with other knots is moved into it. After any other change they
  // stay where they are, and asking for them again brings them up to date.
  const HyxMathPolynomX* const* GetPolynomialBasisForOneArc(int arc) const;
  const HyxMathPolynomX* const* GetShiftedPolynomialBasisForOneArc(int arc) const;
  const HyxMathPolynomX* const* GetPolynomialBasisForAllArcs() const;
  const HyxMathPolynomX* const* GetShiftedPolynomialBasisForAllArcs() const;

  // PolynomialBasisForOneArc and PolynomialBasisForAllArcs copy polynomial bases into arrays of degree + 1 pointers;
  // `bases` has one such array for each arc. A null pointer gets a new polynomial, which the caller deletes. The
  // polynomial behind any other pointer is overwritten.
  void PolynomialBasisForOneArc(int arc, HyxMathPolynomX** basis) const;
  void PolynomialBasisForAllArcs(HyxMathPolynomX** const* bases) const;

  // Counts the blocks and the derivatives that PolynomialsDiffByKnots writes for the same flags.
  void SizeOfDiffByKnots(int& blockCount, int& polynomialCount, const int* knotFlags = nullptr,
                         const int* arcFlags = nullptr) const;

  // Computes the derivatives of the B-splines with respect to the values of knots. Arcs, knots and control points count
  // from 0 here, whatever the index offset.
  //
  // A flag other than 0 chooses a knot or an arc. Null chooses the inner knots, or all arcs. A chosen arc gets one
  // block for each chosen knot that shapes it, from left to right, and a block holds the derivatives that are not zero.
  // In a periodic vector a knot has one block for each period from which it acts, and control points count on beyond
  // the last one.
  //
  // `blocksOfArc` gets the number of blocks of every arc. For each block, `knotOfBlock` gets its knot,
  // `polynomialsOfBlock` its number of derivatives, and `firstVertexOfBlock` the control point of the first of them.
  // `derivatives` gets the polynomials of all blocks in turn, and `basis`, unless it is null, the B-splines of the
  // chosen arcs. The caller makes all these polynomials beforehand. They take the global parameter, and are expanded
  // about the middle of their arc. `work` is not used.
  void PolynomialsDiffByKnots(HyxMathPolynomX* const* derivatives, int* blocksOfArc, int* knotOfBlock,
                              int* polynomialsOfBlock, int* firstVertexOfBlock, const int* knotFlags = nullptr,
                              const int* arcFlags = nullptr, HyxMathPolynomX* const* basis = nullptr,
                              double* work = nullptr) const;

  // A stream stores equal vectors only once, and sorts them by this key to find them. Equal vectors have the same key;
  // a vector without knots has 0.
  int GetStreamSortingKey(HyxQelStream&) const;
  // Whether the other vector has the same knots to the last bit, and the same multiplicities, degree, periodicity, mark
  // of uniformity and index offset. Null is fatal.
  int HasCommonStreamData(const HyxKnotVector* other, HyxQelStream&) const;
  // The bytes that the knots and multiplicities take in a stream. The count is not used, but one below 1 is fatal.
  int EstimateCommonStreamDataSize(int count, HyxQelStream&) const;
  // Copies nothing. A count below 1 is fatal.
  void CopyCommonStreamData(const HyxKnotVector*, int count, HyxQelStream&);

private:
  friend class HyxKnotVectorInternal;
  friend HyxKnotVector HyxLenientCopy(const HyxKnotVector&);

  // The knots, and behind them as many multiplicities, in one block of memory: most vectors have only two.
  class Arrays {
  public:
    Arrays() = default;
    Arrays(std::span<const double> knots, std::span<const short> multiplicities);
    Arrays(Arrays&& other) noexcept : _block(std::move(other._block)), _size(std::exchange(other._size, 0)) {}
    Arrays& operator=(Arrays&& other) noexcept {
      _block = std::move(other._block);
      _size = std::exchange(other._size, 0);
      return *this;
    }

    size_t Size() const { return _size; }
    std::span<double> Knots() const { return {reinterpret_cast<double*>(_block.get()), _size}; }
    std::span<short> Multiplicities() const {
      return {reinterpret_cast<short*>(_block.get() + _size * sizeof(double)), _size};
    }

  private:
    std::unique_ptr<std::byte[]> _block;
    size_t _size = 0;
  };

  enum Emptiness { WithoutKnots };
  explicit HyxKnotVector(Emptiness);   // to be assigned to

  void Fill(const HyxKnotDraft&, bool checksGaps = true, bool checksMaxCount = true);
  template <class MakeDraft> HyxError* TryToFill(MakeDraft);
  void Take(const HyxKnotDraft&, short controlPointCount);
  void ReplaceArrays(int degree, Arrays&&) noexcept;
  void CopyNumbersOf(const HyxKnotVector&) noexcept;   // all but the arrays and what is made of them
  void CopyStateOf(const HyxKnotVector&) noexcept;
  void FindBezierArcs() noexcept;
  void ForgetAroundKnot(int knot) noexcept;
  void CheckDomain(int level) const noexcept;
  int KnotIndex(int rank, const char* what) const;
  const HyxFlatKnots& MakeFlatKnots() const;
  HyxKnotBases& Bases() const;

  // Whether t lies strictly inside the arc found last, and that arc in the first period. One comparison serves both
  // ends, which a processor predicts well for sorted and for random parameters.
  bool IsInsideCurrentArc(double t) const {
    const size_t arc = _CurrentArc;
    const std::span<const double> knots = Knots();
    return arc != 0 && arc < knots.size() && std::min(t - knots[arc - 1], knots[arc] - t) > 0;
  }
  int FindArc(double t) const;
  int FindPeriodicArc(double t) const;
  void SetCurrentArc(short arc) const;

  short _Degree = 0, _OriginalDegree = 0;
  bool _IsPeriodic = false, _IsUniform = false;
  bool _IsUnitBezier = false;   // made from a degree alone
  bool _IsNotScaled = false;    // meant to stay on [0, 1]
  short _NbControlPoints = 0;
  short _IndexOffset = 0, _RightIndexOffset = 0;
  mutable short _CurrentArc = 1;    // the arc found last; from 1, whatever the index offset
  mutable int _CurrentPeriod = 0;   // the period of that arc; the first one is 0
  bool _HasBezierArcs = false;
  Arrays _Arrays;
  mutable std::unique_ptr<HyxFlatKnots> _FlatKnots;   // null until they are needed: a single Bezier arc does without
  mutable std::unique_ptr<HyxKnotBases> _Bases;
  const HyxTolerance* _Tolerance = &HyxGetDefaultTolerance();
};

// Marks a vector that is meant to stay on [0, 1] in a scaled model, so that the debug setting QelKnotDomainCheck lets
// it pass.
void SetNotScaledKnotVector(HyxKnotVector&);

// The number of repeated knots up to and including the last copy of the knot with this index, from 0. A negative index
// gives 0.
int r_Knot_etendu(int knot, const int* multiplicities);

// The value at a position, from 0, among the repeated knots. Beyond the last position the answer is knots[0]. The
// degree is not used.
double Knot_etendu(int degree, int knotCount, const double* knots, const int* multiplicities, int position);

// Gives each knot in turn multiplicity + 1 consecutive numbers, starting with 0, and finds the knot that gets j. The
// answer is the position, from 0, of that knot's last copy among the repeated knots, or `byDefault` if no knot gets j.
int Calcul_r_pour_jpol(int byDefault, int knotCount, const int* multiplicities, int j);

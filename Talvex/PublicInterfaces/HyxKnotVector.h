#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelVirtual.h"
#include "HyxQelnull.h"
#include "HyxTolerance.h"
#include <algorithm>
#include <memory>
#include <span>
#include <vector>

class HyxError;
class HyxKnotBases;
class HyxMathPolynomX;
class HyxQelStream;
struct HyxKnotDraft;

int HyxMAXKnotsCount();   // 10000, unless the debug setting of that name asks for more, up to 32767

// The knots with their repetitions, as the recurrences of B-splines read them; all counts from 0. Control point v acts
// between values[v] and values[v + degree + 1]. Arc a lies between values[firstVertex[a] + degree] and the next one. A
// periodic vector is unrolled as far as the arcs of its first period need: control points from
// GetNumberOfControlPoints() on are the first ones again.
struct HyxFlatKnots {
  std::vector<double> values;
  std::vector<int> firstVertex;
};

// The knots of a NURBS curve, or of one direction of a NURBS surface: distinct increasing values, each with its
// multiplicity.
//
// A valid vector has a degree of 1 at least, 2 to HyxMAXKnotsCount() finite knots that lie at least the AbsoluteEpsilon
// of its tolerance apart, and up to 32767 control points. Multiplicities go from 1 to degree + 1; at the two ends they
// are degree + 1, in a periodic vector only equal. Anything else is an input error, and a refused change leaves the
// vector as it was. An index offset beyond 16 bits is fatal.
//
// A stream fills a vector with fewer checks (HyxKnotVectorInternal): its knots may be closer, or more. It answers all
// queries, but the copy constructor and Set refuse it. Code that has to take every loaded vector assigns it.
//
// Ranks of knots and of control points (vertices) count from 1. The arc between the first two knots has the number 1 -
// index offset; the arcs of a periodic vector are numbered on through all periods, both ways. A local parameter is the
// distance from the start of its arc.
//
// Queries keep the last arc found, the flat knots and the bases: one vector serves one thread at a time, const or not.
class HyxKnotVector : public HyxQelVirtual {
  HyxDeclareClassPool(HyxKnotVector, 40, hyxqelPoolGEOM)

  // One Bezier arc: on [0, 1], or on [0, scale of the tolerance]. A tolerance is never owned; without one it is the
  // default tolerance.
  HyxKnotVector() : HyxKnotVector(3) {}
  explicit HyxKnotVector(int degree);
  HyxKnotVector(const HyxTolerance&, int degree);
  // Simple knots: start + i * step, or those given, with the degree continuity + 1.
  HyxKnotVector(int degree, int isPeriodic, int arcCount, double start, double step, int indexOffset = 0);
  HyxKnotVector(int isPeriodic, int knotCount, const double* knots, int continuity, int indexOffset = 0,
                const HyxTolerance& = HyxGetDefaultTolerance());
  HyxKnotVector(int degree, int isPeriodic, int knotCount, const double* knots, const int* multiplicities,
                int indexOffset = 0);
  // These two hand the error to the caller, null when all is well; after one the vector has no knots. Only too many
  // control points raise.
  HyxKnotVector(const HyxTolerance&, HyxError*& error, int degree, int isPeriodic, int arcCount, double start,
                double step, int indexOffset = 0);
  HyxKnotVector(const HyxTolerance&, HyxError*& error, int degree, int isPeriodic, int knotCount, const double* knots,
                const int* multiplicities, int indexOffset = 0);
  // as Set
  HyxKnotVector(const HyxKnotVector&, double coefficient = 1, double offset = 0,
                const HyxTolerance& = HyxGetDefaultTolerance());
  HyxKnotVector(HyxKnotVector&&) noexcept;          // leaves it without knots
  HyxKnotVector& operator=(const HyxKnotVector&);   // takes an invalid one too
  HyxKnotVector& operator=(HyxKnotVector&&) noexcept;
  // the debug setting QelKnotDomainCheck finds here a Bezier arc that was left on [0, 1] in a scaled model
  ~HyxKnotVector() override;

  // Becomes the other with the knots coefficient * knot + offset; the coefficient is positive. The default tolerance
  // means the other's.
  void Set(const HyxKnotVector&, double coefficient = 1, double offset = 0,
           const HyxTolerance& = HyxGetDefaultTolerance());
  void SetUniformKnotVector(int degree, int isPeriodic, int arcCount, double start, double step, int indexOffset = 0);
  void SetNonUniformKnotVector(int degree, int isPeriodic, int knotCount, const double* knots,
                               const int* multiplicities, int indexOffset = 0);
  void SetDegree(int degree);   // multiplicities change by as much, down to 1
  // The value stays AbsoluteEpsilon from its neighbours. The default tolerance means the vector's own. An end of a
  // periodic vector moves alone, which changes the period.
  void SetKnotValue(int rank, double value, const HyxTolerance& = HyxGetDefaultTolerance());
  // periodic: any rank. Else an end may be lowered, and the vector is invalid meanwhile
  void SetKnotMultiplicity(int rank, int multiplicity);
  // Adds increasing knots, all behind the last knot or all before the first one; the old arcs keep their numbers. Each
  // new arc has its continuity at the end that faces the old arcs; null: simple knots. Not for a periodic vector.
  void Extrapol(int count, const double* parameters, const int* continuities = nullptr);
  void SetIndexOffset(int offset) { _IndexOffset = static_cast<short>(offset); }
  void SetRightIndexOffset(short offset) { _RightIndexOffset = offset; }
  void SetOriginalDegree(short degree) { _OriginalDegree = degree; }
  void SetTolerance(const HyxTolerance& tolerance) { _Tolerance = &tolerance; }

  short GetDegree() const { return _Degree; }
  short GetOriginalDegree() const { return _OriginalDegree; }
  unsigned char IsPeriodic() const { return _IsPeriodic; }
  unsigned char IsUniform() const { return _IsUniform; }   // it was made as a uniform one
  short GetNumberOfKnots() const { return static_cast<short>(_Knots.size()); }
  short GetNumberOfArcs() const { return GetNumberOfKnots() - 1; }
  short GetNumberOfControlPoints() const { return _NbControlPoints; }
  const double* GetKnots() const { return _Knots.data(); }
  void GetKnots(const double*& knots) const { knots = GetKnots(); }
  short GetKnotMultiplicity(int rank) const;   // periodic: any rank
  std::span<const double> Knots() const { return _Knots; }
  std::span<const short> Multiplicities() const { return _Multiplicities; }
  // kept until the vector changes
  const HyxFlatKnots& GetFlatKnots() const { return _FlatKnots.values.empty() ? MakeFlatKnots() : _FlatKnots; }
  short GetIndexOffset() const { return _IndexOffset; }
  short GetRightIndexOffset() const { return _RightIndexOffset; }   // arcs appended since it was made
  const HyxTolerance& GetTolerance() const { return *_Tolerance; }

  size_t GetDynamicMemoryBytes() const override;   // knots, multiplicities and bases
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxKnotVector); }
  unsigned GetSize() const { return static_cast<unsigned>(GetDynamicMemoryBytes()); }

  // The number of the arc that holds t. A knot belongs to the arc on the side of the last one found. Beyond the ends it
  // is the first or last arc; a periodic vector goes on, and refuses a parameter that is not finite or whose arc has a
  // number beyond 16 bits.
  int SearchArcFromParameter(double t) const {
    return (IsInsideCurrentArc(t) ? _CurrentArc : FindArc(t)) - _IndexOffset;
  }
  virtual void ConvertGlobalToLocalParameter(double t, double& local, int& arc) const;
  // periodic: the arc counts as the last one found
  virtual void ConvertLocalToGlobalParameter(double local, int arc, double& t) const;
  void GetInternalExtremities(int arc, double& start, double& end) const;   // local; an arc of the first period
  void GetMaxExtremities(int& firstArc, double& firstLocal, int& lastArc, double& lastLocal) const;
  bool IsContinuousOnDomain(int order, int startArc, int endArc) const;   // at the knots between these arcs

  // Walks along the repeated knots, from a copy (from 1) of a knot (from 0). Beyond an end it is an input error, or the
  // next period.
  void MoveInExtendedKnotVector(int& knot, int& copy, int move) const;
  double ParameterAssociatedToVertexRank(int vertex) const;   // its Greville abscissa; periodic: any rank
  // of the degree + 1 that act on it; periodic: in the first period
  void FirstVertexForOneArc(int arc, int& vertex) const;
  // periodic: they may go on into later periods
  void ArcsDependingOnOneVertex(int vertex, int& firstArc, int& lastArc) const;
  // The index (from 0) of an arc or of a vertex, brought into the first period if there is one.
  int VirtualToReal(int index) const;
  int VirtualToRealVertex(int index) const;

  // The degree + 1 B-splines of an arc as polynomials of its local parameter, from its first vertex on; for all arcs,
  // one after the other. The shifted ones are the same functions, with their origin in the middle of the arc. They are
  // the vector's, and live until its degree or its number of knots changes, or until it is made uniform or is moved
  // into; after any other change ask again to bring them up to date.
  const HyxMathPolynomX* const* GetPolynomialBasisForOneArc(int arc) const;
  const HyxMathPolynomX* const* GetShiftedPolynomialBasisForOneArc(int arc) const;
  const HyxMathPolynomX* const* GetPolynomialBasisForAllArcs() const;
  const HyxMathPolynomX* const* GetShiftedPolynomialBasisForAllArcs() const;
  // Copies for the caller: a null slot gets a new polynomial, any other is assigned.
  void PolynomialBasisForOneArc(int arc, HyxMathPolynomX** basis) const;
  void PolynomialBasisForAllArcs(HyxMathPolynomX** const* bases) const;

  // Derivatives of the B-splines by the values of knots. The flags choose knots (null: the inner ones) and arcs (null:
  // all). Each chosen arc has one block for each chosen knot that shapes it, from left to right; a block holds the
  // derivatives that are not null. In a periodic vector a knot has one block for each period from which it acts, and
  // vertices count on beyond the last one.
  void SizeOfDiffByKnots(int& blockCount, int& polynomialCount, const int* knotFlags = nullptr,
                         const int* arcFlags = nullptr) const;
  // Knots and vertices count from 0. `basis` gets the B-splines of the chosen arcs. All polynomials must exist; they
  // take the global parameter, with their origin in the middle of the arc. No work buffer is needed.
  void PolynomialsDiffByKnots(HyxMathPolynomX* const* derivatives, int* blocksOfArc, int* knotOfBlock,
                              int* polynomialsOfBlock, int* firstVertexOfBlock, const int* knotFlags = nullptr,
                              const int* arcFlags = nullptr, HyxMathPolynomX* const* basis = nullptr,
                              double* work = nullptr) const;

  // A stream holds equal vectors once. A null vector and a count below 1 are fatal.
  int GetStreamSortingKey(HyxQelStream&) const;                         // the same for equal ones; 0 without knots
  int HasCommonStreamData(const HyxKnotVector*, HyxQelStream&) const;   // equal to the last bit
  int EstimateCommonStreamDataSize(int count, HyxQelStream&) const;     // bytes
  void CopyCommonStreamData(const HyxKnotVector*, int count, HyxQelStream&);

private:
  friend class HyxKnotVectorInternal;

  void Fill(HyxKnotDraft&&, bool checksGaps = true, bool checksMaxCount = true);
  template <class MakeDraft> HyxError* TryToFill(MakeDraft);
  void Take(HyxKnotDraft&&, short controlPointCount) noexcept;
  void CopyStateOf(const HyxKnotVector&) noexcept;
  void ForgetAroundKnot(int knot) noexcept;
  void CheckDomain(int level) const noexcept;
  int KnotIndex(int rank, const char* what) const;
  const HyxFlatKnots& MakeFlatKnots() const;
  HyxKnotBases& Bases() const;

  // Strictly, and in the first period. One comparison for both ends, which a processor predicts for sorted and for
  // random parameters.
  bool IsInsideCurrentArc(double t) const {
    const size_t arc = _CurrentArc;
    return arc != 0 && arc < _Knots.size() && std::min(t - _Knots[arc - 1], _Knots[arc] - t) > 0;
  }
  int FindArc(double t) const;
  int FindPeriodicArc(double t) const;
  void SetCurrentArc(short arc) const;

  short _Degree = 0, _OriginalDegree = 0;
  bool _IsPeriodic = false, _IsUniform = false;
  bool _IsUnitBezier = false, _IsNotScaled = false;   // made from a degree alone; meant to stay on [0, 1]
  short _NbControlPoints = 0;
  short _IndexOffset = 0, _RightIndexOffset = 0;
  mutable short _CurrentArc = 1;    // last found, without index offset
  mutable int _CurrentPeriod = 0;   // that it lies in
  std::vector<double> _Knots;
  std::vector<short> _Multiplicities;
  mutable HyxFlatKnots _FlatKnots;
  mutable std::unique_ptr<HyxKnotBases> _Bases;
  const HyxTolerance* _Tolerance = &HyxGetDefaultTolerance();
};

void SetNotScaledKnotVector(HyxKnotVector&);   // it is meant to stay on [0, 1] in a scaled model

// On plain arrays; knots and positions among the repeated knots count from 0.
int r_Knot_etendu(int knot, const int* multiplicities);   // the number of positions up to its last copy
// beyond the last one: knots[0]
double Knot_etendu(int degree, int knotCount, const double* knots, const int* multiplicities, int position);
// Where each knot owns multiplicity + 1 consecutive numbers: the position of the last copy of the knot that owns j.
int Calcul_r_pour_jpol(int byDefault, int knotCount, const int* multiplicities, int j);

#pragma once
#include "HyxGuid.h"
#include "HyxIdentityMapX.h"
#include <cstdlib>
#include <memory>

class HyxMathSetOfPointsND;
struct HyxMathVector;

// A mapping that a table gives: each couple in it holds a parameter of the reference curve and the corresponding one of
// the curve. Between two couples the equivalent is interpolated. When a caller asks for a refined one, it is then moved
// on the curves themselves until the two points face each other.
//
// Couples count from 0. They are kept as they are given; but when the reference parameters fall from the first couple
// to the last, their order is reversed. Each column should strictly rise or strictly fall. A table that doesn't is kept
// all the same, and reported on the standard output; HyxSetOfPointsMapXNonMonotonousCount counts the reports. It isn't
// reported again when it is copied, inverted, composed or read. An empty table has no equivalents, no orientation and
// no mapping limits: asking for them is fatal.
//
// The refinement follows the level of the running operator, or else the newest (HyxQelVersionLevel.h).
class HyxSetOfPointsMapX : public HyxIdentityMapX {
public:
  HyxDeclareMapping(HyxSetOfPointsMapX, SetOfPoints)

  // `refParams` and `curveParams` have n parameters each. With `copy` they are copied. Without it the mapping takes
  // the arrays over, which must come from malloc. With n below 1 the table is empty, and the arrays stay the caller's.
  HyxSetOfPointsMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                     const HyxCrvLimits& curveLimits, double maxGap, int n, const double* refParams,
                     const double* curveParams, short copy);
  HyxSetOfPointsMapX(const HyxCurve* refCurve, double refLow, double refHigh, const HyxCurve* curve, double curveLow,
                     double curveHigh, double maxGap, int n, const double* refParams, const double* curveParams,
                     short copy);
  // The couples are points of dimension 2. Their first coordinate belongs to the reference curve, or to the curve when
  // `refFirst` is 0.
  HyxSetOfPointsMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                     const HyxCrvLimits& curveLimits, double maxGap, const HyxMathSetOfPointsND& couples,
                     short refFirst);
  HyxSetOfPointsMapX(const HyxCurve* refCurve, double refLow, double refHigh, const HyxCurve* curve, double curveLow,
                     double curveHigh, double maxGap, const HyxMathSetOfPointsND& couples, short refFirst);
  explicit HyxSetOfPointsMapX(const HyxSetOfPointsMapX* other);
  HyxSetOfPointsMapX(const HyxSetOfPointsMapX&);
  HyxSetOfPointsMapX& operator=(const HyxSetOfPointsMapX&);
  HyxSetOfPointsMapX& operator=(HyxSetOfPointsMapX&&);   // leaves the other table empty

  // The table.
  int GetNbPoints() const { return _count; }
  // An index outside the table leaves both outputs as they are.
  void GetCouple(int index, double& refParam, double& curveParam) const;
  // A new set with a point (reference parameter, curve parameter) for each couple. The caller deletes it.
  HyxMathSetOfPointsND* CreateMathSetOfPointsND() const;
  // Where the arrays come from: 0 for an empty table, 1 or -1 for arrays of the mapping, 2 for arrays that it has taken
  // over.
  short GetOriginAllocation() const { return _origin; }
  void ClearParams();   // empties the table
  // Empties the table, and gives arrays that it had taken over back to the caller: they aren't freed.
  void Init();

  // Whether each column strictly rises (1), strictly falls (-1) or does neither (0). Answers S_OK when the column of
  // the reference curve does one of the two, and E_FAIL otherwise.
  HRESULT GetOrientationValidated(int& refSense, int& curveSense) const;
  // Multiplies the vector by the orientation of the mapping. `sign` gets -1 when that turns it to the side of the other
  // vector, and 1 otherwise. The curves are not used.
  void GetOrientationWithLocalUpdate(const HyxCurve*, const HyxCurve*, HyxMathVector& vector,
                                     const HyxMathVector& other, short& sign) const;

  size_t GetDynamicMemoryBytes() const override;
  // The first and the last parameter of the column, the smaller one first.
  void GetMappingLimits(const HyxCurve*, double& low, double& high) const override;
  // Without `useLimits` or without values, the function evaluates a copy of this mapping. With them it is a new cubic
  // function through as many samples as there are couples, and strays between them where a curve runs unevenly. The
  // values hold the two ends on the curve that it starts from, and then the two ends on the other. It is null when no
  // such function can be made.
  HyxMathFunctionX* CreateFunctionX(short direction, unsigned char useLimits, const double* values) const override;
  short GetOrientation() const override;
  double ComputeMaxGap() override;
  void Stream(HyxQelStream&) override;
  void UnStream(HyxQelStream&) override;
  int GetStreamSortingKey(HyxQelStream&) const override;
  int HasCommonStreamData(const HyxMapX* other, HyxQelStream&) const override;
  void CopyCommonStreamData(const HyxMapX* other, int count, HyxQelStream&) override;
  HyxMapX* SetCurve(const HyxCurve* old, const HyxCurve* replacement, const HyxMathTransformation1D*) override;
  void Invert() override;
  HyxMapX* Simplify() const override;
  int Unextrapolate(const HyxCrvLimits&, double tolerance, int mode) override;
  void Dump(HyxQelOutput&) const override;
  void AdjustLimits() override {}   // does nothing

  // Replaces the table, as the constructors fill it.
  virtual void Set(int n, const double* refParams, const double* curveParams, short copy);
  virtual void Set(const HyxMathSetOfPointsND& couples, short refFirst);

protected:
  void Compose(const HyxMapX* other, const HyxCurve* common) override;
  void UpdateLimits() override;
  double GetEquivalentParamOnRefCurve(double onCurve, short refine) const override;
  double GetEquivalentParamOnCurve(double onRefCurve, short refine) const override;
  double GetApproximateEquivalentParamOnRefCurve(double onCurve, const double& tolerance) const override;
  double GetApproximateEquivalentParamOnCurve(double onRefCurve, const double& tolerance) const override;

  // Interpolates from one column of the table to the other. Outside the table the nearer end answers.
  virtual double GetEquivalent(const double* from, double param, const double* to) const;

  // The refinement. The next three start from `guess`, a parameter on the target curve that corresponds to `param` on
  // the source curve, and leave a better one in it. A tolerance of 0 stands for the resolution.
  // HyxSetOfPointsMapX_Reconverge.cpp describes the method.

  // Low and high are the ends of the mapping on the target curve. An answer may lie beyond them, where the curve
  // goes on; the caller brings it back.
  virtual void Reconverge(const HyxCurve* from, double param, const HyxCurve* to, double& guess, double low,
                          double high, double tolerance) const;
  // Looks for a root between low and high. Answers whether it is good enough; `guess` may be better even when not.
  virtual bool ReconvergeBetter(const HyxCurve* from, double param, const HyxCurve* to, double& guess, double low,
                                double high, double tolerance, int* level) const;
  // The same, between the two neighbours in the table. Without success `guess` stays.
  virtual bool LocalReconverge(const HyxCurve* from, double param, const HyxCurve* to, double& guess, double tolerance,
                               int* level) const;
  // Finds the neighbours of a parameter in one column, and gives those of the other. Answers whether it lies inside.
  virtual bool Bracket(const double* search, const double* other, double param, double& low, double& high) const;

  // What a search has found may be another place at which the curves face each other, as across a closed outline. This
  // looks once more between the two couples beside the position, and answers what is nearest there. The points at
  // `found` must lie so many times as far apart as those, and as the couples; otherwise `found` is the answer. With a
  // direction, distances are measured across it.
  double FindNearer(const HyxCurve& from, double param, const HyxCurve& to, double found, double times,
                    const HyxMathVector* direction = nullptr) const;

  const double* GetRefParams() const { return _refParams.get(); }
  const double* GetCurveParams() const { return _curveParams.get(); }
  // The two columns of the table, as seen from one of the curves.
  struct Columns {
    const double *from, *to;
  };
  Columns GetColumns(const HyxCurve* from) const {
    return from == _curve ? Columns{GetCurveParams(), GetRefParams()} : Columns{GetRefParams(), GetCurveParams()};
  }

private:
  struct Refinement;
  enum Origin : short { NoArrays = 0, OwnArrays = 1, InvertedOwnArrays = -1, ArraysTakenOver = 2 };
  enum Reporting { Reported, Silent };

  struct Freed {
    void operator()(double* array) const { std::free(array); }
  };
  using Column = std::unique_ptr<double[], Freed>;
  static Column NewColumn(int size);
  static Column CopyOf(const double* params, int size);

  // Replaces the table. What the library makes itself, or copies, is never reported.
  void SetTable(int n, Column refParams, Column curveParams, Origin, Reporting);
  void SetTable(const HyxMathSetOfPointsND& couples, bool refFirst, Origin, Reporting);
  void CopyTable(const HyxSetOfPointsMapX& other);
  static void AddCouple(HyxMathSetOfPointsND& couples, double refParam, double curveParam);
  // Reverses the order of the couples when the reference parameters fall from the first one to the last.
  void UpdateIncreasingRefParams();
  // Finds out in which sense each column runs.
  void ComputeSenses(Reporting);

  // Whether both columns are monotone, and the reference parameters rise. A single couple always is. The senses let the
  // first couple stand twice, but an inversion would move it to the end.
  bool RunsWith(short orientation) const {
    return _count == 1 || (_refSense == 1 && _curveSense == orientation && _refParams[0] < _refParams[1]);
  }

  // Composes this table with that of the next mapping, or with the couples at its ends.
  void ComposeTable(const HyxSetOfPointsMapX& table, const HyxMapX& next, const HyxCurve* common);
  static HyxSetOfPointsMapX EndsOf(const HyxMapX& mapping);
  // Each couple of either table whose parameter on the common curve lies in the range gives one of the result.
  HyxMathSetOfPointsND MergeCouples(const HyxSetOfPointsMapX& table, const HyxMapX& next, const HyxCurve* common,
                                    const Range&, short refine) const;
  void DropCouplesBeyondLimits();

  // What is left of the table between two ends. No couple lies there when `first` is behind the table, or `last` before
  // it; between two couples, `first` is the later one.
  struct Cut {
    int first, last;
    bool hasNewLow, hasNewHigh;   // whether the end itself becomes a couple
  };
  Cut FindCut(const Range& wanted) const;

  // The index of the first couple behind the first one whose parameter in this column is not before the given one, in
  // the direction in which the column runs; the number of couples when there is none. A monotone column is searched by
  // halving.
  int FindStep(const double* column, double param) const;

  // Interpolates from one column to the other, and refines the result when that is asked for. A tolerance of 0 stands
  // for the resolution.
  double GetEquivalentParamGen(const HyxCurve* from, double param, const HyxCurve* to, const Range& limits,
                               short refine, double tolerance) const;

  Column _refParams, _curveParams;
  int _count = 0;
  Origin _origin = NoArrays;
  // 1 when the column strictly rises, -1 when it strictly falls, and 0 when it does neither.
  int _refSense = 0, _curveSense = 0;
};

// How many tables that don't rise or fall strictly have been reported in this process.
int HyxSetOfPointsMapXNonMonotonousCount();

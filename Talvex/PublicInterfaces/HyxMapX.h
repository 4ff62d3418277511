#pragma once
#include "HyxOwnedPart.h"
#include "HyxParamData.h"
#include "HyxQelClassPool.h"
#include <type_traits>
#include <typeinfo>
#include <utility>

class HyxCloneManager;
class HyxCrvLimits;
class HyxCrvParam;
class HyxCurve;
class HyxEdgeCurve;
class HyxMathFunctionX;
class HyxQelOutput;
class HyxQelStream;
struct HyxMathTransformation1D;

// First line of the body of each class of mappings: its pool, its kind, its size and its copies.
#define HyxDeclareMapping(Class, kind)                                                                                 \
  HyxDeclareClassPool(Class, 15, hyxqelPoolGEOM)                                                                       \
  Type GetType() const override { return kind; }                                                                       \
  size_t GetStaticMemoryBytes() const override { return sizeof(Class); }                                               \
  HyxMapX* Duplicate() const override { return new Class(*this); }                                                     \
  bool TakeOver(HyxMapX& other) override { return TakeOverAs(*this, other); }

// Relates the parameters of two curves that describe the same piece of geometry: for a position on one of them, it
// gives the corresponding position on the other. A mapping leads from its *reference curve* to its *curve*, and back.
// It covers a range of each, knows whether the two run the same way, and records the largest gap between corresponding
// points.
//
//   HyxLinearMapX map(line, line->GetLimits(), edge, edge->GetLimits(), 0, 1);
//   HyxCrvParam onEdge;
//   map.GetEquivalentParam(line, line->CreateParam(5), onEdge);
//
// This class by itself maps a curve onto itself. The kinds that join two curves derive from it:
//
//   HyxTrivialMapX                    one range of equal parameters, which serves both curves
//   HyxIdentityMapX                   equal parameters, and a range for each curve
//   HyxLinearMapX                     parameters that correspond by a scale and a shift
//   HyxMathFunctionMapX               two functions, one for each way
//   HyxSetOfPointsMapX                a table of corresponding parameters, refined on the curves themselves
//   HyxProjectCrvSurMapX              such a table for a curve and its projection onto another curve or a surface
//   HyxProjectInDirectionCrvSurMapX   such a table for a curve and its projection along a direction
//   HyxAdjustedMapX                   another mapping, stretched between given ends
//
// A mapping holds no reference on its curves: whoever keeps it keeps them alive. Its copies are independent of it.
//
// An edge curve owns its mappings, and these stay on its curves: SetCurve, SetCurves, Invert, SetEdgeCurve, and an
// assignment that would give them others, raise HyxGeoObInError. Change a copy, and make another edge curve of that.
//
// Where an operation takes a curve, that is one of the two; any other raises HyxTalvexInputError::
// InvalidInputCurveDoesNotBelongToEdgeCurve. A null mapping is fatal. All parameters are global ones.
class HyxMapX : public HyxOwnedPart {
public:
  HyxDeclareClassPool(HyxMapX, 15, hyxqelPoolGEOM)

  enum Type {
    SingleCurve = 0,   // also the kind of a HyxAdjustedMapX
    Trivial = 1,
    Identity = 2,
    Linear = 3,
    MathFunction = 4,
    SetOfPoints = 5,
    ProjectCrvSur = 6,
    ProjectInDirectionCrvSur = 7
  };

  // The modes of Unextrapolate.
  enum UnextrapolateMode { CutToLimits = 0, OnlyCheck = 1 };

  explicit HyxMapX(const HyxCurve* refCurve, const HyxEdgeCurve* edgeCurve = nullptr)
      : _refCurve(refCurve), _edgeCurve(edgeCurve) {}
  explicit HyxMapX(const HyxMapX* other);
  HyxMapX(const HyxMapX&) = default;
  HyxMapX& operator=(const HyxMapX&);   // an owned one refuses other curves, and keeps its edge curve
  ~HyxMapX() override = default;

  size_t GetStaticMemoryBytes() const override { return sizeof(HyxMapX); }

  const HyxCurve* GetRefCurve() const { return _refCurve; }
  // The edge curve that the mapping belongs to, or null. A copy has the same one, though that doesn't own it.
  const HyxEdgeCurve* GetEdgeCurve() const { return _edgeCurve; }
  void SetEdgeCurve(const HyxEdgeCurve* edgeCurve) {
    if (edgeCurve != _edgeCurve) RefuseIfOwned();
    _edgeCurve = edgeCurve;
  }

  // Stream writes the kind of a mapping and its values, and UnStream creates the same mapping between the two given
  // curves; the caller deletes it. It is null for an unknown kind, of which nothing more is read. A HyxAdjustedMapX
  // comes back as a mapping of the reference curve alone.
  static void Stream(HyxQelStream&, const HyxMapX*, const char* label = "");
  static void UnStream(const HyxCurve* refCurve, const HyxCurve* curve, HyxQelStream&, HyxMapX*& mapping,
                       const char* label = "");

  // The range that the mapping covers on one of its curves. SetLimits moves it, and does nothing for a mapping without
  // a range of its own, which covers the maximal limits. It takes the ends as they are, in any order; only one that is
  // no number raises HyxTalvexInputError::InvalidInputValueBeetweenR.
  virtual void SetLimits(const HyxCurve*, const HyxCrvLimits&);
  virtual void GetLimits(const HyxCurve*, HyxCrvParam& low, HyxCrvParam& high) const;
  virtual void GetLimits(const HyxCurve*, HyxCrvLimits&) const;
  // The range over which the correspondence itself is defined on a curve, which may be wider or narrower than the
  // limits. A kind with a closed formula answers minus and plus HyxMathInfinite.
  virtual void GetMappingLimits(const HyxCurve*, double& low, double& high) const;

  // Creates a function that leads from a parameter of the reference curve to the one of the curve, or back when
  // `direction` is 0. The caller deletes it. It is null where there is no such function.
  //
  // With `useLimits` a kind may build a new function of the values, four parameters that correspond by pairs. Each kind
  // says how it reads them.
  virtual HyxMathFunctionX* CreateFunctionX(short direction, unsigned char useLimits, const double* values) const;
  // 1 when the two curves run the same way, and -1 when they run against each other.
  virtual short GetOrientation() const { return 1; }

  // The largest distance between corresponding points, as it was recorded. ComputeMaxGap measures it, records it and
  // answers it; ForceMaxGap records the given one.
  virtual double GetMaxGap() const { return 0; }
  virtual double ComputeMaxGap() { return 0; }
  virtual void ForceMaxGap(double) {}

  virtual short IsATypeOf(Type type) const { return type == GetType(); }
  virtual Type GetType() const { return SingleCurve; }
  virtual unsigned char IsAdjustedMapXType() const { return 0; }
  bool IsProjection() const { return GetType() == ProjectCrvSur || GetType() == ProjectInDirectionCrvSur; }

  // Both work on the values alone. The curves, and what steers the refinement of a projection, are not among them.
  // Damaged data raises HyxMathStreamError.
  virtual void Stream(HyxQelStream&);
  virtual void UnStream(HyxQelStream&);
  // Mappings with the same data may be written once. Those with the same sorting key are worth comparing; -1 means that
  // this one shares nothing.
  virtual int GetStreamSortingKey(HyxQelStream&) const { return -1; }
  virtual int HasCommonStreamData(const HyxMapX* /*other*/, HyxQelStream&) const { return 0; }
  // Takes that data from another mapping of the same kind. A count below 1 is fatal.
  virtual void CopyCommonStreamData(const HyxMapX* other, int count, HyxQelStream&);
  // Whether streams of this version can hold the mapping, as an answer and in `mustStream`.
  virtual unsigned char IsStreamable(int version, unsigned char& mustStream) const;

  // Finds the position on the other curve that corresponds to one on `from`. It lies within the limits on that curve.
  // With `refine`, a kind that interpolates improves the position on the curves themselves.
  virtual void GetEquivalentParam(const HyxCurve* from, const HyxCrvParam& position, HyxCrvParam& equivalent,
                                  short refine = 1) const;
  // The same, where the refinement may stop once the points are as near as the tolerance.
  virtual void GetApproximateEquivalentParam(const HyxCurve* from, const HyxCrvParam& position, const double& tolerance,
                                             HyxCrvParam& equivalent) const;

  // The second curve, or null when there is none.
  virtual const HyxCurve* GetCurve() const { return nullptr; }
  // The one of its two curves that is not the given one.
  virtual const HyxCurve* OtherCurve(const HyxCurve*) const;
  // Puts another curve in the place of `old`. The transformation leads from the parameter of the old curve to that of
  // the new one; null means that they are equal. One with the factor 0 raises
  // HyxTalvexInputError::InvalidInputValueLargerThanR, and nothing changes.
  //
  // Answers the mapping that holds afterwards. It is this one, or a new and simpler one: then the caller owns that, and
  // deletes this one.
  virtual HyxMapX* SetCurve(const HyxCurve* old, const HyxCurve* replacement, const HyxMathTransformation1D*);
  // Replaces the curves, and nothing else. One that is null stays.
  virtual void SetCurves(const HyxCurve* refCurve, const HyxCurve* curve);
  // Exchanges the reference curve and the curve.
  virtual void Invert() {}

  // A new copy, which the caller deletes.
  virtual HyxMapX* Duplicate() const { return new HyxMapX(*this); }
  // Takes the values of another mapping that is about to be deleted, and answers whether the two are of the same class.
  // Otherwise both stay as they are. It takes no memory, so that it can't fail.
  virtual bool TakeOver(HyxMapX& other) { return TakeOverAs(*this, other); }
  // A copy between the images that the manager has of the curves. The caller deletes it.
  virtual HyxMapX* Clone(HyxCloneManager&) const;
  // A new mapping that leads over the curve which this mapping and the other one have in common. It joins the curve of
  // this one that is left with the one of the other. Two mappings of the same two curves give an identity between them.
  // The caller deletes it.
  virtual HyxMapX* CreateComposition(const HyxMapX* other) const;
  // 1 for the reference curve, 2 for the curve, and 0 for any other.
  virtual short IsContaining(const HyxCurve*) const;

  // Answers a simpler mapping that relates the same parameters, or this one. The caller owns a new one.
  virtual HyxMapX* Simplify() const { return const_cast<HyxMapX*>(this); }
  // Cuts the mapping down to these limits of the reference curve. With the mode OnlyCheck nothing changes: it only
  // tells whether that is possible. Answers 0 for success, and -1.
  virtual int Unextrapolate(const HyxCrvLimits&, double /*tolerance*/, int /*mode*/) { return 0; }
  virtual void Dump(HyxQelOutput&) const;
  // Cuts the ranges of both curves down to the parts that correspond.
  virtual void AdjustLimits() {}

protected:
  // Leads this mapping on over `common`, which is its curve, to the other curve of the other mapping.
  virtual void Compose(const HyxMapX* /*other*/, const HyxCurve* /*common*/) {}
  // GetEquivalentParam and GetApproximateEquivalentParam, for global parameters.
  virtual double GetEquivalentDouble(const HyxCurve* from, double param, short refine) const;
  virtual double GetApproximateEquivalentDouble(const HyxCurve* from, double param, const double& tolerance) const;
  // Brings the data of the mapping in line with its limits, after these have changed.
  virtual void UpdateLimits() {}

  template <class Kind> static bool TakeOverAs(Kind& mapping, HyxMapX& other) {
    if constexpr (std::is_move_assignable_v<Kind>) {
      if (typeid(mapping) != typeid(Kind) || typeid(other) != typeid(Kind)) return false;
      mapping = std::move(static_cast<Kind&>(other));
      return true;
    }
    return false;
  }

  // Lets a derived class ask another mapping for its GetEquivalentDouble.
  static double EquivalentOf(const HyxMapX& mapping, const HyxCurve* from, double param, short refine) {
    return mapping.GetEquivalentDouble(from, param, refine);
  }

  // The parameter itself between the two ends, and the nearer end outside. NaN stays NaN.
  static double Clamp(double param, double low, double high) {
    if (param < low) return low;
    return param > high ? high : param;
  }

  // The limits of a curve between two parameters, as an interval or as two positions. An end on the boundary of two
  // arcs goes to the arc that lies between the two ends.
  static void GetExtremityLimit(const HyxCurve*, double low, double high, HyxCrvLimits&);
  static void GetExtremityParams(const HyxCurve*, double low, double high, HyxCrvParam& lowEnd, HyxCrvParam& highEnd);

  // Both raise HyxTalvexInputError::InvalidInputCurveDoesNotBelongToEdgeCurve: the first for a curve that the mapping
  // doesn't join, the second where it has no way back from one of its curves.
  [[noreturn]] static void RaiseForeignCurve(const char* file = __builtin_FILE(), int line = __builtin_LINE());
  [[noreturn]] static void RaiseNoWayBack(const char* file = __builtin_FILE(), int line = __builtin_LINE());

  const HyxCurve* _refCurve;   // the curves and the edge curve are never owned

private:
  // The curve on which the positions lie that correspond to those on `from`.
  const HyxCurve& Target(const HyxCurve* from) const;

  friend class HyxAdjustedMapX;
  friend class HyxMapMathFunctionX;

  const HyxEdgeCurve* _edgeCurve;
};

#pragma once
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxQelClassPool.h"
#include "HyxQelOutput.h"
#include "HyxRawColl.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"
#include "HyxTextStream.h"
#include "HyxUnicodeString.h"
#include <map>

class HyxQelQueryManager;

// A record of how much of a geometry the model uses. Whoever uses a part of it reports that range, and the record keeps
// the *optimal limits*, which hold all ranges so far. They tell whether the geometry could do with smaller maximal
// limits:
//
//   HyxQelLimOfParmCurve record(curve, rangeOfFirstEdge, 0);
//   record.ChangeLimits(secondEdge, rangeOfSecondEdge, 0);
//   if (record.Check(query) == HyxQelLimOfParm::Reducible) ...
//
// This class by itself stands for an object without parameters, such as a point. HyxQelLimOfParmCurve and
// HyxQelLimOfParmSurface have optimal limits. Records don't own their objects, and must not outlive them.
//
// A record is out of use while it is disabled or its limits are dummies. It has nothing to say then.
class HyxQelLimOfParm {
public:
  HyxDeclareClassPool(HyxQelLimOfParm, 10, hyxqelPoolTEMP)

  enum Type : short { OtherType = 0, CurveType = 1, SurfaceType = 2 };
  // What Check answers of the maximal limits.
  enum Checkup {
    Fitting = 0,
    Reducible = 1,   // they have arcs or patches that nobody uses
    NotChecked = 2   // the optimal limits are not available, or leave the maximal ones
  };
  // Which ends of the limits a dump shows.
  enum DumpedEnds : short { LowEnd = 1, HighEnd = 2, BothEnds = 3 };

  // The object must be neither a curve nor a surface; null is fatal.
  explicit HyxQelLimOfParm(HyxIQelObject*);
  // Any object will do, and null too. But a null query manager is fatal.
  HyxQelLimOfParm(HyxIQelObject*, const HyxQelQueryManager*);
  HyxQelLimOfParm(const HyxQelLimOfParm&) = default;
  HyxQelLimOfParm& operator=(const HyxQelLimOfParm&) = default;
  virtual ~HyxQelLimOfParm() = default;

  HyxIQelObject* GetObject() const { return _object; }
  short GetType() const { return _type; }

  // A number of the caller's choice, by which records can be sorted.
  unsigned short GetLevel() const { return _level; }
  void SetLevel(unsigned short level) { _level = level; }
  // The maximal limits are needed as they are, so they never count as reducible.
  unsigned char IsMaxLimits() const { return _needsMaxLimits; }
  void SetMaxLimits() { _needsMaxLimits = true; }
  // Whether the range that was reported last had been extended to whole arcs.
  unsigned char IsExtendedToArcLimits() const { return _isExtended; }
  unsigned char IsDisabledAnalysis() const { return _isDisabled; }
  void SetDisabledForAnalysis() { _isDisabled = true; }
  // Dummy limits only fill the place: the next range that is reported replaces them.
  unsigned char IsDummyLimits() const { return _hasDummyLimits; }
  void SetDummyLimits(short isDummy) { _hasDummyLimits = isDummy != 0; }
  // A mark of the caller's: the range in use has no length.
  unsigned char IsUsefulDegenerated() const { return _isDegenerated; }
  void SetUsefulDegenerated() { _isDegenerated = true; }

  Checkup Check(HyxQelQueryManager&) const;

  // Whether the record is in use, and its optimal limits belong to the geometry as it is now.
  virtual unsigned char OptimalLimits_IsAvailable() const { return IsInUse(); }
  // Whether, in a direction with knots, the first arc or patch in use has a number above 1. Empty optimal limits pass
  // for such. With `onMaxLimits` it is the number of the first arc of the knot vector that counts.
  virtual unsigned char IsKnot_NegativeOffset(unsigned char /*onMaxLimits*/) const { return 0; }
  // Answers 1 when the maximal limits could be cut down to fewer arcs or patches, and 0 when they fit. It answers -1
  // when the optimal limits leave them, or when there is nothing to compare.
  //
  // On an edge curve, ends that lie within its gap of each other count as one.
  virtual int OptimalLimits_ComparedWith_MaxLimits(HyxQelQueryManager&) const { return IsInUse() ? 0 : -1; }
  // Whether the current limits of the geometry lie inside the optimal limits. When there is nothing to compare, the
  // answer is NothingToCompare, which passes for yes.
  virtual unsigned char CurrentLimits_Inside_OptimalLimits() const { return IsInUse() ? 0 : NothingToCompare; }
  // The number of arcs or patches that the optimal and the maximal limits reach.
  virtual void GetWeight(int& useful, int& maximal) const { useful = maximal = 0; }
  virtual int GetMaxLimitsWeight() const { return 0; }
  static constexpr unsigned char NothingToCompare = 0xFF;

  // Writes the name of the object, and its optimal and maximal limits.
  virtual void Dump(HyxQelOutput&) const;
  // Writes limits, each end as an arc or patch and a local parameter: "[   1/ 0.5000000 ->   3/2.00000   ]". Limits of
  // one position are written whatever the ends asked for. Text goes to a stream, an output or a string.
  static void Dump(const HyxCrvLimits&, std::ostream&, short ends);
  static void Dump(const HyxSurLimits&, std::ostream&, short ends);
  template <class Limits> static void Dump(const Limits& limits, HyxQelOutput& output, short ends) {
    if (output.IsActive()) Dump(limits, *output.GetStream(), ends);
  }
  template <class Limits> static void Dump(const Limits& limits, HyxUnicodeString& text, short ends) {
    HyxTextStream stream;
    Dump(limits, stream, ends);
    text = HyxUnicodeString(stream.str());
  }

  // The setting HyxQelLimTag lists tags, such as "12,40". Each change of the limits of these objects is reported on the
  // test harness, or else on the standard output.
  //
  // Whether the changes of an object are reported. Null is allowed.
  static unsigned char HyxQelLimTag(const HyxIQelObject*);
  // Answers the number of the next report on an object, and counts it. The first one has the number 1. Without any tag
  // in the setting, the answer is always 0.
  static int hyxqellimtag(unsigned tag);
  // Ends the reports of this process.
  static void CleanSessionAtExit();

protected:
  HyxQelLimOfParm(HyxIQelObject*, Type, bool isExtended);

  bool IsInUse() const { return !_isDisabled && !_hasDummyLimits; }
  // Whether limits are not empty and belong to a geometry. Otherwise their reference is null or the default one, which
  // can't tell their global parameters.
  template <class Limits> static bool IsOnGeometry(const Limits& limits) {
    return !limits.IsEmpty() && limits.GetReference() && limits.GetReference() != Limits().GetReference();
  }
  // Reports that the limits were asked to change for `user`, which may be null.
  template <class Limits>
  void HyxQelLimTag_ChangeLimits(const HyxIQelObject* user, const Limits& former, const Limits& changed) const;

  bool _isExtended = false, _hasDummyLimits = false;

private:
  static void Initialise();   // reads the setting at the first record

  static unsigned char _Initialised;
  static std::map<unsigned, int>* _HyxQelLimTag;   // the number of the next report for each tag; null without tags

  HyxIQelObject* _object;   // never owned
  Type _type = OtherType;
  unsigned short _level = 0;
  bool _needsMaxLimits = false, _isDisabled = false, _isDegenerated = false;
};

// What the records of curves and surfaces have in common.
template <class Geometry, class Limits> class HyxQelLimOfParmOfGeometry : public HyxQelLimOfParm {
public:
  const Limits& GetLimits() const { return _limits; }
  void GetLimits(Limits& limits) const { limits = _limits; }
  // Widens the optimal limits to hold one more range. `user` is what needs the geometry there; it only serves for
  // reports, and may be null. `isExtended` tells whether the range has been extended to whole arcs or patches.
  void ChangeLimits(const HyxIQelObject* user, const Limits& range, short isExtended);

  unsigned char OptimalLimits_IsAvailable() const override;
  unsigned char IsKnot_NegativeOffset(unsigned char onMaxLimits) const override;
  int OptimalLimits_ComparedWith_MaxLimits(HyxQelQueryManager&) const override;
  unsigned char CurrentLimits_Inside_OptimalLimits() const override;
  void GetWeight(int& useful, int& maximal) const override;
  int GetMaxLimitsWeight() const override;
  using HyxQelLimOfParm::Dump;
  void Dump(HyxQelOutput&) const override;

protected:
  HyxQelLimOfParmOfGeometry(Geometry*, const Limits&, Type, short isExtended);

  Geometry& GetGeometry() const { return static_cast<Geometry&>(*GetObject()); }
  Limits GetMaxLimits() const;   // empty for a geometry that has been removed

  Limits _limits;
};

class HyxQelLimOfParmCurve : public HyxQelLimOfParmOfGeometry<HyxCurve, HyxCrvLimits> {
public:
  HyxDeclareClassPool(HyxQelLimOfParmCurve, 10, hyxqelPoolTEMP)

  HyxQelLimOfParmCurve(HyxCurve* curve, const HyxCrvLimits& limits, short isExtended)
      : HyxQelLimOfParmOfGeometry(curve, limits, CurveType, isExtended) {}

  HyxCurve* GetCurve() const { return &GetGeometry(); }

  // Widens limits on a curve to whole arcs, within its maximal limits. A single position on a knot goes to the arcs on
  // both sides. The answer is the sum of 10 if the low end has moved and 1 if the high end has. Limits with the
  // reference of another curve are fatal, and a curve without knots changes nothing.
  static short ExtendToArcLimits(const HyxCurve*, HyxCrvLimits&);
};

class HyxQelLimOfParmSurface : public HyxQelLimOfParmOfGeometry<HyxSurface, HyxSurLimits> {
public:
  HyxDeclareClassPool(HyxQelLimOfParmSurface, 10, hyxqelPoolTEMP)

  HyxQelLimOfParmSurface(HyxSurface* surface, const HyxSurLimits& limits, short isExtended)
      : HyxQelLimOfParmOfGeometry(surface, limits, SurfaceType, isExtended) {}

  HyxSurface* GetSurface() const { return &GetGeometry(); }

  // Appends the patches of the maximal limits that lie outside the optimal ones, as a number in u and one in v for
  // each. Answers 1, or NothingToCompare when the surface has no maximal limits. It answers 0, and appends nothing,
  // when the record is out of use or the optimal limits are not inside the maximal ones.
  virtual unsigned char UselessPatches_ComparedWith_MaxLimitsPatches(HyxRawCollint& patchesU,
                                                                     HyxRawCollint& patchesV) const;

  // Widens limits on a surface to whole patches, as for a curve. A direction without knots keeps its ends. The answer
  // is the sum of 1000 if the low end in u has moved, 100 for the low end in v, 10 for the high end in u and 1 for the
  // high end in v.
  static short ExtendToArcLimits(const HyxSurface*, HyxSurLimits&);
};

// For a HyxHashTabHyxQelLimOfParm, in which all records of one object are equal. Null is fatal.
unsigned HashKeyHyxQelLimOfParm(HyxQelLimOfParm*);
int CompareHyxQelLimOfParm(HyxQelLimOfParm*, HyxQelLimOfParm*);

// Functions for sorting records in ascending order: by the level, the tag or the type, and then by the tag. Each
// answers -1, 0 or 1. Null is fatal.
int HyxQelLimOfParmSortByLevel(const HyxQelLimOfParm*, const HyxQelLimOfParm*);
int HyxQelLimOfParmSortByTag(const HyxQelLimOfParm*, const HyxQelLimOfParm*);
int HyxQelLimOfParmSortByType(const HyxQelLimOfParm*, const HyxQelLimOfParm*);

#pragma once
#include "HyxCompareResult.h"
#include "HyxGeometryQel.h"
#include "HyxHashedArray.h"
#include "HyxNewHashTable2Entries.h"
#include "HyxQelClassPool.h"
#include "HyxQelVirtual.h"
#include "HyxRawColl.h"
#include "HyxSoftwareConfiguration.h"
#include <memory>
#include <optional>

class HyxGeometry;
class HyxQelStream;

// How geometries are compared (HyxGeometryQel::CompareGeometry), and what has been found so far.
//
// The context keeps the outcome for each pair, so that a surface under many curves is compared only once. An outcome is
// forgotten when one of the two geometries changes, and all are when a setting does. The context holds a use of each
// geometry that it has compared: that keeps its memory, but not its place in the model.
//
// The operations on tags, checksums and records concern pairs within one factory only. A copy of a context goes on by
// itself.
class HyxCompareContext : public HyxQelVirtual {
public:
  // The context holds a reference on the configuration, which may be null. The level of that decides which limits count
  // at first. Two points are the same when they are no farther apart than the tolerance; a negative one counts as
  // 1e-38, and so does a NaN.
  HyxCompareContext(HyxSoftwareConfiguration*, double tolerance);

  HyxSoftwareConfiguration* GetConfig() const { return _configuration.Get(); }
  short GetCurrentLevel() const { return static_cast<short>(GetQelLevel(GetConfig(), "HyxCompareContext")); }

  double GetTolerance() const { return _settings.tolerance; }
  // Below the level HyxQelVersionLevel_CompareGeometry_IgnoreCurrentLimits, outcomes that were found with the former
  // tolerance stay.
  void SetTolerance(double);

  // Whether the limits in use must agree. If so, only what lies inside them is compared; otherwise all that the
  // geometries can be extended to.
  bool GetCheckCurrentLimits() const { return _settings.currentLimits; }
  void SetCheckCurrentLimits(bool check) { Change(&Settings::currentLimits, check); }
  // Whether the limits must agree up to which the geometry can be extended. Those of lines and planes follow from the
  // size of the model. Circles have a switch of their own.
  bool GetCheckMaximumLimits() const { return _settings.maximumLimits; }
  void SetCheckMaximumLimits(bool check) { Change(&Settings::maximumLimits, check); }
  bool GetCheckCircleMaxLimits() const { return _settings.circleMaxLimits; }
  void SetCheckCircleMaxLimits(bool check) { Change(&Settings::circleMaxLimits, check); }
  // A switch for other libraries. This one only keeps it.
  bool GetCheckExtrapolatedGeometry() const { return _settings.extrapolatedGeometry; }
  void SetCheckExtrapolatedGeometry(bool check) { Change(&Settings::extrapolatedGeometry, check); }

  // Gives the result the outcome that is known for the two, whatever the result allows, and answers whether there is
  // one. It always is for a geometry that is null or removed, and for a geometry and itself.
  bool GetComparison(const HyxGeometry* first, const HyxGeometry* second, HyxCompareResult&);
  // Keeps the outcome for the two. It should be the one that was found before anything was allowed or not. An outcome
  // that is known already stays.
  void StoreComparison(const HyxGeometry* first, const HyxGeometry* second, const HyxCompareResult&);

  // On demand, the context also lists the pairs that were found or looked up as the same since. Positions count from 0.
  bool GetStoreSameComparedGeometries() const { return _listsSame; }
  void SetStoreSameComparedGeometries(bool store) { _listsSame = store; }
  int GetNumSameComparedGeometries() const { return _same.Size(); }
  // Gives null for both at a position outside the list.
  void GetSameComparedGeometries(int position, HyxGeometry*& first, HyxGeometry*& second) const;
  void ClearSameComparedGeometries() { _same = HyxNewHashTable2Entries(); }

  // The known outcomes, by positions from 0. The smaller tag comes first. GetCacheElement answers false for a position
  // outside, for a pair that has no tags in one factory, and for one that has changed since.
  int GetNumCacheElements() const { return _known.Size(); }
  bool GetCacheElement(int position, unsigned& firstTag, unsigned& secondTag, HyxCompareGeometryOutcome&) const;

  // Refills the list with ten numbers: how many pairs of the factory have a point, a curve or a surface first, and then
  // how many of its pairs have each outcome, in the order 0, 1, 2, 5, 6, 3, 4. A null factory is fatal. It always
  // answers true.
  static int GetNumCheckSumValues() { return 10; }
  bool ComputeCheckSumValues(HyxGeoFactory*, HyxRawCollint& values) const;

  // Writes the settings and the known outcomes for points, curves and surfaces. When these belong to several factories
  // or have no tags, a warning on HyxQelOutput::GetOut tells that none is written.
  void Stream(HyxQelStream&) const;
  // Reads what Stream has written, and looks for the geometries in the factory, which may be null. Outcomes that are
  // known already stay, unless a setting changes. A damaged record raises HyxMathStreamError, and leaves the context as
  // it was.
  void UnStream(HyxGeoFactory*, HyxQelStream&);

private:
  struct Settings {
    double tolerance = 0;
    bool currentLimits = true, circleMaxLimits = false, extrapolatedGeometry = false, maximumLimits = false;
    bool operator==(const Settings&) const = default;
  };
  // A geometry as it was when it was compared.
  struct Compared {
    explicit Compared(HyxGeometryQel&);
    bool IsUnchanged() const;

    HyxShared<HyxGeometryQel> geometry;
    unsigned changes;
  };
  struct KnownOutcome {
    // The memory of the pool serves the next context too. For millions of outcomes, new pages would cost more than the
    // comparisons.
    HyxDeclareClassPool(KnownOutcome, 100, hyxqelPoolGEOM)

    KnownOutcome(HyxGeometryQel& a, HyxGeometryQel& b, HyxCompareGeometryOutcome o) : first(a), second(b), outcome(o) {}
    bool IsUpToDate() const { return first.IsUnchanged() && second.IsUnchanged(); }
    const HyxRootSharedDataQel* GetFactory() const;   // null unless both are in the same one

    Compared first, second;
    HyxCompareGeometryOutcome outcome;
  };
  // Owns its entries. A copy has copies of them.
  struct KnownOutcomes : HyxHashedArray<std::unique_ptr<KnownOutcome>> {
    KnownOutcomes() = default;
    KnownOutcomes(const KnownOutcomes& other) : HyxHashedArray(other.Size()) {
      for (int i = 0; i < other.Size(); ++i) Add(other.Hash(i), std::make_unique<KnownOutcome>(*other[i]));
    }
    KnownOutcomes(KnownOutcomes&&) = default;
    KnownOutcomes& operator=(KnownOutcomes other) {
      HyxHashedArray::operator=(std::move(other));
      return *this;
    }
  };
  struct Record;

  static Settings DefaultsOf(const HyxSoftwareConfiguration*, double tolerance);
  void Change(bool Settings::*setting, bool check);
  void ForgetAll();

  std::optional<HyxCompareGeometryOutcome> Find(const HyxGeometry* first, const HyxGeometry* second) const;
  int Locate(const HyxGeometryQel& first, const HyxGeometryQel& second) const;
  Record MakeRecord() const;
  void Take(const Record&, HyxGeoFactory&);

  HyxShared<HyxSoftwareConfiguration> _configuration;
  Settings _settings;
  KnownOutcomes _known;
  bool _listsSame = false;
  HyxNewHashTable2Entries _same;   // of the objects, which `_known` holds
};

#pragma once
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxQelOperator.h"
#include <vector>

class HyxCurve;
class HyxIQelUnknown;
class HyxListPtrHyxQelObject;

// Conducts a query of how much of the geometry of a model is used. The kernel's topology library implements it; here
// are the objects that it begins with, and its switches.
class HyxQelQueryManager : public HyxQelOperator {
public:
  enum TypeOfQuery : int {};   // each implementation has values of its own

  ~HyxQelQueryManager() override;

  TypeOfQuery GetQueryType() const { return _queryType; }
  HyxSoftwareConfiguration* GetSoftwareConfiguration() const override { return _configuration.get(); }
  // Limits the query to these objects. The list is the caller's, and must outlive the query. To set it again is fatal.
  void SetLimitedScope(const HyxListPtrHyxQelObject&);
  void SetEmitterObjectsCount(int count) { _emitterObjectsCount = count; }

  // Whether the maximal limits of this edge curve may only be cut between two arcs. Otherwise they may also be cut
  // within an arc.
  virtual bool IsCutBetweenArcsOnly(const HyxCurve* edgeCurve) = 0;
  // Is fatal for an implementation that doesn't override it.
  virtual void SetMultiCopyPasteMode(int mode);

  // Switches of the query. Each is 0 at first, unless a comment says otherwise.
  void ForceLyingOnAnalysis() { _analysesLyingOn = true; }
  unsigned char IsLyingOnAUsefulUsefulDependancy() const { return _analysesLyingOn; }
  void ForceSpecsOfPOECToBeChecked() { _checksSpecsOfPOEC = true; }   // those of points on edge curves
  unsigned char AreSpecsOfPOECToBeChecked() const { return _checksSpecsOfPOEC; }
  unsigned char IsForceSecureCertifiedUnextrapolable() const { return _securesUnextrapolable; }   // 1 at first
  unsigned char IsForcedToExtendSurfaceOfLoop() const { return _extendsSurfaceOfLoop; }           // 1 at first
  unsigned char IsForcedToExtendToArcLimits() const { return _extendsToArcLimits; }               // 1 at first
  unsigned char IsForcedToExtendLoopLimits() const { return _extendsLoopLimits; }                 // 1 at first
  unsigned char IsAllowedNewFormat_NegativeOffset_KnotVector() const { return _allowsNegativeOffsets; }
  // Whether any of these types is left out of the query.
  unsigned char IsForcedDisableQelObjectType(unsigned types) const { return (_disabledTypes & types) != 0; }

  // Switches that may damage the model, for tests of the query.
  unsigned char IsForcedCorruptingUnextrapol() const { return _corruptsUnextrapolable; }
  unsigned char IsForceCorruptingForgetOriginalLimits() const { return _forgetsOriginalLimits; }
  unsigned char IsForceCorruptingNoUnavailablePropagation() const { return _propagatesNoUnavailable; }
  unsigned char IsForceCorruptingNoMaxLimitsPropagation() const { return _propagatesNoMaxLimits; }
  unsigned char IsForceCorruptingWithDegeneratedLimits() const { return _usesDegeneratedLimits; }

protected:
  // Holds references on the objects and the configuration. Null is fatal, also as an object.
  HyxQelQueryManager(HyxGeoFactory*, HyxSoftwareConfiguration*, const HyxListPtrHyxIQelUnknown& objects);

  void SetQueryType(TypeOfQuery type) { _queryType = type; }

  std::vector<HyxKept<HyxIQelUnknown>> _objects;
  const HyxListPtrHyxQelObject* _limitedScope = nullptr;   // not owned; null for no limit
  int _emitterObjectsCount = 0;

  bool _analysesLyingOn = false, _checksSpecsOfPOEC = false;
  bool _securesUnextrapolable = true, _allowsNegativeOffsets = false;
  bool _extendsSurfaceOfLoop = true, _extendsToArcLimits = true, _extendsLoopLimits = true;
  bool _corruptsUnextrapolable = false, _forgetsOriginalLimits = false, _usesDegeneratedLimits = false;
  bool _propagatesNoUnavailable = false, _propagatesNoMaxLimits = false;
  unsigned _disabledTypes = 0;   // geometric types, or-ed

private:
  const HyxKept<HyxSoftwareConfiguration> _configuration;
  TypeOfQuery _queryType{};
};

#pragma once
#include "HyxCloneManager.h"
#include "HyxExtClonableAttributes.h"
#include "HyxExtGeoOperator.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelAttrReframeDesignLimits.h"
#include "HyxQelObjectConvertAdapter.h"
#include "HyxQelStreamVersion.h"
#include <memory>

class HyxExtCloneExplicitAssoc;
class HyxMapGeoToAssoc;
class HyxQelMultiCopyPasteTransaction;
class HyxRecordedInputs;
class HyxUnmovedCopies;
struct HyxMathTransformation;

// The extension of each clone and transformation manager: what a copy between factories needs beyond the associations.
class HyxExtCloneManager : public HyxExtGeoOperator {
public:
  HyxDeclareClassPool(HyxExtCloneManager, 10, hyxqelPoolTEMP)

  HyxExtCloneManager();

  // Whether the first object came from a factory of another scale or size.
  unsigned char FactoryScaleIsChanging() const { return _isScaleChanging; }

  // Whether the present run has met objects that had an image already: a given one, or that of an earlier run. Since
  // these may be other geometry, what is defined on them must be fitted to them.
  bool HasFormerImages() const { return _hasFormerImages; }
  void SetHasFormerImages(bool on) { _hasFormerImages = on; }

  // The adapter that replaces objects which can't be saved in the target version. It may be null.
  HyxQelObjectConvertAdapter* GetHyxQelObjectConvertAdapter() const { return _adapter.get(); }
  void SetHyxQelObjectConvertAdapter(std::unique_ptr<HyxQelObjectConvertAdapter>);
  void AddObjectToConvert(HyxIQelObject*);   // does nothing without an adapter

  // Raises the error of an object that is too large for the target, once it is moved. The transformation may be null.
  [[noreturn]] static void RaiseTooLarge(const HyxGeometry&, const HyxMathTransformation*, double targetSize);

  // Gives another manager the way back: for each image of this one, the input that it came from.
  void FillCloneWithReverseAssoc(HyxCloneManager* other);

  // Notes attributes that are to follow an object into its copy. The topology services put them there after the run.
  void TodoReportClonableAttribute(HyxIQelObject* origin, HyxIQelObject* destination, const HyxListPtrHyxQelAttribute&);
  HyxListPtrHyxExtClonableAttributes* GetClonableAttributes() const { return _attributes.get(); }   // null: none yet
  void FlushTabClonableAttributes();
  // Has the topology services report imprints to the journal. Nothing happens without them, attributes or a journal.
  void WriteImprintReport(HyxQelJournalList*&, HyxQelJournal::Type, unsigned char withInfo);

  // The ring of what the copies have noted of their former limits. Managers that paste together share it.
  HyxQelAttrReframeDesignLimits* GetReframeAnchorLink();
  void SetReframeAnchorLink(HyxQelAttrReframeDesignLimits*);

  // What the images of transformation managers stand on (HyxTransfoManager::GetUnmoved); null until one needs it.
  // Managers that paste together share it.
  std::unique_ptr<HyxUnmovedCopies>& UnmovedCopies();

  // Two marks for other libraries. The first can only be set while the extension has its operator.
  void SetGeometriesAreIdentical(unsigned char on);
  short GetGeometriesAreIdentical() const { return _areIdentical; }
  void SetSpecialMode(int mode) { _specialMode = mode; }
  int GetSpecialMode() const { return _specialMode; }

  // The record of a clone manager. Several runs go into one record, each with the inputs that are new to it.
  bool IsMultipleRun() override;
  // Makes a manager from a record, or gives one the inputs of its next run, and then answers null. The two numbers are
  // not used. Damaged data raises HyxMathStreamError.
  static HyxQelOperator* CreateOrUpdate(HyxCloneManager*, HyxQelStream&, short, short);
  HyxQelOperator* CreateOrUpdate(HyxQelStream&, short, short) override;
  void DumpMultipleRun(HyxQelStream&, HyxQelOutput&) override;
  // Takes all that the manager has for new to its next run.
  void FullGenerationFromAssocList();

protected:
  ~HyxExtCloneManager() override;
  void WriteInput(HyxQelStream&) override;
  void Dump(HyxQelOutput&) override;

private:
  friend HyxCloneManager;
  friend HyxExtCloneExplicitAssoc;
  friend HyxQelMultiCopyPasteTransaction;

  HyxCloneManager* GetManager() const { return static_cast<HyxCloneManager*>(GetGMOperator()); }

  HyxRecordedInputs GetRecordedInputs() const;
  void WriteRoot(HyxQelStream&) const;
  void WriteVariation(HyxQelStream&);
  void WriteSingleRun(HyxQelStream&) const;
  static HyxQelOperator* ReadRoot(HyxQelStream&);
  void ReadVariation(HyxQelStream&);
  static HyxQelOperator* ReadSingleRun(HyxQelStream&);

  // Joins the copy-paste transaction that is open, if it takes this manager. The manager then works on the map of the
  // transaction, in place of its own.
  void TestAndInitMultiCopyPaste(HyxSoftwareConfiguration*, HyxGeoFactory* source, HyxGeoFactory* target,
                                 const HyxMathTransformation*, HyxCloneManagerType, short& onlyBodies,
                                 HyxMapGeoToAssoc*& map);
  void SetOnlyBodiesInInput(short);
  // Raises HyxGeoObInError for an object that doesn't fit into the model of the target, or whose factory measures
  // otherwise.
  void TestInterFactoryCompatibity(int isFirst, HyxGeoFactory* source, HyxGeoFactory* target, HyxIQelObject*,
                                   unsigned char isIdentity, const HyxMathNonLinearTransformation*,
                                   const HyxMathTransformation*);

  // The steps of a conversion: the first two before the images are made, and the last one after.
  void ConvertIfTooNew(HyxIQelObject*);
  void ConvertHyxBackIncompatibleObjects(HyxMapGeoToAssoc&);
  void ReplaceIncompatibleByCloneImage(const HyxMapGeoToAssoc&);

  std::unique_ptr<HyxExtCloneExplicitAssoc> _explicitAssociations;   // null until a run is recorded
  std::unique_ptr<HyxListPtrHyxIQelObject> _volatileVertices;
  HyxQelMultiCopyPasteTransaction* _transaction = nullptr;   // not owned; null unless the manager has joined one
  int _targetVersion = HyxQelStreamVersion::NotSet;
  std::unique_ptr<HyxQelObjectConvertAdapter> _adapter;
  std::unique_ptr<HyxListPtrHyxExtClonableAttributes> _attributes;
  HyxReframeAnchor _anchor;
  std::unique_ptr<HyxUnmovedCopies> _unmovedCopies;
  bool _isScaleChanging = false, _hasFormerImages = false;
  short _areIdentical = 0;
  int _specialMode = 0;
};

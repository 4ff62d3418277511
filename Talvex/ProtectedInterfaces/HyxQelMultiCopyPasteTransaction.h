#pragma once
#include "HyxCloneManager.h"
#include "HyxKept.h"
#include "HyxMathTransformation.h"
#include "HyxQelAttrReframeDesignLimits.h"
#include "HyxQelTransaction.h"
#include "HyxSoftwareConfiguration.h"
#include <memory>
#include <optional>
#include <vector>

class HyxExtCloneManager;
class HyxMapGeoToAssoc;
class HyxQelContainer;
class HyxUnmovedCopies;

// Makes one copy-paste of several: while it is open, the clone managers of its thread share their images, so that what
// two pasted objects have in common is copied once. The first manager settles the two factories. One between other
// factories raises HyxTalvexInternalError::InvalidMethodCall at its first Add, or works on its own if the transaction
// was made for two factories. So does one with another transformation than the first, which must be an isometry.
//
//   HyxQelMultiCopyPasteTransaction paste(source, target);
//   ... any number of clone managers
//   paste.Clean();
//
// Until Clean, no image goes with its last user. Clean removes those that nothing uses any more, unless they are
// explicit, and completes the bodies. From then on the managers have forgotten their inputs and images, and a new paste
// takes a new transaction.
class HyxQelMultiCopyPasteTransaction : public HyxQelTransaction {
public:
  HyxDeclareClassPool(HyxQelMultiCopyPasteTransaction, 2, hyxqelPoolTEMP)

  // The first manager decides which factories are meant.
  HyxQelMultiCopyPasteTransaction();
  // Either factory may be null, which leaves it to the first manager.
  HyxQelMultiCopyPasteTransaction(HyxGeoFactory* source, HyxGeoFactory* target);
  ~HyxQelMultiCopyPasteTransaction() override;
  HyxQelMultiCopyPasteTransaction(const HyxQelMultiCopyPasteTransaction&) = delete;
  HyxQelMultiCopyPasteTransaction& operator=(const HyxQelMultiCopyPasteTransaction&) = delete;

  // Answers the innermost one that is open on this thread, or null.
  static HyxQelMultiCopyPasteTransaction* GetOpen();
  // Is called when the contents of a factory are about to go: no image there is kept any longer.
  static void EndUsesIn(const HyxGeoFactory* implicitFactory);

  // Does all of its work even when a part of it raises. The caller then gets the first error.
  void Clean() override;

  // While the mode is not 0, no body is taken for completion. Answers the former mode.
  int ChangeTemporaryFreezeMode(int mode) { return std::exchange(_freezeMode, mode); }
  // The operator that cleans the new topology. Clean runs it.
  void SetBodyCleaner(std::unique_ptr<HyxQelOperator> cleaner) { _bodyCleaner = std::move(cleaner); }

protected:
  // A manager calls this before its first copy. `isAccepted` tells whether it may join; then `map` is the one that all
  // share, and `mode` that of the first manager. Factories that change on the way raise
  // HyxTalvexInternalError::InvalidMethodCall.
  void InitTransaction(HyxGeoFactory* source, HyxGeoFactory* target, HyxSoftwareConfiguration*,
                       const HyxMathTransformation*, HyxCloneManagerType, short& mode, HyxMapGeoToAssoc*& map,
                       int& isAccepted);
  // Null stands for no transformation.
  bool IsTransformationCompatible(HyxGeoFactory*, const HyxMathTransformation*) const;
  // Has Clean complete a body of the target. Answers false for anything else.
  bool AddBodyForCompleted(HyxIQelObject*);
  // Takes an unused body of the target off the list of those to complete. The answer is always 0.
  int IsMultiCopyPasteProtected(HyxIQelObject*, int);
  void GetInputAndOutputImplicitFactory(HyxGeoFactory*& source, HyxGeoFactory*& target) const;

private:
  friend HyxExtCloneManager;

  // The managers that work on the shared map.
  void Join(HyxExtCloneManager&);
  void Leave(HyxExtCloneManager&);
  void SetMode(short mode) { _mode = mode; }
  HyxQelAttrReframeDesignLimits* GetReframeAnchorLink();

  // The steps of Clean, in their order.
  void DetachManagers();
  void ReleaseImages();
  void ReleaseImage(HyxAssociation&);
  void RunBodyCleaner();
  void CompleteBodies();
  void RemoveUnusedBodies();
  void Forget();

  HyxQelContainer* GetTargetContainer() const;   // null once the target is closed
  void Remove(HyxIQelObject*) const;             // from the target; what is still used goes with its last user

  // What the constructor was given, as implicit factories. Null leaves it open.
  HyxKept<HyxGeoFactory> _expectedSource, _expectedTarget;
  // What the target had then, if both were given and are not the same.
  bool _isBetweenFactories = false;
  unsigned _objectsBefore = 0, _lastTagBefore = 0;

  // What the first manager has decided.
  bool _hasFirstManager = false;
  HyxKept<HyxGeoFactory> _source, _target;   // implicit
  HyxKept<HyxSoftwareConfiguration> _configuration;
  std::optional<HyxMathTransformation> _transformation;
  HyxCloneManagerType _type = HyxCloneAll;
  short _mode = 1;

  std::unique_ptr<HyxMapGeoToAssoc> _map;
  std::vector<HyxExtCloneManager*> _managers;
  std::unique_ptr<HyxUnmovedCopies> _unmovedCopies;   // null until a manager needs them
  std::vector<HyxKept<HyxIQelObject>> _bodiesToComplete, _unusedBodies;
  HyxReframeAnchor _anchor;
  std::unique_ptr<HyxQelOperator> _bodyCleaner;
  int _freezeMode = 0;
};

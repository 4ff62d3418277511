#pragma once
#include "HyxCloneManager.h"
#include "HyxExtGeoOperator.h"
#include "HyxKept.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelAttrReframeDesignLimits.h"
#include <memory>

class HyxMapGeoToAssoc;
class HyxQelMultiCopyPasteTransaction;
struct HyxMathTransformation;

// The extension of each clone and transformation manager: what a copy between factories needs beyond the associations.
class HyxExtCloneManager : public HyxExtGeoOperator {
public:
  HyxDeclareClassPool(HyxExtCloneManager, 10, hyxqelPoolTEMP)

  HyxExtCloneManager() : HyxExtGeoOperator(nullptr) {}

  unsigned char FactoryScaleIsChanging() const { return _isScaleChanging; }

protected:
  ~HyxExtCloneManager() override;

private:
  friend HyxCloneManager;
  friend class HyxTransfoManager;
  // To be completed with the rest of the class.

  // The first manager of a copy-paste of several objects joins its transaction, if there is one, and takes its map.
  void TestAndInitMultiCopyPaste(HyxSoftwareConfiguration*, HyxGeoFactory* source, HyxGeoFactory* target,
                                 const HyxMathTransformation*, HyxCloneManagerType, short& onlyBodies,
                                 HyxMapGeoToAssoc*& map);
  // Raises HyxGeoObInError for an object that doesn't fit into the model of the target.
  void TestInterFactoryCompatibity(int isFirst, HyxGeoFactory* source, HyxGeoFactory* target, HyxIQelObject*,
                                   unsigned char isIdentity, const HyxMathNonLinearTransformation*,
                                   const HyxMathTransformation*);

  std::unique_ptr<HyxListPtrHyxIQelObject> _volatileVertices;
  HyxQelMultiCopyPasteTransaction* _transaction = nullptr;   // not owned; null unless the manager has joined one
  int _targetVersion = 999;
  bool _isScaleChanging = false;
};

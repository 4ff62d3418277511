// What the library does when it is loaded, and when the process ends. C++ gives no order between source files, so every
// step that needs another one stands here. A static object elsewhere needs no other one to begin: most are constants,
// or are made at their first use.
#include "../../GeometricImpl.m/OptimiserReplay/HyxOptimiseContinuityOperator.h"
#include "../Playback/HyxechSetChannel.h"
#include "HyxCldAttributes.h"
#include "HyxCurveImpl.h"
#include "HyxDebugBodyNameAttr.h"
#include "HyxError.h"
#include "HyxExtGeoOperator.h"
#include "HyxFilletValueAttr.h"
#include "HyxForeignCurveData.h"
#include "HyxForeignDebugSurfaceData.h"
#include "HyxForeignGeometryData.h"
#include "HyxForeignPCurveData.h"
#include "HyxGeoBasicStreamFactory.h"
#include "HyxGeometryTmp.h"
#include "HyxISGMGeometricObjItfBldrImpl.h"
#include "HyxOGMCoreIContentQel.h"
#include "HyxOperatorAdapter.h"
#include "HyxQelAttrInstance.h"
#include "HyxQelAttrIsopar.h"
#include "HyxQelAttrReframeDesignLimits.h"
#include "HyxQelAttrTangentCrvCrvWarning.h"
#include "HyxQelAttributeBlackBox.h"
#include "HyxQelAttributeLinks.h"
#include "HyxQelAttributeOld.h"
#include "HyxQelCleanerAttribute.h"
#include "HyxQelCleanerSwitches.h"
#include "HyxQelDebugOperatorHook.h"
#include "HyxQelDomainBinder.h"
#include "HyxQelDynamic.h"
#include "HyxQelFromFileToObjects.h"
#include "HyxQelImprintAttribute.h"
#include "HyxQelLimOfParm.h"
#include "HyxQelReplayRecord.h"
#include "HyxQelSession.h"
#include "HyxQelStreamAttribute.h"
#include "HyxQelStreamBinderGeoItf.h"
#include "HyxQelStreamDifferentialSave.h"
#include "HyxQelStreamIncrementalOpen.h"
#include "HyxQelStreamList.h"
#include "HyxQelTare.h"
#include "HyxQelTransactionControl.h"
#include "HyxQel_OMX_MLK_TRACKER.h"
#include "HyxSettings.h"
#include "HyxStoFadingEdge.h"
#include "HyxStoTagLinksAttr.h"
#include "HyxSurfaceImpl.h"
#include "HyxUserGeometryQel.h"
#include "HyxVd_CHECKUP.h"
#include "HyxVd_SetOfAnomalyManager.h"
#include "HyxVunGeoAtExitQel.h"
#include "HyxWobMEM_AtExit.h"

HyxDefineDomainBinder(InternalQelAttr)
HyxDefineDomainBinder(BlackBoxAttr)
HyxDefineDomainBinder(HyxDebugBodyNameAttrSchmurz)
HyxDefineDomainBinder(HyxCldAttributesOnPoint)
HyxDefineDomainBinder(HyxCldAttributesOnTriangle)
HyxDefineDomainBinder(AIXCOMPACT)
HyxDefineDomainBinder(HyxQelDefAttrInstance)
HyxDefineDomainBinder(HyxQelDefAttrIsopar)
HyxDefineDomainBinder(HyxQelDefAttrTangentCrvCrvWarning)

namespace {

void ReadSettings() { HyxSettings::Install(HyxSettings::FromEnvironment()); }

void StartOperatorTimer() {
  const int mode = HyxSettings::Get().HyxQelOperator_TraceTimer;
  if (mode != 0) HyxQelOperator_Timer_Start(mode);
}

void ReadCleanerSwitches() {
  ForceHyxQelC1ModelerIsActive(HyxQelC1ModelerAsConfigured);
  HyxQelCleanerActivateHyxTrace(HyxQelCleanerIsActive(0));
}

void InstallAttributeLinkHooks() {
  HyxQelStreamAttrData::SetAddReference(HyxQelAddAttributeLink);
  HyxQelStreamAttrData::SetReleaseReference(HyxQelReleaseAttributeLink);
}

// The binder of a domain comes after its classes.
void RegisterAttributes() {
  HyxQelAttributeOld::HyxQelAttrIdSecureInit();
  HyxQelStreamAttribute::HyxQelAttrIdSecureInit();
  HyxQelAttributeBlackBox::HyxQelAttrIdSecureInit();
  HyxQelCleanerAttribute::HyxQelAttrIdSecureInit();
  HyxDebugBodyNameAttr::HyxQelAttrIdSecureInit();
  HyxStoTagLinksAttr::HyxQelAttrIdSecureInit();
  HyxQelStreamList::HyxQelAttrIdSecureInit();
  HyxQelTare::HyxQelAttrIdSecureInit();
  HyxQelImprintAttribute::HyxQelAttrIdSecureInit();
  HyxFilletValueAttr::HyxQelAttrIdSecureInit();
  HyxStoFadingEdge::HyxQelAttrIdSecureInit();
  HyxCldPointAttributes::HyxQelAttrIdSecureInit();
  HyxCldTriangleAttributes::HyxQelAttrIdSecureInit();
  HyxForeignCurveData::HyxQelAttrIdSecureInit();
  HyxForeignDebugSurfaceData::HyxQelAttrIdSecureInit();
  HyxForeignGeometryData::HyxQelAttrIdSecureInit();
  HyxForeignPCurveData::HyxQelAttrIdSecureInit();
  HyxForeignSurfaceData::HyxQelAttrIdSecureInit();
  HyxQelAttrInstance::HyxQelAttrIdSecureInit();
  HyxQelAttrIsopar::HyxQelAttrIdSecureInit();
  HyxQelAttrReframeDesignLimits::HyxQelAttrIdSecureInit();
  HyxQelAttrTangentCrvCrvWarning::HyxQelAttrIdSecureInit();
  InternalQelAttrExt::Register();
  BlackBoxAttrExt::Register();
  HyxDebugBodyNameAttrSchmurzExt::Register();
  HyxCldAttributesOnPointExt::Register();
  HyxCldAttributesOnTriangleExt::Register();
  AIXCOMPACTExt::Register();
  HyxQelDefAttrInstanceExt::Register();
  HyxQelDefAttrIsoparExt::Register();
  HyxQelDefAttrTangentCrvCrvWarningExt::Register();
}

void DeclareServicesForFiles() {
  using Dynamic = HyxQelDynamic;
  Dynamic::Declare(Dynamic::LoadNQel, reinterpret_cast<LibraryFunction>(HyxQelFromNQelToObjects));
  Dynamic::Declare(Dynamic::IncOpenNQel, reinterpret_cast<LibraryFunction>(HyxQelIncOpenNQel_Init));
  Dynamic::Declare(Dynamic::DiffSaveNQel, reinterpret_cast<LibraryFunction>(HyxQelDiffSaveNQel_Init));
}

// The steps of the clean-up, in order. Open containers are left alone, and so are the registries of versions and
// attributes, which they need.
void CleanUp() {
  HyxVd_SetOfAnomalyManager::CleanAtExit();
  HyxVd_CHECKUP::DeleteCheckUpForCompleted();   // which may hold objects
  HyxQelObject::CleanSessionAtExit();
  HyxQelLimOfParm::CleanSessionAtExit();
}

struct StartUp {
  StartUp() {
    ReadSettings();
    StartOperatorTimer();
    ReadCleanerSwitches();
    InstallAttributeLinkHooks();
    RegisterAttributes();
    HyxQelSession::RegisterInterfaces();
    HyxOGMCoreIContentQel::RegisterInterface();
    HyxUserGeometryQel::RegisterInterface();
    HyxQelStreamBinderGeoItf::Register();
    HyxechSetChannel::RegisterInterface();
    DeclareServicesForFiles();
    HyxCurveImpl::RegisterInterface();
    HyxSurfaceImpl::RegisterInterface();
    HyxIQelOperatorImpl::HyxIQelOperator_MetaClass();
    HyxIPrtOperatorImpl::HyxIPrtOperator_MetaClass();
    HyxISGMGeometricObjItfBldrImpl::Register();
    HyxGeometryTmp::RegisterInterfaces();
    HyxGeoBasicStreamFactory::Register();
    HyxOptimiseContinuityOperator::Register();
    SetCreateOrRemoveDebugAutomaticHyxQelOperatorsCallBacks(HyxQelDebugOperatorHook::Toggle);
    HyxWobMEM_AtExit(HyxVunGeoAtExit);
  }
  // The list of HyxWobMEM_AtExit alone would not do. In a program that is linked with this library, that list runs too
  // late: when the libraries in between have already ended.
  ~StartUp() {
    HyxVunGeoAtExit();
    HyxQelTransactionControl::CleanForExit();
    HyxQelReplayRecord::CleanForExit();
    HyxExtGeoOperator::ReportLevel1AtExit();
    HyxQel_OMX_MLK_TRACKER::End();   // last, since it reports the objects that are left
  }
} const startUp;

}

int HyxVunGeoAtExit() {
  if (!HyxVunGeoAtExitQel::_isDue.exchange(false)) return 0;
  try {
    CleanUp();
  } catch (HyxError* error) {
    HyxError::Flush(error);   // nobody is left to hear of it
  } catch (...) {
    // Any other exception is dropped too, or the program would end as if it had crashed.
  }
  return 0;
}

/*
 * Forwards the life events of objects to a tracker from DebugFmiLeaks. Create fetches the tracker
 * with Get, while the later events go to an instance that is already installed and are dropped
 * without one.
 */
#include "HyxQel_OMX_MLK_TRACKER.h"
#include "HyxMathDebug.h"

constinit HyxBridge<HyxQel_OMX_MLK_TRACKER_Internal> HyxQel_OMX_MLK_TRACKER::_Tracker([] {
  return HyxQelDebugAvailable() ? HyxQelDynamic::Load(HyxQelDynamic::DebugFmiLeaks) : nullptr;
});

HyxQel_OMX_MLK_TRACKER_Internal::HyxQel_OMX_MLK_TRACKER_Internal() { HyxQel_OMX_MLK_TRACKER::_Tracker.Install(this); }
HyxQel_OMX_MLK_TRACKER_Internal::~HyxQel_OMX_MLK_TRACKER_Internal() { HyxQel_OMX_MLK_TRACKER::_Tracker.Withdraw(this); }

// Answers 1 if there was a tracker to tell, otherwise 0.
int HyxQel_OMX_MLK_TRACKER::Create(const HyxBaseUnknown* object, HyxMetaClass* meta, const char* framework) {
  auto* const tracker = _Tracker.Get();
  if (tracker) tracker->Create(object, meta, framework);
  return tracker != nullptr;
}

void HyxQel_OMX_MLK_TRACKER::AddRef(const HyxBaseUnknown* object, long count) {
  if (auto* const tracker = _Tracker.GetInstalled()) tracker->AddRef(object, count);
}
void HyxQel_OMX_MLK_TRACKER::Release(const HyxBaseUnknown* object, long count) {
  if (auto* const tracker = _Tracker.GetInstalled()) tracker->Release(object, count);
}
void HyxQel_OMX_MLK_TRACKER::Destroy(const HyxBaseUnknown* object) {
  if (auto* const tracker = _Tracker.GetInstalled()) tracker->Destroy(object);
}
// The destructor withdraws the tracker, so later events find none. Deleting null does nothing.
void HyxQel_OMX_MLK_TRACKER::End() { delete _Tracker.GetInstalled(); }

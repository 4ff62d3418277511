#pragma once
#include "HyxIQelUnknown.h"

class HyxListPtrHyxIQelUnknown;
class HyxNotification;

// The one session of the process, which HyxQelQuerySession answers. Subscribe on it to hear when factories are created
// and closed (HyxQelEventImplicitFactoryLife).
class HyxIQelSession : public HyxIQelUnknown {
  HyxDeclareInterface(HyxIQelSession, HyxIQelUnknown)

  // Appends the implicit interface of every open factory, the oldest first. No references are added.
  virtual void GetImplicitAliveFactories(HyxListPtrHyxIQelUnknown& factories) = 0;

  // Through the ChangeSetEvent operations, an application that keeps its models in documents tells the session what
  // happens to them. The session only keeps statistics of it: nothing is opened, saved or closed here. Each operation
  // has the form of a HyxEventMethod, so that it can serve as a callback, and ignores `event`, `publisher` and `id`.
  //
  // `factory` is a HyxGeoFactory, and the notification names a document; either may be null. InitSave and InitOpen note
  // that the factory belongs to the document, and ignore a closed factory. The others are about the factories of the
  // document or about the one given, which must be open (HyxFatalError). When both are given, BeforeSave takes the
  // factory, and the rest take the document. BeforeClose and BeforeUnload make the session forget the document.
  virtual void ChangeSetEvent_Idle_InitSave(const char* event, HyxBaseUnknown* publisher, HyxNotification*,
                                            void* factory, unsigned id) = 0;
  virtual void ChangeSetEvent_Idle_InitOpen(const char* event, HyxBaseUnknown* publisher, HyxNotification*,
                                            void* factory, unsigned id) = 0;
  virtual void ChangeSetEvent_Idle_UserExplicit(const char* event, HyxBaseUnknown* publisher, HyxNotification*,
                                                void* factory, unsigned id) = 0;
  virtual void ChangeSetEvent_Idle_BeforeSave(const char* event, HyxBaseUnknown* publisher, HyxNotification*,
                                              void* factory, unsigned id) = 0;
  virtual void ChangeSetEvent_Idle_BeforeClose(const char* event, HyxBaseUnknown* publisher, HyxNotification*,
                                               void* factory, unsigned id) = 0;
  virtual void ChangeSetEvent_Idle_BeforeUnload(const char* event, HyxBaseUnknown* publisher, HyxNotification*,
                                                void* factory, unsigned id) = 0;
};

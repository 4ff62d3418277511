#pragma once
#include "HyxIQelUnknown.h"

class HyxListPtrHyxIQelUnknown;
class HyxNotification;

// The session of the process. The life of factories is told to those who subscribe on it.
class HyxIQelSession : public HyxIQelUnknown {
  HyxDeclareInterface(HyxIQelSession, HyxIQelUnknown)

  // appends the implicit interface of every open factory
  virtual void GetImplicitAliveFactories(HyxListPtrHyxIQelUnknown&) = 0;

  // Each may serve as a HyxEventMethod; every argument may be null or 0.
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

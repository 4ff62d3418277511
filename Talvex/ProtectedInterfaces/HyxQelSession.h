#pragma once
#include "HyxQelContainer.h"
#include "HyxQelQuerySession.h"
#include <unordered_map>

class HyxOGMCoreAtom;
class HyxOGMCoreSet;
struct HyxOGMCoreObjective;

// The one container that belongs to the process and not to a factory. It holds no objects. The life of factories is
// observed on it, it hears from the document layer when models are opened, saved and closed, and it names the factories
// of documents as atoms (HyxOGMCoreIContent). It is made by HyxQelQuerySession, and belongs to one thread at a time.
class HyxQelSession : public HyxQelContainer {
  HyxDeclareClass(HyxQelSession, HyxQelObject)
  HyxDeclareClassPool(HyxQelSession, 20, hyxqelPoolGEOM)

  static HyxQelSession* GetExisting() { return _session; }   // makes none: null while there is none
  static void RegisterInterfaces();                          // for the start-up

  void GetImplicitAliveFactories(HyxListPtrHyxIQelUnknown&);

  // One atom for each factory of a part, a model file or a replay. `federators` must be null on entry; S_FALSE when
  // there is none.
  HRESULT GetFederators(HyxOGMCoreSet*& federators, HyxOGMCoreObjective*, HyxOGMCoreSet*);
  // fatal unless the kind is 3 and the HyxQelContainer is open
  HyxOGMCoreAtom* CreateAtom(int kind, void* container, int toDo);
  HRESULT GetMainstreamChangeSetStamp(unsigned& stamp);   // 0 and E_FAIL

  // What happens to a model.
  enum ChangeSetState : short {
    InitSave = 1,
    InitOpen = 2,
    BeforeSave = 5,
    UserExplicit = 7,
    BeforeUnload = 9,
    BeforeClose = 10
  };
  // Notes it in the statistics of persistent objects, where they are asked for (HyxQelPersistencySets.h). A null or
  // closed factory is fatal.
  void ChangeSetEvent_IdleState(ChangeSetState, HyxGeoFactory*);

  // The same as callbacks. They are about the HyxGeoFactory given, or about those of the notification's document: the
  // first two tell the session that the factory is that document's, the last two make it forget the document.
  void ChangeSetEvent_Idle_InitSave(const char* event, HyxBaseUnknown* publisher, HyxNotification*, void* factory,
                                    unsigned id);
  void ChangeSetEvent_Idle_InitOpen(const char* event, HyxBaseUnknown* publisher, HyxNotification*, void* factory,
                                    unsigned id);
  void ChangeSetEvent_Idle_UserExplicit(const char* event, HyxBaseUnknown* publisher, HyxNotification*, void* factory,
                                        unsigned id);
  void ChangeSetEvent_Idle_BeforeSave(const char* event, HyxBaseUnknown* publisher, HyxNotification*, void* factory,
                                      unsigned id);
  void ChangeSetEvent_Idle_BeforeClose(const char* event, HyxBaseUnknown* publisher, HyxNotification*, void* factory,
                                       unsigned id);
  void ChangeSetEvent_Idle_BeforeUnload(const char* event, HyxBaseUnknown* publisher, HyxNotification*, void* factory,
                                        unsigned id);

  // The document layer's own session, which is counted. The callback on a former one ends when another takes its place.
  void SetOMBSession(HyxBaseUnknown*);
  // sets it, and takes that event of it for BeforeClose
  void EnsureRemoveDocument(HyxBaseUnknown* publisher, const char* event);
  void CleanOMBSession();
  void CleanDocToRootShareds();            // forgets all documents
  void ReportAndFlushGarbage(int event);   // 0, the last factory has gone: both of these

  int IsATypeOf(unsigned type) const override;
  short GetType() const override { return 800; }
  unsigned GetVolatileType() const override { return HyxIQelSessionType; }
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxQelSession); }
  HyxQelObject* NewSameType(HyxQelContainer*) const override;   // internal error 0x20001: there is only one
  HyxQelContainer* GetTrueContainer() const override { return const_cast<HyxQelSession*>(this); }
  HyxGeoFactory* GetExplicitFactory() const override { return nullptr; }

  // It is never saved: the first three are fatal, the others have no data.
  unsigned char _IsStreamable(int version, unsigned char& mustStream) const override;
  void Stream(HyxQelStream&) override;
  void UnStream(HyxQelStream&, HyxListPtrHyxIQelObject& links) override;
  void StreamLyingOnData(HyxQelStream&) override;
  void StreamSharpnessData(HyxQelStream&) override;
  void UnStreamSharpnessData(HyxQelStream&, unsigned count, unsigned char isLight) override;
  void UnStreamLyingOnData(HyxQelStream&, unsigned, unsigned char) override {}
  void CheckLyingOnAfterUnStream(HyxQelStream&) override {}
  void CheckStream(const HyxQelVersionDefinition*) override {}

private:
  friend HyxQelObject;   // makes and ends it

  struct LeaveDocument {
    void operator()(HyxRootSharedDataQel*) const;
  };
  typedef std::unique_ptr<HyxRootSharedDataQel, LeaveDocument> Model;   // counted; at its end it is without document

  HyxQelSession();
  ~HyxQelSession() override;
  void Clean();

  void BeginModel(ChangeSetState, HyxNotification*, HyxGeoFactory*);
  void EndModels(ChangeSetState, HyxNotification*, HyxGeoFactory*);
  void NoteModelsOf(HyxBaseUnknown* document, ChangeSetState);
  void NoteIfOpen(const Model&, ChangeSetState);
  void DocToRootShareds_Assoc(HyxBaseUnknown* document, HyxRootSharedDataQel*);
  void DocToRootShareds_Clean(HyxBaseUnknown* document, ChangeSetState);

  static HyxQelSession* _session;

  HyxKept<HyxBaseUnknown> _ombSession;
  unsigned _callbackId = 0;                                          // of the callback on it; 0 = none
  std::unordered_map<HyxBaseUnknown*, std::vector<Model>> _models;   // by document
};

extern "C" HyxBaseUnknown* CreateTIEHyxIQelSessionHyxQelSession(HyxBaseUnknown* session);
// the one it has, else a new one
extern "C" HyxBaseUnknown* CreateTIEHyxOGMCoreIContentHyxQelSession(HyxBaseUnknown* session);

#pragma once
#include "HyxQelContainer.h"
#include "HyxQelQuerySession.h"
#include "HyxStreamedType.h"
#include <atomic>
#include <unordered_map>

class HyxOGMCoreAtom;
class HyxOGMCoreSet;
struct HyxOGMCoreObjective;

// The one container that belongs to the process and not to a factory. It holds no objects. The life of factories is
// observed on it, it hears from the document layer when models are opened, saved and closed, and it names the factories
// of documents as atoms (HyxOGMCoreIContent). It is made by HyxQelQuerySession. Factories and replays reach it from all
// threads, but only one thread at a time may change it, and none while others make factories.
class HyxQelSession : public HyxQelContainer {
  HyxDeclareClass(HyxQelSession, HyxQelObject)
  HyxDeclareClassPool(HyxQelSession, 20, hyxqelPoolGEOM)

  // Answers null while there is no session, and doesn't make one.
  static HyxQelSession* GetExisting() { return _session; }
  // The library calls this once, at its start-up.
  static void RegisterInterfaces();

  void GetImplicitAliveFactories(HyxListPtrHyxIQelUnknown& factories);

  // Makes a set, which the caller must release, with one atom for each factory that belongs to a part, a model file or
  // a replay. When there is no such factory, it makes no set and answers S_FALSE. `federators` must be null on entry,
  // and the other arguments are ignored.
  HRESULT GetFederators(HyxOGMCoreSet*& federators, HyxOGMCoreObjective*, HyxOGMCoreSet*);
  // Makes an atom that stands for a factory. It is fatal unless `kind` is HyxOGMCoreHead::FactoryKind and `container`
  // is an open HyxQelContainer.
  HyxOGMCoreAtom* CreateAtom(int kind, void* container, int toDo);
  // Always sets `stamp` to 0 and answers E_FAIL.
  HRESULT GetMainstreamChangeSetStamp(unsigned& stamp);

  // What happens to a model.
  enum ChangeSetState : short {
    InitSave = 1,
    InitOpen = 2,
    BeforeSave = 5,
    UserExplicit = 7,
    BeforeUnload = 9,
    BeforeClose = 10
  };
  // Notes the event in the statistics of persistent objects, if these are asked for (HyxQelPersistencySets.h). A
  // factory that is null or closed is fatal.
  void ChangeSetEvent_IdleState(ChangeSetState, HyxGeoFactory*);

  // These callbacks lead to ChangeSetEvent_IdleState. They are explained in HyxIQelSession.h.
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

  // Holds a reference on the document layer's own session. When that takes the place of another one, the callback on
  // the other one is removed.
  void SetOMBSession(HyxBaseUnknown*);
  // Makes `publisher` the document layer's session, and has its `event` call ChangeSetEvent_Idle_BeforeClose, unless a
  // callback on it is there already. It does nothing when either argument is null.
  void EnsureRemoveDocument(HyxBaseUnknown* publisher, const char* event);
  // Removes the callback on the document layer's session, and lets go of that session.
  void CleanOMBSession();
  // Forgets all documents.
  void CleanDocToRootShareds();
  static constexpr int LastFactoryHasGone = 0;
  // For the event LastFactoryHasGone it calls CleanOMBSession and CleanDocToRootShareds. Other events are ignored.
  void ReportAndFlushGarbage(int event);

  static constexpr short StreamType = HyxStreamedType::Session;
  int IsATypeOf(unsigned type) const override;
  short GetType() const override { return StreamType; }
  unsigned GetVolatileType() const override { return HyxIQelSessionType; }
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxQelSession); }
  // Always raises HyxTalvexInternalError::UnavailableMethod, as there is only one session.
  HyxQelObject* NewSameType(HyxQelContainer*) const override;
  HyxQelContainer* GetTrueContainer() const override { return const_cast<HyxQelSession*>(this); }
  HyxGeoFactory* GetExplicitFactory() const override { return nullptr; }

  // The session is never saved: _IsStreamable, Stream and UnStream are fatal, and the others read and write nothing.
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
  friend HyxQelObject;   // makes and ends the session

  struct LeaveDocument {
    void operator()(HyxRootSharedDataQel*) const;
  };
  // Holds a reference on the shared data of a factory. When the Model ends, the factory forgets its document.
  typedef std::unique_ptr<HyxRootSharedDataQel, LeaveDocument> Model;

  HyxQelSession();
  ~HyxQelSession() override;
  void Clean();

  void BeginModel(ChangeSetState, HyxNotification*, HyxGeoFactory*);
  void EndModels(ChangeSetState, HyxNotification*, HyxGeoFactory*);
  void NoteModelsOf(HyxBaseUnknown* document, ChangeSetState);
  void NoteIfOpen(const Model&, ChangeSetState);
  void DocToRootShareds_Assoc(HyxBaseUnknown* document, HyxRootSharedDataQel*);
  void DocToRootShareds_Clean(HyxBaseUnknown* document, ChangeSetState);

  static std::atomic<HyxQelSession*> _session;

  HyxKept<HyxBaseUnknown> _ombSession;
  unsigned _callbackId = 0;                                          // of the callback on _ombSession, or 0
  std::unordered_map<HyxBaseUnknown*, std::vector<Model>> _models;   // by document
};

// Makes the session's HyxIQelSession interface.
extern "C" HyxBaseUnknown* CreateTIEHyxIQelSessionHyxQelSession(HyxBaseUnknown* session);
// Answers the session's HyxOGMCoreIContent interface, which the first call makes.
extern "C" HyxBaseUnknown* CreateTIEHyxOGMCoreIContentHyxQelSession(HyxBaseUnknown* session);

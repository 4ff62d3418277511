/*
 * Provides the single session of the process and follows models from their opening to their end.
 * CreateIfNeededSession builds the session on first demand, and adapters expose it through two
 * interfaces. The event methods work out whether a document or one factory is meant, then lead to
 * ChangeSetEvent_IdleState, which has the statistics line written. The table _models ties each
 * document to the shared data of its models: BeginModel fills it, and EndModels empties it
 * document by document. Each entry holds a reference that LeaveDocument gives back.
 */
#include "HyxQelSession.h"
#include "HyxAdapter.h"
#include "HyxEventSubscriber.h"
#include "HyxFillDictionary.h"
#include "HyxGeometrySubdType.h"
#include "HyxGuards.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxOGMCoreSet.h"
#include "HyxQelExtensionsForPart.h"
#include "HyxQelPersistencySets.h"
#include "HyxQelStreamImpl.h"
#include "HyxRootSharedDataQel.h"
#include "HyxTalvexError.h"
#include "HyxVunGeoAtExitQel.h"
#include <functional>

namespace {

// Passes stamps, federators and atoms on to the tied session, and answers E_FAIL to Expand and
// Report.
class ContentAdapter : public HyxOGMCoreIContent {
public:
  explicit ContentAdapter(HyxBaseUnknown* session) { Tie(session); }

  HRESULT GetMainstreamChangeSetStamp(unsigned& stamp) override { return Session().GetMainstreamChangeSetStamp(stamp); }
  HRESULT GetFederators(HyxOGMCoreSet*& federators, HyxOGMCoreObjective* objective, HyxOGMCoreSet* start) override {
    return Session().GetFederators(federators, objective, start);
  }
  HyxOGMCoreAtom* CreateAtom(int kind, void* container, int toDo) override {
    return Session().CreateAtom(kind, container, toDo);
  }
  HRESULT Expand(HyxOGMCoreSet*, HyxOGMCoreObjective*) override { return E_FAIL; }
  HRESULT Report(HyxOGMCoreSet*, HyxUnicodeString&, HyxOGMCoreObjective*) override { return E_FAIL; }

private:
  // The cast isn't checked, so the adapter may be tied to nothing but a HyxQelSession.
  HyxQelSession& Session() const { return static_cast<HyxQelSession&>(*_Impl); }
};

// Null means that the event names no document. The callers then turn to the factory, if there is
// one.
HyxBaseUnknown* DocumentOf(HyxNotification* notification) {
  return notification ? HyxQelExtensionsForPart::ParseDocumentNotification(notification) : nullptr;
}

// The scope is opened before the refusal, so the dump of the stream names the class that was
// reached.
[[noreturn]] void RefuseStream(HyxQelStream& stream) {
  const HyxDumpComment scope(stream, "HyxQelSession");
  HyxQelnull();
}

// One of the three links is enough. Null is accepted, so GetFederators can pass a definition
// without testing it.
bool IsOfDocument(const HyxRootSharedDataQel* shared) {
  return shared && (shared->_ExtQelGeom || shared->_QelDocument || shared->_Replay);
}

}

// Its life

constinit std::atomic<HyxQelSession*> HyxQelSession::_session = nullptr;

// Answers null once the session has been given up at exit, so callers must test the result.
HyxIQelSession* HyxQelQuerySession() {
  const HyxQelSession* const session = HyxQelObject::CreateIfNeededSession();
  return session ? static_cast<HyxIQelSession*>(session->GetInterface()) : nullptr;
}

HyxQelSession* HyxQelObject::CreateIfNeededSession() {
  // The static runs its initialiser once, even with several threads. After CleanSessionAtExit the
  // pointer stays null, and no second session is made.
  [[maybe_unused]] static const bool created = [] {
    HyxQelSession::_session = new HyxQelSession;
    HyxVunGeoAtExitQel::InitForExit();
    return true;
  }();
  return HyxQelSession::_session;
}

void HyxQelObject::CleanSessionAtExit() {
  // The pointer is taken out before the release, so a second call finds null and does nothing.
  if (HyxQelSession* const session = HyxQelSession::_session.exchange(nullptr)) session->Release();
}

HyxQelSession::HyxQelSession() : HyxQelContainer(HyxQelImplicit, /*standalone*/ 1) {
  // HyxQelQuerySession gets this pointer back and casts it to HyxIQelSession, so the type stored
  // here and the cast there must agree.
  SetContainerInterface(static_cast<HyxIQelSession*>(CreateTIEHyxIQelSessionHyxQelSession(this)));
}

HyxQelSession::~HyxQelSession() {
  // The callback is bound to this object, so it has to be removed before the object goes.
  Clean();
  _session = nullptr;
}

// Pairs each interface with the function that makes its adapter. A further interface needs its own
// pair here.
void HyxQelSession::RegisterInterfaces() {
  HyxFillDictionary(MetaObject(), HyxIQelSession::MetaObject(), CreateTIEHyxIQelSessionHyxQelSession);
  HyxFillDictionary(MetaObject(), HyxOGMCoreIContent::MetaObject(), CreateTIEHyxOGMCoreIContentHyxQelSession);
}

HyxBaseUnknown* CreateTIEHyxIQelSessionHyxQelSession(HyxBaseUnknown* session) {
  return new HyxIQelSessionAdapter<HyxIQelSession, HyxQelSession>(static_cast<HyxQelSession*>(session));
}

// Gives back the adapter already tied to the session, if any, whereas the function above makes a
// new one at each call.
HyxBaseUnknown* CreateTIEHyxOGMCoreIContentHyxQelSession(HyxBaseUnknown* session) {
  HyxBaseUnknown* const tied = session->FindTie(IID_HyxOGMCoreIContent);
  return tied ? tied : new ContentAdapter(session);
}

// The factories

void HyxQelSession::GetImplicitAliveFactories(HyxListPtrHyxIQelUnknown& factories) {
  // Held for the whole walk, because each step of Scan starts from the container found before.
  const HyxThreadLock lock = LockOpenFactories();
  for (HyxQelContainer* container = Scan(nullptr); container; container = Scan(container))
    if (!container->IsExplicit() && container->GetInterface()) factories.Append(container->GetInterface());
}

HRESULT HyxQelSession::GetFederators(HyxOGMCoreSet*& federators, HyxOGMCoreObjective*, HyxOGMCoreSet*) {
  // The caller must pass a null pointer: the set is made here and handed out through it.
  if (federators) HyxQelnull();
  const HyxThreadLock lock = LockOpenFactories();
  for (HyxQelContainer* container = Scan(nullptr); container; container = Scan(container)) {
    if (container->IsExplicit() || !IsOfDocument(container->GetDefinition())) continue;
    // Made at the first match, so with no match the pointer stays null and the answer is S_FALSE.
    if (!federators) federators = HyxOGMCoreSet::Create();
    // None of the refusals in CreateAtom can occur here: the kind is right, the container exists
    // and IsOfDocument has found its definition.
    federators->Insert(
        HyxOGMCoreKept<HyxOGMCoreAtom>(CreateAtom(HyxOGMCoreHead::FactoryKind, container, HyxOGMCoreHead::ToCreate)));
  }
  return federators ? S_OK : S_FALSE;
}

HyxOGMCoreAtom* HyxQelSession::CreateAtom(int kind, void* container, int toDo) {
  if (kind != HyxOGMCoreHead::FactoryKind || !container) HyxQelnull();
  // A void pointer carries no type, so the caller must have passed a HyxQelContainer pointer.
  const HyxRootSharedDataQel* const shared = static_cast<HyxQelContainer*>(container)->GetDefinition();
  if (!shared) HyxQelnull();
  return HyxOGMCoreAtom::Create(
      container, {shared->_FactoryNumber, 0, HyxOGMCoreHead::FactoryKind, static_cast<unsigned char>(toDo)});
}

// The session has no stamp. Zero is stored so that a caller who ignores the failure doesn't read
// an unset value.
HRESULT HyxQelSession::GetMainstreamChangeSetStamp(unsigned& stamp) {
  stamp = 0;
  return E_FAIL;
}

// What happens to models

void HyxQelSession::ChangeSetEvent_IdleState(ChangeSetState state, HyxGeoFactory* factory) {
  HyxRootSharedDataQel* const shared = factory ? HyxRootSharedDataQel::GetSharedData(factory) : nullptr;
  // Here a factory without shared data is an error, while BeginModel has already passed over such
  // a factory in silence.
  if (!shared) HyxQelnull();
  HyxQelPersistencySets::Note(state, *shared);
}

void HyxQelSession::ChangeSetEvent_Idle_InitSave(const char*, HyxBaseUnknown*, HyxNotification* notification,
                                                 void* factory, unsigned) {
  BeginModel(InitSave, notification, static_cast<HyxGeoFactory*>(factory));
}

void HyxQelSession::ChangeSetEvent_Idle_InitOpen(const char*, HyxBaseUnknown*, HyxNotification* notification,
                                                 void* factory, unsigned) {
  BeginModel(InitOpen, notification, static_cast<HyxGeoFactory*>(factory));
}

void HyxQelSession::ChangeSetEvent_Idle_UserExplicit(const char*, HyxBaseUnknown*, HyxNotification* notification,
                                                     void* factory, unsigned) {
  // The document comes first and stands for all of its models; the factory counts only without
  // one. With neither, nothing is noted.
  if (HyxBaseUnknown* const document = DocumentOf(notification)) NoteModelsOf(document, UserExplicit);
  else if (factory) ChangeSetEvent_IdleState(UserExplicit, static_cast<HyxGeoFactory*>(factory));
}

void HyxQelSession::ChangeSetEvent_Idle_BeforeSave(const char*, HyxBaseUnknown*, HyxNotification* notification,
                                                   void* factory, unsigned) {
  // Here the factory comes first. When both are missing, the lookup of a null document finds
  // nothing, since BeginModel enters none.
  if (factory) ChangeSetEvent_IdleState(BeforeSave, static_cast<HyxGeoFactory*>(factory));
  else NoteModelsOf(DocumentOf(notification), BeforeSave);
}

void HyxQelSession::ChangeSetEvent_Idle_BeforeClose(const char*, HyxBaseUnknown*, HyxNotification* notification,
                                                    void* factory, unsigned) {
  // Also reached through the callback that EnsureRemoveDocument registers.
  EndModels(BeforeClose, notification, static_cast<HyxGeoFactory*>(factory));
}

void HyxQelSession::ChangeSetEvent_Idle_BeforeUnload(const char*, HyxBaseUnknown*, HyxNotification* notification,
                                                     void* factory, unsigned) {
  EndModels(BeforeUnload, notification, static_cast<HyxGeoFactory*>(factory));
}

void HyxQelSession::BeginModel(ChangeSetState state, HyxNotification* notification, HyxGeoFactory* factory) {
  HyxRootSharedDataQel* const shared = factory ? HyxRootSharedDataQel::GetSharedData(factory) : nullptr;
  if (!shared) return;
  // A model without a document is still noted, but it gets no entry and no reference is taken.
  if (HyxBaseUnknown* const document = DocumentOf(notification)) DocToRootShareds_Assoc(document, shared);
  ChangeSetEvent_IdleState(state, factory);
}

// With a document, its models are noted and let go. With a factory alone, the event is noted and
// the table stays as it is.
void HyxQelSession::EndModels(ChangeSetState state, HyxNotification* notification, HyxGeoFactory* factory) {
  if (HyxBaseUnknown* const document = DocumentOf(notification)) DocToRootShareds_Clean(document, state);
  else if (factory) ChangeSetEvent_IdleState(state, factory);
}

void HyxQelSession::NoteModelsOf(HyxBaseUnknown* document, ChangeSetState state) {
  // find is used because operator[] would enter an empty list for an unknown document.
  const auto found = _models.find(document);
  if (found == _models.end()) return;
  const std::vector<Model>& models = found->second;
  // Goes from the last model entered to the first, as DocToRootShareds_Clean does. Noting must not
  // change this entry, because the loop holds iterators into its vector.
  for (auto model = models.rbegin(); model != models.rend(); ++model) NoteIfOpen(*model, state);
}

void HyxQelSession::NoteIfOpen(const Model& model, ChangeSetState state) {
  // A model may have lost its implicit factory by now. It is passed over, since
  // ChangeSetEvent_IdleState refuses null.
  if (HyxGeoFactory* const factory = model->GetFactory(HyxQelImplicit)) ChangeSetEvent_IdleState(state, factory);
}

// The documents. Letting go of one runs foreign code that may call back, so it leaves the table first.

void HyxQelSession::DocToRootShareds_Assoc(HyxBaseUnknown* document, HyxRootSharedDataQel* shared) {
  // The entry takes no reference by itself; the AddRef that follows supplies the one that
  // LeaveDocument releases. A second call with the same pair adds a second entry with its own
  // reference.
  _models[document].emplace_back(shared);
  shared->AddRef(this);
}

void HyxQelSession::DocToRootShareds_Clean(HyxBaseUnknown* document, ChangeSetState state) {
  const auto entry = _models.extract(document);
  if (!entry) return;
  std::vector<Model>& models = entry.mapped();
  for (auto model = models.rbegin(); model != models.rend(); ++model) {
    // Noted before the reset, which may give back the last reference to the data.
    NoteIfOpen(*model, state);
    // Reset one by one to keep the reverse order, which the destructor of a vector doesn't
    // promise.
    model->reset();
  }
}

void HyxQelSession::LeaveDocument::operator()(HyxRootSharedDataQel* shared) const {
  // Comes before the release, after which the shared data may no longer exist.
  shared->SetHyxDocument(nullptr);
  shared->Release(_session);
}

void HyxQelSession::SetOMBSession(HyxBaseUnknown* ombSession) {
  // For the same session the registered callback must survive, so nothing is touched.
  if (ombSession == _ombSession.get()) return;
  // The new session is kept before the old one is let go, in case the old one held the last
  // reference to it.
  HyxKept<HyxBaseUnknown> kept = HyxKeep(ombSession);
  CleanOMBSession();
  _ombSession = std::move(kept);
}

void HyxQelSession::EnsureRemoveDocument(HyxBaseUnknown* publisher, const char* event) {
  if (!publisher || !event) return;
  // Has to come before the test of the id. A new publisher clears the id, so the callback is
  // registered again; the same publisher leaves it, so nothing is registered twice.
  SetOMBSession(publisher);
  if (_callbackId) return;
  _callbackId = HyxCallbackManager::Get().AddCallback(
      this, publisher, event, std::bind_front(&HyxQelSession::ChangeSetEvent_Idle_BeforeClose, this));
}

void HyxQelSession::CleanOMBSession() {
  // The publisher is needed to remove the callback, so it is released afterwards. The id is
  // already 0 when RemoveCallback runs, and 0 means that none is registered.
  if (_callbackId) HyxCallbackManager::Get().RemoveCallback(_ombSession.get(), std::exchange(_callbackId, 0));
  _ombSession.reset();
}

// The table is empty before the models are released, so code called back meanwhile finds no
// half-cleared entries. No event is noted on this path.
void HyxQelSession::CleanDocToRootShareds() { std::exchange(_models, {}).clear(); }

void HyxQelSession::ReportAndFlushGarbage(int event) {
  // Other events are ignored.
  if (event == LastFactoryHasGone) Clean();
}

// Can be called again without effect: both steps do nothing once the callback, the session and the
// table are gone. The destructor relies on this after an earlier clean-up.
void HyxQelSession::Clean() {
  CleanOMBSession();
  CleanDocToRootShareds();
}

// As an object

int HyxQelSession::IsATypeOf(unsigned type) const { return HyxGeometrySamePath(HyxIQelSessionType, type); }

// A session can't be made from another one. There is no return value because Raise doesn't come
// back.
HyxQelObject* HyxQelSession::NewSameType(HyxQelContainer*) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "NewSameType", ClassName());
}

unsigned char HyxQelSession::_IsStreamable(int, unsigned char&) const { HyxQelnull(); }
void HyxQelSession::Stream(HyxQelStream& stream) { RefuseStream(stream); }
void HyxQelSession::UnStream(HyxQelStream& stream, HyxListPtrHyxIQelObject&) { RefuseStream(stream); }

// The session has no topology data, so these three operations only leave their names in the dump of a stream.
void HyxQelSession::StreamLyingOnData(HyxQelStream& stream) {
  const HyxDumpComment scope(stream, "HyxQelSession::StreamLyingOnData");
}
void HyxQelSession::StreamSharpnessData(HyxQelStream& stream) {
  const HyxDumpComment scope(stream, "HyxQelSession::StreamSharpnessData");
}
void HyxQelSession::UnStreamSharpnessData(HyxQelStream& stream, unsigned, unsigned char) {
  const HyxDumpComment scope(stream, "HyxQelSession::UnStreamSharpnessData");
}

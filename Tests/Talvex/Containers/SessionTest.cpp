/*
 * Checks the session that the models of a process share: how long it lives, which factories it
 * lists, when it lets go of documents, what it writes and purges, and that it refuses to be
 * streamed. Documents plays the document layer: Send passes events to the current session, and
 * Holders counts the references left on its one document. Harness sets environment variables, so
 * tests that use it, or that end the session, run through InNewProcess; otherwise that state would
 * reach later tests.
 */
#include "HyxEventSubscriber.h"
#include "HyxExtQelGeom.h"
#include "HyxGuards.h"
#include "HyxIQelSession.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxMathDebug.h"
#include "HyxOGMCoreSet.h"
#include "HyxQelExtensionsForPart.h"
#include "HyxQelSession.h"
#include "HyxQelStream.h"
#include "HyxWobMeasure.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Linked.h"
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace {

// Release returns the count that is left, so the pair reads the count without changing it. The
// object must already be held, since the Release would otherwise bring it to zero.
unsigned long UsesOf(HyxBaseUnknown& object) {
  object.AddRef();
  return object.Release();
}

struct IdleDocuments : HyxQelExtensionsForPart {
  HYX_PART_SERVICES(HYX_BRIDGE_NEUTRAL)
};
// The document layer, with one document that all its notifications are about.
struct Documents : IdleDocuments {
  HyxBaseUnknown* DoParseDocumentNotification(HyxNotification*) override { return &document; }
  // Runs while document still exists, as members are destroyed after the destructor's body; the
  // session has to drop its links to it by then.
  ~Documents() override { HyxQelObject::CreateIfNeededSession()->CleanDocToRootShareds(); }

  // The parameter takes its type from one event, so only session methods with that same signature
  // can be sent. A null factory sends the event without naming a model.
  void Send(decltype(&HyxIQelSession::ChangeSetEvent_Idle_InitOpen) event, HyxGeoFactory* factory = nullptr) {
    (HyxQelQuerySession()->*event)(nullptr, nullptr, &notification, factory, 0);
  }
  void Open(const Model& model) {
    model.shared->SetHyxDocument(&document);
    Send(&HyxIQelSession::ChangeSetEvent_Idle_InitOpen, model.factory);
  }
  // Leaves out the one reference that document has from its creation, so 0 means that nobody else
  // holds it.
  unsigned long Holders() { return UsesOf(document) - 1; }

  HyxBaseUnknown document;
  HyxNotification notification;
};

// The folder of a test harness, for the life of this object.
struct Harness {
  // Reread comes last, so that the variables are in place when it runs. The destructor removes the
  // folder but leaves the variables set, so a Harness belongs inside InNewProcess.
  Harness() {
    std::filesystem::create_directories(folder);
    for (const auto& [name, value] :
         {std::pair("Zud_Ybo_OUT", folder.c_str()), {"Ybo_FW_NAME", "Frame"}, {"GMPersistencySets", "1"}})
      setenv(name, value, 1);
    HyxQelIsUnderYbo::Reread();
  }
  ~Harness() { std::filesystem::remove_all(folder); }

  const std::string folder = testing::TempDir() + "SessionTest" + std::to_string(getpid());
};

}

TEST(Session, IsOneUntilTheCleanUp) {
  InNewProcess({}, [] {
    HyxIQelSession* const session = HyxQelQuerySession();
    ASSERT_TRUE(session);
    EXPECT_EQ(HyxQelQuerySession(), session);
    EXPECT_TRUE(session->IsATypeOf(HyxIQelSessionType));
    EXPECT_FALSE(session->IsATypeOf(HyxGeoFactoryType));
    EXPECT_EQ(&session->GetToleranceObject(), &HyxGetDefaultTolerance());
    EXPECT_EQ(HyxQelContainer::Scan(nullptr), nullptr);

    HyxQelObject::CleanSessionAtExit();
    EXPECT_EQ(HyxQelQuerySession(), nullptr);
    // Needs no expectation: the line checks that a model and a point can still be made and
    // destroyed once the session is gone.
    Model().Point();
  });
}

TEST(Session, ListsTheOpenFactories) {
  Model first, closed, last;
  closed.Close();
  HyxListPtrHyxIQelUnknown factories;
  HyxQelQuerySession()->GetImplicitAliveFactories(factories);
  // Compares in order, so the list must follow the order of creation, skip the closed model and
  // hold nothing that an earlier test left open.
  EXPECT_EQ(std::vector(factories.begin(), factories.end()),
            (std::vector{first.container->GetInterface(), last.container->GetInterface()}));
}

TEST(Session, NamesTheFactoriesOfDocumentsAsAtoms) {
  const HyxKept<HyxOGMCoreIContent> content(HyxQuery<HyxOGMCoreIContent>(HyxQelQuerySession()));
  ASSERT_TRUE(content);
  HyxExtQelGeom part;
  const Model plain, ofPart;
  HyxOGMCoreSet* federators = nullptr;
  EXPECT_EQ(content->GetFederators(federators, nullptr, nullptr), S_FALSE);

  ofPart.container->SetExtQelGeom(&part);
  ASSERT_EQ(content->GetFederators(federators, nullptr, nullptr), S_OK);
  EXPECT_EQ(federators->Size(), 1);
  const HyxOGMCoreHead head = federators->Get(0)->Head;
  EXPECT_EQ(std::tuple(head.Identifier, head.Kind, head.ToDo), std::tuple(ofPart.shared->_FactoryNumber, 3, 2));
  // The same call as the one that succeeded, except that federators now points to a set; the
  // caller has to pass a null pointer.
  EXPECT_EQ(ErrorOf([&] { content->GetFederators(federators, nullptr, nullptr); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { content->CreateAtom(1, plain.container, 2); }), "HyxFatalError");
  federators->Release();
}

TEST(Session, LetsGoOfADocumentAndOfItsModels) {
  HyxQelSession& session = *HyxQelObject::CreateIfNeededSession();
  Documents documents;
  HyxEventSubscriber layer;
  const std::pair<const char*, std::function<void(Model&)>> ends[] = {
      {"unloaded", [&](Model&) { documents.Send(&HyxIQelSession::ChangeSetEvent_Idle_BeforeUnload); }},
      {"closed by the document layer",
       [&](Model&) {
         session.EnsureRemoveDocument(&layer, HyxNotification::ClassName());
         layer.GetCallbackManager()->DispatchCallbacks(&documents.notification, &layer);
       }},
      {"with the last factory", [](Model& last) { last.Close(); }}};
  for (const auto& [name, end] : ends) {
    SCOPED_TRACE(name);
    Model open, closed;
    documents.Open(open);
    documents.Open(closed);
    closed.Close();
    // Closing one of the two models doesn't free the document: two references remain while the
    // other is open, and each way to end must bring them to 0.
    EXPECT_EQ(documents.Holders(), 2u);
    end(open);
    EXPECT_EQ(documents.Holders(), 0u);
  }
  EXPECT_EQ(UsesOf(layer), 1u);
}

TEST(Session, WritesStatisticsOfPersistentObjectsForTheHarness) {
  InNewProcess({}, [] {
    const Harness harness;
    // Harness sets GMPersistencySets; the statistics need this second variable too, as the next
    // test shows by leaving it out.
    setenv("MonSite", "1", 1);
    Documents documents;
    Model loaded, fresh;
    Node *const kept = loaded.Add(), *const dropped = loaded.Add(), *const support = loaded.Add();
    kept->LinkTo(support);
    kept->SetPersistent(1);
    for (HyxQelObject* object : {kept, dropped, support}) {
      object->SetStartUnstream();
      object->SetFinishUnstream();
    }
    // Written by hand, since nothing is really read from a stream here. The 640 and the wheel come
    // back in the rows for loaded, while the rows for fresh leave those fields empty.
    loaded.shared->_Status |= HyxRootSharedDataQel::Unstreamed;
    loaded.shared->_LastChangeSetState = HyxQelSession::InitOpen;
    loaded.shared->_LastStreamSize = 640;
    loaded.shared->_InitURL = "wheel";

    documents.Open(loaded);
    documents.Send(&HyxIQelSession::ChangeSetEvent_Idle_InitSave, fresh.factory);
    for (int i = 0; i < 2; ++i) loaded.Add()->SetPersistent(1);
    // Sent without a factory, so it gives one row for each open model: the third for fresh and the
    // fourth for loaded, which now has 5 live objects instead of 3.
    documents.Send(&HyxIQelSession::ChangeSetEvent_Idle_UserExplicit);
    fresh.Close();
    loaded.shared->_LastSaveSelection = HyxOGMCoreSet::Create();
    loaded.shared->_LastSaveSelection->Insert(HyxRootSharedDataQel::CreateAtom(kept));
    documents.Send(&HyxIQelSession::ChangeSetEvent_Idle_BeforeSave);
    // The second unload must add no row, so the sixth stays the last.
    for (int twice = 0; twice < 2; ++twice) documents.Send(&HyxIQelSession::ChangeSetEvent_Idle_BeforeUnload);

    std::ostringstream written;
    written << std::ifstream(harness.folder + "/HyxQelSession/Frame/GMPersistencySets.csv").rdbuf();
    EXPECT_EQ(
        written.str(),
        "#, Framework, YboName, IdSession, Event, CurrentState, ChangeState, Bytes, # LiveObjects, InitURL, ... \n"
        "1,Frame,,1,Init_FromOpen,2,,640,3,wheel,\n"
        "2,Frame,,2,Init_FromSave,,,,,\n"
        "3,Frame,,2,UnknownState,,,,,\n"
        "4,Frame,,1,UnknownState,,,640,5,wheel,\n"
        "5,Frame,,1,Before_Save,1,[ C=0  R=1 U=0 D=1 ],640,5,wheel,\n"
        "6,Frame,,1,Unloading,3,[ C=2  R=1 U=0 D=0 ],640,5,wheel,\n");
  });
}

TEST(Session, WritesNoStatisticsUnlessBothVariablesAskForThem) {
  InNewProcess({}, [] {
    const Harness harness;
    Documents().Open(Model());
    EXPECT_TRUE(std::filesystem::is_empty(harness.folder));
  });
}

TEST(Session, PurgesFromChangedDocumentsWhatNothingReaches) {
  InNewProcess({}, [] {
    const Harness harness;
    HyxMathYbo::_ScenarioValid = 1;
    HyxMathYbo::_ScenarioName = "Night";
    HyxWobMeasureGlobal measure;
    measure.ListPurgeHelpers = true;
    // measure is declared before this guard and so outlives it; _Monitored isn't left pointing to
    // a dead object.
    const HyxScopedValue measured(HyxWobMeasure::_Monitored, &measure);
    HyxBaseUnknown document;
    Model ofDocument, other;
    for (Model* const model : {&ofDocument, &other}) {
      model->Add()->LinkTo(model->Add());
      // These two hold each other, and nothing else refers to them.
      Node *const first = model->Add(), *const second = model->Add();
      first->LinkTo(second);
      second->PutAttribute(new Bookmark{first});
      model->shared->GetDatum(HyxGeoFactory::O);
      for (HyxQelObject* object : model->container->Objects()) object->SetPersistent(1);
    }
    ofDocument.shared->SetHyxDocument(&document);

    HyxIfWePurgeNonPersistent(-1, "Open", "Feature");
    HyxIfWePurgeNonPersistent(0, "Open", "Feat");
    EXPECT_EQ(ofDocument.container->GetObjectsCount(), 11u);
    // The two calls before this removed nothing. Here Pad takes the two objects that hold each
    // other, from 11 to 9, and Pocket finds nothing more, so the report has one row and measure
    // one entry.
    for (const char* const operation : {"Pad", "Pocket"}) HyxIfWePurgeNonPersistent(-1, operation, "Feat");
    EXPECT_EQ(ofDocument.container->GetObjectsCount(), 9u);
    EXPECT_EQ(other.container->GetObjectsCount(), 11u);

    std::ostringstream written;
    written << std::ifstream(harness.folder + "/Model/HyxIfWePurgeNonPersistent.csv").rdbuf();
    EXPECT_EQ(written.str(), " Framework, YboName, Scenario, Leaked Names, # federators leaks, # effective Leaks, "
                             "# computed leaks, Operation, Depth, DataDomain, #Step, \n"
                             "Frame,,Night,Geometry_4#1 , 1,  2,  2,  Pad,  0,  Feat,  1, \n");
    ASSERT_EQ(measure.IFWePurgeHelpers.size(), 1u);
    EXPECT_EQ(measure.GMObjectLeanPurge.Removed, 2);
  });
}

TEST(Session, PurgesNothingUnlessADocumentTellsWhatItNeeds) {
  struct Silent : IdleDocuments {
    // Succeeds with an empty set, or raises an error after the set has been handed out; neither
    // tells which objects the document needs.
    HRESULT DoGetFederators(HyxExtQelGeom*, HyxOGMCoreSet*& federators, HyxOGMCoreObjective*, HyxOGMCoreSet*) override {
      federators = HyxOGMCoreSet::Create();
      if (fails) HyxQelnull();
      return S_OK;
    }
    bool fails = false;
  } documents;
  HyxExtQelGeom part;
  Model model;
  model.container->SetExtQelGeom(&part);
  // Persistent, but nothing refers to it: a purge that took the empty set for a full answer would
  // remove it.
  model.Point()->IsQelKb()->SetPersistent(1);
  for (const bool fails : {false, true}) {
    documents.fails = fails;
    HyxListValHyxUnicodeString names;
    long long counters[3];
    const auto purge = [&] {
      HyxQelExtensionsForPart::IfWePurgeNonPersistent(model.factory, /*wideClosure*/ 0, names, counters);
    };
    EXPECT_EQ(ErrorOf(purge), fails ? "HyxFatalError" : "none");
    EXPECT_EQ(model.container->GetObjectsCount(), 1u);
  }
}

TEST(Session, IsNeverStreamedButShowsInADump) {
  HyxQelContainer& session = *HyxQelObject::CreateIfNeededSession();
  HyxQelStream stream;
  stream.GetImpl()->SetDumping(true);
  Capture dump(HyxQelOutput::GetOut());

  // Though refused, the call still leaves the name of the session in the dump, and the stream
  // stays empty to the end.
  EXPECT_EQ(ErrorOf([&] { session.Stream(stream); }), "HyxFatalError");
  EXPECT_NE(dump.Take().find("HyxQelSession"), std::string::npos);
  session.StreamLyingOnData(stream);
  EXPECT_NE(dump.Take().find("HyxQelSession::StreamLyingOnData"), std::string::npos);
  EXPECT_EQ(stream.GetLength(), 0u);
}

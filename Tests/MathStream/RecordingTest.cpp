/*
 * Checks recorded data, the sets that link it, and the recording of operators. The data tests
 * declare a small loader under the names the library looks up, load a stream of one number through
 * it and take the declarations back. The recording tests switch on static settings through a guard
 * object, then open and publish records and watch which one is current. These settings and
 * declarations are shared by the whole program, so each test has to undo its own.
 */
#include "EmptyDataLoader.h"
#include "HyxGetFunctionAddress.h"
#include "HyxMathStream.h"
#include "HyxechSetup.h"
#include <gtest/gtest.h>

namespace {
// Finds the first value of the item's bytes, in place of a factory.
class NumberLoader : public EmptyDataLoader {
public:
  using EmptyDataLoader::EmptyDataLoader;
  HRESULT Reload(int&) override {
    // Reading starts at the front, however far the stream was read before.
    _data->GetMathStream()->Reset();
    _data->GetMathStream()->ReadLong(_number);
    return S_OK;
  }
  // The number is handed out only for the null id and index 0; other requests find nothing.
  void* GetLoadedObject(const GUID& id, int index) override { return id == GUID() && index == 0 ? &_number : nullptr; }

private:
  int _number = 0;
};

HyxechDataLoader* NewNumberLoader(HyxechData* data, HyxechSet* set, HyxechAttribute* attribute) {
  return new NumberLoader(data, set, attribute);
}

HyxMathStream* StreamOf(int number) {
  auto* stream = new HyxMathStream(new HyxMathStreamImpl);
  stream->WriteLong(number);
  return stream;
}

// Recording of operators into a set of its own, for the life of this object.
struct Recording {
  HyxKept<HyxechSet> set{new HyxechSet("session")};
  Recording() {
    HyxechSetup::_IsPlayBackActivated = true;
    HyxechSetup::_Domains = HyxechSetup::Operators;
    // The static settings now point at this object's set. The destructor's body clears them before
    // the member set gives up its reference, so they never point at a set that is gone.
    HyxechSetup::SetPlackBackForRecording(set.get());
  }
  ~Recording() {
    HyxechSetup::_IsPlayBackActivated = false;
    HyxechSetup::_Domains = 0;
    HyxechSetup::SetPlackBackForRecording(nullptr);
  }
};
}

TEST(RecordedData, IsLoadedByTheLoaderOfItsKind) {
  constexpr unsigned factory = 0x20000001;   // the type of a factory
  HyxDeclareFunction("HyxTalvex", "HyxechDataLoading_NQel", reinterpret_cast<LibraryFunction>(NewNumberLoader));
  // With a loader declared for txt as well, the refusal below can only come from the kind of the
  // data, not from a missing loader.
  HyxDeclareFunction("HyxTalvex", "HyxechDataLoading_txt", reinterpret_cast<LibraryFunction>(NewNumberLoader));
  // The name has two dots, and the kind is what follows the last one.
  const HyxKept<HyxechData> model(new HyxechData(StreamOf(42), "body.1.NQel", 7));
  const HyxKept<HyxechData> text(new HyxechData(StreamOf(42), "body.txt"));
  EXPECT_EQ(model->QueryLoadedGMObject(factory), nullptr);
  ASSERT_EQ(model->LoadObjects(), S_OK);
  ASSERT_EQ(model->LoadObjects(), S_OK);
  EXPECT_EQ(*static_cast<int*>(model->QueryLoadedGMObject(factory)), 42);
  EXPECT_EQ(model->QueryLoadedGMObject(1), nullptr);
  EXPECT_EQ(text->LoadObjects(), E_FAIL);   // only models and replays are loaded
  // Declarations outlive the test, so they are taken back for those that run later in this
  // program.
  HyxDeclareFunction("HyxTalvex", "HyxechDataLoading_NQel", nullptr);
  HyxDeclareFunction("HyxTalvex", "HyxechDataLoading_txt", nullptr);

  unsigned long long length = 0;
  EXPECT_NE(model->GetBuffer(length), nullptr);
  EXPECT_EQ(length, 4u);
  const HyxKept<HyxechData> nothing(new HyxechData(nullptr, "NQel"));
  EXPECT_EQ(nothing->GetBuffer(length), nullptr);
  EXPECT_EQ(length, 0u);
}

TEST(RecordedData, IsLinkedInASetUntilItIsEmptied) {
  const HyxKept<HyxechSet> set(new HyxechSet("set"));
  // The set takes over the first reference.
  const HyxKept<HyxechData> kept = HyxKeep(new HyxechData(StreamOf(1), "a.NQel"));
  // Only the set will hold this object, so after the set is emptied the pointer must not be used.
  auto* const second = new HyxechData(StreamOf(2), "b.NQel");
  set->SetDataLink("run", "data", kept.get(), nullptr);
  set->SetDataLink("again", "data", kept.get(), nullptr);
  EXPECT_EQ(set->GetDataLink("again", "data"), kept.get());
  // This replaces the data linked as run, while the link called again still leads to the first
  // object.
  set->SetDataLink("run", "data", second, nullptr);
  EXPECT_EQ(set->GetDataLink("run", "data"), second);
  EXPECT_EQ(set->GetDataLink("run", "other"), nullptr);

  // A lock is known by an address, and the same one must unlock it. Until then Empty leaves the
  // links alone.
  set->LockEmpty(&kept);
  set->Empty();
  EXPECT_EQ(set->GetDataLink("run", "data"), second);
  set->UnlockEmpty(&kept);
  set->Empty();
  EXPECT_EQ(set->GetDataLink("run", "data"), nullptr);
  // Two means that only kept still held a reference before this call: the set has given up its
  // own.
  EXPECT_EQ(kept->AddRef(), 2u);
  kept->Release();
}

TEST(Recording, OpensRecordsInsideEachOther) {
  EXPECT_EQ(HyxGMayday::BeforePublishOperator(HyxechSetup::Operators, "off"), nullptr);
  const Recording recording;
  EXPECT_EQ(HyxGMayday::BeforePublishOperator(HyxechSetup::CheckUp, "another domain"), nullptr);

  HyxechAttribute* const outer = HyxGMayday::BeforePublishOperator(HyxechSetup::Operators, "outer");
  HyxechAttribute* const inner = HyxGMayday::BeforePublishOperator(HyxechSetup::Operators, "inner");
  EXPECT_EQ(recording.set->GetCurrentAttribute(), inner);
  HyxGMayday::PublishOperator(inner, 0, 0);
  EXPECT_EQ(HyxechSetup::GetCurrentApplicativeStack(), inner);
  HyxGMayday::PublishOperator(outer, 1, 0);   // with the inner one, which an error left open
  EXPECT_EQ(HyxechSetup::GetCurrentApplicativeStack(), nullptr);
  // The inner record was already closed along with the outer one; publishing it again must change
  // nothing.
  HyxGMayday::PublishOperator(inner, 1, 0);
  EXPECT_EQ(recording.set->GetCurrentAttribute()->GetName(), "inner");
}

TEST(Recording, KnowsRunsInsideARecordableOne) {
  // Push answers whether a recordable run was already open around the new one. The recordable run
  // itself gets false, since only a plain one surrounds it; what is pushed inside it gets true,
  // recordable or not.
  EXPECT_FALSE(HyxechSetup::HyxQelReplay_Push("plain", false));
  EXPECT_FALSE(HyxechSetup::HyxQelReplay_Push("recordable", true));
  EXPECT_TRUE(HyxechSetup::HyxQelReplay_Push("inside", true));
  HyxechSetup::HyxQelReplay_Pop();
  EXPECT_TRUE(HyxechSetup::HyxQelReplay_Push("inside", false));
  HyxechSetup::HyxQelReplay_Pop();
  HyxechSetup::HyxQelReplay_Pop();
  // The recordable run is popped by now and only the plain one is left, so the answer is false
  // again.
  EXPECT_FALSE(HyxechSetup::HyxQelReplay_Push("behind", false));
  HyxechSetup::HyxQelReplay_Pop();
  HyxechSetup::HyxQelReplay_Pop();
}

TEST(Recording, WakesUpWhatAHostEnables) {
  EXPECT_EQ(HyxWakeUpEnv::IsEnable("GM"), nullptr);
  const HyxWakeUpEnv::Hook hook = [](HyxQelStreamQelImpl*) {};
  HyxWakeUpEnv::Enable("GM", hook);
  EXPECT_EQ(HyxWakeUpEnv::IsEnable("GM"), hook);
  // Names are compared whole: GM doesn't enable GM2.
  EXPECT_EQ(HyxWakeUpEnv::IsEnable("GM2"), nullptr);
  HyxWakeUpEnv::Enable("GM", nullptr);
}

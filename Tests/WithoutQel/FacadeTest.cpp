// These tests run where the library HyxTalvexQel cannot be found. run.cmake sets that up.
#include "ErrorOf.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelDebugNeutral.h"
#include "HyxQelStream.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelTempoULONGPTR.h"
#include "HyxRootContainerQel.h"
#include "Talvex/Capture.h"
#include <gtest/gtest.h>
#include <optional>
#include <sstream>

namespace {

// An address that nobody may read.
template <class T> T* Unreadable() { return reinterpret_cast<T*>(8); }

// Services of another make, which note what they are asked.
struct OtherServices : HyxQelDebugNeutral {
  // Each note ends with a semicolon, so one string shows which services were called, in what order
  // and with which values.
  HyxGeoFactory* DoHyxCreateQelContainer(HyxQelScaleCategory category, double unit) override {
    asked << "create " << category << " " << unit << ";";
    return nullptr;
  }
  // Only notes whether the caller passed a place for the version. Nothing is written there, so a
  // caller must not read it afterwards.
  HyxGeoFactory* DoHyxLoadQelContainer(std::istream&, const HyxQelVersionDefinition** version) override {
    asked << (version ? "load with version;" : "load;");
    return nullptr;
  }
  using HyxQelDebugNeutral::DoHyxSaveQelContainer;
  void DoHyxSaveQelContainer(const HyxGeoFactory*, std::ostream&, int version) override {
    asked << "save " << version << ";";
  }
  void DoHyxCloseQelContainer(HyxGeoFactory*) override { asked << "close;"; }
  // Answers the number of objects instead of a size in bytes, which shows what list the caller has
  // put together.
  size_t DoGetCumulatedStreamSize(const HyxListPtrHyxIQelObject& objects) override { return objects.Size(); }

  std::ostringstream asked;
};

}

TEST(WithoutQel, ContainerFunctionsAnswerNullAndDoNothing) {
  // If the library could be found, the null answers below would prove nothing, so the test stops
  // here.
  ASSERT_FALSE(HyxGetFunctionAddress("HyxTalvexQel", "HyxQelDebugImpl_INIT")) << "run it through ctest";
  std::stringstream file("model");
  {
    Capture errors(HyxQelOutput::GetErr());
    EXPECT_EQ(HyxCreateQelContainer(1.0), nullptr);
    EXPECT_EQ(errors.Take(), "libHyxTalvexQel.so is missing. It belongs beside libHyxTalvex.so.\n");
  }
  EXPECT_EQ(HyxCreateQelContainer(HyxQelScaleStandard), nullptr);
  EXPECT_EQ(HyxLoadQelContainer(file), nullptr);
  EXPECT_EQ(QelCreateRootContainer(nullptr, "Unknown", 1.0), nullptr);
  EXPECT_EQ(QelCreateRootContainer(nullptr, "Unknown", HyxQelScaleStandard), nullptr);
  EXPECT_EQ(QelLoadRootContainer(file, "Unknown"), nullptr);
  // Reading address 8 would crash, so getting past these two calls shows that neither touches the
  // factory.
  HyxSaveQelContainer(Unreadable<HyxGeoFactory>(), file);
  HyxCloseQelContainer(Unreadable<HyxGeoFactory>());
  // A stringstream made from a text starts writing at its beginning, so a save would have
  // overwritten "model". The read position 0 shows that the loads took nothing either.
  EXPECT_EQ(file.str(), "model");
  EXPECT_EQ(file.tellg(), 0);
}

TEST(WithoutQel, ServicesGiveTheirNeutralAnswers) {
  HyxGeoFactory* factory = Unreadable<HyxGeoFactory>();
  HyxIQelObject* const object = Unreadable<HyxIQelObject>();
  // The stream is built on an implementation made here, because the default constructor raises an
  // error without the library, as the next test shows.
  HyxQelStream stream(new HyxQelStreamQelImpl(static_cast<HyxQelStream*>(nullptr)));
  EXPECT_EQ(HyxQelDebug::HyxSaveQelContainer(factory, stream), E_FAIL);
  EXPECT_EQ(HyxQelDebug::QelIncrementalSaveContainer(factory, stream, 999), E_FAIL);
  EXPECT_EQ(HyxQelDebug::CheckIncrementalStream(factory, nullptr), E_FAIL);
  EXPECT_EQ(HyxQelDebug::GetQelBuildVersion(factory), 0xFFFFFFFF);
  EXPECT_EQ(HyxQelDebug::GetLastStreamVersion(factory), 999);
  EXPECT_EQ(HyxQelDebug::SetFactoryCurrentUpDownCallingMethod(1, factory), -1);
  // Neutral does not always mean zero or null: this answers 1, and hyxvditf gives back the very
  // object that it got.
  EXPECT_EQ(HyxQelDebug::HasBeenDone(factory, HyxQelFactoryC1), 1);
  EXPECT_EQ(HyxQelDebug::GetSessionIdNumber(factory), 0u);
  EXPECT_EQ(HyxQelDebug::GetUsageContext(object), 3);
  EXPECT_EQ(HyxQelDebug::hyxvditf(object), object);
  EXPECT_EQ(HyxQelTempoULONGPTR::Create(factory), nullptr);

  // Load sets the caller's pointer to null, so it has to come after all calls that use the
  // factory.
  HyxQelDebug::Load("model", factory, 0, nullptr);
  EXPECT_EQ(factory, nullptr);
}

TEST(WithoutQel, NeitherAContainerNorAStreamCanBeMade) {
  EXPECT_EQ(HyxRootContainerQel::CreationQel(nullptr), nullptr);
  EXPECT_EQ(HyxRootContainerQel::ScanDoc(nullptr), nullptr);
  EXPECT_EQ(ErrorOf([] { HyxQelStream stream; }), "HyxQelNoMoreMemoryError");
}

TEST(WithoutQel, TheLibraryIsLookedForOnce) {
  // Makes sure that the search is over before the function is declared, even when this test runs
  // alone.
  HyxCreateQelContainer();
  // A second search would now find this function, and calling it would fail the test.
  HyxDeclareFunction("HyxTalvexQel", "HyxQelDebugImpl_INIT", [] { ADD_FAILURE() << "looked for again"; });
  EXPECT_EQ(HyxCreateQelContainer(), nullptr);
  // Takes the lambda away again, so that later tests in the same process do not find it.
  HyxDeclareFunction("HyxTalvexQel", "HyxQelDebugImpl_INIT", nullptr);
}

TEST(WithoutQel, TheFirstServicesMadeServeUntilTheyEnd) {
  EXPECT_EQ(HyxQelDebug::GetQelImplement(), nullptr);
  // The optionals hold the services in place, so the addresses stay the same and reset can end
  // each one at a chosen moment.
  std::optional<OtherServices> first(std::in_place), second(std::in_place);
  EXPECT_EQ(HyxQelDebug::GetQelImplement(), &*first);
  // The end of services that are not in use must leave the first ones registered.
  second.reset();
  EXPECT_EQ(HyxQelDebug::GetQelImplement(), &*first);
  first.reset();
  EXPECT_EQ(HyxQelDebug::GetQelImplement(), nullptr);
}

TEST(WithoutQel, OtherServicesGetWhatTheShortFormsLeaveOut) {
  OtherServices services;
  std::stringstream file;
  // Needs no value, since only its address is passed on and compared with null.
  const HyxQelVersionDefinition* version;
  HyxCreateQelContainer(2.0);
  HyxCreateQelContainer(HyxQelScaleLarge);
  QelCreateRootContainer(nullptr, "HyxGeoFactory", 3.0);
  QelCreateRootContainer(nullptr, "HyxGeoFactory", HyxQelScaleSmall);
  HyxLoadQelContainer(file);
  QelLoadRootContainer(file, "HyxGeoFactory", &version);
  HyxSaveQelContainer(nullptr, file);
  HyxCloseQelContainer(nullptr);
  // The short forms fill in the rest: a unit alone gets category 0, as in "create 0 2", a category
  // alone gets the unit 0.001, as in "create 4 0.001", and a save without a version asks for 999.
  EXPECT_EQ(services.asked.str(),
            "create 0 2;create 4 0.001;create 0 3;create 2 0.001;load;load with version;save 999;close;");
  // The 1 is the size of the list, so the form for one object passes on a list of just that
  // object.
  EXPECT_EQ(HyxQelDebug::GetCumulatedStreamSize(Unreadable<HyxIQelObject>()), 1u);
}

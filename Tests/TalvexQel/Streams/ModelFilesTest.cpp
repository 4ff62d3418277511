// Models that are opened and saved by the name of their file alone.
#include "HyxGuards.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelDynamic.h"
#include "HyxQelFromFileToObjects.h"
#include "HyxQelStreamDifferentialSave.h"
#include "HyxQelStreamIncrementalOpen.h"
#include "HyxUnicodeString.h"
#include "TalvexQel/Client.h"
#include "TemporaryFolder.h"
#include <memory>

namespace {

// Saves a model of one point into a temporary folder and opens it again through functions that
// take little more than the name of a file. The members are built in the order in which they
// stand, so path can use folder; the tag finds the same point in whatever is opened later. The
// last tests give names with other extensions, and places that can't be written or read.
class ModelFiles : public WithFactory {
protected:
  void Save(const std::string& path) {
    std::unique_ptr<HyxQelStreamDifferentialSave>(HyxQelStreamDifferentialSave::Create(factory, path.c_str()))->Save();
  }

  const TemporaryFolder folder;
  const std::string path = folder.In("Model.NQel");
  const unsigned tag = factory->CreateCartesianPoint(1, 2, 3)->GetPersistentTag();
};

// Takes over what was made and deletes it at once, so only the answer whether there was something
// remains.
template <class T> bool Exists(T* made) { return std::unique_ptr<T>(made) != nullptr; }

}

TEST_F(ModelFiles, AreOpenedByName) {
  Save(path);
  const std::unique_ptr<HyxQelFromFileToObjects> file(HyxQelFromFileToObjects::Create(path.c_str()));
  ASSERT_TRUE(file);
  std::string shown = path;
  std::ranges::replace(shown, '/', '\\');
  EXPECT_EQ(file->Filename(), shown);
  HyxIQelObject* const point = file->GetFactory()->FindObjectFromTag(tag);
  ASSERT_TRUE(point);
  HyxListPtrHyxIQelObject federators;
  file->GetFederators(federators, HyxPointType, /*implicitToo*/ 0);
  ASSERT_EQ(federators.Size(), 1);
  EXPECT_EQ(federators[1], point);
  // The list comes back empty, so the tag or the pointer must be used before this.
  file->ReleaseFederators(federators);
  EXPECT_EQ(federators.Size(), 0);
}

TEST_F(ModelFiles, AreCopiedIntoAFactoryOfTheCallersOwn) {
  Save(path);
  HyxGeoFactory* const copy = HyxExtractNQelFromFile(path.c_str());
  ASSERT_TRUE(copy);
  EXPECT_TRUE(copy->FindObjectFromTag(tag));
  // The copy belongs to the caller, who has to close it.
  HyxCloseQelContainer(copy);
  EXPECT_FALSE(HyxExtractNQelFromFile(folder.In("Missing.NQel").c_str()));
}

TEST_F(ModelFiles, OfOtherKindsAreLeftToTheirLibraries) {
  const std::string replay = folder.In("Run.QelReplay");
  // Null as long as no function is declared for this kind of file.
  EXPECT_FALSE(HyxQelFromFileToObjects::Create(replay.c_str()));
  Save(path);
  std::filesystem::copy(path, replay);
  const HyxAtScopeEnd takeBack([] { HyxQelDynamic::Declare(HyxQelDynamic::LoadReplay, nullptr); });
  // The file is a plain model under another extension, so the function for models can stand in for
  // the missing library. The guard above takes the declaration back, as it would otherwise outlive
  // the test.
  HyxQelDynamic::Declare(HyxQelDynamic::LoadReplay, reinterpret_cast<LibraryFunction>(HyxQelFromNQelToObjects));
  EXPECT_TRUE(Exists(HyxQelFromFileToObjects::Create(replay.c_str())));
}

TEST_F(ModelFiles, AreKnownByTheirExtension) {
  Save(path);
  const struct {
    std::string path;
    bool isKnown;
    const char* errorOfIncrementalOpen = "none";
  } cases[] = {
      {path, true},
      {folder.In("Model.nqel"), false},
      {path + ".old", false},
      {folder.In("Model.HyxPart"), false},
      {".NQel", false, "HyxFatalError"},
      {"Model.", false, "HyxFatalError"},
      {"M", false, "HyxFatalError"},
      {"", false, "HyxFatalError"},
  };
  for (const auto& [path, isKnown, error] : cases) {
    SCOPED_TRACE(path);
    EXPECT_EQ(Exists(HyxQelFromFileToObjects::Create(path.c_str())), isKnown);
    EXPECT_EQ(Exists(HyxQelStreamDifferentialSave::Create(factory, path.c_str())), isKnown);
    bool opens = false;
    // Stays false if Create raises before the assignment. Names with a foreign extension must give
    // null without an error, while those without a proper name or extension must raise.
    EXPECT_EQ(ErrorOf([&] { opens = Exists(HyxQelStreamIncrementalOpen::Create(path.c_str())); }), error);
    EXPECT_EQ(opens, isKnown);
  }
}

TEST_F(ModelFiles, ThatCannotBeWrittenRaise) {
  EXPECT_NE(ErrorOf([&] { Save(folder.In("Missing/Model.NQel")); }), "none");
}

TEST_F(ModelFiles, ThatCannotBeReadTellWhy) {
  const std::string missing = folder.In("Missing.NQel");
  const std::string message = MessageOf([&] { HyxQelStream(missing.c_str(), HyxQelStreamRead); });
  EXPECT_NE(message.find(missing + " (No such file or directory)"), std::string::npos) << message;
}

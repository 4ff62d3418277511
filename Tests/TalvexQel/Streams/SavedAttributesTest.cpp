// Attributes in a model that is saved and loaded again.
#include "HyxQelAttributeBlackBox.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamVersion.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "TalvexQel/WholeModel.h"
#include <filesystem>
#include <fstream>

namespace {

// Saves models that carry Measure attributes, loads the bytes into other models, and compares
// values, links and the bytes of a second save. One test goes through several stream versions
// within a process. Another hands files from process to process, where the middle one doesn't know
// the class Measure. The last sets a policy through the environment of a new process and looks at
// how the load ends.
const int current = HyxQelStreamVersionOfNQelSaved();

// Null if the object has none. It also names the class Measure in the process, so it must not be
// called where the class has to stay unknown.
Measure* MeasureOf(HyxIQelObject* object) { return static_cast<Measure*>(object->GetAttribute(Measure::GetId())); }

void LoadInto(Model& model, Bytes bytes) {
  const HyxKept<HyxError> error = Load(model, bytes);
  // A failed assertion leaves only this helper, and the caller goes on with the model as it is.
  ASSERT_FALSE(error) << error->GetNLSMessage().CastToCharPtr();
}

Bytes ReadFile(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  return Bytes(std::istreambuf_iterator<char>(file), {});
}
void WriteFile(const std::filesystem::path& path, const Bytes& bytes) {
  // The temporary stream is closed at the end of the statement, so the file is complete before
  // another process reads it.
  std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
}

}

TEST(SavedAttributes, ComeBackWithTheirObjectsLinksAndValues) {
  Model model;
  HyxPoint* const start = model.factory->CreateCartesianPoint(1, 2, 3);
  HyxLine* const line = model.factory->CreateLine(HyxMathO, HyxMathPoint(1, 2, 3));
  auto* const shared = new Measure(7, start);
  start->PutAttribute(shared);
  line->PutAttribute(shared);
  // A second one on the line. Its value 8 is not looked at directly, only through the bytes of the
  // second save.
  line->PutAttribute(new Measure(8, model.factory->GetImplicitGeoFactory()->CreateCartesianPoint(4, 5, 6)));
  model.factory->PutAttribute(new Measure(9, line));

  for (const int version : {1003, 1131, 1668, 1670, 1694, current}) {
    SCOPED_TRACE(version);
    const Bytes bytes = Save(model, version);
    Model loaded;
    LoadInto(loaded, bytes);
    const auto find = [&](HyxIQelObject* object) {
      return loaded.factory->FindObjectFromTag(object->GetPersistentTag());
    };
    HyxIQelObject* const loadedStart = find(start);
    HyxIQelObject* const loadedLine = find(line);
    Measure* const loadedShared = MeasureOf(loadedStart);
    ASSERT_TRUE(loadedShared);
    EXPECT_EQ(loadedShared->value, 7);
    // The link has to lead to the loaded point, not to the one in the model that was saved.
    EXPECT_EQ(loadedShared->from, loadedStart);
    EXPECT_EQ(MeasureOf(loadedLine), loadedShared);
    EXPECT_EQ(loadedShared->GetNbAttrRef(), 2u);
    Measure* const ofFactory = MeasureOf(loaded.factory);
    ASSERT_TRUE(ofFactory);
    EXPECT_EQ(ofFactory->value, 9);
    HyxListPtrHyxIQelObject links;
    ofFactory->GetLinks(links);
    ASSERT_EQ(links.Size(), 1);
    EXPECT_EQ(links[1], loadedLine);
    EXPECT_EQ(loaded.shared->_ObjectCount, 3u);   // with the implicit point that only an attribute uses
    EXPECT_TRUE(Save(loaded, version) == bytes);
  }
}

TEST(SavedAttributes, OfAnUnknownClassPassThroughAProgramThatSavesInAnotherVersion) {
  const std::filesystem::path folder = testing::TempDir();
  const std::pair<int, int> versions[] = {{1694, current}, {current, 1694}};
  const auto fileOf = [&](int version) { return folder / ("Measured" + std::to_string(version)); };
  InNewProcess({}, [&] {
    Model model;
    HyxPoint* const point = model.factory->CreateCartesianPoint(1, 2, 3);
    point->PutAttribute(new Measure(2.5, point));
    for (const auto& [written, passedOn] : versions) WriteFile(fileOf(written), Save(model, written));
  });
  InNewProcess({}, [&] {   // nothing has named the class in this process
    const Capture warnings(HyxQelOutput::GetYbo());
    for (const auto& [written, passedOn] : versions) {
      Model model;
      LoadInto(model, ReadFile(fileOf(written)));
      EXPECT_TRUE(model.factory->Next(nullptr)->GetAttribute(HyxQelAttributeBlackBox::GetId()));
      const Bytes bytes = Save(model, passedOn);
      Model again;
      LoadInto(again, bytes);
      EXPECT_TRUE(Save(again, passedOn) == bytes);
      // Replaces the file under its old name: "Measured1694" now holds the current version, and
      // the other one holds 1694.
      WriteFile(fileOf(written), bytes);
    }
  });
  // Has to come before the load, or the attributes would come back as black boxes here too.
  Measure::GetId();
  for (const auto& [written, passedOn] : versions) {
    SCOPED_TRACE(written);
    Model model;
    LoadInto(model, ReadFile(fileOf(written)));
    HyxGeometry* const point = model.factory->Next(nullptr);
    ASSERT_TRUE(point && MeasureOf(point));
    // What counts is the version that the first process wrote. From 1694 the value 2.5 comes back
    // as 2, while from the current version it stays 2.5, although it has passed through 1694.
    EXPECT_EQ(MeasureOf(point)->value, written == current ? 2.5 : 2);
    EXPECT_EQ(MeasureOf(point)->from, point);
    std::filesystem::remove(fileOf(written));
  }
}

TEST(SavedAttributes, AreLoadedAsThePolicyOfTheUserSays) {
  const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "AttributePolicy";
  const struct {
    const char *policy, *refusal;   // no refusal: the model is loaded, without the attribute
  } cases[] = {
      {"WholeModel.Measure.1=Delete\n", ""},
      {"WholeModel.Measure.1=Forbidden\n", "refuses the class Measure of the domain WholeModel"},
      {"WholeModel.Measure.1=Mandatory\nWholeModel.Scale.1=Mandatory\n", "the first of them is WholeModel.Scale.1"},
  };
  for (const auto& [policy, refusal] : cases) {
    SCOPED_TRACE(policy);
    // Otherwise the file WholeModel.Measure.1 of an earlier case could satisfy the last check of
    // this one.
    std::filesystem::remove_all(folder);
    std::filesystem::create_directory(folder);
    std::ofstream(folder / "OnRead.txt") << policy;
    InNewProcess({{"HyxQelStreamAttributeLastChance", folder.c_str()}}, [&] {
      Model model, loaded;
      // The model has a Measure but no Scale, so where both are mandatory, the refusal names
      // Scale.
      model.factory->CreateCartesianPoint(1, 2, 3)->PutAttribute(new Measure(1));
      Bytes bytes = Save(model, current);
      const HyxKept<HyxError> error = Load(loaded, bytes);
      const std::string reason = error ? error->GetNLSDiagnostic().CastToCharPtr() : "";
      EXPECT_EQ(reason.empty(), !*refusal);
      // An empty refusal is found at position 0 of any text, so this also holds for the model that
      // loads.
      EXPECT_NE(reason.find(refusal), std::string::npos) << reason;
      if (!error) { EXPECT_FALSE(MeasureOf(loaded.factory->Next(nullptr))); }
      EXPECT_TRUE(std::filesystem::exists(folder / "WholeModel.Measure.1"));   // tells which factories held one
    });
  }
  std::filesystem::remove_all(folder);
}

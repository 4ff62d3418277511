// A model and what has become of it are told apart, whichever way they are compared.
#include "HyxGuards.h"
#include "HyxHashDico.h"
#include "HyxMathDebug.h"
#include "HyxQelStreamVersion.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "TalvexQel/WholeModel.h"
#include "TemporaryFolder.h"

namespace {

const int current = HyxQelStreamVersionOfNQelSaved();

// The cast is unchecked, so the tag must belong to a point that is still in the model. The tests
// count on tags following the order of creation: 1 to 3 for the fixture's points, 4 for the next
// one.
HyxCartesianPoint* PointIn(Model& model, unsigned tag) {
  return static_cast<HyxCartesianPoint*>(model.factory->FindObjectFromTag(tag));
}

class FactoryComparison : public testing::Test {
protected:
  // Writes the three points out and reads them back into the second model, so that both start
  // alike. The tests then change just `model` and keep `saved` as the reference.
  FactoryComparison() {
    for (const double x : {1, 2, 3}) model.factory->CreateCartesianPoint(x, 0, 0);
    Bytes bytes = Save(model, current);
    Load(saved, bytes);
  }

  Model model, saved;
};

}

TEST_F(FactoryComparison, FindsOneDifferenceForEachThatIsThere) {
  // The changes pile up on one model, so their order matters. "one lost" expects 2 because the
  // number changed in the step before still differs. By tag, a point that exists only in the model
  // counts 0, since the search starts from the objects of `saved`.
  const struct {
    const char* name;
    void (*change)(Model&);
    int inOrder, unordered, byTag;
  } steps[] = {{"none", [](Model&) {}, 0, 0, 0},
               {"one more", [](Model& model) { model.factory->CreateCartesianPoint(0, 0, 0); }, 1, 1, 0},
               {"none again", [](Model& model) { model.factory->Remove(PointIn(model, 4)); }, 0, 0, 0},
               {"a number", [](Model& model) { PointIn(model, 2)->SetX(2.5); }, 1, 1, 1},
               {"one lost", [](Model& model) { model.factory->Remove(PointIn(model, 3)); }, 2, 2, 2}};
  for (const auto& [name, change, inOrder, unordered, byTag] : steps) {
    SCOPED_TRACE(name);
    change(model);
    HyxHashDico counts;
    EXPECT_EQ(saved.container->Diff(model.container, current, 0), inOrder);
    EXPECT_EQ(saved.container->DiffUnordered(model.container, current, 0), unordered);
    EXPECT_EQ(saved.container->AsymetricDiffByTag(model.container, current, counts, 0), byTag);
    // The dictionary keeps the count itself in place of a pointer, filed under the class name, and
    // a null reads as 0.
    EXPECT_EQ(reinterpret_cast<std::intptr_t>(counts.Locate("HyxCartesianPoint")), byTag);
  }
}

TEST_F(FactoryComparison, TellsWhatHasBecomeOfTheModel) {
  Capture harness(HyxQelOutput::GetYbo());
  saved.container->DiffUnordered(model.container, current, 1);
  EXPECT_TRUE(harness.Take().starts_with(" <--  Container::Diff  no differences found  on 4 objects saved with "));

  model.factory->Remove(PointIn(model, 3));
  PointIn(model, 1)->SetX(7);
  const auto expectTold = [&](const char* what) {
    const std::string told = harness.Take();
    EXPECT_NE(told.find(what), told.npos) << told;
  };
  // The same two models are compared from either side: what is a loss seen from `saved` is a
  // surplus seen from `model`.
  saved.container->Diff(model.container, current, 1);
  expectTold("***KO some objects have been lost at saved\n");
  model.container->Diff(saved.container, current, 1);
  expectTold("***KO much more objects have been saved than expected \n");
  saved.container->DiffUnordered(model.container, current, 1);
  expectTold("***KO HyxQelContainer::Diff, different DumpElem \n***KO    on 2 th element of container \n");
}

TEST_F(FactoryComparison, FilesBothTextsUnderTheTestHarness) {
  const TemporaryFolder output;
  // Locals are destroyed in reverse order, so this guard has to be declared before the variables
  // for its Reread to run after they are unset.
  const HyxAtScopeEnd leaveHarness([] { HyxQelIsUnderYbo::Reread(); });   // when the variables are gone
  const WithVariables harness{{"Ybo_LOG_NAME", "case"}, {"Ybo_FW_NAME", "frame"}, {"Zud_Ybo_OUT", output.path.c_str()}};
  HyxQelIsUnderYbo::Reread();
  PointIn(model, 2)->SetX(2.5);
  model.factory->Remove(PointIn(model, 3));
  HyxHashDico counts;
  EXPECT_EQ(saved.container->AsymetricDiffByTag(model.container, current, counts, 0), 2);

  const std::string folder = "HyxQelReplay.Asynchronous/CheckOutput_AsymetricDiff/";
  std::vector<std::string> texts;
  for (const std::string& name : output.Names(folder)) texts.push_back(output.Read(folder + name));
  // One table and two texts for each of the two differences, the changed point 2 and the lost
  // point 3. The assertion also protects the indexing below.
  ASSERT_EQ(texts.size(), 5u);
  const std::string& table = texts[0];
  EXPECT_TRUE(table.starts_with(" Framework, YboName,  Scenario, Executable, Tag, Suffix, \nframe,case,,")) << table;
  // The heading and one row per difference.
  EXPECT_EQ(std::ranges::count(table, '\n'), 3);
  EXPECT_NE(texts[1], texts[2]);
  EXPECT_NE(texts[3], "");
  EXPECT_EQ(texts[4], "");   // nothing has been restored
}

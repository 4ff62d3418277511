/*
 * Checks the consistency check of a container by spoiling its counts or adding nodes that fail,
 * then comparing the reports it collects. A checkup is first bound to the container with
 * InitCheckUp, then filled, then read through GetReportOn or NumberOfErrors.
 */
#include "Containers.h"
#include "HyxVd_CHECKUP.h"

namespace containers {
namespace {

TEST(ContainerCheck, FindsCountsThatDisagree) {
  const struct {
    const char* name;
    void (*spoil)(Model&);
    Log expected;
  } cases[] = {
      {"nothing", [](Model&) {}, {"MaxTag_ObjectsCount", "UseCount_Dependancy"}},
      {"highest tag lost", [](Model& model) { model.shared->_MaxTag = 0; }, {"MaxTag.Null", "UseCount_Dependancy"}},
      {"highest tag too low",
       [](Model& model) { model.shared->_MaxTag = 1; },
       {"MaxTag.Incoherence", "UseCount_Dependancy"}},
      {"an object not counted",
       [](Model& model) { --model.shared->_ObjectCount; },
       {"ObjectsCount.Incoherence", "UseCount_Dependancy"}},
      {"a reference of nobody",
       [](Model& model) { model.container->GetFirstInternal()->AddReference(nullptr); },
       {"MaxTag_ObjectsCount", "UseCount_Dependancy.mismatch"}},
  };
  // A sound model still gives two reports, one on tags and object count, one on use counts; a
  // defect changes the name of the one concerned. With two nodes, tags 1 and 2, a highest tag of 1
  // is too low.
  for (const auto& [name, spoil, expected] : cases) {
    SCOPED_TRACE(name);
    Model model;
    AddChain(model, 2);
    HyxQelObject& first = *model.container->GetFirstInternal();
    // Saved before the damage and restored after the check, so that the model closes with true
    // counts.
    const unsigned tag = model.shared->_MaxTag, count = model.shared->_ObjectCount, uses = first.GetTrueUseCount();
    spoil(model);
    HyxVd_CHECKUP checkup("", 0);
    checkup.InitCheckUp(model.container, HyxVd_CHECKUP::Everything);
    model.container->CheckUp(&checkup);
    Log found;
    const auto reports = checkup.GetReportOn(nullptr, HyxVd_CHECKUP::Everything);
    for (const HyxVdReport* report : *reports) found.push_back(report->index);
    EXPECT_EQ(found, expected);
    model.shared->_MaxTag = tag;
    model.shared->_ObjectCount = count;
    while (first.GetTrueUseCount() > uses) first.ReleaseReference(nullptr, 0, nullptr);
  }
}

struct Raising : Node {
  void CheckUp(HyxVd_CHECKUP*) override { RaiseOwnError(); }
};

struct WithBrokenLinks : Node {
  void GetLinksQel(HyxListPtrHyxIQelObject&, HyxQelLinkType, HyxRawCollint*, HyxListValHyxString*) override {
    RaiseOwnError();
  }
};

TEST(ContainerCheck, GoesOnWhenThatOfAnObjectFails) {
  const Capture errors(HyxQelOutput::GetErr());
  Model model;
  model.Add<WithBrokenLinks>();
  for (int i = 0; i < 2; ++i) model.Add<Raising>();
  HyxVd_CHECKUP checkup("", 0);
  checkup.InitCheckUp(model.container, HyxVd_CHECKUP::Errors);
  model.container->CheckUp(&checkup);
  // One error from the node with broken links and one from each of the two raising nodes: a
  // failure does not end the walk.
  EXPECT_EQ(checkup.NumberOfErrors(), 3);
}

// A stream of that version can't hold the object.
struct Unsuitable : Node {
  unsigned char _IsStreamable(int, unsigned char&) const override { return 0; }
};

TEST(ContainerCheck, FindsWhatAStreamCannotHold) {
  Model model;
  HyxVd_CHECKUP checkup("", 0);
  checkup.InitCheckUp(model.container, HyxVd_CHECKUP::Everything);
  Node* const main = model.Add();
  HyxQelContainer::CheckUpStreamable(1700, main, main, &checkup);
  // The suitable object leaves no report; this one leaves a single report, filed under main and
  // naming the version 1700.
  HyxQelContainer::CheckUpStreamable(1700, main, model.Add<Unsuitable>(), &checkup);
  const auto reports = checkup.GetReportOn(main, HyxVd_CHECKUP::Everything);
  ASSERT_EQ(reports->Size(), 1);
  EXPECT_EQ((*reports)[1]->index, "Streamable.Failed");
  EXPECT_EQ((*reports)[1]->texts[1], "1700");
  EXPECT_EQ(ErrorOf([&] { HyxQelContainer::CheckUpStreamable(1700, main, nullptr, &checkup); }), "HyxFatalError");
}

}
}

/*
 * Checks how a journal list stores, types, filters, copies, moves and forgets its reports. The
 * tests build small lists from six points of one model and compare them with the short text that
 * Types makes of a list, newest entry first. The fixture notes the uses of each point before a
 * test and compares them after the journal is gone, so a use that a list fails to give back shows
 * up in whichever test caused it. Lists nest, so many tests look at entries inside entries and at
 * the links to their fathers.
 */
#include "HyxGeometry.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxQelJournalFilter.h"
#include "HyxQelJournalInfo.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalList.h"
#include "HyxQelJournalManagement.h"
#include "Talvex/Capture.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>
#include <sstream>

namespace {

typedef HyxQelJournal J;
typedef HyxKeptJournal<HyxQelJournalList> Journal;

HyxListPtrHyxGeometry Geometries(std::initializer_list<HyxGeometry*> objects) {
  return HyxListPtrHyxGeometry(objects.begin(), int(objects.size()));
}

// The objects of a test, and how many uses the journals have on each.
class JournalList : public testing::Test {
protected:
  JournalList() {
    for (HyxGeometry*& object : objects) {
      object = model.Point();
      uses.push_back(Uses(object));
    }
  }
  // The journal has to go first, since its reports still hold uses of the points. Journals that
  // are local to a test are gone by then, and a journal that the test has already reset does no
  // harm here.
  ~JournalList() override {
    journal.reset();
    for (size_t i = 0; i < uses.size(); ++i) EXPECT_EQ(Uses(objects[i]), uses[i]) << "object " << i;
  }

  static unsigned long Uses(HyxGeometry* object) {
    object->AddRef();
    return object->Release();
  }

  // Takes count points starting at index from: First(3, 1) gives the points 1, 2 and 3. The sum of
  // both must not exceed the six points, as nothing checks it. First(0) gives an empty list.
  HyxListPtrHyxGeometry First(int count, int from = 0) const {
    return HyxListPtrHyxGeometry(objects.data() + from, count);
  }
  // Gives null if a filter on the list leaves none of the first objects.
  HyxQelJournalItem* Modify(HyxQelJournalList& list, int from, int to) const {
    return list.ReportPrivate(J::Modification, First(1, from), First(1, to));
  }

  Model model;
  std::vector<HyxGeometry*> objects = std::vector<HyxGeometry*>(6);
  std::vector<unsigned long> uses;
  Journal journal{HyxQelCreateDefaultJournalList()};
};

// What a list holds, the newest first, such as "23 (21 26) 0" for the types of its reports.
std::string Types(const HyxQelJournalList& list) {
  std::string types;
  // Next leads from newer to older entries, and Last must lead back, so each walk also checks the
  // links in both directions. A nested list costs a further call, which is why the test with deep
  // nesting does without Types.
  for (const HyxQelJournal* entry = list.Next(nullptr); entry; entry = list.Next(entry)) {
    if (!types.empty()) types += " ";
    const HyxQelJournalList* const nested = entry->CastToReportList();
    types += nested ? "(" + Types(*nested) + ")" : std::to_string(entry->GetType());
    if (list.Next(entry)) { EXPECT_EQ(list.Last(list.Next(entry)), entry); }
  }
  return types;
}

}

TEST_F(JournalList, AReportTakesTheTypeThatItsObjectsGiveIt) {
  // The counts of first and last objects can change the given type. A subdivision of one object
  // into one is stored as a modification, a modification of one into three as a subdivision, and
  // an unspecified change of two into three as an absorption. Where the counts do not fit, as for
  // a creation with two last objects, the report is kept but starts inactive.
  const struct {
    J::Type given;
    int firsts, lasts;
    J::Type stored;
    bool isActive;
  } cases[] = {
      {J::Creation, 0, 1, J::Creation, true},
      {J::Creation, 2, 2, J::Creation, false},
      {J::Deletion, 2, 0, J::Deletion, true},
      {J::Keep, 0, 1, J::Keep, false},
      {J::Copy, 1, 1, J::Copy, true},
      {J::NoCopy, 1, 2, J::NoCopy, false},
      {J::Subdivision, 1, 1, J::Modification, true},
      {J::Modification, 1, 3, J::Subdivision, true},
      {J::UnspecModif, 2, 3, J::Absorption, true},
      {J::UnspecModif, 0, 1, J::UnspecModif, false},
      {J::Absorption, 2, 0, J::Absorption, false},
  };
  for (const auto& [given, firsts, lasts, stored, isActive] : cases) {
    HyxQelJournalItem* const report = journal->ReportPrivate(given, First(firsts), First(lasts, 3));
    // An inactive report answers None, whatever it stores. Only after SetActiveMode(1) can the
    // stored type be read.
    EXPECT_EQ(report->GetType(), isActive ? stored : J::None) << given << " " << firsts << " " << lasts;
    report->SetActiveMode(1);
    EXPECT_EQ(report->GetType(), stored) << given << " " << firsts << " " << lasts;
  }

  // An object that is modified into itself counts as kept, except during a mapping session. The
  // session is set by static calls, so it must be ended here or it would reach into other tests.
  EXPECT_EQ(Modify(*journal, 0, 0)->GetType(), J::Keep);
  HyxQelJournalManagement::StartJournalMappingSession();
  EXPECT_EQ(Modify(*journal, 0, 0)->GetType(), J::Modification);
  HyxQelJournalManagement::EndJournalMappingSession();

  // Null entries are dropped: of the three given objects, one is stored.
  const auto withNulls = Geometries({nullptr, objects[0], nullptr});
  EXPECT_EQ(journal->ReportPrivate(J::Deletion, withNulls, withNulls)->GetFirstObjs().Size(), 1);
}

TEST_F(JournalList, AFilterRestrictsTheFirstObjects) {
  HyxQelJournalFilter filter;
  filter.Insert(objects[1]);
  journal->SetFilter(&filter);
  // Point 0 is not in the filter, so no first object is left and nothing is reported.
  EXPECT_EQ(Modify(*journal, 0, 2), nullptr);
  const HyxQelJournalItem* const report = journal->ReportPrivate(J::Absorption, First(2), First(1, 3));
  // The filter leaves one of the two first objects, so one object becomes one, which is a
  // modification and no longer an absorption.
  EXPECT_EQ(report->GetType(), J::Modification);
  EXPECT_EQ(report->GetFirstObjs()[1], objects[1]);
  // The filter does not hold back a keeping: the 27 is there although point 0 is not in it.
  journal->ReportKeeping(objects[0]);
  EXPECT_EQ(Types(*journal), "27 23");
}

TEST_F(JournalList, AReportThatBecomesACreationSplits) {
  auto* const info = new HyxQelJournalInfo(7);
  HyxQelJournalItem* const report = journal->ReportPrivate(J::Subdivision, First(1), First(3, 1), info);
  // A creation has a single new object, so the report with three becomes three reports, which
  // share the first object and the info.
  report->ChangeType(J::Creation);
  EXPECT_EQ(Types(*journal), "21 21 21");
  HyxGeometry* created[3] = {};
  for (const HyxQelJournal* entry = journal->Next(nullptr); entry; entry = journal->Next(entry)) {
    const HyxQelJournalItem* const each = entry->CastToReportItem();
    EXPECT_EQ(each->GetAssociatedInfo(), info);
    EXPECT_EQ(*each->GetConstructionObjects(), report->GetFirstObjs());
    // Sorts each created point into the slot of its index less one, so point 1 goes to slot 0. The
    // check thus does not depend on the order of the three reports.
    created[std::find(objects.begin(), objects.end(), each->GetConstructedObject()) - objects.begin() - 1] =
        each->GetConstructedObject();
  }
  EXPECT_TRUE(std::equal(created, created + 3, objects.begin() + 1));
}

TEST_F(JournalList, ForgottenObjectsLeaveTheirReports) {
  auto* const nested = new HyxQelJournalList(journal.get());
  Modify(*nested, 0, 1);
  journal->ReportDeletion(First(2, 2));
  // The modification loses its only new object, point 1, and shows type 0 from then on. The
  // deletion loses point 2 but still has point 3, so the answer is 0. It becomes 1 when point 3 is
  // forgotten too.
  EXPECT_EQ(journal->ForgetObjects(First(2, 1)), 0);   // one deleted object is left
  EXPECT_EQ(Types(*journal), "26 (0)");
  EXPECT_EQ(Uses(objects[1]), uses[1]);
  EXPECT_EQ(Uses(objects[3]), uses[3] + 1);
  EXPECT_EQ(journal->ForgetObjects(First(1, 3)), 1);
  new HyxQelJournalList(journal.get());
  EXPECT_EQ(journal->ForgetObjects(First(1, 3)), 0) << "an empty list has lost nothing";
}

TEST_F(JournalList, EntriesAreInsertedAndRemoved) {
  HyxQelJournalItem* const oldest = Modify(*journal, 0, 1);
  auto* const list = new HyxQelJournalList(journal->GetConfiguration(), nullptr);
  journal->InsertJournal(list);
  journal->ReportDeletion(First(1));
  EXPECT_EQ(Types(*journal), "26 () 23");

  // The report outlives its removal and has no father afterwards, so it can be put into another
  // list.
  journal->RemoveReport(oldest);
  EXPECT_EQ(oldest->GetFather(), nullptr);
  list->InsertItem(oldest);
  // With order 0 the entry goes to the old end, behind the 23 that was inserted before it.
  list->InsertItem(new HyxQelJournalItem(nullptr, J::Keep, objects[0]), /*order*/ 0);
  EXPECT_EQ(Types(*journal), "26 (23 27)");

  // Taken out during a walk.
  for (HyxQelJournal* entry = list->Next(nullptr); entry;) {
    // Without unlinking, the removed entry still knows its neighbour, so Next can go on from it.
    // Next must be asked before Release, which may end the entry.
    list->RemoveReport(entry, 0, 0, /*unlink*/ 0);
    HyxQelJournal* const next = list->Next(entry);
    entry->Release();
    entry = next;
  }
  EXPECT_EQ(Types(*journal), "26 ()");

  Modify(*journal, 2, 3);
  // The list reads "23 26 ()" here. The second entry is the deletion, and it goes together with
  // the older list.
  journal->ClearFrom(journal->Next(journal->Next(nullptr)));
  EXPECT_EQ(Types(*journal), "23");
}

// Each would make a walk endless, or leave a list with an entry that is gone.
TEST_F(JournalList, AnEntryStandsInOnePlaceOnly) {
  HyxQelJournalItem* const report = Modify(*journal, 0, 1);
  auto* const nested = new HyxQelJournalList(journal.get());
  auto* const inner = new HyxQelJournalList(nested);
  HyxQelJournalList* const internal = inner->CreateInternalJournal();
  const Capture out(HyxQelOutput::GetOut());
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"into itself", [&] { journal->InsertJournal(journal.get()); }},
      {"into a nested list", [&] { inner->InsertJournal(journal.get()); }},
      {"into an internal journal", [&] { internal->InsertJournal(journal.get()); }},
      {"as an internal journal inside", [&] { internal->SetInternalJournal(journal.get()); }},
      {"a list twice", [&] { journal->InsertJournal(inner); }},
      {"a report twice", [&] { inner->InsertItem(report); }},
  };
  // A refused insertion must leave the tree as it was, so its text is compared after each case.
  for (const auto& [name, insert] : cases) {
    const HyxKept<HyxError> error = Caught(insert);
    ASSERT_TRUE(error) << name;
    EXPECT_TRUE(error->IsAKindOf("HyxTalvexInputError") && error->GetId() == 0x20008) << name;
    EXPECT_EQ(Types(*journal), "(()) 23") << name;
  }
  // A report that stands in a list cannot be released by others: the call fails with the same key
  // and the report stays.
  EXPECT_EQ(KeyOf([&] { report->Release(); }), 0x20008u);
  EXPECT_EQ(Types(*journal), "(()) 23");
}

TEST_F(JournalList, AnEntryLivesAsLongAsSomebodyHoldsIt) {
  auto* const nested = new HyxQelJournalList(journal.get());
  HyxQelJournalItem* const report = Modify(*nested, 0, 1);
  // This additional use lets the report survive the clearing of the whole tree, with its objects
  // but without a father.
  report->AddRef();
  journal->ClearFrom(nullptr);
  EXPECT_EQ(report->GetFather(), nullptr);
  EXPECT_EQ(report->GetNewObjects()->Size(), 1);
  journal->InsertItem(report);

  Capture errors(HyxQelOutput::GetErr());
  // Deleting an entry directly while it stands in a list writes an error, but the entry still
  // takes itself out, so the journal is empty and not left with a dead entry.
  delete report;
  EXPECT_NE(errors.Take(), "");
  EXPECT_EQ(Types(*journal), "");
  HyxQelJournalList::SetJournal(journal.get());
  // The global journal is meant to end through CloseJournal. Ending it this way is reported, and
  // the global pointer is cleared.
  journal.reset();
  EXPECT_EQ(errors.Take(), "ERROR: global journal deleted outside of HyxQelJournalList::CloseJournal!\n");
  EXPECT_EQ(HyxQelJournalList::GetJournal(), nullptr);
}

TEST_F(JournalList, ACopyHasAllEntriesInOrder) {
  Modify(*journal, 0, 1);
  auto* const nested = new HyxQelJournalList(journal.get());
  Modify(*nested, 1, 2)->SetActiveMode(0);
  nested->ReportDeletion(First(1));
  journal->ReportKeeping(objects[3]);
  EXPECT_EQ(journal->ReportInternal(J::Deletion, First(1), First(0)), S_OK);
  // A deletion without objects is answered with E_FAIL but entered all the same, as type 0. Hence
  // the internal journal reads "0 26".
  EXPECT_EQ(journal->ReportInternal(J::Deletion, First(0), First(0)), E_FAIL);

  const Journal copy(journal->Duplicate(nullptr, 1)->CastToReportList());
  EXPECT_EQ(Types(*copy), "27 (26 0) 23");
  EXPECT_EQ(Types(*copy->GetInternalJournal()), "0 26");
  // Copied into a given list, the nested list becomes its newest entry. Its older neighbour, the
  // 23, is not copied along, unlike below, where the copy starts from a report.
  nested->Duplicate(copy.get(), 1);
  EXPECT_EQ(Types(*copy), "(26 0) 27 (26 0) 23");
  const Journal other(HyxQelCreateDefaultJournalList());
  journal->Next(nullptr)->Duplicate(other.get(), /*withOlder*/ 1);
  EXPECT_EQ(Types(*other), "27 (26 0) 23");
}

TEST_F(JournalList, AReportTellsWhichOfItsObjectsAreNoCells) {
  // Makes the check and the constructors of the base class available to the test.
  struct Report : HyxQelJournalItem {
    using HyxQelJournalItem::CheckCellTypes;
    using HyxQelJournalItem::HyxQelJournalItem;
  };
  HyxGeometry *const face = model.Add(HyxFaceType)->Interface(), *const edge = model.Add(HyxEdgeType)->Interface();
  HyxListPtrHyxGeometry bad;
  const Journal cells(HyxQelCreateDefaultJournalList());
  EXPECT_EQ((new Report(cells.get(), J::Deletion, Geometries({face, edge}), First(0)))->CheckCellTypes(bad, 0), 1);
  auto* const mixed = new Report(cells.get(), J::Absorption, Geometries({face, objects[0]}), First(2));
  Capture out(HyxQelOutput::GetOut());
  EXPECT_EQ(mixed->CheckCellTypes(bad, /*verbose*/ 1), 0);
  // The face is not among the bad objects, and point 0 is listed once although it is both a first
  // and a last object.
  EXPECT_EQ(bad, First(2));
  EXPECT_NE(out.Take().find("ERROR : at least one of the HyxGeometry is NULL or NOT a Face"), std::string::npos);
}

// 100,000 nested lists: a call for each would overflow the stack.
TEST_F(JournalList, ListsMayBeNestedDeeply) {
  constexpr int depth = 100000;
  const std::string dashes = std::string(59, '-') + "\n";
  for (int i = 0; i < depth; ++i) {
    Modify(*journal, 0, 1);
    Journal around(HyxQelCreateDefaultJournalList());
    // The new list takes over the journal through release, and then becomes the journal itself.
    // Each turn adds one level and one report, and so one use of point 0.
    around->InsertJournal(journal.release());
    journal = std::move(around);
  }
  const Journal copy(journal->Duplicate(nullptr, 0)->CastToReportList());
  // The original and its copy each hold one use per level, 200,000 in all. Forgetting the points
  // in the copy below gives back half of them.
  EXPECT_EQ(Uses(objects[0]), uses[0] + 2 * depth);
  std::ostringstream text;
  copy->Dump(text, /*indent*/ -2 * depth);   // so that no line is indented
  EXPECT_TRUE(text.str().ends_with("Number of lists / items: 1\n" + dashes + dashes));
  EXPECT_EQ(copy->ForgetObjects(First(2)), 1);
  EXPECT_EQ(Uses(objects[0]), uses[0] + depth);
}

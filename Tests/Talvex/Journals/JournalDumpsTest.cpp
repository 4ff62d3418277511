/*
 * Checks the text that journals write about themselves, on a HyxQelOutput, on a standard stream
 * and as a page, and that they can still be dumped and copied without their objects. The fixture
 * builds one small tree of reports. Most of its tests change the tree or a setting, dump it and
 * compare the text with a template, in which Filled replaces the marks by the identifiers of this
 * run. The two tests without the fixture read the traces of a new process and count the uses that
 * a HyxQelFormol takes.
 */
#include "HyxGeoFactoryProtected.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxQelFormol.h"
#include "HyxQelJournalInfo.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalList.h"
#include "HyxQelJournalListBasicCheck.h"
#include "HyxQelJournalManagement.h"
#include "HyxTabulatedCylinder.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Model.h"
#include "Talvex/WithSetting.h"

namespace {

typedef HyxQelJournal J;

HyxListPtrHyxGeometry Geometries(std::initializer_list<HyxGeometry*> objects) {
  return HyxListPtrHyxGeometry(objects.begin(), int(objects.size()));
}

// Three points and a journal: an inactive deletion, a nested list with a creation, and an internal journal.
struct JournalDumps : testing::Test {
  JournalDumps() {
    journal->ReportDeletion(Geometries({a, b}));
    // Next(nullptr) gives the newest entry, here the deletion just reported. Once the nested list
    // is added, it would give that list instead.
    journal->Next(nullptr)->SetActiveMode(0);
    nested = new HyxQelJournalList(journal.get());
    creation = nested->ReportPrivate(J::Creation, Geometries({a}), Geometries({c}), new HyxQelJournalInfo(7));
    creation->SetKeptForGN();
    creationIdentifier = creation->GetDebugIdentifier();
    journal->CreateInternalJournal()->ReportKeeping(c);
  }

  template <class F> static std::string Written(F dump) {
    std::ostringstream text;
    HyxQelOutput out(&text);
    dump(out);
    return text.str();
  }
  // The text with the identifiers of the lists and of the creation put in.
  std::string Filled(std::string text) const {
    // The deletion is the item made right before the creation, and the nested list made in between
    // takes no item number. So if the creation is 5, the deletion is 4.
    const std::pair<const char*, unsigned> identifiers[] = {
        {"<journal>", journal->GetDebugIdentifier()},
        {"<nested>", nested->GetDebugIdentifier()},
        {"<internal>", journal->GetInternalJournal()->GetDebugIdentifier()},
        {"<c>", creationIdentifier},
        {"<d>", creationIdentifier - 1},
    };
    // Replaces a mark wherever it occurs. The search ends because a number never contains a mark.
    for (const auto& [mark, identifier] : identifiers)
      for (size_t at; (at = text.find(mark)) != std::string::npos;)
        text.replace(at, strlen(mark), std::to_string(identifier));
    return text;
  }

  Model model;
  // Made in this order, the points get the names CartesianPoint_1, _2 and _3 that the templates
  // expect. The model stands before the journal, so the journal is destroyed first.
  HyxGeometry *const a = model.Point(), *const b = model.Point(), *const c = model.Point();
  HyxKeptJournal<HyxQelJournalList> journal{HyxQelCreateDefaultJournalList()};
  // This and creation point into the tree that journal holds, and are of use only as long as it
  // does.
  HyxQelJournalList* nested;
  HyxQelJournalItem* creation;
  unsigned creationIdentifier;
};

}

TEST_F(JournalDumps, ShowReportsAndNestedLists) {
  // The newest entry comes first, so the nested list stands above the older deletion. It counts as
  // one entry of the outer list, which makes 2, and its own creation is counted inside it. The
  // internal journal is left out.
  EXPECT_EQ(Written([&](HyxQelOutput& out) { journal->Dump(out, 0); }), Filled(R"(*) ReportList : ID = <journal>
  *) ReportList : ID = <nested>
    [CartesianPoint_1] -Creation -> [CartesianPoint_3] Info=7  -- KeptForGN
  Number of lists / items: 1

   * * * WARNING : INACTIVATED ITEM * * * : [CartesianPoint_1, CartesianPoint_2] -Deletion
Number of lists / items: 2
)"));
}

TEST_F(JournalDumps, ShowInternalJournalsWhenAsked) {
  nested->ClearFrom(nullptr);
  // Last(nullptr) is the oldest entry, the deletion, and ClearFrom takes out an entry with all
  // older ones. Only the nested list stays, now empty.
  journal->ClearFrom(journal->Last(nullptr));
  EXPECT_EQ(Written([&](HyxQelOutput& out) { journal->DumpInternal(out, 0); }), Filled(R"(*) ReportList : ID = <journal>
<Internal_Journal_Start>
  *) ReportList : ID = <internal>
    [CartesianPoint_3] -Keeping
  Number of lists / items: 1
<Internal_Journal_End>
  *) ReportList : ID = <nested>
  EMPTY LIST (_pFirst == NULL)

Number of lists / items: 1
)"));
  // With this setting, Dump shows the internal journal too, but after the entries, where
  // DumpInternal puts it before them. In both cases it is not counted: the total stays 1.
  const WithSetting withInternal(&HyxSettings::HyxQelJournalList_DumpInternalJournal, "1");
  EXPECT_EQ(Written([&](HyxQelOutput& out) { journal->Dump(out, 0); }), Filled(R"(*) ReportList : ID = <journal>
  *) ReportList : ID = <nested>
  EMPTY LIST (_pFirst == NULL)

<Internal_Journal_Start>
  *) ReportList : ID = <internal>
    [CartesianPoint_3] -Keeping
  Number of lists / items: 1
<Internal_Journal_End>
Number of lists / items: 1
)"));
}

TEST_F(JournalDumps, TellMoreOnAStandardStream) {
  std::ostringstream text;
  // This overload also writes the identifier of each item and indents a nested list by four blanks
  // instead of two.
  journal->Dump(text, 0);
  EXPECT_EQ(text.str(), Filled(R"(-----------------------------------------------------------
                  JOURNAL DUMPING ALL LISTS                
-----------------------------------------------------------
JOURNAL LIST ID = <journal> - 
    -----------------------------------------------------------
                   JOURNAL LIST DUMPING ALL ITEMS              
    -----------------------------------------------------------
    JOURNAL LIST ID = <nested> - 
        JOURNAL ITEM ID = <c> - [CartesianPoint_1] -Creation -> [CartesianPoint_3] Info=7  -- KeptForGN
    Number of lists / items: 1
    -----------------------------------------------------------
    -----------------------------------------------------------

    JOURNAL ITEM ID = <d> -  * * * WARNING : INACTIVATED ITEM * * * : [CartesianPoint_1, CartesianPoint_2] -Deletion
Number of lists / items: 2
-----------------------------------------------------------
-----------------------------------------------------------
)"));
}

TEST_F(JournalDumps, EndTheLinesOfAPage) {
  // The switch is static and holds for all dumps, so it is set back before the check. Otherwise
  // later tests would find <br> in their lines.
  HyxQelJournalManagement::SetHTMLOutput(1);
  const std::string page = Written([&](HyxQelOutput& out) { HyxQelJournalList().Dump(out, 1); });
  HyxQelJournalManagement::SetHTMLOutput(0);
  EXPECT_TRUE(page.ends_with("<br>\n  EMPTY LIST (_pFirst == NULL)<br>\n")) << page;
}

// The journal's uses keep the memory of its objects, and nothing else of them.
TEST_F(JournalDumps, WorkWhenTheObjectsAndTheirFactoryAreGone) {
  model.factory->Remove(a);
  model.Close();
  // The sign ~ marks an object that is gone: the first point was removed, the third went when the
  // model closed.
  EXPECT_EQ(Written([&](HyxQelOutput& out) { creation->Dump(out, 0); }),
            "[~CartesianPoint_1] -Creation -> [~CartesianPoint_3] Info=7  -- KeptForGN");
  EXPECT_EQ(HyxQelJournalListBasicCheck::BasicCheck(journal.get()), 1);
  const HyxKeptJournal<HyxQelJournal> copy(journal->Duplicate(nullptr, 0));
  // The original lets go of its objects here and the copy at the end of the scope, both after the
  // factory has closed.
  journal.reset();
}

TEST(JournalTraces, ShowEachReport) {
  InNewProcess({{"HyxQelDebug", "1"}, {"HyxQelJournalTraces", "1"}}, [] {
    Model model;
    const HyxKeptJournal<HyxQelJournalList> journal(HyxQelCreateDefaultJournalList());
    Capture out(HyxQelOutput::GetOut());
    journal->ReportKeeping(model.Point());
    const std::string line(59, '-');
    // Take hands over the text written since the last call, so the next check sees the change of
    // the info alone.
    EXPECT_EQ(out.Take(), line + "\nJOURNAL REPORTING : ITEM : [CartesianPoint_1] -Keeping\n");
    HyxQelJournalItem* const report = journal->Next(nullptr)->CastToReportItem();
    report->SetAssociatedInfo(new HyxQelJournalInfo(3));
    EXPECT_EQ(out.Take(), line + "\nJOURNAL REPORTING : ITEM INFO MODIFICATION : \n[CartesianPoint_1] -Keeping\n"
                                 "replaced by :\n[CartesianPoint_1] -Keeping Info=3\n");
  });
}

TEST(Formol, HoldsOneUseOfEachObjectAndTheEquationsOfASurface) {
  Model model;
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(model.factory);
  HyxGeometry* const point = model.Point();
  HyxSurface* const surface = creator.CreateTabulatedCylinder(creator.CreateCircle(1), HyxMathK, 0, 1);
  // Release returns the uses that are left, so adding one and giving it back reads the count
  // without changing it.
  const auto uses = [](HyxGeometry* object) {
    object->AddRef();
    return object->Release();
  };
  const unsigned long usesBefore[] = {uses(point), uses(surface)};
  for (const int mode : {0, 1}) {
    {
      HyxQelFormol formol(mode);
      // Repeated objects and a null are given on purpose: two calls for the point and two for the
      // surface must add one use each, and the null must do no harm.
      for (HyxGeometry* const object : std::initializer_list<HyxGeometry*>{point, point, surface, nullptr, surface})
        formol.lock(object);
      EXPECT_EQ(uses(point), usesBefore[0] + 1);
      EXPECT_EQ(uses(surface), usesBefore[1] + 1);
      // The mode decides whether the surface is locked as well: not with 0, but with 1. The use is
      // taken in both modes.
      EXPECT_EQ(surface->IsQelKb()->IsLocked(nullptr), mode);
    }
    // The end of the inner scope has destroyed formol, which must give back its uses and the lock.
    EXPECT_EQ(uses(point), usesBefore[0]);
    EXPECT_EQ(uses(surface), usesBefore[1]);
    EXPECT_FALSE(surface->IsQelKb()->IsLocked(nullptr));
  }
}

/*
 * Compacts journals and compares the text of what is left with the expected net effect. In these
 * texts A>B is a modification, A+B a creation, -A a deletion, =A a keeping and a number after a
 * colon the info. Tables hold the short histories, and one of them expects different results just
 * below a level and at it. Further tests cover nested and internal journals, compaction into
 * another journal, very long histories and the trace. The last test dumps the graph of nodes and
 * links that is built from a journal.
 */
#include "../../../Talvex/JournalQel.m/src/HyxQelJournalGraph.h"
#include "HyxGuards.h"
#include "HyxQelJournalManagement.h"
#include "HyxQelVersionLevel.h"
#include "Reports.h"
#include "Talvex/Capture.h"
#include "Talvex/WithSetting.h"
#include <gtest/gtest.h>

namespace {

constexpr int WithoutInternalJournals = HyxQelVersionLevel_InternalJournalList - 1;
constexpr int Newest = HyxQelVersionLevel_JournalList_DefaultConfiguration;

}

TEST(JournalTass, LeavesTheNetEffect) {
  const struct {
    // When modifications follow each other, the later info wins, and an earlier one stays if the
    // later report has none: A>B:1 B>C:2 leaves 2, and A>B:1 B>C leaves 1. When a created object
    // is modified, the info of the creation stays, so A+X:1 X>YZ:2 leaves 1 on both creations.
    const char* given;
    // The comparison is exact, so it also fixes the order in which compaction leaves reports and
    // objects: AB>C C>D is expected as BA>D.
    const char* left;
  } cases[] = {
      {"A>B B>C", "A>C"},
      {"A>B:1 B>C", "A>C:1"},
      {"A>B:1 B>C:2", "A>C:2"},
      {"A>B B>A", ""},
      {"A>BC B>D C>E", "A>DE"},
      {"A>B:1 A>C:1", "A>CB:1"},
      {"A>B:1 A>C:2", "A>C:2 A>B:1"},
      {"A>B:1 A>C", "A>C A>B:1"},
      {"AB>C C>D", "BA>D"},
      {"A>BC BD>E", "AD>E A>C"},
      {"A>B -B", "-A"},
      {"A>BC -B", "A>C"},
      {"=A:3", "=A:3"},
      {"=A:3 A>B", "A>B"},
      {"A+X X>Y", "A+Y"},
      {"A+X:1 X>YZ:2", "A+Y:1 A+Z:1"},
      {"A+X:1 X+Y", "A+Y:1 A+X:1"},
      {"A+X -X", ""},
      {"A+X X+Y -X", "A+Y"},
      {"A>B B+X", "A+X A>B"},
      {"A>B A+B", "A+B -A"},
      {"ABC+C C+D -C", "AB+D"},
      {"AB+C C+B C+D", "A+D A+C A+B"},
      {"A+B:6 B+C =A:1", "=A:1 A+C:1 A+B:6"},
      {"A>B:6 C>D:2 BE+F DF+E", "AC+E:2 AC+F:2 C>D:2 A>B:6"},
      // Compaction bypasses a whole tree of modifications at once.
      {"A>B B>CD", "A>DC"},
      {"A>BC B>DE C>FG", "A>EGFD"},
      {"A>B:9 B>CD:5 C>E", "A>DE:5"},
      {"A>B:9 B>C:5 C>D C+E", "A+E:9 A>D:5"},
      {"A>B BC+D B>E", "A>E CA+D"},
      {"A>B C+A A+D D>A", "C+B"},
      // An object with many results is bypassed in its own way.
      {"A>B:1 CB+D B>EFGHI", "A>IEFGH:1 AC+D:1"},
      {"A>B:1 B>CDEFGH I>E", "IA>E:1 A>HCDFG:1"},
      {"A>B B>C -A C>DEFGHI", "-A"},
      {"A>B B>CDEFGH H>I +B", "A>ICDEFG"},
      {"A>B B>CDEFGH I+A", "I+G I+C I+H I+D I+E I+F"},
      {"A>B B>CADEFGH", "A>HCDEFG"},
  };
  Reports reports;
  for (const auto& [given, left] : cases) {
    for (const int level : {WithoutInternalJournals, Newest}) {
      const auto journal = reports.NewJournal(level, given);
      journal->Tass();
      EXPECT_EQ(reports.Text(*journal), left) << given << " at level " << level;
      EXPECT_TRUE(journal->IsTassed()) << given;
    }
  }
}

TEST(JournalTass, FollowsItsLevelWhereObjectsAreCreatedAgain) {
  const struct {
    int level;
    const char* given;
    const char* leftBelow;
    const char* left;
  } cases[] = {
      {HyxQelVersionLevel_QelJournal_Tass_A_Creation_A, "A+A A>B", "+B", "A>B"},
      {HyxQelVersionLevel_QelJournal_Tass_A_Creation_A, "AB+A A+C", "B+C AB+A", "A+C BA+A"},
      {HyxQelVersionLevel_QelJournal_Tass_A_Creation_A, "AB+A AB+C", "B+C AB+A", "A+C BA+A"},
      {HyxQelVersionLevel_QelJournal_Tass_A_Creation_A, "AB+A A+C A+D", "B+D AB+A B+C", "A+D BA+A A+C"},
      {HyxQelVersionLevel_QelJournal_Tass_A_Creation_A, "A>B B+B", "A+B -A", "AB+B -A"},
      {HyxQelVersionLevel_QelJournal_Tass_KEEP_Creation_A, "+A =A:1", "=A:1", "+A:1"},
      {HyxQelVersionLevel_QelJournal_Tass_A_B_Cr_A_and_A_Cr_C, "AB+A A+C", "A+C BA+A", "AB+C BA+A"},
      {HyxQelVersionLevel_QelJournal_Tass_A_B_Cr_A_and_A_Cr_C, "AB+A AB+C", "A+C BA+A", "AB+C BA+A"},
  };
  Reports reports;
  for (const auto& [level, given, leftBelow, left] : cases) {
    for (const bool isBelow : {true, false}) {
      // isBelow counts as 1, so the first round takes the level just under the one in the table
      // and expects leftBelow.
      const auto journal = reports.NewJournal(level - isBelow, given);
      journal->Tass();
      EXPECT_EQ(reports.Text(*journal), isBelow ? leftBelow : left) << given << " at level " << level - isBelow;
    }
  }

  // With this setting the level gives what the table expects only at
  // HyxQelVersionLevel_QelJournal_Tass_A_B_Cr_A_and_A_Cr_C: C comes from A and B, not from A
  // alone.
  const WithSetting asLater(&HyxSettings::HyxQelJournalTass_A_B_Cr_A_Cr_C, true);
  const auto journal = reports.NewJournal(HyxQelVersionLevel_QelJournal_Tass_A_Creation_A, "AB+A A+C");
  journal->Tass();
  EXPECT_EQ(reports.Text(*journal), "AB+C BA+A");
}

TEST(JournalTass, TakesInNestedListsAndDropsWhatIsInactive) {
  Reports reports;
  const auto journal = reports.NewJournal(Newest, "A>B A>X");
  // Next(nullptr) gives the newest report, A>X. If it still counted, A would be left with X as a
  // result beside D.
  journal->Next(nullptr)->SetActiveMode(0);
  HyxQelJournalList* const nested = new HyxQelJournalList(journal.get());
  reports.Report(*nested, "B>C");
  reports.Report(*new HyxQelJournalList(nested), "C>D");
  journal->Tass();
  EXPECT_EQ(reports.Text(*journal), "A>D");
}

TEST(JournalTass, TakesInternalJournalsTogetherAtLevelsThatHaveThem) {
  Reports reports;
  for (const int level : {WithoutInternalJournals, Newest}) {
    const auto journal = reports.NewJournal(level, "A>B");
    reports.Report(*journal->CreateInternalJournal(), "K>L");
    HyxQelJournalList* const nested = new HyxQelJournalList(journal.get());
    reports.Report(*nested->CreateInternalJournal(), "L>M");
    journal->Tass();
    EXPECT_EQ(reports.Text(*journal), "A>B");
    // K>L of the outer list and L>M of the nested one join to K>M only at the newest level. At the
    // lower level L>M is not taken over.
    EXPECT_EQ(reports.Text(*journal->GetInternalJournal()), level == Newest ? "K>M" : "K>L");
  }
}

// The journal that is compacted into another stays, and so does what the other one had, but for its internal journal.
TEST(JournalTass, AddsTheNetEffectToAnotherJournal) {
  Reports reports;
  const auto journal = reports.NewJournal(Newest, "A>B B>C"), target = reports.NewJournal(Newest, "X>Y");
  reports.Report(*journal->CreateInternalJournal(), "K>L L>M");
  reports.Report(*target->CreateInternalJournal(), "U>V");
  journal->TassIn(target.get());
  EXPECT_EQ(reports.Text(*target), "X>Y A>C");
  EXPECT_EQ(reports.Text(*target->GetInternalJournal()), "K>M");
  EXPECT_EQ(reports.Text(*journal), "A>B B>C");
}

// Each history is far too long for one call in another, or for trying all ways through it.
TEST(JournalTass, MasterLongHistories) {
  constexpr int Length = 50000;
  Model model;
  std::vector<HyxGeometry*> objects;
  // The cases use indices up to 3 * Length, so one object more than that is needed.
  for (int i = 0; i <= 3 * Length; ++i) objects.push_back(model.Point());
  const auto some = [&](int from, int count) { return HyxListPtrHyxGeometry(objects.data() + from, count); };
  typedef HyxQelJournalList& Journal;
  const struct {
    const char* name;
    // The lambdas can convert to this pointer type only because they capture nothing, which is why
    // they get some as an argument.
    void (*report)(Journal, decltype(some)&);
    int reportsLeft;
    // The index of an object that must trace back to object 0, both before and after compaction.
    int last;
  } cases[] = {
      {"modified again and again",
       [](Journal journal, auto& some) {
         for (int i = 0; i < Length; ++i) journal.ReportUnspecModify(some(i, 1), some(i + 1, 1));
       },
       1, Length},
      {"created one from another",
       [](Journal journal, auto& some) {
         // No creation can be dropped, because each object is still there after the next one is
         // made from it.
         for (int i = 0; i < Length; ++i) journal.Report(HyxQelJournal::Creation, some(i, 1), some(i + 1, 1));
       },
       Length, Length},
      {"cut into many pieces, and joined",
       [](Journal journal, auto& some) {
         journal.ReportUnspecModify(some(0, 1), some(1, Length));
         journal.ReportUnspecModify(some(1, Length), some(Length + 1, 1));
       },
       1, Length + 1},
      {"cut in two again and again",
       [](Journal journal, auto& some) {
         // Piece i + 2 is cut next while i + 1 stays, so the one report that is left leads from
         // object 0 to Length + 1 pieces.
         for (int i = 0; i < 2 * Length; i += 2) journal.ReportUnspecModify(some(i, 1), some(i + 1, 2));
       },
       1, 2 * Length},
      {"cut in two again and again, and the last two pieces joined",
       [](Journal journal, auto& some) {
         for (int i = 0; i < 2 * Length; i += 2) journal.ReportUnspecModify(some(i, 1), some(i + 1, 2));
         journal.ReportUnspecModify(some(2 * Length - 1, 2), some(2 * Length + 1, 1));
       },
       1, 2 * Length + 1},
      {"modified again and again, with a creation each time",
       [](Journal journal, auto& some) {
         for (int i = 0; i < Length; ++i) {
           // The creation has to come before the modification, which uses up object i. The last
           // round creates object Length + 1 + (Length - 1), which is 2 * Length.
           journal.Report(HyxQelJournal::Creation, some(i, 1), some(Length + 1 + i, 1));
           journal.ReportUnspecModify(some(i, 1), some(i + 1, 1));
         }
       },
       Length + 1, 2 * Length},
      {"parted and joined at each level",
       [](Journal journal, auto& some) {
         for (int i = 0; i < 3 * Length; i += 3) {
           // Two ways lead from i to i + 3, so each round doubles the number of ways through the
           // history, up to 2 to the power of Length.
           journal.ReportUnspecModify(some(i, 1), some(i + 1, 2));
           journal.ReportUnspecModify(some(i + 1, 2), some(i + 3, 1));
         }
       },
       1, 3 * Length},
      {"created from two that were created from one",
       [](Journal journal, auto& some) {
         for (int i = 0; i < 3 * Length; i += 3) {
           // The same shape made of creations. They use up no object, so all three reports of each
           // round remain.
           journal.Report(HyxQelJournal::Creation, some(i, 1), some(i + 1, 1));
           journal.Report(HyxQelJournal::Creation, some(i, 1), some(i + 2, 1));
           journal.Report(HyxQelJournal::Creation, some(i + 1, 2), some(i + 3, 1));
         }
       },
       3 * Length, 3 * Length},
  };
  for (const auto& [name, report, reportsLeft, last] : cases) {
    const auto journal = Reports::NewJournal(Newest);
    report(*journal, some);
    // The first round asks the full history, the second what compaction has left of it.
    for (const bool isTassed : {false, true}) {
      if (isTassed) journal->Tass();
      HyxListPtrHyxGeometry firsts;
      journal->FindFirsts(objects[last], firsts, HyxQelJournalEndsOfCreations);
      EXPECT_TRUE(firsts == some(0, 1)) << name;
    }
    int left = 0;
    for (HyxQelJournal* entry = journal->Next(nullptr); entry; entry = journal->Next(entry)) ++left;
    EXPECT_EQ(left, reportsLeft) << name;
  }
}

TEST(JournalTass, IsTracedOnRequest) {
  Reports reports;
  const auto journal = reports.NewJournal(Newest, "A>B B>C");
  Capture out(HyxQelOutput::GetOut());
  const auto dump = [&] {
    journal->Dump(HyxQelOutput::GetOut(), 0);
    return out.Take();
  };
  const std::string before = dump();
  const HyxScopedValue tracing(HyxQelJournalManagement::_HyxQelJournalTassTraceOn, 1);
  journal->Tass();
  // The trace has to be taken before dump() runs again below, since both write to the same output.
  const std::string trace = out.Take();
  const std::string doubleLine(59, '='), line = std::string(59, '-') + "\n";
  const std::string id = " : ID = " + std::to_string(journal->GetDebugIdentifier()) + "\n";
  EXPECT_EQ(trace, doubleLine + "\n               JOURNAL TASSING - BEFORE" + id + line + before + "\n" + line +
                       "               JOURNAL TASSING - AFTER" + id + line + dump() + doubleLine + "\n\n");
}

TEST(JournalGraph, CanBeDumped) {
  Reports reports;
  for (const char name : {'A', 'B', 'C'}) reports[name];   // which have the tags 1 to 3
  const auto journal = reports.NewJournal(Newest, "A>B AB+C:7 -C");
  Capture out(HyxQelOutput::GetOut());
  HyxQelJournalGraph(*journal).Dump(HyxQelOutput::GetOut());
  // C was created and then deleted, and its one node tells both, with A and B as the tags 1 and 2.
  // The nodes of A and B keep their links to it.
  EXPECT_EQ(out.Take(), "##  GRAPH with 3 nodes\n"
                        " #   > Node <3> Deleted Constructed from [1 2] Info=7\n"
                        " #   > Node <1> Modified into [2] Constructed into [3]\n"
                        " #   > Node <2> Constructed into [3]\n"
                        "##  END OF GRAPH\n");
}

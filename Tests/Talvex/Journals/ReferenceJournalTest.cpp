// Journals as text, and the graphs of cells that tests compare.
#include "HyxCellGraph.h"
#include "HyxJournalScan.h"
#include "JournalTools.h"
#include "Talvex/Capture.h"
#include "Talvex/Model.h"
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <locale>

namespace {

constexpr char advice[] = R"(
         The REFERENCE journal won't be completely built from the reference file.
             - check that the stored REFERENCE journal is not referencing intermediate cells (which no longer exist).
             - check that the input topology (probably NQel file) and the reference file have the same version.
             - check that the referenced topology has not been removed from the factory.

)";

// Only objects that were loaded can stand in a reference journal.
class ReferenceJournal : public testing::Test {
protected:
  static constexpr int loadedCount = 9;

  // Saves nine points and loads them into another container, where they have the tags 1 to 9. The
  // point made after loading gets the tag 10 and counts as not loaded for the reader.
  ReferenceJournal() {
    Model model;
    for (int i = 0; i < loadedCount; ++i) model.Point(i);
    std::stringstream file;
    HyxSaveQelContainer(model.factory, file);
    factory = HyxLoadQelContainer(file);
    created = factory->CreateCartesianPoint(0, 0, 0);
  }
  ~ReferenceJournal() override {
    // The journal refers to objects of the container and has to go before it. Left to the
    // destructor of the member, it would go only after the container is closed.
    journal.reset();
    HyxCloseQelContainer(factory);
  }

  // Reads the text into the journal.
  int Read(const std::string& text) {
    std::istringstream input(text);
    std::ostringstream output;
    HyxQelOutput channel(&output);
    // This adds to what the journal already has, so a test that reads several separate texts needs
    // a new journal for each. The messages are replaced each time.
    const int answer = HyxJournalRead(factory, journal.get(), &input, &channel);
    messages = output.str();
    return answer;
  }

  HyxGeoFactory* factory;
  HyxGeometry* created;
  Journal journal = NewJournal();
  std::string messages;
};

// A file for the time of a test.
class TextFile {
public:
  // The unnamed stream closes the file at the end of the statement, so the text is complete before
  // Open is called.
  explicit TextFile(const std::string& text) { std::ofstream(_path) << text; }
  ~TextFile() { std::filesystem::remove(_path); }
  std::fstream Open() const { return std::fstream(_path, std::ios::in); }

private:
  std::string _path = testing::TempDir() + "Cells.txt";
};

// All that a graph says, such as "F3 Info 7 < E1 E2; " for a creation. Modifications have "<<".
std::string Describe(const HyxCellGraph& graph) {
  const auto nameOf = [](const HyxCellNode* node) {
    // The type is an index into the three letters, so a graph described here may only have nodes
    // of the types 0 to 2.
    return " " + ("VEF"[node->GetType()] + std::to_string(node->GetTag()));
  };
  std::string text;
  for (int i = 0; i < graph.Size(); ++i) {
    HyxCellNode* const node = graph.Get(i);
    EXPECT_EQ(graph.Locate(node->GetTag()), node);
    text += nameOf(node);
    if (node->GetInfo()) text += " Info " + std::to_string(*node->GetInfo());
    if (node->GetConstructedFrom()->Size() > 0) text += " <";
    for (HyxCellNode* origin : *node->GetConstructedFrom()) {
      // Links are kept at both ends, and the origin must have each one exactly once, even if a
      // report names that origin twice.
      EXPECT_EQ(origin->GetConstructedInto()->NbOccur(node), 1);
      text += nameOf(origin);
    }
    if (node->GetModifiedFrom()->Size() > 0) text += " <<";
    for (HyxCellNode* origin : *node->GetModifiedFrom()) {
      EXPECT_EQ(origin->GetModifiedInto()->NbOccur(node), 1);
      text += nameOf(origin);
    }
    text += ";";
  }
  return text;
}

}

TEST_F(ReferenceJournal, ComesBackAsItWasWritten) {
  const std::string text = "List\n"
                           "InternalList\n"
                           "InternalList\n"
                           "Copy 3 < 2\n"
                           "InternalEndList\n"
                           "Deletion < 1 2 Info 0\n"
                           "InternalEndList\n"
                           "Creation 4 Info 3\n"
                           "Modification 5 < 4 Info -3\n"
                           "List\n"
                           "Subdivision 6 7 < 5\n"
                           "Absorption 8 < 6 7\n"
                           "EndList\n"
                           "List\n"
                           "EndList\n"
                           "Keep < 8\n"
                           "NoCopy 9 < 9\n"
                           "EndList\n";
  EXPECT_EQ(Read(text), 1);
  // Info 0 is accepted without a message. The negative info gives a warning, but it is kept and
  // the answer is still 1.
  EXPECT_EQ(messages, "WARNING: Found \"-3\" instead of a positive number after Info\n");
  // The list in the text becomes a nested list of the journal, which writes its own List and
  // EndList around it.
  EXPECT_EQ(TextOf(journal.get()), "List\n" + text + "EndList\n");
}

TEST_F(ReferenceJournal, IsWrittenAlikeUnderEveryLocale) {
  struct Grouping : std::numpunct<char> {
    std::string do_grouping() const override { return "\1"; }   // writes 10 as "1,0"
  };
  // The locale owns the facet and deletes it. Streams take the global locale when they are made,
  // so plain output in TextOf would turn 10 into "1,0" and 42 into "4,2".
  const std::locale former = std::locale::global(std::locale(std::locale::classic(), new Grouping));
  journal->ReportCreation({}, created, new HyxQelJournalInfo(42));
  EXPECT_EQ(TextOf(journal.get()), "List\nCreation 10 Info 42\nEndList\n");
  // The global locale holds for the whole program, so the former one has to come back for later
  // tests.
  std::locale::global(former);
}

TEST_F(ReferenceJournal, IsReadUpToItsEndOrTheFirstError) {
  const std::string notFound = "WARNING : Could not find cell from tag 77 in ";
  const std::string notLoaded = "WARNING : The cell " + std::string(created->IsA()) + " 10 found from tag 10 in ";
  const struct {
    // An error ends the reading, but the reports before it stay. A cell that is not found or not
    // loaded costs only its own report, and reading goes on. An EndList without a List also ends
    // the reading, without a message, and lists still open at the end of the text are closed.
    std::string text, read, messages;
    // This is 0 only for errors, not for warnings. The tag 4294967297 is 2 to the power of 32 plus
    // 1, and cut to 32 bits it would pass as the loaded tag 1.
    int answer;
  } cases[] = {
      {"# note\n\n \t \nKeep\t< 1 # note <\n", "Keep < 1\n", "", 1},
      {"Keep < 1\nEndList\nKeep < 2", "Keep < 1\n", "", 1},
      {"List\nKeep < 1", "List\nKeep < 1\nEndList\n", "", 1},
      {"List\nKeep < 1\nKept < 2\n", "List\nKeep < 1\nEndList\n", "ERROR : Cannot understand \"Kept < 2\"\n", 0},
      {"Keep < < 1", "", "ERROR : Multiple \"<\" signs in \"Keep < < 1\"\n", 0},
      {"Keep < 1 Info", "", "ERROR : No data after Info in \"Keep < 1 Info\"\n", 0},
      {"Keep < 1 Info 2 3", "", "ERROR : Too much data after Info in \"Keep < 1 Info 2 3\"\n", 0},
      {"Keep < 0", "", "ERROR : Found \"0\" instead of a positive number\n", 0},
      {"Keep < 4294967297", "", "ERROR : Found \"4294967297\" instead of a positive number\n", 0},
      {"Keep < 1x", "", "ERROR : Found \"1x\" instead of a positive number\n", 0},
      {"Keep < 77 Info 1\nKeep < 2", "Keep < 2\n", notFound + "\"Keep < 77 Info 1\"\n" + advice, 1},
      {"Creation 10\nKeep < 2", "Keep < 2\n",
       notLoaded +
           "\"Creation 10\" was not streamed.\n          Therefore it can't be used for a reference journal.\n" +
           advice,
       1},
  };
  for (const auto& [text, read, expected, answer] : cases) {
    SCOPED_TRACE(text);
    journal = NewJournal();
    EXPECT_EQ(Read(text), answer);
    EXPECT_EQ(messages, expected);
    EXPECT_EQ(TextOf(journal.get()), "List\n" + read + "EndList\n");
  }
}

TEST_F(ReferenceJournal, MayHaveLongLinesAndDeepLists) {
  HyxListPtrHyxGeometry pieces;
  for (int i = 0; i < 20'000; ++i)
    pieces.Append(static_cast<HyxGeometry*>(factory->FindObjectFromTag(1 + i % loadedCount)));
  const Journal source = NewJournal();
  source->ReportUnspecModify(ListOf({pieces[1]}), pieces);
  std::string text = TextOf(source.get());
  std::string begin, end;
  // The kinds of lists match only because the count is even: the innermost list is opened last, by
  // an odd i, and closed first, by i = 0, and both of these take the plain kind.
  for (int i = 0; i < 100'000; ++i) {
    begin += i % 2 ? "List\n" : "InternalList\n";
    end += i % 2 ? "InternalEndList\n" : "EndList\n";
  }
  text = begin + text + end;
  EXPECT_EQ(Read(text), 1);
  EXPECT_EQ(TextOf(journal.get()), "List\n" + text + "EndList\n");
}

TEST_F(ReferenceJournal, TellsOfInactiveReports) {
  journal->ReportKeeping(created);
  journal->Next(nullptr)->SetActiveMode(0);
  std::ostringstream text, messages;
  HyxQelOutput channel(&messages);
  EXPECT_EQ(HyxJournalWrite(journal->Next(nullptr), &text, &channel), 0);
  EXPECT_EQ(messages.str(), "ERROR : Unknown item in journal (type = 0)\n");
  EXPECT_EQ(text.str(), "# Unknown item (type = 0)\n");
  // The line begins with #, so the reader takes it for a note and finds no error.
  EXPECT_EQ(Read(text.str()), 1);
}

TEST(CellGraph, IsReadUpToItsEndOrTheFirstError) {
  // An unknown first word is reported and its line skipped, so V2 is still read after it. The
  // other errors end the reading and leave the nodes made so far. The W of W2 ends it too, but
  // without a message.
  const struct {
    // Only what stands inside the list is read, so V1 and V9 of the first case are missing. Nodes
    // are found by tag alone: V3 means the node that is already there as F3, which therefore gets
    // E1 as a modified origin too.
    const char *text, *graph, *messages;
  } cases[] = {
      {"Creation V1\nList\nCreation F3 < E1 E2 Info 7\nModification E4 V3 < E1 E1\nEndList\nCreation V9\n",
       " F3 Info 7 < E1 E2 << E1; E1; E2; E4 << E1;", ""},
      {"List\nKeep V1\nCreation V2\n", " V2;", "ERROR: Cannot understand \"Keep V1\"\n"},
      {"List\nCreation V1 < < V2\nCreation V3", " V1;", "ERROR: Multiple \"<\" signs in \"Creation V1 < < V2\"\n"},
      {"List\nCreation V1 Info\nCreation V3", " V1;", "ERROR: No data after Info in \"Creation V1 Info\"\n"},
      {"List\nCreation V1 Info 1 2\nCreation V3", " V1;",
       "ERROR: Too much data after Info in \"Creation V1 Info 1 2\"\n"},
      {"List\nCreation V1 Info -1\nCreation V3", " V1;",
       "ERROR: Found \"-1\" instead of a positive number after Info\n"},
      {"List\nCreation V1 < V0\nCreation V3", " V1;", "ERROR: Found \"V0\" instead of a positive number\n"},
      {"List\nCreation V1 < W2\nCreation V3", " V1;", ""},
  };
  Capture harness(HyxQelOutput::GetYbo());
  for (const auto& [text, graph, messages] : cases) {
    const TextFile file(text);
    // Declared after file, the stream is closed before the file is removed.
    std::fstream stream = file.Open();
    EXPECT_EQ(Describe(HyxCellGraph(&stream)), graph) << text;
    EXPECT_EQ(harness.Take(), messages) << text;
  }
  std::fstream closed;
  EXPECT_EQ(HyxCellGraph(&closed).Get(0), nullptr);
}

TEST(CellGraph, SplitsLinesIntoWordsOfLimitedLength) {
  std::string line = " a\t\tb  " + std::string(1030, 'c') + " " + std::string(10240, 'd');
  HyxListValHyxString words;
  HyxCellGraph::SplitWords(line.data(), words);
  ASSERT_EQ(words.Size(), 4);
  EXPECT_EQ(words[2], "b");
  // The lists count from 1, so this is the word of 1030 letters. It is cut to 1024, and the six
  // letters left over do not make a word of their own.
  EXPECT_EQ(words[3].GetLength(), 1024);
  HyxCellGraph::SplitWords(nullptr, words);
  EXPECT_EQ(words.Size(), 4);
}

TEST(CellGraph, TellsTheNetEffectOfAJournal) {
  Model model;
  const auto add = [&](unsigned type) { return model.Add<Node>(type)->Interface(); };
  // The objects get the tags 1 to 6 in this order, and the expected text relies on that.
  HyxGeometry *const start = add(HyxVertexType), *const edge = add(HyxEdgeType), *const left = add(HyxEdgeType),
                     *const right = add(HyxEdgeType), *const face = add(HyxFaceType), *const body = add(HyxBodyType);
  const Journal journal = NewJournal();
  journal->ReportCreation(ListOf({start}), edge, new HyxQelJournalInfo(1));
  journal->ReportUnspecModify(ListOf({left}), ListOf({right}), new HyxQelJournalInfo(2));
  journal->ReportCreation(ListOf({right, body}), face);
  journal->ReportCreation(ListOf({face}), body);
  journal->ReportKeeping(start);
  const std::string text = TextOf(journal.get());
  // The face was created from right, which came from left, so it is linked to E3 and has Info 2
  // from that modification, as its own report has none. The body does not appear, neither as an
  // origin nor as a result.
  EXPECT_EQ(Describe(HyxCellGraph(journal.get())), " E2 Info 1 < V1; V1; E4 Info 2 << E3; E3; F5 Info 2 < E3;");
  EXPECT_EQ(TextOf(journal.get()), text);
  journal->SetActiveMode(0);
  EXPECT_EQ(HyxCellGraph(journal.get()).Size(), 0);
}

TEST(JournalScan, TakesReportsOutOfActiveLists) {
  Model model;
  HyxGeometry* const vertex = model.Add<Node>(HyxVertexType)->Interface();
  HyxGeometry *const point = model.Point(), *const kept = model.Point();
  // It is held here so that it outlives its removal from the factory and the journal can still
  // write its tag 4.
  const HyxKept<HyxGeometry> removed = HyxKeep<HyxGeometry>(model.Point());
  model.factory->Remove(removed.get());
  const auto scan = [&](int mode, int (*predicate)(HyxQelJournalItem*)) {
    Journal journal = NewJournal();
    auto* const nested = new HyxQelJournalList(journal.get());
    nested->ReportDeletion(ListOf({point}));
    nested->ReportCreation(ListOf({}), vertex);
    journal->ReportKeeping(kept);
    journal->ReportCreation(ListOf({}), removed.get());
    HyxScanItems(journal.get(), mode, predicate);
    return TextOf(journal.get());
  };
  // This mode only makes the report inactive, which the writer shows as a note. The other two also
  // compact, so the nested list and the note are gone. HyxScanTassAfter leaves the reports in
  // reverse order, HyxScanTassAround in the order in which they were made.
  EXPECT_EQ(scan(HyxScanAlone, HyxTestVertex),
            "List\nList\nDeletion < 2\n# Unknown item (type = 0)\nEndList\nKeep < 3\nCreation 4\nEndList\n");
  EXPECT_EQ(scan(HyxScanTassAfter, HyxTestDeletion), "List\nCreation 4\nKeep < 3\nCreation 1\nEndList\n");
  EXPECT_EQ(scan(HyxScanTassAround, HyxTestKeep), "List\nDeletion < 2\nCreation 1\nCreation 4\nEndList\n");
  EXPECT_EQ(scan(HyxScanTassAround, HyxTestTildaResult), "List\nDeletion < 2\nCreation 1\nKeep < 3\nEndList\n");
}

TEST(JournalScan, FindsAJournalEmptyWithoutActiveReports) {
  Model model;
  const Journal journal = NewJournal();
  EXPECT_EQ(IsJournalEmpty(journal.get()), 1);
  auto* const nested = new HyxQelJournalList(journal.get());
  nested->ReportKeeping(model.Point());
  EXPECT_EQ(IsJournalEmpty(journal.get()), 0);
  // The report inside is still active itself, but it does not count in an inactive list.
  nested->SetActiveMode(0);
  EXPECT_EQ(IsJournalEmpty(journal.get()), 1);
}

/*
 * Checks what a journal answers about the origins and results of an object. Histories are short
 * texts in which A>B is a modification, A+B a creation, -A a deletion, =A a keeping and a number
 * after a colon the info. The first tests compare with expected answers, the random ones with a
 * fresh copy of the journal or with a plain record of origins kept beside it. There the questions
 * come between the reports, so a journal has to take in what is added after it has answered.
 */
#include "HyxListOfHyxQelJournalInfo.h"
#include "HyxListOfHyxQelJournals.h"
#include "HyxQelVersionLevel.h"
#include "Reports.h"
#include <gtest/gtest.h>
#include <random>
#include <set>

namespace {

constexpr int Newest = HyxQelVersionLevel_JournalList_DefaultConfiguration;

std::string Numbers(const HyxListPtrHyxQelJournalInfo& infos) {
  std::string numbers;
  for (const HyxQelJournalInfo* info : infos) numbers += info ? std::to_string(info->GetNumber()) : "-";
  return numbers;
}

}

TEST(JournalQueries, FindWhatTheRequestAsksFor) {
  const struct {
    const char* given;
    char object;
    // HyxQelJournalEnds stops at a creation, while HyxQelJournalEndsOfCreations goes on through
    // it: in A>B B+C C>D the first of D is C for the one and A for the other.
    HyxQelJournalRequest request;
    const char* firsts;
    const char* lasts;
  } cases[] = {
      {"A>B", 'X', HyxQelJournalEnds, "X", "X"},
      {"A>B B>C C>D", 'C', HyxQelJournalEnds, "A", "D"},
      {"A>B B>C C>D", 'C', HyxQelJournalAllObjects, "ABC", "DC"},
      {"A>BC B>D C>D", 'A', HyxQelJournalAllObjects, "A", "DBCA"},
      {"-A", 'A', HyxQelJournalEnds, "", ""},
      {"-A", 'A', HyxQelJournalAllObjects, "A", "A"},
      {"-A", 'A', HyxQelJournalDeletedFirsts, "A", ""},
      {"A>B B+C C>D", 'B', HyxQelJournalEnds, "A", "B"},
      {"A>B B+C C>D", 'B', HyxQelJournalEndsOfCreations, "A", "DB"},
      {"A>B B+C C>D", 'B', HyxQelJournalLastsOfCreations, "A", "DB"},
      {"A>B B+C C>D", 'B', HyxQelJournalCreatedObjects, "A", "C"},
      {"A>B B+C C>D", 'D', HyxQelJournalEnds, "C", "D"},
      {"A>B B+C C>D", 'D', HyxQelJournalEndsOfCreations, "A", "D"},
      {"A>B B+C -B -C", 'A', HyxQelJournalLastsOfCreations, "A", ""},
      {"A+B -A", 'B', HyxQelJournalEndsOfCreations, "", "B"},
      {"A+B -A", 'B', HyxQelJournalDeletedFirsts, "A", "B"},
      {"AB+A", 'A', HyxQelJournalEndsOfCreations, "B", "A"},
  };
  Reports reports;
  for (const auto& [given, object, request, expectedFirsts, expectedLasts] : cases) {
    const auto journal = reports.NewJournal(Newest, given);
    // Both lists start with X in them, so the answers show that a query replaces what its list
    // holds. An object that no report names is its own first and last, as in the first case.
    HyxListPtrHyxGeometry firsts = reports.Objects("X"), lasts = firsts;
    journal->FindFirsts(reports[object], firsts, request);
    journal->FindLasts(reports[object], lasts, request);
    EXPECT_EQ(reports.Names(firsts), expectedFirsts) << "before " << object << " in " << given << ", " << request;
    EXPECT_EQ(reports.Names(lasts), expectedLasts) << "after " << object << " in " << given << ", " << request;
  }
}

TEST(JournalQueries, TellInformationDeletionsAndCreations) {
  Reports reports;
  const auto journal = reports.NewJournal(Newest, "A>BC:4 B>D:5 B+E -C");
  HyxListPtrHyxGeometry found;
  HyxListPtrHyxQelJournalInfo infos;
  journal->FindFirsts(reports['D'], found, HyxQelJournalEnds, &infos);
  EXPECT_EQ(Numbers(infos), "5");
  // The infos come in the order of the objects: D has 5, B and C have 4, and A, which no report
  // makes, has none. They go behind the 5 of the query before, while the objects are replaced.
  journal->FindLasts(reports['A'], found, HyxQelJournalAllObjects, &infos);
  EXPECT_EQ(reports.Names(found), "DBCA");
  EXPECT_EQ(Numbers(infos), "5544-") << "appended";
  EXPECT_EQ(journal->TrackObjectInfo(reports['B'])->GetNumber(), 5);
  EXPECT_EQ(journal->TrackObjectInfo(reports['E']), nullptr);

  EXPECT_TRUE(journal->IsDeleted(reports['C']));
  EXPECT_FALSE(journal->IsDeleted(reports['B']));
  EXPECT_FALSE(journal->IsDeleted(nullptr));
  // A is only modified itself, but it became B, and a creation comes from B. No creation comes
  // from D until D+F is reported.
  EXPECT_TRUE(journal->TrackObjectCreation(reports['A']));
  EXPECT_FALSE(journal->TrackObjectCreation(reports['D']));
  reports.Report(*journal, "D+F");
  EXPECT_TRUE(journal->TrackObjectCreation(reports['D'])) << "by a later report";
}

// A journal that is asked again and again adds the new reports to what it knows. A copy reads all of them at once.
TEST(JournalQueries, AnswerAfterEachReportAsAllReportsDo) {
  Reports reports;
  std::mt19937 random(1);
  const auto letters = [&](int most) {
    std::string text;
    for (int count = 1 + random() % most; count > 0; --count) text += static_cast<char>('A' + random() % 8);
    return text;
  };
  // Joins the answers to all requests about the eight objects. The loop needs the requests to be
  // consecutive numbers, and firsts and lasts can share infos because the queries append to it.
  const auto answers = [&](HyxQelJournalList& journal) {
    std::string text;
    for (char object = 'A'; object < 'I'; ++object) {
      for (int request = HyxQelJournalEnds; request <= HyxQelJournalDeletedFirsts; ++request) {
        HyxListPtrHyxGeometry firsts, lasts;
        HyxListPtrHyxQelJournalInfo infos;
        journal.FindFirsts(reports[object], firsts, HyxQelJournalRequest(request), &infos);
        journal.FindLasts(reports[object], lasts, HyxQelJournalRequest(request), &infos);
        text += reports.Names(firsts) + "/" + reports.Names(lasts) + "/" + Numbers(infos) + " ";
      }
    }
    return text;
  };

  for (int history = 0; history < 20; ++history) {
    const auto journal = Reports::NewJournal(Newest);
    HyxQelJournalList* current = journal.get();
    for (int i = 0; i < 30; ++i) {
      // Of the 16 choices, 0 to 4 report a keeping, 5 to 8 a creation, 9 to 13 a modification, and
      // 14 and 15 a deletion. Before that, 0 opens a nested list, 1 goes back to the top list and
      // 2 makes an entry inactive if there is one.
      const int choice = random() % 16;
      if (choice == 0) current = new HyxQelJournalList(journal.get());
      else if (choice == 1) current = journal.get();
      else if (choice == 2 && journal->Next(nullptr)) journal->Last(nullptr)->SetActiveMode(0);
      std::string report =
          choice < 5 ? "=" + letters(1) : letters(3) + (choice < 9 ? "+" + letters(1) : ">" + letters(3));
      if (choice > 13) report = "-" + letters(2);
      if (random() % 2) report += ":" + std::to_string(i);
      reports.Report(*current, report);
      const Reports::Journal copy(journal->Duplicate(nullptr, 1)->CastToReportList());
      ASSERT_EQ(answers(*journal), answers(*copy)) << reports.Text(*journal);
    }
  }
}

TEST(JournalQueries, FindTheReportsAboutAnObject) {
  Reports reports;
  const auto journal = reports.NewJournal(Newest, "=A B+C A>D A>X");
  // Next(nullptr) gives the newest report, here A>X. Being inactive, it is missing from the
  // answers below, which go from the newest report to the oldest and include the nested list.
  journal->Next(nullptr)->SetActiveMode(0);
  HyxQelJournalList* const nested = new HyxQelJournalList(journal.get());
  reports.Report(*nested, "D+A -D");
  const auto textOf = [&](const HyxListPtrHyxQelJournal& found) {
    std::string text;
    for (const HyxQelJournal* report : found) text += reports.Text(*report->CastToReportItem()) + " ";
    return text;
  };
  HyxListPtrHyxQelJournal found;
  journal->SearchReportsAbout(reports['A'], found);
  EXPECT_EQ(textOf(found), "D+A A>D =A ");
  journal->SearchReportsAbout(reports['C'], found);
  EXPECT_EQ(textOf(found), "B+C ");
  journal->SearchReportsAbout(HyxPointType, found);
  EXPECT_EQ(textOf(found), "-D D+A A>D B+C =A ");
  journal->SearchReportsAbout(HyxCurveType, found);
  EXPECT_EQ(textOf(found), "");
}

TEST(JournalQueries, ExtractTheReportsThatLeadToResults) {
  const struct {
    const char* results;
    // A report is extracted only when all its results are asked for: D>EF is left out for CE and
    // taken for CEF. The two steps that lead to C come out as the one step A>C.
    const char* extracted;
  } cases[] = {{"C", "A>C"}, {"CE", "A>C"}, {"CEF", "A>C D>EF"}, {"", ""}};
  Reports reports;
  const auto journal = reports.NewJournal(Newest, "A>B B>C D>EF -G");
  for (const auto& [results, extracted] : cases) {
    const Reports::Journal extract(HyxQelExtractJournal(journal.get(), reports.Objects(results)));
    EXPECT_EQ(reports.Text(*extract), extracted) << results;
  }
  EXPECT_EQ(reports.Text(*journal), "A>B B>C D>EF -G");

  // A journal that took the net effect of another counts as compacted, and may still have nested lists.
  const auto target = Reports::NewJournal(Newest);
  reports.Report(*new HyxQelJournalList(target.get()), "K>L M>N");
  journal->TassIn(target.get());
  const Reports::Journal extract(HyxQelExtractJournal(target.get(), reports.Objects("L")));
  EXPECT_EQ(reports.Text(*extract), "K>L");
}

namespace {

// What operators make of some inputs, at random, with a plain account of what each object comes from.
class RandomHistory {
public:
  explicit RandomHistory(unsigned seed, int level) : _random(seed), _journal(Reports::NewJournal(level)) {
    for (HyxGeometry*& input : _inputs) {
      input = NewObject();
      _origins[input] = {input};
    }
  }
  ~RandomHistory() {
    // The journal has to go first, since it still refers to objects. Then each object must have as
    // many references as a point that was never in a journal.
    _journal.reset();
    for (HyxGeometry* object : _objects) EXPECT_EQ(Uses(object), Uses(_model.Point()));
  }

  void Continue() {
    // A change can have several olds (4 and 5) or several news (9 to 11), but not both. 6 to 8
    // replace one object by one, and 3 deletes one.
    const int choice = Below(12);
    if (choice == 0) _current = new HyxQelJournalList(_current);
    else if (choice == 1) _current = _journal.get();
    else if (choice == 2) Tass();
    else if (choice == 3) Change(1, 0);
    else Change(choice < 6 ? 1 + Below(3) : 1, choice > 8 ? 1 + Below(3) : 1);
  }

  // Turns the record around to get the expected results of each input. For an input of which
  // nothing is left, results[input] is an empty set, so FindLasts must find nothing.
  void Check() {
    std::map<HyxGeometry*, std::set<HyxGeometry*>> results;
    for (const auto& [object, origins] : _origins) {
      EXPECT_EQ(Found(&HyxQelJournalList::FindFirsts, object), origins);
      for (HyxGeometry* origin : origins) results[origin].insert(object);
    }
    for (HyxGeometry* input : _inputs) EXPECT_EQ(Found(&HyxQelJournalList::FindLasts, input), results[input]);
  }

  void Tass() {
    _journal->Tass();
    // Compaction does away with nested lists, so _current must not go on pointing to one.
    _current = _journal.get();
  }

private:
  typedef std::set<HyxGeometry*> Objects;
  typedef void (HyxQelJournalList::*Query)(HyxGeometry*, HyxListPtrHyxGeometry&, HyxQelJournalRequest);

  HyxGeometry* NewObject() {
    _objects.push_back(_model.Point());
    return _objects.back();
  }
  static unsigned long Uses(HyxGeometry* object) {
    object->AddRef();
    return object->Release();
  }
  int Below(int n) { return static_cast<int>(_random() % n); }

  // Some objects become others, or are deleted when there are none.
  void Change(int oldCount, int newCount) {
    HyxListPtrHyxGeometry olds, news;
    Objects origins;
    for (int i = 0; i < oldCount && !_origins.empty(); ++i) {
      const auto old = std::next(_origins.begin(), Below(static_cast<int>(_origins.size())));
      olds.Append(old->first);
      origins.merge(old->second);
      // Without its entry the object can't be picked again, and Check no longer asks for its
      // origins.
      _origins.erase(old);
    }
    if (olds.Size() == 0) return;
    for (int i = 0; i < newCount; ++i) {
      news.Append(NewObject());
      // Each new object comes from the origins of all olds together. The lists count from 1, hence
      // i + 1.
      _origins[news[i + 1]] = origins;
    }
    if (newCount > 0) _current->ReportUnspecModify(olds, news);
    else _current->ReportDeletion(olds);
  }

  Objects Found(Query query, HyxGeometry* object) {
    HyxListPtrHyxGeometry found;
    (_journal.get()->*query)(object, found, HyxQelJournalEnds);
    return Objects(found.begin(), found.end());
  }

  std::mt19937 _random;
  Model _model;
  Reports::Journal _journal;
  HyxQelJournalList* _current = _journal.get();   // the list that takes the next report
  std::vector<HyxGeometry*> _objects;
  std::vector<HyxGeometry*> _inputs = std::vector<HyxGeometry*>(5);
  std::map<HyxGeometry*, Objects> _origins;   // of each object that is there: the inputs that it comes from
};

}

TEST(JournalQueries, AgreeWithAPlainAccountOfRandomHistories) {
  for (unsigned seed = 0; seed < 200 && !HasFailure(); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    // Odd seeds run at the newest level, even ones at the last level without internal journals.
    RandomHistory history(seed, seed % 2 ? Newest : HyxQelVersionLevel_InternalJournalList - 1);
    for (int step = 0; step < 30; ++step) {
      history.Continue();
      history.Check();
    }
    history.Tass();
    history.Check();
  }
}

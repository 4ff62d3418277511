/*
 * Turns short texts into journal reports and journals back into texts, so that tests can write and
 * compare them as strings. Report cuts its text into words and adds a report for each, while Text
 * walks a journal and writes the same notation. Both directions share one map from letters to
 * objects, so a journal can be read back as letters only by the instance that named its objects.
 */
#pragma once
#include "HyxGeometry.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxQelJournalInfo.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalList.h"
#include "Talvex/Model.h"
#include <map>
#include <sstream>
#include <string>

// Journals as texts, the oldest report first. Objects are letters:
//
//   A>B     A was modified into B (A>BC, AB>C: subdivided, absorbed)
//   AB+C    C was created from A and B
//   -A =A   A was deleted, or kept
//   A>B:5   with the information 5
class Reports {
public:
  typedef HyxKeptJournal<HyxQelJournalList> Journal;

  static Journal NewJournal(int level) {
    const HyxKept<HyxSoftwareConfiguration> configuration(GetQelSoftwareConfiguration(level));
    return Journal(new HyxQelJournalList(configuration.get(), nullptr));
  }
  Journal NewJournal(int level, const std::string& reports) {
    Journal journal = NewJournal(level);
    Report(*journal, reports);
    return journal;
  }

  // The object of a letter, made as a point in the model at the first use. The reference into the
  // map stores it, so the same letter later gives the same object.
  HyxGeometry* operator[](char name) {
    HyxGeometry*& object = _objects[name];
    if (!object) object = _model.Point();
    return object;
  }
  HyxListPtrHyxGeometry Objects(const std::string& names) {
    HyxListPtrHyxGeometry objects;
    for (const char name : names) objects.Append((*this)[name]);
    return objects;
  }

  void Report(HyxQelJournalList& journal, const std::string& reports) {
    std::istringstream words(reports);
    for (std::string word; words >> word;) {
      const size_t sign = word.find_first_of(Signs), colon = word.find(':');
      // A>B:5 has its sign at 1 and its colon at 3, which gives A, B and the information 5.
      // Without a colon the count becomes huge and substr takes the rest. A word needs a sign,
      // since its position is used as an index.
      const std::string before = word.substr(0, sign), after = word.substr(sign + 1, colon - sign - 1);
      HyxQelJournalInfo* const info =
          colon == std::string::npos ? nullptr : new HyxQelJournalInfo(std::stoi(word.substr(colon + 1)));
      // In -A and =A the name stands behind the sign but is the first object, so the sides are
      // swapped and the last objects stay empty.
      const bool isAboutFirsts = word[sign] == '-' || word[sign] == '=';
      journal.Report(TypeOf(word[sign]), Objects(isAboutFirsts ? after : before), Objects(isAboutFirsts ? "" : after),
                     info);
    }
  }

  // The names, in their order.
  template <class List> std::string Names(const List& objects) const {
    std::string names;
    for (const HyxGeometry* object : objects) {
      // An object without a letter in this instance adds nothing to the text.
      for (const auto& [name, named] : _objects) {
        if (named == object) names += name;
      }
    }
    return names;
  }

  std::string Text(const HyxQelJournalList& journal) const {
    std::string text;
    for (const HyxQelJournal* entry = journal.Last(nullptr); entry; entry = journal.Last(entry)) {
      if (!text.empty()) text += " ";
      const HyxQelJournalItem* const report = entry->CastToReportItem();
      // What isn't a report is a nested list, written in parentheses by the same method.
      text += report ? Text(*report) : "(" + Text(*entry->CastToReportList()) + ")";
    }
    return text;
  }
  std::string Text(const HyxQelJournalItem& report) const {
    const std::string info =
        report.GetAssociatedInfo() ? ":" + std::to_string(report.GetAssociatedInfo()->GetNumber()) : "";
    const std::string firsts = Names(report.GetFirstObjs()), lasts = Names(report.GetLastObjs());
    switch (report.GetType()) {
      case HyxQelJournal::Creation: return firsts + "+" + lasts + info;
      case HyxQelJournal::Deletion: return "-" + firsts + info;
      case HyxQelJournal::Keep: return "=" + firsts + info;
      // Types without a sign of their own share this one; the letters show whether it is a
      // subdivision, as in A>BC.
      default: return firsts + ">" + lasts + info;
    }
  }

private:
  static constexpr char Signs[] = ">+-=";
  static HyxQelJournal::Type TypeOf(char sign) {
    switch (sign) {
      case '+': return HyxQelJournal::Creation;
      case '-': return HyxQelJournal::Deletion;
      case '=': return HyxQelJournal::Keep;
      default: return HyxQelJournal::UnspecModif;
    }
  }

  Model _model;
  std::map<char, HyxGeometry*> _objects;
};

/*
 * Writes reports and journal lists as indented text for debugging. A report becomes one piece of a
 * line, while a list gets a title, its entries, possibly its internal journal, and a count. The
 * same templates serve both kinds of output and choose the fuller layout at compile time. Lists
 * are dumped by ListDump, whose steps queue further steps, so their order on the stack decides the
 * order of the text.
 */
#include "HyxGeometry.h"
#include "HyxJournalTrace.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxQelJournalInfo.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalList.h"
#include "HyxQelJournalManagement.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include <functional>
#include <vector>

// Each dump goes to a HyxQelOutput or to a std::ostream, and these read differently: the second kind gives more.

namespace {

template <class Out> constexpr bool IsFull = std::is_same_v<Out, std::ostream>;

void EndLine(HyxQelOutput& out) { out << HyxQelJournalManagement::_pHTML_endl << "\n"; }
// This one also flushes the stream after each line, unlike the one above.
void EndLine(std::ostream& out) { out << HyxQelJournalManagement::_pHTML_endl << std::endl; }

template <class Out> void Indent(Out& out, int indent) {
  for (int i = 0; i < indent; ++i) out << "  ";
}

template <class Out, class Objects> void WriteTags(Out& out, const Objects& objects) {
  const char* separator = "";
  out << "[";
  for (const HyxGeometry* object : objects) {
    out << separator;
    HyxQelName(object, out, HyxQelNameMarkOrphan | HyxQelNameTag | HyxQelNameAbbreviate);
    separator = ", ";
  }
  out << "]";
}

// Starred words mark types that aren't expected on a report. "Keeping" differs from the "Keep" of
// the journal text, so a dump isn't meant to be read back.
const char* WordFor(HyxQelJournal::Type type) {
  switch (type) {
    case HyxQelJournal::None: return "* * * None * * *";
    case HyxQelJournal::List: return "* * * List * * *";
    case HyxQelJournal::Creation: return "Creation";
    case HyxQelJournal::Modification: return "Modification";
    case HyxQelJournal::Subdivision: return "Subdivision";
    case HyxQelJournal::Absorption: return "Absorption";
    case HyxQelJournal::Deletion: return "Deletion";
    case HyxQelJournal::Keep: return "Keeping";
    case HyxQelJournal::UnspecModif: return "* * * UnspecModif * * *";
    case HyxQelJournal::Copy: return "Copy";
    case HyxQelJournal::NoCopy: return "NoCopy";
  }
  // Reached only by a number that is none of the enumerators.
  return "* * * Unknown journal Type * * *";
}

template <class Out> void WriteReport(Out& out, const HyxQelJournalItem& report, HyxQelJournal::Type type, int indent) {
  Indent(out, indent);
  if constexpr (IsFull<Out>) out << "JOURNAL ITEM ID = " << report.GetDebugIdentifier() << " - ";
  if (!report.GetActiveMode()) out << " * * * WARNING : INACTIVATED ITEM * * * : ";
  WriteTags(out, report.GetFirstObjs());
  out << " -" << WordFor(type);
  // Deletions and keeps are written with their first objects alone, as in "[a] -Deletion"; others
  // go on with an arrow and the last objects.
  if (type != HyxQelJournal::Deletion && type != HyxQelJournal::Keep) {
    out << " -> ";
    WriteTags(out, report.GetLastObjs());
  }
  if (const HyxQelJournalInfo* const info = report.GetAssociatedInfo()) {
    out << " Info=";
    info->Dump(out);
  }
  if (report.IsKeptForGN()) out << "  -- KeptForGN";
}

// With Always, the internal journal comes before the entries, and its absence is mentioned. With
// AsSettingSays, it comes after them, and only if the setting asks for it.
enum class InternalJournals { AsSettingSays, Always };

// Dumps a journal. What is left to do stands in a list of its own, so that deep nesting takes no stack.
template <class Out> class ListDump {
public:
  // The constructor does the whole dump, so callers just make a temporary object.
  ListDump(Out& out, HyxQelJournalList& journal, int indent, InternalJournals internals) : _out(out) {
    DumpList(journal, indent, internals);
    while (!_toDo.empty()) {
      // The step is moved out and removed before it runs, because it may add steps to the same
      // vector and so move the elements.
      const Step step = std::move(_toDo.back());
      _toDo.pop_back();
      step();
    }
  }

private:
  typedef std::function<void()> Step;

  // These come next, before all that is left to do already.
  void DoNext(std::initializer_list<Step> steps) { _toDo.insert(_toDo.end(), std::rbegin(steps), std::rend(steps)); }

  // Writes the title at once and leaves the rest as steps. DoNext puts them on the stack in
  // reverse, so the one listed first is run first.
  void DumpList(HyxQelJournalList& journal, int indent, InternalJournals internals) {
    // The steps capture by value. A captured reference would copy the whole list, so they take
    // this pointer.
    HyxQelJournalList* const list = &journal;
    WriteTitle(journal, indent);
    // The short form ends after the title of an empty list; the full form still writes the count
    // of 0 and the closing lines.
    if (IsEmpty(journal) && !IsFull<Out>) return;
    const Step dumpInternal = [=, this] { DumpInternalJournal(*list, indent, internals); };
    const Step dumpEntries = [=, this] { DumpEntries(*list, list->Next(nullptr), indent, internals); };
    const Step writeEnd = [=, this] { WriteEnd(*list, indent); };
    if (internals == InternalJournals::Always) DoNext({dumpInternal, dumpEntries, writeEnd});
    else DoNext({dumpEntries, dumpInternal, writeEnd});
  }

  static bool IsEmpty(const HyxQelJournalList& journal) { return !journal.Next(nullptr); }

  void WriteTitle(const HyxQelJournalList& journal, int indent) {
    const char* const emptyList = "EMPTY LIST (_pFirst == NULL)";
    if constexpr (IsFull<Out>) {
      WriteLine(indent, HyxJournalDashLine);
      WriteLine(indent, indent == 0 ? "                  JOURNAL DUMPING ALL LISTS                "
                                    : "               JOURNAL LIST DUMPING ALL ITEMS              ");
      WriteLine(indent, HyxJournalDashLine);
      WriteLine(indent, "JOURNAL LIST ID = ", journal.GetDebugIdentifier(), " - ", IsEmpty(journal) ? emptyList : "");
    } else {
      WriteLine(indent, "*) ReportList : ID = ", journal.GetDebugIdentifier());
      if (IsEmpty(journal)) WriteLine(indent, emptyList);
    }
  }

  // Writes entries from the given one on, until it meets a nested list. That list and the
  // remaining entries are then queued and the method returns. For a report A, a list L and a
  // report B, A is written at once, then L with all its own steps, and only then does goOn write
  // B.
  void DumpEntries(HyxQelJournalList& journal, HyxQelJournal* from, int indent, InternalJournals internals) {
    const int entryIndent = indent + (IsFull<Out> ? 2 : 1);
    for (HyxQelJournal* entry = from; entry; entry = journal.Next(entry)) {
      if (HyxQelJournalList* const nested = entry->CastToReportList()) {
        // The journal is captured by reference to avoid copying it. This refers to the list itself
        // and not to a local variable, so it stays valid after the return.
        const auto goOn = [=, this, &journal] {
          EndLine(_out);
          DumpEntries(journal, journal.Next(nested), indent, internals);
        };
        DoNext({[=, this] { DumpList(*nested, entryIndent, internals); }, goOn});
        return;
      }
      entry->Dump(_out, entryIndent);
      EndLine(_out);
    }
  }

  void DumpInternalJournal(const HyxQelJournalList& journal, int indent, InternalJournals internals) {
    const bool isAsked = internals == InternalJournals::Always;
    if (!isAsked && !HyxSettings::Get().HyxQelJournalList_DumpInternalJournal) return;
    HyxQelJournalList* const internal = journal.GetInternalJournal();
    if (internal) {
      WriteLine(indent, "<Internal_Journal_Start>");
      // The choice Always isn't handed on to the internal journal. Nested lists among the entries
      // do get it, but internal journals of this one are up to the setting.
      DoNext({[=, this] { DumpList(*internal, indent + 1, InternalJournals::AsSettingSays); },
              [=, this] { WriteLine(indent, "<Internal_Journal_End>"); }});
    } else if (isAsked) {
      WriteLine(indent, "No Internal Journal");
    }
  }

  void WriteEnd(const HyxQelJournalList& journal, int indent) {
    // Counts the direct entries, active or not; a nested list counts as one.
    int count = 0;
    for (const HyxQelJournal* entry = journal.Next(nullptr); entry; entry = journal.Next(entry)) ++count;
    WriteLine(indent, "Number of lists / items: ", count);
    if constexpr (IsFull<Out>) {
      WriteLine(indent, HyxJournalDashLine);
      WriteLine(indent, HyxJournalDashLine);
    }
  }

  template <class... T> void WriteLine(int indent, const T&... texts) {
    Indent(_out, indent);
    (_out << ... << texts);
    EndLine(_out);
  }

  Out& _out;
  std::vector<Step> _toDo;   // the next step last
};

}

void HyxQelJournalItem::Dump(HyxQelOutput& out, int indent) { WriteReport(out, *this, _type, indent); }
void HyxQelJournalItem::Dump(std::ostream& out, int indent) { WriteReport(out, *this, _type, indent); }
void HyxQelJournalItem::DumpTags(HyxQelOutput& out, const HyxListPtrHyxGeometry& objects) const {
  WriteTags(out, objects);
}
void HyxQelJournalItem::DumpTags(std::ostream& out, const HyxListPtrHyxGeometry& objects) const {
  WriteTags(out, objects);
}

void HyxQelJournalList::Dump(HyxQelOutput& out, int indent) {
  ListDump(out, *this, indent, InternalJournals::AsSettingSays);
}
void HyxQelJournalList::Dump(std::ostream& out, int indent) {
  ListDump(out, *this, indent, InternalJournals::AsSettingSays);
}
// Shows the internal journal of this list and those of the lists nested in its entries, whatever
// the setting says.
void HyxQelJournalList::DumpInternal(HyxQelOutput& out, int indent) {
  ListDump(out, *this, indent, InternalJournals::Always);
}

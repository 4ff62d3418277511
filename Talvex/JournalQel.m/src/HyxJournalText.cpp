/*
 * Turns journals into lines of text and reads such lines back into a journal list. Each report
 * takes one line: a keyword, the tags of its last objects, then after "<" those of its first
 * objects, then an optional Info number. Lists are framed by opening and ending lines, with their
 * own words for internal journals. Writer and reader each keep a stack of open lists instead of
 * recursing, and share the keyword table, so a keyword that is written can be read again. Reading
 * needs factories to turn the tags back into objects.
 */
#include "HyxJournalText.h"
#include "HyxGeoFactory.h"
#include "HyxGeometry.h"
#include "HyxKeptJournalInfo.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxMathDebug.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalList.h"
#include "HyxQelnull.h"
#include "HyxQuietInput.h"
#include "HyxReadableText.h"
#include "HyxReferenceLine.h"
#include <string>

namespace {

// Searched by type when writing and by word when reading. A type without a row, such as
// UnspecModif, can't be written as a report.
constexpr struct {
  const char* word;
  HyxQelJournal::Type type;
} keywords[] = {{"Creation", HyxQelJournal::Creation},
                {"Modification", HyxQelJournal::Modification},
                {"Subdivision", HyxQelJournal::Subdivision},
                {"Absorption", HyxQelJournal::Absorption},
                {"Deletion", HyxQelJournal::Deletion},
                {"Keep", HyxQelJournal::Keep},
                {"Copy", HyxQelJournal::Copy},
                {"NoCopy", HyxQelJournal::NoCopy}};

constexpr char advice[] = R"(
         The REFERENCE journal won't be completely built from the reference file.
             - check that the stored REFERENCE journal is not referencing intermediate cells (which no longer exist).
             - check that the input topology (probably NQel file) and the reference file have the same version.
             - check that the referenced topology has not been removed from the factory.

)";

// Tells whether there is a text. A stream alone is a mistake of the caller.
bool HasText(const void* text, const HyxQelStream* stream) {
  if (!text && stream) HyxQelnull();
  return text;
}

// Writing

// Numbers are written as texts, since the stream may have a locale that writes 1234 as "1.234".

void WriteTags(std::ostream& text, const HyxQelJournalItem::Objects& objects) {
  // The space stands before each tag, so an empty list adds nothing and the next part of the line
  // can follow directly.
  for (const HyxGeometry* object : objects) text << ' ' << std::to_string(object->GetPersistentTag());
}

// Answers 1 when the report was written and 0 for a type that has no keyword. A modification of 12
// into 34 and 35 with information 7 gives "Modification 34 35 < 12 Info 7".
int WriteItem(const HyxQelJournalItem& item, std::ostream& text, HyxQelOutput& messages) {
  const HyxQelJournal::Type type = item.GetType();
  const auto* const keyword = std::ranges::find(keywords, type, [](const auto& row) { return row.type; });
  if (keyword == std::end(keywords)) {
    messages << "ERROR : Unknown item in journal (type = " << static_cast<int>(type) << ")\n";
    // The separate "#" makes the reader skip this line, so the rest of the text stays readable
    // although this report is missing from it.
    text << "# Unknown item (type = " << static_cast<int>(type) << ")\n";
    return 0;
  }
  text << keyword->word;
  WriteTags(text, item.GetLastObjs());
  // Without first objects the "<" is left out too, as in "Creation 34".
  if (item.GetFirstObjs().Size() > 0) {
    text << " <";
    WriteTags(text, item.GetFirstObjs());
  }
  if (const HyxQelJournalInfo* const info = item.GetAssociatedInfo())
    text << " Info " << std::to_string(info->GetNumber());
  text << '\n';
  return 1;
}

// Lists may be nested deeply, so the open ones stand in a table.
class ListWriter {
public:
  ListWriter(std::ostream& text, HyxQelOutput& messages) : _text(text), _messages(messages) {}

  // Each pass deals with the innermost open list: it writes one entry, opens a nested list, or
  // ends the list when no entry is left. The result of WriteItem isn't used here, so an unknown
  // item doesn't stop the writing.
  void Write(const HyxQelJournalList& list, bool isInternal) {
    Open(list, isInternal);
    while (!_open.empty()) {
      OpenList& open = _open.back();
      if (!open.next) {
        // The flag was stored when the list was opened, so that the ending line matches the
        // opening one.
        _text << (open.isInternal ? "InternalEndList\n" : "EndList\n");
        _open.pop_back();
        continue;
      }
      const HyxQelJournal& entry = *open.next;
      // The step to the next entry must be stored before Open is called. Open adds to the vector
      // that holds this element, which may move it and leave the reference dangling.
      open.next = open.list->Last(&entry);
      if (const HyxQelJournalList* const nested = entry.CastToReportList()) Open(*nested, /*isInternal*/ false);
      else if (const HyxQelJournalItem* const item = entry.CastToReportItem()) WriteItem(*item, _text, _messages);
    }
  }

private:
  struct OpenList {
    const HyxQelJournalList* list;
    const HyxQelJournal* next;   // the entry to be written next; null after the newest
    bool isInternal;
  };

  // The internal journal comes first in its list, and may have one too.
  void Open(const HyxQelJournalList& list, bool isInternal) {
    // Goes down the chain of internal journals and opens them all, the deepest last. As that one
    // is on top, its entries are written and it is ended before the entries of the list around it.
    // A list with one internal journal gives List, InternalList, the internal reports,
    // InternalEndList, its own reports, EndList.
    for (const HyxQelJournalList* next = &list; next; next = next->GetInternalJournal()) {
      _text << (isInternal ? "InternalList\n" : "List\n");
      _open.push_back({next, next->Last(nullptr), isInternal});
      // Only the list passed in takes the flag of the caller; whatever follows in the chain is an
      // internal journal.
      isInternal = true;
    }
  }

  std::ostream& _text;
  HyxQelOutput& _messages;
  std::vector<OpenList> _open;   // each inside the one before
};

// Reading

class JournalReader {
public:
  // Tags before the "<" are looked up in the last factory and those after it in the first one. A
  // factory may be null; then none of its tags is found.
  JournalReader(HyxGeoFactory* first, HyxGeoFactory* last, HyxQelOutput& messages)
      : _first(first), _last(last), _messages(messages) {}

  // Answers false after an error. What was read before it stays.
  bool Read(HyxQelJournalList& list, std::istream& text) {
    // The list of the caller is the outermost one and is open from the start, so reports may stand
    // in the text without a List line around them. A List line opens a further list inside it.
    std::vector<HyxQelJournalList*> open = {&list};   // each inside the one before
    std::string line;
    // Reading ends with the text, or earlier when an ending line closes the list of the caller;
    // what follows that line stays unread. Lists that are still open when the text ends are no
    // error.
    while (!open.empty() && std::getline(text, line)) {
      // The words are views into the line, so they are valid only until the next one is read.
      std::vector<std::string_view> words = HyxWordsOf(line);
      // Drops the first word that is exactly "#" and all after it, which makes comments possible
      // after a report as well as on lines of their own.
      words.erase(std::ranges::find(words, "#"), words.end());
      if (words.empty()) continue;
      HyxQelJournalList& current = *open.back();
      if (words[0] == "EndList" || words[0] == "InternalEndList") open.pop_back();
      else if (words[0] == "List") open.push_back(new HyxQelJournalList(&current));
      else if (words[0] == "InternalList") open.push_back(current.CreateInternalJournal());
      else if (!ReadReport(current, {line, std::move(words), "ERROR : ", _messages})) return false;
    }
    return !text.bad();   // as it is when a line has found no memory
  }

private:
  bool ReadReport(HyxQelJournalList& list, const HyxReferenceLine& line) {
    const auto* const keyword =
        std::ranges::find(keywords, line.GetFirstWord(), [](const auto& row) { return row.word; });
    if (keyword == std::end(keywords)) return line.Refuse("Cannot understand ");

    HyxListPtrHyxGeometry firsts, lasts;
    HyxKeptJournalInfo info;
    // Becomes false when a tag leads to no usable object. The report is then dropped as a whole
    // rather than recorded with objects missing, yet the line counts as read. If 35 is missing in
    // "Modification 34 35 < 12", there is a warning, no report is made, and reading goes on with
    // the next line.
    bool isComplete = true;
    const auto takeObject = [&](std::string_view word, bool isFirst) {
      // A word that isn't a tag answers false, unlike a good tag without an object, which answers
      // true so that the other words are still taken.
      const std::optional<unsigned> tag = line.ReadTag(word);
      if (!tag) return false;
      HyxGeometry* const object = FindObject(isFirst ? _first : _last, *tag, line);
      if (object) (isFirst ? firsts : lasts).Append(object);
      else isComplete = false;
      return true;
    };
    const auto takeInfo = [&](std::string_view word) {
      int number;
      if (!HyxReadInfoNumber(word, number))
        _messages << "WARNING: Found \"" << HyxTextForMessage(word) << "\" instead of a positive number after Info\n";
      info = HyxKeepJournalInfo(new HyxQelJournalInfo(number));
      return true;
    };
    if (!line.Read(takeObject, takeInfo)) return false;
    if (isComplete) list.Report(keyword->type, firsts, lasts, info.get());
    return true;
  }

  // Answers null, with a warning, when the object isn't there or can't be used.
  HyxGeometry* FindObject(HyxGeoFactory* factory, unsigned tag, const HyxReferenceLine& line) {
    hyxvdslownoslowoneshot(1);   // the search may be slow
    HyxIQelObject* const object = factory ? factory->FindObjectFromTag(tag, HyxGeometryType) : nullptr;
    // An object that the factory knows but that hasn't been loaded is refused too, with a warning
    // of its own. The search asked for HyxGeometryType, which is what the cast relies on.
    if (object && object->HasBeenLoaded()) return static_cast<HyxGeometry*>(object);
    if (object) {
      _messages << "WARNING : The cell " << object->IsA() << " " << object->GetPersistentTag() << " found from tag "
                << tag << " in \"" << HyxTextForMessage(line.GetText()) << "\" was not streamed.\n"
                << "          Therefore it can't be used for a reference journal.\n";
    } else {
      _messages << "WARNING : Could not find cell from tag " << tag << " in \"" << HyxTextForMessage(line.GetText())
                << "\"\n";
    }
    _messages << advice;
    return nullptr;
  }

  HyxGeoFactory *_first, *_last;
  HyxQelOutput& _messages;
};

}

int HyxJournalWrite(HyxQelJournal* journal, std::ostream* text, HyxQelOutput* messages, HyxQelStream* stream,
                    short isInternal) {
  // For a single report the answer is that of WriteItem, so an unknown type gives 0. For a list it
  // is 1 even when items in it were unknown; only the messages tell of those.
  if (!journal || !HasText(text, stream)) return 0;
  HyxQelOutput nowhere(nullptr);
  HyxQelOutput& output = messages ? *messages : nowhere;
  if (const HyxQelJournalItem* const item = journal->CastToReportItem()) return WriteItem(*item, *text, output);
  if (const HyxQelJournalList* const list = journal->CastToReportList())
    ListWriter(*text, output).Write(*list, isInternal);
  return 1;
}

// Answers 1 when the text was read without an error, and 0 after one or when there is no text.
// Tags that weren't found give warnings but don't change the answer.
int HyxJournalRead(HyxGeoFactory* first, HyxGeoFactory* last, HyxQelJournalList* list, std::istream* text,
                   HyxQelOutput* messages, HyxQelStream* stream) {
  if (!list) HyxQelnull();
  if (!HasText(text, stream)) return 0;
  HyxQelOutput nowhere(nullptr);
  const HyxQuietInput quiet(*text);
  return JournalReader(first, last, messages ? *messages : nowhere).Read(*list, *text);
}

int HyxJournalRead(HyxGeoFactory* factory, HyxQelJournalList* list, std::istream* text, HyxQelOutput* messages,
                   HyxQelStream* stream) {
  // Both sides of the reports are looked up in the same factory.
  return HyxJournalRead(factory, factory, list, text, messages, stream);
}

#pragma once
#include <iosfwd>

class HyxGeoFactory;
class HyxQelJournal;
class HyxQelJournalList;
class HyxQelOutput;
class HyxQelStream;

// Journals as text. A test keeps the journal that it expects of an operator as such a text, the reference journal.
//
// Each line is a report: its type, the tags of its last objects, and behind "<" those of its first objects. "Info" and
// a number may follow. Here face 12 is created from 5 and 6, and then cut into 13 and 14:
//
//   List
//   Creation 12 < 5 6 Info 3
//   Subdivision 13 14 < 12
//   EndList
//
// Lists may stand in lists, and the internal journal of a list between "InternalList" and "InternalEndList". The oldest
// report comes first. A "#" that stands alone begins a comment, up to the end of its line.

// Writes a report, or a list with all that it holds. It answers 1, and 0 when the journal or the text is null, or when
// the journal is an inactive report, which becomes a comment. Of the reports inside a list it tells on `messages`
// alone, unless that is null. A `stream` has no effect, but raises HyxFatalError if `text` is null. With `isInternal`,
// a list is written as an internal journal.
int HyxJournalWrite(HyxQelJournal*, std::ostream* text, HyxQelOutput* messages, HyxQelStream* stream = nullptr,
                    short isInternal = 0);

// Reads reports into the list, up to the end of the text or an "EndList" that closes no "List". So what was written
// from a list comes back as a new list inside this one. The first objects are looked up in the first factory, and the
// last ones in the second. Both must have been loaded: a report with an object that isn't there, or was created in this
// session, is left out with a warning.
//
// It answers 1, and 0 when it has stopped at an error, or when `text` is null. Errors and warnings go to `messages`,
// unless that is null. A `stream` has no effect, but raises HyxFatalError if `text` is null. So does a null list.
int HyxJournalRead(HyxGeoFactory* first, HyxGeoFactory* last, HyxQelJournalList*, std::istream* text,
                   HyxQelOutput* messages, HyxQelStream* stream = nullptr);
int HyxJournalRead(HyxGeoFactory*, HyxQelJournalList*, std::istream* text, HyxQelOutput* messages,
                   HyxQelStream* stream = nullptr);

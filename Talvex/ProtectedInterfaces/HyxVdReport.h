#pragma once
#include "HyxGeoClnIDs.h"
#include "HyxKept.h"
#include "HyxQelCheck.h"
#include "HyxQelClassPool.h"
#include "HyxQelObject.h"
#include "HyxUnicodeString.h"
#include <string>
#include <vector>

class HyxError;
class HyxListPtrHyxQelObject;

// What a check of an object has found: one defect, one warning, or one check that was passed. A report keeps what it
// names: its texts, and the memory of its objects, which may be removed meanwhile.
class HyxVdReport {
public:
  HyxDeclareClassPool(HyxVdReport, 100, hyxqelPoolTEMP)

  enum KindOfEvent { Respect = 0, Error = 1, Warning = 2 };

  static constexpr int MaxIndexLength = 47;
  static constexpr int MaxFurtherObjects = 250;
  static constexpr int MaxIntegers = 99;   // a larger count keeps none
  static constexpr int MaxTexts = 15000;

  // The index text is the family, a dot and the name: "Mapping.GapXYZ". Under it the catalog of the main object's type
  // has the message, into which the objects, the integers and the texts are put in this order.
  HyxVdReport(HyxQelCheck::Category, HyxQelObject* mainObject, const char* family, KindOfEvent, const char* name,
              int objectCount, HyxQelObject* const* objects, int integerCount, const int* integers, int textCount,
              const HyxUnicodeString* texts, short isTolerated, HyxGeoClnIDs::RuleID, unsigned char isForCompletion);
  // Reports an error that a check raised or a cleaner found. Its message is that of the error. The second object may be
  // null; a null error is fatal.
  HyxVdReport(HyxQelObject* mainObject, HyxQelObject* secondObject, HyxError*, HyxQelCheck::Category,
              unsigned char isForCompletion);

  // Answers the index text. Without an object it is the family alone.
  static std::string BuildIndex(const HyxQelObject*, const char* family, const char* name);

  // Builds the message. With names it begins with that of the main object. The second form also gives the objects, the
  // main one first, and the kind of event.
  void BuildMessage(int withNames, HyxUnicodeString& message) const;
  void BuildMessage(HyxListPtrHyxQelObject& objects, KindOfEvent&, int withNames, HyxUnicodeString& message) const;

  // Both answer null when the report has no main object. The first leaves the kind of event alone then.
  HyxQelObject* GetMainObject(KindOfEvent&) const;
  HyxQelObject* GetMainObject() const { return objects.empty() ? nullptr : objects.front().get(); }
  bool IsConcernedBy(const HyxQelObject*) const;

  std::string index;
  std::vector<HyxKept<HyxQelObject>> objects;   // the main object first
  std::vector<int> integers;
  std::vector<HyxUnicodeString> texts;
  KindOfEvent event;
  HyxQelCheck::Category category;
  HyxGeoClnIDs::RuleID rule{};
  bool isTolerated = false;
  bool isForced = false;        // it must be reported as an error
  bool isFromCleaner = false;   // its message is its text
  bool isForCompletion = false;
  const void* invalidAddress = nullptr;   // of an object that was found invalid, for the message only
};

// A total order, by which reports are sorted and doubles are found. Both answer 1, -1 or 0. Null is fatal.
int SortHyxVdReport(const HyxVdReport*, const HyxVdReport*);
// The order by index text, and then by the forced mark.
int TrivialIndexSortHyxVdReport(const HyxVdReport*, const HyxVdReport*);

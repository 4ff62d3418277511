#pragma once
#include "HyxGeoClnIDs.h"

class HyxQelHashTable;

// The definition of a rule of the cleaner. Texts are not owned, and may be null where nothing is said of them. The
// fields named `flag` and `option`, and most of the run, are for the cleaner alone.
struct HyxQelRuleDef {
  enum Domain { SpecDomain = 1, ResultDomain = 2, GeometryDomain = 4 };

  // What the cleaner keeps while rules run. A copied definition begins anew.
  struct Run {
    Run() = default;
    constexpr Run(const Run&) {}
    constexpr Run& operator=(const Run&) { return *this = Run(); }
    constexpr Run& operator=(Run&&) = default;

    unsigned char flag = 0;
    void* data = nullptr;
    HyxQelHashTable* witnesses = nullptr;   // both tables are needed for isFirstTimeErrorOnly
    HyxQelHashTable* reported = nullptr;    // the objects that this rule has been reported for
    void* moreData = nullptr;
    void* lasting[2] = {};   // HyxGeoClnIDs::InitOneRule leaves these alone
    void* lastData = nullptr;
    int number = 0;
    short smallNumber = 0;
  };

  HyxGeoClnIDs::RuleID id = HyxGeoClnIDs::NoRule;
  const char* code = nullptr;          // such as "TRE_1"
  const char* checkupCode = nullptr;   // the anomaly that the checkup reports for the same defect
  const char* description = nullptr;
  unsigned targetType = 0;   // the objects that it checks (HyxGeometricType)
  int domain = 0;
  HyxGeoClnIDs::RuleID previousRule = HyxGeoClnIDs::NoRule;   // must have run before this one
  unsigned char flag1 = 0;
  unsigned char isFixable = 0;   // it can repair what it finds
  unsigned char reserved = 0;
  const char* ruleClass = nullptr;   // the class that implements it, in the library of the next field
  const char* ruleLibrary = nullptr;
  const char* messageCatalog = nullptr;
  int codeLevel = 0;             // the level from which it exists
  unsigned char fixesIfKO = 0;   // it repairs what it finds, unless the caller says otherwise
  short severity = 0;
  unsigned char checksLoadedEntity = 0;     // it also runs when objects are loaded
  unsigned char isForBRepLinksOnly = 0;     // it checks only objects that topology refers to
  unsigned char isFirstTimeErrorOnly = 0;   // it reports each object once
  unsigned char flag4 = 0, flag5 = 0, flag6 = 0;
  short option = 0;
  Run run = {};
};

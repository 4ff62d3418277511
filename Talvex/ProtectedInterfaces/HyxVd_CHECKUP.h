#pragma once
#include "HyxGeoClnIDs.h"
#include "HyxListPtr.h"
#include "HyxQelCheck.h"
#include "HyxQelClassPool.h"
#include "HyxRawColl.h"
#include "HyxUnicodeString.h"
#include "HyxVdReport.h"
#include <iosfwd>
#include <memory>
#include <vector>

class HyxError;
class HyxGeoClnCheckParameter;
class HyxGeoFactory;
class HyxIQelUnknown;
class HyxListPtrHyxGeoClnCheckParameter;
class HyxListPtrHyxIQelObject;
class HyxListPtrHyxQelObject;
class HyxQelAttribute;
class HyxQelCheckBehavior;
class HyxQelContainer;
class HyxQelHashTable;
class HyxQelObject;
class HyxQelOutput;
class HyxSoftwareConfiguration;

typedef HyxListPtr<HyxVdReport> HyxListPtrHyxVdReport;   // positions count from 1

// Checks objects and keeps what it finds:
//
//   HyxVd_CHECKUP checkup("", 0);
//   if (checkup.Generate(factoryContainer, HyxVd_CHECKUP::ErrorsAndWarnings, HyxVd_CHECKUP::AllRoots) > 0)
//     checkup.DumpStream(std::cout);
//
// A class of objects takes part by its CheckUp, which calls Offense, PotDeVin, Warning or Respect for what it finds. An
// error that such a check raises becomes an offense, and the run goes on. Nothing in the model changes. The checkup may
// be read and printed when its objects are gone. One thread at a time runs checkups.
class HyxVd_CHECKUP {
public:
  HyxDeclareClassPool(HyxVd_CHECKUP, 10, hyxqelPoolTEMP)

  // Which reports are kept, and which GetReportOn selects. "Errors" are offenses and pots-de-vin.
  enum KindOfReport {
    Errors = 0,
    Respects = 1,
    Everything = 2,
    ErrorsAndWarnings = 3,
    ErrorsWarningsAndCleaners = 4,
    Warnings = 5,           // keeps warnings only
    ToleratedErrors = 6,    // keeps all errors, and selects the tolerated ones
    Cleaners = 7,           // keeps errors, and selects those of the cleaner
    ErrorsAndCleaners = 8   // keeps errors, and selects warnings and those of the cleaner
  };
  using KindOfEvent = HyxVdReport::KindOfEvent;

  // Which objects of a container are checked.
  enum KindOfScan {
    ShownBodies = 0,   // with the container's own check
    AllRoots = 1       // each object that no other refers to, and so all objects
  };

  // The operator id is that of the operator that asks; it is empty for a user's own checkup.
  HyxVd_CHECKUP(const HyxUnicodeString& operatorId, unsigned char isForCompletion);
  ~HyxVd_CHECKUP();
  HyxVd_CHECKUP(const HyxVd_CHECKUP&) = delete;
  HyxVd_CHECKUP& operator=(const HyxVd_CHECKUP&) = delete;

  // Runs. Each answers the number of reports.

  // Checks the object and all that it refers to, each once. Null stands for all containers. `level` is 0 for a call
  // from outside, and 1 within a run.
  int Generate(HyxQelObject*, KindOfReport, int level);
  int Generate(HyxQelContainer*, KindOfReport, int scan);   // null stands for all containers
  int Generate(HyxGeoFactory*, HyxListPtrHyxIQelObject&, KindOfReport);
  // Runs only the checks of these objects themselves, and then of those in the table that haven't been checked. Without
  // a table it checks each object with all that it refers to.
  int CheckupExplicit(HyxListPtrHyxQelObject&, HyxQelHashTable*);
  // Checks one object, writes what is wrong on HyxQelOutput::GetOut, and answers the number of severe errors.
  static int Checkup(HyxQelObject*);
  void InitCheckUp(HyxQelObject*, KindOfReport);

  // What a check calls for what it finds on an object. Each answers the report, which stays the checkup's, or null when
  // such reports aren't kept. The family and the name are the key of a message (HyxVdReport).

  // A defect.
  HyxVdReport* Offense(HyxQelCheck::Category, HyxQelObject*, const char* family, const char* name, int objectCount = 0,
                       HyxQelObject* const* objects = nullptr, int integerCount = 0, const int* integers = nullptr,
                       int textCount = 0, const HyxUnicodeString* texts = nullptr, int isTolerated = 0,
                       HyxGeoClnIDs::RuleID = {});
  // A defect that may be tolerated. Its first text is the value that was measured, if there is one.
  HyxVdReport* PotDeVin(HyxQelCheck::Category, HyxQelObject*, const char* family, const char* name, int objectCount = 0,
                        HyxQelObject* const* objects = nullptr, int integerCount = 0, const int* integers = nullptr,
                        int textCount = 0, const HyxUnicodeString* texts = nullptr);
  // A defect that is always tolerated.
  HyxVdReport* KeepItAsBribe(HyxQelCheck::Category, HyxQelObject*, const char* family, const char* name,
                             int objectCount = 0, HyxQelObject* const* objects = nullptr, int integerCount = 0,
                             const int* integers = nullptr, int textCount = 0, const HyxUnicodeString* texts = nullptr,
                             HyxGeoClnIDs::RuleID = {});
  // A defect that is tolerated on an object that was loaded.
  HyxVdReport* OffenseIfCreatedPotDeVinOtherwise(HyxQelCheck::Category, HyxQelObject*, const char* family,
                                                 const char* name, int objectCount = 0,
                                                 HyxQelObject* const* objects = nullptr, int integerCount = 0,
                                                 const int* integers = nullptr, int textCount = 0,
                                                 const HyxUnicodeString* texts = nullptr, HyxGeoClnIDs::RuleID = {});
  HyxVdReport* Warning(HyxQelObject*, const char* family, const char* name, int objectCount = 0,
                       HyxQelObject* const* objects = nullptr, int integerCount = 0, const int* integers = nullptr,
                       int textCount = 0, const HyxUnicodeString* texts = nullptr, HyxGeoClnIDs::RuleID = {});
  // A check that was passed.
  HyxVdReport* Respect(HyxQelObject*, const char* family, int objectCount = 0, HyxQelObject* const* objects = nullptr,
                       int integerCount = 0, const int* integers = nullptr, int textCount = 0,
                       const HyxUnicodeString* texts = nullptr);
  HyxVdReport* ReportError(HyxQelObject*, HyxQelObject* second, HyxError*, HyxQelCheck::Category, int isTolerated);

  // Whether reports of that family are kept. A check may save itself the work otherwise.
  bool IsWithOffensePotDeVin() const;
  bool IsWithWarning() const;
  bool IsWithRespect() const;

private:
  // To be completed with the rest of the class.
};

#pragma once
#include "HyxUnicodeString.h"
#include <string>
#include <vector>

class HyxGeoFactory;
class HyxMathStream;
class HyxWobMeasureNode;
class HyxechAttribute;
struct HyxWobMeasureGlobal;

// Measures what loads, saves and operators cost. A measure exists from the start when the variable HyxWobMeasureHome
// names a folder: HomeDirectory is that folder and Reporting is on. It gets two tables: GMStatistics.csv tells of each
// factory when it was made, saved, loaded and closed, and the one that ends with .WobMeasure.csv has all steps. Only
// what works on one thread at a time can be measured.
class HyxWobMeasure {
public:
  // Null when nothing is measured, which is the normal state. A test may set it.
  static HyxWobMeasureGlobal* _Monitored;
  static HyxWobMeasureGlobal* GetGlobalSession() { return _Monitored; }
  static const char* HasHomeDirectory();   // null when nothing is measured or the name is empty
};

struct HyxWobMeasureGlobal {
  bool Muted = false;                // busy with a save or report of its own: neither steps nor hooks act
  bool Reporting = false;            // each step is published when it ends
  bool StatisticsOff = false;        // loads, saves and closings leave neither rows nor snapshots
  bool TableOff = false;             // loads, saves and closings leave no rows
  bool Snapshots = false;            // the bytes of loads and saves are kept beside the statistics
  bool CallAfterLoad = false;        // AfterLoad is called
  bool Verbose = false;              // published steps come with a report of their own
  bool NoBlackBoxes = false;         // unknown data isn't kept by a load
  bool UndoExtrapolations = false;   // a load takes extrapolations back
  bool ListPurgeHelpers = false;     // purged objects are named in IFWePurgeHelpers
  bool WideClosure = false;          // a purge keeps more: HyxOGMCoreObjective(28, 999)

  std::string HomeDirectory;   // ends with '/'
  int Row = 0;                 // of the statistics
  long long Sample = 0, Measure = 0;
  double MemoryDelta = 0;   // bytes that the last step added to the working set

  struct Step {
    int Level;
    std::string Operation;
  };
  int Level = 0;             // that of the innermost step
  std::vector<Step> Steps;   // running now, outermost first

  // What the last purge of objects that nothing reaches has found and removed.
  struct LeanPurge {
    long long Found = 0, Removed = 0;
  } GMObjectLeanPurge;
  std::vector<HyxUnicodeString> IFWePurgeHelpers;
  std::vector<HyxUnicodeString> ReplaySteps;     // how each checked step of a replay went
  HyxechAttribute* CurrentAttribute = nullptr;   // not owned
  void (*AfterLoad)(HyxGeoFactory*, HyxWobMeasureGlobal*) = nullptr;
};

// One measured step, from construction to destruction, so that errors end it too. The texts are not copied.
class HyxWobMeasureNode {
public:
  HyxWobMeasureNode(const char* domain, const char* operation, void* op = nullptr)
      : _domain(domain), _operation(operation), _operator(op) {
    if (HyxWobMeasure::_Monitored) Begin();
  }
  ~HyxWobMeasureNode() {
    if (_measure) End();
  }
  HyxWobMeasureNode(const HyxWobMeasureNode&) = delete;
  HyxWobMeasureNode& operator=(const HyxWobMeasureNode&) = delete;

private:
  void Begin();
  void End();

  const char* _domain;
  const char* _operation;
  void* _operator;
  HyxWobMeasureGlobal* _measure = nullptr;   // null when this step isn't measured
  double _workingSet = 0;                    // at the start
};

// Domains, and the operations measured in them.
constexpr const char* HyxWobMeasureDomain_GeoFactory = "GeoFactory";
constexpr const char* HyxWobMeasureOperation_GMCreate = "GMCreate";
constexpr const char* HyxWobMeasureOperation_GMClose = "GMClose";
constexpr const char* HyxWobMeasureOperation_GMLoad = "GMLoad";
constexpr const char* HyxWobMeasureOperation_GMSave = "GMSave";
constexpr const char* HyxWobMeasureOperation_GMCheckUp = "GMCheckUp";
constexpr const char* HyxWobMeasureOperation_CleanNewerUnused = "CleanNewerUnused";
constexpr const char* HyxWobMeasureDomain_Command = "Command";
// Domains of operator runs.
constexpr const char* HyxWobMeasureOperation_GMOpGeo = "GMGeo";
constexpr const char* HyxWobMeasureOperation_GMOpTopo = "GMTopo";
constexpr const char* HyxWobMeasureOperation_GMOpAppli = "GMAppli";

// Hook around saves and loads.
class HyxOGM_STREAM {
public:
  virtual ~HyxOGM_STREAM() = default;
  virtual unsigned char IsReportingActive() = 0;
  virtual unsigned char GetVersionNumber(const HyxUnicodeString& text, int& number) = 0;
  virtual unsigned char GetVersionString(const int& number, HyxUnicodeString& text) = 0;
  // Both answer 0. An array is a HyxQelPackedArrayOfPointers. The one that is read is new and the caller's to delete,
  // or null without objects. A record that doesn't have the expected number is refused before anything is loaded.
  virtual int WritePackedObjects(void* packedArray, HyxMathStream&, int version) = 0;
  static constexpr int AnyCount = -1;
  virtual int ReadPackedObjects(HyxMathStream&, void*& packedArray, int expectedCount = AnyCount) = 0;
  virtual int PublishMeasure(int, const char* operation, const HyxUnicodeString& domain, void* op,
                             const HyxWobMeasureNode&) = 0;
  virtual void ExtendByAttribute(int kind, const HyxUnicodeString& name, HyxechAttribute*&) = 0;

  // The one hook, which the library HyxTalvex makes when it is first asked for. It is null without that library.
  static HyxOGM_STREAM* GetHook();
  static HyxOGM_STREAM* IsActive(int = 1);   // the hook while something is measured, else null

protected:
  static void FillFile(const HyxUnicodeString& row);   // appends it to HomeDirectory + "GMStatistics.csv"
};

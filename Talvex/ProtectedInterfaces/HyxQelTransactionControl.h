#pragma once
#include "HyxHashDico.h"
#include "HyxKept.h"
#include "HyxQelClassPool.h"
#include "HyxSoftwareConfiguration.h"

class HyxQelOutput;

// Quantities of the result of modelling: what was measured, or the most that is expected.
struct HyxQelTransactionControlStatus {
  enum Quantity : unsigned {
    Present = 1,   // has no value: it marks a status that is there, even if it has no other quantity
    InputKnotsWeight = 2,
    OutputKnotsWeight = 4,
    GeometricalLeaks = 8,
    FatEdges = 16,
    UnusedObjects = 32
  };

  unsigned mask = 0;   // the sum of those that are set
  int inputKnotsWeight = 0;
  int outputKnotsWeight = 0;
  int geometricalLeaks = 0;
  int fatEdges = 0;
  int unusedObjects = 0;

  bool operator==(const HyxQelTransactionControlStatus&) const = default;
};

class HyxHashDicHyxQelTransactionControl;

// Compares what a transaction on a factory has brought about with what is expected of it.
//
// The caller of a transaction may expect something, and so may the library behind the bridge HyxGeoControl: of each
// scenario of the test harness, or by default. That library is asked once, at the first need. Scenarios for which it
// expects something, but which never ran, are reported on the harness output when the process ends.
class HyxQelTransactionControl {
public:
  HyxDeclareClassPool(HyxQelTransactionControl, 10, hyxqelPoolGEOM)

  const HyxQelTransactionControlStatus& Expected() const { return _expected; }
  const HyxQelTransactionControlStatus& Computed() const { return _computed; }
  void GetExpected(HyxQelTransactionControlStatus& status) const { status = _expected; }
  void GetComputed(HyxQelTransactionControlStatus& status) const { status = _computed; }
  bool HasExpectation() const { return _expected != HyxQelTransactionControlStatus(); }
  bool HasComputed() const { return _computed != HyxQelTransactionControlStatus(); }

  // What AddExpectation and AddComputed do with a quantity that is set already.
  enum Merging : bool { KeepFormer = false, Overwrite = true };
  // Both take over the quantities that are set in the status, and answer whether any is set now.
  bool AddExpectation(const HyxQelTransactionControlStatus&, bool overwrites);
  bool AddComputed(const HyxQelTransactionControlStatus&, bool overwrites);
  void ResetExpectation() { _expected = {}; }

  // The configuration of the controlled run; null at first. The control holds a reference on it.
  HyxSoftwareConfiguration* GetSoftwareConfiguration() const { return _configuration.Get(); }
  void SetSoftwareConfiguration(HyxSoftwareConfiguration* configuration) { _configuration = HyxShared(configuration); }

  // Answers 1 when each expected quantity was computed and is not greater than expected, and 0 otherwise. With the mode
  // WithReport it also writes a line for each of them.
  enum VerdictMode : short { WithReport = 1, WithoutReport = 2 };
  int DetermineSuccess(HyxQelOutput&, short mode) const;

  // Replaces the expectation of the control by the default one. Answers false when there is none.
  static bool HasDefaultExpectation(HyxQelTransactionControl&);
  // Adds the expectation of the control to the default one. An empty expectation removes the default.
  static void SetDefaultExpectation(const HyxQelTransactionControl&);

  // Replaces the expectation of the control by that of the running scenario; what this leaves open is taken from the
  // default. Answers whether anything is expected.
  static bool IsScenarioUnderControl(HyxQelTransactionControl&);
  // Adds what the control has computed to the running scenario, which counts as run from then on. The verdict on the
  // scenario goes to the harness output, if the mode asks for a report.
  static void EndScenarioControl(const HyxQelTransactionControl&, short mode);

  // Reports the scenarios that never ran, and frees the scenarios and the default.
  static void CleanForExit();

  // Null when nothing is expected of any scenario. The library behind HyxGeoControl makes it with `new` when it is
  // asked for its default controls; it is deleted when the process ends.
  static HyxHashDicHyxQelTransactionControl* _AllScenarios;

private:
  static void InitDico();
  static HyxQelTransactionControl* FindRunningScenario();   // null when nothing is expected of it

  static HyxQelTransactionControl* _DefaultControl;   // null when there is no default
  static bool _initDone;

  HyxQelTransactionControlStatus _expected, _computed;
  HyxShared<HyxSoftwareConfiguration> _configuration;
};

// The controls of scenarios, by the name of the scenario. It owns them.
class HyxHashDicHyxQelTransactionControl : private HyxHashDico {
public:
  HyxHashDicHyxQelTransactionControl() = default;
  HyxHashDicHyxQelTransactionControl(const HyxHashDicHyxQelTransactionControl&) = delete;
  HyxHashDicHyxQelTransactionControl& operator=(const HyxHashDicHyxQelTransactionControl&) = delete;
  ~HyxHashDicHyxQelTransactionControl() { ApplyDelete(); }

  // Answers 1; or 0 when the scenario is there already, and then the control stays the caller's.
  int Insert(const HyxUnicodeString& scenario, HyxQelTransactionControl* control) {
    return HyxHashDico::Insert(scenario, control);
  }
  HyxQelTransactionControl* Locate(const HyxUnicodeString& scenario) const {
    return static_cast<HyxQelTransactionControl*>(HyxHashDico::Locate(scenario));
  }
  using HyxHashDico::CreateIterator;
  using HyxHashDico::ItemName;
  using HyxHashDico::Size;
  // Answers null behind the last control.
  HyxQelTransactionControl* operator[](HyxHashCodeIter i) const {
    return static_cast<HyxQelTransactionControl*>(HyxHashDico::operator[](i));
  }
  void ApplyDelete();   // deletes all controls
};

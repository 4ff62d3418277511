/*
 * Checks how a transaction control compares computed figures with expected ones, and how a factory
 * transaction finds its expectations, measures at its end and reports. Two tests run in processes
 * of their own, where Offer declares ControlLibrary; it sets the default expectation and two
 * scenarios, and makes the Measuring transactions. Such a test passes the number to measure
 * through Measuring::fatEdges and can read the order of the snapshots from Measuring::steps. The
 * other tests work directly on controls and on transactions made without that library.
 */
#include "HyxGeoControl.h"
#include "HyxQelFactoryTransaction.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Model.h"
#include <climits>

namespace {

typedef HyxQelTransactionControlStatus Status;
typedef HyxQelTransactionControl Control;

Status FatEdges(int count) { return {.mask = Status::FatEdges, .fatEdges = count}; }
Control Expecting(const Status& status) {
  Control control;
  control.AddExpectation(status, Control::Overwrite);
  return control;
}

// Measures as many fat edges as the test says, and raises an error for a negative number.
struct Measuring : HyxQelFactoryTransaction {
  template <class... A> explicit Measuring(A... arguments) : HyxQelFactoryTransaction(arguments...) {}
  // One digit for each snapshot, in the order of the calls. It is never cleared, so a second
  // transaction in the same process would add its digits to those of the first.
  static inline std::string steps;
  static inline int fatEdges = 0;

  void Snapshot(int step) override {
    // Noted before anything can throw, so a snapshot that raises an error leaves its digit too.
    steps += std::to_string(step);
    if (step == AtStart) return;
    // Raised before AddComputed, so the control is left without a computed figure and reports "no
    // output computation".
    if (fatEdges < 0) HyxQelnull();
    _control.AddComputed(FatEdges(fatEdges), Control::Overwrite);
  }
};

struct ControlLibrary : HyxGeoControl {
  HyxQelFactoryTransaction* DoCreateExtendedTransaction(HyxQelDocument* document, HyxGeoFactory* factory,
                                                        const Control& control, const HyxListPtrHyxIQelObject* first,
                                                        const HyxListPtrHyxIQelObject* second) override {
    // Without a factory there is no transaction. Otherwise the caller owns the new object, and the
    // tests put it into a unique_ptr.
    return factory ? new Measuring(document, factory, control, first, second) : nullptr;
  }
  void DoInitDefaultControl() override {
    // The scenarios below name just fat edges. The 5 given here therefore gives way to their 1,
    // while the 7 unused objects still hold under them.
    Control::SetDefaultExpectation(
        Expecting({.mask = Status::FatEdges | Status::UnusedObjects, .fatEdges = 5, .unusedObjects = 7}));
    Control::_AllScenarios = new HyxHashDicHyxQelTransactionControl;
    // Insert answers 1 for a name that is new. "running" is chosen by the tests, while "forgotten"
    // never is, so that the report at the end of the process has a useless scenario to name.
    for (const char* const scenario : {"running", "forgotten"})
      EXPECT_EQ(Control::_AllScenarios->Insert(scenario, new Control(Expecting(FatEdges(1)))), 1);
  }
};

void Offer() {
  HyxQelDynamic::Declare(HyxQelDynamic::HyxGeoControl, [] { new ControlLibrary; });
}

const std::initializer_list<WithVariables::Variable> underHarness = {{"Ybo_LOG_NAME", "running"},
                                                                     {"Ybo_HardTreatment", "HyxGeoControl"}};

}

TEST(TransactionControl, FailsWhereMoreIsComputedThanExpectedOrNothing) {
  // With all bits of the mask set, the fields left out count as computed zeros. In the case "all",
  // the input weight 1 thus fails against an expected 0, while 2 against 2, 3 against 3 and the
  // zeros succeed.
  const Status all{.mask = ~0u, .inputKnotsWeight = 1, .outputKnotsWeight = 2, .geometricalLeaks = 3};
  const struct {
    const char* name;
    Status expected, computed;
    // 1 unless an expected figure is exceeded or wasn't computed. An expectation that names no
    // figure gives 1, whatever was computed.
    int verdict;
    const char* report;
  } cases[] = {
      {"nothing expected", {}, all, 1, ""},
      {"only that there is a status", {.mask = Status::Present}, {}, 1, ""},
      {"as many", FatEdges(0), FatEdges(0), 1, "HyxGeoControl(Fat Edge(s)) : succeeded\n"},
      {"one more", FatEdges(0), FatEdges(1), 0,
       "HyxGeoControl(Fat Edge(s)) : failed >>KO<<  computed 1 greater than expected 0\n"},
      {"not computed",
       FatEdges(INT_MAX),
       {},
       0,
       "HyxGeoControl(Fat Edge(s)) : failed >>KO<<  no output computation \n"},
      {"all",
       {.mask = ~0u, .outputKnotsWeight = 2, .geometricalLeaks = 3},
       all,
       0,
       "HyxGeoControl(Input Knots Weight) : failed >>KO<<  computed 1 greater than expected 0\n"
       "HyxGeoControl(Ouput Knots Weight) : succeeded\nHyxGeoControl(Geometrical Leaks) : succeeded\n"
       "HyxGeoControl(Fat Edge(s)) : succeeded\nHyxGeoControl(Unused Object(s)) : succeeded\n"},
  };
  Capture report(HyxQelOutput::GetOut());
  for (const auto& test : cases) {
    Control control = Expecting(test.expected);
    // AddComputed tells whether there was something to add: a status with an empty mask gives
    // false.
    EXPECT_EQ(control.AddComputed(test.computed, Control::Overwrite), test.computed.mask != 0) << test.name;
    // Asked twice, first silently and then with a report. The verdict has to be the same, so
    // asking must not use up the figures.
    EXPECT_EQ(control.DetermineSuccess(HyxQelOutput::GetOut(), Control::WithoutReport), test.verdict) << test.name;
    EXPECT_EQ(report.Take(), "") << test.name;
    EXPECT_EQ(control.DetermineSuccess(HyxQelOutput::GetOut(), Control::WithReport), test.verdict) << test.name;
    EXPECT_EQ(report.Take(), test.report) << test.name;
  }
}

TEST(FactoryTransaction, ExpectsWhatItsCallerSaysThenItsScenarioThenTheDefault) {
  for (const char* const scenario : {"running", "unknown"}) {
    // Each scenario gets a process of its own, since the default expectation is static and is
    // cleared before the end.
    InNewProcess({{"Ybo_LOG_NAME", scenario}, {"Ybo_HardTreatment", "HyxGeoControl"}}, [&] {
      Offer();
      Model model;
      const bool isKnown = scenario == std::string("running");
      Control expected;
      // Copies the control out of the transaction, because the transaction ends with the call
      // while expected is looked at afterwards.
      const auto ask = [&](const Control* own) {
        const std::unique_ptr<HyxQelFactoryTransaction> work(HyxQelFactoryTransaction::Create(model.factory, own));
        work->GetControl(expected);
        return expected.Expected().fatEdges;
      };
      const Control own = Expecting(FatEdges(2));
      EXPECT_EQ(ask(&own), 2);
      // The scenario says 1. An unknown scenario has no entry, which leaves the 5 of the default.
      EXPECT_EQ(ask(nullptr), isKnown ? 1 : 5);
      // Looks at the control of the last call, the one without an expectation of the caller. The 7
      // can come from the default alone, so expectations are merged figure by figure.
      EXPECT_EQ(expected.Expected().unusedObjects, 7);

      // Has to follow the calls of ask, which need the default. After it, expected has no
      // expectation left, although it held 7 unused objects before.
      Control::SetDefaultExpectation({});
      EXPECT_FALSE(Control::HasDefaultExpectation(expected));
      EXPECT_FALSE(expected.HasExpectation());
      EXPECT_EQ(Control::IsScenarioUnderControl(expected), isKnown);
    });
  }
}

TEST(FactoryTransaction, ReportsItsEndAndCountsItsScenarioAsRun) {
  const std::string fatEdges = "HyxGeoControl(Fat Edge(s)) : ", unused = "HyxGeoControl(Unused Object(s)) : ";
  const std::string noUnused = unused + "failed >>KO<<  no output computation \n";
  const struct {
    const char* name;
    // A negative number makes Measuring raise an error at the end of the transaction.
    int measured;
    bool succeeds;
    std::string report;
    // What FinishOKAY answers: an error while measuring counts as 1, but too many fat edges are
    // merely reported and leave it 0.
    int failures;
  } cases[] = {{"success", 1, true, fatEdges + "succeeded\n", 0},
               {"too many fat edges", 2, true, fatEdges + "failed >>KO<<  computed 2 greater than expected 1\n", 0},
               {"error while measuring", -1, true,
                "<** HyxQelFactoryTransaction Failure : \"Error Thrown during FinishOKAY().\"\n" + fatEdges +
                    "failed >>KO<<  no output computation \n"
                    "<**HyxQelFactoryTransaction 1 anomalie(s) detected during controls.\n",
                1},
               {"failure", 1, false, "", 0},
               {"failure, and an error while measuring", -1, false,
                "<** HyxQelFactoryTransaction Failure : \"Error Thrown during Clean().\"\n", 1}};
  for (const auto& test : cases) {
    InNewProcess(underHarness, [&] {
      Offer();
      // Never deleted, so the exit handler can still read it. It is static because a handler for
      // atexit cannot capture anything.
      static Capture& report = *new Capture(HyxQelOutput::GetYbo());
      std::atexit([] {   // runs after the library's own report, which is asked for later
        const std::string text = report.Take();
        // An expectation that fails this late could no longer change the exit status, and exit
        // must not be called again from a handler. "running" is missing from the text because
        // Create looked it up.
        if (text != "<** HyxGeoControl : Useless scenario \"forgotten\"\n") std::_Exit(2);
      });
      Model model;
      const std::unique_ptr<HyxQelFactoryTransaction> work(HyxQelFactoryTransaction::Create(model.factory, nullptr));
      EXPECT_EQ(HyxQelTransaction::TrueSearch(HyxQelTransaction::FactoryWork), work.get());
      // Can be set after Create, since the snapshot at the start doesn't read it.
      Measuring::fatEdges = test.measured;
      if (test.succeeds) {
        HyxListPtrHyxIQelObject outputs;
        outputs.Append(model.Point());
        Control control;
        EXPECT_EQ(work->FinishOKAY(&outputs, &control), test.failures) << test.name;
        EXPECT_EQ(control.Expected().fatEdges, 1) << test.name;
        EXPECT_EQ(HyxQelTransaction::TrueSearch(HyxQelTransaction::FactoryWork), nullptr) << test.name;
        EXPECT_EQ(report.Take(), test.report) << test.name;
        // A transaction ends once. The refused second call takes no snapshot either, as the steps
        // below show.
        EXPECT_EQ(ErrorOf([&] { work->FinishOKAY(&outputs, nullptr); }), "HyxFatalError");
      } else {
        work->FinishKO(nullptr);
        EXPECT_EQ(report.Take(), test.report) << test.name;
      }
      // 0 is the start, 1 the end after a success and 2 the end after a failure.
      EXPECT_EQ(Measuring::steps, test.succeeds ? "01" : "02") << test.name;
    });
  }
}

TEST(FactoryTransaction, WithoutExpectationsNeedsOnlyAFactory) {
  Model model;
  HyxListPtrHyxIQelObject none, objects, withNull;
  withNull.Append(nullptr);
  objects.Append(model.Point());
  const auto on = [](const HyxListPtrHyxIQelObject* first, const HyxListPtrHyxIQelObject* second) {
    return std::unique_ptr<HyxQelFactoryTransaction>(HyxQelFactoryTransaction::Create(first, second, nullptr));
  };
  // The factory is found through the objects. An empty list has none to ask, so the second list is
  // tried, but a null object in the first list ends the search even though the second one holds a
  // point.
  EXPECT_FALSE(on(nullptr, &none));
  EXPECT_FALSE(on(&withNull, &objects));
  EXPECT_TRUE(on(&none, &objects));
  EXPECT_EQ(HyxQelFactoryTransaction::Create(static_cast<HyxGeoFactory*>(nullptr), nullptr), nullptr);
  // Not the address of a document, so Create has to answer null without reading through it.
  HyxQelDocument* const document = reinterpret_cast<HyxQelDocument*>(8);
  EXPECT_EQ(HyxQelFactoryTransaction::Create(document, nullptr), nullptr);

  Capture report(HyxQelOutput::GetYbo());
  const auto work = on(&objects, nullptr);
  const Control own = Expecting(FatEdges(0));
  EXPECT_EQ(work->FinishOKAY(&objects, nullptr), 0);
  EXPECT_EQ(report.Take(), "");
}

#include "HyxQelTransactionControl.h"
#include "HyxGeoControl.h"
#include "HyxMathDebug.h"
#include "HyxQelOutput.h"
#include "HyxWobMEM_AtExit.h"
#include <utility>

constinit HyxHashDicHyxQelTransactionControl* HyxQelTransactionControl::_AllScenarios = nullptr;
constinit HyxQelTransactionControl* HyxQelTransactionControl::_DefaultControl = nullptr;
constinit bool HyxQelTransactionControl::_initDone = false;

namespace {

typedef HyxQelTransactionControlStatus Status;

// The quantities with a value, in the order of the report. "Ouput" is what readers of the report look for.
constexpr struct {
  Status::Quantity bit;
  int Status::*value;
  const char* label;
} quantities[] = {{Status::InputKnotsWeight, &Status::inputKnotsWeight, "HyxGeoControl(Input Knots Weight) : "},
                  {Status::OutputKnotsWeight, &Status::outputKnotsWeight, "HyxGeoControl(Ouput Knots Weight) : "},
                  {Status::GeometricalLeaks, &Status::geometricalLeaks, "HyxGeoControl(Geometrical Leaks) : "},
                  {Status::FatEdges, &Status::fatEdges, "HyxGeoControl(Fat Edge(s)) : "},
                  {Status::UnusedObjects, &Status::unusedObjects, "HyxGeoControl(Unused Object(s)) : "}};

void Merge(const Status& added, bool overwrites, Status& merged) {
  for (const auto& quantity : quantities) {
    if (!(added.mask & quantity.bit)) continue;
    if (overwrites || !(merged.mask & quantity.bit)) merged.*quantity.value = added.*quantity.value;
    merged.mask |= quantity.bit;
  }
  merged.mask |= added.mask & Status::Present;
}

}

bool HyxQelTransactionControl::AddExpectation(const Status& status, bool overwrites) {
  Merge(status, overwrites, _expected);
  return HasExpectation();
}

bool HyxQelTransactionControl::AddComputed(const Status& status, bool overwrites) {
  Merge(status, overwrites, _computed);
  return HasComputed();
}

int HyxQelTransactionControl::DetermineSuccess(HyxQelOutput& output, short mode) const {
  int hasSucceeded = 1;
  for (const auto& [bit, value, label] : quantities) {
    if (!(_expected.mask & bit)) continue;
    const bool isComputed = _computed.mask & bit;
    const bool passes = isComputed && _computed.*value <= _expected.*value;
    if (!passes) hasSucceeded = 0;
    if (mode != WithReport) continue;
    output << label << (passes ? "succeeded" : "failed >>KO<< ");
    if (!isComputed) output << " no output computation ";
    else if (!passes) output << " computed " << _computed.*value << " greater than expected " << _expected.*value;
    output << "\n";
  }
  return hasSucceeded;
}

bool HyxQelTransactionControl::HasDefaultExpectation(HyxQelTransactionControl& control) {
  InitDico();
  control.ResetExpectation();
  return _DefaultControl && control.AddExpectation(_DefaultControl->_expected, Overwrite);
}

void HyxQelTransactionControl::SetDefaultExpectation(const HyxQelTransactionControl& control) {
  InitDico();
  if (!control.HasExpectation()) {
    delete std::exchange(_DefaultControl, nullptr);
    return;
  }
  if (!_DefaultControl) _DefaultControl = new HyxQelTransactionControl;
  _DefaultControl->AddExpectation(control._expected, Overwrite);
}

bool HyxQelTransactionControl::IsScenarioUnderControl(HyxQelTransactionControl& control) {
  HasDefaultExpectation(control);
  if (const auto* const scenario = FindRunningScenario()) control.AddExpectation(scenario->_expected, Overwrite);
  return control.HasExpectation();
}

void HyxQelTransactionControl::EndScenarioControl(const HyxQelTransactionControl& control, short mode) {
  HyxQelTransactionControl* const scenario = FindRunningScenario();
  if (!scenario) return;
  scenario->AddComputed(control._computed, Overwrite);
  scenario->_computed.mask |= Status::Present;
  scenario->DetermineSuccess(HyxQelOutput::GetYbo(), mode);
}

void HyxQelTransactionControl::InitDico() {
  if (std::exchange(_initDone, true)) return;
  HyxGeoControl::InitDefaultControl();
  // The library's own clean-up would come too late for the report: the stream behind the harness output may be gone.
  if (_AllScenarios) {
    HyxWobMEM_AtExit([] {
      CleanForExit();
      return 0;
    });
  }
}

HyxQelTransactionControl* HyxQelTransactionControl::FindRunningScenario() {
  const char* const name = HyxQelIsUnderYbo::GetYboName();
  return _AllScenarios && name ? _AllScenarios->Locate(name) : nullptr;
}

void HyxQelTransactionControl::CleanForExit() {
  if (_AllScenarios) {
    HyxQelOutput& output = HyxQelOutput::GetYbo();
    for (HyxHashCodeIter i = _AllScenarios->CreateIterator(); const auto* const scenario = (*_AllScenarios)[i]; ++i) {
      if (scenario->HasComputed()) continue;
      output << "<** HyxGeoControl : Useless scenario ";
      const HyxUnicodeString& name = _AllScenarios->ItemName(i);
      if (name != HyxUnicodeString()) output << "\"" << name << "\"";
      output << "\n";
    }
  }
  delete std::exchange(_AllScenarios, nullptr);
  delete std::exchange(_DefaultControl, nullptr);
}

void HyxHashDicHyxQelTransactionControl::ApplyDelete() {
  for (HyxHashCodeIter i = CreateIterator(); const auto* const control = (*this)[i]; ++i) delete control;
  RemoveAll();
}

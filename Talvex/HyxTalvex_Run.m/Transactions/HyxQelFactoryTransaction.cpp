#include "HyxQelFactoryTransaction.h"
#include "HyxError.h"
#include "HyxGeoControl.h"
#include "HyxGeoFactory.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"

namespace {

HyxQelTransactionControl CopyOrDefault(const HyxQelTransactionControl* control) {
  return control ? *control : HyxQelTransactionControl();
}

bool IsEmpty(const HyxListPtrHyxIQelObject* objects) { return !objects || objects->Size() == 0; }

std::vector<HyxKept<HyxIQelObject>> KeepAll(const HyxListPtrHyxIQelObject* objects) {
  std::vector<HyxKept<HyxIQelObject>> kept;
  if (IsEmpty(objects)) return kept;
  for (HyxIQelObject* const object : *objects)
    if (object) kept.push_back(HyxKeep(object));
  return kept;
}

}

HyxQelFactoryTransaction::HyxQelFactoryTransaction(HyxQelDocument* document, HyxGeoFactory* factory,
                                                   const HyxQelTransactionControl& control,
                                                   const HyxListPtrHyxIQelObject* first,
                                                   const HyxListPtrHyxIQelObject* second)
    : HyxQelTransaction(FactoryWork), _factory(HyxKeep(&HyxRequired(factory))), _document(document),
      _firstObjects(KeepAll(first)), _secondObjects(KeepAll(second)), _hasObjectLists(first || second),
      _control(control) {}

HyxQelFactoryTransaction* HyxQelFactoryTransaction::Create(HyxGeoFactory* factory,
                                                           const HyxQelTransactionControl* control) {
  if (!factory) return nullptr;
  HyxQelTransactionControl expected = CopyOrDefault(control);
  return Create(nullptr, factory, expected, nullptr, nullptr);
}

HyxQelFactoryTransaction* HyxQelFactoryTransaction::Create(const HyxListPtrHyxIQelObject* first,
                                                           const HyxListPtrHyxIQelObject* second,
                                                           const HyxQelTransactionControl* control) {
  const HyxListPtrHyxIQelObject* const objects = IsEmpty(first) ? second : first;
  const HyxIQelObject* const object = IsEmpty(objects) ? nullptr : (*objects)[1];
  HyxGeoFactory* const factory = object ? object->GetContainer(/*throwIfNone=*/0, HyxQelExplicit) : nullptr;
  if (!factory) return nullptr;
  HyxQelTransactionControl expected = CopyOrDefault(control);
  return Create(nullptr, factory, expected, first, second);
}

HyxQelFactoryTransaction* HyxQelFactoryTransaction::Create(HyxQelDocument* document,
                                                           const HyxQelTransactionControl* control) {
  if (!document) return nullptr;
  HyxQelTransactionControl expected = CopyOrDefault(control);
  return Create(document, nullptr, expected, nullptr, nullptr);
}

HyxQelFactoryTransaction* HyxQelFactoryTransaction::Create(HyxQelDocument* document, HyxGeoFactory* factory,
                                                           HyxQelTransactionControl& control,
                                                           const HyxListPtrHyxIQelObject* first,
                                                           const HyxListPtrHyxIQelObject* second) {
  HyxQelTransactionControl ofScenario;
  const bool isScenarioUnderControl = HyxQelTransactionControl::IsScenarioUnderControl(ofScenario);
  if (isScenarioUnderControl) control.AddExpectation(ofScenario.Expected(), HyxQelTransactionControl::KeepFormer);

  std::unique_ptr<HyxQelFactoryTransaction> transaction;
  if (control.HasExpectation() || !factory)
    transaction.reset(HyxGeoControl::CreateExtendedTransaction(document, factory, control, first, second));
  if (!transaction && !factory) return nullptr;
  if (!transaction) transaction.reset(new HyxQelFactoryTransaction(document, factory, control, first, second));
  transaction->_isScenarioUnderControl = isScenarioUnderControl;
  transaction->Snapshot(AtStart);
  return transaction.release();
}

int HyxQelFactoryTransaction::FinishOKAY(const HyxListPtrHyxIQelObject* outputs, HyxQelTransactionControl* control) {
  if (!IsEmpty(outputs)) {
    if (!_outputs.empty()) HyxQelnull();
    _outputs = KeepAll(outputs);
  }
  TakeSnapshot(AtSuccess, "Error Thrown during FinishOKAY().");
  Clean();
  if (_isScenarioUnderControl)
    HyxQelTransactionControl::EndScenarioControl(_control, HyxQelTransactionControl::WithReport);
  if (_failureCount > 0) {
    HyxQelOutput::GetYbo() << "<**HyxQelFactoryTransaction " << _failureCount
                           << " anomalie(s) detected during controls."
                           << "\n";
  }
  if (control) *control = _control;
  return _failureCount;
}

void HyxQelFactoryTransaction::FinishKO(const HyxError*) {
  TakeSnapshot(AtFailure, "Error Thrown during Clean().");
  if (_isScenarioUnderControl)
    HyxQelTransactionControl::EndScenarioControl(_control, HyxQelTransactionControl::WithoutReport);
}

void HyxQelFactoryTransaction::TakeSnapshot(Step step, const char* failure) {
  HyxError* error = HyxErrorRaisedBy([&] { Snapshot(step); });
  if (!error) return;
  HyxError::Flush(error);
  SomeControlFailed(failure);
}

void HyxQelFactoryTransaction::SomeControlFailed(const char* text) {
  HyxQelOutput::GetYbo() << "<** HyxQelFactoryTransaction Failure : \"" << text << "\"\n";
  ++_failureCount;
}

#pragma once
#include "HyxKept.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelTransaction.h"
#include "HyxQelTransactionControl.h"
#include <vector>

class HyxError;
class HyxGeoFactory;
class HyxIQelObject;
class HyxQelDocument;

// Frames one piece of modelling work on a factory, so that its results can be measured and compared with what is
// expected of them:
//
//   const std::unique_ptr<HyxQelFactoryTransaction> work(HyxQelFactoryTransaction::Create(factory, &control));
//   ... create and change geometry
//   work->FinishOKAY(&results, &control);   // or FinishKO, when the work has failed
//
// The library behind the bridge HyxGeoControl does the measuring, in a class derived from this one. It is asked where
// the caller, the running scenario of the test harness or the default expects anything. Otherwise, and without that
// library, a transaction measures nothing.
class HyxQelFactoryTransaction : public HyxQelTransaction {
public:
  HyxDeclareClassPool(HyxQelFactoryTransaction, 2, hyxqelPoolTEMP)

  // Each Create answers a transaction that the caller deletes. The control says what the caller expects, which holds
  // over other expectations; null expects nothing.
  //
  // Answers null for a null factory.
  static HyxQelFactoryTransaction* Create(HyxGeoFactory*, const HyxQelTransactionControl*);
  // Works on the factory of the first object, and notes the objects of both lists. Either list may be null. Answers
  // null when both are empty, or when the first object is null or has been removed.
  static HyxQelFactoryTransaction* Create(const HyxListPtrHyxIQelObject* first, const HyxListPtrHyxIQelObject* second,
                                          const HyxQelTransactionControl*);
  // Answers null when nobody measures what is done to a document.
  static HyxQelFactoryTransaction* Create(HyxQelDocument*, const HyxQelTransactionControl*);

  // Ends the work as a success, and answers the number of controls that have failed. An error raised while the results
  // are measured counts as one, and goes no further. The failures and the verdict on the running scenario are written
  // on the harness output. `control` receives what was expected and computed. Both arguments may be null; to give
  // outputs a second time is fatal.
  int FinishOKAY(const HyxListPtrHyxIQelObject* outputs, HyxQelTransactionControl* control);
  // Ends the work as a failure. The running scenario counts as run, without a verdict. The error may be null.
  void FinishKO(const HyxError*);

  void GetControl(HyxQelTransactionControl& control) const { control = _control; }

protected:
  typedef std::vector<HyxKept<HyxIQelObject>> Objects;

  // A null factory is fatal. The document and the lists may be null.
  HyxQelFactoryTransaction(HyxQelDocument*, HyxGeoFactory*, const HyxQelTransactionControl&,
                           const HyxListPtrHyxIQelObject* first, const HyxListPtrHyxIQelObject* second);
  // The control also receives what the running scenario expects beyond it.
  static HyxQelFactoryTransaction* Create(HyxQelDocument*, HyxGeoFactory*, HyxQelTransactionControl&,
                                          const HyxListPtrHyxIQelObject* first, const HyxListPtrHyxIQelObject* second);

  // Measures the factory at each step. The one at a successful end adds what it finds to _control.
  enum Step { AtStart = 0, AtSuccess = 1, AtFailure = 2 };
  virtual void Snapshot(int /*step*/) {}
  // Writes the text on the harness output, and counts a failed control.
  void SomeControlFailed(const char* text);

  const HyxKept<HyxGeoFactory> _factory;
  HyxQelDocument* const _document;   // not owned
  Objects _firstObjects, _secondObjects, _outputs;
  const bool _hasObjectLists;   // whether a list was given, even an empty one
  HyxQelTransactionControl _control;

private:
  void TakeSnapshot(Step, const char* failure);

  bool _isScenarioUnderControl = false;
  int _failureCount = 0;
};

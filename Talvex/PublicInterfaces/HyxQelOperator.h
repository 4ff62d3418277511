#pragma once
#include "HyxBaseUnknown.h"
#include "HyxKept.h"
#include "HyxQelVirtual.h"

class HyxError;
class HyxExtGeoOperator;
class HyxExtQelReplay;
class HyxGeoFactory;
class HyxQelOutput;
class HyxQelStream;
class HyxSoftwareConfiguration;
class HyxString;
class HyxTolerance;
class HyxTopCheckJournal;
class HyxTopOperator;
class HyxechAttribute;
class HyxechSet;

// Whether an operator warns of what it could do only in part.
enum HyxQelWarning {
  HyxQelWarningOn = 701,
  HyxQelWarningOff = 702,           // at first
  HyxQelWarningAdvancedMode = 703   // also says what the warning is about
};

// Base of all modelling operators. To write one, derive from it, take the inputs by operations of your own, and
// override RunOperator. To use one, make it on a factory, give it its inputs, and call Run, as often as you like:
//
//   class SplitCurve : public HyxQelOperator { ... int RunOperator() override; };
//
//   SplitCurve split(factory, curve);
//   split.Run();
//
// An operator may run others. An error that RunOperator raises reaches the caller of Run, and the next run starts
// afresh. What the operator has changed in the model until then stays changed. After HyxQelThreadManager::SetMode(1),
// several threads may run operators at once, each in factories of its own.
//
// What an operator rarely needs is in its extension (HyxExtGeoOperator.h). There it also tells its progress, and asks
// whether it must stop.
class HyxQelOperator : public HyxQelVirtual {
public:
  // How an operator judges its inputs or outputs, by severity.
  enum HyxCheckDiagnostic { CheckOK = 0, CheckWarning = 1, CheckError = 2 };

  const HyxQelVirtualMetaClass& GetMetaClass() const override { return StaticMetaClass(); }
  static const HyxQelVirtualMetaClass& StaticMetaClass();
  static const HyxQelVirtualMetaClass& HyxQelOperator_MetaClass() { return StaticMetaClass(); }
  ~HyxQelOperator() override;
  HyxQelOperator(const HyxQelOperator&) = delete;
  HyxQelOperator& operator=(const HyxQelOperator&) = delete;

  // Runs the operator, and answers what RunOperator answers.
  virtual int Run();

  // The name of the operator, as traces and measures show it; null when it has none.
  virtual const HyxString* GetOperatorId();
  void SetOperatorId(HyxString);

  // The function is told of the progress, as work done and work in all, and answers true to stop the run. That ends Run
  // with an error whose message id is "MathInterruptedOperator_ERR_110".
  virtual void EnableInterrupt(bool (*function)(int done, int total));

  // The configuration whose level the run follows; null when the operator has none.
  virtual HyxSoftwareConfiguration* GetSoftwareConfiguration() const;

  // The factory that the operator works in, which it keeps a reference on. It may be null.
  HyxGeoFactory* GetFactory() const { return _factory.get(); }
  void DefineFactory(HyxGeoFactory*);

  // What topological operators have beyond others. These come from other libraries.
  virtual HyxTopOperator* IsTopological() { return nullptr; }
  virtual bool IsAHyxTopOperator() { return false; }   // whether its runs count as topological
  virtual void WriteTopOutput(HyxQelStream&) {}
  virtual HyxTopCheckJournal* ReadTopOutput(HyxQelStream&) { return nullptr; }
  virtual void DumpTopOutput(HyxTopCheckJournal*, HyxQelOutput&) {}
  virtual bool ValidateTopOutput(HyxTopCheckJournal*, HyxQelOutput&) { return false; }

  // What an operator overrides so that its runs can be described, recorded and compared. The three operations that take
  // a stream and an output read a recorded result from the stream.
  virtual void Dump(HyxQelOutput&);   // describes the operator and its inputs
  virtual HyxCheckDiagnostic CheckInput(HyxQelOutput&) { return CheckOK; }
  virtual void WriteInput(HyxQelStream&) {}
  virtual void DumpOutput(HyxQelStream&, HyxQelOutput&, int) {}
  virtual void DumpOutput(HyxQelOutput&);   // tells how the last run ended
  virtual HyxCheckDiagnostic CheckOutput(HyxQelOutput&) { return CheckOK; }
  virtual void WriteOutput(HyxQelStream&) {}
  virtual bool ValidateOutput(HyxQelStream&, HyxQelOutput&, int) { return true; }

  // Bits of the first argument of DumpObjects.
  enum DumpedParts : unsigned { InputPart = 1, OutputPart = 2 };
  // Stores descriptions of the operator (Dump) and of its last run (DumpOutput) as texts on the attribute. Answers 0,
  // or E_FAIL when the attribute is null.
  virtual long DumpObjects(unsigned parts, HyxechAttribute*, HyxechSet*);

  // Called when this operator takes over the settings of another one, for what only a topological operator has.
  virtual void CopyTopOperatorDataPreRunFrom(const HyxQelOperator*) {}
  virtual void CopyTopOperatorDataPostRunFrom(const HyxQelOperator*) {}
  // Take over the warning mode of another operator, before or after a run. The first also makes the progress of this
  // operator a part of the other's. Null is fatal.
  void CopyBaseClassDataPreRunFrom(const HyxQelOperator*);
  void CopyBaseClassDataPostRunFrom(const HyxQelOperator*);

  // The extension has all that an operator rarely needs. It is made when `create` is true and there is none yet.
  HyxExtGeoOperator* GetExtensible(bool create) const;

  short GetNumberOfReplay();   // how often the operator has run, modulo 32
  // Two marks that an operator leaves for its callers: 1 when all is well, as at first, or 0.
  void GetResultStatus(short& first, short& second) const;
  void SetResultStatus(short first, short second);
  unsigned GetSessionIdentifier();   // a number in this process, which grows with every run
  HyxQelWarning GetWarningMode();
  // A mode that warns is left only through HyxQelWarningOff: the other one is ignored.
  void SetWarningMode(HyxQelWarning);

protected:
  // Both may be null. The operator takes over the creator's reference on the extension.
  explicit HyxQelOperator(HyxGeoFactory* = nullptr, HyxExtGeoOperator* = nullptr);

  // Answers the replay object of this run with the versions of its record, or null when the operator can't be recorded.
  virtual HyxExtQelReplay* IsRecordable(short& version, short& subVersion);
  virtual bool IsOju() { return false; }       // whether it belongs to the public programming interface
  virtual bool IsNotAppli() { return true; }   // false for an operator of an application
  virtual int RunOperator();                   // the operator's own work
  virtual int RunExactOperator();
  virtual int RunPolyOperator();

  // Run calls these around the work to record it, and so does an operator that has a Run of its own. The first writes
  // the inputs into a record, and answers whether there is one. The other completes it with the results or the error,
  // which may be null. The mode is the answer of HyxQelReplayRecord::IsRecording; HyxGeoDebug.h tells of the others.
  bool BeforeAction(HyxExtQelReplay*&, HyxQelStream*&, unsigned long long& position, unsigned short& level,
                    short& version, short& subVersion, short mode);
  void AfterAction(HyxExtQelReplay*&, HyxQelStream*&, unsigned long long& position, unsigned short& level,
                   short& version, short& subVersion, short mode, HyxError*);
  // The same after a run without an error. Then it is fatal while the setting HyxQelReplay_EmptyJournal is on, which
  // says that the journals of runs are invalid.
  void AfterAction(HyxExtQelReplay*&, HyxQelStream*&, unsigned long long& position, unsigned short& level,
                   short& version, short& subVersion, short mode);

  HyxExtGeoOperator* RequireExtensible() const;
  const HyxTolerance& GetTolerance() const { return GetToleranceObject(); }
  const HyxTolerance& GetToleranceObject() const;   // of the factory, or the default one without a factory

private:
  friend HyxExtGeoOperator;
  friend HyxExtQelReplay;
  class RunInProgress;
  class RunRecord;
  static bool IsAnyRunning();

  void Attach(HyxExtGeoOperator*) const;   // to an operator that has no extension yet

  HyxKept<HyxGeoFactory> _factory;
  mutable HyxExtGeoOperator* _extension = nullptr;
};

// Raises the current diagnostic to the new one if that is more severe.
void UpgradeCheckDiagnostic(HyxQelOperator::HyxCheckDiagnostic& current, HyxQelOperator::HyxCheckDiagnostic);

// Measures the outermost runs of operators. The mode is 1 to print a line for each run, -1 to print details, -2 to
// print them without elapsed times, or another value to print nothing. Stop answers milliseconds: those spent in
// operators, and those since the start.
extern "C" void HyxQelOperator_Timer_Start(int mode);
extern "C" void HyxQelOperator_Timer_Stop(double& operatorCpu, int& operatorElapsed, double& totalCpu,
                                          int& totalElapsed);

// A flag for other libraries, which this one only hands back.
extern int _HyxQelOperatorDebugGlobalShunt;
extern "C" int HyxGetQelOperatorDebugGlobalShunt(const int* flag);

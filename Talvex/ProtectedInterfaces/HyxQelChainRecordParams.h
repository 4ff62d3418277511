#pragma once
#include <atomic>

class HyxQelOperator;

// Whether the kernel's other libraries record whole chains of operators, how deep, and where. A developer says so in
// the setting HyxQelChain:
//
//   HyxQelDebug=1 HyxQelChain=1,Name=Run7,Home=/tmp/records program
//
// The setting is read when one of the values is first needed. They belong to the process, and change only while no
// thread runs operators. A text is null while it is not set. The setters copy theirs.
class HyxQelChainRecordParams {
public:
  enum Mode : int { Inactive = 0, Active = 2 };
  static Mode GetMode() { return Initialised(_IsRecording); }
  static Mode IsRecording(HyxQelOperator*) { return GetMode(); }   // the same for all operators
  // After a mode of Inactive, the setting is read again when a value is needed.
  static void SetMode(Mode);

  static int GetDepthToRecord() { return Initialised(_Depth); }   // 1 at first
  static void SetDepthToRecord(int depth) { _Depth = depth; }
  static const char* GetRecordDirectory() { return Initialised(_RecordDirectory); }
  static void SetRecordDirectory(const char* folder);   // does nothing when there is a folder already
  static const char* GetRecordName() { return Initialised(_Name); }

  // Reads a text such as "1,Name=Run7". A field that is wrong is reported on HyxQelOutput::GetYbo while a harness
  // listens there, and otherwise on GetErr. The others hold.
  static void Chain(const char* options);

  // Only a development run that asks for it may record chains, and no test of speed.
  static bool _IsAuthorized();

private:
  static void InitIsRequired();
  template <class T> static const T& Initialised(const T& value) {
    if (!std::atomic_ref(_IsInitialised).load(std::memory_order_acquire)) InitIsRequired();
    return value;
  }

  static short _IsInitialised;
  static Mode _IsRecording;
  static int _Depth;
  static const char *_RecordDirectory, *_Name;
};

#pragma once
#include "HyxGuards.h"
#include "HyxQelOutput.h"
#include <atomic>
#include <string>
#include <vector>

// What the settings HyxQelReplay and HyxQelChain have in common. Each is a text such as "2,Home=/tmp/records".

// Reads settings if they aren't read yet, which the mark tells. Other threads that need them meanwhile wait, and `read`
// may use them already.
template <class Read> void HyxReadOnce(short& isRead, Read read) {
  static constinit HyxQelMutex mutex;
  static constinit bool isBeingRead = false;
  const std::lock_guard lock(mutex);
  if (isRead || isBeingRead) return;
  const HyxScopedValue now(isBeingRead, true);
  read();
  std::atomic_ref(isRead).store(1, std::memory_order_release);
}

struct HyxRecordOption {
  std::string name, value;   // the value is empty without '='

  bool Is(const char* keyword) const;   // in capital or small letters
};

// Answers the fields of the text. One that is longer has none.
constexpr size_t HyxLongestRecordOptions = 1024;
std::vector<HyxRecordOption> HyxRecordOptionsOf(const char* text);

// Mistakes in such a text are told to the test harness while one listens, and otherwise to the user, as errors.
inline bool HyxIsHarnessListening() { return HyxQelOutput::GetYbo().IsActive(); }
inline HyxQelOutput& HyxMistakesOutput() {
  return HyxIsHarnessListening() ? HyxQelOutput::GetYbo() : HyxQelOutput::GetErr();
}
void HyxReportWrongOption(const char* variable, const char* text, const HyxRecordOption&);

// Both replace a text by a copy, which the settings own. An empty text is kept as null, and so is a folder that can't
// be read.
void HyxReplaceText(const char*& text, const char* wanted);
void HyxReplaceFolder(const char*& folder, const char* wanted);

constexpr const char* HyxDefaultRecordFolder = "E:\\tmp";
// Takes the folder for output of the test harness, or else the default one, unless there is a folder already.
void HyxRequireRecordFolder(const char*& folder);

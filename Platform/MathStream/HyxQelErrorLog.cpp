#include "HyxQelErrorLog.h"
#include "HyxPerThread.h"
#include "HyxQelOutput.h"

HyxQelErrorLog* HyxQelErrorLog::Get() {
  static HyxPerThread<HyxQelErrorLog> log;
  return &*log;
}

void HyxQelErrorLog::Open() {
  HyxQelErrorLog* const log = Get();
  if (log->_depth == 0) log->_texts.clear();
  ++log->_depth;
}

void HyxQelErrorLog::Close() {
  HyxQelErrorLog* const log = Get();
  if (log->_depth > 0) --log->_depth;
}

void HyxQelErrorLog::Add(const char* text) {
  if (_depth > 0) _texts.emplace_back(text);
}

void HyxQelErrorLog::Print(HyxQelOutput& output) const {
  for (const HyxUnicodeString& text : _texts) output << text << "\n";
}

static HyxUnicodeString& LoadError() {
  static HyxPerThread<HyxUnicodeString> text;
  return *text;
}
void HyxQelExplicitErrorLoad::SetLoadError(const HyxUnicodeString& text) { LoadError() = text; }
const HyxUnicodeString& HyxQelExplicitErrorLoad::GetLoadError() { return LoadError(); }

int HyxVd_MEMORY::_HyxQelTare = 0;
int HyxVd_MEMORY::_CheckUpThrow = 0;

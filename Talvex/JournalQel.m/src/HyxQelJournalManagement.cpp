/*
 * Keeps the static settings for journal output and writes a session line for debugging.
 */
#include "HyxQelJournalManagement.h"
#include "HyxQelOutput.h"

unsigned char HyxQelJournalManagement::_JournalMappingSession = 0;
unsigned char HyxQelJournalManagement::_HTML_OUTPUT = 0;
const char* HyxQelJournalManagement::_pHTML_endl = "";

// Flag and line end must change together, so switch the output through this method.
void HyxQelJournalManagement::SetHTMLOutput(unsigned char on) {
  _HTML_OUTPUT = on;
  _pHTML_endl = on ? "<br>" : "";
}

void HyxQelJournalManagement::DumpTracesDebug(const char* text, unsigned id) {
  HyxQelOutput::GetOut() << "\n" << text << " : _SessionId = " << id << "\n\n";
}

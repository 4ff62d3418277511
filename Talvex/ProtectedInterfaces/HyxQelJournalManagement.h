#pragma once
#include "HyxQelVirtual.h"
#include "HyxSettings.h"

// The switches of all journals of the process.
class HyxQelJournalManagement : public HyxQelVirtual {
public:
  // In a mapping session, a modification of an object into itself stays one. Otherwise it is reported as a Keep.
  static void StartJournalMappingSession() { _JournalMappingSession = 1; }
  static void EndJournalMappingSession() { _JournalMappingSession = 0; }
  static unsigned char _JournalMappingSession;

  // With 1, dumps are written for an HTML page: each line ends with "<br>".
  static void SetHTMLOutput(unsigned char on);
  static unsigned char _HTML_OUTPUT;
  static const char* _pHTML_endl;   // what dumps write before each line end

  // What the standard trace output gets while debugging is available: each report and compaction, the graph of each
  // compaction, and the journal before and after it. They start as the settings HyxQelJournalTraces,
  // HyxQelJournalGraphTraces and HyxQelJournalTassTraces say.
  static constexpr HyxTrace& _HyxQelJournalTraceOn = HyxTraces::HyxQelJTraces;
  static constexpr HyxTrace& _HyxQelJournalGraphTraceOn = HyxTraces::HyxQelJGraph;
  static int _HyxQelJournalTassTraceOn;

  // Writes a text, which may be null, and a number on the standard trace output.
  static void DumpTracesDebug(const char* text, unsigned id);
};

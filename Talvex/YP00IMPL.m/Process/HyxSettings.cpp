/*
 * Reads the settings of the process from environment variables and puts them into force.
 * FromEnvironment only fills a value, choosing the overload of Take by the type of each setting.
 * Nothing changes for the rest of the program until Install stores that value and copies parts of
 * it into separate flags and traces.
 */
#include "HyxSettings.h"
#include "HyxGetEnv.h"
#include "HyxMathDebug.h"
#include "HyxQelJournalManagement.h"
#include <algorithm>
#include <climits>
#include <cstdlib>
#include <string_view>

namespace {

const char* ValueOf(const char* variable, std::string_view kind) {
  return kind.starts_with("Debug") ? HyxMathDebug::_stringGetEnv(variable) : HyxGetEnv(variable);
}

// Being set is what counts: a variable with the value 0 also gives true.
void Take(bool& setting, const char* value) { setting = value != nullptr; }
// Only the pointer is kept, so the text must live as long as the setting.
void Take(const char*& setting, const char* value) { setting = value; }
// Without a variable the number keeps its default. Text without a leading number gives 0, and
// 99999999999 is clamped to 2147483647.
void Take(int& setting, const char* value) {
  if (value) setting = int(std::clamp<long>(std::strtol(value, nullptr, 10), INT_MIN, INT_MAX));
}

bool Is(const char* text, std::string_view wanted) { return text && text == wanted; }

}

// Constant initialization makes this usable by the initializers of other files, whatever their
// order.
constinit HyxSettings HyxSettings::_process;
int _HyxDisableBisectorDeformation = 0;
unsigned char HyxQel_WYSIWYG = 0;
int HyxQelJournalManagement::_HyxQelJournalTassTraceOn = 0;

constinit HyxTrace HyxTraces::HyxNonPerstUnused("HyxNonPerstUnused",
                                                "Avoid to remove Non Persistent and Unused objects at Stream.");
constinit HyxTrace HyxTraces::CheckEachTime("CheckEachTime", "Force Check of already checked&frozen topology");
constinit HyxTrace HyxTraces::CheckUpThrow("CheckUpThrow", "CheckUp Errors Leads to Exception thrown.");
constinit HyxTrace HyxTraces::CheckUpWarning("CheckUpWarning", "Topological CheckUp with Warnings at Completed().");
constinit HyxTrace HyxTraces::CheckPotDeVin("CheckPotDeVin", "make PotDeVin as severe Error.");
constinit HyxTrace HyxTraces::HyxQelCleaner("HyxQelCleaner", "Automatic Topological Cleaner at each Body->Completed()");
constinit HyxTrace HyxTraces::HyxVd_FREEZE("HyxVd_FREEZE", "Force Exception on attempt to modify a frozen Geometry.");
constinit HyxTrace HyxTraces::HyxQelJTraces("HyxQelJTraces", "Dump journal reporting and tass");
constinit HyxTrace HyxTraces::HyxQelJGraph("HyxQelJGraph", "Dump journal graph during tass");

HyxSettings HyxSettings::FromEnvironment() {
  HyxSettings settings;
// One name serves as member and as variable, so renaming a setting also renames what users must
// set.
#define HYX_READ_SETTING(variable, Kind, byDefault) Take(settings.variable, ValueOf(#variable, #Kind));
  HYX_SETTINGS(HYX_READ_SETTING)
  Take(settings.HyxQel_Optimise_TestWithInitialCtrlPoints_,
       HyxMathDebug::_stringGetEnv("HyxQel_Optimise_TestWithInitialCtrlPoints "));
  return settings;
}

void HyxSettings::Install(const HyxSettings& settings) {
  _process = settings;
  // These are copies, so a later change to _process alone would not reach them.
  _HyxDisableBisectorDeformation = settings.HyxDisableBisectorDeformation;
  ::HyxQel_WYSIWYG = settings.HyxQel_WYSIWYG > 0;
  HyxTraces::CheckPotDeVin.active = settings.CheckPotDeVin;
  HyxTraces::HyxQelJTraces.active = settings.HyxQelJournalTraces;
  HyxTraces::HyxQelJGraph.active = settings.HyxQelJournalGraphTraces;
  HyxQelJournalManagement::_HyxQelJournalTassTraceOn = settings.HyxQelJournalTassTraces;
}

bool HyxSettings::MonitorsLevel1Run() const { return Is(HyxMonitoredObject, "MipMip_QelOperator_Level1Run"); }
bool HyxSettings::MonitorsLevel1TopoRun() const { return Is(HyxMonitoredObject, "MipMip_QelOperator_Level1TopoRun"); }

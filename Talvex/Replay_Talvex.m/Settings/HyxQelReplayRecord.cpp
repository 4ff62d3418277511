/*
 * Holds the settings for recording replays, shared by the whole process except for two texts that
 * each thread has for itself, and lists the operators that can be recorded. The setters store
 * their texts through HyxReplaceText or HyxReplaceFolder, and CleanForExit replaces them with null
 * at the end. Levels are kept as text and turned into numbers by GetLevelFromString when they are
 * compared. GetAvailableOperators goes through the stream factories and narrows their names by
 * class, category and the name to keep.
 */
#include "HyxQelReplayRecord.h"
#include "HyxExtQelReplay.h"
#include "HyxICreateInstance.h"
#include "HyxQelVersionLevel.h"
#include "HyxRecordOptions.h"
#include "HyxSettings.h"
#include "HyxechAttribute.h"
#include <algorithm>
#include <charconv>
#include <cstring>
#include <string_view>
#include <vector>

namespace {

// GetLevelFromString turns this into 0, which IsVersLevelActivated never takes as active.
constexpr const char* noLevel = "0";

// A null or empty text leaves the present one in place, so the setters that use this can't clear
// their field.
void ReplaceUnlessEmpty(const char*& text, const char* wanted) {
  if (wanted && *wanted) HyxReplaceText(text, wanted);
}

// Adds nothing when the factory can't be created or its category isn't wanted.
void AppendOperatorsOf(const char* streamFactory, std::vector<HyxUnicodeString>& found) {
  void* made;
  if (HyxCreateClassInstance(streamFactory, IID_HyxIQelStreamFactory, &made) != S_OK) return;
  // The pointer goes through HyxBaseUnknown first, because a void* may only be cast back to the
  // type it was made from. It is set only after S_OK, hence the return above.
  const HyxKept<HyxIQelStreamFactory> factory(static_cast<HyxIQelStreamFactory*>(static_cast<HyxBaseUnknown*>(made)));
  if (!HyxQelReplayRecord::IsInCategory(factory->GetQelExtension()->IsTopological())) return;
  HyxListValHyxString names;
  factory->GetAvailableOperators(names);
  const char* const wanted = HyxQelReplayRecord::GetKeepName();
  // These lists count from 1.
  for (int i = 1; i <= names.Size(); ++i) {
    const char* const text = names[i].CastToCharPtr();
    // Without a wanted name, or with one that begins with a space, all names pass. Otherwise it
    // may stand anywhere in the name, in the same case: "Solve" keeps FunctionXSolveDebug but not
    // FunctionXMinimize.
    const bool isWanted = !wanted || *wanted == ' ' || std::strstr(text, wanted);
    if (*text && isWanted) found.emplace_back(text);
  }
}

}

short HyxQelReplayRecord::_IsInitialised = 0;
HyxQelReplayRecord::Mode HyxQelReplayRecord::_IsRecording = Inactive;
constinit std::atomic<HyxQelReplayRecord::Category> HyxQelReplayRecord::_Category = AllOperators;
// Each thread starts with its own null. constinit makes the compiler reject a start value that
// would have to be computed at run time.
constinit thread_local const char* HyxQelReplayRecord::_CurrentFileName = nullptr;
constinit thread_local const char* HyxQelReplayRecord::_PrefixOfThread = nullptr;
const char* HyxQelReplayRecord::_RecordDirectory = nullptr;
const char* HyxQelReplayRecord::_PrefixName = nullptr;
const char* HyxQelReplayRecord::_ForcedPrefixName = nullptr;
const char* HyxQelReplayRecord::_KeepName = nullptr;
const char* HyxQelReplayRecord::_InfLevelLimit = nullptr;
const char* HyxQelReplayRecord::_SupLevelLimit = nullptr;
const char* HyxQelReplayRecord::_LevelVers = nullptr;
const char* HyxQelReplayRecord::_FreeText = nullptr;
short HyxQelReplayRecord::_LastOnly = 1;
short HyxQelReplayRecord::_OpenConfig = OpenConfig;
HyxQelReplayLiveAttrInitMode HyxQelReplayRecord::_LiveAttrInitMode = LiveAttrNo;
short HyxQelReplayRecord::_CheckInputOutput = 0;
unsigned char HyxQelReplayRecord::_IsFwName = 0;
unsigned char HyxQelReplayRecord::_NoZipFile = 0;
unsigned char HyxQelReplayRecord::_GraphicalChangeSet = 0;
unsigned char HyxQelReplayRecord::_RecordOnlyFirstLevel = 0;
unsigned char HyxQelReplayRecord::_RecordOnlyIfFastRunContext = 0;
unsigned char HyxQelReplayRecord::_RecordOnlyMultipleRun = 0;
unsigned char HyxQelReplayRecord::_RecordDisableMultipleRecording = 0;
unsigned char HyxQelReplayRecord::_IsHiddenSeamCell = 0;
unsigned char HyxQelReplayRecord::_QelReplayFirstGeo = 0;
unsigned char HyxQelReplayRecord::_QelReplayFirstTopo = 0;

const HyxechMeta& HyxQelReplayRecord::WithNoZipFile() {
  // Never deleted, so the reference stays valid even while other static objects are being
  // destroyed at exit.
  static const HyxechMeta& key = *new HyxechMeta("WithNoZipFile");
  return key;
}

// Levels

int HyxQelReplayRecord::GetLevelFromString(const char* level) {
  constexpr size_t longestName = 1023;
  std::string_view text = level ? level : "";
  if (text.empty()) return 0;
  // A text of digits is the level itself, so "29" gives 29. Anything else is looked up as a name,
  // even "12 " with its space.
  if (text.find_first_not_of("0123456789") == text.npos) {
    int number = 0;
    std::from_chars(text.begin(), text.end(), number);   // a number that is too large leaves 0
    return number;
  }
  // Spaces at the end are cut before the length is tested, so they don't count towards the limit.
  // A text of spaces alone becomes empty, because npos + 1 is 0.
  text = text.substr(0, text.find_last_not_of(' ') + 1);
  return text.size() > longestName ? 0 : HyxQelImplTableOfVersionning::GetCurLevel(std::string(text).c_str());
}

bool HyxQelReplayRecord::IsVersLevelActivated(const char* level) {
  const int number = GetLevelFromString(level);
  // 0 stands for a missing, empty or too large level and is never active. At a current level of
  // 30, "30" is active and "31" isn't.
  return number > 0 && number <= GetNuvQelLevel();
}

void HyxQelReplayRecord::InitInfLevelLimit() { HyxReplaceText(_InfLevelLimit, noLevel); }
void HyxQelReplayRecord::InitSupLevelLimit() { HyxReplaceText(_SupLevelLimit, noLevel); }
void HyxQelReplayRecord::SetInfLevelLimit(const char* level) { ReplaceUnlessEmpty(Initialised(_InfLevelLimit), level); }
void HyxQelReplayRecord::SetSupLevelLimit(const char* level) { ReplaceUnlessEmpty(Initialised(_SupLevelLimit), level); }
void HyxQelReplayRecord::SetLevelVers(const char* level) { HyxReplaceText(Initialised(_LevelVers), level); }

// Other texts

void HyxQelReplayRecord::SetRecordDirectory(const char* folder) {
  HyxReplaceFolder(Initialised(_RecordDirectory), folder);
  // Without a folder there is nowhere to record to. Setting a folder later doesn't switch
  // recording on again.
  if (!_RecordDirectory) _IsRecording = Inactive;
}

void HyxQelReplayRecord::SetPrefixeName(const char* prefix) { HyxReplaceText(Initialised(_PrefixName), prefix); }
void HyxQelReplayRecord::SetForcedPrefixeName(const char* prefix) {
  ReplaceUnlessEmpty(Initialised(_ForcedPrefixName), prefix);
}
void HyxQelReplayRecord::SetKeepName(const char* name) { HyxReplaceText(Initialised(_KeepName), name); }
void HyxQelReplayRecord::SetFreeText(const char* text) { HyxReplaceText(Initialised(_FreeText), text); }

// _CurrentFileName belongs to the thread, so only the text of the calling thread is replaced here.
void HyxQelReplayRecord::CleanForExit() {
  for (const char** const text : {&_InfLevelLimit, &_SupLevelLimit, &_LevelVers, &_RecordDirectory, &_PrefixName,
                                  &_ForcedPrefixName, &_KeepName, &_FreeText, &_CurrentFileName})
    HyxReplaceText(*text, nullptr);
}

// Journals

unsigned char HyxQelReplayRecord::IsForceJournaling() { return HyxSettings::Get().HyxQelReplayForceJournaling != 0; }
unsigned char HyxQelReplayRecord::IsDisableJournalingByDefault() {
  return HyxSettings::Get().HyxQelDisableJournalingByDefault != 0;
}

// Operators

int HyxQelReplayRecord::GetAvailableOperators(std::unique_ptr<HyxUnicodeString[]>& names, const char* filter) {
  const std::string_view wantedClasses = filter ? filter : "";
  HyxListValHyxString classes;
  HyxMetaClass::ListOfSupportedClass("HyxIQelStreamFactory", classes);
  std::vector<HyxUnicodeString> found;
  for (int i = 1; i <= classes.Size(); ++i) {
    const char* const name = classes[i].CastToCharPtr();
    // The class name is sought in the filter and not the other way round, so one filter can list
    // several classes. "HyxExtQelReplay HyxGeoBasicStreamFactory" selects both.
    const bool isWanted = wantedClasses.empty() || wantedClasses.find(name) != wantedClasses.npos;
    if (isWanted) AppendOperatorsOf(name, found);
  }
  // Makes the order independent of that of the factories. A name offered by two factories appears
  // twice.
  std::ranges::sort(found);
  // When nothing is found the caller gets null and a count of 0, and the move below has no
  // elements to write. Otherwise the caller owns the array, and the returned count is its only
  // length.
  names = found.empty() ? nullptr : std::make_unique<HyxUnicodeString[]>(found.size());
  std::ranges::move(found, names.get());
  return static_cast<int>(found.size());
}

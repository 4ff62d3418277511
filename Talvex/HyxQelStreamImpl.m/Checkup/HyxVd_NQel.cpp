// Which cases are saved. HyxDebugSave.cpp saves them.
#include "HyxVd_NQel.h"
#include "HyxDebugSave.h"
#include "HyxFile.h"
#include "HyxGeometry.h"
#include "HyxGetEnv.h"
#include "HyxMathDebug.h"
#include "HyxQelOutput.h"
#include "HyxSettings.h"
#include "HyxechSetup.h"
#include <cstdlib>
#include <cstring>
#include <sstream>
#include <string_view>

namespace {

using Options = HyxDebugSaveOptions;

constexpr size_t longestValue = 1024;   // a longer value only switches the saves on

constexpr const char* help = "<** good value is for instance : HyxVd_NQel=1,home=/tmp,all,keep=Top,extra=VdMODEL\n"
                             "0             # Sauvegarde Inactive\n"
                             "1             # Sauvegarde Debug\n"
                             "last          # on ne conserve que le dernier NQel pour un operateur donne\n"
                             "all           # on sauvegarde chaque fois sous un nom different\n"
                             "home=/tmp     # repertoire de destination des HyxQelReplay \n"
                             "keep=Top      # On ne retient que des operateurs ayant une denomination avec keep\n"
                             "prefix=RI     # prefixage des NQel generes\n"
                             "extra=VdMODEL # supplement d'activation\n";

// These two turn null into empty text and back, so the setters accept null and the getters answer
// null for an unset option. The pointer belongs to the given string and lasts only until that
// string changes.
const char* TextOrNull(const std::string& text) { return text.empty() ? nullptr : text.c_str(); }
std::string TextOf(const char* text) { return text ? text : ""; }

// The first folder that is set is the one tested. If Zud_Ybo_OUT names an unreadable folder the
// answer is empty, and Zud_TMP is not tried instead.
std::string DefaultFolder() {
  const char* folder = HyxGetEnv("Zud_Ybo_OUT");
  if (!folder) folder = HyxGetEnv("Zud_TMP");
  if (!folder) folder = HyxGetTempDirectory();
  return _HyxFileAccess(folder, HyxFileReadable) == 0 ? folder : "";
}

// Answers whether the option is a known one with a sound value.
bool Take(Options& options, std::string_view name, const std::string& value) {
  // A "0" clears isActive but leaves isWanted on, so TemporaryDesactivate can still switch the
  // saves on later.
  if (name == "0" || name == "1") {
    options.isActive = name == "1";
  } else if (name == "extra") {
    options.extraWord = value;
  } else if (name == "prefix") {
    options.prefix = value;
  } else if (name == "keep" || name == "Keep") {
    options.operatorFilter = value;
  } else if (name == "home" || name == "Home") {
    // A refused folder leaves the default one in place. Reading access is enough here, whereas
    // SetRecordDirectory asks for writing access.
    if (value.empty() || _HyxFileAccess(value.c_str(), HyxFileReadable) != 0) return false;
    options.folder = value;
  } else if (name == "last" || name == "LastOnly") {
    options.keepsEachSave = std::atoi(value.c_str()) != 0;
  } else if (name == "all" || name == "ALL" || name == "All") {
    options.keepsEachSave = true;
  } else {
    return false;
  }
  return true;
}

bool IsRecorded() { return HyxechSetup::IsRecording(HyxechSetup::DebugSaves); }

// There are three outcomes: without a setting the saves follow the recording, an overlong setting
// gives active saves with default options, and any other setting is read option by option.
Options ReadOptions() {
  Options options;
  const char* const value = HyxSettings::Get().HyxVd_NQel;
  if (!value) {
    options.isWanted = options.isActive = options.isForRecords = IsRecorded();
    return options;
  }
  // Set before the list is read, so "home=/tmp" alone activates the saves and a "0" is needed to
  // stop them. The folder and prefix are defaults that later options may replace.
  options.isWanted = options.isActive = true;
  options.folder = DefaultFolder();
  options.prefix = TextOf(HyxMathDebug::_stringGetEnv("Ybo_LOG_NAME"));
  if (std::strlen(value) > longestValue) return options;

  bool areValid = true;
  std::istringstream list(value);
  for (std::string option; std::getline(list, option, ',');) {
    // Without an equals sign, find gives npos and min cuts it to the length: "all" has end 3 and
    // an empty value. "home=/tmp" has end 4 and the value "/tmp". Further equals signs stay in the
    // value.
    const size_t end = std::min(option.find('='), option.size());
    const std::string optionValue = end < option.size() ? option.substr(end + 1) : "";
    // A bad option does not stop the reading: the others still apply, and the help is printed once
    // after the loop. An empty item, as in "1,,all", counts as bad.
    if (!Take(options, option.substr(0, end), optionValue)) areValid = false;
  }
  if (!areValid) HyxQelOutput::GetYbo() << help;
  return options;
}

// Lists of different pointer types are not convertible to each other, so the pointers are
// converted one at a time, in the same order.
template <class List> HyxListPtrHyxIQelObject ObjectsOf(const List& list) {
  HyxListPtrHyxIQelObject objects;
  for (HyxIQelObject* object : list) objects.Append(object);
  return objects;
}

}

// The settings are read at the first call and then shared by the process. The object is never
// deleted, so it can still be used while static objects are being destroyed.
HyxDebugSaveOptions& HyxDebugSaveOptions::OfProcess() {
  static Options& options = *new Options(ReadOptions());
  return options;
}

// Answers the shared saver when this case is to be saved, or null when it is not, so callers must
// test the result. With force, the filters are skipped and currentOperator keeps its former value.
const HyxVd_NQel* HyxVd_NQel::GetDebug(const char* operatorName, const char* extraName, int force) {
  static const HyxVd_NQel saves;
  Options& options = Options::OfProcess();
  if (force) return &saves;

  // The recording is asked again at each unforced call because it may start after the options were
  // read. It then activates the saves even if they were off, and isForRecords makes the next test
  // refuse them once the recording ends.
  if (IsRecorded()) options.isWanted = options.isActive = options.isForRecords = true;
  if (!options.isActive || options.isSaving || (options.isForRecords && !IsRecorded())) return nullptr;
  const std::string name = TextOf(operatorName);
  // The filter may match anywhere in the name and is case-sensitive: with keep=Top, "TopSewSkin"
  // passes and "Healing" does not. An empty filter is found in every name.
  if (name.find(options.operatorFilter) == name.npos) return nullptr;
  // A case that carries an extra name needs exactly that word in the options, for example
  // extra=VdMODEL. A case without one passes whatever the word is.
  if (extraName && *extraName && options.extraWord != extraName) return nullptr;
  // Stored after the last test, so a refused operator does not replace the name of the accepted
  // one.
  options.currentOperator = name;
  return &saves;
}

void HyxVd_NQel::Save(const HyxListPtrHyxGeometry& geometries, const char* text, const HyxVdDumpOneLine* dumper,
                      int withColors) const {
  SaveObjects(ObjectsOf(geometries), text, dumper, withColors);
}

// The array must end with a null pointer, which stops the loop. A null array gives an empty list.
void HyxVd_NQel::Save(HyxGeometry* const* geometries, const char* text, const HyxVdDumpOneLine* dumper,
                      int withColors) const {
  HyxListPtrHyxIQelObject objects;
  for (; geometries && *geometries; ++geometries) objects.Append(*geometries);
  SaveObjects(objects, text, dumper, withColors);
}

void HyxVd_NQel::Save(HyxGeometry* first, HyxGeometry* second, const char* text, const HyxVdDumpOneLine* dumper,
                      int withColors) const {
  SaveObjects(first, second, text, dumper, withColors);
}

// The second object goes in front of the federator and the others follow. The federator is also
// passed on by itself, which the other saves leave null.
void HyxVd_NQel::SaveFederator(HyxGeometry* federator, HyxGeometry* second, const HyxListPtrHyxGeometry& others,
                               const char* text, const HyxVdDumpOneLine* dumper, int withColors) const {
  HyxListPtrHyxIQelObject objects;
  objects.Append(second);
  objects.Append(federator);
  objects.Append(ObjectsOf(others));
  HyxSaveDebugCase({objects, federator, text, dumper, withColors != 0});
}

void HyxVd_NQel::SaveObjects(const HyxListPtrHyxIQelObject& objects, const char* text, const HyxVdDumpOneLine* dumper,
                             int withColors) const {
  HyxSaveDebugCase({objects, nullptr, text, dumper, withColors != 0});
}

// Without a first object nothing is saved. The list always has two entries, the second being null
// when no second object is given.
void HyxVd_NQel::SaveObjects(HyxIQelObject* first, HyxIQelObject* second, const char* text,
                             const HyxVdDumpOneLine* dumper, int withColors) const {
  if (!first) return;
  HyxIQelObject* const objects[] = {first, second};
  SaveObjects(HyxListPtrHyxIQelObject(objects, 2), text, dumper, withColors);
}

int HyxVd_NQel::GetMode() { return Options::OfProcess().isActive && !Options::OfProcess().isSaving; }

// Saves that were never wanted stay off even when on is 1. The former state is returned, so the
// caller can pass it back to restore it.
int HyxVd_NQel::TemporaryDesactivate(int on) {
  Options& options = Options::OfProcess();
  return std::exchange(options.isActive, options.isWanted && on);
}

int HyxVd_NQel::GetDifferentName() { return Options::OfProcess().keepsEachSave; }
void HyxVd_NQel::SetDifferentName(short on) { Options::OfProcess().keepsEachSave = on; }
const char* HyxVd_NQel::GetExtraName() { return TextOrNull(Options::OfProcess().extraWord); }
void HyxVd_NQel::SetExtraName(const char* word) { Options::OfProcess().extraWord = TextOf(word); }
// Despite the name, this pair reads and writes the operator filter of the keep option, not the
// text of the prefix option.
const char* HyxVd_NQel::GetPrefixeName() { return TextOrNull(Options::OfProcess().operatorFilter); }
void HyxVd_NQel::SetPrefixeName(const char* filter) { Options::OfProcess().operatorFilter = TextOf(filter); }
const char* HyxVd_NQel::GetRecordDirectory() { return TextOrNull(Options::OfProcess().folder); }

// A null or unwritable folder is ignored without notice and the former one stays.
void HyxVd_NQel::SetRecordDirectory(const char* folder) {
  if (folder && _HyxFileAccess(folder, HyxFileWritable) == 0) Options::OfProcess().folder = folder;
}

/*
 * Writes a text file that grows line by line. Callers build the folder with Enter, name the file
 * with Begin, then call Append, which opens the file afresh each time. A failed opening clears the
 * path, which ends the writing without an error.
 */
#include "HyxQelStatisticsFile.h"
#include "HyxFile.h"
#include "HyxMathDebug.h"

void HyxQelStatisticsFile::Begin(const std::string& folder, const char* name, const char* heading) {
  _path = HyxJoinPath(folder.c_str(), name).CastToCharPtr();
  const bool isNew = _HyxFileAccess(_path.c_str()) != 0;
  // Even an empty text opens the file, so one that can't be written is found out at once.
  Append(isNew ? heading : "");
}

void HyxQelStatisticsFile::Append(const std::string& text) {
  if (!IsOn()) return;
  if (const HyxFile file = HyxFOpen(_path.c_str(), "a")) std::fputs(text.c_str(), file.get());
  else _path.clear();
}

bool HyxQelStatisticsFile::Enter(std::string& folder, const char* name) {
  folder = HyxJoinPath(folder.c_str(), name).CastToCharPtr();
  return _HyxCreateDirectory(folder.c_str()) == 0;
}

std::string HyxQelStatisticsFile::HarnessColumns() {
  std::string columns;
  for (const char* const name : {HyxQelIsUnderYbo::GetFwName(), HyxQelIsUnderYbo::GetYboName()}) {
    if (name) columns += name;
    columns += ',';
  }
  return columns;
}

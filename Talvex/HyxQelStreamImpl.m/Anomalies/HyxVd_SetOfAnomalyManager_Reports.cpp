// The files in which the manager lists anomalies for the test harness.
#include "HyxFile.h"
#include "HyxGetEnv.h"
#include "HyxIdentifierOf.h"
#include "HyxMathDebug.h"
#include "HyxQelName.h"
#include "HyxQelOperator.h"
#include "HyxQelOutput.h"
#include "HyxQelStatisticsFile.h"
#include "HyxSettings.h"
#include "HyxString.h"
#include "HyxVd_CheckupTables.h"
#include "HyxVd_SetOfAnomalyManager.h"
#include <iterator>
#include <utility>

namespace {

// A line on one anomaly has that many columns of objects and of values, whatever the anomaly has.
constexpr int columnCount = 8;

constexpr char caseColumns[] = "Fwk_Name,Ybo_Name,Scenario_Name,";
constexpr char anomalyColumns[] = "PotDeVinID,PotDeVinType,PotDeVinMasterObj";

std::string NumberedColumns(const char* name) {
  std::string columns;
  for (int i = 1; i <= columnCount; ++i) columns.append(",").append(name).append(std::to_string(i));
  return columns;
}

// The columns of objects end in blanks, which make room for long names.
std::string Heading(const char* operatorColumns, int blanks) {
  return std::string(caseColumns) + operatorColumns + anomalyColumns + std::string(blanks, ' ') +
         NumberedColumns("PotDeVinSubObj");
}

void SayThereIsNoFolder() {
  HyxQelOutput::GetOut() << "Error, expects that Zud_Ybo_TMP has been valuated to a directory \n";
}

bool FindFolderInImage(std::string& folder) {
  const char* const image = HyxGetEnv("Zud_IMAGE_DOS_DIR");
  if (image) folder = HyxJoinPath(image, "LOG").CastToCharPtr();
  return image;
}

// The folder of the reports to which all processes add. Without one it says so, and answers false.
bool FindSharedFolder(std::string& folder) {
  if (FindFolderInImage(folder)) return true;
  const char* const temporary = HyxGetEnv("Zud_Ybo_TMP");
  if (temporary) folder = temporary;
  else SayThereIsNoFolder();
  return temporary;
}

void AddToSharedFile(const std::string& folder, const char* name, const std::string& heading,
                     const std::string& lines) {
  HyxQelStatisticsFile file;
  file.Begin(folder, name, heading.c_str());
  file.Append(lines);
}

// The first line of the process replaces what a former one has left.
void AddToLocalFile(const std::string& line) {
  static bool isFirst = true;
  const HyxUnicodeString path = HyxQelIsUnderYbo::GetOutputFile("Bilan.txt");
  const HyxFile file = HyxFOpen(path.CastToCharPtr(), std::exchange(isFirst, false) ? "w" : "a");
  if (file) std::fputs(line.c_str(), file.get());
}

std::string TextOr(const char* text, const char* replacement) { return text ? text : replacement; }

std::string CaseFields() {
  return TextOr(HyxQelIsUnderYbo::GetFwName(), "-") + "," + TextOr(HyxQelIsUnderYbo::GetYboName(), " - ") + "," +
         HyxMathYbo::GetScenarioOr("-") + ",";
}

std::string ObjectField(const HyxQelObject* object) {
  if (!object) return "NullObject,";
  HyxUnicodeString name;
  HyxVdName(object, name);
  return std::string(name.CastToCharPtr()) + ",";
}

const char* TypeLabel(HyxVd_Anomaly_Type type) {
  const auto& labels = HyxVd_CheckupTables::OriginLabels;
  return size_t(type) < std::size(labels) ? labels[type] : "";
}

// Its id, its type and its master.
std::string AnomalyFields(const HyxVd_Anomaly& anomaly) {
  return std::string(anomaly.GetAnomalyID().CastToCharPtr()) + "," + TypeLabel(anomaly.GetAnomalyType()) + "," +
         ObjectField(anomaly.GetMasterObject());
}

std::string FixedColumns(const HyxVd_Anomaly& anomaly) {
  const auto& objects = anomaly.GetObjects();
  const HyxListValHyxUnicodeString& values = anomaly.GetListOfValues();
  std::string fields;
  for (size_t i = 0; i < columnCount; ++i) fields += ObjectField(i < objects.size() ? objects[i].get() : nullptr);
  for (int i = 1; i <= columnCount; ++i)
    fields += TextOr(i <= values.Size() ? values[i].CastToCharPtr() : "", "") + ",";
  return fields;
}

std::string OperatorField(HyxQelOperator* op) { return TextOr(HyxIdentifierOf(op), "NullOperatorId") + ","; }

}

void HyxVd_SetOfAnomalyManager::ReportAnomaly(HyxQelOperator* op, const HyxUnicodeString& operatorId,
                                              const HyxVd_Anomaly* anomaly) {
  if (!HyxQelIsUnderYbo::IsUnderYbo() || !anomaly) return;
  const HyxSettings& settings = HyxSettings::Get();
  std::string folder;
  if (settings.HyxVd_SetOfAnomalyManagerDump && !FindSharedFolder(folder)) return;
  const std::string line = CaseFields() + OperatorField(op) + operatorId.CastToCharPtr() + "," +
                           AnomalyFields(*anomaly) + FixedColumns(*anomaly) + "\n";
  if (settings.HyxVd_SetOfAnomalyManagerDump) {
    const std::string heading =
        Heading("OpertorID,OpIDCheckUp,", 28) + std::string(28, ' ') + NumberedColumns("Value") + "\n";
    AddToSharedFile(folder, "Bilan_FilteredPotDeVin.txt", heading, line);
  }
  if (settings.HyxVd_SetOfAnomalyManagerLocalDump) AddToLocalFile(line);
}

void HyxVd_SetOfAnomalyManager::ReportAllAnomalies() {
  const HyxQelHashTableOfAnomaly* const anomalies = GetHashTableOfAnomaly();
  std::string folder;
  if (!HyxQelIsUnderYbo::IsUnderYbo() || !anomalies || anomalies->Size() == 0 || !FindSharedFolder(folder)) return;
  std::string lines;
  for (int i = 0; i < anomalies->Size(); ++i) {
    const HyxVd_Anomaly& anomaly = *anomalies->Get(i);
    lines += CaseFields() + AnomalyFields(anomaly);
    for (const auto& object : anomaly.GetObjects()) lines += ObjectField(object.get());
    lines += "\n";
  }
  AddToSharedFile(folder, "Bilan_AllPotDeVin.txt", Heading("", 25) + "\n", lines);
}

void HyxVd_SetOfAnomalyManager::ReportAuthorizedFile(const char* first, const char* second) {
  if (!HyxSettings::Get().HyxVd_SetOfAnomalyManagerDump || !HyxQelIsUnderYbo::IsUnderYbo()) return;
  std::string name = TextOr(first, "") + "." + TextOr(second, "") + "_New.txt";
  std::string folder;
  if (const char* const input = HyxQelIsUnderYbo::GetInput()) {
    folder = HyxJoinPath(input, "Authorized").CastToCharPtr();
  } else {
    if (!FindFolderInImage(folder)) return SayThereIsNoFolder();
    name = TextOr(HyxQelIsUnderYbo::GetFwName(), "NoFwk") + "_" + name;
  }
  if (!HyxIsPlainName(name.c_str())) return;
  const char* const scenario = HyxMathYbo::GetScenarioOr(nullptr);
  const std::string line =
      TextOr(HyxQelIsUnderYbo::GetYboName(), " - ,") + (scenario ? "/" : "") + TextOr(scenario, "-,");
  AddToSharedFile(folder, name.c_str(), "", line + "\n");
}

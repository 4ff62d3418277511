#include "HyxQelAttributePurify.h"
#include "HyxFile.h"
#include "HyxMathDebug.h"
#include "HyxQelAttrId.h"
#include "HyxQelOutput.h"

namespace {

std::string OrNothing(const char* text) { return text ? text : ""; }

std::string HeaderFor(const HyxQelAttrId* id) {
  const std::string counted = id ? "# leaks bytes" : "#GarbageAttributes";
  return " Framework, YboName,  Scenario,  Class, Application," + counted + ".\n";
}

std::string RowFor(int value, const HyxQelAttrId* id) {
  const std::string scenario = HyxMathYbo::_ScenarioValid == 1 ? HyxMathYbo::_ScenarioName.CastToCharPtr() : "";
  const std::string fields[] = {OrNothing(HyxQelIsUnderYbo::GetFwName()), OrNothing(HyxQelIsUnderYbo::GetYboName()),
                                scenario, OrNothing(id ? id->GetAttributeClassName() : nullptr),
                                OrNothing(id ? id->GetDomainName() : nullptr)};
  std::string row;
  for (const std::string& field : fields) row += field + ",";
  return row + " " + std::to_string(value) + ", \n";
}

}

void HyxFollowUpAttributePurify(int delta, const HyxQelAttrId* id) {
  if (delta == 0 || !id || !id->GetAttributeClassName() || !id->GetDomainName()) return;
  HyxQelOutput& harness = HyxQelOutput::GetYbo();
  HyxQelOutput& out = harness.IsActive() ? harness : HyxQelOutput::GetOut();
  out << "[" << (delta < 1 ? "UMR " : "IPR ") << id->GetDomainName() << "-" << id->GetAttributeClassName() << "-"
      << id->GetVersion() << " " << delta << " bytes] : PurifyAttribute FOLLOW-UP STARTING (see QA)\n";
  HyxWriteAttributeLog(delta, "HyxQelStreamAttributePurify", id);
}

void HyxWriteAttributeLog(int value, const char* log, const HyxQelAttrId* id) {
  const char* const output = HyxQelIsUnderYbo::GetWorkspaceLOG();
  if (!output) return;
  const HyxUnicodeString folder = HyxJoinPath(output, "Model");
  if (_HyxCreateDirectory(folder.CastToCharPtr())) return;
  const HyxUnicodeString path = HyxJoinPath(folder.CastToCharPtr(), (std::string(log) + ".csv").c_str());
  const bool isNew = _HyxFileAccess(path.CastToCharPtr()) != 0;
  const HyxFile file = HyxFOpen(path.CastToCharPtr(), "a");
  if (!file) return;
  const std::string text = (isNew ? HeaderFor(id) : "") + RowFor(value, id);
  std::fwrite(text.data(), 1, text.size(), file.get());
}

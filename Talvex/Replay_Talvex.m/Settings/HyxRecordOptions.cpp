#include "HyxRecordOptions.h"
#include "HyxFile.h"
#include "HyxMathDebug.h"
#include <cstdlib>
#include <cstring>
#include <sstream>
#include <strings.h>

bool HyxRecordOption::Is(const char* keyword) const { return strcasecmp(name.c_str(), keyword) == 0; }

std::vector<HyxRecordOption> HyxRecordOptionsOf(const char* text) {
  std::vector<HyxRecordOption> options;
  if (std::strlen(text) > HyxLongestRecordOptions) return options;
  std::istringstream fields(text);
  for (std::string field; std::getline(fields, field, ',');) {
    const size_t nameEnd = std::min(field.find('='), field.size());
    const size_t valueStart = std::min(nameEnd + 1, field.size());
    options.push_back({field.substr(0, nameEnd), field.substr(valueStart)});
  }
  return options;
}

void HyxReportWrongOption(const char* variable, const char* text, const HyxRecordOption& option) {
  HyxMistakesOutput() << "<** " << variable << "=\"" << text << "\"\n"
                      << "   **Invalid Field*** \"" << option.name << "\"\n";
}

void HyxReplaceText(const char*& text, const char* wanted) {
  const char* const copy = wanted && *wanted ? strdup(wanted) : nullptr;
  std::free(const_cast<char*>(text));
  text = copy;
}

void HyxReplaceFolder(const char*& folder, const char* wanted) {
  HyxReplaceText(folder, _HyxFileAccess(wanted, HyxFileReadable) == 0 ? wanted : nullptr);
}

void HyxRequireRecordFolder(const char*& folder) {
  if (folder) return;
  const char* const ofHarness = HyxQelIsUnderYbo::GetOutput();
  HyxReplaceFolder(folder, ofHarness ? ofHarness : HyxDefaultRecordFolder);
}

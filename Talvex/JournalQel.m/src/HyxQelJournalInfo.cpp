#include "HyxQelJournalInfo.h"
#include "HyxQelOutput.h"
#include "HyxString.h"
#include <string>

void HyxQelJournalInfo::Dump(HyxQelOutput& out) const { out << _number; }
void HyxQelJournalInfo::Dump(std::ostream& out) const { out << _number; }
void HyxQelJournalInfo::GetName(HyxString& name) const { name = std::to_string(_number).c_str(); }

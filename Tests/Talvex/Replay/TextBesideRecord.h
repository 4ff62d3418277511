#pragma once
#include "HyxechSet.h"
#include <string>

// The text file of that name that lies beside a record in its set; "none" when there is no such file.
inline std::string TextBesideRecord(const HyxechSet& set, const HyxUnicodeString& name) {
  const HyxechData* const data = set.GetDataLink(name, name + ".txt");
  if (!data) return "none";
  unsigned long long length;
  const void* const text = data->GetBuffer(length);
  return std::string(static_cast<const char*>(text), length);
}

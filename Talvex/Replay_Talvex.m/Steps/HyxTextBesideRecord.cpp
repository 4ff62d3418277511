#include "HyxTextBesideRecord.h"
#include "HyxMathStream.h"

namespace {

HyxUnicodeString FileNameOf(const HyxUnicodeString& name) { return name + ".txt"; }

}

int HyxTextBesideRecord::NextNumber(HyxechAttribute& record, const char* counter) {
  int number = 0;
  record.GetInteger(counter, number);
  ++number;
  record.SetInteger(counter, number);
  return number;
}

void HyxTextBesideRecord::Add(HyxechSet& set, HyxechAttribute& record, const HyxUnicodeString& name,
                              const std::string& text) {
  const HyxKept<HyxechAttribute> entry(new HyxechAttribute(name));
  record.AddValue(name, entry.get());
  auto stream = std::make_unique<HyxMathStream>(new HyxMathStreamImpl(text.size(), HyxQelStreamWrite));
  stream->GetImpl()->WriteText(text.c_str());
  const HyxUnicodeString file = FileNameOf(name);
  set.SetDataLink(name, file, new HyxechDataHyxMathStream(stream.release(), file, 0, &set, entry.get()), entry.get());
}

std::string HyxTextBesideRecord::Find(const HyxechSet& set, const HyxUnicodeString& name) {
  const HyxechData* const data = set.GetDataLink(name, FileNameOf(name));
  unsigned long long length = 0;
  const auto* const text = data ? static_cast<const char*>(data->GetBuffer(length)) : nullptr;
  return text ? std::string(text, length) : "";
}

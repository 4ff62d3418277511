#include "HyxError.h"
#include "HyxMsgCatalog.h"
#include <algorithm>
#include <cstdio>
#include <cstring>

HyxError::HyxError(unsigned key) : _key(key) {}
HyxError::HyxError(unsigned key, const char* messageId, const char* catalog)
    : _key(key), _messageId(messageId), _catalog(catalog) {}
HyxError::HyxError(const char* messageId, const char* catalog) : HyxError(0, messageId, catalog) {}

unsigned HyxError::GetId() const { return _key; }
const char* HyxError::GetMsgId() const { return _messageId.GetLengthInChar() ? _messageId.CastToCharPtr() : nullptr; }
const char* HyxError::GetMsgCatalog() const { return _catalog.GetLengthInChar() ? _catalog.CastToCharPtr() : nullptr; }
const char* HyxError::GetSourceFileName() const { return _place.file; }
int HyxError::GetSourceLineNumber() const { return _place.line; }

HyxUnicodeString HyxError::GetMessageText(int which) const {
  // A message of the catalog tells of this very case, and the sentences of the key may have been made for another.
  const HyxUnicodeString request = CatalogText("");
  if (request.GetLengthInChar()) return which == RequestText ? request : CatalogText(".Diagnostic");

  unsigned length = 0;
  const HyxErrDsc* table = nullptr;
  GetErrorTable(&length, &table);
  const HyxErrDsc* const end = table + length;
  const HyxErrDsc* const record =
      std::find_if(table, end, [this](const HyxErrDsc& candidate) { return candidate.key == _key; });
  if (record == end) return {};
  if (which == RequestText) return Compose(record->requestText, record->requestCodeCount, record->requestCodes);
  return Compose(record->diagnosticText, record->diagnosticCodeCount, record->diagnosticCodes);
}

HyxUnicodeString HyxError::GetNLSMessage() const {
  HyxUnicodeString message = GetNLSRequest();
  for (const HyxUnicodeString& line : {GetNLSDiagnostic(), GetNLSAdvice()})
    if (line.GetLengthInChar()) message += "\n" + line;
  return message;
}

HyxUnicodeString HyxError::GetNLSRequest() const {
  HyxUnicodeString text = GetMessageText(RequestText);
  if (text.GetLengthInChar()) return text;
  if (!GetMsgId()) return HyxUnicodeString::Format("%s 0x%X", IsA(), GetId());
  text = _messageId;
  for (const HyxUnicodeString& parameter : _nlsParameters) text += " " + parameter;
  return text;
}

HyxUnicodeString HyxError::GetNLSDiagnostic() const { return GetMessageText(DiagnosticText); }
HyxUnicodeString HyxError::GetNLSAdvice() const { return CatalogText(".Advice"); }

void HyxError::PrintHistory() const {
  for (const Place& place : _history) std::fprintf(stderr, "%s 0x%X %s:%d\n", IsA(), GetId(), place.file, place.line);
}

int HyxError::GetInformationOnErrorType() const { return _informationType; }
void HyxError::SetInformationOnErrorType(int type) { _informationType = type; }

HRESULT HyxError::GetReturnCode() const { return _returnCode; }
void HyxError::SetReturnCode(HRESULT code) {
  if (code != S_OK) _returnCode = code;
}

void HyxError::GetErrorTable(unsigned* length, const HyxErrDsc** table) const {
  *length = 0;
  *table = nullptr;
}

HyxError* HyxError::Setup(const char* file, int line) {
  _place = {file, line};
  return this;
}

void HyxError::Throw(const char* file, int line) {
  if (file) Setup(file, line);
  const bool isFirstPlace = _history.empty() && _place.file;
  if (file || isFirstPlace) _history.push_back(_place);
  throw this;
}

void HyxError::Flush(HyxError*& error) {
  if (error) error->Release();
  error = nullptr;
}

HyxUnicodeString HyxError::CatalogText(const char* ending) const {
  const HyxMsgCatalog* const catalog = HyxMsgCatalog::LoadMsgCatalog(GetMsgCatalog());
  if (!catalog) return {};
  return catalog->BuildMessage((_messageId + ending).CastToCharPtr(), _nlsParameters.data(),
                               static_cast<int>(_nlsParameters.size()));
}

HyxUnicodeString HyxError::Compose(const char* text, int codeCount, const unsigned char* codes) const {
  const auto insert = [](const auto& values, unsigned number) {
    return number >= 1 && number <= values.size() ? &values[number - 1] : nullptr;
  };
  HyxUnicodeString composed;
  size_t left = text ? std::strlen(text) : 0;
  for (const unsigned char* code = codes; code < codes + std::clamp(codeCount, 0, HyxErrDsc::MaxCodes); ++code) {
    const unsigned kind = *code >> 4;
    const unsigned number = *code & 0x0F;
    if (*code >= HyxErrDsc::LiteralCode) {
      const size_t length = std::min<size_t>(*code - HyxErrDsc::LiteralCode, left);
      composed += HyxUnicodeString(std::string(text, length));
      text += length;
      left -= length;
    } else if (kind == HyxErrDsc::IntegerParameter) {
      if (const auto* value = insert(_integers, number)) composed += TextOf(*value);
    } else if (kind == HyxErrDsc::DoubleParameter) {
      if (const auto* value = insert(_doubles, number)) composed += TextOf(*value);
    } else if (kind == HyxErrDsc::TextParameter) {
      if (const auto* value = insert(_texts, number)) composed += *value;
    }
  }
  return composed;
}

HyxUnicodeString HyxFatalError::GetMessageText(int which) const {
  return which == RequestText ? _text : HyxUnicodeString();
}

void HyxFatalError::Stop(const char* text, const char* file, int line) { (new HyxFatalError(text))->Throw(file, line); }

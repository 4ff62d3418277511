#pragma once
#include "HyxBaseUnknown.h"
#include "HyxUnicodeString.h"
#include <type_traits>
#include <vector>

// One record of a class's error table. A code c >= 0x80 copies the next c - 0x80 bytes of the text, which holds all
// literal text in one run; any other one inserts parameter c & 0x0F of kind c >> 4: 1 integer, 2 double, 3 text.
struct HyxErrDsc {
  unsigned key;
  const char* messageId;
  const char* requestText;
  int requestCodeCount;
  unsigned char requestCodes[36];
  const char* diagnosticText;
  int diagnosticCodeCount;
  unsigned char diagnosticCodes[36];
};

// Root of all errors. An error is made with new and raised with Throw; who catches it owns its reference:
//
//   catch (HyxError* error) {
//     if (error->IsAKindOf("HyxQelInputError")) HyxError::Flush(error);
//     else error->Throw();   // the same object goes on
//   }
class HyxError : public HyxBaseUnknown {
  HyxDeclareClass(HyxError, HyxBaseUnknown)

  explicit HyxError(unsigned key);
  HyxError(unsigned key, const char* messageId, const char* catalog);
  HyxError(const char* messageId, const char* catalog);   // key 0

  virtual unsigned GetId() const;         // the key
  virtual const char* GetMsgId() const;   // null when none, as the next one
  virtual const char* GetMsgCatalog() const;
  virtual const char* GetSourceFileName() const;   // last place given to Throw or Setup; null when none
  virtual int GetSourceLineNumber() const;         // 0 when none

  virtual HyxUnicodeString GetMessageText(int which) const;   // from the error table: 0 the request, 1 the diagnostic
  // request, diagnostic and advice, those that are not empty, a line each
  virtual HyxUnicodeString GetNLSMessage() const;
  // never empty: catalog, else error table, else message id and parameters, else class name and key
  virtual HyxUnicodeString GetNLSRequest() const;
  virtual HyxUnicodeString GetNLSDiagnostic() const;   // catalog, else error table, else empty
  virtual HyxUnicodeString GetNLSAdvice() const;       // catalog, else empty
  virtual void PrintHistory() const;   // on standard error: every place that raised it, the first one first

  virtual HRESULT GetReturnCode() const;   // E_FAIL until set
  virtual void SetReturnCode(HRESULT);     // 0 is refused: it would read as success
  // 0 and null; classes with a table answer it
  virtual void GetErrorTable(unsigned* length, const HyxErrDsc** table) const;

  // Parameters of the texts in the error table: texts, integers and doubles in any mix, numbered from 1 within their
  // kind. A later call adds behind.
  template <class... T> void SetParameters(const T&... values) { (AddParameter(values), ...); }
  // Parameters of a catalog message, in order.
  template <class... T> void SetNLSParameters(const T&... texts) { (_nlsParameters.push_back(texts), ...); }

  HyxError* Setup(const char* file, int line);   // sets the place, answers this: for an error handed back unraised
  // throws this very object; without file the place stays
  [[noreturn]] void Throw(const char* file = nullptr, int line = 0);
  static void Flush(HyxError*& error);   // releases a caught error that goes no further; null allowed

private:
  template <class T> void AddParameter(const T& value) {
    if constexpr (std::is_floating_point_v<T>) _doubles.push_back(value);
    else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) _integers.push_back(static_cast<long long>(value));
    else if constexpr (requires { value.CastToCharPtr(); }) _texts.push_back(value.CastToCharPtr());
    else _texts.push_back(value);
  }

  HyxUnicodeString CatalogText(const char* ending) const;   // of the message id with that ending; empty when none
  // a text of the error table with its parameters
  HyxUnicodeString Compose(const char* text, int codeCount, const unsigned char* codes) const;

  struct Place {
    const char* file;
    int line;
  };

  unsigned _key = 0;
  HRESULT _returnCode = E_FAIL;
  HyxUnicodeString _messageId, _catalog;   // empty = none
  Place _place{nullptr, 0};
  std::vector<Place> _history;
  std::vector<long long> _integers;
  std::vector<double> _doubles;
  std::vector<HyxUnicodeString> _texts, _nlsParameters;
};

// The error that the action raises, which is then the caller's; null without one.
template <class Action> HyxError* HyxErrorRaisedBy(Action action) {
  try {
    action();
  } catch (HyxError* error) { return error; }
  return nullptr;
}

// For where nobody can hear of an error, as in a destructor: it ends the work and is given back.
template <class Work> void HyxIgnoringErrors(Work work) {
  HyxError* error = HyxErrorRaisedBy(work);
  HyxError::Flush(error);
}

// A broken invariant; its request is the text given.
class HyxFatalError : public HyxError {
  HyxDeclareClass(HyxFatalError, HyxError)

  explicit HyxFatalError(const char* text) : HyxError(0u), _text(text) {}
  HyxUnicodeString GetMessageText(int which) const override;

  [[noreturn]] static void Stop(const char* text, const char* file = __builtin_FILE(), int line = __builtin_LINE());

private:
  HyxUnicodeString _text;
};

#pragma once
#include "HyxBaseUnknown.h"
#include "HyxUnicodeString.h"
#include <new>
#include <type_traits>
#include <vector>

// The texts of one error key, as a record of the error table of a class. Each of the two texts holds all its literal
// parts in one run, and its codes say how to put them together. The code LiteralCode + n copies the next n bytes of the
// text. Any other code inserts a parameter: its high four bits are the ParameterKind, its low four bits the number of
// the parameter within that kind, from 1.
struct HyxErrDsc {
  static constexpr int MaxCodes = 36;
  static constexpr unsigned LiteralCode = 0x80;
  enum ParameterKind { IntegerParameter = 1, DoubleParameter = 2, TextParameter = 3 };

  unsigned key;
  const char* messageId;
  const char* requestText;
  int requestCodeCount;
  unsigned char requestCodes[MaxCodes];
  const char* diagnosticText;
  int diagnosticCodeCount;
  unsigned char diagnosticCodes[MaxCodes];
};

// The root of all errors. Errors are thrown as pointers and don't derive from std::exception, so a handler for
// std::exception misses them. An error is made with new and raised with Throw. Whoever catches it owns its reference,
// and either gives it back with Flush or throws it on:
//
//   try {
//     ...
//   } catch (HyxError* error) {
//     if (!error->IsAKindOf("HyxQelInputError")) error->Throw();   // the same object goes on
//     std::puts(error->GetNLSMessage().CastToCharPtr());
//     HyxError::Flush(error);
//   }
//
// Always catch HyxError*. Throw raises every error under that type, so a handler for a pointer to a derived class never
// runs: tell errors apart with IsAKindOf and GetId.
//
// An error has up to three texts: the request says what failed, the diagnostic why, and the advice what to do. They
// come from a message catalog (HyxMsgCatalog.h). Where that has no request for the error, request and diagnostic come
// from the error table of its class.
class HyxError : public HyxBaseUnknown {
  HyxDeclareClass(HyxError, HyxBaseUnknown)

  // The key is a number that tells the errors of one class apart; it is 0 where none is given. The texts are looked up
  // under `messageId` in the catalog of the name `catalog`. Both names are copied, and may be null.
  explicit HyxError(unsigned key);
  HyxError(unsigned key, const char* messageId, const char* catalog);
  HyxError(const char* messageId, const char* catalog);

  virtual unsigned GetId() const;   // the key
  // GetMsgId and GetMsgCatalog answer null for an error that was made without that name.
  virtual const char* GetMsgId() const;
  virtual const char* GetMsgCatalog() const;
  // The place in the sources that was last given to Throw or Setup. Without one, the name is null and the line 0.
  virtual const char* GetSourceFileName() const;
  virtual int GetSourceLineNumber() const;

  enum TextKind { RequestText = 0, DiagnosticText = 1 };
  // The request or the diagnostic, with its parameters filled in; empty when there is none. `which` is a TextKind.
  virtual HyxUnicodeString GetMessageText(int which) const;
  // The text to show to a user: request, diagnostic and advice, each on a line of its own. Empty ones are left out.
  virtual HyxUnicodeString GetNLSMessage() const;
  // What failed. It is never empty: an error without a request gives its message id with the parameters, or the name of
  // its class with the key.
  virtual HyxUnicodeString GetNLSRequest() const;
  // Why it failed; empty when there is no diagnostic.
  virtual HyxUnicodeString GetNLSDiagnostic() const;
  // What to do about it; empty when there is no advice.
  virtual HyxUnicodeString GetNLSAdvice() const;
  // Prints the places at which the error was raised on standard error, the earliest first.
  virtual void PrintHistory() const;

  // The status that stands for this error in a function that answers an HRESULT. It is E_FAIL until it is set.
  // SetReturnCode ignores S_OK, which would read as success.
  virtual HRESULT GetReturnCode() const;
  virtual void SetReturnCode(HRESULT code);
  // What the message is for its reader. It is 0 until it is set, which stands for an error, like every value but these.
  enum InformationOnErrorType { AboutWarning = 3, AboutInformation = 4 };
  virtual int GetInformationOnErrorType() const;
  virtual void SetInformationOnErrorType(int type);
  // Gives the error table of the class and the number of its records. A class without a table gives null and 0.
  virtual void GetErrorTable(unsigned* length, const HyxErrDsc** table) const;

  // Gives the parameters of the texts in the error table: texts, integers and doubles in any mix. They are numbered
  // from 1 within their kind, and a later call adds to them.
  template <class... T> void SetParameters(const T&... values) { (AddParameter(values), ...); }
  // Gives what replaces {1}, {2} and so on in the messages of the catalog: texts and numbers in any mix. A later call
  // adds to them.
  template <class... T> void SetNLSParameters(const T&... values) {
    ((_nlsParameters.emplace_back() = TextOf(values)), ...);
  }

  // Sets the place of an error that is handed back without being raised, and answers the error. `file` is not copied.
  HyxError* Setup(const char* file, int line);
  // Throws this very object as a HyxError*. With a null `file` the error keeps the place it has. `file` is not copied.
  [[noreturn]] void Throw(const char* file = nullptr, int line = 0);
  // Releases a caught error that goes no further, and sets the pointer to null. A null pointer is allowed.
  static void Flush(HyxError*& error);

private:
  template <class T> static constexpr bool isInteger = std::is_integral_v<T> || std::is_enum_v<T>;
  // Lists take the result by assignment. With push_back, g++ 13 would falsely warn of a read beyond the text.
  template <class T> static HyxUnicodeString TextOf(const T& value) {
    if constexpr (std::is_floating_point_v<T>) return HyxUnicodeString::Format("%g", static_cast<double>(value));
    else if constexpr (isInteger<T>) return HyxUnicodeString::Format("%lld", static_cast<long long>(value));
    else if constexpr (requires { value.CastToCharPtr(); }) return HyxUnicodeString(value.CastToCharPtr());
    else return HyxUnicodeString(value);
  }
  template <class T> void AddParameter(const T& value) {
    if constexpr (std::is_floating_point_v<T>) _doubles.push_back(value);
    else if constexpr (isInteger<T>) _integers.push_back(static_cast<long long>(value));
    else _texts.emplace_back() = TextOf(value);
  }

  // The catalog's text for the message id followed by `ending`; empty when there is none.
  HyxUnicodeString CatalogText(const char* ending) const;
  // A text of the error table with its parameters filled in.
  HyxUnicodeString Compose(const char* text, int codeCount, const unsigned char* codes) const;

  struct Place {
    const char* file;
    int line;
  };

  unsigned _key = 0;
  HRESULT _returnCode = E_FAIL;
  int _informationType = 0;
  HyxUnicodeString _messageId, _catalog;   // empty when there is none
  Place _place{nullptr, 0};
  std::vector<Place> _history;
  std::vector<long long> _integers;
  std::vector<double> _doubles;
  std::vector<HyxUnicodeString> _texts, _nlsParameters;
};

// Runs the action, and answers the error that it raises, or null. The caller gives the error back with HyxError::Flush.
template <class Action> HyxError* HyxErrorRaisedBy(Action action) {
  try {
    action();
  } catch (HyxError* error) { return error; }
  return nullptr;
}

// Runs work in a place where nobody can hear of an error, such as a destructor, or where the caller is to hear of an
// earlier one. An error ends the work and is flushed. Any other exception ends it too: a listener may have thrown it.
template <class Work> void HyxIgnoringErrors(Work work) {
  try {
    HyxError* error = HyxErrorRaisedBy(work);
    HyxError::Flush(error);
  } catch (...) {}
}

// The error for a broken precondition or invariant, such as a null pointer or a position outside a list. Where a
// comment says "fatal", this error is raised. It does not end the program: it is thrown as a HyxError* and is caught
// and flushed like any other. "Fatal" says that the calling code, or the library, has a fault to be mended.
//
// Its key is always 0 and it has no message id. Its request is the text that it was made with, and GetSourceFileName
// and GetSourceLineNumber tell which check failed.
class HyxFatalError : public HyxError {
  HyxDeclareClass(HyxFatalError, HyxError)

  explicit HyxFatalError(const char* text) : HyxError(0u), _text(text) {}
  HyxUnicodeString GetMessageText(int which) const override;

  // Raises a new fatal error. The place is that of the call, unless one is given.
  [[noreturn]] static void Stop(const char* text, const char* file = __builtin_FILE(), int line = __builtin_LINE());

private:
  HyxUnicodeString _text;
};

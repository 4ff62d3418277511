#pragma once
#include "HyxBaseUnknown.h"
#include "HyxRawColl.h"

class HyxExtQelReplay;
class HyxMathStream;
class HyxechAttribute;
class HyxechSet;

inline constexpr GUID IID_HyxIQelStreamable = HyxNameToGuid("HyxIQelStreamable");
inline constexpr GUID IID_HyxIQelStreamFactory = HyxNameToGuid("HyxIQelStreamFactory");

// Writes the run of an operator into a record, and makes the operator again from there. A record names the class that
// has written it, which is then made by that name (HyxCreateClassInstance). An operator is handed over as a void*,
// which is a HyxQelOperator*.
class HyxIQelStreamable : public HyxBaseUnknown {
  HyxDeclareInterface(HyxIQelStreamable, HyxBaseUnknown)

  // What is recorded beside the bytes of the record, and what a replay finds there: a record of values, and the set
  // that holds it. The set is given through the argument unless that is null. No references are added to what is
  // answered.
  virtual HyxechAttribute* GetRecording(HyxechSet** set = nullptr) const = 0;
  virtual HRESULT SetRecording(HyxechAttribute*, HyxechSet*) = 0;
  virtual HyxechAttribute* GetReplaying(HyxechSet** set = nullptr) const = 0;
  virtual HRESULT SetReplaying(HyxechAttribute*, HyxechSet*) = 0;

  // The name under which the operator is recorded; null for a null operator, or one without a name.
  virtual const char* GetOperatorString(void* op) = 0;
  // Names the library that exports the loader of such an operator, HyxLoad<name>. The caller frees the text with
  // delete[].
  virtual int GetSharedlibOfOperator(const char* name, char*& library) = 0;
  // Appends the names of all operators that can be made from a record.
  virtual int GetAvailableOperators(HyxListValHyxString& names) = 0;

  // Both answer S_OK or E_FAIL. The operator that was read lives until this object is closed.
  virtual HRESULT WriteOperator(void* op, HyxMathStream&, int version, short flag) = 0;
  virtual HRESULT ReadOperator(HyxMathStream&, void*& op) = 0;

  // The replay object itself. No reference is added.
  virtual HyxExtQelReplay* GetQelExtension() = 0;
};

// What the classes are registered for that can make operators. HyxMetaClass::ListOfSupportedClass finds them all.
class HyxIQelStreamFactory : public HyxIQelStreamable {
  HyxDeclareInterface(HyxIQelStreamFactory, HyxIQelStreamable)
};

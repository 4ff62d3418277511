#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelError.h"

// The errors of this library. They are thrown as pointers, so `catch (std::exception&)` misses them. Whoever catches
// one owns it, and gives it back with HyxError::Flush:
//
//   try {
//     ...
//   } catch (HyxError* error) {
//     std::puts(error->GetNLSMessage().CastToCharPtr());
//     HyxError::Flush(error);
//   }
//
// HyxTalvexInputError and HyxTalvexInternalError tell what happened by a key, which GetId answers. The two classes use
// the same numbers for different keys, so look at the class as well: error->IsAKindOf("HyxTalvexInputError").
// HyxGeoObInError and HyxGeoObIntError tell it by a message id, which GetMsgId answers.
//
// Where a comment calls a misuse "fatal", HyxFatalError (HyxError.h) is raised. It can be caught like any other error.
//
// Each class has two static functions, which take the key or the message id and then the parameters of its text. Raise
// throws a new error, marked with the caller's file and line. Make answers it without throwing, and the caller owns it.
//
//   HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueLargerThanR, "radius", 0.0);
//   HyxGeoObInError::Raise("GeoObInClosedFactory", "CreateLine");
//
// Where the sentence of a key would say something false, the error gets a message of its own. The parameters of the key
// come first; the message has them as {1}, {2} and so on, with any further ones behind them.
//
//   HyxTalvexInternalError::Raise({HyxTalvexInternalError::UnknownObjectType, "GeoObIntTypeTwice"}, type);

// The first argument of Raise and Make: a key, a message id of the catalog "HyxTalvex", or both as {key, "messageId"}.
// It notes the file and line at which it is made.
struct HyxErrorOrigin {
  HyxErrorOrigin(unsigned errorKey, const char* id = nullptr, const char* source = __builtin_FILE(),
                 int place = __builtin_LINE())
      : key(errorKey), messageId(id), file(source), line(place) {}
  HyxErrorOrigin(const char* id, const char* source = __builtin_FILE(), int place = __builtin_LINE())
      : HyxErrorOrigin(0u, id, source, place) {}

  template <class Error, class... T> Error* Make(const T&... parameters) const {
    Error* const error = new Error(key, messageId, messageId ? "HyxTalvex" : nullptr);
    if constexpr (requires { Error::errorTable; }) error->SetParameters(parameters...);
    if (messageId) error->SetNLSParameters(parameters...);
    error->Setup(file, line);
    return error;
  }

  unsigned key;
  const char* messageId;
  const char* file;
  int line;
};

// The first line in the body of an error class. It gives the class its name, its memory pool, the constructors of its
// base, Make and Raise.
#define HyxDeclareError(Class, Base)                                                                                   \
  HyxDeclareClass(Class, Base)                                                                                         \
  HyxDeclareClassPool(Class, 5, hyxqelPoolTEMP)                                                                        \
  using Base::Base;                                                                                                    \
  template <class... T> [[nodiscard]] static Class* Make(const HyxErrorOrigin& origin, const T&... parameters) {       \
    return origin.Make<Class>(parameters...);                                                                          \
  }                                                                                                                    \
  template <class... T>                                                                                                \
  [[noreturn, gnu::cold]] static void Raise(const HyxErrorOrigin& origin, const T&... parameters) {                    \
    Make(origin, parameters...)->Throw(origin.file, origin.line);                                                      \
  }

// The caller gave something invalid. The comment behind a key lists the parameters that Raise takes for it; "what" is a
// text that names the offending argument.
//
// A key such as InvalidInputValueLargerThanR says what the value should have been, here larger than the bound. Its last
// letter gives the type of the bounds: I for integers, R for doubles and C for texts.
class HyxTalvexInputError : public HyxQelInputError {
  HyxDeclareError(HyxTalvexInputError, HyxQelInputError)

  enum Key : unsigned {
    InvalidPointer = 0x20001,                           // what
    InvalidInput,                                       // what is negative
    InvalidSupport,                                     // type name
    InvalidInputValueSmallerThanI,                      // what, bound
    InvalidInputValueLargerThanI,                       // what, bound
    InvalidInputValueBeetweenI,                         // what, low, high
    InvalidInputValueSmallerThanR,                      // what, bound
    InvalidInputValueLargerThanR,                       // what, bound
    InvalidInputValueBeetweenR,                         // what, low, high
    InvalidInputValueSmallerThanC,                      // what, bound
    InvalidInputValueLargerThanC,                       // what, bound
    InvalidInputType,                                   // argument
    InvalidInputObjectNotInInfiniteBox,                 // what
    InvalidInputObjectTypeNotSupported,                 // what, type name
    InvalidInputObjectIsEmpty,                          // what, missing content
    InvalidInputCoordinatesDifferentFromPreviousOnes,   // x, y, z, former x, y, z
    InvalidInputPointIsNotOnSurface,                    // x, y, z
    InvalidInputMacroElementWithSeveralComponents,
    InvalidInputMergeIsNotPossible,
    InvalidSurface,
    ObjectCannotBeReferredTo,
    ModificationWhileEquationOpened,
    InvalidInputOrientation,
    InvalidInputObjectCannotBelongToSeveralObjects,   // new owner, what, owner
    InvalidInputCurveDoesNotBelongToEdgeCurve,
    InvalidInputCurveSeveralTimesInEdgeCurve,
    CloudOfPointsVectorIsNotDefined,
    SelfIntersectingSurface,   // surface, quantity, value
    PointNotOnSurface,         // surface, x, y, z
    BadOrder,                  // what, relation, other
    IntervalPeriodConflict,    // what, relation
    NonIncreasingValues,       // what
    InvalidInputPeriodicMultiplicities,
    InvalidInputNonPeriodicMultiplicities,   // the multiplicity required
  };

  static const HyxErrDsc errorTable[];
  static const unsigned errorTableLength;
  void GetErrorTable(unsigned* length, const HyxErrDsc** table) const override;
};

// Something went wrong inside the library, operations were called in the wrong order, or an object lacks the operation
// that was called. The comment behind a key lists the parameters that Raise takes for it.
class HyxTalvexInternalError : public HyxQelInternalError {
  HyxDeclareError(HyxTalvexInternalError, HyxQelInternalError)

  enum Key : unsigned {
    UnavailableMethod = 0x20001,   // method, class
    ObjectCreationFailed,          // class
    InterfaceBindingFailed,        // implementation, interface
    InvalidOrderMethodCall,        // method, the method that must be called before it
    InvalidParameterValue,
    InvalidObjectType,                 // type
    ObjectShouldBeA,                   // what, type name
    InvalidMethodCall,                 // method
    NotValuableParameter,              // method
    GetLimitsOnEmptyBox,               // method, class
    PointSurfaceProjectionFailed,      // x, y, z
    PointCurveProjectionFailed,        // x, y, z
    UnavailableResult,                 // result, class
    UnsetObject,                       // what
    InvalidStreamUnstreamOrder,        // activity, method, tag, type
    InvalidStreamUnstreamOfLinks,      // activity, method, condition, tag, type
    InvalidStreamLinksCountExceeded,   // tag, type
    CorruptedContainer,
    UnknownObjectType,   // type
    UnknownVersion,      // version as text
    PartlyLoaded,        // method
  };

  static const HyxErrDsc errorTable[];
  static const unsigned errorTableLength;
  void GetErrorTable(unsigned* length, const HyxErrDsc** table) const override;
};

class HyxGeoObInErrorDataQel;

// The caller gave something invalid, and a message of the catalog msgcatalog/HyxTalvex.HyxNls says what.
class HyxGeoObInError : public HyxQelInputError {
  HyxDeclareError(HyxGeoObInError, HyxQelInputError)

  // Answers this error if it is a HyxGeoObInErrorDataQel, and null otherwise.
  virtual HyxGeoObInErrorDataQel* IsDataQel() { return nullptr; }
};

// An internal error that is described by a message of the catalog msgcatalog/HyxTalvex.HyxNls.
class HyxGeoObIntError : public HyxQelInternalError {
  HyxDeclareError(HyxGeoObIntError, HyxQelInternalError)

  enum Key : unsigned { NotImplemented = 13 };
};

// Reports a broken invariant: writes the code and the text on HyxQelOutput::GetErr, then raises HyxTalvexInternalError
// with the code as its key. The text may be null. `object` is not read; it is passed to be seen in a debugger.
[[noreturn]] void qelier(unsigned code, const void* object, const char* text = nullptr,
                         const char* file = __builtin_FILE(), int line = __builtin_LINE());

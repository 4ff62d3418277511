#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelError.h"

// The errors of this library. Raise throws one from the caller's file and line; Make answers it unraised, with its one
// reference:
//
//   HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueLargerThanR, "radius", 0.0);
//   HyxGeoObIntError::Raise({13, "GeoObIntUnavailableMethod"}, "GetBoundingBox", IsA());

// What an error is raised with, and where: a key, a message id of the catalog "HyxTalvex", or both.
struct HyxErrorOrigin {
  HyxErrorOrigin(unsigned key, const char* messageId = nullptr, const char* file = __builtin_FILE(),
                 int line = __builtin_LINE())
      : key(key), messageId(messageId), file(file), line(line) {}
  HyxErrorOrigin(const char* messageId, const char* file = __builtin_FILE(), int line = __builtin_LINE())
      : HyxErrorOrigin(0u, messageId, file, line) {}

  template <class Error, class... T> Error* Make(const T&... parameters) const {
    Error* const error = new Error(key, messageId, messageId ? "HyxTalvex" : nullptr);
    if constexpr (requires { Error::errorTable; }) error->SetParameters(parameters...);
    else error->SetNLSParameters(parameters...);
    error->Setup(file, line);
    return error;
  }

  unsigned key;
  const char* messageId;
  const char* file;
  int line;
};

// First line of the body of an error class: its description, its pool, the constructors of its base, Make and Raise.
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

// The caller gave something invalid. Behind each key stand its parameters; an ending I, R or C says that the bounds are
// integers, doubles or texts.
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
    InvalidInputNonPeriodicMultiplicities,   // due multiplicity
  };

  static const HyxErrDsc errorTable[];
  static const unsigned errorTableLength;
  void GetErrorTable(unsigned* length, const HyxErrDsc** table) const override;
};

// An invariant broke, or an object lacks an operation. Behind each key stand its parameters.
class HyxTalvexInternalError : public HyxQelInternalError {
  HyxDeclareError(HyxTalvexInternalError, HyxQelInternalError)

  enum Key : unsigned {
    UnavailableMethod = 0x20001,   // method, class
    ObjectCreationFailed,          // class
    InterfaceBindingFailed,        // implementation, interface
    InvalidOrderMethodCall,        // method, method due before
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
  };

  static const HyxErrDsc errorTable[];
  static const unsigned errorTableLength;
  void GetErrorTable(unsigned* length, const HyxErrDsc** table) const override;
};

class HyxGeoObInErrorDataQel;

// Invalid input, told by a message of the catalog (msgcatalog/HyxTalvex.HyxNls). Its parameters are texts.
class HyxGeoObInError : public HyxQelInputError {
  HyxDeclareError(HyxGeoObInError, HyxQelInputError)

  virtual HyxGeoObInErrorDataQel* IsDataQel() { return nullptr; }   // this error, when it is of that class
};

// An internal error told in the same way.
class HyxGeoObIntError : public HyxQelInternalError {
  HyxDeclareError(HyxGeoObIntError, HyxQelInternalError)
};

// Writes the code and the text on the error channel, then raises HyxTalvexInternalError with the code as its key. The
// object is there for the debugger.
[[noreturn]] void qelier(unsigned code, const void* object, const char* text = nullptr,
                         const char* file = __builtin_FILE(), int line = __builtin_LINE());

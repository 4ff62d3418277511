#pragma once
#include "HyxTalvexError.h"
#include <span>

// Refuses input that the caller can mend: raises HyxTalvexInternalError::ObjectCreationFailed with the name of a class,
// and with a message of the catalog HyxTalvex and its parameters.
template <class... T>
[[noreturn, gnu::cold]] void HyxRefuseInput(const char* className, HyxErrorOrigin message, const T&... parameters) {
  message.key = HyxTalvexInternalError::ObjectCreationFailed;
  HyxTalvexInternalError::Raise(message, className, parameters...);
}

// Refuses an object or arguments that don't suit an operation. The message names the header of the class, which tells
// what the operation asks for.
[[noreturn, gnu::cold]] inline void HyxRefuseUnsuited(const char* className, const char* file = __builtin_FILE(),
                                                      int line = __builtin_LINE()) {
  HyxRefuseInput(className, {0, "GeoObIntUnsuited", file, line});
}

// A parameter for a message, with enough digits to tell it from a knot beside it.
inline HyxUnicodeString HyxParameterText(double parameter) { return HyxUnicodeString::Format("%.12g", parameter); }

// Refuses a parameter that lies outside the knots, or not behind the one before it.
[[noreturn, gnu::cold]] inline void HyxRefuseParameter(double parameter, std::span<const double> knots,
                                                       const char* file = __builtin_FILE(),
                                                       int line = __builtin_LINE()) {
  HyxRefuseInput("HyxMathNurbsMultiForm", {0, "GeoObIntFormParameter", file, line}, HyxParameterText(parameter),
                 HyxParameterText(knots.front()), HyxParameterText(knots.back()));
}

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

// Refuses a parameter that lies outside the knots, or not behind the one before it.
[[noreturn, gnu::cold]] inline void HyxRefuseParameter(double parameter, std::span<const double> knots,
                                                       const char* file = __builtin_FILE(),
                                                       int line = __builtin_LINE()) {
  // The digits tell a parameter that lies outside by little more than rounding from the knot.
  const auto precise = [](double value) { return HyxUnicodeString::Format("%.12g", value); };
  HyxRefuseInput("HyxMathNurbsMultiForm", {0, "GeoObIntFormParameter", file, line}, precise(parameter),
                 precise(knots.front()), precise(knots.back()));
}

/*
 * Finds the number of a version constant by comparing its name with each row of
 * HYX_VERSION_LEVELS.
 */
#include "HyxQelVersionLevel.h"
#include <string_view>

int HyxQelImplTableOfVersionning::GetCurLevel(const char* name) {
  constexpr std::string_view prefix = "HyxQelVersionLevel_";
  // A std::string_view must not be built from a null pointer.
  std::string_view wanted = name ? name : "";
  if (wanted.starts_with(prefix)) wanted.remove_prefix(prefix.size());
#define HYX_ANSWER_LEVEL(level, number)                                                                                \
  if (wanted == #level) return number;
  HYX_VERSION_LEVELS(HYX_ANSWER_LEVEL)
#undef HYX_ANSWER_LEVEL
  return 0;
}

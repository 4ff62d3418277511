/*
 * Turns slashes into backslashes, and takes the extension after the last dot: "a.b.NQel" gives
 * "NQel", ".NQel" gives nothing.
 */
#include "HyxQelModelPath.h"
#include <algorithm>

HyxQelModelPath::HyxQelModelPath(const char* path) : _path(path ? path : "") { std::ranges::replace(_path, '/', '\\'); }

std::string_view HyxQelModelPath::ExtensionOf(const char* path) {
  const std::string_view text = path ? path : "";
  const size_t dot = text.rfind('.');
  return dot == text.npos || dot == 0 ? "" : text.substr(dot + 1);
}

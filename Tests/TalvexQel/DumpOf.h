#pragma once
#include "HyxQelObject.h"
#include "HyxQelOutput.h"
#include "HyxTalvex.h"
#include <sstream>

// All that defines a geometry, as text.
inline std::string DumpOf(const HyxGeometry& geometry) {
  std::ostringstream text;
  HyxQelOutput output(&text);
  geometry.IsQelKb()->Dump(output);
  return text.str();
}

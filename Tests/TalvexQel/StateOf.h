// What a geometry is, to be compared with what a stream gives back.
#pragma once
#include "HyxTalvex.h"
#include <cstdint>
#include <string>
#include <vector>

// The dump, without the lines that name the object itself.
std::string DefinitionOf(const HyxGeometry&);

// The limits, and the values at some positions inside them and at their ends, as bits. What the geometry can't evaluate
// raises its error.
std::vector<std::uint64_t> ValuesOf(const HyxGeometry&);

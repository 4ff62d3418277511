#include "HyxMathFunctionGeneral.h"
#include <cstring>

int HyxMathFunctionGeneral::IsAKindOf(const char* className) const { return className && !std::strcmp(className, IsA()); }

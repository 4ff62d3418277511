#pragma once
#include <functional>

typedef std::function<unsigned(void* element)> HyxHashFct;
typedef std::function<int(void* stored, void* probe)> HyxCompareFct;

#pragma once
#include <version>

// Texts and other objects hold values of the standard library, and each standard library lays them out in its own way.
#ifndef __GLIBCXX__
#error "HyxTalvex is built with libstdc++, and so is a program that uses it: compile without -stdlib=libc++"
#endif

#if __cplusplus < 202002L
#error "HyxTalvex needs C++20: compile with -std=c++20"
#include "C++20"   // There is no such file. This stops the compiler, which would list a hundred errors after that one.
#endif

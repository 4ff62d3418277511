#pragma once
#include <version>

// Texts and other objects hold values of the standard library, and each standard library lays them out in its own way.
#ifndef __GLIBCXX__
#error "HyxTalvex is built with libstdc++, and so is a program that uses it: compile without -stdlib=libc++"
#endif

#pragma once

typedef void (*LibraryFunction)();   // the caller casts it to the entry's real type

// The function that `library` offers under the unmangled name `entry`, or null when either is absent; a later call may
// succeed. Functions given to HyxDeclareFunction come first. Then lib<library>.so is loaded, once and for good, from
// the folder of this library or by the loader's search path. Without a library name only what is loaded already is
// searched.
//
// A library that is there and can't be loaded, such as for want of memory or file handles, raises an error with the
// loader's reason.
LibraryFunction HyxGetFunctionAddress(const char* library, const char* entry);

// Offers a function without a shared library. A null function takes the offer back.
void HyxDeclareFunction(const char* library, const char* entry, LibraryFunction function);

#pragma once

// Formulas that are evaluated millions of times are fastest as one piece of code. HYX_ALWAYS_INLINE stands before a
// function that is copied into all its callers, and HYX_INLINE_CALLS before one that takes in all that it calls.
//
// Under the address sanitizer of g++ both are empty. With its checks and those for undefined behaviour in each copy, a
// single source would take a quarter of an hour to compile. The latter alone, which no macro tells, make that three
// minutes. Clang has no such trouble.
#ifdef __SANITIZE_ADDRESS__
#define HYX_ALWAYS_INLINE
#define HYX_INLINE_CALLS
#else
#define HYX_ALWAYS_INLINE [[gnu::always_inline]]
#define HYX_INLINE_CALLS [[gnu::flatten]]
#endif

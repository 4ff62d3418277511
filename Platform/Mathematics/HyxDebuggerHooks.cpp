#include "HyxDebuggerHooks.h"

// The empty statement keeps the optimiser from dropping calls.
#define HYX_DEFINE_HOOK(name)                                                                                          \
  [[gnu::noinline]] void name(const void*, long long) { asm volatile(""); }
HYX_DEBUGGER_HOOKS(HYX_DEFINE_HOOK)

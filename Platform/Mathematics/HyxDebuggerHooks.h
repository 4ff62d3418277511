#pragma once

// Places for breakpoints. The functions are empty, results never depend on them, and callers pass what they have at
// hand. They stand on paths that report something, never in an innermost loop.
// clang-format off
#define HYX_DEBUGGER_HOOKS(hook) \
  hook(hyxqelerror) hook(hyxqelerrordebugoneshotormore) hook(hyxqelnotyetdefined) \
  hook(hyxqelrunoperator) hook(hyxqeloperatorid) hook(hyxqelforcesafeIPR) \
  hook(hyxvdko) hook(hyxvdio) hook(hyxvdolk) hook(hyxvdslow) hook(hyxvdnqel) hook(hyxvdfactory) \
  hook(hyxvdusetag) hook(hyxvdusetags) hook(hyxvdlistmembers) hook(hyxvdinittransactionbit) \
  hook(hyxvdkowarn) hook(hyxvdwarn) hook(hyxvdkos) hook(hyxvdfreeze)
// clang-format on

#define HYX_DECLARE_HOOK(name) extern "C" void name(const void* subject = nullptr, long long value = 0);
HYX_DEBUGGER_HOOKS(HYX_DECLARE_HOOK)
#undef HYX_DECLARE_HOOK

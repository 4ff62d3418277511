#pragma once
#include "HyxIQelSession.h"

// Answers the session of the process, which the first call makes. It stays the library's: don't release it. The answer
// is null once the library has cleaned up at the exit of the process.
HyxIQelSession* HyxQelQuerySession();

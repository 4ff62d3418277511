#pragma once
#include "HyxIQelSession.h"

// The session of the process, made at the first call; no reference is added. Null once the library has cleaned up at
// exit.
HyxIQelSession* HyxQelQuerySession();

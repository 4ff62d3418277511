#include "HyxQelMutex.h"

namespace {
int mode = 0;
}

int HyxQelThreadManager::GetMode() { return mode; }
void HyxQelThreadManager::SetMode(int newMode) { mode = newMode; }

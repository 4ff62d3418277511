#include "HyxQelReplayRecord.h"

const char* HyxQelReplayRecord::_CurrentFileName = nullptr;

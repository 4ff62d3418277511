#pragma once

// null when undefined, "" when defined empty; the text stays valid for the life of the process
const char* HyxGetEnv(const char* name);
// 0 = DEFINED, else non-zero and the value untouched; value may be null
int HyxGetEnvValue(const char* name, const char** value);

int HyxGetLoginName(char* buffer, int size);   // 0 = done; cut to size with its end zero
int HyxDevelopmentStage(int = 0);              // 1 when the variable HyxDevelopmentStage is TRUE
int HyxGiveUniqueAttributeKey();               // a new key at each call, clear of keys chosen by hand

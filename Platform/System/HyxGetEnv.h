#pragma once

// The value of an environment variable: null when it is undefined, "" when it is defined empty. The text stays valid
// for the life of the process.
//
// A program with more rights than whoever has started it, such as a setuid program, finds no variable defined: it would
// write where they say.
const char* HyxGetEnv(const char* name);
// Answers 0 when the variable IS defined, and then gives its value. Otherwise it answers 1 and leaves `*value` alone.
// `value` may be null.
int HyxGetEnvValue(const char* name, const char** value);

// Writes the user's name, cut to `size` bytes with its closing zero. Answers 0 on success.
int HyxGetLoginName(char* buffer, int size);
// Answers 1 when the environment variable HyxDevelopmentStage is TRUE, else 0.
int HyxDevelopmentStage(int = 0);
// Answers a new key at each call, far above the keys that are chosen by hand.
int HyxGiveUniqueAttributeKey();
// Writes one line on the standard error of the process.
void HyxSysLogAbend(const char* text);

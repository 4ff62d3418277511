/*
 * Answers questions about the process and its user: environment variables, login name, development
 * stage and unique keys. Variables are read through HyxGetEnv, which keeps a lasting copy of each
 * text.
 */
#include "HyxGetEnv.h"
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <pwd.h>
#include <string>
#include <unistd.h>
#include <unordered_set>

const char* HyxGetEnv(const char* name) {
  const char* value = name ? secure_getenv(name) : nullptr;
  if (!value) return nullptr;
  // The environment's own text dies when the variable changes, so each text met is kept once.
  static std::mutex mutex;
  // The set is never destroyed, and growing it doesn't move its strings, so pointers handed out
  // earlier stay valid.
  static auto& texts = *new std::unordered_set<std::string>;
  const std::lock_guard lock(mutex);
  return texts.emplace(value).first->c_str();
}

int HyxGetEnvValue(const char* name, const char** value) {
  const char* found = HyxGetEnv(name);
  if (!found) return 1;
  if (value) *value = found;
  return 0;
}

int HyxGetLoginName(char* buffer, int size) {
  passwd entry;
  passwd* found = nullptr;
  char texts[4096];
  // getpwuid_r also answers 0 when the user has no entry; only the null `found` tells that.
  if (size <= 0 || getpwuid_r(getuid(), &entry, texts, sizeof texts, &found) || !found) return 1;
  std::snprintf(buffer, size, "%s", entry.pw_name);
  return 0;
}

int HyxDevelopmentStage(int) {
  const char* stage = HyxGetEnv("HyxDevelopmentStage");
  return stage && !std::strcmp(stage, "TRUE");
}

int HyxGiveUniqueAttributeKey() {
  // Being atomic, the counter gives two threads different keys.
  static std::atomic<int> next = 1000000;
  return next++;
}

void HyxSysLogAbend(const char* text) { std::fprintf(stderr, "%s\n", text); }

/*
 * Handles moments in local time, measures processor and elapsed time by handle, and makes unique
 * identifiers. A moment is kept as seconds and becomes a date only to be checked or written as
 * text. The timers share one list under one mutex. A handle is an index into that list, and
 * nothing is removed from it, so a handle stays valid once given. Identifiers have a lock and a
 * counter of their own.
 */
#include "HyxTime.h"
#include "HyxGuid.h"
#include <algorithm>
#include <chrono>
#include <ctime>
#include <mutex>
#include <random>
#include <unistd.h>
#include <vector>

namespace {

using Clock = std::chrono::steady_clock;

struct Timer {
  std::clock_t cpu = std::clock();
  Clock::time_point start = Clock::now();
};

struct Timers {
  std::mutex mutex;
  std::vector<Timer> timers;   // by handle

  bool Has(int handle) const { return handle >= 0 && handle < static_cast<int>(timers.size()); }
};

Timers& AllTimers() {
  static auto* timers = new Timers;   // never destroyed
  return *timers;
}

}

HyxTime HyxTime::GetCurrentLocalTime() {
  HyxTime now;
  now._seconds = std::time(nullptr);
  return now;
}

int HyxTime::Settime_t(long long seconds) {
  std::tm date;
  const std::time_t time = seconds;
  // The date is not used. The call only tells whether the year of these seconds fits in a tm.
  if (!localtime_r(&time, &date)) return E_FAIL;
  _seconds = seconds;
  return 0;
}

HyxUnicodeString HyxTime::ConvertToString(const char* format) const {
  std::tm date = {};
  const std::time_t time = _seconds;
  localtime_r(&time, &date);
  // strftime answers 0 for an empty result and for too little room alike. The added '.' rules out the first.
  const std::string ended = std::string(format ? format : "") + '.';
  std::string text(64, '\0');
  const auto write = [&] { return std::strftime(text.data(), text.size(), ended.c_str(), &date); };
  size_t length = write();
  while (length == 0) {
    text.resize(2 * text.size());
    length = write();
  }
  // Drops the added '.': an empty format gives length 1, and so an empty text.
  text.resize(length - 1);
  return HyxUnicodeString(std::move(text));
}

int HyxResetTimes(int handle) {
  Timers& all = AllTimers();
  const std::lock_guard lock(all.mutex);
  if (!all.Has(handle)) {
    // An unknown handle is replaced by the next free one: with 3 timers, 7 becomes 3.
    handle = static_cast<int>(all.timers.size());
    all.timers.emplace_back();
  }
  all.timers[handle] = Timer();
  return handle;
}

void HyxGetTimes(int handle, unsigned* cpu, unsigned* elapsed) {
  Timers& all = AllTimers();
  const std::lock_guard lock(all.mutex);
  const Timer now;
  const Timer since = all.Has(handle) ? all.timers[handle] : now;
  *cpu = static_cast<unsigned>((now.cpu - since.cpu) / (CLOCKS_PER_SEC / 1000));
  *elapsed =
      static_cast<unsigned>(std::chrono::duration_cast<std::chrono::milliseconds>(now.start - since.start).count());
}

HyxUuid HyxUuid::Create() {
  using namespace std::chrono;
  static std::mutex mutex;
  static const unsigned random = std::random_device()();
  static long long last = 0;

  const std::lock_guard lock(mutex);
  // The microsecond moves on even when the clock has not.
  last = std::max<long long>(last + 1, duration_cast<microseconds>(system_clock::now().time_since_epoch()).count());
  // The random number is drawn once per process, and a forked child inherits it, so the process
  // number tells the two apart. A count of 1700000000123456 microseconds gives the words
  // 1700000000 and 123456.
  const long long words[] = {random, getpid(), last / 1000000, last % 1000000};
  HyxUuid id;
  for (int i = 0; i < 4; ++i)
    for (int k = 0; k < 4; ++k) id.Bytes[4 * i + k] = static_cast<unsigned char>(words[i] >> (24 - 8 * k));
  return id;
}

unsigned HyxUuid::GetWord(int i) const {
  unsigned word = 0;
  if (i >= 0 && i < 4)
    for (int k = 0; k < 4; ++k) word = word << 8 | Bytes[4 * i + k];
  return word;
}

#pragma once

class HyxString;

// Data that running operators post for code deep below them. There is one stack for each thread.
class HyxFedEx {
public:
  // The code under which the running operator posts its HyxSoftwareConfiguration*.
  static constexpr int ConfigurationCode = 7;

  // Posts data under a code that says what it is, and a key that says who posted it. The poster keeps the data alive.
  static void Put(int code, const void* key, void* data);
  // Drops the entries of that code, down to and including the newest one of that key. When none has that key, it drops
  // nothing.
  static void UnstackUntil(int code, const void* key);
  // The data that was posted last under that code; null when there is none.
  static void* Last(int code);
};

// The identifier of the outermost operator that runs on this thread; null when none runs, or when it has none. The text
// is not copied.
const HyxString* HyxQelGetLevel1OperatorId();
void HyxQelSetLevel1OperatorId(const HyxString*);

#pragma once

// What running operators post for code deep below; one stack for each thread.
class HyxFedEx {
public:
  // code 7: a HyxSoftwareConfiguration*. The poster keeps it alive
  static void Put(int code, const void* key, void* data);
  // drops the entries of that code down to the newest one of that key; none of that key: nothing
  static void UnstackUntil(int code, const void* key);
  static void* Last(int code);   // posted last; null when none
};

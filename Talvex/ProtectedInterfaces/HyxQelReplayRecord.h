#pragma once

// The recording of operator runs into files that can be replayed.
class HyxQelReplayRecord {
public:
  static const char* _CurrentFileName;   // of the record that is being written; null or empty while there is none
};

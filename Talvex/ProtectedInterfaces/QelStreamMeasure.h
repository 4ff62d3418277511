#pragma once

// What a self-check of incremental saves has measured of them, and of ordinary saves beside them.
struct QelStreamMeasureData {
  struct Times {
    double cpu = 0, elapsed = 0;   // seconds
  };
  Times standardSave, incrementalSave, standardOpen, incrementalOpen;
  unsigned long long standardSize = 0, incrementalSize = 0;   // bytes
};

// Times one save or load after the other. Nothing happens unless it is active.
class QelStreamMeasure {
public:
  enum MeasureType { StandardSave, StandardOpen, IncrementalSave, IncrementalOpen };

  static void Activate();   // begins with zeros
  static void Inactive();   // forgets what was measured
  static bool IsActivate() { return GetGlobalMeasure() != nullptr; }
  static QelStreamMeasureData* GetGlobalMeasure();   // null while it is inactive

  // The timer.
  static void Reset();
  static void Start();
  static void End();
  // Keeps what the timer took between Start and End.
  static void UpdateMeasureData(MeasureType);
  // Keeps the length of the stream, but only of saves.
  static void SetStreamSize(unsigned long long size, MeasureType);
};

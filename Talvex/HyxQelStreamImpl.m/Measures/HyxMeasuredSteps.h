#pragma once
#include "HyxQelStatisticsFile.h"

class HyxQelOperator;
struct HyxWobMeasureGlobal;

// The table of measured steps, in the measure's home directory: what each has taken, and inside which others it ran.
// A verbose measure also writes a report of each step, and a record of its operator that can be run again.
class HyxMeasuredSteps {
public:
  // Tells of the innermost step of the measure, when it ends.
  void Publish(const HyxWobMeasureGlobal&, const char* operation, const char* domain, void* op);

private:
  void Begin(const HyxWobMeasureGlobal&);
  void AppendRow(const HyxWobMeasureGlobal&, const char* operation);
  void Report(const HyxWobMeasureGlobal&, const char* operation, const char* domain);
  void Record(const HyxWobMeasureGlobal&, const char* operation, HyxQelOperator&) const;

  HyxQelStatisticsFile _table;
  std::string _home;    // the directory that the table lies in; empty while there is no table
  std::string _start;   // of the names of all files, with the directory
  int _stepCount = 0, _reportCount = 0;
};

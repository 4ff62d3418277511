#pragma once

// The timer of HyxQelOperator_Timer_Start, as the runs of operators use it.
namespace HyxQelOperatorTimer {

// Milliseconds since the timer was started. They are cut to 32 bits, so differences must be taken unsigned.
struct Times {
  unsigned cpu = 0, elapsed = 0;
};

// Called around each run. They do something only for outermost runs, which have the level 1, while the timer runs.
Times StartRun(int level);
// Adds the run to the totals, and prints the lines that the mode of the timer asks for.
void EndRun(int level, const Times& start, const char* operatorName);

}

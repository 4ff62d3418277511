#include "HyxGuid.h"
#include "HyxTime.h"
#include <climits>
#include <cstdlib>
#include <ctime>
#include <gtest/gtest.h>
#include <unistd.h>

TEST(Time, IsWrittenAsLocalDate) {
  setenv("TZ", "EST5", 1);
  tzset();
  HyxTime time;
  EXPECT_EQ(time.Settime_t(1000000000), 0);   // 9 September 2001, 1:46:40 UTC
  EXPECT_EQ(time.ConvertToString("%Y-%m-%d %H h %M"), "2001-09-08 20 h 46");
  EXPECT_EQ(time.ConvertToString(""), "");
  EXPECT_EQ(time.ConvertToString(std::string(500, 'x').c_str()).GetLengthInChar(), 500);
  EXPECT_EQ(time.Settime_t(LLONG_MAX), E_FAIL);
  EXPECT_EQ(time.Gettime_t(), 1000000000);
  EXPECT_TRUE(HyxTime() < time);
  unsetenv("TZ");
  tzset();
}

TEST(Timer, CountsFromItsLastReset) {
  const int timer = HyxResetTimes(), other = HyxResetTimes();
  EXPECT_NE(timer, other);
  usleep(30000);
  EXPECT_EQ(HyxResetTimes(other), other);
  unsigned cpu = 1, elapsed = 1, elapsedOther = 1;
  HyxGetTimes(other, &cpu, &elapsedOther);
  HyxGetTimes(timer, &cpu, &elapsed);
  EXPECT_GE(elapsed, 30u);
  EXPECT_LT(elapsedOther, elapsed);
  HyxGetTimes(-1, &cpu, &elapsed);
  EXPECT_EQ(cpu + elapsed, 0u);
}

TEST(Uuid, IsNeverTheSameTwice) {
  EXPECT_TRUE(HyxUuid().IsNull());
  const HyxUuid id = HyxUuid::Create();
  EXPECT_EQ(id.GetWord(1), static_cast<unsigned>(getpid()));
  EXPECT_NEAR(id.GetWord(2), std::time(nullptr), 2);
  HyxUuid last = id;
  for (int i = 0; i < 10000; ++i) {
    const HyxUuid next = HyxUuid::Create();
    ASSERT_LT(std::pair(last.GetWord(2), last.GetWord(3)), std::pair(next.GetWord(2), next.GetWord(3)));
    last = next;
  }
}

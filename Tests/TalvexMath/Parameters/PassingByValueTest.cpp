/*
 * Checks that positions and limits on curves and surfaces can be passed and combined by value
 * without allocating memory.
 */
#include "Allocations.h"
#include "Positions.h"

static_assert(std::is_trivially_copyable_v<HyxCrvParam> && std::is_trivially_copyable_v<HyxSurParam> &&
              std::is_trivially_copyable_v<HyxSurLimits>);
// Only the destructor is checked here: copying empty limits resets their stored ends, so the copy
// isn't a plain copy of bytes.
static_assert(std::is_trivially_destructible_v<HyxCrvLimits>);

TEST(PositionsAndLimits, AllocateNothing) {
  if (!CanCountAllocations()) GTEST_SKIP() << "needs the address sanitizer";
  // Printing must be counted, or a count of 0 below would prove nothing.
  ASSERT_GT(AllocationsOf([] { Printed(Interval(0, 1)); }), 0);

  bool onCurve = false, onSurface = false;
  const std::optional<int> count = AllocationsOf([&] {
    HyxCrvLimits interval;
    interval.AddInside(At(3));
    interval.SetToUnion(HyxCrvLimits(interval), Interval(12, 25));
    // Half of 3 to 25 is 14. In the box, v from 50 to 250 gives 150 in the same way.
    const HyxCrvParam position(0.5, interval);
    onCurve = position == At(14) && position < interval.GetEndParam() && interval.IsContaining(position, 0.1) &&
              interval == Interval(3, 25);

    HyxSurLimits box;
    box.AddInside(At(3, 50));
    box.SetToUnion(HyxSurLimits(box), Box(12, 25, 60, 250));
    const HyxSurParam point(0.5, 0.5, box);
    onSurface = point == At(14, 150) && point != box.GetEndParam() && box.IsContaining(point, 0.1) &&
                box == Box(3, 25, 50, 250);
  });
  EXPECT_EQ(count, 0);
  EXPECT_TRUE(onCurve && onSurface);
}

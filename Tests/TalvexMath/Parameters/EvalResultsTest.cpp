/*
 * Checks which values an evaluation on a curve or surface hands out. A command is a mask of
 * ordered values; it governs both the local result, which keeps the vectors of one point in a flat
 * array, and the full result, which keeps a set or grid of points for each value. The named
 * accessors raise an error for a value that isn't ordered. Stored numbers outlive a change of
 * command, so ordering a value again can bring them back.
 */
#include "Allocations.h"
#include "ErrorOf.h"
#include "HyxCrvEvalLocal.h"
#include "HyxCrvEvalResult.h"
#include "HyxSurEvalResult.h"
#include "HyxTalvexError.h"
#include <gtest/gtest.h>

namespace {

using Crv = HyxCrvEvalCommand;
using Sur = HyxSurEvalCommand;

static_assert(std::is_trivially_copyable_v<HyxCrvEvalLocal> && std::is_trivially_copyable_v<HyxSurEvalLocal>);

// The action is handed over twice, once for the error and once for its message, so it has to fail
// the same way on repetition. The spaces around the operation keep GetPoint from matching
// GetPoints.
void ExpectNotOrdered(const std::string& operation, auto action) {
  const HyxKept<HyxError> error = Caught(action);
  // The assertion leaves this helper when nothing was raised, before the null error is
  // dereferenced.
  ASSERT_TRUE(error) << operation;
  EXPECT_STREQ(error->IsA(), "HyxTalvexInputError");
  EXPECT_EQ(error->GetId(), HyxTalvexInternalError::UnavailableResult);
  EXPECT_NE(MessageOf(action).find(" " + operation + " "), std::string::npos) << operation;
}

Sur Only(int index) {
  Sur command;
  // A new command already orders the point, so it is cleared before the one value is ordered.
  command.Reset();
  command.OrderEval(index);
  return command;
}

}

TEST(EvalCommand, TakesTheMaskOfACurve) {
  EXPECT_EQ(Crv().GetMask(), Crv::EvalPoint.GetMask());
  // Bits beyond the third derivative are dropped from a curve mask.
  EXPECT_EQ(Crv(0x1F).GetMask(), Crv::EvalUpToThirdDerivative.GetMask());
  // A surface has the normal at bit 4, so the second and third derivatives of a curve move from 4
  // and 8 to 8 and 16. The full mask becomes 1 + 2 + 8 + 16 = 27, and ordering the normal adds 4
  // to make 31.
  for (const auto& [curveMask, surfaceMask] : {std::pair{1, 1}, {2, 2}, {4, 8}, {8, 16}, {0x1F, 27}})
    EXPECT_EQ(Sur(curveMask).GetMask(), surfaceMask);

  Sur command(15);
  EXPECT_FALSE(command.IsSetToEvalNormal());
  command.OrderEvalNormal();
  EXPECT_EQ(command.GetMask(), 31);
  // One of the second derivatives is enough for this query.
  EXPECT_TRUE(Only(Sur::SecondDerivUV).IsSetToEvalSecondDeriv());
}

TEST(EvalLocal, OfACurveGivesOnlyWhatIsOrdered) {
  HyxCrvEvalLocal local(Crv::EvalPoint);
  local.SetPoint({1, 2, 3});
  // SetValue writes by index without asking the command, unlike SetFirstDeriv. The vector stays
  // hidden until the second derivative is ordered below and then reads 4, 5, 6.
  local.SetValue(Crv::SecondDeriv, 4, 5, 6);
  ExpectNotOrdered("GetSecondDeriv", [&] { local.GetSecondDeriv(); });
  ExpectNotOrdered("EvalFirstDeriv", [&] { local.SetFirstDeriv({}); });
  ExpectNotOrdered("GetPoint", [] { HyxCrvEvalLocal().GetPoint(); });

  local.SetCommand(Crv::EvalUpToThirdDerivative);
  local.SetThirdDeriv({7, 8, 9});
  EXPECT_EQ(local.GetSecondDeriv().y, 5);
  // Four vectors of three numbers lie in order of derivation. The first derivative was never set
  // and reads as zeros.
  EXPECT_EQ(std::vector(local.GetValues(), local.GetValues() + 12),
            (std::vector<double>{1, 2, 3, 0, 0, 0, 4, 5, 6, 7, 8, 9}));
}

TEST(EvalLocal, AndResultOfASurfaceHoldEachVectorInItsPlace) {
  using L = HyxSurEvalLocal;
  using R = HyxSurEvalResult;
  // The index is both the bit to order and the place of the vector in the flat array. The error
  // text is listed separately because some setters report a name that begins with Eval.
  struct Value {
    int index;
    HyxMathVector (L::*get)() const;
    void (L::*set)(const HyxMathVector&);
    const char* setterInErrors;
    const HyxMathGridOfVectors& (R::*grid)() const;
  };
  for (const Value& value : std::initializer_list<Value>{
           {1, &L::GetFirstDerivU, &L::SetFirstDerivU, "EvalFirstDerivU", &R::GetFirstDerivU},
           {2, &L::GetFirstDerivV, &L::SetFirstDerivV, "SetFirstDerivV", &R::GetFirstDerivV},
           {3, &L::GetNormal, &L::SetNormal, "EvalNormal", &R::GetNormals},
           {4, &L::GetSecondDerivU2, &L::SetSecondDerivU2, "SetSecondDerivU2", &R::GetSecondDerivU2},
           {5, &L::GetSecondDerivUV, &L::SetSecondDerivUV, "SetSecondDerivUV", &R::GetSecondDerivUV},
           {6, &L::GetSecondDerivV2, &L::SetSecondDerivV2, "SetSecondDerivV2", &R::GetSecondDerivV2},
           {7, &L::GetThirdDerivU3, &L::SetThirdDerivU3, "SetThirdDerivU3", &R::GetThirdDerivU3},
           {8, &L::GetThirdDerivU2V, &L::SetThirdDerivU2V, "SetThirdDerivU2V", &R::GetThirdDerivU2V},
           {9, &L::GetThirdDerivUV2, &L::SetThirdDerivUV2, "SetThirdDerivUV2", &R::GetThirdDerivUV2},
           {10, &L::GetThirdDerivV3, &L::SetThirdDerivV3, "SetThirdDerivV3", &R::GetThirdDerivV3}}) {
    SCOPED_TRACE(value.index);
    L local{Sur()};
    // The default command orders none of these vectors, so each setter has to refuse first.
    ExpectNotOrdered(value.setterInErrors, [&] { (local.*value.set)({}); });
    local.SetCommand(Only(value.index));
    (local.*value.set)({1, 2, 3});
    // Vector i starts at 3 * i, so its y is at 3 * i + 1; for the normal, index 3, that is place
    // 10.
    EXPECT_EQ(local.GetValues()[3 * value.index + 1], 2);
    EXPECT_EQ((local.*value.get)().z, 3);

    R result;
    result.SetCommand(Only(value.index));
    result.SetNumberOfPoints(2, 3);
    // Rows and columns count from 0, so (1, 2) is the last point of a grid of 2 by 3.
    result.SetLocalResult(1, 2, local);
    EXPECT_EQ((result.*value.grid)().GetPoint(1, 2).y, 2);
  }
}

TEST(EvalLocal, IsMadeFilledAndCopiedWithoutAllocation) {
  if (!CanCountAllocations()) GTEST_SKIP() << "needs the address sanitizer";
  const std::optional<int> count = AllocationsOf([] {
    HyxCrvEvalLocal onCurve(Crv::EvalUpToFirstDerivative);
    onCurve.SetFirstDeriv({1, 2, 3});
    HyxSurEvalLocal onSurface(Sur(3));
    onSurface.SetFirstDerivV(HyxCrvEvalLocal(onCurve).GetFirstDeriv());
    EXPECT_EQ(HyxSurEvalLocal(onSurface).GetFirstDerivV().z, 3);
  });
  // The count is optional, and an absent one would also differ from 0 and fail.
  EXPECT_EQ(count, 0);
}

TEST(EvalResult, OfACurveKeepsSetsThatAreNoLongerOrderedUntilItIsCompressed) {
  HyxCrvEvalResult result;
  ExpectNotOrdered("GetPoints", [&] { result.GetPoints(); });
  result.SetNumberOfPoints(10);
  result.SetCommand(Crv::EvalUpToFirstDerivative);
  // Index 9 is the last of ten points, which the later reduction to four would cut off if it
  // touched this set.
  result.GetFirstDeriv().SetPoint(9, {1, 2, 3});

  result.SetCommand(Crv::EvalPoint);
  ExpectNotOrdered("GetFirstDeriv", [&] { result.GetFirstDeriv(); });
  // Only the ordered points shrink to 4; the first derivatives, no longer ordered, keep their ten.
  result.SetNumberOfPoints(4);
  EXPECT_EQ(result.GetPoints().GetNumberOfPoints(), 4);
  HyxCrvEvalResult compressed = result;
  compressed.Compress();

  // Once ordered again, the uncompressed result shows its old tenth vector, while the compressed
  // one has a set of the current size 4.
  for (HyxCrvEvalResult* each : {&result, &compressed}) each->SetCommand(Crv::EvalFirstDerivative);
  EXPECT_EQ(result.GetFirstDeriv().GetPoint(9).z, 3);
  EXPECT_EQ(compressed.GetFirstDeriv().GetNumberOfPoints(), 4);
}

TEST(EvalResult, OfASurfaceFillsOnlyWhatItOrdersAndSharesNothingWithACopy) {
  Sur command;
  command.OrderEvalNormal();
  HyxSurEvalResult result, copy;
  result.SetCommand(command);
  // Ordering alone makes an empty grid; the points come with SetNumberOfPoints.
  EXPECT_EQ(result.GetNormals().GetNumberOfRows(), 0);
  result.SetNumberOfPoints(2, 3);
  result.GetPoints().SetPoint(1, 2, {1, 2, 3});
  result.GetNormals().SetPoint(1, 2, {0, 0, 1});
  copy = result;
  // Clearing the original after the assignment shows whether the copy has grids of its own.
  result.GetPoints().SetPoint(1, 2, {});

  // The local result starts with an order for first derivatives only. GetLocalResult replaces that
  // by the order of the grid, point and normal, and fills just these; the 7 is left in the array,
  // but its getter now refuses.
  HyxSurEvalLocal local(Sur(2));
  local.SetFirstDerivU({7, 0, 0});
  copy.GetLocalResult(1, 2, local);
  EXPECT_EQ(local.GetPoint().y, 2);
  EXPECT_EQ(local.GetNormal().z, 1);
  EXPECT_EQ(local.GetValue(Sur::FirstDerivU)[0], 7);
  ExpectNotOrdered("GetFirstDerivU", [&] { local.GetFirstDerivU(); });
}

// Copies and moves of geometry, made by managers.
#include "Client.h"

namespace {

using MovedCopies = WithFactory;

// The order matters: the last step moves the line itself, so the copies that start from it at 10
// come first.
TEST_F(MovedCopies, OfALine) {
  HyxLine* const line = factory->CreateLine(HyxMathPoint(0, 0, 0), HyxMathPoint(10, 0, 0));
  HyxCloneManager clones(factory, HyxCloneAll, nullptr);
  clones.Add(line);
  clones.Run();
  auto* const clone = static_cast<HyxLine*>(clones.ReadImage(line));
  ASSERT_NE(clone, line);
  EXPECT_EQ(clone->GetEndLimit().GetParam(), 10);

  // Scales by 2 about x = 1, so the end at 10 goes to 1 + 2 * 9 = 19.
  const HyxMathTransformation twice(HyxMathPoint(1, 0, 0), 2);
  HyxTransfoManager copies(twice, factory, HyxTransfoManager::SingleDuplicate, nullptr);
  copies.Add(line);
  copies.Run();
  auto* const moved = static_cast<HyxLine*>(copies.ReadImage(line));
  EXPECT_EQ(moved->EvalPoint(moved->GetEndLimit()).x, 19);
  EXPECT_EQ(line->EvalPoint(line->GetEndLimit()).x, 10);

  // Replace moves the object in place, so its image is the line itself.
  HyxTransfoManager moves(twice, factory, HyxTransfoManager::Replace, nullptr);
  moves.Add(line);
  moves.Run();
  EXPECT_EQ(moves.ReadImage(line), line);
  EXPECT_EQ(line->EvalPoint(line->GetEndLimit()).x, 19);
}

}

// What users read where one key serves unlike cases.
#include "ErrorOf.h"
#include "FrFLycheWeights.h"
#include "HyxCrvEvalLocal.h"
#include "HyxKnotVector.h"
#include "HyxListOfHyxSurfaces.h"
#include "HyxMultiSurface.h"
#include "HyxQelJournalList.h"
#include "HyxSetOfCrvParams.h"
#include <functional>
#include <gtest/gtest.h>

TEST(ErrorTexts, TellWhatIsWrong) {
  const double knots[] = {0, 1, 2, 3}, inside[] = {1.5};
  const int multiplicities[] = {2, 1, 1, 2};
  const HyxKnotVector offset(1, false, 4, knots, multiplicities, /*indexOffset*/ 1);   // its arcs are 0, 1 and 2
  HyxKnotVector vector = offset, periodic(1, true, 3, 0.0, 1.0);
  const HyxMathPoint points[4];
  double work[7], value;
  int knot = 4, copy = 1;
  HyxListPtrHyxSurface twoSurfaces;
  for (int i = 0; i < 2; ++i) twoSurfaces.Append(nullptr);
  const HyxKeptJournal<HyxQelJournalList> journal(HyxQelCreateDefaultJournalList());

  const std::pair<std::function<void()>, const char*> cases[] = {
      {[] { HyxKnotVector(3, true, 0, 0.0, 1.0); }, "It needs at least one, with a knot at either end, and takes 9999"},
      {[] { HyxKnotVector(30000, false, 3000, 0.0, 1.0); },
       "The NumberOfControlPoints in ComputeNumberOfControlPoints too high value must be between 1 and 32767."},
      {[&] { offset.ConvertLocalToGlobalParameter(0, 3, value); },
       "There is no arc 3.\nThe arcs of this knot vector have the numbers from 0 to 2."},
      {[&] { offset.IsContinuousOnDomain(0, 1, 3); },
       "The ArcNum in  HyxKnotVector::IsContinuousOnDomain value must be between 0 and 2."},
      {[&] { offset.MoveInExtendedKnotVector(knot, copy, 1); },
       "The KnotIndex in  HyxKnotVector::MoveInExtendedKnotVector value must be between 0 and 3."},
      {[&] { offset.ParameterAssociatedToVertexRank(9); }, " leads beyond the first or the last knot."},
      {[&] { periodic.Extrapol(1, inside, nullptr); }, "It is periodic, so it has no ends"},
      {[&] { vector.Extrapol(1, inside, nullptr); }, "The new knots do not lie outside the old ones."},
      {[&] { AssignKnotWeight(&offset, points, 1, 3, 3, 0, nullptr, work, value); },
       "The LocIndex in AssignKnotWeight value must be between 0 and 3."},
      {[] { HyxMultiSurface(1 << 16, 1 << 16); }, "_Nv is 65536, and must be between 1 and 32767."},
      {[&] { HyxMultiSurface(1, 1, &twoSurfaces, nullptr); }, "iSurList->Size() is 2, and must be between 1 and 1."},
      {[&] { HyxMultiSurface(2, 1, &twoSurfaces, nullptr); }, "None was given for the patch in column 0 and row 0"},
      {[] { HyxCrvEvalLocal().GetPoint(); }, "The value of GetPoint was not ordered.\nA HyxCrvEvalLocal holds only"},
      {[] { HyxSetOfCrvParams(3, nullptr).GetPoint(3); },
       "There is no position 3.\nGetPoint counts the positions of a HyxSetOfCrvParams from 0, and their number is 3."},
      {[&] { journal->InsertJournal(journal.get()); }, "The journal has already been inserted."},
      {[] { HyxQelJournalList(nullptr, nullptr); }, "A journal needs a software configuration.\nGive it one"},
  };
  for (const auto& [action, text] : cases) {
    const std::string message = MessageOf(action);
    EXPECT_NE(message.find(text), std::string::npos) << "\"" << text << "\" is missing in:\n" << message;
  }
}

// Texts whose sentence says little of what is wrong, or something else, so that the parameters have to tell it.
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

TEST(ErrorTexts, TellWhatIsWrongThroughTheirParameters) {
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
      {[] { HyxKnotVector(3, true, 12000, 0.0, 1.0); },
       "The KnotsCount(or ArcCount) in HyxKnotVector (at most 10000) value must be larger than 1."},
      {[] { HyxKnotVector(30000, false, 3000, 0.0, 1.0); },
       "The NumberOfControlPoints in ComputeNumberOfControlPoints too high value must be between 1 and 32767."},
      {[&] { offset.ConvertLocalToGlobalParameter(0, 3, value); },
       "The iArcNum in HyxKnotVector (at most 2) value must be larger than -1."},
      {[&] { offset.IsContinuousOnDomain(0, 1, 3); },
       "The ArcNum in  HyxKnotVector::IsContinuousOnDomain value must be between 0 and 2."},
      {[&] { offset.MoveInExtendedKnotVector(knot, copy, 1); },
       "The KnotIndex in  HyxKnotVector::MoveInExtendedKnotVector value must be between 0 and 3."},
      {[&] { offset.ParameterAssociatedToVertexRank(9); },
       "Number of knots left for iMove in  HyxKnotVector::MoveInExtendedKnotVector is less than zero."},
      {[&] { periodic.Extrapol(1, inside, nullptr); },
       "The number of ends (a periodic vector has none) in HyxKnotVector Extrapol value must be larger than 0."},
      {[&] { vector.Extrapol(1, inside, nullptr); },
       "The NbOfParameters outside the knots in HyxKnotVector Extrapol value must be larger than 0."},
      {[&] { AssignKnotWeight(&offset, points, 1, 3, 3, 0, nullptr, work, value); },
       "The LocIndex in AssignKnotWeight value must be between 0 and 3."},
      {[] { HyxMultiSurface(1 << 16, 1 << 16); }, "The _Nv (at most 32767) value must be larger than 0."},
      {[&] { HyxMultiSurface(1, 1, &twoSurfaces, nullptr); },
       "The iSurList->Size() (at most 1) value must be larger than 0."},
      {[] { HyxCrvEvalLocal().GetPoint(); },
       "The GetPoint (not ordered by SetCommand) must be inside the infinite box."},
      {[] { HyxSetOfCrvParams(3, nullptr).GetPoint(3); },
       "GetPoint (no index 3 in this HyxSetOfCrvParams) class object could not be created."},
      {[&] { journal->InsertJournal(journal.get()); },
       "The number of new journals in InsertJournal (this one is already inserted) value must be larger than 0."},
      {[] { HyxQelJournalList(nullptr, nullptr); },
       "A HyxQelJournalList method cannot be called while missing the configuration of an object (tag 0, type 0), as "
       "far as linked objects processing is not completed."},
  };
  for (const auto& [action, text] : cases) {
    const HyxKept<HyxError> error = Caught(action);
    ASSERT_TRUE(error) << text;
    EXPECT_STREQ(error->GetNLSDiagnostic().CastToCharPtr(), text);
  }
}

// What users read where one key serves unlike cases.
#include "ErrorOf.h"
#include "FrFLycheWeights.h"
#include "HyxCrvEvalLocal.h"
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxKnotVectorInternal.h"
#include "HyxListOfHyxSurfaces.h"
#include "HyxMathSetOfPoints.h"
#include "HyxMsgCatalog.h"
#include "HyxMultiSurface.h"
#include "HyxQelJournalList.h"
#include "HyxSetOfCrvParams.h"
#include <filesystem>
#include <fstream>
#include <functional>
#include <gtest/gtest.h>

// Each case provokes one error and looks for a fragment of its message. Fragments suffice where
// only part of the text depends on the case; those with a line break also check that two parts of
// the message follow each other.
TEST(ErrorTexts, TellWhatIsWrong) {
  // The pair in inside serves two cases: both values lie within the knots 0 to 3, so they cannot
  // extend the vector, and they are equal, so no piece can lie between them.
  const double knots[] = {0, 1, 2, 3}, repeated[] = {0, 1, 1, 2}, inside[] = {1.5, 1.5};
  const int multiplicities[] = {2, 1, 1, 2};
  // The multiplicities add up to 6; less the degree 1 and one more, that makes 4 control points,
  // which is the number of points in the set and the number that HyxFrFNurbsBipar says it needs.
  const HyxKnotVector offset(1, false, 4, knots, multiplicities, /*indexOffset*/ 1);   // its arcs are 0, 1 and 2
  HyxKnotVector vector = offset, periodic(1, true, 3, 0.0, 1.0);
  HyxKnotVectorInternal withoutLeastGap;
  // With the check for the least gap switched off, the repeated knot 1 in {0, 1, 1, 2} gets as far
  // as the check that knots increase, whose text is wanted here.
  withoutLeastGap.SetInactiveCheck(HyxKnotVectorInternal::KnotGapCheck);
  const HyxMathPoint points[4];
  const HyxMathSetOfPoints set(4, points);
  HyxFrFNurbsMultiForm form(&set, 0, &offset, 3, 1, nullptr, HyxGetDefaultTolerance());
  double work[7], value;
  // One past the last index, since the four knots count from 0 to 3.
  int knot = 4, copy = 1;
  HyxListPtrHyxSurface twoSurfaces;
  // Two empty entries are too many for one patch but the right number for two. So the same list
  // yields the complaint about its size in one case and about a missing surface in the other.
  for (int i = 0; i < 2; ++i) twoSurfaces.Append(nullptr);
  const HyxKeptJournal<HyxQelJournalList> journal(HyxQelCreateDefaultJournalList());

  // The numbers are chosen to fail on one limit only. For example, 30000 and 3000 both lie below
  // 32767, and only the number of control points computed from them, 33000, is too high. The other
  // size, 1 << 16, is 65536 and must be reported as such, not cut down to 16 bits.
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
      {[&] { withoutLeastGap.SetNonUniformKnotVector(vector, 1, 0, 4, repeated, multiplicities); },
       "The Knots in HyxKnotVector must be increasing."},
      {[&] { offset.ParameterAssociatedToVertexRank(9); }, " leads beyond the first or the last knot."},
      {[&] { periodic.Extrapol(1, inside, nullptr); }, "It is periodic, so it has no ends"},
      {[&] { vector.Extrapol(1, inside, nullptr); }, "The new knots do not lie outside the old ones."},
      {[&] { AssignKnotWeight(&offset, points, 1, 3, 3, 0, nullptr, work, value); },
       "The LocIndex in AssignKnotWeight value must be between 0 and 3."},
      {[&] { form.ActiveSplit(inside, 0); }, "lies between the parameters 1.5 and 1.5, which are too close together."},
      {[&] { HyxFrFNurbsBipar(&form, &offset, HyxFrFNurbsBipar::AlongU, HyxGetDefaultTolerance()); },
       "Given: 1. Needed: 4."},
      {[] { HyxMultiSurface(1 << 16, 1 << 16); }, "_Nv is 65536, and must be between 1 and 32767."},
      {[&] { HyxMultiSurface(1, 1, &twoSurfaces, nullptr); }, "iSurList->Size() is 2, and must be between 1 and 1."},
      {[&] { HyxMultiSurface(2, 1, &twoSurfaces, nullptr); }, "None was given for the patch in column 0 and row 0"},
      {[] { HyxCrvEvalLocal().GetPoint(); }, "The value of GetPoint was not ordered.\nA HyxCrvEvalLocal holds only"},
      {[] { HyxSetOfCrvParams(3, nullptr).GetPoint(3); },
       "There is no position 3.\nGetPoint counts the positions of a HyxSetOfCrvParams from 0, and their number is 3."},
      {[&] { journal->InsertJournal(journal.get()); }, "inserted.\nHyxQelJournalList::InsertJournal was given"},
      {[] { HyxQelJournalList(nullptr, nullptr); }, "A journal needs a software configuration.\nGive it one"},
  };
  for (const auto& [action, text] : cases) {
    const std::string message = MessageOf(action);
    EXPECT_NE(message.find(text), std::string::npos) << "\"" << text << "\" is missing in:\n" << message;
  }
}

// Reads the sources as text and looks up every literal that begins with the prefix. A new message
// id without a catalog entry therefore fails here, even if no test raises it.
TEST(ErrorTexts, AreThereForEachMessageThatTheSourcesName) {
  const HyxMsgCatalog& catalog = *HyxMsgCatalog::LoadMsgCatalog("HyxTalvex");
  const auto textOf = [&](const std::string& key) -> std::string {
    return catalog.GetCatalogMsg(key.c_str()).CastToCharPtr();
  };
  // The opening quote belongs to the pattern, so an id inside a longer literal or a comment
  // without quotes is not taken for a key.
  const std::string start = "\"GeoObIn";
  int count = 0;
  for (const char* library : {"Talvex", "TalvexQel"}) {
    for (const auto& entry :
         std::filesystem::recursive_directory_iterator(std::filesystem::path(HYX_SOURCES) / library)) {
      if (entry.path().extension() != ".cpp") continue;
      std::ifstream file(entry.path());
      const std::string source(std::istreambuf_iterator<char>(file), {});
      for (size_t quote = source.find(start); quote != source.npos; quote = source.find(start, quote + 1)) {
        // The id runs up to the closing quote. With the opening quote at 10 and the closing one at
        // 19, it has 19 - 10 - 1 = 8 characters.
        const std::string id = source.substr(quote + 1, source.find('"', quote + 1) - quote - 1);
        EXPECT_NE(textOf(id), "") << id << " in " << entry.path();
        ++count;
        // Only an id that directly follows the opening bracket of HyxRefuse has to name the
        // refusing method; a space or line break between them would exempt it.
        if (!std::string_view(source).substr(0, quote).ends_with("HyxRefuse(")) continue;
        // A message has up to three entries in the catalog, and the placeholder may stand in any
        // of them.
        const std::string whole = textOf(id) + textOf(id + ".Diagnostic") + textOf(id + ".Advice");
        EXPECT_NE(whole.find("{1}"), whole.npos) << id << " doesn't name the method that refuses";
      }
    }
  }
  // Guards against a wrong source path or prefix, with which the loops would find nothing and the
  // test would pass without checking.
  EXPECT_GT(count, 0);
}

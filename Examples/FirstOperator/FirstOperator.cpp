// Two operators tidy an outline: one cuts a curve at its corners, the other has it cut all curves and drops the pieces
// that are too short. A journal tells what has become of each curve.
#include "HyxTalvex.h"
#include <cstdio>
#include <cstdlib>
#include <vector>

namespace {

typedef std::vector<HyxNurbsCurve*> Curves;

HyxListPtrHyxGeometry ListOf(const Curves& curves) {
  HyxListPtrHyxGeometry list;
  for (HyxNurbsCurve* curve : curves) list.Append(curve);
  return list;
}

// Puts new curves without corners in the place of one curve.
class CutAtCorners : public HyxQelOperator {
public:
  CutAtCorners(HyxGeoFactory* factory, HyxNurbsCurve* curve, HyxQelJournalList& journal)
      : HyxQelOperator(factory), _curve(curve), _journal(journal) {}

  const Curves& GetPieces() const { return _pieces; }

protected:
  int RunOperator() override {
    const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
    const HyxCrvLimits limits = _curve->GetLimits();
    const HyxFrFNurbsMultiForm form(newest.get(), _curve, &limits, GetTolerance());
    int count = 0;
    HyxNurbsCurve** const pieces = form.ConvertToC2NurbsCurves(GetFactory(), count, /*minLength*/ 0);
    _pieces.assign(pieces, pieces + count);
    std::free(pieces);

    _journal.ReportUnspecModify(ListOf({_curve}), ListOf(_pieces));
    GetFactory()->Remove(_curve);
    return 0;
  }

private:
  HyxNurbsCurve* const _curve;
  HyxQelJournalList& _journal;
  Curves _pieces;
};

class TidyOutline : public HyxQelOperator {
public:
  TidyOutline(HyxGeoFactory* factory, const Curves& outline, double minLength, HyxQelJournalList& journal)
      : HyxQelOperator(factory), _outline(outline), _minLength(minLength), _journal(journal) {}

protected:
  int RunOperator() override {
    const int count = static_cast<int>(_outline.size());
    for (int i = 0; i < count; ++i) {
      GetExtensible(true)->MustInterruptExecution(i, count);   // raises an error when the user wants to stop
      CutAtCorners cut(GetFactory(), _outline[i], _journal);
      cut.Run();
      for (HyxNurbsCurve* piece : cut.GetPieces())
        if (LengthOf(piece) < _minLength) Drop(piece);
    }
    return 0;
  }

private:
  double LengthOf(const HyxNurbsCurve* curve) const {
    const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
    const HyxCrvLimits limits = curve->GetLimits();
    const HyxFrFNurbsMultiForm form(newest.get(), curve, &limits, GetTolerance());
    HyxMultiFormAnalysis analysis(&form);
    analysis.SetLengthComputationMode(1);
    analysis.Run(/*form*/ 0);
    return analysis.GetLength();
  }

  void Drop(HyxNurbsCurve* piece) {
    _journal.ReportDeletion(ListOf({piece}));
    GetFactory()->Remove(piece);
  }

  const Curves _outline;
  const double _minLength;
  HyxQelJournalList& _journal;
};

HyxNurbsCurve* CreatePolyline(HyxGeoFactory* factory, const std::vector<HyxMathPoint>& corners) {
  const int count = static_cast<int>(corners.size());
  const HyxKnotVector knots(/*degree*/ 1, /*isPeriodic*/ 0, /*arcCount*/ count - 1, /*start*/ 0, /*step*/ 10);
  return factory->CreateNurbsCurve(knots, /*isRational*/ 0, HyxMathSetOfPoints(count, corners.data()),
                                   /*weights*/ nullptr, HyxParameterizationNew);
}

// A plate with two corners that are cut off by less than a millimetre.
Curves CreateOutline(HyxGeoFactory* factory) {
  return {CreatePolyline(factory, {{0, 0, 0}, {80, 0, 0}, {80.5, 0.5, 0}, {80.5, 40, 0}}),
          CreatePolyline(factory, {{80.5, 40, 0}, {0.5, 40, 0}, {0, 39.5, 0}}),
          CreatePolyline(factory, {{0, 39.5, 0}, {0, 0, 0}})};
}

// The journal keeps the curves that it names in memory, so those that are gone from the model can still be asked for.
void ShowWhatBecameOf(HyxNurbsCurve* curve, HyxQelJournalList& journal) {
  HyxListPtrHyxGeometry left;
  journal.FindLasts(curve, left, HyxQelJournalEnds);
  HyxUnicodeString name;
  HyxQelName(curve, name);
  std::printf("%s is now", name.CastToCharPtr());
  for (const HyxGeometry* piece : left) {
    HyxQelName(piece, name);
    std::printf(" %s", name.CastToCharPtr());
  }
  std::printf(".\n");
}

}

int main() {
  HyxGeoFactory* factory = HyxCreateQelContainer();

  const Curves outline = CreateOutline(factory);
  HyxQelJournalList* journal = HyxQelCreateDefaultJournalList();
  TidyOutline(factory, outline, /*minLength*/ 1, *journal).Run();
  std::printf("What the operators have done, the last step first:\n");
  journal->Dump(HyxQelOutput::GetOut(), 0);
  journal->Tass();
  std::printf("\nWhat has come of it:\n");
  journal->Dump(HyxQelOutput::GetOut(), 0);
  ShowWhatBecameOf(outline[0], *journal);

  const Curves second = CreateOutline(factory);
  TidyOutline tidy(factory, second, /*minLength*/ 1, *journal);
  tidy.EnableInterrupt([](int done, int total) {
    std::printf("%d of %d curves are done.\n", done, total);
    return done == 1;
  });
  std::printf("\nA second outline:\n");
  try {
    tidy.Run();
  } catch (HyxError* error) {
    std::printf("%s\n", error->GetNLSMessage().CastToCharPtr());
    HyxError::Flush(error);
  }
  ShowWhatBecameOf(second[0], *journal);
  ShowWhatBecameOf(second[1], *journal);

  journal->Release();
  HyxCloseQelContainer(factory);
}

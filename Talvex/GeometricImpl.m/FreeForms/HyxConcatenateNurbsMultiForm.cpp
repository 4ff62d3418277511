/*
 * Joins neighbouring multi-forms into longer ones wherever the first form of one starts within the
 * gap of where the previous one ended. A first pass measures the ends and counts the members of
 * each run; a second builds one joined multi-form per run. The caller receives arrays of the
 * results and of the run lengths.
 */
#include "HyxConcatenateNurbsMultiForm.h"
#include "../Forms/HyxNurbsArrays.h"
#include "HyxFrFNurbsMultiForm.h"

namespace {

struct Ends {
  HyxMathPoint start, end;
};

// The ends of the first form.
Ends EndsOf(const HyxFrFNurbsMultiForm& forms) {
  if (HyxRequired(forms.GetKnotVector()).IsPeriodic()) {
    // The outer control points of a periodic form need not lie on it, so the ends are read from an
    // opened copy.
    HyxFrFNurbsMultiForm open(forms);
    open.RemovePeriodicity();
    return EndsOf(open);
  }
  return {forms.GetOneControlPoint(1, 1), forms.GetOneControlPoint(forms.GetNumberOfCPsByForm(), 1)};
}

}

void HyxConcatenateNurbsMultiForm(double gap, HyxFrFNurbsMultiForm** multiForms, int count,
                                  HyxFrFNurbsMultiForm**& results, int*& sizes, int& resultCount,
                                  const HyxTolerance& tolerance) {
  if (!multiForms || count < 1) HyxQelnull();
  std::vector<int> runs;
  HyxMathPoint end;
  for (int k = 0; k < count; ++k) {
    const Ends ends = EndsOf(HyxRequired(multiForms[k]));
    const bool continues = k > 0 && ends.start.SquareDistanceTo(end) <= gap * gap;
    if (continues) ++runs.back();
    else runs.push_back(1);
    end = ends.end;
  }

  std::vector<std::unique_ptr<HyxFrFNurbsMultiForm>> joined;
  std::vector<const HyxFrFNurbsMultiForm*> sources(multiForms, multiForms + count);
  const HyxFrFNurbsMultiForm** next = sources.data();
  for (const int size : runs) {
    joined.push_back(std::make_unique<HyxFrFNurbsMultiForm>(next, size, gap, tolerance));
    next += size;
  }
  sizes = HyxNewArray<int>(runs.size());
  std::ranges::copy(runs, sizes);
  resultCount = static_cast<int>(runs.size());
  results = HyxHandOut(std::move(joined), runs.size());
}

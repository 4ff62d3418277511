/*
 * Looks for gaps between the internal boxes of neighbouring arcs of a curve, or neighbouring
 * patches of a surface, over the maximal limits. Both checks hand pairs of boxes to a Report,
 * which prints the bad ones and remembers the verdict. With fewer than two boxes, or a null
 * pointer, the answer is 1.
 */
#include "HyxInternalBoxChecks.h"
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxMathBox.h"
#include "HyxQelOutput.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"
#include "HyxTolerance.h"
#include <vector>

namespace {

// Reports pairs of neighbouring boxes that leave a gap.
class Report {
public:
  Report(const HyxIQelObject& geometry, const char* kind)
      : _geometry(geometry), _kind(kind),
        _mostSquareGap(HyxTolerance::RelativeEpsilon() * geometry.GetToleranceObject().Scale()) {}

  // Each box comes with its place, as the report shows it.
  void Check(const HyxMathBox& first, const std::string& firstPlace, const HyxMathBox& second,
             const std::string& secondPlace) {
    // Boxes that touch or overlap have the distance 0 and pass. After a gap the check goes on, so
    // that one run prints the others as well.
    if (!(first.SquareDistanceTo(second) > _mostSquareGap)) return;
    _isSound = false;
    HyxQelOutput::GetOut() << "Error detected in checking InternalBoundingBox of " << _kind << " "
                           << _geometry.GetPersistentTag() << " (" << firstPlace << ") vs (" << secondPlace
                           << "):" << std::endl
                           << first << " vs " << second << std::endl;
  }
  bool IsSound() const { return _isSound; }

private:
  const HyxIQelObject& _geometry;
  const char* const _kind;
  const double _mostSquareGap;
  bool _isSound = true;
};

std::string PlaceOf(int i, int j) { return std::to_string(i) + "," + std::to_string(j); }

}

unsigned char CheckCurveInternalMaxBoundingBoxes(const HyxCurve* curve) {
  if (!curve) return 1;
  const HyxCrvLimits limits = curve->GetMaxLimits();
  const int first = limits.GetLowArcNumber();
  const int last = limits.GetHighArcNumber();
  if (first >= last) return 1;

  Report report(*curve, "Curve");
  // The box is kept for the next turn, so that each one is asked for once. Arcs 1 to 3 give the
  // pairs 1-2 and 2-3.
  HyxMathBox before = curve->GetInternalMaxBoundingBox(first);
  for (int arc = first + 1; arc <= last; ++arc) {
    const HyxMathBox box = curve->GetInternalMaxBoundingBox(arc);
    report.Check(before, std::to_string(arc - 1), box, std::to_string(arc));
    before = box;
  }
  return report.IsSound();
}

unsigned char CheckSurfaceInternalMaxBoundingBoxes(const HyxSurface* surface) {
  if (!surface) return 1;
  double unused;
  HyxParamRange<int> u, v;
  surface->GetMaxLimits().GetLocalExtremities(unused, unused, unused, unused, u.low, v.low, u.high, v.high);
  if (u.low > u.high || (u.low == u.high && v.low == v.high)) return 1;

  Report report(*surface, "Surface");
  // One row is enough to compare across u. A grid of 2 by 3 patches gives 4 pairs within the rows
  // and 3 between them; diagonal neighbours aren't compared.
  std::vector<HyxMathBox> rowBefore;
  for (int i = u.low; i <= u.high; ++i) {
    std::vector<HyxMathBox> row;
    for (int j = v.low; j <= v.high; ++j) {
      row.push_back(surface->GetInternalMaxBoundingBox(i, j));
      if (i > u.low) report.Check(rowBefore[j - v.low], PlaceOf(i - 1, j), row.back(), PlaceOf(i, j));
      // The current box has already been appended, so its neighbour is the last but one.
      if (j > v.low) report.Check(row[row.size() - 2], PlaceOf(i, j - 1), row.back(), PlaceOf(i, j));
    }
    rowBefore = std::move(row);
  }
  return report.IsSound();
}

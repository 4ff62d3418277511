// The distance by knot insertion: both forms on common knots, so that their control points correspond.
#include "../Forms/HyxNurbsArrays.h"
#include "HyxCommonKnots.h"
#include "HyxNurbsMaxDistance.h"
#include "HyxQelVersionLevel.h"

namespace {

// A bipar, or a multi-form as one: its forms are columns, without knots across them.
struct Grid {
  explicit Grid(const HyxMathNurbsMultiForm& forms)
      : u(forms.GetKnotVector()),
        rows(ViewOf(forms.GetControlPoints(), forms.GetWeights(), forms.GetNumberOfCPs(), forms.GetNumberOfForms())) {}
  explicit Grid(const HyxMathNurbsBipar& bipar)
      : u(bipar.GetKnotVectorU()), v(bipar.GetKnotVectorV()),
        rows(ViewOf(bipar.GetControlPoints(), bipar.GetWeights(), bipar.GetNumberOfCPsU() * bipar.GetNumberOfCPsV(),
                    bipar.GetNumberOfCPsV())) {}

  static HyxPolygonsView ViewOf(const HyxMathPoint* points, const double* weights, size_t count, int columnCount) {
    return {{points, count}, {weights, weights ? count : 0}, columnCount};
  }

  const HyxKnotVector *u, *v = nullptr;
  HyxPolygonsView rows;
};

HyxPolygons Transposed(const HyxPolygonsView& rows) {
  const size_t columnCount = rows.formCount, rowCount = rows.points.size() / columnCount;
  return {HyxTransposed(rows.points.data(), rowCount, columnCount),
          HyxTransposed(rows.weights.data(), rowCount, columnCount)};
}

// The knots at which two forms are compared along one direction. Each changed arc is cut into equal Bezier arcs.
HyxCommonKnots CommonKnots(const HyxKnotVector& initial, const HyxKnotVector& deformed, bool allowsMoreKnots,
                           bool changedArcsOnly, int pieceCount) {
  const int degree = initial.GetDegree();
  HyxUnitedKnots united(initial, deformed);
  std::vector<int>& multiplicities = united.first;
  if (allowsMoreKnots) std::ranges::transform(multiplicities, united.second, multiplicities.begin(), std::ranges::max);
  std::vector<bool> isCut = united.FindChangedArcs(degree);
  if (!changedArcsOnly) isCut.assign(isCut.size(), true);

  HyxCommonKnots common{degree, {}, {}};
  const auto add = [&](double knot, int multiplicity) {
    common.knots.push_back(knot);
    common.multiplicities.push_back(multiplicity);
  };
  for (size_t i = 0; i < united.knots.size(); ++i) {
    const bool endsPiece = (i > 0 && isCut[i - 1]) || (i < isCut.size() && isCut[i]);
    if (multiplicities[i] > 0)
      add(united.knots[i], endsPiece ? std::max(multiplicities[i], degree) : multiplicities[i]);
    if (i == isCut.size() || !isCut[i]) continue;
    double previous = united.knots[i];
    for (int piece = 1; piece < pieceCount; ++piece) {
      const double cut = std::lerp(united.knots[i], united.knots[i + 1], static_cast<double>(piece) / pieceCount);
      if (cut <= previous || cut >= united.knots[i + 1]) continue;   // a tiny arc has fewer numbers than pieces
      add(cut, degree);
      previous = cut;
    }
  }
  const int atEnds = std::max(common.multiplicities.front(), common.multiplicities.back());
  common.multiplicities.front() = atEnds;   // the two ends of a period are one knot
  common.multiplicities.back() = atEnds;
  return common;
}

}

struct HyxNurbsMaxDistance::Refined {
  bool CanHold(const Grid& grid) const { return u.RefinementOf(*grid.u) && (!v || v->RefinementOf(*grid.v)); }

  // Hands out the control points of a form on the common knots, row after row and some at a time, until `take` answers
  // false. A large surface has so many that they take longer to keep than to compare. Answers false if the knots can't
  // hold the form.
  bool HandOut(const Grid& grid, const std::function<bool(std::vector<HyxMathPoint>&)>& take) const {
    constexpr int blockSize = 4096;   // this many points fit into the processor's cache
    const auto takePoints = [&](HyxPolygons& block) { return take(block.points); };
    const std::optional<HyxRefinement> alongU = u.RefinementOf(*grid.u);
    if (!alongU) return false;
    if (!v) {
      alongU->RefineByBlocks(grid.rows, blockSize, takePoints);
      return true;
    }
    const std::optional<HyxRefinement> alongV = v->RefinementOf(*grid.v);
    if (!alongV) return false;
    const HyxPolygons columns = Transposed(grid.rows);
    const int rowCount = grid.u->GetNumberOfControlPoints();
    const HyxPolygons longColumns = alongV->Refine({columns.points, columns.weights, rowCount});
    const HyxPolygons longRows = Transposed({longColumns.points, longColumns.weights, rowCount});
    const int rowSize = v->CountControlPoints();
    alongU->RefineByBlocks({longRows.points, longRows.weights, rowSize}, std::max(blockSize / rowSize, 1), takePoints);
    return true;
  }

  std::vector<HyxMathPoint> ControlPointsOf(const Grid& grid) const {
    std::vector<HyxMathPoint> all;
    all.reserve(static_cast<size_t>(u.CountControlPoints()) * (v ? v->CountControlPoints() : grid.rows.formCount));
    HandOut(grid, [&](const std::vector<HyxMathPoint>& some) {
      all.insert(all.end(), some.begin(), some.end());
      return true;
    });
    return all;
  }

  HyxCommonKnots u;
  std::optional<HyxCommonKnots> v;    // of bipars
  std::vector<HyxMathPoint> points;   // those of the initial form, on their support if there is one
};

int HyxNurbsMaxDistance::ComputeKnotInsertionMaxDistance() {
  const Grid deformed = _InitialBipar ? Grid(HyxRequired(_DeformedBipar)) : Grid(HyxRequired(_DeformedMultiForm));
  if (!deformed.u || (_InitialBipar && !deformed.v)) return 1;
  if (!_Refined) {
    const Grid initial = _InitialBipar ? Grid(*_InitialBipar) : Grid(*_InitialMultiForm);
    const auto commonKnots = [&](const HyxKnotVector& before, const HyxKnotVector& after) {
      return CommonKnots(before, after, HasLevel(HyxQelVersionLevel_HyxNurbsMaxDistance_AllowExtraKnotsAndDeg),
                         _DeformedArcsOnly, _DiscretizationFactor);
    };
    Refined refined{commonKnots(*initial.u, *deformed.u), {}, {}};
    if (initial.v) refined.v = commonKnots(*initial.v, *deformed.v);
    if (!refined.CanHold(initial) || !refined.CanHold(deformed)) return 1;   // the next form may do better
    refined.points = refined.ControlPointsOf(initial);
    MoveToSupport(refined.points);
    _Refined = std::make_shared<const Refined>(std::move(refined));
  }

  if (_InitialMultiForm && _InitialMultiForm->GetNumberOfForms() != _DeformedMultiForm->GetNumberOfForms()) return 1;
  const size_t rowSize = _Refined->v ? _Refined->v->CountControlPoints() : deformed.rows.formCount;
  Comparison comparison = StartComparison(!_ExactMax, rowSize);
  auto initial = _Refined->points.begin();
  const bool isHeld = _Refined->HandOut(deformed, [&](std::vector<HyxMathPoint>& points) {
    MoveToSupport(points);
    const auto first = initial;
    initial += std::ssize(points);
    return comparison.Add({first, initial}, points);
  });
  if (!isHeld || TakeMaxDistance(comparison) != 0) return 1;
  if (!comparison.farRows.empty()) {
    TakeFarPlaces(0, comparison.farRows, _Refined->u.PlacesOfControlPoints());
    if (_Refined->v) TakeFarPlaces(1, comparison.farColumns, _Refined->v->PlacesOfControlPoints());
  }
  if (!_InitialBipar || !_G1Check) return 0;
  if (!_Tolerance) return 1;
  ComputeG1SurBoundaryDeviation(_Refined->ControlPointsOf(deformed));
  return 0;
}

// The first legs of the control polygons that lead inwards from the four borders.
void HyxNurbsMaxDistance::ComputeG1SurBoundaryDeviation(const std::vector<HyxMathPoint>& deformed) {
  const std::vector<HyxMathPoint>& initial = _Refined->points;
  const ptrdiff_t rowSize = _Refined->v->CountControlPoints();
  const ptrdiff_t count = std::ssize(initial);
  const auto take = [&](ptrdiff_t position, ptrdiff_t step) {
    const HyxMathVector before = initial[position + step] - initial[position];
    const HyxMathVector after = deformed[position + step] - deformed[position];
    _G1Deviation = std::max(_G1Deviation, BorderAngle(before, after));
  };
  _G1Deviation = -1;
  // A closed direction may have a single control point, and then has no legs.
  if (rowSize > 1) {
    for (ptrdiff_t row = 0; row < count; row += rowSize) {
      take(row, 1);
      take(row + rowSize - 1, -1);
    }
  }
  if (count > rowSize) {
    for (ptrdiff_t column = 0; column < rowSize; ++column) {
      take(column, rowSize);
      take(count - rowSize + column, -rowSize);
    }
  }
}

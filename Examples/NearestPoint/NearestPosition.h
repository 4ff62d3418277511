// Finds the position on a curve or a surface, within its limits, that is nearest to a point in space. Copy this file
// into a program of your own, and call FindNearestPosition.
//
// The search divides the shape into cells, at first one for each arc or patch, or for each part of these that has no
// corners. It estimates how near each of them comes to the point, and always goes on with the cell that may come
// nearest:
// - Where the squared distance bends upwards all over the cell, it has only one minimum. Newton's method leads there.
// - Any other cell is divided, and its parts are estimated in turn.
// The search ends when no cell is left that may hold a nearer place than the best so far.
//
// A curve is searched like a surface, but has no v.
#pragma once
#include "HyxTalvex.h"
#include <algorithm>
#include <cmath>
#include <functional>
#include <queue>
#include <vector>

namespace NearestSearch {

// A place in a cell, or the way between two of them. Across the cell, s runs from -1 to 1 along u, and t along v.
struct Spot {
  double s, t;
};

// A value at some spot, and its derivatives by s and t.
template <class Value> struct Derivatives {
  Value value, s, t, ss, st, tt, sss, sst, stt, ttt;

  // Taylor's formula: the value a way off that spot.
  Value At(const Spot& way) const {
    const auto [a, b] = way;
    return value + s * a + t * b + ss * (a * a / 2) + st * (a * b) + tt * (b * b / 2) + sss * (a * a * a / 6) +
           sst * (a * a * b / 2) + stt * (a * b * b / 2) + ttt * (b * b * b / 6);
  }
};

struct Range {
  double low, high;

  double HalfWidth() const { return (high - low) / 2; }
  double At(double s) const { return (low * (1 - s) + high * (1 + s)) / 2; }   // exact at both ends
  Range Part(int i, int count) const { return {At(2.0 * i / count - 1), At(2.0 * (i + 1) / count - 1)}; }
};

// A rectangle of local parameters on one patch. On a curve, patchU is the number of the arc, and v has no width.
struct Cell {
  int patchU, patchV;
  Range u, v;

  bool mayWind = false;   // perhaps so often that its middle and its corners don't show how far it reaches

  // What is estimated of it:
  HyxMathVector middle{};       // the way there from the point
  double length = 0;            // from the middle to the sides, at the speed of the middle
  double leastSquare = 0;       // of the distance from the point
  Spot nearest{0, 0};           // where the distance is about least
  bool isBowl = false;          // whether the squared distance bends upwards all over the cell
  int partsU = 1, partsV = 1;   // into which it is best divided

  bool IsOnCurve() const { return v.low == v.high; }
  // A queue hands out the greatest cell first. That is the one with the least distance.
  bool operator<(const Cell& other) const { return leastSquare > other.leastSquare; }
};

// The next functions tell what differs between curves and surfaces.

inline HyxCrvParam PositionIn(const Cell& cell, const Spot& spot, const HyxCurve& curve) {
  return {{cell.u.At(spot.s), cell.patchU}, curve.GetParamReference()};
}
inline HyxSurParam PositionIn(const Cell& cell, const Spot& spot, const HyxSurface& surface) {
  return {cell.patchU, cell.u.At(spot.s), cell.patchV, cell.v.At(spot.t), surface.GetParamReference()};
}

inline void EvaluateMiddle(Cell& cell, const HyxCurve& curve, const HyxMathPoint& from) {
  HyxMathPoint point;
  HyxMathVector u;
  curve.Eval(PositionIn(cell, {0, 0}, curve), HyxCrvEvalCommand::EvalUpToFirstDerivative, &point, &u);
  cell.middle = point - from;
  cell.length = u.Norm() * cell.u.HalfWidth();
}
inline void EvaluateMiddle(Cell& cell, const HyxSurface& surface, const HyxMathPoint& from) {
  const HyxSurEvalCommand command(HyxCrvEvalCommand::EvalUpToFirstDerivative.GetMask());
  HyxSurEvalLocal local(command);
  surface.EvalLocal(PositionIn(cell, {0, 0}, surface), command, local);
  cell.middle = local.GetPoint() - from;
  cell.length = local.GetFirstDerivU().Norm() * cell.u.HalfWidth() + local.GetFirstDerivV().Norm() * cell.v.HalfWidth();
}

// These two answer the way from a point to the shape, with its derivatives by u and v.
inline Derivatives<HyxMathVector> Evaluate(const HyxCurve& curve, const HyxCrvParam& position,
                                           const HyxMathPoint& from) {
  Derivatives<HyxMathVector> way;
  HyxMathPoint point;
  curve.Eval(position, HyxCrvEvalCommand::EvalUpToThirdDerivative, &point, &way.s, &way.ss, &way.sss);
  way.value = point - from;
  return way;
}
inline Derivatives<HyxMathVector> Evaluate(const HyxSurface& surface, const HyxSurParam& position,
                                           const HyxMathPoint& from) {
  const HyxSurEvalCommand command(HyxCrvEvalCommand::EvalUpToThirdDerivative.GetMask());
  HyxSurEvalLocal local(command);
  surface.EvalLocal(position, command, local);
  return {local.GetPoint() - from,  local.GetFirstDerivU(),   local.GetFirstDerivV(),  local.GetSecondDerivU2(),
          local.GetSecondDerivUV(), local.GetSecondDerivV2(), local.GetThirdDerivU3(), local.GetThirdDerivU2V(),
          local.GetThirdDerivUV2(), local.GetThirdDerivV3()};
}

// What a shape is made from.
//
// A curve on a surface may have corners within an arc, wherever it passes from one patch of the surface to another. So
// may all that is made from such a curve: its images and offsets have the same corners, and a surface that is swept or
// ruled from it has edges there.
struct Ground {
  // Adds the numbers of the patches on which all such curves lie at u. They differ where a corner lies in between.
  std::function<void(const HyxParamData& u, std::vector<int>& patches)> addPatches = [](auto&...) {};
  // Into how many parts the search divides a shape of one arc or patch at first.
  int partsU = 1, partsV = 1;
};
constexpr int partsOfFormula = 12;   // a formula of the user's own may have narrow bumps

inline Ground GroundOf(const HyxSurface& surface);
inline Ground GroundOf(const HyxCurve& curve) {
  HyxCrvLimits limits;
  short orientation;
  const HyxCurve* const shape = curve.GetGeometricRep(limits, orientation);   // of an edge curve, one of its curves
  if (!shape) return {};
  const auto isOneOf = [&](auto... types) -> bool { return (shape->IsATypeOf(types) || ...); };
  if (isOneOf(HyxProcCurveType)) return GroundOf(*static_cast<const HyxProcCurve*>(shape)->GetCurve());
  if (!isOneOf(HyxPCurveType)) return {.partsU = isOneOf(HyxIForeignCurveType) ? partsOfFormula : 1};

  const auto& onSurface = static_cast<const HyxPCurve&>(*shape);
  Ground below = GroundOf(*onSurface.GetSurface());
  // A trimmed curve may be a part of a foreign one.
  const bool isFormula = isOneOf(HyxIForeignPCurveType, HyxPCurveEquationType, HyxTrimmedPCurveType);
  const int parts = isFormula ? partsOfFormula : below.partsU;
  auto addPatches = [&onSurface, below = std::move(below)](const HyxParamData& u, std::vector<int>& patches) {
    HyxSurParam position;
    onSurface.Eval(onSurface.CreateParam(u.local, u.index), HyxCrvEvalCommand::EvalPoint, &position);
    patches.insert(patches.end(), {position.GetPatchNumberU(), position.GetPatchNumberV()});
    below.addPatches(position.GetParamDataU(), patches);
  };
  return {std::move(addPatches), parts};
}
inline Ground GroundOf(const HyxSurface& surface) {
  const auto isOneOf = [&](auto... types) -> bool { return (surface.IsATypeOf(types) || ...); };
  if (isOneOf(HyxTabulatedCylinderType, HyxRevolutionSurfaceType))
    return GroundOf(*static_cast<const HyxProfileSurface&>(surface).GetProfile());
  if (isOneOf(HyxOffsetSurfaceType, HyxProcOffsetSurfaceType, HyxLinearTransfoSurfaceType,
              HyxNonLinearTransfoSurfaceType))
    return GroundOf(*static_cast<const HyxSurfaceOnSurface&>(surface).GetSurface());
  if (isOneOf(HyxIForeignSurfaceType)) return {.partsU = partsOfFormula, .partsV = partsOfFormula};
  if (!isOneOf(HyxRuledSurfaceType)) return {};

  // It runs through two curves, in proportion.
  HyxListPtrHyxIQelObject curves;
  surface.IsQelKb()->GetLinks(curves, HyxQelDirectLinks);
  const auto& first = static_cast<const HyxCurve&>(*curves[1]);
  const auto& second = static_cast<const HyxCurve&>(*curves[2]);
  const Ground below[] = {GroundOf(first), GroundOf(second)};
  const HyxCrvLimits limits[] = {first.GetLimits(), second.GetLimits()};
  const auto addPatches = [&surface, below, limits](const HyxParamData& u, std::vector<int>& patches) {
    const double low = limits[0].GetLowParam(), high = limits[0].GetHighParam();
    const double ratio = (surface.GetParamReference()->ComputeGlobalParamU(u) - low) / (high - low);
    for (int i : {0, 1}) below[i].addPatches(HyxCrvParam(ratio, limits[i]).GetParamData(), patches);
  };
  return {addPatches, std::max(below[0].partsU, below[1].partsU)};
}

// Adds an arc or a patch, cut along u wherever a curve below passes to another patch.
inline void AddSmoothParts(Cell cell, const Ground& ground, std::vector<Cell>& cells) {
  const auto patchesAt = [&](double u) {
    std::vector<int> patches;
    ground.addPatches({u, cell.patchU}, patches);
    return patches;
  };
  const Range whole = cell.u;
  std::vector<int> patches = patchesAt(whole.low);
  if (patches.empty()) {
    cells.push_back(cell);
    return;
  }
  constexpr int steps = 23;   // so many that a curve hardly leaves a patch and comes back within one
  // So close to a border, rounding may give the derivatives of the other patch, and the points of its offset.
  const double gap = 1e-8 + 1e-10 * std::max(std::abs(whole.low), std::abs(whole.high));
  cell.mayWind = true;
  for (int i = 0; i < steps; ++i) {
    Range step = whole.Part(i, steps);
    while (step.HalfWidth() > gap && patchesAt(step.high) != patches) {
      Range border = step;
      while (border.HalfWidth() > gap) {
        const double middle = border.At(0);
        if (patchesAt(middle) == patches) border.low = middle;
        else border.high = middle;
      }
      cell.u.high = std::max(cell.u.low, border.low - gap);
      cells.push_back(cell);
      cell.u.low = std::min(border.high + gap, whole.high);
      step.low = cell.u.low;
      patches = patchesAt(step.low);
    }
  }
  cell.u.high = whole.high;
  cells.push_back(cell);
}

inline std::vector<Cell> FirstCells(const HyxCurve& curve, const Ground& ground) {
  const int lastArc = curve.GetEndLimit().GetArcNumber();
  std::vector<Cell> cells;
  for (int arc = curve.GetStartLimit().GetArcNumber(); arc <= lastArc; ++arc) {
    const HyxCrvLimits limits = curve.GetInternalLimits(arc);
    AddSmoothParts({arc, 1, {limits.GetLowLocalParam(), limits.GetHighLocalParam()}, {0, 0}}, ground, cells);
  }
  return cells;
}

inline std::vector<Cell> FirstCells(const HyxSurface& surface, const Ground& ground) {
  const HyxSurParam start = surface.GetStartLimit(), end = surface.GetEndLimit();
  const int firstU = start.GetPatchNumberU(), firstV = start.GetPatchNumberV();
  HyxSurParam low, high;
  std::vector<Range> ranges;   // of v
  for (int j = firstV; j <= end.GetPatchNumberV(); ++j) {
    surface.GetInternalLimits(firstU, j).GetExtremities(low, high);
    ranges.push_back({low.GetLocalParamV(), high.GetLocalParamV()});
  }
  std::vector<Cell> cells;
  for (int i = firstU; i <= end.GetPatchNumberU(); ++i) {
    surface.GetInternalLimits(i, firstV).GetExtremities(low, high);
    for (int j = firstV; j <= end.GetPatchNumberV(); ++j)
      AddSmoothParts({i, j, {low.GetLocalParamU(), high.GetLocalParamU()}, ranges[j - firstV]}, ground, cells);
  }
  return cells;
}

// Makes the derivatives of the squared length of a way.
inline Derivatives<double> SquareOf(const Derivatives<HyxMathVector>& way) {
  const auto& [w, s, t, ss, st, tt, sss, sst, stt, ttt] = way;
  return {w * w,
          2 * (w * s),
          2 * (w * t),
          2 * (w * ss + s * s),
          2 * (w * st + s * t),
          2 * (w * tt + t * t),
          2 * (w * sss + 3 * (s * ss)),
          2 * (w * sst + 2 * (s * st) + t * ss),
          2 * (w * stt + 2 * (t * st) + s * tt),
          2 * (w * ttt + 3 * (t * tt))};
}

// What the first and the second derivatives add to the value, a way off.
inline double QuadraticPart(const Derivatives<double>& f, const Spot& way) {
  const auto [a, b] = way;
  return f.s * a + f.t * b + f.ss * a * a / 2 + f.st * a * b + f.tt * b * b / 2;
}

// Where slope * x + bend * x^2 / 2 is least, for x from low to high.
inline double LowestOf(double slope, double bend, double low, double high) {
  if (bend > 0) return std::clamp(-slope / bend, low, high);
  return slope + bend * (low + high) / 2 > 0 ? low : high;
}

// Where the quadratic part is least, in the rectangle between two corners.
inline Spot LowestOf(const Derivatives<double>& f, const Spot& low, const Spot& high) {
  const double determinant = f.ss * f.tt - f.st * f.st;
  if (f.ss > 0 && determinant > 0) {
    const Spot inside{(f.st * f.t - f.tt * f.s) / determinant, (f.st * f.s - f.ss * f.t) / determinant};
    if (low.s <= inside.s && inside.s <= high.s && low.t <= inside.t && inside.t <= high.t) return inside;
  }
  const auto onSideS = [&](double s) { return Spot{s, LowestOf(f.t + f.st * s, f.tt, low.t, high.t)}; };
  const auto onSideT = [&](double t) { return Spot{LowestOf(f.s + f.st * t, f.ss, low.s, high.s), t}; };
  const Spot onSides[] = {onSideS(low.s), onSideS(high.s), onSideT(low.t), onSideT(high.t)};
  return *std::min_element(std::begin(onSides), std::end(onSides),
                           [&](const Spot& a, const Spot& b) { return QuadraticPart(f, a) < QuadraticPart(f, b); });
}

template <class Shape, class Position> class Search {
public:
  Search(const Shape& shape, const HyxMathPoint& point) : _shape(shape), _point(point) {}

  Position Run() {
    const Ground ground = GroundOf(_shape);
    std::vector<Cell> cells = FirstCells(_shape, ground);
    if (cells.size() == 1 && ground.partsU > 1) {
      cells[0].partsU = ground.partsU;
      cells[0].partsV = ground.partsV;
      Divide(cells[0]);
    } else {
      Add(std::move(cells));
    }
    constexpr int enough = 20000;   // parts, which only a shape takes that is torn somewhere
    while (!_cells.empty() && _partCount < enough) {
      const Cell cell = _cells.top();
      _cells.pop();
      if (!MayImprove(cell)) break;
      if (cell.isBowl) Descend(cell);
      else Divide(cell);
    }
    return _nearest;
  }

private:
  static constexpr int mostParts = 16;   // of one cell

  // These functions evaluate the shape, and keep the nearest position of all that they come by.

  void Keep(const Position& position, const HyxMathVector& way) {
    if (way.SquareNorm() >= _leastSquare) return;
    _leastSquare = way.SquareNorm();
    _nearest = position;
  }
  void LookAtMiddle(Cell& cell) {
    EvaluateMiddle(cell, _shape, _point);
    Keep(PositionIn(cell, {0, 0}, _shape), cell.middle);
  }
  HyxMathVector LookAt(const Cell& cell, const Spot& spot) {
    const Position position = PositionIn(cell, spot, _shape);
    const HyxMathVector way = _shape.EvalPoint(position) - _point;
    Keep(position, way);
    return way;
  }
  Derivatives<HyxMathVector> LookAround(const Cell& cell, const Spot& spot) {
    const Position position = PositionIn(cell, spot, _shape);
    Derivatives<HyxMathVector> way = Evaluate(_shape, position, _point);
    Keep(position, way.value);
    const double a = cell.u.HalfWidth(), b = cell.v.HalfWidth();
    way.s *= a;
    way.t *= b;
    way.ss *= a * a;
    way.st *= a * b;
    way.tt *= b * b;
    way.sss *= a * a * a;
    way.sst *= a * a * b;
    way.stt *= a * b * b;
    way.ttt *= b * b * b;
    return way;
  }

  // Around an axis, a great many places are about as near as each other. So the longer the search takes, the less it
  // cares for small differences: after 1000 parts for 1e-8 mm, after 10,000 for 1e-5 mm.
  bool MayImprove(const Cell& cell) const {
    const double precision = 1e-9 + 1e-17 * _partCount * _partCount * _partCount;
    const double wanted = std::sqrt(_leastSquare) - precision;
    return wanted > 0 && cell.leastSquare < wanted * wanted;
  }

  // Puts those cells into the queue that may hold a nearer place, by estimate. It looks at all middles first, since a
  // near one saves work on the other cells.
  void Add(std::vector<Cell> cells) {
    for (Cell& cell : cells) LookAtMiddle(cell);
    for (Cell& cell : cells) {
      Estimate(cell);
      if (MayImprove(cell)) _cells.push(cell);
    }
  }

  // Bounds the distance by how far the cell reaches from its middle. If that leaves hope, the derivatives tell more.
  void Estimate(Cell& cell) {
    constexpr Spot corners[] = {{-1, -1}, {1, 1}, {-1, 1}, {1, -1}};
    const int cornerCount = cell.IsOnCurve() ? 2 : 4;
    HyxMathVector atCorner[4];
    double reach = cell.length;
    for (int i = 0; i < cornerCount; ++i) {
      atCorner[i] = LookAt(cell, corners[i]);
      reach = std::max(reach, (atCorner[i] - cell.middle).Norm());
    }
    // Between them the cell may reach farther, by half. Of the cells that may reach the point, the largest comes first.
    const double left = cell.middle.Norm() - 1.5 * reach;
    cell.leastSquare = left > 0 && !cell.mayWind ? left * left : -reach;
    if (!MayImprove(cell)) return;

    // The corners show what the derivatives miss. Where that is much, they tell nothing of the whole cell.
    const Derivatives<HyxMathVector> way = LookAround(cell, {0, 0});
    const Derivatives<double> square = SquareOf(way);
    double missOfWay = 0, missOfSquare = 0;
    for (int i = 0; i < cornerCount; ++i) {
      missOfWay = std::max(missOfWay, (atCorner[i] - way.At(corners[i])).Norm());
      missOfSquare = std::max(missOfSquare, std::abs(atCorner[i].SquareNorm() - square.At(corners[i])));
    }
    constexpr double much = 0.1;   // of what the cell reaches
    const bool tellMuch = missOfWay < much * reach;
    if (tellMuch) EstimateByDerivatives(cell, square, missOfSquare);
    // What they miss along u and along v may cancel out at the corners. So before the cell is dropped, or taken for a
    // bowl, the middles of its sides are looked at, too.
    if (tellMuch && !cell.IsOnCurve() && (cell.isBowl || !MayImprove(cell))) {
      for (const Spot& side : {Spot{-1, 0}, Spot{1, 0}, Spot{0, -1}, Spot{0, 1}})
        missOfSquare = std::max(missOfSquare, std::abs(LookAt(cell, side).SquareNorm() - square.At(side)));
      EstimateByDerivatives(cell, square, missOfSquare);
    }
    PlanDivision(cell, way, tellMuch ? square : Derivatives<double>());
  }

  // `miss` is the most that the derivatives of the squared distance f were seen to miss; elsewhere it may be twice as
  // much. As it grows with the fourth power, its own second derivatives are up to 12 times as large.
  static void EstimateByDerivatives(Cell& cell, const Derivatives<double>& f, double miss) {
    cell.nearest = LowestOf(f, {-1, -1}, {1, 1});
    cell.leastSquare = f.value + QuadraticPart(f, cell.nearest) - (std::abs(f.sss) + std::abs(f.ttt)) / 6 -
                       (std::abs(f.sst) + std::abs(f.stt)) / 2 - 2 * miss;

    const double leastSS = f.ss - std::abs(f.sss) - std::abs(f.sst) - 12 * miss;
    const double leastTT = f.tt - std::abs(f.ttt) - std::abs(f.stt) - 12 * miss;
    const double mostST = std::abs(f.st) + std::abs(f.sst) + std::abs(f.stt) + 12 * miss;
    cell.isBowl = leastSS > 0 && (cell.IsOnCurve() || (leastTT > 0 && leastSS * leastTT > mostST * mostST));
  }

  // Divides the direction in which the shape bends more, so that each part turns by a radian at most. Of a cell that
  // hardly bends, it halves the longer side. But along a direction in which the squared distance f hardly changes, as
  // around an axis, parts would be no better than the whole.
  static void PlanDivision(Cell& cell, const Derivatives<HyxMathVector>& way, const Derivatives<double>& f) {
    constexpr double tiny = 1e-300;        // so that a side without length can be divided by
    constexpr double leastTwist = 0.001;   // so that the longer side counts where nothing bends
    constexpr double hardly = 0.01;        // of what f changes along the other direction
    const double lengthU = way.s.Norm() + tiny, lengthV = way.t.Norm() + tiny;
    const double twist = way.st.Norm() / (lengthU + lengthV) + leastTwist;
    const double bendU = way.ss.Norm() + twist * lengthU, bendV = way.tt.Norm() + twist * lengthV;
    const double changeU = std::abs(f.s) + std::abs(f.ss) + std::abs(f.sss);
    const double changeV = std::abs(f.t) + std::abs(f.tt) + std::abs(f.ttt);
    const bool isEvenU = changeU < hardly * changeV, isEvenV = changeV < hardly * changeU;
    const auto countParts = [](double bend, double length) {
      return static_cast<int>(std::min(std::max(2.0, std::ceil(2 * bend / length)), double(mostParts)));
    };
    if (cell.IsOnCurve() || isEvenV || (!isEvenU && bendU >= bendV)) cell.partsU = countParts(bendU, lengthU);
    else cell.partsV = countParts(bendV, lengthV);
  }

  void Divide(const Cell& cell) {
    LookAt(cell, cell.nearest);
    constexpr double shortest = 1e-8;   // only on a corner or a tear are such cells left
    if (std::max(cell.u.HalfWidth(), cell.v.HalfWidth()) < shortest) return;
    const bool mayWind = std::max(cell.partsU, cell.partsV) == mostParts;
    std::vector<Cell> parts;
    for (int i = 0; i < cell.partsU; ++i) {
      for (int j = 0; j < cell.partsV; ++j)
        parts.push_back({cell.patchU, cell.patchV, cell.u.Part(i, cell.partsU), cell.v.Part(j, cell.partsV), mayWind});
    }
    _partCount += cell.partsU * cell.partsV;
    Add(std::move(parts));
  }

  // Newton's method, which goes from each spot to the lowest one of the quadratic part there. Where that leads too far,
  // it goes back half the way.
  void Descend(const Cell& cell) {
    constexpr int mostSteps = 50;
    constexpr double shortestStep = 1e-9;
    Spot start = cell.nearest, step{0, 0};
    double least = HUGE_VAL;
    for (int i = 0; i < mostSteps; ++i) {
      const Spot spot{std::clamp(start.s + step.s, -1.0, 1.0), std::clamp(start.t + step.t, -1.0, 1.0)};
      const Derivatives<double> square = SquareOf(LookAround(cell, spot));
      if (square.value < least) {
        least = square.value;
        start = spot;
        step = LowestOf(square, {-1 - spot.s, -1 - spot.t}, {1 - spot.s, 1 - spot.t});
      } else {
        step = {step.s / 2, step.t / 2};
      }
      if (std::abs(step.s) + std::abs(step.t) < shortestStep) break;
    }
  }

  const Shape& _shape;
  const HyxMathPoint _point;
  std::priority_queue<Cell> _cells;
  double _partCount = 0;
  Position _nearest = _shape.GetStartLimit();
  double _leastSquare = HUGE_VAL;
};

}

inline HyxCrvParam FindNearestPosition(const HyxCurve& curve, const HyxMathPoint& point) {
  return NearestSearch::Search<HyxCurve, HyxCrvParam>(curve, point).Run();
}
inline HyxSurParam FindNearestPosition(const HyxSurface& surface, const HyxMathPoint& point) {
  return NearestSearch::Search<HyxSurface, HyxSurParam>(surface, point).Run();
}

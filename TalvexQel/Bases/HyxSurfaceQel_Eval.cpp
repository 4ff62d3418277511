// Values and equations of a surface.
#include "HyxEquationOwner.h"
#include "HyxInputChecks.h"
#include "HyxMathEstimate.h"
#include "HyxMathFunctionXY.h"
#include "HyxSurEvalResult.h"
#include "HyxSurfaceQel.h"

namespace {

// One coordinate of a surface: on one patch by its local parameters, or everywhere by the global ones.
class HyxSurfaceEquation final : public HyxMathExactFunctionXY {
public:
  HyxMathDeclareFunction(HyxSurfaceEquation, HyxMathFunctionXY, HyxMathNotStreamed);

  HyxSurfaceEquation(const HyxSurfaceQel& surface, std::optional<HyxUV<int>> patch, int coordinate)
      : _surface(surface), _patch(patch), _coordinate(coordinate) {}

  // It doesn't claim the options of an exact function, since the ranges of its derivatives are estimates.
  unsigned char IsOption(int mask) const override { return HyxMathFunctionGeneral::IsOption(mask); }

  void EvalJet(double u, double v, int order, double* values) const override {
    // A patch equation takes u and v as local parameters and uses its patch indices as they are. A
    // global one has to find the patch first, through PositionAt.
    const HyxUV<HyxParamData> position =
        _patch ? HyxUV<HyxParamData>{{u, _patch->u}, {v, _patch->v}} : _surface->PositionAt({u, v});
    HyxSurfaceJet jet;
    _surface->EvalJet(position.u, position.v, order, jet);
    for (int i = 0; i < HyxMathJetSize(order); ++i) values[i] = jet.values[i][_coordinate];
  }

  // The range of the value comes from a box of the surface over the part, while each derivative
  // gets an estimate from evaluations at single places.
  void EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* ranges) const override {
    const HyxUV<HyxRange> part{{u.GetLow(), u.GetHigh()}, {v.GetLow(), v.GetHigh()}};
    HyxMathBox box;
    if (_patch) _surface->AddToBox(*_patch, part, box);
    else box = _surface->BoxOf(part);
    ranges[0] = {box.Low[_coordinate], box.High[_coordinate]};
    for (int i = 1; i < HyxMathJetSize(order); ++i) {
      ranges[i] = HyxMathEstimateRange(u, v, [&](double x, double y) {
        // The buffer has room for a jet of order 3, so this overload must not be asked for a
        // higher order.
        double values[HyxMathJetSize(3)];
        EvalJet(x, y, order, values);
        return values[i];
      });
    }
  }

private:
  HyxEquationOwner<HyxSurfaceQel> _surface;
  std::optional<HyxUV<int>> _patch;
  int _coordinate;
};

template <class Equations> Equations EquationsOfJet(const HyxSurfaceQel& surface, std::optional<HyxUV<int>> patch) {
  Equations equations;
  // The index serves as the coordinate, so the equations stand in the order x, y, z.
  for (int i = 0; i < 3; ++i) equations[i] = std::make_unique<HyxSurfaceEquation>(surface, patch, i);
  return equations;
}

constexpr int mostAtOnce = HyxSurfaceShape::mostAtOnce;

// Some neighbours among the positions that are evenly placed in a range. An end of the range that lies on a knot goes
// to the patch inside.
struct Stretch {
  // The last stretch takes what is left. If mostAtOnce were 4, a count of 10 would give stretches
  // of 4, 4 and 2.
  Stretch(const HyxArcs& arcs, const HyxRange& range, int first, int count)
      : first(first), size(std::min(count - first, mostAtOnce)) {
    const HyxEnds ends = arcs.ToLocal(range);
    // Positions are placed by their index in the whole row, not in the stretch, so that cutting a
    // row into stretches doesn't move them.
    for (int i = 0; i < size; ++i) positions[i] = arcs.EvenlyPlaced(range, ends, first + i, count);
  }
  // The span points into this object and must not outlive it.
  operator std::span<const HyxParamData>() const { return {positions, positions + size}; }

  int first, size;
  HyxParamData positions[mostAtOnce];
};

// A part of a grid of positions, with the jets there.
struct Tile {
  Tile(const HyxSurfaceShape& surface, const Stretch& u, const Stretch& v, int order) : u(u), v(v) {
    // The jets are expected row by row, with v running fastest, because ForEach steps through them
    // in that order. In a tile of 2 by 3, the position (1, 2) has jet 5.
    surface.EvalJets(u, v, order, jets);
  }
  // Calls action(i, j, position, jet) for the positions, which have row i and column j in the whole grid.
  template <class Action> void ForEach(Action action) const {
    const HyxSurfaceJet* jet = jets;
    for (int i = 0; i < u.size; ++i)
      for (int j = 0; j < v.size; ++j)
        action(u.first + i, v.first + j, HyxUV<HyxParamData>{u.positions[i], v.positions[j]}, *jet++);
  }

  // The tile refers to its stretches without copying them, so both have to live as long as it
  // does.
  const Stretch &u, &v;
  HyxSurfaceJet jets[mostAtOnce * mostAtOnce];
};

// Calls action(tile) for the tiles of a grid of evenly placed positions.
template <class Action>
void ForEachTile(const HyxSurfaceShape& surface, const HyxUV<HyxRange>& ranges, HyxUV<int> counts, int order,
                 Action action) {
  const HyxUV<HyxArcs> patches = surface.GetPatches();
  // A count of zero in either direction gives no tile, so the action isn't called. The stretch in
  // u is made once and serves a whole row of tiles.
  for (int i = 0; i < counts.u; i += mostAtOnce) {
    const Stretch u(patches.u, ranges.u, i, counts.u);
    for (int j = 0; j < counts.v; j += mostAtOnce) {
      const Stretch v(patches.v, ranges.v, j, counts.v);
      action(Tile(surface, u, v, order));
    }
  }
}

template <class Grid> void Fit(Grid* grid, int rows, int columns) {
  // A grid that has the right size already is not resized.
  if (HyxRequired(grid).GetNumberOfRows() != rows || grid->GetNumberOfColumns() != columns)
    grid->SetNumberOfElements(rows, columns);
}

}

void HyxSurfaceQel::EvalPoint(const HyxSurParam& position, HyxMathPoint& point) const {
  point = HyxMathPoint(JetOf(position, 0)(0, 0));
}

void HyxSurfaceQel::EvalFirstDeriv(const HyxSurParam& position, HyxMathVector& du, HyxMathVector& dv) const {
  // JetOf evaluates up to the order that is wanted, and GetOrder takes out the derivatives of that
  // order alone. The second and third derivatives below work the same way.
  JetOf(position, 1).GetOrder(du, dv);
}

void HyxSurfaceQel::EvalSecondDeriv(const HyxSurParam& position, HyxMathVector& duu, HyxMathVector& duv,
                                    HyxMathVector& dvv) const {
  JetOf(position, 2).GetOrder(duu, duv, dvv);
}

void HyxSurfaceQel::EvalThirdDeriv(const HyxSurParam& position, HyxMathVector& duuu, HyxMathVector& duuv,
                                   HyxMathVector& duvv, HyxMathVector& dvvv) const {
  JetOf(position, 3).GetOrder(duuu, duuv, duvv, dvvv);
}

void HyxSurfaceQel::EvalNormal(const HyxSurParam& position, HyxMathDirection& normal) const {
  // The normal isn't part of a jet, so it is worked out separately, with the tolerance of this
  // object.
  normal = NormalAt(position.GetParamDataU(), position.GetParamDataV(), GetToleranceObject());
}

void HyxSurfaceQel::EvalLocal(const HyxSurParam& position, const HyxSurEvalCommand& command,
                              HyxSurEvalLocal& local) const {
  const int order = command.GetOrder();
  // Put sets the command on the result and leaves the normal out, so PutNormal has to come after
  // it.
  Put(JetOf(position, order), order, command, local);
  if (command.IsSetToEvalNormal()) PutNormal(position, local);
}

void HyxSurfaceQel::PutNormal(const HyxSurParam& position, HyxSurEvalLocal& local) const {
  HyxMathDirection normal;
  EvalNormal(position, normal);
  local.SetNormal(normal);
}

void HyxSurfaceQel::EvalMultiple(const HyxSurLimits& limits, int countU, int countV, const HyxSurEvalCommand& command,
                                 HyxSurEvalResult& result) const {
  // Empty limits raise here, before the result is touched.
  const HyxUV<HyxRange> ranges = RangesOf(limits);
  // A count of zero passes unchecked and leaves the table without positions.
  for (const int count : {countU, countV})
    if (count != 0) HyxCheckCount("Eval table size", count, 2);
  // The command and the size have to be in place before the tiles are written into the grids.
  result.SetCommand(command);
  result.SetNumberOfPoints(countU, countV);
  ForEachTile(*this, ranges, {countU, countV}, command.GetOrder(), [&](const Tile& tile) {
    result.ForEachGrid([&](int index, auto& grid) {
      tile.ForEach([&](int i, int j, const HyxUV<HyxParamData>& position, const HyxSurfaceJet& jet) {
        // The normal takes one index among the ordered values but has no place in the jet, so the
        // indices after it are one too high. The index Normal + 1 reads jet.values[Normal].
        const HyxMathVector value = index == HyxSurEvalCommand::Normal
                                        ? NormalAt(position.u, position.v, GetToleranceObject())
                                        : jet.values[index < HyxSurEvalCommand::Normal ? index : index - 1];
        grid.SetPoint(i, j, {value.x, value.y, value.z});
      });
    });
  });
}

// The first grid that is asked for gives the number of positions, and the others get their size from it.
void HyxSurfaceQel::Eval(const HyxSurLimits& limits, int request, HyxMathGridOfPoints* points,
                         HyxMathGridOfVectors* first, HyxMathGridOfVectors* second) const {
  const HyxUV<HyxRange> ranges = RangesOf(limits);
  int rows, columns;
  // This sets rows and columns, which the sizes of the derivative grids below depend on.
  CheckEvalPointsCount(request, points, first, second, rows, columns);
  const bool wantsPoints = request & HyxMathMaskValue;
  const bool wantsFirst = request & HyxMathMaskFirst;
  const bool wantsSecond = request & HyxMathMaskSecond;
  // The derivatives of a position stand side by side in its row, so a first order grid needs two
  // columns for each position and a second order grid three.
  if (wantsFirst) Fit(first, rows, 2 * columns);
  if (wantsSecond) Fit(second, rows, 3 * columns);

  // A jet holds the lower orders too, so the highest one that is asked for is enough. Here
  // wantsFirst counts as order 1 or 0.
  ForEachTile(*this, ranges, {rows, columns}, wantsSecond ? 2 : wantsFirst, [&](const Tile& tile) {
    tile.ForEach([&](int i, int j, const HyxUV<HyxParamData>&, const HyxSurfaceJet& jet) {
      if (wantsPoints) points->SetPoint(i, j, HyxMathPoint(jet(0, 0)));
      // Here k counts the derivatives by v. For j = 3, du goes to column 6 and dv to column 7.
      for (int k = 0; k < 2 && wantsFirst; ++k) first->SetPoint(i, 2 * j + k, jet(1 - k, k));
      // For j = 3, duu, duv and dvv go to columns 9, 10 and 11.
      for (int k = 0; k < 3 && wantsSecond; ++k) second->SetPoint(i, 3 * j + k, jet(2 - k, k));
    });
  });
}

void HyxSurfaceQel::GetEquation(int i, int j, const HyxMathFunctionXY*& x, const HyxMathFunctionXY*& y,
                                const HyxMathFunctionXY*& z) const {
  // MakeEquations expects a patch that exists, so the indices are checked before anything is kept
  // under them.
  CheckPatch(i, j);
  HandOut(KeepEquations({.isGlobal = false, .u = i, .v = j}, [&] { return MakeEquations(i, j); }), x, y, z);
}

void HyxSurfaceQel::GetGlobalEquation(const HyxMathFunctionXY*& x, const HyxMathFunctionXY*& y,
                                      const HyxMathFunctionXY*& z) const {
  // The global equations bypass MakeEquations, so a kind that overrides it changes the equations
  // of its patches but not these.
  HandOut(KeepEquations({.isGlobal = true}, [&] { return EquationsOfJet<Equations>(*this, std::nullopt); }), x, y, z);
}

HyxSurfaceQel::Equations HyxSurfaceQel::MakeEquations(int i, int j) const {
  // The indices go into the equations unchecked, since GetEquation has checked them.
  return EquationsOfJet<Equations>(*this, HyxUV<int>{i, j});
}

HyxSurfaceJet HyxSurfaceQel::JetOf(const HyxSurParam& position, int order) const {
  HyxSurfaceJet jet;
  // The position is taken as patch and local parameters, with no search for the patch. On a knot,
  // the patch that the position names thus decides which side is evaluated.
  EvalJet(position.GetParamDataU(), position.GetParamDataV(), order, jet);
  return jet;
}

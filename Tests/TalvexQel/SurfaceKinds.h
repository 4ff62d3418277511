// The fixture of the tests that run on every row of SurfaceKinds().
#pragma once
#include "Client.h"
#include "Kinds.h"

// The mask of a HyxSurEvalCommand for the point and all its derivatives.
inline constexpr int upToThirdDerivatives = 15;

// Makes a fresh surface of the kind under test and gives the tests ways to pick positions on it.
// Limits become boxes of global parameters, a box is cut down to a window or a part, and ratios or
// a grid in it become parameters and points. The members are initialized in the order of their
// declaration, so kind and creator must stay ahead of the surface made from them.
class SurfaceKindTest : public WithFactory, public testing::WithParamInterface<SurfaceKind> {
protected:
  using Box = SurfaceKind::Box;
  static constexpr double resolution = 1e-3;

  static Box BoxOf(const HyxSurLimits& limits) {
    Box box;
    // The extremities come as both lows and then both highs, while a braced Box takes low and high
    // of u before those of v.
    limits.GetExtremities(box.lowU, box.lowV, box.highU, box.highV);
    return box;
  }
  HyxSurLimits LimitsOf(const Box& box) const {
    return {surface->CreateParam(box.lowU, box.lowV), surface->CreateParam(box.highU, box.highV), HyxVerificationOn};
  }

  // The part of a box that is worth looking at: near 0 in a direction without end.
  static Box Window(Box box) {
    const auto narrow = [](double& low, double& high) {
      // The origin is 0, or the border nearest to it, and must be taken before low and high
      // change. A range from -1e6 to 1e6 becomes -20 to 30; one from 500 to 1e6 becomes 500 to
      // 530. Ranges up to 1e4 stay whole.
      const double origin = std::clamp(0.0, low, high);
      if (high - low > 1e4) {
        low = std::max(low, origin - 20);
        high = std::min(high, origin + 30);
      }
    };
    narrow(box.lowU, box.highU);
    narrow(box.lowV, box.highV);
    return box;
  }
  static HyxMathPoint2D At(const Box& box, double ratioU, double ratioV) {
    // std::lerp returns the borders exactly at ratios 0 and 1, so such positions don't slip
    // outside the limits.
    return {std::lerp(box.lowU, box.highU, ratioU), std::lerp(box.lowV, box.highV, ratioV)};
  }
  static Box Part(const Box& box, double lowU, double highU, double lowV, double highV) {
    const HyxMathPoint2D low = At(box, lowU, lowV), high = At(box, highU, highV);
    return {low.x, high.x, low.y, high.y};
  }
  // The count must be at least 2, or the ratio is 0 / 0. With 3 the ratios are 0, 0.5 and 1, and v
  // runs fastest.
  static std::vector<HyxMathPoint2D> Grid(const Box& box, int count) {   // borders included
    std::vector<HyxMathPoint2D> grid;
    for (int i = 0; i < count; ++i)
      for (int j = 0; j < count; ++j) grid.push_back(At(box, i / (count - 1.0), j / (count - 1.0)));
    return grid;
  }

  HyxSurParam Param(const HyxMathPoint2D& global) const { return surface->CreateParam(global.x, global.y); }
  HyxMathPoint PointAt(const HyxMathPoint2D& global) const { return surface->EvalPoint(Param(global)); }

  // The patches that the limits meet.
  static std::vector<std::pair<int, int>> PatchesOf(const HyxSurLimits& limits) {
    HyxSurParam low, high;
    limits.GetExtremities(low, high);
    std::vector<std::pair<int, int>> patches;
    // Both ends count: patches 1 to 2 in u and 1 in v give (1, 1) and (2, 1).
    for (int i = low.GetPatchNumberU(); i <= high.GetPatchNumberU(); ++i)
      for (int j = low.GetPatchNumberV(); j <= high.GetPatchNumberV(); ++j) patches.emplace_back(i, j);
    return patches;
  }

  const SurfaceKind& kind = GetParam();
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxSurface* const surface = kind.make(creator);
  const Box window = Window(kind.limits);
};

// GoogleTest finds this by argument-dependent lookup and shows the name of the kind instead of its
// bytes.
inline void PrintTo(const SurfaceKind& kind, std::ostream* stream) { *stream << kind.name; }

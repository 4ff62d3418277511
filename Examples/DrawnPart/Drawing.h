#pragma once
#include "HyxTalvex.h"
#include <algorithm>
#include <cmath>
#include <ostream>
#include <string>
#include <vector>

// Draws geometry as an SVG picture, as it is seen from one direction. What is added later covers what was there before,
// so begin with what lies farthest away. Copy this file into a program of your own, and change it as you like.
//
//   Drawing drawing({-1, -2, 1.5});   // from the origin towards the viewer
//   drawing.AddEdges({curve, another});
//   drawing.Write(file);
class Drawing {
public:
  explicit Drawing(const HyxMathDirection& towardsViewer) : _towardsViewer(towardsViewer) {}

  // Draws points along each curve. With a colour it fills the face between them; then each curve goes on where the one
  // before it ends, in either direction, or begins another loop, such as the edge of a hole.
  void AddEdges(const std::vector<HyxCurve*>& edges, const std::string& colour = "none") {
    HyxMathPoint end(HyxMathInfinite, 0, 0);
    _paths += "<path class='edge' fill='" + colour + "' d='";
    for (const HyxCurve* edge : edges) {
      const int steps = CountSteps(edge);
      const auto at = [&](double part) { return edge->EvalPoint(HyxCrvParam(part, edge->GetLimits())); };
      const bool goesOn = at(0).DistanceTo(end) <= 0.001, backwards = !goesOn && at(1).DistanceTo(end) <= 0.001;
      if (!goesOn && !backwards) _paths += 'M' + TextOf(at(0));
      for (double i = 1; i <= steps; ++i) _paths += TextOf(at(backwards ? 1 - i / steps : i / steps));
      end = at(backwards ? 0 : 1);
    }
    _paths += "'/>\n";
  }

  // Draws a surface as a grid of patches, those that are farther away first. It leaves out patches that show the viewer
  // their back. A bore is seen from `inside`.
  void AddSurface(const HyxSurface* surface, int columns, int rows, bool inside = false) {
    const auto at = [&](double column, double row) {
      return HyxSurParam(column / columns, row / rows, surface->GetLimits());
    };
    std::vector<std::pair<double, std::string>> patches;
    for (int i = 0; i < columns; ++i) {
      for (int j = 0; j < rows; ++j) {
        const HyxSurParam middle = at(i + 0.5, j + 0.5);
        const HyxMathVector normal = surface->EvalNormal(middle) * (inside ? -1 : 1);
        if (normal * _towardsViewer <= 0) continue;
        std::string path = "<path fill='" + ColourOf(surface, normal) + "' d='M";
        for (const HyxSurParam& corner : {at(i, j), at(i + 1, j), at(i + 1, j + 1), at(i, j + 1)})
          path += TextOf(surface->EvalPoint(corner));
        patches.emplace_back((surface->EvalPoint(middle) - HyxMathO) * _towardsViewer, path + "Z'/>\n");
      }
    }
    std::sort(patches.begin(), patches.end());
    for (const auto& [nearness, path] : patches) _paths += path;
  }

  void Write(std::ostream& file) const {
    const HyxMathVector size = _box.High - _box.Low;
    const double margin = std::max(size.x, size.y) / 100;
    const double width = size.x + 2 * margin, height = size.y + 2 * margin;
    const double edge = width / 300, grid = width / 900;   // widths of lines, which so look alike at any size
    const HyxUnicodeString head =
        HyxUnicodeString::Format("<svg xmlns='http://www.w3.org/2000/svg' width='560' viewBox='%g %g %g %g'>\n"
                                 "<style>path { stroke: #7d9cba; stroke-width: %.3g } "
                                 ".edge { stroke: #1d3b58; stroke-width: %.3g; fill-rule: evenodd }</style>\n",
                                 _box.Low.x - margin, _box.Low.y - margin, width, height, grid, edge);
    file << head.CastToCharPtr() << _paths << "</svg>\n";
  }

private:
  // Answers 48 steps for each turn of the curve, so that a helix becomes as smooth as a circle.
  static int CountSteps(const HyxCurve* edge) {
    constexpr int stepsOfTurn = 48, samples = 1000;
    if (edge->IsATypeOf(HyxLineType)) return 1;
    const auto tangentAt = [&](double i) { return edge->EvalFirstDeriv(HyxCrvParam(i / samples, edge->GetLimits())); };
    HyxMathVector tangent = tangentAt(0);
    double angle = 0;
    for (int i = 1; i <= samples; ++i) {
      const HyxMathVector next = tangentAt(i);
      angle += std::atan2((tangent ^ next).Norm(), tangent * next);
      tangent = next;
    }
    return std::max(stepsOfTurn, static_cast<int>(stepsOfTurn * angle / Hyx2PI));
  }

  // Where the viewer sees a point. In a picture, y points down.
  std::string TextOf(const HyxMathPoint& point) {
    const HyxMathDirection right = HyxMathK ^ _towardsViewer, down = right ^ _towardsViewer;
    const HyxMathPoint seen((point - HyxMathO) * right, (point - HyxMathO) * down, 0);
    _box.AddInside(seen);
    return HyxUnicodeString::Format("%.2f %.2f ", seen.x, seen.y).CastToCharPtr();
  }

  // The light comes from above, and from the left. A surface without a colour of its own is blue.
  static std::string ColourOf(const HyxSurface* surface, const HyxMathDirection& normal) {
    const HyxMathDirection light(-0.5, -0.4, 1);
    const int lightness = 55 + static_cast<int>(42 * std::max(0.0, normal * light));
    int red, green, blue;
    HyxQelDebug::GetColor(surface, red, green, blue);
    if (red + green + blue == 0) return "hsl(208,45%," + std::to_string(lightness) + "%)";
    const auto lit = [&](int component) { return std::to_string(component * lightness / 15) + '%'; };
    return "rgb(" + lit(red) + ',' + lit(green) + ',' + lit(blue) + ')';
  }

  const HyxMathDirection _towardsViewer;
  std::string _paths;
  HyxMathBox _box;   // around all that is drawn
};

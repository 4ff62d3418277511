#pragma once
#include <numbers>

// Cosines of the angles by which cusps on Bezier arcs are recognised. Their names give the angles in degrees.
struct HyxCuspCosines {
  static constexpr double Cos120 = -0.5;
  static constexpr double Cos135 = -std::numbers::sqrt2 / 2;
  static constexpr double Cos150 = -std::numbers::sqrt3 / 2;
  static constexpr double Cos175 = -0.99619469809174553230;

  // A * cosine + B is 0.1 at 120 degrees and 0.5 at 175 degrees.
  static constexpr double A = -0.4 / (Cos120 - Cos175);
  static constexpr double B = 0.5 - A * Cos175;
};

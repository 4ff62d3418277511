/*
 * Answers questions about a turn by going from its parameter to the angle, or to the length along
 * the circle, and back.
 */
#include "HyxTurnShape.h"
#include "HyxAngles.h"
#include "HyxConicShapes.h"

void HyxTurnShape::AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation& transformation,
                                       HyxMathBox& box) const {
  // With radius 2 and rate 3 the speed is 6, so local 0.5 is a length of 3 on the circle.
  const double radius = toStart.Norm(), speed = radius * rate;
  const HyxEllipseShape circle({centre, toStart, toSide}, radius, radius, 0);
  circle.AddTransformedToBox(arc, {speed * local.low, speed * local.high}, transformation, box);
}

double HyxTurnShape::FindNearest(const HyxMathPoint& point, const HyxRange& within, double) const {
  const HyxMathVector arm = point - centre;
  const double angle = HyxNearestAngle(arm * toStart, arm * toSide, {rate * within.low, rate * within.high});
  // Multiplying and then dividing by the rate may round past an end of the range.
  return std::clamp(angle / rate, within.low, within.high);
}

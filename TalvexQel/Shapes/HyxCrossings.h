#pragma once
#include "HyxCurveShape.h"
#include <functional>
#include <vector>

// Given the values between which a coordinate runs, the levels to be looked for. It may answer some that lie outside.
using HyxLevelsWithin = std::function<std::vector<double>(const HyxRange&)>;

// Appends the local parameters inside a piece of an arc at which a coordinate of the shape passes a level, in no order.
// The piece is cut where the coordinate turns back; of two turns within a 32nd of it neither is seen.
void HyxFindCrossings(const HyxCurveShape&, int arc, const HyxRange& local, int coordinate, const HyxLevelsWithin&,
                      std::vector<double>& crossings);

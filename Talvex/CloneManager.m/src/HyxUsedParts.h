#pragma once
#include "HyxLinkGraph.h"

class HyxCurve;
class HyxSurface;
class HyxTolerance;

// What a turn takes onto itself may still not do for an image: a part of a cylinder that is turned about its axis ends
// elsewhere then. So the set notes which part of each closed curve and each periodic surface it uses.

// Widens the boxes of the associations by what each user takes from what it is defined on: a point its position, a
// curve on a surface its box there, and any other what is used of it. Objects that aren't wanted are left out.
void HyxNoteUsedParts(const HyxLinkGraph&, const std::vector<char>& areWanted);

// Whether the limits of a curve or a surface hold the used part after that is mapped. If it takes whole turns to get
// there, these are added to the map. Without a part, or where nothing closes, the answer is true.
bool HyxHoldsUsedPart(const HyxCurve&, const HyxCrvLimits* used, HyxMathTransformation1D& map, const HyxTolerance&);
bool HyxHoldsUsedPart(const HyxSurface&, const HyxSurLimits* used, HyxMathTransformation2D& map, const HyxTolerance&);

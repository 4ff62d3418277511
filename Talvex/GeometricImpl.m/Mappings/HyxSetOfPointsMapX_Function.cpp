#include "HyxSetOfPointsMapX.h"
#include "HyxTalvexError.h"

HyxMathFunctionX* HyxSetOfPointsMapX::CreateFunctionX(short, unsigned char, const double*) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "CreateFunctionX", "HyxSetOfPointsMapX");
}

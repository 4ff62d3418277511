#pragma once
#include "HyxMathPoint.h"

// Derivatives of the unit vector V / |V|, from V and its own derivatives. The forms with vectors answer 1 / |V|. For a
// null V, result and answer are 0. The result may be one of the inputs.

double HyxDerivNormedVector(const HyxMathVector& v, const HyxMathVector& first, HyxMathVector& result);
void HyxDerivNormedVector(const double v[3], const double first[3], double result[3]);

double HyxSecondDerivNormedVector(const HyxMathVector& v, const HyxMathVector& first, const HyxMathVector& second,
                                  HyxMathVector& result);
void HyxSecondDerivNormedVector(const double v[3], const double first[3], const double second[3], double result[3]);

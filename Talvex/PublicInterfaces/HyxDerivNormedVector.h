#pragma once
#include "HyxMathPoint.h"

// These functions give the first or the second derivative of the unit vector v / |v|, from v and its own `first` and
// `second` derivative. The overloads for HyxMathVector also answer 1 / |v|. If v is the zero vector, the result and the
// answer are 0. The result may be the same object as one of the inputs.

double HyxDerivNormedVector(const HyxMathVector& v, const HyxMathVector& first, HyxMathVector& result);
void HyxDerivNormedVector(const double v[3], const double first[3], double result[3]);

double HyxSecondDerivNormedVector(const HyxMathVector& v, const HyxMathVector& first, const HyxMathVector& second,
                                  HyxMathVector& result);
void HyxSecondDerivNormedVector(const double v[3], const double first[3], const double second[3], double result[3]);

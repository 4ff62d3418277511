#pragma once
#include "HyxMathEstimate.h"
#include "HyxMathExplicitInterpol.h"
#include "HyxMathSetOfPointsND.h"

class HyxBissectorSection;

// Interpolates the section of a bisector. At older levels only the starts of the rulings are held to the tolerance, and
// since HyxQelVersionLevel_PCurvesOffset_BestQuality the ends too.
class HyxBissectorInterpol : public HyxMathExplicitInterpol {
public:
  HyxBissectorInterpol(HyxSoftwareConfiguration*, HyxBissectorSection&, bool hasTwoCurves, const HyxTolerance&);

  double GetSquare3DDistance(const double* a, const double* b, double*& cachedA, double*& cachedB, unsigned char storeA,
                             unsigned char storeB) override;
};

// The rulings of an interpolated section: their parameters, and their six coordinates with the derivatives. `sources`
// holds the parameters of the section from which they come.
struct HyxBissectorNodes {
  HyxBissectorNodes(HyxMathExplicitInterpol& interpol, const HyxMathSetOfPointsND& initialParameters) {
    interpol.Run(initialParameters, parameters, values, first, second, sources);
  }

  HyxMathSetOfPointsND parameters{1, 0}, values{6, 0}, first{6, 0}, second{6, 0}, sources{1, 0};
};

// That many parameters over the range, both ends included.
inline HyxMathSetOfPointsND HyxEvenParameters(const HyxMathInterval& range, int count) {
  HyxMathSetOfPointsND parameters(1, count);
  for (int i = 0; i < count; ++i) {
    const double t = HyxMathEvenParameter(range, i, count);
    parameters.AddPoint(&t);
  }
  return parameters;
}

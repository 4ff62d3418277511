#pragma once
#include "HyxMathTransformation.h"

class HyxAssociation;
class HyxCurve;
class HyxQelOutput;
class HyxSurface;
class HyxTolerance;

// Compares the images of curves and surfaces with the moved inputs. It looks at the points and the derivatives at
// positions all over the part that both have, since an unlimited image ends where its factory does.
class HyxMovedImageCheck {
public:
  // The transformation keeps all angles.
  HyxMovedImageCheck(const HyxMathTransformation&, const HyxTolerance&, HyxQelOutput&);

  enum Result {
    Same = 0,
    NoImage = 1,
    OtherPointOnSurface = 2,
    OtherFirstDerivativeOnSurface = 3,
    OtherSecondDerivativeOnSurface = 4,
    OtherPointOnCurve = 5,
    OtherFirstDerivativeOnCurve = 6,
    OtherSecondDerivativeOnCurve = 7
  };
  // The input is a curve or a surface, and has an image of its own. Points that differ are told on the output.
  Result Compare(const HyxAssociation&);

private:
  Result CompareCurves(const HyxCurve& input, const HyxCurve& image, const HyxMathTransformation1D& map);
  Result CompareSurfaces(const HyxSurface& input, const HyxSurface& image, const HyxMathTransformation2D& map);
  // `rounding` is an error that either may have, by the lengths of the input. The vector of the image is that by the
  // parameters of the input.
  bool IsMoved(const HyxMathPoint& ofInput, const HyxMathPoint& ofImage, double rounding) const;
  bool IsMoved(const HyxMathVector& ofInput, const HyxMathVector& ofImage, double rounding) const;
  double GetRounding(const HyxMathPoint& ofInput, const HyxMathPoint& ofImage) const;   // of points like these
  void TellDistance(const char* className, const char* kind, const HyxMathPoint& ofInput, const HyxMathPoint& ofImage);

  const HyxMathTransformation _transformation;
  const HyxTolerance& _tolerance;
  HyxQelOutput& _output;
  double _ratio = 1;   // on lengths
};

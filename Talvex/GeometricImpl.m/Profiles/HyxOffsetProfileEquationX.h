#pragma once
#include "HyxMathCompound.h"
#include "HyxSidewaysShift.h"

// One coordinate of an offset profile, on one arc and in the local parameter of that. It refers to the three equations
// of the profile.
class HyxOffsetProfileEquationX : public HyxMathCompoundX {
public:
  // The coordinate is 0 to 2. The profile has its middle at the local parameter `middle`.
  HyxOffsetProfileEquationX(const HyxMathFunctionX* const profile[3], const HyxSidewaysShift& shift, int coordinate,
                            double middle)
      : HyxMathCompoundX(3, profile, /*isOwner=*/false), _shift(shift), _coordinate(coordinate), _middle(middle) {}

  // The third derivative is a difference of the second.
  void EvalJet(double t, int order, double* jet) const override;
  // The range of the second derivative is estimated.
  void EvalJet(const HyxMathInterval& t, int order, HyxMathInterval* jet) const override;
  // Each order takes the next one of the profile.
  unsigned char IsOption(int mask) const override;

protected:
  const HyxMathFunctionX& GetOwnCoordinate() const { return *_parts[_coordinate]; }

private:
  auto ProfileAt(double t) const;   // a function that evaluates the profile there, for HyxSidewaysShift

  HyxSidewaysShift _shift;
  int _coordinate;
  double _middle;
};

class HyxOffsetRevolProfileEquationX : public HyxOffsetProfileEquationX {
public:
  HyxMathDeclareFunction(HyxOffsetRevolProfileEquationX, HyxMathFunctionX, HyxMathNotStreamed);
  using HyxOffsetProfileEquationX::HyxOffsetProfileEquationX;
};

class HyxOffsetTabProfileEquationX : public HyxOffsetProfileEquationX {
public:
  HyxMathDeclareFunction(HyxOffsetTabProfileEquationX, HyxMathFunctionX, HyxMathNotStreamed);
  using HyxOffsetProfileEquationX::HyxOffsetProfileEquationX;

  // At newer software levels, -1e-5 over a profile whose functions have the type 92. No function of this library has.
  double GetChebyshevConfidenceParametre() const override;
};

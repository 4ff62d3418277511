#pragma once
#include "HyxElementarySurface.h"

// The torus O + (M + m cos(b)) R(a) + m sin(b) Z, with the major radius M and the minor radius m. The major angle a
// goes round the axis. The minor angle b goes round the tube, and is 0 where the tube is farthest out.
// HyxElementarySurface explains O, R(a) and Z.
//
// Its parameters are u = UScale a and, until SetVShift is called, v = VScale b. A new torus has the scales M and m.
//
// The maximal limits in v are one full turn from the minor start angle. But where M is below m, the formula crosses
// itself on the axis. The torus is then only the inner or the outer part, whichever holds its minor angles, and its
// maximal limits end on the axis.
class HyxTorus : public HyxElementarySurface {
  HyxDeclareInterface(HyxTorus, HyxElementarySurface)

  virtual double GetMajorRadius() const = 0;
  virtual double GetMajorStartAngle() const = 0;
  virtual double GetMajorEndAngle() const = 0;
  virtual double GetMinorRadius() const = 0;
  virtual double GetMinorStartAngle() const = 0;
  virtual double GetMinorEndAngle() const = 0;
  virtual double GetUScale() const = 0;
  virtual double GetVScale() const = 0;

  // SetUScale and SetVScale change the parameters only: the shape stays, and the limits keep their angles. A scale
  // below HyxTolerance::AbsoluteEpsilon raises HyxTalvexInputError::InvalidInputValueLargerThanR.
  virtual void SetUScale(double scale) = 0;
  virtual void SetVScale(double scale) = 0;

  // Shifts v so that the maximal limits begin at v = VScale * shift. So the shift is an angle, unlike that of a cone.
  // The shape stays, and the limits keep their angles.
  virtual void SetVShift(double shift) = 0;
};

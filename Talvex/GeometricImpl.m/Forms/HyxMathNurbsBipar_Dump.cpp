/*
 * Prints a bipar as text: counts and degrees, then the points grouped by iU, then both knot
 * vectors. The points heading returns the scale that divides the coordinates and is passed on to
 * the knot output, so it has to come before both.
 */
#include "HyxMathNurbsBipar.h"
#include "HyxNurbsDump.h"
#include <iostream>

void HyxMathNurbsBipar::Dump(HyxQelOutput& out) const {
  HyxDumpNurbsBanner(out, "HyxMathNurbsBipar", this, IsRational());
  out << "===>Nombre de poles U :  " << _U.PointCount() << "\n";
  out << "===>Nombre de poles V :  " << _V.PointCount() << "\n";
  // The degree is asked for only when there are knots; a direction without them prints 0.
  out << "===>Degre en U :  " << (_U._KnotVector ? GetDegreeU() : 0) << "\n";
  out << "===>Degre en V :  " << (_V._KnotVector ? GetDegreeV() : 0) << "\n";

  if (&out == &HyxQelOutput::GetOut()) std::cout << std::fixed;
  const double scale = HyxDumpNurbsPointsHeading(out, _Tolerance);
  for (int iU = 1; iU <= _U.PointCount(); ++iU) {
    out << "------->iu :" << iU << "\n";
    for (int iV = 1; iV <= _V.PointCount(); ++iV) {
      const HyxMathPoint& point = HyxRequired(GetOneControlPoint(iU, iV));
      out << "iv :" << iV << "+++> x,y,z,w =  " << point.x / scale << "|" << point.y / scale << "|" << point.z / scale
          << "|" << (IsRational() ? GetOneWeight(iU, iV) : 1) << "\n";
    }
  }

  HyxDumpNurbsKnots(out, "U", GetKnotVectorU(), scale);
  HyxDumpNurbsKnots(out, "V", GetKnotVectorV(), scale);
}

void HyxMathNurbsBipar::Dump() const { Dump(HyxQelOutput::GetOut()); }

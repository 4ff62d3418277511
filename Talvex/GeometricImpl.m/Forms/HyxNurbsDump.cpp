/*
 * Writes the common parts of a dump; the heading of the points comes before the knots, since it
 * answers the scale that the caller needs for them and sets the precision.
 */
#include "HyxNurbsDump.h"

void HyxDumpNurbsBanner(HyxQelOutput& out, const char* className, const void* object, bool isRational) {
  out << "-------------------------------------------------------\n";
  out << "DUMP " << className << ":  " << object << "\n";
  out << (isRational ? "===>Rationnelle                 \n" : "===>Non Rationnelle             \n");
}

double HyxDumpNurbsPointsHeading(HyxQelOutput& out, const HyxTolerance* tolerance) {
  out << "===> Poles et Poids :  \n";
  out.precision(8);
  out << " !!!!  Unscaled dump (x,y,z et Knot) for XScale traces comparison !!!!\n";
  return tolerance ? tolerance->Scale() : 1;
}

void HyxDumpNurbsKnots(HyxQelOutput& out, const char* direction, const HyxKnotVector* knots, double scale) {
  const int count = knots ? knots->GetNumberOfKnots() : 0;
  out << "===> Vecteur nodal " << direction << ":  \n";
  out << "****>NbOfKnots " << direction << ": " << count << "\n";
  for (int i = 0; i < count; ++i) {
    // Knots are numbered from 1 here, though stored from 0. With a scale of 1000, a knot at 500 is
    // written as 0.5.
    out << "----->Knot : " << i + 1 << "=" << knots->Knots()[i] / scale << "\n";
    out << "      Mult : " << knots->Multiplicities()[i] << "\n";
  }
}

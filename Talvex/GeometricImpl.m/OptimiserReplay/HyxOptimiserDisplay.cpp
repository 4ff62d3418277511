/*
 * Turns the forms of an optimiser run into visible geometry for debugging. The entry point picks
 * one case from the forms it is given, builds the geometry in the caller's factory and colours it
 * grey. For a surface or for curves without a support, the smooth pieces may be built and shown
 * first. An error raised on the way ends in a trace line and a null answer.
 */
#include "HyxOptimiserDisplay.h"
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxPNurbs.h"
#include "HyxQelDebug.h"
#include "HyxQelOutput.h"
#include "HyxSettings.h"
#include <cstdlib>

namespace {

// Colours have parts from 0 to 15.
struct Colour {
  int red, green, blue;
};
constexpr int fullColour = 15;
constexpr Colour grey = {3, 3, 3};

void Show(HyxGeometry* geometry, const Colour& colour) {
  geometry->SetMode(HyxQelExplicit);
  // Only the value 1 hides the geometry; the dumps are shortened by any value but 0.
  if (HyxSettings::Get().OptimiseContinuity_SimpleDump == 1) HyxQelDebug::NoShow(geometry);
  else HyxQelDebug::Show(geometry);
  HyxQelDebug::PutColor(geometry, colour.red, colour.green, colour.blue);
}

// Shows the smooth pieces of a form too, from green to red, if the debug setting OptimiseContinuity_MultiGeometry asks
// for them.
void ShowPieces(auto cut) {
  if (HyxSettings::Get().OptimiseContinuity_MultiGeometry == 0) return;
  int count = 0;
  auto** const pieces = cut(count);
  for (int i = 0; i < count; ++i) {
    // The division is between integers: three pieces get red 0, 5 and 10 with green 15, 10 and 5.
    const int red = fullColour * i / count;
    if (pieces[i]) Show(pieces[i], {red, fullColour - red, 0});
  }
  // Only the array is released here, not the geometries in it.
  std::free(pieces);
}

HyxGeometry* MakeCurve(HyxGeoFactory& factory, const HyxFrFNurbsMultiForm& curves) {
  if (curves.GetDimension() == 2)
    HyxQelOutput::GetOut() << " HyxOptimiseContinuityRoot::Create  *** replay stored with 2D MultiForm and no support. "
                              "no possible visualization ***"
                           << std::endl;
  ShowPieces([&](int& count) { return curves.ConvertToC2NurbsCurves(&factory, count, 0); });
  return curves.ConvertToNurbsCurve(&factory);
}

HyxGeometry* MakeSurface(HyxGeoFactory& factory, const HyxFrFNurbsBipar& surface) {
  ShowPieces([&](int& count) { return surface.ConvertToC2NurbsSurfaces(&factory, count); });
  return surface.ConvertToNurbsSurface(&factory, HyxParameterizationNew);
}

}

HyxGeometry* HyxShowForms(HyxGeoFactory& factory, const HyxFrFNurbsMultiForm* curves, const HyxFrFNurbsBipar* support,
                          const HyxFrFNurbsBipar* surface) {
  HyxGeometry* made = nullptr;
  HyxError* error = HyxErrorRaisedBy([&] {
    if (surface) made = MakeSurface(factory, *surface);
    else if (curves && support)
      made = curves->ConvertToPNurbs(&factory, support->ConvertToNurbsSurface(&factory, HyxParameterizationNew));
    else if (curves) made = MakeCurve(factory, *curves);
    if (made) Show(made, grey);
  });
  // If Show is what fails, made is already set, so the error and not made decides the answer.
  if (!error) return made;
  HyxError::Flush(error);
  HyxQelOutput::GetOut() << " HyxOptimiseContinuityRoot::Create *** Impossible geometry creation ***" << std::endl;
  return nullptr;
}

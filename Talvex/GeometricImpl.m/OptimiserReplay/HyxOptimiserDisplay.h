#pragma once

class HyxFrFNurbsBipar;
class HyxFrFNurbsMultiForm;
class HyxGeoFactory;
class HyxGeometry;

// Makes geometry in a factory that shows what an optimiser has worked on: the surface if there is one, or else the
// first of the curves, which lies on the support if there is one. It belongs to the factory. The answer is null if
// nothing is given, and also if the geometry can't be made, which the standard trace then tells.
HyxGeometry* HyxShowForms(HyxGeoFactory&, const HyxFrFNurbsMultiForm* curves, const HyxFrFNurbsBipar* support,
                          const HyxFrFNurbsBipar* surface);

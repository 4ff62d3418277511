#pragma once
#include "HyxSurface.h"

// A surface that rounds the edge between its supports, with a constant or a varying radius. Chordal, bi-tangent and
// tri-tangent fillets have this interface too.
//
// This library doesn't create this kind: all creators of fillets answer null.
class HyxFilletSurface : public HyxSurface {
  HyxDeclareInterface(HyxFilletSurface, HyxSurface)

  virtual unsigned char IsRadiusConstant() const = 0;
  virtual double GetRadius(const HyxSurParam&) const = 0;

  // Answers the support whose parameters the fillet shares, or null when there is none.
  virtual HyxSurface* GetReferenceSurface() const = 0;
};

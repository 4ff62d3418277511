#pragma once
#include "HyxKept.h"
#include "HyxQelClassPool.h"
#include "HyxQelVirtual.h"
#include "HyxSurface.h"

// Answers questions about the radius of a fillet. For any other surface, and for none, both operations answer 0 and
// write nothing.
class HyxSurfaceTools : public HyxQelVirtual {
public:
  HyxDeclareClassPool(HyxSurfaceTools, 10, hyxqelPoolTEMP)

  // Keeps a reference on the surface, which may be null.
  explicit HyxSurfaceTools(HyxSurface* surface) : _surface(surface) {}

  // Both answer 1 for a fillet.
  unsigned char GetConstantRadiusInfo(unsigned char& isConstant) const;
  unsigned char GetRadiusAtPoint(const HyxSurParam&, double& radius) const;

private:
  HyxShared<HyxSurface> _surface;
};

// Two hooks for the kernel's other libraries, around texts that are to be written only once. Nothing holds such a text
// back: the first always answers 1, and the second does nothing.
int HyxWriteUneSeuleFoisShouldWrite();
void HyxWriteUneSeuleFoisCatchAllCalls();

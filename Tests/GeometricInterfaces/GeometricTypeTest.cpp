/*
 * Compares two descriptions of one hierarchy: the metaclasses of the interfaces, and the numeric
 * codes of their types. For each ordered pair, both must agree on whether the first belongs under
 * the second.
 */
#include "HyxAdapter.h"
#include "HyxBody.h"
#include "HyxCell.h"
#include "HyxChamferSurface.h"
#include "HyxContactCurve.h"
#include "HyxDirectionalSurface.h"
#include "HyxGeoFactory.h"
#include "HyxIForeignCurve.h"
#include "HyxIForeignPCurve.h"
#include "HyxIForeignSurface.h"
#include "HyxIntCurve.h"
#include "HyxLinearTransfoSurface.h"
#include "HyxMergedCurve.h"
#include "HyxNonLinearTransfoSurface.h"
#include "HyxPCurveEquation.h"
#include "HyxPHyperbola.h"
#include "HyxPParabola.h"
#include "HyxProcSurface.h"
#include "HyxSetOfPoints.h"
#include "HyxSpecSurface.h"
#include "HyxSubdivMesh.h"
#include "HyxSubdivMeshGeo.h"
#include "HyxSweepSegmentSurface.h"
#include <gtest/gtest.h>
#include <vector>

namespace {

// Whether an object of kind a answers to kind b.
bool IsUnder(unsigned a, unsigned b) {
  // The lowest hex digit of a code is its depth, and that many leading digits name the branch.
  // Depth 2 gives the mask 0xFF000000. Depth 0 would shift by 32 bits, which is undefined, so b
  // needs at least 1.
  const unsigned depth = b & 0xF, digits = ~0u << (32 - 4 * depth);
  return (a & 0xF) >= depth && (a & digits) == (b & digits);
}

TEST(GeometricType, TheClassesFormTheTreeOfTheCodes) {
  struct Kind {
    unsigned type;
    const HyxMetaClass* meta;
  };
#define INTERFACE(name, code) Kind{name##Type, name::MetaObject()},
// Expands to nothing, so entries listed as KIND stay out of the table.
#define KIND(name, code)
  const std::vector<Kind> kinds{HYX_GEOMETRIC_TYPES(INTERFACE, KIND)};
  for (const Kind& a : kinds)
    for (const Kind& b : kinds)
      EXPECT_EQ(a.meta->IsAKindOf(b.meta), IsUnder(a.type, b.type)) << a.meta->IsA() << " and " << b.meta->IsA();
  EXPECT_TRUE(IsUnder(HyxVertexType, HyxCellType));
  EXPECT_FALSE(IsUnder(HyxLoopType, HyxCellType));
}

}

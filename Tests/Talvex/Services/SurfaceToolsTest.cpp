/*
 * Asks HyxSurfaceTools for the radius of a fillet, a plane and a null surface. The fillet is a
 * small implementation behind an adapter, so the answers can be told in advance, and each question
 * goes to a copy of the tools.
 */
#include "HyxAdapter.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxSurfaceImpl.h"
#include "HyxSurfaceTools.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

namespace {

// A fillet whose radius is u.
struct Fillet : HyxSurfaceImpl {
  int IsATypeOf(unsigned type) const override { return HyxGeometrySubdType(HyxFilletSurfaceType, type); }
  unsigned char IsRadiusConstant() const { return 0; }
  double GetRadius(const HyxSurParam& position) const { return position.GetLocalParamU(); }
  HyxSurface* GetReferenceSurface() const { return nullptr; }
};

}

TEST(SurfaceTools, AnswerForFilletsOnly) {
  const HyxKept<Fillet> object(new Fillet);
  const Model model;
  // The fillet returns the local u as its radius, so this position gives 2.5.
  const HyxSurParam position({2.5, 1}, {0, 1}, nullptr);
  const struct {
    const char* name;
    HyxSurface* surface;
    unsigned char answer, isConstant;
    double radius;
  } cases[] = {
      {"fillet", new HyxFilletSurfaceAdapter<HyxFilletSurface, Fillet>(object.get()), 1, 0, 2.5},
      {"plane", HyxGeoFactoryProtected::GetFactoryProtectedInterface(model.factory)->CreatePlane(), 0, 7, 7},
      {"nothing", nullptr, 0, 7, 7},
  };
  for (const auto& [name, surface, answer, isConstant, radius] : cases) {
    SCOPED_TRACE(name);
    const auto tools = std::make_unique<HyxSurfaceTools>(surface);
    // The original is still alive while its copy answers, and both end with each turn of the loop.
    const HyxSurfaceTools copy = *tools;
    // Both results start at 7, a value the fillet never gives. Where the answer is 0 they must
    // still be 7, which shows that they were left untouched.
    unsigned char foundConstant = 7;
    double foundRadius = 7;
    EXPECT_EQ(copy.GetConstantRadiusInfo(foundConstant), answer);
    EXPECT_EQ(copy.GetRadiusAtPoint(position, foundRadius), answer);
    EXPECT_EQ(std::pair(foundConstant, foundRadius), std::pair(isConstant, radius));
  }
  // AddRef returns the new count: one for the object's own holder and one for this call. A
  // reference left behind by the tools would make it 3, and the Release below takes back the one
  // added here.
  EXPECT_EQ(object->AddRef(), 2u);   // both copies have released it
  object->Release();
}

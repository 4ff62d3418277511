// The services of the implementation library keep the periodicity marks. Without services there are no marks, and other
// services decide for themselves which geometry has one.
#include "HyxAdapter.h"
#include "HyxCrvLimits.h"
#include "HyxQelDebugNeutral.h"
#include "HyxQelPeriodicityInfo.h"
#include "HyxSurLimits.h"
#include <gtest/gtest.h>

namespace {

using Info = HyxQelPeriodicityInfo;
using Manager = HyxQelPeriodicityManager;
// Differs from a default Info, so a test can tell whether a mark was handed over or cleared.
const Info smooth(Info::Numerically, 2);

// Geometry that only says what it is. Its kernel object is an address that nobody may read.
template <class Adapter, unsigned Family> struct Said : Adapter {
  explicit Said(unsigned type, bool isOfKernel = true) : Adapter(nullptr), type(type), isOfKernel(isOfKernel) {}
  // Says yes to the family as well as to the exact type, so a line is a curve too, but not a
  // spline.
  int IsATypeOf(unsigned asked) const override { return asked == Family || asked == type; }
  HyxQelObject* IsQelKb() const override { return isOfKernel ? reinterpret_cast<HyxQelObject*>(8) : nullptr; }

  unsigned type;
  bool isOfKernel;
};
using Curve = Said<HyxCurveAdapter<HyxCurve, HyxCurve>, HyxCurveType>;
using Surface = Said<HyxSurfaceAdapter<HyxSurface, HyxSurface>, HyxSurfaceType>;

}

TEST(WithoutQel, NoGeometryKeepsAPeriodicityMark) {
  Curve curve(HyxNurbsCurveType);
  Surface surface(HyxNurbsSurfaceType);
  Manager::SetInfo(&curve, smooth);
  Manager::SetInfo(&surface, true, smooth);

  // Both start with a mark, so finding a default Info below shows that GetInfo clears its output
  // even when it answers false.
  Info ofCurve = smooth, ofSurface = smooth;
  EXPECT_FALSE(Manager::GetInfo(&curve, ofCurve));
  EXPECT_FALSE(Manager::GetInfo(&surface, true, ofSurface));
  EXPECT_EQ(ofCurve, Info());
  EXPECT_EQ(ofSurface, Info());
  EXPECT_FALSE(Manager::HasInfo(&curve) || Manager::HasInfo(&surface));
}

TEST(WithoutQel, OtherServicesAreAskedForEveryMarkButToldOnlyThoseOfKernelSplines) {
  // These services are in use from here until the end of the test, as their base class registers
  // them.
  struct : HyxQelDebugNeutral {
    using HyxQelDebugNeutral::DoHyxQelPeriodicityManager_GetInfo;
    using HyxQelDebugNeutral::DoHyxQelPeriodicityManager_SetInfo;
    // Claims a mark for whatever curve it is asked about, so HasInfo must be true for all three
    // curves below, even the line.
    unsigned char DoHyxQelPeriodicityManager_GetInfo(HyxCurve*, Info& info) override {
      info = smooth;
      return 1;
    }
    // Keeps the address only, in the order of the calls, and never reads the curve.
    void DoHyxQelPeriodicityManager_SetInfo(HyxCurve* curve, Info&) override { told.push_back(curve); }
    std::vector<HyxCurve*> told;
  } services;

  // Each of the last two misses one condition: the line is of the kernel but no spline, and the
  // extension is a spline without a kernel object.
  Curve spline(HyxSplineCurveType), line(HyxLineType), extension(HyxSplineCurveType, false);
  for (Curve* curve : {&spline, &line, &extension}) {
    EXPECT_TRUE(Manager::HasInfo(curve));
    // A reset reaches the services through SetInfo, which is why it can fill the list told.
    Manager::ResetInfo(curve);
  }
  EXPECT_EQ(services.told, std::vector<HyxCurve*>{&spline});
}

// The bases from which clients derive geometry of their own, and the locks that reach it.
#include "ErrorOf.h"
#include "HyxCurveImpl.h"
#include "HyxFillDictionary.h"
#include "HyxLockGeometry.h"
#include "HyxMathDebug.h"
#include "HyxQelExtKaGeometry.h"
#include "HyxQelIsVORPAKb.h"
#include "HyxSurfaceImpl.h"
#include "HyxTalvexError.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Model.h"
#include <functional>

namespace {

// Records the calls as letters, so that a test can check their order as well as their number.
template <class Base> struct Locking : Base {
  void Lock() override { calls += 'L'; }
  void Unlock() override { calls += 'U'; }
  std::string calls;
};

// HyxDeclareClass names HyxCurveImpl as the base although Locking stands in between, because
// Locking declares no class of its own. The name given here is the one that error messages report.
struct Wire : Locking<HyxCurveImpl> {
  HyxDeclareClass(Wire, HyxCurveImpl)
  HyxMathPoint EvalPoint(const HyxCrvParam& t) const override { return {t.GetLocalParam(), 0, 0}; }
  HyxCrvLimits GetLimits() const override { return {}; }
};

struct Sheet : Locking<HyxSurfaceImpl> {
  HyxDeclareClass(Sheet, HyxSurfaceImpl)
  void EvalPoint(const HyxSurParam& uv, HyxMathPoint& point) const override {
    point = {uv.GetLocalParamU(), uv.GetLocalParamV(), 0};
  }
};

struct Legacy : HyxQelExtKaGeometry {
  HyxDeclareClass(Legacy, HyxQelExtKaGeometry)
  using HyxQelExtKaGeometry::RequiredNativeInterface;
};

// Members are initialised in the order of declaration, so the implementations must stand before
// the interfaces queried from them. An implementation and its interface share one count of
// references, and wire and curve hold one each. Since the members are public, a test can also
// unpack the struct with a structured binding.
struct WireAndSheet {
  const HyxKept<Wire> wire{new Wire};
  const HyxKept<Sheet> sheet{new Sheet};
  const HyxKept<HyxCurve> curve{HyxQuery<HyxCurve>(wire.get())};
  const HyxKept<HyxSurface> surface{HyxQuery<HyxSurface>(sheet.get())};
};

class ClientGeometry : public testing::Test, protected WireAndSheet {};

// Raises the expected error itself and takes its message, so the tests needn't repeat the wording.
// Unavailable does the same for the other class of error.
std::string NotImplemented(const char* method, const char* className) {
  return MessageOf(
      [&] { HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, method, className); });
}
std::string Unavailable(const char* method, const char* className) {
  return MessageOf([&] { HyxGeoObIntError::Raise("GeoObIntUnavailableMethod", method, className); });
}

TEST_F(ClientGeometry, HasNoKernelObject) {
  Model model;
  EXPECT_EQ(HyxQelIsVORPAKb(curve.get()), 0);
  EXPECT_EQ(HyxQelIsVORPAKb(static_cast<HyxGeoFactory*>(nullptr)), 0);
  EXPECT_EQ(HyxQelIsVORPAKb(model.Point()), 1);
  EXPECT_EQ(HyxQelIsVORPAKb(model.factory), 1);
}

TEST_F(ClientGeometry, AnswersThroughTheInterfaceWhatItOverrides) {
  ASSERT_TRUE(curve && surface);
  EXPECT_EQ(curve->EvalPoint(HyxCrvParam({2, 1}, nullptr)).x, 2);
  EXPECT_TRUE(curve->GetLimits().IsEmpty());
  HyxMathPoint point;
  surface->EvalPoint(HyxSurParam(1, 3, 1, 4, nullptr), point);
  EXPECT_EQ(point.y, 4);

  EXPECT_EQ(curve->GetImpl(), wire.get());
  EXPECT_EQ(curve->IsQelKb(), nullptr);
  EXPECT_EQ(curve->PutAttribute(nullptr), 1);
  EXPECT_EQ(curve->GetAttribute(nullptr), nullptr);
  // wire and curve hold one reference each, so a further one gives 3 and its release 2. The
  // address of point merely stands for an owner.
  EXPECT_EQ(curve->HyxAddRefFrom(&point, 0), 3u);
  EXPECT_EQ(curve->HyxReleaseFrom(&point, 0), 2u);
  EXPECT_EQ(ErrorOf([&] { curve->HyxReleaseFrom(nullptr, 0); }), "HyxFatalError");
}

TEST_F(ClientGeometry, RefusesTheRestByName) {
  HyxCrvLimits limits;
  HyxMathAABB box;
  Legacy legacy;
  // Each row pairs a call with the message it must raise. Wire overrides GetLimits without
  // arguments, so the overload with an argument still refuses. Sheet refuses GetAdvancedBox with
  // one error for surface limits and with another for curve limits.
  for (const auto& [ask, message] : std::vector<std::pair<std::function<void()>, std::string>>{
           {[&] { curve->GetLimits(limits); }, NotImplemented("HyxCurveImpl::GetLimits", "Wire")},
           {[&] { curve->GetAdvancedBox(limits, box); }, NotImplemented("HyxCurveImpl::GetAdvancedBox", "Wire")},
           {[&] { curve->DeleteAttribute(1); }, NotImplemented("HyxGeometryImpl::DeleteAttribute", "Wire")},
           {[&] { curve->GetPersistentTag(); }, Unavailable("GetPersistentTag", "Wire")},
           {[&] { surface->EvalPoint(HyxSurParam()); }, NotImplemented("HyxSurfaceImpl::EvalPoint", "Sheet")},
           {[&] { surface->GetAdvancedBox(HyxSurLimits(), box); },
            NotImplemented("HyxSurfaceImpl::GetAdvancedBox", "Sheet")},
           {[&] { sheet->GetAdvancedBox(limits, box); }, Unavailable("GetAdvancedBox", "Sheet")},
           {[&] { surface->GetInternalMaxAdvancedBoundingBox(1, 1, box); },
            Unavailable("GetInternalMaxAdvancedBoundingBox", "Sheet")},
           {[&] { legacy.SetExplicit(); }, Unavailable("SetExplicit", "Legacy")},
           {[&] { legacy.GetApex(); }, Unavailable("", "Legacy")}})
    EXPECT_EQ(MessageOf(ask), message);
  EXPECT_EQ(Caught([&] { legacy.Check(); })->GetId(), 13u);
}

TEST_F(ClientGeometry, OfTheOldModelKeepsOneInterfaceOfItselfWithoutAReference) {
  struct Tied : HyxBaseUnknown {
    HyxDeclareClass(Tied, HyxBaseUnknown)
    explicit Tied(HyxBaseUnknown* object) { Tie(object); }
  };
  // Tells the dictionary how to make a Tied for a Legacy. Without this entry there would be
  // nothing to create the interface that is asked for below.
  HyxFillDictionary(Legacy::MetaObject(), Tied::MetaObject(),
                    [](HyxBaseUnknown* object) -> HyxBaseUnknown* { return new Tied(object); });
  Legacy* const legacy = new Legacy;
  EXPECT_EQ(ErrorOf([&] { legacy->RequiredNativeInterface(HyxCurve::ClassId()); }), "HyxFatalError");
  const HyxBaseUnknown* const native = legacy->RequiredNativeInterface(Tied::ClassId());
  EXPECT_EQ(legacy->RequiredNativeInterface(Tied::ClassId()), native);
  EXPECT_EQ(ErrorOf([&] { legacy->RequiredNativeInterface(Legacy::ClassId()); }), "HyxFatalError");

  // Release returns 0, so neither the kept interface nor the copy holds a reference to legacy.
  // From there on legacy is gone, and native must not be used. The copy doesn't take over the kept
  // pointer: it answers with a Tied whose implementation is the copy itself.
  Legacy copy(*legacy);
  EXPECT_EQ(legacy->Release(), 0u);
  EXPECT_EQ(copy.RequiredNativeInterface(Tied::ClassId())->GetImpl(), &copy);
}

TEST(ClientGeometryInNewProcess, IsLockedAndItsHoldersRecordedAsTheSettingSays) {
  struct Case {
    const char *setting, *calls;
    bool isRecorded;
  };
  // With "0" and "1" both locks and both unlocks reach the geometry, which gives "LLUU"; with "2"
  // one of each does. The holder can be found with "1" and "2".
  for (const Case& c : {Case{"0", "LLUU", false}, {"1", "LLUU", true}, {"2", "LU", true}}) {
    SCOPED_TRACE(c.setting);
    InNewProcess({{"HyxQelDebug", "1"}, {"QelDebugRefForLock", c.setting}}, [&] {
      const auto [wire, sheet, curve, surface] = WireAndSheet();
      const auto lockTwice = [&](auto* geometry, auto lock, auto unlock) {
        // The address identifies the holder; the value isn't used.
        const int holder = 0;
        lock(nullptr, &holder);
        unlock(nullptr, &holder);
        lock(geometry, &holder);
        lock(geometry, nullptr);
        unlock(geometry, nullptr);
        EXPECT_EQ(FindQelDebugReference(geometry, &holder) != nullptr, c.isRecorded);
        unlock(geometry, &holder);
        EXPECT_FALSE(FindQelDebugReference(geometry, &holder));
      };
      lockTwice(curve.get(), HyxLockCurve, HyxUnlockCurve);
      lockTwice(surface.get(), HyxLockSurface, HyxUnlockSurface);
      EXPECT_EQ(wire->calls, c.calls);
      EXPECT_EQ(sheet->calls, c.calls);
    });
  }
}

TEST(RefusedLock, LeavesNoRecordSoThatTheNextOneIsAskedForAgain) {
  InNewProcess({{"HyxQelDebug", "1"}, {"QelDebugRefForLock", "2"}}, [] {
    const HyxKept<HyxCurve> curve(HyxQuery<HyxCurve>(HyxKept<HyxCurveImpl>(new HyxCurveImpl).get()));
    const int holder = 0;
    // With "2" a repeated lock isn't passed on to the geometry. If the refused first attempt left
    // a record, the second would count as a repeat and raise nothing.
    for (int attempt = 0; attempt < 2; ++attempt)
      EXPECT_EQ(MessageOf([&] { HyxLockCurve(curve.get(), &holder); }),
                NotImplemented("HyxCurveImpl::Lock", "HyxCurveImpl"));
    EXPECT_FALSE(FindQelDebugReference(curve.get(), &holder));
  });
}

}

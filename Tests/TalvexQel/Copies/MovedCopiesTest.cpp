// Copies and moves of every kind of geometry, made by managers.
#include "HyxGuards.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxMathPolynomX.h"
#include "HyxQelDebug.h"
#include "HyxQelMultiCopyPasteTransaction.h"
#include "HyxQelObject.h"
#include "TalvexQel/Changes.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Definitions.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Nurbs.h"
#include "TalvexQel/StateOf.h"
#include <limits>
#include <set>
#include <sstream>

namespace {

using Range = HyxParamRange<double>;
constexpr double rounding = 1e-12;   // of the size
constexpr double resolution = 1e-3;

struct Movement {
  const char* name;
  HyxMathTransformation transformation;
  double ratio;   // 0 where it is no similitude
};

// Three directions of length 1 at right angles, for instance 0.6 * -0.48 + 0.8 * 0.36 = 0, and
// right-handed. Going to it from the usual axes is a pure turn, and from the left-handed ones of
// the mirror a reflection; neither changes a length.
const HyxMathAxis turned({3, 1, -2}, {0.6, 0.8, 0}, {-0.48, 0.36, 0.8}, {0.64, -0.48, 0.6});

// Tests pick movements by index too: 0, 1 and 2 are the translation, the turn and the mirror, 4 is
// the scaling up and 5 the shear. New ones belong at the end.
const Movement movements[] = {
    {"translation", {{}, {5, -3, 2}}, 1},
    {"turn", {HyxMathOIJK, turned}, 1},
    {"mirror", {{HyxMathO, HyxMathI, HyxMathJ, -HyxMathK}, turned}, 1},
    {"scaling down", {{1, 2, 3}, 0.01}, 0.01},
    {"scaling up", {{1, 2, 3}, 100}, 100},
    {"shear", {{{{1, 0.5, 0}, {0, 1, 0.25}, {0, 0, 1}}}, {1, 0, 0}}, 0},
};

// What a geometry is at some positions, to be compared with its image.
struct Sample {
  HyxMathPoint2D at;   // the parameter, or (u, v)
  HyxMathPoint point;
  std::vector<HyxMathVector> derivatives{};   // by the parameter, or by u and by v
};
struct State {
  std::vector<Sample> samples;
  HyxMathBox limits, maximal;   // of the parameters; flat for a curve
};

// The part of a range that is worth looking at: near 0 where it has no end.
Range Window(const Range& range) {
  // The window goes from 7 below to 11 above the value nearest to 0. A range from -1e6 to 1e6
  // gives -7 to 11, one from 5 to 1e6 gives 5 to 16, and one that is no longer than 1e4 is used
  // whole.
  const double origin = std::clamp(0.0, range.low, range.high);
  return range.high - range.low > 1e4 ? range.Intersection({origin - 7, origin + 11}) : range;
}

Sample SampleOf(const HyxCurve& curve, const HyxMathPoint2D& at) {
  const HyxCrvParam position = curve.CreateParam(at.x);
  return {at, curve.EvalPoint(position), {curve.EvalFirstDeriv(position)}};
}
Sample SampleOf(const HyxSurface& surface, const HyxMathPoint2D& at) {
  const HyxSurParam position = surface.CreateParam(at.x, at.y);
  HyxMathVector u, v;
  surface.EvalFirstDeriv(position, u, v);
  return {at, surface.EvalPoint(position), {u, v}};
}

HyxMathBox BoxOf(const HyxCrvLimits& limits) { return {limits.GetLowParam(), limits.GetHighParam(), 0, 0, 0, 0}; }
HyxMathBox BoxOf(const HyxSurLimits& limits) {
  double lowU, lowV, highU, highV;
  limits.GetExtremities(lowU, lowV, highU, highV);
  // GetExtremities gives both low values first, while the box wants low and high of u, then of v.
  return {lowU, highU, lowV, highV, 0, 0};
}

// Works for curves and surfaces alike, since BoxOf and SampleOf have an overload for each. A curve
// has the range 0 to 0 for v, so its samples lie at v = 0.
template <class Geometry> State StateOf(const Geometry& geometry) {
  State state{{}, BoxOf(geometry.GetLimits()), BoxOf(geometry.GetMaxLimits())};
  const Range u = Window({state.limits.Low.x, state.limits.High.x});
  const Range v = Window({state.limits.Low.y, state.limits.High.y});
  // No ratio is an end or the middle, and u and v never share one within a sample, so exchanged or
  // reversed parameters show up.
  for (const auto& [ratioU, ratioV] : {std::pair(0.013, 0.77), {0.31, 0.43}, {0.71, 0.12}, {0.93, 0.91}})
    state.samples.push_back(SampleOf(geometry, {u.At(ratioU), v.At(ratioV)}));
  return state;
}

// Chosen when the static type is HyxGeometry; the casts lead on to the template above. A point has
// a box without size, whose low corner is the point. Other kinds, and a point exactly at the
// origin, get no samples, so loops over samples have nothing to do for them.
State StateOf(const HyxGeometry& geometry) {
  if (geometry.IsATypeOf(HyxCurveType)) return StateOf(static_cast<const HyxCurve&>(geometry));
  if (geometry.IsATypeOf(HyxSurfaceType)) return StateOf(static_cast<const HyxSurface&>(geometry));
  const HyxMathBox box = geometry.GetBoundingBox();
  const bool isPoint = geometry.IsATypeOf(HyxPointType) && (box.Low - HyxMathO).Norm() > 0;   // no empty macro point
  return isPoint ? State{{{{}, box.Low}}, {}, {}} : State();
}

// How the parameters of a geometry lead to those of its image, which the manager has made.
HyxMathTransformation2D MapOf(HyxTransfoManager& manager, HyxGeometry* geometry) {
  if (geometry->IsATypeOf(HyxSurfaceType)) {
    HyxSurface* image;
    // Stays null where the parameters remain the same; the identity is returned for that.
    const HyxMathTransformation2D* map = nullptr;
    manager.ComputeUV(static_cast<HyxSurface*>(geometry), image, map);
    return map ? *map : HyxMathTransformation2D();
  }
  HyxMathTransformation2D along;
  if (geometry->IsATypeOf(HyxCurveType)) {
    HyxCurve* image;
    const HyxMathTransformation1D* map = nullptr;
    manager.ComputeW(static_cast<HyxCurve*>(geometry), image, map);
    // The map of the curve goes into the u part, and v stays as it is. With a = 2 and b = 3, the
    // parameter 5 becomes 2 * 5 + 3 = 13.
    if (map) along = {{map->a, 0, 0, 1, map->b, 0}};
  }
  return along;
}

// True as soon as one sample would land more than 1e6 from the origin, and false without samples.
// The tests leave out such a pair of geometry and movement; refusals have a test of their own.
bool LeavesTheModel(const State& state, const HyxMathTransformation& transformation) {
  return std::ranges::any_of(
      state.samples, [&](const Sample& sample) { return (transformation * sample.point - HyxMathO).Norm() > 1e6; });
}

void ExpectNear(const HyxMathVector& a, const HyxMathVector& b, double tolerance, const char* what) {
  EXPECT_LE((a - b).Norm(), tolerance) << what;
}

// Compares an image with the state of its source, which must be taken before a move in place. The
// map leads each sample to a position on the image, and the image has to be there where the
// transformation puts the point of the sample. With `isFitted`, points are compared to
// `resolution`, and derivatives and limits not at all.
void ExpectImage(const State& source, const HyxGeometry& image, const HyxMathTransformation2D& map,
                 const HyxMathTransformation& transformation, bool isFitted = false) {
  const State moved = StateOf(image);
  for (const Sample& sample : source.samples) {
    const HyxMathPoint2D at = map * sample.at;
    // An image without parameters is compared by the one sample of its own state, so it has to
    // have one if the source has.
    const Sample found = image.IsATypeOf(HyxCurveType)     ? SampleOf(static_cast<const HyxCurve&>(image), at)
                         : image.IsATypeOf(HyxSurfaceType) ? SampleOf(static_cast<const HyxSurface&>(image), at)
                                                           : moved.samples.front();
    const HyxMathPoint point = transformation * sample.point;
    // The tolerance grows with the numbers that went into the result. For a point that lands 90
    // from the origin without a translation, the size is 100 and the tolerance 1e-10.
    const double size = 10 + (point - HyxMathO).Norm() + transformation.Vector.Norm();
    ExpectNear(found.point - HyxMathO, point - HyxMathO, isFitted ? resolution : rounding * size, "point");
    if (isFitted) continue;
    // A step along u on the source is a step along both parameters of the image, by c[0] in u and
    // c[1] in v; along v it is c[2] and c[3]. For a curve, c[0] alone is the rate.
    for (size_t i = 0; i < sample.derivatives.size(); ++i) {
      // By the chain rule, with the columns of the map.
      const HyxMathVector along = sample.derivatives.size() == 1
                                      ? map.c[0] * found.derivatives[0]
                                      : map.c[2 * i] * found.derivatives[0] + map.c[2 * i + 1] * found.derivatives[1];
      const HyxMathVector expected = transformation * sample.derivatives[i];
      ExpectNear(along, expected, 100 * rounding * (1 + expected.Norm()), "derivative");
    }
  }
  if (isFitted || (!image.IsATypeOf(HyxCurveType) && !image.IsATypeOf(HyxSurfaceType))) return;

  // Limits follow; where they were the maximal ones, they still are. Those of a sheared plane hold all its corners.
  HyxMathBox mapped;
  // The map may turn or reverse the parameters, so a low end need not go to a low end. The box
  // around the four mapped corners gives the limits in either case.
  for (const double u : {source.limits.Low.x, source.limits.High.x}) {
    for (const double v : {source.limits.Low.y, source.limits.High.y}) {
      const HyxMathPoint2D corner = map * HyxMathPoint2D(u, v);
      mapped.AddInside({corner.x, corner.y, 0});
    }
  }
  // `end` is Low or High, and `i` is 0 for u and 1 for v. Where the source ended at its maximum,
  // the image has to end at its own: an unlimited line scaled by 0.1 still reaches through the
  // model, not through a tenth of it.
  const auto expectEnd = [&](HyxMathPoint HyxMathBox::*end, int i) {
    const bool isMaximal = (source.limits.*end)[i] == (source.maximal.*end)[i];
    const double expected = isMaximal ? (moved.maximal.*end)[i] : (mapped.*end)[i];
    EXPECT_NEAR((moved.limits.*end)[i], expected, rounding * (10 + std::abs(expected))) << "limit " << i;
  };
  for (int i = 0; i < 2; ++i) {
    expectEnd(&HyxMathBox::Low, i);
    expectEnd(&HyxMathBox::High, i);
  }
}

// The dump, without the tags of the supports, which the mappings of an edge curve and the definition of a bisector tell
// too.
std::string ValuesIn(const HyxGeometry& geometry) {
  // The copy of a support has another tag, so lines that begin like this would differ between
  // equal geometries. The spaces are part of the comparison.
  constexpr const char* tags[] = {" Support",       " MpXsing",  " MpXtrivial : Curve",
                                  "   EdgeCurve :", "   PCurve", "  The tag of the geometric rep"};
  std::istringstream dump(DefinitionOf(geometry));
  std::string values;
  for (std::string line; std::getline(dump, line);)
    if (std::ranges::none_of(tags, [&](const char* tag) { return line.starts_with(tag); })) values += line + "\n";
  return values;
}

class MovedCopies : public WithFactory {
protected:
  // Holds a reference beyond the closing of the factory, so that the destructor can see whether
  // anything else still does: then Release would not return 0.
  MovedCopies() { other->AddRef(); }
  ~MovedCopies() override {
    HyxCloseQelContainer(other);
    EXPECT_EQ(other->Release(), 0u);
  }

  using Check = std::function<void(const std::function<HyxGeometry*(HyxGeoFactory*)>& make)>;
  // Runs the check once for each kind, with a function that makes the geometry in whatever factory
  // the check passes. What the check throws is reported for that kind, and the next one still gets
  // its turn. A return inside the check ends it for one kind only.
  static void ForEachKind(const Check& check) {
    const auto checkNamed = [&](const auto& kind) {
      SCOPED_TRACE(kind.name);
      const auto refusal = Refusal([&] {
        check([&](HyxGeoFactory* owner) -> HyxGeometry* {
          return kind.make(*Creator::GetFactoryProtectedInterface(owner));
        });
      });
      EXPECT_EQ(refusal.first, "none") << refusal.second;
    };
    for (const CurveKind& kind : CurveKinds()) checkNamed(kind);
    for (const SurfaceKind& kind : SurfaceKinds()) checkNamed(kind);
    for (const OtherKind& kind : OtherKinds()) checkNamed(kind);
  }

  // Inputs that were added to the manager earlier take part in the same run, which some tests use
  // to move several objects together.
  static HyxGeometry* Run(HyxCloneManager& manager, HyxGeometry* source) {
    manager.Add(source);
    manager.Run();
    return static_cast<HyxGeometry*>(manager.ReadImage(source));
  }

  HyxGeoFactory* const other = HyxCreateQelContainer();
};

}

TEST_F(MovedCopies, LieWhereTheTransformationTakesEveryKind) {
  const struct {
    const char* name;
    HyxTransfoManager::HyxTransfoManagerType type;
    HyxGeoFactory* target;
  } ways[] = {{"copy", HyxTransfoManager::SingleDuplicate, factory},
              {"full copy", HyxTransfoManager::FullDuplicate, factory},
              {"in place", HyxTransfoManager::Replace, factory},
              {"copy into another factory", HyxTransfoManager::SingleDuplicate, other}};
  ForEachKind([&](const auto& make) {
    for (const Movement& movement : movements) {
      for (const auto& [name, type, target] : ways) {
        SCOPED_TRACE(std::string(movement.name) + ", " + name);
        // Made anew for each way, as the one in place changes it. For the same reason its state is
        // taken before the run.
        HyxGeometry* const source = make(factory);
        const State state = StateOf(*source);
        if (LeavesTheModel(state, movement.transformation)) continue;
        HyxTransfoManager manager(movement.transformation, target, type, nullptr);
        const HyxGeometry* const image = Run(manager, source);
        ASSERT_TRUE(image);
        ExpectImage(state, *image, MapOf(manager, source), movement.transformation);
      }
    }
  });
}

TEST_F(MovedCopies, AreAcceptedAsImagesByAnotherManager) {
  const HyxMathTransformation aside({}, {0.01, 0.02, 0.03});
  ForEachKind([&](const auto& make) {
    for (const Movement& movement : movements) {
      HyxGeometry* const source = make(factory);
      if (LeavesTheModel(StateOf(*source), movement.transformation)) continue;
      HyxTransfoManager manager(movement.transformation, factory, HyxTransfoManager::FullDuplicate, nullptr);
      HyxGeometry* const image = Run(manager, source);
      const bool hasParameters = source->IsATypeOf(HyxCurveType) || source->IsATypeOf(HyxSurfaceType);
      if (!hasParameters || image->IsQelKb()->GetType() != source->IsQelKb()->GetType()) continue;
      SCOPED_TRACE(movement.name);
      const auto isAccepted = [&](const HyxMathTransformation& transformation) {
        HyxTransfoManager another(transformation, factory, HyxTransfoManager::SingleDuplicate, nullptr);
        // Add with two arguments compares the given image with the source under the
        // transformation, and throws if it does not fit. No run is needed for that.
        return !Caught([&] { another.Add(source, image); });
      };
      EXPECT_TRUE(isAccepted(movement.transformation));
      EXPECT_FALSE(isAccepted(aside * movement.transformation));
    }
  });
}

TEST_F(MovedCopies, OweNothingToATransformationThatWasRefused) {
  const HyxMathTransformation twice(HyxMathO, 2);
  const HyxMathTransformation& shear = movements[5].transformation;
  // Doubled, it lies at 1.8e6, so the first run is refused whatever the kind. The shear takes it
  // only to 9e5 + 1, so it can stay in the manager for the second run.
  HyxPoint* const far = factory->CreateCartesianPoint(9e5, 0, 0);
  ForEachKind([&](const auto& make) {
    HyxGeometry* const source = make(factory);
    HyxTransfoManager manager(twice, factory, HyxTransfoManager::FullDuplicate, nullptr);
    manager.Add(source);
    manager.Add(far);
    EXPECT_EQ(Refusal([&] { manager.Run(); }), InputError(HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox));
    // Nothing that the refused run computed with `twice` may show up in the image that the next
    // one makes.
    manager.SetTransformation(shear);
    const HyxGeometry* const image = Run(manager, source);
    ExpectImage(StateOf(*source), *image, MapOf(manager, source), shear);
  });
}

// A sheared copy mostly stands over an unmoved one.
TEST_F(MovedCopies, DoNotChangeWithTheirOriginals) {
  ForEachKind([&](const auto& make) {
    for (const Movement& movement : movements) {
      SCOPED_TRACE(movement.name);
      HyxGeoFactory* const owner = HyxCreateQelContainer();   // some kinds have their supports in common
      const HyxAtScopeEnd close([&] { HyxCloseQelContainer(owner); });
      HyxGeometry* const source = make(owner);
      if (LeavesTheModel(StateOf(*source), movement.transformation)) continue;
      HyxTransfoManager manager(movement.transformation, owner, HyxTransfoManager::FullDuplicate, nullptr);
      const HyxGeometry* const image = Run(manager, source);
      // Taken before the originals change, and compared exactly afterwards. An image that still
      // depended on one of them would give itself away.
      const auto values = ValuesOf(*image);
      HyxListPtrHyxIQelObject all;
      source->GetLinks(all, HyxQelAllLinks);
      // The links are what the source stands on, directly or not. With the source itself appended,
      // changes are tried on every original that the image might still hang on.
      all.Append(source);
      for (HyxIQelObject* const object : all)
        ForEachChangeOf(static_cast<HyxGeometry&>(*object), [](const auto& change) { Caught(change); });
      EXPECT_EQ(ValuesOf(*image), values);
    }
  });
}

// A surface that a program has defined itself can't be moved, so it stays under what is moved with it.
TEST_F(MovedCopies, OfOneCopyPasteStandOnOneCopy) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxSurface* const base = creator.CreateProcSurface(new TwoPatchDefinition(creator.CreatePlane()));
  HyxQelMultiCopyPasteTransaction paste;
  std::set<const HyxSurface*> supports;
  for (HyxMathTransformation move : {movements[0].transformation, movements[1].transformation}) {
    // This manager mirrors in both rounds. The two movements of the loop only define two different
    // surfaces over the same base.
    HyxTransfoManager manager(movements[2].transformation, factory, HyxTransfoManager::SingleDuplicate, nullptr);
    const HyxGeometry* const image = Run(manager, creator.CreateLinearTransfoSurface(move, base));
    // The set keeps one entry if both images stand on the same copy, and that copy has to be
    // another surface than `base`.
    supports.insert(static_cast<const HyxLinearTransfoSurface*>(image)->GetSurface());
  }
  paste.Clean();
  EXPECT_EQ(supports.size(), 1u);
  EXPECT_FALSE(supports.contains(base));
}

TEST_F(MovedCopies, OfEveryKindAreSavedAndLoaded) {
  std::vector<const HyxGeometry*> images;
  ForEachKind([&](const auto& make) {
    HyxGeometry* const source = make(factory);
    if (!CanBeSaved(*source)) return;
    for (const Movement& movement : movements) {
      if (LeavesTheModel(StateOf(*source), movement.transformation)) continue;
      HyxTransfoManager manager(movement.transformation, other, HyxTransfoManager::SingleDuplicate, nullptr);
      // The images of all kinds gather in `other`, so that one load at the end serves them all.
      // They are found again there by their persistent tags.
      images.push_back(Run(manager, source));
    }
  });
  HyxGeoFactory* loaded = nullptr;
  HyxQelDebug::Duplicate(other, loaded);
  ASSERT_TRUE(loaded);
  for (const HyxGeometry* image : images) {
    const auto* const read = static_cast<HyxGeometry*>(loaded->FindObjectFromTag(image->GetPersistentTag()));
    ASSERT_TRUE(read);
    EXPECT_EQ(DefinitionOf(*read), DefinitionOf(*image));
    EXPECT_EQ(ValuesOf(*read), ValuesOf(*image));
  }
  HyxCloseQelContainer(loaded);
}

// What gets too small to be computed is refused by the move, and not by the load of the whole model.
TEST_F(MovedCopies, OfAnySizeAreSavedAndLoaded) {
  ForEachKind([&](const auto& make) {
    // At the last ratio, a length of 10 becomes 1e-199, and its square, 1e-398, is 0 as a double,
    // since the least one above 0 is about 5e-324. At 1e-110 the same happens to the cube.
    for (const double ratio : {1e-6, 1e-10, 1e-20, 1e-60, 1e-110, 1e-200}) {
      HyxGeoFactory* const owner = HyxCreateQelContainer();
      const HyxAtScopeEnd close([&] { HyxCloseQelContainer(owner); });
      HyxGeometry* const source = make(owner);
      if (!CanBeSaved(*source)) return;
      HyxTransfoManager manager({{1, 2, 3}, ratio}, owner, HyxTransfoManager::SingleDuplicate, nullptr);
      const HyxGeometry* image = nullptr;
      // A refused move is a valid outcome for such a ratio. Where it was accepted, the model has
      // to load again, with exactly the same values.
      if (HyxKept<HyxError>(Caught([&] { image = Run(manager, source); }))) continue;
      SCOPED_TRACE(ratio);
      HyxGeoFactory* loaded = nullptr;
      HyxQelDebug::Duplicate(owner, loaded);
      ASSERT_TRUE(loaded);
      EXPECT_EQ(ValuesOf(*static_cast<HyxGeometry*>(loaded->FindObjectFromTag(image->GetPersistentTag()))),
                ValuesOf(*image));
      HyxCloseQelContainer(loaded);
    }
  });
}

TEST_F(MovedCopies, AClonedGeometryEqualsItsSourceAndOutlivesIt) {
  ForEachKind([&](const auto& make) {
    HyxGeoFactory* const closed = HyxCreateQelContainer();
    // Marks the factory of the source. Cloning has to carry the mark over to `other`, which is
    // checked at the end of the test.
    HyxQelDebug::DefineIsDoing(closed, HyxQelFactoryC1);
    HyxGeometry* const source = make(closed);
    ForEachChangeOf(*source, [](const auto& change) { change(); });
    const std::string definition = ValuesIn(*source);
    const auto values = ValuesOf(*source);
    auto& object = static_cast<HyxGeometryQel&>(*source->IsQelKb());   // with flags that belong to its user
    object.SetQelViciousONE(1);
    object.SetQelViciousTWO(1);
    object.SetQelViciousTHREE(1);
    HyxCloneManager manager(other, HyxCloneAll, nullptr);
    const HyxGeometry* const clone = Run(manager, source);
    EXPECT_EQ(ValuesIn(*source), definition);
    // The source is gone from here on, so the clone is compared with the text and the values that
    // were stored before.
    HyxCloseQelContainer(closed);
    ASSERT_TRUE(clone);
    EXPECT_EQ(ValuesIn(*clone), definition);
    EXPECT_EQ(ValuesOf(*clone), values);
  });
  EXPECT_TRUE(HyxQelDebug::HasBeenDone(other, HyxQelFactoryC1));
}

namespace {

// Curves and a point on a surface that has room for all of them.
const std::vector<std::pair<const char*, std::function<HyxGeometry*(Creator&, HyxSurface*)>>>& OnSurface() {
  static const std::vector<std::pair<const char*, std::function<HyxGeometry*(Creator&, HyxSurface*)>>> kinds = {
      {"point", [](Creator& c, HyxSurface* s) { return c.CreatePointOnSurface(s->CreateParam(1, 2), s); }},
      {"line", [](Creator& c, HyxSurface* s) { return c.CreatePLine(s->CreateParam(1, 2), s->CreateParam(4, 0), s); }},
      {"circle", [](Creator& c, HyxSurface* s) { return c.CreatePCircle(0.5, s->CreateParam(1, 2), 1, 3, s); }},
      {"ellipse", [](Creator& c, HyxSurface* s) { return c.CreatePEllipse(2, 1, 0.4, s->CreateParam(3, 2), 1, 3, s); }},
      {"parabola",
       [](Creator& c, HyxSurface* s) {
         return c.CreatePParabola({{1, 2}, {0.6, 0.8}}, 0.5, -1, 1, s);
       }},
      {"hyperbola",
       [](Creator& c, HyxSurface* s) {
         return c.CreatePHyperbola({{1, 2}, {0.6, 0.8}}, 0.5, 0.25, -1, 1, s);
       }},
      {"NURBS curve", [](Creator& c, HyxSurface* s) { return Track.MakeOn(c, s); }},
      {"equation",
       [](Creator& c, HyxSurface* s) {
         const HyxMathLinearX u(1, 0.5);
         const double coefficients[] = {1, -1, 0.5};
         const HyxMathPolynomX v(2, coefficients, 0);
         return c.CreatePCurveEquation(&u, &v, 0, 2, 0, 3, s);
       }},
      {"part of a curve on another surface",
       [](Creator& c, HyxSurface* s) {
         // The course of a curve on the dome, from 0.5 to 2.5 of its parameters, is laid on `s`.
         // Among these kinds it is the one that the test below lets come back as a fitted NURBS
         // curve.
         HyxPCurve* const whole = Track.MakeOn(c, Dome.MakeSurface(c));
         return c.CreateTrimmedPCurve(s, whole, {0.5, 2.5, whole->GetParamReference()});
       }},
  };
  return kinds;
}

}

// The parameters of a surface may turn, or a plane be deformed: what lies on it follows, with its direction of travel.
TEST_F(MovedCopies, FollowOnSurfacesWhoseParametersChange) {
  // A turn by atan2(0.8, 0.6), about 53 degrees. The plane z = 0 and the cylinder around z look
  // the same afterwards, but a position on them has other parameters.
  const HyxMathTransformation aboutZ(HyxMathOIJK, {HyxMathO, {0.6, 0.8, 0}, {-0.8, 0.6, 0}, HyxMathK});
  const HyxMathTransformation mirror(HyxMathOIJK, {HyxMathO, HyxMathJ, HyxMathI, HyxMathK});
  const HyxMathTransformation alongPlane({}, {3, 4, 0});
  // By rows, this takes (x, y) to (x + 0.5 y, 0.25 x + 2 y) and leaves z alone. The plane stays in
  // its place while the shapes on it are deformed.
  const HyxMathTransformation shearInPlane({{{1, 0.5, 0}, {0.25, 2, 0}, {0, 0, 1}}}, {});
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxSurface* const plane = creator.CreatePlane(HyxMathOIJ);
  HyxSurface* const pipe = creator.CreateCylinder(HyxMathOIJK, 2, 0, Hyx2PI, 0, 5);
  const struct {
    const char* name;
    HyxSurface* surface;
    HyxMathTransformation move;
  } cases[] = {
      {"turned plane", plane, aboutZ},
      {"mirrored plane", plane, mirror},
      {"plane turned over", plane, HyxMathTransformation(HyxMathOIJK, {HyxMathO, HyxMathI, -HyxMathJ, HyxMathK})},
      {"shifted plane", plane, alongPlane * mirror * aboutZ},
      {"sheared plane", plane, shearInPlane},
      {"widely stretched plane", plane, movements[4].transformation * shearInPlane},
      {"plane sheared out of its place", plane, movements[5].transformation * mirror},
      {"turned cylinder", pipe, aboutZ},
      {"mirrored cylinder", pipe, mirror},
  };
  for (const auto& [nameOfSurface, surface, move] : cases) {
    for (const auto& [name, make] : OnSurface()) {
      SCOPED_TRACE(std::string(name) + " on a " + nameOfSurface);
      HyxGeometry* const source = make(creator, surface);
      HyxTransfoManager manager(move, factory, HyxTransfoManager::SingleDuplicate, nullptr);
      HyxGeometry* const image = Run(manager, source);
      // A NURBS curve in place of a trimmed one is only near to the exact image, so ExpectImage is
      // told to compare no more than points, to `resolution`.
      const bool isFitted = source->IsATypeOf(HyxTrimmedPCurveType) && image->IsATypeOf(HyxPNurbsType);
      ExpectImage(StateOf(*source), *image, MapOf(manager, source), move, isFitted);
      // The image is cloned and compared with its clone without any movement, so that its
      // definition is tested and not just what it evaluates to.
      if (image->IsATypeOf(HyxPCircleType) || image->IsATypeOf(HyxPEllipseType))
        ExpectImage(StateOf(*image), *creator.Clone(image), {}, {});
    }
  }
}

// Such a support looks the same afterwards, but its parameters would run the other way, and turn the sides of the
// surface over. It stays where it is only if the user wants that.
TEST_F(MovedCopies, OfSurfacesFollowSupportsThatAreTurnedRound) {
  // Each of these moves takes some support onto itself. The half turn does so with the line from x
  // = -5 to x = 5, but exchanges its ends, so its direction is reversed.
  const HyxMathTransformation halfTurn(HyxMathOIJK, {HyxMathO, -HyxMathI, -HyxMathJ, HyxMathK});
  const HyxMathTransformation across(HyxMathOIJK, {HyxMathO, HyxMathI, HyxMathJ, -HyxMathK});
  const HyxMathTransformation sideways(HyxMathOIJK, {HyxMathO, -HyxMathI, HyxMathJ, HyxMathK});
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxLine* const line = factory->CreateLine(HyxMathPoint(-5, 0, 0), HyxMathPoint(5, 0, 0));
  HyxLine* const above = factory->CreateLine(HyxMathPoint(-4, 2, 3), HyxMathPoint(4, 3, 3));
  const struct {
    const char* name;
    HyxSurface* surface;
    const HyxMathTransformation& move;
  } cases[] = {
      {"extrusion", creator.CreateTabulatedCylinder(line, HyxMathDirection(0, 1, 1), 0, 3), halfTurn},
      {"surface of revolution", creator.CreateRevolutionSurface(line, {{0, 5, 0}, HyxMathJ, HyxMathK, HyxMathI}, 0, 2),
       halfTurn},
      {"ruled surface", creator.CreateRuledSurfaceBasic(line, 0, 0, above, 1, 1), halfTurn},
      {"ruled surface between whole circles",
       creator.CreateRuledSurfaceBasic(creator.CreateCircle(2, {HyxMathO, HyxMathJ, -HyxMathI}), 0, 0,
                                       creator.CreateCircle(3, {{0, 0, 4}, HyxMathI, HyxMathJ}, 1, 1 + Hyx2PI), 2, 2),
       sideways},
      {"offset to the other side", creator.CreateOffsetSurface(2, creator.CreatePlane(HyxMathOIJ)), across},
      {"offset to the same side", creator.CreateOffsetSurface(2, creator.CreatePlane(HyxMathOIJ)), sideways},
  };
  for (const auto& [name, surface, move] : cases) {
    surface->SetLimits({surface->CreateParam(1, 0), surface->CreateParam(6, 1), HyxVerificationOn});
    for (const auto type : {HyxTransfoManager::SingleDuplicate, HyxTransfoManager::Replace}) {
      for (const bool isOwnImage : {false, true}) {
        SCOPED_TRACE(std::string(name) + (isOwnImage ? " on a support that stays" : ""));
        const State state = StateOf(*surface);
        HyxTransfoManager manager(move, factory, type, nullptr);
        HyxListPtrHyxIQelObject supports;
        surface->GetLinks(supports, HyxQelDirectLinks);
        // Giving the support as its own image is how a user says that it should stay. The
        // parameters of the surface may then run backwards, so their direction is checked only in
        // the other case.
        if (isOwnImage) manager.Add(supports[1], supports[1]);
        const auto* const image = static_cast<const HyxSurface*>(Run(manager, surface));
        const HyxMathTransformation2D map = MapOf(manager, surface);
        if (!isOwnImage) { EXPECT_GT(std::min(map.c[0], map.c[3]), 0); }
        ExpectImage(state, *image, map, move);
        // The border at the end of v is taken out as a curve, and its end must meet the corner of
        // the surface. This shows whether the limits of the image fit what it evaluates to.
        const HyxCurve* const border = image->ExtractIsoParametricCurve(HyxIsoV, image->GetEndLimit(), factory);
        EXPECT_LT(border->EvalPoint(border->GetEndLimit()).DistanceTo(image->EvalPoint(image->GetEndLimit())), 1e-9);
      }
    }
  }
}

TEST_F(MovedCopies, KeepTheOrientationAndLimitsWithoutLength) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxSurface* const pipe = creator.CreateCylinder(HyxMathOIJK, 2, 0, 3, 0, 4);
  pipe->SetOrientation(-1);
  // v begins and ends at 2. Both ends have to stay exactly equal after every movement, so no
  // rounding may come between them.
  pipe->SetLimits({pipe->CreateParam(1, 2), pipe->CreateParam(3, 2), HyxVerificationOn});
  for (const Movement& movement : movements) {
    SCOPED_TRACE(movement.name);
    HyxTransfoManager manager(movement.transformation, factory, HyxTransfoManager::FullDuplicate, nullptr);
    const auto* const image = static_cast<const HyxSurface*>(Run(manager, pipe));
    EXPECT_EQ(image->GetOrientation(), -1);
    EXPECT_EQ(BoxOf(image->GetLimits()).Low.y, BoxOf(image->GetLimits()).High.y);
  }
}

// A pipe is thinner for a while, and an offset of it is shorter. If both are moved then, the offset still grows back.
TEST_F(MovedCopies, KeepTheLimitsThatTheirSupportHides) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxCylinder* const pipe = creator.CreateCylinder(HyxMathOIJK, 50, 0, Hyx2PI, 0, 5);
  HyxSurface* const offset = creator.CreateOffsetSurface(3, pipe, LimitsOn(*pipe, 10, 50 * Hyx2PI, 1, 4));
  // A turn around the pipe shrinks from 50 * 2 pi, about 314, to 40 * 2 pi, about 251. The offset
  // was made to reach up to 314, so the move happens while that end is out of reach.
  pipe->SetRadius(40);
  HyxTransfoManager manager({HyxMathOIJK, turned}, factory, HyxTransfoManager::Replace, nullptr);
  manager.Add(pipe);
  EXPECT_EQ(Run(manager, offset), offset);
  pipe->SetRadius(50);
  // With the old radius the offset must have its first limits back, 10 and about 314. They would
  // be lost if the move had stored the shortened ones.
  const HyxMathBox limits = BoxOf(offset->GetLimits());
  EXPECT_NEAR(limits.Low.x, 10, 1e-9);
  EXPECT_NEAR(limits.High.x, 50 * Hyx2PI, 1e-9);
}

// A circle that is turned about its axis is shared. The point on it goes round, and past the start.
TEST_F(MovedCopies, OfPointsStayWithinTheTurnOfTheirCurve) {
  const HyxMathTransformation aboutZ(HyxMathOIJK, {HyxMathO, {0.6, 0.8, 0}, {-0.8, 0.6, 0}, HyxMathK});
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxCircle* const circle = creator.CreateCircle(2, {});
  HyxPointOnCurve* const point = creator.CreatePointOnCurve(circle->CreateParam(12), circle);
  HyxTransfoManager manager(aboutZ, factory, HyxTransfoManager::SingleDuplicate, nullptr);
  const auto* const image = static_cast<const HyxPointOnCurve*>(Run(manager, point));
  HyxCrvParam position;
  image->GetParam(position);
  // The parameter is a length along the circle, and a whole turn is 2 * 2 pi, about 12.57. The
  // rotation adds 2 * 0.927 = 1.85 to 12, which gives 13.85, and taking off one turn leaves about
  // 1.29.
  EXPECT_NEAR(position.GetParam(), 12 + 2 * std::atan2(0.8, 0.6) - 2 * Hyx2PI, 1e-12);
}

// A circle or a cylinder that looks the same is only shared if it holds all that stands on it, once it is turned.
TEST_F(MovedCopies, KeepTheLimitsThatCrossTheSeamOfTheirSupport) {
  const HyxMathTransformation aboutZ(HyxMathOIJK, {HyxMathO, {0.6, 0.8, 0}, {-0.8, 0.6, 0}, HyxMathK});
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxCurve* const arc = creator.CreateProcCurve(new HyxProcLinearTransfoDef(creator.CreateCircle(2), shear));
  // A turn of the circle is about 12.57 long. On a shared circle the rotation would shift the part
  // from 2 to 12 to 3.85 to 13.85, past the seam.
  arc->SetLimits({arc->CreateParam(2), arc->CreateParam(12), HyxVerificationOn});
  HyxSurface* const cylinder = creator.CreateCylinder(HyxMathOIJK, 2, 0, Hyx2PI, 0, 5);
  HyxMathTransformation shearing = shear;
  HyxSurface* const pipe = creator.CreateLinearTransfoSurface(shearing, cylinder);
  pipe->SetLimits(LimitsOn(*pipe, 2, 12, 1, 4));
  const struct {
    const char* name;
    HyxGeometry* geometry;
    HyxGeometry* user;   // which needs less of the support, and moves too
  } cases[] = {
      {"arc", arc, nullptr},
      {"part of a pipe", pipe, creator.CreatePLine(pipe->CreateParam(3, 2), pipe->CreateParam(4, 3), pipe)},
  };
  for (const auto& [name, geometry, user] : cases) {
    SCOPED_TRACE(name);
    HyxTransfoManager manager(aboutZ, factory, HyxTransfoManager::SingleDuplicate, nullptr);
    // Added first, so that the manager can meet the support through a line that needs only 3 to 4
    // of it, which still fits after the rotation. The pipe needs 2 to 12, which does not.
    if (user) manager.Add(user);
    const HyxGeometry* const image = Run(manager, geometry);
    ExpectImage(StateOf(*geometry), *image, MapOf(manager, geometry), aboutZ);
  }
}

// A closed curve may have an image already that starts elsewhere. What is swept along it then lies across its seam.
TEST_F(MovedCopies, OfSweptSurfacesStandOnGivenImagesThatStartElsewhere) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  const Nurbs hoop{{3, {0, 1, 2, 3, 4, 5}, {1, 1, 1, 1, 1, 1}, true},
                   {},
                   {{5, 0, 0}, {2, 5, 1}, {-4, 3, 0}, {-4, -3, 1}, {2, -5, 0}}};
  using MakeCurve = std::function<HyxCurve*(int start)>;   // in fifths of a turn
  const std::pair<const char*, MakeCurve> curves[] = {
      {"circle",
       [&](int start) {
         // Turns the axes by fifths of a turn: for start = 2 the angle is 0.8 pi, or 144 degrees.
         // The circle covers the same points, but its parameters begin elsewhere.
         const double angle = 0.4 * HyxPI * start, c = std::cos(angle), s = std::sin(angle);
         return creator.CreateCircle(5, {HyxMathO, HyxMathVector(c, s, 0), HyxMathVector(-s, c, 0)});
       }},
      {"ellipse with the same parameters",
       [&](int start) {
         const double angle = 0.4 * HyxPI * start;
         // Here the axes stay and the limits are shifted, so equal parameters still mean equal
         // points.
         return creator.CreateEllipse(5, 4, HyxMathOIJ, angle, angle + Hyx2PI);
       }},
      {"periodic NURBS curve",
       [&](int start) {
         // The knots are evenly spaced and the curve is closed, so rotating the list of points
         // moves the start and keeps the shape.
         const auto restart = [&](Nurbs& n) { std::ranges::rotate(n.points, n.points.begin() + start); };
         return hoop.With(restart).MakeCurve(creator);
       }},
      {"line around a cylinder",
       [&](int start) {
         const double angle = 0.4 * HyxPI * start;
         HyxSurface* const pipe = creator.CreateCylinder(HyxMathOIJK, 5, angle, angle + Hyx2PI, -1, 1);
         // Positions around the cylinder are lengths, so an angle is multiplied by the radius 5.
         const auto at = [&](double u) { return pipe->CreateParam(5 * u, 0); };
         return creator.CreatePLine(at(angle), at(angle + Hyx2PI), pipe);
       }},
  };
  const auto makeLoft = [&](HyxCurve* curve) {
    return creator.CreateRuledSurfaceBasic(curve, 0, 0, creator.CreateCircle(3, {{0, 0, 8}, HyxMathI, HyxMathJ}), 1, 1);
  };
  const std::pair<const char*, std::function<HyxSurface*(HyxCurve*)>> sweeps[] = {
      {"tube",
       [&](HyxCurve* curve) { return creator.CreateTabulatedCylinder(curve, HyxMathDirection(0, 1, 2), 0, 4); }},
      {"surface of revolution",
       [&](HyxCurve* curve) {
         return creator.CreateRevolutionSurface(curve, {{9, 0, 0}, HyxMathK, HyxMathI, HyxMathJ}, 0, 2);
       }},
      {"loft", makeLoft},
      {"loft that is longer than its curve",
       [&](HyxCurve* curve) {
         // The loft is made on a curve that is cut down to the part from 0.1 to 0.9. Widened to
         // its greatest limits afterwards, it reaches beyond the ends of that curve.
         curve->SetLimits(
             {HyxCrvParam(0.1, curve->GetLimits()), HyxCrvParam(0.9, curve->GetLimits()), HyxVerificationOn});
         HyxSurface* const loft = makeLoft(curve);
         loft->SetLimits(loft->GetMaxLimits());
         return loft;
       }},
  };
  const HyxMathTransformation move({}, {1, 2, 3});
  for (const auto& [nameOfCurve, makeCurve] : curves) {
    for (const auto& [name, makeSurface] : sweeps) {
      SCOPED_TRACE(std::string(name) + " on a " + nameOfCurve);
      HyxCurve* const curve = makeCurve(0);
      HyxSurface* const surface = makeSurface(curve);
      // Starts two fifths of a turn later than `curve`, and the next line puts it where `move`
      // takes the curve. Given to the manager as the image, it is what the moved surface has to
      // stand on.
      HyxCurve* const image = makeCurve(2);
      image->ApplyTransformation(move);
      HyxTransfoManager manager(move, factory, HyxTransfoManager::SingleDuplicate, nullptr);
      manager.Add(curve, image);
      const auto* const moved = static_cast<const HyxSurface*>(Run(manager, surface));
      ExpectImage(StateOf(*surface), *moved, MapOf(manager, surface), move);
      const HyxMathBox limits = BoxOf(surface->GetLimits()), limitsOfImage = BoxOf(moved->GetLimits());
      // The other start may shift the limits, but the surface has to be as long as before.
      EXPECT_NEAR(limitsOfImage.High.x - limitsOfImage.Low.x, limits.High.x - limits.Low.x, 1e-9);
    }
  }
}

// A loft joins the images of its curves, also when it is stretched or sheared.
TEST_F(MovedCopies, OfLoftsFollowTheirOwnCurves) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxLine* const line = factory->CreateLine(HyxMathPoint(0, 5, 3), HyxMathPoint(9, 5, 3));
  HyxSurface* const loft = creator.CreateRuledSurfaceBasic(Wave.MakeCurve(creator), 0, 0, line, 1, 1);
  const auto endOf = [](const auto& geometry) { return geometry.EvalPoint(geometry.GetEndLimit()); };
  const HyxMathPoint end = endOf(*loft);
  for (HyxGeoFactory* const target : {factory, other}) {
    for (const HyxMathTransformation& move :
         {HyxMathTransformation({{{2, 0, 0}, {0, 1, 0}, {0, 0, -1}}}, {}), movements[5].transformation}) {
      HyxTransfoManager manager(move, target, HyxTransfoManager::FullDuplicate, nullptr);
      const auto* const image = static_cast<const HyxSurface*>(Run(manager, loft));
      auto* const ownLine = static_cast<HyxLine*>(manager.ReadImage(line));
      // Moves the copied line alone. The end corner of the loft lies at the end of that line, so
      // it has to go along if the image really stands on this copy. The source may not stir at
      // all, hence the exact comparison with 0.
      ownLine->SetOrigin({1, 2, 3});
      EXPECT_LT(endOf(*image).DistanceTo(endOf(*ownLine)), 1e-9);
      EXPECT_EQ(endOf(*loft).DistanceTo(end), 0);
    }
  }
}

// Where a curve on a surface ends at a border, rounding must not decide how long its image is.
TEST_F(MovedCopies, OfCurvesThatEndAtABorderKeepTheirLength) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  constexpr double radius = 5, turn = radius * Hyx2PI;
  const auto makeLine = [&](const HyxMathPoint2D& start, const HyxMathPoint2D& end) -> HyxCurve* {
    HyxSurface* const pipe = creator.CreateCylinder(HyxMathOIJK, radius, 0, Hyx2PI, 0, 20);
    return creator.CreatePLine(pipe->CreateParam(start.x, start.y), pipe->CreateParam(end.x, end.y), pipe);
  };
  const std::pair<const char*, std::function<HyxCurve*()>> kinds[] = {
      {"back from the seam",
       [&] {
         // The seam has two parameters for the same place, 0 and about 31.4. If rounding put the
         // start at 0 instead, this line with a length of about 7.9 would become one of about
         // 23.6.
         return makeLine({turn, 3}, {0.75 * turn, 3});
       }},
      {"on from the seam",
       [&] {
         return makeLine({0, 3}, {0.25 * turn, 3});
       }},
      {"along the seam, but for a hair",
       [&] {
         return makeLine({turn, 2}, {turn - 1e-9, 8});
       }},
      {"to the seam, but for a hair",
       [&] {
         return makeLine({1e-9, 2}, {0, 8});
       }},
      {"parabola that ends at the seam",
       [&]() -> HyxCurve* {
         HyxSurface* const pipe = creator.CreateCylinder(HyxMathOIJK, radius, 0, Hyx2PI, -20, 20);
         // With the focal length 1 the parabola has u = v * v / 4. At its last parameter, the root
         // of 4 * turn, about 11.2, it just gets to u = turn.
         return creator.CreatePParabola({{0, 0}, {1, 0}}, 1, 0, std::sqrt(4 * turn), pipe);
       }},
  };
  const auto lengthOf = [](const HyxCurve& curve) {
    return curve.GetEndLimit().GetParam() - curve.GetStartLimit().GetParam();
  };
  for (const auto& [name, make] : kinds) {
    for (const double ratio : {1 / 25.4, 0.1, 3.0, 25.4}) {
      SCOPED_TRACE(name + std::to_string(ratio));
      const HyxMathTransformation scaling({1, 2, 3}, ratio);
      HyxCurve* const curve = make();
      const double length = lengthOf(*curve);
      HyxSurface* const wall = creator.CreateTabulatedCylinder(curve, HyxMathDirection(1, 1, 1), 0, 4);
      const auto expectMoved = [&](const HyxGeometry* image, const HyxGeometry* imageOfWall) {
        // The parameters are lengths here, so they grow by the ratio. An end on the wrong side of
        // the seam would miss this by far more than 1e-9.
        EXPECT_NEAR(lengthOf(*static_cast<const HyxCurve*>(image)), ratio * length, 1e-9);
        const HyxMathBox limits = BoxOf(static_cast<const HyxSurface*>(imageOfWall)->GetLimits());
        EXPECT_NEAR(limits.High.x - limits.Low.x, ratio * length, 1e-9);
      };
      HyxTransfoManager copies(scaling, factory, HyxTransfoManager::SingleDuplicate, nullptr);
      copies.Add(wall);
      const HyxGeometry* const image = Run(copies, curve);
      expectMoved(image, static_cast<const HyxGeometry*>(copies.ReadImage(wall)));
      HyxTransfoManager inPlace(scaling, factory, HyxTransfoManager::Replace, nullptr);
      inPlace.Add(wall);
      Run(inPlace, curve);
      expectMoved(curve, wall);
    }
  }
}

TEST_F(MovedCopies, OfSliversFollowEveryMovement) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  for (const double length : {5e-10, 1.2e-3}) {
    for (const Movement& movement : movements) {
      SCOPED_TRACE(movement.name + std::to_string(length));
      // The radius is 5, so an angle of length / 5 gives an arc of that length: 1.2e-3 takes
      // 2.4e-4 radians. Scaled by 0.01, the shorter arc gets down to 5e-12.
      HyxCurve* const arc = creator.CreateCircle(5, HyxMathOIJ, 1, 1 + length / 5);
      HyxTransfoManager manager(movement.transformation, factory, HyxTransfoManager::SingleDuplicate, nullptr);
      const HyxGeometry* const image = Run(manager, arc);
      ExpectImage(StateOf(*arc), *image, MapOf(manager, arc), movement.transformation);
    }
  }
}

// An image that no creator would make.
TEST_F(MovedCopies, AreRefusedBeforeAnythingChanges) {
  using Input = HyxTalvexInputError;
  const HyxMathTransformation toAPoint(HyxMathO, 0), tiny(HyxMathO, 1e-5), farAway({}, {1e9, 0, 0}),
      beyondAllNumbers({}, {4e300, 0, 0}), toNothing({}, {std::numeric_limits<double>::quiet_NaN(), 0, 0});
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxLine* const line = factory->CreateLine(HyxMathO, HyxMathPoint(10, 0, 0));
  HyxCircle* const circle = creator.CreateCircle(2, {});
  const struct {
    const char* name;
    HyxGeometry* geometry;
    const HyxMathTransformation& transformation;
    unsigned error;
  } cases[] = {
      {"line without length", line, toAPoint, Input::InvalidInputValueLargerThanR},
      {"line that moves along itself", line, farAway, Input::InvalidInputObjectNotInInfiniteBox},
      {"unlimited line", creator.CreateLine(HyxMathO, HyxMathI), beyondAllNumbers,
       Input::InvalidInputObjectNotInInfiniteBox},
      {"circle without radius", circle, toAPoint, Input::InvalidInputValueLargerThanR},
      {"plane without directions", creator.CreatePlane(), toAPoint, Input::InvalidInputObjectTypeNotSupported},
      {"cylinder without radius", creator.CreateCylinder(HyxMathOIJK, 2, 0, 3, 0, 4), tiny,
       Input::InvalidInputValueLargerThanR},
      {"wall without length", creator.CreateTabulatedCylinder(Wave.MakeCurve(creator), HyxMathK, 0, 200), tiny,
       Input::InvalidInputValueLargerThanR},
      {"point far away", creator.CreateCartesianPoint(1, 2, 3), farAway, Input::InvalidInputObjectNotInInfiniteBox},
      {"NURBS curve nowhere", Wave.MakeCurve(creator), toNothing, Input::InvalidInputObjectNotInInfiniteBox},
      {"point on a line", creator.CreatePointOnCurve(line->CreateParam(3), line), farAway,
       Input::InvalidInputObjectNotInInfiniteBox},
  };
  for (const auto& [name, geometry, transformation, error] : cases) {
    for (const auto type : {HyxTransfoManager::SingleDuplicate, HyxTransfoManager::Replace}) {
      SCOPED_TRACE(name);
      // Kept for the comparison after the refusal. With Replace, a move that had begun before it
      // was refused would leave its traces in the geometry itself.
      const std::string definition = DefinitionOf(*geometry);
      HyxTransfoManager manager(transformation, factory, type, nullptr);
      manager.Add(geometry);
      EXPECT_EQ(Refusal([&] { manager.Run(); }), InputError(error));
      EXPECT_EQ(DefinitionOf(*geometry), definition);
    }
  }
}

TEST_F(MovedCopies, OfUnlimitedGeometryReachThroughTheTarget) {
  // In a model five times as large, an unlimited line has more room. The clone must end at the
  // limit of its new factory, and not where its source ends.
  Creator::GetFactoryProtectedInterface(other)->SetModelSize(5 * other->GetModelSize());
  HyxLine* const line = Creator::GetFactoryProtectedInterface(factory)->CreateLine(HyxMathO, HyxMathI);
  HyxCloneManager manager(other, HyxCloneAll, nullptr);
  const auto* const clone = static_cast<HyxLine*>(Run(manager, line));
  EXPECT_GT(clone->GetEndLimit().GetParam(), line->GetEndLimit().GetParam());
  EXPECT_EQ(clone->GetEndLimit().GetParam(), clone->GetMaxLimits().GetHighParam());
}

TEST_F(MovedCopies, OfLinesThatAreDefinedFromAfarStayInTheModel) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  constexpr double far = 8e5;
  HyxSurface* const plane = creator.CreatePlane();
  const auto position = [&](double u, double v) { return plane->CreateParam(u, v); };
  // All three are limited to the part with x from 0 to 100, though their definitions use a
  // position 8e5 away. On this line x is 8e5 + t, so t has to run from -8e5 to 100 - 8e5.
  HyxLine* const line = creator.CreateLine({far, 3, 0}, HyxMathI);
  HyxPLine* const fromAfar = creator.CreatePLine(position(far, 3), position(0, 3), plane);
  HyxPLine* const toAfar = creator.CreatePLine(position(0, 3), position(far, 3), plane);
  line->SetLimits({-far, 100 - far, line->GetParamReference()});
  fromAfar->SetLimits({far - 100, far, fromAfar->GetParamReference()});
  toAfar->SetLimits({0, 100, toAfar->GetParamReference()});
  // Enlarged 2.5 times, the distant position would come to x = 2e6, while the part within the
  // limits ends at 250. The move is expected to succeed all the same.
  const HyxMathTransformation larger({0, 0, 1}, 2.5);
  for (HyxCurve* const source :
       {static_cast<HyxCurve*>(line), static_cast<HyxCurve*>(fromAfar), static_cast<HyxCurve*>(toAfar)}) {
    SCOPED_TRACE(source->IsA());
    HyxPointOnCurve* const point = creator.CreatePointOnCurve(source->GetStartLimit(), source);
    const HyxMathPoint start = larger * point->GetMathPoint();
    const HyxMathPoint end = larger * source->EvalPoint(source->GetEndLimit());
    const auto expectMoved = [&](const HyxCurve& curve) {
      EXPECT_LT(curve.EvalPoint(curve.GetStartLimit()).DistanceTo(start), 1e-6);
      EXPECT_LT(curve.EvalPoint(curve.GetEndLimit()).DistanceTo(end), 1e-6);
    };
    HyxTransfoManager copies(larger, factory, HyxTransfoManager::SingleDuplicate, nullptr);
    auto* const image = static_cast<HyxCurve*>(Run(copies, source));
    expectMoved(*image);
    expectMoved(*static_cast<HyxCurve*>(creator.Clone(image)));

    HyxTransfoManager inPlace(larger, factory, HyxTransfoManager::Replace, nullptr);
    inPlace.Add(source);
    // The point is given as well and has to follow, even if the parameters of its line are counted
    // from another place afterwards.
    inPlace.Add(point);
    inPlace.Run();
    expectMoved(*source);
    EXPECT_LT(point->GetMathPoint().DistanceTo(start), 1e-6);
  }
}

TEST_F(MovedCopies, OfGeometryOnAnUnlimitedCurveKeepTheirShape) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  const auto makeLine = [&] { return creator.CreateLine(HyxMathPoint(0, 1, 0), HyxMathI); };
  // This one has ends, while the line above is unlimited. A ruled surface joins positions on both,
  // so it would change its shape if the image of the line were simply stretched to the ends of the
  // model.
  const auto makeSegment = [&] { return creator.CreateLineBasic({-1e5, 5, 0}, HyxMathPoint(1e5, 5, 1e5)); };
  const std::pair<const char*, std::function<HyxGeometry*()>> kinds[] = {
      {"ruled surface", [&] { return creator.CreateRuledSurfaceBasic(makeLine(), 0, 0, makeSegment(), 1, 1); }},
      {"ruled surface with the line second",
       [&] { return creator.CreateRuledSurfaceBasic(makeSegment(), 0, 0, makeLine(), 1, 1); }},
      {"extrusion", [&] { return creator.CreateTabulatedCylinder(makeLine(), HyxMathK, 0, 5); }},
      {"revolution", [&] { return creator.CreateRevolutionSurface(makeLine(), HyxMathOIJK, 0, 1); }},
      {"edge curve", [&] { return creator.CreateMergedCurve(makeLine(), makeLine()); }},
  };
  const std::pair<const char*, HyxMathTransformation> moves[] = {
      {"smaller", {HyxMathO, 0.1}},
      {"larger", {HyxMathO, 4}},
      {"shorter", {{{{0.1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}, {}}},
      {"longer", {{{{4, 0, 0}, {0, 1, 0}, {0, 0, 1}}}, {}}},
  };
  for (const auto& [name, make] : kinds) {
    for (const auto& [nameOfMove, move] : moves) {
      SCOPED_TRACE(std::string(name) + ", " + nameOfMove);
      HyxGeometry* const source = make();
      const State state = StateOf(*source);
      HyxTransfoManager copies(move, factory, HyxTransfoManager::SingleDuplicate, nullptr);
      const HyxGeometry* const image = Run(copies, source);
      ExpectImage(state, *image, MapOf(copies, source), move);

      HyxTransfoManager inPlace(move, factory, HyxTransfoManager::Replace, nullptr);
      // The map comes from the manager of the copy: both ways have to give the image the same
      // parameters. The state was taken before, since this run changes `source`.
      ExpectImage(state, *Run(inPlace, source), MapOf(copies, source), move);
    }
  }
}

TEST_F(MovedCopies, AreKnownByTheGeometryThatTheyCameFrom) {
  ForEachKind([&](const auto& make) {
    HyxGeometry* const source = make(factory);
    HyxTransfoManager manager(movements[2].transformation, factory, HyxTransfoManager::FullDuplicate, nullptr);
    const HyxGeometry* const image = Run(manager, source);
    if (image->IsQelKb()->GetType() != source->IsQelKb()->GetType()) return;   // it stands over a copy
    EXPECT_TRUE(source->IsDeepConfused(manager, image));
    if (source->IsATypeOf(HyxCurveType) || source->IsATypeOf(HyxSurfaceType)) {
      // The mirror takes the geometry elsewhere, so the source must not pass for its own image.
      // Points and other geometry without parameters are left out of this check.
      EXPECT_FALSE(source->IsDeepConfused(manager, source));
    }
  });
}

// A plane that is rolled up keeps all lengths, and a line on it becomes a helix.
TEST_F(MovedCopies, OfABentSurfaceAndACurveOnItAgreeWithTheirClosedForm) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxSurface* const plane = creator.CreatePlane(HyxMathOIJ);
  // The line goes 30 around the roll and 40 along it, so its length is 50 and its direction (0.6,
  // 0.8).
  HyxPCurve* const line = creator.CreatePLine(plane->CreateParam(0, 0), plane->CreateParam(30, 40), plane);
  for (HyxGeoFactory* const target : {factory, other}) {
    HyxTransfoManager manager(Roll(), target, nullptr);
    const auto* const helix = static_cast<const HyxPCurve*>(Run(manager, line));
    ASSERT_TRUE(helix->GetSurface()->IsATypeOf(HyxNonLinearTransfoSurfaceType));
    EXPECT_EQ(helix->GetEndLimit().GetParam(), 50);
    constexpr double radius = Roll::radius;
    for (const double t : {0.0, 12.5, 31.0, 50.0}) {
      // Of the length t, 0.6 t is wound around the roll and 0.8 t goes along its axis. The wound
      // length divided by the radius is the angle.
      const double angle = 0.6 * t / radius;
      const HyxCrvParam at = helix->CreateParam(t);
      const HyxMathPoint point(radius * std::sin(angle), 0.8 * t, radius - radius * std::cos(angle));
      // The derivative of the point by t. Its length is 1, since 0.36 + 0.64 = 1, as it was on the
      // plane. Deriving once more brings another factor 0.6 / radius, hence 0.36 / radius below.
      const HyxMathVector tangent(0.6 * std::cos(angle), 0.8, 0.6 * std::sin(angle));
      const HyxMathVector bend = 0.36 / radius * HyxMathVector(-std::sin(angle), 0, std::cos(angle));
      EXPECT_LE(helix->EvalPoint(at).DistanceTo(point), 1e-12 * 50);
      ExpectNear(helix->EvalFirstDeriv(at), tangent, 1e-10, "first derivative");
      ExpectNear(helix->EvalSecondDeriv(at), bend, 1e-10, "second derivative");
    }
  }
  HyxGeoFactory* copy = nullptr;
  // `other` holds the bent surface from the second round of the loop, and duplicating a model with
  // it is expected to be refused with this very error.
  EXPECT_EQ(Refusal([&] { HyxQelDebug::Duplicate(other, copy); }).first, "HyxGeoObInErrorDataQel");
}

// Sets of geometry that a transformation manager copies or moves, with all that they are defined on.
#include "HyxGuards.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelDebug.h"
#include "HyxQelMultiCopyPasteTransaction.h"
#include "HyxSimplifyManager.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/DumpOf.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Listener.h"
#include "TalvexQel/Nurbs.h"
#include <climits>
#include <map>
#include <random>
#include <set>

namespace {

using Manager = HyxTransfoManager;
using Objects = std::set<HyxIQelObject*>;

const HyxMathTransformation quarterTurn(HyxMathOIJK, HyxMathAxis(HyxMathO, HyxMathJ, -HyxMathI, HyxMathK));
// A turn about K with cosine 0.8 and sine 0.6, about 37 degrees. It takes (10, 0, 0) to (8, 6, 0),
// so a box of parameters on a plane doesn't fall on another such box.
const HyxMathTransformation turn(HyxMathOIJK, {HyxMathO, {0.8, 0.6, 0}, {-0.6, 0.8, 0}, HyxMathK});
const HyxMathTransformation up({}, HyxMathVector(0, 0, 3));
// Doubles distances from (1, 2, 0): the point (2, 2, 0) goes to (3, 2, 0).
const HyxMathTransformation twice(HyxMathPoint(1, 2, 0), 2);
// Takes x to 4 - x. The plane x = 2 stays where it is, and 1 goes to 3.
const HyxMathTransformation mirror({{{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}, HyxMathVector(4, 0, 0));
// This is no similitude, so a circle doesn't stay one. A test below recognizes this object by its
// address, so its rows must refer to it and not hold a copy.
const HyxMathTransformation shear({{{1, 0.5, 0}, {0, 1, 0}, {0, 0, 1}}}, {});

// The links keep the order in which GetLinks gives them. Callers rely on it when they pair the
// links of an input with those of its image.
std::vector<HyxIQelObject*> LinksOf(HyxIQelObject* object, HyxQelLinkType type = HyxQelDirectLinks) {
  HyxListPtrHyxIQelObject links;
  object->GetLinks(links, type);
  return {links.begin(), links.end()};
}

// The objects and all that they are defined on.
template <class Range> Objects WithSupports(const Range& objects) {
  Objects all;
  for (HyxIQelObject* const object : objects) {
    all.insert(object);
    // Asks for the links at any depth. The set drops a support that is reached on several ways.
    for (HyxIQelObject* const link : LinksOf(object, HyxQelAllLinks)) all.insert(link);
  }
  return all;
}

// Lists explicit and implicit objects, so supports that were made along the way are counted too.
// The addresses are only good for comparison once an object may have been removed.
Objects ObjectsIn(HyxGeoFactory* factory) {
  Objects all;
  HyxGeoFactory* const implicit = factory->GetImplicitGeoFactory();
  for (HyxGeometry* each = implicit->Next(nullptr); each; each = implicit->Next(each)) all.insert(each);
  return all;
}

// Each object must be a HyxGeometry, since the cast isn't checked. The callers pass what they
// found in a factory.
std::map<HyxIQelObject*, std::string> DumpsOf(const Objects& objects) {
  std::map<HyxIQelObject*, std::string> dumps;
  for (HyxIQelObject* const object : objects) dumps[object] = DumpOf(*static_cast<HyxGeometry*>(object));
  return dumps;
}

// Points at even steps of the parameters, from limit to limit.
std::vector<HyxMathPoint> PointsOf(const HyxIQelObject* object) {
  // The ratios aren't symmetric on purpose of the comparison: a curve that runs the other way
  // would be sampled at 0.3 and 0.75 of its length instead, and would not match.
  constexpr double ratios[] = {0, 0.25, 0.7, 1};
  std::vector<HyxMathPoint> points;
  // A point gives one place, a curve four and a surface sixteen. Whatever is neither a point nor a
  // curve is taken for a surface, so an orientable has to be unwrapped before it comes here.
  if (object->IsATypeOf(HyxPointType)) {
    points.push_back(static_cast<const HyxPoint*>(object)->GetMathPoint());
    if (!object->IsATypeOf(HyxPointOnEdgeCurveType)) return points;
    const auto& point = *static_cast<const HyxPointOnEdgeCurve*>(object);   // with what it carries on the curves
    // Adds one place for each curve that the point knows. A point with positions on two curves
    // thus gives three, and they coincide if the positions agree.
    for (int i = 0; i < point.GetNumberOfCurves(); ++i) {
      HyxCurve* curve;
      HyxCrvParam position;
      point.GetCurveAndParam(i, curve, position);
      points.push_back(curve->EvalPoint(position));
    }
    return points;
  }
  if (object->IsATypeOf(HyxCurveType)) {
    const auto& curve = *static_cast<const HyxCurve*>(object);
    double low, high;
    curve.GetLimits().GetExtremities(low, high);
    for (const double ratio : ratios) points.push_back(curve.EvalPoint(curve.CreateParam(std::lerp(low, high, ratio))));
    return points;
  }
  const auto& surface = *static_cast<const HyxSurface*>(object);
  double lowU, lowV, highU, highV;
  surface.GetLimits().GetExtremities(lowU, lowV, highU, highV);
  for (const double u : ratios)
    for (const double v : ratios)
      points.push_back(surface.EvalPoint(surface.CreateParam(std::lerp(lowU, highU, u), std::lerp(lowV, highV, v))));
  return points;
}

// A shear moves the borders of a surface to others, and circles on it are fitted.
void ExpectMoved(const HyxIQelObject* image, const std::vector<HyxMathPoint>& source,
                 const HyxMathTransformation& move) {
  // Similitudes are compared to 1e-9. Fitted curves only come close, so they get 1e-3.
  const double error = move.IsSimilitude() ? 1e-9 : 1e-3;
  if (!move.IsSimilitude() && image->IsATypeOf(HyxSurfaceType)) return;
  const std::vector<HyxMathPoint> points = PointsOf(image);
  // Has to stop here on different counts, because the loop indexes both vectors. The source points
  // must have been taken before a run that moves in place, or they would already be the moved
  // ones.
  ASSERT_EQ(points.size(), source.size());
  for (size_t i = 0; i < points.size(); ++i) EXPECT_LT(points[i].DistanceTo(move * source[i]), error) << i;
}

// Geometry that stands on other geometry at random. Planes and cylinders stand upright, so that a turn leaves some of
// them as they are.
class RandomModel {
public:
  // The same seed and count give the same geometry in the same order, which lets a test build two
  // equal models and pair their objects by index.
  RandomModel(HyxGeoFactory* factory, unsigned seed, int count) : _factory(factory), _random(seed) {
    for (int i = 0; i < count; ++i) {
      HyxGeometry* const made = Make();
      // Objects are listed in the order in which they are made, so an object comes after whatever
      // it stands on.
      all.push_back(made);
      if (made->IsATypeOf(HyxCurveType)) _curves.push_back(static_cast<HyxCurve*>(made));
      if (made->IsATypeOf(HyxSurfaceType)) _surfaces.push_back(static_cast<HyxSurface*>(made));
      // About one object in eight is frozen. The random test counts what isn't modifiable among
      // the things that must stay as they are.
      if (Choose(8) == 0) made->IsQelKb()->PermanentFrozen();
    }
  }

  // Answers 0 to count - 1. The count must be at least 1, so OneOf needs a vector that isn't
  // empty.
  int Choose(int count) { return std::uniform_int_distribution(0, count - 1)(_random); }
  template <class T> T* OneOf(const std::vector<T*>& objects) { return objects[Choose(objects.size())]; }

  std::vector<HyxGeometry*> all;

private:
  double Number() { return std::uniform_real_distribution(0.5, 3.0)(_random); }

  HyxGeometry* Make() {
    // About half of the objects are made through the implicit factory, so sets have both hidden
    // and explicit supports.
    HyxGeoFactory* const factory = Choose(2) ? _factory : _factory->GetImplicitGeoFactory();
    Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
    const int kind = Choose(8);
    // The first object is a line whatever was drawn, and a cylinder follows before any other kind.
    // From there on, there is a curve and a surface to choose from.
    if (kind == 0 || _curves.empty())
      return factory->CreateLine(HyxMathPoint(Number(), Number(), Number()), HyxMathPoint(-Number(), Number(), 0));
    if (kind == 1 || _surfaces.empty())
      return creator.CreateCylinder(HyxMathOIJK, Number(), 0, Choose(2) ? Hyx2PI : 2.5, 0, 3);
    HyxCurve* const curve = OneOf(_curves);
    HyxSurface* const surface = OneOf(_surfaces);
    // Half of the time u is 0, which is the seam of a full cylinder. Otherwise it lies between
    // about 0.17 and 1, and that of b between 0.25 and 1.5, inside the shorter cylinders that end
    // at 2.5.
    const HyxSurParam a = surface->CreateParam(Choose(2) ? Number() / 3 : 0, Number()),
                      b = surface->CreateParam(Number() / 2, Number());
    switch (kind) {
      case 2: {
        // Horizontal, with limits from -4 to 4 both ways. A quarter turn about K takes this square
        // to itself.
        HyxPlane* const plane = creator.CreatePlane(HyxMathPlane(HyxMathPoint(0, 0, Number()), HyxMathI, HyxMathJ));
        plane->SetLimits({plane->CreateParam(-4, -4), plane->CreateParam(4, 4), HyxVerificationOn});
        return plane;
      }
      case 3: return creator.CreatePointOnCurve(curve->GetEndLimit(), curve);
      case 4: return creator.CreatePointOnSurface(a, surface);
      case 5: return creator.CreatePCircle(0.2, a, 0, 2, surface);
      case 6: return creator.CreateCartesianPoint(Number(), Number(), Number());
      // Only kind 7 arrives here, since 0 and 1 have returned above.
      default: return creator.CreatePLine(a, b, surface);
    }
  }

  HyxGeoFactory* const _factory;
  std::mt19937 _random;
  std::vector<HyxCurve*> _curves;
  std::vector<HyxSurface*> _surfaces;
};

using TransformedSets = WithFactory;

// Runs one manager over random sets for each kind of move. It checks that the inputs arrive where
// the move takes them, that a support has a single image, that nothing outside the set changes,
// and that no object is left that no image needs.
TEST_F(TransformedSets, AtRandomAreMovedOnceAndNothingElseIs) {
  const struct {
    const char* name;
    // A reference, so that the address can be compared with that of the shear below.
    const HyxMathTransformation& move;
    Manager::HyxTransfoManagerType type;
  } rows[] = {
      {"turned copies", quarterTurn, Manager::SingleDuplicate},
      {"scaled copies", twice, Manager::SingleDuplicate},
      {"copies of all", quarterTurn, Manager::FullDuplicate},
      {"turned", quarterTurn, Manager::Replace},
      {"lifted", up, Manager::Replace},
      {"mirrored", mirror, Manager::Replace},
      {"sheared copies", shear, Manager::SingleDuplicate},
      {"sheared", shear, Manager::Replace},
  };
  for (const auto& [name, move, type] : rows)
    for (unsigned seed = 0; seed < 30; ++seed) {
      SCOPED_TRACE(name + std::to_string(seed));
      HyxGeoFactory* const model = HyxCreateQelContainer();
      RandomModel random(model, seed, 25);
      Objects inputs;
      // The same object may be drawn twice, so a set has at most six inputs.
      for (int i = 0; i < 6; ++i) inputs.insert(random.OneOf(random.all));

      // What others than the set stand on must stay as it is, and so must what the user keeps.
      const Objects before = ObjectsIn(model), set = WithSupports(inputs);
      // Gathers what a move in place must respect: objects that the inputs don't stand on,
      // explicit ones that weren't asked for, and those that can't be modified.
      Objects outside;
      for (HyxIQelObject* const object : before)
        if (!set.contains(object) || (object->IsExplicit() && !inputs.contains(object)) || !object->IsModifiable())
          outside.insert(object);
      // If an object must stay, so must its supports, or it would move along with them. Copies
      // leave the whole former model untouched.
      const Objects untouched = type == Manager::Replace ? WithSupports(outside) : before;
      const auto dumps = DumpsOf(untouched);
      std::map<HyxIQelObject*, std::vector<HyxMathPoint>> points;
      // Points and links are noted before the run, because a move in place changes the inputs
      // themselves.
      for (HyxIQelObject* const input : inputs) points[input] = PointsOf(input);
      std::map<HyxIQelObject*, std::vector<HyxIQelObject*>> links;
      for (HyxIQelObject* const input : inputs) links[input] = LinksOf(input);

      std::vector<HyxIQelObject*> images;
      {
        // The manager ends with this block, so that objects held only by it are gone before the
        // model is searched for leftovers.
        Manager manager(move, model, type, nullptr);
        for (HyxIQelObject* const input : inputs) manager.Add(input);
        const HyxKept<HyxError> error = Caught([&] { manager.Run(); });
        ASSERT_FALSE(error) << error->GetNLSMessage().CastToCharPtr();
        std::map<HyxIQelObject*, HyxIQelObject*> imageOfSupport;
        for (HyxIQelObject* const input : inputs) {
          images.push_back(manager.ReadImage(input));
          ExpectMoved(images.back(), points[input], move);
          // An input gets a new object as its image exactly if it had to stay. For copies that is
          // each input, and in place only those that something else needs.
          if (&move != &shear) { EXPECT_EQ(images.back() != input, untouched.contains(input)); }
          const std::vector<HyxIQelObject*> ofImage = LinksOf(images.back());
          // Links are paired by position, which makes sense only if the image is defined in the
          // same way as its input.
          if (ofImage.size() != links[input].size() || &move == &shear) continue;
          // The first input on a support records the image of that support. A later input must
          // then find the same one, so a second copy of a shared support fails here.
          for (size_t i = 0; i < ofImage.size(); ++i)
            EXPECT_EQ(imageOfSupport.try_emplace(links[input][i], ofImage[i]).first->second, ofImage[i]);
        }
      }
      const Objects after = ObjectsIn(model), needed = WithSupports(images);
      for (const auto& [object, dump] : dumps) {
        ASSERT_TRUE(after.contains(object));
        EXPECT_EQ(DumpOf(*static_cast<HyxGeometry*>(object)), dump);
      }
      // A new object is fine only if one of the images is it or stands on it.
      for (HyxIQelObject* const object : after)
        EXPECT_TRUE(before.contains(object) || needed.contains(object)) << object->IsQelKb()->IsA();
      HyxCloseQelContainer(model);
      // Stops at the first seed that fails, so that one fault doesn't fill the log with the
      // remaining models.
      if (HasFailure()) return;
    }
}

// A copied curve may stand on the original support if the move takes that support onto itself.
// Each row changes one condition for this, and the image must be in the right place either way.
TEST_F(TransformedSets, ShareWhatLooksTheSameAfterwards) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  // Lies in the plane z = 0 and therefore slides that plane along itself, but it carries an
  // upright cylinder off its axis.
  const HyxMathTransformation along({}, HyxMathVector(1, 2, 0));
  const struct {
    const char* name;
    HyxSurface* support;
    const HyxMathTransformation& move;
    bool isShared;
    // If the support is an input as well, it is due an image of its own and can't be shared.
    bool isInput = false;
    unsigned char checksInvariance = 1;
  } rows[] = {
      {"plane about its normal", creator.CreatePlane(), quarterTurn, true},
      {"plane along itself", creator.CreatePlane(), along, true},
      {"plane off itself", creator.CreatePlane(), up, false},
      {"plane that is to be turned too", creator.CreatePlane(), quarterTurn, false, true},
      {"plane, without checks", creator.CreatePlane(), quarterTurn, false, false, 0},
      {"cylinder about its axis", creator.CreateCylinder(HyxMathOIJK, 1, 0, Hyx2PI, 0, 3), quarterTurn, true},
      {"part of a cylinder that ends before", creator.CreateCylinder(HyxMathOIJK, 1, 0, 1.5, 0, 3), quarterTurn, false},
      {"cylinder off itself", creator.CreateCylinder(HyxMathOIJK, 1, 0, Hyx2PI, 0, 3), along, false},
  };
  for (const auto& [name, support, move, isShared, isInput, checksInvariance] : rows) {
    SCOPED_TRACE(name);
    // The line covers u from 0.2 to 0.5. A quarter turn adds about 1.57 and takes it to 1.77 to
    // 2.07, which is beyond the cylinder that ends at 1.5. That one therefore needs a turned copy.
    HyxPCurve* const curve = creator.CreatePLine(support->CreateParam(0.2, 1), support->CreateParam(0.5, 2), support);
    Manager manager(move, factory, Manager::SingleDuplicate, nullptr);
    // Set before anything is added or run. With 0, even a plane that is turned about its normal is
    // copied.
    manager.SetCheckInvariance(checksInvariance);
    manager.Add(curve);
    if (isInput) manager.Add(support);
    manager.Run();
    auto* const image = static_cast<HyxPCurve*>(manager.ReadImage(curve));
    EXPECT_EQ(image->GetSurface() == support, isShared);
    // The manager must report the same as what the image shows.
    EXPECT_EQ(manager.IsInvariant(support), isShared);
    ExpectMoved(image, PointsOf(curve), move);
  }
}

// A closed surface that is turned in itself is shared. What ended at its seam no longer does.
TEST_F(TransformedSets, LeaveTheSeamOfASharedSupport) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxCurve* const circle = creator.CreateCircle(2);
  HyxSurface* const pipe = creator.CreateCylinder(HyxMathOIJK, 2, 0, Hyx2PI, 0, 5);
  // Starts at u = 0 and ends at 3. On a shared support, a quarter turn shifts this to about 1.57
  // to 4.57, so the start leaves the seam.
  const auto line = [&](HyxSurface* support) {
    return creator.CreatePLine(support->CreateParam(0, 1), support->CreateParam(3, 1), support);
  };
  const std::pair<const char*, HyxGeometry*> rows[] = {
      {"line on a cylinder", line(pipe)},
      {"line on a cone", line(creator.CreateCone(HyxMathOIJK, 0.5, 2, 0, Hyx2PI, 0, 5))},
      {"line on a sphere", line(creator.CreateSphere(HyxMathOIJK, 2))},
      {"line on a torus", line(creator.CreateTorus(HyxMathOIJK, 5, 0, Hyx2PI, 2, /*innerPart=*/false))},
      {"line on an extrusion", line(creator.CreateTabulatedCylinder(circle, HyxMathK, 0, 5))},
      {"image of a line", creator.CreateProcCurve(new HyxProcLinearTransfoDef(line(pipe), shear))},
      {"offset of half a cylinder",
       creator.CreateOffsetSurface(1, creator.CreateCylinder(HyxMathOIJK, 2, 0, HyxPI, 0, 5))},
  };
  // Takes x to -x, and with it an angle t to HyxPI - t. What ran from 0 to 3 then runs from about
  // 3.14 down to 0.14.
  const HyxMathTransformation sideways(HyxMathOIJK, {HyxMathO, -HyxMathI, HyxMathJ, HyxMathK});
  for (const auto& [name, source] : rows) {
    for (const HyxMathTransformation& move : {quarterTurn, sideways}) {
      SCOPED_TRACE(name);
      Manager manager(move, factory, Manager::SingleDuplicate, nullptr);
      manager.Add(source);
      manager.Run();
      // Boxes around the sampled points are compared instead of the points in their order.
      HyxMathBox due, found;   // the image may run the other way
      for (const HyxMathPoint& point : PointsOf(source)) due.AddInside(move * point);
      for (const HyxMathPoint& point : PointsOf(manager.ReadImage(source))) found.AddInside(point);
      // The sum of both distances is below the bound, so each corner is.
      EXPECT_LT(found.Low.DistanceTo(due.Low) + found.High.DistanceTo(due.High), 1e-9);
    }
  }
}

// The parameters of a plane turn with it, but a box of parameters can't.
TEST_F(TransformedSets, KeepTheLimitsOfAStripOverAPlaneThatIsTurnedInItself) {
  // Builds a plane, an offset of it and a limited strip on top. The middle surface could serve as
  // it is, if the strip had no limits that turn with it.
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxGeoFactory* const other = HyxCreateQelContainer();
  for (HyxGeoFactory* const target : {factory, other})
    for (const auto type : {Manager::SingleDuplicate, Manager::Replace}) {
      HyxSurface* const sheet = creator.CreateOffsetSurface(1, creator.CreatePlane());
      HyxSurface* const strip = creator.CreateOffsetSurface(1, sheet);
      // Ten long and one wide. After the turn its far corner lies in the direction (8, 6), so the
      // strip can't be described by limits on the unturned plane.
      strip->SetLimits({strip->CreateParam(0, 0), strip->CreateParam(10, 1), HyxVerificationOn});
      // Taken before the run, since one of the two types moves the strip itself.
      const std::vector<HyxMathPoint> before = PointsOf(strip);
      Manager manager(turn, target, type, nullptr);
      manager.Add(strip);
      manager.Run();
      ExpectMoved(manager.ReadImage(strip), before, turn);
    }
  HyxCloseQelContainer(other);
}

// What stands on such a curve would start and end elsewhere, if that stayed in place for it as it does for a point.
TEST_F(TransformedSets, KeepTheStartAndTheEndOfACurveThatIsMovedAlongItself) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  // Doubles y, which makes an ellipse of 2 by 4 out of the circle of radius 2.
  const HyxMathTransformation stretch({{{1, 0, 0}, {0, 2, 0}, {0, 0, 1}}}, {});
  const auto stretched = [&](HyxCurve* circle) {
    return creator.CreateProcCurve(new HyxProcLinearTransfoDef(circle, stretch));
  };
  const struct {
    const char* name;
    HyxCurve* curve;
    // Held by value, because the rows make their moves on the spot and a reference would outlast
    // them.
    HyxMathTransformation move;
  } rows[] = {
      {"line", factory->CreateLine(HyxMathO, HyxMathPoint(10, 0, 0)), {{}, {3, 0, 0}}},
      {"half an ellipse", stretched(creator.CreateCircle(2, {}, 0, HyxPI)), {mirror.Matrix, {}}},
      {"ellipse", stretched(creator.CreateCircle(2)), quarterTurn * quarterTurn},
  };
  // The line goes from 0 to 10 to 3 to 13. Half the ellipse is mirrored onto itself with its ends
  // exchanged, and the whole one is turned halfway round. The shapes overlap or agree, but their
  // starts differ.
  for (const auto& [name, curve, move] : rows)
    for (const bool isOriented : {false, true}) {
      SCOPED_TRACE(std::string(name) + (isOriented ? " under an orientable" : ""));
      HyxGeometry* const input = isOriented ? static_cast<HyxGeometry*>(creator.CreateOrientable(curve, -1)) : curve;
      Manager manager(move, factory, Manager::SingleDuplicate, nullptr);
      // The point goes in first. For it alone the curve could stay in place, and the curve itself
      // then comes in as an input with a start and an end of its own.
      manager.Add(creator.CreatePointOnCurve(curve->GetStartLimit(), curve));
      manager.Add(input);
      manager.Run();
      const HyxIQelObject* const image = manager.ReadImage(input);
      // PointsOf knows no orientables, so the curve beneath is compared.
      ExpectMoved(isOriented ? static_cast<const HyxOrientable*>(image)->GetGeometry() : image, PointsOf(curve), move);
    }
}

// Some points then lie beyond the seam, whole turns away from where they are found.
TEST_F(TransformedSets, KeepTheirPlaceOnACircleThatIsTurnedInItself) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxCurve* const circle = creator.CreateCircle(2);
  const HyxEdgeCurve* const edge = creator.CreateSimCurve(circle);
  std::vector<HyxPoint*> points;
  // The circle closes after about 6.28. With a quarter turn, 6 becomes about 7.57, which is found
  // at 1.29, and 12 already begins in the second round.
  for (const double t : {1, 6, 12}) {
    points.push_back(creator.CreatePointOnCurve(circle->CreateParam(t), circle));
    // A point on an edge also carries its position on the curve, and PointsOf checks both.
    points.push_back(creator.CreatePointOnEdgeCurve(circle, circle->CreateParam(t), edge));
  }
  HyxCurve* const twin = creator.CreateCircle(2);   // which gets an image of its own
  const auto part = [](const HyxCurve* curve) { return HyxCrvLimits(1, 5, curve->GetParamReference()); };
  // Both curves have the same part from 1 to 5 in this edge. The twin is copied while the circle
  // stays, so the image of the edge joins a new curve and an old one.
  const HyxEdgeCurve* const ofTwin = creator.CreateMergedCurve(twin, part(twin), circle, part(circle));
  points.push_back(creator.CreatePointOnEdgeCurve(circle, circle->CreateParam(3), ofTwin));
  for (const HyxMathTransformation& move : {quarterTurn, HyxMathTransformation(mirror.Matrix, {})}) {
    Manager manager(move, factory, Manager::SingleDuplicate, nullptr);
    // The circle is given as its own image. That is accepted because both moves take it onto
    // itself, though they shift or reverse its parameters.
    manager.Add(circle, circle);
    for (HyxPoint* const point : points) manager.Add(point);
    manager.Run();
    for (HyxPoint* const point : points) ExpectMoved(manager.ReadImage(point), PointsOf(point), move);
  }
}

// The other edge holds only one of the two curves on which the point has a position. Nothing else keeps the first edge.
TEST_F(TransformedSets, LetGoOfCurvesThatAGivenEdgeDoesNotHold) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  const auto makeLine = [&] { return factory->CreateLine(HyxMathO, HyxMathPoint(10, 0, 0)); };
  using Make = std::function<std::unique_ptr<HyxCloneManager>()>;
  // Answers a function, so that each row makes its manager only when its own geometry exists. The
  // type is captured by value, as the parameter is gone by then.
  const auto move = [&](Manager::HyxTransfoManagerType type) -> Make {
    return [=, this] { return std::make_unique<Manager>(HyxMathTransformation(), factory, type, nullptr); };
  };
  const auto copy = [&](HyxCloneManagerType type) -> Make {
    return [=, this] { return std::make_unique<HyxCloneManager>(factory, type, nullptr); };
  };
  const std::pair<const char*, Make> rows[] = {{"copied", copy(HyxCloneAll)},
                                               {"copied on the same", copy(HyxCloneSharing)},
                                               {"duplicated", move(Manager::SingleDuplicate)},
                                               {"moved in place", move(Manager::Replace)}};
  for (const auto& [name, make] : rows) {
    SCOPED_TRACE(name);
    HyxCurve *const both = makeLine(), *const former = makeLine(), *const next = makeLine();
    HyxEdgeCurve* const edge = creator.CreateMergedCurve(both, former);
    HyxEdgeCurve* const other = creator.CreateMergedCurve(next, makeLine());
    // Both positions are 4 on lines that coincide, so the point lies at (4, 0, 0) on either.
    HyxPoint* const point =
        creator.CreatePointOnEdgeCurve(former, former->CreateParam(4), both, both->CreateParam(4), edge);
    // Has the listener hear of implicit objects too, for as long as this scope lasts.
    const HyxScopedValue implicitToo(HyxQelDebug::EventsOnImplicit, 1);
    // Looks at the point during the run, not just after it. Whenever an event arrives, its last
    // position must still give (4, 0, 0), even while its edge is being exchanged.
    const Listener listener(factory, [&](auto...) {
      if (!point->IsNull()) { EXPECT_EQ(PointsOf(point).back().DistanceTo({4, 0, 0}), 0); }
    });
    const std::unique_ptr<HyxCloneManager> manager = make();
    // The edge is replaced by one that holds the next line, but not the former one. The former
    // line is its own image, so nothing but its absence from the new edge makes the point drop it.
    manager->Add(edge, other);
    manager->Add(both, next);
    manager->Add(former, former);
    manager->Add(point);
    // From here on these objects exist only because the point stands on them.
    for (HyxGeometry* const support : {(HyxGeometry*)edge, (HyxGeometry*)former, (HyxGeometry*)both})
      factory->Remove(support);
    manager->Run();
    HyxIQelObject* const image = manager->ReadImage(point);
    // The position on the former line is gone, and the remaining one has passed from the first
    // line to the next.
    EXPECT_EQ(LinksOf(image), (std::vector<HyxIQelObject*>{other, next}));
    ExpectMoved(image, {{4, 0, 0}, {4, 0, 0}}, {});
    // A copy leaves the original point on the old edge, so that point must go before the old
    // supports can. In place, the point has left them by itself.
    if (image != point) factory->Remove(point);
    EXPECT_TRUE(edge->IsNull() && former->IsNull());
  }
}

// The parameters of the second line have begun elsewhere.
TEST_F(TransformedSets, MayHoldOneCurveTwice) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxCurve* const line = factory->CreateLine(HyxMathO, HyxMathPoint(10, 0, 0));
  HyxCurve* const same = factory->CreateLine(HyxMathO, HyxMathPoint(10, 0, 0));
  HyxCrvLimits limits;
  HyxCurve* const longer = creator.CreateLine(HyxMathPoint(-3, 0, 0), HyxMathPoint(10, 0, 0), limits);
  // Parameter 3 lies at x = 0 and 13 at x = 10, so this part covers the first line exactly, with
  // parameters that are ahead by 3.
  longer->SetLimits({3, 13, longer->GetParamReference()});
  HyxEdgeCurve* const edge = creator.CreateMergedCurve(line, longer);
  // The parameters 9 and 12 both mean x = 9.
  HyxPoint* const point =
      creator.CreatePointOnEdgeCurve(line, line->CreateParam(9), longer, longer->CreateParam(12), edge);
  Manager manager({}, factory, Manager::SingleDuplicate, nullptr);
  // Two different curves get the same image, so the edge and the point must each merge two entries
  // into one.
  manager.Add(line, same);
  manager.Add(longer, same);
  manager.Add(edge);
  manager.Add(point);
  manager.Run();
  const auto* const image = static_cast<HyxEdgeCurve*>(manager.ReadImage(edge));
  // Next starts from null and answers null after the last curve, so these two lines prove that the
  // curve is held just once.
  EXPECT_EQ(image->Next(nullptr), same);
  EXPECT_EQ(image->Next(same), nullptr);
  EXPECT_FALSE(image->IsContaining(line));
  ExpectMoved(image, PointsOf(edge), {});
  EXPECT_EQ(LinksOf(manager.ReadImage(point)), (std::vector<HyxIQelObject*>{manager.ReadImage(edge), same}));
  // Two places are due: that of the point, and the single position left on its curve.
  ExpectMoved(manager.ReadImage(point), {{9, 0, 0}, {9, 0, 0}}, {});
}

// Moves an object again and again, each time by a new manager.
void ExpectToFollow(HyxGeoFactory* factory, HyxIQelObject* object, const HyxMathTransformation& move,
                    Manager::HyxTransfoManagerType type, int times) {
  // The expected places are moved by plain arithmetic and not read back from an image, so an
  // ignored move can't hide in both sides.
  std::vector<HyxMathPoint> due = PointsOf(object);
  for (int i = 0; i < times; ++i) {
    Manager manager(move, factory, type, nullptr);
    manager.Add(object);
    manager.Run();
    // The next round starts from this image, so an error in one round would carry over into the
    // next.
    object = manager.ReadImage(object);
    for (HyxMathPoint& point : due) point = move * point;
  }
  ExpectMoved(object, due, {});
}

// Moves that are smaller than the resolution add up.
TEST_F(TransformedSets, FollowTheSmallestMoves) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  // Turns about the y axis by about 0.001.
  const HyxMathTransformation slightTurn(HyxMathOIJK, {HyxMathO, {1, 0, 0.001}, HyxMathJ, {-0.001, 0, 1}});
  // Twenty of these lifts make 2e-5, far above the 1e-9 that the final comparison allows.
  const HyxMathTransformation slightLift({}, HyxMathVector(0, 0, 1e-6));
  // The patch is half a unit wide, so a turn by 0.001 moves it by at most about 0.0007. Its offset
  // at a distance of 100 moves by about 0.1. Whether a support may stay must thus be judged by
  // what stands on it.
  HyxMathGridOfPoints corners(2, 2);
  for (const int i : {0, 1})
    for (const int j : {0, 1}) corners.SetPoint(i, j, HyxMathPoint(0.5 * i, 0.5 * j, 0));
  HyxSurface* const patch =
      creator.CreateNurbsSurface(HyxKnotVector(1), HyxKnotVector(1), 0, corners, nullptr, HyxParameterizationNew);
  HyxSurface* const plane = creator.CreatePlane(HyxMathOIJ);
  HyxCurve* const line = factory->CreateLine(HyxMathO, HyxMathPoint(1, 0, 0));
  const std::tuple<const char*, HyxGeometry*, const HyxMathTransformation&> rows[] = {
      {"line on a plane", creator.CreatePLine(plane->CreateParam(0, 1), plane->CreateParam(3, 1), plane), slightLift},
      {"point on a line", creator.CreatePointOnCurve(line->CreateParam(0.5), line), slightLift},
      {"far offset of a small patch", creator.CreateOffsetSurface(100, patch), slightTurn},
  };
  for (const auto& [name, source, move] : rows) {
    SCOPED_TRACE(name);
    ExpectToFollow(factory, source, move, Manager::SingleDuplicate, 20);
  }
}

// The support of what is sheared may stay as it is, and is then copied as it is.
TEST_F(TransformedSets, AreShearedIntoAnotherFactory) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxGeoFactory* const other = HyxCreateQelContainer();
  HyxSurface* const plane = creator.CreatePlane(HyxMathOIJ);
  HyxCurve* const line = factory->CreateLine(HyxMathPoint(-5, 0, 0), HyxMathPoint(5, 0, 0));
  HyxSurface* const supports[] = {plane, creator.CreateOffsetSurface(2, plane),
                                  creator.CreateTabulatedCylinder(line, HyxMathJ, 0, 3)};
  std::vector<HyxGeometry*> sources;
  // Each support carries a point and a line, so three supports make six sources.
  for (HyxSurface* const support : supports) {
    sources.push_back(creator.CreatePointOnSurface(support->CreateParam(1, 1), support));
    sources.push_back(creator.CreatePLine(support->CreateParam(0, 1), support->CreateParam(3, 2), support));
  }
  {
    Manager manager(shear, other, Manager::SingleDuplicate, nullptr);
    for (HyxGeometry* const source : sources) manager.Add(source);
    manager.Run();
    for (HyxGeometry* const source : sources) ExpectMoved(manager.ReadImage(source), PointsOf(source), shear);
  }
  // Ten in all: six images, the plane, its offset, the extrusion and the line below that. The
  // plane serves its own sources and the offset, and is still copied once.
  EXPECT_EQ(ObjectsIn(other).size(), sources.size() + 4);   // with one copy of each support, and of the line
  HyxCloseQelContainer(other);
}

// What can't follow a move itself stays under its image. That image follows the next one, so they don't pile up.
TEST_F(TransformedSets, StandOnTheOriginalHoweverOftenTheyAreMoved) {
  // Moves one object in place twelve times and counts the model halfway and at the end. Equal
  // counts mean that the later moves add nothing for good.
  const auto expectFew = [](const auto& kind) {
    for (const HyxMathTransformation& move : {shear, quarterTurn}) {
      SCOPED_TRACE(kind.name);
      HyxGeoFactory* const model = HyxCreateQelContainer();
      HyxIQelObject* object = kind.make(*Creator::GetFactoryProtectedInterface(model));
      size_t countHalfway = 0;
      for (int i = 0; i < 12; ++i) {
        // Counts before the seventh move, so that whatever a first move may have to add is there
        // already.
        if (i == 6) countHalfway = ObjectsIn(model).size();
        // A new manager for each round, which lets go of its objects before the next count.
        Manager manager(move, model, Manager::Replace, nullptr);
        manager.Add(object);
        manager.Run();
        object = manager.ReadImage(object);
      }
      EXPECT_EQ(ObjectsIn(model).size(), countHalfway);
      HyxCloseQelContainer(model);
    }
  };
  for (const CurveKind& kind : CurveKinds()) expectFew(kind);
  for (const SurfaceKind& kind : SurfaceKinds()) expectFew(kind);

  // The loops above only count. This also checks the place after three shears in a row.
  ExpectToFollow(factory, Creator::GetFactoryProtectedInterface(factory)->CreateCircle(2), shear, Manager::Replace, 3);
}

TEST_F(TransformedSets, LeaveNothingBehindWhenTheyCannotMoveInPlace) {
  HyxCurve* const line = factory->CreateLine(HyxMathO, HyxMathPoint(1, 0, 0));
  // A point stands on the line, so the line can't simply move without taking the point along.
  Creator::GetFactoryProtectedInterface(factory)->CreatePointOnCurve(line->GetEndLimit(), line);
  const Objects before = ObjectsIn(factory);
  // Caught gives the error back as an object, so its number and its text can be checked after the
  // call.
  const HyxKept<HyxError> error = Caught([&] { line->ApplyTransformation(up); });
  EXPECT_EQ(error->GetId(), unsigned(HyxTalvexInternalError::InvalidMethodCall));
  EXPECT_EQ(error->GetNLSRequest(), "The geometry Line_1 cannot be moved in place.");
  // An image that was made on the way to the refusal must be gone again.
  EXPECT_EQ(ObjectsIn(factory), before);
}

TEST_F(TransformedSets, AreNotTakenForUnmovedWhenTheyGoInfinitelyFar) {
  HyxCurve* const line = factory->CreateLine(HyxMathO, HyxMathPoint(1, 0, 0));
  HyxSurface* const wall =
      Creator::GetFactoryProtectedInterface(factory)->CreateTabulatedCylinder(line, HyxMathK, 0, 5);
  // HUGE_VAL is infinite. Differences of such coordinates tell nothing, so the move must not pass
  // for one that leaves the wall in place.
  Manager manager(HyxMathTransformation({}, {0, HUGE_VAL, 0}), factory, Manager::SingleDuplicate, nullptr);
  manager.Add(wall);
  EXPECT_EQ(Refusal([&] { manager.Run(); }), InputError(HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox));
}

// One manager makes a whole pattern. Inputs that come in later count as if they had been there from the start.
TEST_F(TransformedSets, AreRepeatedByOneManagerAsByANewOneEachTime) {
  // Compares a manager that is kept for four runs with new ones that get all the inputs of the
  // moment at once. Places and, at the end, the number of objects must agree.
  for (const auto type : {Manager::SingleDuplicate, Manager::FullDuplicate})
    for (unsigned seed = 0; seed < 20; ++seed) {
      SCOPED_TRACE(seed);
      HyxGeoFactory* const models[] = {HyxCreateQelContainer(), HyxCreateQelContainer()};
      // The same seed builds both models, so the objects at one index are twins.
      RandomModel repeated(models[0], seed, 25), renewed(models[1], seed, 25);
      {
        Manager pattern(quarterTurn, models[0], type, nullptr);
        HyxMathTransformation move = quarterTurn;
        for (size_t count = 5; count <= 20; count += 5) {
          Manager single(move, models[1], type, nullptr);
          // The kept manager gets only the five inputs that are new in this round, but the other
          // one needs all of them from the start.
          for (size_t i = count - 5; i < count; ++i) pattern.Add(repeated.all[i]);
          for (size_t i = 0; i < count; ++i) single.Add(renewed.all[i]);
          pattern.Run();
          single.Run();
          for (size_t i = 0; i < count; ++i) {
            const HyxIQelObject* const image = pattern.ReadImage(repeated.all[i]);
            EXPECT_NE(image, repeated.all[i]);
            // Two images are compared with each other, so the move between them is the identity.
            ExpectMoved(image, PointsOf(single.ReadImage(renewed.all[i])), {});
          }
          // Alternates lifts and turns: first a quarter turn, then that with a lift, then another
          // quarter turn on top. The move is always the whole way from the inputs, not a step from
          // the images before.
          move = count % 10 ? up * move : quarterTurn * move;
          pattern.SetTransformation(move);
        }
      }
      // Images for a former transformation stay, but supports that were made for them must not be
      // duplicated beyond what separate managers need.
      EXPECT_EQ(ObjectsIn(models[0]).size(), ObjectsIn(models[1]).size());
      for (HyxGeoFactory* const model : models) HyxCloseQelContainer(model);
    }
}

// A sheared image stands on a copy of its original. A new one must not stand on that which was made for another.
TEST_F(TransformedSets, AreRepeatedAsTheyHaveBecome) {
  // After each run, the image is removed and the circle grows before the next run. An image that
  // stood on the copy made earlier would then show the former radius.
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxCircle* const circle = creator.CreateCircle(1);
  HyxPoint* const point = creator.CreatePointOnCurve(circle->CreateParam(0), circle);
  const Objects before = ObjectsIn(factory);
  {
    Manager manager(shear, factory, Manager::SingleDuplicate, nullptr);
    manager.Add(circle);
    manager.Run();
    // The ways differ in what tells the manager to make a new image: a transformation, the same
    // one again, the input once more, or a point that needs the image as its support.
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"by another transformation", [&] { manager.SetTransformation(up * shear); }},
        {"by the former one", [&] { manager.SetTransformation(shear); }},
        {"in the place of an image that was removed", [&] { manager.Add(circle); }},
        {"under a point, in the place of an image that was removed", [&] { manager.Add(point); }},
    };
    for (const auto& [name, prepare] : ways) {
      SCOPED_TRACE(name);
      factory->Remove(manager.ReadImage(circle));
      // The radius goes from 1 to 2, 3, 4 and 5, so the copy from any earlier round has another
      // size.
      circle->SetRadius(circle->GetRadius() + 1);
      prepare();
      manager.Run();
      const HyxMathTransformation* move;
      // Reads the current move back from the manager, since one of the ways has changed it.
      manager.GetMathTransformation(move);
      ExpectMoved(manager.ReadImage(circle), PointsOf(circle), *move);
    }
    // Once its images are removed and the manager is gone, no hidden copy of a circle may remain.
    factory->Remove(manager.ReadImage(circle));
    factory->Remove(manager.ReadImage(point));
  }
  EXPECT_EQ(ObjectsIn(factory), before);
}

// A point fits by its place, and a curve or a surface by its shape. Of anything else nobody can tell.
TEST_F(TransformedSets, KeepGivenImagesOnlyWhileTheseFitTheTransformation) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  // Makes what the move would make of the point (1, 2, 0), so the identity gives the input and
  // another move a fitting image for it.
  const auto makePoint = [&](const HyxMathTransformation& move) -> HyxPoint* {
    const HyxMathPoint place = move * HyxMathPoint(1, 2, 0);
    return factory->CreateCartesianPoint(place.x, place.y, place.z);
  };
  const auto makeLine = [&](const HyxMathTransformation& move) {
    return factory->CreateLine(move * HyxMathO, move * HyxMathPoint(1, 0, 0));
  };
  const struct {
    const char* name;
    std::function<HyxGeometry*(const HyxMathTransformation&)> make;
    // False for kinds that the manager can't compare with what is due. A given image of such a
    // kind is let go at the next transformation.
    bool canFit = true;
  } kinds[] = {
      {"point", makePoint},
      {"line", makeLine},
      {"plane",
       [&](const auto& move) { return creator.CreatePlane(move * HyxMathPlane(HyxMathO, HyxMathJ, HyxMathK)); }},
      {"orientable", [&](const auto& move) { return creator.CreateOrientable(makeLine(move), -1); }, false},
  };
  for (const auto& [name, make, canFit] : kinds)
    for (const bool isChecked : {true, false}) {
      SCOPED_TRACE(testing::Message() << name << (isChecked ? "" : ", unchecked"));
      HyxGeometry* const input = make({});
      // Two separate images fit the first move and one fits the second. With two of them, the test
      // can tell which was kept.
      HyxGeometry* const images[] = {make(up), make(up), make(quarterTurn)};
      Manager manager(up, factory, Manager::SingleDuplicate, nullptr);
      if (!isChecked) manager.SetNoCheckInAdd();
      manager.Add(input, images[0]);
      // Sets the transformation even if it is the same as before, which makes the manager decide
      // anew about the image that it was given. A new image is added after that and so counts for
      // the new move.
      const auto imageAfter = [&](const HyxMathTransformation& move, HyxGeometry* newImage = nullptr) {
        manager.SetTransformation(move);
        if (newImage) manager.Add(input, newImage);
        manager.Run();
        return manager.ReadImage(input);
      };
      EXPECT_EQ(imageAfter(up) == images[0], canFit);
      EXPECT_EQ(imageAfter(up, images[1]), images[1]);   // though the first one fits too
      // No image was given for this move and the one from the last move doesn't fit, so the run
      // has to make its own.
      const HyxIQelObject* const turned = imageAfter(quarterTurn);
      EXPECT_TRUE(turned != input && turned != images[1]);
      // Orientables are left out because PointsOf can't sample them.
      if (canFit) ExpectMoved(turned, PointsOf(input), quarterTurn);
      EXPECT_EQ(imageAfter(quarterTurn, images[2]), images[2]);
      // Without checks, an image that was given after the last SetTransformation is used even if
      // it doesn't fit: this one was made for the quarter turn.
      if (!isChecked) { EXPECT_EQ(imageAfter(twice, images[2]), images[2]); }
    }
}

// A support that was shared so far gets an image of its own. What comes later stands on that.
TEST_F(TransformedSets, FollowALateImageOfTheirSupport) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  const struct {
    const char* name;
    HyxSurface* support;
    const HyxMathTransformation& move;
    HyxSurface* image;   // null for one that the run makes
  } rows[] = {
      {"turned plane", creator.CreatePlane(), quarterTurn, creator.CreatePlane(quarterTurn * HyxMathOIJ)},
      {"sheared offset", creator.CreateOffsetSurface(2, creator.CreatePlane()), shear, nullptr},
  };
  for (const auto& [name, support, move, image] : rows) {
    SCOPED_TRACE(name);
    Manager manager(move, factory, Manager::SingleDuplicate, nullptr);
    manager.SetNoCheckInAdd();
    // The lines start at different heights, 0 and 2, so the second run can't pass with the image
    // of the first.
    const auto expectToFollow = [&](double v) {
      HyxCurve* const line = creator.CreatePLine(support->CreateParam(0, v), support->CreateParam(3, 1), support);
      manager.Add(line);
      manager.Run();
      ExpectMoved(manager.ReadImage(line), PointsOf(line), move);
    };
    expectToFollow(0);
    // So far only the line is an input, and its support could stay where it was.
    EXPECT_TRUE(manager.IsInvariant(support));
    // From now on the support is an input too. In the first row its image is given, and in the
    // second null leaves it to the run.
    manager.Add(support, image);
    manager.Run();
    // The support no longer counts as its own image, and the next line has to be placed on the new
    // one.
    EXPECT_NE(manager.ReadImage(support), support);
    expectToFollow(2);
  }
}

// In another factory, a line that the move leaves in place has one copy as long as only a point on it is copied.
TEST_F(TransformedSets, AreMovedAlthoughTheyStayedInPlaceForOthersBefore) {
  HyxGeoFactory* const other = HyxCreateQelContainer();
  HyxCurve* const line = factory->CreateLine(HyxMathO, HyxMathPoint(10, 0, 0));
  // Parameter 2 becomes 5 when the line is moved by 3 along itself, and stays 2 when the line is
  // only turned over.
  HyxPointOnCurve* const point =
      Creator::GetFactoryProtectedInterface(factory)->CreatePointOnCurve(line->CreateParam(2), line);
  const struct {
    const char* name;
    HyxMathTransformation move;
    bool keepsParameters;
  } rows[] = {{"along itself", {{}, {3, 0, 0}}, false},
              {"about itself", {{{{1, 0, 0}, {0, -1, 0}, {0, 0, 1}}}, {}}, true}};
  for (const auto& [name, move, keepsParameters] : rows)
    for (const bool isPaste : {false, true}) {
      SCOPED_TRACE(testing::Message() << name << (isPaste ? ", by another manager" : ""));
      // Opened only for the rows with two managers, which share their images through it. It is
      // declared before the managers and so outlives them.
      std::optional<HyxQelMultiCopyPasteTransaction> paste;
      if (isPaste) paste.emplace();
      Manager first(move, other, Manager::SingleDuplicate, nullptr),
          second(move, other, Manager::SingleDuplicate, nullptr);
      // Only the point is copied here, for which the copied line may stay in place. The line
      // follows as an input of the next run, and must then begin and end where the move takes it.
      first.Add(point);
      first.Run();
      Manager& later = isPaste ? second : first;
      later.Add(line);
      later.Run();
      const auto* const image = static_cast<HyxPointOnCurve*>(first.ReadImage(point));
      ExpectMoved(image, PointsOf(point), move);
      ExpectMoved(later.ReadImage(line), PointsOf(line), move);
      // The line that was copied for the point will do for the line itself only if its parameters
      // didn't shift. Otherwise it has to be another one, and the point keeps the first.
      EXPECT_EQ(image->GetCurve() == later.ReadImage(line), keepsParameters);
    }
  HyxCloseQelContainer(other);
}

// What a run has left in place for a point need not hold what comes later.
TEST_F(TransformedSets, AreMovedWholeAlthoughTheirSupportStayedInPlaceForAPointBefore) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  const auto makePoint = [&](HyxGeometry* on) -> HyxGeometry* {
    if (on->IsATypeOf(HyxCurveType))
      return creator.CreatePointOnCurve({0.4, static_cast<HyxCurve*>(on)->GetLimits()}, static_cast<HyxCurve*>(on));
    auto* const surface = static_cast<HyxSurface*>(on);
    return creator.CreatePointOnSurface(surface->CreateParam(1, 1), surface);
  };
  const auto makeSheet = [&](HyxSurface* base) {
    HyxSurface* const sheet = creator.CreateOffsetSurface(1, base);
    // The sheet is 12 long and 1 wide. Over a bore, that goes nearly twice around, and over a
    // plane it is a strip that can't turn within its limits.
    sheet->SetLimits({sheet->CreateParam(0, 0), sheet->CreateParam(12, 1), HyxVerificationOn});
    return sheet;
  };
  using Set = std::pair<HyxGeometry*, HyxGeometry*>;   // a point, and what comes later
  // Functions instead of finished sets, because a move in place uses up its geometry and each
  // combination below needs its own.
  const std::pair<const char*, std::function<Set()>> rows[] = {
      {"edge of a bore",
       [&] {
         HyxCurve* const circle = creator.CreateCircle(2);
         return Set{makePoint(circle), creator.CreateSimCurve(circle)};
       }},
      {"sheet over a bore",
       [&] {
         HyxSurface* const bore = creator.CreateCylinder(HyxMathOIJK, 2, 0, Hyx2PI, 0, 5);
         return Set{makePoint(bore), makeSheet(creator.CreateOffsetSurface(1, bore))};
       }},
      {"sheet over a plane",
       [&] {
         HyxSurface* const base = creator.CreateOffsetSurface(1, creator.CreatePlane());
         return Set{makePoint(base), makeSheet(base)};
       }},
  };
  HyxGeoFactory* const other = HyxCreateQelContainer();
  for (const auto& [name, makeSet] : rows)
    for (HyxGeoFactory* const target : {factory, other})
      for (const auto type : {Manager::SingleDuplicate, Manager::Replace})
        for (const bool isPaste : {false, true}) {
          SCOPED_TRACE(testing::Message()
                       << name << (target == other ? ", in another factory" : "")
                       << (type == Manager::Replace ? ", replaced" : "") << (isPaste ? ", by another manager" : ""));
          const auto [point, later] = makeSet();
          // Both are sampled before the first run, since in place the originals change.
          const std::vector<HyxMathPoint> ofPoint = PointsOf(point), ofLater = PointsOf(later);
          std::optional<HyxQelMultiCopyPasteTransaction> paste;
          if (isPaste) paste.emplace();
          Manager first(turn, target, type, nullptr), second(turn, target, type, nullptr);
          first.Add(point);
          first.Run();
          // Either the same manager goes on, or a second one takes over what the first has put
          // into the shared copy-paste.
          Manager& last = isPaste ? second : first;
          last.Add(later);
          last.Run();
          // Looks at the point only after the second run, which must not have moved it again or
          // taken its support away.
          ExpectMoved(first.ReadImage(point), ofPoint, turn);
          ExpectMoved(last.ReadImage(later), ofLater, turn);
        }
  HyxCloseQelContainer(other);
}

// A support that no longer does is copied once more, and not again for each manager.
TEST_F(TransformedSets, OfOneCopyPasteHaveFewCopiesOfTheirSupport) {
  constexpr int count = 20;
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxGeoFactory* const other = HyxCreateQelContainer();
  // Ends at angle 4 and so isn't closed. The turned point at about 2.57 still lies on the unturned
  // bore, but the turned line begins at about 1.57 and runs on from there.
  HyxSurface* const bore = creator.CreateCylinder(HyxMathOIJK, 2, 0, 4, 0, 5);
  HyxQelMultiCopyPasteTransaction paste;
  // Uses a new manager for each input. What they share can only come from the open copy-paste.
  const auto copy = [&](HyxGeometry* input) {
    Manager manager(quarterTurn, other, Manager::SingleDuplicate, nullptr);
    manager.Add(input);
    manager.Run();
    manager.ReadImage(input);
  };
  for (int i = 0; i < count; ++i) {
    copy(creator.CreatePointOnSurface(bore->CreateParam(1, 1), bore));
    copy(creator.CreatePLine(bore->CreateParam(0, 1), bore->CreateParam(8, 1), bore));
  }
  paste.Clean();
  // With 20 points and 20 lines this is 42, which leaves room for two bores: one that stayed for
  // the points and one that turned for the lines.
  EXPECT_EQ(ObjectsIn(other).size(), 2 * count + 2u);
  HyxCloseQelContainer(other);
}

// Otherwise, an image that is defined on its input would then stand on itself.
TEST_F(TransformedSets, LeaveInPlaceWhatServesAsAnImageToo) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxSurface* const plane = creator.CreatePlane();
  HyxSurface* const first = creator.CreateOffsetSurface(1, plane);
  // This surface stands on the first one and is to be its image as well. If it moved in place, its
  // support would be exchanged for that image, which is the surface itself.
  HyxSurface* const second = creator.CreateOffsetSurface(0, first);
  Manager manager({}, factory, Manager::Replace, nullptr);
  manager.Add(first, second);
  manager.Add(second);
  manager.Run();
  // The surface stays on its former support, and its own image is a new object that stands on it.
  EXPECT_EQ(LinksOf(second), std::vector<HyxIQelObject*>{first});
  EXPECT_EQ(LinksOf(manager.ReadImage(second)), std::vector<HyxIQelObject*>{second});
}

// A pipe that was turned about its axis serves as one that is moved along it. Its parameters then begin elsewhere.
TEST_F(TransformedSets, FollowAnImageThatStays) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxSurface* const pipe = creator.CreateCylinder(HyxMathOIJK, 2, 0, Hyx2PI, 0, 5);
  // The same pipe in space, but its parameter 0 lies at a quarter turn. Under the quarter turn the
  // line keeps its parameters, and under the lift they have to shift by about -1.57 or by whole
  // turns more.
  HyxSurface* const turned = creator.CreateCylinder(quarterTurn * HyxMathOIJK, 2, 0, Hyx2PI, 0, 5);
  HyxCurve* const line = creator.CreatePLine(pipe->CreateParam(0, 1), pipe->CreateParam(3, 1), pipe);
  Manager manager(quarterTurn, factory, Manager::SingleDuplicate, nullptr);
  // Without checks the image stays for both moves, though the lifted pipe would reach from 3 to 8
  // and this one ends at 5. The line goes from height 1 to 4 and still lies on it.
  manager.SetNoCheckInAdd();
  manager.Add(pipe, turned);
  manager.Add(line);
  for (const HyxMathTransformation& move : {quarterTurn, up}) {
    manager.SetTransformation(move);
    manager.Run();
    EXPECT_EQ(manager.ReadImage(pipe), turned);
    ExpectMoved(manager.ReadImage(line), PointsOf(line), move);
  }
}

// Such a wall passes its own places again and again, and so does a level line on it.
TEST_F(TransformedSets, StayWithinAWallAlongAHelix) {
  constexpr double radius = 1000, rise = 500;   // for each radian
  // Turns by an angle about K and lifts by a height. If the height is the rise times the angle,
  // the helix slides along itself.
  const auto climb = [](double angle, double height) {
    const double c = std::cos(angle), s = std::sin(angle);
    return HyxMathTransformation(HyxMathOIJK, {{0, 0, height}, {c, s, 0}, {-s, c, 0}, HyxMathK});
  };
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxCurve* const helix = creator.CreateHelix({HyxMathO, HyxMathK}, {radius, 0, 0}, 0, 9, rise * Hyx2PI, 1, 0);
  const auto createWall = [&](double pitches) {
    // One pitch is 500 times Hyx2PI, about 3142. A wall of 0.3 pitches is then about 942 high, and
    // one of 2.5 pitches overlaps what its next windings cover.
    const double height = pitches * rise * Hyx2PI;
    return creator.CreateOffsetSurface(20, creator.CreateTabulatedCylinder(helix, HyxMathK, 0, height));
  };
  for (const double pitches : {0.3, 0.9, 2.5}) {
    HyxSurface* const wall = createWall(pitches);
    HyxPoint* const hole = creator.CreatePointOnSurface(wall->CreateParam(500, 700), wall);
    // Starts with the identity. Each step below sets its own move, so one manager goes through the
    // whole climb.
    Manager manager({}, factory, Manager::SingleDuplicate, nullptr);
    manager.Add(hole);
    for (double angle = 0.3; angle < 8; angle += 0.3) {
      SCOPED_TRACE(testing::Message() << "a wall " << pitches << " pitches high, turned by " << angle);
      manager.SetTransformation(climb(angle, rise * angle));
      manager.Run();
      HyxSurParam place;
      static_cast<HyxPointOnSurface*>(manager.ReadImage(hole))->GetParam(place);
      // On a helix of radius 1000, an angle of 0.3 moves the hole by 300 along u, from 500 to 800.
      // On the higher walls there are other places nearby with a different v, which must not be
      // taken.
      EXPECT_NEAR(place.GetParamU(), 500 + radius * angle, 1e-6);
      EXPECT_NEAR(place.GetParamV(), 700, 1e-6);
    }
  }

  HyxSurface* const wall = createWall(0.3);
  // The helix rises by 500 while u grows by 1000, so v has to fall by the same 500, from 800 to
  // 300, to keep the line level.
  const HyxCurve* const level = creator.CreatePLine(wall->CreateParam(4000, 800), wall->CreateParam(5000, 300), wall);
  HyxMathTransformation1D map;
  ASSERT_TRUE(level->IsInvariant(climb(0.1, 0), &map));
  // A turn by 0.1 without a lift adds 100 to u and takes 50 from v. Along the line that is a shift
  // of about 111.8.
  EXPECT_NEAR(map.b, std::hypot(100, 50), 1e-6);
}

// After half a turn, both ends of the limits are equally near.
TEST_F(TransformedSets, OfARingMayLieOnItsOppositeSide) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  for (int i = 0; i < 100; ++i) {
    // The sines make a hundred different directions that are the same at each run of the test.
    const HyxMathVector z = HyxMathDirection(HyxMathVector(std::sin(i), std::cos(3 * i), std::sin(5 * i)));
    // The first product is perpendicular to z and is brought to length 1. The second then
    // completes a right-handed axis.
    const HyxMathVector x = HyxMathDirection(z ^ HyxMathVector(0.3, 0.5, 0.7)), y = z ^ x;
    const HyxMathPoint centre(10 * i, 500 - 10 * i, 0);
    HyxMathPoint points[7];
    for (int j = 0; j < 7; ++j) {
      const double angle = Hyx2PI * j / 7;
      // The profile goes around a centre 1000 away from the axis, reaching 100 inwards and
      // outwards and 75 up and down.
      points[j] = centre + x * (1000 + 100 * std::cos(angle)) + z * (75 * std::sin(angle));
    }
    HyxCurve* const profile =
        factory->CreateNurbsCurve(HyxKnotVector(3, 1, 7, 0, 100), 0, {7, points}, nullptr, HyxParameterizationNew);
    // Covers the angles 0 to 5 and so leaves a gap. Half a turn takes the middle from 2.5 to 2.5
    // plus or minus HyxPI, which are the same place.
    HyxSurface* const ring = creator.CreateRevolutionSurface(profile, {centre, x, y, z}, 0, 5);
    HyxMathTransformation2D map;
    const HyxMathTransformation halfTurn({centre, x, y, z}, {centre, -x, -y, z});
    ASSERT_TRUE(creator.CreateOffsetSurface(5, ring)->IsInvariant(halfTurn, &map)) << i;
    // Both signs are right, so only the size of the shift is compared.
    EXPECT_NEAR(std::abs(map.c[5]), HyxPI, 1e-6);
  }
}

TEST_F(TransformedSets, KnowTheCurvesThatAreTheirImages) {
  const auto makeLine = [&](double height) {
    return factory->CreateLine(HyxMathPoint(0, 0, height), HyxMathPoint(1, 0, height));
  };
  Manager manager(up, factory, Manager::SingleDuplicate, nullptr);
  const HyxMathTransformation1D* map;
  // The second pair comes in while the manager already knows the first. Its image must be unknown
  // until it is added itself.
  for (const double height : {0, 10}) {
    HyxCurve* const lifted = makeLine(height + 3);
    EXPECT_EQ(manager.RetrieveTransfoW(lifted, map), 0);
    manager.Add(makeLine(height), lifted);
    // A given image is known at once, without any run.
    EXPECT_EQ(manager.RetrieveTransfoW(lifted, map), 1);
  }
}

TEST_F(TransformedSets, StayAsTheyWereWhenOneOfThemCannotBeMoved) {
  const HyxMathTransformation away({}, HyxMathVector(10, 0, 0));
  for (const auto type : {Manager::SingleDuplicate, Manager::Replace})
    for (size_t position = 0; position <= 12; ++position) {
      SCOPED_TRACE(position);
      HyxGeoFactory* const model = HyxCreateQelContainer();
      RandomModel random(model, /*seed=*/3, 12);
      // Lies 5 short of 1.1e6, and the move by 10 would take it 5 beyond that.
      HyxCartesianPoint* const far = model->CreateCartesianPoint(1.1e6 - 5, 0, 0);
      random.all.insert(random.all.begin() + position, far);
      const Objects before = ObjectsIn(model);
      const auto dumps = DumpsOf(before);
      std::map<HyxGeometry*, std::vector<HyxMathPoint>> points;
      for (HyxGeometry* const object : random.all) points[object] = PointsOf(object);
      Manager manager(away, model, type, nullptr);
      for (HyxGeometry* const object : random.all) manager.Add(object);
      // The second try shows that a refused run leaves the manager as ready as before, and not
      // with half of its images.
      for (int run = 0; run < 2; ++run) {
        EXPECT_EQ(Refusal([&] { manager.Run(); }), InputError(HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox));
        EXPECT_EQ(ObjectsIn(model), before);
        EXPECT_EQ(DumpsOf(before), dumps);
      }
      // With the obstacle gone, the same manager has to succeed. The points of this object are
      // taken anew, because its place has changed.
      far->SetX(0);
      points[far] = PointsOf(far);
      manager.Run();
      for (const auto& [object, source] : points) ExpectMoved(manager.ReadImage(object), source, away);
      HyxCloseQelContainer(model);
    }
}

// Time for each pair of objects would be minutes here.
TEST_F(TransformedSets, MayBeAsDeepAsTheyAreLong) {
  constexpr int depth = 50000;
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxSurface* top = creator.CreatePlane();
  // The distances alternate between -1 and 1, so the surfaces stay at heights -1 and 0 however
  // many there are.
  for (int i = 0; i < depth; ++i) top = creator.CreateOffsetSurface(i % 2 ? 1 : -1, top);
  for (const auto type : {Manager::SingleDuplicate, Manager::Replace}) {
    Manager manager(up, factory, type, nullptr);
    manager.Add(top);
    manager.Run();
    // A copy is a new object, while the move in place keeps the top itself. Nothing else stands on
    // it.
    EXPECT_EQ(manager.ReadImage(top) == top, type == Manager::Replace);
  }
}

TEST_F(TransformedSets, MayBeMovedInAsManyRunsAsTheyAreDeep) {
  constexpr int depth = 2000;
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxGeoFactory* const other = HyxCreateQelContainer();
  HyxSurface* top = creator.CreatePlane();
  std::vector<HyxPoint*> points;
  for (int i = 0; i < depth; ++i) {
    top = creator.CreateOffsetSurface(i % 2 ? 1 : -1, top);
    // A point on each level lets every run go just one level further up than the last.
    points.push_back(creator.CreatePointOnSurface(top->CreateParam(1, 1), top));
  }
  // Ten by one, which can't turn within its limits. The points below are content with supports
  // that stay, so the last run needs other supports than all the runs before it.
  top->SetLimits({top->CreateParam(0, 0), top->CreateParam(10, 1), HyxVerificationOn});
  for (HyxGeoFactory* const target : {factory, other}) {
    Manager manager(turn, target, Manager::SingleDuplicate, nullptr);
    for (HyxPoint* const point : points) {
      manager.Add(point);
      manager.Run();
    }
    // Comes last, when each level has already been left in place for a point.
    manager.Add(top);
    manager.Run();
    ExpectMoved(manager.ReadImage(top), PointsOf(top), turn);
  }
  HyxCloseQelContainer(other);
}

TEST_F(TransformedSets, AreAllMovedWhenAListenerRaises) {
  HyxCurve* const lines[] = {factory->CreateLine(HyxMathO, HyxMathPoint(1, 0, 0)),
                             factory->CreateLine(HyxMathO, HyxMathPoint(0, 1, 0))};
  // Taken before the move, which changes the lines themselves.
  const std::vector<HyxMathPoint> sources[] = {PointsOf(lines[0]), PointsOf(lines[1])};
  HyxCurve* const former = factory->CreateLine(HyxMathO, HyxMathPoint(9, 0, 0));   // goes when the point leaves it
  HyxPoint* const point =
      Creator::GetFactoryProtectedInterface(factory)->CreatePointOnCurve(former->CreateParam(2), former);
  // The line lives on only as the support of the point.
  factory->Remove(former);
  Manager manager(up, factory, Manager::Replace, nullptr);
  for (HyxCurve* const line : lines) manager.Add(line);
  // Runs from 9 down to 0, so the position 2 of the point becomes 7 on this line.
  manager.Add(former, factory->CreateLine(HyxMathPoint(9, 0, 3), HyxMathPoint(0, 0, 3)));   // runs the other way
  manager.Add(point);
  {
    const HyxScopedValue implicitToo(HyxQelDebug::EventsOnImplicit, 1);
    // Raises at each event, so the error comes up in the middle of a run that has begun to change
    // the model.
    const Listener listener(factory, [](auto...) { HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidSurface); });
    EXPECT_EQ(Refusal([&] { manager.Run(); }), InputError(HyxTalvexInputError::InvalidSurface));
  }
  manager.Run();   // has nothing left to do
  // Each line has been lifted by 3 just once. Had the second run started over, it would be 6.
  for (const int i : {0, 1}) ExpectMoved(lines[i], sources[i], up);
  ExpectMoved(point, {{2, 0, 0}}, up);
}

// A sheared cylinder stands on a copy of its source, which is none of the pasted objects.
TEST_F(TransformedSets, DoNotDisturbACopyPaste) {
  HyxGeoFactory* const other = HyxCreateQelContainer();
  HyxCurve* const line = factory->CreateLine(HyxMathO, HyxMathPoint(1, 0, 0));
  HyxSurface* const pipe =
      Creator::GetFactoryProtectedInterface(factory)->CreateCylinder(HyxMathOIJK, 1, 0, Hyx2PI, 0, 3);
  HyxQelMultiCopyPasteTransaction paste;
  HyxCloneManager copies(other, HyxCloneAll, nullptr);
  copies.Add(line);
  copies.Run();
  {
    // Works in the target of the open copy-paste with other inputs, and is gone before that is
    // cleaned.
    Manager manager(shear, other, Manager::SingleDuplicate, nullptr);
    manager.Add(pipe);
    manager.Run();
  }
  paste.Clean();
  // The copy of the line, the sheared pipe, and the hidden copy of the pipe below it.
  EXPECT_EQ(ObjectsIn(other).size(), 3u);
  HyxCloseQelContainer(other);
}

TEST_F(TransformedSets, LeaveTheImagesOfOthersInTheirCopyPaste) {
  HyxCurve* const lines[] = {factory->CreateLine(HyxMathO, HyxMathPoint(1, 0, 0)),
                             factory->CreateLine(HyxMathO, HyxMathPoint(0, 1, 0))};
  HyxQelMultiCopyPasteTransaction paste;
  Manager first(up, factory, Manager::SingleDuplicate, nullptr);
  first.Add(lines[0]);
  first.Run();
  const HyxIQelObject* const image = first.ReadImage(lines[0]);
  // The source goes while its image stays, so the manager must not depend on the source to keep
  // the pair.
  factory->Remove(lines[0]);
  Manager second({}, factory, Manager::SingleDuplicate, nullptr);
  // Changing the transformation makes this manager give up images. Those that another manager has
  // put into the shared copy-paste must not be among them.
  second.SetTransformation(up);
  second.Add(lines[1]);
  second.Run();
  ExpectMoved(second.ReadImage(lines[1]), PointsOf(lines[1]), up);
  // The first manager still answers for an input that has been removed.
  EXPECT_EQ(first.ReadImage(lines[0]), image);
}

// The first copy-paste leads into another factory, and the second stays in one.
TEST_F(TransformedSets, TakePartInOneCopyPasteAfterTheOther) {
  HyxGeoFactory* const other = HyxCreateQelContainer();
  // Outlives both copy-pastes, so whatever it remembers of the first must not get into the second.
  Manager kept(up, factory, Manager::SingleDuplicate, nullptr);
  for (HyxGeoFactory* const source : {other, factory}) {
    HyxCurve* const line = source->CreateLine(HyxMathO, HyxMathPoint(1, 0, 0));
    // Counted after the line is made, because in the second round that line is in this factory
    // itself.
    const size_t before = ObjectsIn(factory).size();
    HyxQelMultiCopyPasteTransaction paste;
    Manager single(up, factory, Manager::SingleDuplicate, nullptr);
    for (Manager* const manager : {&kept, &single}) {
      manager->Add(line);
      manager->Run();
    }
    // Within one copy-paste, two managers with the same move give the same image, which the count
    // below confirms: one more object, not two.
    EXPECT_EQ(kept.ReadImage(line), single.ReadImage(line));
    paste.Clean();
    EXPECT_EQ(ObjectsIn(factory).size(), before + 1);
  }
  HyxCloseQelContainer(other);
}

TEST_F(TransformedSets, OutliveTheCopyPasteThatTheyBelongTo) {
  HyxCurve* const line = factory->CreateLine(HyxMathO, HyxMathPoint(1, 0, 0));
  HyxQelMultiCopyPasteTransaction paste;
  Manager manager(up, factory, Manager::SingleDuplicate, nullptr);
  manager.Add(line);
  manager.Run();
  auto* const image = static_cast<HyxCurve*>(manager.ReadImage(line));
  const HyxMathTransformation1D* map;
  // The pair is known through the open copy-paste. After Clean the manager no longer knows it, but
  // the image itself stays in the model.
  EXPECT_EQ(manager.RetrieveTransfoW(image, map), 1);
  paste.Clean();
  EXPECT_EQ(manager.RetrieveTransfoW(image, map), 0);
  ExpectMoved(image, PointsOf(line), up);
}

TEST_F(TransformedSets, OfAnotherFactoryAreReplacedOnceARunHasSucceeded) {
  HyxGeoFactory* const source = HyxCreateQelContainer();
  HyxCurve* const free = source->CreateLine(HyxMathO, HyxMathPoint(1, 0, 0));
  HyxCurve* const used = source->CreateLine(HyxMathO, HyxMathPoint(0, 1, 0));
  // A point stands on this line, so it can't be removed with the other one.
  Creator::GetFactoryProtectedInterface(source)->CreatePointOnCurve(used->GetEndLimit(), used);
  // In the first round the manager ends without a run, and the source must keep its lines for the
  // second.
  for (const bool runs : {false, true}) {
    Manager manager(up, factory, Manager::Replace, nullptr);
    manager.Add(free);
    manager.Add(used);
    if (!runs) continue;
    manager.Run();
    for (HyxCurve* const curve : {free, used}) {
      EXPECT_EQ(manager.ReadImage(curve)->GetContainer(0, HyxQelExplicit), factory);
      ExpectMoved(manager.ReadImage(curve), PointsOf(curve), up);
    }
    // The originals are still there while the manager lives, which makes it possible to compare
    // them above.
    EXPECT_EQ(ObjectsIn(source).size(), 3u);
  }
  // When the manager ends, the free line goes. The used one stays with the point that stands on
  // it.
  EXPECT_EQ(ObjectsIn(source).size(), 2u);
  EXPECT_EQ(ObjectsIn(factory).size(), 2u);
  HyxCloseQelContainer(source);
}

TEST_F(TransformedSets, RefuseWhatCannotBeMovedOrIsNoImage) {
  HyxCurve* const line = factory->CreateLine(HyxMathO, HyxMathPoint(1, 0, 0));
  HyxCurve* const lifted = factory->CreateLine(HyxMathPoint(0, 0, 3), HyxMathPoint(1, 0, 3));
  HyxPoint* const point = factory->CreateCartesianPoint(0, 0, 3);
  const auto misuse = InternalError(HyxTalvexInternalError::InvalidMethodCall);
  Manager manager(up, factory, Manager::Replace, nullptr);
  // Pairs the sentence that is expected with the call that has to cause it. The first rows count
  // on the manager still being empty.
  const std::pair<const char*, std::function<void()>> refusals[] = {
      {"The manager has nothing to work on.", [&] { manager.Run(); }},
      {"There is no object to copy or move.", [&] { manager.Add(nullptr); }},
      {"Line_1 is not what the transformation makes of Line_1.", [&] { manager.Add(line, line); }},
      {"CartesianPoint_3 cannot be the image of Line_1.", [&] { manager.Add(line, point); }},
      {"The transformation of this manager cannot be replaced.", [&] { manager.SetTransformation(quarterTurn); }},
      {"The manager does not know Line_1.", [&] { manager.ComputeImage(line); }},
  };
  for (const auto& [sentence, call] : refusals) {
    SCOPED_TRACE(sentence);
    EXPECT_EQ(Refusal(call), misuse);
    // Makes each call a second time, so a refused call must leave nothing behind that would change
    // the next answer.
    EXPECT_EQ(Caught(call)->GetNLSRequest(), sentence);
  }
  manager.Add(line, lifted);
  HyxCurve* const removed = factory->CreateLine(HyxMathO, HyxMathPoint(0, 1, 0));
  manager.Add(removed);
  // The input goes after it was added. The first run refuses because of it, and the second works
  // with what is left.
  factory->Remove(removed);
  EXPECT_EQ(Refusal([&] { manager.Run(); }), misuse);
  manager.Run();
  EXPECT_EQ(manager.ReadImage(line), lifted);
}

// What uses the whole circumference needs an image that has it.
TEST_F(TransformedSets, AreRefusedOnAnImageThatEndsBeforeThem) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  const auto makePipe = [&](double end) {
    HyxSurface* const pipe = creator.CreateCylinder(HyxMathOIJK, 2, 0, Hyx2PI, 0, 5);
    pipe->SetLimits({pipe->CreateParam(0, 0), pipe->CreateParam(end, 5), HyxVerificationOn});
    return pipe;
  };
  HyxSurface* const pipe = makePipe(Hyx2PI);
  Manager manager({}, factory, Manager::Replace, nullptr);
  manager.Add(pipe, makePipe(3));
  // The line reaches from 1 to 5 along u, but the given image ends at 3.
  manager.Add(creator.CreatePLine(pipe->CreateParam(1, 1), pipe->CreateParam(5, 2), pipe));
  EXPECT_EQ(MessageIdOf([&] { manager.Run(); }), "GeoObIntShortImage");
}

// Such an image closes at another place, or is turned in itself.
TEST_F(TransformedSets, KeepTheirLimitsOnAnImageThatStartsElsewhere) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  const auto makePipe = [&](const HyxMathAxis& axis) { return creator.CreateCylinder(axis, 2, 0, Hyx2PI, 0, 5); };
  const auto makePlane = [&](double angle) {
    const double c = std::cos(angle), s = std::sin(angle);
    // A plane in the same place whose first direction is turned by the angle, so only its
    // parameters differ.
    return creator.CreatePlane({HyxMathO, HyxMathVector(c, s, 0), HyxMathVector(-s, c, 0)});
  };
  HyxSurface* const pipe = makePipe(HyxMathOIJK);
  HyxSurface* const plane = makePlane(0);
  const struct {
    const char* name;
    HyxSurface* support;
    HyxSurface* image;
    double lowU, highU;
    // The identifier of the expected message, where "none" stands for a run that succeeds.
    const char* refusal = "none";
  } rows[] = {
      {"before the new start", pipe, makePipe(quarterTurn * HyxMathOIJK), 0, 3},
      {"behind it", pipe, makePipe(quarterTurn * HyxMathOIJK), 4, 12},
      {"all around", pipe, makePipe(quarterTurn * HyxMathOIJK), 0, 2 * Hyx2PI},
      {"across the new start", pipe, makePipe(quarterTurn * HyxMathOIJK), 1, 5, "GeoObIntShortImage"},
      {"plane after a quarter turn", plane, makePlane(HyxPI / 2), 1, 5},
      {"plane with rounded directions", plane, makePlane(4e-7), 1, 5},
      {"slanted plane", plane, makePlane(0.5), 1, 5, "GeoObIntSlantedImage"},
  };
  for (const auto& [name, support, image, lowU, highU, refusal] : rows)
    for (const auto type : {Manager::SingleDuplicate, Manager::FullDuplicate}) {
      SCOPED_TRACE(name);
      // The sheet has limits of its own in the parameters of the support, which have to be
      // translated into those of the image. At 4e-7, the far end at 5 is off by just 2e-6, below
      // the 1e-5 allowed here.
      HyxSurface* const sheet = creator.CreateOffsetSurface(
          0.5, support, {support->CreateParam(lowU, 1), support->CreateParam(highU, 3), HyxVerificationOn});
      Manager manager({}, factory, type, nullptr);
      manager.Add(support, image);
      manager.Add(sheet);
      EXPECT_EQ(MessageIdOf([&] { manager.Run(); }), refusal);
      // Turns one side into a string, so that the text is compared and not the two addresses.
      if (refusal != std::string("none")) continue;
      // The parameters may begin elsewhere, so the places are compared by their boxes.
      const HyxMathBox box = sheet->GetBoundingBox();
      const HyxMathBox boxOfImage = static_cast<HyxSurface*>(manager.ReadImage(sheet))->GetBoundingBox();
      EXPECT_LT(boxOfImage.Low.DistanceTo(box.Low), 1e-5);
      EXPECT_LT(boxOfImage.High.DistanceTo(box.High), 1e-5);
    }
}

TEST_F(TransformedSets, KeepTheirOrientationOnAnImageThatRunsTheOtherWay) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  const HyxMathPoint end(9, 0, 0);
  // In each pair, both describe the same place, but the line runs backwards and the second
  // direction of the plane is reversed.
  const std::pair<HyxGeometry*, HyxGeometry*> pairs[] = {
      {factory->CreateLine(HyxMathO, end), factory->CreateLine(end, HyxMathO)},
      {creator.CreatePlane(), creator.CreatePlane({HyxMathO, HyxMathI, -HyxMathJ})}};
  for (const auto& [support, image] : pairs) {
    HyxOrientable* const oriented = creator.CreateOrientable(support, 1);
    Manager manager({}, factory, Manager::SingleDuplicate, nullptr);
    manager.Add(support, image);
    manager.Add(oriented);
    manager.Run();
    // The image of the support is reversed, so the sign has to change from 1 to -1 for the whole
    // to point the same way as before.
    EXPECT_EQ(static_cast<HyxOrientable*>(manager.ReadImage(oriented))->GetOrientation(), -1);
  }
}

// A sheet that is bent into a parabolic channel.
class Bend : public HyxMathNonLinearTransformation {
public:
  explicit Bend(int callsLeft = INT_MAX) : _callsLeft(callsLeft) {}
  // Gives a copy with the calls that are left at that moment, and the caller owns it. From then on
  // the two count separately.
  HyxMathNonLinearTransformation* Duplicate() const override { return new Bend(*this); }
  HyxMathPoint Apply(const HyxMathPoint& p) const override {
    // Raises at the call that finds the counter at 0, so a count of 2 allows two calls and stops
    // the third.
    if (_callsLeft-- == 0) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidSurface);
    // Lifts a point by a tenth of the square of its x: the edge at 4 goes up by 1.6, and the
    // middle stays.
    return {p.x, p.y, p.z + p.x * p.x / 10};
  }

private:
  // Mutable, because Apply is const but has to count.
  mutable int _callsLeft;
};

TEST_F(TransformedSets, AreBentWithTheCurvesOnThem) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxGeoFactory* const other = HyxCreateQelContainer();
  HyxPlane* const plane = creator.CreatePlane();
  // The limits keep the sheet finite, so that it has borders to sample.
  plane->SetLimits({plane->CreateParam(-4, -4), plane->CreateParam(4, 4), HyxVerificationOn});
  HyxPCurve* const onPlane = creator.CreatePLine(plane->CreateParam(-1, 0), plane->CreateParam(3, 2), plane);
  HyxCurve* const inSpace = factory->CreateLine(HyxMathO, HyxMathPoint(1, 0, 0));
  const Objects before = ObjectsIn(factory);
  const auto dumps = DumpsOf(before);
  for (HyxGeoFactory* const target : {factory, other}) {
    Manager manager(Bend(), target, nullptr);
    for (HyxGeometry* const object : std::initializer_list<HyxGeometry*>{onPlane, plane, inSpace}) manager.Add(object);
    manager.Run();
    auto* const bentCurve = static_cast<HyxPCurve*>(manager.ReadImage(onPlane));
    // The curve must lie on the very surface that the manager gives for the plane, not on another
    // bent one.
    EXPECT_EQ(bentCurve->GetSurface(), manager.ReadImage(plane));
    for (HyxGeometry* const object : std::initializer_list<HyxGeometry*>{onPlane, plane}) {
      const std::vector<HyxMathPoint> flat = PointsOf(object), bent = PointsOf(manager.ReadImage(object));
      // The same parameters have to lead to the bent place, so each sample can be compared one by
      // one.
      for (size_t i = 0; i < flat.size(); ++i) EXPECT_LT(bent[i].DistanceTo(Bend().Apply(flat[i])), 1e-12);
    }
    // A curve that stands on no bent surface isn't bent. In its own factory it is its own image,
    // and elsewhere it gets a plain copy.
    EXPECT_EQ(manager.ReadImage(inSpace) == inSpace, target == factory);
    ExpectMoved(manager.ReadImage(inSpace), PointsOf(inSpace), {});
  }
  EXPECT_EQ(DumpsOf(before), dumps);
  EXPECT_EQ(ObjectsIn(factory).size(), before.size() + 2);   // the bent plane and the curve on it
  EXPECT_EQ(ObjectsIn(other).size(), 4u);                    // and copies of the plane and the line
  HyxCloseQelContainer(other);
}

// A bent wall stands on a copy of the straight one, which is made after that of its line.
TEST_F(TransformedSets, AreNotBentWhenAListenerRemovesThemMeanwhile) {
  HyxGeoFactory* const other = HyxCreateQelContainer();
  HyxCurve* const line = factory->CreateLine(HyxMathO, HyxMathPoint(1, 0, 0));
  HyxSurface* const wall =
      Creator::GetFactoryProtectedInterface(factory)->CreateTabulatedCylinder(line, HyxMathK, 0, 5);
  Manager manager(Bend(), other, nullptr);
  manager.Add(wall);
  const HyxScopedValue implicitToo(HyxQelDebug::EventsOnImplicit, 1);
  const Listener listener(other, [&](auto...) {
    // The first event in the target removes the source. Later events find it gone and must not
    // remove it again.
    if (!wall->IsNull()) factory->Remove(wall);
  });
  EXPECT_EQ(ErrorOf([&] { manager.Run(); }), "HyxFatalError");
  // What was copied before the source vanished must be taken back.
  EXPECT_TRUE(ObjectsIn(other).empty());
  HyxCloseQelContainer(other);
}

// What stands on a replaced curve gets an image on the simpler one, and all else is shared.
TEST_F(TransformedSets, AreSimplified) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  // An arc of radius 1e5 over an angle of 1e-4 is 10 long, and its end is off the straight line by
  // only about 5e-4.
  HyxCurve* const wavy = creator.CreateCircle(1e5, HyxMathOIJ, 0, 1e-4);
  HyxCurve* const straight = factory->CreateLine(HyxMathPoint(1e5, 0, 0), HyxMathPoint(1e5, 10, 0));
  HyxPoint* const end = creator.CreatePointOnCurve(wavy->GetEndLimit(), wavy);
  HyxCurve* const apart = factory->CreateLine(HyxMathO, HyxMathPoint(0, 0, 1));
  HyxPoint* const onApart = creator.CreatePointOnCurve(apart->GetEndLimit(), apart);
  {
    HyxSimplifyManager manager;
    manager.Add(wavy, straight);
    manager.Add(end);
    manager.Add(onApart);
    manager.Run();
    EXPECT_EQ(static_cast<HyxPointOnCurve*>(manager.ReadImage(end))->GetCurve(), straight);
    EXPECT_EQ(static_cast<HyxPointOnCurve*>(manager.ReadImage(onApart))->GetCurve(), apart);
    // The point still gets an image of its own, although the curve below it is shared.
    EXPECT_NE(manager.ReadImage(onApart), onApart);
  }
  // Five objects were there before, and the two points have got images.
  EXPECT_EQ(ObjectsIn(factory).size(), 7u);
}

// The same curve or surface with three more knots in its first arc. Null for what is no NURBS.
HyxGeometry* WithMoreKnots(HyxIQelObject* object, HyxGeoFactory* factory) {
  const auto newKnots = [](const HyxKnotVector* knots) {
    std::vector<double> values;
    // Places the new knots between the first two distinct ones: for 0 and 10 they would be 2, 3
    // and 6.
    for (const double ratio : {0.2, 0.3, 0.6}) values.push_back(std::lerp(knots->Knots()[0], knots->Knots()[1], ratio));
    return values;
  };
  if (object->IsATypeOf(HyxNurbsCurveType)) {
    const auto* const curve = static_cast<HyxCurve*>(object);
    HyxFrFNurbsMultiForm form(curve, nullptr, factory->GetToleranceObject());
    for (const double knot : newKnots(curve->GetKnotVector())) form.KnotInsertion(knot, 1, 1e-9);
    HyxNurbsCurve* const finer = form.ConvertToNurbsCurve(factory);
    // The new curve takes over the limits, with its own reference for the parameters, so that it
    // covers the same part.
    const HyxCrvLimits limits = curve->GetLimits();
    finer->SetLimits({limits.GetLowParam(), limits.GetHighParam(), finer->GetParamReference()});
    return finer;
  }
  if (object->IsATypeOf(HyxNurbsSurfaceType)) {
    const auto* const surface = static_cast<HyxNurbsSurface*>(object);
    HyxFrFNurbsBipar form(surface, nullptr, factory->GetToleranceObject());
    for (const double knot : newKnots(surface->GetKnotVectorU())) form.KnotInsertionU(knot, 1);
    for (const double knot : newKnots(surface->GetKnotVectorV())) form.KnotInsertionV(knot, 1);
    return form.ConvertToNurbsSurface(factory, HyxParameterizationKept);
  }
  return nullptr;
}

using MakeManager = std::function<std::unique_ptr<HyxCloneManager>(HyxGeoFactory*)>;
// Managers whose images all lie where the originals are. They take the target as an argument, so
// one table serves several tests.
const std::pair<const char*, MakeManager> managersThatStay[] = {
    {"copied", [](auto* factory) { return std::make_unique<HyxCloneManager>(factory, HyxCloneAll, nullptr); }},
    {"moved nowhere, as a copy",
     [](auto* factory) {
       // The checks are off, so that a given image with a different set of knots is taken as it
       // is.
       auto manager = std::make_unique<Manager>(HyxMathTransformation(), factory, Manager::SingleDuplicate, nullptr);
       manager->SetNoCheckInAdd();
       return manager;
     }},
    {"moved nowhere, in place",
     [](auto* factory) {
       auto manager = std::make_unique<Manager>(HyxMathTransformation(), factory, Manager::Replace, nullptr);
       manager->SetNoCheckInAdd();
       return manager;
     }},
    {"simplified", [](auto*) { return std::make_unique<HyxSimplifyManager>(); }},
};

// All kinds, and a point on each curve and surface. Those that aren't limited stand on nothing.
TEST_F(TransformedSets, StayInPlaceOnImagesWithOtherKnots) {
  // Kinds that reach further count as unlimited and are left out.
  constexpr double limited = 1e5;
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory->GetImplicitGeoFactory());
  using Set = std::vector<HyxGeometry*>;
  // Keeps functions and not objects, because each manager needs fresh geometry: one of them moves
  // in place.
  std::vector<std::pair<const char*, std::function<Set()>>> sets;
  for (const CurveKind& kind : CurveKinds()) {
    if (kind.high > limited) continue;
    sets.emplace_back(kind.name, [&] {
      HyxCurve* const curve = kind.make(creator);
      return Set{curve, creator.CreatePointOnCurve({0.8, curve->GetLimits()}, curve)};
    });
  }
  for (const SurfaceKind& kind : SurfaceKinds()) {
    if (kind.limits.highU > limited) continue;
    sets.emplace_back(kind.name, [&] {
      HyxSurface* const surface = kind.make(creator);
      return Set{surface, creator.CreatePointOnSurface({0.8, 0.7, surface->GetLimits()}, surface)};
    });
  }
  // From the other kinds only points are taken, as PointsOf couldn't sample the rest.
  for (const OtherKind& kind : OtherKinds())
    if (std::string(kind.name).find("Point") != std::string::npos)
      sets.emplace_back(kind.name, [&] { return Set{kind.make(creator)}; });

  for (const auto& [way, makeManager] : managersThatStay) {
    for (const auto& [name, makeSet] : sets) {
      SCOPED_TRACE(std::string(name) + ", " + way);
      const Set set = makeSet();
      std::vector<std::vector<HyxMathPoint>> due;
      // Noted before the run, for the sake of the manager that works in place.
      for (const HyxGeometry* const geometry : set) due.push_back(PointsOf(geometry));

      const std::unique_ptr<HyxCloneManager> manager = makeManager(factory);
      // Gives a finer image to whatever is a NURBS among the objects and their supports. The rest
      // gets none and has to follow by itself.
      for (HyxIQelObject* const object : WithSupports(set))
        if (HyxGeometry* const finer = WithMoreKnots(object, factory)) manager->Add(object, finer);
      for (HyxGeometry* const geometry : set) manager->Add(geometry);
      manager->Run();
      for (size_t i = 0; i < set.size(); ++i) ExpectMoved(manager->ReadImage(set[i]), due[i], {});
    }
  }
}

// A point may lie beyond the end of its curve by the resolution, which grows with it.
TEST_F(TransformedSets, AreScaledInALaterRunAsInTheFirst) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxCurve* const wave = Wave.MakeCurve(creator);
  const double end = wave->GetMaxLimits().GetHighParam();
  // Dividing by the length of the first derivative turns a distance into a step of the parameter.
  // The point thus lies 0.8 resolutions beyond the end, and after doubling 1.6.
  const double beyond =
      0.8 * factory->GetToleranceObject().Resolution() / wave->EvalFirstDeriv(wave->CreateParam(end)).Norm();
  HyxPoint* const point = creator.CreatePointOnCurve(wave->CreateParam(end + beyond), wave);
  Manager manager(twice, factory, Manager::SingleDuplicate, nullptr);
  // The curve is scaled in the first run, and the point comes to its finished image in the second.
  for (HyxGeometry* const geometry : std::initializer_list<HyxGeometry*>{wave, point}) {
    manager.Add(geometry);
    manager.Run();
  }
  ExpectMoved(manager.ReadImage(point), PointsOf(point), twice);
}

TEST_F(TransformedSets, AreRefusedOnAnImageThatDoesNotReachTheirPoints) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory->GetImplicitGeoFactory());
  // A linear direction from 0 to the length, so a parameter is the distance from the start.
  const auto along = [](double length) { return Nurbs::Direction{1, {0, length}, {2, 2}}; };
  const auto makeLine = [&](double length) {
    return Nurbs{along(length), {}, {{}, {length, 0, 0}}}.MakeCurve(creator);
  };
  const auto makeSheet = [&](double u, double v) {
    // The corners are listed with v running faster than u.
    return Nurbs{along(u), along(v), {{0, 0, 0}, {0, v, 0}, {u, 0, 0}, {u, v, 0}}}.MakeSurface(creator);
  };
  const auto onLine = [&](HyxGeometry* line, double t) -> HyxPoint* {
    auto& curve = static_cast<HyxCurve&>(*line);
    return creator.CreatePointOnCurve(curve.CreateParam(t), &curve);
  };
  const auto onSheet = [&](HyxGeometry* sheet, double u, double v) -> HyxPoint* {
    auto& surface = static_cast<HyxSurface&>(*sheet);
    return creator.CreatePointOnSurface(surface.CreateParam(u, v), &surface);
  };
  const struct {
    const char* name;
    std::function<HyxGeometry*(double length)> makeSupport;
    std::function<HyxPoint*(HyxGeometry*, double)> makePoint;
  } cases[] = {
      {"on a curve", makeLine, onLine},
      {"along u", [&](double u) { return makeSheet(u, 10); },
       [&](auto* sheet, double u) { return onSheet(sheet, u, 1); }},
      {"along v", [&](double v) { return makeSheet(10, v); },
       [&](auto* sheet, double v) { return onSheet(sheet, 1, v); }},
  };
  for (const auto& [way, makeManager] : managersThatStay) {
    for (const auto& [name, makeSupport, makePoint] : cases) {
      SCOPED_TRACE(testing::Message() << way << ", " << name);
      HyxGeometry* const support = makeSupport(10);
      HyxPoint* const point = makePoint(support, 7);
      HyxPoint* const beyond = makePoint(support, 12);   // which it was before, too
      // Offers an image that is 5 long in place of the support of 10, and answers where the point
      // ends up.
      const auto runWith = [&](HyxPoint* input) {
        const std::unique_ptr<HyxCloneManager> manager = makeManager(factory);
        manager->Add(support, makeSupport(5));
        manager->Add(input);
        manager->Run();
        return static_cast<HyxPoint*>(manager->ReadImage(input))->GetMathPoint();
      };
      const HyxMathPoint places[] = {point->GetMathPoint(), beyond->GetMathPoint()};
      // The point at 7 was on its support, but the image ends at 5. The one at 12 was beyond both,
      // so nothing is lost for it and it is let through.
      EXPECT_EQ(Refusal([&] { runWith(point); }), InputError(HyxTalvexInputError::InvalidInputValueBeetweenR));
      // Matters for the move in place: the refused run must not have shifted the point.
      EXPECT_EQ(point->GetMathPoint().DistanceTo(places[0]), 0);
      EXPECT_EQ(runWith(beyond).DistanceTo(places[1]), 0);
    }
  }
}

}

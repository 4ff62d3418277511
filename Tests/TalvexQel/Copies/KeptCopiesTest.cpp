// What its user has asked for stays in a model, whatever managers have done with it. Nothing else stays for good.
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelMultiCopyPasteTransaction.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Listener.h"
#include <sstream>

namespace {

using Manager = HyxTransfoManager;
using Creator = HyxGeoFactoryProtected;

const HyxMathTransformation up({}, {0, 0, 3}), tooFar({}, {1e9, 0, 0});
// Works by rows: x gets half of y added. So it takes (1, 2, 3) to (1 + 0.5 * 2, 2, 3) = (2, 2, 3),
// which a case below gives as a ready image.
const HyxMathTransformation shear({{{1, 0.5, 0}, {0, 1, 0}, {0, 0, 1}}}, {});
const HyxMathTransformation mirror({{{1, 0, 0}, {0, -1, 0}, {0, 0, 1}}}, {});   // leaves the line as it is

// Throws the written text away. What counts is what saving does to the objects of the model, at
// the moment that a case chooses.
void Save(HyxGeoFactory* factory) {
  std::ostringstream model;
  HyxSaveQelContainer(factory, model);
}

std::vector<HyxIQelObject*> ObjectsIn(HyxGeoFactory* factory) {
  std::vector<HyxIQelObject*> objects;
  for (HyxGeometry* each = factory->Next(nullptr); each; each = factory->Next(each)) objects.push_back(each);
  return objects;
}

// Takes entry 1 of the direct links, which for a point on the line is that line. The object must
// have such a link.
HyxIQelObject* SupportOf(HyxIQelObject* object) {
  HyxListPtrHyxIQelObject links;
  object->GetLinks(links, HyxQelDirectLinks);
  return links[1];
}

// A line with a point on it, in one model, and another model that is empty.
struct Models {
  // A case may close a model itself if it leaves null here, as the one that closes the source
  // does. Then it isn't closed twice.
  ~Models() {
    for (HyxGeoFactory* const factory : {source, target})
      if (factory) HyxCloseQelContainer(factory);
  }

  // Members are initialised in this order, and the line and the point are made in `source`, so it
  // has to stay above them.
  HyxGeoFactory* source = HyxCreateQelContainer();
  HyxGeoFactory* target = HyxCreateQelContainer();
  HyxCurve* const line = source->CreateLine(HyxMathO, HyxMathPoint(10, 0, 0));
  HyxPoint* const point = Creator::GetFactoryProtectedInterface(source)->CreatePointOnCurve(line->CreateParam(2), line);
};

// Every case works on fresh models and states how many objects its user then has in each. The loop
// at the end saves, counts, removes what it has counted, saves again, and expects nothing to be
// left in the implicit factory.
TEST(KeptCopies, StayAndNothingElseDoes) {
  using Paste = HyxQelMultiCopyPasteTransaction;
  const auto run = [](HyxCloneManager& manager, const std::vector<HyxIQelObject*>& inputs) {
    for (HyxIQelObject* const input : inputs) manager.Add(input);
    manager.Run();
  };
  const auto replaceWhileSaving = [&](Models& models, const HyxMathTransformation& move, HyxGeoFactory* target) {
    // The listener is made before the manager and so outlives it: events that come while the
    // manager ends lead to a save too.
    const Listener listener(target, [&](auto...) { Save(target); });
    Manager manager(move, target, Manager::Replace, nullptr);
    run(manager, {models.line, models.point, models.source->CreateCartesianPoint(1, 2, 3)});
  };
  // Shears the line and the point with an extrusion of the line, or with an offset of that, which then is implicit.
  const auto shearWall = [&](Models& models, HyxGeoFactory* target, bool isOffset,
                             std::function<void()> meanwhile = {}) {
    // With an offset, the extrusion goes into the implicit factory and is reached only as a
    // support. So 3 objects are due either way: the line, the point and the wall that was added.
    HyxGeoFactory* const owner = isOffset ? models.source->GetImplicitGeoFactory() : models.source;
    HyxSurface* wall =
        Creator::GetFactoryProtectedInterface(owner)->CreateTabulatedCylinder(models.line, HyxMathK, 0, 5);
    if (isOffset) wall = Creator::GetFactoryProtectedInterface(models.source)->CreateOffsetSurface(1, wall);
    Manager manager(shear, target, Manager::Replace, nullptr);
    run(manager, {models.line, models.point, wall});
    if (meanwhile) meanwhile();
  };
  // Shears the objects, and by the next run their images. In between, a point is put on the image of `getsPoint`.
  const auto shearTwice = [&](Models& models, const std::vector<HyxIQelObject*>& inputs,
                              HyxCurve* getsPoint = nullptr) {
    Manager manager(shear, models.source, Manager::Replace, nullptr);
    run(manager, inputs);
    if (getsPoint) {
      // The point goes on the image and not on the original, so the next run finds its input in
      // use by something that it was not given.
      auto* const image = static_cast<HyxCurve*>(manager.ReadImage(getsPoint));
      Creator::GetFactoryProtectedInterface(models.source)->CreatePointOnCurve(image->CreateParam(1), image);
    }
    std::vector<HyxIQelObject*> images;
    for (HyxIQelObject* const input : inputs) images.push_back(manager.ReadImage(input));
    run(manager, images);
  };
  const struct {
    const char* name;
    std::function<void(Models&)> work;
    size_t inSource, inTarget;   // how many objects the user has in the end
  } cases[] = {
      {"moved into another model, and not asked for",
       [&](Models& models) {
         Manager manager(up, models.target, Manager::Replace, nullptr);
         run(manager, {models.line, models.point});
       },
       0, 2},
      {"moved with an implicit support",
       [&](Models& models) {
         HyxGeoFactory* const implicit = models.source->GetImplicitGeoFactory();
         HyxSurface* const plane = Creator::GetFactoryProtectedInterface(implicit)->CreatePlane();
         HyxCurve* const onPlane = Creator::GetFactoryProtectedInterface(models.source)
                                       ->CreatePLine(plane->CreateParam(0, 1), plane->CreateParam(3, 1), plane);
         Manager manager(up, models.target, Manager::Replace, nullptr);
         // Both are given to the manager, yet 1 object is due in the target: the plane is implicit
         // and not counted. The 2 in the source are the line and the point that this case leaves
         // alone.
         run(manager, {plane, onPlane});
       },
       2, 1},
      {"moved into another model, which is saved at each new object",
       [&](Models& models) { replaceWhileSaving(models, up, models.target); }, 0, 3},
      {"sheared in a model that is saved at each new object",
       [&](Models& models) { replaceWhileSaving(models, shear, models.source); }, 3, 0},
      {"moved into another model, from which one of them is removed at once",
       [&](Models& models) {
         HyxIQelObject* const third = models.source->CreateCartesianPoint(1, 2, 3);
         Manager manager(up, models.target, Manager::Replace, nullptr);
         bool isFirst = true;
         const Listener listener(models.target, [&](auto...) {
           // The flag is cleared before the removal, so an event that came from it could not
           // remove again. The image is asked for while the run is still going on.
           if (std::exchange(isFirst, false)) models.target->Remove(manager.ReadImage(third));
         });
         run(manager, {models.line, models.point, third});
       },
       0, 2},
      {"sheared in a model whose listener moves one and removes another at the first new object",
       [&](Models& models) {
         HyxIQelObject* const third = models.source->CreateCartesianPoint(1, 2, 3);
         Manager manager(shear, models.source, Manager::Replace, nullptr);
         int newObjects = 0;
         const Listener listener(models.source, [&](HyxIQelUnknown* object, auto what) {
           // Events of other sorts are not counted. Each created object is, but the first alone
           // leads to the changes below, so the count can still reach the 3 that is expected after
           // the run.
           if (what != Listener::Created || ++newObjects > 1) return;
           static_cast<HyxPoint*>(manager.ReadImage(third))->ApplyTransformation(up);
           models.source->Remove(static_cast<HyxIQelObject*>(object));   // a point still stands on it
         });
         run(manager, {models.line, models.point, third});
         EXPECT_EQ(newObjects, 3);
       },
       2, 0},
      {"sheared with a wall on it", [&](Models& models) { shearWall(models, models.source, false); }, 3, 0},
      {"sheared into another model with a wall on it", [&](Models& models) { shearWall(models, models.target, false); },
       0, 3},
      {"sheared with the offset of an implicit wall on it",
       [&](Models& models) { shearWall(models, models.source, true); }, 3, 0},
      {"used again before the manager that has sheared it ends",
       [&](Models& models) {
         // The same work without this point ends with 3 objects. Here 5 are due: the new point is
         // one more, and it keeps one that would otherwise go.
         shearWall(models, models.source, false, [&] {
           Creator::GetFactoryProtectedInterface(models.source)
               ->CreatePointOnCurve(models.line->CreateParam(3), models.line);
         });
       },
       5, 0},
      {"sheared, and sheared again by the next run",
       [&](Models& models) { shearTwice(models, {models.source->CreateCartesianPoint(1, 2, 3)}); }, 3, 0},
      {"sheared, and sheared again by the next run, with a point on it",
       [&](Models& models) {
         shearTwice(models, {models.line, models.point});
       },
       2, 0},
      {"sheared circle on which a point is put before it is sheared again",
       [&](Models& models) {
         HyxCurve* const circle = Creator::GetFactoryProtectedInterface(models.source)->CreateCircle(5);
         shearTwice(models, {circle}, circle);
       },
       5, 0},
      {"given as an image, and sheared by the next run",
       [&](Models& models) {
         HyxIQelObject* const given = models.source->CreateCartesianPoint(2, 2, 3);
         Manager manager(shear, models.source, Manager::Replace, nullptr);
         // This pair tells the manager that the image exists already: (2, 2, 3) is where the shear
         // takes (1, 2, 3). Then the image itself becomes an input.
         manager.Add(models.source->CreateCartesianPoint(1, 2, 3), given);
         run(manager, {given});
       },
       5, 0},
      {"moved later than what stands on it",
       [&](Models& models) {
         for (const HyxMathTransformation& move : {up, mirror}) {
           // Made for each move and before its manager, so that the manager ends first. Each round
           // brings a line and a point, and two rounds give the 4 in the target.
           Models others;
           Manager manager(move, models.target, Manager::Replace, nullptr);
           run(manager, {others.point});
           run(manager, {others.line});
         }
       },
       2, 4},
      {"read when its source was removed, though still in use",
       [&](Models& models) {
         HyxCloneManager manager(models.target, HyxCloneAll, nullptr);
         run(manager, {models.line, models.point});
         models.source->Remove(models.line);
         manager.ReadImage(models.line);
         manager.ReadImage(models.point);
       },
       1, 2},
      {"read when its model was closed",
       [&](Models& models) {
         HyxCloneManager manager(models.target, HyxCloneAll, nullptr);
         run(manager, {models.line, models.point});
         // Leaves null, so that neither the destructor of the models nor the count at the end
         // touches the closed model. The images are then asked for by the old addresses of their
         // sources.
         HyxCloseQelContainer(std::exchange(models.source, nullptr));
         manager.ReadImage(models.line);
         manager.ReadImage(models.point);
       },
       0, 2},
      {"support that its user has made explicit, in a copy-paste",
       [&](Models& models) {
         Paste paste;
         Manager manager(mirror, models.target, Manager::SingleDuplicate, nullptr);
         run(manager, {models.point});
         // The manager was asked for the point alone. By this call the copied line becomes the
         // user's own, so it has to survive Clean and makes the second object in the target.
         SupportOf(manager.ReadImage(models.point))->SetExplicit();
         paste.Clean();
       },
       2, 2},
      {"support that another manager of the copy-paste was asked for",
       [&](Models& models) {
         Paste paste;
         Manager first(mirror, models.target, Manager::SingleDuplicate, nullptr);
         run(first, {models.point});
         first.ReadImage(models.point);
         Manager second(mirror, models.target, Manager::SingleDuplicate, nullptr);
         run(second, {models.line});
         // Two objects are due in the target, the point and the line: within one transaction the
         // second manager may not add a third.
         second.ReadImage(models.line);
         paste.Clean();
       },
       2, 2},
      {"pasted by two managers, between which the model is saved",
       [&](Models& models) {
         Paste paste;
         HyxCloneManager first(models.target, HyxCloneAll, nullptr), second(models.target, HyxCloneAll, nullptr);
         run(first, {models.point});
         Save(models.target);
         run(second, {models.line});
         first.ReadImage(models.point);
         second.ReadImage(models.line);
         paste.Clean();
       },
       2, 2},
      {"copy of an implicit object, in a copy-paste",
       [&](Models& models) {
         HyxIQelObject* const implicit = models.source->GetImplicitGeoFactory()->CreateCartesianPoint(1, 2, 3);
         Paste paste;
         HyxCloneManager manager(models.target, HyxCloneAll, nullptr);
         run(manager, {implicit});
         manager.ReadImage(implicit);
         paste.Clean();
       },
       2, 1},
      {"support of a former copy, made explicit after the next run has failed",
       [&](Models& models) {
         Manager manager(up, models.source, Manager::SingleDuplicate, nullptr);
         run(manager, {models.point});
         HyxIQelObject* const copy = manager.ReadImage(models.point);
         // The manager keeps its input, so the next run tries the same point again and is refused.
         // The first copy and its support must not be lost by that: with the original two they
         // make 4.
         manager.SetTransformation(tooFar);
         EXPECT_NE(Refusal([&] { manager.Run(); }).first, "none");
         SupportOf(copy)->SetExplicit();
       },
       4, 0},
      {"saved, removed while in use, and then shared before it is copied",
       [&](Models& models) {
         Save(models.source);
         models.source->Remove(models.line);
         Paste paste;
         HyxCloneManager manager(models.source, HyxCloneSharing, nullptr);
         for (HyxIQelObject* const input : std::initializer_list<HyxIQelObject*>{models.point, models.line}) {
           run(manager, {input});
           manager.ReadImage(input);
         }
         paste.Clean();
       },
       3, 0},
      {"saved, removed, and pasted again without being asked for",
       [&](Models& models) {
         Paste paste;
         HyxCloneManager first(models.target, HyxCloneAll, nullptr), second(models.target, HyxCloneAll, nullptr);
         run(first, {models.line});
         HyxIQelObject* const copy = first.ReadImage(models.line);
         Save(models.target);
         models.target->Remove(copy);
         // Nobody reads this second image, and the first was removed, so the target has to end
         // empty.
         run(second, {models.line});
         paste.Clean();
       },
       2, 0},
  };
  for (const auto& [name, work, inSource, inTarget] : cases) {
    SCOPED_TRACE(name);
    Models models;
    work(models);
    for (const auto& [factory, due] : {std::pair(models.source, inSource), std::pair(models.target, inTarget)}) {
      if (!factory) continue;
      // What is due is what remains after a save, not what a manager has left for the moment.
      Save(factory);
      const std::vector<HyxIQelObject*> kept = ObjectsIn(factory);
      EXPECT_EQ(kept.size(), due);
      for (HyxIQelObject* const object : kept) factory->Remove(object);
      Save(factory);
      // Supports that the managers made are expected to be gone once the user's objects are
      // removed and the model is saved again.
      EXPECT_EQ(ObjectsIn(factory->GetImplicitGeoFactory()).size(), 0u);
    }
  }
}

}

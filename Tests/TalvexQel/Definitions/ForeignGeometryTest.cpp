// Geometry that an application defines, beside what Kinds.cpp has all kinds do.
#include "HyxForeignDebugSurfaceData.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamVersion.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "TalvexQel/ForeignData.h"
#include "TalvexQel/Listener.h"
#include "TalvexQel/StateOf.h"
#include "TalvexQel/WholeModel.h"

namespace {

using Creator = HyxGeoFactoryProtected;

// Fixture for geometry whose shape comes from data objects that an application supplies; creator
// makes the geometry on them.
struct Foreign : WithFactory {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

// Vectors are compared with this too, added to the origin first.
bool IsAt(const HyxMathPoint& point, const HyxMathPoint& expected) { return point.DistanceTo(expected) < 1e-12; }

// Foreign geometry, and whatever can be defined on it.
void MakeOnForeignGeometry(HyxGeoFactory* factory) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  constexpr double knots[] = {0, 1, 4};
  HyxCurve* const curve = creator.CreateForeignCurve(new CubicData);
  // Two arcs with a border at 1, beside the curve with the default knots above.
  HyxCurve* const bent = creator.CreateForeignCurve(new CubicData(HyxKnotVector(/*isPeriodic=*/0, 3, knots, 2)));
  HyxSurface* const surface = creator.CreateForeignSurface(new SaddleData);
  HyxPCurve* const onSurface = creator.CreateForeignPCurve(new ParabolaOnSurfaceData, surface);
  HyxMathTransformation shift({}, {0, 0, 3});
  // A procedural curve on a foreign one, used below as a base in its turn.
  HyxCurve* const shifted = creator.CreateProcCurve(new HyxProcLinearTransfoDef(bent, shift));

  creator.CreatePointOnCurve(bent->CreateParam(2), bent);
  creator.CreatePointOnSurface(surface->CreateParam(3, 1), surface);
  creator.CreateSimCurve(curve);
  creator.CreateMergedCurve(curve, shifted);
  creator.CreateOrientable(curve, -1);
  creator.CreateTabulatedCylinder(bent, HyxMathK, 0, 1);
  creator.CreateRevolutionSurface(curve, {{0, -5, 0}, HyxMathJ, HyxMathK, HyxMathI}, 0, 1);
  creator.CreateRuledSurfaceBasic(bent, 0, 0, shifted, 1, 1);
  creator.CreateOffsetSurface(0.1, surface);
  creator.CreateLinearTransfoSurface(shift, surface);
  creator.CreateProcSurface(new HyxProcSurfaceLinear2D(surface, {}, surface->GetLimits()));
  creator.CreatePLine(surface->CreateParam(1, 1), surface->CreateParam(5, 2), surface);
  creator.CreatePCircle(0.5, surface->CreateParam(2, 1), 0, Hyx2PI, surface);
  creator.CreatePParabola({{2, 1}}, 0.5, surface);
  creator.CreateTrimmedPCurve(surface, onSurface, {1, 2, onSurface->GetParamReference()});
}

// Asking for the one after null gives the first, and null comes after the last. The walk goes
// through the implicit factory, and the tests below take a null answer to its first step as proof
// that nothing is left in the model.
std::vector<HyxGeometry*> AllOf(HyxGeoFactory* factory) {
  std::vector<HyxGeometry*> all;
  for (HyxGeometry* next = nullptr; (next = factory->GetImplicitGeoFactory()->Next(next));) all.push_back(next);
  return all;
}

}

// Data and control pass through three processes. The first makes the model and saves it, the
// second loads and saves it again without knowing the data classes, and this one loads what the
// second wrote and compares it with a model made afresh.
TEST(ForeignModel, PassesThroughAProgramThatDoesntKnowItsClasses) {
  const SharedFolder folder;
  const int versions[] = {1003, HyxQelStreamVersionOfNQelSaved()};
  // The name depends on the version alone, so the second process overwrites what the first one
  // wrote.
  const auto fileOf = [&](int version) { return folder.In("Foreign" + std::to_string(version)); };
  const auto saveAll = [&](Model& model, int version) {
    const Bytes bytes = Save(model, version);
    std::ofstream(fileOf(version), std::ios::binary)
        .write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
  };
  const auto load = [&](Model& model, int version) {
    std::ifstream file(fileOf(version), std::ios::binary);
    Bytes bytes(std::istreambuf_iterator<char>(file), {});
    const HyxKept<HyxError> error = Load(model, bytes);
    // An assertion in a lambda leaves only the lambda; the caller goes on.
    ASSERT_FALSE(error) << error->GetNLSMessage().CastToCharPtr();
  };
  InNewProcess({}, [&] {
    Model model;
    MakeOnForeignGeometry(model.factory);
    for (const int version : versions) saveAll(model, version);
  });
  InNewProcess({}, [&] {   // nothing has named the classes in this process
    const Capture warnings(HyxQelOutput::GetYbo());
    for (const int version : versions) {
      SCOPED_TRACE(version);
      Model model;
      load(model, version);
      for (const HyxGeometry* geometry : AllOf(model.factory)) {
        DefinitionOf(*geometry);
        // Definitions can be read without the data, but values can't: each evaluation has to end
        // in this error, not in a crash or an invented value.
        EXPECT_EQ(Refusal([&] { ValuesOf(*geometry); }), InternalError(HyxTalvexInternalError::UnsetObject))
            << geometry->IsQelKb()->IsA();
      }
      // Written back from a model whose data nobody could interpret, so the bytes have to have
      // been carried along.
      saveAll(model, version);
    }
  });

  // A creator is what makes a data object for a stored class, so each of the three must have one
  // before the files are loaded.
  for (const HyxQelAttrId* id : {CubicData::GetId(), ParabolaOnSurfaceData::GetId(), SaddleData::GetId()})
    EXPECT_TRUE(id->GetCreator());
  Model model;
  MakeOnForeignGeometry(model.factory);
  const std::vector<HyxGeometry*> made = AllOf(model.factory);
  for (const int version : versions) {
    SCOPED_TRACE(version);
    Model loaded;
    load(loaded, version);
    const std::vector<HyxGeometry*> all = AllOf(loaded.factory);
    // The loop indexes both lists by the same i, so unequal sizes have to end the test here.
    ASSERT_EQ(all.size(), made.size());
    for (size_t i = 0; i < all.size(); ++i) {
      EXPECT_EQ(DefinitionOf(*all[i]), DefinitionOf(*made[i]));
      EXPECT_EQ(ValuesOf(*all[i]), ValuesOf(*made[i]));
    }
  }
}

TEST_F(Foreign, DataThatIsRefusedStaysItsMakers) {
  struct Unlimited : CubicData {
    // Limits that hold nothing at all.
    void GetMaxLimits(HyxCrvLimits& limits) const override { limits.SetToEmpty(); }
  };
  struct WithoutLength : CubicData {
    // Not empty, but from 3 to 3 and so without length, which has an error of its own.
    void GetMaxLimits(HyxCrvLimits& limits) const override { limits = {3, 3, GetParamReference()}; }
  };
  struct Endless : CubicData {
    // 1e9 is a finite end, but it lies beyond the range of the model. Ends at infinity itself are
    // accepted in a later test.
    void GetMaxLimits(HyxCrvLimits& limits) const override { limits = {0, 1e9, GetParamReference()}; }
  };
  using Input = HyxTalvexInputError;
  // They lie on the stack, so it would show if a refused creation deleted one.
  Unlimited unlimited;
  WithoutLength withoutLength;
  Endless endless;
  ParabolaOnSurfaceData onSurface;
  EXPECT_EQ(Refusal([&] { creator.CreateForeignCurve(nullptr); }), InputError(Input::InvalidPointer));
  EXPECT_EQ(Refusal([&] { creator.CreateForeignCurve(&unlimited); }), InputError(Input::InvalidInputObjectIsEmpty));
  EXPECT_EQ(Refusal([&] { creator.CreateForeignCurve(&withoutLength); }), InputError(Input::BadOrder));
  EXPECT_EQ(Refusal([&] { creator.CreateForeignCurve(&endless); }),
            InputError(Input::InvalidInputObjectNotInInfiniteBox));
  EXPECT_EQ(Refusal([&] { creator.CreateForeignPCurve(&onSurface, nullptr); }), InputError(Input::InvalidPointer));
  // A refused object mustn't remember a geometry; otherwise its maker couldn't use it again.
  for (const HyxForeignGeometryData* data :
       std::initializer_list<const HyxForeignGeometryData*>{&unlimited, &withoutLength, &endless, &onSurface})
    EXPECT_EQ(data->GetInterface(), nullptr);
  // Nothing half made may stay in the model.
  EXPECT_EQ(factory->GetImplicitGeoFactory()->Next(nullptr), nullptr);

  // One geometry has one data, and the other way round.
  auto* const data = new CubicData;
  HyxCurve* const curve = creator.CreateForeignCurve(data);
  CubicData another;
  const auto taken = InputError(Input::InvalidInputObjectCannotBelongToSeveralObjects);
  // The same data can't serve a second curve, and below, a curve that has data takes no second
  // one.
  EXPECT_EQ(Refusal([&] { creator.CreateForeignCurve(data); }), taken);
  EXPECT_EQ(Refusal([&] { curve->PutAttribute(&another); }), taken);
}

// Here the data itself objects at the moment of being attached, later than the checks of its
// limits. Creation and PutAttribute both have to undo what they have done and leave the object to
// its owner.
TEST_F(Foreign, DataThatCantBePutOnItsGeometryStaysItsMakers) {
  struct Reluctant : CubicData {
    void PutObject(HyxIQelObject* object) override {
      if (!isReady) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInput, "Data");
      CubicData::PutObject(object);
    }
    bool isReady = false;
  };
  // Owned by the test throughout the failures, so a creation that deleted it would lead to a
  // double deletion.
  auto data = std::make_unique<Reluctant>();
  EXPECT_TRUE(Caught([&] { creator.CreateForeignCurve(data.get()); }));
  EXPECT_EQ(factory->GetImplicitGeoFactory()->Next(nullptr), nullptr);

  HyxCurve* const bare = creator.CreateForeignCurve(new CubicData);
  // A curve without data, so that PutAttribute isn't refused for a data object already there.
  bare->ReleaseAttribute(bare->GetAttribute(CubicData::GetId()));
  EXPECT_TRUE(Caught([&] { bare->PutAttribute(data.get()); }));
  EXPECT_EQ(bare->GetAttribute(CubicData::GetId()), nullptr);

  // The same object is now accepted, which shows that the two failures left no trace in it.
  data->isReady = true;
  HyxCurve* const curve = creator.CreateForeignCurve(data.get());
  // The curve owns the data from here on, so the test gives up its pointer without deleting it.
  EXPECT_EQ(curve->GetAttribute(CubicData::GetId()), data.release());
  EXPECT_TRUE(IsAt(curve->EvalPoint(curve->CreateParam(2)), CubicData::At(2)));
}

TEST_F(Foreign, DataMaySaveTheModelWhenItIsPutOnItsGeometry) {
  // Saves the whole model from within the creation, after the data has been attached but before
  // the creating call returns.
  struct Saving : CubicData {
    void PutObject(HyxIQelObject* object) override {
      CubicData::PutObject(object);
      HyxQelStream stream;
      HyxQelDebug::HyxSaveQelContainer(object->GetContainer(/*throwIfNone=*/1, HyxQelExplicit), stream);
    }
  };
  Creator& implicit = *Creator::GetFactoryProtectedInterface(factory->GetImplicitGeoFactory());
  // Implicit geometry that nothing uses is dropped by a save. This curve must outlive the save
  // that its own creation causes, although nothing can use it yet.
  const HyxKept<HyxCurve> preview = HyxKeep(implicit.CreateForeignCurve(new Saving));
  EXPECT_FALSE(preview->IsNull());
  HyxCurve* const curve = creator.CreateForeignCurve(new Saving);
  EXPECT_TRUE(curve->IsExplicit());
  // The creation of the second curve has saved the model again, and by then the first one is fair
  // game.
  EXPECT_TRUE(preview->IsNull()) << "though nothing uses it, and the model has been saved since";
}

// Each notification saves the model at once. If a geometry were announced before its data was
// attached, the saved copy couldn't give the same values.
TEST_F(Foreign, GeometryIsHeardOfWithItsData) {
  std::vector<Bytes> saves;
  const Listener listener(factory, [&](HyxIQelUnknown*, Listener::Notification) {
    HyxQelStream stream;
    HyxQelDebug::HyxSaveQelContainer(factory, stream);
    saves.push_back(BytesIn(stream));
  });
  HyxSurface* const surface = creator.CreateForeignSurface(new SaddleData);
  const HyxGeometry* const made[] = {surface, creator.CreateForeignPCurve(new ParabolaOnSurfaceData, surface),
                                     creator.CreateForeignCurve(new CubicData)};
  // One notification for each creation; the loop relies on it to pair saves with geometry.
  ASSERT_EQ(saves.size(), std::size(made));
  for (size_t i = 0; i < saves.size(); ++i) {
    SCOPED_TRACE(made[i]->IsA());
    Model loaded;
    ASSERT_FALSE(Load(loaded, saves[i]));
    // At the time of a save the geometry just announced is the latest in the model, so it comes
    // last in the loaded one.
    EXPECT_EQ(ValuesOf(*AllOf(loaded.factory).back()), ValuesOf(*made[i]));
  }
}

// A listener may raise an error, remove the new curve, or build on it and then raise. In each case
// the creation has to fail, and the data must come back free.
TEST_F(Foreign, DataStaysItsMakersWhenAListenerSpoilsTheCreation) {
  const struct {
    const char* name;
    std::function<void(HyxGeometry&)> spoil;
  } cases[] = {
      {"refuses it", [](HyxGeometry&) { HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInput, "Data"); }},
      {"removes it", [&](HyxGeometry& curve) { factory->Remove(&curve); }},
      {"puts a point on it, and refuses it", [&](HyxGeometry& geometry) {
         auto& curve = static_cast<HyxCurve&>(geometry);
         // The point refers to the curve, so undoing the creation also has to cope with something
         // that depends on it.
         creator.CreatePointOnCurve(curve.CreateParam(2), &curve);
         HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInput, "Data");
       }}};
  // The three cases share this object, so whatever one of them left behind would disturb the next.
  CubicData data;   // on the stack, so that it would show if somebody deleted it
  for (const auto& [name, spoil] : cases) {
    SCOPED_TRACE(name);
    const Listener listener(factory, [&](HyxIQelUnknown* object, Listener::Notification what) {
      auto& geometry = static_cast<HyxGeometry&>(*object);
      // The check of the type keeps the point made in the third case from setting off spoil again.
      if (what == Listener::Created && geometry.IsATypeOf(HyxCurveType)) spoil(geometry);
    });
    EXPECT_TRUE(Caught([&] { creator.CreateForeignCurve(&data); }));
    EXPECT_EQ(data.GetInterface(), nullptr);
    // Neither a link to the removed curve nor a counted reference may remain.
    EXPECT_EQ(data.GetNbAttrRef(), 0u);
  }
}

TEST_F(Foreign, DataOutlivesItsGeometryWhereSomebodyHoldsIt) {
  auto* const data = new CubicData;
  // A reference of the test's own, which keeps the data alive beyond the removal of its curve.
  data->AddAttrRef();
  HyxCurve* const curve = creator.CreateForeignCurve(data);
  EXPECT_EQ(data->GetInterface(), curve);
  // The identifier of the base class finds the data as well as that of its own class.
  EXPECT_EQ(curve->GetAttribute(HyxForeignGeometryData::GetId()), data);
  const HyxKept<HyxCurve> kept = HyxKeep(curve);
  factory->Remove(curve);
  // The data has survived, but it mustn't point to a curve that has left the model.
  EXPECT_EQ(data->GetInterface(), nullptr);
  data->ReleaseAttrRef();

  HyxCurve* const bare = creator.CreateForeignCurve(new CubicData);
  bare->ReleaseAttribute(bare->GetAttribute(CubicData::GetId()));
  // The limits can still be asked without data, but evaluating is refused until new data is
  // attached below.
  EXPECT_EQ(Refusal([&] { bare->EvalPoint(bare->GetStartLimit()); }),
            InternalError(HyxTalvexInternalError::UnsetObject));
  bare->PutAttribute(new CubicData);
  EXPECT_TRUE(IsAt(bare->EvalPoint(bare->CreateParam(2)), CubicData::At(2)));
}

TEST_F(Foreign, GeometryWithoutEndReachesThroughTheModel) {
  struct Endless : CubicData {
    void GetMaxLimits(HyxCrvLimits& limits) const override {
      // Asks for the infinity of the model on each call. A number stored once would no longer fit
      // after a change of scale.
      limits = {-GetInfinite(), GetInfinite(), GetParamReference()};
    }
  };
  HyxCurve* const curve = creator.CreateForeignCurve(new Endless);
  EXPECT_EQ(curve->GetLimits().GetHighParam(), factory->GetInfinite());
  // The scale changes after the curve was made, so its end has to follow the factory's new
  // infinity.
  HyxQelContainer::GetContainer(factory, HyxQelImplicit)->AdaptScale(1e6);
  EXPECT_EQ(curve->GetLimits().GetHighParam(), factory->GetInfinite());
}

// All that is moved in place keeps its data until nothing can fail any more.
TEST_F(Foreign, AMoveThatFailsLeavesTheDataAsItWas) {
  HyxCurve* const curve = creator.CreateForeignCurve(new CubicData);
  HyxQelAttribute* const data = curve->GetAttribute(CubicData::GetId());
  // Far out already, so the large move below takes it out of the model and makes the whole run
  // fail.
  HyxPoint* const farPoint = factory->CreateCartesianPoint(9e5, 0, 0);
  // The curve is added before the point, so that it may have been dealt with when the failure
  // comes.
  const auto moveBy = [&](double distance) {
    HyxTransfoManager manager({{}, {distance, 0, 0}}, factory, HyxTransfoManager::Replace, nullptr);
    manager.Add(curve);
    manager.Add(farPoint);
    manager.Run();
  };
  EXPECT_TRUE(Caught([&] { moveBy(5e7); }));
  // It must be the same object, not an equal copy put back in its place.
  EXPECT_EQ(curve->GetAttribute(CubicData::GetId()), data);
  EXPECT_TRUE(IsAt(curve->EvalPoint(curve->CreateParam(2)), CubicData::At(2)));
  // A move that fits works afterwards, so the failed one hasn't blocked the curve.
  moveBy(1);
  EXPECT_TRUE(IsAt(curve->EvalPoint(curve->CreateParam(2)), CubicData::At(2) + HyxMathI));
}

// The move is tried with 0, 1, 2 and more answers allowed until it succeeds. That makes it fail at
// each request for the limits in turn, and after each failure nothing at all may have moved.
TEST_F(Foreign, NothingMovesWhenMovedDataCantTellItsLimits) {
  // Static, since a local class can't use the ordinary variables of the function around it. It is
  // also shared by the clones that the move makes.
  static int answersLeft;
  struct Fragile : CubicData {
    void GetMaxLimits(HyxCrvLimits& limits) const override {
      if (answersLeft-- <= 0) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInput, "Data");
      CubicData::GetMaxLimits(limits);
    }
    // Without this the clone would be no Fragile, and would never fail.
    HyxForeignGeometryData* Clone(HyxCloneManager&) const override { return new Fragile(*this); }
  };
  // Enough for the creation; the number is cut down only while the manager runs.
  answersLeft = 100;
  HyxPoint* const first = factory->CreateCartesianPoint(0, 0, 0);
  HyxCurve* const curve = creator.CreateForeignCurve(new Fragile);
  HyxPoint* const last = factory->CreateCartesianPoint(0, 0, 0);
  bool hasMoved = false;
  for (int answers = 0; !hasMoved; ++answers) {
    SCOPED_TRACE(answers);
    HyxTransfoManager manager({{}, {1, 0, 0}}, factory, HyxTransfoManager::Replace, nullptr);
    // Points before and after the curve, so a move that stopped in the middle would show in one of
    // them.
    for (HyxGeometry* geometry : std::initializer_list<HyxGeometry*>{first, curve, last}) manager.Add(geometry);
    answersLeft = answers;
    hasMoved = !Caught([&] { manager.Run(); });
    // Refilled before the checks, since they evaluate the curve and might ask for its limits.
    answersLeft = 100;
    // hasMoved becomes 0 or 1, so the same checks expect the old place after a failure and one
    // unit along x after a success.
    const HyxMathVector way(hasMoved, 0, 0);
    for (const HyxPoint* point : {first, last}) EXPECT_TRUE(IsAt(point->GetMathPoint(), HyxMathO + way));
    EXPECT_TRUE(IsAt(curve->EvalPoint(curve->CreateParam(2)), CubicData::At(2) + way));
  }
}

TEST_F(Foreign, DataMayComputeItsValuesItself) {
  // The override changes the point and the first derivative. The point is shifted by one unit from
  // where the equations have it, so a result that came from the equations would be noticed.
  struct Curve : CubicData {
    using CubicData::Eval;
    void Eval(const HyxCrvParam& position, const HyxCrvEvalCommand& command, HyxCrvEvalLocal& result) const override {
      const double t = position.GetLocalParam();
      if (command.IsSetToEvalPoint()) result.SetPoint(At(t) + HyxMathI);   // not where the equations are
      // At t = 2 this is (1, 1, 0.6), the value expected below.
      if (command.IsSetToEvalFirstDeriv()) result.SetFirstDeriv({1, t / 2, 3 * t * t / 20});
    }
  };
  struct Surface : SaddleData {
    void EvalLocal(const HyxSurParam& position, const HyxSurEvalCommand& command,
                   HyxSurEvalLocal& result) const override {
      const double u = position.GetParamU(), v = position.GetParamV();
      if (command.IsSetToEvalPoint()) result.SetPoint(At(u, v) + HyxMathI);
      if (command.IsSetToEvalFirstDeriv()) result.SetFirstDerivU({1, 0, u * v / 5});
      if (command.IsSetToEvalFirstDeriv()) result.SetFirstDerivV({0, 1, u * u / 10});
    }
  };
  const HyxCurve* const curve = creator.CreateForeignCurve(new Curve);
  EXPECT_TRUE(IsAt(curve->EvalPoint(curve->CreateParam(2)), CubicData::At(2) + HyxMathI));
  EXPECT_TRUE(IsAt(HyxMathO + curve->EvalFirstDeriv(curve->CreateParam(2)), {1, 1, 0.6}));

  auto* const data = new Surface;
  const HyxSurface* const surface = creator.CreateForeignSurface(data);
  const HyxSurParam position = surface->CreateParam(3, 1);
  HyxMathPoint point;
  // The data is asked directly and by way of the surface; both have to use the override.
  data->EvalPoint(position, point);
  for (const HyxMathPoint& found : {point, surface->EvalPoint(position)})
    EXPECT_TRUE(IsAt(found, SaddleData::At(3, 1) + HyxMathI));
  // At (3, 1) the derivatives are (1, 0, 0.6) and (0, 1, 0.9), and their cross product is (-0.6,
  // -0.9, 1), here brought to unit length.
  EXPECT_TRUE(IsAt(HyxMathO + surface->EvalNormal(position), HyxMathO + HyxMathDirection(-0.6, -0.9, 1)));
}

// The answers that an application's data may give in place of those of the geometry.
TEST_F(Foreign, DataMayMakeAnotherImageAndAnotherOffset) {
  struct Flat : SaddleData {
    HyxForeignGeometryData* Clone(HyxCloneManager&) const override { return new Flat(*this); }
    // Returns a plane in place of a moved saddle, so the type of the image shows whether this
    // answer was used.
    HyxGeometry* CloneAndMove3D(HyxTransfoManager& manager) const override {
      return Creator::GetFactoryProtectedInterface(manager.GetFactory())->CreatePlane();
    }
    HyxSurface* CreateOffset(HyxGeoFactory* factory, double offset, const HyxSurLimits&,
                             HyxMathTransformation2D*&) const override {
      return Creator::GetFactoryProtectedInterface(factory)->CreatePlane(HyxMathK, -offset);
    }
  };
  HyxSurface* const surface = creator.CreateForeignSurface(new Flat);
  // A duplicating move, unlike the replacing ones above, so the image may be another object of
  // another type.
  HyxTransfoManager manager({{}, {1, 0, 0}}, factory, HyxTransfoManager::FullDuplicate, nullptr);
  manager.Add(surface);
  manager.Run();
  EXPECT_TRUE(manager.ReadImage(surface)->IsATypeOf(HyxPlaneType));
  HyxMathTransformation2D* map;
  EXPECT_TRUE(surface->CreateOffset(factory, 2, surface->GetLimits(), map)->IsATypeOf(HyxPlaneType));
}

namespace {

struct Sample : HyxForeignDebugSurfaceData {
  Sample(const int codes[3], const double limits[4]) : HyxForeignDebugSurfaceData(codes, limits) {}
};

}

// With these codes the surface behaves as x = u, y = v, z = u * u: at (0.5, 0.25) the height is
// 0.25, its slope along u is 2 * 0.5 = 1 and along v it is 0.
TEST_F(Foreign, TheSampleSurfaceIsEvaluatedExtendedAndStored) {
  constexpr int codes[] = {0, 1, 3};
  constexpr double limits[] = {0, 0, 1, 1};
  auto* const data = new Sample(codes, limits);
  EXPECT_EQ(data->MustStreamForStreamCompact(), 1);
  HyxSurface* const surface = creator.CreateForeignSurface(data);
  const HyxSurParam at = surface->CreateParam(0.5, 0.25);
  HyxMathPoint point;
  HyxMathVector du, dv;
  data->EvalPoint(at, point);
  data->EvalFirstDeriv(at, du, dv);
  EXPECT_TRUE(IsAt(point, {0.5, 0.25, 0.25}));
  EXPECT_TRUE(IsAt(HyxMathO + du, {1, 0, 1}));
  EXPECT_TRUE(IsAt(HyxMathO + dv, {0, 1, 0}));
  // Searching a parameter isn't offered by this data, and it says so by an error instead of an
  // answer.
  EXPECT_EQ(Refusal([&] {
              HyxSurParam found;
              data->GetParam(point, found);
            }),
            InternalError(HyxTalvexInternalError::InvalidMethodCall));

  HyxCurve* const iso = data->ExtractIsoParametricCurve(HyxIsoU, at, factory);
  // The curve holds u at 0.5, so it ends at v = 1 with the height 0.25.
  EXPECT_TRUE(IsAt(iso->EvalPoint(iso->GetEndLimit()), HyxMathPoint(0.5, 1, 0.25)));

  // The sign chooses the side: -0.5 lowers the low end of u from 0, and 2 raises the high end of v
  // from 1 to 3.
  EXPECT_TRUE(data->Extrapolate({-0.5, 2}, nullptr));
  double bounds[4];
  surface->GetMaxLimits().GetExtremities(bounds[0], bounds[1], bounds[2], bounds[3]);
  EXPECT_EQ(std::vector<double>(bounds, bounds + 4), std::vector<double>({-0.5, 0, 1, 3}));

  HyxQelStream stream;
  data->Stream(stream);
  // A fixed size, so whatever changes the record has to change this count.
  EXPECT_EQ(stream.GetLength(), 4 * sizeof(int) + 8 * sizeof(double));
  // Back to the start, since the same stream is read next.
  stream.Reset();
  // Made from the identifier alone, as on loading, so it has no values until it has read the
  // stream.
  const std::unique_ptr<HyxForeignGeometryData> read(
      static_cast<HyxForeignGeometryData*>(HyxQelAttribute::CreateAttribute(HyxForeignDebugSurfaceData::GetId())));
  read->UnStream(stream);
  HyxQelStream again;
  read->Stream(again);
  EXPECT_EQ(again.GetLength(), stream.GetLength());
}

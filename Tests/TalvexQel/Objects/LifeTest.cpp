// Geometry that stands on other geometry, as it is created, changed and removed: what listeners hear and may do, and
// long chains.
#include "HyxProcSurfaceDef.h"
#include "HyxQelContainer.h"
#include "HyxQelVersionDefinition.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Definitions.h"
#include "TalvexQel/DumpOf.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Listener.h"
#include "TalvexQel/Mappings.h"
#include "TalvexQel/Nurbs.h"

namespace {

const auto objection = InputError(HyxTalvexInputError::InvalidSurface);
[[noreturn]] void Object() { HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidSurface); }

// Hears of every object that is about to go, implicit ones too.
class RemovalListener : public HyxQelEventRemoveComponent {
public:
  RemovalListener(HyxGeoFactory* factory, std::function<void(HyxIQelUnknown*)> handler)
      : HyxQelEventRemoveComponent(factory->GetImplicitGeoFactory(), HyxGeometryType), _handler(std::move(handler)) {}
  void ComponentLife(HyxIQelUnknown* object) override { _handler(object); }

private:
  std::function<void(HyxIQelUnknown*)> _handler;
};

class Life : public WithFactory {
protected:
  HyxPCurve* LineOn(HyxSurface* surface) {
    return creator.CreatePLine(surface->CreateParam(0, 0), surface->CreateParam(1, 1), surface);
  }
  // Along u, from one limit to the other.
  HyxPLine* LineAlong(HyxSurface* surface, double v) {
    double lowU, lowV, highU, highV;
    surface->GetLimits().GetExtremities(lowU, lowV, highU, highV);
    return creator.CreatePLine(surface->CreateParam(lowU, v), surface->CreateParam(highU, v), surface);
  }
  HyxSurface* Extrusion(HyxCurve* profile) { return creator.CreateTabulatedCylinder(profile, HyxMathK, 0, 2); }
  static unsigned ReferencesOn(const HyxGeometry* geometry) { return geometry->GetUseCount(HyxQelInternalReferences); }
  // For an extrusion of the circle this follows the radius: Hyx2PI at radius 1, 2 * Hyx2PI at
  // radius 2. So it shows whether a surface has taken over a change of its profile.
  static double LengthInU(const HyxSurface* surface) { return surface->GetMaxLimits().GetEndParam().GetParamU(); }

  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  // Made with creator, so it has to be declared after it: members are initialised in the order of
  // their declaration.
  HyxCircle* const circle = creator.CreateCircle(1);
};

TEST_F(Life, EveryStreamTypeHasAnEmptyFormThatCanBeAskedAndRemoved) {
  HyxQelContainer* const container = HyxQelContainer::GetContainer(factory, HyxQelImplicit);
  // A load and a copy begin with them, also where the resolution is as coarse as it may be.
  creator.SetModelSizeAndResolution(1e11, /*useCurrentResolution=*/false, /*factor=*/1e-8);
  for (short type = HyxStreamedType::RootContainer + 1; type <= HyxStreamedType::Last; ++type) {
    HyxQelVersionDefinition::Creator create;
    if (!HyxQelVersionDefinition::GetCurrent()->GetConstructor(type, create)) continue;
    SCOPED_TRACE(type);
    auto* const empty = static_cast<HyxGeometry*>(create(container));
    container->Add(empty->IsQelKb(), 1);
    EXPECT_EQ(empty->IsQelKb()->GetType(), type);

    // An empty form may refuse these questions, and Caught takes the error. What counts is that
    // the program survives them and that the object can still be removed at the end.
    Caught([&] { DumpOf(*empty); });   // whatever they answer or raise
    Caught([&] { empty->GetBoundingBox(); });
    Caught([&] { empty->IsQelKb()->GetDynamicMemoryBytes(); });
    if (const HyxKept<HyxCurve> curve{HyxQuery<HyxCurve>(empty)}) {
      Caught([&] { curve->EvalThirdDeriv(curve->GetEndLimit()); });
      Caught([&] { curve->IsClosed(); });
    }
    if (const HyxKept<HyxSurface> surface{HyxQuery<HyxSurface>(empty)}) {
      Caught([&] { surface->EvalNormal(surface->GetEndLimit()); });
      Caught([&] { surface->IsClosedU(); });
    }
    factory->Remove(empty);
  }
}

TEST_F(Life, ACreationThatAListenerUndoesOrObjectsToRaisesAndLeavesNothing) {
  // In the first round the listener removes the new extrusion while its creation is still running,
  // in the second it raises. Either way Extrusion has to raise, and the circle must have lost the
  // reference of the surface that didn't come about.
  for (const bool objects : {false, true}) {
    const Listener listener(factory, [&](HyxIQelUnknown* object, int what) {
      if (what != Listener::Created) return;
      if (objects) Object();
      factory->Remove(static_cast<HyxGeometry*>(object));
    });
    EXPECT_TRUE(Caught([&] { Extrusion(circle); }));
    EXPECT_EQ(ReferencesOn(circle), 0u);
  }
}

TEST_F(Life, EachHearsOfAChangeOnceAndBeforeItsSupportsHoweverManyWaysLeadToIt) {
  std::vector<HyxIQelUnknown*> ladder{circle};
  HyxSurface* const surface = Extrusion(circle);
  HyxPCurve* curve = LineOn(surface);
  ladder.insert(ladder.end(), {surface, curve});
  // Each trimmed curve is given both the surface and the curve before it, so the ways from the
  // circle add up: the line is reached in 1, the first trimmed curve in 2, the fifth in 6, and the
  // ruled surface, which also stands on the circle itself, in 7. Still there must be one notice
  // for each of the 9 objects.
  for (int i = 0; i < 5; ++i) {
    curve = creator.CreateTrimmedPCurve(surface, curve, curve->GetLimits());
    ladder.push_back(curve);
  }
  ladder.push_back(creator.CreateRuledSurfaceBasic(circle, 0, 0, curve, 1, 1));
  // Collected from the supports upwards, but the notices are expected from the top down, with the
  // circle last.
  std::ranges::reverse(ladder);

  std::vector<HyxIQelUnknown*> heard;
  const Listener listener(factory, [&](HyxIQelUnknown* object, int) { heard.push_back(object); });
  circle->SetRadius(2);
  EXPECT_EQ(std::exchange(heard, {}), ladder);
  circle->SetLimits(circle->GetMaxLimits());
  EXPECT_EQ(heard, ladder);
}

TEST_F(Life, NoListenerFindsGeometryOutOfDateOrKeepsAChangeFromIt) {
  HyxSurface* const first = Extrusion(circle);
  HyxSurface* const second = Extrusion(circle);
  int notices = 0;
  const Listener listener(factory, [&](HyxIQelUnknown*, int) {
    ++notices;
    // Asked during the first notice as well: both surfaces must already have the new radius,
    // whichever object the notice is for.
    EXPECT_DOUBLE_EQ(LengthInU(first), 2 * Hyx2PI);
    EXPECT_DOUBLE_EQ(LengthInU(second), 2 * Hyx2PI);
    Object();
  });
  EXPECT_EQ(Refusal([&] { circle->SetRadius(2); }), objection);
  // The circle and its two extrusions. The handler raises each time, so a count of 3 shows that an
  // objection doesn't keep the later notices from being sent.
  EXPECT_EQ(notices, 3);
}

TEST_F(Life, LinksStayTrueWhenAListenerObjectsThatAFormerSupportGoes) {
  HyxSurface* const former = Extrusion(circle);
  HyxSurface* const next = Extrusion(circle);
  HyxPCurve* const base = LineOn(creator.CreatePlane());
  HyxPCurve* const trimmed = creator.CreateTrimmedPCurve(former, base, base->GetLimits());
  const RemovalListener listener(factory, [&](HyxIQelUnknown* object) {
    if (object == former || object == next) Object();
  });
  // The trimmed curve still stands on it. If the surface went now, the listener would raise here,
  // outside any Refusal; it is to go when the curve gets its next surface.
  factory->Remove(former);
  {
    const Listener objectsToTheChangeToo(factory, [](HyxIQelUnknown*, int) { Object(); });
    EXPECT_EQ(Refusal([&] { trimmed->SetSurface(next); }), objection);
  }
  // The objections must not undo the change: the curve stands on its new surface, and the counts
  // below have to fit that.
  EXPECT_EQ(trimmed->GetSurface(), next);

  factory->Remove(next);
  factory->Remove(trimmed);
  EXPECT_EQ(ReferencesOn(former) + ReferencesOn(next) + ReferencesOn(base), 0u);
}

TEST_F(Life, WhatClientsPointToStaysAfterMovesInPlaceAndARefusedDefinition) {
  struct Part {
    std::string name;
    HyxGeometry* owner;
    std::function<const void*()> get;
  };
  HyxNurbsCurve* const wave = Wave.MakeCurve(creator);
  HyxSurface* const hills = Hills.MakeSurface(creator);
  HyxLaw* const law = creator.CreateLinearLaw(0, 1, 0, 1);
  std::vector<Part> parts{
      {"knots of a curve", wave, [&] { return wave->GetKnotVector()->GetKnots(); }},
      {"polynomials of a curve", wave, [&] { return wave->GetKnotVector()->GetPolynomialBasisForAllArcs(); }},
      {"knots of a surface", hills, [&] { return hills->GetKnotVectorU()->GetKnots(); }},
      {"function of a law", law, [&] { return law->GetFunction(); }},
  };
  for (const MappingKind& kind : MappingKinds()) {
    const std::unique_ptr<HyxMapX> mapping(kind.make(creator));
    const HyxMapX* given = mapping.get();
    HyxEdgeCurve* const edge = creator.CreateSimCurve(1, &given, 0);
    // Takes edge by value, as the variable ends with this pass of the loop while the function is
    // called later. The entries above refer to variables that last as long as parts.
    parts.push_back({kind.name, edge, [edge] { return edge->GetMapping(edge->Next(edge->GetRefCurve())); }});
  }
  const auto move = [&](HyxGeometry* geometry, const HyxMathTransformation& way) {
    HyxTransfoManager manager(way, factory, HyxTransfoManager::Replace, nullptr);
    manager.Add(geometry);
    manager.Run();
  };
  for (const auto& [name, owner, get] : parts) {
    const void* const before = get();
    for (int i = 0; i < 2; ++i) move(owner, HyxMathTransformation({}, {1, 2, 3}));
    EXPECT_EQ(get(), before) << name;
  }

  // The functions are others then, but a client that has locked the curve still uses those that it has got.
  const HyxMathLinearX ramp(0, 1);
  HyxPCurve* const onPlane = creator.CreatePCurveEquation(&ramp, &ramp, 0, 1, 0, 1, creator.CreatePlane());
  onPlane->Lock();
  for (const double ratio : {1, 2, 4}) {
    const HyxMathFunctionX *u, *v;
    onPlane->GetGlobalEquation(u, v);
    const double end = u->Eval(ratio);
    move(onPlane, HyxMathTransformation(HyxMathO, 2));
    // Here u is from before the move. That it can still be evaluated, with the same value, is what
    // the lock is for; the next round fetches the functions that belong to the moved curve.
    EXPECT_EQ(u->Eval(ratio), end);
  }
  onPlane->Unlock();

  HyxListPtrHyxCurve curves;
  curves.Append(wave);
  curves.Append(Wave.MakeCurve(creator));
  const HyxEdgeCurve* const edge = creator.CreateSimCurve(curves, 10);
  creator.CreatePointOnCurve(wave->CreateParam(8.0), wave);
  const HyxMapX* const mapping = edge->GetMapping(curves[2]);
  const double* const knots = wave->GetKnotVector()->GetKnots();
  const HyxMathPoint points[] = {{0, 0, 0}, {5, 0, 0}};
  EXPECT_NE(ErrorOf([&] { wave->SetDefinition(HyxKnotVector(1, 0, 1, 2, 3), 0, {2, points}, nullptr); }), "none");
  EXPECT_EQ(edge->GetMapping(curves[2]), mapping);
  EXPECT_EQ(wave->GetKnotVector()->GetKnots(), knots);
  // The address alone could hide overwritten knots, so the first value is looked at too, and the
  // mapping is evaluated on the wave below.
  EXPECT_EQ(knots[0], 2);
  EXPECT_NEAR(Equivalent(*mapping, wave, 8), 8, 1e-9);
}

TEST_F(Life, AnObjectIsReleasedOnceWhenAListenerClosesTheFactoryDuringItsRemoval) {
  const HyxKept<HyxSurface> surface = HyxKeep(Extrusion(circle));
  // The extrusion still needs the circle, which therefore goes later, in the midst of the removal
  // of the surface.
  factory->Remove(circle);
  const RemovalListener listener(factory, [&, isFirst = true](HyxIQelUnknown* object) mutable {
    // Closing the factory may announce the circle once more; the flag keeps the handler from
    // closing it a second time.
    if (object == circle && std::exchange(isFirst, false)) HyxCloseQelContainer(factory);
  });
  Caught([&] { factory->Remove(surface.get()); });
  EXPECT_TRUE(surface->IsNull());
}

TEST_F(Life, ALongChainOfSupportsIsMadeAskedAndChangedQuickly) {
  HyxSphere* const sphere = creator.CreateSphere({}, 2);
  HyxSurface* surface = sphere;
  HyxPCurve* curve = LineOn(sphere);
  // Each level depends on the one below for its surface and for its curve. With radius 3 at the
  // bottom, 2000 offsets of 0.001 lead to 3 + 2 = 5, the distance expected at the end; the 50
  // surfaces put on top are not to move the points.
  for (int i = 0; i < 2000; ++i) {
    surface = creator.CreateOffsetSurface(0.001, surface);
    curve = creator.CreateTrimmedPCurve(surface, curve, curve->GetLimits());
  }
  for (int i = 0; i < 50; ++i)
    surface = creator.CreateProcSurface(new HyxProcSurfaceLinear2D(surface, {}, surface->GetLimits()));
  curve->SetSurface(surface);
  sphere->SetRadius(3);
  EXPECT_NEAR(curve->EvalPoint(curve->GetEndLimit()).DistanceTo(HyxMathO), 5, 1e-9);
}

// More levels than these would overflow the stack.
TEST_F(Life, NoMoreThan2000EvaluationsLieInsideEachOther) {
  const auto refused = InputError(HyxTalvexInputError::InvalidInputValueBeetweenI);
  const auto next = [&](HyxCurve* curve) { return creator.CreateProcCurve(new HyxProcLinearTransfoDef(curve)); };
  const auto pile = [&](HyxSurface* surface, int count) {
    HyxMathTransformation up({}, HyxMathVector(0, 0, 0.001));
    for (int i = 0; i < count; ++i) surface = creator.CreateLinearTransfoSurface(up, surface);
    return surface;
  };
  HyxSphere* const sphere = creator.CreateSphere({}, 2);
  HyxPCurve* const line = LineOn(sphere);
  HyxCurve* curve = line;
  // The line is the first level above the sphere, and these 1999 curves bring it to 2000. One more
  // is refused, and so is a surface for the line that lies one level higher.
  for (int i = 0; i < 1999; ++i) curve = next(curve);
  EXPECT_LT(curve->EvalPoint(curve->GetEndLimit()).DistanceTo(line->EvalPoint(line->GetEndLimit())), 1e-9);
  const auto tooDeep = std::make_unique<HyxProcLinearTransfoDef>(curve);
  EXPECT_EQ(Refusal([&] { creator.CreateProcCurve(tooDeep.get()); }), refused);

  // A support that is set later counts for all that is defined on the curve.
  EXPECT_EQ(Refusal([&] { line->SetSurface(pile(sphere, 1)); }), refused);
  // The same limit for surfaces: 2000 levels above the sphere raise it by 2000 * 0.001 = 2, and
  // neither another surface nor a line may stand on them.
  HyxSurface* const top = pile(sphere, 2000);
  EXPECT_NEAR(top->EvalPoint(top->GetStartLimit()).z - sphere->EvalPoint(sphere->GetStartLimit()).z, 2, 1e-9);
  EXPECT_EQ(Refusal([&] { pile(top, 1); }), refused);
  EXPECT_EQ(Refusal([&] { LineOn(top); }), refused);
}

// A ruled surface between two curves on another one asks that twice for each of its points. Third derivatives of
// normals, and of a profile that is pushed sideways, come from further evaluations.
TEST_F(Life, APointTakesFewerThan100000Evaluations) {
  const auto refused = InputError(HyxTalvexInputError::InvalidInputValueBeetweenI);
  const auto rule = [&](HyxSurface* surface) -> HyxSurface* {
    // Both lines lie on the given surface, so each level doubles the evaluations of the one below:
    // after 14 levels, one point takes 16384 evaluations of the ground, and a fifteenth would
    // double that.
    return creator.CreateRuledSurfaceBasic(LineAlong(surface, 0), 0, 0, LineAlong(surface, 1), 1, 1);
  };
  const auto push = [&](HyxSurface* surface) -> HyxSurface* { return creator.CreateOffsetSurface(0.001, surface); };
  HyxMathTransformation up({}, HyxMathVector(0, 0, 0.001));
  Roll roll;
  HyxSurface* const ground =
      creator.CreateRuledSurfaceBasic(factory->CreateLine(HyxMathPoint(0, 0, 0), HyxMathPoint(9, 0, 0)), 0, 0,
                                      factory->CreateLine(HyxMathPoint(0, 9, 1), HyxMathPoint(9, 9, 0)), 1, 1);
  const struct {
    const char* name;
    std::function<HyxSurface*(HyxSurface*)> next;
    int levels;
  } nests[] = {
      {"ruled surfaces", rule, 14},
      {"offsets of ruled surfaces", [&](HyxSurface* surface) { return push(rule(surface)); }, 5},
      {"offsets of extrusions", [&](HyxSurface* surface) { return push(Extrusion(LineAlong(surface, 0))); }, 19},
      {"offsets of moved surfaces",
       [&](HyxSurface* surface) { return push(creator.CreateLinearTransfoSurface(up, surface)); }, 999},
      {"offsets of bent surfaces",
       [&](HyxSurface* surface) { return push(creator.CreateNonLinearTransfoSurface(roll, surface)); }, 139},
      {"extrusions of pushed profiles",
       [&](HyxSurface* surface) {
         // Held here until the curve has been made, since a refusal is expected at some level.
         // From then on the curve has the definition, and release keeps it from being deleted
         // twice.
         auto pushed = std::make_unique<HyxProcOffsetTabProfileDef>(LineAlong(surface, 0), HyxMathK, 0.001, /*uMin=*/1,
                                                                    /*uMax=*/-1);
         HyxCurve* const profile = creator.CreateProcCurve(pushed.get());
         pushed.release();
         return Extrusion(profile);
       },
       13},
  };
  for (const auto& [name, next, levels] : nests) {
    HyxSurface* top = ground;
    int level = 0;
    const auto climb = [&] {
      // Both level and top live outside, so after the refusal they still tell the last surface
      // that could be made. A nest that met no limit would end at 1000, without the expected
      // refusal.
      for (; level < 1000; ++level) top = next(top);
    };
    EXPECT_EQ(Refusal(climb), refused) << name;
    EXPECT_EQ(level, levels) << name;
    const HyxMathPoint corner = top->EvalPoint(top->GetStartLimit());
    // The moved surfaces, for example, get 0.001 from the move and 0.001 from the offset at each
    // level: at most 999 * 0.002 = 1.998, just below 2.
    EXPECT_LT(corner.DistanceTo(ground->EvalPoint(ground->GetStartLimit())), 2) << name;
  }

  // What is defined on a curve counts too when the curve gets another surface, and is counted anew.
  HyxSurface* high = ground;
  for (int i = 0; i < 14; ++i) high = rule(high);
  HyxPLine* const line = LineAlong(ground, 0);
  // Asks the line twice for a point. If the line stood on high, this surface would take more than
  // twice the evaluations of high, as a fifteenth level would.
  HyxSurface* const over = rule(creator.CreateRuledSurfaceBasic(line, 0, 0, LineAlong(ground, 1), 1, 1));
  EXPECT_EQ(Refusal([&] { line->SetSurface(high); }), refused);
  line->SetSurface(rule(ground));
  line->SetSurface(ground);
  EXPECT_EQ(ErrorOf([&] { rule(over); }), "none");
}

// Only one of the curves of an edge is evaluated, so these take but a few more evaluations from level to level.
TEST_F(Life, EdgesMayStandOnEdgesToAnyUsefulDepth) {
  HyxCurve* edge = factory->CreateLine(HyxMathPoint(0, 0, 0), HyxMathPoint(9, 0, 0));
  for (int i = 0; i < 60; ++i) {
    // At v = 0 an extrusion coincides with its profile, so the ends stay where they are and the
    // last edge must still end at (9, 0, 0).
    HyxPCurve* const first = LineAlong(creator.CreateTabulatedCylinder(edge, HyxMathJ, 0, 1), 0);
    HyxPCurve* const second = LineAlong(creator.CreateTabulatedCylinder(edge, HyxMathK, 0, 1), 0);
    edge = creator.CreateMergedCurve(first, first->GetLimits(), second, second->GetLimits());
  }
  EXPECT_LT(edge->EvalPoint(edge->GetEndLimit()).DistanceTo({9, 0, 0}), 1e-6);
}

// The search for it would go on for half a minute.
TEST_F(Life, APositionOnACurveThatTurnsWildlyEndsInAnError) {
  HyxSurface* const thread = creator.CreateCylinder(HyxMathOIJK, 0.01, 0, Hyx2PI, 0, 1);
  HyxKnotVector knots(/*degree=*/3, /*isPeriodic=*/0, /*arcs=*/400, /*start=*/0, /*step=*/1);
  std::vector<double> uvPairs;
  // The control points lie by turns at u = 0 and u = 1000, about 159 turns round the cylinder
  // apart, and at v = 0, so the curve runs to and fro on one circle.
  for (int i = 0; i < knots.GetNumberOfControlPoints(); ++i) uvPairs.insert(uvPairs.end(), {i % 2 * 1000.0, 0.0});
  HyxCurve* const wound = creator.CreatePNurbs(knots, 0, uvPairs.data(), nullptr, thread, HyxParameterizationKept);
  HyxCurve* moved = wound;
  for (int i = 0; i < 10; ++i) moved = creator.CreateProcCurve(new HyxProcLinearTransfoDef(moved));
  const auto tooWild = InputError(HyxTalvexInputError::InvalidInputValueSmallerThanI);
  // Equally far from all points of that circle, so no part of the curve is nearer than another.
  const HyxMathPoint onAxis(0, 0, 0.00099);
  HyxCrvParam position;
  for (const HyxCurve* curve : {wound, moved}) EXPECT_EQ(Refusal([&] { curve->GetParam(onAxis, position); }), tooWild);
  EXPECT_EQ(wound->GetParam(wound->EvalPoint(wound->GetStartLimit()), position), HyxCurve::HyxOneSolution);
}

TEST_F(Life, AnOffsetOfAnOffsetThatHasTurnedOverGoesTheOtherWay) {
  HyxSurface* const beyondTheAxis = creator.CreateOffsetSurface(-3, creator.CreateCylinder(HyxMathOIJK, 2, 0, 3, 0, 1));
  HyxSurface* const stacked = creator.CreateOffsetSurface(0.25, creator.CreateOffsetSurface(0.5, beyondTheAxis));
  const HyxSurParam position = stacked->CreateParam(1, 0.5);
  // An offset of -3 on radius 2 ends 1 beyond the axis, where the normal is reversed. The two
  // further offsets add up to 0.75 along that normal, which leads to 1 + 0.75 = 1.75 from the
  // axis. Simply added to -3, they would leave the point 0.25 from it.
  const HyxMathPoint due = beyondTheAxis->EvalPoint(position) + 0.75 * beyondTheAxis->EvalNormal(position);
  EXPECT_LT(stacked->EvalPoint(position).DistanceTo(due), 1e-12);
}

}

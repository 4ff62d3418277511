/*
 * Checks what CleanNewerUnused removes, what number it answers and what state it leaves behind.
 * The table test fills a model with named objects in different states, purges from a mark or from
 * the factory, and compares the names that have gone. The later tests subscribe a listener that
 * raises, adds objects or closes the factory while the purge is running. The last one compares the
 * trace text and sees that a persistent curve loses its stored equations but stays.
 */
#include "Containers.h"
#include "HyxCircle.h"
#include "HyxCrvParam.h"
#include "HyxExtQelGeom.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxKnotVector.h"
#include "HyxMathSetOfPoints.h"
#include "HyxNurbsCurve.h"
#include "HyxTabulatedCylinder.h"

namespace containers {
namespace {

// What an operation may leave behind after the object `mark`, and what was there before.
struct Leftovers : Model {
  // The order of creation is part of the test: a purge from `mark` spares what was made before it,
  // so "older" goes only when the factory is the receiver. Objects that hold others are made after
  // them, which means the purge meets a support before or after its user depending on its
  // direction, and has to cope either way.
  Leftovers() {
    Name("older", Circle());
    mark = Name("mark", Circle());
    mark->IsQelKb()->SetPersistent(1);
    Name("explicit", Point());
    Name("unused", Circle());
    HyxCurve* const support = Name("support", Circle());
    // `support` has no other user, so it can go once this surface goes.
    Name("surface", SurfaceOn(support));
    HyxCurve* const persistent = Name("persistent", Circle());
    persistent->IsQelKb()->SetPersistent(1);
    Name("surfaceOnPersistent", SurfaceOn(persistent));
    HyxQelObject* const oncePersistent = Name("oncePersistent", Circle())->IsQelKb();
    // Persistent once and then no longer: the table expects such an object to stay in each mode.
    for (const int on : {1, 0}) oncePersistent->SetPersistent(on);
    Name("locked", Circle())->Lock();
    Name("loaded", Circle())->IsQelKb()->SetStartUnstream();
    Name("body", Add(HyxBodyType)->Interface());
    Name("explicitBody", Add(HyxBodyType)->Interface())->IsQelKb()->SetExplicit();
    // The persistent `user` holds this body, which therefore stays in each mode though it is
    // explicit and not persistent itself.
    Node *const usedBody = Add(HyxBodyType), *const user = Add();
    user->LinkTo(usedBody);
    Name("usedBody", usedBody->Interface())->IsQelKb()->SetExplicit();
    Name("user", user->Interface())->IsQelKb()->SetPersistent(1);
  }

  HyxCurve* Circle() { return implicitly.CreateCircle(1); }
  HyxSurface* SurfaceOn(HyxCurve* profile) { return implicitly.CreateTabulatedCylinder(profile, HyxMathK, 0, 1); }
  template <class T> T* Name(const char* name, T* object) {
    // The kept reference lets Gone ask an object whether it is null after its removal. It does not
    // count as a use, or nothing named here could be purged.
    objects.emplace_back(name, HyxKeep(object));
    return object;
  }

  // Answers the names of the objects that have gone. The others must still serve.
  Log Gone() const {
    Log gone;
    unsigned left = 0;
    for (const auto& [name, object] : objects) {
      if (object->IsNull()) {
        gone.push_back(name);
        continue;
      }
      ++left;
      const HyxKept<HyxCurve> curve(HyxQuery<HyxCurve>(object.get()));
      // A circle of radius 1 about the origin starts at distance 1 from it. What is no curve gets
      // the value 1 and passes.
      EXPECT_NEAR(curve ? curve->EvalPoint(curve->GetStartLimit()).DistanceTo(HyxMathO) : 1, 1, 1e-12) << name;
    }
    // Also catches an object without a name that was left over, or a survivor that dropped out of
    // the container.
    EXPECT_EQ(container->GetObjectsCount(), left);
    return gone;
  }

  // Makes implicit objects, unlike Point(), which makes the explicit one. It is initialized before
  // the constructor's body, which already needs it.
  HyxGeoFactoryProtected& implicitly =
      *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory->GetImplicitGeoFactory());
  HyxIQelObject* mark;
  std::vector<std::pair<std::string, HyxKept<HyxIQelObject>>> objects;
};

TEST(Purge, RemovesWhatItsModeSaysAndNothingTheSecondTime) {
  enum Receiver { Mark, Factory };
  enum Document { None, Part };
  constexpr int locked = 1;
  const struct {
    const char* name;
    int mode;
    Receiver receiver;
    Document document;
    // `support` goes along with its surface and is not counted: five names gone give the answer 4.
    // In the sums with `locked`, the middle number is again the names gone less one: 6 - 1 = 5, 8
    // - 1 = 7 and 9 - 1 = 8. The report has an answer too, though nothing goes.
    int answer;
    Log gone;
  } cases[] = {
      {"implicit ones",
       HyxQelObject::CleanImplicit,
       Mark,
       None,
       4,
       {"unused", "support", "surface", "surfaceOnPersistent", "loaded"}},
      {"implicit ones of the factory",
       HyxQelObject::CleanImplicit,
       Factory,
       None,
       5,
       {"older", "unused", "support", "surface", "surfaceOnPersistent", "loaded"}},
      {"created ones",
       HyxQelObject::CleanCreated,
       Mark,
       None,
       1 + 5 + locked,
       {"explicit", "unused", "support", "surface", "surfaceOnPersistent", "locked"}},
      {"created ones of a part",
       HyxQelObject::CleanCreated,
       Mark,
       Part,
       3 + 7 + locked,
       {"explicit", "unused", "support", "surface", "surfaceOnPersistent", "locked", "body", "explicitBody"}},
      {"all",
       HyxQelObject::CleanAll,
       Mark,
       None,
       2 + 8 + locked,
       {"explicit", "unused", "support", "surface", "surfaceOnPersistent", "locked", "loaded", "body", "explicitBody"}},
      {"report", HyxQelObject::ReportAll, Factory, None, 2 + 7, {}},
  };
  for (const auto& [name, mode, receiver, document, answer, gone] : cases) {
    SCOPED_TRACE(name);
    const Capture errors(HyxQelOutput::GetErr());
    // Declared before the model, so that it outlives the container that points to it.
    HyxExtQelGeom part;
    Leftovers model;
    if (document == Part) model.container->SetExtQelGeom(&part);
    HyxQelObject& from = receiver == Mark ? *model.mark->IsQelKb() : *model.factory->IsQelKb();
    EXPECT_EQ(from.CleanNewerUnused(mode), answer);
    EXPECT_EQ(model.Gone(), gone);
    // The second answer is left unchecked; what counts is that no further object goes.
    from.CleanNewerUnused(mode);
    EXPECT_EQ(model.Gone(), gone);
  }
}

TEST(Purge, AnswersZeroWhereNothingCanBeUnused) {
  Model model;
  const auto point = HyxKeep(model.Point());
  // The point is the newest object, so there is nothing after it to purge.
  EXPECT_EQ(point->IsQelKb()->CleanNewerUnused(HyxQelObject::CleanAll), 0);
  const auto factory = HyxKeep(model.factory);
  // The kept references allow both calls after the closing, which must answer 0 rather than fail.
  model.Close();
  EXPECT_EQ(point->IsQelKb()->CleanNewerUnused(HyxQelObject::CleanAll), 0);
  EXPECT_EQ(factory->IsQelKb()->CleanNewerUnused(HyxQelObject::CleanAll), 0);
}

TEST(Purge, GoesOnWhenTheHeadOfTheChainTakesTheRestAlong) {
  Model model;
  // Here the oldest node is the only one without a user, and removing it takes the other 99,999
  // along. The purge must not rely on a neighbour noted beforehand, and still has to reach the
  // single node made last. The answer 2 counts the head and that node.
  AddChain(model, 100'000, /*forwards*/ true);
  model.Add();
  EXPECT_EQ(model.container->CleanNewerUnused(HyxQelObject::CleanImplicit), 2);
  EXPECT_EQ(model.container->GetObjectsCount(), 0u);
}

TEST(Purge, IsKnownWhileItRemovesAndLeavesNoTraceWhateverIsRaised) {
  const auto state = [](Model& model) {
    // The mode is learnt by setting another one, which answers the former, and then putting that
    // back. Without the second call, looking at the state would change it.
    const HyxQelWhenRemoved when = HyxQelObject::SetReleaseReference(HyxQelRemoveRemovable);
    HyxQelObject::SetReleaseReference(when);
    return std::vector<int>{HyxQelCleanNewerUnused(), HyxQelCleanNewerUnused(model.container),
                            HyxQelContainer::RemovingStatus(), when};
  };
  const std::vector<int> idle{0, 0, 0, HyxQelRemoveRemovable}, busy{1, 1, 1, HyxQelRemoveUnused};
  for (const auto fail : {RaiseOwnError, RaiseForeignError}) {
    const Capture errors(HyxQelOutput::GetErr());
    Model model;
    model.Add();
    model.Add();
    // The listener is told before the object is removed, so raising here stops the first removal
    // and both objects stay.
    const Departures departures(model, [&](HyxQelObject&) {
      EXPECT_EQ(state(model), busy);
      fail();
    });
    const auto purge = [&] { return model.container->CleanNewerUnused(HyxQelObject::CleanCreated); };
    // The library's own error is caught within the purge, which then answers 0. A foreign one
    // reaches the caller. The state must be idle again after both.
    if (fail == RaiseOwnError) EXPECT_EQ(purge(), 0);
    else EXPECT_THROW(purge(), std::runtime_error);
    EXPECT_EQ(state(model), idle);
    EXPECT_EQ(model.container->GetObjectsCount(), 2u);
  }
}

TEST(Purge, LeavesWhatAListenerMakesMeanwhile) {
  Model model;
  for (int i = 0; i < 3; ++i) model.Add();
  int madeCount = 0;
  const Departures departures(model, [&](HyxQelObject&) {
    // Three departures make three new nodes, and these must remain. If the purge also took the new
    // ones, each would make another; the limit of 10 lets the test fail instead of running on
    // forever.
    if (++madeCount <= 10) model.Add();
  });
  EXPECT_EQ(model.container->CleanNewerUnused(HyxQelObject::CleanImplicit), 3);
  EXPECT_EQ(model.container->GetObjectsCount(), 3u);
}

TEST(Purge, EndsWhenAListenerClosesTheFactory) {
  Model model;
  for (int i = 0; i < 3; ++i) model.Add();
  // Closing at the first departure takes all three nodes, so the purge must stop there without
  // touching the others. It answers 1.
  const auto listener = std::make_unique<Departures>(model, [&](HyxQelObject&) { model.Close(); });
  EXPECT_EQ(model.container->CleanNewerUnused(HyxQelObject::CleanImplicit), 1);
  EXPECT_EQ(Node::alive, 0);
}

// A curve of nine arcs whose equations have been asked for.
HyxCurve* CubicWithEquations(HyxGeoFactory& factory) {
  // Ten knots bound nine arcs, and a cubic with simple inner knots needs 9 + 3 = 12 points.
  const double knots[] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9};
  std::vector<HyxMathPoint> points;
  for (int i = 0; i < 12; ++i) points.emplace_back(i, i % 3, 0);
  HyxCurve* const cubic =
      factory.CreateNurbsCurve({false, 10, knots, 2}, false, {12, points.data()}, nullptr, HyxParameterizationNew);
  const HyxMathFunctionX* unused;
  // Only the side effect is wanted: asking makes the curve store its equations. Arcs count from 1,
  // and all three results go to the same variable.
  for (int arc = 1; arc <= cubic->GetNumberOfComponent(); ++arc) cubic->GetEquation(arc, unused, unused, unused);
  return cubic;
}

TEST(Purge, TracesWhatItDoesAndFreesLargeEquations) {
  Capture errors(HyxQelOutput::GetErr()), out(HyxQelOutput::GetOut());
  const WithSetting level(&HyxSettings::FEATURE_UPDATE_CPU, 3), equations(&HyxSettings::HyxQelFeaturePurgeEquations, 1);
  Model model;
  HyxQelObject& cubic = *CubicWithEquations(*model.factory)->IsQelKb();
  // Taken before the purge, because freeing the equations changes the size.
  const std::string bytes = std::to_string(cubic.GetDynamicMemoryBytes());
  model.Point();
  HyxCircle* const locked = HyxGeoFactoryProtected::GetFactoryProtectedInterface(model.factory)->CreateCircle(1);
  locked->Lock();
  // Being persistent keeps the curve and the circle, tags 1 and 3, so that the point with tag 2 is
  // the only one to go.
  for (HyxQelObject* object : {&cubic, locked->IsQelKb()}) object->SetPersistent(1);

  // The report only announces: the point is still explicit for the purge that follows.
  model.container->CleanNewerUnused(HyxQelObject::ReportAll);
  EXPECT_EQ(errors.Take(),
            "-Factory Control> Explicit\tHyxCartesianPointQel\t2\tcreated in session \t1\tto set implicit\n"
            "-Factory Control> 1 \t Explicit Object(s) to set implicit\n");
  model.container->CleanNewerUnused(HyxQelObject::CleanAll);
  const std::string summary =
      "PurgeUndo> 1 object(s) removed.\n-PurgeUndo> 1 explicit object(s) pushed in implicit mode.\n";
  EXPECT_EQ(errors.Take(), "PurgeUndo: Implicit mode for \tHyxCartesianPointQel\t2\tcreated in session \t1 \n"
                           "PurgeUndo: \tHyxNurbsCurveQel\t1\t retains equations for " +
                               bytes +
                               "\t bytes\n"
                               "PurgeUndo: still locked \tHyxCircleQel\t3\n"
                               "PurgeUndo: delete for \tHyxCartesianPointQel\t2\tcreated in session\n" +
                               summary);
  // The summary goes to both outputs. Nothing else is here, so the report before it wrote only to
  // the error output.
  EXPECT_EQ(out.Take(), summary);
  EXPECT_FALSE(cubic.IsOptData());
}

}
}

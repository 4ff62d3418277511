/*
 * Tries the services around a factory: its creation and closing, debug queries, graphs, streaming
 * of registered types, and the protected interface with its sub-factories. Nearly all tests work
 * on a fresh Model, with a second one where factories are compared. In the streaming tests an
 * object or its raw data is written first, and Read then rewinds the same stream and fills another
 * object from it. Creators of sub-factories are declared by library and function name, and have to
 * be withdrawn again, since a declaration outlasts the model.
 */
#include "HyxGeoFactoryProtected.h"
#include "HyxGeoSubFactories.h"
#include "HyxQelDebug.h"
#include "HyxQelGraph.h"
#include "HyxQelStream.h"
#include "HyxQelVersionDefinition.h"
#include "HyxTalvexError.h"
#include "Talvex/Capture.h"
#include "Talvex/Model.h"
#include "Talvex/WithSetting.h"
#include <cmath>
#include <gtest/gtest.h>

namespace {

using Objects = std::vector<HyxIQelObject*>;

// A null factory raises HyxFatalError, so the reference is never made from null.
HyxGeoFactoryProtected& CreatorOf(HyxGeoFactory* factory) {
  return *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
}

// An empty object of a registered type, in no chain.
HyxQelObject* Construct(short type, HyxQelContainer* container) {
  // Stays null when no constructor is found, and the answer is then null too.
  HyxQelVersionDefinition::Creator create = nullptr;
  HyxQelVersionDefinition::GetCurrent()->GetConstructor(type, create);
  return create ? static_cast<HyxIQelUnknown*>(create(container))->IsQelKb() : nullptr;
}

// Follows the layout of the writing side: the whole length is one object, and its number of links
// stands before its data. That number is read just to get past it; the object is given the
// caller's links, so a test can pass a list that doesn't match.
void Read(HyxQelObject& object, HyxQelStream& stream, HyxListPtrHyxIQelObject links = {}) {
  stream.Reset();
  stream.PrepareToObjectUnstreaming();
  stream.PrepareToProcessAnObject(stream.GetLength());
  unsigned count;
  stream.ReadLinkedObjectsCount(count);
  object.UnStream(stream, links);
}

}

TEST(Services, ANewFactoryTakesAUnitThatMakesSense) {
  // A positive finite unit is kept. Zero, negative, infinite and undefined ones give 0.001.
  for (const auto& [given, unit] :
       {std::pair(0.0254, 0.0254), {0, 0.001}, {-1, 0.001}, {HUGE_VAL, 0.001}, {std::nan(""), 0.001}}) {
    HyxGeoFactory* const factory = HyxCreateQelContainer(given);
    EXPECT_EQ(CreatorOf(factory).GetUnit(), unit) << given;
    EXPECT_EQ(factory->GetModelSize(), 1e5);
    HyxCloseQelContainer(factory);
  }
}

TEST(Services, ClosingIsTracedUnderItsSetting) {
  Model model;
  std::ostringstream line;
  // Composed before the model is closed, while its factory can still be printed.
  line << "QelTRACES HyxCloseQelContainer HyxGeoFactory = " << model.factory << "\n";
  testing::internal::CaptureStdout();
  {
    // The block limits the setting to the closing itself.
    const WithSetting traces(&HyxSettings::ActivateQelStreamTraces, true);
    model.Close();
  }
  EXPECT_TRUE(testing::internal::GetCapturedStdout().starts_with(line.str()));
}

TEST(Services, BothInterfacesOfAFactoryShareItsBookkeeping) {
  Model model, other;
  HyxGeoFactory* const implicit = model.factory->GetImplicitGeoFactory();
  EXPECT_EQ(HyxQelDebug::GetMaxTag(model.factory), 0u);
  // The tag of a removed point isn't given back: the highest tag is 1 afterwards.
  model.factory->Remove(model.Point());
  // Marked through one interface and then asked for through both.
  HyxQelDebug::DefineIsDoing(implicit, HyxQelFactoryC1);
  for (HyxGeoFactory* factory : {model.factory, implicit}) {
    EXPECT_EQ(HyxQelDebug::GetMaxTag(factory), 1u);
    // The two models were made one after the other, so their session numbers differ by one.
    EXPECT_EQ(HyxQelDebug::GetSessionIdNumber(factory) + 1, HyxQelDebug::GetSessionIdNumber(other.factory));
    EXPECT_EQ(HyxQelDebug::GetLastStreamVersion(factory), 999);
    EXPECT_GE(HyxQelDebug::GetQelBuildVersion(factory), 21u);
    EXPECT_TRUE(HyxQelDebug::HasBeenDone(factory, HyxQelFactoryC1));
    EXPECT_FALSE(HyxQelDebug::HasBeenDone(factory, HyxQelFactoryGeometryInjected));
  }
}

TEST(Services, FederatorsAreTheObjectsThatNothingRefersTo) {
  Model model;
  HyxIQelObject* const used = model.Point();
  HyxIQelObject* const free = model.Point();
  Node* const curve = model.Add(HyxLineType);
  // The curve refers to this point, which therefore appears in no answer.
  curve->LinkTo(used);
  // What Add makes is implicit, so the curve is found only when implicit objects are asked for.
  // Asking for curves finds the line as well.
  const std::tuple<unsigned, unsigned, Objects> cases[] = {
      {0, 0, {free}},
      {0, 1, {free, curve->Interface()}},
      {HyxCurveType, 1, {curve->Interface()}},
      {HyxCurveType, 0, {}},
  };
  for (const auto& [type, implicitToo, expected] : cases) {
    HyxListPtrHyxIQelObject found;
    HyxQelDebug::GetFederators(model.factory, found, type, implicitToo);
    EXPECT_EQ(Objects(found.begin(), found.end()), expected) << type << " " << implicitToo;
  }
}

TEST(Services, AGraphIsBuiltOfAnObjectOrOfAWholeFactory) {
  Model model;
  Node* const curve = model.Add();
  curve->LinkTo(model.Point());
  // This point is linked to nothing. A graph from the curve misses it and has 2 nodes; one from
  // the factory has 3, with the same single arc.
  model.Point();
  for (const auto& [root, expected] : {std::pair<HyxIQelUnknown*, int>(curve->Interface(), 2), {model.factory, 3}}) {
    const std::unique_ptr<HyxQelGraph> graph(
        HyxQelGraph::Create(HyxQelGraph::KeepDirectArcs | HyxQelGraph::KeepReverseArcs, 0, 0));
    graph->BuildGraph(root);
    int nodes, direct, reverse;
    graph->Statistics(nodes, direct, reverse);
    EXPECT_EQ(nodes, expected);
    EXPECT_EQ(direct, 1);
  }
}

TEST(Services, ColourHideAndDumpAnObject) {
  Model model;
  HyxPoint* const point = model.Point(0.1);
  HyxQelDebug::PutColor(point, 1, 2, 3);
  // Components outside 0 to 15 leave the old value: -1 keeps red at 1 and 16 keeps blue at 3,
  // while 15 is taken.
  HyxQelDebug::PutColor(point, -1, 15, 16);
  HyxQelDebug::NoShow(point);
  int red, green, blue;
  EXPECT_EQ(HyxQelDebug::GetColor(point, red, green, blue), 1);
  EXPECT_EQ(std::tuple(red, green, blue), std::tuple(1, 15, 3));
  EXPECT_TRUE(HyxQelDebug::IsNoShow(point));

  HyxUnicodeString dump;
  HyxQelDebug::GetDump(point, dump);
  // Coordinates are written with 17 significant digits, enough to read the same double back.
  for (const char* text : {"CartesianPoint_1 itp=10\n", " Coordinates = 0.10000000000000001 0 0\n"})
    EXPECT_TRUE(std::strstr(dump.CastToCharPtr(), text)) << dump.CastToCharPtr();
}

TEST(Services, AReferenceKeepsARemovedObjectUntilItIsGivenBack) {
  Model model;
  HyxPoint* const point = model.Point();
  unsigned count;
  unsigned char removed;
  // The second argument is 1 to take a reference and 0 to give it back.
  HyxQelDebug::IncDecUseCount(point, 1, count, 1, &removed);
  model.factory->Remove(point);
  EXPECT_EQ(std::pair(count, int(removed)), std::pair(1u, 0));
  // The removal left the object in memory for this last reference; giving it back ends it, and the
  // address becomes invalid.
  HyxQelDebug::IncDecUseCount(point, 0, count, 1, &removed);
  EXPECT_EQ(std::pair(count, int(removed)), std::pair(0u, 1));

  // The address is checked before use, so a dead object raises an error of its own, different from
  // that for null.
  EXPECT_EQ(MessageIdOf([&] { HyxQelDebug::Show(point); }), "GeoObIntValidObject_InvalidAddress_ERR_1920");
  EXPECT_EQ(MessageIdOf([&] { HyxQelDebug::Show(nullptr); }), "HyxFatalError");
}

TEST(RegisteredTypes, APointIsMadeEmptyAndReadsWhatAnotherWrote) {
  Model model;
  HyxQelStream stream;
  stream.PrepareToObjectStreaming();
  stream.PrepareToProcessAnObject(0);
  HyxQelDebug::StreamObject(model.factory->CreateCartesianPoint(0.1, -2, 3), stream);

  HyxQelObject* const copy = Construct(10, model.container);
  // A constructed object is in no chain, so it must be added before it can be found by its tag.
  // The tag is 2, as the point that was written has 1.
  model.container->Add(copy, 1);
  Read(*copy, stream);
  const auto* const point = static_cast<HyxPoint*>(model.factory->FindObjectFromTag(2, HyxCartesianPointType));
  EXPECT_EQ(std::tuple(point->GetX(), point->GetY(), point->GetZ()), std::tuple(0.1, -2, 3));

  HyxListPtrHyxIQelObject links;
  links.Append(model.Point());
  // A point has no links, so a list with one means that the data is corrupted.
  EXPECT_EQ(KeyOf([&] { Read(*copy, stream, links); }), HyxTalvexInternalError::CorruptedContainer);
}

TEST(RegisteredTypes, APointRefusesToReadWhatIsNoPosition) {
  Model model;
  HyxQelStream stream;
  stream.PrepareToObjectStreaming();
  stream.PrepareToProcessAnObject(0);
  // Written by hand because Read expects the number of links before the position.
  stream.WriteLinkedObjectsCount(0);
  stream.WritePoint(HyxMathPoint(0, std::nan(""), 0));

  const HyxPoint* const point = model.Point(1);
  EXPECT_EQ(KeyOf([&] { Read(*point->IsQelKb(), stream); }), HyxTalvexInternalError::CorruptedContainer);
  // The position is checked before it is stored, so the refused reading changes nothing.
  EXPECT_EQ(point->GetX(), 1);
}

TEST(RegisteredTypes, ARootContainerIsMadeAloneAndServesAsAFactory) {
  auto* const factory = static_cast<HyxGeoFactory*>(Construct(1, nullptr)->GetInterface());
  EXPECT_EQ(factory->GetGeoFactory(), factory);
  EXPECT_EQ(factory->GetImplicitGeoFactory(), factory);
  const auto point = HyxKeep(factory->CreateCartesianPoint(0, 0, 0));
  // This container is its own implicit factory, so what it creates is implicit.
  EXPECT_FALSE(point->IsExplicit());
  HyxCloseQelContainer(factory);
  // The reference keeps the point in memory after its container has closed, but it is a null
  // object by then.
  EXPECT_TRUE(point->IsNull());
}

TEST(ProtectedFactory, CopiesPointsInItsOwnModeAndWarnsOfWhatIsObsolete) {
  Model model, other;
  HyxCartesianPoint* const source = other.Point(5);
  // Both interfaces copy into the same container; the one used decides whether the copy is
  // explicit.
  for (HyxGeoFactory* factory : {model.factory, model.factory->GetImplicitGeoFactory()}) {
    const HyxPoint* const copy = CreatorOf(factory).CreateCartesianPoint(source);
    EXPECT_EQ(copy->GetX(), 5);
    EXPECT_EQ(copy->GetContainer(0, HyxQelExplicit), model.factory);
    EXPECT_EQ(copy->IsExplicit(), factory == model.factory);
  }
  EXPECT_EQ(ErrorOf([&] { CreatorOf(model.factory).CreateCartesianPoint(nullptr); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { CreatorOf(nullptr); }), "HyxFatalError");

  Capture trace(HyxQelOutput::GetOut());
  // The form without a source still works and gives a point at the origin, but prints a warning.
  EXPECT_EQ(CreatorOf(model.factory).CreateCartesianPoint()->GetX(), 0);
  EXPECT_EQ(trace.Take(), "HyxGeoFactory::CreateCartesianPoint() ne plus utiliser. Merci.\n");
}

TEST(ProtectedFactory, RemovesDependanciesOnlyWhenAskedAndOnlyImplicitOnes) {
  Model model;
  for (const auto dependancies : {HyxGeoFactory::HyxRemoveDependancies, HyxGeoFactory::HyxKeepDependancies}) {
    // Both are kept, so that they can be asked whether they are null after the removal.
    const auto implicit = HyxKeep(model.Add()->Interface());
    const auto explicitPoint = HyxKeep(model.Point());
    Node* const user = model.Add();
    user->LinkTo(implicit.get());
    user->LinkTo(explicitPoint.get());
    model.factory->Remove(user->Interface(), dependancies);
    // The implicit one goes with its user only when dependancies are to be removed; the explicit
    // one stays either way.
    EXPECT_EQ(implicit->IsNull(), dependancies == HyxGeoFactory::HyxRemoveDependancies);
    EXPECT_FALSE(explicitPoint->IsNull());
  }
}

TEST(ProtectedFactory, KeepsASubFactoryOnceItsLibraryHasCome) {
  Model model;
  HyxGeoFactoryProtected& creator = CreatorOf(model.factory);
  EXPECT_EQ(creator.GetGeoPolyFactory(true), nullptr);

  // The plus turns the lambda into a plain function pointer, which the cast below needs.
  const auto create = +[](HyxGeoFactoryProtected&, HyxQelContainer&) { return new HyxGeoPolyFactory; };
  HyxDeclareFunction("HyxGMPolyObjects", "HyxCreateGeoPolyFactoryBridge", reinterpret_cast<LibraryFunction>(create));
  // With false the call only looks for a sub-factory that exists, and doesn't make one although
  // the library has come.
  EXPECT_EQ(creator.GetGeoPolyFactory(false), nullptr);
  const auto poly = HyxKeep(creator.GetGeoPolyFactory(true));
  EXPECT_EQ(creator.GetGeoPolyFactory(true), poly.get());
  HyxDeclareFunction("HyxGMPolyObjects", "HyxCreateGeoPolyFactoryBridge", nullptr);

  // The container gives up its reference on closing, so only the one kept here is left, and AddRef
  // answers 2.
  model.Close();
  ASSERT_TRUE(poly);
  EXPECT_EQ(poly->AddRef(), 2u);
  poly->Release();
}

TEST(SubFactories, OfAContainerAreItsOwnOrThoseOfItsExplicitFactory) {
  typedef HyxGeoPolyFactory Poly;
  const auto create = +[](HyxGeoFactoryProtected&, HyxQelContainer&) { return new HyxGeoPolyFactory; };
  HyxDeclareFunction("HyxGMPolyObjects", "HyxCreateGeoPolyFactoryBridge", reinterpret_cast<LibraryFunction>(create));
  Model model;
  HyxGeoFactory* const implicit = model.factory->GetImplicitGeoFactory();
  const auto expect = [&](HyxIQelContainer* container, const Poly* answer, bool isFromExplicit) {
    // Starts as the opposite of what is expected, so a call that doesn't write it fails.
    bool fromExplicit = !isFromExplicit;
    EXPECT_EQ(Poly::RetrieveGeoPolyFactoryFromContainer(container, &fromExplicit), answer);
    EXPECT_EQ(fromExplicit, isFromExplicit);
  };
  expect(nullptr, nullptr, false);
  expect(implicit, nullptr, false);
  // The explicit factory sets the flag even while there is no sub-factory to answer.
  expect(model.factory, nullptr, true);

  const Poly* const ofExplicit = Poly::GetPolyFactory(model.factory, true);
  expect(model.factory, ofExplicit, true);
  // The implicit factory has none of its own yet and answers with that of the explicit one. Once
  // it has made its own, that one comes first and the flag is false.
  expect(implicit, ofExplicit, true);
  const Poly* const ofImplicit = Poly::GetPolyFactory(implicit, true);
  expect(implicit, ofImplicit, false);
  EXPECT_NE(ofImplicit, ofExplicit);
  EXPECT_EQ(Poly::GetPolyFactory(nullptr, true), nullptr);
  // Another kind of sub-factory isn't affected, and the flag may be left out.
  EXPECT_EQ(HyxGeoImplicitFactory::RetrieveGeoImplicitFactoryFromContainer(implicit, nullptr), nullptr);
  HyxDeclareFunction("HyxGMPolyObjects", "HyxCreateGeoPolyFactoryBridge", nullptr);
}

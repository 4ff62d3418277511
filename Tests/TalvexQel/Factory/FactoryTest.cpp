/*
 * Checks the life of a factory from its creation to its closing or release, and how it finds,
 * lists and removes its objects meanwhile. A factory shows itself through an explicit and an
 * implicit interface that share one model and one sequence of tags. Most cases use the factory of
 * the fixture; the ContainerFunctions make their own and have to end them. Refusals are told apart
 * by the id of their message, which depends on whether an object or a factory is closed, removed
 * or gone altogether. Objects that are asked after their end are therefore kept by a reference
 * first.
 */
#include "HyxIQelSession.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxQelQuerySession.h"
#include "KeptOnPurpose.h"
#include "Talvex/InNewProcess.h"
#include "TalvexQel/Client.h"

using Factory = WithFactory;

namespace {

// Acts in one phase of the closing of any factory.
class AtClosing : public HyxQelEventImplicitFactoryLife {
public:
  // The base is given the query session, so the action runs for the closing of any factory, not
  // just one chosen here.
  AtClosing(short phase, std::function<void()> action)
      : HyxQelEventImplicitFactoryLife(HyxQelQuerySession()), _phase(phase), _action(std::move(action)) {}

  // Both phases arrive at this method, hence the comparison. An error from the action passes on
  // into the closing.
  void Closing(HyxGeoFactory*, short phase) override {
    if (phase == _phase) _action();
  }
  void Creating(HyxGeoFactory*) override {}
  void UnStreaming(HyxGeoFactory*, HyxQelStream*, short) override {}
  void Streaming(HyxGeoFactory*, HyxQelStream*, short) override {}

private:
  short _phase;
  std::function<void()> _action;
};

}

TEST_F(Factory, IsAPairOfInterfacesOnOneEmptyModel) {
  HyxGeoFactory* const implicit = factory->GetImplicitGeoFactory();
  EXPECT_NE(implicit, factory);
  for (HyxGeoFactory* each : {factory, implicit}) {
    EXPECT_EQ(each->IsExplicit(), each == factory);
    EXPECT_EQ(each->GetGeoFactory(), factory);
    EXPECT_EQ(each->GetImplicitGeoFactory(), implicit);
    EXPECT_STREQ(each->IsA(), "HyxGeoFactory");
    EXPECT_TRUE(each->IsATypeOf(HyxGeoFactoryType));
    EXPECT_FALSE(each->IsATypeOf(HyxGeometryType));
    EXPECT_FALSE(each->IsNull());
    EXPECT_EQ(HyxKept<HyxGeoFactory>(HyxQuery<HyxGeoFactory>(each)).get(), each);
    EXPECT_EQ(each->GetResolution(), 1e-3);
    EXPECT_EQ(each->GetResolution(HyxResolutionC1), HyxPI / 360);
    EXPECT_EQ(each->GetResolution(HyxResolutionC2), 1e-4);
    // A type that is not known gives 0 and no error.
    EXPECT_EQ(each->GetResolution(HyxResolutionType(3)), 0);
    EXPECT_EQ(each->GetModelSize(), 1e5);
    EXPECT_EQ(each->GetInfinite(), 1e6);
    EXPECT_EQ(each->FindObjectFromTag(1), nullptr);
  }
}

TEST_F(Factory, FindsItsObjectsByTagAndType) {
  HyxGeoFactory* const implicit = factory->GetImplicitGeoFactory();
  HyxIQelObject* const first = factory->CreateCartesianPoint(1, 0, 0);
  // Both interfaces draw from one sequence, so this implicit point gets tag 2 after the explicit
  // one got 1, and either interface finds both.
  HyxIQelObject* const second = implicit->CreateCartesianPoint(HyxMathPoint(2, 0, 0));
  EXPECT_EQ(implicit->FindObjectFromTag(1), first);
  EXPECT_EQ(factory->FindObjectFromTag(2, HyxPointType), second);
  EXPECT_EQ(factory->FindObjectFromTag(2, HyxCurveType), nullptr);

  const unsigned tags[] = {2, 0, 0xFFFFFFFF, 1};
  HyxListPtrHyxIQelObject found;
  // The list starts with an entry so that the next check shows that the call replaces its contents
  // and does not append.
  found.Append(first);
  factory->FindObjectsFromTag(4, tags, found);
  // The results keep the order of the tags, with null where nothing is found, so the caller can
  // match them by position.
  EXPECT_EQ(std::vector(found.begin(), found.end()), (std::vector<HyxIQelObject*>{second, nullptr, nullptr, first}));
  // A negative count reads no tags, so the null array does no harm. With a count of 1 the same
  // null is fatal.
  factory->FindObjectsFromTag(-1, nullptr, found);
  EXPECT_EQ(found.Size(), 0);
  EXPECT_EQ(ErrorOf([&] { factory->FindObjectsFromTag(1, nullptr, found); }), "HyxFatalError");
}

TEST_F(Factory, ListsItsGeometriesAndStepsOnOnlyFromOneThatItHolds) {
  HyxGeoFactory* const implicit = factory->GetImplicitGeoFactory();
  HyxGeoFactory* const other = HyxCreateQelContainer();
  // This gives the tags 1 and 3 to explicit points and 2 to an implicit one. The explicit
  // interface therefore lists "13" and the implicit one "123".
  for (HyxGeoFactory* creator : {factory, implicit, factory}) creator->CreateCartesianPoint(0, 0, 0);
  for (const auto& [lister, type, expected] :
       {std::tuple(factory, HyxPointType, "13"), {implicit, HyxGeometryType, "123"}, {implicit, HyxCurveType, ""}}) {
    std::string tags;
    for (HyxGeometry* geometry = lister->Next(nullptr, type); geometry; geometry = lister->Next(geometry, type))
      tags += std::to_string(geometry->GetPersistentTag());
    EXPECT_EQ(tags, expected);
  }

  HyxGeometry* const first = factory->Next(nullptr);
  // The reference keeps the object in memory after its removal, so that Next can still recognise
  // it as removed. Once it is given up, the same address is refused as invalid.
  HyxKept<HyxGeometry> held = HyxKeep(first);
  EXPECT_EQ(MessageIdOf([&] { other->Next(first); }), "GeoObIntValidObject_IncompatibleContainer_ERR_1924");
  factory->Remove(first);
  EXPECT_EQ(MessageIdOf([&] { factory->Next(first); }), "GeoObIntValidObject_RemovedObject_ERR_1923");
  held.reset();
  EXPECT_EQ(MessageIdOf([&] { factory->Next(first); }), "GeoObIntValidObject_InvalidAddress_ERR_1920");
  HyxCloseQelContainer(other);
}

TEST_F(Factory, RemovesOnlyWhatItHolds) {
  HyxGeoFactory* const other = HyxCreateQelContainer();
  HyxIQelObject* const own = factory->CreateCartesianPoint(1, 0, 0);
  HyxIQelObject* const foreign = other->CreateCartesianPoint(1, 0, 0);
  const auto removed = HyxKeep(factory->CreateCartesianPoint(2, 0, 0));
  // No reference is kept, so after its removal this pointer serves only as an address. The point
  // removed before it is kept and stays a real object.
  HyxIQelObject* const deleted = factory->CreateCartesianPoint(3, 0, 0);
  factory->Remove(removed.get());
  factory->GetImplicitGeoFactory()->Remove(deleted, HyxGeoFactory::HyxRemoveDependancies);

  HyxIQelObject* const notHeld[] = {nullptr, foreign, removed.get(), deleted, factory, factory->GetImplicitGeoFactory(),
                                    other};
  for (HyxIQelObject* object : notHeld)
    for (const auto dependancies : {HyxGeoFactory::HyxKeepDependancies, HyxGeoFactory::HyxRemoveDependancies})
      factory->Remove(object, dependancies);

  EXPECT_EQ(factory->FindObjectFromTag(1), own);
  EXPECT_EQ(factory->FindObjectFromTag(2), nullptr);
  EXPECT_EQ(factory->FindObjectFromTag(3), nullptr);
  EXPECT_EQ(other->FindObjectFromTag(1), foreign);
  // The tags 2 and 3 are not given out again after their objects were removed.
  EXPECT_EQ(factory->CreateCartesianPoint(4, 0, 0)->GetPersistentTag(), 4u);
  HyxCloseQelContainer(other);
}

TEST_F(Factory, OnceClosedHoldsNothingAndRefusesToCreate) {
  // The reference lets the point outlast the closing, so that it can be passed to Remove below.
  const auto point = HyxKeep(factory->CreateCartesianPoint(1, 2, 3));
  HyxCloseQelContainer(factory);

  for (HyxGeoFactory* each : {factory, factory->GetImplicitGeoFactory()}) {
    EXPECT_TRUE(each->IsNull());
    EXPECT_EQ(MessageIdOf([&] { each->CreateCartesianPoint(0, 0, 0); }), "GeoObInClosedFactory");
    // The factory is closed but still referenced, hence this message. Once the last reference has
    // gone, the address itself is refused, as CloseNeitherNullNorAFactoryThatHasEnded shows.
    EXPECT_EQ(MessageIdOf([&] { HyxCloseQelContainer(each); }), "GeoObInClosedFactory");
    EXPECT_EQ(each->GetGeoFactory(), factory);
    EXPECT_EQ(each->GetResolution() + each->GetModelSize() + each->GetInfinite(), 0);
    EXPECT_EQ(each->FindObjectFromTag(1), nullptr);
    EXPECT_EQ(each->Next(nullptr), nullptr);
    each->Remove(point.get());
  }
}

TEST_F(Factory, IsNotClosedThroughItsImplicitInterfaceNorWhileItCloses) {
  EXPECT_EQ(MessageIdOf([&] { HyxCloseQelContainer(factory->GetImplicitGeoFactory()); }),
            "GeoObInCloseImplicitFactory");

  std::string closing, creating;
  // The inner closing is refused although the model is still open in this phase, so a subscriber
  // cannot start a second closing within the first.
  const AtClosing before(AtClosing::Before, [&] { closing = MessageIdOf([&] { HyxCloseQelContainer(factory); }); });
  const AtClosing after(AtClosing::After,
                        [&] { creating = MessageIdOf([&] { factory->CreateCartesianPoint(0, 0, 0); }); });
  HyxCloseQelContainer(factory);
  EXPECT_EQ(closing, "GeoObInClosedFactory");
  EXPECT_EQ(creating, "GeoObInClosedFactory");
}

TEST_F(Factory, StaysOpenAfterAnErrorBeforeItsClosingAndIsReleasedAfterALaterOne) {
  factory->CreateCartesianPoint(0, 0, 0);
  // The order matters: after an error in Before the factory is still open and can be closed again,
  // while one in After leaves nothing for another pass. Each subscriber ends with its pass, so the
  // first does not disturb the second.
  for (const short phase : {AtClosing::Before, AtClosing::After}) {
    const AtClosing subscriber(phase, [] { HyxFatalError::Stop("subscriber"); });
    EXPECT_EQ(ErrorOf([&] { HyxCloseQelContainer(factory); }), "HyxFatalError");
    EXPECT_EQ(factory->IsNull(), phase == AtClosing::After);
    EXPECT_EQ(factory->FindObjectFromTag(1) == nullptr, phase == AtClosing::After);
  }
}

TEST_F(Factory, RefusesTheReleaseOfAnImplicitInterfaceThatWasNotHeld) {
  EXPECT_EQ(Refusal([&] { factory->GetImplicitGeoFactory()->Release(); }), InternalError(666));
  // The refused release has changed nothing, and the factory still creates, beginning with tag 1.
  EXPECT_EQ(factory->CreateCartesianPoint(0, 0, 0)->GetPersistentTag(), 1u);
}

TEST(ContainerFunctions, CloseNeitherNullNorAFactoryThatHasEnded) {
  HyxCloseQelContainer(nullptr);
  HyxGeoFactory* const factory = HyxCreateQelContainer();
  HyxCloseQelContainer(factory);
  EXPECT_EQ(MessageIdOf([&] { HyxCloseQelContainer(factory); }), "GeoObIntValidObject_InvalidAddress_ERR_1920");
}

TEST(ContainerFunctions, AFactoryThatIsReleasedUnclosedRemovesItsObjects) {
  HyxGeoFactory* const factory = HyxCreateQelContainer();
  const auto implicit = HyxKeep(factory->GetImplicitGeoFactory());
  const auto point = HyxKeep(factory->CreateCartesianPoint(0, 0, 0));
  // The result is 0 although the implicit interface is still kept, so that reference does not keep
  // the factory open.
  EXPECT_EQ(factory->Release(), 0u);
  EXPECT_TRUE(point->IsNull());
  EXPECT_TRUE(implicit->IsNull());
  // With the explicit interface gone, the implicit one answers with itself.
  EXPECT_EQ(implicit->GetGeoFactory(), implicit.get());
}

TEST(ContainerFunctions, RefuseAScaleThatTheSessionDoesNotAllow) {
  EXPECT_EQ(MessageIdOf([] { HyxCreateQelContainer(HyxQelScaleLarge); }),
            "GeoObIntIncompatibleScale_LargeScaleContainer_ERR_1927");
}

TEST(ContainerFunctions, GiveTheScaleAskedForWhereAllAreAllowed) {
  // The variable is given to a new process, so the other tests still see the session that refuses
  // the large scale.
  InNewProcess({{"HyxQelBigScaleOn", "1"}}, [] {
    for (const auto& [category, resolution] :
         {std::pair(HyxQelScaleSmall, 1e-5), {HyxQelScaleNone, 1e-3}, {HyxQelScaleLarge, 0.1}}) {
      const KeptOnPurpose kept;   // so that factories of all three scales are open together
      EXPECT_DOUBLE_EQ(HyxCreateQelContainer(category)->GetResolution(), resolution);
    }
  });
}

TEST(ContainerFunctions, GiveARootContainerUnderTheInterfaceAskedFor) {
  for (const char* name : {"HyxGeoFactory", "HyxIQelContainer"}) {
    const auto factory = HyxKeep(static_cast<HyxGeoFactory*>(QelCreateRootContainer(nullptr, name, 0.001)));
    HyxCloseQelContainer(factory.get());
    // AddRef returns the new count, so 2 means that only the reference kept here was left. The
    // Release below takes the added one back.
    EXPECT_EQ(factory->AddRef(), 2u) << "closing releases all that came with it";
    factory->Release();
  }

  HyxBaseUnknown* const other = QelCreateRootContainer(nullptr, "HyxGeoFactoryProtected", HyxQelScaleStandard);
  EXPECT_TRUE(other->IsAKindOf("HyxGeoFactoryProtected"));
  // The closing function takes a HyxGeoFactory, so that interface has to be queried first. The
  // reference from the query is given up at once, which leaves other as the last one.
  HyxCloseQelContainer(HyxKept<HyxGeoFactory>(HyxQuery<HyxGeoFactory>(other)).get());
  EXPECT_EQ(other->Release(), 0u);
}

TEST(ContainerFunctions, CloseARootContainerThatLacksTheInterface) {
  // The cast gives all entries one type, without which the list could not be deduced. A null name
  // is refused like an unknown one.
  for (const char* name : {"HyxLine", "", static_cast<const char*>(nullptr)}) {
    EXPECT_EQ(Refusal([&] { QelCreateRootContainer(nullptr, name, 0.001); }),
              InternalError(HyxTalvexInternalError::InterfaceBindingFailed));
  }
  const std::string message = MessageOf([] { QelCreateRootContainer(nullptr, "HyxLine", HyxQelScaleStandard); });
  EXPECT_NE(message.find("Binding of HyxGeoFactory implementation to HyxLine interface failed."), std::string::npos)
      << message;

  HyxListPtrHyxIQelUnknown alive;
  // No factory may remain after the refused bindings. The list covers the whole session, so a
  // factory left open by an earlier test in this process would also fail here.
  HyxQelQuerySession()->GetImplicitAliveFactories(alive);
  EXPECT_EQ(alive.Size(), 0);
}

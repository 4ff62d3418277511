// Chosen objects that are sent into a factory that is in use.
#include "HyxIQelDeltaLoad.h"
#include "HyxIQelDeltaSave.h"
#include "HyxQelDebug.h"
#include "HyxQelQuerySession.h"
#include "HyxQelStreamOperator.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelUnstreamByInjection.h"
#include "HyxStoFadingEdge.h"
#include "Talvex/Capture.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Listener.h"
#include "TalvexQel/StateOf.h"
#include "TalvexQel/WholeModel.h"
#include <sstream>

namespace {

using Error = HyxTalvexInternalError;

const int current = HyxQelStreamVersionOfNQelSaved();

HyxListPtrHyxIQelObject ListOf(std::initializer_list<HyxIQelObject*> objects) {
  HyxListPtrHyxIQelObject list;
  for (HyxIQelObject* object : objects) list.Append(object);
  return list;
}

Bytes Send(const HyxListPtrHyxIQelObject& objects) {
  HyxQelStream stream;
  std::unique_ptr<HyxQelStreamOperator>(HyxCreateQelStreamOperator(nullptr))->Save(stream, nullptr, objects, 0);
  return BytesIn(stream);
}

// Answers the objects that were sent.
HyxListPtrHyxIQelObject ReceiveFrom(HyxQelStream& stream, HyxGeoFactory* factory) {
  // Reads from where the stream stands, so messages that follow each other can be received one by
  // one.
  HyxListPtrHyxIQelObject objects;
  std::unique_ptr<HyxQelStreamOperator>(HyxCreateQelStreamOperator(factory))->Load(stream, nullptr, objects, 0);
  return objects;
}
// The bytes are taken by value, because the stream gets writable memory; the caller can send the
// same ones again.
HyxListPtrHyxIQelObject Receive(HyxGeoFactory* factory, Bytes bytes) {
  HyxQelStream stream(bytes.data(), bytes.size());
  return ReceiveFrom(stream, factory);
}

// The context is what the receiver has already: such objects are referred to by tag instead of
// being sent.
void SendDeltaTo(HyxQelStream& stream, const HyxListPtrHyxIQelObject& objects, const HyxListPtrHyxIQelObject& context) {
  HyxIQelDeltaSave save(stream);
  save.SetObjectsToSave(objects);
  save.SetContext(context);
  save.Run();
}
Bytes SendDelta(const HyxListPtrHyxIQelObject& objects, const HyxListPtrHyxIQelObject& context = {}) {
  HyxQelStream stream;
  SendDeltaTo(stream, objects, context);
  return BytesIn(stream);
}

HyxListPtrHyxIQelObject ReceiveDeltaFrom(HyxQelStream& stream, HyxGeoFactory* factory) {
  HyxIQelDeltaLoad load(stream);
  load.SetContext(factory);
  load.Run();
  HyxListPtrHyxIQelObject received;
  load.GetObjects(received);
  return received;
}
HyxListPtrHyxIQelObject ReceiveDelta(HyxGeoFactory* factory, Bytes bytes) {
  HyxQelStream stream(bytes.data(), bytes.size());
  return ReceiveDeltaFrom(stream, factory);
}

// All that the user of a factory sees of it.
std::string StateOf(const Model& model) {
  std::ostringstream text;
  HyxQelOutput output(&text);
  output.SetDedicatedToPersistentData(true);
  model.container->DumpElem(output);
  const HyxRootSharedDataQel& shared = *model.shared;
  // The last tag is part of the state, so a failed load that had used up tags would show even if
  // no object were left.
  text << shared._Status << ' ' << shared._MaxTag << ' ' << shared._CreationVersion << ' ' << shared._VersionRead << ' '
       << int(shared._AuthenticatedMode) << ' ' << model.container->IsUnstreamed();
  return text.str();
}

Measure* MeasureOf(HyxIQelObject* object) { return static_cast<Measure*>(object->GetAttribute(Measure::GetId())); }

int CountMeasuresOf(HyxIQelObject* object) {
  HyxListPtrHyxQelAttribute attributes;
  object->GetListAttribute(attributes, Measure::GetId());
  return attributes.Size();
}

// Tells whether all that the object depends on, but for the datums, has come with the last injection.
bool IsApart(HyxIQelObject* object, const Model& model, unsigned lastTagBefore) {
  HyxListPtrHyxIQelObject all;
  object->IsQelKb()->GetLinks(all, HyxQelAllLinks);
  all.Append(object);
  // New objects get tags above the highest one so far, which is how they are told apart. Datums
  // are excepted because the target uses its own instead of taking a second set.
  return std::ranges::all_of(all, [&](const HyxIQelObject* one) {
    return one->IsQelKb()->GetPersistentTag() > lastTagBefore || std::ranges::count(model.shared->_Datums, one) > 0;
  });
}

}

TEST(Injection, AddsEveryKindBesideWhatTheFactoryHas) {
  Model source, target;
  MakeEveryKind(source.factory);
  MakeEveryKind(target.factory);
  const HyxListPtrHyxIQelObject sent = ExplicitObjectsOf(source.factory), own = ExplicitObjectsOf(target.factory);
  const Bytes bytes = Send(sent);

  // The second round sends the same bytes again and must add another set of objects, not join the
  // first one.
  for (int round = 0; round < 2; ++round) {
    SCOPED_TRACE(round);
    const unsigned lastTag = target.shared->_MaxTag, count = target.shared->_ObjectCount;
    const HyxListPtrHyxIQelObject received = Receive(target.factory, bytes);
    ASSERT_EQ(received.Size(), sent.Size());
    for (int i = 1; i <= sent.Size(); ++i) {
      SCOPED_TRACE(sent[i]->IsA());
      EXPECT_EQ(ValuesOf(static_cast<HyxGeometry&>(*received[i])), ValuesOf(static_cast<HyxGeometry&>(*sent[i])));
      EXPECT_TRUE(IsApart(received[i], target, lastTag));
    }
    // The datums of the source don't add to the count, since the target has its own.
    EXPECT_EQ(target.shared->_ObjectCount - count, source.shared->_ObjectCount - source.shared->_Datums.size());
    ASSERT_TRUE(MeasureOf(received[1]));
    // The first two objects shared one measure and must share one again afterwards, whose link
    // leads to the received copy and not back into the source.
    EXPECT_EQ(MeasureOf(received[1]), MeasureOf(received[2]));
    EXPECT_EQ(MeasureOf(received[1])->from, received[2]);
    // The factory's own measure isn't among what was sent, so the target keeps just the one it
    // had.
    EXPECT_EQ(CountMeasuresOf(target.factory), 1);
  }
  for (HyxIQelObject* object : own)
    EXPECT_EQ(target.factory->FindObjectFromTag(object->IsQelKb()->GetPersistentTag()), object);
}

TEST(Injection, OfADeltaJoinsWhatTheFactoriesHaveInCommon) {
  Model source, copy;
  HyxPlane* const plane = source.factory->CreatePlane(HyxMathPlane({0, 0, 5}, HyxMathI, HyxMathJ));
  source.shared->GetDatum(HyxGeoFactory::O);
  Bytes whole = Save(source, current);
  // A loaded copy has the same tags as the source, which is what a delta relies on.
  ASSERT_FALSE(Load(copy, whole));
  const unsigned count = copy.shared->_ObjectCount;

  Creator& creator = *Creator::GetFactoryProtectedInterface(source.factory);
  HyxPLine* const line = creator.CreatePLine(plane->CreateParam(0, 0), plane->CreateParam(1, 2), plane);
  // Both objects are asked for, but the plane is in the context. So only line is new and the count
  // grows by one, while the answer names both in the order in which they were given.
  const Bytes delta = SendDelta(ListOf({line, plane}), /*context*/ ListOf({plane}));
  const HyxListPtrHyxIQelObject received = ReceiveDelta(copy.factory, delta);
  ASSERT_EQ(received.Size(), 2);
  EXPECT_EQ(copy.shared->_ObjectCount, count + 1);
  EXPECT_EQ(received[1]->IsQelKb()->GetPersistentTag(), line->GetPersistentTag());
  EXPECT_EQ(received[2], copy.factory->FindObjectFromTag(plane->GetPersistentTag()));
  EXPECT_EQ(static_cast<HyxPLine*>(received[1])->GetSurface(), received[2]);

  // The delta keeps the sender's tags, so receiving it twice must fail on a tag that is in use,
  // and the failure must leave no trace.
  const std::string before = StateOf(copy);
  const HyxKept<HyxError> error = Caught([&] { ReceiveDelta(copy.factory, delta); });
  ASSERT_TRUE(error) << "the tag is taken now";
  EXPECT_EQ(error->GetId(), Error::CorruptedContainer);
  EXPECT_EQ(StateOf(copy), before);

  // With tags of their own, the same objects can be added any number of times.
  const auto plainOperator = [](HyxGeoFactory* factory) {
    return std::unique_ptr<HyxQelStreamOperator>(HyxCreateQelStreamOperator(factory));
  };
  HyxQelStream stream(0ull, HyxQelStreamMemory);
  {
    HyxQelSafeHashTable known;
    // The plane is known to both sides and so isn't sent. On the way out the table names the
    // sender's plane, on the way in the receiver's own one.
    known.Insert(plane);
    plainOperator(source.factory)->Save(stream, &known, ListOf({line}), /*strict*/ 0);
  }
  HyxQelSafeHashTable known;
  known.Insert(received[2]);
  HyxListPtrHyxIQelObject again;
  for (int i = 0; i < 2; ++i) {
    stream.Reset();
    plainOperator(copy.factory)->Load(stream, &known, again, /*strict*/ 0);
  }
  ASSERT_EQ(again.Size(), 2);
  EXPECT_NE(again[1], again[2]);
  for (HyxIQelObject* other : again) EXPECT_EQ(static_cast<HyxPLine*>(other)->GetSurface(), received[2]);
}

// Somebody stores links of his own beside the objects.
TEST(Injection, CanStandInAFactoryRecordBesideLinks) {
  Model source, copy;
  HyxPoint* const common = source.Point(1);
  Bytes whole = Save(source, current);
  ASSERT_FALSE(Load(copy, whole));
  const HyxListPtrHyxIQelObject sent = ListOf({source.Point(2)});
  const auto plain = [&](HyxQelStream& stream) {
    std::unique_ptr<HyxQelStreamOperator>(HyxCreateQelStreamOperator(nullptr))->Save(stream, nullptr, sent, 0);
  };
  const auto delta = [&](HyxQelStream& stream) { SendDeltaTo(stream, sent, /*context*/ ListOf({common})); };
  const struct {
    std::function<void(HyxQelStream&)> send;
    HyxListPtrHyxIQelObject (*receive)(HyxQelStream&, HyxGeoFactory*);
  } cases[] = {{delta, ReceiveDeltaFrom}, {plain, ReceiveFrom}};
  // The delta goes first: it needs the sender's tag to be free in the copy, and the plain message
  // gives its object a tag that the copy chooses.
  for (const auto& [send, receive] : cases) {
    HyxQelStream stream;
    HyxQelStream::u64 place;
    unsigned short level;
    stream.OpenFactoryForWrite(source.factory, place, level);
    send(stream);
    // The link stands behind the objects. It reads back rightly only if receive stops exactly
    // where send has stopped.
    stream.WriteObject(common);
    stream.CloseFactoryForWrite(place, level);

    stream.Reset();
    HyxIQelObject* link;
    // Reading follows the order of writing step by step, and each closing call takes the place and
    // the level that its opening call has set.
    stream.OpenFactoryForRead(copy.factory, place, level);
    EXPECT_EQ(receive(stream, copy.factory).Size(), 1);
    stream.ReadObject(link);
    stream.CloseFactoryForRead(place, level);
    EXPECT_EQ(link, copy.factory->FindObjectFromTag(common->GetPersistentTag()));
  }
}

// A listener can't make the load fail any more, whatever it does.
TEST(Injection, IsHeardOfOnceItHasSucceeded) {
  Model source, target;
  Creator& creator = *Creator::GetFactoryProtectedInterface(source.factory);
  // hidden is implicit and isn't in the list that is sent. It comes along because the line lies on
  // it, but is reported only once events on implicit objects are switched on.
  HyxPlane* const hidden = source.factory->GetImplicitGeoFactory()->CreatePlane(HyxMathOIJ);
  HyxPLine* const line = creator.CreatePLine(hidden->CreateParam(0, 0), hidden->CreateParam(1, 2), hidden);
  const Bytes bytes = Send(ListOf({line, source.factory->CreateCartesianPoint(4, 5, 6)}));

  std::vector<HyxIQelUnknown*> created;
  const Listener listener(target.factory, [&](HyxIQelUnknown* object, int notification) {
    if (notification != Listener::Created) return;
    created.push_back(object);
    HyxFatalError::Stop("a listener that objects");
  });
  EXPECT_TRUE(Caught([&] { Receive(target.factory, {bytes.begin(), bytes.end() - 9}); })) << "cut off there";
  EXPECT_TRUE(created.empty());
  const HyxListPtrHyxIQelObject received = Receive(target.factory, bytes);
  // Both objects are reported in the order of the answer, although the listener throws at the
  // first one already.
  EXPECT_EQ(created, std::vector<HyxIQelUnknown*>(received.begin(), received.end()));

  const HyxScopedValue implicitToo(HyxQelDebug::EventsOnImplicit, 1);
  created.clear();
  const unsigned count = target.shared->_ObjectCount;
  Receive(target.factory, bytes);
  EXPECT_EQ(created.size(), target.shared->_ObjectCount - count);
}

// As at the end of any other load, the objects are frozen only after that.
TEST(Injection, LetsAListenerChangeItsObjects) {
  Model source, target;
  const Bytes bytes = Send(ListOf({source.Point(1), source.Point(2)}));
  HyxCartesianPoint* const own = target.Point(3);   // under a tag that the record has, too
  struct Listener : HyxQelEventImplicitFactoryLife {
    explicit Listener(HyxGeoFactory* factory)
        : HyxQelEventImplicitFactoryLife(HyxQelQuerySession()), factory(factory) {}
    void Creating(HyxGeoFactory*) override {}
    void Closing(HyxGeoFactory*, short) override {}
    void Streaming(HyxGeoFactory*, HyxQelStream*, short) override {}
    void UnStreaming(HyxGeoFactory*, HyxQelStream*, short phase) override {
      if (phase != After) return;
      const HyxListPtrHyxIQelObject all = ExplicitObjectsOf(factory);
      // own is first in this list, so the second and third are the two received points. One is
      // removed and the other moved while the load isn't finished.
      factory->Remove(all[2]);
      static_cast<HyxCartesianPoint*>(all[3])->SetX(9);
    }
    HyxGeoFactory* const factory;
  } listener(target.factory);

  const HyxListPtrHyxIQelObject received = Receive(target.factory, bytes);
  ASSERT_EQ(received.Size(), 1);
  auto* const changed = static_cast<HyxCartesianPoint*>(received[1]);
  EXPECT_EQ(changed->GetX(), 9);
  // After the load the received point is frozen and refuses a change, whereas own, which was there
  // before, can still be moved.
  EXPECT_NE(ErrorOf([&] { changed->SetX(8); }), "none");
  EXPECT_EQ(ErrorOf([&] { own->SetX(8); }), "none");
  EXPECT_TRUE(HyxQelDebug::HasBeenDone(target.factory, HyxQelFactoryGeometryInjected));
}

TEST(Injection, OfARecordThatDoesntFitLeavesTheFactoryAsItWas) {
  Model source, used, empty;
  used.factory->CreateCartesianPoint(1, 2, 3);
  // Gives the source a unit that the targets don't have, which makes its records unfit for them.
  source.shared->SetUnit(1);
  HyxPoint* const point = source.factory->CreateCartesianPoint(4, 5, 6);
  const Bytes bytes = Send(ListOf({point})), ofDelta = SendDelta(ListOf({point}));
  // Even an empty factory keeps its own unit instead of taking over that of the record.
  for (Model* target : {&used, &empty}) {
    const std::string before = StateOf(*target);
    const std::function<void()> loads[] = {[&] { Receive(target->factory, bytes); },
                                           [&] { ReceiveDelta(target->factory, ofDelta); }};
    for (const std::function<void()>& load : loads) {
      const HyxKept<HyxError> error = Caught(load);
      ASSERT_TRUE(error);
      EXPECT_STREQ(error->GetMsgId(), "GeoObInIncompatibleFactoryTolerances_ERR_1008");
      EXPECT_EQ(StateOf(*target), before);
    }
  }
}

// Whoever hears of the end may still refuse it.
TEST(Injection, ThatIsRefusedLateLeavesOnlyWhatOthersReferToByThen) {
  struct Refusal : HyxQelEventImplicitFactoryLife {
    explicit Refusal(std::function<void()> beforehand)
        : HyxQelEventImplicitFactoryLife(HyxQelQuerySession()), beforehand(std::move(beforehand)) {}
    void Creating(HyxGeoFactory*) override {}
    void Closing(HyxGeoFactory*, short) override {}
    void UnStreaming(HyxGeoFactory*, HyxQelStream*, short phase) override {
      // By this phase the new objects are in the factory, so beforehand can refer to them before
      // the load is refused.
      if (phase != After) return;
      beforehand();
      HyxFatalError::Stop("a listener that objects");
    }
    void Streaming(HyxGeoFactory*, HyxQelStream*, short) override {}
    const std::function<void()> beforehand;
  };

  Model source, target;
  Creator& creator = *Creator::GetFactoryProtectedInterface(source.factory);
  for (int i = 0; i < 3; ++i) {
    HyxPlane* const plane = source.factory->CreatePlane(HyxMathOIJ);
    HyxPLine* const line = creator.CreatePLine(plane->CreateParam(0, 0), plane->CreateParam(1, 2), plane);
    // The line lies on the plane and the plane carries a measure that links to the line, so
    // neither of a pair can stay without the other.
    plane->PutAttribute(new Measure(i, line));
  }
  const Bytes bytes = Send(ExplicitObjectsOf(source.factory));
  auto *const ofFactory = new Measure(4), *const ofPoint = new Measure(5);
  target.factory->PutAttribute(ofFactory);
  target.factory->CreateCartesianPoint(1, 2, 3)->PutAttribute(ofPoint);
  target.factory->CreateCartesianPoint(4, 5, 6);
  const std::string before = StateOf(target);
  std::vector<unsigned> tags = TagsOf(target);
  {
    // Third in the list is the first new object, behind the two points. A measure made during the
    // load doesn't hold it, and both go.
    const Refusal refusal([&] { target.factory->PutAttribute(new Measure(6, ExplicitObjectsOf(target.factory)[3])); });
    EXPECT_TRUE(Caught([&] { Receive(target.factory, bytes); }));
    EXPECT_EQ(StateOf(target), before);
  }

  // Measures from before the load do hold what they link to, so the pair stays. Each of the two
  // rounds leaves one more pair: 2 tags become 4, then 6.
  for (Measure* const older : {ofFactory, ofPoint}) {
    unsigned plane = 0;
    const Refusal refusal([&] {
      // Behind the old objects come three pairs, each plane before its line, so the fourth new one
      // is the line of the second pair.
      HyxIQelObject* const line = ExplicitObjectsOf(target.factory)[tags.size() + 4];
      plane = static_cast<HyxPLine*>(line)->GetSurface()->GetPersistentTag();
      older->AddLink(line);
    });
    EXPECT_TRUE(Caught([&] { Receive(target.factory, bytes); }));
    tags.insert(tags.end(), {plane, plane + 1});   // which refer to each other
    EXPECT_EQ(TagsOf(target), tags);
  }
  EXPECT_EQ(Receive(target.factory, bytes).Size(), 6);
  Model loaded;
  Bytes saved = Save(target, current);
  EXPECT_FALSE(Load(loaded, saved));
  EXPECT_EQ(TagsOf(loaded).size(), tags.size() + 6);

  // When it can't be told who refers to them, they don't stay half-read.
  struct Untold : Node {
    void GetLinksQel(HyxListPtrHyxIQelObject&, HyxQelLinkType, HyxRawCollint*, HyxListValHyxString*) override {
      HyxFatalError::Stop("links that can't be told");
    }
  };
  // Whether someone refers to the new objects is found by asking for links, and this object raises
  // when it is asked. Then none of the new ones stays, whatever ofPoint links to.
  target.Add<Untold>();
  tags = TagsOf(target);
  const Refusal refusal([&] { ofPoint->AddLink(ExplicitObjectsOf(target.factory)[tags.size()]); });
  EXPECT_TRUE(Caught([&] { Receive(target.factory, bytes); }));
  EXPECT_EQ(TagsOf(target), tags);
}

// Beyond some depth, what goes with an object waits for its turn.
TEST(Injection, ThatFailsWithinARemovalLeavesThatAlone) {
  struct Removal : HyxQelEventRemoveComponent {
    Removal(HyxGeoFactory* factory, std::function<void()> hear)
        : HyxQelEventRemoveComponent(factory, HyxGeometryType), hear(std::move(hear)) {}
    void ComponentLife(HyxIQelUnknown*) override { hear(); }
    const std::function<void()> hear;
  };

  Model source, target;
  source.shared->SetUnit(1);
  const Bytes ofOtherUnit = Send(ListOf({source.Point(1)}));
  Node* top = target.Add();
  // Each node holds the one made before it, so removing the top one sets off a chain of 600
  // further removals before the bottom is reached.
  for (int i = 0; i < 600; ++i) {
    Node* const above = target.Add();
    above->LinkTo(top);
    top->SetRemovable(1);
    top = above;
  }
  Node* const last = target.Add();
  top->LinkTo(last);   // goes when some of the others are still waiting
  last->SetRemovable(1);
  bool isHeard = false;
  const Removal removal(target.factory, [&] {
    // Waits for the moment when nothing uses last any more, and acts once, as the removals that
    // follow are heard here too.
    if (isHeard || last->GetTrueUseCount() > 0) return;
    isHeard = true;
    // The unit doesn't fit, so this load fails while the outer removal still has objects waiting.
    // Clearing up after it must not touch those, and the end must find the factory empty.
    EXPECT_TRUE(Caught([&] { Receive(target.factory, ofOtherUnit); }));
  });
  target.factory->Remove(top->Interface());
  EXPECT_TRUE(isHeard);
  EXPECT_EQ(target.shared->_ObjectCount, 0u);
}

TEST(Injection, TranslatesTheVerticesOfAFadingEdge) {
  Model source, target;
  target.factory->CreateCartesianPoint(1, 2, 3);
  HyxPoint* const first = source.factory->CreateCartesianPoint(4, 5, 6);
  HyxPoint* const missing = source.factory->CreateCartesianPoint(7, 8, 9);
  HyxRawCollint vertices;
  // The edge keeps bare tags as numbers, not links, so a load that gives out new tags has to
  // translate them.
  for (const HyxPoint* vertex : {first, missing}) vertices.Append(static_cast<int>(vertex->GetPersistentTag()));
  first->PutAttribute(new HyxStoFadingEdge(vertices, 0, 1, /*isClosed*/ 0));
  const HyxListPtrHyxIQelObject received = Receive(target.factory, Send(ListOf({first})));
  ASSERT_EQ(received.Size(), 1);
  auto* const edge = static_cast<HyxStoFadingEdge*>(received[1]->GetAttribute(HyxStoFadingEdge::GetId()));
  ASSERT_TRUE(edge);
  EXPECT_EQ(unsigned(edge->GetVerticesTags()[1]), received[1]->GetPersistentTag());
  // missing wasn't sent, so its tag has no counterpart in the target and becomes 0.
  EXPECT_EQ(edge->GetVerticesTags()[2], 0);
}

TEST(Injection, OfDoubtfulGeometryMakesTheFactoryDoubtful) {
  Model source, target;
  HyxPoint* const point = source.factory->CreateCartesianPoint(4, 5, 6);
  target.factory->CreateCartesianPoint(1, 2, 3);
  target.shared->_AuthenticatedMode = 2;
  target.shared->_CreationVersion = 1716;
  source.shared->_CreationVersion = 1131;
  Receive(target.factory, Send(ListOf({point})));
  // The creation version of the source passes to the target, 1716 becoming 1131, while the mode
  // stays at 2 until a source with mode 3 is injected.
  EXPECT_EQ(target.shared->_CreationVersion, 1131);
  EXPECT_EQ(target.shared->_AuthenticatedMode, 2);
  EXPECT_FALSE(target.shared->_InitialSelection);

  source.shared->_AuthenticatedMode = 3;
  Receive(target.factory, Send(ListOf({point})));
  EXPECT_EQ(target.shared->_AuthenticatedMode, 3);
}

TEST(Injection, OfADamagedRecordLeavesTheFactoryAsItWas) {
  const Capture errors(HyxQelOutput::GetErr()), trace(HyxQelOutput::GetOut());
  Model small, large;
  HyxLine* const line = small.factory->CreateLine(HyxMathO, HyxMathPoint(1, 2, 3));
  line->PutAttribute(new Measure(7, small.factory->CreateCartesianPoint(4, 5, 6)));
  // The last version without a checksum, which would refuse most damaged records before they are read.
  constexpr int withoutChecksum = 1694;
  MakeEveryKind(large.factory, withoutChecksum);

  const auto receiveOld = [](HyxGeoFactory* factory, Bytes bytes) {
    HyxQelStream stream(bytes.data(), bytes.size());
    // The old versions are read by the engine directly; scope is handed to it and has to live
    // until it has finished.
    HyxQelUnstreamByInjection scope(factory);
    stream.GetEngine().Unserialize_Injection(stream, &scope, HyxRootSharedDataQel::GetSharedData(factory));
  };
  const auto receive = [](HyxGeoFactory* factory, Bytes bytes) { Receive(factory, std::move(bytes)); };
  const struct {
    const char* name;
    Bytes whole;
    std::function<void(HyxGeoFactory*, Bytes)> receive;
    size_t step;
  } cases[] = {{"current version", Send(ListOf({line})), receive, 1},
               {"small", Save(small, withoutChecksum), receiveOld, 1},
               {"large", Save(large, withoutChecksum), receiveOld, 31}};
  for (const auto& [name, whole, receive, step] : cases) {
    int accepted = 0;
    // With a step of 31, even and odd places take turns, so the large record gets both sorts of
    // damage below at a bearable number of loads.
    for (size_t place = 0; place < whole.size(); place += step) {
      SCOPED_TRACE(testing::Message() << name << ", byte " << place);
      Model target;
      target.factory->CreateLine(HyxMathO, HyxMathPoint(4, 2, 3));
      const std::string before = StateOf(target);
      // The bytes in front of each place must be refused when they stand alone, beginning with
      // none at all.
      EXPECT_TRUE(Caught([&] { receive(target.factory, {whole.begin(), whole.begin() + place}); })) << "cut off there";
      ASSERT_EQ(StateOf(target), before);

      Bytes changed = whole;
      // At an odd place the whole byte is inverted, at an even one a single bit: place 12 has 12 %
      // 8 = 4 and flips bit 4, the value 16.
      changed[place] ^= place % 2 ? 0xFF : 1 << place % 8;
      const HyxKept<HyxError> error = Caught([&] { receive(target.factory, changed); });
      // Damage may be refused or go unnoticed, but a HyxFatalError isn't an acceptable answer.
      ASSERT_FALSE(error && error->IsAKindOf("HyxFatalError")) << error->GetNLSMessage().CastToCharPtr();
      accepted += !error;
      if (error) { ASSERT_EQ(StateOf(target), before); }
      // The whole record must still load into the same target, which shows that the failures
      // before left nothing in the way.
      EXPECT_FALSE(Caught([&] { receive(target.factory, whole); }));
    }
    if (whole == cases[0].whole) { EXPECT_EQ(accepted, 9); }   // the stamp and the authenticated mode
  }
}

// The length, the number of the objects and their tags stand in front of what the checksum covers.
TEST(Injection, NeverBringsOtherObjectsWhenABitInFrontOfTheRecordHasChanged) {
  Model source;
  HyxPoint *const first = source.Point(1), *const second = source.Point(2);
  first->PutAttribute(new Measure(7, source.Point(3)));   // so this one is sent, too
  const struct {
    const char* name;
    HyxListPtrHyxIQelObject sent;
    std::function<Bytes(const HyxListPtrHyxIQelObject&)> send;
    HyxListPtrHyxIQelObject (*receive)(HyxQelStream&, HyxGeoFactory*);
  } cases[] = {{"one object", ListOf({first}), Send, ReceiveFrom},
               {"one of them twice", ListOf({second, first, second}), Send, ReceiveFrom},
               {"delta", ListOf({second, first}), [](const auto& sent) { return SendDelta(sent); }, ReceiveDeltaFrom}};
  for (const auto& [name, sent, send, receive] : cases) {
    SCOPED_TRACE(name);
    const Bytes message = send(sent);
    // One object makes 1 + 8 + 4 + 4 = 17 bytes and so 136 bits to try, three make 25 bytes and
    // 200 bits.
    const size_t head = 1 + 8 + 4 + 4 * sent.Size();
    for (size_t bit = 0; bit < 8 * head; ++bit) {
      SCOPED_TRACE(bit);
      Bytes two = message;
      // The message stands there twice, so that a wrong length has something to run into, and a
      // first load that passes must leave the stream at the start of the second.
      two.insert(two.end(), message.begin(), message.end());
      two[bit / 8] ^= 1 << bit % 8;
      HyxQelStream stream(two.data(), two.size());
      for (int i = 0; i < 2; ++i) {
        // A new target for each load, because a delta needs its tags to be free.
        Model target;
        HyxListPtrHyxIQelObject received;
        const HyxKept<HyxError> error = Caught([&] { received = receive(stream, target.factory); });
        if (error) {
          EXPECT_FALSE(error->IsAKindOf("HyxFatalError"));
          break;
        }
        ASSERT_EQ(received.Size(), sent.Size());
        for (int k = 1; k <= sent.Size(); ++k)
          EXPECT_EQ(ValuesOf(static_cast<HyxGeometry&>(*received[k])), ValuesOf(static_cast<HyxGeometry&>(*sent[k])));
      }
    }
  }
}

// The receiver has removed what the sent objects need.
TEST(Injection, OfADeltaCantBringBackWhatWasRemoved) {
  Model source, copy;
  HyxLine* const line = source.factory->CreateLine(HyxMathO, HyxMathPoint(1, 2, 3));
  Bytes whole = Save(source, current);
  ASSERT_FALSE(Load(copy, whole));
  // The delta will still name line as context, but the copy no longer has it.
  copy.factory->Remove(copy.factory->FindObjectFromTag(line->GetPersistentTag()));
  Creator& creator = *Creator::GetFactoryProtectedInterface(source.factory);
  HyxPoint* const plain = source.factory->CreateCartesianPoint(4, 5, 6);
  plain->PutAttribute(new Measure(1, line));
  HyxPoint* const defined = creator.CreatePointOnCurve(line->CreateParam(1), line);
  const auto send = [&](HyxPoint* point) { return SendDelta(ListOf({point}), /*context*/ ListOf({line})); };
  const std::string before = StateOf(copy);
  // defined lies on the line and can't be made without it, so the load fails with an ordinary
  // error and changes nothing.
  const HyxKept<HyxError> error = Caught([&] { ReceiveDelta(copy.factory, send(defined)); });
  ASSERT_TRUE(error);
  EXPECT_FALSE(error->IsAKindOf("HyxFatalError"));
  EXPECT_EQ(StateOf(copy), before);
  // plain only carries a measure that links to the line. It comes in, and the link stays in the
  // list as null.
  const HyxListPtrHyxIQelObject received = ReceiveDelta(copy.factory, send(plain));
  ASSERT_EQ(received.Size(), 1);
  HyxListPtrHyxIQelObject links;
  MeasureOf(received[1])->GetLinks(links);
  ASSERT_EQ(links.Size(), 1);
  EXPECT_FALSE(links[1]);
}

// Whoever hears of an event may work on the model there, and nothing is lost.
//
// Each operation runs once for each of its events and each kind of work, which is done there. Afterwards a whole save
// of the model and its chain of saves must load, and be alike. A new row of either table is tried with all of the
// other.
#include "HyxForEachStreamAttribute.h"
#include "HyxIQelDeltaLoad.h"
#include "HyxIQelDeltaSave.h"
#include "HyxMacroPoint.h"
#include "HyxQelErrorLog.h"
#include "HyxQelQuerySession.h"
#include "HyxQelStreamOperator.h"
#include "HyxTalvexError.h"
#include "TalvexQel/ForeignData.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/SavedChain.h"

namespace {

// Calls hear(event) at each event of a factory, and when a Witness is saved or loaded, but not at what comes of the
// work that is done there.
class EventsOf : HyxQelEventCallback,
                 HyxQelEventGraphicModification,
                 HyxQelEventRemoveComponent,
                 HyxQelEventImplicitFactoryLife,
                 HyxQelEventStreamSizeObject {
public:
  typedef std::function<void(const std::string& event)> Handler;

  // Most of the bases are tied to the model's factory, but the one for the life of factories is
  // tied to the session, and so its events are filtered with IsOurs.
  EventsOf(Model& model, Handler hear)
      : HyxQelEventCallback(model.factory), HyxQelEventGraphicModification(model.factory),
        HyxQelEventRemoveComponent(model.factory, HyxGeometryType),
        HyxQelEventImplicitFactoryLife(HyxQelQuerySession()), HyxQelEventStreamSizeObject(model.factory),
        _container(model.container), _hear(std::move(hear)) {
    // Witness has no other way to reach the listener. There is room for one at a time: a second
    // would replace the first, and its end would leave none.
    current = this;
  }
  ~EventsOf() { current = nullptr; }

  // Passes on the event as its name and kind, such as "StreamSize 3", or "ComponentLife 0" where
  // there is no kind. Tests compare these strings.
  void Hear(const char* event, int kind = 0) {
    if (_isWorking) return;
    // Work causes events of its own, and without this mark it would start again from within
    // itself. The scope also clears the mark when the work throws, as some kinds do.
    const HyxScopedValue working(_isWorking, true);
    _hear(std::string(event) + " " + std::to_string(kind));
  }

  static inline EventsOf* current = nullptr;
  HyxQelStream *ofEndedSave = nullptr, *ofEndedLoad = nullptr;   // each while its end is heard

private:
  typedef unsigned long long Size;

  void Callback(HyxIQelUnknown*, Notification kind) override { Hear("Callback", kind); }
  void GraphicModification(HyxIQelUnknown*, GraphicModif kind) override { Hear("GraphicModification", kind); }
  void ComponentLife(HyxIQelUnknown*) override { Hear("ComponentLife"); }
  void Creating(HyxGeoFactory*) override {}
  void Closing(HyxGeoFactory*, short) override {}
  void UnStreaming(HyxGeoFactory* factory, HyxQelStream* stream, short phase) override {
    // Set just for the end of a load and put back on leaving, even by an exception. A load within
    // a load so gives the outer stream back afterwards.
    const HyxScopedValue ended(ofEndedLoad, phase == After ? stream : nullptr);
    if (IsOurs(factory)) Hear("UnStreaming", phase);
  }
  void Streaming(HyxGeoFactory* factory, HyxQelStream* stream, short phase) override {
    const HyxScopedValue ended(ofEndedSave, phase == After ? stream : nullptr);
    if (IsOurs(factory)) Hear("Streaming", phase);
  }
  void StreamSize(short type, HyxQelObject*, Size, short) override { Hear("StreamSize", type); }
  void UnStreamSize(int type, HyxQelObject*, Size) override { Hear("UnStreamSize", type); }
  void StreamAttributeSize(short, HyxQelAttributeDef*, Size, Size, short) override { Hear("StreamAttributeSize"); }
  void UnStreamAttributeSize(short, HyxQelAttributeDef*, Size, Size) override { Hear("UnStreamAttributeSize"); }

  // Compares containers, since the container is what identifies the model here, whichever of its
  // factories the event names.
  bool IsOurs(const HyxGeoFactory* factory) const {
    return HyxQelContainer::GetContainer(factory, HyxQelImplicit) == _container;
  }

  const HyxQelContainer* const _container;
  const Handler _hear;
  bool _isWorking = false;
};

// An attribute whose class does work when it is saved or loaded.
class Witness : public HyxQelStreamAttribute {
  HyxDeclareAttribute(Witness)
  void Stream(HyxQelStream&) const override { Tell("Stream"); }
  // Neither direction moves any data of its own; the attribute is there to be heard of.
  void UnStream(HyxQelStream&) override { Tell("UnStream"); }
  // The assignment also gives the result: the attribute can be streamed at any version, and must
  // be.
  unsigned char IsStreamable(int, unsigned char& mustStream) const override { return mustStream = 1; }

private:
  // Is silent without a listener, as in the loads that check the result. While there is one, it
  // tells of the witnesses of other models too, since no factory is compared.
  static void Tell(const char* event) {
    if (EventsOf::current) EventsOf::current->Hear(event);
  }
};
HyxImplementAttribute(Witness, HyxQelStreamAttribute, "WorkInEvents", 1)

// A model with all that its owner has saved of it.
struct Worked : SavedModel {
  Worked() { factory->PutAttribute(notes); }

  // Walks the implicit factory to its end, so implicit objects count as well. Gives null for an
  // empty model, which callers have to expect.
  HyxGeometry* Newest() const {
    HyxGeometry* newest = nullptr;
    for (HyxGeometry* next = nullptr; (next = factory->GetImplicitGeoFactory()->Next(next));) newest = next;
    return newest;
  }
  void SaveAll() {
    HyxQelStream stream;
    HyxQelDebug::HyxSaveQelContainer(factory, stream);
    // Reached only if the save raised no error, so each entry is a save that claimed success and
    // has to load.
    wholeSaves.push_back(BytesIn(stream));
  }
  void SaveChanges() {
    HyxQelStream stream;
    HyxQelDebug::QelIncrementalSaveContainer(factory, stream, HyxQelDebug::DefaultVersion);
    // A save that fails adds no file, and the next one has to continue the chain from the last
    // that succeeded.
    files.push_back(BytesIn(stream));
  }

  // The newest object comes before those that it is defined on.
  void SaveChosen() {
    HyxListPtrHyxIQelObject chosen;
    chosen.Append(Newest());
    // The first object of the factory, which in a model from MakeContents is the point that the
    // line's measure links to.
    chosen.Append(factory->Next(nullptr));
    HyxQelStream stream;
    stream.GetEngine().Serialize_Federators(stream, chosen, HyxQelStreamVersionOfNQelSaved());
    wholeSaves.push_back(BytesIn(stream));
  }

  Measure* const notes = new Measure;
  std::vector<Bytes> wholeSaves;   // and the chain
};

// Some objects are defined on others, one of them on a newer one.
void MakeContents(Worked& model) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(model.factory);
  HyxCartesianPoint* const point = model.Point(1);
  // Made before the line but filled last, with a point on that line: this is the old object that
  // depends on a newer one.
  HyxMacroPoint* const above = model.factory->CreateMacroPoint();
  HyxLine* const line = model.factory->CreateLine(point->GetMathPoint(), HyxMathPoint(4, 5, 6));
  // The measure links to the point, so that a save has to keep a reference from an attribute too.
  line->PutAttribute(new Measure(3, point));
  line->PutAttribute(new Witness);
  model.factory->GetImplicitGeoFactory()->CreateCartesianPoint(2, 0, 0);
  creator.CreateTabulatedCylinder(line, HyxMathK, 0, 20);
  above->Append(creator.CreatePointOnCurve(line->CreateParam(1), line));
}

// The cast holds only while the first object is a point, as it is after MakeContents, which makes
// one before anything else.
HyxCartesianPoint& PointOf(Worked& model) { return static_cast<HyxCartesianPoint&>(*model.factory->Next(nullptr)); }

void MakeSavedModel(Worked& model) {
  MakeContents(model);
  model.SaveChanges();
}

// Leaves something of each sort for the next save in the chain: a changed point, a removed object,
// and a second set of new ones.
void MakeChangedModel(Worked& model) {
  MakeSavedModel(model);
  PointOf(model).SetX(9);
  model.factory->Remove(model.Newest());
  MakeContents(model);
}

// A model as others have saved it: whole with a light object, as a chain, and as chosen objects, which also stand
// behind each of the other saves. There is also a point that others have put on a curve of it since.
struct Sample {
  Sample() {
    Worked model;
    MakeSavedModel(model);
    model.Point(2);
    PointOf(model).SetX(3);
    // Made last, so that it is the last of the explicit objects below, which is the one saved as
    // light.
    Creator::GetFactoryProtectedInterface(model.factory)->CreateForeignCurve(new CubicData);
    model.SaveChanges();
    // Two files: one by MakeSavedModel, and one with the changes since.
    chain = model.files;

    HyxQelStream withLight, chosen;
    HyxListPtrHyxIQelObject all = ExplicitObjectsOf(model.factory), light;
    // These lists count from 1, so the size is the index of the last object.
    light.Append(all[all.Size()]);
    HyxIQelObjectsSave(withLight).Save(all, &light);
    whole = BytesIn(withLight);
    std::unique_ptr<HyxQelStreamOperator>(HyxCreateQelStreamOperator(nullptr))->Save(chosen, nullptr, all, 0);
    objects = BytesIn(chosen);
    // A load of the model ends before these bytes, and the work that receives objects at the end
    // of a load finds them there.
    for (Bytes* save : {&whole, &chain[0], &chain[1]}) save->insert(save->end(), objects.begin(), objects.end());

    HyxQelStream later;
    HyxListPtrHyxIQelObject points;
    // The third explicit object, after the point and the macro point. The order in MakeContents
    // has to stay for this cast to hold.
    auto* const line = static_cast<HyxLine*>(all[3]);
    points.Append(Creator::GetFactoryProtectedInterface(model.factory)->CreatePointOnCurve(line->CreateParam(2), line));
    HyxIQelDeltaSave save(later);
    save.SetObjectsToSave(points);
    // The model's objects are named as context and not as objects to save, so the receiver must
    // have them already. ReceivePoint offers its factory for that.
    save.SetContext(all);
    save.Run();
    pointOnCurve = BytesIn(later);
  }
  Files chain;
  Bytes whole, objects, pointOnCurve;
};
// Built at the first call and shared by all tests from then on.
Sample& TheSample() {
  static Sample sample;
  return sample;
}

void LoadSample(Worked& model, HyxQelUnserialize how) {
  Bytes& bytes = TheSample().whole;
  HyxQelStream stream(bytes.data(), bytes.size());
  stream.GetEngine().Unserialize_QelGeom(stream, how, model.shared);
}
void LoadSampleChain(Worked& model) {
  Streams streams(TheSample().chain);
  // The engine of the newest file runs the load, and is given the whole chain to go back through.
  streams.all.back()->GetEngine().Unserialize_Incremental(streams, model.shared);
}
HyxListPtrHyxIQelObject ReceiveObjects(Worked& model, HyxQelStream& stream) {
  HyxListPtrHyxIQelObject received;
  std::unique_ptr<HyxQelStreamOperator>(HyxCreateQelStreamOperator(model.factory))->Load(stream, nullptr, received, 0);
  return received;
}
void InjectSample(Worked& model) {
  Bytes& bytes = TheSample().objects;
  HyxQelStream stream(bytes.data(), bytes.size());
  ReceiveObjects(model, stream);
}

HyxIQelObject* ReceivePoint(Worked& model) {
  Bytes& bytes = TheSample().pointOnCurve;
  HyxQelStream stream(bytes.data(), bytes.size());
  HyxIQelDeltaLoad load(stream);
  load.SetContext(model.factory);
  load.Run();
  HyxListPtrHyxIQelObject received;
  load.GetObjects(received);
  // The first in a list that counts from 1; the sample saved one point here.
  return received[1];
}

[[noreturn]] void Fail() { HyxTalvexInputError::Raise(HyxTalvexInputError::ObjectCannotBeReferredTo); }

// Each runs inside Hear, in the midst of an operation. What it throws passes through the operation
// to the test.
const struct {
  const char* name;
  void (*run)(Worked&);
} works[] = {
    {"removes the newest object",
     [](Worked& model) {
       if (HyxGeometry* const newest = model.Newest()) model.factory->Remove(newest);
     }},
    {"takes the attributes away",
     [](Worked& model) {
       // Takes the attributes of every object in the container, witnesses included, possibly while
       // they are being saved.
       for (HyxQelObject* object : model.container->Objects()) object->DeleteAllAttribute();
     }},
    {"makes an object", [](Worked& model) { model.Point(7)->PutAttribute(new Measure(8)); }},
    {"changes all objects",
     [](Worked& model) {
       for (HyxGeometry* next = nullptr; (next = model.factory->Next(next));) {
         next->IsQelKb()->PutColor(1, 2, 3, /*notify*/ 1);
         // An object that refuses to move must not keep the loop from the ones after it.
         HyxIgnoringErrors([&] { next->ApplyTransformation({HyxMath3x3Matrix(), {1, 2, 3}}); });
       }
     }},
    {"saves the model", [](Worked& model) { model.SaveAll(); }},
    {"saves what has changed", [](Worked& model) { model.SaveChanges(); }},
    {"tries to save what has changed", [](Worked& model) { Caught([&] { model.SaveChanges(); }); }},
    {"injects objects", [](Worked& model) { InjectSample(model); }},
    {"stores an object behind a model that has been saved",
     [](Worked& model) {
       // Does nothing at events other than the end of a save, since there is no stream to add to
       // then.
       if (!EventsOf::current->ofEndedSave) return;
       HyxListPtrHyxIQelObject objects;
       objects.Append(model.Newest());
       const std::unique_ptr<HyxQelStreamOperator> sender(HyxCreateQelStreamOperator(model.factory));
       sender->Save(*EventsOf::current->ofEndedSave, nullptr, objects, 0);
     }},
    {"receives the objects behind a model that has been read",
     [](Worked& model) {
       HyxQelStream* const stream = EventsOf::current->ofEndedLoad;
       // At the end of a load there may also be nothing left to read, as with a stream that holds
       // just the model.
       if (!stream || !stream->GetEngine().IsAtRecord()) return;
       int attributes = 0;
       const auto receive = [&] {
         for (const HyxIQelObject* object : ReceiveObjects(model, *stream))
           HyxForEachStreamAttribute(*object->IsQelKb(), [&](const auto&) { ++attributes; });
       };
       // An error is caught and reported here, because the operation around it could otherwise
       // swallow it.
       EXPECT_EQ(MessageOf(receive), "");
       EXPECT_EQ(attributes, 3) << "a measure, a witness, and the data of a foreign curve";
     }},
    {"raises an error", [](Worked&) { Fail(); }},
    {"throws an exception", [](Worked&) { throw std::runtime_error("of another library"); }},
    {"defines an old object on a new one, and raises an error",
     [](Worked& model) {
       HyxGeometry* next = nullptr;
       // Stops at the first macro point, or with null if there is none; then just the error is
       // raised.
       while ((next = model.factory->Next(next)) && !next->IsATypeOf(HyxMacroPointType)) {}
       if (next) static_cast<HyxMacroPoint*>(next)->Append(model.Point(7));
       Fail();
     }},
    {"links an old attribute to the newest object, and raises an error",
     [](Worked& model) {
       // The notes sit on the factory from the start, so after the error an old attribute refers
       // to an object that may have come with the failed operation.
       model.notes->AddLink(model.Newest());
       Fail();
     }},
    {"receives a point, links an old attribute to it, and raises an error",
     [](Worked& model) {
       model.notes->AddLink(ReceivePoint(model));
       Fail();
     }},
    {"closes the factory", [](Worked& model) { HyxIgnoringErrors([&] { HyxCloseQelContainer(model.factory); }); }},
};

void CleanUp(Worked& model) {
  // Taken before the new contents are made, as the mark behind which to clean. It is kept by a
  // handle, because work done meanwhile may remove the object, and the clean-up is then left out.
  const HyxKept<HyxQelObject> last = HyxKeep(model.Newest()->IsQelKb());
  MakeContents(model);
  if (!last->IsRemoved()) last->CleanNewerUnused(HyxQelObject::CleanCreated);
}

// Implicit objects are told of too, and so each copy.
void Copy(Worked& model, HyxCloneManager& manager) {
  const HyxScopedValue implicitToo(HyxQelDebug::EventsOnImplicit, 1);
  for (HyxIQelObject* object : ExplicitObjectsOf(model.factory)) manager.Add(object);
  manager.Run();
}
void CopyAsIs(Worked& model) {
  HyxCloneManager manager(model.factory, HyxCloneAll, nullptr);
  Copy(model, manager);
}
void Move(Worked& model, HyxTransfoManager::HyxTransfoManagerType type) {
  HyxTransfoManager manager({HyxMath3x3Matrix(), {1, 2, 3}}, model.factory, type, nullptr);
  Copy(model, manager);
}

// The preparation runs before anybody listens, so only events of the second function count as
// places for work.
const struct {
  const char* name;
  void (*prepare)(Worked&);
  void (*run)(Worked&);
} operations[] = {
    {"make objects", MakeSavedModel, [](Worked& model) { MakeContents(model); }},
    {"remove an object", MakeSavedModel, [](Worked& model) { model.factory->Remove(model.Newest()); }},
    {"change an object", MakeSavedModel, [](Worked& model) { PointOf(model).SetX(9); }},
    {"colour an object", MakeSavedModel, [](Worked& model) { PointOf(model).IsQelKb()->PutColor(4, 5, 6, 1); }},
    {"hide an object", MakeSavedModel, [](Worked& model) { HyxQelDebug::NoShow(&PointOf(model)); }},
    {"clean up", MakeSavedModel, CleanUp},
    {"copy the objects", MakeSavedModel, CopyAsIs},
    {"copy the objects to another place", MakeSavedModel,
     [](Worked& model) { Move(model, HyxTransfoManager::FullDuplicate); }},
    {"move the objects", MakeSavedModel, [](Worked& model) { Move(model, HyxTransfoManager::Replace); }},
    {"save all", MakeChangedModel, [](Worked& model) { model.SaveAll(); }},
    {"save the first time", MakeContents, [](Worked& model) { model.SaveChanges(); }},
    {"save the first time, and check that",
     [](Worked& model) {
       MakeContents(model);
       // Switched on beforehand, so that the save under test is the first to run in this mode.
       model.shared->_Status |= HyxRootSharedDataQel::StreamCheckMode;
     },
     [](Worked& model) { model.SaveChanges(); }},
    {"save what has changed", MakeChangedModel, [](Worked& model) { model.SaveChanges(); }},
    {"save chosen objects", MakeChangedModel, [](Worked& model) { model.SaveChosen(); }},
    {"load a model", [](Worked&) {}, [](Worked& model) { LoadSample(model, Full); }},
    {"load a model in parts", [](Worked&) {},
     [](Worked& model) {
       // The model is whole only after the second call. Work can come in between, or keep the
       // second from being reached.
       LoadSample(model, Partial);
       LoadSample(model, Complementary);
     }},
    {"load a chain", [](Worked&) {}, LoadSampleChain},
    {"inject objects", MakeSavedModel, InjectSample},
    {"inject objects into an empty factory", [](Worked&) {}, InjectSample},
};

// Finishes what the operation may have left undone, loads every whole save, and then compares the
// two ways of saving the model as it is now.
void ExpectNothingLost(Worked& model) {
  // Work that raised an error can leave a load half done, and the rest has to be loadable still.
  if (model.shared->_Status & HyxRootSharedDataQel::PartlyLoaded) { EXPECT_NO_THROW(LoadSample(model, Complementary)); }
  for (Bytes& bytes : model.wholeSaves) {
    Model loaded;
    EXPECT_FALSE(Load(loaded, bytes)) << "a save that reported success";
  }
  // Both saves describe the same state, so the chain with this last file must equal the whole save
  // that follows it.
  model.SaveChanges();
  model.SaveAll();
  ExpectSame(model.files, model.wholeSaves.back());
}

}

TEST(WorkInEvents, LosesNothing) {
  for (const auto& operation : operations) {
    for (const auto& work : works) {
      int place = 0;
      // Repeats the operation on a new model, with the work one event later each time, until a
      // round has no such event. With three events, rounds 0 to 2 do the work, round 3 finds
      // nothing, and place ends at 4.
      for (bool isPastTheLast = false; !isPastTheLast; ++place) {
        Worked model;
        // The work may close the factory; the handle can still tell that afterwards.
        const auto factory = HyxKeep(model.factory);
        operation.prepare(model);
        std::string event;
        int count = 0;
        HyxKept<HyxError> error;
        {
          // The listener ends with this block, so the saves and loads that check the model aren't
          // heard.
          const EventsOf events(model, [&](const std::string& heard) {
            // Counts every event that is heard, but works at one of them only.
            if (count++ != place) return;
            event = heard;
            work.run(model);
          });
          try {
            // The operation is allowed to fail, since some work raises errors on purpose. The
            // exception of another library isn't caught here but passes on to the handler below.
            error = Caught([&] { operation.run(model); });
          } catch (const std::runtime_error&) {}
        }
        SCOPED_TRACE(testing::Message() << operation.name << ": at event " << place << ", " << event << ", somebody "
                                        << work.name);
        isPastTheLast = event.empty();
        // Ordinary errors are accepted; a fatal one is not.
        EXPECT_FALSE(error && error->IsAKindOf("HyxFatalError")) << error->GetNLSMessage().CastToCharPtr();
        // A closed factory leaves nothing to compare, and its pointer must not be used again.
        if (factory->IsNull()) model.factory = nullptr;
        else EXPECT_EQ(MessageOf([&] { ExpectNothingLost(model); }), "");
      }
      // An operation without events ends its first round with place at 1, having tried no work at
      // all.
      EXPECT_GT(place, 1) << operation.name << " has no event";
    }
  }
}

TEST(WorkInEvents, MaySaveAModelAtTheEndOfItsLoad) {
  // Has to match the string that Hear puts together.
  const std::string endOfLoad = "UnStreaming " + std::to_string(HyxQelEventImplicitFactoryLife::After);
  int saves = 0;
  for (const auto& operation : operations) {
    SCOPED_TRACE(operation.name);
    Worked model;
    operation.prepare(model);
    const EventsOf events(model, [&](const std::string& event) {
      // The end of the first part of a load in parts doesn't count; after the rest has come, the
      // mark is gone and the model is saved.
      const bool isWhole = !(model.shared->_Status & HyxRootSharedDataQel::PartlyLoaded);
      if (event != endOfLoad || !isWhole) return;
      EXPECT_EQ(ErrorOf([&] { model.SaveAll(); }), "none");
      ++saves;
    });
    operation.run(model);
    for (Bytes& bytes : model.wholeSaves) {
      Model loaded;
      EXPECT_FALSE(Load(loaded, bytes));
    }
  }
  EXPECT_GE(saves, 5) << "for a whole model, the rest of one, a chain, and objects for a used and an empty factory";
}

TEST(WorkInEvents, NeverSeparatesARecordFromWhatItRefersTo) {
  Worked model;
  HyxPlane* const plane = model.factory->GetImplicitGeoFactory()->CreatePlane(HyxMathOIJ);
  // The handle shows later whether the line has been removed, without touching the object itself.
  const HyxKept<HyxPLine> preview =
      HyxKeep(model.factory->CreatePLine(plane->CreateParam(0, 0), plane->CreateParam(1, 2), plane));
  plane->IsQelKb()->SetRemovable(1);   // it goes with the preview
  const EventsOf events(model, [&](const std::string& event) {
    // The line goes while its save is under way, and is removed once, at the first such event.
    if (event.starts_with("StreamSize") && !preview->IsNull()) model.factory->Remove(preview.get());
  });
  model.SaveChosen();
  EXPECT_TRUE(preview->IsNull());
  Model loaded;
  EXPECT_FALSE(Load(loaded, model.wholeSaves.back()));
  // The line and its plane are both in the save, although the line was gone when the save ended.
  EXPECT_EQ(loaded.container->GetObjectsCount(), 2u);
}

TEST(WorkInEvents, MayBringTheFirstAttribute) {
  Worked model;
  model.Point(1);
  HyxMacroPoint* const later = model.factory->CreateMacroPoint();
  later->Append(model.Point(2));
  bool isFirst = true;
  const EventsOf events(model, [&](const std::string& event) {
    // The exchange is reached only for a StreamSize event, so other events before it don't use up
    // the one chance. Without it, each further event of this kind would add another point.
    if (!event.starts_with("StreamSize") || !std::exchange(isFirst, false)) return;
    HyxCartesianPoint* const added = model.Point(3);
    added->PutAttribute(new Measure(4));
    // An object that was there before the save now refers to one made during it, so the save can't
    // do without the new point.
    later->Append(added);
  });
  model.SaveAll();
  Model loaded;
  const HyxKept<HyxError> error = Load(loaded, model.wholeSaves[0]);
  ASSERT_FALSE(error) << error->GetNLSMessage().CastToCharPtr();
  // The point added during the save is the newest of the model. Its persistent tag finds it in the
  // loaded one.
  EXPECT_TRUE(loaded.factory->FindObjectFromTag(model.Newest()->GetPersistentTag())->GetAttribute(Measure::GetId()));
}

TEST(WorkInEvents, MayRemoveWhatIsAboutToMove) {
  Worked model;
  const HyxKept<HyxCurve> curve =
      HyxKeep(Creator::GetFactoryProtectedInterface(model.factory)->CreateForeignCurve(new CubicData));
  HyxCartesianPoint* const frozen = model.Point(1);
  frozen->IsQelKb()->PermanentFrozen();
  const HyxScopedValue implicitToo(HyxQelDebug::EventsOnImplicit, 1);
  const EventsOf events(model, [&](const std::string&) {   // hears of the copy that the frozen point gets
    // Further events find the curve gone and leave it at that.
    if (!curve->IsNull()) model.factory->Remove(curve.get());
  });
  HyxTransfoManager manager({HyxMath3x3Matrix(), {1, 2, 3}}, model.factory, HyxTransfoManager::Replace, nullptr);
  // The curve comes first, so it is already on the manager's list when the copy of the point is
  // told of.
  manager.Add(curve.get());
  manager.Add(frozen);
  EXPECT_FALSE(Caught([&] { manager.Run(); }));
  EXPECT_TRUE(curve->IsNull());
}

// What a factory holds from its creation on leaves no place for a model.
TEST(WorkInEvents, OfItsCreationMayFillAFactoryButNotCloseIt) {
  struct Origins : HyxQelEventImplicitFactoryLife {
    Origins() : HyxQelEventImplicitFactoryLife(HyxQelQuerySession()) {}
    void Creating(HyxGeoFactory* factory) override {
      // Puts an object into each factory made while this listener lives, before its maker gets to
      // use it.
      factory->CreateCartesianPoint(0, 0, 0);
      // Keeps the message, as the attempt to close must fail while the factory is still being
      // created.
      closing = MessageIdOf([&] { HyxCloseQelContainer(factory); });
    }
    void Closing(HyxGeoFactory*, short) override {}
    void UnStreaming(HyxGeoFactory*, HyxQelStream*, short) override {}
    void Streaming(HyxGeoFactory*, HyxQelStream*, short) override {}
    std::string closing;
  };
  // Fetched before the listener exists; otherwise the sample's own models would start with the
  // extra point.
  Sample& sample = TheSample();
  Origins origins;
  {
    Model model;
    // The count is the one point from Creating, which also shows that the failed closing left it
    // in place.
    EXPECT_EQ(model.shared->_ObjectCount, 1u);
    EXPECT_EQ(origins.closing, "GeoObInCloseFactoryInUse");
  }
  Streams whole(sample.chain);
  // The load makes a factory of its own, which the listener fills, so it gives null and the reason
  // is read right after.
  EXPECT_FALSE(HyxQelDebug::QelLoadRootContainer(*whole.all.front(), nullptr, 0));
  const std::string reason = HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr();
  EXPECT_NE(reason.find("The factory is in use."), std::string::npos) << reason;
}

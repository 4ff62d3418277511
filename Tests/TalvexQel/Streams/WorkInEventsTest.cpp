// Whoever hears of an event may work on the model there, and nothing is lost.
//
// Each operation runs once for each of its events and each kind of work, which is done there. Afterwards a whole save
// of the model and its chain of saves must load, and be alike. A new row of either table is tried with all of the
// other.
#include "HyxQelQuerySession.h"
#include "HyxTalvexError.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/SavedChain.h"

namespace {

// Calls hear(event) at each event of a factory, but not at those of the work that is done there.
class EventsOf : HyxQelEventCallback,
                 HyxQelEventGraphicModification,
                 HyxQelEventRemoveComponent,
                 HyxQelEventImplicitFactoryLife,
                 HyxQelEventStreamSizeObject {
public:
  typedef std::function<void(const std::string& event)> Handler;

  EventsOf(Model& model, Handler hear)
      : HyxQelEventCallback(model.factory), HyxQelEventGraphicModification(model.factory),
        HyxQelEventRemoveComponent(model.factory, HyxGeometryType),
        HyxQelEventImplicitFactoryLife(HyxQelQuerySession()), HyxQelEventStreamSizeObject(model.factory),
        _container(model.container), _hear(std::move(hear)) {}

private:
  typedef unsigned long long Size;

  void Callback(HyxIQelUnknown*, Notification kind) override { Hear("Callback", kind); }
  void GraphicModification(HyxIQelUnknown*, GraphicModif kind) override { Hear("GraphicModification", kind); }
  void ComponentLife(HyxIQelUnknown*) override { Hear("ComponentLife"); }
  void Creating(HyxGeoFactory*) override {}
  void Closing(HyxGeoFactory*, short) override {}
  void UnStreaming(HyxGeoFactory* factory, HyxQelStream*, short phase) override {
    if (IsOurs(factory)) Hear("UnStreaming", phase);
  }
  void Streaming(HyxGeoFactory* factory, HyxQelStream*, short phase) override {
    if (IsOurs(factory)) Hear("Streaming", phase);
  }
  void StreamSize(short type, HyxQelObject*, Size, short) override { Hear("StreamSize", type); }
  void UnStreamSize(int type, HyxQelObject*, Size) override { Hear("UnStreamSize", type); }
  void StreamAttributeSize(short, HyxQelAttributeDef*, Size, Size, short) override { Hear("StreamAttributeSize"); }
  void UnStreamAttributeSize(short, HyxQelAttributeDef*, Size, Size) override { Hear("UnStreamAttributeSize"); }

  bool IsOurs(const HyxGeoFactory* factory) const {
    return HyxQelContainer::GetContainer(factory, HyxQelImplicit) == _container;
  }
  void Hear(const char* event, int kind = 0) {
    if (_isWorking) return;
    const HyxScopedValue working(_isWorking, true);
    _hear(std::string(event) + " " + std::to_string(kind));
  }

  const HyxQelContainer* const _container;
  const Handler _hear;
  bool _isWorking = false;
};

// A model with all that its owner has saved of it.
struct Worked : SavedModel {
  HyxGeometry* Newest() const {
    HyxGeometry* newest = nullptr;
    for (HyxGeometry* next = nullptr; (next = factory->GetImplicitGeoFactory()->Next(next));) newest = next;
    return newest;
  }
  void SaveAll() {
    HyxQelStream stream;
    HyxQelDebug::HyxSaveQelContainer(factory, stream);
    wholeSaves.push_back(BytesIn(stream));
  }
  void SaveChanges() {
    HyxQelStream stream;
    HyxQelDebug::QelIncrementalSaveContainer(factory, stream, HyxQelDebug::DefaultVersion);
    files.push_back(BytesIn(stream));
  }

  std::vector<Bytes> wholeSaves;   // and the chain
};

const struct {
  const char* name;
  void (*run)(Worked&);
} works[] = {
    {"removes the newest object",
     [](Worked& model) {
       if (HyxGeometry* const newest = model.Newest()) model.factory->Remove(newest);
     }},
    {"makes an object", [](Worked& model) { model.Point(7)->PutAttribute(new Measure(8)); }},
    {"changes the newest object",
     [](Worked& model) {
       HyxGeometry* const newest = model.Newest();
       if (!newest) return;
       newest->IsQelKb()->PutColor(1, 2, 3, /*notify*/ 1);
       if (newest->IsQelKb()->IsModifiable()) newest->ApplyTransformation({HyxMath3x3Matrix(), {1, 2, 3}});
     }},
    {"saves the model", [](Worked& model) { model.SaveAll(); }},
    {"saves what has changed", [](Worked& model) { model.SaveChanges(); }},
    {"raises an error", [](Worked&) { HyxTalvexInputError::Raise(HyxTalvexInputError::ObjectCannotBeReferredTo); }},
    {"closes the factory", [](Worked& model) { HyxCloseQelContainer(model.factory); }},
};

HyxPoint* MakeContents(Worked& model) {
  HyxCartesianPoint* const point = model.Point(1);
  HyxLine* const line = model.factory->CreateLine(point->GetMathPoint(), HyxMathPoint(4, 5, 6));
  line->PutAttribute(new Measure(3, point));
  model.factory->GetImplicitGeoFactory()->CreateCartesianPoint(2, 0, 0);
  return Creator::GetFactoryProtectedInterface(model.factory)->CreatePointOnCurve(line->CreateParam(1), line);
}

HyxCartesianPoint& PointOf(Worked& model) { return static_cast<HyxCartesianPoint&>(*model.factory->Next(nullptr)); }

void MakeSavedModel(Worked& model) {
  MakeContents(model);
  model.SaveChanges();
}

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
};

void ExpectNothingLost(Worked& model) {
  for (Bytes& bytes : model.wholeSaves) {
    Model loaded;
    EXPECT_FALSE(Load(loaded, bytes)) << "a save that reported success";
  }
  model.SaveChanges();
  model.SaveAll();
  ExpectSame(model.files, model.wholeSaves.back());
}

}

TEST(WorkInEvents, LosesNothing) {
  for (const auto& operation : operations) {
    for (const auto& work : works) {
      int place = 0;
      for (bool isPastTheLast = false; !isPastTheLast; ++place) {
        Worked model;
        const auto factory = HyxKeep(model.factory);
        operation.prepare(model);
        std::string event;
        int count = 0;
        HyxKept<HyxError> error;
        {
          const EventsOf events(model, [&](const std::string& heard) {
            if (count++ != place) return;
            event = heard;
            work.run(model);
          });
          error = Caught([&] { operation.run(model); });
        }
        SCOPED_TRACE(testing::Message() << operation.name << ": at event " << place << ", " << event << ", somebody "
                                        << work.name);
        isPastTheLast = event.empty();
        EXPECT_FALSE(error && error->IsAKindOf("HyxFatalError")) << error->GetNLSMessage().CastToCharPtr();
        if (factory->IsNull()) model.factory = nullptr;
        else ExpectNothingLost(model);
      }
      EXPECT_GT(place, 1) << operation.name << " has no event";
    }
  }
}

// Chains of saves while somebody works on a model: whatever they do, a chain loads as the model that was last saved.
#include "HyxQelStreamOperator.h"
#include "HyxQelStreamVersion.h"
#include "TalvexQel/Changes.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/SavedChain.h"
#include <random>

namespace {

const int current = HyxQelStreamVersionOfNQelSaved();

// Somebody who works on a model, by chance, and saves it now and then.
class Work {
public:
  // Half of them go on with a model that was loaded, whose objects can't be redefined.
  explicit Work(unsigned seed) : _random(seed) {
    Model made;
    MakeEveryKind(made.factory);
    Bytes bytes = Save(made, current);
    // Seeds 1, 3 and 5 build their kinds in place, while 2, 4 and 6 load them from the bytes of a
    // model that is gone when the constructor ends.
    if (seed % 2) MakeEveryKind(_model.factory);
    else EXPECT_FALSE(Load(_model, bytes));
  }

  // Makes many changes between two increments, and few between others.
  void Run(int saves) {
    for (int i = 0; i < saves; ++i) {
      // Nine rounds in ten take 0 to 11 steps, the tenth 0 to 199. With 0 steps, two increments
      // follow each other without a change between them.
      const int steps = Below(10) ? Below(12) : Below(200);
      for (int step = 0; step < steps; ++step) Step();
      SaveIncrement();
    }
  }

  // SaveIncrement adds one entry to each, so the first n increments belong to ordinarySaves[n -
  // 1].
  std::vector<Bytes> increments, ordinarySaves;   // of the same moments

private:
  int Below(int n) { return static_cast<int>(_random() % n); }
  template <class List> auto& AnyOf(List& list) { return list[Below(static_cast<int>(std::size(list)))]; }

  HyxGeometry* AnyGeometry() {
    HyxGeoFactory& all = *_model.factory->GetImplicitGeoFactory();
    HyxGeometry* geometry = nullptr;
    // The draw from 0 to the count less one gives at least one step, so a draw of 2 ends on the
    // third geometry. Should the walk end sooner, the last one found is the answer.
    for (int i = Below(static_cast<int>(_model.shared->_ObjectCount)); i >= 0; --i) {
      HyxGeometry* const next = all.Next(geometry);
      if (!next) break;
      geometry = next;
    }
    return geometry;
  }

  void Step() {
    typedef void (Work::*Action)();
    static constexpr Action actions[] = {
        &Work::Create,      &Work::Remove,        &Work::Redefine,         &Work::Redefine,        &Work::ChangePart,
        &Work::Move,        &Work::MoveSome,      &Work::ChangeState,      &Work::Colour,          &Work::Hide,
        &Work::ResizeModel, &Work::PutAttribute,  &Work::ReleaseAttribute, &Work::ChangeAttribute, &Work::AskForDatum,
        &Work::Inject,      &Work::SaveOrdinarily};
    // A change that the geometry refuses is none.
    Caught([&] { (this->*AnyOf(actions))(); });
  }

  void Create() {
    Creator& creator = *Creator::GetFactoryProtectedInterface(_model.factory);
    HyxGeometry* made;
    if (Below(2)) made = AnyOf(CurveKinds()).make(creator);
    else if (Below(2)) made = AnyOf(SurfaceKinds()).make(creator);
    else made = AnyOf(OtherKinds()).make(creator);
    // The whole model is saved again and again, so an object that no save would take has to leave
    // at once.
    if (!CanBeSaved(*made)) _model.factory->Remove(made);
  }

  void Redefine() {
    HyxGeometry& geometry = *AnyGeometry();
    if (!geometry.IsQelKb()->IsModifiable()) return;
    // Each change has a chance of one in three. It is caught by itself, so that a refusal doesn't
    // keep the later ones from being tried.
    ForEachChangeOf(geometry, [&](const std::function<void()>& change) {
      if (Below(3) == 0) Caught(change);
    });
  }

  void ChangePart() {
    // IsModifiable isn't asked here as it is in Redefine, so the parts of loaded objects get their
    // turn as well.
    ForEachChangeOfParts(*AnyGeometry(), [&](const std::function<void()>& change) {
      if (Below(3) == 0) Caught(change);
    });
  }

  HyxMathTransformation AnyMove() {
    const HyxMathTransformation moves[] = {{HyxMath3x3Matrix(), {1, 2, 3}}, {HyxMathO, 2}, {HyxMathO, 0.5}};
    return AnyOf(moves);
  }
  void Move() { AnyGeometry()->ApplyTransformation(AnyMove()); }
  void MoveSome() {
    constexpr HyxTransfoManager::HyxTransfoManagerType types[] = {
        HyxTransfoManager::Replace, HyxTransfoManager::SingleDuplicate, HyxTransfoManager::FullDuplicate};
    // Declared before the manager, which gets its bare pointer, so that it is destroyed after it.
    const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
    HyxTransfoManager manager(AnyMove(), _model.factory, AnyOf(types), newest.get());
    HyxGeometry* const first = AnyGeometry();
    manager.Add(first);
    for (int i = Below(5); i > 0; --i) manager.Add(AnyGeometry());
    manager.Run();
    manager.ReadImage(first);   // keeps it; the others may go
  }

  void ChangeState() {
    // On average four calls in six switch the mode, one the persistence and one the infinity; the
    // last is passed over when the object isn't modifiable.
    if (Below(3)) AnyGeometry()->SetMode(Below(2) ? HyxQelImplicit : HyxQelExplicit);
    else if (Below(2)) AnyGeometry()->IsQelKb()->SetPersistent(Below(2));
    else if (HyxQelObject& object = *AnyGeometry()->IsQelKb(); object.IsModifiable()) object.SetInfinite(Below(2));
  }

  void ResizeModel() { _model.container->AdaptScale(Below(2) ? 1e5 : 1e6); }

  void Colour() {
    HyxQelObject& object = *AnyGeometry()->IsQelKb();
    if (Below(3)) object.PutColor(Below(16), Below(16), Below(16), 0);
    else object.ResetColor(0);
  }

  void Hide() {
    if (Below(2)) HyxQelDebug::NoShow(AnyGeometry());
    else HyxQelDebug::Show(AnyGeometry());
  }

  // One time in five it is the factory itself, which can carry attributes as its objects do.
  HyxIQelObject* AnyCarrier() { return Below(5) ? static_cast<HyxIQelObject*>(AnyGeometry()) : _model.factory; }
  Measure* AnyMeasure(HyxIQelObject* carrier) {
    HyxListPtrHyxQelAttribute measures;
    carrier->GetListAttribute(measures, Measure::GetId());
    // These lists count from 1, hence the 1 + before a draw from 0. Null means that the carrier
    // has no measure.
    return measures.Size() ? static_cast<Measure*>(measures[1 + Below(measures.Size())]) : nullptr;
  }

  // Often one that another object carries too.
  void PutAttribute() {
    Measure* const shared = AnyMeasure(AnyCarrier());
    AnyCarrier()->PutAttribute(shared && Below(2) ? shared : new Measure(Below(100), AnyGeometry()));
  }
  void ReleaseAttribute() {
    HyxIQelObject* const carrier = AnyCarrier();
    if (Measure* const measure = AnyMeasure(carrier)) carrier->ReleaseAttribute(measure);
  }
  void ChangeAttribute() {
    // The field is set directly, without a call that could report the change.
    if (Measure* const measure = AnyMeasure(AnyCarrier())) measure->value = Below(100);
  }

  void Remove() { _model.factory->Remove(AnyGeometry()); }
  void AskForDatum() { _model.shared->GetDatum(HyxGeoFactory::OIJ); }
  void Inject() {
    Model source;
    HyxGeometry* const geometry = AnyOf(SurfaceKinds()).make(*Creator::GetFactoryProtectedInterface(source.factory));
    geometry->PutAttribute(new Measure(Below(100)));
    HyxListPtrHyxIQelObject chosen, received;
    chosen.Append(geometry);
    HyxQelStream stream;
    const std::unique_ptr<HyxQelStreamOperator> operation(HyxCreateQelStreamOperator(_model.factory));
    operation->Save(stream, nullptr, chosen, /*strict*/ 0);
    stream.GetQelImpl().Reset();
    operation->Load(stream, nullptr, received, /*strict*/ 0);
  }

  // The bytes are dropped: an ordinary save between two increments must not disturb the chain.
  void SaveOrdinarily() { Save(_model, current); }

  void SaveIncrement() {
    HyxQelStream stream;
    HyxQelDebug::QelIncrementalSaveContainer(_model.factory, stream, HyxQelDebug::DefaultVersion);
    increments.push_back(BytesIn(stream));
    ordinarySaves.push_back(Save(_model, current));
  }

  Model _model;
  std::mt19937 _random;
};

}

TEST(Chain, LoadsAsTheModelThatWasLastSaved) {
  constexpr unsigned seeds = 6;
  constexpr int saves = 12;
  for (unsigned seed = 1; seed <= seeds; ++seed) {
    // The generator gives the same numbers for the same seed everywhere, so seed and length are
    // enough to repeat a failure.
    Work work(seed);
    work.Run(saves);
    // Chains of 1 to 12 streams are tried. Once something has failed, no more comparisons run,
    // neither for longer chains nor for later seeds.
    for (int length = 1; length <= saves && !HasFailure(); ++length) {
      SCOPED_TRACE("seed " + std::to_string(seed) + ", " + std::to_string(length) + " streams");
      ExpectSame({work.increments.begin(), work.increments.begin() + length}, work.ordinarySaves[length - 1]);
    }
  }
}

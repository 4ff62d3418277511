// Random models that are opened in parts. Whatever the user does before the rest comes, the model must be the one that
// the same work makes of the whole.
#include "HyxIQelDeltaLoad.h"
#include "HyxIQelDeltaSave.h"
#include "HyxQelStreamOperator.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/StateOf.h"
#include "TalvexQel/WholeModel.h"
#include <map>
#include <random>
#include <set>

namespace {

// Builds a random model from a seed, saves it once and loads the bytes twice, as a whole and in
// parts. Sequence then applies the same random changes to both, loads the rest into the one in
// parts and demands that the two agree, in memory and after another save. Models are compared as
// maps from tags to texts, so no object has to be shared between them. Each random draw moves the
// generator on, so one more draw anywhere changes what a seed stands for.
const int current = HyxQelStreamVersionOfNQelSaved();

// Runs beside another curve, from the start of that to its end.
class BesideData : public HyxForeignCurveData {
  HyxDeclareAttribute(BesideData)

  explicit BesideData(HyxCurve* other = nullptr) { AddLink(other); }

  void GetMaxLimits(HyxCrvLimits& limits) const override { limits = {0, 1, GetParamReference()}; }
  // Each coordinate is a polynomial of degree 1 over the parameter from 0 to 1. Beside a line from
  // (0, 0, 0) to (4, 0, 0) this gives x = 1 + 4t, y = 1 and z = 1 + t.
  void CreateLocalEquation(int, HyxMathFunctionX*& x, HyxMathFunctionX*& y, HyxMathFunctionX*& z) const override {
    HyxListPtrHyxIQelObject links;
    GetLinks(links);
    const HyxKept<HyxCurve> other{HyxQuery<HyxCurve>(links[1])};
    const HyxCrvLimits limits = other->GetLimits();
    const HyxMathPoint start = other->EvalPoint(HyxCrvParam(0.0, limits));
    const HyxMathVector along = other->EvalPoint(HyxCrvParam(1.0, limits)) - start;
    const auto coordinate = [&](double from, double by) {
      const double coefficients[] = {from + 1, by};
      return new HyxMathPolynomX(1, coefficients, 0);
    };
    x = coordinate(start.x, along.x);
    y = coordinate(start.y, along.y);
    // The 1 added to the slope keeps the curve from shrinking to a point when the other one ends
    // where it starts.
    z = coordinate(start.z, along.z + 1);
  }
  HyxForeignGeometryData* Clone(HyxCloneManager&) const override { return new BesideData(*this); }
  void Move3D(HyxTransfoManager&) override {}
  // The link is the only state and is held by the base class, so there is nothing to write or read
  // here.
  void Stream(HyxQelStream&) const override {}
  void UnStream(HyxQelStream&) override {}
  unsigned char IsStreamable(int, unsigned char& mustStream) const override { return mustStream = 1; }
};
HyxImplementAttribute(BesideData, HyxForeignCurveData, "ModelInParts", 1)

std::string AttributesOf(const HyxGeometry& geometry) {
  HyxListPtrHyxQelAttribute attributes;
  geometry.IsQelKb()->GetListAttribute(attributes, HyxQelStreamAttribute::GetId());
  std::multiset<std::string> texts;   // their order may differ
  for (HyxQelAttribute* attribute : attributes) {
    std::string text = attribute->GetQelAttrId()->GetAttributeClassName();
    if (attribute->IsATypeOf(Measure::GetId())) text += std::to_string(static_cast<Measure*>(attribute)->value);
    HyxListPtrHyxIQelObject links;
    static_cast<HyxQelStreamAttribute*>(attribute)->GetLinks(links);
    // A link that leads nowhere is written as 0, so a lost link shows up as a difference.
    for (const HyxIQelObject* link : links) text += " " + std::to_string(link ? link->GetPersistentTag() : 0);
    texts.insert(text + "\n");
  }
  std::string all;
  for (const std::string& text : texts) all += text;
  return all;
}

// Answers null for anything else, and for a curve on which a point may lie outside the model.
HyxCurve* AsShortCurve(HyxIQelObject* object) {
  constexpr double longest = 1000;
  if (!object->IsATypeOf(HyxCurveType)) return nullptr;
  auto* const curve = static_cast<HyxCurve*>(object);
  const HyxCrvLimits limits = curve->GetLimits();
  // Takes the end that lies farther out: limits of 0 and 100 give 100 and pass, while -5 and 2000
  // give 2000 and answer null.
  return std::max(-limits.GetLowParam(), limits.GetHighParam()) < longest ? curve : nullptr;
}

typedef std::map<unsigned, std::string> State;   // what each object is, by its tag

std::string GeometryOf(const HyxGeometry& geometry) {
  std::string text = DefinitionOf(geometry);
  const HyxKept<HyxError> error = Caught([&] {
    for (const std::uint64_t value : ValuesOf(geometry)) text += std::to_string(value) + " ";
  });
  // An error becomes part of the text, so that two models agree only if the same geometry fails
  // with the same message.
  return error ? text + error->GetNLSMessage().CastToCharPtr() : text;
}

State StateOf(Model& model) {
  // Changes the model: it is cleaned before it is described, so that unused implicit objects left
  // by the way it was loaded do not count as differences.
  model.container->CleanNewerUnused(HyxQelObject::CleanImplicit);
  State state;
  for (HyxGeometry* next = nullptr; (next = model.factory->GetImplicitGeoFactory()->Next(next));)
    state[next->GetPersistentTag()] =
        (next->IsExplicit() ? "explicit\n" : "") + AttributesOf(*next) + GeometryOf(*next);
  return state;
}

// Finds what is right in memory but would be lost or altered by the next save.
State StateOfSaved(Model& model) {
  Model loaded;
  Bytes bytes = Save(model, current);
  EXPECT_FALSE(Load(loaded, bytes));
  return StateOf(loaded);
}

void Compare(const State& found, const State& expected) {
  for (const auto& [tag, object] : expected) {
    ASSERT_TRUE(found.contains(tag)) << tag << object;
    EXPECT_EQ(found.at(tag), object) << tag;
  }
  // All expected tags have been found by now, so a different size means objects that should not be
  // there.
  EXPECT_EQ(found.size(), expected.size());
}

class Sequence {
public:
  explicit Sequence(unsigned seed) : _random(seed) {}

  void Run() {
    MakeSource();
    LoadBoth();
    // Between 0 and 7 changes, so some runs load the rest straight away.
    for (int steps = Below(8); steps > 0; --steps) ChangeBoth();
    const HyxKept<HyxError> error = Load(partial, _bytes, Complementary);
    ASSERT_FALSE(error) << error->GetNLSMessage().CastToCharPtr();
    Compare(StateOf(partial), StateOf(whole));
    EXPECT_EQ(TagsOf(partial), TagsOf(whole));
    Compare(StateOfSaved(partial), StateOfSaved(whole));
  }

private:
  // A tag names the same object in all the models, so changes pass tags around and look up the
  // object in each model.
  static HyxIQelObject* Find(Model& model, unsigned tag) { return model.factory->FindObjectFromTag(tag); }
  int Below(int count) { return std::uniform_int_distribution(0, count - 1)(_random); }
  double Coordinate() { return Below(100); }
  HyxMathPoint Point() { return {Coordinate(), Coordinate(), Coordinate()}; }
  // The vector must not be empty, since the distribution would then get a range from 0 to -1.
  template <class T> T& OneOf(std::vector<T>& all) { return all[Below(static_cast<int>(all.size()))]; }

  HyxGeometry* MakeObject() {
    Creator& creator = *Creator::GetFactoryProtectedInterface(source.factory);
    // The first two cases need a curve. They get one because MakeSource puts a line into _curves
    // before its first call to this.
    HyxCurve* const curve = _curves.empty() ? nullptr : OneOf(_curves);
    switch (Below(6)) {
      case 0: return creator.CreatePointOnCurve(HyxCrvParam(0.5, curve->GetLimits()), curve);
      case 1: return creator.CreateForeignCurve(new BesideData(curve));
      case 2: return CurveKinds()[Below(static_cast<int>(CurveKinds().size()))].make(creator);
      case 3: return SurfaceKinds()[Below(static_cast<int>(SurfaceKinds().size()))].make(creator);
      default: return source.factory->CreateLine(HyxMathO, Point() + HyxMathI);
    }
  }

  void MakeSource() {
    const int versions[] = {1131, 1668, 1694, current, current, current};
    const int version = versions[Below(6)];
    // Adding HyxMathI keeps the end of the line away from the origin even if all three coordinates
    // are drawn as 0.
    _curves.push_back(source.factory->CreateLine(HyxMathO, Point() + HyxMathI));
    std::vector<HyxGeometry*> objects = {_curves[0]};
    for (int count = 3 + Below(10); count > 0; --count) {
      HyxGeometry* const made = MakeObject();
      if (!CanBeSaved(*made, version)) {
        // Removed before it gets into objects or _curves, so nothing later can be built on it.
        source.factory->Remove(made);
        continue;
      }
      objects.push_back(made);
      if (HyxCurve* const curve = AsShortCurve(made)) _curves.push_back(curve);
    }
    for (int count = Below(8); count > 0; --count) {
      auto* const attribute = new Measure(count, OneOf(objects));
      // One attribute can go to two carriers, and these may be the same object or the one that it
      // links to.
      for (int carriers = 1 + Below(2); carriers > 0; --carriers) OneOf(objects)->PutAttribute(attribute);
    }
    HyxListPtrHyxIQelObject all, light;
    for (HyxGeometry* object : objects) {
      all.Append(object);
      if (Below(2)) light.Append(object);
    }
    // Makes sure that the light list is never empty; the line may stand in it twice.
    light.Append(objects[0]);
    HyxQelStream stream;
    stream.GetEngine().Serialize_Federators(stream, all, version, &light);
    _bytes = BytesIn(stream);
  }

  void LoadBoth() {
    ASSERT_FALSE(Load(whole, _bytes));
    ASSERT_FALSE(Load(partial, _bytes, Partial));
    // Whatever has come with the first part must already have its final geometry. Attributes are
    // left for the comparison at the end.
    for (HyxGeometry* next = nullptr; (next = partial.factory->GetImplicitGeoFactory()->Next(next));)
      EXPECT_EQ(GeometryOf(*next), GeometryOf(*static_cast<HyxGeometry*>(Find(whole, next->GetPersistentTag()))));
  }

  // The whole model takes each change as the one in parts does.
  template <class Action> void Both(Action action) {
    std::string errors[2];
    for (Model* model : {&whole, &partial}) {
      const HyxKept<HyxError> error = Caught([&] { action(*model); });
      // The index is 1 for the whole model and 0 for the one in parts. A change may fail, but then
      // it must fail in both with the same message.
      if (error) errors[model == &whole] = error->GetNLSMessage().CastToCharPtr();
    }
    EXPECT_EQ(errors[0], errors[1]);
  }

  void ChangeBoth() {
    std::vector<unsigned> tags;   // of what the user sees
    for (HyxGeometry* next = nullptr; (next = partial.factory->Next(next));) tags.push_back(next->GetPersistentTag());
    if (tags.empty()) return;
    // All draws are made before Both is called. The action runs once for each model, and a draw
    // inside it would give the two different changes.
    const unsigned tag = OneOf(tags), other = OneOf(tags);
    const double value = Coordinate();
    switch (Below(7)) {
      case 0:
        _changed.insert(tag);
        return Both([&](Model& model) { Find(model, tag)->PutAttribute(new Measure(value, Find(model, other))); });
      case 1: return Both([&](Model& model) { model.factory->CreateCartesianPoint(value, 0, 0); });
      case 2: return SendNew(tag, other);
      case 3:
        return Both([&](Model& model) {
          HyxCurve* const curve = AsShortCurve(Find(model, tag));
          // Without a short curve the object is hidden instead, so the step still changes
          // something.
          if (!curve) return Find(model, tag)->IsQelKb()->NoShow();
          const HyxCrvParam position(0.75, curve->GetLimits());
          Creator::GetFactoryProtectedInterface(model.factory)->CreatePointOnCurve(position, curve);
        });
      default: {
        if (_changed.contains(tag)) return;   // it could only come back as it was in the record
        const auto how = Below(2) ? HyxGeoFactory::HyxRemoveDependancies : HyxGeoFactory::HyxKeepDependancies;
        return Both([&](Model& model) { model.factory->Remove(Find(model, tag), how); });
      }
    }
  }

  // Sends objects that have come since: one is defined on an object that all models have, or links to it.
  void SendNew(unsigned tag, unsigned linked) {
    HyxIQelObject* const support = Find(source, tag);
    HyxIQelObject* const link = Find(source, linked);
    if (!support || !link) return;   // the user's own
    HyxListPtrHyxIQelObject sent, context;
    context.Append(support);
    context.Append(link);
    HyxCurve* const curve = AsShortCurve(support);
    Creator& creator = *Creator::GetFactoryProtectedInterface(source.factory);
    if (curve) sent.Append(creator.CreatePointOnCurve(HyxCrvParam(0.25, curve->GetLimits()), curve));
    else sent.Append(source.factory->CreateCartesianPoint(1, 1, 1));
    sent[1]->PutAttribute(new Measure(7, link));
    // Drawn once, because the way of loading has to match the way of saving.
    const bool isDelta = Below(2);
    HyxQelStream stream;
    HyxIQelDeltaSave save(stream);
    save.SetObjectsToSave(sent);
    // The support and the link are named as context, being objects that the receivers know from
    // the first save.
    save.SetContext(context);
    if (isDelta) save.Run();
    else std::unique_ptr<HyxQelStreamOperator>(HyxCreateQelStreamOperator(nullptr))->Save(stream, nullptr, sent, 0);
    Bytes bytes = BytesIn(stream);
    Both([&](Model& model) {
      // Each model reads through a stream of its own, since reading moves the position; only the
      // bytes are common.
      HyxQelStream received(bytes.data(), bytes.size());
      HyxListPtrHyxIQelObject objects;
      HyxIQelDeltaLoad load(received);
      load.SetContext(model.factory);
      if (isDelta) load.Run();
      else
        std::unique_ptr<HyxQelStreamOperator>(HyxCreateQelStreamOperator(model.factory))
            ->Load(received, nullptr, objects, 0);
    });
  }

  std::mt19937 _random;
  Model source, whole, partial;
  std::vector<HyxCurve*> _curves;
  // Tags of the objects that were given a Measure by a change, which are no longer as they stand
  // in the record.
  std::set<unsigned> _changed;
  Bytes _bytes;
};

}

struct ModelInParts : testing::TestWithParam<unsigned> {};
// The seed is the only input of a run, so a failing number can be run again by itself. The
// standard leaves the algorithm of uniform_int_distribution open, so with another library the same
// number may make another model.
INSTANTIATE_TEST_SUITE_P(Random, ModelInParts, testing::Range(0u, 100u));

TEST_P(ModelInParts, IsTheWholeOneInTheEnd) {
  // Catches errors that Run does not expect, such as one while the source is made, and tells where
  // they were raised.
  const HyxKept<HyxError> error = Caught([] { Sequence(GetParam()).Run(); });
  EXPECT_FALSE(error) << error->GetNLSMessage().CastToCharPtr() << error->GetSourceFileName()
                      << error->GetSourceLineNumber();
}

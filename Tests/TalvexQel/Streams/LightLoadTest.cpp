// Loads in two steps: the light objects first, and the rest later.
#include "HyxGuards.h"
#include "HyxIQelDeltaSave.h"
#include "HyxIQelObjectsSave.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelContainer.h"
#include "HyxQelDebug.h"
#include "HyxQelDynamic.h"
#include "HyxQelErrorLog.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamIncrementalOpen.h"
#include "HyxQelStreamOperator.h"
#include "HyxQelStreamVersion.h"
#include "HyxTalvexError.h"
#include "Talvex/Capture.h"
#include "Talvex/WithSetting.h"
#include "TalvexQel/ForeignData.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/WholeModel.h"
#include "TemporaryFolder.h"
#include <fstream>
#include <set>
#include <sstream>

namespace {

// The version for saves that don't need another one; the tests of older formats pass their own
// number.
const int current = HyxQelStreamVersionOfNQelSaved();

// Next takes the object before and gives the first one for nullptr, so the loop ends when it
// returns nullptr. The list is complete before it is returned, so callers may add or remove
// objects while they go through it.
HyxListPtrHyxIQelObject AllOf(const Model& model) {
  HyxListPtrHyxIQelObject all;
  for (HyxGeometry* next = nullptr; (next = model.factory->GetImplicitGeoFactory()->Next(next));) all.Append(next);
  return all;
}

// A set drops the order and the duplicates, so lists can be compared that name an object twice or
// were filled in another order.
std::set<unsigned> TagsOf(const HyxListPtrHyxIQelObject& objects) {
  std::set<unsigned> tags;
  for (const HyxIQelObject* object : objects) tags.insert(object->GetPersistentTag());
  return tags;
}

// Saves all objects, and marks some of them as light.
Bytes SaveMarked(Model& model, const HyxListPtrHyxIQelObject& light, int version = current,
                 const HyxQelStreamControl* control = nullptr) {
  HyxQelStream stream;
  // The light list only marks objects, and all of them are saved in any case. So the same bytes
  // serve a whole load, a Partial one and the Complementary one after it.
  stream.GetEngine().Serialize_Federators(stream, AllOf(model), version, &light, /*isPartialAlready*/ 0, control);
  return BytesIn(stream);
}

// All that a factory tells of itself and its objects.
std::string DumpOf(const Model& model) {
  std::ostringstream text;
  HyxQelOutput output(&text);
  model.shared->Dump(output);
  for (HyxIQelObject* object : AllOf(model)) {
    object->IsQelKb()->Dump(output);
    HyxListPtrHyxQelAttribute attributes;
    // The number of attributes is part of the dump so that an attribute which a failed load adds
    // or loses changes the text.
    object->IsQelKb()->GetListAttribute(attributes, HyxQelStreamAttribute::GetId());
    output << attributes.Size() << " attributes\n";
  }
  const std::string dump = text.str();
  // The result begins with the first line break itself. Dump has to write at least one, since
  // substr throws when find returns npos.
  return dump.substr(dump.find('\n'));   // the first line counts the factories
}

}

// Loads the same bytes into two models, once whole and once as Partial and then Complementary.
// Both ways have to end in the same model, by Diff and by the bytes of a new save, for each
// version and set of flags.
TEST(LightLoad, TakesTheMarkedObjectsFirstAndThenTheRest) {
  Model model;
  MakeEveryKind(model.factory, 1112);
  model.shared->GetDatum(HyxGeoFactory::O);
  const HyxListPtrHyxIQelObject all = AllOf(model);
  HyxListPtrHyxIQelObject light, expected;
  // Lists count from 1, so this takes positions 1, 10, 19 and so on, and all[2] is not marked. The
  // model needs at least 19 objects, as light[3] is used below.
  for (int i = 1; i <= all.Size(); i += 9) light.Append(all[i]);
  light.Append(light[2]);   // twice
  // Of these three, only the last one needs none of the rest.
  auto* const shared = new Measure(1);
  // One attribute on two objects, of which light[1] is marked and all[2] is not. It therefore
  // can't come with the light objects, which is checked after the Partial load.
  light[1]->PutAttribute(shared);
  all[2]->PutAttribute(shared);
  // Its owner is marked, but it refers to all[2], so it has to wait until that object is there.
  light[2]->PutAttribute(new Measure(2, all[2]));
  light[2]->PutAttribute(new Measure(3, light[3]));
  expected = light;
  // The datums come with the light load though nobody marked them.
  for (HyxGeometry* datum : model.shared->_Datums) expected.Append(datum);
  // The light load must also bring whatever these objects depend on. The input is a copy because
  // the result goes into the same list.
  HyxQelContainer::GetAllDependancies(HyxListPtrHyxIQelObject(expected), expected);

  // Three of the cases share the current version and differ only in their flags.
  const HyxQelStreamControl cases[] = {
      {1112},    {1131},
      {1668},    {1694},
      {current}, {current, HyxQelStreamControl::LinksAsTagDifferences | HyxQelStreamControl::ImpliedLinkCounts},
      {1700},    {current, HyxQelStreamControl::CompactAttributeRecords | HyxQelStreamControl::SmallObjectHeaders}};
  for (const HyxQelStreamControl& control : cases) {
    SCOPED_TRACE(testing::Message() << control.version << ", flags " << control.flags);
    Bytes bytes = SaveMarked(model, light, control.version, &control);
    Model whole, partial;
    ASSERT_FALSE(Load(whole, bytes));
    ASSERT_FALSE(Load(partial, bytes, Partial));
    // No more and no less than the marked objects, the datums and what they depend on. The object
    // that was marked twice counts once here.
    EXPECT_EQ(TagsOf(AllOf(partial)), TagsOf(expected));
    EXPECT_EQ(partial.factory->FindObjectFromTag(light[1]->GetPersistentTag())->GetAttribute(Measure::GetId()),
              nullptr);
    // Goes into the model that already has the light part, and reads the same bytes again.
    ASSERT_FALSE(Load(partial, bytes, Complementary));
    // The two-step load creates the light objects before the others, so the order of objects can
    // differ from that of the whole load. Both models are put in order before they are compared.
    Reorder(whole);
    Reorder(partial);
    EXPECT_EQ(whole.container->Diff(partial.container, current, 0), 0);
    // Set on the whole model before both are saved, so that this mode is not what makes the bytes
    // differ.
    whole.shared->DefineIsDoing(HyxQelFactoryLightDesignMode);
    EXPECT_TRUE(Save(partial, control.version) == Save(whole, control.version));
  }
}

// A light load of a file without marks gives the whole model, and the factory does not count as
// partly loaded. A load of the rest is then refused.
TEST(LightLoad, ReadsAllWhenNothingIsMarked) {
  Model model, loaded;
  model.factory->CreateCartesianPoint(1, 2, 3);
  Bytes bytes = Save(model, current);
  HyxQelStream stream(bytes.data(), bytes.size());
  stream.GetEngine().Unserialize_QelGeom(stream, Unset, loaded.shared, /*isLight*/ 1);
  EXPECT_EQ(loaded.shared->_ObjectCount, 1u);
  EXPECT_FALSE(loaded.shared->_Status & HyxRootSharedDataQel::PartlyLoaded);
  // The stream has been read once, and the second load has to start at its beginning again.
  stream.Reset();
  EXPECT_EQ(Refusal([&] { stream.GetEngine().Unserialize_QelGeom(stream, Complementary, loaded.shared); }),
            InternalError(HyxTalvexInternalError::UnknownObjectType));
}

// What the user does between the two loads stays.
TEST(LightLoad, LeavesTheUsersWorkAloneWhenTheRestComes) {
  Model model;
  HyxLine* const kept = model.factory->CreateLine(HyxMathO, HyxMathPoint(1, 2, 3));
  HyxLine* const removed = model.factory->CreateLine(HyxMathO, HyxMathPoint(3, 2, 1));
  HyxLine* const support = model.factory->CreateLine(HyxMathO, HyxMathPoint(3, 3, 3));
  // Not marked, so it comes with the rest. It lies on support, which the rest therefore needs even
  // after the user has removed it.
  HyxGeometry* const user =
      Creator::GetFactoryProtectedInterface(model.factory)->CreatePointOnCurve(support->CreateParam(1), support);
  HyxListPtrHyxIQelObject light;
  for (HyxLine* line : {kept, removed, support}) light.Append(line);
  Bytes bytes = SaveMarked(model, light);

  Model partial;
  ASSERT_FALSE(Load(partial, bytes, Partial));
  // Objects keep their tags in the file, so an object of the saved model leads to its counterpart
  // in the loaded one, or to nullptr if that is not there.
  const auto find = [&](const HyxIQelObject* object) {
    return partial.factory->FindObjectFromTag(object->GetPersistentTag());
  };
  // Nothing in the rest needs the first of these two, while the point on the curve needs the
  // second.
  for (HyxLine* line : {removed, support}) partial.factory->Remove(find(line));
  // Made while the rest is still in the file, so its tag must not be one that an object of the
  // rest will bring along.
  HyxPoint* const own = partial.factory->CreateCartesianPoint(7, 8, 9);
  ASSERT_FALSE(Load(partial, bytes, Complementary));

  EXPECT_TRUE(find(kept));
  EXPECT_FALSE(find(removed));
  ASSERT_TRUE(find(support) && find(user));
  // It is back only because the point lies on it, so it does not become explicit again.
  EXPECT_FALSE(find(support)->IsExplicit());
  EXPECT_TRUE(find(user)->IsExplicit() && find(user)->IsQelKb()->IsPermanentFrozen());
  // The same pointer comes back for its tag, so no object of the rest has taken the tag over.
  EXPECT_EQ(static_cast<HyxPoint*>(find(own)), own);
  EXPECT_FALSE(own->IsQelKb()->IsPermanentFrozen());
}

// What the rest needs of the removed objects is as it was. The others stay away, also when their attributes are new.
TEST(LightLoad, BringsBackRemovedObjectsWithTheirAttributes) {
  Model model;
  Creator& creator = *Creator::GetFactoryProtectedInterface(model.factory);
  HyxCurve* const foreign = creator.CreateForeignCurve(new CubicData);
  HyxLine* const linked = model.factory->CreateLine(HyxMathO, HyxMathPoint(1, 2, 3));
  HyxLine* const unused = model.factory->CreateLine(HyxMathO, HyxMathPoint(3, 2, 1));
  HyxPoint* const rest = creator.CreatePointOnCurve(foreign->CreateParam(1), foreign);
  // The link from the point's attribute is enough to bring the removed line back.
  rest->PutAttribute(new Measure(1, linked));
  // Here the link goes the other way: the line refers to the point, but the point does not need
  // the line. So the line stays away.
  unused->PutAttribute(new Measure(2, rest));
  foreign->PutAttribute(new Measure(3));
  HyxListPtrHyxIQelObject light;
  // The casts give all elements one type, without which the braces would not form a list to loop
  // over.
  for (HyxCurve* curve : {foreign, static_cast<HyxCurve*>(linked), static_cast<HyxCurve*>(unused)}) light.Append(curve);
  Bytes bytes = SaveMarked(model, light);

  Model partial;
  ASSERT_FALSE(Load(partial, bytes, Partial));
  const auto find = [&](const HyxIQelObject* object) {
    return partial.factory->FindObjectFromTag(object->GetPersistentTag());
  };
  for (HyxIQelObject* object : light) partial.factory->Remove(find(object));
  // All three marked objects are gone, so whatever is found later was made by the second load.
  ASSERT_EQ(partial.shared->_ObjectCount, 0u);
  ASSERT_FALSE(Load(partial, bytes, Complementary));
  EXPECT_FALSE(find(unused));
  ASSERT_TRUE(find(foreign) && find(linked) && find(rest));
  EXPECT_FALSE(find(foreign)->IsExplicit() || find(linked)->IsExplicit());
  EXPECT_TRUE(find(foreign)->GetAttribute(Measure::GetId()));
  EXPECT_EQ(static_cast<Measure*>(find(rest)->GetAttribute(Measure::GetId()))->from, find(linked));
  // The point was made at parameter 1 of the foreign curve, so it is at CubicData::At(1) only if
  // the data of the curve has come back too.
  EXPECT_LT(static_cast<HyxPoint*>(find(rest))->GetMathPoint().DistanceTo(CubicData::At(1)), 1e-9);
}

// The highest tags are used up, so new objects get those that are free.
TEST(LightLoad, KeepsTheTagsOfTheRestFree) {
  const Capture trace(HyxQelOutput::GetOut());
  // Only 15 greater values fit into 32 bits, far fewer than the 9000 points made below. Most of
  // these have to take lower tags that are free.
  constexpr unsigned highest = 0xFFFFFFF0;
  Model model, partial;
  HyxListPtrHyxIQelObject light;
  light.Append(model.factory->CreateCartesianPoint(1, 0, 0));
  HyxPoint* const rest = model.factory->CreateCartesianPoint(2, 0, 0);
  // Set before the save, so that the loaded factory learns it from the file.
  model.shared->_MaxTag = highest;
  Bytes bytes = SaveMarked(model, light);
  ASSERT_FALSE(Load(partial, bytes, Partial));
  std::set<unsigned> tags;
  for (int i = 0; i < 9000; ++i) tags.insert(partial.factory->CreateCartesianPoint(i, 0, 0)->GetPersistentTag());
  // A set of 9000 tags means that none was given out twice.
  EXPECT_EQ(tags.size(), 9000u);
  // The point of the rest is not loaded yet, but its tag is already taken.
  EXPECT_FALSE(tags.contains(rest->GetPersistentTag()));
  EXPECT_FALSE(Load(partial, bytes, Complementary));
}

// Damages the saved bytes one bit at a time and loads them both ways. An error is fine if it is
// not a fatal one, and after a failed load of the rest the factory must give the same dump as
// before.
TEST(LightLoad, OfTheRestGivesAFactoryAsBeforeWhenItFails) {
  constexpr int withoutChecksum = 1694;
  const Capture errors(HyxQelOutput::GetErr()), trace(HyxQelOutput::GetOut());
  Model model, other;
  HyxListPtrHyxIQelObject marked;
  HyxLine* const line = model.factory->CreateLine(HyxMathO, HyxMathPoint(1, 2, 3));
  marked.Append(line);
  HyxPoint* const point =
      Creator::GetFactoryProtectedInterface(model.factory)->CreatePointOnCurve(line->CreateParam(1), line);
  // This attribute links the rest to a light object and the next one links back, so damage can hit
  // links in both directions.
  point->PutAttribute(new Measure(1, line));
  line->PutAttribute(new Measure(2, point));
  other.factory->CreateCartesianPoint(1, 2, 3);
  for (const int version : {withoutChecksum, current}) {
    Bytes good = SaveMarked(model, marked, version);
    Bytes ofOther = SaveMarked(other, AllOf(other), version);
    // Held by pointer because it is replaced below whenever damaged bytes load without an error.
    auto partial = std::make_unique<Model>();
    ASSERT_FALSE(Load(*partial, good, Partial));
    std::string before = DumpOf(*partial);
    // The bytes are sound but belong to another model, so the load has to notice that they don't
    // fit this factory.
    EXPECT_EQ(Load(*partial, ofOther, Complementary)->GetId(), HyxTalvexInternalError::CorruptedContainer);
    EXPECT_EQ(DumpOf(*partial), before);

    for (size_t place = 0; place < good.size(); ++place) {
      SCOPED_TRACE(testing::Message() << "version " << version << ", byte " << place);
      Bytes bad = good;
      // Flips one bit in each byte, and another one from byte to byte. For place 10, 10 % 8 is 2,
      // so the byte is changed by 1 << 2, which is 4.
      bad[place] ^= 1 << place % 8;
      Model light;
      // The light load gets a new model each time, while the load of the rest works on the one
      // that has outlived the failures before it.
      const HyxKept<HyxError> ofLight = Load(light, bad, Partial), ofRest = Load(*partial, bad, Complementary);
      for (const HyxError* error : {ofLight.get(), ofRest.get()})
        EXPECT_FALSE(error && error->IsAKindOf("HyxFatalError")) << error->GetSourceFileName();
      if (ofRest) {
        EXPECT_EQ(DumpOf(*partial), before);
      } else {
        // The load went through in spite of the changed bit, so this model now has its rest. The
        // next byte needs one that still waits for it.
        partial = std::make_unique<Model>();
        ASSERT_FALSE(Load(*partial, good, Partial));
        before = DumpOf(*partial);
      }
    }
    // After all the failed attempts, the undamaged rest still goes in.
    EXPECT_FALSE(Load(*partial, good, Complementary));
  }
}

// Limits are kept for each object between the two loads: they can be asked for again until the
// load of the rest has run, and are gone after it.
TEST(LightLoad, KeepsLimitsForTheLoadOfTheRest) {
  Model model, partial;
  HyxListPtrHyxIQelObject light;
  light.Append(model.factory->CreateLine(HyxMathO, HyxMathPoint(1, 2, 3)));
  light.Append(model.factory->CreatePlane(HyxMathOIJ));
  const HyxQelStreamControl control{current, HyxQelStreamControl::ClearedForSomeObjects};
  Bytes bytes = SaveMarked(model, light, current, &control);
  ASSERT_FALSE(Load(partial, bytes, Partial));

  using Engine = HyxQelStreamQelImpl;
  HyxIQelObject* const line = partial.factory->FindObjectFromTag(light[1]->GetPersistentTag());
  HyxIQelObject* const plane = partial.factory->FindObjectFromTag(light[2]->GetPersistentTag());
  double ofLine[] = {1, 2}, ofPlane[] = {3, 4, 5, 6}, doubles[4] = {};
  int arcs[] = {7, 8}, integers[2] = {};
  unsigned char found;
  Engine::SaveLimitData_Partial(line, ofLine, arcs);
  // Only the line has limits so far, and those must not be given out for the plane.
  Engine::GetLimitData_Complementary(plane, doubles, integers, found);
  EXPECT_FALSE(found);
  // A plane has four doubles and no integers here, so nullptr is passed for the integers both when
  // saving and when reading.
  Engine::SaveLimitData_Partial(plane, ofPlane, nullptr);
  Engine::GetLimitData_Complementary(plane, doubles, nullptr, found);
  EXPECT_TRUE(found && std::ranges::equal(doubles, ofPlane));
  Engine::GetLimitData_Complementary(line, doubles, integers, found);
  // The line fills only the first two doubles. The other two may still hold the values of the
  // plane, so they are not compared.
  EXPECT_TRUE(found && doubles[0] == 1 && doubles[1] == 2 && std::ranges::equal(integers, arcs));
  ASSERT_FALSE(Load(partial, bytes, Complementary));
  Engine::GetLimitData_Complementary(line, doubles, integers, found);
  EXPECT_FALSE(found);
}

TEST(HistoricalBinary, IsTheFirstRecordWhoseLightTagsAreSavedAgain) {
  HyxRootSharedDataQel::SetHistoricalBinary(1);
  // The setting is global, so it has to be switched off even when an ASSERT leaves the test early.
  const HyxAtScopeEnd off([] { HyxRootSharedDataQel::SetHistoricalBinary(0); });
  Model model, loaded, partial;
  HyxListPtrHyxIQelObject light;
  for (const double x : {1, 2, 3}) light.Append(model.factory->CreateCartesianPoint(x, 0, 0));
  // Takes the second point out of the list but not out of the model. Tags 1 and 3 stay marked, and
  // the greatest tag is still 3.
  light.RemovePosition(2);
  Bytes bytes = SaveMarked(model, light);
  ASSERT_FALSE(Load(loaded, bytes));
  ASSERT_TRUE(loaded.shared->_Historical);
  EXPECT_EQ(loaded.shared->_Historical->bytes, bytes);
  EXPECT_EQ(loaded.shared->_Historical->maxTag, 3u);

  // The point is removed after the load, but the tags of the light objects are saved again as they
  // were read, with 3 among them.
  loaded.factory->Remove(loaded.factory->FindObjectFromTag(3));
  bytes = Save(loaded, current);
  // Starts just before the load, so that it holds only the warnings of that load.
  Capture trace(HyxQelOutput::GetOut());
  ASSERT_FALSE(Load(partial, bytes, Partial));
  // Of the marked tags 1 and 3 only the first still has an object. The load goes on without the
  // other and warns about it three times.
  EXPECT_EQ(TagsOf(AllOf(partial)), std::set{1u});
  EXPECT_EQ(
      trace.Take(),
      "\n      HyxQelStreamQelImpl::LightAbnormalMap(...) : * * * WARNING * * * : could not locate the stream index "
      "of Light object 3.\n"
      "                                               This object is probably missing in the geometric "
      "container.\n\n"
      "\n      HyxQelStreamQelImpl::LightAbnormalIndex(...) : * * * WARNING * * * : Light object 3 will NOT be "
      "created.\n\n"
      "\n      HyxQelContainer::UnStreamContents(...) : * * * WARNING * * * : Light object 3 will NOT be "
      "unstreamed.\n\n");
}

namespace {

// An attribute that waits for the rest.
class Remark : public HyxQelStreamAttribute {
  HyxDeclareAttribute(Remark)
  void Stream(HyxQelStream&) const override {}
  // The attribute has no data of its own, so its presence on the object is all that the tests can
  // ask for.
  void UnStream(HyxQelStream&) override {}
};
HyxImplementAttribute(Remark, HyxQelStreamAttribute, "LightLoads", 1, /*readMode*/ 0)

// A file with two points, of which the first one is light.
struct LightFile {
  // The model lives only in this constructor. What the tests load afterwards comes from the file.
  LightFile() {
    Model model;
    HyxPoint* const first = model.factory->CreateCartesianPoint(1, 2, 3);
    first->PutAttribute(new Remark);
    model.factory->CreateCartesianPoint(4, 5, 6);
    HyxListPtrHyxIQelObject light;
    light.Append(first);
    const Bytes bytes = SaveMarked(model, light);
    // The stream is a temporary, so it is closed at the end of the statement and the file is
    // complete before anyone reads it.
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
  }
  // The caller gives the factory back with HyxCloseQelContainer.
  HyxGeoFactory* Load(unsigned char isLight) const {
    HyxGeoFactory* factory;
    HyxQelDebug::Load(path.c_str(), factory, isLight, /*status*/ nullptr);
    return factory;
  }

  // Must stay before path, which is made from it: members are initialized in the order of their
  // declaration.
  const TemporaryFolder folder;
  const std::string path = folder.In("Model.NQel");
};

}

// The container finds the rest by itself in the file that the factory was loaded from. This works
// once; after that there is nothing left to load.
TEST(DualLoading, ReadsTheRestFromTheFactorysFile) {
  const LightFile file;
  HyxGeoFactory* const factory = file.Load(/*isLight*/ 1);
  ASSERT_TRUE(factory);
  HyxQelContainer& container = *HyxQelContainer::GetContainer(factory, HyxQelImplicit);
  EXPECT_EQ(container.GetObjectsCount(), 1u);
  EXPECT_FALSE(factory->FindObjectFromTag(1)->GetAttribute(Remark::GetId()));
  {
    // With this setting the call returns false and leaves the rest in the file. The block ends
    // before the next call, which needs the setting as it was.
    const WithSetting off(&HyxSettings::NoTagDualLoad, 1);
    EXPECT_FALSE(container.SucessullDualLoading());
  }
  EXPECT_TRUE(container.SucessullDualLoading());
  EXPECT_EQ(container.GetObjectsCount(), 2u);
  EXPECT_TRUE(factory->FindObjectFromTag(1)->GetAttribute(Remark::GetId()));
  EXPECT_FALSE(container.SucessullDualLoading()) << "it is complete";
  HyxCloseQelContainer(factory);
}

TEST(DualLoading, SaysWhenTheFileHasChanged) {
  const LightFile file;
  HyxGeoFactory* const factory = file.Load(/*isLight*/ 1);
  // The temporary LightFile lives until the end of this statement, so its folder still exists
  // during the copy. Its model is built in the same way, so the objects alone don't show that the
  // file is another one.
  std::filesystem::copy_file(LightFile().path, file.path, std::filesystem::copy_options::overwrite_existing);
  Capture errors(HyxQelOutput::GetErr());
  EXPECT_FALSE(HyxQelContainer::GetContainer(factory, HyxQelImplicit)->SucessullDualLoading());
  EXPECT_EQ(errors.Take(), "<** QelContainer DualLoading FAILED...\n");
  HyxCloseQelContainer(factory);
}

// Whatever needs the whole model is refused with PartlyLoaded as long as the rest is missing:
// saving it, saving its changes, duplicating it and TassTags.
TEST(PartlyLoadedFactory, IsNotSavedAsIfItWereWhole) {
  using enum HyxTalvexInternalError::Key;
  const LightFile file;
  const std::string before = file.folder.Read("Model.NQel");
  HyxGeoFactory* const factory = file.Load(/*isLight*/ 1);
  EXPECT_EQ(Refusal([&] { HyxQelDebug::Save(factory, file.path.c_str(), 1, current); }), InternalError(PartlyLoaded));
  HyxQelStream stream;
  EXPECT_EQ(Refusal([&] { HyxQelDebug::QelIncrementalSaveContainer(factory, stream, current); }),
            InternalError(PartlyLoaded));
  // The refused save named this very file, which must not have been touched.
  EXPECT_EQ(file.folder.Read("Model.NQel"), before);
  HyxGeoFactory* copy;
  EXPECT_EQ(Refusal([&] { HyxQelDebug::Duplicate(factory, copy); }), InternalError(PartlyLoaded));
  EXPECT_EQ(Refusal([&] { HyxQelContainer::GetContainer(factory, HyxQelImplicit)->TassTags(); }),
            InternalError(PartlyLoaded));
  HyxCloseQelContainer(factory);
}

// The rest exists only in the old file, so no kind of save may write over it, by whatever path it
// is reached. Once the rest is loaded, each of them may.
TEST(PartlyLoadedFactory, NeverReplacesTheFileWithItsRest) {
  typedef HyxListPtrHyxIQelObject Objects;
  const struct {
    const char* name;
    // True for saves of chosen objects, which may go to any other file. The others need the whole
    // model and fail everywhere until it is there.
    bool isOfPart;
    HRESULT (*run)(HyxQelStream&, HyxGeoFactory*, const Objects&);
  } saves[] = {
      {"chosen objects", true,
       [](HyxQelStream& stream, HyxGeoFactory*, const Objects& objects) {
         return HyxIQelObjectsSave(stream).Save(objects);
       }},
      {"a delta", true,
       [](HyxQelStream& stream, HyxGeoFactory*, const Objects& objects) {
         const Objects none;
         HyxIQelDeltaSave save(stream);
         save.SetObjectsToSave(objects);
         save.SetContext(none);
         save.Run();
         return S_OK;
       }},
      {"a message", true,
       [](HyxQelStream& stream, HyxGeoFactory*, const Objects& objects) {
         const std::unique_ptr<HyxQelStreamOperator> sender(HyxCreateQelStreamOperator(nullptr));
         return sender->Save(stream, nullptr, objects, /*strict*/ 0);
       }},
      {"the whole", false,
       [](HyxQelStream& stream, HyxGeoFactory* factory, const Objects&) {
         return HyxQelDebug::HyxSaveQelContainer(factory, stream);
       }},
      {"what has changed", false,
       [](HyxQelStream& stream, HyxGeoFactory* factory, const Objects&) {
         return HyxQelDebug::QelIncrementalSaveContainer(factory, stream, current);
       }},
  };
  for (const auto& [name, isOfPart, run] : saves) {
    SCOPED_TRACE(name);
    const LightFile file;
    HyxGeoFactory* const factory = file.Load(/*isLight*/ 1);
    Objects objects;
    objects.Append(factory->Next(nullptr));
    // The stream is closed when this returns, so the checks after it see the file in its final
    // state.
    const auto succeeds = [&](const std::string& path) {
      HyxQelStream stream(path.c_str(), HyxQelStreamWrite);
      // This text and the one after the save go through the same stream. When the save is refused,
      // neither may end up in the old file.
      stream.WriteString("a title");
      // Stays so if run throws, so an exception and an error code both count as failure.
      HRESULT result = E_FAIL;
      Caught([&] { result = run(stream, factory, objects); });
      stream.WriteString("an end");
      return result == S_OK;
    };
    const std::string whole = file.folder.Read("Model.NQel");
    const std::string link = file.folder.In("Link.NQel"), renamed = file.folder.In("Renamed.NQel");
    // Another path to the same file, so comparing the names of the files would not be enough.
    std::filesystem::create_symlink(file.path, link);
    EXPECT_FALSE(succeeds(file.path) || succeeds(link));
    EXPECT_EQ(file.folder.Read("Model.NQel"), whole);

    // The old file keeps its rest under a new name, and the path it was loaded from is free. From
    // here on the file counts and not its name.
    std::filesystem::rename(file.path, renamed);
    EXPECT_EQ(succeeds(file.path), isOfPart);
    // A refused save does not leave a new file behind either.
    EXPECT_EQ(std::filesystem::exists(file.path), isOfPart);
    EXPECT_EQ(succeeds(file.path), isOfPart) << "over an earlier save";
    EXPECT_FALSE(succeeds(renamed));
    EXPECT_EQ(file.folder.Read("Renamed.NQel"), whole);

    // Loads the rest from the renamed file into the same factory. Nothing depends on that file any
    // more, so even the saves of the whole succeed over it.
    HyxQelStream rest(renamed.c_str(), HyxQelStreamRead);
    rest.GetEngine().Unserialize_QelGeom(rest, Complementary, HyxRootSharedDataQel::GetSharedData(factory));
    EXPECT_TRUE(succeeds(renamed)) << "with the rest";
    HyxCloseQelContainer(factory);
  }
}

// The stream looks through the old file only once, unless that is another one by then.
TEST(PartlyLoadedFactory, SparesAFileThatTakesThePlaceOfTheOldOne) {
  const LightFile file;
  HyxGeoFactory* const factory = file.Load(/*isLight*/ 1);
  HyxListPtrHyxIQelObject objects;
  objects.Append(factory->Next(nullptr));
  const std::string whole = file.folder.Read("Model.NQel"), path = file.folder.In("Parts");
  // A file that has nothing to do with the model, so writing over it is allowed at first.
  std::ofstream(path) << "an old file";
  HyxQelStream stream(path.c_str(), HyxQelStreamWrite);
  unsigned long long position;
  unsigned short level;
  stream.OpenWriteStreamHeader(position, level);
  for (int part = 0; part < 2; ++part) EXPECT_EQ(HyxIQelObjectsSave(stream).Save(objects), S_OK);
  // Puts the file with the rest at the path of the open stream, after two saves have already been
  // accepted there.
  std::filesystem::rename(file.path, path);
  EXPECT_EQ(HyxIQelObjectsSave(stream).Save(objects), E_FAIL);
  // Closing the header would write too, so it has to fail just like the save before it.
  EXPECT_TRUE(Caught([&] { stream.CloseWriteStreamHeader(position, level); }));
  EXPECT_EQ(file.folder.Read("Parts"), whole);
  HyxCloseQelContainer(factory);
}

// A list with 0 and an empty list both bring the two points, while a list with 7 brings only the
// light one. A missing file gives no factory but an error text.
TEST(IncrementalOpen, ReadsWhatTheTagsAskFor) {
  typedef HyxQelStreamIncrementalOpen* (*Service)(const char* path);
  // The service is looked up at run time, and the cast gives it back its type. Service must match
  // the real signature, as the compiler can't check it.
  const auto open = reinterpret_cast<Service>(HyxQelDynamic::Load(HyxQelDynamic::IncOpenNQel));
  const LightFile file;
  const struct {
    const char* name;
    std::string path;
    std::vector<unsigned> tags;
    unsigned objectCount;
  } cases[] = {{"all", file.path, {0}, 2},
               {"the light ones", file.path, {7}, 1},
               {"nothing", file.path, {}, 2},
               {"of no file", file.folder.In("Missing.NQel"), {0}, 0}};
  for (const auto& [name, path, wanted, objectCount] : cases) {
    SCOPED_TRACE(name);
    const std::unique_ptr<HyxQelStreamIncrementalOpen> model(open(path.c_str()));
    HyxRawCollHyxULONGPTR tags;
    for (const unsigned tag : wanted) tags.Append(tag);
    HyxGeoFactory* factory;
    model->Open(factory, tags);
    ASSERT_EQ(factory != nullptr, objectCount > 0);
    // There is a text exactly when there is no factory, so an error of one case must not show up
    // in the next.
    EXPECT_EQ(HyxQelExplicitErrorLoad::GetLoadError().GetLengthInChar() > 0, !factory);
    if (!factory) continue;
    EXPECT_EQ(HyxRootSharedDataQel::GetSharedData(factory)->_ObjectCount, objectCount);
    HyxCloseQelContainer(factory);
  }
}

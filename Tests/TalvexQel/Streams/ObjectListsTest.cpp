// Lists of objects that are saved, and loaded at once or in two steps.
#include "HyxIQelObjectsLoad.h"
#include "HyxIQelObjectsSave.h"
#include "HyxListOfHyxQelStreams.h"
#include "HyxQelDebug.h"
#include "HyxQelErrorLog.h"
#include "HyxQelStreamVersion.h"
#include "TalvexQel/WholeModel.h"
#include "TemporaryFolder.h"
#include <sstream>

namespace {

// Lists from different factories can't be compared by their pointers, so the tests compare tags.
// The order is kept and a null entry becomes 0: an object with the tag 4, a null and an object
// with the tag 7 give {4, 0, 7}.
std::vector<unsigned> TagsOf(const HyxListPtrHyxIQelObject& objects) {
  std::vector<unsigned> tags;
  for (const HyxIQelObject* object : objects) tags.push_back(object ? object->GetPersistentTag() : 0);
  return tags;
}

}

TEST(ObjectLists, ComeBackAtOnceOrAfterTheirLightObjects) {
  Model model;
  HyxListPtrHyxIQelObject objects, light;
  for (const double x : {1, 2, 3}) objects.Append(model.factory->CreateLine(HyxMathO, HyxMathPoint(x, 1, 0)));
  // These lists count from 1. The swap turns the order of creation, x = 1, 2, 3, into 3, 2, 1, so
  // a load that returned the objects as they were created would fail the comparison of tags.
  std::swap(objects[1], objects[3]);
  light.Append(objects[2]);
  for (const int version : {1672, 999}) {   // only the later one has persistency roots
    SCOPED_TRACE(version);
    HyxQelStream stream(0ull, HyxQelStreamMemory);
    HyxIQelObjectsSave save(stream);
    int target = version;
    save.SetTargetVersion(target);
    ASSERT_EQ(save.Save(objects, &light), S_OK);

    HyxIQelObjectsLoad load(stream);
    HyxGeoFactory *whole = nullptr, *partial = nullptr;
    HyxListPtrHyxIQelObject found;
    // Saving leaves the stream behind the record, so it has to go back before a load can read it.
    stream.Reset();
    ASSERT_EQ(load.Load(whole, found, HyxQelUnserializeAll), S_OK);
    EXPECT_EQ(TagsOf(found), TagsOf(objects));

    stream.Reset();
    ASSERT_EQ(load.Load(partial, found, HyxQelUnserializeLight), S_OK);
    // After this step the light object is in the factory, but the list stays empty until the rest
    // has come.
    EXPECT_EQ(found.Size(), 0);
    EXPECT_EQ(HyxRootSharedDataQel::GetSharedData(partial)->_ObjectCount, 1u);
    stream.Reset();
    ASSERT_EQ(load.Load(partial, found, HyxQelUnserializeRest), S_OK);
    EXPECT_EQ(TagsOf(found), TagsOf(objects));
    // There is no reset before this call. The stream stands behind the record, and the load must
    // still succeed and give the same list.
    EXPECT_EQ(load.Load(partial, found, HyxQelUnserializeRest), S_OK) << "nothing is missing";
    EXPECT_EQ(TagsOf(found), TagsOf(objects));
    // Both pointers start as null in each round and are filled by the loads, so the test has to
    // close both factories itself.
    HyxCloseQelContainer(whole);
    HyxCloseQelContainer(partial);
  }
}

// A record of the older version names its objects only in an attribute.
TEST(ObjectLists, StayApartFromThoseThatAreSavedMeanwhile) {
  Model model;
  HyxListPtrHyxIQelObject objects, light;
  for (const double x : {1, 2, 3}) objects.Append(model.factory->CreateLine(HyxMathO, HyxMathPoint(x, 1, 0)));
  light.Append(objects[2]);
  for (int version : {1672, 999}) {
    HyxQelStream stream(0ull, HyxQelStreamMemory), other;
    HyxIQelObjectsSave save(stream);
    save.SetTargetVersion(version);
    ASSERT_EQ(save.Save(objects, &light), S_OK);
    HyxIQelObjectsLoad load(stream);
    HyxGeoFactory* partial = nullptr;
    HyxListPtrHyxIQelObject found, own;
    stream.Reset();
    ASSERT_EQ(load.Load(partial, found, HyxQelUnserializeLight), S_OK);
    // This point is created between the two steps, saved as the only entry of another list, and
    // removed again. The rest must still give the three objects of the record and not that list.
    own.Append(partial->CreateCartesianPoint(1, 2, 3));
    ASSERT_EQ(HyxIQelObjectsSave(other).Save(own), S_OK);
    partial->Remove(own[1]);
    stream.Reset();
    ASSERT_EQ(load.Load(partial, found, HyxQelUnserializeRest), S_OK);
    EXPECT_EQ(TagsOf(found), TagsOf(objects)) << version;
    // Now the whole partial model is saved to the other stream. The list has to survive that too,
    // and again the load gets no reset.
    HyxQelDebug::HyxSaveQelContainer(partial, other);
    ASSERT_EQ(load.Load(partial, found, HyxQelUnserializeRest), S_OK);
    EXPECT_EQ(TagsOf(found), TagsOf(objects)) << version;
    HyxCloseQelContainer(partial);
  }
}

// However the model has come in, and although a save has listed them since.
TEST(ObjectLists, LackWhatHasBeenRemoved) {
  // Each function makes a new factory from the source by another route. The loop below owns the
  // result and closes it at the end of its round.
  const struct {
    const char* name;
    HyxGeoFactory* (*copy)(HyxGeoFactory*);
  } cases[] = {{"objects",
                [](HyxGeoFactory* source) {
                  HyxQelStream stream;
                  HyxIQelObjectsSave(stream).Save(ExplicitObjectsOf(source));
                  stream.Reset();
                  HyxGeoFactory* loaded = nullptr;
                  HyxListPtrHyxIQelObject found;
                  HyxIQelObjectsLoad(stream).Load(loaded, found, HyxQelUnserializeAll);
                  return loaded;
                }},
               {"model",
                [](HyxGeoFactory* source) {
                  std::stringstream file;
                  HyxSaveQelContainer(source, file);
                  return HyxLoadQelContainer(file);
                }},
               {"copy",
                [](HyxGeoFactory* source) {
                  HyxGeoFactory* copy;
                  HyxQelDebug::Duplicate(source, copy);
                  return copy;
                }},
               {"changes", [](HyxGeoFactory* source) {
                  HyxQelStream stream;
                  HyxQelDebug::QelIncrementalSaveContainer(source, stream, HyxQelDebug::DefaultVersion);
                  stream.Reset();
                  HyxListPtrHyxQelStream saves;
                  // The list holds only the address of the stream, so the stream has to live until
                  // the load is done.
                  saves.Append(&stream);
                  return HyxQelDebug::QelIncrementalLoadRootContainer(saves, nullptr, 0);
                }}};
  Model model;
  const unsigned removed = model.Point(1)->GetPersistentTag(), kept = model.Point(2)->GetPersistentTag();
  for (const auto& [name, copy] : cases) {
    SCOPED_TRACE(name);
    HyxGeoFactory* loaded = copy(model.factory);
    ASSERT_TRUE(loaded);
    std::stringstream file;
    // Nobody reads this file. The save is here for what it may leave in the loaded factory, which
    // the loads below must not show.
    HyxSaveQelContainer(loaded, file);
    // Nothing is ever written to this stream, so the list must come from the factory that is
    // already loaded.
    HyxQelStream unread;
    HyxIQelObjectsLoad load(unread);
    HyxListPtrHyxIQelObject found;
    ASSERT_EQ(load.Load(loaded, found, HyxQelUnserializeRest), S_OK);
    std::vector<unsigned> tags = TagsOf(found);
    loaded->Remove(loaded->FindObjectFromTag(removed));
    ASSERT_EQ(load.Load(loaded, found, HyxQelUnserializeRest), S_OK);
    // Without this check an empty list would pass the comparison below as well.
    EXPECT_EQ(std::ranges::count(tags, kept), 1);
    // A removed object leaves a null in its place and doesn't shorten the list. If the tags were
    // {5, 6, 7} and 5 was removed, {0, 6, 7} is expected.
    std::ranges::replace(tags, removed, 0u);
    EXPECT_EQ(TagsOf(found), tags);

    HyxQelContainer::GetContainer(loaded, HyxQelImplicit)->TassTags();
    // The SUCCEEDED macro takes S_FALSE for a success, so a caller has to compare with S_OK to
    // notice that no list came back.
    EXPECT_EQ(load.Load(loaded, found, HyxQelUnserializeRest), S_FALSE) << "the tags name other objects now";
    EXPECT_EQ(found.Size(), 0);
    HyxCloseQelContainer(loaded);
  }
}

TEST(ObjectLists, TellWhyTheRestDoesntFit) {
  Model model, other, used;
  HyxListPtrHyxIQelObject objects, light, ofOther, found;
  for (const double x : {1, 2}) objects.Append(model.factory->CreateCartesianPoint(x, 0, 0));
  light.Append(objects[1]);
  ofOther.Append(other.factory->CreateCartesianPoint(5, 0, 0));
  // A single object is enough to make this factory one that is in use.
  used.factory->CreateCartesianPoint(5, 0, 0);
  HyxQelStream first(0ull, HyxQelStreamMemory), second(0ull, HyxQelStreamMemory);
  ASSERT_EQ(HyxIQelObjectsSave(first).Save(objects, &light), S_OK);
  ASSERT_EQ(HyxIQelObjectsSave(second).Save(ofOther), S_OK);
  HyxGeoFactory* partial = nullptr;
  first.Reset();
  ASSERT_EQ(HyxIQelObjectsLoad(first).Load(partial, found, HyxQelUnserializeLight), S_OK);
  const struct {
    HyxGeoFactory* factory;
    const char* reason;
  } cases[] = {{used.factory, "The factory is in use. A model needs a new one."},
               {partial, "The light objects of the factory come from another record."}};
  // This is a copy and not a const reference, because Load takes the pointer by reference to fill
  // in a null one, and so needs a pointer that it may change.
  for (auto [factory, reason] : cases) {
    second.Reset();
    EXPECT_EQ(HyxIQelObjectsLoad(second).Load(factory, found, HyxQelUnserializeRest), E_FAIL);
    // The reason comes from a static function, since the loader was a temporary and is gone by
    // now.
    EXPECT_STREQ(HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr(), reason);
  }
  HyxCloseQelContainer(partial);
}

TEST(ObjectLists, ThatAreDamagedLeaveAnEmptyFactoryAndAReason) {
  Model model;
  model.factory->CreateCartesianPoint(1, 2, 3);
  Bytes damaged = Save(model, HyxQelStreamVersionOfNQelSaved());
  // Flips the lowest bit of a byte in the middle and keeps the size, so the data is complete but
  // wrong: 0x40 would become 0x41.
  damaged[damaged.size() / 2] ^= 1;
  HyxQelStream stream(damaged.data(), damaged.size());
  HyxGeoFactory* factory = nullptr;
  HyxListPtrHyxIQelObject objects;
  EXPECT_EQ(HyxIQelObjectsLoad(stream).Load(factory, objects, HyxQelUnserializeAll), E_FAIL);
  EXPECT_GT(HyxQelExplicitErrorLoad::GetLoadError().GetLengthInChar(), 0);
  // Even a load that fails hands out a factory, and the caller has to close it.
  ASSERT_TRUE(factory);
  EXPECT_EQ(HyxRootSharedDataQel::GetSharedData(factory)->_ObjectCount, 0u);
  HyxCloseQelContainer(factory);
}

// Each letter writes something into one stream: a title (T), an empty list (E), or a list with a point (P). Brackets
// stand for a record around them.
TEST(ObjectLists, ThatAreEmptyDontLetATitleReplaceTheFile) {
  Model model;
  HyxListPtrHyxIQelObject none, points;
  points.Append(model.factory->CreateCartesianPoint(1, 2, 3));
  // A list with a point makes the file worth storing, wherever it stands in the steps. With an
  // empty list and no point the old file stays, even if a title follows as in "TET".
  const struct {
    const char* steps;
    bool isStored;
  } cases[] = {{"TE", false}, {"TET", false}, {"[TE]", false}, {"TEP", true}, {"PTE", true}, {"[PTE]T", true}};
  for (const auto& [steps, isStored] : cases) {
    SCOPED_TRACE(steps);
    const TemporaryFolder folder;
    const std::string path = folder.In("Model");
    // The temporary closes the file at the end of this statement, so the text is written before
    // the stream opens the same path.
    std::ofstream(path) << "a good file";
    // Declared outside the block, because the file is compared after the destructor of the stream
    // has run, when the stream can't be asked any more.
    unsigned long long length;
    {
      HyxQelStream stream(path.c_str(), HyxQelStreamWrite);
      unsigned long long position = 0;
      unsigned short level = 0;
      for (const char* step = steps; *step; ++step) {
        switch (*step) {
          case 'T': stream.WriteString("a title"); break;
          case 'E': EXPECT_EQ(HyxIQelObjectsSave(stream).Save(none), E_FAIL); break;
          case 'P': EXPECT_EQ(HyxIQelObjectsSave(stream).Save(points), S_OK); break;
          // Opening fills the position and the level, and closing needs the same values. There is
          // one pair of them, so the brackets in the steps can't be nested.
          case '[': stream.OpenWriteStreamHeader(position, level); break;
          // Closing must throw in "[TE]", where the record holds no object, and must not in
          // "[PTE]T".
          case ']': EXPECT_EQ(!Caught([&] { stream.CloseWriteStreamHeader(position, level); }), isStored);
        }
      }
      length = stream.GetLength();
    }
    if (isStored) EXPECT_EQ(folder.Read("Model").size(), length);
    else EXPECT_EQ(folder.Read("Model"), "a good file");
  }
}

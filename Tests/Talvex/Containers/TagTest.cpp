/*
 * Checks the tags by which a container knows its objects: how they are given out, renumbered and
 * looked up. Tags come from a counter until it nears the end of 32 bits, and then from ranges of
 * free tags that CreateTagBlocks collects in _FreeTags. Some tests write _MaxTag or _FreeTags
 * directly, since plain use would need billions of objects to get there. The lookup tests compare
 * FindObjectFromTag with the objects that are really present, also after QuickTagOpen, when tags
 * are entered by hand.
 */
#include "Containers.h"
#include "HyxExtQelGeom.h"
#include "HyxQelInjectionTagMap.h"
#include <random>

namespace containers {
namespace {

// What a load may call.
struct Loader : HyxQelContainer {
  using HyxQelContainer::QuickTagClose;
  using HyxQelContainer::QuickTagInsert;
  using HyxQelContainer::QuickTagOpen;
  using HyxQelContainer::QuickTagSearch;
};
// The using declarations in Loader make these members nameable here, yet each pointer has the type
// of a HyxQelContainer member, so it can be called on the plain container of a model.
const auto quickTagOpen = &Loader::QuickTagOpen;
const auto quickTagInsert = &Loader::QuickTagInsert;
const auto quickTagSearch = &Loader::QuickTagSearch;
const auto quickTagClose = &Loader::QuickTagClose;

Node* AddWithTag(Model& model, unsigned tag) {
  Node* const node = new Node;
  node->SetTag(tag);
  model.container->Add(node, 0);
  return node;
}

Tags NextTags(Model& model, int count) {
  Tags tags;
  for (int i = 0; i < count; ++i) tags.push_back(model.container->GetNextTag());
  return tags;
}

TEST(Tags, CountUpFromOneAndAreNotGivenTwice) {
  Model model;
  EXPECT_EQ(model.container->GetMaxTag(), 0u);
  model.Point();
  model.factory->Remove(model.Point());
  EXPECT_EQ(model.container->GetExplicitContainer()->ComputeTag(), 3u);

  const HyxKept<Node> guest(new Node);
  model.container->SetContainerImpl(guest.get());
  model.Point();
  // ComputeTag spent 3 although no object took it, so 4 comes next. Tag 2 went with the removed
  // point and does not return.
  EXPECT_EQ(guest->GetPersistentTag(), 4u);
  EXPECT_EQ(TagsIn(model), (Tags{1, 4}));
}

// Blocks are 8192 tags wide, and one tag in use rules out its whole block. With 1 and 100 taken,
// block 0 is out and 8192 comes first; with 8191 and 8192 taken, blocks 0 and 1 are both out and
// 16384 comes first. A free block 0 starts at 1.
TEST(Tags, ComeFromFreeBlocksWhenTheCounterRunsOut) {
  const struct {
    const char* name;
    // Value of the counter before the first request. Counting ends with 0xFFFFFFF0, so 0xFFFFFFEF
    // allows one more tag and the higher values none.
    unsigned highest;
    Tags taken, next;
  } cases[] = {
      {"the last counted one", 0xFFFFFFEF, {1, 100}, {0xFFFFFFF0, 8192, 8193}},
      {"two blocks taken", 0xFFFFFFF0, {8191, 8192}, {16384, 16385}},
      {"block 0 free", 0xFFFFFFF5, {8192, 0xFFFFFFF5}, {1, 2}},
      {"loaded with the highest of all", 0xFFFFFFFF, {1}, {8192}},
  };
  for (const auto& [name, highest, taken, next] : cases) {
    SCOPED_TRACE(name);
    Capture out(HyxQelOutput::GetOut());
    Model model;
    for (const unsigned tag : taken) AddWithTag(model, tag);
    model.shared->_MaxTag = highest;
    EXPECT_EQ(NextTags(model, next.size()), next);
    // The maximum is read after the requests but must equal the one printed at the switch, since
    // tags from blocks lie below it and leave it alone.
    EXPECT_EQ(out.Take(), "\nMax TAG Initial : " + std::to_string(model.container->GetMaxTag()) +
                              "\n\nOversized TAGs : CreateTagBlocks\n");
    EXPECT_GE(model.container->GetMaxTag(), 0xFFFFFFF0);
  }
}

TEST(Tags, StepOverBlocksThatAreInUse) {
  Capture out(HyxQelOutput::GetOut());
  Model model;
  AddWithTag(model, 9000);
  model.container->CreateTagBlocks();
  EXPECT_EQ(NextTags(model, 8189).back(), 8189u);
  // Block 0 ends at 8190 here, and the next request jumps over block 1, where 9000 lies, to 16384.
  EXPECT_EQ(NextTags(model, 3), (Tags{8190, 16384, 16385}));
  EXPECT_EQ(model.container->GetMaxTag(), 16385u);
  // The range from 16384 still has tags to give, and making blocks in that state is fatal.
  EXPECT_EQ(ErrorOf([&] { model.container->CreateTagBlocks(); }), "HyxFatalError");

  Model other;
  AddWithTag(other, 4 * 8192);
  other.container->CreateTagBlocks();
  // Blocks 0 to 3 lie side by side and form a single range, whose last tag is 32766.
  EXPECT_EQ(other.shared->_FreeTags.front().last, 4 * 8192u - 2) << "of four free blocks";
}

TEST(Tags, ThatAreUsedUpAreFatalAndLeaveTheObjectOut) {
  const WithSetting noBlocks(&HyxSettings::disable_maxtag, "1");
  Capture out(HyxQelOutput::GetOut());
  Model model;
  const HyxKept<Node> node(new Node);
  const auto add = [&] { model.container->Add(node.get(), 1); };
  model.shared->_MaxTag = 0xFFFFFFFF;
  EXPECT_EQ(ErrorOf(add), "HyxFatalError");
  EXPECT_EQ(out.Take(), "Ultimate MaxTag reached in standard TAG allocation !!!!!!!!!!!!!!!!!!!\n");

  // A range includes both its ends, so this one holds just tag 7. It is used although the setting
  // keeps new blocks from being made, and once it is spent Add fails again.
  model.shared->_FreeTags = {{7, 7}};
  EXPECT_EQ(model.container->GetNextTag(), 7u);
  EXPECT_EQ(ErrorOf(add), "HyxFatalError");
  EXPECT_EQ(TagsIn(model), Tags{});
}

TEST(Tags, MayBeForcedFromBlocksInANewFactory) {
  const WithSetting forced(&HyxSettings::force_maxtag, "1");
  Capture out(HyxQelOutput::GetOut());
  Model model;
  // Counting would give 1, 2 and 3 as well. It is the printed switch that shows they came from
  // blocks.
  EXPECT_EQ(NextTags(model, 3), (Tags{1, 2, 3}));
  EXPECT_EQ(out.Take(), "\nMax TAG Initial : 0\n\nOversized TAGs : CreateTagBlocks\n");
}

TEST(Tags, DumpTheirBlocksAndTellWhenNoneIsFree) {
  constexpr unsigned size = 0x40000000;   // makes three blocks
  Capture out(HyxQelOutput::GetOut());
  Model model;
  AddWithTag(model, 1);
  Node* const middle = AddWithTag(model, size);
  AddWithTag(model, 2 * size);
  model.container->CreateTagBlocks(size);
  EXPECT_TRUE(out.Take().ends_with("CreateTagBlocks : Echec avec taille 1073741824\n"));

  model.factory->Remove(middle->Interface());
  const WithSetting dumped(&HyxSettings::dump_maxtag, "1");
  model.container->CreateTagBlocks(size);
  model.container->GetNextTag();
  const std::string dump = out.Take();
  // Each character stands for a block, 64 to a line: X for one in use, a blank for the one that
  // middle has left, and 61 dots for the places after the third.
  EXPECT_TRUE(Contains(dump, "|\nX X" + std::string(61, '.') + ": 0 to ")) << dump;
  EXPECT_TRUE(
      dump.ends_with("\n\ndump liste chainee \nFirst = 1073741824 Last = 2147483647\n1073741824 fyqfyq GetNextTag\n"))
      << dump;
}

TEST(Renumbering, LeavesNoTableWithTheOldTags) {
  Model model;
  model.container->StartIncrementalStream();
  model.container->StartIncrementalPersistencyManagement();
  model.shared->AddTouchedGC(nullptr);
  // The objects get tags 1001 to 1201 and after the renumbering 1 to 201, so an old tag cannot
  // pass for a new one.
  model.shared->_MaxTag = 1000;
  for (int i = 0; i < 200; ++i) model.Add();
  Node* const last = model.Add();
  model.container->ObjectWithLyingOn(last);
  last->SetTouched(1);
  last->SetDiff_Modified(1);
  ASSERT_EQ(model.factory->FindObjectFromTag(1201, 1), last->Interface());

  model.container->GetExplicitContainer()->TassTags();
  EXPECT_EQ(model.factory->FindObjectFromTag(201, 1), last->Interface());
  EXPECT_EQ(model.factory->FindObjectFromTag(1201, 1), nullptr);
  EXPECT_EQ(model.Add()->GetPersistentTag(), 203u);
  EXPECT_FALSE(model.container->IsIncrementalStreamInitialized() ||
               model.container->IsUnderIncrementalPersistencyManagement());

  model.factory->Remove(last->Interface());
  // If a table still filed last under 1201, its removal under 201 would leave the entry behind and
  // the size would not be 0.
  EXPECT_EQ(model.shared->_LyingOn->Size(), 0);
  EXPECT_EQ(model.shared->_TouchedCollectors[0].objects->Size(), 0);
}

TEST(Renumbering, EndsTheReuseOfFreeTagsAndIsRefusedInADocument) {
  Capture out(HyxQelOutput::GetOut());
  Model model;
  AddWithTag(model, 9000);
  model.container->CreateTagBlocks();   // tag 1 is free
  // The node gets tag 1 here. If the free ranges outlived this call, the next Add would give 1 a
  // second time.
  model.container->TassTags();
  model.Add();
  EXPECT_EQ(TagsIn(model), (Tags{1, 3}));

  HyxExtQelGeom document;
  model.container->SetExtQelGeom(&document);
  EXPECT_EQ(ErrorOf([&] { model.container->TassTags(); }), "HyxFatalError");
  // The document is destroyed before the model, so the container must let go of it first.
  model.container->SetExtQelGeom(nullptr);
}

TEST(Renumbering, MayGiveTagsThatOthersHad) {
  Model model;
  Node *const a = model.Add(), *const b = model.Add(), *const c = model.Add();
  // Here a takes 2 from b. As b is not listed, it gets a new tag above the highest listed one, 7 +
  // 1 = 8.
  model.container->TakeTags({{a, 2}, {c, 7}});
  EXPECT_EQ(model.factory->FindObjectFromTag(2, 1), a->Interface());
  EXPECT_EQ(model.factory->FindObjectFromTag(7, 1), c->Interface());
  EXPECT_EQ(b->GetPersistentTag(), 8u);
  EXPECT_EQ(model.Add()->GetPersistentTag(), 9u);
}

TEST(LookupByTag, AnswersAsAWalkWouldWhileObjectsComeAndGo) {
  std::mt19937 random(1);
  Model model;
  const auto walk = [&](unsigned tag) -> HyxIQelUnknown* {
    for (const HyxQelObject* object : model.container->Objects())
      if (object->GetPersistentTag() == tag) return object->GetInterface();
    return nullptr;
  };
  for (int step = 1; step <= 20'000; ++step) {
    // Draws from 0 up to two above the maximum, so that tags without an object are asked for too.
    const unsigned tag = random() % (model.container->GetMaxTag() + 3);
    HyxIQelObject* const found = model.factory->FindObjectFromTag(tag, 1);
    ASSERT_EQ(found, walk(tag)) << "tag " << tag << " at step " << step;
    // Steps 1 to 1999 grow, 2000 to 3999 shrink, and so on. While growing, about a third of the
    // steps add and a sixth ask for a removal; while shrinking, each step passes on what was
    // found, even null.
    const bool isGrowing = step / 2000 % 2 == 0;
    if (isGrowing && random() % 3 == 0) model.Point();
    else if (!isGrowing || random() % 4 == 0) model.factory->Remove(found);
    if (step % 3000 == 0) model.container->TassTags();
    if (step % 1700 == 0) HyxQelContainer::DesallocateDynamicObjectHashTable();
  }
}

TEST(LookupByTag, DuringARemovalKeepsNothingOfTheObject) {
  Model model;
  for (int i = 0; i < 200; ++i) model.Add();
  Node* const node = model.Add();
  {
    // The lookup runs while node is being removed. A table built at that moment could still take
    // node in and keep it after the removal.
    const Tracking tracking([&](const HyxQelFactoriesNotif&) { model.factory->FindObjectFromTag(1, 1); });
    model.factory->Remove(node->Interface());
  }
  EXPECT_EQ(model.factory->FindObjectFromTag(201, 1), nullptr);
}

TEST(LookupByTag, FiltersByTypeAndAnswersEachTagOfAList) {
  Model model;
  HyxIQelObject* const point = model.Point();
  HyxIQelObject* const curve = model.Add(HyxCurveType)->Interface();
  EXPECT_EQ(model.factory->FindObjectFromTag(1, HyxPointType), point);
  EXPECT_EQ(model.factory->FindObjectFromTag(1, HyxCurveType), nullptr);

  const unsigned tags[] = {2, 0, 9, 1};
  HyxListPtrHyxIQelObject found;
  // The list starts with an entry to show that the call drops it and then gives one answer per
  // tag, null where none fits.
  found.Append(point);
  model.factory->FindObjectsFromTag(4, tags, found);
  EXPECT_EQ(std::vector(found.begin(), found.end()), (std::vector<HyxIQelObject*>{curve, nullptr, nullptr, point}));
}

TEST(LookupByTag, InALoadKnowsOnlyWhatWasLoadedUntilANewTagIsGiven) {
  Model model;
  HyxQelContainer& container = *model.container;
  HyxIQelObject* const earlier = model.Point();
  (container.*quickTagOpen)(0);
  Node *loaded = AddWithTag(model, 50), *removed = AddWithTag(model, 60);
  (container.*quickTagInsert)(50, loaded, 7);
  (container.*quickTagInsert)(60, removed, 8);
  model.factory->Remove(removed->Interface());
  EXPECT_EQ(container.FindObjectFromTag(50, 1), loaded->Interface());
  EXPECT_EQ(container.FindObjectFromTag(1, 1), nullptr);

  HyxQelObject* object;
  unsigned long long index;
  EXPECT_EQ((container.*quickTagSearch)(50, object, index), 1);
  EXPECT_TRUE(object == loaded && index == 7);
  EXPECT_EQ((container.*quickTagSearch)(60, object, index), 0);
  EXPECT_EQ(index, ~0ull);
  Capture errors(HyxQelOutput::GetErr());
  EXPECT_EQ(KeyOf([&] { (container.*quickTagInsert)(51, loaded, 9); }), 6666u);

  // Giving a new tag ends the load's own view without QuickTagClose, so earlier is found again.
  model.Point();
  EXPECT_EQ(container.FindObjectFromTag(1, 1), earlier);
}

TEST(LookupByTag, InALoadThatRenumbersTakesTheTagsOfTheStream) {
  Model model;
  HyxQelContainer& container = *model.container;
  HyxIQelObject* const earlier = model.Point();
  HyxKeptInjectionTagMap map = HyxKeep(new HyxQelInjectionTagMap(&container));
  (container.*quickTagOpen)(0);
  Node* const loaded = model.Add();
  (container.*quickTagInsert)(50, loaded, 7);
  EXPECT_EQ(container.FindObjectFromTag(50, 1), loaded->Interface());
  // The single lookup falls back on the container's own tags, while the list lookup below knows
  // those of the stream alone and answers null for 1.
  EXPECT_EQ(container.FindObjectFromTag(1, 1), earlier);

  const unsigned tags[] = {50, 1};
  HyxListPtrHyxIQelObject found;
  container.FindObjectsFromTag(2, tags, found);
  EXPECT_EQ(std::vector(found.begin(), found.end()), (std::vector<HyxIQelObject*>{loaded->Interface(), nullptr}));
  HyxQelObject* object;
  unsigned long long index;
  EXPECT_EQ((container.*quickTagSearch)(50, object, index), 1);
  EXPECT_TRUE(object == loaded && index == 7);
  EXPECT_EQ((container.*quickTagSearch)(2, object, index), 0);
  EXPECT_EQ(KeyOf([&] { (container.*quickTagInsert)(50, model.Add(), 9); }),
            HyxTalvexInternalError::CorruptedContainer);

  const unsigned ownTag = loaded->GetPersistentTag();
  (container.*quickTagClose)();
  EXPECT_EQ(container.FindObjectFromTag(ownTag, 1), loaded->Interface());
  container.RemovingObject(loaded->Interface());
  EXPECT_FALSE(container.FindObjectFromTag(50, 1));
}

TEST(LookupByTag, IsNoLongerRetried) {
  Capture out(HyxQelOutput::GetOut());
  Model model;
  EXPECT_EQ(KeyOf([&] { model.container->MustRetryLostTag(1); }), 0x20015u);
  EXPECT_TRUE(out.Take().starts_with("\nHyxQelContainer::MustRetryLostTag is no longer allowed\n"));
}

}
}

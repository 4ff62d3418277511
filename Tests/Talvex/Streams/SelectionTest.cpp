/*
 * Checks which objects and attributes a stream takes in when ComputePersistentObjectsForStream
 * starts from an object or a container. The tests link nodes, put bookmarks on them, run the
 * selection and compare tags and counts. A selection over everything leaves marks on the objects,
 * which Marked collects; one confined to a part fills a list, which Listed reads and Restrict must
 * set up first. The engine of the same stream keeps the counts.
 */
#include "HyxQelStreamQelImpl.h"
#include "Talvex/Linked.h"
#include "Talvex/WithSetting.h"
#include <gtest/gtest.h>

namespace {

// Bits of the second argument of ComputePersistentObjectsForStream. The first makes the selection
// go on to links and attributes, the second counts the starting object and its own attributes;
// whole is 1 | 2 = 3.
constexpr int withDependencies = 1, toBeWritten = 2, whole = withDependencies | toBeWritten;

class Scribble : public HyxQelAttribute {
  HyxDeclareAttribute(Scribble)
};
HyxImplementAttribute(Scribble, HyxQelAttribute, "Library", 1)

struct StreamSelection : testing::Test {
  StreamSelection() { engine.SetVersionNumber(1700); }

  // Makes the following selections collect in given and stop at objects in table. Strict without a
  // table raises an error.
  void Restrict(HyxQelSafeHashTable* table = nullptr, bool strict = false) {
    engine.SetPartialStream(&given, table, strict);
  }
  Tags Listed() const { return TagsOf(*engine.GetPartialStream()); }
  // With a null stream an object answers for selections without a list, so after a partial one the
  // result is empty.
  Tags Marked() {
    Tags tags;
    for (HyxQelObject* object : model.container->Objects())
      if (object->IsOfCurrentTransaction(nullptr)) tags.push_back(object->GetPersistentTag());
    return tags;
  }

  // Declared first and so destroyed last, after the lists and the stream that refer to its
  // objects.
  Model model;
  HyxListPtrHyxIQelObject given;
  HyxQelSafeHashTable known;
  HyxQelStream stream;
  HyxQelStreamQelImpl& engine = stream.GetEngine();
};

}

TEST_F(StreamSelection, GoesDepthFirstThroughLinksBackwardsAndThenThroughAttributes) {
  Node* const top = model.Add();
  Node* const first = model.Add();
  Node* const second = model.Add();
  Node* const shared = model.Add();
  Node* const markedBySecond = model.Add();
  Node* const x = model.Add();
  Node* const y = model.Add();
  Node* const z = model.Add();
  top->LinkTo(first);
  top->LinkTo(shared);
  top->LinkTo(second);
  second->LinkTo(shared);
  second->PutAttribute(new Bookmark{markedBySecond});
  top->PutAttribute(new Bookmark{y, x});
  top->PutAttribute(new Scribble);
  top->PutAttribute(new Bookmark{z, first});
  model.Add();

  Restrict();
  top->ComputePersistentObjectsForStream(stream, whole);
  // Links are taken last to first: second comes with all it leads to, shared and markedBySecond,
  // before top goes on to first. Then top's bookmarks follow in the order they were put. Shared
  // and first are met twice but listed once.
  EXPECT_EQ(Listed(), TagsOf({top, second, shared, markedBySecond, first, y, x, z}));
  EXPECT_EQ(engine.GetExpectedNumberOfObjects(), 8u);
  EXPECT_EQ(engine.NumberOfAttributesToStream(), 3);
  EXPECT_EQ(Marked(), Tags());
}

TEST_F(StreamSelection, DoesForTheFirstObjectWhatIsAskedAndThatOnce) {
  const std::vector<Node*> chain = Chain(model, 2);
  Node* const marked = model.Add();
  chain[0]->PutAttribute(new Bookmark{marked});
  const Tags alone = TagsOf({chain[0]}), all = TagsOf({chain[0], chain[1], marked});
  // With withDependencies alone the start is marked but not counted, which leaves chain[1] and
  // marked, 2 objects. The second call below asks for more and still changes nothing.
  for (const auto& [what, selected, objects, attributes] :
       {std::tuple{0, alone, 0u, 0}, {withDependencies, all, 2, 0}, {toBeWritten, alone, 1, 1}, {whole, all, 3, 1}}) {
    SCOPED_TRACE(what);
    // Marks outlive a selection: without this the third case would still find the three objects
    // marked by the second.
    model.container->InitTransactionBit(0);
    engine.ResetNumberOfObjects();
    engine.StreamAttributesInit();
    chain[0]->ComputePersistentObjectsForStream(stream, what);
    chain[0]->ComputePersistentObjectsForStream(stream, whole);
    EXPECT_EQ(Marked(), selected);
    EXPECT_EQ(engine.GetExpectedNumberOfObjects(), objects);
    EXPECT_EQ(engine.NumberOfAttributesToStream(), attributes);
  }
}

TEST_F(StreamSelection, EndsInALongCycleOfLinksAndAttributes) {
  const std::vector<Node*> cycle = Chain(model, longChain);
  cycle.back()->PutAttribute(new Bookmark{cycle.front()});
  cycle.front()->ComputePersistentObjectsForStream(stream, whole);
  EXPECT_EQ(Marked(), TagsOf(cycle));

  // The marks of the first run are still set and must not cut the partial one short.
  Restrict();
  cycle.front()->ComputePersistentObjectsForStream(stream, whole);
  EXPECT_EQ(Listed(), TagsOf(cycle));
  cycle.back()->FreeAllAttributes();
}

TEST_F(StreamSelection, OfAPartPassesThroughACycleOfObjectsWithoutTag) {
  Node* const untagged = new Node;
  Node* const beyond = model.Add();
  model.container->Add(untagged, 0);
  // The list does not show an object without tag, so it can't tell that this one was visited. The
  // selection has to end all the same.
  untagged->LinkTo(untagged);
  untagged->LinkTo(beyond);
  Restrict();
  untagged->ComputePersistentObjectsForStream(stream, whole);
  EXPECT_EQ(Listed(), TagsOf({beyond}));
  untagged->Clear();
}

TEST_F(StreamSelection, OfAPartStopsAtWhatIsKnownAndAddsToThatOnlyWhenStrict) {
  const std::vector<Node*> chain = Chain(model, 4);
  known.Insert(chain[2]->Interface());
  // Strict must come second: it adds chain[1] to known, where the other round expects it to be
  // absent.
  for (const bool strict : {false, true}) {
    SCOPED_TRACE(strict);
    Restrict(&known, strict);
    chain[0]->ComputePersistentObjectsForStream(stream, whole);
    EXPECT_EQ(Listed(), TagsOf({chain[0], chain[1]}));
    EXPECT_EQ(known.Locate(chain[1]->Interface()), strict);
    EXPECT_TRUE(chain[1]->IsOfCurrentTransaction(&stream));
    // Behind the known chain[2], this object is selected in neither round, but without strict it
    // still passes for part of the transaction.
    EXPECT_EQ(chain[3]->IsOfCurrentTransaction(&stream), !strict);
  }
  EXPECT_EQ(ErrorOf([&] { Restrict(nullptr, true); }), "HyxTalvexInternalError");
}

TEST_F(StreamSelection, NeverKnowsARemovedObject) {
  const auto removed = HyxKeep(model.Add());
  model.factory->Remove(removed->Interface());
  EXPECT_EQ(ErrorOf([&] { known.Insert(removed->Interface()); }), "HyxFatalError");
  EXPECT_FALSE(known.Locate(removed->Interface()));
}

TEST_F(StreamSelection, FollowsAttributesOfAContainerButNotIntoAnotherFactory) {
  Model other;
  Node* const own = model.Add();
  Node* const foreign = other.Add();
  // The foreign object stands first, so own is reached only if the selection goes on past it.
  model.container->PutAttribute(new Bookmark{foreign, own});
  model.container->ComputePersistentObjectsForStream(stream, whole);
  EXPECT_EQ(Marked(), TagsOf({own}));
  EXPECT_FALSE(foreign->IsOfCurrentTransaction(nullptr));
  EXPECT_EQ(engine.GetExpectedNumberOfObjects(), 1u);
  // The bookmark refers to an object of other, which is destroyed before the fixture's model.
  model.container->FreeAllAttributes();
}

TEST_F(StreamSelection, ForAnOlderVersionLeavesOutAttributesThatItDoesNotKnow) {
  struct Recent : Bookmark {
    using Bookmark::Bookmark;
    unsigned char IsStreamable(int version, unsigned char&) const override { return version >= 1700; }
  };
  Node* const node = model.Add();
  Node* const marked = model.Add();
  node->PutAttribute(new Recent{marked});
  engine.SetDedicatedToBackwardCompatibility(1);
  for (const int version : {1696, 1700}) {
    Restrict();
    engine.SetVersionNumber(version);
    node->ComputePersistentObjectsForStream(stream, whole);
    EXPECT_EQ(Listed(), version < 1700 ? TagsOf({node}) : TagsOf({node, marked}));
    EXPECT_EQ(engine.NumberOfAttributesToStream(), version >= 1700);
  }
}

TEST_F(StreamSelection, HasBodiesAndCellsPrepareTheirLinksForTheOldestVersions) {
  struct Preparing : Node {
    using Node::Node;
    void ComputePersistentLinksForStream() override { isPrepared = true; }
    bool isPrepared = false;
  };
  const std::tuple<unsigned, int, bool> cases[] = {
      {HyxBodyType, 1004, true},
      {HyxFaceType, 1004, true},
      {HyxLineType, 1004, false},
      {HyxBodyType, 1005, false},
  };
  for (const auto& [type, version, isPrepared] : cases) {
    // Each case takes a new node, because one already selected is not visited again.
    auto* const node = model.Add<Preparing>(type);
    engine.SetVersionNumber(version);
    node->ComputePersistentObjectsForStream(stream, whole);
    EXPECT_EQ(node->isPrepared, isPrepared) << type << " in " << version;
  }
}

TEST_F(StreamSelection, OfTopologyAloneStopsAtGeometry) {
  const WithSetting onlyTopology(&HyxSettings::HyxVdStreamOnlyTopology, 1);
  Node* const body = model.Add(HyxBodyType);
  Node* const face = model.Add(HyxFaceType);
  body->LinkTo(face);
  face->LinkTo(model.Add(HyxPlaneType));
  body->ComputePersistentObjectsForStream(stream, whole);
  EXPECT_EQ(Marked(), TagsOf({body, face}));
}

// What a factory says of its contents to those who save a document.
#include "HyxExtQelGeom.h"
#include "HyxOGMCoreIContentQel.h"
#include "HyxQelExtensionsForPart.h"
#include "HyxQelStream.h"
#include "Talvex/Linked.h"
#include <gtest/gtest.h>

namespace {

typedef HyxOGMCoreHead Head;
typedef HyxOGMCoreObjective Objective;

// The calls under test work on `set`: GetFederators and Select each replace it, Selected reads it
// back, and a test may edit its atoms in between. The objects selected must belong to `model`,
// unless a test wants a stranger.
struct Content : testing::Test {
  // The library gets a local pointer that starts as null, since a filled one is refused with an
  // error. `set` takes over whatever comes back, even after a failure, so a failed call leaves it
  // null rather than with the former set.
  HRESULT GetFederators(int flags = 0, HyxOGMCoreSet* start = nullptr) {
    Objective objective(flags, 999);
    HyxOGMCoreSet* federators = nullptr;
    const HRESULT result = content->GetFederators(federators, &objective, start);
    set.reset(federators);
    return result;
  }
  // Makes a set of these objects.
  void Select(std::initializer_list<HyxQelObject*> objects) {
    set.reset(HyxOGMCoreSet::Create());
    for (HyxQelObject* object : objects) set->Insert(content->CreateAtom(Head::ObjectKind, object, Head::ToCreate));
  }
  Tags Selected() const {
    Tags tags;
    for (int i = 0; i < set->Size(); ++i) tags.push_back(set->Get(i)->Head.Identifier);
    return tags;
  }

  Model model;
  // Declared after `model`, so this and `set` are destroyed before the model they come from.
  const HyxKept<HyxOGMCoreIContent> content{HyxQuery<HyxOGMCoreIContent>(model.factory)};
  HyxOGMCoreKept<HyxOGMCoreSet> set;
};

}

TEST_F(Content, OfAnEmptyFactoryIsItsDatumsAndItsContainer) {
  ASSERT_TRUE(content);
  EXPECT_EQ(HyxKept<HyxOGMCoreIContent>(HyxQuery<HyxOGMCoreIContent>(model.factory)), content);
  ASSERT_EQ(GetFederators(), S_OK);
  // The tags 1 to 7 fill the places 0 to 6, which puts the container at place 7.
  EXPECT_EQ(Selected(), (Tags{1, 2, 3, 4, 5, 6, 7, model.container->GetPersistentTag()}));
  EXPECT_EQ(HyxOGMCoreIContentQel::GetQelObject(set->Get(7)), model.container);
  HyxOGMCoreSet* taken = set.get();
  // `taken` is a copy, so `set` still owns the atoms after the refused call.
  EXPECT_EQ(ErrorOf([&] { content->GetFederators(taken, nullptr, nullptr); }), "HyxFatalError");

  unsigned before, after;
  content->GetMainstreamChangeSetStamp(before);
  model.Add()->SetPersistent(1);
  EXPECT_EQ(content->GetMainstreamChangeSetStamp(after), S_OK);
  EXPECT_GT(after, before);
}

TEST_F(Content, ExpandsDepthFirstThroughAttributesAndThenThroughLinksBackwards) {
  Model other;
  Node* const foreign = other.Add();   // has the tag of `top`
  Node *const top = model.Add(), *const first = model.Add(), *const second = model.Add(), *const shared = model.Add();
  Node *const marked = model.Add(), *const x = model.Add(), *const y = model.Add(), *const ofContainer = model.Add();
  // The order of these links matters. Taken backwards they give second, shared, first, and `first`
  // has by then come in through a bookmark.
  for (Node* node : {first, shared, second}) top->LinkTo(node);
  second->LinkTo(shared);
  // Closes a cycle between `top` and `second`, so the expansion ends only if it takes each object
  // once.
  second->LinkTo(top);
  // `foreign` belongs to the other model and is expected in no result, though its tag is that of
  // an object here.
  second->PutAttribute(new Bookmark{marked, foreign});
  top->PutAttribute(new Bookmark{y, x});
  top->PutAttribute(new Bookmark{first});
  model.container->PutAttribute(new Bookmark{ofContainer});

  // From `second` the way leads to its bookmark `marked`, then to its last link `top`, whose
  // bookmarks bring x, y and first before its links bring shared. With `top` and `second` both
  // given, neither is added again, and `marked` comes last because `second` is expanded after
  // `top`.
  const struct {
    std::initializer_list<HyxQelObject*> given;
    std::vector<Node*> added;
  } cases[] = {{{second}, {marked, top, x, y, first, shared}},
               {{top, second}, {x, y, first, shared, marked}},
               {{model.container}, {ofContainer}}};
  for (const auto& [given, added] : cases) {
    Select(given);
    // Read before Expand, because the given objects keep their places and the new ones are
    // appended.
    Tags expected = Selected();
    for (const unsigned tag : TagsOf(added)) expected.push_back(tag);
    EXPECT_EQ(content->Expand(set.get(), nullptr), S_OK);
    EXPECT_EQ(Selected(), expected);
  }
  second->Clear();   // ends the cycle
  model.container->FreeAllAttributes();
}

TEST_F(Content, ExpandsALongChain) {
  const std::vector<Node*> chain = Chain(model, longChain);
  ASSERT_EQ(GetFederators(), S_OK);
  // One object stands for the whole chain, beside seven datums and the container. With
  // AddDependencies the other longChain - 1 follow.
  EXPECT_EQ(set->Size(), 1 + 7 + 1);
  ASSERT_EQ(GetFederators(Objective::AddDependencies), S_OK);
  EXPECT_EQ(set->Size(), longChain + 7 + 1);
}

TEST_F(Content, AttachesTheDataOfWhatIsNotDeletedAndFindsTheLeastVersion) {
  struct Recent : Node {
    int GetMininalStreamVersion(int version) const override { return std::max(version, 1700); }
  };
  HyxCartesianPoint* const point = model.Point(3);
  Select({point->IsQelKb(), model.Add<Recent>()});
  // The atom of the Recent object is to be deleted, so its old data must stay as it is, while the
  // point gets fresh data.
  set->Get(1)->Head.ToDo = Head::ToDelete;
  set->Get(1)->Data = std::make_unique<std::string>("old");
  Objective objective(Objective::AttachData | Objective::ComputeLeastStreamVersion, 1200);
  ASSERT_EQ(content->Expand(set.get(), &objective), S_OK);
  // Recent answers max(1200, 1700), which lifts the version asked for to 1700.
  EXPECT_EQ(objective.StreamVersion, 1700u);
  EXPECT_EQ(*set->Get(1)->Data, "old");

  std::string& data = *set->Get(0)->Data;
  // Reads the bytes back in the order of their layout: the list of linked objects has to be taken
  // off the stream before UnStream, which needs it as an argument.
  HyxQelStream stream(data.data(), data.size());
  stream.PrepareToObjectUnstreaming();
  stream.PrepareToProcessAnObject(data.size());
  HyxListPtrHyxIQelObject links;
  stream.ReadListOfLinkedObjects(links);
  HyxCartesianPoint* const read = model.Point();
  read->IsQelKb()->UnStream(stream, links);
  EXPECT_EQ(read->GetX(), 3);
}

TEST_F(Content, IsReportedWithALineForEachAtom) {
  HyxUnicodeString text = "Before\n";
  Select({model.Add(), model.Add()});
  set->Get(1)->Data = std::make_unique<std::string>("12345");
  // The number is above 2147483647, so the line comes out right only if it is printed as unsigned.
  set->Insert(HyxOGMCoreAtom::Create(nullptr, {4000000000, 0, Head::FactoryKind, Head::ToRemain}));
  // Kind and action 9 have no name, which leads to the three unknown words in the report. The Data
  // column gives a size: "12345" shows as 5.
  set->Insert(HyxOGMCoreAtom::Create(nullptr, {5, 0, 9, 9}));
  EXPECT_EQ(content->Report(set.get(), text, nullptr), S_OK);
  EXPECT_STREQ(text.CastToCharPtr(), "Before\n"
                                     "#,ToDo,Domain,Identifier,Data\n"
                                     "1,ToCreate,GEO,(itp=311 tag=1),,\n"
                                     "2,ToCreate,GEO,(itp=311 tag=2),5,\n"
                                     "3,Remain,Container,(sessionId=4000000000),,\n"
                                     "4,ToUNKNOWN,UnknownDOMAIN,UnknownIDENTIFIER,,\n");
}

TEST_F(Content, OfAPartDocumentIsToldByItsLibrary) {
  struct Idle : HyxQelExtensionsForPart {
    HYX_PART_SERVICES(HYX_BRIDGE_NEUTRAL)
  };
  struct Documents : Idle {
    HRESULT DoGetFederators(HyxExtQelGeom*, HyxOGMCoreSet*& federators, HyxOGMCoreObjective*,
                            HyxOGMCoreSet* start) override {
      // `start` and `set` will both hold this one set, so it needs a second reference.
      start->AddRef();
      federators = start;
      return S_FALSE;
    }
  };
  HyxExtQelGeom part;
  model.container->SetExtQelGeom(&part);
  // With a part attached and nobody to answer for it, the call fails instead of falling back to
  // the datums and the container.
  EXPECT_EQ(GetFederators(), E_FAIL);
  EXPECT_EQ(set, nullptr);

  const Documents documents;
  const HyxOGMCoreKept<HyxOGMCoreSet> start(HyxOGMCoreSet::Create());
  // S_FALSE differs from S_OK, so it shows that the answer of the override is passed on unchanged.
  EXPECT_EQ(GetFederators(0, start.get()), S_FALSE);
  EXPECT_EQ(set, start);
  // The part is a local that ends before the fixture's model, so the container must let go of it
  // here.
  model.container->SetExtQelGeom(nullptr);
}

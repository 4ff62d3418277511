/*
 * Checks a graph of kernel objects, running every test once with a graph dedicated to the model's
 * factory and once without. The fixture supplies four objects, a to d, and a graph that keeps arcs
 * both ways. Tests add arcs by hand or link the objects and let the graph fill itself, then
 * compare its nodes and arcs as one line of text. Operations the graph refuses are expected to end
 * in a fatal error.
 */
#include "HyxQelGraph.h"
#include "Talvex/Linked.h"
#include <gtest/gtest.h>

namespace {

typedef HyxQelArrayOfOrientedObjects Array;
constexpr const char* fatal = "HyxFatalError";
constexpr unsigned bothWays = HyxQelGraph::KeepDirectArcs | HyxQelGraph::KeepReverseArcs;

// Needs tags that start at 1 for the first object: tag 1 prints as a, tag 2 as b.
char LetterOf(const HyxIQelObject* object) { return 'a' + object->GetPersistentTag() - 1; }

// A letter for each object, with a sign unless its orientation is 0.
std::string Text(const Array& arcs) {
  std::string text;
  for (int i = 0; i < arcs.Size(); ++i) {
    short orientation;
    text += LetterOf(arcs.Get(i, orientation));
    if (orientation) text += orientation < 0 ? '-' : '+';
  }
  return text;
}

// The parameter says whether the graph is dedicated to the factory, which changes how it finds its nodes.
struct Graph : testing::TestWithParam<bool> {
  void SetUp() override { Renew(bothWays, 0); }
  void Renew(unsigned options, unsigned management) {
    graph.reset(HyxQelGraph::Create(options, management, 0));
    // Dedication happens right after creation, while the graph has no nodes yet.
    if (GetParam()) graph->DedicateToFactory(model.factory);
  }

  // Writes each node as "predecessors<node>successors".
  std::string Picture() const {
    std::string text;
    Array direct, reverse;
    HyxIQelObject* object;
    void* node = graph->NextNode(nullptr);
    // A null argument to NextNode starts the walk, and a zero answer from GetNode ends it. The two
    // arrays are reused for every node, so GetNode has to replace their content, not add to it.
    while (graph->GetNode(node, object, &direct, &reverse)) {
      text += (text.empty() ? "" : " ") + Text(reverse) + '<' + LetterOf(object) + '>' + Text(direct);
      node = graph->NextNode(node);
    }
    return text;
  }
  std::tuple<int, int, int> Statistics() const {
    int nodes, direct, reverse;
    graph->Statistics(nodes, direct, reverse);
    return {nodes, direct, reverse};
  }
  static void Link(HyxIQelObject* from, std::initializer_list<HyxIQelObject*> links) {
    // The cast holds only if the kernel object is a Node, so pass only objects that come from
    // Model::Add.
    for (HyxIQelObject* link : links) static_cast<Node*>(from->IsQelKb())->LinkTo(link);
  }

  // Members are built in this order and destroyed in reverse: a to d need the model, and the graph
  // goes before it.
  Model model;
  HyxIQelObject* const a = model.Add()->Interface();
  HyxIQelObject* const b = model.Add()->Interface();
  HyxIQelObject* const c = model.Add()->Interface();
  HyxIQelObject* const d = model.Add()->Interface();
  std::unique_ptr<HyxQelGraph> graph;
};

INSTANTIATE_TEST_SUITE_P(, Graph, testing::Bool(),
                         [](const auto& info) { return info.param ? "Dedicated" : "WithTable"; });

}

TEST_P(Graph, KeepsNodesInOrderOfCreationAndArcsBothWays) {
  EXPECT_EQ(Picture(), "");
  graph->AddArc(a, b, 1);
  graph->AddArc(c, b, -1);
  // Repeats the first arc with the same orientation, which adds nothing: the statistics still
  // count two arcs each way.
  graph->AddArc(a, b, 1);
  EXPECT_EQ(Picture(), "<a>b+ a+c-<b> <c>b-");
  EXPECT_EQ(Statistics(), std::tuple(3, 2, 2));

  Array found;
  graph->GetArcsReverse(b, found);
  EXPECT_EQ(Text(found), "a+c-");
  // Only a and c have no predecessor. The array still holds the previous answer, which the call
  // replaces, this time without orientations.
  EXPECT_EQ(graph->GetStartingNodesDirect(found), 2);
  EXPECT_EQ(Text(found), "ac");
  EXPECT_FALSE(found.IsDuplicationAuthorized());
  // An object outside the graph gives an empty array and no error.
  graph->GetArcsReverse(d, found);
  EXPECT_EQ(Text(found), "");
}

TEST_P(Graph, AFrozenNodeTakesNoMoreDirectArcs) {
  graph->AddArc(a, b, 0);
  graph->FreezeNode(a);
  // The answer is 2 for a frozen node, 1 for one that is still open, and 0 for an object outside
  // the graph or null.
  EXPECT_EQ((std::vector{graph->IsNode(a), graph->IsNode(b), graph->IsNode(c), graph->IsNode(nullptr)}),
            (std::vector<short>{2, 1, 0, 0}));
  EXPECT_EQ(ErrorOf([&] { graph->AddArc(a, b, 1); }), fatal);
  EXPECT_EQ(ErrorOf([&] { graph->EstimateDirectArcs(a, 1); }), fatal);
  EXPECT_EQ(ErrorOf([&] { graph->AddArc(c, nullptr, 0); }), fatal);
  // Freezing a bars only arcs that start there; it can still gain a predecessor.
  graph->AddArc(b, a, 0);
  EXPECT_EQ(Picture(), "b<a>b a<b>a");
}

TEST_P(Graph, LosesANodeWithAllItsArcsAndTheirUses) {
  Renew(bothWays, Array::DuplicatesAuthorized | Array::HoldsUseCounts);
  // The count is read before the graph takes any use of b, and must be the same once b has left
  // it.
  const unsigned long uses = b->IsQelKb()->QelAddRef(0);
  // Gives b a loop, a doubled arc, and arcs to and from c, so that only the arc from a to c avoids
  // it.
  for (const auto& [from, to] : {std::pair{b, b}, {a, b}, {a, b}, {b, c}, {c, b}, {a, c}}) graph->AddArc(from, to, 1);
  Array unwanted;
  // No arc mentions d, so the deletion must pass over an object that is not a node.
  unwanted.Add(d, 0);
  unwanted.Add(b, 0);
  graph->DelNodes(unwanted);
  EXPECT_EQ(Picture(), "<a>c+ a+<c>");
  EXPECT_EQ(graph->IsNode(b), 0);
  EXPECT_EQ(b->IsQelKb()->QelAddRef(0), uses);
}

TEST_P(Graph, LosesNodesThatShareAnObject) {
  // Both unwanted nodes are predecessors of d, and a is its successor too. Of the arcs at d, only
  // the one from c may remain.
  for (const auto& [from, to] : {std::pair{a, d}, {b, d}, {c, d}, {a, b}, {d, a}}) graph->AddArc(from, to, 0);
  Array unwanted;
  unwanted.Add(a, 0);
  unwanted.Add(b, 0);
  graph->DelNodes(unwanted);
  EXPECT_EQ(Picture(), "c<d> <c>d");
}

TEST_P(Graph, WithoutReverseArcsNeedsAFactoryAndAnswersNothingAboutThem) {
  Renew(HyxQelGraph::KeepDirectArcs, 0);
  // Without a factory the refused arc must leave no node behind, hence the empty picture.
  EXPECT_EQ(ErrorOf([&] { graph->AddArc(a, b, 0); }), GetParam() ? "none" : fatal);
  EXPECT_EQ(Picture(), GetParam() ? "<a>b <b>" : "");
  Array found;
  EXPECT_EQ(ErrorOf([&] { graph->GetArcsReverse(b, found); }), fatal);
  EXPECT_EQ(ErrorOf([&] { graph->GetStartingNodesDirect(found); }), fatal);
}

TEST_P(Graph, TakesObjectsOfOtherFactoriesUnlessItIsDedicated) {
  Model other;
  HyxIQelObject* const foreign = other.Add()->Interface();
  const std::unique_ptr<HyxQelGraph> others(HyxQelGraph::Create(bothWays, 0, 0));
  others->DedicateToFactory(other.factory);
  others->FreezeNode(foreign);
  EXPECT_EQ(ErrorOf([&] { others->DedicateToFactory(other.factory); }), fatal);

  // Being a node of the other graph must not make the object a node of this one.
  EXPECT_EQ(graph->IsNode(foreign), 0);
  EXPECT_EQ(ErrorOf([&] { graph->AddArc(a, foreign, 0); }), GetParam() ? fatal : "none");
}

TEST_P(Graph, MayOutliveItsObjectsAndTheirFactory) {
  graph->AddArc(a, b, 0);
  model.factory->Remove(b);
  model.Close();
  // There is nothing to compare: the graph's destructor has to cope with an object and a factory
  // that went before it.
  graph.reset();
}

TEST_P(Graph, IsFilledWithDependenciesDepthFirst) {
  Link(a, {c, b, c});
  Link(c, {d});
  Link(b, {d});
  a->IsQelKb()->FillGraphWithDependancies(*graph);
  // From a the fill goes to c, then on to d, and only then to b, so the nodes stand as a, c, d, b.
  // The repeated link to c gives a single arc.
  EXPECT_EQ(Picture(), "<a>cb a<c>d cb<d> a<b>d");
  for (HyxIQelObject* object : {a, b, c, d}) EXPECT_EQ(graph->IsNode(object), 2);
  graph->BuildGraph(model.factory);   // nothing is new
  EXPECT_EQ(Statistics(), std::tuple(4, 4, 4));
  EXPECT_EQ(ErrorOf([&] { model.container->FillGraphWithDependancies(*graph); }), fatal);
}

TEST_P(Graph, GetsAnArcForEachRepeatedLinkOnlyWhenAsked) {
  Link(a, {b, b});
  for (const auto& [multiple, picture] : {std::pair{0, "<a>b a<b>"}, {1, "<a>bb aa<b>"}}) {
    // Duplicates are authorized in both rounds, so the difference comes from SetMultipleSameArc
    // alone.
    Renew(bothWays, Array::DuplicatesAuthorized);
    graph->SetMultipleSameArc(multiple);
    graph->BuildGraph(a);
    EXPECT_EQ(Picture(), picture);
  }
}

TEST_P(Graph, IsFilledWithALongCycle) {
  const std::vector<Node*> cycle = Chain(model, longChain);
  // The chain's links number one less than its nodes. This link and the loop after it bring the
  // arcs to longChain + 1.
  cycle.back()->LinkTo(cycle.front());
  cycle.back()->LinkTo(cycle.back());
  cycle.front()->FillGraphWithDependancies(*graph);
  EXPECT_EQ(Statistics(), std::tuple(longChain, longChain + 1, longChain + 1));
  EXPECT_TRUE(std::ranges::all_of(cycle, [&](Node* node) { return graph->IsNode(node->Interface()) == 2; }));
  cycle.back()->Clear();
}

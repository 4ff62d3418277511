/*
 * Compares what a model's content interface answers with a separate walk over the links between
 * the objects. The fixture turns the answered set into persistent tags. The test makes the known
 * curves and surfaces, takes the federators without any flag as starting points of a graph, and
 * expects the answer with AddDependencies to be the tags of the graph's nodes.
 */
#include "HyxOGMCoreSet.h"
#include "HyxQelGraph.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"
#include <set>

namespace {

typedef HyxOGMCoreObjective Objective;

class Content : public WithFactory {
protected:
  // Answers their tags, with that of the factory itself.
  std::set<unsigned> GetFederators(int flags) {
    HyxOGMCoreSet* federators = nullptr;
    Objective objective(flags, 999);
    EXPECT_EQ(content->GetFederators(federators, &objective, nullptr), S_OK);
    const HyxOGMCoreKept<HyxOGMCoreSet> kept(federators);
    std::set<unsigned> tags;
    for (int i = 0; i < federators->Size(); ++i) tags.insert(federators->Get(i)->Head.Identifier);
    return tags;
  }

  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  const HyxKept<HyxOGMCoreIContent> content{HyxQuery<HyxOGMCoreIContent>(factory)};
};

}

TEST_F(Content, OfARealModelIsWhatTheGraphReachesFromItsFederators) {
  for (const CurveKind& kind : CurveKinds()) kind.make(creator);
  for (const SurfaceKind& kind : SurfaceKinds()) kind.make(creator);
  const std::set<unsigned> federators = GetFederators(0);

  const std::unique_ptr<HyxQelGraph> graph(HyxQelGraph::Create(HyxQelGraph::KeepReverseArcs, 0, 0));
  for (const unsigned tag : federators)
    if (HyxIQelObject* const object = factory->FindObjectFromTag(tag)) graph->BuildGraph(object);
  // The set of GetFederators holds the factory's tag too, so it is put in here whether or not the
  // walk meets it.
  std::set<unsigned> reached{factory->GetPersistentTag()};
  HyxIQelObject* object;
  for (void* node = graph->NextNode(nullptr); graph->GetNode(node, object, nullptr, nullptr);
       node = graph->NextNode(node))
    reached.insert(object->GetPersistentTag());
  // Without this, the comparison below could hold though no dependency was followed.
  EXPECT_GT(reached.size(), federators.size());
  EXPECT_EQ(GetFederators(Objective::AddDependencies), reached);
}

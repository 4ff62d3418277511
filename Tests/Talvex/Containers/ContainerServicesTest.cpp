/*
 * Checks the services that a pair of explicit and implicit containers offers over one shared data,
 * from identity and interfaces to scale, graph, tags and load defects. Several services are called
 * on the explicit container and their effect is read on the implicit one, to show that the call
 * covers the pair. The test of a closed container holds the factory first, and after some refused
 * calls the state is compared with what it was before.
 */
#include "Containers.h"
#include "HyxExtQelGeom.h"
#include "HyxGuards.h"
#include "HyxQelAttrReframeDesignLimits.h"
#include "HyxQelGraph.h"
#include "HyxQelTempoULONGPTR.h"
#include "TestReplay.h"

namespace containers {
namespace {

TEST(RootContainer, IsAPairOverOneSharedData) {
  Model model;
  HyxQelContainer* const explicitOne = HyxQelContainer::GetContainer(model.factory, HyxQelExplicit);
  EXPECT_TRUE(explicitOne->IsExplicit() && !model.container->IsExplicit());
  EXPECT_EQ(explicitOne->GetDefinition(), model.shared);
  EXPECT_EQ(model.shared->_ContainerCount, 2);
  EXPECT_EQ(model.container->GetExplicitFactory(), model.factory);
  // Asking through either factory of the pair leads to the same explicit container. A mode that is
  // neither of the two gives null, as does a null factory.
  EXPECT_EQ(HyxQelContainer::GetContainer(model.factory->GetImplicitGeoFactory(), HyxQelExplicit), explicitOne);
  EXPECT_EQ(HyxQelContainer::GetContainer(nullptr, HyxQelImplicit), nullptr);
  EXPECT_EQ(HyxQelContainer::GetContainer(model.factory, HyxQelMode(9)), nullptr);

  auto* const attribute = new HyxQelAttrReframeDesignLimits;
  explicitOne->PutAttribute(attribute);
  EXPECT_EQ(model.container->GetAttribute(attribute->GetQelAttrId()), attribute);

  for (const auto& [type, isOfIt] :
       {std::pair(0x20000001u, 1), {0x20000003u, 1}, {0x50000000u, 1}, {0x21000002u, 0}, {0x3000002u, 0}})
    EXPECT_EQ(explicitOne->IsATypeOf(type), isOfIt) << std::hex << type;
}

TEST(RootContainer, AnswersNeutrallyOnceClosed) {
  Model model;
  // Without this hold, Close could end the container that is questioned below.
  const auto factory = HyxKeep(model.factory);
  HyxRootContainerQel& container = *model.container;
  model.Point();
  EXPECT_DOUBLE_EQ(container.GetResolution(HyxResolutionC2), 1e-4);
  EXPECT_EQ(container.HasBeenDone(HyxQelFactoryC1), 0);
  HyxUuid first, second;
  container.GetCopyOfHyxUuid(first);
  container.GetCopyOfHyxUuid(second);
  EXPECT_TRUE(!first.IsNull() && first == second);

  model.Close();
  container.GetCopyOfHyxUuid(first);
  EXPECT_TRUE(first.IsNull());
  EXPECT_EQ(container.GetResolution(HyxResolutionC2), 0);
  // HasBeenDone turns to 1 on a closed container, and the highest tag reads 1, while the next tag
  // and the object count are 0. GetMLCLevel gives no neutral answer and raises an error.
  EXPECT_EQ(container.HasBeenDone(HyxQelFactoryC1), 1);
  EXPECT_EQ(container.GetMaxTag(), 1u);
  EXPECT_EQ(container.GetNextTag(), 0u);
  EXPECT_EQ(container.GetObjectsCount(), 0u);
  EXPECT_EQ(container.FindObjectFromTag(1, 1), nullptr);
  EXPECT_EQ(&container.GetTolerance(), &HyxGetDefaultTolerance());
  EXPECT_FALSE(container.StartIncrementalStream());
  EXPECT_EQ(ErrorOf([&] { container.GetMLCLevel(); }), "HyxFatalError");
}

TEST(RootContainer, TakesOnTheAgeAndDoubtsOfWhatIsCopiedIntoIt) {
  using Origin = std::pair<int, int>;   // creation version, authenticated mode
  const struct {
    const char* name;
    Origin target, source, after;
  } cases[] = {
      {"source never saved", {1800, 1}, {999, 2}, {1800, 1}},
      {"target never saved", {999, 1}, {1700, 2}, {1700, 2}},
      {"alike", {1700, 2}, {1700, 2}, {1700, 2}},
      {"older", {1800, 2}, {1700, 1}, {1700, 2}},
      {"newer", {1700, 1}, {1800, 1}, {1700, 1}},
  };
  // Version 999 marks data never saved. Such a source is ignored, and such a target takes over
  // both values. Otherwise the target takes the smaller version and keeps its mode: 1800 with a
  // source of 1700 becomes 1700, and mode 2 stays. The check returns whether the target stayed as
  // it was.
  for (const auto& [name, target, source, after] : cases) {
    Model to, from;
    std::tie(to.shared->_CreationVersion, to.shared->_AuthenticatedMode) = target;
    std::tie(from.shared->_CreationVersion, from.shared->_AuthenticatedMode) = source;
    EXPECT_EQ(HyxRootContainerQel::CheckCopyAuthentication(to.factory, from.factory), after == target) << name;
    EXPECT_EQ(Origin(to.shared->_CreationVersion, to.shared->_AuthenticatedMode), after) << name;
  }
}

TEST(ContainerServices, PartDocumentAnswersForItsTwoInterfaces) {
  struct Document : HyxExtQelGeom {
    using HyxExtQelGeom::QueryInterface;
    // Answers every id with itself and adds no reference, so nothing has to be released for it.
    HRESULT QueryInterface(const GUID&, void** out) override {
      *out = this;
      return S_OK;
    }
  } document;
  Model model;
  const HyxScopedValue<const char*> name(HyxRootSharedDataQel::_ClassNameLifeCycleObject, "LifeCycle");
  const HyxScopedValue id(HyxRootSharedDataQel::_IIDLifeCycleObject, HyxExtQelGeom::ClassId());
  EXPECT_EQ(model.factory->QueryInterface("LifeCycle"), nullptr);

  int refreshes = 0;
  const Tracking tracking(
      [&](const HyxQelFactoriesNotif& notice) { refreshes += notice.GetKind() == notice.Refreshed; });
  // The document lives on the stack and was declared before the model, so it outlives the factory
  // that refers to it. Setting it twice refreshes once.
  model.container->SetExtQelGeom(&document);
  model.container->SetExtQelGeom(&document);
  EXPECT_EQ(refreshes, 1);
  EXPECT_EQ(model.factory->QueryInterface("LifeCycle"), &document);
  EXPECT_EQ(HyxQuery<HyxExtQelGeom>(model.factory), &document);
  EXPECT_EQ(HyxKept<HyxGeoFactory>(HyxQuery<HyxGeoFactory>(model.factory)).get(), model.factory);
}

TEST(ContainerServices, ReplayAndFactoryEndTogetherWhicheverIsClosed) {
  for (const bool closesReplay : {false, true}) {
    Model model;
    model.Add();
    TestReplay* const replay = new TestReplay;
    model.container->SetExtQelReplay(replay);
    replay->Release();
    if (closesReplay) {
      // Closing the replay ends the factory too, so the model must not keep a pointer to it.
      model.factory = nullptr;
      replay->Close();
    } else {
      model.Close();
    }
    EXPECT_EQ(Node::alive, 0);
  }
}

TEST(ContainerServices, CountGlobalReferences) {
  Model model;
  HyxQelContainer& container = *model.container;
  HyxIQelObject* const point = model.Point();
  EXPECT_FALSE(container.HasQelGlobalAddRef());
  container.QelGlobalAddRef(point);
  container.QelGlobalAddRef(point);
  // Two references were added, so the count reads 2, then 1, then 0; one more release is an error.
  for (const unsigned count : {2, 1}) {
    EXPECT_EQ(container.QelGlobalAddRef_GetUseCount(point), count);
    container.QelGlobalRelease(point);
  }
  EXPECT_EQ(container.QelGlobalAddRef_GetUseCount(point), 0u);
  EXPECT_EQ(ErrorOf([&] { container.QelGlobalRelease(point); }), "HyxFatalError");
}

TEST(ContainerServices, AdaptScaleReframesEveryGeometryWhenTheInfiniteChanges) {
  struct Unlimited : Node {
    HyxQelAttrReframeDesignLimits* ReframeDesignLimits(const double& formerInfinite, const HyxCloneManager*) override {
      formerInfinites.push_back(formerInfinite);
      return HyxQelAttrReframeDesignLimits::CreateReframeLink(this, nullptr, nullptr);
    }
    std::vector<double> formerInfinites;
  };
  Model model;
  Unlimited *implicit = model.Add<Unlimited>(), *explicitOne = model.Add<Unlimited>();
  explicitOne->SetExplicit();
  // The infinite is ten times the model size. Of the four sizes the second and fourth change it,
  // so the former values recorded are 1e6 and 1e7; the first size is already set and the third
  // repeats.
  for (const double size : {1e5, 1e6, 1e6, 1e5}) {
    model.container->GetExplicitContainer()->AdaptScale(size);
    EXPECT_EQ(model.factory->GetModelSize(), size);
    EXPECT_DOUBLE_EQ(model.container->GetResolution(HyxResolutionC0), 1e-3);
  }
  for (Unlimited* geometry : {implicit, explicitOne}) {
    EXPECT_EQ(geometry->formerInfinites, (std::vector{1e6, 1e7}));
    EXPECT_EQ(HyxQelAttrReframeDesignLimits::GetReframeLink(geometry), nullptr);
  }
  // A standard session refuses the size of a small model.
  EXPECT_EQ(ErrorOf([&] { model.container->AdaptScale(1e4); }), "HyxFatalError");
  EXPECT_EQ(MessageOf([&] { model.container->AdaptScale(1e4); }),
            "HyxQelnull: this session accepts the model sizes 100000, 1000000");
  EXPECT_EQ(model.factory->GetModelSize(), 1e5);
}

TEST(ContainerServices, ListDependenciesBreadthFirstAndLeaveNoMark) {
  Model model;
  Node *deep = model.Add(), *left = model.Add(), *right = model.Add(), *top = model.Add();
  left->LinkTo(deep);
  right->LinkTo(deep);
  top->LinkTo(left);
  top->LinkTo(right);
  HyxListPtrHyxIQelObject objects, all;
  for (Node* node : {top, right, top}) objects.Append(node->Interface());
  HyxQelContainer::GetAllDependancies(objects, all);
  Tags tags;
  for (HyxIQelObject* object : all) tags.push_back(object->GetPersistentTag());
  // Tags follow the order of creation, from deep 1 to top 4. The given objects come first, with
  // the repeated top dropped, then left as the one still missing below top, then deep.
  EXPECT_EQ(tags, (Tags{4, 3, 2, 1}));

  // A null among the objects raises an error, and even then no temporary mark may remain on a
  // node.
  objects.Append(nullptr);
  EXPECT_EQ(ErrorOf([&] { HyxQelContainer::GetAllDependancies(objects, all); }), "HyxFatalError");
  for (const HyxQelObject* object : model.container->Objects()) EXPECT_FALSE(object->IsExclusiveTemporary());
}

TEST(ContainerServices, OfTheExplicitContainerReachEveryObject) {
  Model model;
  HyxQelContainer& container = *model.container->GetExplicitContainer();
  Node *top = AddChain(model, 3), *single = model.Add();
  // Switching on and then off shows that the call on the explicit container reaches the implicit
  // container and its nodes both ways.
  for (const int on : {1, 0}) {
    container.InitTransactionBit(on);
    for (HyxQelObject* object : std::vector<HyxQelObject*>{model.container, top, single})
      EXPECT_EQ(object->IsOfCurrentTransaction(nullptr), on);
  }

  const std::unique_ptr<HyxQelGraph> graph(
      HyxQelGraph::Create(HyxQelGraph::KeepDirectArcs | HyxQelGraph::KeepReverseArcs, 0, 0));
  container.FillGraphWithAllObjects(*graph);
  int nodes, arcs, reverseArcs;
  graph->Statistics(nodes, arcs, reverseArcs);
  // Three chained nodes and a single one give 4 nodes and 2 arcs; the containers are not part of
  // the graph.
  EXPECT_EQ(std::pair(nodes, arcs), std::pair(4, 2));

  EXPECT_EQ(HyxQelContainer::GetOldestElem(top->Interface(), single->Interface()), 1);
  EXPECT_EQ(HyxQelContainer::GetOldestElem(single->Interface(), top->Interface()), 2);
  EXPECT_EQ(HyxQelContainer::GetOldestElem(top->Interface(), top->Interface()), 0);
}

TEST(ContainerServices, UnsetTemporaryValuesOfObjectsAndOfBothContainers) {
  Model model;
  const std::vector<HyxIQelUnknown*> holders = {model.factory, model.factory->GetImplicitGeoFactory(), model.Point(),
                                                model.Point()};
  std::unique_ptr<HyxQelTempoULONGPTR> values(HyxQelTempoULONGPTR::Create(model.factory));
  for (HyxIQelUnknown* holder : holders) values->Set(holder, 7);
  // Ending the service must wipe the value from both factories and the points, or
  // TempoULONGPTR_Get would still find the 7.
  values.reset();
  EXPECT_EQ(model.container->GetTempoULONGPTR(), nullptr);
  std::uintptr_t value;
  for (HyxIQelUnknown* holder : holders) EXPECT_FALSE(holder->IsQelKb()->TempoULONGPTR_Get(value));
}

TEST(ContainerServices, ReorderWantsEveryTagOnce) {
  Model model;
  for (const unsigned tag : {30, 10, 20}) {
    Node* const node = new Node;
    node->SetTag(tag);
    model.container->Add(node, 0);
  }
  const auto reorder = [&](std::vector<unsigned long long> tags) {
    HyxRawCollHyxULONGPTR list(tags.data(), static_cast<int>(tags.size()));
    // Reorder takes a list of lists, so the tags are wrapped in an outer list with one pointer.
    void* const first = &list;
    model.container->Reorder(HyxRawCollPV(&first, 1));
  };
  // A missing, repeated, zero or unknown tag is refused. The last value, 30 plus 2 to the power of
  // 32, would pass as 30 if cut to 32 bits.
  for (const auto& faulty : std::vector<std::vector<unsigned long long>>{
           {10, 20}, {10, 20, 20}, {10, 20, 30, 30}, {0, 10, 20, 30}, {10, 20, 40}, {10, 20, 30 + (1ull << 32)}})
    EXPECT_EQ(ErrorOf([&] { reorder(faulty); }), "HyxFatalError");
  // A list with one tag is accepted although it is incomplete, and changes nothing.
  reorder({10});
  EXPECT_EQ(TagsIn(model), (Tags{30, 10, 20}));
  reorder({20, 30, 10});
  // Read along the container, the tags now rise from 10 to 30 and do not follow the 20, 30, 10 of
  // the list.
  EXPECT_EQ(TagsIn(model), (Tags{10, 20, 30}));
}

TEST(ContainerServices, CleanerReplaceModeFreezesEveryObject) {
  Model model;
  for (int i = 0; i < 2; ++i) model.Point();
  for (const short mode : {0, 1}) {
    model.container->GetExplicitContainer()->SetCleanerReplaceMode(mode);
    // Mode 0 freezes the objects and mode 1 releases them again.
    for (const HyxQelObject* object : model.container->Objects()) EXPECT_EQ(object->IsPermanentFrozen(), mode == 0);
  }
}

TEST(ContainerServices, TolerateDefectsOnlyOfLoadedObjects) {
  Model model;
  Node *loaded = model.Add(), *created = model.Add();
  // Marks the node as loaded, without which it would be refused like the other one.
  loaded->SetStartUnstream();
  model.container->AddCorruptedUnstreamedAllowed(loaded);
  EXPECT_EQ(ErrorOf([&] { model.container->AddCorruptedUnstreamedAllowed(created); }), "HyxFatalError");
  EXPECT_TRUE(model.container->IsCorruptedUnstreamedAllowed(loaded));
  EXPECT_FALSE(model.container->IsCorruptedUnstreamedAllowed(created));
}

}
}

#include "../Capture.h"
#include "Anomalies.h"
#include "HyxQelHashTableOfAnomaly.h"
#include <gtest/gtest.h>

namespace {

TEST(Anomaly, HasRelationsToOthers) {
  Model model;
  Node* const edge = model.Add(HyxEdgeCurveType);
  Node* const other = model.Add(HyxEdgeCurveType);
  Node* const curve = model.Add(HyxCurveType);
  Node *const a = model.Add(), *const b = model.Add(), *const c = model.Add();
  const auto gap = [](Node* master, std::vector<HyxQelObject*> objects) {
    return Anomaly("Geometry", "Gap", master, objects);
  };
  const auto confusion = [](const char* family, Node* master) {
    return Anomaly(family, "ConfusionOnGeometry", master);
  };
  const struct {
    const char* name;
    HyxKeptAnomaly first, second;
    bool isEqual, includes, isOfSameKind, isOnSameMaster, isWeaklyEqual;
  } cases[] = {
      {"objects in another order", gap(edge, {a, b}), gap(edge, {b, a}), true, true, true, true, true},
      {"one object more", gap(edge, {a, b}), gap(edge, {a}), false, true, false, true, false},
      {"one object less", gap(edge, {a}), gap(edge, {a, b}), false, false, false, true, false},
      {"another object", gap(edge, {a, b}), gap(edge, {a, c}), false, false, false, true, true},
      {"another edge", gap(edge, {a}), gap(other, {a}), false, false, true, false, true},
      {"a plain curve", gap(curve, {a}), gap(curve, {a}), true, true, false, true, true},
      {"another id", gap(edge, {}), Anomaly("Mapping", "GapXYZ", edge), false, false, false, false, false},
      {"confusions", confusion("Edge", edge), confusion("Vertex", a), false, false, false, false, true},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    EXPECT_EQ(c.first->IsEqual(*c.second) == 0, c.isEqual);
    EXPECT_EQ(c.first->IsEqualWithInclusion(*c.second) == 0, c.includes);
    EXPECT_EQ(c.first->PartiallyEqualTo(*c.second, HyxVd_Anomaly::OnSameKind) == 0, c.isOfSameKind);
    EXPECT_EQ(c.first->PartiallyEqualTo(*c.second, HyxVd_Anomaly::OnSameMaster) == 0, c.isOnSameMaster);
    EXPECT_EQ(c.first->WeaklyEqualTo(*c.second) == 0, c.isWeaklyEqual);
    EXPECT_NE(c.first->PartiallyEqualTo(*c.second, HyxVd_Anomaly::OnSameKindLeftOpen), 0);
    c.first->SetAnomalyType(HyxAnomalyLeftOpen);
    EXPECT_EQ(c.first->PartiallyEqualTo(*c.second, HyxVd_Anomaly::OnSameKindLeftOpen) == 0, c.isOfSameKind);
  }
}

TEST(Anomaly, TellsTheFeaturesThatAreAskedFor) {
  Model model;
  Node* const loadedBody = model.Add(HyxBodyType);
  loadedBody->SetStartUnstream();
  Node* const node = model.Add();
  node->LinkTo(loadedBody);
  const unsigned all =
      HyxMasterIsLoaded | HyxObjectsAreLoaded | HyxMasterIsTopology | HyxObjectsAreTopology | HyxMasterIsRoot;
  const auto features = [](const HyxKeptAnomaly& anomaly, unsigned asked) {
    return HyxVd_Anomaly::GetFeaturesOfAnomaly(anomaly.get(), asked);
  };
  EXPECT_EQ(features(Anomaly("A", "B", loadedBody, {loadedBody, node}), all), HyxMasterIsLoaded | HyxMasterIsTopology);
  EXPECT_EQ(features(Anomaly("A", "B", node, {loadedBody}), all),
            HyxMasterIsRoot | HyxObjectsAreLoaded | HyxObjectsAreTopology);
  EXPECT_EQ(features(Anomaly("A", "B", node), HyxObjectsAreLoaded), HyxObjectsAreLoaded);
  EXPECT_EQ(ErrorOf([&] { features(Anomaly("A", nullptr, node), all); }), "HyxFatalError");
}

// The anomaly must not count as a user of its objects, or checks of the model would find one too many.
TEST(Anomaly, OutlivesItsObjectsWithoutKeepingThemInTheModel) {
  Model model;
  const int alive = Node::alive;
  Node *const master = model.Add(), *const other = model.Add();
  HyxKeptAnomaly anomaly = Anomaly("Geometry", "Gap", master, {other, nullptr, other});
  EXPECT_EQ(master->GetTrueUseCount(), 0u);
  EXPECT_FALSE(anomaly->IsRemoved());
  for (Node* const node : {master, other}) EXPECT_TRUE(model.container->RemovingObject(node->Interface()));
  EXPECT_TRUE(anomaly->IsRemoved());

  Capture output(HyxQelOutput::GetOut());
  anomaly->Dump();
  const std::string rule = std::string(44, '~') + "\n";
  const std::string line = "\tObject      : ~Geometry_2\n";
  EXPECT_EQ(output.Take(),
            rule + "Anomaly ID        : Geometry.Gap\nMaster Object      : ~Geometry_1\n" + line + line + rule);
  EXPECT_EQ(Node::alive, alive + 2);
  anomaly.reset();
  EXPECT_EQ(Node::alive, alive);
}

TEST(SetOfAnomalies, HoldsEachOnceAndFindsTheFirstThatIsRelated) {
  Model model;
  Node *const edge = model.Add(HyxEdgeCurveType), *const other = model.Add(HyxEdgeCurveType);
  Node* const object = model.Add();
  const HyxKeptAnomaly plain = Anomaly("Edge", "ConfusionOnGeometry", edge);
  const HyxKeptAnomaly longer = Anomaly("Edge", "ConfusionOnGeometry", edge, {object});
  const HyxKeptAnomaly elsewhere = Anomaly("Edge", "ConfusionOnGeometry", other, {object});
  HyxQelHashTableOfAnomaly anomalies(2);
  EXPECT_EQ(anomalies.LocateWeak(*plain), -1);
  EXPECT_EQ(anomalies.Insert(longer.get()), 1);
  EXPECT_EQ(anomalies.Insert(Anomaly("Edge", "ConfusionOnGeometry", edge, {object}).get()), 0);
  EXPECT_EQ(anomalies.Insert(nullptr), -1);
  EXPECT_EQ(anomalies.Insert(elsewhere.get()), 1);
  EXPECT_EQ(anomalies.LocateReturnPos(*elsewhere), 1);
  EXPECT_EQ(anomalies.LocateReturnPos(*plain), -1);
  EXPECT_EQ(anomalies.LocateWithInclusion(*plain), 0);
  EXPECT_EQ(anomalies.LocatePartial(*elsewhere, HyxVd_Anomaly::OnSameKind), 0);
  EXPECT_EQ(anomalies.LocatePartial(*elsewhere, HyxVd_Anomaly::OnSameMaster), 1);
  EXPECT_EQ(anomalies.LocateWeak(*plain), 0);

  {
    HyxQelHashTableOfAnomaly copy(anomalies);
    EXPECT_EQ(longer->AddRef(), 4);
    EXPECT_EQ(copy.Remove(Anomaly("Edge", "ConfusionOnGeometry", edge, {object}).get()), 1);
    EXPECT_EQ(copy.Remove(longer.get()), 0);
    EXPECT_EQ(copy.Size(), 1);
  }
  EXPECT_EQ(longer->Release(), 2);
  EXPECT_EQ(anomalies.Locate(*longer), longer.get());
}

}

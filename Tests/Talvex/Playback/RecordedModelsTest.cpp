// Models in the session of a host.
#include "../../../Talvex/HyxTalvex.m/Playback/HyxechDataLoaders.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxMathStream.h"
#include "HyxQelDynamic.h"
#include "Talvex/Model.h"
#include "Talvex/Playback/Session.h"
#include <gtest/gtest.h>

namespace {

std::unique_ptr<HyxechDataLoader> LoaderOf(HyxechData* data) {
  return std::unique_ptr<HyxechDataLoader>(HyxechDataLoading_NQel(data, nullptr, nullptr));
}

}

TEST(RecordedModels, AreExtractedByFactoryAndLoaded) {
  Model first, second;
  HyxIQelObject* const points[] = {first.factory->CreateCartesianPoint(1, 0, 0),
                                   first.factory->CreateCartesianPoint(2, 0, 0),
                                   second.factory->CreateCartesianPoint(3, 0, 0)};
  points[2]->IsQelKb()->PermanentFrozen();
  const HyxKept<HyxechSet> set(new HyxechSet("set"));
  const HyxKept<HyxechAttribute> values(new HyxechAttribute("values"));
  const std::vector<HyxBaseUnknown*> objects(std::begin(points), std::end(points));
  values->SetValue({"points", HyxechMeta::ObjectKind, 3}, objects.data());
  const std::unique_ptr<HyxechDataLoader> extractor = LoaderOf(nullptr);
  EXPECT_EQ(extractor->ExtractFactories(nullptr, values.get(), values->GetSchema()), E_FAIL);
  ASSERT_EQ(extractor->ExtractFactories(set.get(), values.get(), values->GetSchema()), S_OK);

  const unsigned firstNumber = first.shared->_FactoryNumber, secondNumber = second.shared->_FactoryNumber;
  const HyxUnicodeString changing =
      HyxUnicodeString::Format("%08X_GeoFactory_%u.NQel", HyxechSetup::_AvoidSameNameCounter, firstNumber);
  const HyxUnicodeString frozen = HyxUnicodeString::Format("CartesianPoint_1#%u.NQel", secondNumber);
  HyxechData* const ofFirst = set->GetDataLink("values", changing);
  HyxechData* const ofSecond = set->GetDataLink("values", frozen);
  ASSERT_TRUE(ofFirst && ofSecond);
  extractor->ExtractFactories(set.get(), values.get(), values->GetSchema());
  EXPECT_EQ(set->GetDataLink("values", frozen), ofSecond);   // it can't have changed

  const std::unique_ptr<HyxechDataLoader> loader = LoaderOf(ofFirst);
  int count = 0;
  ASSERT_EQ(loader->Reload(count), S_OK);
  EXPECT_EQ(count, 2);
  auto* const factory = static_cast<HyxGeoFactory*>(loader->GetLoadedObject(GUID(), 0));
  EXPECT_EQ(loader->GetLoadedObject(IID_HyxIQelObject, 3), nullptr);

  unsigned long long identifiers[3];
  EXPECT_EQ(loader->ObjectsToIdentifiers(3, points, identifiers), S_OK);
  EXPECT_EQ(identifiers[1], static_cast<unsigned long long>(firstNumber) << 32 | 2);
  HyxIQelObject* found[3];
  EXPECT_EQ(loader->IdentifiersToObjects(3, identifiers, found), S_OK);
  EXPECT_EQ(found[0], loader->GetLoadedObject(IID_HyxIQelObject, 1));
  EXPECT_EQ(found[1], loader->GetLoadedObject(IID_HyxIQelObject, 2));
  EXPECT_EQ(found[2], nullptr) << "of another factory";
  factory->Remove(found[0]);
  EXPECT_EQ(loader->GetLoadedObject(GUID(), 1), nullptr);

  const HyxKept<HyxGeoFactory> kept = HyxKeep(factory);
  EXPECT_EQ(loader->AddFactoryToNotClose(first.factory), S_FALSE);
  EXPECT_EQ(loader->AddFactoryToNotClose(factory->GetImplicitGeoFactory()), S_OK);
  EXPECT_EQ(loader->CleanMemory(), S_OK);
  EXPECT_FALSE(factory->IsNull());
  HyxCloseQelContainer(factory);
  ASSERT_EQ(loader->Reload(count), S_OK);
  const HyxKept<HyxGeoFactory> again = HyxKeep(static_cast<HyxGeoFactory*>(loader->GetLoadedObject(GUID(), 0)));
  loader->CleanMemory();
  EXPECT_TRUE(again->IsNull());
}

TEST(RecordedModels, AreRefusedWhenTheyAreDamaged) {
  auto* const stream = new HyxMathStream(new HyxMathStreamImpl);
  stream->WriteLong(42);
  const HyxKept<HyxechData> data(new HyxechData(stream, "NQel", 1));
  const std::unique_ptr<HyxechDataLoader> loader = LoaderOf(data.get());
  int count;
  EXPECT_EQ(loader->Reload(count), E_FAIL);
  EXPECT_EQ(loader->GetLoadedObject(GUID(), 0), nullptr);
}

TEST(TalvexBridge, ClosesTheFactoriesOfObjects) {
  HyxGetFunctionAddress("HyxTalvex", "INIT_HyxQelTalvexBridge")();
  const HyxKept<HyxGeoFactory> closed = HyxKeep(HyxCreateQelContainer()), kept = HyxKeep(HyxCreateQelContainer());
  for (HyxGeoFactory* const named : {kept.get(), kept->GetImplicitGeoFactory()}) {
    HyxListPtrHyxIQelObject objects;
    if (!closed->IsNull()) objects.Append(closed->CreateCartesianPoint(0, 0, 0));
    objects.Append(kept->CreateCartesianPoint(0, 0, 0));
    HyxListPtrHyxIQelUnknown toKeep;
    toKeep.Append(named);
    HyxQelTalvexBridge::_pTalvexBridge->CloseFactories(objects, toKeep);
    EXPECT_EQ(objects.Size(), 0);
    EXPECT_TRUE(closed->IsNull());
    ASSERT_FALSE(kept->IsNull());
  }
  HyxCloseQelContainer(kept.get());
}

/*
 * Loads the bytes of one model twice, first plainly and then with the setting
 * QelDebugConvertToPoly in force, and checks that both results agree in their objects, tags and
 * attributes. The setting lasts as long as the WithSetting object, so the plain load has to come
 * before it. A second test flips a bit in the middle of the record and expects that load to fail
 * without leaving an object.
 */
#include "Talvex/WithSetting.h"
#include "TalvexQel/WholeModel.h"

// A model without bodies needs no converter.
TEST(ConvertedModel, OfGeometryAloneIsTheSame) {
  Model model, loaded, converted;
  MakeEveryKind(model.factory);
  Bytes bytes = Save(model, CurrentVersion);
  ASSERT_FALSE(Load(loaded, bytes));
  const WithSetting conversion(&HyxSettings::QelDebugConvertToPoly, "");
  ASSERT_FALSE(Load(converted, bytes));
  EXPECT_EQ(converted.shared->_ObjectCount, loaded.shared->_ObjectCount);
  EXPECT_EQ(loaded.container->DiffUnordered(converted.container, CurrentVersion, /*verbose*/ 0), 0);
  for (HyxQelObject* object : loaded.container->Objects()) {
    const HyxIQelObject* const image = converted.factory->FindObjectFromTag(object->GetPersistentTag());
    ASSERT_TRUE(image);
    const auto attributeCount = [](HyxQelObject* of) {
      HyxListPtrHyxQelAttribute attributes;
      of->GetListAttribute(attributes, nullptr);
      return attributes.Size();
    };
    EXPECT_EQ(attributeCount(image->IsQelKb()), attributeCount(object)) << image->IsA();
  }
  // The loop above compares only how many attributes there are; here a value is compared too, that
  // of the container's own measure.
  Measure* measures[2];
  for (int i = 0; i < 2; ++i)
    measures[i] = static_cast<Measure*>((i == 0 ? loaded : converted).container->GetAttribute(Measure::GetId()));
  ASSERT_TRUE(measures[0] && measures[1]);
  EXPECT_EQ(measures[1]->value, measures[0]->value);
}

TEST(ConvertedModel, LeavesNothingWhenItsRecordIsDamaged) {
  Model model, converted;
  MakeEveryKind(model.factory);
  Bytes bytes = Save(model, CurrentVersion);
  bytes[bytes.size() / 2] ^= 1;
  const WithSetting conversion(&HyxSettings::QelDebugConvertToPoly, "");
  EXPECT_TRUE(Load(converted, bytes));
  EXPECT_EQ(converted.shared->_ObjectCount, 0u);
}

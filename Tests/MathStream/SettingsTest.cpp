#include "HyxKept.h"
#include "HyxechAttribute.h"
#include <gtest/gtest.h>

TEST(SettingsAttribute, KeepsValuesOfEachKind) {
  HyxKept<HyxechAttribute> record(new HyxechAttribute("record"));
  const auto comesBack = [&](int kind, auto a, auto b) {
    SCOPED_TRACE(kind);
    const HyxechMeta key(std::to_string(kind).c_str(), kind, 2);
    const decltype(a) given[] = {a, b};
    decltype(a) found[] = {b, a};
    EXPECT_EQ(record->SetValue(key, given), S_OK);
    EXPECT_EQ(record->GetValue(key, found), S_OK);
    EXPECT_TRUE(found[0] == a && found[1] == b);
  };
  comesBack(1, 1, -2);
  comesBack(2, 1LL << 40, -2LL);
  comesBack(3, 0.1, 1e300);
  comesBack(4, 0.1f, 2.0f);
  comesBack(5, HyxUnicodeString("one"), HyxUnicodeString());
  comesBack(6, short(1), short(-2));
  comesBack(7, static_cast<unsigned char>(1), static_cast<unsigned char>(255));
  EXPECT_EQ(record->GetSchema().size(), 7u);
  EXPECT_EQ(record->GetSchema()[6].GetKind(), 7);
}

TEST(SettingsAttribute, HoldsAReferenceOnObjects) {
  const HyxKept<HyxechAttribute> inner(new HyxechAttribute("inner"));
  const auto references = [&] { return inner->AddRef(), inner->Release(); };
  HyxKept<HyxechAttribute> record(new HyxechAttribute("record"));
  HyxBaseUnknown* objects[] = {inner.get(), nullptr};
  record->SetValue(HyxechMeta("objects", 16, 2), objects);
  record->AddValue("inner", inner.get());
  EXPECT_EQ(references(), 3u);

  HyxechAttribute* found = nullptr;
  EXPECT_EQ(record->GetValue(HyxechMeta("inner", 18), &found), S_OK);
  EXPECT_EQ(found, inner.get());
  found->Release();
  record->SetValue(HyxechMeta("objects", 16));   // in place of the former ones
  EXPECT_EQ(references(), 2u);
  record.reset();
  EXPECT_EQ(references(), 1u);
}

TEST(SettingsAttribute, RefusesWhatDoesNotFit) {
  HyxKept<HyxechAttribute> record(new HyxechAttribute("record"));
  int value = 5;
  EXPECT_EQ(record->GetInteger("counter", value), E_FAIL);
  EXPECT_EQ(record->SetValue("counter"), S_OK);
  EXPECT_TRUE(record->HasValue("counter"));
  EXPECT_EQ(record->GetInteger("counter", value), E_FAIL);   // no value yet
  EXPECT_EQ(record->SetInteger("counter", 7), S_OK);
  EXPECT_EQ(record->SetValue(HyxechMeta("counter", 13), &value), E_FAIL);   // no such kind
  double other = 0;
  EXPECT_EQ(record->GetValue(HyxechMeta("counter", 3), &other), E_FAIL);
  EXPECT_EQ(record->GetInteger(HyxechMeta("counter", 3, 9), value), S_OK);
  EXPECT_EQ(value, 7);

  int longer[] = {1, 2, 3, 4}, found[] = {0, 0, 0, 0};
  record->SetValue(HyxechMeta("list", 1, 3), longer);
  EXPECT_EQ(record->GetValue(HyxechMeta("list", 1, 4), found), S_OK);   // as many as there are
  EXPECT_EQ(found[2], 3);
  EXPECT_EQ(found[3], 0);
}
